/*
 * Keeps a conversation's messages and the requests about them: reading by pages, sending, editing,
 * deleting, reacting, pinning, and calls as messages. What is sent, noted or called goes through
 * Add, which stores the message, raises the others' unread counts and pushes events and notices.
 * Changes to a stored message go out through TellChange or Pin instead, written anew for each
 * reader. After a message of a player's, Reply picks somebody of the town, shows them typing, and
 * sends their answer by the same request that players use. Stored messages are addressed by
 * reference, so no new one may be added while such a reference is in use.
 */
#include "loopback/town/Inbox.h"

#include <ranges>

#include "core/ObjectId.h"
#include "loopback/town/Pages.h"

namespace Vaziza::Loopback {

namespace inbox = fbs::networking::socket::inbox;
using fbs::inbox::MessageType;
using flatbuffers::GetString;
using nlohmann::json;

namespace {

// Counts in steps of 100 nanoseconds from the year 1, so one second after the beginning of Unix is
// 621'355'968'010'000'000. The clock is read in microseconds, hence the factor of ten.
int64_t TicksNow() {
  constexpr int64_t beginningOfUnix = 621'355'968'000'000'000;
  return beginningOfUnix +
         std::chrono::duration_cast<std::chrono::microseconds>(Clock::Current().UtcNow().time_since_epoch()).count() *
             10;
}

// The reader is named as the one receiver, whoever else is told at the same time.
flatbuffers::Offset<inbox::TypingIndicatorEvent> WriteTyping(Call& call, const std::string& conversationId,
                                                             const std::string& typist, const std::string& readerId,
                                                             bool shows) {
  // FlatBuffers can't begin a string inside an open table, so the texts are written first.
  const auto id = call.Text(conversationId), name = call.Text(typist);
  return inbox::CreateTypingIndicatorEvent(call.out, id, name, call.out.CreateVectorOfStrings({readerId}), shows);
}

// What its reader hears of a message without words. Tips and calls are told by who brings them.
std::string_view DescribeSilent(std::string_view type, std::string_view content) {
  // An empty result means that no notice is pushed, as Add checks. A trade is announced by its
  // first step, "created", and not by later ones.
  if (type == "RoomInvite") return "invites you to come along";
  if (type == "Image") return "has sent a GIF";
  if (type == "Media") return "has sent something to look at";
  if (type == "Giftable") return "sent you a gift";
  if (type == "Trade" && content == "created") return "wants to trade with you";
  return "";
}

}  // namespace

// Gives the message its id and sender, stores it as the newest and tells the other readers. The
// reference that is returned holds until the next message is added, as the vector may then move
// its elements.
json& Inbox::Add(Conversation& conversation, const std::string& senderId, json message) {
  message["id"] = ObjectId::GenerateNewId().ToString();
  message["sender_id"] = senderId;
  message["language"] = "en";
  auto& added = conversation.messages.emplace_back(std::move(message));
  auto* sender = _server.FindAccount(&Account::id, senderId);
  for (auto& [id, reader] : conversation.readers) {
    // Taken before the count goes up, so that the event can say whether something was waiting
    // already: false when the count goes from 0 to 1, true from 1 to 2.
    const bool wasUnread = reader.unread > 0;
    if (id == senderId) continue;
    ++reader.unread;
    // The count has been raised by now, so it is right even for a reader without an account to
    // push to.
    auto* account = sender ? _server.FindAccount(&Account::id, id) : nullptr;
    if (!account) continue;
    TellNews(conversation, *account, *sender, wasUnread);
    const auto type = added.value("type", "Text"), content = added.value("content", "");
    const auto words = type == "Text" || type == "Media" ? content : "";
    // This is a view, into words or into a literal, so words has to outlive the notice. A picture
    // sent with a caption is announced by its caption, one without by the general phrase.
    const auto told = words.empty() ? DescribeSilent(type, content) : words;
    // Muting holds back the notice alone; the count and the event above come all the same.
    if (!told.empty() && !reader.isMuted) {
      const auto link = type == "Giftable" ? "vaziza://gift" : "vaziza://conversation?id=" + conversation.Id();
      PushNotice(_server, *account, *sender, {.text = told, .link = link,
                                              .kind = reader.isJoined ? "messages/new" : "messages/request",
                                              .isTheirs = !words.empty()});
    }
  }
  return added;
}

// The conversation is written for this reader, since unread, pinned and muted differ from one to
// the next.
void Inbox::TellNews(const Conversation& conversation, Account& reader, const Account& sender, bool wasUnread) {
  _server.PushTo(reader, [&](Call& call) {
    const auto from = call.User(sender);
    return inbox::CreateNewMessageEventV2(call.out, from, Write(call, reader.id, conversation), wasUnread);
  });
}

// Whoever asks stands as the sender here, because Add leaves the sender out and their other
// devices would not hear of what they sent or read.
void Inbox::TellElsewhere(const Call& call, const Conversation& conversation) {
  _server.PushElsewhere(call, [&](Call& other) {
    const auto from = other.User(*call.account);
    return inbox::CreateNewMessageEventV2(other.out, from, Write(other, call.account->id, conversation), true);
  });
}

// Add passes over its sender, who is here the one concerned, so they are told separately. Somebody
// who is no longer among the readers is not.
void Inbox::Note(Conversation& conversation, const std::string& userId, std::string_view what) {
  Add(conversation, userId, {{"type", "ConversationUpdated"}, {"content", what}});
  auto* account = conversation.readers.contains(userId) ? _server.FindAccount(&Account::id, userId) : nullptr;
  if (account) TellNews(conversation, *account, *account, true);  // whom others have brought in, too
}

// With asking, that account is left out of Tell and its other devices are told by PushElsewhere,
// so the device that asked gets just its response.
void Inbox::TellChange(const Conversation& conversation, const json& message, const Call* asking) {
  const auto write = [&](Call& call, const std::string& readerId) {
    return inbox::CreateMessageUpdatedEvent(call.out, call.Text(conversation.Id()),
                                            WriteMessage(call, readerId, message));
  };
  Tell(conversation, asking ? asking->account->id : "", write);
  if (asking) _server.PushElsewhere(*asking, [&](Call& other) { return write(other, asking->account->id); });
}

// Nobody finds its words any more, nor where they were pinned or quoted.
void Inbox::Delete(Conversation& conversation, json& message, const Call* asking) {
  // The message stays in its place, emptied. Taking it out would shift the positions that
  // Reader::begin counts by, and a page that continues after its id would no longer find it.
  message["deleted_at"] = TicksNow();
  message["content"] = "";
  for (auto* part : {"media", "media_url", "room_info", "world_info"}) message.erase(part);
  // Comes after the words are gone, because Pin sends the message to the readers once more.
  if (message.contains("pin_status")) Pin(conversation, message, "", false);
  TellChange(conversation, message, asking);
  // Quotes are copies made when the answer was sent, so each has to be emptied by itself. These
  // changes are told without asking, for the response to a deletion doesn't speak of other
  // messages.
  for (auto& other : conversation.messages) {
    const auto quoted = other.find("replied_message");
    if (quoted == other.end() || quoted->at("id") != message["id"]) continue;
    quoted->update({{"content", ""}, {"is_deleted", true}});
    TellChange(conversation, other);
  }
}

// --- Calls

Inbox::Conversation* Inbox::TryFind(const std::string& conversationId) {
  // The conversations are in a deque, so the pointer stays good when others are added at an end,
  // but not when one is removed. Look it up again rather than keep it.
  const auto found = std::ranges::find(_conversations, conversationId, &Conversation::Id);
  return found == _conversations.end() ? nullptr : &*found;
}
std::set<std::string> Inbox::MembersOf(const std::string& conversationId) {
  // The ids are returned as a copy, which stays whole when the conversation changes while they are
  // gone through.
  const auto* conversation = TryFind(conversationId);
  return conversation ? conversation->Ids("member_ids") : std::set<std::string>();
}
bool Inbox::IsOfTwo(const std::string& conversationId) {
  const auto* conversation = TryFind(conversationId);
  return conversation && conversation->Is("Direct");
}
void Inbox::AdmitToGroup(const std::string& conversationId, std::set<std::string> userIds) {
  auto* conversation = TryFind(conversationId);
  // Conversations of two and those of crews are left as they are.
  if (conversation && conversation->Is("Group")) Admit(*conversation, std::move(userIds));
}
void Inbox::BeginCall(const std::string& conversationId, const std::string& callId, const std::string& userId) {
  auto* conversation = TryFind(conversationId);
  if (!conversation) return;
  // Set before Add, which sends the conversation to its readers, so that they get it with the call
  // in it. A later call takes the place of an earlier one.
  conversation->record["active_voice_call_id"] = callId;
  Add(*conversation, userId, {{"type", "VoiceCall"}, {"call_id", callId}});
  auto* caller = _server.FindAccount(&Account::id, userId);
  if (caller) TellNews(*conversation, *caller, *caller, true);  // who has sent no message
}
void Inbox::NoteSeen(const std::string& conversationId, const std::set<std::string>& userIds) {
  auto* conversation = TryFind(conversationId);
  if (!conversation) return;
  for (auto& [id, reader] : conversation->readers) {
    // Takes back the one that Add has counted for the last message. Older ones stay unread: 3
    // becomes 2, and 0 stays 0.
    if (userIds.contains(id) && reader.unread > 0) --reader.unread;
  }
}
void Inbox::EndCall(const std::string& conversationId, const std::string& callId) {
  auto* conversation = TryFind(conversationId);  // a crew's goes with its last member
  // A call that has been replaced must not end its successor: if A began and then B, the end of A
  // changes nothing.
  if (!conversation || conversation->record.value("active_voice_call_id", "") != callId) return;
  conversation->record.erase("active_voice_call_id");
}

void Inbox::AnswerMessages() {
  _server.Answer([this](Call& call, const inbox::GetMessagesRequest& request) {
    auto& conversation = Find(*call.account, request.conversation_id());
    auto& reader = conversation.readers[call.account->id];
    const auto last = GetString(request.last_message_id());
    // Without a last id it is the newest page that is asked for, and that counts as reading the
    // conversation. Turning to older pages leaves the unread count alone.
    if (last.empty()) {
      const bool isNews = std::exchange(reader.unread, 0) > 0;
      // Other devices hear of it just when the count really fell to 0, so opening a read
      // conversation again is silent.
      if (isNews) TellElsewhere(call, conversation);
      call.lasts = isNews;
      _lastRead[call.account->id] = conversation.Id();
    }
    // end is one past the next message to write. With a, b, c, d and the last id c, the search
    // stops at end 3, the step after it makes that 2, and the page is b, a. An id that isn't found
    // leads down to begin and gives an empty page.
    const auto& all = conversation.messages;
    size_t end = all.size();
    while (!last.empty() && end > reader.begin && all[end - 1]["id"] != last) --end;
    if (!last.empty() && end > reader.begin) --end;
    std::vector<flatbuffers::Offset<fbs::inbox::Message>> messages;
    // Those who are named in the page: writers, the quoted, and who has pinned. A set, so that
    // each is sent once however often they appear.
    std::set<std::string> people;
    for (; end > reader.begin && messages.size() < PageSize; --end) {
      const auto& message = all[end - 1];
      messages.push_back(WriteMessage(call, call.account->id, message));
      people.insert(message.value("sender_id", ""));
      if (message.contains("replied_message")) people.insert(message["replied_message"].value("sender_id", ""));
      if (message.contains("pin_status")) people.insert(message["pin_status"].value("pinned_by_user_id", ""));
    }
    std::vector<flatbuffers::Offset<fbs::user::User>> members;
    for (auto& id : people) {
      // Somebody without an account is left out, while their messages stay in the page.
      if (auto* account = _server.FindAccount(&Account::id, id)) members.push_back(call.User(*account));
    }
    const auto written = call.out.CreateVector(messages);
    return inbox::CreateGetMessagesResponse(call.out, written, call.out.CreateVector(members));
  });
  _server.Answer([this](Call& call, const inbox::SendMessageRequest& request) {
    auto& conversation = Find(*call.account, request.conversation_id());
    const auto text = GetString(request.message_content());
    call.ObeyWord(text);
    // Blocking is looked at between two alone; in a group or a crew both go on writing.
    if (conversation.Is("Direct")) RefuseBlocked(*call.account, conversation.Ids("member_ids"));
    json message = {{"content", text}, {"type", EnumNameMessageType(request.message_type())}};
    if (request.media_url()) message["media_url"] = request.media_url()->str();
    // A key that isn't in _media makes at() throw. This and the other lookups come before Add, so
    // a request that fails leaves no message behind.
    if (request.media_ids()) for (auto* key : *request.media_ids()) message["media"].push_back(_media.at(key->str()));
    if (request.room_id()) message["room_info"] = _talk.roomOf(request.room_id()->str());
    if (request.world_id()) message["world_info"] = _talk.worldOf(request.world_id()->str());
    if (request.reply_to_message_id()) {
      const auto& quoted = FindMessage(*call.account, request.reply_to_message_id()).message;
      // A copy of what a quote shows. Its id is how Delete finds it again when the quoted message
      // goes.
      for (auto name : {"id", "content", "sender_id", "type"}) {
        if (quoted.contains(name)) message["replied_message"][name] = quoted[name];
      }
    }
    // Comes before Add, while the new message is not yet among the others.
    KeepStreak(conversation, call.account->id);
    const auto written = WriteMessage(call, call.account->id, Add(conversation, call.account->id, std::move(message)));
    TellElsewhere(call, conversation);
    // A room or a world makes it an invitation, which the town answers differently from words. If
    // both are given, the room counts.
    Reply(conversation.Id(), *call.account, text, GetString(request.room_id() ? request.room_id() : request.world_id()));
    return inbox::CreateSendMessageResponse(call.out, written);
  });
  _server.Answer([this](Call& call, const inbox::UpdateMessageRequest& request) {
    // Found holds references, so although the binding is a copy, what is changed below is the
    // stored message itself.
    auto [conversation, message] = FindMessage(*call.account, request.message_id());
    if (message.value("sender_id", "") != call.account->id) throw Refusal{"Somebody else wrote that"};
    // Otherwise new words would come back into a message that everybody has been told is deleted.
    if (message.contains("deleted_at")) throw Refusal{"There is no such message"};
    message["content"] = GetString(request.message_content());
    message["edit_count"] = message.value("edit_count", 0) + 1;
    TellChange(conversation, message, &call);
    return inbox::CreateUpdateMessageResponse(call.out);
  });
  _server.Answer([this](Call& call, const inbox::DeleteMessageRequest& request) {
    auto [conversation, message] = FindMessage(*call.account, request.message_id());
    if (message.value("sender_id", "") != call.account->id) throw Refusal{"Somebody else wrote that"};
    Delete(conversation, message, &call);
    return inbox::CreateDeleteMessageResponse(call.out);
  });
  // An event, not a request: nothing is answered, and a receiver without an account is passed
  // over.
  _server.Hear([this](Call&, const inbox::TypingIndicatorEvent& event) {
    for (auto& id : SetOf(event.receiver_ids())) {
      auto* account = _server.FindAccount(&Account::id, id);
      if (!account) continue;
      _server.PushTo(*account, [&](Call& call) {
        return WriteTyping(call, GetString(event.conversation_id()), GetString(event.sender_name()), id, event.show());
      });
    }
  });
  _server.Answer([this](Call& call, const inbox::CreateMessageMediaRequest& request) {
    std::vector<flatbuffers::Offset<fbs::inbox::MessageMediaResponse>> places;
    for (auto* wanted : *request.requests()) {
      // Numbered by how many there are: after four comes message-5. This stays unique as long as
      // nothing is taken out of _media.
      const auto key = fmt::format("message-{}", _media.size() + 1);
      const auto place = _server.Address("/uploads/" + key);
      const bool isElsewhere = wanted->media_url() != nullptr;  // nothing has to be sent
      auto& media = _media[key] = {{"id", key}, {"type", EnumNameMessageMediaType(wanted->type())},
                                   {"media_url", isElsewhere ? wanted->media_url()->str() : place},
                                   {"width", wanted->width()}, {"height", wanted->height()},
                                   {"media_size_in_bytes", wanted->media_size_in_bytes()},
                                   {"duration_in_seconds", wanted->duration_in_seconds()}};
      if (wanted->thumbnail_size_in_bytes() > 0) media["thumbnail_url"] = place + ".small";
      const auto written = call.Embed<fbs::inbox::MessageMedia>(_tables.Write("fbs.inbox.MessageMedia", media));
      // An offset of 0 leaves the field out, which tells the client that there is nothing to
      // upload.
      const auto file = isElsewhere ? 0 : call.Text(place), small = isElsewhere ? 0 : call.Text(place + ".small");
      places.push_back(fbs::inbox::CreateMessageMediaResponse(call.out, written, file, small));
    }
    return inbox::CreateCreateMessageMediaResponse(call.out, call.out.CreateVector(places));
  });
}

// --- What is added to messages

void Inbox::React(json& message, const std::string& userId, const std::string& reaction, bool sets) {
  // Users are kept by reaction, in the order in which they came, which the pages of
  // GetMessageReactions follow. Setting twice keeps one entry, and removing what isn't there
  // changes nothing. A reaction whose last user has gone stays as an empty list.
  auto& users = message["reacted"][reaction];
  if (users.is_null()) users = json::array();
  const auto found = std::find(users.begin(), users.end(), userId);
  if (sets && found == users.end()) users.push_back(userId);
  if (!sets && found != users.end()) users.erase(size_t(found - users.begin()));
}

void Inbox::AnswerReactions() {
  _server.Answer([this](Call& call, const inbox::SetMessageReactionRequest& request) {
    auto [conversation, message] = FindMessage(*call.account, request.message_id());
    React(message, call.account->id, GetString(request.reaction_id()), request.set());
    TellChange(conversation, message, &call);
    const auto reader = conversation.readers.find(message.value("sender_id", ""));
    // No notice goes to a writer who has left, has muted the conversation, or reacts to their own
    // message.
    const bool isKnown = reader != conversation.readers.end() && !reader->second.isMuted && reader->first != call.account->id;
    // The iterator may be at the end, so it is followed only when isKnown holds. Taking a reaction
    // back is not announced.
    if (const auto* writer = request.set() && isKnown ? _server.FindAccount(&Account::id, reader->first) : nullptr) {
      PushNotice(_server, *writer, *call.account, {.text = "reacted to your message",
                                                   .link = "vaziza://conversation?id=" + conversation.Id(),
                                                   .kind = "messages/reaction"});
    }
    std::vector<flatbuffers::Offset<fbs::reaction::ReactionStatus>> all;
    for (auto& each : MessageFor(call.account->id, message)["reactions"]) {
      all.push_back(call.Embed<fbs::reaction::ReactionStatus>(_tables.Write("fbs.reaction.ReactionStatus", each)));
    }
    return inbox::CreateSetMessageReactionResponse(call.out, call.out.CreateVector(all));
  });
  _server.Answer([this](Call& call, const inbox::GetMessageReactionsRequest& request) {
    const auto& message = FindMessage(*call.account, request.message_id()).message;
    // A message without reactions, or without this one, gives an empty list rather than an error.
    const auto users = message.value("reacted", json::object())
                           .value(GetString(request.reaction_id()), std::vector<std::string>());
    const auto page = PageAfter(users, GetString(request.last_user_id()), std::identity());
    std::vector<flatbuffers::Offset<fbs::user::User>> written;
    for (auto& id : page) {
      if (auto* account = _server.FindAccount(&Account::id, id)) written.push_back(call.User(*account));
    }
    // There is more unless the page ends with the last user of all. It is judged by ids, so an
    // account that was not found doesn't end the list early.
    return inbox::CreateGetMessageReactionsResponse(call.out, call.out.CreateVector(written),
                                                    !page.empty() && page.back() != users.back());
  });
}

void Inbox::Pin(Conversation& conversation, json& message, const std::string& userId, bool pins) {
  // Pinning again replaces who did it and when.
  message.erase("pin_status");
  if (pins) message["pin_status"] = {{"pinned_by_user_id", userId}, {"pinned_at", TicksNow()}};
  Tell(conversation, "", [&](Call& call, const std::string& readerId) {
    // Read after the change, so that the latest pinned message is already the right one. When the
    // last pin is gone the record has none, and 0 leaves the field out.
    const auto record = RecordFor(readerId, conversation);
    const auto id = call.Text(conversation.Id());
    const auto changed = WriteMessage(call, readerId, message);
    const auto latest = record.contains("latest_pinned_message")
                            ? WriteMessage(call, readerId, record["latest_pinned_message"]) : 0;
    return inbox::CreatePinnedMessageUpdatedEvent(call.out, pins, id, changed, latest);
  });
}

void Inbox::AnswerPins() {
  _server.Answer([this](Call& call, const inbox::PinMessageRequest& request) {
    auto [conversation, message] = FindMessage(*call.account, request.message_id());
    Pin(conversation, message, call.account->id, request.pin());
    return inbox::CreatePinMessageResponse(call.out, true);
  });
  _server.Answer([this](Call& call, const inbox::GetPinnedMessagesRequest& request) {
    std::vector<flatbuffers::Offset<fbs::inbox::Message>> pinned;
    // The order is that of writing, the newest message first, whenever they were pinned.
    for (auto& message : Find(*call.account, request.conversation_id()).messages | std::views::reverse) {
      if (message.contains("pin_status")) pinned.push_back(WriteMessage(call, call.account->id, message));
    }
    return inbox::CreateGetPinnedMessagesResponse(call.out, call.out.CreateVector(pinned));
  });
}

// --- What the town writes

void Inbox::Reply(const std::string& conversationId, const Account& to, const std::string& text,
                  const std::string& roomId) {
  // The answer is itself a SendMessageRequest and leads back here; without this return the town
  // would go on answering itself.
  if (!to.record.empty()) return;  // somebody who lives here, and has just answered
  // Looks the conversation up each time, because what is put off runs seconds later, when it may
  // be gone or the player no longer in it. A kept pointer could then lead nowhere.
  auto find = [this, conversationId, id = to.id]() -> Conversation* {
    const auto found = std::ranges::find_if(_conversations, [&](auto& each) {
      return each.Id() == conversationId && each.readers.contains(id);
    });
    return found == _conversations.end() ? nullptr : &*found;
  };
  // To be called only when find() has a conversation. It takes the newest 30 messages from the end
  // and puts each in front, so said runs from the oldest to the newest.
  auto answerNow = [this, find, text](const std::string& id) {
    constexpr size_t inSight = 30;
    std::deque<std::string> said;
    for (auto& message : find()->messages | std::views::reverse | std::views::take(inSight)) {
      said.push_front(message.value("content", ""));
    }
    return _talk.answerOf(id, text, said);
  };
  std::vector<std::pair<std::string, std::string>> answers;
  // All members are asked, and an empty answer means that this one stays silent.
  for (auto& id : find()->Ids("member_ids")) {
    auto answer = roomId.empty() ? answerNow(id) : _talk.answerInvitation(id, roomId);
    if (!answer.empty()) answers.emplace_back(id, std::move(answer));
  }
  if (answers.empty()) return;
  // Chosen by the length of the text, so the same words get the same person: 5 bytes and 3 answers
  // give 5 % 3 = 2, the third.
  const auto [userId, answer] = answers[text.size() % answers.size()];
  auto showTyping = [this, find, userId](bool shows) {
    const auto* conversation = find();
    const auto* typist = _server.FindAccount(&Account::id, userId);
    if (!conversation || !typist) return;
    Tell(*conversation, userId, [&](Call& call, const std::string& readerId) {
      return WriteTyping(call, conversation->Id(), typist->displayName, readerId, shows);
    });
  };
  // Typing shows for about two seconds, from the first to the third, and is taken back before the
  // answer arrives.
  _talk.later(1, [showTyping] { showTyping(true); });
  _talk.later(3, [=, this] {
    showTyping(false);
    auto* conversation = find();
    auto* writer = _server.FindAccount(&Account::id, userId);
    if (!conversation || !writer) return;
    // Before the answer is sent, or the latest message in Obey would be that answer instead of
    // what the player wrote.
    Obey(*conversation, userId, text);
    const auto words = roomId.empty() ? answerNow(userId) : answer;  // they may have said it in the meantime
    _server.Do(*writer, [&](Call& call) {
      const auto id = call.Text(conversation->Id());
      return inbox::CreateSendMessageRequest(call.out, id, MessageType::Text, call.Text(words));
    });
  });
}

// Some words make them do what one wants to see.
void Inbox::Obey(Conversation& conversation, const std::string& userId, const std::string& order) {
  // The search runs from the end, so own is the newest message of this person, or rend() if they
  // have written none.
  const auto own = std::ranges::find(conversation.messages | std::views::reverse, userId,
                                     [](auto& each) { return each.value("sender_id", ""); });
  // The whole text has to be the order. "react" and "pin" concern the latest message, whoever
  // wrote it; "edit" and "delete" concern their own and do nothing if there is none. There is a
  // latest one, as the order itself was sent as a message.
  if (order == "react" || order == "pin") {
    auto& latest = conversation.messages.back();
    if (order == "pin") return Pin(conversation, latest, userId, true);
    React(latest, userId, "1F602", true);  // laughs
    TellChange(conversation, latest);
  } else if ((order == "edit" || order == "delete") && own != conversation.messages.rend()) {
    if (order == "edit") (*own)["content"] = "I have thought about it again.", (*own)["edit_count"] = 1;
    else return Delete(conversation, *own);
    TellChange(conversation, *own);
  }
}

}  // namespace Vaziza::Loopback
