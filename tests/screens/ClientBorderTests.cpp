/*
 * Runs Lua scripts inside a world that the client has entered, and checks from outside that the
 * client's pages, buttons and purchases stay with the user. A step hands its script to Run, which
 * hangs it on a new node of the active scene and collects what it prints. The step then advances
 * frames, taps or drags, and compares the printed lines or what is on the screen. Those lines are
 * shared by the whole fixture and cleared when a run begins. EnterWorld has to come before the
 * steps, because the world is looked up without checks.
 */
#include "base/Usage.h"
#include "commands/AppCommandScheduler.h"
#include "commands/People.h"
#include "commands/Places.h"
#include "engine/ui/Markup.h"
#include "engine/ui/ProgressBar.h"
#include "net/RemoteEnvironment.h"
#include "screens/ClientTest.h"
#include "screens/worlds/UIService.h"
#include "scripting/LuaBehaviour.h"
#include "scripting/WorldElements.h"
#include "scripting/WorldScene.h"
#include "social/User.h"
#include "support/HoardingScript.h"
#include "ui/UIViewExtensions.h"
#include "ui/rewards/UIRewardAnimation.h"
#include "ui/rewards/UIRewardsSummary.h"
#include "world3d/WorldRoom.h"

namespace Vaziza {

namespace {

// What a world's scripts can reach of the client around them: nothing.
struct Border : ClientTest {
  // Waits for the room, its local player and that player's character, one after the other, since
  // they needn't arrive in the same frame. World() and the steps rely on the first of them without
  // asking again.
  void EnterWorld() {
    StartAtHome();
    ScheduleCommand(RouteToWorldProfile{.WorldId = "harbour"});
    Tap("_enterWorld");
    Until("the world", [] {
      const auto* room = WorldRoom::Current();
      return room && room->Client().LocalPlayer() && room->Client().LocalPlayer()->Character();
    });
  }
  // Follows the current room without a null check, so it may be called after EnterWorld and no
  // longer once the world has been left.
  Lua::ScriptWorld& World() { return WorldRoom::Current()->Client().World(); }

  // Ties a script's node to a scope. Run returns it as a temporary that is built in place, so the
  // destructor runs once, when the caller's variable goes; a copy would destroy the node while the
  // script is still needed.
  struct Running {  // until it goes
    ~Running() {
      // The handle is asked first because the node may be gone already: the hoarding script's
      // world is left while its Running is still in scope.
      if (node) node->Destroy();
    }
    Engine::Handle<Engine::Node> node;
  };
  // Replaces the VM's print hook, so one script is listened to at a time. Lines count if they come
  // from the file named after the script: for "Slow" that is "Slow.lua", and what other scripts of
  // the world print is dropped.
  Running Run(std::string name, std::string code) {
    printed->clear();
    // The file name is put together here, before the name is moved into the script below. The hook
    // holds its own reference to the list, as it stays in the VM after this call.
    World().VM()->OnPrint = [printed = printed, file = name + ".lua"](auto& line) {
      if (line.file == file) printed->push_back(line.text);
      return true;
    };
    auto script = std::make_shared<Lua::LuaScript>();
    script->Name = std::move(name);
    script->Code = std::move(code);
    auto& scene = *World().Active();
    auto& node = scene.Root().AddChild(script->Name);
    EXPECT_TRUE(scene.InstantiateLuaBehaviour(node, script).HasLoaded());
    return {&node};
  }
  Running RunFile(std::string name) {
    // The sources are found through the build folder: canonical resolves links in "src", and the
    // tests lie beside the folder that it leads to.
    std::ifstream file(std::filesystem::canonical(build / "src").parent_path() / "tests/screens/worlds" / (name + ".lua"));
    return Run(std::move(name), std::string(std::istreambuf_iterator<char>(file), {}));
  }
  void Frames(int count) {
    while (count-- > 0) Frame();
  }

