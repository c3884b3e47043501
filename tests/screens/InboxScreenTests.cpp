/*
 * Runs the page of a conversation, and the composer, Outbox and providers around it, against
 * modules that live in memory. The fixture InboxScreens loads those modules and shows a page on a
 * hundred messages; a test then lets news arrive by a signal, or sends through the composer or the
 * Outbox. FakeInbox plays the servers: its flags make a call fail or go unanswered, and its lists
 * and its counter keep what was asked of it. A flag must be set before the act it is meant for,
 * and where a task does the work, frames must run before the outcome is compared.
 */
#include "core/ModuleLoader.h"
#include "l10n/ITranslationManager.h"
#include "net/NetworkExceptions.h"
#include "screens/inbox/ConversationsProvider.h"
#include "screens/inbox/conversation/UIConversation.h"
#include "screens/inbox/messages/MessageActions.h"
#include "screens/inbox/messages/MessagesProvider.h"
#include "screens/inbox/messages/UIMediaCellContent.h"
#include "screens/inbox/messages/UIMessageCell.h"
#include "screens/inbox/messages/UIMessageComposer.h"
#include "screens/safety/Settings.h"
#include "social/Crew.h"
#include "social/Settings.h"
#include "social/UniversalReactionManager.h"
#include "social/User.h"
#include "social/inbox/Beginnings.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/IInboxManager.h"
#include "social/inbox/InboxSignals.h"
#include "social/inbox/Message.h"
#include "social/inbox/Outbox.h"
#include "support/Wire.h"
#include "ui/TouchTest.h"
#include "ui/fields/UITextField.h"
#include "ui/lists/UICollection.h"
#include "ui/pages/UINavigationController.h"
#include "ui/popups/UIActionSheet.h"

namespace Vaziza::UI {

namespace {

using namespace Inbox;

// They were written one minute after another, the 400th now.
Ref<Message> MakeMessage(int number, std::string_view sender, std::string_view text,
                         MessageType type = MessageType::Text) {
  // The id is the time in seconds as eight hex digits, then the number as sixteen, so higher
  // numbers sort later as text. Number 200 gets (200 - 400) * 60 = -12000, which is 200 minutes
  // before now; 401 lies a minute ahead.
  const auto time = std::chrono::floor<std::chrono::seconds>(Clock::Current().UtcNow()).time_since_epoch().count();
  const auto wire = Wire([&](WireBuilder& out) {
    // FlatBuffers wants strings finished before the table that refers to them is started, which is
    // why all three come before CreateMessage.
    const auto id = out.Text(fmt::format("{:08x}{:016x}", time + (number - 400) * 60, number)),
               content = out.Text(text), from = out.Text(sender);
    return fbs::inbox::CreateMessage(out, id, content, from, type);
  });
  return std::make_shared<Message>(*wire);
}

// A conversation of a hundred messages, where sending fails when it is told to.
class FakeInbox final : public ModuleOf<FakeInbox, IInboxManager> {
 public:
  // Gives twenty messages a page, going on behind the one whose id is last. Without an id it
  // starts at index 0; with the id at index 19 it starts at 20 and gives 20 to 39. An id that
  // isn't there leads past the end, so the page stays empty and its LastMessageId is not set.
  Task<MessagePage> GetMessagesAsync(std::string, std::string last) override {
    // Counted even when the page stays empty; tests compare it before and after to see whether the
    // servers were asked again.
    ++asked;
    MessagePage page;
    const size_t first =
        last.empty() ? 0 : size_t(std::ranges::find(messages, last, &Message::Id) - messages.begin()) + 1;
    for (size_t i = first; i < std::min(first + 20, messages.size()); ++i) page.Messages.push_back(messages[i]);
    if (!page.Messages.empty()) page.LastMessageId = page.Messages.back()->Id;
    co_return page;
  }
  Task<Ref<Message>> SendMessageAsync(std::string, std::string content, MessageParts) override {
    // Fails before anything is noted, so sent holds only what has reached the servers, and a
    // message that failed and was retried stands there once.
    if (fails) throw ConnectionErrorException();
    sent.push_back(content);
    // The flag is taken back as it is read, so the next call gets its answer. By now the text is
    // already in sent, which is how a second sending would show.
    if (std::exchange(isSilent, false)) {
      messages.push_front(MakeMessage(400, "me", content));  // it has come, and nobody hears of it
      throw NoAnswerException();
    }
    // Goes on with the numbers of the fixture: after 0 to 99 the next one is 100, and so sorts as
    // the newest.
    co_return messages.emplace_front(MakeMessage(int(messages.size()), "me", content));
  }

