/*
 * Cuts the Lua examples out of two Markdown pages and runs each as a script. An example gets the
 * same names put before it, becomes a file in a temporary folder and runs for ten frames in a
 * runner of its own, where a log line of another type than Info fails the test.
 */
#include "support/TemporaryFolder.h"
#include "tools/ScriptRunner.h"

namespace Vaziza {

// What the pages for people who write scripts show works as it stands there.
TEST(Pages, ShowScriptsThatWork) {
  const auto sources = canonical(std::filesystem::read_symlink("/proc/self/exe").parent_path() / "src").parent_path();
  // Has no line break in it, so that the numbers of lines in messages are still those of the
  // example.
  constexpr std::string_view around =  // what they speak of, before their first line
      "_gameObject:AddComponent(TapHandler) local lamp, picker = GameObject.new('Lamp'), UIWorldFurniturePicker.new() "
      "local guide = GameObject.new('Guide', {ManagedRoomHandler}):GetComponent(ManagedRoomHandler) ";
  TemporaryFolder folder;
  create_directory(folder.path / "examples");
  copy_file(sources / "tests/bindings/check.lua", folder.path / "check.lua");
  int count = 0;
  for (auto* page : {"art/worlds/docs.md", "docs/scripts.md"}) {
    const auto text = ReadFile(sources / page);
    constexpr std::string_view begin = "```lua\n", end = "```";
    for (size_t at = text.find(begin); at != text.npos; at = text.find(begin, at)) {
      at += begin.size();
      const auto script = folder.path / fmt::format("examples/Example{}.lua", ++count);
      const auto example = text.substr(at, text.find(end, at) - at);
      WriteFile(script, std::string(around) + Replace(example, "local lamp = ...", ""));  // files say which lamp
      ScriptRunner runner([&](auto& line) {
        EXPECT_EQ(line.type, Lua::LogType::Info)
            << page << ", example " << count << ", line " << line.number << ": " << line.message;
      });
      EXPECT_TRUE(runner.Add(script));
      runner.RunFrames(10);
    }
  }
  // Without this the test would pass with nothing run, say when the fences are written in another
  // way.
  EXPECT_GT(count, 5);
}

}  // namespace Vaziza
