/*
 * Builds the view for what a message has besides words. MakeMessageContent chooses by type: media,
 * calls and invites get views of their own, while tips, trades and gifts share UIMessageCard, as
 * does an invite whose place is no longer known. A card gets an icon or a picture, then its texts,
 * and may be told to offer a translation. The invite view gathers the same few facts from a room
 * or a world before it fills its labels and its button.
 */
#include "screens/inbox/messages/MessageContent.h"

#include "commands/Main.h"
#include "core/RichText.h"
#include "core/signals/RoomSignals.h"
#include "items/GameItem.h"
#include "l10n/strings/screens/inbox/messages.h"
#include "rooms/CurrentRoom.h"
#include "rooms/RoomInfo.h"
#include "rooms/calls/VoiceCallManager.h"
#include "rooms/directory/OwnedRoom.h"
#include "rooms/directory/WorldInfo.h"
#include "screens/inbox/messages/UIMediaCellContent.h"
#include "screens/inbox/messages/UIVoiceCallCellContent.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/Message.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/ItemImages.h"
#include "ui/texts/UITranslatableLabel.h"

namespace Vaziza::UI {

using Inbox::MessageType;

VIEW_CLASS(UIMessageCard, UIView)
VIEW_CLASS(UIRoomInviteCellContent, UIView)

namespace {

constexpr int ExpensiveTip = 5000;

// A tip without an item still gets a card, with the picture of gold and no title. An amount of
// 4999 looks plain, one of 5000 is marked as expensive.
Ref<UIView> MakeTip(const Inbox::Message& message) {
  auto card = UIView::Instantiate<UIMessageCard>();
  const auto& item = message.Tip ? message.Tip->Item : nullptr;
  if (item) LoadItemImage(card->ShowPicture(), *item);
  else LoadCurrency(card->ShowPicture(), fbs::item::CurrencyType::Gold);
  card->SetTexts(item ? item->DisplayName(true) : "", message.FormattedContent());
  // Translation is for words that somebody else added; the standard text and one's own are left as
  // they are.
  if (message.Tip && message.Tip->CustomMessage && !message.Sender.IsLocal()) card->EnableTranslation(message.Language);
  card->EnableInClassList("message-card--expensive", item && item->Amount >= ExpensiveTip);
  return card;
}

Ref<UIView> MakeCall(const Inbox::Message& message, const Ref<Inbox::Conversation>& conversation) {
  auto call = UIView::Instantiate<UIVoiceCallCellContent>();
  call->Show(message, conversation);
  return call;
}

Ref<UIView> MakeCard(std::string_view iconClass, std::string text) {
  auto card = UIView::Instantiate<UIMessageCard>();
  card->ShowThing(iconClass);
  card->SetTexts(std::move(text), "");
  return card;
}

Ref<UIView> MakeInvite(const Inbox::Message& message, const Ref<Inbox::Conversation>& conversation) {
  // Show reads the world when there is no room, so an invite with neither must stop here.
  if (!message.RoomInfo && !message.WorldInfo) {
    return MakeCard("icon-location", Strings::content_is_no_longer_available);
  }
  auto invite = UIView::Instantiate<UIRoomInviteCellContent>();
  invite->Show(message, conversation);
  return invite;
}

}  // namespace

Ref<UIView> MakeMessageContent(const Ref<Inbox::Message>& message, const Ref<Inbox::Conversation>& conversation,
                               float width) {
  switch (message->Type) {
    case MessageType::Image:
    case MessageType::Media: {
      auto media = UIView::Instantiate<UIMediaCellContent>();
      // Takes 80 off the list's width: 375 gives 295. A list narrower than 80 gives 0, not a
      // negative width.
      media->Show(message, std::max(width - 80, 0.0f));
      return media;
    }
    case MessageType::Tip: return MakeTip(*message);
    case MessageType::VoiceCall: return MakeCall(*message, conversation);
    case MessageType::RoomInvite: return MakeInvite(*message, conversation);
    case MessageType::Trade: return MakeCard(message->TradeIcon(), message->FormattedContent());
    case MessageType::Gift:
    case MessageType::Giftable: return MakeCard("icon-gift", message->FormattedContent());
    default: return nullptr;
  }
}

// --- Cards

void UIMessageCard::ShowThing(std::string_view iconClass, bool isLive) {
  _picture->SetDisplay(false);
  _thing->SetDisplay(!iconClass.empty());
  // The old class goes first, or a card used again would carry two icon classes at once.
  if (!_iconClass.empty()) _icon->RemoveFromClassList(_iconClass);
  _iconClass = iconClass;
  if (!iconClass.empty()) _icon->AddToClassList(iconClass);
  EnableInClassList("message-card--live", isLive);
}

UIImage& UIMessageCard::ShowPicture() {
  _thing->SetDisplay(false);
  return *_picture;
}

void UIMessageCard::SetTexts(std::string title, std::string about) {
  _title->SetEmojiPrelocalizedText(std::move(title));
  // Has to look at the text before the next line moves it away.
  _about->SetDisplay(!about.empty());
  _about->SetEmojiPrelocalizedText(std::move(about));
}

void UIMessageCard::EnableTranslation(const std::string& language) {
  // A translation may be longer or shorter, so whoever listens is told of the new size.
  // OnSizeChanged is read when the value changes, so it may be set after this call.
  _about->OnValueUpdated = [this] { if (OnSizeChanged) OnSizeChanged(); };
  _about->EnableTranslation(language);
}

void UIMessageCard::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnSizeChanged = nullptr;
}

