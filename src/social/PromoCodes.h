#pragma once

namespace Vaziza {

// Adds what the code wins to the user's things, and shows it. Gives what speaks against the code; empty: nothing.
Task<std::string> RedeemPromoCodeAsync(std::string code);

}  // namespace Vaziza
