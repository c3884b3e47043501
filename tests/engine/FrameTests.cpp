/*
 * Checks the frame loop, the routines that wait on it and the life of components in a scene.
 * Frames provides the loop and runs frames on demand; what is called leaves a letter or a step
 * behind, and the test compares the sequence. Errors thrown inside a frame don't reach the test
 * but are collected for TakeErrors. Frames comes before the connections and scenes of a test, so
 * that it outlives them.
 */
#include "engine/EngineLog.h"
#include "engine/scene/Scene.h"
#include "support/Frames.h"

namespace Vaziza::Engine {

// The functions are added in the order l, u, f but run as "ful": the phase decides first, then the
// place within it.
TEST(FrameLoop, RunsPhasesInOrderAndChangesFromTheNextFrameOn) {
  Frames frames;
  std::string order;
  auto& loop = frames.loop;
  auto late = loop.Add(Phase::LateUpdate, "Late", [&] { order += 'l'; });
  auto update = loop.Add(Phase::Update, "Update", [&] { order += 'u'; });
  auto before = loop.InsertBefore(Phase::Update, "Update", "First", [&] { order += 'f'; });
  frames.Run();
  EXPECT_EQ(order, "ful");

  Connection added;
  auto adding = loop.Add(Phase::Update, "Adding", [&] {
    // Adds its function only once. It is added during the first of the two frames and must not run
    // before the second, hence "ful" and then "fual".
    if (!added) added = loop.Add(Phase::Update, "Added", [&] { order += 'a'; });
  });
  order.clear();
  frames.Run(2);
  EXPECT_EQ(order, "fulfual");

  order.clear();
  // Input comes before LateUpdate, so the closed function must already be missing from this very
  // frame. Adding waits for the next frame, closing doesn't.
  auto closing = loop.Add(Phase::Input, "Closing", [&] { late.Close(); });
  frames.Run();
  EXPECT_EQ(order, "fua");  // at once: what it refers to may be gone
}

TEST(FrameLoop, WarnsOfAMissingAnchorAndGoesOnAfterAnError) {
  Frames frames;
  std::vector<std::string> warnings;
  auto listening = ListenToLog([&](LogKind, std::string_view text) { warnings.emplace_back(text); });
  bool reached = false;
  auto failing = frames.loop.Add(Phase::Update, "Failing", [] { throw Error("broken"); });
  // The anchor doesn't exist, so this ends up behind Failing. Being reached thus shows both that
  // it was added and that the error before it didn't end the phase.
  auto after = frames.loop.InsertBefore(Phase::Update, "None", "After", [&] { reached = true; });
  frames.Run();
  EXPECT_TRUE(reached);
  EXPECT_EQ(warnings.front(), "Failed to find None in Update, doing a basic add instead");
  EXPECT_EQ(frames.TakeErrors(), std::vector<std::string>{"Error: broken"});
}

TEST(Routine, WaitsForFramesTimeAndInnerRoutines) {
  Frames frames;
  std::vector<std::pair<int, char>> steps;
  auto note = [&](char step) { steps.emplace_back(frames.loop.Time().frame, step); };
  auto inner = [&]() -> Routine {
    note('b');
    co_await NextFrame();
    note('c');
  };
  // A coroutine lambda finds its captures through the lambda object, so inner and outer have to be
  // variables that live as long as their routines.
  auto outer = [&]() -> Routine {
    note('a');
    co_await inner();
    note('d');
    co_await Seconds(0);
    note('e');
    co_await EndOfFrame();
    note('f');
  };
  auto running = RunRoutine(outer());
  frames.Run(4);
  // An inner routine starts at once and its end continues the outer one in the same frame. Waiting
  // for 0 seconds still takes a frame, while the end of the frame comes within frame 2.
  EXPECT_EQ(steps, (std::vector<std::pair<int, char>>{{0, 'a'}, {0, 'b'}, {1, 'c'}, {1, 'd'}, {2, 'e'}, {2, 'f'}}));
}

TEST(FrameLoop, SurvivesAFunctionThatTakesOthersWithIt) {
  Frames frames;
  std::string order;
  auto taken = std::make_shared<Connection>();
  auto taking = frames.loop.Add(Phase::Update, "Taking", [taken] {});
  *taken = frames.loop.Add(Phase::Update, "Taken", [] {});
  auto first = frames.loop.Add(Phase::Update, "First", [&] { order += '1'; });
  auto second = frames.loop.Add(Phase::Update, "Second", [&] { order += '2'; });
  // Now only the function of Taking holds the connection of Taken. Closing the one destroys the
  // other while the loop is still busy removing, and First and Second have to stay in place.
  taken.reset();
  frames.Run();
  taking.Close();
  frames.Run(2);
  EXPECT_EQ(order, "121212");
}

TEST(FrameLoop, RunsNoFrameWithinAnother) {
  Frames frames;
  auto nesting = frames.loop.Add(Phase::Update, "Nesting", [&] { frames.loop.RunFrame(); });
  frames.Run();
  // The inner call must fail before it counts a frame, so the number is 1 and not 2.
  EXPECT_EQ(frames.loop.Time().frame, 1);
  EXPECT_EQ(frames.TakeErrors().size(), 1u);
}

TEST(Routine, CatchesWhatAnInnerOneThrowsLater) {
  Frames frames;
  std::string caught;
  // Throws only after it was resumed by the loop, when the call that started it has long returned.
  // The error still has to arrive at the co_await in outer.
  auto inner = []() -> Routine {
    co_await NextFrame();
    throw Error("broken");
  };
  auto outer = [&]() -> Routine {
    try {
      co_await inner();
    } catch (const Error& error) {
      caught = error.Message();
    }
  };
  auto running = RunRoutine(outer());
  frames.Run();
  EXPECT_EQ(caught, "broken");
}

TEST(Routine, CanStopItself) {
  Frames frames;
  Connection running;
  int steps = 0;
  auto routine = [&]() -> Routine {
    while (true) {
      co_await NextFrame();
      // Closes the connection of the routine that is just running. The loop around it has no end,
      // so steps would reach 5 if it were resumed again.
      if (++steps == 2) running.Close();
    }
  };
  running = RunRoutine(routine());
  frames.Run(5);
  EXPECT_EQ(steps, 2);
}

TEST(Routine, GoesWithItsLoop) {
  const auto held = std::make_shared<int>();
  // The argument is passed by value and so lives in the routine itself. The count goes back to 1
  // only if the routine is destroyed together with the loop.
  const auto endless = [](Ref<int>) -> Routine {
    while (true) co_await NextFrame();
  };
  {
    Frames frames;
    RunRoutine(endless(held)).Keep();
    frames.Run();
  }
  EXPECT_EQ(held.use_count(), 1);
}

namespace {

// Writes a letter for each call: c created, e enabled, s start, u update, l late update, d
// disabled, x destroyed.
class Recorder : public Behaviour {
 public:
  explicit Recorder(std::string& calls) : _calls(calls) {}

