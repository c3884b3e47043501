#include "tools/ScriptRunner.h"

namespace Vaziza {

namespace {

const std::filesystem::path Folder =  // the build has a link to the sources
    std::filesystem::canonical(std::filesystem::read_symlink("/proc/self/exe").parent_path() / "src").parent_path() /
    "tests/bindings";

std::vector<std::string> Scripts() {
  std::vector<std::string> scripts;
  for (auto& entry : std::filesystem::recursive_directory_iterator(Folder)) {
    auto file = entry.path().lexically_relative(Folder);
    if (file.extension() == ".lua" && file.has_parent_path()) scripts.push_back(file.string());
  }
  std::ranges::sort(scripts);
  return scripts;
}

}  // namespace

class Bindings : public testing::TestWithParam<std::string> {};
INSTANTIATE_TEST_SUITE_P(, Bindings, testing::ValuesIn(Scripts()), [](auto& info) {
  return Replace(Replace(info.param.substr(0, info.param.size() - 4), "/", "_"), "-", "_");
});

// Each file in tests/bindings/AREA is a test, and an error that it raises makes it fail. One that waits for something
// prints "waits" before and "done" when that has come.
TEST_P(Bindings, DoWhatTheScriptWants) {
  std::vector<std::string> printed;
  ScriptRunner runner([&](auto& line) {
    if (line.type == Lua::LogType::Info) {
      printed.push_back(line.text);
    } else {
      ADD_FAILURE() << "tests/bindings/" << GetParam() << ":" << line.number << ": " << line.message;
    }
  });
  EXPECT_TRUE(runner.Add(Folder / GetParam()));
  runner.RunFrames(60);
  auto count = [&](std::string_view text) { return std::ranges::count(printed, text); };
  EXPECT_EQ(count("waits"), count("done"));
}

}  // namespace Vaziza
