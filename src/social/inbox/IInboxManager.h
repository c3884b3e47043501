#pragma once
#include "social/inbox/Gift.h"
#include "social/inbox/Streaks.h"

namespace Vaziza::Inbox {

using fbs::inbox::ConversationType;
using fbs::inbox::MessageType;
using ConversationFilterType = fbs::networking::socket::inbox::ConversationFilterType;

class Conversation;
class Message;
struct MessageMedia;

using Conversations = std::vector<Ref<Conversation>>;

struct GetConversationsResult {
  Inbox::Conversations Conversations;
  int32_t UnjoinedCount = 0, UnreadUnjoinedCount = 0;  // requests
};
struct SearchConversationsResult {
  Conversations SearchResults, Trades, Groups;
};

struct MessagePage {
  std::vector<Ref<Message>> Messages;  // the newest first
  std::vector<Ref<User>> Members;      // hold them for as long as the messages are shown: these find them by their ids
  std::string LastMessageId;           // before which the next page ends; empty: there is none
};

// What a message has besides its words.
struct MessageParts {
  MessageType Type = MessageType::Text;
  std::string RoomId{}, WorldId{}, MediaUrl{};
  std::vector<std::string> MediaIds{};
  std::string ReplyToMessageId{};
};

// What is to be different. The rest stays as it is.
struct ConversationChange {
  std::optional<std::string> Name{};
  std::optional<std::chrono::minutes> Mute{};  // for so long; 0: no more
  std::optional<bool> Pin{};
  std::vector<std::string> AddedMemberIds{}, RemovedMemberIds{}, PromotedAdminIds{}, DemotedAdminIds{};
};

std::string PlaceOf(std::vector<std::string> otherMemberIds);  // in place of an id, as long as there is no conversation

// Conversations and their messages. There is one object for each conversation, as long as somebody holds it, and it is
// always as the servers last told it. Requests that fail throw, unless they return a bool: false.
class IInboxManager {
 public:
  virtual ~IInboxManager() = default;

  // The conversation that the user is looking at. Nothing counts as unread in it.
  virtual const Ref<Conversation>& ActiveConversation() const = 0;
  virtual void SetActiveConversation(Ref<Conversation> conversation) = 0;
  virtual void ClearActiveConversation(const Ref<Conversation>& conversation) = 0;  // once for each time it was set
  // Of the active conversation, if it is that streak; else none.
  virtual const Streaks::StreakInfo* TryGetStreakInfo(std::string_view streakId) const = 0;

  virtual Task<GetConversationsResult> GetConversationsAsync(ConversationFilterType filter,
                                                             std::string lastConversationId = {}) = 0;
  virtual Task<Ref<Conversation>> GetConversationAsync(std::string conversationId) = 0;  // these may be none
  virtual Task<Ref<Conversation>> FindConversationAsync(std::vector<std::string> otherMemberIds) = 0;
  virtual Task<Ref<Conversation>> FindCrewConversationAsync(std::string crewId) = 0;
  virtual Task<SearchConversationsResult> SearchConversations(std::string query) = 0;

  // With a first message, if it has a text or is a call. Asked twice at once, it makes one conversation.
  virtual Task<Ref<Conversation>> CreateConversationAsync(std::vector<std::string> otherMemberIds,
                                                          std::string message = {},
                                                          MessageType type = MessageType::Text) = 0;
  // With people with whom there is none yet. What is said or done first begins it, what follows belongs to the same
  // one, and without an answer nothing begins or is said twice. ConversationBegun tells whoever shows these people;
  // until then messages and drafts go by PlaceOf them. A text that nobody gets is a draft there again.
  virtual Task<Ref<Conversation>> BeginConversationAsync(std::vector<std::string> otherMemberIds, MessageType type,
                                                         std::string text = {}) = 0;
  // Changes of one conversation follow each other.
  virtual Task<> UpdateConversationAsync(Ref<Conversation> conversation, ConversationChange change) = 0;
  virtual Task<bool> JoinConversationAsync(Ref<Conversation> conversation) = 0;
  virtual Task<bool> LeaveConversationAsync(std::string conversationId) = 0;
  virtual Task<bool> DeleteConversationAsync(std::string conversationId) = 0;
  virtual Task<> BatchDeleteConversationsAsync(std::vector<std::string> conversationIds) = 0;
  virtual Task<bool> MarkAllConversationsAsReadAsync() = 0;

  virtual Task<MessagePage> GetMessagesAsync(std::string conversationId, std::string lastMessageId = {}) = 0;
  virtual Task<MessagePage> GetPinnedMessagesAsync(std::string conversationId) = 0;  // all of them
  virtual Task<Ref<Message>> SendMessageAsync(std::string conversationId, std::string content,
                                              MessageParts parts = {}) = 0;
  virtual Task<bool> UpdateMessageAsync(Ref<Message> message, std::string content) = 0;
  virtual Task<bool> DeleteMessageAsync(Ref<Message> message) = 0;
  virtual Task<bool> PinMessageAsync(std::string messageId, bool pin) = 0;
  // The user reacts with that emoji, or takes it back.
  virtual Task<> ToggleReactionAsync(Ref<Message> message, std::string reactionId) = 0;
  virtual void UpdateTypingIndicator(const Conversation& conversation, bool isTyping) = 0;

  virtual Task<> RestoreStreakAsync(Ref<Conversation> conversation, std::optional<CurrencyCost> price) = 0;
};

// What comes to the user through the inbox.
class IGifts {
 public:
  using Items = std::vector<Ref<GameItem>>;
  struct GiftsResponse {
    std::vector<Ref<const Gift>> Gifts;
    bool IsEnd = false;
  };

  virtual ~IGifts() = default;
  virtual Task<GiftsResponse> GetGiftsAsync(std::string lastGiftId, bool showUnopened) = 0;
  virtual Task<Items> RedeemGiftAsync(std::string giftId) = 0;  // the rewards, which are in the inventory by then
  virtual Task<RedeemAllGiftsResult> RedeemAllGiftsAsync() = 0;
  virtual Task<Items> ExchangeGiftsAsync(Giftables giftables) = 0;
  virtual Task<> ProcessQueuedRewardsAsync() = 0;
};

}  // namespace Vaziza::Inbox
