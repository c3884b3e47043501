#pragma once
#include <cstddef>

namespace Vaziza::Engine {

// Of the text that is being edited, in its bytes. The caret is the end that moves.
struct TextSelection {
  size_t anchor = 0, caret = 0;
};
TextSelection EditedSelection();  // at 0 while nobody edits
bool IsEditedWithShift();         // as of the last key into that text

// What clicks into that text select.
struct ClickSelection {
  bool wordByTwo = true, lineByThree = true;
  bool allByFirst = false;  // when it ends, unless something has been selected by then
};
void SetClickSelection(const ClickSelection& selection);  // until the text is left

}  // namespace Vaziza::Engine
