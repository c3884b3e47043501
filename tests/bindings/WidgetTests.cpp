/*
 * Runs scripts that use the program's own widgets, and checks that settings, pages and requests to
 * the servers stay as the program needs them. Where a widget asks a service, the test loads a
 * module of its own in place of the real one; loading and unloading are tasks, so frames are run
 * after each to let them finish. The scripts are then judged by what they printed, what the module
 * was asked, or what the widget shows.
 */
#include <fstream>

#include "avatar/EmoteItem.h"
#include "core/ModuleLoader.h"
#include "items/IDescriptors.h"
#include "scripting/WorldElements.h"
#include "social/IUserManager.h"
#include "social/UserProfile.h"
#include "support/TemporaryFolder.h"
#include "tools/ScriptRunner.h"
#include "ui/UIView.h"
#include "ui/images/UIImage.h"
#include "ui/lists/UIScrollView.h"
#include "ui/pages/UINavigationController.h"
#include "ui/pages/UINavigator.h"

namespace Vaziza {

// How lists move and who hears of views is the whole program's: it gets that back, and its own views are nobody's
// business.
TEST(ScriptWidgets, LeaveTheProgramAsItWas) {
  // A static that all lists share, kept here to compare with once the world is gone.
  const float rate = UI::UIScrollView::ScrollDecelerationRate;
  TemporaryFolder folder;
  std::ofstream(folder.path / "Views.lua") << R"(
    UIScrollView.scrollDecelerationRate = 0.5
    UIView.displayBegin = function(view) print(view.name) end
    local view = UIView.new()
    view.name = "own"
    UIView.BindHierarchy(view)
    UI.hud:Add(view))";
  std::string told;
  // Held by pointer, so that the world can be ended in the middle of the test and the rate checked
  // afterwards.
  auto runner = std::make_unique<ScriptRunner>([&](auto& line) { told += line.text; });
  EXPECT_TRUE(runner->Add(folder.path / "Views.lua"));
  auto programs = Engine::Make<UI::UIView>();
  programs->SetName("the program's");
  // Sends a view of the program through the same signal that the script listens to. Its name must
  // not turn up in what was told.
  UI::UIView::LuaDisplayBegin.Send(*programs);
  runner->RunFrames(5);
  EXPECT_EQ(told, "own");
  // While the world lives its value holds for the whole program; only the end of the runner puts
  // the old one back.
  EXPECT_EQ(UI::UIScrollView::ScrollDecelerationRate, 0.5f);
  runner.reset();
  EXPECT_EQ(UI::UIScrollView::ScrollDecelerationRate, rate);
}

// A world's interface stands in a page of the program, which its scripts don't close. They go back in their own pages.
TEST(ScriptWidgets, GoBackInPagesOfTheirOwn) {
  TemporaryFolder folder;
  // Expected are false, true, false: `first` cannot go back while `second` lies on it, `second`
  // can, and then `first` is the last page and has nowhere to go.
  std::ofstream(folder.path / "Pages.lua") << R"(
    local first, second = UI.hud:Q("first"), UI.hud:Q("second")
    UI.hud:Q("pages"):Push(second)
    print(first:ClosePopupOrNavigateBack(false))
    print(second:ClosePopupOrNavigateBack(false))
    print(first:ClosePopupOrNavigateBack(false)))";
  std::string told;
  ScriptRunner runner([&](auto& line) { told += line.text + " "; });
  auto page = Engine::Make<UI::UINavigationView>(), below = Engine::Make<UI::UINavigationView>();
  auto hud = runner.World().Part<Lua::WorldLayers>().hud;
  const auto pages = UI::UINavigationController::InstantiateView(below);
  runner.World().Panel->VisualTree()->Add(pages);
  below->NavigationController()->Push(page, false);
  // Puts the world's interface inside a page of the program, so a way up the tree from the
  // script's pages ends at the program's controller.
  page->Add(hud);
  auto navigator = Engine::Make<UI::UINavigator>();
  navigator->SetName("pages");
  for (auto name : {"first", "second"}) {
    auto own = Engine::Make<UI::UINavigatorPage>();
    own->SetName(name);
    // Only "first" starts in the navigator. "second" waits in the hud, where the script finds it
    // by name and pushes it.
    if (navigator->ChildCount() == 0) navigator->Add(own);
    else hud->Add(own);
  }
  hud->Add(navigator);
  UI::UIView::BindHierarchy(navigator.get());
  EXPECT_TRUE(runner.Add(folder.path / "Pages.lua"));
  EXPECT_EQ(told, "false true false ");
  // `below` and `page` are both still there, so no call of the script went on to the program's
  // stack.
  EXPECT_EQ(page->NavigationController()->StackCount(), 2);
}

