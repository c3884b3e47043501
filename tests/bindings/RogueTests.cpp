/*
 * Runs scripts that misbehave or ask for much, and checks what the rest of the program notices of
 * them. Most tests write a script into a temporary folder, add it, run some frames and look at
 * counters that are filled from printed lines, signals or plugins. The top level of a script
 * already runs within Add, so whatever is to hear of it must be listening before that call.
 */
#include <cstring>
#include <fstream>

#include "core/signals/RoomSignals.h"
#include "engine/device/Plugins.h"
#include "engine/ui/Event.h"
#include "engine/ui/VisualElement.h"
#include "native/codecs/Picture.h"
#include "support/HoardingScript.h"
#include "support/TemporaryFolder.h"
#include "tools/ScriptRunner.h"
#include "world3d/ChatService.h"
#include "world3d/WorldLinks.h"

namespace Vaziza {

// What a stranger's script may try. It is stopped, somebody is told, and the scripts beside it go on.
class Rogues : public testing::TestWithParam<std::pair<const char*, const char*>> {};

// The first text of a pair becomes part of the test's name, so it must be unique and made of
// letters and digits. Those that catch their end run on after the error that should stop them.
// "Sorts" puts the second largest number in the middle at each step, as in 1, 2, 4, 3, 5, so that
// a quicksort choosing the median of three splits off hardly anything. "Searches" has six `.-`
// share 80 letters in every possible way before it finds that there is no b.
INSTANTIATE_TEST_SUITE_P(, Rogues, testing::Values(
    std::pair("Loops", "function Tick() while true do end end"),
    std::pair("CatchesItsEnd", "function Tick() while true do pcall(function() while true do end end) end end"),
    std::pair("CatchesInACoroutine", "function Tick() while true do coroutine.resume(coroutine.create(function() "
                                     "while true do end end)) end end"),
    std::pair("HandlesItsEnd", "local function go() xpcall(go, go) end function Tick() while true do go() end end"),
    std::pair("Recurses", "function Tick() local function go() return ('a'):gsub('a', go) end go() end"),
    std::pair("RecursesInCoroutines", "function Tick() local function go() coroutine.wrap(go)() end go() end"),
    std::pair("Allocates", "function Tick() local s = 'x' while true do s = s .. s end end"),
    std::pair("Keeps", "function Tick() local t = {} while true do t[#t + 1] = {} end end"),
    std::pair("Sorts", "function Tick() local a = {1} for i = 3, 60001, 2 do local m = (1 + i) / 2 "
                       "a[i - 1] = a[m] a[m] = i - 1 a[i] = i end table.sort(a) end"),
    std::pair("Searches", "function Tick() local s = ('a'):rep(80) s:find('.-.-.-.-.-.-b') end")),
    [](auto& info) { return info.param.first; });

TEST_P(Rogues, AreStopped) {
  TemporaryFolder folder;
  std::ofstream(folder.path / "Rogue.lua") << GetParam().second;
  // Prints in its second Tick only. One "alive" after three frames therefore shows that it went on
  // beside the rogue and was not started anew.
  std::ofstream(folder.path / "Other.lua")
      << "local n = 0 function Tick() n = n + 1 if n == 2 then print('alive') end end";
  int stopped = 0, alive = 0;
  ScriptRunner runner([&](auto& line) { alive += line.text == "alive"; });
  auto listening = runner.World().VM()->Stopped.Add([&](auto& line) { stopped += line.file == "Rogue.lua"; });
  EXPECT_TRUE(runner.Add(folder.path / "Rogue.lua"));
  EXPECT_TRUE(runner.Add(folder.path / "Other.lua"));
  runner.RunFrames(3);
  // At least once, as it is left open whether a stopped script is tried and stopped again in a
  // later frame.
  EXPECT_GE(stopped, 1);
  EXPECT_EQ(alive, 1);
}

// Who shows the chat in their own way: once they have gone, or were stopped, it is shown as always.
TEST(ChatOfScripts, EndsWithThem) {
  TemporaryFolder folder;
  ScriptRunner runner([](auto&) {});
  const auto& heard = runner.World().Part<ChatService>().TextMessageReceivedHandler;
  // Two ways to end: the script destroys its own object, or it connects and is then stopped for a
  // Tick that never returns.
  for (auto* end : {"Object.Destroy(_gameObject)", "function Tick() while true do end end"}) {
    std::ofstream(folder.path / "Show.lua") << "Chat.TextMessageReceivedHandler:Connect(function() end) " << end;
    EXPECT_TRUE(runner.Add(folder.path / "Show.lua"));
    // True before any frame has run, as Connect stands at the top level of the script.
    EXPECT_TRUE(heard.HasConnections());
    runner.RunFrames(5);
    EXPECT_FALSE(heard.HasConnections()) << end;
  }
}

TEST(Scripts, SendTheUserOnOnceForEachTouch) {
  TemporaryFolder folder;
  std::ofstream(folder.path / "Gate.lua") << R"(
    local guide = GameObject.new("Guide"):AddComponent(ManagedRoomHandler)
    function Tick() guide:TeleportToRoom(4, "next", nil, "Next", "next", "next") end)";
  int sent = 0;
  const auto listening = Signal::AddListener<Signals::JoinRoomRequest>([&](auto&) { ++sent; });
  ScriptRunner runner([](auto&) {});
  EXPECT_TRUE(runner.Add(folder.path / "Gate.lua"));
  // Tick asks in each of the three frames, yet one request goes out. Having just arrived counts as
  // the first touch.
  runner.RunFrames(3);
  EXPECT_EQ(sent, 1) << "somebody who has just come";
  // Stands for a new touch. It allows one more request, which makes two in all after six calls.
  runner.World().Part<UserTouches>().Remember();
  runner.RunFrames(3);
  EXPECT_EQ(sent, 2);
}

