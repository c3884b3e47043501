/*
 * Tests the room chat without a server: typing and sending, whispers, lost lines, bubbles,
 * suggestions and the history. The fixture puts a chat view on a sample room that notes what was
 * sent but never repeats it. A test that wants a line confirmed, or heard from somebody else,
 * dispatches the signal itself. Work that the view does later needs frames to run, which is why
 * many checks follow a call to do so. Reading a command and formatting a line are tested by their
 * results alone.
 */
#include "core/signals/AppSignals.h"
#include "core/signals/RoomSignals.h"
#include "core/signals/UserSignals.h"
#include "engine/scene/Scene.h"
#include "rooms/PlainRoom.h"
#include "screens/chat/ChatHistory.h"
#include "screens/chat/TextCommand.h"
#include "screens/chat/UIChatHistoryCell.h"
#include "screens/chat/UITypingIndicator.h"
#include "screens/room/UIChatBubble.h"
#include "screens/room/UIRoom.h"
#include "screens/room/UIRoomChat.h"
#include "screens/safety/Settings.h"
#include "social/User.h"
#include "ui/TouchTest.h"
#include "ui/fields/UITextField.h"
#include "ui/UIWorld.h"
#include "ui/lists/UICollection.h"
#include "world/ChatEvent.h"
#include "world/IPlayer.h"
#include "world/IRoom.h"

namespace Vaziza::UI {

using VirtualWorld::ChatEvent;
using VirtualWorld::ChatMessageType;
using VirtualWorld::IPlayer;
using VirtualWorld::IRoom;
using VirtualWorld::PlayerStatus;

TEST(TextCommand, StandsAtTheEnd) {
  auto read = [](std::string_view text) -> std::string {
    const auto input = TextCommandInput::Read(text);
    if (!input) return "none";
    // Puts the whole result in one string: where the slash stands, the name, the arguments,
    // whether the name is finished, and how many commands match.
    return fmt::format("{} '{}' '{}' {} {}", input->Position, input->Name, input->Arguments, input->IsComplete,
                       input->Matches().size());
  };
  EXPECT_EQ(read("/"), "0 '' '' false 1");
  EXPECT_EQ(read("hello /it"), "6 'it' '' false 1");
  EXPECT_EQ(read("/item "), "0 'item' '' true 1");
  // The slash is at index 5, after "look ". The space behind the name completes it, and the rest
  // is taken as arguments, spaces included.
  EXPECT_EQ(read("look /item red hat"), "5 'item' 'red hat' true 1");
  EXPECT_EQ(read("/x "), "0 'x' '' true 0");
  // No command is read from a slash inside a word, nor when another slash or a line break follows
  // in the arguments.
  for (auto* text : {"", "either/or", "/item red/blue", "/item red\nhat"}) EXPECT_EQ(read(text), "none") << text;
}

namespace {

// A player with fixed answers, apart from the status, the head node and what its user says.
// Blocking therefore has to be set on the user.
struct Guest final : IPlayer {
  explicit Guest(std::string name) : user(std::make_shared<Vaziza::User>(name, name)) {}
  std::string Name() const override { return user->Name; }
  Ref<Vaziza::User> User() const override { return user; }
  uint32_t Id() const override { return 0; }
  PlayerStatus Status() const override { return status; }
  void SetStatus(PlayerStatus now) override { status = now; }
  void SetPreviouslyPlayingEmote(Ref<EmoteItem>) override {}
  bool IsLocal() const override { return user->IsLocal(); }
  bool IsHumanPlayer() const override { return true; }
  bool IsSpectator() const override { return false; }
  bool IsSilenced() const override { return false; }
  bool IsBlocked() const override { return user->IsBlocked; }
  bool HasPermission(fbs::game::WorldPermission) const override { return false; }
  bool CanManageVoiceSpeaker(const IPlayer&, const IRoom&) const override { return false; }
  bool IsInSameScene(const IPlayer&) const override { return true; }
  Vector3 VoicePosition() const override { return {}; }
  Engine::Node* ChatBubbleTransform() override { return head; }