TEST(ScriptWidgets, AskTheServersOnceWhoSomebodyIs) {
  struct People final : ModuleOf<People, IUserManager> {
    Task<Ref<const UserProfile>> GetUserProfileAsync(std::string) override { co_return nullptr; }
    Task<Ref<const MiniProfile>> GetMiniProfileAsync(std::string id) override {
      // Notes every request, repeated ones too, so the text shows how often the servers would have
      // been asked.
      asked += id + " ";
      co_return std::make_shared<MiniProfile>(MiniProfile{.UserStatus = {.User = std::make_shared<User>(id, id)}});
    }
    std::string asked;
  };
  TemporaryFolder folder;
  // Load is called in each frame with the same name. Only Unload in the tenth makes the face
  // forget it, so 20 calls lead to two requests.
  std::ofstream(folder.path / "Faces.lua") << R"(
    local face, frames = UIUserThumbnail.new(), 0
    function Tick()
      frames = frames + 1
      if frames == 10 then face:Unload() end
      face:Load("ann")
    end)";
  ScriptRunner runner([](auto&) {});
  std::vector<std::unique_ptr<Module>> all;
  all.push_back(std::make_unique<People>());
  ModuleLoader people({}, std::move(all));
  Async::Run([&](Ref<AsyncContext> context) { return people.LoadModulesAsync(context); });
  runner.RunFrames(3);
  EXPECT_TRUE(runner.Add(folder.path / "Faces.lua"));
  runner.RunFrames(20);
  EXPECT_EQ(People::Instance()->asked, "ann ann ");
  Async::Run([&] { return people.UnloadModulesAsync(); });
  runner.RunFrames(3);
}

// Rows of a list do that while one scrolls.
TEST(ScriptWidgets, ShowTheItemThatWasWantedLast) {
  struct Items final : ModuleOf<Items, IDescriptors> {
    Ref<const ItemDescriptor> Find(std::string_view id) const override {
      const auto found = known.find(id);
      return found == known.end() ? nullptr : found->second;
    }
    DescriptorState StateOf(std::string_view) const override { return DescriptorState::Unknown; }
    Task<List> Load(std::vector<std::string> ids) override {
      // Lets the answer come later, so that the script has asked for both items before the first
      // one is there.
      co_await Async::Yield();
      auto emote = std::make_shared<EmoteDescriptor>();
      emote->Id = ids[0];
      // The id ends the address, so the kind of picture tells which of the two items is shown.
      emote->ThumbnailUrl = "https://localhost/" + ids[0];
      known[ids[0]] = emote;
      co_return List{emote};
    }
    void Remember(Ref<const ItemDescriptor>) override {}
    void Update(List) override {}
    List BuiltIn() const override { return {}; }
    bool IsForCreator(std::string_view) const override { return false; }
    void AddForCreator(std::vector<std::string>) override {}
    // With std::less<> it can be searched by a string_view, without making a string for each
    // lookup.
    std::map<std::string, Ref<const ItemDescriptor>, std::less<>> known;
  };
  TemporaryFolder folder;
  std::ofstream(folder.path / "Row.lua") << R"(
    local picture = UIImage.new()
    picture.name = "picture"
    UI.hud:Add(picture)
    picture:LoadItemPreview("emote", "first.gif")
    picture:LoadItemPreview("emote", "second.webp"))";
  ScriptRunner runner([](auto&) {});
  std::vector<std::unique_ptr<Module>> all;
  all.push_back(std::make_unique<Items>());
  ModuleLoader items({}, std::move(all));
  Async::Run([&](Ref<AsyncContext> context) { return items.LoadModulesAsync(context); });
  runner.RunFrames(3);
  EXPECT_TRUE(runner.Add(folder.path / "Row.lua"));
  runner.RunFrames(10);
  const auto picture = runner.World().Part<Lua::WorldLayers>().hud->Q<UI::UIImage>("picture");
  EXPECT_TRUE(picture->Provider());
  // The GIF was asked for first. Its mark would be here if its late answer had been shown, or had
  // left something behind.
  EXPECT_FALSE(picture->ClassListContains("image-gif"));
  Async::Run([&] { return items.UnloadModulesAsync(); });
  runner.RunFrames(3);
}

}  // namespace Vaziza
