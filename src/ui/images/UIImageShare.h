#pragma once
#include "ui/UIView.h"

namespace Vaziza {

namespace Engine {
class Texture;
}

namespace UI {

class UIImage;

// A picture that was just taken, and what can be done with it. Its owner does that.
class UIImageShare : public UIView {
  VIEW(UIImageShare)

 public:
  std::function<void()> OnClose, OnRoomThumbnail, OnChat, OnSave, OnShare, OnPost;

  void SetImage(Ref<Engine::Texture> texture);
  void SetRoomThumbnailButtonVisible(bool show);
  void SetChatButtonVisible(bool show);
  void SetChatShown(bool isShown);  // whether the picture is the one with what people say
  Rect ShareButtonRect() const { return _shareButton->WorldBound(); }

 protected:
  void Bind() override;

 private:
  BIND(UIImage, _image);
  BIND(VisualElement, _closeButton);
  BIND(VisualElement, _roomThumbnailButton);
  BIND(VisualElement, _chatButton);
  BIND(VisualElement, _saveButton);
  BIND(VisualElement, _shareButton);
  BIND(VisualElement, _postButton);
};

}  // namespace UI

}  // namespace Vaziza
