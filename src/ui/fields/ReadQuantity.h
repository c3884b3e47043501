#pragma once

namespace Vaziza::UI {

class UITextField;

// How many somebody has typed. What is more than there are becomes all of them, also in the field; what is no such
// number goes, and the answer is none.
std::optional<int32_t> ReadQuantity(UITextField& field, int32_t max);

}  // namespace Vaziza::UI