TEST(Scripts, CopyOnceForEachTouch) {
  struct Clipboard final : Engine::ClipboardPlugin {
    explicit Clipboard(int& copied) : copied(copied) {}
    void SetText(const std::string&) override { ++copied; }
    int& copied;
  };
  // Declared before the plugins, so that the counter outlives the clipboard that holds a reference
  // to it.
  int copied = 0;
  Engine::Plugins plugins;
  plugins.clipboard = std::make_unique<Clipboard>(copied);
  TemporaryFolder folder;
  std::ofstream(folder.path / "Copy.lua") << "function Tick() UI:CopyToClipboard('mine') end";
  ScriptRunner runner([](auto&) {});
  EXPECT_TRUE(runner.Add(folder.path / "Copy.lua"));
  runner.RunFrames(3);
  // Unlike teleporting, copying gets nothing for having just arrived: it waits for a real touch.
  EXPECT_EQ(copied, 0);
  runner.World().Part<UserTouches>().Remember();
  runner.RunFrames(3);
  EXPECT_EQ(copied, 1);
}

TEST(Scripts, SeeNothingButTheirWorld) {
  TemporaryFolder folder;
  std::ofstream(folder.path / "Bytes.lua") << "\x1bLJ\x02";
  // Prints a line for each name it finds and "more" if one of the other ways is open, so silence
  // is the result that is wanted.
  std::ofstream(folder.path / "Names.lua")
      << "for _, name in ipairs {'load', 'loadstring', 'loadfile', 'dofile', 'newproxy', 'getfenv', 'setfenv', "
         "'collectgarbage', 'io', 'os', 'debug', 'package', 'ffi', 'jit'} do if _G[name] then print(name) end end "
         "if string.dump or getmetatable('') or getmetatable(Vector3.one) or getmetatable(self) or require('ffi') then "
         "print('more') end";
  int printed = 0;
  ScriptRunner runner([&](auto& line) { printed += line.type == Lua::LogType::Info; });
  EXPECT_FALSE(runner.Add(folder.path / "Bytes.lua"));  // only text: compiled scripts are not checked
  EXPECT_TRUE(runner.Add(folder.path / "Names.lua"));
  EXPECT_EQ(printed, 0);
}

TEST(Scripts, CannotFillTheClient) {
  TemporaryFolder folder;
  std::ofstream(folder.path / "Curves.lua") << HoardingScript;
  ScriptRunner runner([](auto&) {});
  ASSERT_TRUE(runner.Add(folder.path / "Curves.lua"));
  runner.RunFrames(100);
  // The runner names the limit that was passed, so a stop for another reason would fail here.
  EXPECT_EQ(runner.TooMuch(), "memory");
}