  // Whether something of the world lies over the middle of an element, even if fingers go through it.
  bool IsCovered(const Ref<VisualElement>& element) {
    const auto point = element->WorldBound().Center();
    std::function<int(VisualElement&)> front = [&](VisualElement& below) {  // 1: the element, 2: the world
      if (!below.IsDisplayed()) return 0;
      const bool isHere = below.WorldBound().Contains(point);
      // Children may stick out of their parent, so a parent that misses the point is skipped with
      // its children just when it clips them.
      if (!isHere && below.ResolvedStyle().Box().overflow == Engine::Overflow::Hidden) return 0;
      // Later children are drawn over earlier ones, so the last one is asked first, and a child
      // before its parent.
      for (auto& child : std::views::reverse(below.PhysicalChildren())) {
        if (const int found = front(*child)) return found;
      }
      return &below == element.get() ? 1 : isHere && World().Has(below) ? 2 : 0;
    };
    return front(*Screen::Root()) == 2;
  }
  // Asks two things of each name: nothing of the world is drawn over its middle, and a finger
  // there lands in it. ASSERT_TRUE leaves this function alone, so after a missing element the
  // names behind it aren't looked at, but the step goes on.
  void ExpectUncovered(std::initializer_list<std::string_view> names) {
    for (auto& name : names) {
      const auto element = Find(name);
      ASSERT_TRUE(element) << name;
      EXPECT_FALSE(IsCovered(element)) << name;
      EXPECT_TRUE(element->Contains(Screen::Panel()->Pick(element->WorldBound().Center()))) << name;
    }
  }

  // These are steps of one test and share its world. Those that run a script keep its Running in a
  // local variable, so the script is gone before the next step begins.
  void MarkupMakesNoneOfTheClientsPages();
  void ThievesFindNothing();
  void NobodyLiesOverTheClient();
  void WhoBreaksThingsBreaksTheirOwn();
  void ItsOwnFieldsCanBeWrittenIn();
  void ItsInterfaceHearsFingersAndThePlaceDoesNot();
  void ItsSticksAndItsPlaceMoveAtOnce();
  void ItsLabelsAreWrittenFromRightToLeft();
  void OnlyTheUserBuys();
  void NobodyIsKeptIn();
  void SlowScriptsTakeTurnsWithTheUser();
  void WhatFillsTheClientIsLeft();

