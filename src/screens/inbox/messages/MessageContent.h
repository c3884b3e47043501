#pragma once
#include "screens/inbox/messages/MessagePress.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIImage;
class UILabel;
class UITranslatableLabel;

// What a message has besides words; none if there is nothing. The width is that of the list.
Ref<UIView> MakeMessageContent(const Ref<Inbox::Message>& message, const Ref<Inbox::Conversation>& conversation,
                               float width);

// Of these some can be pressed by themselves, and change their size when they know what they show.
class IMessageContent {
 public:
  virtual ~IMessageContent() = default;
  MessagePressHandler OnPress;
  std::function<void()> OnSizeChanged;
};

// A thing and what there is to say of it: a tip, a present, a call, a step of a trade.
class UIMessageCard : public UIView, public IMessageContent {
  VIEW(UIMessageCard)

 public:
  void ShowThing(std::string_view iconClass, bool isLive = false);
  UIImage& ShowPicture();
  void SetTexts(std::string title, std::string about);
  void EnableTranslation(const std::string& language);  // of what is said about it
  void ForgetCallbacks() override;

 private:
  BIND(VisualElement, _thing);
  BIND(VisualElement, _icon);
  BIND(UIImage, _picture);
  BIND(UILabel, _title);
  BIND(UITranslatableLabel, _about);
  std::string _iconClass;
};

// A place, and the way in
class UIRoomInviteCellContent : public UIView {
  VIEW(UIRoomInviteCellContent)

 public:
  void Show(const Inbox::Message& message, const Ref<Inbox::Conversation>& conversation);

 private:
  BIND(UIImage, _roomImage);
  BIND(UILabel, _roomName);
  BIND(VisualElement, _liveBadge);
  BIND(VisualElement, _eventBadge);
  BIND(VisualElement, _boostBadge);
  BIND(UILabel, _roomOwner);
  BIND(UILabel, _count);
  BIND(VisualElement, _joinButton);
  BIND(UILabel, _joinButtonLabel);
};

}  // namespace Vaziza::UI
