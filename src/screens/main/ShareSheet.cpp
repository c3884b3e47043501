/*
 * Puts texts and pictures on the clipboard with a toast that says so, saves a picture as a photo
 * where the clipboard doesn't take it, and opens an sms: address for messages.
 */
#include "screens/main/ShareSheet.h"

#include "commands/Toasts.h"
#include "core/Async.h"
#include "core/signals/NotificationSignals.h"
#include "engine/device/Plugins.h"
#include "engine/graphics/Picture.h"
#include "l10n/strings/screens/main.h"
#include "net/Url.h"
#include "screens/main/WebCommands.h"
#include "screens/room/UIRoomCamera.h"

namespace Vaziza {

namespace {

LocalizedString WhatWasCopied(ShareContentType contentType) {
  switch (contentType) {
    case ShareContentType::UserProfile: return Strings::profile_link_copied;
    case ShareContentType::Room: return Strings::room_link_copied;
    case ShareContentType::World: return Strings::world_link_copied;
    case ShareContentType::FeedPost: return Strings::post_link_copied;
    case ShareContentType::InviteLink: return Strings::invite_link_copied;
  }
  // Reached by values without a case above, which still get a general text.
  return Strings::text_copied;
}

}  // namespace

void ShareSheet::ShareText(const std::string& text, std::optional<ShareContentType> contentType) {
  Engine::Plugins::Current().clipboard->SetText(text);
  if (contentType) ScheduleCommand(ShowContentShareToast{WhatWasCopied(*contentType)});
  else ScheduleCommand(ShowConfirmationToast{Strings::text_copied});
}

// Some desktops have a clipboard for texts alone. The gallery is where programs look for pictures, too.
Task<> ShareSheet::SharePicture(Ref<const Engine::Picture> picture) {
  // Encoding a PNG takes time and would hold up the main thread. Clipboard and toast are used
  // after the switch back.
  co_await Async::SwitchToWorkerThread();
  auto png = picture->ToPng();
  co_await Async::SwitchToMainThread();
  const bool isCopied = Engine::Plugins::Current().clipboard->SetPicture(std::move(png));
  if (isCopied) ScheduleCommand(ShowConfirmationToast{Strings::photo_copied});
  else co_await SavePhoto(picture);
}

void ShareSheet::SendSms(const std::string& phoneNumber, const std::string& message) {
  auto number = phoneNumber;
  // Keeps digits and plus signs: "+1 (555) 01" becomes "+155501".
  std::erase_if(number, [](char c) { return !std::string_view("+0123456789").contains(c); });
  // Escaped, because a space or an ampersand in the message would otherwise break the query.
  OpenUrl(fmt::format("sms:{}?body={}", number, EscapeUrl(message)), message);
}

}  // namespace Vaziza
