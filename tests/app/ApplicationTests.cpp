/*
 * Runs the whole application frame by frame in a window without a display, and checks its life
 * cycle, screen, focus, links and back key. The fixture builds folders, window, host and
 * application in this order and takes them down in reverse. Application overrides the start, load
 * and unload steps, so that a test can hold them up, make them fail and read their order from
 * calls. States change only while frames run, so tests wait with Reaches or RunUntil after each
 * request.
 */
#include <future>

#include "app/ApplicationHost.h"
#include "app/MobileApplication.h"
#include "app/UIStartFailure.h"
#include "commands/LaunchLinks.h"
#include "core/Async.h"
#include "core/ModuleLoader.h"
#include "core/signals/AppSignals.h"
#include "device/PerformanceManager.h"
#include "device/Screen.h"
#include "device/Settings.h"
#include "engine/device/Device.h"
#include "engine/device/Folders.h"
#include "engine/graphics/SceneRenderer.h"
#include "engine/ui/StyleSheet.h"
#include "engine/ui/TextElement.h"
#include "engine/window/Window.h"
#include "net/RemoteEnvironment.h"
#include "support/LogLines.h"
#include "support/TemporaryFolder.h"
#include "ui/UIViewExtensions.h"
#include "ui/fields/UITextField.h"
#include "ui/popups/UIGenericMenu.h"

namespace Vaziza {

namespace {

using State = UIApplication::State;
using UI::UIStartFailure;
using UI::UIView;

class LayerView final : public UIView {
  ELEMENT(LayerView)

 public:
  LayerView() = default;
  explicit LayerView(int order) : _order(order) {}
  int SortOrder() const override { return _order; }

 private:
  int _order = 0;
};
ELEMENT_CLASS(LayerView, UIView)

// Writes down what it does. Its loading can be held up, and can fail.
class Application final : public MobileApplication {
 public:
  using MobileApplication::MobileApplication;
  using UIApplication::RunPostStartUpChecks;

  std::string calls;
  std::vector<TaskSource<>> gates;  // loads wait for the last of them
  // Empty means that the load succeeds; otherwise it is the message of the error.
  std::string failure;
  bool isInstalled = true, hasEnvironment = true, loadsModules = false;

 protected:
  // Without any environment the start fails before LoadAsync is reached.
  Environments RemoteEnvironments() override {
    return hasEnvironment ? RemoteEnvironment::Load() : Environments();
  }
  Task<> StartAsync(Ref<AsyncContext> context) override {
    // Thrown before the base class has done anything, so there is nothing yet that could show the
    // failure.
    if (!isInstalled) throw Error("files are missing");
    co_await MobileApplication::StartAsync(context);
  }
  Task<> LoadAsync(Ref<AsyncContext> context) override {
    // Written before any wait, so a test can see that a load has begun while a gate still holds
    // it.
    calls += "load ";
    if (loadsModules) co_await LoadModulesAsync(context);
    // The gate is picked when the load gets here. Clearing the list later lets later loads pass,
    // but does not release this one.
    if (!gates.empty()) co_await context->Wait(gates.back().GetTask());
    if (!failure.empty()) throw Error(failure);
  }
  Task<> UnloadAsync(bool restarting) override {
    // Tells a restart from the final end in calls.
    calls += restarting ? "unload " : "end ";
    co_await UnloadModulesAsync();
  }
};

class ApplicationTest : public testing::Test {
 protected:
  ApplicationTest() {
    // Makes OpenAL Soft play into nothing, so no sound device is needed. It has to be set before
    // the library opens one.
    setenv("ALSOFT_DRIVERS", "null", 1);
    // The folders are moved before the host and the application exist, so that these never see the
    // real ones.
    Engine::Folders::Current().persistent = folder.path / "persistent";
    Engine::Folders::Current().cache = folder.path / "cache";
    auto manual = std::make_unique<Engine::ManualWindow>(Vector2Int{780, 1688}, 2.0f);
    // The host takes ownership of the window; this pointer is valid until host.reset().
    window = manual.get();
    host.emplace(std::move(manual));
    application = std::make_unique<Application>(*window, host->Screen());
  }
  // The application refers to the host's window and screen, so it has to end and go before the
  // host does. The real folders come back last.
  ~ApplicationTest() override {
    End();
    application = nullptr;
    host.reset();
    Engine::Folders::Current() = folders;
  }

