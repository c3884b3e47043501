#include <fstream>

#include "support/TemporaryFolder.h"
#include "tools/ScriptRunner.h"
#include "ui/UIView.h"
#include "ui/lists/UIScrollView.h"

namespace Vaziza {

// How lists move and who hears of views is the whole program's: it gets that back, and its own views are nobody's
// business.
TEST(ScriptWidgets, LeaveTheProgramAsItWas) {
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
  auto runner = std::make_unique<ScriptRunner>([&](auto& line) { told += line.text; });
  EXPECT_TRUE(runner->Add(folder.path / "Views.lua"));
  auto programs = Engine::Make<UI::UIView>();
  programs->SetName("the program's");
  UI::UIView::LuaDisplayBegin.Send(*programs);
  runner->RunFrames(5);
  EXPECT_EQ(told, "own");
  EXPECT_EQ(UI::UIScrollView::ScrollDecelerationRate, 0.5f);
  runner.reset();
  EXPECT_EQ(UI::UIScrollView::ScrollDecelerationRate, rate);
}

}  // namespace Vaziza
