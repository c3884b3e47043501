/*
 * Checks that elements and the script functions attached to them are freed once the element tree
 * lets go of them. The script builds 100 rows whose functions refer back to them and clears them
 * in a later frame. The test holds them only weakly, first shows that they survive collections
 * while in use, then that none is left.
 */
#include <fstream>

#include "engine/ui/Event.h"
#include "engine/ui/TextElement.h"
#include "support/TemporaryFolder.h"
#include "tools/ScriptRunner.h"

namespace Vaziza {

using Engine::VisualElement;

// A row's function refers to the row. That is a circle through both memories, and has to come apart nevertheless.
TEST(ScriptElements, LeaveTogetherWithTheirFunctions) {
  TemporaryFolder folder;
  std::ofstream(folder.path / "List.lua") << R"(
    local list = VisualElement.new()
    for i = 1, 100 do
      local row, label = VisualElement.new(), Label.new()
      row:Add(label)
      row:RegisterCallback(InputEvent, function() label.text = row.name .. "heard" end)
      list:Add(row)
    end
    UI.hud:Add(list)
    list = nil
    local frames = 0
    function Tick()
      frames = frames + 1
      if frames == 120 then UI.hud:Clear() end
    end)";
  ScriptRunner runner([](auto& line) { ADD_FAILURE() << line.message; });
  EXPECT_TRUE(runner.Add(folder.path / "List.lua"));
  // Each call runs 100 frames with five collections in between. The first ends before the script
  // clears the rows in frame 120, the second well after it.
  auto collect = [&] {
    for (int i = 0; i < 5; ++i) {
      runner.RunFrames(20);
      lm_Lua_Collect(runner.World().GetState());
    }
  };
  std::vector<Weak<VisualElement>> rows;
  runner.World().Panel->VisualTree()->ForEachInHierarchy([&](auto& element) {
    if (dynamic_cast<Engine::TextElement*>(&element)) rows.push_back(element.Parent()->Share());
  });
  ASSERT_EQ(rows.size(), 100u);
  collect();
  for (auto& weak : rows) {
    // This strong reference lasts for one round of the loop. One that was kept longer would hold
    // its row through the last collection.
    auto row = weak.lock();
    ASSERT_TRUE(row);
    auto event = Engine::InputEvent::GetPooled("", "");
    row->SendEvent(*event);
    ASSERT_EQ(row->Q<Engine::TextElement>()->Text(), "heard");
  }
  collect();
  EXPECT_EQ(std::ranges::count_if(rows, [](auto& row) { return !row.expired(); }), 0);
}

}  // namespace Vaziza
