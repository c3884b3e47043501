#include "avatar/AvatarFixture.h"
#include "avatar/CharacterContent_generated.h"
#include "avatar/ClothingAsset.h"
#include "avatar/Outfit.h"
#include "content/IAssetManager.h"
#include "content/NativeZipArchive.h"

namespace Vaziza {

TEST_F(AvatarFixture, ClothesComeInSeveralStyles) {
  auto load = [&](uint32_t style) {
    return Await([=] { return ClothingAsset::LoadCachedAsync("jacket-denim", ImageQuality::Standard, style); });
  };
  auto hasCollar = [](const ClothingAsset& jacket) {
    return std::ranges::any_of(jacket.Slots(CharacterSide::Front), [](auto& slot) { return slot.Slot == "collar"; });
  };
  EXPECT_TRUE(hasCollar(*load(0)));
  EXPECT_FALSE(hasCollar(*load(1)));
  EXPECT_THROW(load(2), Error);
}

// Whoever looks at the face of a taller one looks higher. Those that come with the program have it where all have it.
TEST_F(AvatarFixture, BodiesMayHaveTheirFaceElsewhere) {
  const auto find = [&](std::string size) {
    return Await([&] { return LoadFaceOffset(Outfit({{.DescriptorId = size}})); });
  };
  EXPECT_EQ(find("humanoid-size-round"), Vector2());
  const auto make = []() -> Task<std::unique_ptr<Asset>> {
    flatbuffers::FlatBufferBuilder out;
    const fbs::content::Vec2 offset(0.1f, 0.2f);
    fbs::content::ClothingBuilder size(out);
    size.add_face_offset(&offset);
    out.Finish(size.Finish());
    co_return std::make_unique<ClothingAsset>(out.GetBufferSpan(), NativeZipArchive(std::vector<uint8_t>()));
  };
  const auto held = Await([&] { return Module::Get<IAssetManager>().LoadAssetAsync<ClothingAsset>("humanoid-size-slim", make); });
  EXPECT_EQ(find("humanoid-size-slim"), (Vector2{0.1f, 0.2f}));
}

}  // namespace Vaziza
