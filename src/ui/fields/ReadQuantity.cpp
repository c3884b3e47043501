/*
 * Reads the text as a 64-bit number, so that 3000000000, too large for int32_t, still becomes 50
 * when max is 50.
 */
#include "ui/fields/ReadQuantity.h"

#include "ui/fields/UITextField.h"

namespace Vaziza::UI {

std::optional<int32_t> ReadQuantity(UITextField& field, int32_t max) {
  const auto number = Parse<int64_t>(field.Value());
  if (!number || *number < 1) {
    field.SetValueWithoutNotify("");
    return std::nullopt;
  }
  if (*number > max) field.SetValueWithoutNotify(fmt::to_string(max));
  return static_cast<int32_t>(std::min<int64_t>(*number, max));
}

}  // namespace Vaziza::UI