// --- Invitations

void UIRoomInviteCellContent::Show(const Inbox::Message& message, const Ref<Inbox::Conversation>& conversation) {
  std::string name, owner;
  int count = 0, most = 0;
  Ref<ILocationInfo> place;
  LocalizedString join = Strings::join;
  if (auto& room = message.RoomInfo) {
    place = room;
    name = room->Name;
    owner = room->OwnerName();
    count = room->ActiveUsersCount;
    most = room->MaxCount;
  } else {
    auto& world = message.WorldInfo;
    auto& owned = world->OwnedRoom;
    place = world;
    name = owned && !owned->Title.empty() ? owned->Title : world->Address.Name;
    count = world->ActiveUsersCount;
    // Other worlds keep an empty owner and a most of 0, which below hides the owner and shows the
    // bare count.
    if (world->IsManagedRoom() && owned) {
      owner = owned->OwnerName();
      most = owned->MaxUsers;
    }
    join = owned ? Strings::enter_room : Strings::enter_world;
  }
  _roomName->SetEmojiPrelocalizedText(name);
  _roomOwner->SetDisplay(!owner.empty());
  _roomOwner->SetText(Strings::belongs_to, RichTextUtils::RemoveAllTags(owner));
  // Without a limit, 7 visitors read as 7; with a limit of 20, both numbers go into the text.
  if (most < 1) _count->SetPrelocalizedText(fmt::to_string(count));
  else _count->SetText(Strings::num_out_of, count, most);
  _liveBadge->SetDisplay(place->IsLiveBroadcastRoom());
  _eventBadge->SetDisplay(place->IsEventRoom());
  _boostBadge->SetDisplay(place->IsBoosted());
  _joinButtonLabel->SetText(join);
  const auto picture = place->LocationThumbnailUrl();
  if (picture.empty()) _roomImage->Load("addressables://DefaultRoomIcon");
  else _roomImage->Load(picture, {.resizeMode = ImageResizeMode::ScaleToFill});
  BindPress(*_joinButton, [address = std::make_shared<const RoomAddress>(place->Address.ToIdAddress()), conversation] {
    if (IsInRoom(*address)) return ScheduleCommand(ShowVirtualWorld());
    auto* calls = Inbox::VoiceCallManager::Instance();
    const auto call = calls ? calls->CurrentCall() : nullptr;
    // Inviting is suppressed when the running call belongs to this very conversation. Without a
    // call or a conversation it is not.
    const bool areCalled = call && conversation && call->ConversationId == conversation->Id;  // whoever would be asked
    Signal::Dispatch(Signals::JoinRoomRequest{.Address = address, .SuppressInviting = areCalled});
  });
}

}  // namespace Vaziza::UI