 protected:
  void OnCreated() override { _calls += "c"; }
  void OnEnabled() override { _calls += "e"; }
  void OnStart() override { _calls += "s"; }
  void OnUpdate() override { _calls += "u"; }
  void OnLateUpdate() override { _calls += "l"; }
  void OnDisabled() override { _calls += "d"; }
  void OnDestroyed() override { _calls += "x"; }

 private:
  // Has to outlive the component, which still writes when it is destroyed, so tests declare the
  // string before the scene.
  std::string& _calls;
};

}  // namespace

TEST(Scene, TellsComponentsOfTheirLife) {
  Frames frames;
  std::string calls;
  Scene scene("Test");
  auto& parent = scene.AddNode("parent");
  auto& node = parent.AddChild("child");
  node.Add<Recorder>(calls);
  EXPECT_EQ(std::exchange(calls, ""), "ce");
  frames.Run();
  parent.SetActive(false);
  frames.Run();
  parent.SetActive(true);
  frames.Run();
  // The first frame gives "sul", switching the parent off "d", the second frame nothing, switching
  // it on "e" and the third frame "ul". Start is not repeated.
  EXPECT_EQ(std::exchange(calls, ""), "suldeul");

  Handle<Node> handle = &node;
  parent.Destroy();
  EXPECT_FALSE(handle);
  frames.Run();
  EXPECT_EQ(calls, "dx");
}

namespace {

// Does something to others when it is told of its life.
class Meddler : public Recorder {
 public:
  // Either function may be null, which leaves just the letter.
  Meddler(std::string& calls, std::function<void()> enabled, std::function<void()> destroyed)
      : Recorder(calls), _enabled(std::move(enabled)), _destroyed(std::move(destroyed)) {}

