/*
 * Joins the inbox, gifts and push tokens in one module. Screens call the public methods, which
 * send through the session, and the private ones turn records and pushes into shared Conversation
 * and Message objects. A screen sets its conversation active while it is shown and clears it
 * again; what is active decides whether new messages count as unread. Loading must come before
 * pushes are heard, and unloading forgets what is known.
 */
#pragma once
#include "device/services/IPushTokens.h"
#include "items/Spending.h"
#include "net/Changes.h"
#include "net/ISession.h"
#include "social/inbox/Beginnings.h"

namespace Vaziza {
class ILocalUser;
}

namespace Vaziza::Inbox {

// One object implements all three interfaces, so gifts and push tokens share the session and the
// state below.
class InboxManager final : public ModuleOf<InboxManager, IInboxManager, IGifts, IPushTokens> {
 public:
  // Refers into _open or to an empty reference. Copy it before calling Set or Clear, which may
  // move or remove what it refers to.
  const Ref<Conversation>& ActiveConversation() const override;
  void SetActiveConversation(Ref<Conversation> conversation) override;
  // Takes back one SetActiveConversation. A conversation set twice must be cleared twice, and one
  // that was never set changes nothing.
  void ClearActiveConversation(const Ref<Conversation>& conversation) override;
  const Streaks::StreakInfo* TryGetStreakInfo(std::string_view streakId) const override;

  // An empty last id asks without a starting point. For the next page pass the id of the last
  // conversation received.
  Task<GetConversationsResult> GetConversationsAsync(ConversationFilterType filter,
                                                     std::string lastConversationId) override;
  Task<Ref<Conversation>> GetConversationAsync(std::string conversationId) override;
  Task<Ref<Conversation>> FindConversationAsync(std::vector<std::string> otherMemberIds) override;
  Task<Ref<Conversation>> FindCrewConversationAsync(std::string crewId) override;
  Task<SearchConversationsResult> SearchConversations(std::string query) override;

  Task<Ref<Conversation>> CreateConversationAsync(std::vector<std::string> otherMemberIds, std::string message,
                                                  MessageType type) override;
  // Left to Beginnings, which is also told of each new message that brings a conversation.
  Task<Ref<Conversation>> BeginConversationAsync(std::vector<std::string> otherMemberIds, MessageType type,
                                                 std::string text) override {
    return _beginnings.Begin(std::move(otherMemberIds), type, std::move(text));
  }
  Task<> UpdateConversationAsync(Ref<Conversation> conversation, ConversationChange change) override;
  Task<bool> JoinConversationAsync(Ref<Conversation> conversation) override;
  Task<bool> LeaveConversationAsync(std::string conversationId) override;
  Task<bool> DeleteConversationAsync(std::string conversationId) override;
  // Throws when it fails, while leaving or deleting a single one returns false.
  Task<> BatchDeleteConversationsAsync(std::vector<std::string> conversationIds) override;
  Task<bool> MarkAllConversationsAsReadAsync() override;

  // To go on, pass the page's LastMessageId, not the id of the last message in it: messages may
  // have been filtered out.
  Task<MessagePage> GetMessagesAsync(std::string conversationId, std::string lastMessageId) override;
  Task<MessagePage> GetPinnedMessagesAsync(std::string conversationId) override;
  Task<Ref<Message>> SendMessageAsync(std::string conversationId, std::string content, MessageParts parts) override;
  Task<bool> UpdateMessageAsync(Ref<Message> message, std::string content) override;
  Task<bool> DeleteMessageAsync(Ref<Message> message) override;
  Task<bool> PinMessageAsync(std::string messageId, bool pin) override;
  Task<> ToggleReactionAsync(Ref<Message> message, std::string reactionId) override;
  void UpdateTypingIndicator(const Conversation& conversation, bool isTyping) override;

  Task<> RestoreStreakAsync(Ref<Conversation> conversation, std::optional<CurrencyCost> price) override;
  Task<> SetPushTokenAsync(std::string subscriptionId) override;

  // --- In Gifts.cpp
  Task<GiftsResponse> GetGiftsAsync(std::string lastGiftId, bool showUnopened) override;
  Task<Items> RedeemGiftAsync(std::string giftId) override;
  Task<RedeemAllGiftsResult> RedeemAllGiftsAsync() override;
  Task<Items> ExchangeGiftsAsync(Giftables giftables) override;
  Task<> ProcessQueuedRewardsAsync() override;

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  // Loses the active conversation as well, so a later ClearActiveConversation finds nothing and
  // does no harm.
  void Unload() override { Forget(); }

 private:
  using ConversationRecords = flatbuffers::Vector<flatbuffers::Offset<fbs::inbox::Conversation>>;

  void Forget();
  bool HasVoiceCalls() const;
  // Take updates or adds without a signal; TakeOptional and TakeAll sweep expired entries first
  // and announce what they received.
  Ref<Conversation> Take(const fbs::inbox::Conversation& record);
  Ref<Conversation> TakeOptional(const fbs::inbox::Conversation* record);
  Conversations TakeAll(const ConversationRecords* records);
  Ref<Conversation> FindKnown(const std::string& conversationId) const;
  Task<Ref<Conversation>> Find(std::vector<std::string> memberIds, std::optional<std::string> crewId);
  MessagePage ReadMessages(const flatbuffers::Vector<flatbuffers::Offset<fbs::inbox::Message>>* records);

  void OnNewMessage(const fbs::networking::socket::inbox::NewMessageEventV2& event);
  void OnTradeUpdated(const fbs::networking::socket::inbox::TradeUpdateEventV2& event);
  void OnMessageUpdated(const fbs::networking::socket::inbox::MessageUpdatedEvent& event);
  // Expects the message in its newest state, as it replaces older objects with the same id.
  void OnMessageChanged(const Ref<Message>& message);
  Ref<Message> NewestOf(const Ref<Message>& message) const;
  void OnPinsChanged(const fbs::networking::socket::inbox::PinnedMessageUpdatedEvent& event);
  void OnStreakUpdated(const fbs::networking::socket::inbox::ConversationStreakUpdatedEvent& event);

  // Defined in the .cpp file, which is enough because only the two methods there use it.
  template <class Response, class Write>
  Task<bool> TryLeave(std::string conversationId, Write write);

  INJECT(ISession, _session);
  INJECT(ILocalUser, _localUser);
  // The only strong references kept here. The last element is the active conversation, and it may
  // be null.
  std::vector<Ref<Conversation>> _open;  // the newest last; none for one that is about to begin
  // Weak, by conversation id: screens decide how long a conversation lives, and this finds the
  // same object again for the next record.
  std::unordered_map<std::string, Weak<Conversation>> _conversations;
  // Filled by OnMessageChanged and read by NewestOf, so an edit begun on an older object is
  // applied to the newest.
  std::unordered_map<std::string, Weak<Message>> _changedMessages;  // as they are now
  Changes _changes;
  Spending _spending;
  // Given a reference to the manager while that is still being built. Standing last, it is made
  // after the other members and destroyed before them.
  Beginnings _beginnings{*this};
};

}  // namespace Vaziza::Inbox
