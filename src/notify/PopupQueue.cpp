/*
 * Lets a popup open without waiting if none is queued, and hands out the queued ones in order.
 */
#include "notify/PopupQueue.h"

namespace Vaziza {

bool PopupQueue::TrySkip() {
  _isSkipped = !_isSkipped && _popups.empty();
  return _isSkipped;
}

AppCommand PopupQueue::Dequeue() {
  _isSkipped = false;
  if (_popups.empty()) return {};
  auto popup = std::move(_popups.front());
  _popups.pop_front();
  return popup;
}

}  // namespace Vaziza
