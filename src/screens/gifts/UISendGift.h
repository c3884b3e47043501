#pragma once
#include "ui/pages/UINavigationView.h"

namespace Vaziza {

class GameItem;

namespace UI {

class UIButton;
class UIImage;
class UILabel;
class UIUserThumbnail;

// A box that the user gives to somebody. It already stands before them.
class UISendGift : public UINavigationView {
  VIEW(UISendGift)

 public:
  // OnSent comes when this page has closed: the one below may follow.
  static Ref<UISendGift> Instantiate(std::string userId, Ref<const GameItem> box, std::function<void()> onSent = {});

 protected:
  void OnCreated() override;
  void Bind() override;

 private:
  void AskWhether();
  void Send();
  Task<bool> HasLeft();

  BIND(UIUserThumbnail, _receiverThumbnail);
  BIND(VisualElement, _giftContainer);
  BIND(UIImage, _boxImage);
  BIND(VisualElement, _itemCard);
  BIND(UILabel, _tapLabel);
  BIND(UILabel, _boxName);
  BIND(UILabel, _sendAGiftTo);
  BIND(UILabel, _receiverUsername);
  BIND(UIButton, _sendButton);
  BIND(UILabel, _giftSentLabel);
  std::string _userId;
  Ref<const GameItem> _box;
  int32_t _owned = 0;  // of these boxes, at least
  std::function<void()> _onSent;
};

}  // namespace UI

}  // namespace Vaziza
