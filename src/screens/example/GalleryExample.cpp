/*
 * Shows the screen of blocked users with three made-up people and without a server. The view owns
 * a module loader that holds nothing but a sample manager. It loads this first and creates the
 * screen afterwards, so that the sample is there when the screen asks for its list.
 */
#include "core/ModuleLoader.h"
#include "screens/example/IExampleManager.h"
#include "screens/example/UIExample.h"
#include "social/User.h"
#include "ui/gallery/people/GalleryFigure.h"
#include "ui/pages/UINavigationController.h"

namespace Vaziza::UI {

namespace {

class SampleExampleManager final : public ModuleOf<SampleExampleManager, IExampleManager> {
 public:
  const std::vector<Ref<User>>& BlockedUsers() const override { return _users; }
  Task<> LoadBlockedUsers() override {
    // There is nothing to fetch, but listeners hear the same signal as after a real load.
    Signal::Dispatch(ExampleChanged());
    co_return;
  }
  // Removes nobody and sends no signal, so the list stays as it is after a press.
  Task<> Unblock(std::string) override { co_return; }

 private:
  std::vector<Ref<User>> _users{MakeUser("ann"), MakeUser("noor", "somebody_with_a_name_that_is_rather_long"),
                                MakeUser("mila")};
};
MODULE_CLASS(SampleExampleManager)

}  // namespace

// The screen with something to show, for preview: <GalleryExample/>
class GalleryExample : public UIView {
  VIEW(GalleryExample)

 protected:
  void Bind() override {
    RunAsync([this](Ref<AsyncContext> context) -> Task<> {
      co_await _modules->LoadModulesAsync(context);
      // The view may have been disposed of during the wait; then no screen is made.
      if (!IsDisposed()) Add(UINavigationController::InstantiateView(Instantiate<UIExample>()));
    }, {.modal = false});
  }

 private:
  static std::unique_ptr<ModuleLoader> LoadSamples() {
    std::vector<std::unique_ptr<Module>> modules;
    modules.push_back(std::make_unique<SampleExampleManager>());
    return std::make_unique<ModuleLoader>(std::vector<std::unique_ptr<ModuleLoader>>(), std::move(modules));
  }
  std::unique_ptr<ModuleLoader> _modules = LoadSamples();
};
VIEW_CLASS(GalleryExample, UIView)

}  // namespace Vaziza::UI
