/*
 * Checks conversations, their messages and calls, and the way texts and files travel through the
 * outbox. The first tests work on single objects; the others run ada's session against a loopback
 * server whose handlers answer requests and whose pushes arrive as events. Answers, pushes and
 * signals are compared through lines collected in heard or in local lists, so the order of events
 * is part of what is checked. InboxSession writes the records and asks the manager, and
 * InboxBeginnings adds a server that can refuse, fall silent or remember that a conversation was
 * begun.
 */
#include "content/FileManager.h"
#include "core/ObjectId.h"
#include "core/signals/AppSignals.h"
#include "core/signals/FeedSignals.h"
#include "l10n/LoadedStrings.h"
#include "net/HttpManager.h"
#include "net/SessionFixture.h"
#include "social/Settings.h"
#include "social/UniversalReactionManager.h"
#include "social/User.h"
#include "social/UserManager.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/InboxManager.h"
#include "social/inbox/InboxMediaManager.h"
#include "social/inbox/InboxSignals.h"
#include "social/inbox/Message.h"
#include "social/inbox/Outbox.h"
#include "social/inbox/VoiceCall.h"
#include "support/LoadedModules.h"
#include "support/TemporaryFolder.h"
#include "support/Wire.h"

namespace Vaziza::Inbox {

namespace {

namespace inbox = fbs::networking::socket::inbox;
using Loopback::Account;
using Loopback::Call;

// The first eight hex digits are seconds since 1970: 6590f0a1 is 1703997601, or 2023-12-31
// 04:40:01 in UTC, the time that the line for support shows below.
constexpr const char* MessageId = "6590f0a10000000000000001";

flatbuffers::Offset<fbs::inbox::Message> WriteMessage(flatbuffers::FlatBufferBuilder& out, std::string_view senderId,
                                                      MessageType type = MessageType::Text,
                                                      std::string_view content = "hello",
                                                      std::string_view messageId = MessageId) {
  const auto id = out.CreateString(messageId), text = out.CreateString(content), sender = out.CreateString(senderId);
  return fbs::inbox::CreateMessage(out, id, text, sender, type);
}

Ref<Message> MakeMessage(std::string_view senderId, MessageType type, std::string_view content,
                         std::string_view messageId = MessageId) {
  // The message is read from a real record, just as one from the servers would be, so reading is
  // tested along with the rest.
  const auto wire = Wire([&](WireBuilder& out) { return WriteMessage(out, senderId, type, content, messageId); });
  return std::make_shared<Message>(*wire);
}

}  // namespace

TEST(InboxConversation, SaysWhoMayDoWhat) {
  Conversation group("1");
  group.OwnerId = "owner";
  group.AdminsIds = {"ann", "ben", "owner"};
  using Rule = bool (Conversation::*)(const std::string&, const std::string&) const;
  struct Case {
    Rule rule;
    std::string who, whom;
    bool may;
  };
  const Rule promote = &Conversation::CanPromote, demote = &Conversation::CanDemote, remove = &Conversation::CanRemove;
  // Promoting and demoting are for admins: one who is an admin already can't be promoted, and the
  // owner can be neither demoted nor removed by ann. Whoever isn't an admin, like mia, may do none
  // of it.
  for (auto& [rule, who, whom, may] : std::vector<Case>{{promote, "ann", "mia", true},
                                                        {promote, "ann", "ben", false},
                                                        {promote, "mia", "max", false},
                                                        {demote, "ann", "ben", true},
                                                        {demote, "ann", "owner", false},
                                                        {demote, "owner", "ann", true},
                                                        {demote, "mia", "ann", false},
                                                        {remove, "ann", "owner", false},
                                                        {remove, "ann", "mia", true},
                                                        {remove, "mia", "ann", false}}) {
    // The parentheses are needed because a call binds more tightly than the operator .* does.
    EXPECT_EQ((group.*rule)(who, whom), may) << who << " " << whom;
  }
  EXPECT_FALSE(group.IsLastAdmin("ann"));
  group.AdminsIds = {"ann"};
  EXPECT_TRUE(group.IsLastAdmin("ann"));
}

TEST(InboxMessage, HasTextsForListsAndBubbles) {
  AsyncFrames frames;
  LoadedStrings strings(frames);
  const auto me = User::Get("me", "me");
  User::SetLocal(me);
  // The name has a tag in it, and the expected texts show it as plain "ann". Messages carry just
  // the id of their sender, so the user has to be known before one is asked for its sender's name.
  const auto ann = User::Get("ann", "ann<b>");
  struct Case {
    MessageType type;
    std::string sender, content, alone, inGroup, bubble;
  };
  // Each case gives the preview in a chat of two, the preview in a group and the text in the
  // bubble. In a line about the conversation the beginning counts: "left yesterday" is read as
  // leaving, while "danced" is unknown and gives empty texts.
  for (auto& [type, sender, content, alone, inGroup, bubble] : std::vector<Case>{
           {MessageType::Text, "me", "hi", "You: hi", "me: hi", "hi"},
           {MessageType::Text, "ann", "hi", "hi", "ann: hi", "hi"},
           {MessageType::Image, "me", "", "You sent a GIF", "me sent a GIF", ""},
           {MessageType::Trade, "me", "locked", "You locked your offer", "You locked your offer", "Locked their offer"},
           {MessageType::ConversationUpdated, "ann", "left yesterday", "Left the group", "Left the group",
            "Left the group"},
           {MessageType::ConversationUpdated, "ann", "danced", "", "", ""}}) {
    const auto message = MakeMessage(sender, type, content);
    // For a trade the words in the table aren't compared; it is enough that the preview and the
    // bubble differ.
    if (type != MessageType::Trade) {  // whose words are the translators'
      EXPECT_EQ(message->Preview(false), alone);
      EXPECT_EQ(message->Preview(true), inGroup);
      EXPECT_EQ(message->FormattedContent(), bubble);
    } else {
      EXPECT_NE(message->Preview(false), message->FormattedContent());
    }
  }
  const auto message = MakeMessage("ann", MessageType::Text, "hi");
  // A preview is a single line, so the line break becomes a space, and an edited message says so.
  message->Update("ho\nho");
  EXPECT_EQ(message->Preview(false), "ho ho (edited)");
  message->Delete();
  EXPECT_EQ(message->Preview(false), "ann deleted a message");
  message->Sender.Find()->DisplayName = "Annie";  // as anybody may call themselves
  // The line for support takes the username and not the display name, so it says "@ann" and not
  // "Annie". The first 25 characters are 19 for the time, a space and "@ann:".
  EXPECT_EQ(message->FormattedSupportMessage().substr(0, 25), "2023-12-31 04:40:01 @ann:");
  // Without a display name the texts fall back on the username, which the next expectation needs.
  message->Sender.Find()->DisplayName.clear();
  const auto picture = MakeMessage("ann", MessageType::Media, "");
  picture->Delete();
  EXPECT_EQ(picture->Preview(false), "ann deleted a message");
  const auto found = MakeMessage("ann", MessageType::ContactFound, "");
  found->Contacts = {{.UserId = "ann", .ContactName = "Annie"}};
  // The first name is the one in the user's own contacts and the second is the username; the bold
  // tags belong to the sentence, not to the names.
  EXPECT_EQ(found->FormattedContent(), "<b>Annie</b> from your contacts is in Vaziza as <b>ann</b>");
  // The local user is shared by the whole process and would otherwise be seen by the tests that
  // follow.
  User::SetLocal(nullptr);
}

namespace {

// ada's inbox.
struct InboxSession : SessionFixture {
  InboxSession() { Begin(); }

