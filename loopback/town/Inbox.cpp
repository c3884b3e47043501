/*
 * Keeps the conversations of the town in memory and answers clients' requests to list, search,
 * open, change, join, leave and delete them. The conversations are shared by their members, while
 * a reader entry per account holds what differs between them, such as unread, pinned and muted.
 * What is read at the start serves as a template: an account without a record of its own gets its
 * copy the first time Welcome runs for it, so code that looks through an account's conversations
 * calls Welcome first. Requests find a conversation through Find, AllOf, Begin or Between, change
 * it in place, and answer with RecordFor's and MessageFor's copies made for one reader.
 */
#include "loopback/town/Inbox.h"

#include <ranges>

#include "base/Json.h"
#include "base/SearchText.h"
#include "base/Text.h"
#include "core/ObjectId.h"
#include "loopback/server/Deleted.h"
#include "loopback/town/Pages.h"
#include "loopback/town/Person.h"

namespace Vaziza::Loopback {

namespace inbox = fbs::networking::socket::inbox;
namespace user = fbs::networking::socket::user;
using fbs::inbox::MessageType;
using flatbuffers::GetString;
using nlohmann::json;

// As clients know emojis: "2764-FE0F"
static std::string CodeOf(std::string_view emoji) {
  // Each code point becomes upper-case hex without padding, and the loop ends because
  // TakeCodePoint shortens the view it is given. A heart, U+2764, followed by U+FE0F gives
  // "2764-FE0F".
  std::vector<std::string> codes;
  while (!emoji.empty()) codes.push_back(fmt::format("{:X}", uint32_t(TakeCodePoint(emoji))));
  return fmt::format("{}", fmt::join(codes, "-"));
}

// This is a copy, and a missing list counts as an empty one. Whoever changes it has to write it
// back with SetIds, and whoever needs the old state has to take it before that.
std::set<std::string> Inbox::Conversation::Ids(const char* list) const {
  return record.value(list, std::set<std::string>());
}
// The sets have to be equal: a group of three isn't found by two of its members. A crew's chat
// never matches, even with the same people, because it is looked up by its id.
bool Inbox::Conversation::HasMembers(const std::set<std::string>& ids) const {
  return Ids("member_ids") == ids && (Is("Direct") || Is("Group"));
}

// Read comes first, since the answers draw on the town's letters and rules. The answers hold on to
// this object, so it has to outlive their use by the server.
Inbox::Inbox(Server& server, const Rooms& rooms, Talk talk) : _server(server), _talk(std::move(talk)) {
  Read(rooms);
  AnswerLists();
  AnswerConversations();
  AnswerMessages();
  AnswerReactions();
  AnswerPins();
  AnswerStreaks();
  ServeGifs(rooms.Pictures() / "gifs");
  AnswerUnseen();
}

void Inbox::Read(const Rooms& rooms) {
  // Those who try the client out know each other.
  const auto *ada = _server.FindAccount(&Account::username, "ada"), *ben = _server.FindAccount(&Account::username, "ben");
  // Without both accounts there is nobody to write or read, and the conversation is left out.
  if (ada && ben) {
    // Eight hex digits of time and sixteen more make an id of 24 digits. The time in front
    // matters, because AllOf sorts by comparing ids as text.
    const auto id = fmt::format("{:08x}", JsonTables::Beginning());
    auto& together = _conversations.emplace_back();
    together.record = {{"id", id + "0000000000000001"}, {"type", "Direct"}};
    together.SetIds("member_ids", {ada->id, ben->id});
    together.readers = {{ada->id, {.unread = 1}}, {ben->id, {}}};
    together.messages = {{{"id", id + "0000000000000002"}, {"sender_id", ben->id}, {"content", "Hello!"}, {"language", "en"}}};
  }
  auto read = [&](const char* file) {
    auto all = ParseJson(rooms.Read("town", file));
    JsonTables::Refresh(all);
    CompleteAddresses(all, _server);
    return all;
  };
  // It stays text because Welcome puts each account's own id and name into it before parsing it
  // anew.
  _town = read("conversations.json").dump();
  for (auto& rule : read("rules.json")) {
    if (rule.at("makes") == "fbs.inbox.Message") _rules.push_back(rule);
  }
  for (auto& entry : read("crews.json")) {  // KeepCrew lets their members read them
    if (!entry.contains("messages")) continue;
    const auto& id = entry["fbs.crew.CrewProfile"]["crew"]["id"];
    auto& chat = _conversations.emplace_back(Conversation{.record = {{"id", id}, {"type", "Crew"}}, .readers = {}, .messages = {}});
    // The messages are moved out of the parsed file, which is thrown away afterwards. No members
    // are set here, and KeepCrew takes an empty member list as the sign of a chat that came from
    // the file.
    for (auto& each : entry["messages"]) chat.messages.push_back(std::move(each["fbs.inbox.Message"]));
  }
}

// The town has written to those who have lived here for a while. Whoever is new gets one letter of welcome.
void Inbox::Welcome(const Account& account) {
  // Accounts with a record live in the town and get no letters. The insertion into _welcomed makes
  // every later call for the same id return here, so callers may call this as often as they like.
  if (!account.record.empty() || !_welcomed.insert(account.id).second) return;
  const std::string mine = Replace(Replace(_town, JsonTables::Reader, account.id), "{me}", account.username);
  for (auto& entry : ParseJson(mine)) {
    if (account.isNew) {
      if (entry["key"] != "townhall") continue;
      auto& messages = entry["messages"];
      // Only the first message stays, so the townhall entry needs at least one.
      messages.erase(messages.begin() + 1, messages.end());
      // The first eight digits of an id are its time. Taking them from the account's id dates the
      // letter to when the account was made, which also decides its place in the sorted list.
      messages[0]["fbs.inbox.Message"]["id"].get_ref<std::string&>().replace(0, 8, account.id, 0, 8);  // came with them
      entry["fbs.inbox.Conversation"]["unread_count"] = 1;
    }
    Conversation conversation{.record = entry["fbs.inbox.Conversation"], .readers = {}, .messages = {}};
    auto& record = conversation.record;
    if (record["type"] == "CrewInvite" && !_talk.isInvitedToCrew(account, record["crew"]["id"])) continue;
    if (entry.contains("streak")) record["streak_info"] = BeginStreak(entry["streak"]);
    conversation.readers[account.id] = {.isJoined = record.value("did_join", false),
                                        .isPinned = record.value("is_pinned", false),
                                        .isMuted = record.value("muted", false),
                                        .isAlert = record.value("is_alert", false),
                                        .unread = record.value("unread_count", 0)};
    for (auto& each : entry["messages"]) {
      auto& message = conversation.messages.emplace_back(std::move(each["fbs.inbox.Message"]));
      auto members = conversation.Ids("member_ids");
      // Nobody reacts to their own message here, so the sender is taken out before reactions are
      // handed to members.
      members.erase(message.value("sender_id", ""));
      for (auto& reaction : message.value("reactions", json::array())) {
        const auto id = CodeOf(reaction["id"].get<std::string>());
        // The file gives only a count, but MessageFor needs to know who reacted. With members a, b
        // and c, sender a and a count of 2, b and c are entered. A count of 5 would still give
        // only those two, as there are no others to take.
        for (auto& member : members | std::views::take(reaction.value("count", 1)))
          message["reacted"][id].push_back(member);
      }
    }
    for (auto& rule : _rules) {
      // Generated messages replace those of the file. This has to happen before the id is changed
      // below, because rules name the conversation by the id in the file.
      if (rule.at("of") == record["id"]) conversation.messages = JsonTables::Generate(rule, "sender_id");
    }
    if (account.username != "ada") {  // the same letters, but another conversation
      auto& id = record["id"].get_ref<std::string&>();
      // The last eight digits are mixed with the last and the middle eight of the account's id.
      // With 00000005 in the conversation, 00000003 at the account's end and 00000010 in its
      // middle, 5 ^ 3 ^ 10 in hex gives 00000016. The first sixteen digits stay, and with them the
      // time.
      const auto number = uint32_t(std::stoul(id.substr(16), nullptr, 16)) ^ uint32_t(std::stoul(account.id.substr(16), nullptr, 16));
      id.replace(16, 8, fmt::format("{:08x}", number ^ uint32_t(std::stoul(account.id.substr(8, 8), nullptr, 16))));
    }
    _conversations.push_back(std::move(conversation));
  }
}

// --- Conversations as one of their readers sees them

Inbox::Conversation& Inbox::Begin(const Account& account, std::set<std::string> members) {
  // AllOf leaves out what this account has deleted, so such a conversation isn't taken up again
  // here but a new one begun. Groups are made anew each time, even with the same members. Any
  // number of members other than two makes a group.
  const auto known = AllOf(account, [&](auto& each, auto&) { return each.HasMembers(members); });
  const bool isDirect = members.size() == 2;
  if (!known.empty() && isDirect) return *known.front();
  auto& made = _conversations.emplace_back();
  made.record = {{"id", ObjectId::GenerateNewId().ToString()}, {"type", isDirect ? "Direct" : "Group"}};
  if (!isDirect) made.record["owner_id"] = account.id;
  made.SetIds("member_ids", members);
  for (auto& id : members) {  // newcomers are asked whether they want to hear from strangers
    const auto* reader = _server.FindAccount(&Account::id, id);
    // Only a newcomer who is neither the one who begins nor follows them starts out unjoined, and
    // so finds the conversation among the requests. Ids without an account count as joined.
    made.readers[id].isJoined = !reader || reader == &account || !reader->isNew || reader->follows.contains(account.id);
  }
  return made;
}

void Inbox::KeepCrew(const json& crew, const std::set<std::string>& members) {
  const std::string id = crew.at("id");  // the conversation's, too
  auto found = std::ranges::find(_conversations, id, &Conversation::Id);
  // A crew without members is gone, and its chat goes with it, messages included.
  if (members.empty()) {
    if (found != _conversations.end()) _conversations.erase(found);
    return;
  }
  const bool isNew = found == _conversations.end();
  if (isNew) {
    _conversations.push_back({.record = {{"id", id}, {"type", "Crew"}}, .readers = {}, .messages = {}});
    found = std::prev(_conversations.end());
  }
  // Taken before SetIds overwrites the list, since the notes below come from comparing the two.
  const auto before = found->Ids("member_ids");
  found->record["crew"] = crew;
  found->SetIds("member_ids", members);
  std::erase_if(found->readers, [&](auto& reader) { return !members.contains(reader.first); });
  for (auto& member : members) {
    const auto* account = _server.FindAccount(&Account::id, member);
    // Only players' accounts read along; those with a record are members without a reader entry.
    // An entry that exists is left as it is, so unread counts and mutes survive an update of the
    // crew.
    if (account && account->record.empty()) found->readers.try_emplace(member);
    // A chat from the file has no members before its first call, and its old members shouldn't all
    // be announced as having just joined. A chat made just now does announce them, and later calls
    // announce whoever is added.
    if (!before.contains(member) && (isNew || !before.empty())) Note(*found, member, "joined");
  }
  for (auto& member : before) {
    if (!members.contains(member)) Note(*found, member, "left");
  }
}

Inbox::Conversation& Inbox::Between(const std::string& userId, const std::string& otherId) {
  // Welcome may itself bring a conversation between these two, so it has to run before the search,
  // or a second one would be begun.
  for (auto& id : {userId, otherId}) {  // what the town wrote to them is theirs, too
    if (const auto* account = _server.FindAccount(&Account::id, id); account && account->record.empty()) Welcome(*account);
  }
  // Unlike Begin, this looks at all conversations, whether or not userId has a reader entry or has
  // deleted it. If none is found, userId has to belong to an existing account, because it is the
  // one who begins.
  const auto same = std::ranges::find_if(_conversations, [&](auto& each) { return each.HasMembers({userId, otherId}); });
  return same != _conversations.end() ? *same : Begin(*_server.FindAccount(&Account::id, userId), {userId, otherId});
}
void Inbox::Say(const std::string& fromId, const std::string& toId, const std::string& text) {
  auto* writer = _server.FindAccount(&Account::id, fromId);
  if (text.empty() || !writer) return;
  // The text is sent as the writer's own request to create a conversation instead of being added
  // here, so the rules for blocked people and replies stay in one place.
  _server.Do(*writer, [&](Call& call) {
    const auto members = call.out.CreateVectorOfStrings({toId});
    return inbox::CreateCreateConversationRequest(call.out, members, MessageType::Text, call.Text(text));
  });
}
void Inbox::NoteTrade(const Call& call, const std::string& partnerId, std::string_view step, bool isActive, json changes) {
  auto& conversation = Between(call.account->id, partnerId);
  // The Trades list and the search for trades go by this flag, so the last step of a trade has to
  // pass false.
  conversation.record["has_active_trade"] = isActive;
  json note{{"type", "Trade"}, {"content", step}};
  if (!changes.empty()) note["trade_changes"] = std::move(changes);
  Add(conversation, call.account->id, std::move(note));
  TellElsewhere(call, conversation);
}
void Inbox::NoteGift(const std::string& fromId, const std::string& toId) {
  auto& conversation = Between(fromId, toId);
  Add(conversation, fromId, {{"type", "Giftable"}});
  auto* giver = _server.FindAccount(&Account::id, fromId);
  if (giver) TellNews(conversation, *giver, *giver, true);
}
void Inbox::NoteTip(const std::string& fromId, const std::string& toId, json tip) {
  Add(Between(fromId, toId), fromId, {{"type", "Tip"}, {"tip", std::move(tip)}});
}

std::vector<Inbox::Conversation*> Inbox::AllOf(const Account& account, const Filter& isWanted) {
  std::vector<Conversation*> all;
  for (auto& each : _conversations) {
    const auto reader = each.readers.find(account.id);
    if (reader == each.readers.end() || !isWanted(each, reader->second)) continue;
    // Deleting sets begin to the number of messages. Deleted at 5 messages, a conversation stays
    // hidden while there are 5, and comes back with the sixth. A begin of 0 means that nothing was
    // deleted, even if there are no messages.
    const bool isDeleted = reader->second.begin > 0 && reader->second.begin == each.messages.size();
    if (!isDeleted) all.push_back(&each);
  }
  std::ranges::sort(all, std::greater(), [&](auto* each) {  // ids begin with the time
    const auto& reader = each->readers.at(account.id);
    // Pairs are compared from the greatest down: first those that are pinned, crews' chats and
    // alerts not yet read, then by the id of the last message, the newest first. A conversation
    // without messages is placed by its own id.
    return std::pair(reader.isPinned || each->Is("Crew") || (reader.isAlert && reader.unread > 0),
                     each->messages.empty() ? each->Id() : each->messages.back().at("id").template get<std::string>());
  });
  return all;
}

std::vector<std::string> Inbox::PartnersOf(const Account& account) {
  Welcome(account);
  std::vector<std::string> partners;
  // Requests that were not accepted yet don't make somebody a partner.
  for (auto* each : AllOf(account, [](auto& each, auto& reader) { return each.Is("Direct") && reader.isJoined; })) {
    for (auto& id : each->Ids("member_ids")) {
      if (id != account.id) partners.push_back(id);
    }
  }
  return partners;
}

Inbox::Conversation& Inbox::Find(const Account& account, const flatbuffers::String* id) {
  const bool livesHere = !account.record.empty();  // they write to everybody, and read along with nobody
  if (!livesHere) Welcome(account);
  const auto found = std::ranges::find_if(_conversations, [&](auto& each) {
    // Those who live here often have no reader entry, so for them membership decides. For others
    // the reader entry decides, so whoever left, was banned or deleted an empty conversation is
    // refused.
    return each.Id() == GetString(id) &&
           (livesHere ? each.Ids("member_ids").contains(account.id) : each.readers.contains(account.id));
  });
  if (found == _conversations.end()) throw Refusal{"There is no such conversation"};
  return *found;
}

void Inbox::RefuseBlocked(const Account& writer, const std::set<std::string>& readers) const {
  // A block counts in both directions, and a deleted account can't be reached either. Ids without
  // an account pass. One person out of reach is enough to refuse the whole message.
  for (auto& id : readers) {
    const auto* reader = _server.FindAccount(&Account::id, id);
    const bool isReached = !reader || (reader->username != DeletedName && !reader->blocks.contains(writer.id) &&
                                       !writer.blocks.contains(id));
    if (isReached) continue;
    throw Refusal{"This message can't be delivered"};
  }
}

Inbox::Found Inbox::FindMessage(const Account& account, const flatbuffers::String* id) {
  for (auto& conversation : _conversations) {
    // Messages of conversations the account doesn't read are refused just like unknown ones, so
    // the answer doesn't tell that they exist.
    if (!conversation.readers.contains(account.id)) continue;
    const auto found = std::ranges::find(conversation.messages, GetString(id), [](auto& each) {
      return each.at("id").template get<std::string>();
    });
    if (found != conversation.messages.end()) return {conversation, *found};
  }
  throw Refusal{"There is no such message"};
}

// The message comes by value, so what is filled in here for one reader never reaches the stored
// one. Stored reactions list the users by emoji: with a and b under "2764", reader b gets a count
// of 2 and local_user_reacted true, while c gets 2 and false.
json Inbox::MessageFor(const std::string& readerId, json message) const {
  message["reactions"] = json::array();
  for (auto& [id, users] : message.value("reacted", json::object()).items()) {
    // A reaction that everybody took back would otherwise show up with a count of 0.
    if (users.empty()) continue;
    message["reactions"].push_back(
        {{"id", id},
         {"count", users.size()},
         {"local_user_reacted", std::find(users.begin(), users.end(), readerId) != users.end()}});
  }
  if (message.contains("room_info")) {  // who reads an invitation wants to know how many are there now
    try {
      // If the room is gone, the assignment doesn't happen and the invitation keeps what it said
      // about the room when it was stored.
      message["room_info"] = _talk.roomOf(message["room_info"]["address"]["id"].get<std::string>());
    } catch (const Refusal&) {  // the room is gone
    }
  }
  for (auto* place : {"room_info", "world_info"}) {
    if (message.contains(place)) RefreshPeople(_server, message[place]);
  }
  return message;
}

json Inbox::RecordFor(const std::string& readerId, const Conversation& conversation) {
  const auto known = conversation.readers.find(readerId);  // those who live here only write
  // Without an entry the defaults of Reader apply, so that writers who don't read along can still
  // be answered.
  const auto reader = known == conversation.readers.end() ? Reader() : known->second;
  json record = conversation.record;
  record["did_join"] = reader.isJoined;
  record["is_pinned"] = reader.isPinned;
  record["muted"] = reader.isMuted;
  record["is_alert"] = reader.isAlert;
  record["unread_count"] = reader.unread;
  record["member_count"] = record["member_ids"].size();
  if (auto streak = StreakOf(conversation); streak.is_null()) record.erase("streak_info");
  else record["streak_info"] = std::move(streak);
  if (!conversation.messages.empty()) record["last_message"] = MessageFor(readerId, conversation.messages.back());
  for (auto& message : conversation.messages | std::views::reverse) {
    if (!message.contains("pin_status")) continue;
    const auto pinned = message["pin_status"]["pinned_at"].get<int64_t>();
    const auto& latest = record.find("latest_pinned_message");
    // The time of pinning decides, not the order of the messages. If the newer message was pinned
    // at 40 and an older one at 50, the loop meets 40 first and then replaces it with 50. At equal
    // times the newer message stays.
    if (latest == record.end() || (*latest)["pin_status"]["pinned_at"].get<int64_t>() < pinned) {
      record["latest_pinned_message"] = MessageFor(readerId, message);
    }
  }
  // Those who spoke last, then the others.
  constexpr size_t most = 3, recent = 30;
  std::vector<std::string> people;
  auto add = [&](const std::string& id) {
    // The limit, the reader and duplicates are all dealt with here, so both loops below can offer
    // whom they like. For reader a among a to e, with c having spoken last and nobody else, the
    // result is c, b, d.
    if (people.size() < most && id != readerId && std::ranges::find(people, id) == people.end()) people.push_back(id);
  };
  const auto members = conversation.Ids("member_ids");
  for (auto& message : conversation.messages | std::views::reverse | std::views::take(recent)) {
    // People who have left may still be among the last senders, but they are no longer members to
    // show.
    if (const auto sender = message.value("sender_id", ""); members.contains(sender)) add(sender);
  }
  for (auto& id : members) add(id);
  record["recent_members"] = json::array();
  auto* account = _server.FindAccount(&Account::id, readerId);
  for (auto& id : people) record["recent_members"].push_back(PersonOf(_server, id, account));
  return record;
}

flatbuffers::Offset<fbs::inbox::Conversation> Inbox::Write(Call& call, const std::string& readerId,
                                                           const Conversation& which) {
  return call.Embed<fbs::inbox::Conversation>(_tables.Write("fbs.inbox.Conversation", RecordFor(readerId, which)));
}
flatbuffers::Offset<fbs::inbox::Message> Inbox::WriteMessage(Call& call, const std::string& readerId,
                                                             const json& message) {
  return call.Embed<fbs::inbox::Message>(_tables.Write("fbs.inbox.Message", MessageFor(readerId, message)));
}
Inbox::Conversations Inbox::WriteAll(Call& call, std::span<Conversation* const> all) {
  Conversations written;
  for (auto* each : all) written.push_back(Write(call, call.account->id, *each));
  return written;
}

// --- Lists

void Inbox::AnswerLists() {
  _server.Answer([this](Call& call, const inbox::GetConversationsRequestV2& request) {
    Welcome(*call.account);
    using enum inbox::ConversationFilterType;
    const auto wanted = AllOf(*call.account, [&](auto& each, auto& reader) {
      if (each.Is("Crew") && each.messages.empty()) return false;  // it is found on the crew's page
      switch (request.type()) {
        case Unjoined: return !reader.isJoined;
        case Trades: return reader.isJoined && each.record.value("has_active_trade", false);
        case Groups: return reader.isJoined && (each.Is("Group") || each.Is("Crew"));
        default: return reader.isJoined;
      }
    });
    // Both numbers cover all requests, whichever list was asked for and whichever page of it is
    // sent.
    const auto requests = AllOf(*call.account, [](auto&, auto& reader) { return !reader.isJoined; });
    const auto unread =
        std::ranges::count_if(requests, [&](auto* each) { return each->readers.at(call.account->id).unread > 0; });
    const auto page =
        PageAfter(wanted, GetString(request.last_conversation_id()), [](auto* each) { return each->Id(); });
    return inbox::CreateGetConversationsResponse(call.out, call.out.CreateVector(WriteAll(call, page)),
                                                 int(requests.size()), int(unread));
  });
  _server.Answer([this](Call& call, const inbox::SearchConversationsRequest& request) {
    Welcome(*call.account);
    const auto words = ToSearchText(GetString(request.search_string()));
    auto find = [&](const std::function<bool(const Conversation&)>& isOfKind) {
      const auto found = AllOf(*call.account, [&](auto& each, auto& reader) {
        if (!reader.isJoined || !isOfKind(each)) return false;
        std::string text = each.record.value("name", "");
        for (auto& id : each.Ids("member_ids")) {
          // The reader's own name is left out, or searching for it would find every conversation.
          const auto* member = id == call.account->id ? nullptr : _server.FindAccount(&Account::id, id);
          if (member) text += " " + member->displayName + " " + member->username;
        }
        return ToSearchText(text).contains(words);
      });
      return call.out.CreateVector(WriteAll(call, found));
    };
    const auto all = find([](auto&) { return true; });
    const auto trades = find([](auto& each) { return each.record.value("has_active_trade", false); });
    const auto groups = find([](auto& each) { return each.Is("Group") || each.Is("Crew"); });
    return inbox::CreateSearchConversationsResponse(call.out, all, trades, groups);
  });
  _server.Answer([this](Call& call, const inbox::MarkAllReadRequest&) {
    for (auto* each : AllOf(*call.account, [](auto&, auto& reader) { return reader.isJoined; })) {
      // The old count tells whether anything changed, so conversations already read cause no news.
      if (std::exchange(each->readers[call.account->id].unread, 0) > 0) TellElsewhere(call, *each);
    }
    return inbox::CreateMarkAllReadResponse(call.out);
  });
}

// --- Conversations

void Inbox::AnswerConversations() {
  _server.Answer([this](Call& call, const inbox::GetConversationRequest& request) {
    return inbox::CreateGetConversationResponse(
        call.out, Write(call, call.account->id, Find(*call.account, request.conversation_id())));
  });
  _server.Answer([this](Call& call, const inbox::FindConversationRequest& request) {
    Welcome(*call.account);
    auto members = SetOf(request.member_ids());
    // Clients needn't name themselves, but HasMembers compares whole sets.
    members.insert(call.account->id);
    const auto crew = GetString(request.crew_id());
    const auto found = AllOf(*call.account, [&](auto& each, auto&) {
      return crew.empty() ? each.HasMembers(members) : each.Id() == crew;
    });
    // Finding nothing is no refusal: the field is simply left empty.
    return inbox::CreateFindConversationResponse(call.out,
                                                 found.empty() ? 0 : Write(call, call.account->id, *found.front()));
  });
  _server.Answer([this](Call& call, const inbox::CreateConversationRequest& request) {
    Welcome(*call.account);
    auto members = SetOf(request.member_ids());
    members.insert(call.account->id);
    // Blocks are checked only between two people; a group can be begun despite them.
    if (members.size() == 2) RefuseBlocked(*call.account, members);
    const bool isLetter = members.size() == 2 && !call.account->record.empty();  // of somebody who lives here
    const auto& reader = *members.begin() == call.account->id ? *members.rbegin() : *members.begin();
    // Begin searches only among conversations the account has a reader entry for, which those who
    // live here may lack. Between finds the existing one for them instead of beginning another
    // with each letter.
    auto& made = isLetter ? Between(call.account->id, reader) : Begin(*call.account, members);
    // Without a text the conversation is only opened, and nobody is written to.
    if (const auto text = GetString(request.message_content()); !text.empty()) {
      call.ObeyWord(text);
      Add(made, call.account->id, {{"content", text}, {"type", EnumNameMessageType(request.message_type())}});
      Reply(made.Id(), *call.account, text);
    }
    return inbox::CreateCreateConversationResponse(call.out, Write(call, call.account->id, made));
  });
  _server.Answer([this](Call& call, const inbox::ConversationUpdateRequest& request) {
    auto& conversation = Find(*call.account, request.conversation_id());
    Change(conversation, request, *call.account);
    TellElsewhere(call, conversation);
    return inbox::CreateConversationUpdateResponse(call.out, Write(call, call.account->id, conversation));
  });
  _server.Answer([this](Call& call, const inbox::JoinConversationRequest& request) {
    auto& conversation = Find(*call.account, request.conversation_id());
    conversation.readers[call.account->id].isJoined = true;
    if (conversation.Is("Group")) Note(conversation, call.account->id, "joined");
    else TellElsewhere(call, conversation);
    return inbox::CreateJoinConversationResponse(call.out);
  });
  _server.Answer([this](Call& call, const inbox::LeaveConversationRequest& request) {
    auto& conversation = Find(*call.account, request.conversation_id());
    auto members = conversation.Ids("member_ids"), admins = conversation.Ids("admin_ids");
    members.erase(call.account->id), admins.erase(call.account->id);
    if (conversation.record.value("owner_id", "") == call.account->id && !members.empty()) {
      // The leaver was taken out of both sets above, so they can't inherit from themselves. Sets
      // are sorted by id: if owner a leaves members b and c, and c is an admin, c takes over;
      // without admins it is b.
      conversation.record["owner_id"] = admins.empty() ? *members.begin() : *admins.begin();  // somebody has to
    }
    conversation.SetIds("member_ids", members);
    conversation.SetIds("admin_ids", admins);
    conversation.readers.erase(call.account->id);
    Note(conversation, call.account->id, "left");
    TellElsewhere(call, conversation);
    return inbox::CreateLeaveConversationResponse(call.out);
  });
  auto remove = [this](const Account& account, const flatbuffers::String* id) {
    auto& conversation = Find(account, id);
    auto& reader = conversation.readers[account.id];
    // The messages stay for the other readers; this one just begins after them. Naming only these
    // two fields resets the rest, so pins and mutes go too.
    reader = {.isJoined = reader.isJoined, .begin = conversation.messages.size()};
    // With no messages begin would be 0, which AllOf doesn't take as deleted, so the entry itself
    // has to go.
    if (conversation.messages.empty()) conversation.readers.erase(account.id);
  };
  _server.Answer([remove](Call& call, const inbox::DeleteConversationRequest& request) {
    remove(*call.account, request.conversation_id());
    return inbox::CreateDeleteConversationResponse(call.out);
  });
  _server.Answer([remove](Call& call, const inbox::BatchDeleteConversationsRequest& request) {
    // They are deleted one by one. If Find refuses an id, those before it remain deleted.
    for (auto* id : *request.conversation_ids()) remove(*call.account, id);
    return inbox::CreateBatchDeleteConversationsResponse(call.out);
  });
}

void Inbox::Admit(Conversation& conversation, std::set<std::string> userIds) {
  auto members = conversation.Ids("member_ids");
  // Only true newcomers are left, so adding somebody twice neither resets their entry nor
  // announces them again.
  std::erase_if(userIds, [&](auto& id) { return members.contains(id); });
  members.insert(userIds.begin(), userIds.end());
  conversation.SetIds("member_ids", members);
  // All entries are made before the first note, so that every newcomer is already a reader when
  // the others are announced.
  for (auto& id : userIds) conversation.readers[id];
  for (auto& id : userIds) Note(conversation, id, "joined");
}

void Inbox::Change(Conversation& conversation, const inbox::ConversationUpdateRequest& request,
                   const Account& account) {
  auto members = conversation.Ids("member_ids"), admins = conversation.Ids("admin_ids");
  const auto owner = conversation.record.value("owner_id", "");
  // All four lists are checked before anything changes, so a refusal leaves the conversation as it
  // was. Empty lists need no rights, which lets every reader pin or mute. An admin may not remove,
  // promote or demote the owner, but the owner may name themselves.
  for (auto* ids : {request.added_member_ids(), request.removed_member_ids(), request.promoted_admin_ids(),
                    request.demoted_member_ids()}) {
    const auto whom = SetOf(ids);
    const bool isOverOwner = account.id != owner && ids != request.added_member_ids() && whom.contains(owner);
    const bool mayDecide = conversation.Is("Group") && (account.id == owner || admins.contains(account.id));
    if (!whom.empty() && (!mayDecide || isOverOwner)) throw Refusal{"That isn't yours to decide"};
  }
  auto& reader = conversation.readers[account.id];
  // Pin and mute are taken as the whole state, not as a change: a request that only renames has to
  // repeat them, or they are switched off.
  reader.isPinned = request.pin();
  reader.isMuted = request.mute();
  const auto name = GetString(request.name());
  const bool isRenamed = !name.empty() && conversation.record.value("name", "") != name;
  if (isRenamed) conversation.record["name"] = name;
  // The order settles contradictions: whoever is both promoted and demoted ends up without the
  // role, and whoever is removed loses it as well.
  for (auto& id : SetOf(request.promoted_admin_ids())) admins.insert(id);
  for (auto& id : SetOf(request.demoted_member_ids())) admins.erase(id);
  for (auto& id : SetOf(request.removed_member_ids())) members.erase(id), admins.erase(id);
  // Compared before SetIds stores the new admins, as afterwards both would be equal.
  const bool hasNewAdmins = conversation.Ids("admin_ids") != admins;
  conversation.SetIds("member_ids", members);
  conversation.SetIds("admin_ids", admins);
  Admit(conversation, SetOf(request.added_member_ids()));
  for (auto& id : SetOf(request.removed_member_ids())) {
    // The note comes before the entry is erased, because afterwards the banned person would no
    // longer be a reader.
    Note(conversation, id, "banned");  // they hear of it, too
    conversation.readers.erase(id);
  }
  // Pins and mutes concern only the one who set them, and changes of members have already left
  // their notes. Only a new name or other admins are told to the remaining readers below.
  if (!isRenamed && !hasNewAdmins) return;
  for (auto& [id, others] : conversation.readers) {
    auto* member = id == account.id ? nullptr : _server.FindAccount(&Account::id, id);
    if (member) TellNews(conversation, *member, account, true);
  }
}

}  // namespace Vaziza::Loopback