  Task<Ref<Conversation>> CreateConversationAsync(std::vector<std::string>, std::string text, MessageType) override {
    // Gives way before anything is noted, so the caller can go on while the conversation is still
    // being made. Without this pause it could be there before a second message is written.
    co_await Async::Yield();
    if (fails) throw ConnectionErrorException();
    begun.push_back(text);
    if (std::exchange(isSilent, false)) {
      messages.push_front(MakeMessage(400, "me", text));
      throw NoAnswerException();
    }
    auto conversation = std::make_shared<Conversation>(fmt::format("begun with {}", text));
    conversation->IsJoined = true;
    co_return conversation;
  }

  // Goes through the real Beginnings, which was given this inbox and so comes back to its
  // CreateConversationAsync and FindConversationAsync. That way the rule of beginning only once is
  // tested and not faked.
  Task<Ref<Conversation>> BeginConversationAsync(std::vector<std::string> ids, MessageType type,
                                                 std::string text) override {
    return beginnings.Begin(std::move(ids), type, std::move(text));
  }
  // Knows nothing until something has been begun, and then makes a new object at each call. Its
  // LastMessage is the text last begun with, or answer once a test has set that; from this a
  // caller can tell whether its own text has arrived.
  Task<Ref<Conversation>> FindConversationAsync(std::vector<std::string>) override {
    if (std::exchange(isFindingSilent, false)) throw NoAnswerException();
    if (begun.empty()) co_return nullptr;
    auto conversation = std::make_shared<Conversation>("found");
    conversation->LastMessage = answer ? answer : MakeMessage(400, "me", begun.back());
    co_return conversation;
  }

  std::deque<Ref<Message>> messages{};  // the newest first
  std::vector<std::string> sent{}, begun{};
  bool fails = false, isSilent = false, isFindingSilent = false;  // the latter two: once
  int asked = 0;                         // for messages
  Beginnings beginnings{*this};
  Ref<Conversation> ofCrew{};
  Ref<Message> answer{};  // to what one began with
  // Used as a stack. The null at the bottom stands for no conversation, so back() has something to
  // return from the start.
  std::vector<Ref<Conversation>> open{nullptr};

  const Ref<Conversation>& ActiveConversation() const override { return open.back(); }
  // The conversation is on top before the signal goes out, so whoever hears it and asks for
  // ActiveConversation gets the new one.
  void SetActiveConversation(Ref<Conversation> conversation) override {
    open.push_back(std::move(conversation));
    Signal::Dispatch(Signals::ActiveConversationChanged());
  }
  void ClearActiveConversation(const Ref<Conversation>& conversation) override {
    // Looks from the top, so of a conversation opened twice the later entry goes; it has to be
    // among the open ones. The base() of a reverse iterator lies one element further on, hence
    // std::next: with null, A and B open, clearing A erases A itself and B stays active.
    open.erase(std::next(std::find(open.rbegin(), open.rend(), conversation)).base());
    Signal::Dispatch(Signals::ActiveConversationChanged());
  }