  void Run(int frames = 1) {
    while (frames-- > 0) host->RunFrame(*application);
  }
  bool RunUntil(const std::function<bool()>& condition) {  // only what never comes takes half a minute
    // The condition is checked before each frame, so one that already holds costs no frame, and a
    // brief state isn't run past.
    for (const double end = Clock::Current().Seconds() + 30; !condition() && Clock::Current().Seconds() < end;) Run();
    return condition();
  }
  bool Reaches(State state) {
    return RunUntil([&] { return application->GetState() == state; });
  }
  // A failed ASSERT leaves only this function, not the test that called it.
  void Start() {
    application->Start();
    ASSERT_TRUE(Reaches(State::Loaded));
    Run();
  }
  // Tests may call this themselves, and the destructor calls it again, so disposing twice has to
  // work.
  void End() {
    application->Dispose();
    EXPECT_TRUE(Reaches(State::Disposed));
  }
  std::string TakeCalls() { return std::exchange(application->calls, {}); }

  // Copied before the constructor's body redirects the folders.
  const Engine::Folders folders = Engine::Folders::Current();
  TemporaryFolder folder;
  Engine::ManualWindow* window;
  std::optional<ApplicationHost> host;
  std::unique_ptr<Application> application;
};

}  // namespace

TEST_F(ApplicationTest, StartsRestartsAndEndsWithAllModules) {
  LogLines log;
  application->loadsModules = true;
  Start();
  EXPECT_TRUE(UIApplication::IsLoaded());
  EXPECT_TRUE(PerformanceManager::IsBatterySaverEnabled);
  EXPECT_TRUE(UIApplication::ModuleLoader()->IsLoaded());
  EXPECT_FALSE(log.Contain("found to inject"));
  EXPECT_FALSE(log.Contain("already registered")) << "a list of modules names one twice";

  // Declared ahead of the listeners that write to it, so it outlives them.
  std::string signals;
  auto loaded = Signal::AddListener<Signals::ModulesLoaded>([&](auto&) { signals += "+"; });
  auto unloaded = Signal::AddListener<Signals::ModulesUnloaded>([&](auto&) { signals += "-"; });
  auto root = Screen::Root();
  UIApplication::Restart();
  EXPECT_TRUE(Reaches(State::Restarting));
  EXPECT_FALSE(UIApplication::IsLoaded());
  EXPECT_TRUE(Reaches(State::Loaded));
  // A restart keeps the root element; only what lies in it is built anew.
  EXPECT_EQ(Screen::Root(), root);
  EXPECT_EQ(signals, "-+");
  End();
  EXPECT_EQ(signals, "-+-");
  EXPECT_EQ(TakeCalls(), "load unload load end ");
}

TEST_F(ApplicationTest, ARestartWaitsForTheLoadThatRuns) {
  application->gates.emplace_back();
  application->Start();
  EXPECT_TRUE(RunUntil([&] { return !application->calls.empty(); }));
  UIApplication::Restart();
  UIApplication::Restart();
  // Time enough for a restart that doesn't wait to show up as an unload.
  Run(5);
  EXPECT_EQ(TakeCalls(), "load ");
  // The copy still controls the task that the first load waits for, while the cleared list lets
  // the load of the restart through.
  auto first = application->gates.back();
  application->gates.clear();
  first.Finish();
  EXPECT_TRUE(Reaches(State::Loaded));
  Run(5);
  EXPECT_EQ(application->GetState(), State::Loaded);
  // Both requests end in a single restart, and the five frames before this would have shown a
  // second one.
  EXPECT_EQ(TakeCalls(), "unload load ");
}

TEST_F(ApplicationTest, AFailedStartSaysWhyAndCanBeTriedAgain) {
  application->hasEnvironment = false;
  application->Start();
  EXPECT_TRUE(Reaches(State::Failed));
  Run(2);
  EXPECT_FALSE(PerformanceManager::IsBatterySaverEnabled);
  auto view = Screen::Root()->Q<UIStartFailure>();
  ASSERT_TRUE(view);
  EXPECT_EQ(view->Q<Engine::TextElement>("_message")->Text(), "there is no remote environment");

  application->hasEnvironment = true;
  application->failure = "the disk is full";
  UIApplication::Restart();
  EXPECT_TRUE(Reaches(State::Restarting));
  EXPECT_TRUE(Reaches(State::Failed));
  Run(2);
  // The view is looked up again, since the restart may have put another one in its place.
  EXPECT_EQ(Screen::Root()->Q<UIStartFailure>()->Q<Engine::TextElement>("_message")->Text(), "the disk is full");

  application->failure.clear();
  UIApplication::Restart();
  EXPECT_TRUE(Reaches(State::Restarting));
  EXPECT_TRUE(Reaches(State::Loaded));
  EXPECT_FALSE(Screen::Root()->Q<UIStartFailure>());
  EXPECT_FALSE(application->Failure());
}

TEST_F(ApplicationTest, EndsIfItCannotShowWhyItFails) {
  application->isInstalled = false;
  application->Start();
  // Nobody asks it to end here: with no way to show the failure it disposes of itself, and keeps
  // the reason.
  EXPECT_TRUE(Reaches(State::Disposed));
  EXPECT_TRUE(application->Failure());
}

// After so many frames of the start; a real one takes some thirty.
class EndDuringStart : public ApplicationTest, public testing::WithParamInterface<int> {};
TEST_P(EndDuringStart, IsClean) {
  LogLines log;
  application->loadsModules = true;
  application->Start();
  // With 0 it is disposed of before its first frame.
  Run(GetParam());
  End();
  // Being cut short is not a failure: neither a stored error nor a logged exception may remain.
  EXPECT_FALSE(application->Failure());
  EXPECT_FALSE(log.Contain("exception"));
}
INSTANTIATE_TEST_SUITE_P(Application, EndDuringStart, testing::Values(0, 1, 2, 3, 4, 6, 9, 20));

TEST_F(ApplicationTest, TellsStylesAndScreensOfTheScreen) {
  Start();
  // The window has 780 by 1688 pixels at a scale of 2, which makes 390 by 844 points.
  EXPECT_EQ(Screen::DisplayWidth(), 390);
  EXPECT_EQ(Screen::DisplayHeight(), 844);
  EXPECT_EQ(Screen::DisplayResolutionTier(), 2);
  EXPECT_EQ(Screen::FeedMediaSize(), 390);
  EXPECT_TRUE(Screen::Panel()->VisualTree()->ClassListContains("portrait"));

  auto element = Engine::Make<Engine::VisualElement>();
  auto sheet = Engine::StyleSheet::Read(R"(.test {
    width: var(--feed-look-media-height); margin: var(--safe-area-top) 0 0 var(--half-screen-width-neg)
  })", "test.css");
  element->AddStyleSheet(sheet);
  element->AddToClassList("test");
  Screen::Root()->Add(element);
  // In pixels from the lower edge: 40 lie below, which is 20 points, and 1688 - 40 - 1588 = 60
  // above, which is 30.
  window->Change().safeArea = {0, 40, 780, 1588};  // what remains is above
  Run(2);
  EXPECT_EQ(Screen::SafeArea().Top, 30);
  EXPECT_EQ(Screen::SafeArea().Bottom, 20);
  // The left margin is minus half of 390, the top one is the safe area, and the width is 390 * 4 /
  // 3 = 520.
  EXPECT_EQ(element->Layout(), Rect(-195, 30, 520, 0));

