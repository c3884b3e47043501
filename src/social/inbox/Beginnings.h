#pragma once
#include "net/Changes.h"
#include "social/inbox/IInboxManager.h"

namespace Vaziza::Inbox {

// The part of the inbox's manager that lets conversations begin: one for the same people, whoever asks for it.
class Beginnings {
 public:
  explicit Beginnings(IInboxManager& inbox);

  Task<Ref<Conversation>> Begin(std::vector<std::string> userIds, MessageType type, std::string text);
  void OnNewMessage(const Ref<Conversation>& conversation);  // perhaps the others have begun

 private:
  struct Letter {
    std::string Place;
    Ref<Inbox::Message> Message;
  };

  Task<bool> Obtain(std::string place, std::vector<std::string> userIds, MessageType type, std::string text);
  void Tell(const std::string& place, const Ref<Conversation>& conversation);
  bool Take(const Ref<Message>& message);
  void GiveBack(const std::string& place);
  void OnSessionEnd(bool hasUserLeft);

  IInboxManager& _inbox;
  Connection _listening;                                      // to the session's end, before the changes hear of it
  std::vector<Letter> _letters;                               // texts that nobody has yet
  std::unordered_map<std::string, Clock::Utc> _unanswered;    // by place: since then it may have begun
  std::unordered_map<std::string, Ref<Conversation>> _begun;  // by place, for those who asked before they could know
  Changes _changes;
};

}  // namespace Vaziza::Inbox
