/*
 * Builds messages from the servers' records and from what the local user does, and finds the users
 * they name. The local kinds share a private constructor that sets the local user as sender and
 * the present as the time; some then replace the time with a truer one. Users are looked up by id
 * when needed, so a message may exist before its sender is known. Delete and Update change a
 * message in place.
 */
#include "social/inbox/Message.h"

#include "core/Dates.h"
#include "core/ObjectId.h"
#include "items/GameItem.h"
#include "l10n/strings/social/inbox.h"
#include "net/WireRead.h"
#include "rooms/RoomInfo.h"
#include "rooms/directory/WorldInfo.h"
#include "social/UniversalReactionManager.h"
#include "social/User.h"
#include "social/WrittenText.h"
#include "social/inbox/MediaUpload.h"

namespace Vaziza::Inbox {

using flatbuffers::GetString;

Sender::Sender(std::string id) : _id(std::move(id)) { Find(); }
// The id is initialized before the user is moved, in the order the fields are declared. A null
// user gives an empty id, which Find never looks up.
Sender::Sender(Ref<User> user) : _id(user ? user->Id : ""), _user(std::move(user)) {}

// A user once found is kept, so later calls need no lookup. A miss isn't remembered, and the next
// call tries again. The cache is written even though the method is const.
const Ref<User>& Sender::Find() const {
  if (!_user && !_id.empty()) _user = User::Find(_id);
  return _user;
}
bool Sender::IsLocal() const { return User::Local() && User::Local()->Id == _id; }
std::string Sender::Name() const {
  return Find() ? _user->ShownName() : "";
}

namespace {

TradeChange ReadChange(const fbs::inbox::TradeChange& record) {
  auto item = GameItem::Read(Needed(record.item()));
  // The amount is copied out first, because the braces below are evaluated from left to right and
  // the item has been moved by the time the amount is used. Removing 5 gives -5.
  const double amount = item->Amount;
  const bool isRemoved = record.type() == fbs::inbox::TradeChangeType::Remove;
  return {record.type(), std::move(item), Saturate<int32_t>(isRemoved ? -amount : amount)};
}

// Ids tell when they were made. What came under another kind of id is shown all the same.
Clock::Utc TimeOf(const fbs::inbox::Message& record) {
  const auto id = GetString(record.id());
  if (id.empty()) throw WireError("a message has no id");
  // An ObjectId is 24 hex digits and begins with its creation time. Any other id gets a default
  // time instead of an error. The unsigned char matters, as isxdigit is undefined for negative
  // values.
  const bool hasTime = id.size() == 24 && std::ranges::all_of(id, [](unsigned char c) { return std::isxdigit(c); });
  return hasTime ? ObjectId::FromText(id).CreationTime() : Clock::Utc();
}

}  // namespace

Message::Message(const fbs::inbox::Message& record)
    : Id(GetString(record.id())),
      Received(TimeOf(record)),
      Content(WrittenText(record.content())),
      Url(GetString(record.url())),
      MediaUrl(GetString(record.media_url())),
      WhisperRoomName(GetString(record.whisper_room_name())),
      CallId(GetString(record.call_id())),
      Language(GetString(record.language())),
      Sender(GetString(record.sender_id())),
      Type(record.type()),
      EditCount(record.edit_count()),
      IsDeleted(record.deleted_at() > 0),
      TradeChanges(ReadAll(record.trade_changes(), ReadChange)),
      Media(ReadAll(record.media(), [](auto& media) { return MessageMedia(media); })) {
  if (auto* tip = record.tip()) {
    Tip = {tip->item() ? GameItem::Read(*tip->item()) : nullptr, tip->is_anonymous(),
           OptionalText(tip->custom_message()), tip->type()};
  }
  // Within the class these names mean the fields, so the types need their namespace.
  if (record.room_info()) RoomInfo = std::make_shared<Vaziza::RoomInfo>(*record.room_info());
  if (record.world_info()) WorldInfo = std::make_shared<Vaziza::WorldInfo>(*record.world_info());
  if (auto* pin = record.pin_status()) PinnedBy = Inbox::Sender(GetString(pin->pinned_by_user_id()));
  for (auto* status : Entries(record.reactions())) {
    Reactions.push_back({GetString(status->id()), status->count(), status->local_user_reacted()});
  }
  if (auto* replied = record.replied_message()) {
    RepliedMessage = {GetString(replied->id()), WrittenText(replied->content()), GetString(replied->sender_id()),
                      replied->type(), replied->is_deleted()};
  }
  for (auto* contact : Entries(record.contacts())) {
    Contacts.push_back({GetString(contact->user_id()), GetString(contact->contact_name())});
  }
  if (auto* streak = record.streak_metadata()) {
    StreakMetadata = {GetString(streak->streak_id()), streak->status(), streak->count()};
  }
}

Message::Message(std::string id, MessageType type)
    : Id(std::move(id)),
      Received(Clock::Current().UtcNow()),
      Sender(User::Local()),
      Type(type),
      IsLocallyGenerated(true) {}

Message::Message(std::string text, const Message* repliedTo)
    : Message("pending:" + ObjectId::GenerateNewId().ToString(), MessageType::Text) {
  Content = std::move(text);
  if (repliedTo) {
    // The quoted message is copied, so later changes to the original don't reach this one.
    RepliedMessage = {repliedTo->Id, repliedTo->Content, repliedTo->Sender, repliedTo->Type, repliedTo->IsDeleted};
  }
}

Message::Message(const TradeMessage& step, std::optional<TradeChange> change)
    : Message(ObjectId::GenerateNewId().ToString(), MessageType::Trade) {
  Content = step.Key;
  if (change) TradeChanges.push_back(std::move(*change));
}

Message::Message(Ref<GameItem> tip, std::string tipMessage)
    : Message(ObjectId::GenerateNewId().ToString(), MessageType::Tip) {
  Tip = {std::move(tip), false, tipMessage.empty() ? std::string(Strings::you_got_a_tip) : std::move(tipMessage)};
}

// The id has a prefix that ObjectId can't read, so the time is taken from the upload's bare id. It
// tells when the upload was made, to the second.
Message::Message(const PendingMediaUpload& upload) : Message(upload.LocalMessageId(), MessageType::Media) {
  Received = ObjectId::FromText(upload.Id).CreationTime();
  for (auto& task : upload.Tasks) Media.emplace_back(task);
}

// The id is the name of the status and not a new one, so two streak messages with the same status
// have the same id.
Message::Message(const Streaks::StreakInfo& streak)
    : Message(fbs::streak::EnumNameStreakStatus(streak.Status), MessageType::Streak) {
  Received = streak.UpdatedAt;
  StreakMetadata = {streak.ActiveStreakId, streak.Status, streak.StreakCount};
}

// It has to be here, since the header only declares ReactionStatus and a vector can't destroy
// elements of an incomplete type.
Message::~Message() = default;

// The message type isn't looked at, so a message with no world at all also gives true. Callers
// have to check Type first, as FormattedContent does.
bool Message::IsRoomInvite() const { return !WorldInfo || WorldInfo->OwnedRoom; }

// Sender stays, because Preview still says who deleted the message.
void Message::Delete() {
  IsDeleted = true;
  Content.clear();
}

void Message::Update(std::string content) {
  Content = std::move(content);
  // A count above 0 is what makes the text show as edited.
  ++EditCount;
}

}  // namespace Vaziza::Inbox
