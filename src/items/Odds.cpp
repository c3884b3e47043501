/*
 * Writes a chance as a decimal number whose precision follows from the denominator.
 */
#include "items/Odds.h"

#include "l10n/LocalizedString.h"

namespace Vaziza {

std::string OddsText(uint32_t probability, uint32_t denominator) {
  // 1000 gives "999" and so 3 decimals; up to 100 there are 2.
  const int decimals = static_cast<int>(std::to_string(std::max(denominator, 100u) - 1).size());
  const double odds = denominator > 0 ? double(probability) / denominator : 0;
  return LocalizedValue::Numeric(odds, decimals);
}

}  // namespace Vaziza
