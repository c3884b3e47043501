#pragma once
#include "ui/commands/AppCommand.h"

namespace Vaziza {

// Popups that must not open on top of one another.
class PopupQueue {
 public:
  void Enqueue(AppCommand popup) { _popups.push_back(std::move(popup)); }
  bool TrySkip();        // true: nothing is in the way, and this popup counts as open now
  AppCommand Dequeue();  // the one on the screen has closed; the next one, or none
  void Clear() { _popups.clear(); }

 private:
  std::deque<AppCommand> _popups;
  bool _isSkipped = false;
};

}  // namespace Vaziza