  Account& Ben() { return *server.FindAccount(&Account::username, "ben"); }
  // Everything inside the conversation is written before its builder is made, as FlatBuffers
  // doesn't allow one table within another that is still open. The last message has the same id
  // each time, so several conversations, or the same one told again, refer to one message id.
  flatbuffers::Offset<fbs::inbox::Conversation> Write(Call& call, std::string_view id, int unread = 1,
                                                      MessageType last = MessageType::Text) {
    const auto text = call.Text(id), name = call.Text("walkers");
    const auto member = call.User(Ben());
    const auto members = call.out.CreateVector(&member, 1);
    const auto message = WriteMessage(call.out, Ben().id, last);
    fbs::inbox::ConversationBuilder conversation(call.out);
    conversation.add_id(text);
    conversation.add_name(name);
    conversation.add_did_join(true);
    conversation.add_unread_count(unread);
    conversation.add_recent_members(members);
    conversation.add_last_message(message);
    return conversation.Finish();
  }
  template <class T, class F>
  T Ask(F question) {
    // The optional lets T do without a default constructor. If the question fails and nothing is
    // stored, value() throws instead of giving out an empty answer.
    std::optional<T> answer;
    modules.Do([&]() -> Task<> { answer = co_await question(*InboxManager::Instance()); });
    return std::move(answer).value();
  }

