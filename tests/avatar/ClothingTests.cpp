/*
 * Checks what clothing brings to a character: styles, the place of the face and changes to a
 * skeleton. The first test reads a jacket from the content, while the others build a small
 * clothing buffer with FlatBuffers and give it to ClothingAsset with an empty archive. Such an
 * asset reaches the code under test either through the asset manager, under the id it is looked up
 * by, or directly in a CharacterDrawing.
 */
#include "avatar/AvatarFixture.h"
#include "avatar/CharacterAsset.h"
#include "avatar/CharacterContent_generated.h"
#include "avatar/CharacterDescriptor.h"
#include "avatar/CharacterDrawing.h"
#include "avatar/CharacterSkeleton.h"
#include "avatar/ClothingAsset.h"
#include "avatar/Outfit.h"
#include "content/IAssetManager.h"
#include "content/NativeZipArchive.h"
#include "core/HashBuilder.h"
#include "items/IDescriptors.h"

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
  // Styles count from 0 and the jacket has two, so 2 is the first that is missing.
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
  // Held to the end of the test, so that the asset from make is still alive when LoadFaceOffset
  // asks for this id.
  const auto held = Await([&] { return Module::Get<IAssetManager>().LoadAssetAsync<ClothingAsset>("humanoid-size-slim", make); });
  EXPECT_EQ(find("humanoid-size-slim"), (Vector2{0.1f, 0.2f}));
}

// What lies on a skeleton of its own changes that, and the body stays as it is.
TEST_F(AvatarFixture, ClothesChangeTheSkeletonTheyBring) {
  auto kind = std::make_shared<CharacterDescriptor>();
  kind->Id = "cat";
  // Remembered before find asks for the cat's skeleton by this id.
  Module::Get<IDescriptors>().Remember(std::move(kind));
  auto find = [&](std::string id) {
    return Await([=] { return Module::Get<IAssetManager>().LoadAssetAsync<CharacterSkeleton>(id); });
  };
  flatbuffers::FlatBufferBuilder out;
  const fbs::content::Attribute rate(int(CharacterAttributeType::IdleBreakRateMax), 3);
  const auto attributes = out.CreateVectorOfStructs(&rate, 1);
  // Strings, vectors and nested tables have to be finished before ClothingBuilder opens its table;
  // FlatBuffers does not allow building them inside it.
  const std::vector scales{fbs::content::CreateBoneScaleDirect(out, "tail", 2),
                           fbs::content::CreateBoneScaleDirect(out, "head", 2)};
  const auto boneScales = out.CreateVector(scales);
  const auto skeleton = out.CreateString("cat");
  fbs::content::ClothingBuilder stole(out);
  stole.add_item_skeleton_id(skeleton);
  stole.add_attributes(attributes);
  stole.add_bone_scales(boneScales);
  out.Finish(stole.Finish());

  CharacterDrawing drawing;
  // The order gives the indexes used below: 0 for the humanoid, 1 for the cat.
  drawing.Skeletons = {find(std::string(CharacterSkeleton::HumanoidId)), find("cat")};
  drawing.Clothes = {std::make_shared<ClothingAsset>(out.GetBufferSpan(), NativeZipArchive(std::vector<uint8_t>()))};
  const CharacterAsset asset(drawing, CharacterSide::Front, ImageQuality::Minimal, nullptr);
  auto rateOf = [&](size_t index) {
    return FindAttribute(asset.Attributes(index), CharacterAttributeType::IdleBreakRateMax);
  };
  EXPECT_EQ(rateOf(0), FindAttribute(drawing.Skeletons[0]->Attributes(), CharacterAttributeType::IdleBreakRateMax));
  EXPECT_EQ(rateOf(1), 3);
  auto sizeOf = [&](size_t index, std::string_view bone) {
    // Each skeleton turns the bone's name into an id of its own, so the head of one is not taken
    // for the head of the other.
    const auto id = drawing.Skeletons[index]->ToRuntimeId(HashBuilder::Hash32(bone));
    return asset.Bones()[size_t(asset.FindBone(id))].Size;
  };
  EXPECT_EQ(sizeOf(1, "tail"), 2);
  // The stole doubles a head too, but the humanoid's keeps its size of 1.
  EXPECT_EQ(sizeOf(0, "head"), 1);
}

}  // namespace Vaziza
