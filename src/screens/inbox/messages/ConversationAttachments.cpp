/*
 * Decides which attachments a conversation offers and prepares those that need work before
 * sending. AttachmentsFor gives a state for each button; MayPickMedia asks for the same media
 * availability again when the user wants to pick, and may answer with a menu or a screen.
 * SendPickedMedia hands the chosen assets to the media manager, while InviteHere just fills in the
 * parts of an invite and returns them.
 */
#include "screens/inbox/messages/ConversationAttachments.h"

#include <filesystem>

#include "commands/Account.h"
#include "commands/Shop.h"
#include "l10n/strings/screens/inbox/messages.h"
#include "rooms/RoomInfo.h"
#include "screens/feed/create/UIMediaPicker.h"
#include "social/feed/FeedManager.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/Gif.h"
#include "social/inbox/IInboxManager.h"
#include "social/inbox/InboxMediaManager.h"
#include "social/inbox/Message.h"
#include "social/inbox/Outbox.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"
#include "world/Room.h"

namespace Vaziza::UI {

using Inbox::InboxMediaAvailability;
using Inbox::InboxMediaManager;
using Inbox::MessageType;
using State = UIConversationActionsDrawer::ActionState;

void TellMinor() {
  auto label = Engine::Make<UILabel>(Strings::to_keep_safe_minors_cannot_use_media);
  label->SetOnLinkPress([](auto&) { ScheduleCommand(ShowCommunityGuidelines()); });
  UIGenericMenu::Open({.Title = Strings::image_and_video_disabled,
                       .Icon = UIGenericMenu::IconType::Alert,
                       .Content = std::move(label),
                       .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::okay}}});
}

UIConversationActionsDrawer::States AttachmentsFor(const Inbox::Conversation* conversation, bool hasOneReceiver) {
  // Other areas' screens. What the program does not have is not offered.
  auto ifThere = [](std::string_view view) { return Engine::ElementClass::Find(view) ? State::Active : State::Hidden; };
  const auto media = Module::Get<InboxMediaManager>().CurrentAvailability();
  const bool isTrading = conversation && conversation->HasActiveTrade;
  // With several receivers the trade is hidden, even while one runs. With one receiver and the
  // trade screen present, it is active during a trade and inactive otherwise, also for a null
  // conversation.
  return {.Trade = !hasOneReceiver || ifThere("UITrade") == State::Hidden ? State::Hidden
                   : isTrading                                           ? State::Active
                                                                         : State::Inactive,
          .Gift = hasOneReceiver ? ifThere("UIGiftPicker") : State::Hidden,
          .Media = media == InboxMediaAvailability::Available            ? State::Active
                   : media == InboxMediaAvailability::UnavailableIsMinor ? State::Inactive
                                                                         : State::Hidden,
          .Tip = hasOneReceiver ? ifThere("UITipSelection") : State::Hidden,
          .Gif = State::Active,
          .RoomInvite = VirtualWorld::Room::Current() ? State::Active : State::Hidden};
}

// Not a plain question: a refusal opens the menu for minors or the premium overview, so it belongs
// to a press and not to drawing a button.
bool MayPickMedia() {
  switch (Module::Get<InboxMediaManager>().CurrentAvailability()) {
    case InboxMediaAvailability::Available: return true;
    case InboxMediaAvailability::UnavailableIsMinor: TellMinor(); return false;
    case InboxMediaAvailability::UnavailableIsNotPremium: ScheduleCommand(RouteToPremiumOverview()); return false;
  }
  // Reached by a value that none of the cases names; it is refused without a word.
  return false;
}

// The photos go together, each film on its own.
void SendPickedMedia(const Ref<Inbox::Conversation>& conversation, const MediaAssets& assets) {
  std::vector<Inbox::SelectedMedia> photos, films;
  for (auto& asset : assets) {
    const auto content = asset->Content();
    auto metadata = asset->Metadata;
    // The metadata is a copy, so the crop's size goes into what is sent and the asset keeps its
    // own.
    if (asset->Crop) metadata.Size = {asset->Crop->width, asset->Crop->height};
    const auto& thumbnail = content.ThumbnailPath;
    (asset->IsVideo() ? films : photos)
        .push_back({.Metadata = metadata,
                    .Path = content.MediaPath,
                    .ThumbnailPath = thumbnail,
                    .ThumbnailSizeInBytes = thumbnail.empty() ? 0 : int32_t(std::filesystem::file_size(thumbnail)),
                    .Owner = asset});
  }
  auto& manager = *InboxMediaManager::Instance();
  manager.Send(conversation, std::move(photos));
  // Three photos and two films make three sends: the photos together, then each film.
  for (auto& film : films) manager.Send(conversation, {std::move(film)});
}

// One of the two ids is set: a world goes by its concatenated ids, another place by the room's id.
// A room without info counts as nowhere.
std::optional<Inbox::MessageParts> InviteHere() {
  const auto* room = VirtualWorld::Room::Current();
  if (!room || !room->Info()) return std::nullopt;
  Inbox::MessageParts parts{.Type = MessageType::RoomInvite};
  const auto& address = room->Info()->Address;
  if (address.IsWorld()) parts.WorldId = address.ConcatenatedIds();
  else parts.RoomId = room->Id();
  return parts;
}

}  // namespace Vaziza::UI