  // What these tests don't ask for
  const Streaks::StreakInfo* TryGetStreakInfo(std::string_view) const override { return nullptr; }
  Task<GetConversationsResult> GetConversationsAsync(ConversationFilterType, std::string) override { co_return {}; }
  Task<Ref<Conversation>> GetConversationAsync(std::string) override { co_return nullptr; }
  // Null until a test sets ofCrew, as for a crew whose conversation has not been made yet.
  Task<Ref<Conversation>> FindCrewConversationAsync(std::string) override { co_return ofCrew; }
  Task<SearchConversationsResult> SearchConversations(std::string) override { co_return {}; }
  Task<> UpdateConversationAsync(Ref<Conversation>, ConversationChange) override { co_return; }
  Task<bool> JoinConversationAsync(Ref<Conversation>) override { co_return true; }
  Task<bool> LeaveConversationAsync(std::string) override { co_return true; }
  Task<bool> DeleteConversationAsync(std::string) override { co_return true; }
  Task<> BatchDeleteConversationsAsync(std::vector<std::string>) override { co_return; }
  Task<bool> MarkAllConversationsAsReadAsync() override { co_return true; }
  Task<MessagePage> GetPinnedMessagesAsync(std::string) override { co_return {}; }
  Task<bool> UpdateMessageAsync(Ref<Message>, std::string) override { co_return true; }
  Task<bool> DeleteMessageAsync(Ref<Message>) override { co_return true; }
  Task<bool> PinMessageAsync(std::string, bool) override { co_return true; }
  Task<> ToggleReactionAsync(Ref<Message>, std::string) override { co_return; }
  void UpdateTypingIndicator(const Conversation&, bool) override {}
  Task<> RestoreStreakAsync(Ref<Conversation>, std::optional<CurrencyCost>) override { co_return; }
};
MODULE_CLASS(FakeInbox)

struct OpenedMenu final : ModuleOf<OpenedMenu, IAppCommandScheduler> {
  // Opens nothing. The buttons of the first category are copied, so a test can press one long
  // after the command has gone; commands of another kind leave them as they were.
  void Schedule(AppCommand command) override {
    if (const auto* menu = command.As<OpenActionSheetPopup>()) buttons = menu->Configuration.Categories.front().Buttons;
  }
  bool IsInitialized() const override { return true; }
  Ref<UIView> Execute(const AppCommand&) override { return nullptr; }
  std::vector<UIActionSheet::Button> buttons{};  // the first ones
};
MODULE_CLASS(OpenedMenu)

struct LetterTranslator final : ModuleOf<LetterTranslator, ITranslationManager> {
  // The prefix lets a test tell a translation from its original, and also which original it was
  // made from.
  Task<std::string> Translate(std::string text, std::string) override { co_return "translated " + text; }
};

// Gives each test newly made modules, a joined direct conversation between me and ann, and a page
// on it that has had thirty frames to load and lay out.
class InboxScreens : public TouchTest {
 protected:
  InboxScreens() {
    // Filled one by one, since an initializer list would have to copy, and a unique_ptr can only
    // be moved.
    std::vector<std::unique_ptr<Module>> all;
    all.push_back(std::make_unique<FakeInbox>());
    // The Outbox is the real one, because tests below check how it sends, retries and finds.
    all.push_back(std::make_unique<Outbox>());
    all.push_back(std::make_unique<LetterTranslator>());
    all.push_back(std::make_unique<OpenedMenu>());
    fakes = std::make_unique<ModuleLoader>(std::vector<std::unique_ptr<ModuleLoader>>(), std::move(all));
    Finish(Async::Run([&](Ref<AsyncContext> context) { return fakes->LoadModulesAsync(context); }));
    User::SetLocal(me);
    conversation->IsJoined = true;
    conversation->Type = ConversationType::Direct;
    conversation->MemberIds = {"me", "ann"};
    conversation->RecentMembers = {ann};
    // Pushed to the front from the oldest on, so number 99 ends up first. Every third one is mine,
    // among them number 0 at the back, which a test below corrects. The text grows with the
    // number, 7 giving "7 wwwwwww", so that the cells are not all alike.
    for (int i = 0; i < 100; ++i) {
      inbox().messages.push_front(
          MakeMessage(i, i % 3 ? "ann" : "me", fmt::format("{} {}", i, std::string(size_t(i), 'w'))));
    }
    page = UIConversation::Instantiate({.Conversation = conversation});
    root.Add(UINavigationController::InstantiateView(page));
    frames.Run(30);
  }
  // Takes things down in reverse: the views are disposed while the modules they use are still
  // loaded, and those are unloaded last.
  ~InboxScreens() override {
    page = nullptr;
    UIView::ClearAndDisposeChildren(root);
    User::SetLocal(nullptr);
    Finish(Async::Run([&] { return fakes->UnloadModulesAsync(); }));
  }
  static FakeInbox& inbox() { return *FakeInbox::Instance(); }

  // Lets news come in as the page hears of it. LastMessage is set first, because the signal
  // carries only the conversation. The message is not added to inbox().messages, so
  // GetMessagesAsync will not return it.
  void Arrives(const Ref<Message>& message) {
    conversation->LastMessage = message;
    Signal::Dispatch(Signals::NewInboxMessage{conversation});
  }
  UICollectionCells& list() { return *page->Q<UICollectionCells>("_cells"); }

