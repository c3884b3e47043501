/*
 * Runs the whole program in a manually driven window and checks that views are freed once they are
 * closed or taken out of the tree. The fixture starts the program, and the tests then drive it
 * frame by frame, because loading, closing and disposal take frames to finish. Both tests go
 * through the concrete view classes found in the class registry, keep weak pointers to what they
 * made, and wait for these to expire.
 */
#include "app/ApplicationHost.h"
#include "app/MobileApplication.h"
#include "core/ModuleLoader.h"
#include "device/Screen.h"
#include "engine/device/Folders.h"
#include "engine/window/Window.h"
#include "net/RemoteEnvironment.h"
#include "support/LogLines.h"
#include "support/TemporaryFolder.h"
#include "ui/VisualTreeFactory.h"
#include "ui/popups/UIPopup.h"

namespace Vaziza::UI {

namespace {

class Program final : public MobileApplication {
 public:
  using MobileApplication::MobileApplication;

 protected:
  Environments RemoteEnvironments() override { return RemoteEnvironment::Load(); }
  Task<> LoadAsync(Ref<AsyncContext> context) override { return LoadModulesAsync(std::move(context)); }
  Task<> UnloadAsync(bool) override { return UnloadModulesAsync(); }
};

// The program with all its modules, so that every view has the services that it asks for.
class ViewLifetimes : public testing::Test {
 protected:
  ViewLifetimes() {
    program.Start();
    EXPECT_TRUE(RunUntil([&] { return UIApplication::IsLoaded(); }));
  }
  ~ViewLifetimes() override {
    program.Dispose();
    EXPECT_TRUE(RunUntil([&] { return program.IsDisposed(); }));
  }
  // Gives up after both 20 seconds and more than 1,000 frames. A slow machine that has run few
  // frames by then goes on, and a fast one still gets its full time.
  bool RunUntil(const std::function<bool()>& condition) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    for (int frames = 0; !condition(); ++frames) {
      if (std::chrono::steady_clock::now() > end && frames > 1'000) return false;
      host.RunFrame(program);
    }
    return true;
  }

  // Declared before the host and the program, so the folders are redirected before either is built
  // and put back after both are gone. The member folders copies the old values before the
  // constructor's body overwrites them.
  struct Device {
    Device() {
      setenv("ALSOFT_DRIVERS", "null", 1);
      Engine::Folders::Current().persistent = folder.path / "persistent";
      Engine::Folders::Current().cache = folder.path / "cache";
    }
    ~Device() { Engine::Folders::Current() = folders; }
    const Engine::Folders folders = Engine::Folders::Current();
    TemporaryFolder folder;
  } device;
  ApplicationHost host{std::make_unique<Engine::ManualWindow>(Vector2Int{780, 1688}, 2.0f)};
  Program program{host.Window(), host.Screen()};
};

using Elements = std::vector<std::pair<std::string, Weak<Engine::VisualElement>>>;

// Keeps the name as text beside the weak pointer, so an element can be named without being kept
// alive.
void CollectAll(Engine::VisualElement& element, Elements& all) {
  all.emplace_back(fmt::format("{} {}", element.Class().Name(), element.Name()), element.Share());
  for (auto& child : element.PhysicalChildren()) CollectAll(*child, all);
}

std::vector<const Engine::ElementClass*> ViewClasses() {
  std::vector<const Engine::ElementClass*> classes;
  for (auto* each : Engine::ElementClass::All()) {
    // The program has no manager for the example; GalleryExample brings one.
    if (each->Is(UIView::StaticClass()) && !each->IsAbstract() && each->Name() != "UIExample") classes.push_back(each);
  }
  return classes;
}

Ref<UIView> MakeView(const Engine::ElementClass& elementClass) {
  auto& views = VisualTreeFactory::Instance();
  const bool hasTemplate = views.FindEntry(elementClass.Name()).has_value();
  return std::static_pointer_cast<UIView>(hasTemplate ? views.Instantiate(elementClass) : elementClass.Create());
}

}  // namespace

// Closed before it was ever shown, and afterwards. What is left of a view then is held by something that outlives it.
TEST_F(ViewLifetimes, NothingIsLeftOfAClosedView) {
  for (auto* elementClass : ViewClasses()) {
    SCOPED_TRACE(elementClass->Name());
    const LogLines log;
    for (int shownFrames : {0, 3}) {
      Elements elements;
      {
        // The popup lives in this inner scope, so the test's own strong pointer is gone before the
        // wait begins.
        const auto popup = UIPopup::Open(MakeView(*elementClass));
        for (int i = 0; i < shownFrames; ++i) host.RunFrame(program);
        CollectAll(*popup, elements);
        popup->Close(false);
      }
      // The result is ignored because the loop below reports by name whatever is left.
      RunUntil([&] { return std::ranges::all_of(elements, [](auto& each) { return each.second.expired(); }); });
      for (auto& [name, element] : elements) EXPECT_TRUE(element.expired()) << name;
    }
    EXPECT_FALSE(log.Contain("found to inject"));
  }
}

// Whoever removes a view may simply let go of it. Those that wait for an answer go with that.
TEST_F(ViewLifetimes, NothingIsLeftOfARemovedView) {
  std::vector<Weak<UIView>> removed;
  for (auto* elementClass : ViewClasses()) {
    const auto view = MakeView(*elementClass);
    UIView::BindHierarchy(view.get());
    Screen::Root()->Add(view);
    for (int i = 0; i < 3; ++i) host.RunFrame(program);
    view->RemoveFromHierarchy();
    removed.push_back(view);
  }
  // A view that still exists also passes while it runs something asynchronous or carries the
  // LoadWhileThere property.
  auto isGone = [](auto& weak) {
    const auto view = weak.lock();
    return !view || view->IsRunningAsync() || view->GetUserProperty("LoadWhileThere");
  };
  RunUntil([&] { return std::ranges::all_of(removed, isGone); });
  // The message is evaluated on failure alone, when lock() still yields a view.
  for (auto& view : removed) EXPECT_TRUE(isGone(view)) << view.lock()->ClassName();
}

}  // namespace Vaziza::UI
