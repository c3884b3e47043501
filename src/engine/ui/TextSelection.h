#pragma once
#include <cstddef>

namespace Vaziza::Engine {

// Of the text that is being edited, in its bytes. The caret is the end that moves.
struct TextSelection {
  size_t anchor = 0, caret = 0;
};
TextSelection EditedSelection();  // at 0 while nobody edits

}  // namespace Vaziza::Engine