  Ref<Vaziza::User> user;
  PlayerStatus status{};
  // Stays null unless a test gives the player a node, which must then outlive its use.
  Engine::Node* head = nullptr;
};

// A room that keeps the last message in a string instead of passing it on. Nothing comes back from
// it, so to the chat a sent line remains unconfirmed until a test dispatches the echo.
struct SampleRoom final : IRoom {
  Engine::SceneCamera* Camera() const override { return nullptr; }
  IPlayer* LocalPlayer() const override { return &self; }
  Ref<RoomInfo> Info() const override { return nullptr; }
  Ref<EmoteItem> LoopingEmote() const override { return nullptr; }
  std::vector<Ref<const RoomBoost>> Boosts() const override { return {}; }
  std::vector<IPlayer*> Players() const override { return {&self, &bob, &alice, &lee}; }
  const std::string& OwnedRoomId() const override { return id; }
  float IndicatorOpacity() const override { return 1; }
  // Reports success whatever happens, so a lost line shows itself by the missing echo and not by
  // the result. A whisper is noted as "hi to Bob", a line for the whole room as the bare message.
  bool SendChat(const Ref<User>&, const Ref<User>& to, std::string message) override {
    said = to ? fmt::format("{} to {}", message, to->Name) : message;
    return true;
  }
  void PlayEmote(const Ref<EmoteItem>&, bool, bool) override {}
  void StopEmote(bool) override {}
  void SidebarPlayerTapped(IPlayer&) override {}

  // Mutable because the const getters hand out pointers through which the players can be changed.
  mutable Guest self{"Mika"}, bob{"Bob"}, alice{"Alice"}, lee{"Bobby Lee"};
  std::string id, said;
};

class ChatTest : public TouchTest {
 protected:
  ChatTest() {
    Settings::ShownSafetyPopupInVw.Set(true);
    // Comes before the chat is built, so that the view finds the room's own player as the local
    // user from the start.
    User::SetLocal(room.self.user);
    chat = UIRoomChat::Instantiate(room);
    root.Add(chat);
    frames.Run(3);
    input = chat->Q<UITextField>("_chatInput").get();
  }
  // The body runs before the members are destroyed, so the chat is disposed while its room still
  // exists.
  ~ChatTest() override {
    chat->Dispose();
    User::SetLocal(nullptr);
  }
  // Sends the text as the return key would and gives back what reached the room. The note is
  // cleared first, so an empty result means that nothing was sent.
  std::string Say(std::string text) {
    room.said.clear();
    input->SetValue(std::move(text));
    // Passes the field's value and not the text, since the field may have refused or changed it.
    input->SendReturnEvent(input->Value());
    frames.Run();
    return room.said;
  }
  bool IsShown(std::string_view name) const { return chat->Q(name)->IsDisplayed(); }

