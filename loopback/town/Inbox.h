#pragma once
#include <ranges>

#include "loopback/server/JsonTables.h"
#include "loopback/server/Rooms.h"
#include "loopback/server/Server.h"

namespace Vaziza::Loopback {

// Who writes to whom. Everybody finds the town's conversations as their own, and can begin others. What is written
// stays, and the town answers.
class Inbox {
 public:
  struct Talk {
    // Empty: none. Not one of the lines that were said last.
    std::function<std::string(const std::string& userId, const std::string& text, const std::deque<std::string>& said)>
        answerOf;
    std::function<std::string(const std::string& userId, const std::string& roomId)> answerInvitation;
    std::function<void(double seconds, std::function<void()> action)> later;
    std::function<nlohmann::json(const std::string& id)> roomOf, worldOf;  // its record, to be sent to others
    struct News {
      int gifts = 0, sales = 0;  // not opened, not paid yet
      std::map<std::pair<std::string, std::string>, std::vector<std::string>> shop{};  // not seen, by page and tab
    };
    std::function<News(const Account& account)> newsOf;
    std::function<bool(const Account& account, const std::string& crewId)> isInvitedToCrew;
  };
  Inbox(Server& server, const Rooms& rooms, Talk talk);
  std::set<std::string> MembersOf(const std::string& conversationId);  // none: it isn't there any more
  bool IsOfTwo(const std::string& conversationId);
  // Those who are in a crew, an fbs.crew.Crew, talk in one conversation. Without members it is gone.
  void KeepCrew(const nlohmann::json& crew, const std::set<std::string>& members);
  std::vector<std::string> PartnersOf(const Account& account);  // with whom they write, the latest first
  void AdmitToGroup(const std::string& conversationId, std::set<std::string> userIds);  // who are called
  void BeginCall(const std::string& conversationId, const std::string& callId, const std::string& userId);
  void NoteSeen(const std::string& conversationId, const std::set<std::string>& userIds);  // its last message
  void EndCall(const std::string& conversationId, const std::string& callId);
  std::string LastReadBy(const Account& account) { return _lastRead[account.id]; }  // empty: none
  void Say(const std::string& fromId, const std::string& toId, const std::string& text);
  // One of the two has done something in their trade.
  void NoteTrade(const Call& call, const std::string& partnerId, std::string_view step, bool isActive,
                 nlohmann::json changes = {});
  void NoteGift(const std::string& fromId, const std::string& toId);
  void NoteTip(const std::string& fromId, const std::string& toId, nlohmann::json tip);  // an fbs.inbox.Tip

 private:
  using json = nlohmann::json;
  struct Reader {  // what a conversation is to one of its members
    bool isJoined = true, isPinned = false, isMuted = false, isAlert = false;
    int unread = 0;
    size_t begin = 0;  // the first message that is left
  };
  struct Conversation {
    json record;  // what is the same for all
    std::map<std::string, Reader> readers;  // by their ids: those who can sign in
    std::vector<json> messages;             // the oldest first

    std::string Id() const { return record.at("id"); }
    bool Is(std::string_view type) const { return record.at("type") == type; }
    bool HasMembers(const std::set<std::string>& ids) const;
    std::set<std::string> Ids(const char* list) const;
    void SetIds(const char* list, const std::set<std::string>& ids) { record[list] = ids; }
  };
  struct Found {
    Conversation& conversation;
    json& message;
  };
  using Conversations = std::vector<flatbuffers::Offset<fbs::inbox::Conversation>>;
  using Filter = std::function<bool(const Conversation& conversation, const Reader& reader)>;

  void Read(const Rooms& rooms);
  void Welcome(const Account& account);  // who comes for the first time
  Conversation& Between(const std::string& userId, const std::string& otherId);
  Conversation& Begin(const Account& account, std::set<std::string> members);
  Conversation& Find(const Account& account, const flatbuffers::String* id);
  Found FindMessage(const Account& account, const flatbuffers::String* id);
  Conversation* TryFind(const std::string& conversationId);
  std::vector<Conversation*> AllOf(const Account& account, const Filter& isWanted);  // the newest first
  void RefuseBlocked(const Account& writer, const std::set<std::string>& readers) const;  // by one of them

  json MessageFor(const std::string& readerId, json message) const;
  json RecordFor(const std::string& readerId, const Conversation& conversation);
  flatbuffers::Offset<fbs::inbox::Conversation> Write(Call& call, const std::string& readerId,
                                                      const Conversation& which);
  flatbuffers::Offset<fbs::inbox::Message> WriteMessage(Call& call, const std::string& readerId, const json& message);
  Conversations WriteAll(Call& call, std::span<Conversation* const> all);

  void AnswerLists();
  void AnswerConversations();
  void AnswerMessages();
  void AnswerReactions();
  void AnswerPins();
  void AnswerStreaks();  // InboxStreaks.cpp
  static json BeginStreak(const json& entry);                 // that the town remembers
  static json StreakOf(const Conversation& conversation);  // as it is by now
  void KeepStreak(Conversation& conversation, const std::string& writerId);  // by the next message of theirs
  void TellStreak(Conversation& conversation);
  void ServeGifs(const std::filesystem::path& folder);  // as services on the web do
  void AnswerUnseen();

  void Admit(Conversation& conversation, std::set<std::string> userIds);
  void Change(Conversation& conversation, const fbs::networking::socket::inbox::ConversationUpdateRequest& request,
              const Account& account);
  json& Add(Conversation& conversation, const std::string& senderId, json message);
  void TellNews(const Conversation& conversation, Account& reader, const Account& sender, bool wasUnread);
  void TellElsewhere(const Call& call, const Conversation& conversation);  // other devices of whoever asks
  void Note(Conversation& conversation, const std::string& userId, std::string_view what);  // who came, who left
  template <class F>
  void Tell(const Conversation& conversation, const std::string& exceptId, F write);
  void TellChange(const Conversation& conversation, const json& message, const Call* asking = nullptr);  // which knows it
  void Delete(Conversation& conversation, json& message, const Call* asking = nullptr);
  void React(json& message, const std::string& userId, const std::string& reaction, bool sets);
  void Pin(Conversation& conversation, json& message, const std::string& userId, bool pins);
  void Reply(const std::string& conversationId, const Account& to, const std::string& text, const std::string& roomId = {});
  void Obey(Conversation& conversation, const std::string& userId, const std::string& order);

  Server& _server;
  const Talk _talk;
  JsonTables _tables;
  std::string _town;  // its conversations, as text
  std::vector<json> _rules;
  std::set<std::string> _welcomed;
  std::map<std::string, std::string> _lastRead;  // conversations, by who has read them
  std::deque<Conversation> _conversations;
  std::map<std::string, json> _media;  // what was sent, by its id
};

template <class F>
void Inbox::Tell(const Conversation& conversation, const std::string& exceptId, F write) {
  for (auto& id : conversation.readers | std::views::keys) {
    auto* account = id == exceptId ? nullptr : _server.FindAccount(&Account::id, id);
    if (account) _server.PushTo(*account, [&](Call& call) { return write(call, id); });
  }
}

}  // namespace Vaziza::Loopback