  // Initialised before the constructor's body, so both managers are loaded when the session begins
  // and miss none of its first events.
  LoadedModules<UserManager, InboxManager> modules{frames};
};

}  // namespace

TEST_F(InboxSession, KeepsOneObjectForEachConversation) {
  server.Answer([this](Call& call, const inbox::GetConversationsRequestV2& request) {
    // The first page is asked for without a last conversation, as there is none to continue from.
    EXPECT_FALSE(request.last_conversation_id());
    const std::vector all{Write(call, "a"), Write(call, ""), Write(call, "b", 3)};  // one that nobody can name
    return inbox::CreateGetConversationsResponse(call.out, call.out.CreateVector(all), 2, 1);
  });
  server.Answer([this](Call& call, const inbox::ConversationUpdateRequest& request) {
    heard.push_back(fmt::format("{} muted {} for {}, pinned {}", flatbuffers::GetString(request.name()), request.mute(),
                                request.mute_duration(), request.pin()));
    const auto id = call.Text("a");
    // The answer holds no more than an id and the two flags, with neither a name nor members.
    fbs::inbox::ConversationBuilder conversation(call.out);
    conversation.add_id(id);
    conversation.add_muted(request.mute());
    conversation.add_is_pinned(request.pin());
    return inbox::CreateConversationUpdateResponse(call.out, conversation.Finish());
  });
  auto& manager = *InboxManager::Instance();
  const auto page = Ask<GetConversationsResult>(
      [](auto& inbox) { return inbox.GetConversationsAsync(ConversationFilterType::AllJoined, {}); });
  ASSERT_EQ(page.Conversations.size(), 2u);
  EXPECT_EQ(page.UnjoinedCount, 2);
  const auto first = page.Conversations[0], second = page.Conversations[1];
  EXPECT_EQ(first->LastMessage->Sender.Name(), "ben");

  // Two changes at once: the later one knows what the first has changed.
  Heard();
  modules.Do([&]() -> Task<> {
    // The first change starts as soon as it is made and is awaited after the second, so both are
    // under way together. The second request says muted, which only the first one asked for; its
    // duration is 0 since no new one was given.
    auto mute = manager.UpdateConversationAsync(first, {.Mute = std::chrono::minutes(15)});
    co_await manager.UpdateConversationAsync(first, {.Pin = true});
    co_await std::move(mute);
  });
  EXPECT_EQ(Heard(), (std::vector<std::string>{"walkers muted true for 15, pinned false",
                                               " muted true for 0, pinned true"}));
  EXPECT_TRUE(first->IsPinned);

  // A message that comes in: unread, unless the user is looking.
  auto listening = Signal::AddListener<Signals::NewInboxMessage>([&](auto& signal) {
    heard.push_back(fmt::format("{} {}", signal.Conversation->Id, signal.Conversation->UnreadCount));
  });
  auto counting = Signal::AddListener<Indicators::NewUnreadConversationReceived>(
      [&](auto& signal) { heard.push_back("unread " + signal.ConversationId); });
  manager.SetActiveConversation(second);
  // Both events say 4 unread. Conversation a keeps that number and is announced as unread; b is
  // the active one, so its count becomes 0 and no indicator is signalled.
  for (auto* id : {"a", "b"}) {
    server.Push([&](Call& call) {
      return inbox::CreateNewMessageEventV2(call.out, call.User(Ben()), Write(call, id, 4));
    });
  }
  EXPECT_TRUE(Until("b 0"));
  EXPECT_EQ(Heard(), (std::vector<std::string>{"a 4", "unread a", "b 0"}));
  EXPECT_EQ(first->UnreadCount, 4);
  manager.ClearActiveConversation(first);
  manager.SetActiveConversation(second);  // on a page above the first, which goes behind it
  // The second conversation was made active twice, so clearing it once leaves it active. Clearing
  // the first one, which wasn't active, changed nothing before that.
  manager.ClearActiveConversation(second);
  EXPECT_EQ(manager.ActiveConversation(), second);

  // Read on another device
  auto reading = Signal::AddListener<Indicators::UnreadConversationViewed>(
      [&](auto& signal) { heard.push_back("read " + signal.ConversationId); });
  // The first conversation still has 4 unread here. An event with a count of 0 brings them down
  // and tells that the conversation was viewed.
  server.Push([&](Call& call) {
    return inbox::CreateNewMessageEventV2(call.out, call.User(Ben()), Write(call, "a", 0), true);
  });
  EXPECT_TRUE(Until("read a"));
  EXPECT_EQ(first->UnreadCount, 0);

  // Words are corrected wherever they stand.
  first->LatestPinnedMessage = first->LastMessage;
  server.Push([&](Call& call) {
    // The corrected message has the same id as the last message of the conversation, which was
    // pinned just above. Both places have to show the new words.
    return inbox::CreateMessageUpdatedEvent(call.out, call.Text("a"), WriteMessage(call.out, Ben().id, MessageType::Text, "hallo"));
  });
  EXPECT_TRUE(frames.RunUntil([&] { return first->LastMessage->Content == "hallo"; }));
  EXPECT_EQ(first->LatestPinnedMessage->Content, "hallo");
}

// What the servers tell stands in the order in which it came.
TEST_F(InboxSession, AnswersAreNewerThanWhatWasToldBefore) {
  server.Answer([this](Call& call, const inbox::GetConversationRequest&) {
    return inbox::CreateGetConversationResponse(call.out, Write(call, "a", 1));
  });
  server.Answer([this](Call& call, const inbox::ConversationUpdateRequest&) {
    // The push leaves before the answer does, so 2 is told first and 3 second. If the push were
    // handled after the answer, the older 2 would stand.
    server.Push([&](Call& push) { return inbox::CreateNewMessageEventV2(push.out, push.User(Ben()), Write(push, "a", 2)); });
    return inbox::CreateConversationUpdateResponse(call.out, Write(call, "a", 3));
  });
  const auto conversation = Ask<Ref<Conversation>>([](auto& inbox) { return inbox.GetConversationAsync("a"); });
  modules.Do([&] { return InboxManager::Instance()->UpdateConversationAsync(conversation, {.Name = "walkers"}); });
  // A few more seconds give a late push the chance to overwrite the count, which must not happen.
  frames.Run(5);
  EXPECT_EQ(conversation->UnreadCount, 3);
}

// Lines about calls ask for theirs when another one is told of. If each were taken for the one of the conversation,
// that would never end.
TEST_F(InboxSession, OneOfTwoCallsIsThatOfTheConversation) {
  server.Answer([this](Call& call, const inbox::GetConversationRequest&) {
    return inbox::CreateGetConversationResponse(call.out, Write(call, "a"));
  });
  // The conversation has to be known before the calls are told of, since their records name it by
  // its id alone.
  const auto conversation = Ask<Ref<Conversation>>([](auto& inbox) { return inbox.GetConversationAsync("a"); });
  const auto ben = User::Get(Ben().id, "ben");
  auto tell = [&](std::string id, Ref<User> participant, bool hasEnded = false) {
    const auto record = Wire([&](WireBuilder& out) {
      const auto callId = out.Text(id), conversationId = out.Text("a");
      fbs::inbox::VoiceCallBuilder call(out);
      call.add_id(callId);
      call.add_conversation_id(conversationId);
      return call.Finish();
    });
    // Each telling makes a new object, so a call can be recognised by its id and not by its
    // address.
    auto call = std::make_shared<VoiceCall>(*record);
    call->Participants = {participant};
    if (hasEnded) call->EndedAt = Clock::Current().UtcNow();
    Signal::Dispatch(Signals::VoiceCallUpdated{call});
    // Read directly after the signal and without running a frame, so the conversation has to react
    // while the signal is being dispatched.
    return conversation->ActiveVoiceCallId;
  };
  EXPECT_EQ(tell("first", ben), "first");
  // A second call doesn't push out the first while the user isn't in it. Once the local user takes
  // part, it does; the end of the first then changes nothing, and the end of the second leaves no
  // call.
  EXPECT_EQ(tell("second", ben), "first");
  EXPECT_EQ(tell("second", User::Local()), "second");  // the user has joined it
  EXPECT_EQ(tell("first", ben, true), "second");
  EXPECT_EQ(tell("second", ben, true), "");
}

TEST_F(InboxSession, ReadsAndSendsMessages) {
  server.Answer([this](Call& call, const inbox::GetMessagesRequest&) {
    const std::vector all{WriteMessage(call.out, Ben().id),
                          WriteMessage(call.out, Ben().id, MessageType::Text, "", "m-2"),  // tells no time, but is there
                          WriteMessage(call.out, "gone", MessageType::Text, "bye", "6590f0a10000000000000000")};
    // The members hold ben alone. The sender "gone" is therefore found nowhere, but the message
    // itself is kept.
    const auto ben = call.User(Ben());
    return inbox::CreateGetMessagesResponse(call.out, call.out.CreateVector(all), call.out.CreateVector(&ben, 1));
  });
  server.Answer([](Call& call, const inbox::SendMessageRequest& request) {
    EXPECT_FALSE(request.media_ids());
    return inbox::CreateSendMessageResponse(
        call.out, WriteMessage(call.out, call.account->id, request.message_type(), request.message_content()->str()));
  });
  // The return type has to be written out, because a body that only throws would otherwise be
  // taken to return void.
  server.Answer([](Call&, const inbox::DeleteMessageRequest&) -> flatbuffers::Offset<inbox::DeleteMessageResponse> {
    throw Loopback::Refusal{"Not yours"};
  });
  const auto page = Ask<MessagePage>([](auto& inbox) { return inbox.GetMessagesAsync("a", {}); });
  ASSERT_EQ(page.Messages.size(), 3u);
  EXPECT_EQ(page.Messages[0]->Sender.Find(), page.Members[0]);
  EXPECT_FALSE(page.Messages[2]->Sender.Find());
  // The next page begins after the last message of this one, whoever sent it.
  EXPECT_EQ(page.LastMessageId, "6590f0a10000000000000000");
  const auto sent = Ask<Ref<Message>>([](auto& inbox) { return inbox.SendMessageAsync("a", "hi", {}); });
  EXPECT_TRUE(sent->Sender.IsLocal());
  // A refusal comes back as false and not as an exception, and the message must not look deleted
  // after it.
  EXPECT_FALSE(Ask<bool>([&](auto& inbox) { return inbox.DeleteMessageAsync(sent); }));
  EXPECT_FALSE(sent->IsDeleted);
}

TEST_F(InboxSession, WhoeverIsNoLongerInAGroupLosesItsConversationAndHearsWhyUnlessTheyLeft) {
  LoadedStrings strings(frames);
  std::vector<std::string> lost, told;
  auto telling = Signal::AddListener<Signals::AlertNotificationSignal>(
      [&](auto& signal) { told.push_back(signal.Message); });
  auto listening = Signal::AddListener<Signals::ConversationDeleted>(
      [&](auto& signal) { lost.push_back(signal.ConversationId); });
  // ben's event goes out first: if it cost ada the conversation, its id would stand at the front
  // of the list. Of the two about ada, both delete the conversation, but the alert comes for the
  // ban alone, as she knows that she left.
  const std::pair<const char*, const char*> changes[] = {{"ben", "banned"}, {"ada", "banned"}, {"ada", "left"}};
  for (auto& [name, what] : changes) {
    server.Push([&](Call& call) {
      const auto& account = *server.FindAccount(&Account::username, name);
      const auto id = call.Text(fmt::format("{} {}", name, what)), title = call.Text("Tea time");
      const auto left = WriteMessage(call.out, account.id, MessageType::ConversationUpdated, what);
      fbs::inbox::ConversationBuilder group(call.out);
      group.add_id(id);
      group.add_name(title);
      group.add_type(ConversationType::Group);
      group.add_last_message(left);
      // The table is finished before the event is put together, since call.User writes a record of
      // its own and can't do so while the group is open.
      const auto written = group.Finish();
      return inbox::CreateNewMessageEventV2(call.out, call.User(account), written);
    });
  }
  EXPECT_TRUE(frames.RunUntil([&] { return lost.size() >= 2; }));
  EXPECT_EQ(lost, (std::vector<std::string>{"ada banned", "ada left"}));
  EXPECT_EQ(told, std::vector<std::string>{"You’re no longer in “Tea time”"});
}

TEST_F(InboxSession, WhatIsEditedKeepsTheReactionsThatCameMeanwhile) {
  server.Answer([](Call& call, const inbox::UpdateMessageRequest&) {
    // The answer brings no message back, so the manager has to combine the new words with what it
    // knows already.
    return inbox::CreateUpdateMessageResponse(call.out);
  });
  // This object is made before the reaction comes and isn't touched by the push, so it stands for
  // an older state of the same message id. Taking the result from it alone would lose the heart.
  const auto edited = MakeMessage(Ben().id, MessageType::Text, "hi");
  Ref<Message> shown;
  auto listening = Signal::AddListener<Signals::MessageChanged>([&](auto& signal) { shown = signal.Message; });
  server.Push([](Call& call) {
    const auto heart = fbs::reaction::CreateReactionStatus(call.out, call.Text("heart"), 1);
    const auto reactions = call.out.CreateVector(&heart, 1);
    const auto id = call.Text(MessageId);
    fbs::inbox::MessageBuilder message(call.out);
    message.add_id(id);
    message.add_reactions(reactions);
    const auto written = message.Finish();
    return inbox::CreateMessageUpdatedEvent(call.out, call.Text("a"), written);
  });
  EXPECT_TRUE(frames.RunUntil([&] { return shown != nullptr; }));
  EXPECT_TRUE(Ask<bool>([&](auto& inbox) { return inbox.UpdateMessageAsync(edited, "ho"); }));
  EXPECT_EQ(shown->Content, "ho");
  EXPECT_EQ(shown->Reactions.size(), 1u);
}

// Whoever opens a conversation again on a bad network sees nothing twice, whatever clock they have.
TEST_F(InboxSession, TextsThatTheServersHaveAreNotOnTheirWay) {
  LoadedModules<Outbox> more{frames};
  std::atomic<bool> isAsked = false;
  server.Answer([&](Call& call, const inbox::SendMessageRequest&) {
    isAsked = true;
    // The answer never comes, so the text stays pending until it is found among the arrived
    // messages.
    call.delay = INFINITY;  // seconds
    return inbox::CreateSendMessageResponse(call.out, WriteMessage(call.out, call.account->id));
  });
  const auto now = std::chrono::floor<std::chrono::seconds>(Clock::Current().UtcNow()).time_since_epoch().count();
  const auto sentAgo = [now](int seconds) {
    // The age goes into both parts of the id: the time is moved back by it, and the remaining
    // digits differ for each age, so no two messages share an id.
    const auto id = fmt::format("{:08x}{:016x}", now - seconds, seconds);
    return MakeMessage(User::Local()->Id, MessageType::Text, "hello", id);
  };
  auto& outbox = *Outbox::Instance();
  for (int late : {0, 3600}) {  // seconds by which the servers' clock is behind
    const auto conversation = std::make_shared<Conversation>(fmt::format("late {}", late));
    // What the servers know already is 120 seconds older than the new text by their own clock.
    // With a clock 3600 seconds behind, its id says 3720 seconds ago.
    conversation->LastMessage = sentAgo(late + 120);
    isAsked = false;
    outbox.SendText(conversation, "hello");
    // The request has to be with the server first; before that, nothing could have arrived from
    // this text.
    EXPECT_TRUE(frames.RunUntil([&] { return isAsked.load(); }));
    // Both messages have the same words but are no newer than the last one known when the text was
    // written, so they are earlier ones and the text stays. The next one, 120 seconds newer than
    // that, is the text itself. Comparing with the device's clock would fail in the second round.
    outbox.TakeArrived(conversation->Id, {sentAgo(late + 120), sentAgo(late + 180)});
    EXPECT_EQ(outbox.PendingIn(conversation->Id).size(), 1u) << late;
    outbox.TakeArrived(conversation->Id, {sentAgo(late)});
    EXPECT_TRUE(outbox.PendingIn(conversation->Id).empty()) << late;
  }

  // The list of conversations may show one before its answer comes. What is written then is another one.
  const auto conversation = std::make_shared<Conversation>("shown");
  outbox.SendText(conversation, "hello");
  conversation->LastMessage = sentAgo(1);
  outbox.SendText(conversation, "there");
  // There are two pending texts and one arrival, which accounts for "hello" and leaves "there" on
  // its way.
  outbox.TakeArrived(conversation->Id, {conversation->LastMessage});
  EXPECT_EQ(outbox.PendingIn(conversation->Id).size(), 1u);
}

// A photo and a film that the user picked: the message follows when both have arrived.
TEST_F(InboxSession, SendsFilesBeforeTheirMessage) {
  LoadedModules<FileManager, Outbox, InboxMediaManager> more{frames};
  TemporaryFolder folder;
  std::atomic<int> retries = 0;  // first there is no place, then a wrong one
  std::atomic<bool> isBusy = true;  // for a moment, which nobody notices
  server.Answer([&](Call& call, const inbox::CreateMessageMediaRequest& request) {
    // While retries is 0 every request is refused and isBusy isn't even looked at. It is used up
    // by the first request after that, which is refused once; the next one gets its places.
    if (retries == 0 || isBusy.exchange(false)) throw Loopback::Refusal{.message = "Busy"};
    std::vector<flatbuffers::Offset<fbs::inbox::MessageMediaResponse>> places;
    for (unsigned i = 0; i < request.requests()->size(); ++i) {
      // The files hold "photo" with 5 bytes and "film!!" with 6, so the size is 5 plus the index.
      EXPECT_EQ(request.requests()->Get(i)->media_size_in_bytes(), 5 + i);
      const auto media = fbs::inbox::CreateMessageMedia(call.out, call.Text(fmt::to_string(i)));
      const auto address = call.Text(server.Address(fmt::format("/{}/{}", retries == 1 ? "nowhere" : "uploads", i)));
      places.push_back(fbs::inbox::CreateMessageMediaResponse(call.out, media, address));
    }
    return inbox::CreateCreateMessageMediaResponse(call.out, call.out.CreateVector(places));
  });
  server.Answer([this](Call& call, const inbox::SendMessageRequest& request) {
    for (auto* id : *request.media_ids()) {
      // The id is copied into the line, and the line is added on the main thread, where the test
      // reads heard.
      Async::RunOnMainThread([this, line = "message with " + id->str()] { heard.push_back(line); });
    }
    return inbox::CreateSendMessageResponse(call.out,
                                            WriteMessage(call.out, call.account->id, request.message_type(), ""));
  });
  std::vector<SelectedMedia> files;
  for (auto* content : {"photo", "film!!"}) {
    const auto path = (folder.path / content).string();
    WriteFile(path, content);
    files.push_back({.Metadata = {}, .Path = path, .ThumbnailPath = ""});
  }
  const auto conversation = std::make_shared<Conversation>("a");
  InboxMediaManager::Instance()->Send(conversation, files);
  const auto pending = Outbox::Instance()->PendingIn("a");
  ASSERT_EQ(pending.size(), 1u);
  EXPECT_EQ(pending.front()->Media.size(), 2u);  // seen while they travel
  // The count goes up in the body and the retry comes after it, so the server already sees the new
  // value. The rounds are: refused at 0, sent to a wrong address at 1, and to the right one at 2,
  // after which the loop ends.
  for (; retries < 2; Outbox::Instance()->Retry(pending.front())) {
    EXPECT_TRUE(frames.RunUntil([&] { return pending.front()->Delivery == Delivery::Failed; }));
    ++retries;
  }
  EXPECT_TRUE(Until("message with 1"));
  EXPECT_EQ(Heard(), (std::vector<std::string>{"message with 0", "message with 1"}));
  // Two rounds failed but one error was reported, that of the server's refusal. The upload to a
  // wrong address shows just as a failed message.
  EXPECT_EQ(frames.TakeErrors().size(), 1u) << "only the servers can say why they refuse";
  EXPECT_TRUE(frames.RunUntil([] { return Outbox::Instance()->PendingIn("a").empty(); }));
  more.Do([&]() -> Task<> {
    // Fetching the second file shows that its content arrived whole and under its own address.
    const auto film = co_await HttpManager::SendWebRequestAsync(Engine::HttpRequest(server.Address("/uploads/1")));
    EXPECT_EQ(film.Payload, "film!!");
  });
}

namespace {

// ada says something to ben, with whom she has no conversation yet.
struct InboxBeginnings : InboxSession {
  InboxBeginnings() {
    server.Answer([this](Call& call, const inbox::CreateConversationRequest& request) {
      const auto text = flatbuffers::GetString(request.message_content());
      Hear(fmt::format("begins with '{}'", text));
      // The refusal comes before anything is remembered, so a refused conversation can't be found
      // afterwards.
      if (refuses) throw Loopback::Refusal{"Not to ben"};
      if (!text.empty()) said = text;
      hasBegun = true;
      // Only one answer is held back, as the exchange resets the flag. The conversation exists on
      // the server by then, which is the case where asking again would begin it twice.
      if (isSilent.exchange(false)) call.delay = INFINITY;
      return inbox::CreateCreateConversationResponse(call.out, Write(call, "a"));
    });
    server.Answer([this](Call& call, const inbox::FindConversationRequest&) {
      // An offset of 0 says that there is no conversation with these members yet.
      return inbox::CreateFindConversationResponse(call.out, hasBegun ? Write(call, "a") : 0);
    });
    server.Answer([this](Call& call, const inbox::GetMessagesRequest&) {
      // A new id for each request carries the present time, so the message counts as newer than
      // the attempt to send it.
      const auto id = ObjectId::GenerateNewId().ToString();
      const auto message = WriteMessage(call.out, call.account->id, MessageType::Text, said, id);
      return inbox::CreateGetMessagesResponse(call.out, call.out.CreateVector(&message, 1));
    });
    server.Answer([this](Call& call, const inbox::SendMessageRequest& request) {
      const auto text = flatbuffers::GetString(request.message_content());
      Hear("says " + text);
      const auto message = WriteMessage(call.out, call.account->id, MessageType::Text, text);
      return inbox::CreateSendMessageResponse(call.out, message);
    });
  }
  void Hear(std::string line) {
    Async::RunOnMainThread([this, line = std::move(line)] { heard.push_back(line); });
  }
  Ref<AsyncContext> Begin(std::string text, MessageType type = MessageType::Text) {
    // Text and type are copied into the work, which goes on after this method has returned.
    auto beginning = Async::Run([this, text, type]() -> Task<> {
      co_await InboxManager::Instance()->BeginConversationAsync({Ben().id}, type, text);
    });
    // Running a frame lets this beginning get under way before the next one is made, which fixes
    // their order.
    frames.Run();
    return beginning;
  }
  bool Ends(const Ref<AsyncContext>& beginning) {
    return frames.RunUntil([&] { return beginning->IsCompleted(); });
  }

