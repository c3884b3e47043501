#pragma once
#include "l10n/LocalizedString.h"
#include "social/inbox/MessageMedia.h"
#include "social/inbox/Streaks.h"

namespace Vaziza {

class GameItem;
class RoomInfo;
class User;
class WorldInfo;
struct ReactionStatus;

namespace Inbox {

using fbs::inbox::MessageType;
class PendingMediaUpload;

// Who wrote or did something. Records name users by their ids alone: they are found as long as somebody holds them.
class Sender {
 public:
  Sender() = default;
  Sender(std::string id);
  Sender(Ref<User> user);

  const std::string& Id() const { return _id; }
  const Ref<User>& Find() const;  // none: nobody here knows them yet
  bool IsLocal() const;
  std::string Name() const;  // as lists show it, without tags; empty if there is no such user

 private:
  std::string _id;
  mutable Ref<User> _user;
};

// A step of a trade, as the messages about it name it.
struct TradeMessage {
  std::string_view Key;
  LocalizedString LocalUser, OtherUser;  // what is shown to whoever took it, and to the other one
  std::string_view Icon;  // a style class

  static const TradeMessage Created, Updated, Unlocked, Locked, Accepted, Cancelled, Collected;
  static const TradeMessage* Find(std::string_view key);  // none if there is no such step
  static std::string MessageForKey(std::string_view key, bool fromLocalUser);
};

struct TradeChange {
  fbs::inbox::TradeChangeType Type;
  Ref<GameItem> Item;
  int32_t ChangeAmount;  // below 0: taken out
};

struct TipDetails {
  Ref<GameItem> Item;
  bool IsAnonymous = false;
  std::optional<std::string> CustomMessage;
  fbs::inbox::TipType Type = fbs::inbox::TipType::User;
};

// The message that another one answers, as the servers copied it.
struct RepliedMessage {
  std::string Id, Content;
  Inbox::Sender Sender;
  MessageType Type;
  bool IsDeleted;

  std::string FormattedContent() const;
};

struct MessageContact {  // of the phone book, who is here as well
  std::string UserId, ContactName;
};

// How far a message of the local user has come.
enum class Delivery { Stored, Sending, Failed };

class Message {
 public:
  explicit Message(const fbs::inbox::Message& record);  // throws if it has no proper id
  // Those that the servers don't have: a text and files on their way, a step of a trade, a tip, a streak.
  Message(std::string text, const Message* repliedTo);
  explicit Message(const TradeMessage& step, std::optional<TradeChange> change = {});
  Message(Ref<GameItem> tip, std::string tipMessage);
  explicit Message(const PendingMediaUpload& upload);
  explicit Message(const Streaks::StreakInfo& streak);
  ~Message();

  std::string Id;
  Clock::Utc Received;
  std::string Content, Url, MediaUrl, WhisperRoomName, CallId, Language;
  Inbox::Sender Sender;
  MessageType Type = MessageType::Text;
  std::optional<TipDetails> Tip;
  Ref<Vaziza::RoomInfo> RoomInfo;
  Ref<Vaziza::WorldInfo> WorldInfo;
  int32_t EditCount = 0;
  bool IsDeleted = false, IsLocallyGenerated = false;
  Inbox::Delivery Delivery = Inbox::Delivery::Stored;
  std::vector<TradeChange> TradeChanges;
  std::optional<Inbox::Sender> PinnedBy;
  std::vector<ReactionStatus> Reactions;
  std::vector<MessageMedia> Media;
  std::optional<Inbox::RepliedMessage> RepliedMessage;
  std::vector<MessageContact> Contacts;
  std::optional<Streaks::StreakMetadata> StreakMetadata;

  bool IsPinned() const { return PinnedBy && !IsDeleted; }
  bool IsSystemMessage() const { return Type == MessageType::Streak; }
  bool IsInteractable() const { return !IsSystemMessage(); }
  bool IsRoomInvite() const;  // and not one to a world

  void Delete();
  void Update(std::string content);

  // Texts: in the list of conversations, in the conversation, and for those who look into a report. What people wrote
  // is in them with whatever tags they put there.
  std::string Preview(bool isGroup) const;
  std::string FormattedContent() const;
  std::string ShortText() const;  // where others refer to it
  std::string FormattedSupportMessage() const;
  std::string_view TradeIcon() const;  // a style class, or none
  static std::string ConversationUpdateText(std::string_view content);

 private:
  Message(std::string id, MessageType type);
  std::string ContentWithEditedSuffix() const;
  std::string StreakText(bool allowTimer) const;
};

}  // namespace Inbox

}  // namespace Vaziza
