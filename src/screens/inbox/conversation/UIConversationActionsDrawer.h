/*
 * Declares a view that offers attachments through seven elements and seven optional callbacks,
 * while Setup takes only six states. Media has a plain and a premium variant but a single state.
 */
#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

// What can be sent besides words.
class UIConversationActionsDrawer : public UIView {
  VIEW(UIConversationActionsDrawer)

 public:
  enum class ActionState : int32_t { Active, Inactive, Hidden };
  struct States {
    // All six have the same type, so positional values in the wrong order still compile.
    ActionState Trade, Gift, Media, Tip, Gif, RoomInvite;
  };
  void Setup(const States& states);

  // Each may be absent.
  std::function<void()> OnTipClick, OnMediaClick, OnTradeClick, OnGifClick, OnInviteClick, OnMediaPremiumClick,
      OnGiftClick;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  BIND(VisualElement, _tip);
  BIND(VisualElement, _media);
  BIND(VisualElement, _trade);
  BIND(VisualElement, _gif);
  BIND(VisualElement, _invite);
  BIND(VisualElement, _mediaPremium);
  BIND(VisualElement, _gift);
};

}  // namespace Vaziza::UI
