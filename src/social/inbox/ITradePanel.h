#pragma once

namespace Vaziza {

class User;
namespace Inbox {
class Conversation;
}

// The trade between the user and another, a view within their conversation: UITrade.
class ITradePanel {
 public:
  virtual ~ITradePanel() = default;
  // What the user does there is told by LocalTradeUpdated, with the token. Without a conversation, a trade begins one.
  virtual void Bind(Ref<User> partner, Ref<Inbox::Conversation> conversation, std::string conversationToken) = 0;
};

}  // namespace Vaziza
