#pragma once
#include <unordered_set>

#include "net/Changes.h"
#include "social/inbox/IInboxManager.h"

namespace Vaziza::Inbox {

// Messages of the local user on their way. Conversations show them at once; those that do not arrive stay until they
// are sent again or given up, whatever screens are closed meanwhile. Texts are there in the next run, too.
class Outbox final : public ModuleOf<Outbox> {
 public:
  void SendText(const Ref<Conversation>& conversation, std::string text, const Message* repliedTo = nullptr);
  // The files go first: it returns when the servers have them, and says how the message names them.
  using Prepare = std::function<Task<MessageParts>()>;
  void Send(const Ref<Conversation>& conversation, Ref<Message> message, Prepare prepare);

  void Retry(const Ref<Message>& message);
  void Discard(const Ref<Message>& message);
  std::vector<Ref<Message>> PendingIn(const std::string& conversationId) const;  // the newest first
  // The servers have told what stands there: texts among it aren't on their way any more.
  void TakeArrived(const std::string& conversationId, const std::vector<Ref<Message>>& messages);

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override { Forget(); }

 private:
  struct Letter {
    Ref<Inbox::Message> Message;
    std::string ConversationId;
    Outbox::Prepare GetParts;
    bool MayHaveArrived = false;         // when it was tried before
    Changes Preparing{};                 // whose files go first
    Ref<Inbox::Message> WrittenAfter{};  // which may be one that still waits for its answer
  };

  void Deliver(const Ref<Letter>& letter);
  Task<Ref<Message>> DeliverAsync(Ref<Letter> letter);
  void TellDelivered(const Ref<Letter>& letter, const Ref<Message>& sent);
  Task<Ref<Message>> FindArrived(const Letter& letter, const MessageParts& parts);
  Ref<Message> FindAmong(const std::vector<Ref<Message>>& messages, const Letter& letter,
                         const MessageParts& parts) const;
  void LookForArrived();
  Task<> FindArrived();
  Ref<Letter> Find(const Message& message) const;
  bool IsWanted(const Ref<Letter>& letter) const { return std::ranges::find(_letters, letter) != _letters.end(); }
  void Forget();
  void Restore();
  void Keep() const;

  std::vector<Ref<Letter>> _letters;
  std::unordered_set<std::string> _arrived;  // what the servers made of earlier ones
  Changes _changes;
};

}  // namespace Vaziza::Inbox

namespace Vaziza::Signals {

struct MessagePending {  // it is on its way, or did not arrive: the message says which
  std::string ConversationId;
  Ref<Inbox::Message> Message;
};
struct MessageDelivered {
  std::string ConversationId, PendingId;  // under which it was shown until now
  Ref<Inbox::Message> Message;            // none: it was given up
};

}  // namespace Vaziza::Signals
