#include "avatar/AvatarFixture.h"
#include "avatar/ClothingAsset.h"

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

}  // namespace Vaziza