  SampleRoom room;
  Ref<UIRoomChat> chat;
  UITextField* input = nullptr;
};

}  // namespace

TEST_F(ChatTest, BuildsOnlyTheLastOfLinesThatComeAtOnce) {
  Engine::Scene scene{"room"};
  const auto world = UIWorld::Instantiate(false, false, false);
  root.Add(world);
  auto& bubbles = UIChatBubble::Get(*world, scene.AddNode("head"));
  // All thousand arrive before a frame runs, with times one second apart, so their order is beyond
  // doubt.
  for (int i = 0; i < 1000; ++i) {
    bubbles.AddEvent(VirtualWorld::ChatBubbleEvent{.Message = fmt::format("line {}", i),
                                                   .ReceivedAt = Clock::Utc(std::chrono::seconds(i + 1))});
  }
  auto texts = [&] {
    std::vector<std::string> texts;
    // The visitor collects the labels and returns false each time, so the walk never stops at a
    // match.
    GetFirstInHierarchy(*world, [&](auto& element) {
      if (auto* label = dynamic_cast<UILabel*>(&element)) texts.push_back(label->Text());
      return false;
    });
    return texts;
  };
  // The first line is built at once; the rest wait for a frame, by which time most of them are
  // outdated and get no label.
  EXPECT_EQ(texts(), std::vector<std::string>{"line 0"});
  frames.Run(2);
  const auto shown = texts();
  ASSERT_FALSE(shown.empty());
  EXPECT_LE(shown.size(), 4u);
  EXPECT_NE(std::ranges::find(shown, "line 999"), shown.end());
  world->Dispose();
}

TEST_F(ChatTest, KeepsWhatCannotBeSentWithoutTheLineBreakThatAskedForIt) {
  chat->SetSendButtonEnabled(false);
  // The line break asks for sending. With the button disabled the text has to stay, but without
  // the break.
  input->SetValue("Hello\n");
  EXPECT_EQ(input->Value(), "Hello");
}

TEST_F(ChatTest, WhoTypesBeforeOneSeesThemHasTheSign) {
  Engine::Scene scene{"room"};
  auto& here = scene.AddNode("room").Add<PlainRoom>();
  auto &ann = room.alice, &bob = room.bob;
  // Both are typing before the view exists, and no typing signal is sent, so the signs can come
  // from the status alone.
  for (auto* player : {&ann, &bob}) player->head = &scene.AddNode("head"), player->status = PlayerStatus::Typing;
  // Bob is left out here and joins later, which tests both ways into the room: one sign after
  // loading, two after joining.
  here.guests = {&room.self, &ann};
  const auto view = UIView::Instantiate<UIRoom>();
  root.Add(view);
  const auto signs = [&] {
    int count = 0;
    GetFirstInHierarchy(*view, [&](auto& element) {
      count += dynamic_cast<UITypingIndicator*>(&element) != nullptr;
      return false;
    });
    return count;
  };
  Signal::Dispatch(Signals::RoomLoaded{&here});
  EXPECT_EQ(signs(), 1);
  Signal::Dispatch(Signals::PlayerJoinedRoom{&bob, &here});
  EXPECT_EQ(signs(), 2);
  // Done while the scene that owns the head nodes is still alive.
  view->Dispose();
}

TEST_F(ChatTest, TellsWhoSpeaksToWhom) {
  const auto me = room.self.user, ann = room.alice.user, bob = room.bob.user;
  // Holds the message, the expected prefix and the expected text. A mention becomes a link even if
  // no player has that name, and "@Anna" is linked as a whole instead of as "@Ann" with a letter
  // left over. A lone "@" stays plain, and the size tag is dropped while bold is kept.
  const std::tuple<ChatHistoryMessage, std::string, std::string> lines[] = {
      {{.From = bob, .Message = "hello @Ann and @Ann"}, "<b>Bob</b>",
       "hello <color=#51FFA5FF><link=@Ann>@Ann</link></color> and <color=#51FFA5FF><link=@Ann>@Ann</link></color>"},
      {{.From = bob, .Message = "@ @Ann @Anna"}, "<b>Bob</b>",
       "@ <color=#51FFA5FF><link=@Ann>@Ann</link></color> <color=#51FFA5FF><link=@Anna>@Anna</link></color>"},
      {{.From = bob, .Message = "a <size=99>big</size> <b>word</b>"}, "<b>Bob</b>", "a big <b>word</b>"},
      {{.From = ann, .To = me, .Message = "psst", .IsWhisper = true}, "<b>Alice</b> whispered", "psst"},
      {{.From = me, .To = ann, .Message = "psst", .IsWhisper = true}, "You whispered to <b>Alice</b>", "psst"},
      {{.From = ann, .To = bob, .Type = ChatMessageType::Tip}, "", ""},
  };
  for (auto& [line, prefix, message] : lines) {
    const auto texts = Format(line);
    EXPECT_EQ(texts.Prefix, prefix);
    EXPECT_EQ(texts.Message, message);
  }
}

TEST_F(ChatTest, SendsWhatIsMeant) {
  // Holds what is typed, what reaches the room and what stays in the field. After a whisper the
  // address stays for the next one. An address without a message, or one that fits nobody else in
  // the room, is kept unsent. "@Bobby Lee hi" goes to the longer name although Bob is there too,
  // and "@home", with no space after it, is an ordinary line. A link is replaced by its target.
  const std::array<std::string, 3> lines[] = {
      {"  hello  ", "hello", ""},           {"   ", "", ""},
      {"@Bob hi", "hi to Bob", "@Bob "},    {"@bob hi", "", "@bob hi"},  // names are exact
      {"@Mika hi", "", "@Mika hi"},         {"@Bob", "", "@Bob "},
      {"@Bob ", "", "@Bob "},               {"@Bob\nhi", "hi to Bob", "@Bob "},
      {"@Bobby Lee hi", "hi to Bobby Lee", "@Bobby Lee "}, {"@Bobby Lee", "", "@Bobby Lee "},
      {"@Bobby hi", "", "@Bobby hi"},       {"@Gone ", "", "@Gone "},
      {"@home", "@home", ""},
      {"see <link=a://b><b>it</b></link>", "see a://b ", ""},
  };
  for (auto& [text, said, left] : lines) {
    EXPECT_EQ(Say(text), said) << text;
    EXPECT_EQ(input->Value(), left) << text;
  }
  input->SetValue(std::string(256, 'a'));
  // A text over 256 characters is refused as a whole, not cut: the earlier letters remain.
  input->SetValue(std::string(257, 'b'));
  EXPECT_EQ(input->Value(), std::string(256, 'a'));
}

TEST_F(ChatTest, NobodyElseGetsWhatWasWhisperedInALostRoom) {
  // Neither line is echoed, so both count as lost when the room goes.
  Say("hello");
  Say("@Bob psst");
  frames.Run(130);
  chat->SetRoom(nullptr);
  // Removes the "@Bob " left from the whisper, so the field has room for what comes back.
  input->SetValue("");
  chat->SetRoom(&room);
  EXPECT_EQ(Say(input->Value()), "hello");
  // The whisper returns with its address. Without it, sending again would tell the whole room.
  EXPECT_EQ(input->Value(), "@Bob psst");
}

// The connection was changed while the first words were under way.
TEST_F(ChatTest, WhatGotLostIsGivenBackAsSoonAsThatIsKnown) {
  // Plays the room's echo of one's own line, which confirms it.
  const auto repeat = [&](std::string message) {
    Signal::Dispatch(ChatEvent{.From = &room.self, .Type = ChatMessageType::Self, .Message = std::move(message)});
  };
  Say("first words");
  Say("anybody?");
  repeat("anybody?");
  // The echo of the second line arrived without one for the first, so the first is known to be
  // lost and returns to the field.
  EXPECT_EQ(input->Value(), "first words");
  Say("first words");
  // The altered echo still confirms the line, so nothing may come back however long one waits.
  repeat("f**** words");  // as some rooms do
  frames.Run(1000);
  EXPECT_EQ(input->Value(), "");

  Say("hello");
  Signal::Dispatch(Signals::SessionConnectionLost());
  Signal::Dispatch(Signals::SessionConnectionRestored());
  Say("again");
  repeat("again");
  // Losing the connection doesn't make the chat forget: the echo of "again" shows that "hello",
  // sent before, never arrived.
  EXPECT_EQ(input->Value(), "hello");
}

// They come in the order in which they were said, as far as there is room for them.
TEST_F(ChatTest, ManyLostLinesComeBackOneAfterTheOther) {
  // Two lines of 200 letters exceed the limit of 256, so they can't be returned together.
  for (char letter : {'a', 'b', 'c'}) Say(std::string(200, letter));
  frames.Run(130);
  input->SetValue("");
  chat->SetRoom(nullptr);
  chat->SetRoom(&room);
  for (char letter : {'a', 'b', 'c'}) {
    EXPECT_EQ(input->Value(), std::string(200, letter));
    // Sending empties the field, and the frame run by Say lets the next lost line move in.
    Say(input->Value());
  }
  EXPECT_EQ(input->Value(), "");
}

TEST_F(ChatTest, TellsThatOneIsTyping) {
  input->SetValue("hi");
  EXPECT_EQ(room.self.status, PlayerStatus::Typing);
  Signal::Dispatch(Signals::PlayerBeginTyping{&room.self});
  // The signal about oneself changes nothing on one's own screen.
  EXPECT_FALSE(IsShown("_typingIndicator")) << "they know";
  Signal::Dispatch(Signals::PlayerBeginTyping{&room.bob});
  EXPECT_TRUE(IsShown("_typingIndicator"));
  // Enough frames without a new letter for the typing status to lapse.
  frames.Run(130);
  EXPECT_EQ(room.self.status, PlayerStatus::None);
  input->SetValue("@al");
  // Looking for somebody to whisper to isn't announced as typing.
  EXPECT_EQ(room.self.status, PlayerStatus::None);
  // Typing must not replace a voice status, nor may emptying the field reset it.
  room.self.status = PlayerStatus::Voice;
  input->SetValue("hi");
  input->SetValue("");
  EXPECT_EQ(room.self.status, PlayerStatus::Voice);
}

TEST_F(ChatTest, OffersWhomToWhisperTo) {
  // The search ignores case, unlike sending, where "@bob" reaches nobody.
  input->SetValue("hey @al");
  frames.Run(2);
  ASSERT_TRUE(IsShown("_userSuggestions"));
  ASSERT_EQ(chat->Q<UIScrollView>("_userSuggestions")->ChildCount(), 1);
  Tap(*chat->Q<UIScrollView>("_userSuggestions")->ElementAt(0));
  EXPECT_EQ(input->Value(), "hey @Alice ");
  EXPECT_FALSE(IsShown("_userSuggestions"));
  // Fits Bob and Bobby Lee. Tab takes Bob, who comes first in the room's list, and leaves the
  // words before the mention alone.
  input->SetValue("and @bo");
  const auto tab = Engine::KeyDownEvent::GetPooled();
  tab->key = Engine::Key::Tab;
  input->SendEvent(*tab);
  EXPECT_EQ(input->Value(), "and @Bob ");
  input->SetValue("");
  // In the second round the field still holds "@Alice ", so this also checks that a new address
  // replaces the old one.
  for (auto [user, text] : {std::pair(&room.alice, "@Alice "), {&room.bob, "@Bob "}}) {
    chat->BeginWhisper(*user->user);
    EXPECT_EQ(input->Value(), text);
  }
  input->SetValue("only for you");
  chat->BeginWhisper(*room.alice.user);
  // Text without an address is kept and gets the address in front.
  EXPECT_EQ(input->Value(), "@Alice only for you");
}

TEST_F(ChatTest, OffersNoAnswerToWhomeverOneBlocks) {
  Signal::Dispatch(ChatEvent{.From = &room.bob, .To = &room.self, .Message = "psst", .IsWhisper = true});
  frames.Run();
  EXPECT_TRUE(IsShown("_whisperBubble"));
  // Blocking somebody other than the whisperer leaves the bubble alone. The user's own flag isn't
  // set here, so the view has to go by the signal.
  Signal::Dispatch(Signals::UserBlocked{room.self.user, room.alice.user, true});
  EXPECT_TRUE(IsShown("_whisperBubble"));
  Signal::Dispatch(Signals::UserBlocked{room.self.user, room.bob.user, true});
  EXPECT_FALSE(IsShown("_whisperBubble"));
}

TEST_F(ChatTest, MarksWhatWasNotSeen) {
  auto hear = [&](Guest& from, ChatMessageType type = {}, IPlayer* to = nullptr) {
    Signal::Dispatch(ChatEvent{.From = &from, .To = to, .Type = type, .Message = "hello"});
    frames.Run(3);
  };
  auto count = [&] { return chat->Q<UICollectionCells>("_historyCells")->CellCount(); };
  EXPECT_FALSE(IsShown("_historyUnreadIndicator"));
  hear(room.bob, ChatMessageType::System);
  EXPECT_FALSE(IsShown("_historyUnreadIndicator"));
  hear(room.bob);
  EXPECT_TRUE(IsShown("_historyUnreadIndicator"));
  // A system line neither raises the unread mark nor takes it away, yet it gets a cell: two of
  // them and one from Bob make three.
  hear(room.bob, ChatMessageType::System);
  EXPECT_TRUE(IsShown("_historyUnreadIndicator"));
  EXPECT_EQ(count(), 3);
  // A tip between two others and a line from a blocked player get no cell, so the count stays at
  // three.
  hear(room.bob, ChatMessageType::Tip, &room.alice);
  room.alice.user->IsBlocked = true;
  hear(room.alice);
  EXPECT_EQ(count(), 3);

  chat->ShowHistory();
  EXPECT_FALSE(IsShown("_historyUnreadIndicator"));
  for (int i = 0; i < 30; ++i) hear(room.bob);
  auto& list = *chat->Q<UICollectionCells>("_historyCells")->Collection()->ScrollView();
  EXPECT_TRUE(list.IsAtEnd());
  // Makes sure that there is something to scroll; otherwise the start would also be the end and
  // the next checks would prove nothing.
  EXPECT_GT(list.ScrollableSize(), 100);
  // Whoever reads older lines isn't moved by a new one from somebody else, but is told of it.
  list.SetValue(0);
  hear(room.bob);
  EXPECT_TRUE(IsShown("_newMessagesIndicator"));
  EXPECT_EQ(list.Value(), 0);
  hear(room.self);  // who speaks sees it
  EXPECT_TRUE(list.IsAtEnd());
  EXPECT_FALSE(IsShown("_newMessagesIndicator"));

  chat->SetDisplay(false);
  // Arrives while the chat is hidden. The visible cells must be fully opaque once it is back, and
  // not be left faded.
  hear(room.bob);
  chat->SetDisplay(true);
  frames.Run(5);
  const auto lines = chat->Q<UICollectionCells>("_historyCells")->VisibleCells();
  const auto isSeen = [](auto& line) {
    return static_cast<UIChatHistoryCell&>(*line.Cell).Content().ResolvedStyle().Transform().opacity == 1;
  };
  EXPECT_GT(std::ranges::count_if(lines, isSeen), 3);
}

TEST_F(ChatTest, ShowsNewLinesInAnotherWidth) {
  chat->ShowHistory();
  auto hear = [&](int words) {
    std::string text;
    for (int i = 0; i < words; ++i) text += "hello ";
    Signal::Dispatch(ChatEvent{.From = &room.bob, .Message = text});
    frames.Run(3);
  };
  // Goes through 1, 5, 9 up to 25 words and starts over, so the lines differ in height once they
  // wrap.
  for (int i = 0; i < 30; ++i) hear(1 + i % 7 * 4);
  auto& list = *chat->Q<UICollectionCells>("_historyCells")->Collection()->ScrollView();
  // Narrower, wider and narrower again: heights change both ways, and the list must still follow
  // new lines to its end.
  for (float width : {240.f, 390.f, 300.f}) {
    chat->Style().SetWidth(width);
    frames.Run(3);
    for (int i = 0; i < 3; ++i) hear(20);
    EXPECT_TRUE(list.IsAtEnd()) << width;
    EXPECT_FALSE(IsShown("_newMessagesIndicator")) << width;
  }
}

}  // namespace Vaziza::UI