  window->Resize({1200, 1688});
  Run(2);
  // 1200 pixels are 600 points, but the feed media stop at 500. The element then is 500 * 4 / 3
  // wide, rounded to 667, and starts at -300.
  EXPECT_EQ(Screen::FeedMediaSize(), 500);
  EXPECT_EQ(element->Layout(), Rect(-300, 0, 667, 0));
}

TEST_F(ApplicationTest, GoesOnWhileNobodySeesIt) {
  Start();
  auto& time = Engine::FrameLoop::Current().Time();
  window->Change().hidden = true;
  window->Change().refreshRate = 144;
  const int drawn = time.renderedFrames, frame = time.frame;
  Run(10);
  EXPECT_FALSE(Screen::IsPaused());
  // Frames go on while the window is hidden, so work that waits for them does too; only the
  // drawing stops.
  EXPECT_EQ(time.frame, frame + 10);
  EXPECT_EQ(time.renderedFrames, drawn);
  window->Change().hidden = false;
  Run();
  EXPECT_GT(time.renderedFrames, drawn);
  EXPECT_EQ(PerformanceManager::DisplayRefreshRate, 144);

  EXPECT_TRUE(window->keepsAwake);
  window->Change().focused = false;
  Run();
  EXPECT_FALSE(window->keepsAwake);
}

