#pragma once

namespace Vaziza {

// So many times out of so many, as users read it: "0.125", with as many decimals as the smallest chance needs.
std::string OddsText(uint32_t probability, uint32_t denominator);

}  // namespace Vaziza
