#pragma once

namespace Vaziza::UI {

// Or not any more: what is said in the room would lie over those whom one looks at.
struct WordsHidden {
  bool AreHidden;
};

}  // namespace Vaziza::UI
