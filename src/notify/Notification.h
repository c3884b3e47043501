#pragma once
#include "core/signals/Types.h"

namespace Vaziza {

namespace UI {
class UINotification;
}

class NotificationManager;

namespace Notifications {

// Something that is shown in its turn, and goes by itself.
class Notification {
 public:
  virtual ~Notification() = default;
  virtual bool IsBanner() const { return false; }
  virtual Ref<UI::UINotification> MakeView() const = 0;
  void Dismiss();  // if it is shown

  bool ClearsQueue = false;            // takes the place of all that wait, and of what is shown
  float Duration = 0;                  // seconds; 0: as long as most
  std::function<bool()> IsObsolete{};  // asked when its turn comes: then it is left out

 private:
  friend class Vaziza::NotificationManager;
  Weak<UI::UINotification> _view;
};

}  // namespace Notifications

// One line and a picture.
class Toast final : public Notifications::Notification {
 public:
  static Ref<Toast> Alert(std::string message);
  static Ref<Toast> Confirmation(std::string message);  // of ShowConfirmationToast
  static Ref<Toast> Error(std::string message);
  static Ref<Toast> OfItem(std::string message, Ref<const GameItem> item);
  static Ref<Toast> Received(Ref<const GameItem> item);  // "You got 5 gold"
  static Ref<Toast> WithIcon(std::string message, std::string iconClass, std::optional<Color> tint = {});
  static Ref<Toast> HighTip(Ref<const GameItem> tip, std::string_view senderName);
  static Ref<Toast> OfUser(std::string message, Ref<const User> user);
  static Ref<Toast> Button(std::string message, std::function<void()> onClick);  // stays until somebody taps it

  Ref<UI::UINotification> MakeView() const override;

  std::string Message;
  std::string Kind;  // a style class
  std::string IconClass{};
  std::optional<Color> Tint{};
  Ref<const GameItem> Item{};
  Ref<const Vaziza::User> User{};
  std::function<void()> OnClick{};  // may outlive whoever made it

 private:
  static Ref<Toast> Make(std::string kind, std::string message);
};

}  // namespace Vaziza