TEST_F(ApplicationTest, EachServerHasItsOwnLogIns) {
  Settings::RemoteEnvironment.Set("Production");
  Settings::LoginUserId.Set("ada");
  Start();
  EXPECT_EQ(Settings::RemoteEnvironment.Get(), RemoteEnvironment::Current->Name()) << "there is no Production";
  // The stored log-in belongs to an environment that doesn't exist. The start falls back to
  // another one and forgets the log-in instead of using it there.
  EXPECT_EQ(Settings::LoginUserId.Get(), std::nullopt);
}

TEST_F(ApplicationTest, ViewsLieInTheirOrder) {
  Start();
  auto add = [](int order) {
    auto view = Engine::Make<LayerView>(order);
    AddToScreen(view);
    return view;
  };
  // Added out of order on purpose; the two with 5 must stay in the order in which they were added.
  auto middle = add(5), top = add(std::numeric_limits<int>::max()), bottom = add(-1), second = add(5);
  std::vector<UIView*> views;
  for (auto& child : Screen::Root()->Children()) views.push_back(dynamic_cast<UIView*>(child.get()));
  EXPECT_EQ(views, (std::vector<UIView*>{bottom.get(), middle.get(), second.get(), top.get()}));

  bottom->SetFocusable(true);
  bottom->Focus();
  // Blur acts only on focus inside the given element: top doesn't contain bottom, the root does.
  EXPECT_FALSE(Screen::Blur(top.get(), true));
  EXPECT_TRUE(bottom->HasFocus());
  EXPECT_TRUE(Screen::Blur(Screen::Root().get(), true));
  EXPECT_FALSE(bottom->HasFocus());
}

TEST_F(ApplicationTest, WorkBlocksTheScreenUntilItsEnd) {
  Start();
  TaskSource<> work;
  int called = 0;
  auto context = UIApplication::RunAsync([&](Ref<AsyncContext>) { return work.GetTask(); }, true, [&] { ++called; });
  Run();
  // The one child is what blocks the screen while the work runs.
  EXPECT_EQ(Screen::Root()->ChildCount(), 1);
  context->Cancel();
  // Cancelling the context doesn't end the work by itself. The task has to finish, here with the
  // cancel exception, and the callback runs once even so.
  work.Fail(std::make_exception_ptr(AsyncCancelException()));
  EXPECT_TRUE(RunUntil([&] { return context->IsCompleted(); }));
  EXPECT_EQ(Screen::Root()->ChildCount(), 0);
  EXPECT_EQ(called, 1);
}