  const Ref<User> me = User::Get("me", "me"), ann = User::Get("ann", "ann");
  const Ref<Conversation> conversation = std::make_shared<Conversation>("1");
  std::unique_ptr<ModuleLoader> fakes;
  Ref<UIConversation> page;
};

}  // namespace

TEST_F(InboxScreens, WhatOneReadsStaysWhereItIsWhileOthersWrite) {
  auto& scrollView = *page->Q<UICollection>("_messages")->ScrollView();
  scrollView.SetValue(700);
  frames.Run(10);
  // Counts from index 0, the newest, and takes the first visible cell whose y is under 300; an
  // index without a cell is passed over. A result of -1 means none was found and 0 would be the
  // newest itself, so the check below refuses both.
  const auto middle = [&] {
    for (int i = 0; i < list().CellCount(); ++i) {
      const auto cell = list().GetVisibleCell(i);
      if (cell && cell->WorldBound().y < 300) return i;
    }
    return -1;
  }();
  ASSERT_GT(middle, 0);
  // Keeps the cell and not its index, since each message that arrives moves the index on by one.
  const auto read = list().GetVisibleCell(middle);
  const float place = read->WorldBound().y;
  for (int i = 0; i < 3; ++i) {
    // Texts of 50, 150 and 250 letters, so that one fixed shift of the scroll value could not keep
    // the place each time.
    Arrives(MakeMessage(200 + i, "ann", std::string(size_t(50 + 100 * i), 'n')));
    frames.Run(5);
    EXPECT_NEAR(read->WorldBound().y, place, 1);
  }
  scrollView.SetValue(0);
  frames.Run(10);
  Arrives(MakeMessage(300, "ann", "the last one"));
  frames.Run(10);
  EXPECT_EQ(scrollView.Value(), 0);  // whoever reads the newest one sees the next
}

TEST_F(InboxScreens, WhatLiesBelowAnotherConversationIsSeenOnceThatHasClosed) {
  const auto other = std::make_shared<Conversation>("2");
  const auto above = UIConversation::Instantiate({.Receivers = {User::Get("ben", "ben")}});
  root.Add(above);
  frames.Run(5);
  conversation->UnreadCount = 1;
  Arrives(MakeMessage(200, "ann", "Who else is there?"));
  // Until now the upper page had only its receiver. The signal names the same place, so that page
  // takes the conversation, which is then the open one.
  Signal::Dispatch(Signals::ConversationBegun{PlaceOf({"ben"}), other});
  EXPECT_TRUE(UIConversation::IsOpen(*other));
  frames.Run(5);
  // Taken after the upper page has had frames for its own loading, so that this isn't mistaken for
  // a request from the page below.
  const int asked = inbox().asked;
  frames.Run(5, 1);
  EXPECT_EQ(inbox().asked, asked);  // or it would be read for the servers
  EXPECT_EQ(conversation->UnreadCount, 1);
  above->Dispose();
  above->RemoveFromHierarchy();
  // This and the unread count hold at once, without a frame in between; only the request checked
  // at the end needs frames.
  EXPECT_TRUE(UIConversation::IsOpen(*conversation));
  EXPECT_EQ(conversation->UnreadCount, 0);
  frames.Run(5, 1);
  EXPECT_EQ(inbox().asked, asked + 1);
}

TEST_F(InboxScreens, WhatComesLateStandsWhereItWasSaid) {
  // Number 201 is a minute younger than 200 but comes first, so the place in the list has to
  // follow from when a message was written and not from when it arrived.
  Arrives(MakeMessage(201, "me", "answer"));
  Arrives(MakeMessage(200, "ann", "question"));
  frames.Run(5);
  const auto text = [&](int index) {
    return dynamic_cast<UIMessageCell&>(*list().GetVisibleCell(index)).Message()->Content;
  };
  EXPECT_EQ(text(0), "answer");
  EXPECT_EQ(text(1), "question");
}

TEST_F(InboxScreens, StepsOfATradeAreToldOnceAfterALostConnection) {
  // A provider of the test's own, so that it can call Show and CatchUp itself; it takes the place
  // of the page's provider in the list.
  const auto provider = std::make_shared<MessagesProvider>(MessagePressHandler());
  provider->SetConversation(conversation);
  list().SetProvider(provider);
  frames.Run(10);
  const int count = list().CellCount();
  // Each step is shown at once and also given to the servers, as numbers 400, 401 and 402 with the
  // step's key as content. CatchUp thus meets three messages that are already there. Six more
  // cells would mean doubles, and two would mean that the equal Updated steps were taken for one.
  for (auto* step : {&TradeMessage::Created, &TradeMessage::Updated, &TradeMessage::Updated}) {
    provider->Show(std::make_shared<Message>(*step));
    inbox().messages.push_front(MakeMessage(int(inbox().messages.size()) + 300, "me", step->Key, MessageType::Trade));
  }
  Finish(Async::Run([&] { return provider->CatchUp(); }));
  EXPECT_EQ(list().CellCount(), count + 3);
}

TEST_F(InboxScreens, WhatWasTranslatedStaysSoWhileOthersWrite) {
  const auto letter = MakeMessage(200, "ann", "bonjour");
  letter->Language = "fr";
  Arrives(letter);
  frames.Run(5);
  const auto text = [&](int index) { return dynamic_cast<UIMessageCell&>(*list().GetVisibleCell(index)).TextToCopy(); };
  // Pressed at index 0; the next letter pushes this one to index 1, where it must still be
  // translated.
  dynamic_cast<UIMessageCell&>(*list().GetVisibleCell(0)).ToggleTranslation();
  frames.Run(5);
  Arrives(MakeMessage(201, "ann", "salut"));
  frames.Run(5);
  EXPECT_EQ(text(1), "translated bonjour");
  // A copy, so it has the id of the letter while the letter itself keeps its old text. The
  // translation belongs to that old text, so the cell has to drop it and show the new one.
  const auto edited = std::make_shared<Message>(*letter);
  edited->Content = "bonsoir";
  Signal::Dispatch(Signals::MessageChanged{.Message = edited});
  frames.Run(5);
  EXPECT_EQ(text(1), "bonsoir");
}

TEST_F(InboxScreens, WhatOneHasPressedIsTranslatedAlsoOnceTheWindowHasTurned) {
  for (int i = 0; i < 8; ++i) {
    const auto letter = MakeMessage(200 + i, "ann", fmt::format("bonjour {}", i));
    letter->Language = "fr";
    Arrives(letter);
  }
  frames.Run(5);
  // Looks the cell up anew each time, since a change of width may have put another one at that
  // index.
  const auto cell = [&](int index) { return std::dynamic_pointer_cast<UIMessageCell>(list().GetVisibleCell(index)); };
  // The menu is asked for now, but its button is pressed only after the widths have changed; in
  // between OpenedMenu keeps the buttons.
  ShowMessageActions({.Message = cell(2)->Message(), .Origin = cell(2)}, nullptr, *page->Q<UIMessageComposer>(), {});
  for (const float width : {844, 390, 844}) {
    root.Style().SetWidth(width);
    frames.Run(5);
  }
  const auto& buttons = OpenedMenu::Instance()->buttons;
  std::ranges::find(buttons, "icon-translate", &UIActionSheet::Button::Icon)->Action();
  frames.Run(5);
  // Index 0 shows the last letter, bonjour 7, so index 2 is bonjour 5.
  EXPECT_EQ(cell(2)->TextToCopy(), "translated bonjour 5");
}

TEST_F(InboxScreens, WhoComesToAConversationWritesAtOnce) {
  Settings::ShownSafetyPopupInInbox.Set(false);  // the rules come before the first message, which waits for them
  Screen::SetRoot(root.Share());
  // Hiding and showing again stands for coming to the page; the field must then have the focus
  // without a touch.
  root.SetDisplay(false);
  frames.Run(5);
  root.SetDisplay(true);
  frames.Run(5);
  EXPECT_TRUE(page->Q<UITextField>("_conversationInput")->HasFocus());
  // Takes back the static root, which a later test would otherwise start with.
  Screen::SetRoot(nullptr);
}

// Three messages within fifteen frames cause no request of their own; after a longer while a
// single one speaks for them all.
TEST_F(InboxScreens, ServersHearThatNewsWereRead) {
  const int before = inbox().asked;
  for (int i = 0; i < 3; ++i) {
    Arrives(MakeMessage(200 + i, "ann", "news"));
    frames.Run(5);
  }
  EXPECT_EQ(inbox().asked, before);
  frames.Run(100);
  EXPECT_EQ(inbox().asked, before + 1);
}

TEST_F(InboxScreens, NewsThatCameBehindAnotherPageAreReadWhenItGoes) {
  root.SetDisplay(false);
  frames.Run(5);
  const int before = inbox().asked;
  conversation->UnreadCount = 1;
  Arrives(MakeMessage(200, "ann", "news"));
  // As many frames as are enough for the request in the test above, so here it is the hidden page
  // that holds it back.
  frames.Run(100);
  EXPECT_EQ(inbox().asked, before);
  root.SetDisplay(true);
  frames.Run(100);
  EXPECT_EQ(conversation->UnreadCount, 0);
  EXPECT_EQ(inbox().asked, before + 1);
}

TEST_F(InboxScreens, WhatDoesNotArriveStaysUntilItDoes) {
  inbox().fails = true;
  Outbox::Instance()->SendText(conversation, "hello");
  frames.Run(10);
  const auto pending = Outbox::Instance()->PendingIn(conversation->Id);
  ASSERT_EQ(pending.size(), 1u);
  EXPECT_EQ(pending.front()->Delivery, Delivery::Failed);
  // Counted while the failed message is shown, so an equal count later means that the sent one has
  // taken its place and does not stand beside it.
  const int count = list().CellCount();

  inbox().fails = false;
  Outbox::Instance()->Retry(pending.front());
  frames.Run(10);
  EXPECT_TRUE(Outbox::Instance()->PendingIn(conversation->Id).empty());
  EXPECT_EQ(inbox().sent, std::vector<std::string>{"hello"});
  EXPECT_EQ(list().CellCount(), count);  // in the same place
}

TEST_F(InboxScreens, WhatHasArrivedWithoutAnAnswerIsFound) {
  // Only the first text goes unanswered. The fake puts it among its messages before it throws, so
  // the Outbox can find it there; sending it again would put hello into sent twice. The second
  // text must still follow, in its order.
  inbox().isSilent = true;
  Outbox::Instance()->SendText(conversation, "hello");
  Outbox::Instance()->SendText(conversation, "are you there?");
  EXPECT_TRUE(frames.RunUntil([&] { return Outbox::Instance()->PendingIn(conversation->Id).empty(); }));
  EXPECT_EQ(inbox().sent, (std::vector<std::string>{"hello", "are you there?"}));  // each once
}

TEST_F(InboxScreens, BeginsOneConversationHoweverFastOneWrites) {
  auto begun = UIConversation::Instantiate({.Receivers = {ann, User::Get("ben", "ben")}});
  root.Add(begun);
  frames.Run(5);
  const auto composer = std::static_pointer_cast<UIMessageComposer>(begun->Q("_composer"));
  // All three are written before a frame runs, while the first is still on its way. Only that one
  // may begin the conversation; the others have to wait for it and then go through
  // SendMessageAsync, so begun holds one text and sent two.
  for (auto* text : {"one", "two", "three"}) composer->OnSend(text, nullptr);
  EXPECT_TRUE(frames.RunUntil([&] { return inbox().sent.size() == 2; }));
  EXPECT_EQ(inbox().begun, std::vector<std::string>{"one"});
  EXPECT_EQ(inbox().sent, (std::vector<std::string>{"two", "three"}));
  EXPECT_EQ(begun->Conversation()->Id, "begun with one");
}

TEST_F(InboxScreens, KeepsAFirstMessageThatFailsAndWhatFollowed) {
  const auto ben = User::Get("ben", "ben");
  auto begun = UIConversation::Instantiate({.Receivers = {ben}});
  root.Add(begun);
  frames.Run(5);
  const auto composer = std::static_pointer_cast<UIMessageComposer>(begun->Q("_composer"));
  inbox().fails = true;
  composer->OnSend("hello", nullptr);
  // Written while the first message is still under way. When that one fails it comes back in front
  // of the newer text, hence "hello more".
  composer->SetText("more");
  frames.Run(10);
  EXPECT_EQ(composer->Text(), "hello more");
  EXPECT_EQ(frames.TakeErrors().size(), 1u);

  inbox().fails = false;
  composer->SetText("more");
  composer->OnSend("hello", nullptr);
  // The page closes before the conversation is there. What was left in the composer must still
  // become the draft of the id that comes later, and not be lost with the page.
  begun->Dispose();
  frames.Run(10);
  EXPECT_EQ(Settings::Draft("begun with hello"), "more");
}

TEST_F(InboxScreens, BeginsNothingTwiceWithoutAnAnswer) {
  auto begun = UIConversation::Instantiate({.Receivers = {User::Get("ben", "ben")}});
  root.Add(begun);
  frames.Run(5);
  const auto composer = std::static_pointer_cast<UIMessageComposer>(begun->Q("_composer"));
  // The conversation is made but the answer is lost. FindConversationAsync then returns one whose
  // last message is hello from me, which shows that the text has arrived, so it is neither begun
  // nor sent again.
  inbox().isSilent = true;
  composer->OnSend("hello", nullptr);
  frames.Run(10);
  EXPECT_EQ(composer->Text(), "");
  EXPECT_EQ(inbox().begun, std::vector<std::string>{"hello"});
  EXPECT_TRUE(inbox().sent.empty());
  EXPECT_EQ(begun->Conversation()->Id, "found");
}

TEST_F(InboxScreens, SaysNothingTwiceToSomebodyWhoHasAnsweredMeanwhile) {
  auto begun = UIConversation::Instantiate({.Receivers = {ann}});
  root.Add(begun);
  frames.Run(5);
  const auto composer = std::static_pointer_cast<UIMessageComposer>(begun->Q("_composer"));
  // Neither the beginning nor the search for it gets an answer, so the page can't know what became
  // of the text: it reports one error and gives the text back.
  inbox().isSilent = inbox().isFindingSilent = true;
  composer->OnSend("hello", nullptr);
  frames.Run(10);
  EXPECT_EQ(frames.TakeErrors().size(), 1u);
  ASSERT_EQ(composer->Text(), "hello");
  // The last message is now ann's and no longer the hello, which lies behind it in messages.
  // Whoever compared only LastMessage on the second try would take the hello for unsent and say it
  // again.
  inbox().answer = MakeMessage(400, "ann", "hi!");
  inbox().messages.push_front(inbox().answer);
  composer->OnSend("hello", nullptr);
  frames.Run(10);
  EXPECT_EQ(begun->Conversation()->Id, "found");
  EXPECT_TRUE(inbox().sent.empty());
}

TEST_F(InboxScreens, GoesOnInAConversationThatOthersBegin) {
  const auto ben = User::Get("ben", "ben");
  const auto byBen = std::make_shared<Conversation>("by ben"), withOthers = std::make_shared<Conversation>("with others");
  byBen->Type = ConversationType::Direct;
  byBen->MemberIds = {"me", "ben"};
  withOthers->MemberIds = {"me", "ben", "ann"};
  const std::pair<std::string, std::function<void()>> cases[] = {
      {"by ben",
       [&] {
         // ben is in this one too, but so is ann. A page for ben alone has to pass it by and take
         // the next.
         inbox().beginnings.OnNewMessage(withOthers);
         inbox().beginnings.OnNewMessage(byBen);
       }},
      {"begun with ", [&] {  // a trade, say, on the same page
         // The inner lambda captures nothing: a coroutine reads captures from its lambda, which
         // need not live as long as the coroutine does, while inbox() is static.
         Async::Run([]() -> Task<> { co_await inbox().BeginConversationAsync({"ben"}, MessageType::Trade, ""); });
       }}};
  for (auto& [id, begin] : cases) {
    auto view = UIConversation::Instantiate({.Receivers = {ben}});
    root.Add(view);
    const auto composer = std::static_pointer_cast<UIMessageComposer>(view->Q("_composer"));
    composer->SetText("I w");
    Settings::SetDraft(id, "of old");  // from before it was deleted
    begin();
    frames.Run(10);
    ASSERT_TRUE(view->Conversation()) << id;
    EXPECT_EQ(view->Conversation()->Id, id);
    EXPECT_EQ(composer->Text(), "I w");
    // What is being written wins over the old draft and is kept under the id of the conversation
    // from now on.
    EXPECT_EQ(Settings::Draft(id), "I w");
    EXPECT_EQ(Settings::Draft("ben"), "") << "it would come back after it was said";
    // The next case opens a page for ben again, and this one should no longer answer to what is
    // begun there.
    view->Dispose();
  }
}

TEST_F(InboxScreens, LineBreaksAloneAreNoMessage) {
  // Counts the rules as shown, so that they don't hold up the first message.
  Settings::ShownSafetyPopupInInbox.Set(true);
  const auto field = page->Q<UITextField>("_conversationInput");
  field->SetValue("\n");
  frames.Run(5);
  EXPECT_EQ(field->Value(), "");
  field->SetValue("hello\n");
  frames.Run(5);
  // A break at the end sends what stands before it and is not part of the message. As hello is the
  // only entry, the break alone has sent nothing.
  EXPECT_EQ(inbox().sent, std::vector<std::string>{"hello"});
}

TEST_F(InboxScreens, NobodyGoesOnCorrectingWhatWasDeletedMeanwhile) {
  Settings::ShownSafetyPopupInInbox.Set(true);
  const auto field = page->Q<UITextField>("_conversationInput");
  field->SetValue("draft");
  // The oldest message, number 0, is one of mine, so it may be corrected.
  const auto& message = inbox().messages.back();
  page->Q<UIMessageComposer>("_composer")->StartEdit(message);
  EXPECT_EQ(field->Value(), message->Content);
  // Deleted first and told afterwards, so whoever hears the signal finds it deleted. The
  // correction then ends, and the draft that StartEdit had put aside comes back.
  message->Delete();
  Signal::Dispatch(Signals::MessageChanged{message});
  EXPECT_EQ(field->Value(), "draft");
}

TEST_F(InboxScreens, OffersWhatOneMayDoWithAMessage) {
  // All three may be answered. Mine may be deleted and not reported, and with ann's it is the
  // other way round; media can't be corrected even when they are mine.
  struct {
    std::string sender;
    MessageType type;
    bool mayReply, mayEdit, mayDelete, mayReport;
  } cases[] = {{"me", MessageType::Text, true, true, true, false},
               {"ann", MessageType::Text, true, false, false, true},
               {"me", MessageType::Media, true, false, true, false}};
  for (auto& each : cases) {
    const auto rights = MessageRights::Of(*MakeMessage(400, each.sender, "hi", each.type), conversation.get());
    SCOPED_TRACE(fmt::format("{} {}", each.sender, int(each.type)));
    EXPECT_EQ(rights.Reply, each.mayReply);
    EXPECT_EQ(rights.Edit, each.mayEdit);
    EXPECT_EQ(rights.Delete, each.mayDelete);
    EXPECT_EQ(rights.Report, each.mayReport);
  }
}

TEST_F(InboxScreens, ListsTheConversationOfTheCrewAsSoonAsThereIsOne) {
  // There is a crew but no conversation for it yet. The fake's GetConversationsAsync returns an
  // empty result, so what shows up after the refresh can only come from FindCrewConversationAsync.
  me->UpdateCrew(std::make_shared<Crew>(Crew{.Id = "crew", .Name = "Crew"}));
  const auto provider = std::make_shared<ConversationsProvider>(ConversationFilterType::AllJoined);
  auto cells = Engine::Make<UICollectionCells>();
  auto conversations = Engine::Make<UICollection>();
  conversations->Style().SetHeight(400);
  conversations->Add(Engine::Make<UICollectionSection>(cells));
  UIView::BindHierarchy(conversations.get());
  root.Add(conversations);
  cells->SetProvider(provider);
  frames.Run(30);
  EXPECT_TRUE(provider->Items().empty());
  inbox().ofCrew = std::make_shared<Conversation>("of the crew");
  provider->Refresh();
  frames.Run(30);
  EXPECT_EQ(provider->IndexOf("of the crew"), 0);

  const auto pinned = std::make_shared<Conversation>("pinned"), invite = std::make_shared<Conversation>("invite");
  invite->Type = ConversationType::CrewInvite;
  invite->Crew = std::make_shared<Crew>(Crew{.Id = "another crew"});
  // Both are marked as joined because the provider lists AllJoined. The invite is added last and
  // still has to stand behind what is pinned.
  pinned->IsPinned = pinned->IsJoined = invite->IsJoined = true;
  provider->Update(pinned);
  provider->Update(invite);
  frames.Run(30);
  EXPECT_LT(provider->IndexOf("pinned"), provider->IndexOf("invite"));
  me->UpdateCrew(nullptr);
}

TEST(MediaGrid, FitsAnyNumberOfPictures) {
  auto layOut = [](int count, Vector2Int size) {
    std::vector<MessageMedia> media(size_t(count), MessageMedia(MessageMediaType::Image, ""));
    for (auto& each : media) each.Size = size;
    return UIMediaCellContent::LayOut(media, 300, 500);
  };
  EXPECT_EQ(layOut(0, {1, 1}).Columns, 0);
  // At a width of 300, a picture of 200 by 100 grows by 1.5 and gets 150 high. One of 10 by 10'000
  // would become 300'000 high that way and is held to 500; one without a size becomes a square.
  EXPECT_EQ(layOut(1, {200, 100}).Tile, Vector2(300, 150));
  EXPECT_LE(layOut(1, {10, 10'000}).Tile.y, 500);  // very tall
  EXPECT_EQ(layOut(1, {0, 0}).Tile, Vector2(300, 300));
  EXPECT_EQ(layOut(4, {1, 1}).Columns, 2);
  EXPECT_EQ(layOut(9, {1, 1}).Columns, 3);
}

}  // namespace Vaziza::UI
