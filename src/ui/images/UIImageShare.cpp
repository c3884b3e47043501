/*
 * Connects the buttons to the owner's callbacks and shows a texture that the owner keeps
 * responsibility for.
 */
#include "ui/images/UIImageShare.h"

#include "ui/UIAnimation.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIImage.h"

namespace Vaziza::UI {

VIEW_CLASS(UIImageShare, UIView)

namespace {

void Show(Engine::VisualElement& button, bool show) {
  button.SetDisplay(show);
  UIAnimation::FadeIn(button, 0.4f).Play();
}

}  // namespace

void UIImageShare::Bind() {
  auto bind = [](VisualElement& button, std::function<void()>& action) {
    // Refers to the member itself, not to a copy, so the owner may set or replace a callback after
    // binding; an empty one is skipped.
    BindPress(button, [&action] {
      if (action) action();
    });
  };
  bind(*_closeButton, OnClose);
  bind(*_roomThumbnailButton, OnRoomThumbnail);
  bind(*_chatButton, OnChat);
  bind(*_saveButton, OnSave);
  bind(*_shareButton, OnShare);
  bind(*_postButton, OnPost);
}

void UIImageShare::SetImage(Ref<Engine::Texture> texture) {
  // Disposing the element then leaves the picture loaded; unloading it is up to the owner.
  _image->SetShouldDispose(false);
  _image->Load(std::move(texture));
}

void UIImageShare::SetRoomThumbnailButtonVisible(bool show) { Show(*_roomThumbnailButton, show); }
void UIImageShare::SetChatButtonVisible(bool show) { Show(*_chatButton, show); }
void UIImageShare::SetChatShown(bool isShown) { _chatButton->SetCheckedPseudoState(isShown); }

}  // namespace Vaziza::UI