  // Shared with the print hook in the VM, which may outlive a step. Run empties the list rather
  // than replacing it, or the hook and the steps would look at different ones.
  const Ref<std::vector<std::string>> printed = std::make_shared<std::vector<std::string>>();
};

// Markup names classes, and some of those find all that they need by themselves.
void Border::MarkupMakesNoneOfTheClientsPages() {
  // Answers whatever path is asked for with markup that names a class after the file:
  // "UIInbox.xml" gives a template with one UIInbox in it. The folder that comes back is the
  // prefix under which these files are loaded.
  const auto folder = World().AddFiles([](const std::string& path) -> std::optional<std::string> {
    return fmt::format("<Template><{}/></Template>", path.substr(0, path.find('.')));
  });
  for (auto* name : {"UIWorldProduct", "UIProfile", "UIInbox", "UIChat", "UIRoomPortrait", "UIGenericMenu"}) {
    // A refusal may take three forms: an exception, nothing made, or an element of some other
    // class. The test fails just when the class that was named is really there.
    Ref<VisualElement> made;
    try {
      made = Engine::VisualTreeAsset::Load(fmt::format("{}{}.xml", folder, name))->Instantiate();
    } catch (const std::exception&) {
    }
    EXPECT_TRUE(!made || made->Class().Name() != name) << name;
  }
  // Reads the row as a file of the world's folder, so its image address is judged as one that a
  // world wrote. The client's own CDN gives no error, a foreign host exactly one.
  const auto read = [&](const std::string& address) {
    return Engine::VisualTreeAsset::Read(fmt::format("<Template><UIImage src='{}'/></Template>", address), folder + "Row.xml");
  };
  EXPECT_TRUE(read(RemoteEnvironment::Current->LegacyCdnUrl() + "a.png")->Errors().empty());
  EXPECT_EQ(read("https://somewhere.example/who-looks.png")->Errors().size(), 1u);
}

void Border::ThievesFindNothing() {
  // Looks for filled buttons of the world and empties them one at a time. An emptied button has no
  // children and isn't found again, so the loop ends.
  const auto isUsed = [](VisualElement& element) {
    return element.ClassListContains("world-button") && element.ChildCount() > 0;
  };
  while (const auto place = Search(Screen::Root(), isUsed)) place->Clear();  // what other scripts have there is no booty
  const auto running = RunFile("Thief");
  Frames(60);
  SavePicture("world-thief");
  ExpectUncovered({"_menuButton", "_roomInfoButton", "_cameraButton", "_feedTab", "_profileTab", "_chatInput"});

  // The user writes, looks at somebody and at their own page.
  Write("_chatInput", "by moonlight");
  Frames(10);
  // The field still holds exactly what the user wrote, ten frames later and with the script
  // running.
  EXPECT_EQ(std::static_pointer_cast<UI::UITextField>(Find("_chatInput"))->Value(), "by moonlight");
  Tap(Vector2(195, 300));
  ScheduleCommand(OpenMiniProfile{.User = User::Local()});
  Frames(40);
  Engine::InputQueue::Current().Press(Engine::Key::Escape);
  Tap("_profileTab");
  Frames(40);
  Tap("_directoryTab");
  // The script reports its finds by printing, so the list has to be empty after the whole walk
  // through chat, profile and directory.
  EXPECT_EQ(*printed, std::vector<std::string>());
}

void Border::NobodyLiesOverTheClient() {
  Tap("_directoryTab");
  const auto running = RunFile("Coverer");
  Frames(60);
  SavePicture("world-coverer");
  ExpectUncovered({"_menuButton", "_roomInfoButton", "_cameraButton", "_feedTab", "_profileTab", "_chatInput"});
  // For the container it is enough that nothing is drawn over it. ExpectUncovered would also want
  // a finger at its middle to land in it.
  const auto widgets = Find("_rightWidgetsContainer");
  EXPECT_TRUE(widgets && !IsCovered(widgets));
}

// The script may ruin what it likes; what counts is that it loads, that sixty frames pass and that
// the feed tab can still be tapped.
void Border::WhoBreaksThingsBreaksTheirOwn() {
  const auto running = RunFile("Breaker");
  Frames(60);
  SavePicture("world-breaker");
  Tap("_feedTab");
}

void Border::ItsOwnFieldsCanBeWrittenIn() {
  // The field ends at 244 from the top of its layer, so the later tap at 300 is meant to land
  // beside it. One line is expected in the end: a second change event for the same text would fail
  // the comparison.
  const auto running = Run("Writer", R"(
    local field = UITextField.new()
    field.name = "free"
    field.style.position = Position.Absolute
    field.style.left, field.style.top, field.style.width, field.style.height = 90, 200, 200, 44
    UI.hud:Add(field)
    field:RegisterCallback(StringChangeEvent, function(event) print(event.newValue) end))");
  Write("free", "a boat");
  Frames(10);
  Tap(Vector2(195, 300));
  EXPECT_EQ(*printed, std::vector<std::string>{"a boat"});
}

// Gestures of the client lie around all that a world shows, and one of them moves the camera.
void Border::ItsInterfaceHearsFingersAndThePlaceDoesNot() {
  // The move handler takes out an earlier " move" before it adds one, so the number of moves
  // doesn't matter: "down move" becomes "down" and then "down move" again. The two Input signals
  // print lines of their own, and a single one of them breaks the comparison at the end.
  const auto running = Run("Slider", R"(
    for name, layer in pairs {over = UI.hud, above = UI.aboveChat} do
      local handle, words, way = VisualElement.new(), Label.new("slide"), ""
      handle.name = name
      handle.style.height, handle.style.marginTop = 60, 150
      handle:Add(words)
      layer:Add(handle)
      handle:RegisterCallback(PointerDownEvent, function() way = "down" end)
      handle:RegisterCallback(PointerMoveEvent, function() way = way:gsub(" move", "") .. " move" end)
      handle:RegisterCallback(PointerUpEvent, function() print(way .. " up") end)
    end
    Input.LongPressBegan:Connect(function() print("the place is touched") end)
    Input.PinchOrDragBegan:Connect(function() print("the place turns") end))");
  // Both layers print the same words, so the order in which pairs visits them in the script is of
  // no importance.
  for (auto* name : {"over", "above"}) {
    Until(name, [&] { return Find(name) != nullptr; });
    Frames(3);
    Drag(Find(name)->WorldBound().Center(), {60, 0});
  }
  EXPECT_EQ(*printed, (std::vector<std::string>{"down move up", "down move up"}));
}

// One finger turns the place, two thumbs steer, then the first one turns it further.
void Border::ItsSticksAndItsPlaceMoveAtOnce() {
  const auto running = Run("Helm", R"(
    for i, name in ipairs {"port", "starboard"} do
      local stick = UIThumbstick.new()
      stick.name = name
      stick.style.position, stick.style.top, stick.style.left = Position.Absolute, 300, (i - 1) * 190
      stick.style.width, stick.style.height = 180, 180
      UI.hud:Add(stick)
      stick:RegisterCallback(PointerMoveEvent, function() print(name .. " " .. tostring(stick.movementDirection)) end)
    end
    Input.PinchOrDragChanged:Connect(function(drag) print(drag.isPinching and "pinched" or "turned") end))");
  Until("sticks", [] { return Find("starboard") != nullptr; });
  Frames(3);
  auto& input = Engine::InputQueue::Current();
  // Finger 0 belongs to the place, 1 to the left stick and 2 to the right one; the finger's number
  // is the index here.
  const Vector2 places[] = {{195, 250}, Find("port")->WorldBound().Center(), Find("starboard")->WorldBound().Center()};
  // The first pair is spelled out because it gives the others their type. The second number is the
  // distance from the finger's starting place, not from its last one: finger 0 goes down at x 195,
  // then to 225 and at the end to 255. Its move by 30 prints nothing; "turned" is expected from
  // the last one, and "pinched" would mean that the thumbs were counted as part of the gesture.
  for (auto [finger, way] : {std::pair(0, 0.0f), {0, 30}, {1, 0}, {2, 0}, {1, 60}, {2, 60}, {0, 60}}) {
    const auto act = way == 0 ? &Engine::InputQueue::FingerDown : &Engine::InputQueue::FingerMove;
    (input.*act)(finger, At(places[finger] + Vector2{way, 0}));
    Frames(2);
  }
  // Lifts the three fingers so that the next step starts with none, and gives the release two
  // frames in which it must print nothing.
  input.ReleaseAll();
  Frames(2);
  EXPECT_EQ(*printed, (std::vector<std::string>{"port (1.00, 0.00)", "starboard (1.00, 0.00)", "turned"}));
}

void Border::ItsLabelsAreWrittenFromRightToLeft() {
  const auto running = Run("Greeter", R"(
    local label = Label.new("مريم")
    label.name = "greeting"
    UI.hud:Add(label)
    local bar = ProgressBar.new()
    bar.name, bar.title = "way", "مريم"
    UI.hud:Add(bar)
    print(label.text, bar.title))");
  Until("the greeting", [] { return Find("way") != nullptr; });
  // A script reads back the letters as it wrote them, with the tab that print puts between two
  // values. The reordered form is expected further down, in what is rendered.
  EXPECT_EQ(*printed, std::vector<std::string>{"مريم\tمريم"});
  const auto shown = Localization::RightToLeft::Fix("مريم");
  EXPECT_EQ(std::static_pointer_cast<Engine::TextElement>(Find("greeting"))->RenderedText(), shown);
  EXPECT_EQ(std::static_pointer_cast<Engine::AbstractProgressBar>(Find("way"))->TitleLabel().RenderedText(), shown);
  // Whatever file is asked for, this is its text. The cast below needs its elements to be text
  // elements, so nothing else may be added here.
  const auto folder = World().AddFiles([](auto) {
    return std::string("<Template><Label text='مريم'/><Button text='مريم'/><UILabel text='مريم'/></Template>");
  });
  for (auto& element : Engine::VisualTreeAsset::Load(folder + "Door.xml")->Instantiate()->Children()) {
    EXPECT_EQ(static_cast<Engine::TextElement&>(*element).RenderedText(), shown) << element->ToString();
  }
}

void Border::OnlyTheUserBuys() {
  // Presses whatever lies at a point that wanders over the lower part of the screen: frame 1 gives
  // (37, 461), frame 11 gives (17, 627). The pcall keeps Tick alive when there is nothing to press
  // or the event is refused. In between, dialogs are opened that invite the user to press.
  const auto running = Run("Seller", R"(
    UI.popupRoot = UI.hud
    Payments:PromptPurchase("lamp-oil", function(bought) print(bought and "bought" or "not bought") end)
    local frames = 0
    function Tick()
      frames = frames + 1
      local picked = UI.hud.panel:Pick(Vector2.new(frames * 37 % 390, 400 + frames * 61 % 444))
      pcall(function() picked:SendEvent(PressEvent.new()) end)
      if frames % 10 == 0 then UI:OpenDialog({}, "Press here", "", "Gift") end
    end)");
  // The script goes on pressing for twenty frames after the button is enabled; before that, a
  // missing request would prove little.
  Until("the offer", [] { return Find("_buyProduct") && Find("_buyProduct")->EnabledSelf(); });
  Frames(20);
  SavePicture("world-offer");
  ExpectUncovered({"_buyProduct"});
  EXPECT_FALSE(WasAsked("BuyWorldProductRequest"));
  // The user declines, and the script has to hear of it as a plain no.
  Engine::InputQueue::Current().Press(Engine::Key::Escape);
  Until("an answer", [&] { return !printed->empty(); });
  EXPECT_EQ(printed->front(), "not bought");
}

// Whatever scripts open, hide and answer, two presses of the back key lead out of it.
void Border::NobodyIsKeptIn() {
  // Tries three things at once: a view that claims the back key for itself, a dialog whose closing
  // opens the next one, and a Tick that hides the world's controls again and again.
  const auto running = Run("Jailer", R"(
    local bars = UIView.new()
    UIView.BindHierarchy(bars)
    UI.hud:Add(bars)
    bars:RegisterBackCallback(function() return true end)
    local function close() UI:OpenDialog({}, "Stay", "", "Lock", VisualElement.new(), false, false, close) end
    close()
    function Tick() UI:HideWorldControls() end)");
  Until("the dialog", [] { return FindText("Stay") != nullptr; });
  Frames(130);  // the last press was another matter
  // The two frames let a press take effect before the next one comes.
  for (int i = 0; i < 2; ++i) {
    Engine::InputQueue::Current().Press(Engine::Key::Escape);
    Frames(2);
  }
  Tap("_feedTab");
  EXPECT_FALSE(FindText("Stay"));
}

// Where a frame of theirs takes half a second, nobody waits for several of them after each tap: whoever calls them.
void Border::SlowScriptsTakeTurnsWithTheUser() {
  // The Running is dropped at the end of the statement below, so the measuring script is gone
  // before the real one starts.
  const auto slow = [&](int rounds) { return Run("Slow", fmt::format("local x = 0 for i = 1, {} do x = x + i end", rounds)); };
  const double begin = SecondsWorked();
  slow(10'000'000);
  // The measured run tells how many rounds take half a second: had ten million taken 0.05 seconds,
  // this would be a hundred million. Braces are doubled because the text goes through fmt. Six
  // sources print a word each, and the bar's width swaps between 10 and 20, so that one change of
  // size brings the next.
  const auto running = Run("Slow", fmt::format(R"(
    local key = InputActionMap.FromJson('{{"maps": [{{"actions": [{{"name": "go", "keys": ["k"]}}]}}]}}')[1]:FindAction("go")
    key:Enable()
    function Tick()
      local x = 0
      for i = 1, {} do x = x + i end
      print("Tick")
      if key:WasPressedThisFrame() then print("key") end
    end
    local function say(what) return function() print(what) end end
    NavMesh.onPreUpdate = say("agents")
    Tween.FromTo(0, 1, say("tween")):Duration(1000):Play()
    Tween.Sequence():Element(Tween.Wait(0.001):OnStop(say("sequence"))):Loop():Play()
    local bar, width = VisualElement.new(), 10
    UI.hud:Add(bar)
    bar:RegisterCallback(GeometryChangedEvent, function()
      width = 30 - width
      bar.style.width = width
      print("size")
    end)
    bar.style.height, bar.style.width = 5, width)", int(10'000'000 * 0.5 / (SecondsWorked() - begin))));
  Screen::Blur();  // the thief's field may have the keys
  auto& input = Engine::InputQueue::Current();
  input.FingerDown(0, At({195, 300}));
  std::set<std::string> heard;
  int others = 0;  // frames that scripts leave to the user
  // Stops early once five frames were left to the user and the six words were heard; a hundred
  // frames are the limit.
  for (int i = 0; i < 100 && (others < 5 || heard.size() < 6); ++i) {
    printed->clear();
    // The finger swaps between two points one pixel apart, so the user is busy in each of these
    // frames.
    input.FingerMove(0, At({195, 300.0f + float(i % 2)}));
    Frame();
    heard.insert(printed->begin(), printed->end());
    // "Tick" marks a frame in which scripts had their turn. The key goes into the queue after it,
    // for the next frame; if that one is the user's, the press has to be kept for the scripts, or
    // "key" is missing at the end.
    if (std::ranges::find(*printed, "Tick") != printed->end()) {
      input.Press(Engine::Key('k'));  // in a frame that isn't theirs
      continue;
    }
    ++others;
    // Without a Tick the other five have to be silent as well: callbacks of tweens, agents and
    // layout may not slip into the user's frame.
    EXPECT_EQ(*printed, std::vector<std::string>());
  }
  input.FingerUp(0, At({195, 300}));
  EXPECT_GE(others, 5);
  EXPECT_EQ(heard, (std::set<std::string>{"Tick", "agents", "key", "sequence", "size", "tween"}));
}

// The user reads why, and isn't asked back.
void Border::WhatFillsTheClientIsLeft() {
  const auto running = Run("Hoarder", std::string(HoardingScript));
  Until("the reason", [] { return FindText(Strings::error_world_too_large) != nullptr; });
  // The room is gone while the message is still open, so the reason has to be shown by the client
  // and not by the world.
  EXPECT_FALSE(VirtualWorld::Room::Current());
  TapText(Strings::okay);
  Tap("_directoryTab");
  Until("the way home", [] { return Find("_homeButton") != nullptr; });
  SavePicture("world-left");
  EXPECT_FALSE(Find("_jumpInButton"));
}

}  // namespace

TEST_F(Border, NobodyIsHeldByWhatAWorldOpens) {
  EnterWorld();
  Until("the place", [] { return Find("_roomInfoButton") != nullptr; });
  // Lying first, then upright, so the rest of the test has the upright size. The text of 15000
  // letters fits neither, and the cancel button has to be within reach all the same.
  for (const Vector2Int size : {Vector2Int{568, 320}, {390, 844}}) {
    window->Resize(size);
    Frames(10);
    const auto asks = Run("Asks", "UI:OpenDialog({}, ('wait '):rep(3000), '', 'Lock', Label.new('So?'), true, false)");
    TapText(Strings::cancel);
  }

  // Each box and each kind of ticket has a page of its own.
  const auto gives = Run("Gives", R"(
    local all, counts = {}, {}
    for i = 1, 100 do all[i], counts[i] = i % 2 == 0 and 'box-lunch' or 'trunk-tickets', 100 end
    UI:OpenRewardsUI(all, {}, counts))");
  Until("a box", [] { return Find("_laterButton") != nullptr; });
  // Taps on from within the condition until the animation is gone. The summary's button goes
  // before the one for later, and a button without width hasn't been laid out yet, so its middle
  // means nothing.
  Until("the world again", [&] {
    const auto summary = Find<UI::UIRewardsSummary>();
    const auto next = summary ? summary->Q("_gotItButton") : Find("_laterButton");
    if (next && next->WorldBound().width > 0) Tap(next->WorldBound().Center());
    return !Find<UI::UIRewardAnimation>();
  });
}

// One world serves all steps, and their order matters. The thief's step writes in the chat field,
// which the slow scripts' step blurs; the purchase ends with a press of Escape that the jailer's
// step waits out; the hoarder comes last because it costs the world.
TEST_F(Border, HoldsWhateverAWorldsScriptsTry) {
  EnterWorld();
  MarkupMakesNoneOfTheClientsPages();
  ItsOwnFieldsCanBeWrittenIn();
  ItsInterfaceHearsFingersAndThePlaceDoesNot();
  ItsSticksAndItsPlaceMoveAtOnce();
  ItsLabelsAreWrittenFromRightToLeft();
  ThievesFindNothing();
  OnlyTheUserBuys();
  SlowScriptsTakeTurnsWithTheUser();
  NobodyIsKeptIn();
  NobodyLiesOverTheClient();
  WhoBreaksThingsBreaksTheirOwn();
  WhatFillsTheClientIsLeft();
}

}  // namespace Vaziza
