#include "content/World.h"
#include "support/TemporaryFolder.h"

namespace Vaziza {

// Whoever writes a world hears of what would stay silent in it.
TEST(PackWorld, NamesWhatIsWrong) {
  const TemporaryFolder folder;
  const auto source = folder.path / "tea";
  for (auto* place : {"global", "room", "scripts", "views"}) create_directories(source / place);
  WriteFile(source / "room/scene.json", R"({"nodes": [{"name": "Bell"}]})");
  WriteFile(source / "scripts/Ring.lua", "");
  const auto mistake = [&](const std::string& places) -> std::string {
    WriteFile(source / "scripts.json", R"({"scripts": {"Ring": {"type": "UI"}}, )" + places + "}");
    try {
      Content::PackWorld(source, folder.path / "packed");
      return "";
    } catch (const Error& error) {
      return error.Message();
    }
  };
  const auto right = R"("room": {"Bell": [{"script": "Ring", "output": "World"}]})";
  EXPECT_TRUE(mistake(right).contains("people need a figure")) << mistake(right);
  WriteFile(source / "global/scene.json", R"({"templates": []})");
  EXPECT_TRUE(mistake(right).contains("no views/Ring.xml")) << mistake(right);
  WriteFile(source / "views/Ring.xml", "<Template/>");
  EXPECT_EQ(mistake(right), "");

  for (auto [places, words] : {
           std::pair(R"("rom": {"Bell": []})", "no place rom"),
           std::pair(R"("room": {"Bel": []})", "no node Bel"),
           std::pair(R"("room": {"Bell": [{"script": "Rin"}]})", "no Rin.lua"),
           std::pair(R"("room": {"Bell": [{"script": "Ring", "output": "Wall"}]})", "can't be Wall"),
       }) {
    EXPECT_TRUE(mistake(places).contains(words)) << mistake(places);
  }
}

}  // namespace Vaziza
