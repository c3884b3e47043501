#pragma once
#include "social/inbox/Streaks.h"

namespace Vaziza {

class GameItem;

namespace Inbox {
class Conversation;
class Message;
struct Gift;
struct TradeChange;
struct TradeMessage;
}  // namespace Inbox

}  // namespace Vaziza

namespace Vaziza::Signals {

struct NewInboxMessage {  // of anybody but the local user; it is the conversation's last one
  Ref<Inbox::Conversation> Conversation;
};
struct ConversationUpdated {  // anything else of it
  Ref<Inbox::Conversation> Conversation;
};
struct MessageChanged {  // its words, reactions or pin; perhaps it is another object now
  Ref<Inbox::Message> Message;
};
struct ConversationsReceived {  // from the servers, as they are now
  std::span<const Ref<Inbox::Conversation>> Conversations;
};
struct NewConversationCreated {  // by the local user
  Ref<Inbox::Conversation> Conversation;
};
struct ConversationBegun {  // by the local user or the others: with those people there is one now
  std::string Place;
  Ref<Inbox::Conversation> Conversation;
};
struct RequestOpenConversation {  // in the inbox, which is being shown
  Ref<Inbox::Conversation> Conversation;
};
struct ActiveConversationChanged {};  // another one is open, or none
struct RoomInviteSent {
  std::string ConversationId;
};
struct StreakInfoUpdated {
  std::string ConversationId;
  std::optional<Streaks::StreakInfo> StreakInfo{}, Previous{};  // none: there is no streak; it was not known
};

struct NewGift {
  Ref<const Inbox::Gift> Gift;
};
struct LocalTradeUpdated {  // the local user did something
  const Inbox::TradeMessage& Message;
  const Inbox::TradeChange* Change;  // may be none
  std::string ConversationToken, ConversationId;  // which screen it began in
};
struct ItemAddedToTrade {
  std::string TradeToken;
  Ref<GameItem> Item;
  int32_t OriginalAmount, NewAmount;
};
struct ItemRemovedFromTrade {
  std::string TradeToken;
  Ref<GameItem> Item;
  int32_t Amount;
};

}  // namespace Vaziza::Signals

namespace Vaziza::Indicators {

struct NewUnreadConversationReceived {  // that had no unread messages before
  std::string ConversationId;
  bool IsAlert;
};
struct UnreadConversationViewed {
  std::string ConversationId;
  bool IsAlert;
};
struct UnopenedGiftClaimed {
  std::string GiftId;
};
struct UnopenedGiftsClaimed {  // all that there were
  std::vector<std::string> GiftIds;
};

}  // namespace Vaziza::Indicators
