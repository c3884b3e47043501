#pragma once

namespace Vaziza {

struct CurrencyCost;

// Whether the user has that much. If not, the shop opens where more of that currency can be had.
bool CanPayOrOffer(const CurrencyCost& cost);

}  // namespace Vaziza