TEST_F(ApplicationTest, ComesToTheFrontWhenItIsStartedAgain) {
  LaunchLinks links({}, folder.path);
  window->Change().hidden = true;
  Run();
  auto startAgain = [&](std::vector<std::string> with) {
    // The second start runs on a thread of its own while RunUntil keeps the frames of the first
    // one going. The future of std::async waits in its destructor, so with, captured by reference,
    // outlives the thread.
    auto again = std::async(std::launch::async, [&] { LaunchLinks(with, folder.path); });
    EXPECT_TRUE(RunUntil([&] { return again.wait_for(std::chrono::milliseconds(1)) == std::future_status::ready; }));
  };
  startAgain({});
  // A start without links still brings the window back.
  EXPECT_FALSE(window->Now().hidden);
  startAgain({"vaziza://inbox"});
  // The second start passes its link on to the first, which is the one that holds it now.
  EXPECT_EQ(links.Take(), std::vector<std::string>{"vaziza://inbox"});
}

TEST_F(ApplicationTest, TheBackKeyAsksBeforeTheUserLeaves) {
  application->loadsModules = true;
  Start();
  auto press = [&] {
    Engine::InputQueue::Current().Press(Engine::Key::Escape);
    Run(3);
  };
  auto menu = [] { return Screen::Root()->Q<UI::UIGenericMenu>(); };
  auto isClosed = [&] { return !menu(); };
  press();
  EXPECT_TRUE(menu());
  press();
  // Closing takes some frames, so this waits instead of checking at once.
  EXPECT_TRUE(RunUntil(isClosed));
  press();
  ASSERT_TRUE(menu());
  UI::ClosePopupOrNavigateBack(*menu());  // as its buttons do
  EXPECT_TRUE(RunUntil(isClosed));
  press();
  EXPECT_TRUE(menu());

  bool isAsked = false;
  // The assignment also gives the true that marks the press as handled. The callback gets it
  // before the menu does, which therefore stays open.
  auto answering = UI::BackPressDispatcher::AddCallback([&] { return isAsked = true; });
  press();
  EXPECT_TRUE(isAsked);
  EXPECT_TRUE(menu());
}

TEST_F(ApplicationTest, TheBackKeyLeavesAFieldWithItsPopupUntilSomethingIsWritten) {
  application->loadsModules = true;
  Start();
  // Opens a popup around a text field, writes the text, and presses the back key while the field
  // has the focus.
  auto pressIn = [&](const std::string& text) {
    const auto field = Engine::Make<UI::UITextField>();
    UI::UIGenericMenu::Open({.Content = field, .Buttons = {UI::UIGenericMenu::Button::Cancel()}},
                            {.ParentView = Screen::Root()});
    Run(3);
    field->SetValue(text);
    field->Focus();
    Run(3);
    Engine::InputQueue::Current().Press(Engine::Key::Escape);
    Run(3);
  };
  auto isClosed = [] { return !Screen::Root()->Q<UI::UIGenericMenu>(); };
  pressIn("");
  EXPECT_TRUE(RunUntil(isClosed));
  pressIn("lamp");
  // Long enough for a popup that is closing to vanish, so that finding it still there proves
  // something.
  Run(60);
  EXPECT_FALSE(isClosed());
}

TEST(VirtualWorld, IsDrawnWhileAnElementShowsIt) {
  Engine::SceneRenderer renderer;
  // Works without a running application. The renderer is declared first and so outlives its
  // connection.
  auto connection = Screen::AddVirtualWorldRenderer(renderer);
  auto first = Engine::Make<Engine::VisualElement>(), second = Engine::Make<Engine::VisualElement>();
  EXPECT_EQ(renderer.opaqueLayers, 0u);
  Screen::ShowVirtualWorld(first.get(), true);
  Screen::ShowVirtualWorld(second.get(), true);
  Screen::ShowVirtualWorld(first.get(), false);
  // The elements are counted separately: the second one still shows the world, so all layers stay
  // on until it stops as well.
  EXPECT_EQ(renderer.opaqueLayers, ~0u);
  Screen::ShowVirtualWorld(second.get(), false);
  EXPECT_EQ(renderer.transparentLayers, 0u);
}

}  // namespace Vaziza
