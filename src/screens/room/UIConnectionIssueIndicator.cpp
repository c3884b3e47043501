/*
 * Shows itself pulsing from the signal that the session's connection is lost until one that it is
 * restored, or that a session begins or ends.
 */
#include "screens/room/UIConnectionIssueIndicator.h"

#include "core/signals/AppSignals.h"
#include "core/tween/TweenStyle.h"

namespace Vaziza::UI {

VIEW_CLASS(UIConnectionIssueIndicator, UIView)

void UIConnectionIssueIndicator::Bind() {
  auto show = [this]<class S>(std::type_identity<S>, bool isLost) {
    _listening.push_back(Signal::AddListener<S>([this, isLost](auto&) { Show(isLost); }));
  };
  show(std::type_identity<Signals::SessionConnectionLost>(), true);
  show(std::type_identity<Signals::SessionConnectionRestored>(), false);
  show(std::type_identity<Signals::SessionBegin>(), false);
  show(std::type_identity<Signals::SessionEnd>(), false);
  Show(false);
}

void UIConnectionIssueIndicator::OnDispose() {
  _listening.clear();
  Show(false);
}

void UIConnectionIssueIndicator::Show(bool isLost) {
  // The pulse loops without end, so it is stopped before each change: a second loss in a row
  // starts it afresh, and hiding or disposing leaves no tween running.
  Tween::Stop(StyleOf(*this), 0, false);
  SetDisplay(isLost);
  if (!isLost) return;
  Style().SetOpacity(0.3f);
  TweenOpacity(*this, 0.3f, 0.6f).Delay(0.2f).Duration(2).PingPong().Loop().Play();
}

}  // namespace Vaziza::UI