// Somebody's post has a picture of 64 million pixels, and the user scrolls past it.
TEST(Scripts, AreNotBlamedForPicturesThatAreRead) {
  ScriptRunner runner([](auto&) {});
  std::vector<Codecs::Picture> pictures;
  for (int i = 0; i < 3; ++i) {
    // At four bytes a pixel, 8192 x 8192 take 256 MiB, so the three pictures hold 768 MiB at once.
    auto& picture = pictures.emplace_back(8192, 8192);
    // Writes to every byte, since the system may not count memory as used before it is touched.
    std::memset(picture.rgba.get(), i, picture.SizeInBytes());
  }
  runner.RunFrames(3);
  EXPECT_EQ(runner.TooMuch(), "");
  pictures.clear();
  // What was counted for the pictures must be taken off again with them, or later readings of
  // memory would be wrong.
  EXPECT_EQ(PassingMemory::All, 0u);
}

// A list that is made anew in each frame, and never shown
TEST(Scripts, MayMakeElementsWithoutEnd) {
  TemporaryFolder folder;
  std::ofstream(folder.path / "Lists.lua") << R"(
    function Tick()
      local list = VisualElement.new()
      for i = 1, 3000 do list:Add(Label.new("one")) end
      print("whole")
    end)";
  int whole = 0;
  ScriptRunner runner([&](auto& line) { whole += line.text == "whole"; });
  ASSERT_TRUE(runner.Add(folder.path / "Lists.lua"));
  // Makes 60,000 labels in all. "whole" is the last thing Tick does, so twenty of them show that
  // no Tick was cut short.
  runner.RunFrames(20);
  EXPECT_EQ(whole, 20);
}

// The Workshop has a button for each of these. After every one the rest of the program is as it was: nothing has reached
// it, the user still writes where they did, and other scripts go on.
TEST(Scripts, LeaveAllElseAsItWas) {
  // `src` beside the test program is resolved before its parent is taken: through a link, this
  // leads to the root of the sources and not back to the program's folder.
  const auto folder = std::filesystem::canonical(std::filesystem::read_symlink("/proc/self/exe").parent_path() / "src")
                          .parent_path() / "art/worlds/workshop/scripts";
  TemporaryFolder own;
  // Works in rounds of three frames: the first presses the next button, the third prints "alive".
  // With no button left it prints "done" instead of pressing.
  std::ofstream(own.path / "Neighbour.lua") << R"(
    local buttons = require("Corners").Find("Rogue").buttons
    local frames, pressed = 0, 0
    function Tick()
      frames = frames + 1
      if frames % 3 == 0 then print("alive") end
      if frames % 3 ~= 1 then return end
      pressed = pressed + 1
      local button = buttons[pressed]
      if not button then return print("done") end
      print("> " .. button.label)
      button.press()
    end)";
  std::string deed;
  int alive = 0;
  bool isDone = false;
  ScriptRunner runner([&](auto& line) {
    // Keeps the label of the button pressed last, so that a failure below tells which one caused
    // it.
    if (line.text.starts_with("> ")) deed = line.text;
    alive += line.text == "alive";
    isDone |= line.text == "done";
  });
  auto& app = *runner.World().Panel->VisualTree();
  // Plays the program's own text field. It has the focus before any script runs and must still
  // have it after each button.
  auto message = Engine::Make<Engine::VisualElement>();
  message->SetFocusable(true);
  app.Add(message);
  message->Focus();
  int heard = 0;
  // Both callbacks sit at the root of the program's tree, so that they hear input and touches that
  // scripts let through to it.
  const auto typed = app.RegisterCallback<Engine::InputEvent>([&](auto&) { ++heard; });
  const auto touched = app.RegisterCallback<Engine::PointerDownEvent>([&](auto&) { ++heard; });
  // Must come before the neighbour, which looks up the rogue's buttons at its top level.
  ASSERT_TRUE(runner.Add(folder / "Rogue.lua"));
  ASSERT_TRUE(runner.Add(own.path / "Neighbour.lua"));
  // Each pass is one round of the neighbour: one button, then one "alive". 300 frames are enough
  // for 99 buttons and the "done" after them; with more, isDone stays false and the test fails.
  for (int frames = 0; frames < 300 && !isDone; frames += 3) {
    const int before = alive;
    runner.RunFrames(3);
    EXPECT_EQ(heard, 0) << deed;
    EXPECT_EQ(runner.World().Panel->Focus().FocusedElement(), message) << deed;
    EXPECT_GT(alive, before) << deed;
  }
  EXPECT_TRUE(isDone);
}

}  // namespace Vaziza