  LoadedModules<Outbox> outbox{frames};
  // The draft's key as long as there is no conversation whose id could serve.
  const std::string place = PlaceOf({Ben().id});
  std::atomic<bool> refuses = false, isSilent = false, hasBegun = false;
  std::string said;  // known to the server alone
};

}  // namespace

TEST_F(InboxBeginnings, WhatIsSaidAndTypedMeanwhileBelongsToOneConversation) {
  const auto first = Begin("hello"), trade = Begin("", MessageType::Trade), second = Begin("are you there?");
  Settings::SetDraft(place, "I w");
  // Cancelling ends the wait of the page and not the message: "hello" is still what the
  // conversation begins with. The others don't begin one of their own, and the second text follows
  // as an ordinary message.
  first->Cancel();  // its page was closed
  EXPECT_TRUE(Ends(second));
  EXPECT_TRUE(Until("says are you there?"));
  EXPECT_EQ(Heard(), (std::vector<std::string>{"begins with 'hello'", "says are you there?"}));
  // What was typed moves from the place of the future conversation to its id, so the old place is
  // empty.
  EXPECT_EQ(Settings::Draft("a"), "I w");
  EXPECT_EQ(Settings::Draft(place), "");
}

TEST_F(InboxBeginnings, NothingBeginsTwiceWithoutAnAnswer) {
  isSilent = true;
  const auto first = Begin("hello"), second = Begin("are you there?");
  // By now the server has begun the conversation and is holding back the answer; cutting the
  // connection earlier would test something else.
  EXPECT_TRUE(Until("begins with 'hello'"));
  server.ForgetSessions();
  relay.HangUp();
  // The session has to notice the loss before it is told to connect again.
  EXPECT_TRUE(frames.RunUntil([&] { return !session->IsConnected(); }));
  session->Reconnect();
  EXPECT_TRUE(Until("says are you there?"));
  // Counts every line with "hello", whether it began the conversation or was said in it, so a
  // repetition of either kind would make it 2.
  EXPECT_EQ(std::ranges::count_if(heard, [](auto& line) { return line.contains("hello"); }), 1);
  EXPECT_TRUE(Ends(first) && Ends(second));
}

TEST_F(InboxBeginnings, WhatIsRefusedIsADraftAgainInItsOrder) {
  refuses = true;
  std::vector<std::string> shown;
  const Connection listening[] = {
      Signal::AddListener<Signals::MessagePending>([&](auto& signal) { shown.push_back(signal.Message->Id); }),
      Signal::AddListener<Signals::MessageDelivered>([&](auto& signal) { std::erase(shown, signal.PendingId); })};
  const auto first = Begin("hello"), second = Begin("are you there?");
  EXPECT_EQ(shown.size(), 2u);
  Settings::SetDraft(place, "I w");
  EXPECT_TRUE(Ends(first) && Ends(second));
  // Both texts come back in the order in which they were written, and in front of what was typed
  // while they were on their way.
  EXPECT_EQ(Settings::Draft(place), "hello are you there? I w");
  EXPECT_TRUE(shown.empty());
  EXPECT_EQ(frames.TakeErrors().size(), 1u) << "of which the user hears once";

  refuses = false;
  // The refusal leaves nothing behind that would block another attempt with the same person.
  EXPECT_TRUE(Ends(Begin("hello")));
  EXPECT_TRUE(hasBegun);
}

TEST_F(InboxBeginnings, NothingStaysOfWhoSignsOut) {
  isSilent = true;
  const auto first = Begin("hello"), second = Begin("are you there?");
  EXPECT_TRUE(Until("begins with 'hello'"));
  session->Logout();
  // Both beginnings end though the answer never comes; signing out must not leave anybody waiting.
  EXPECT_TRUE(Ends(first) && Ends(second));
  frames.Run(5);
  // After a refusal the texts become a draft, but not here: whoever signs in next on this device
  // would read them. The seconds before give a late write time to show itself.
  EXPECT_EQ(Settings::Draft(place), "");
}

}  // namespace Vaziza::Inbox