 protected:
  // The letter is written first, so it is there even if the function throws.
  void OnEnabled() override {
    Recorder::OnEnabled();
    if (_enabled) _enabled();
  }
  void OnDestroyed() override {
    Recorder::OnDestroyed();
    if (_destroyed) _destroyed();
  }

 private:
  std::function<void()> _enabled, _destroyed;
};

}  // namespace

TEST(Scene, SurvivesWhatComponentsDoToOtherNodes) {
  Frames frames;
  std::string first, second, third, late;
  Scene scene("Test");
  auto& parent = scene.AddNode("parent");
  // While the parent is inactive the new components are only created. Activating it then enables
  // all three in one go, in the middle of which a destroys its own node.
  parent.SetActive(false);
  auto &a = parent.AddChild("a"), &b = parent.AddChild("b"), &c = parent.AddChild("c");
  a.Add<Meddler>(first, [&] { a.Destroy(); }, nullptr);
  b.Add<Meddler>(second, [] { throw Error("broken"); }, [] { throw Error("still broken"); });
  // Runs while the parent is being destroyed, destroys a sibling that is going too and adds yet
  // another child.
  c.Add<Meddler>(third, nullptr, [&] {
    b.Destroy();
    parent.AddChild("late").Add<Recorder>(late);
  });
  parent.SetActive(true);
  EXPECT_EQ(first + " " + second + " " + third, "cedx ce ce");
  parent.Destroy();
  frames.Run();
  // Each is destroyed just once, and late, which was never enabled, gets "cx" without "e" or "d".
  EXPECT_EQ(first + " " + second + " " + third + " " + late, "cedx cedx cedx cx");
  EXPECT_EQ(frames.TakeErrors(), (std::vector<std::string>{"Error: broken", "Error: still broken"}));
}

TEST(Scene, HasNoComponentThatCouldNotBeMade) {
  Frames frames;
  struct Broken : Component {
    void OnCreated() override { throw Error("broken"); }
  };
  Scene scene("Test");
  // Here the error does reach the caller, since Add has no component to return.
  EXPECT_THROW(scene.Root().Add<Broken>(), Error);
  EXPECT_FALSE(scene.Root().Get<Broken>());
}

TEST(Scene, KeepsWorldValuesWhenANodeMovesToAnotherParent) {
  Frames frames;
  Scene scene("Test");
  auto& turned = scene.AddNode("turned");
  turned.SetLocalPosition({1, 2, 3});
  turned.SetLocalRotation(Quaternion::Euler({0, 90, 0}));
  auto& node = scene.AddNode("node");
  node.SetPosition({5, 5, 5});
  // The new parent is moved and turned, so the local values have to change for the world position
  // to stay. The comparison leaves room for rounding.
  node.SetParent(turned);
  EXPECT_LT(Length(node.Position() - Vector3{5, 5, 5}), 1e-4f);
  turned.SetLocalPosition({2, 2, 3});
  // The parent moves by 1 along x, and the node goes with it from 5 to 6.
  EXPECT_LT(Length(node.Position() - Vector3{6, 5, 5}), 1e-4f);
  EXPECT_EQ(scene.Root().Find("turned/node"), &node);
  // The node is already below turned, so this would close a circle.
  EXPECT_THROW(turned.SetParent(node), Error);
}

}  // namespace Vaziza::Engine
