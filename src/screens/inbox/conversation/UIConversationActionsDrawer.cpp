/*
 * Offers the buttons for what can be sent besides words and passes each press to a callback that
 * the owner sets. Setup decides which of them show and is to be called before the drawer opens;
 * while it is displayed, room signals alone change the invite button.
 */
#include "screens/inbox/conversation/UIConversationActionsDrawer.h"

#include "core/signals/RoomSignals.h"
#include "ui/VisualElementExtensions.h"

namespace Vaziza::UI {

VIEW_CLASS(UIConversationActionsDrawer, UIView)

void UIConversationActionsDrawer::Bind() {
  // Refers to the members themselves, so callbacks set after Bind are found at the time of the
  // press. An empty one is skipped.
  const std::pair<VisualElement&, std::function<void()>&> actions[] = {
      {*_tip, OnTipClick},       {*_media, OnMediaClick},               {*_trade, OnTradeClick}, {*_gif, OnGifClick},
      {*_invite, OnInviteClick}, {*_mediaPremium, OnMediaPremiumClick}, {*_gift, OnGiftClick}};
  for (auto& [element, action] : actions) {
    BindPress(element, [&action] { if (action) action(); });
  }
}

void UIConversationActionsDrawer::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::RoomJoined>([this](auto&) { _invite->SetDisplay(true); });
  ListenWhileDisplayed<Signals::RoomUnloaded>([this](auto&) { _invite->SetDisplay(false); });
}

void UIConversationActionsDrawer::Setup(const States& states) {
  using enum ActionState;
  _trade->SetDisplay(states.Trade != Hidden);
  _gift->SetDisplay(states.Gift != Hidden);
  _media->SetDisplay(states.Media != Hidden);
  // Stands in for the plain media button: exactly one of the two is shown.
  _mediaPremium->SetDisplay(states.Media == Hidden);
  _tip->SetDisplay(states.Tip != Hidden);
  _gif->SetDisplay(states.Gif != Hidden);
  _invite->SetDisplay(states.RoomInvite != Hidden);
  EnableInClassList("conversation-actions-drawer--trade-active", states.Trade == Active);
  EnableInClassList("conversation-actions-drawer--gift-active", states.Gift == Active);
  EnableInClassList("conversation-actions-drawer--media-inactive", states.Media == Inactive);
}

// Afterwards the buttons still take presses, but find nothing to call.
void UIConversationActionsDrawer::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  for (auto* action : {&OnTipClick, &OnMediaClick, &OnTradeClick, &OnGifClick, &OnInviteClick, &OnMediaPremiumClick,
                       &OnGiftClick}) {
    *action = nullptr;
  }
}

}  // namespace Vaziza::UI
