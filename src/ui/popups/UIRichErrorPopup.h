#pragma once

namespace Vaziza {

struct RichError;

namespace UI {

// Shows an error the way the server wants it.
class UIRichErrorPopup {
 public:
  static void Open(const RichError& error);
};

}  // namespace UI

}  // namespace Vaziza
