/*
 * Fills in the kinds of toasts and makes the views of toasts and banners. The makers go through
 * Make, some by way of OfItem, which sets the style class and the message, and then add what their
 * kind needs. MakeView hands the whole notification to the class of its view.
 */
#include "notify/Notification.h"

#include "core/RichText.h"
#include "items/GameItem.h"
#include "l10n/LocalizedString.h"
#include "l10n/strings/notify.h"
#include "notify/Banner.h"
#include "notify/UINotification.h"
#include "shop/Tips.h"
#include "social/StringExtensions.h"

namespace Vaziza {

void Notifications::Notification::Dismiss() {
  // _view is weak and is set only when the notification is shown, so before that, and after the
  // view is gone, this does nothing.
  if (auto view = _view.lock()) view->Dismiss();
}

Ref<Toast> Toast::Make(std::string kind, std::string message) {
  auto toast = std::make_shared<Toast>();
  toast->Kind = std::move(kind);
  toast->Message = std::move(message);
  return toast;
}

Ref<Toast> Toast::Alert(std::string message) { return Make("AlertToast", std::move(message)); }
Ref<Toast> Toast::Confirmation(std::string message) { return Make("ConfirmationToast", std::move(message)); }
Ref<Toast> Toast::Error(std::string message) { return Make("ErrorToast", std::move(message)); }

Ref<Toast> Toast::OfItem(std::string message, Ref<const GameItem> item) {
  auto toast = Make("GameItemToast", std::move(message));
  toast->Item = std::move(item);
  return toast;
}

Ref<Toast> Toast::Received(Ref<const GameItem> item) {
  // item is copied here, not moved: arguments are evaluated in no fixed order, and a move could
  // empty it before its name is read.
  return OfItem(Strings::notification_got_amount_of_items.Format(item->DisplayName(), item->Amount), item);
}

Ref<Toast> Toast::WithIcon(std::string message, std::string iconClass, std::optional<Color> tint) {
  auto toast = Make("IconToast", std::move(message));
  toast->IconClass = std::move(iconClass);
  toast->Tint = tint;
  return toast;
}

Ref<Toast> Toast::HighTip(Ref<const GameItem> tip, std::string_view senderName) {
  // The name's own tags go first, so that it can't change how the rest of the message looks.
  const auto sender = Boldened(RichTextUtils::RemoveAllTags(senderName));
  const int64_t gold = GoldValueMultipliedByAmount(*tip);  // a bar is one thing and worth many
  // A tip without a gold value shows its plain Amount.
  const std::string amount = LocalizedValue(gold > 0 ? gold : tip->Amount);
  auto toast = Make("HighTipToast", Strings::user_tipped_big_amount.Format(sender, Boldened(amount)));
  toast->Item = std::move(tip);
  toast->Duration = 3;
  return toast;
}

Ref<Toast> Toast::OfUser(std::string message, Ref<const Vaziza::User> user) {
  auto toast = Make("UserToast", std::move(message));
  toast->User = std::move(user);
  toast->Duration = 3;
  return toast;
}

Ref<Toast> Toast::Button(std::string message, std::function<void()> onClick) {
  auto toast = Make("ButtonToast", std::move(message));
  toast->OnClick = std::move(onClick);
  // A whole day, 86400 seconds, as 0 would mean the usual time.
  toast->Duration = 24 * 60 * 60;
  return toast;
}

Ref<UI::UINotification> Toast::MakeView() const { return UI::UIToast::Instantiate(*this); }
Ref<UI::UINotification> Banner::MakeView() const { return UI::UIBanner::Instantiate(*this); }

}  // namespace Vaziza
