/*
 * Builds clothing descriptors and a zip archive in memory, then checks the render data derived
 * from them and how such clothes load and draw. Told::Read turns plain values into a serialized
 * descriptor; the first test looks at the resulting RenderData without any server. The second
 * serves the archive from a local server, registers the descriptors by id and loads them through
 * the cached path. RemoteEnvironment::Current outlives the test, so it is exchanged at the start
 * and put back at the end.
 */
#include "avatar/LegacyClothing.h"

#include "avatar/AvatarFixture.h"
#include "avatar/CharacterContent_generated.h"
#include "avatar/CharacterDrawing.h"
#include "avatar/ClothingAsset.h"
#include "avatar/ClothingDescriptor.h"
#include "content/IAssetManager.h"
#include "items/IDescriptors.h"
#include "net/RemoteEnvironment.h"

namespace Vaziza {

namespace {

using Data = LegacyClothingRenderData;

// What a server tells of clothes without a bundle.
struct Told {
  ClothingType type;
  std::vector<std::array<const char*, 4>> attachments;  // bone, slot, file, name
  std::vector<std::vector<std::string>> palettes{};
  std::vector<std::string> extended{}, hidden{};
  std::vector<Data::ItemColorDependency> dependencies{};

  // Strings and vectors are written first and their offsets kept, because FlatBuffers demands that
  // children are finished before the table that refers to them.
  Ref<const ClothingDescriptor> Read(const char* id) const {
    flatbuffers::FlatBufferBuilder out;
    std::vector<flatbuffers::Offset<fbs::clothing::SkinAttachment>> art;
    for (auto& [bone, slot, file, name] : attachments) {
      art.push_back(fbs::clothing::CreateSkinAttachment(out, out.CreateString(bone), out.CreateString(slot),
                                                        out.CreateString(file), out.CreateString(name)));
    }
    std::vector<flatbuffers::Offset<fbs::item::ItemColorPalette>> rows;
    for (auto& row : palettes) {
      rows.push_back(fbs::item::CreateItemColorPalette(out, out.CreateVectorOfStrings(row)));
    }
    std::vector<flatbuffers::Offset<fbs::item::DependentColors>> links;
    for (auto& [other, source, target] : dependencies) {
      links.push_back(fbs::item::CreateDependentColors(out, other, int16_t(source), int16_t(target)));
    }
    const auto all = out.CreateVector(rows);
    const auto linked = out.CreateVector(links);
    const auto color = fbs::item::CreateItemColor(out, all, linked, out.CreateVectorOfStrings(extended));
    const auto name = out.CreateString(id);
    const auto front = out.CreateVector(art);
    const auto parts = out.CreateVectorOfStrings(hidden);
    // While this table is open only ready offsets may be added: creating a string or vector now
    // would break the nesting rule of the builder.
    fbs::clothing::ClothingDescriptorBuilder clothing(out);
    clothing.add_id(name);
    clothing.add_type(type);
    clothing.add_color(color);
    clothing.add_front_skin_attachments(front);
    clothing.add_hidden_skin_parts(parts);
    out.Finish(clothing.Finish());
    // The buffer belongs to out and is freed on return, so the descriptor must not keep pointers
    // into it.
    return ClothingDescriptor::Read(*flatbuffers::GetRoot<fbs::clothing::ClothingDescriptor>(out.GetBufferPointer()));
  }
};

// A zip file whose entries are not compressed.
std::string Zip(const std::vector<std::pair<std::string, std::string>>& files) {
  // Local headers with their contents gather in all, the central directory in list; a zip file
  // wants the directory behind the last entry.
  std::string all, list;
  // Writes numbers with the lowest byte first: {0x04034B50, 4} becomes 50 4B 03 04.
  auto put = [](std::string& out, std::initializer_list<std::pair<uint64_t, int>> numbers) {
    for (auto [number, bytes] : numbers) {
      for (int i = 0; i < bytes; ++i) out += char(number >> 8 * i);
    }
  };
  for (auto& [name, content] : files) {
    // CRC-32 bit by bit, lowest bit first. It starts with all ones and has to be inverted at the
    // end, hence ~check below.
    uint32_t check = ~0u;
    for (uint8_t byte : content) {
      check ^= byte;
      for (int i = 0; i < 8; ++i) check = check >> 1 ^ (check & 1 ? 0xEDB88320 : 0);
    }
    // Taken before the entry is appended, since the directory must point to where the local header
    // begins: 0 for the first file.
    const auto size = uint32_t(content.size()), start = uint32_t(all.size());
    // The 26 bytes that local and central headers have in common. Method 0 means stored, so the
    // packed and the full size are the same number.
    auto describe = [&](std::string& out) {
      put(out, {{20, 2}, {0, 8}, {~check, 4}, {size, 4}, {size, 4}, {uint32_t(name.size()), 2}, {0, 2}});
    };
    put(all, {{0x04034B50, 4}});
    describe(all);
    all += name + content;
    put(list, {{0x02014B50, 4}, {20, 2}});
    describe(list);
    put(list, {{0, 6}, {0, 4}, {start, 4}});
    list += name;
  }
  // This start is the offset of the directory and has to be taken before list is appended. The
  // count is written twice, for this disk and for the whole archive.
  const auto count = uint32_t(files.size()), start = uint32_t(all.size());
  all += list;
  put(all, {{0x06054B50, 4}, {0, 4}, {count, 2}, {count, 2}, {uint32_t(list.size()), 4}, {start, 4}, {0, 2}});
  return all;
}

// Cuts off what follows the first six digits, so expectations name red, green and blue alone.
std::vector<std::string> Names(std::span<const Color32> colors) {
  std::vector<std::string> names;
  for (auto& color : colors) names.push_back(ToHex(color).substr(0, 6));
  return names;
}

using LegacyClothing = AvatarFixture;

}  // namespace

TEST(LegacyClothingData, ColorsFollowWhatElseIsWorn) {
  using enum ClothingType;
  auto columns = [](const auto& dependencies) {
    std::vector<std::pair<int, int>> all;
    for (auto& each : dependencies) all.emplace_back(each.Source, each.Target);
    return all;
  };
  using Columns = std::vector<std::pair<int, int>>;
  const decltype(Told::attachments) art{{"CoreBody", "Face", "a.svg", "HappyMouth"}};

  // No dependencies are told here, so the pairs expected below come from the type Mouth. The
  // unchosen ones begin with the same two pairs and add four.
  const auto mouth = Told{.type = Mouth, .attachments = art}.Read("mouth")->RenderData;
  EXPECT_EQ(columns(mouth->Dependencies), (Columns{{2, 0}, {3, 1}}));
  EXPECT_EQ(columns(mouth->DependenciesUnchosen), (Columns{{2, 0}, {3, 1}, {0, 2}, {0, 3}, {3, 4}, {2, 5}}));
  // The told slot Face gives way to Mouth, and the bone CoreBody gets the ending -Bone.
  EXPECT_EQ(mouth->Attachments[0][0].Slot, "Mouth");
  EXPECT_EQ(mouth->Attachments[0][0].Bone, "CoreBody-Bone");
  // The told targets 1, 1 and 4 come out as 0, 1 and 2, by position, so the repeated target is not
  // merged; the sources stay as told.
  const Told twice{.type = Hat, .attachments = art, .dependencies = {{Body, 5, 1}, {Body, 6, 1}, {Body, 7, 4}}};
  EXPECT_EQ(columns(twice.Read("hat")->RenderData->Dependencies), (Columns{{5, 0}, {6, 1}, {7, 2}}));
  // Without attachments there is nothing to draw, and the render data stays null.
  EXPECT_EQ(Told{.type = Hat}.Read("hat")->RenderData, nullptr);

  // An eye with all usual colours is coloured as the skeleton says, and has the others besides.
  const std::vector<std::string> usual{"F4D5BF", "E6BBA8", "B37E78", "3FA2FF"};
  auto more = usual, less = usual;
  // The word that is no colour comes out as white, FFFFFF, instead of being dropped.
  more.insert(more.end(), {"112233", "what"});
  less[0] = "112233";
  less.push_back("445566");
  const auto extended = Told{.type = Eye, .attachments = art, .palettes = {more}}.Read("eye")->RenderData;
  EXPECT_TRUE(extended->Palettes.empty());
  EXPECT_EQ(Names(extended->ExtendedPalette), (std::vector<std::string>{"112233", "FFFFFF"}));
  // With F4D5BF replaced, the five colours no longer hold all the usual ones, so both rows stay
  // palettes and nothing is extended. The short F00 is read as FF0000.
  const auto own = Told{.type = Eye, .attachments = art, .palettes = {less, {"F00"}}}.Read("eye")->RenderData;
  EXPECT_EQ(own->Palettes.size(), 2);
  EXPECT_EQ(Names(own->Palettes[1]).front(), "FF0000");
  EXPECT_TRUE(own->ExtendedPalette.empty());

  // With no colours at hand, -1 and -2 fall back to E6BBA8 and B37E78, the second and third usual
  // colours above; -3 has no fallback.
  auto missing = [](int column) { return Data::GetColor({}, column, Mouth); };
  EXPECT_EQ(missing(-1), (Color32{0xE6, 0xBB, 0xA8}));
  EXPECT_EQ(missing(-2), (Color32{0xB3, 0x7E, 0x78}));
  EXPECT_EQ(missing(-3), std::nullopt);
}

// The art comes from the server, lies where the skeleton has room for it, and is drawn in the colours that were chosen.
TEST_F(LegacyClothing, IsWorn) {
  const auto crown = Await([] { return ClothingAsset::LoadCachedAsync("hat-crown", ImageQuality::Ultra, 0); });
  // Borrowed from a crown that loads already, so the told art lands in a slot that exists. The
  // Told values below keep its c_str(), so it must stay unchanged until they are read.
  const std::string slot = crown->Slots(CharacterSide::Front)[0].Slot;
  const std::string red =
      R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 9 9"><path fill="#FF0000" d="M0 0H9V9H0z"/></svg>)";
  // The handler looks at this on each request, so flipping it mends the archive without a new
  // route. The answer is 200 either way: the failure has to come from the content.
  std::atomic<bool> isDamaged = true;
  server.Route("/avatar/", [&](const Engine::ServerRequest&) {
    return Engine::MakeAnswer(200, isDamaged ? "half" : Zip({{"hat.svg", red}}));
  });
  const auto before = std::exchange(RemoteEnvironment::Current,
                                    RemoteEnvironment::Instantiate("test", server.Address("/"), "", ""));
  // An object does the restoring because a failed ASSERT leaves the test early.
  const Connection after([&] { RemoteEnvironment::Current = before; });

  const std::vector<std::vector<std::string>> colors{{"FF0000"}, {"0000FF"}};
  // The archive has no gone.svg, so that attachment is left out and one slot remains, without
  // failing the whole hat.
  const Told hat{.type = ClothingType::Hat,
                 .attachments = {{"Head", slot.c_str(), "hat.svg", "brim"}, {"Head", slot.c_str(), "gone.svg", ""}},
                 .palettes = colors,
                 .hidden = {"Hand", "-Arm"}};
  // Its own palette is red, but its column 0 follows column 0 of the hat.
  const Told ribbon{.type = ClothingType::Glasses,
                    .attachments = {{"Head", slot.c_str(), "hat.svg", "ribbon"}},
                    .palettes = {{"FF0000"}},
                    .dependencies = {{ClothingType::Hat, 0, 0}}};
  Module::Get<IDescriptors>().Remember(hat.Read("hat3"));
  Module::Get<IDescriptors>().Remember(ribbon.Read("ribbon3"));

  auto load = [&] { return Await([] { return ClothingAsset::LoadCachedAsync("hat3", ImageQuality::Minimal, 0); }); };
  EXPECT_THROW(load(), AssetLoadException);
  isDamaged = false;
  // The same id loads now, so the earlier failure was not kept in the cache.
  const auto asset = load();
  ASSERT_EQ(asset->Slots(CharacterSide::Front).size(), 1);
  EXPECT_TRUE(asset->Slots(CharacterSide::Front)[0].IsCalled("HEAD"));
  std::map<std::string, fbs::content::SlotVisibility> options;
  for (auto* option : *asset->Data().slot_options()) options[option->name()->str()] = option->visibility();
  using enum fbs::content::SlotVisibility;
  // Hand is hidden as told, while the minus of -Arm turns it into Show. The four hair entries were
  // not told and are added for this hat.
  EXPECT_EQ(options, (decltype(options){{"Hand", Hide}, {"Arm", Show}, {"HairFront", Hide}, {"HairLeftShoulder", Hide},
                                        {"HairRightShoulder", Hide}, {"HairBack", Hide}}));

  const Outfit outfit({{.DescriptorId = "hat3", .ColorId = 1}, {.DescriptorId = "ribbon3", .ColorId = 0}});
  const auto drawing = Await([&] { return CharacterDrawing::LoadAsync({.Outfit = outfit}, {}); });
  int blue = 0;
  for (auto& drawn : drawing.Slots) {
    for (auto& swap : std::span(drawn.colorSwaps, size_t(drawn.colorSwapCount))) {
      blue += swap.from == Color32{255, 0, 0} && swap.to == Color32{0, 0, 255};
    }
  }
  // One swap from red to blue belongs to the hat, whose ColorId 1 picks 0000FF, and one to the
  // ribbon, which takes the colour over from it.
  EXPECT_EQ(blue, 2);
}

}  // namespace Vaziza
