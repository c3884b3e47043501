/*
 * Packs small worlds and models written on the spot, and checks the words with which mistakes in
 * them are refused. The helpers named mistake write their input, run the packer and return its
 * message, or an empty string if it took everything. The first test puts one thing right after
 * another in the same folder, so its order matters. Another sets back the time of a picture to see
 * that it is reported as old.
 */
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
  // Writes scripts.json anew on each call, with the places put in as JSON text behind the script.
  // The other files stay as the calls before left them.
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
  // There is no global scene yet. The steps that follow add it and then the view, and each brings
  // up the next mistake until nothing is left to name.
  EXPECT_TRUE(mistake(right).contains("people need a figure")) << mistake(right);
  WriteFile(source / "global/scene.json", R"({"templates": []})");
  EXPECT_TRUE(mistake(right).contains("no views/Ring.xml")) << mistake(right);
  WriteFile(source / "views/Ring.xml", "<Template/>");
  EXPECT_EQ(mistake(right), "");
  Content::WriteFile(source / "sounds/Bell.ogg", "OggS" + std::string(3 << 20, ' '));
  Content::WriteFile(source / "room/Long.txt", std::string(3 << 20, ' '));
  // Both files have about 3 MiB, but only the sound is named in the result; the text is packed
  // without a word.
  EXPECT_EQ(Content::PackWorld(source, folder.path / "packed"), std::vector<std::string>{"sounds/Bell.ogg"});

  for (auto [places, words] : {
           std::pair(R"("rom": {"Bell": []})", "no place rom"),
           std::pair(R"("room": {"Bel": []})", "no node Bel"),
           std::pair(R"("room": {"Bell": [{"script": "Rin"}]})", "no Rin.lua"),
           std::pair(R"("room": {"Bell": [{"script": "Ring", "output": "Wall"}]})", "can't be Wall"),
       }) {
    EXPECT_TRUE(mistake(places).contains(words)) << mistake(places);
  }
  // The second line has the mistake, and the message names the script together with that line.
  WriteFile(source / "scripts/Ring.lua", "local ring = ...\nring = = 1");
  EXPECT_TRUE(mistake(right).contains("scripts/Ring.lua:2: unexpected symbol near '='")) << mistake(right);
}

TEST(PackWorld, NoticesWhatOneSeesIsOfBefore) {
  const TemporaryFolder folder;
  for (auto* file : {"old/scene.glb", "old/scene.json", "new/scene.glb", "new/scene.json", "global/scene.json"}) {
    Content::WriteFile(folder.path / file, "");
  }
  EXPECT_TRUE(Content::FindOldPictures(folder.path).empty());  // written one after the other, as by a checkout
  const auto picture = folder.path / "old/scene.glb";
  // A minute is enough to make the picture older than its scene.json, whereas the small gaps from
  // writing the files in turn are not.
  last_write_time(picture, last_write_time(picture) - std::chrono::minutes(1));
  EXPECT_EQ(Content::FindOldPictures(folder.path), std::vector<std::string>{"old"});
}

// Whatever numbers stand in a model, it is taken or refused.
TEST(PackWorld, RefusesModelsWhoseNumbersDontFit) {
  const TemporaryFolder folder;
  const auto file = folder.path / "scene.glb";
  // Builds a binary glTF with one triangle. Count and offset are strings so that numbers of any
  // size get into the JSON as they are, and node adds properties to the only node.
  const auto mistake = [&](const std::string& count, const std::string& offset, std::vector<float> numbers,
                           const std::string& node = "") -> std::string {
    std::string json = fmt::format(R"({{"asset": {{"version": "2.0"}}, "scenes": [{{"nodes": [0]}}], "nodes": [{{"mesh": 0{}}}],
      "meshes": [{{"primitives": [{{"attributes": {{"POSITION": 0}}, "indices": 1}}]}}], "buffers": [{{"byteLength": {}}}],
      "bufferViews": [{{"buffer": 0, "byteLength": 36}}, {{"buffer": 0, "byteOffset": 36, "byteLength": 12}}],
      "accessors": [{{"bufferView": 0, "componentType": 5126, "type": "VEC3", "count": {}, "byteOffset": {}}},
                    {{"bufferView": 1, "componentType": 5126, "type": "SCALAR", "count": 3}}]}})",
                                   node, numbers.size() * 4, count, offset);
    // Chunks of a binary glTF have lengths divisible by 4, and spaces fill up the JSON: 501 bytes
    // become 504.
    json.resize((json.size() + 3) / 4 * 4, ' ');
    // The first four bytes of the value as they lie in memory, which is the order the format wants
    // on a little-endian machine.
    const auto word = [](size_t value) { return std::string(reinterpret_cast<const char*>(&value), 4); };
    const std::string bytes(reinterpret_cast<const char*>(numbers.data()), numbers.size() * 4);
    // The 28 bytes are 12 for the file's header and 8 for the head of each of the two chunks. The
    // length given with BIN keeps its final zero byte, which a plain literal would lose.
    Content::WriteFile(file, "glTF" + word(2) + word(28 + json.size() + bytes.size()) + word(json.size()) + "JSON" + json +
                                 word(bytes.size()) + std::string("BIN\0", 4) + bytes);
    try {
      Content::WriteModel(file);
      return "";
    } catch (const Error& error) {
      return error.Message();
    }
  };
  // Nine numbers for three corners, 36 bytes, and then the three indices, 12 bytes. Hence place 4
  // below is the y of the second corner and place 10 the second index.
  const std::vector<float> triangle{0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 1, 2};
  const auto with = [&](size_t place, float number) {
    auto numbers = triangle;
    numbers[place] = number;
    return numbers;
  };
  EXPECT_EQ(mistake("3", "0", triangle), "");
  // This count is 2 to the power of 62. Times 12 bytes it wraps to 0 in 64 bits, so a plain
  // product would seem to fit.
  EXPECT_TRUE(mistake("4611686018427387904", "0", triangle).contains("don't fit"));
  // This offset is 8 less than 2 to the power of 64; added to 36 bytes it would wrap to 28 and
  // seem to fit.
  EXPECT_TRUE(mistake("3", "18446744073709551608", triangle).contains("don't fit"));
  EXPECT_TRUE(mistake("3", "0", with(4, 1e28f)).contains("km away"));
  // Comparisons with NAN are false, so it has to be refused as well as numbers that are too large.
  EXPECT_TRUE(mistake("3", "0", with(4, NAN)).contains("km away"));
  EXPECT_TRUE(mistake("3", "0", with(10, -1)).contains("no corner"));
  // A translation has three numbers; here the second and third are asked for in vain.
  EXPECT_TRUE(mistake("3", "0", triangle, R"(, "translation": [1])").contains("isn't there"));
}

}  // namespace Vaziza
