#include "avatar/CharacterInventoryItem.h"
#include "avatar/ClothingDescriptor.h"
#include "avatar/Pet.h"
#include "items/ClosetCategory.h"
#include "items/ClosetOutfitProvider.h"

namespace Vaziza {

namespace {

Ref<CharacterInventoryItem> Make(const std::string& id, ClothingType type) {
  const ClothingEntity piece{.DescriptorId = id};
  return std::make_shared<CharacterInventoryItem>(ClothingDescriptor::MakeLocal(id, id, type, "cat"), piece, false, true);
}

}  // namespace

TEST(ClosetPet, ChangesCanBeUndone) {
  const auto hat = Make("hat", ClothingType::Hat), collar = Make("collar", ClothingType::Necklace);
  const auto pet = std::make_shared<PetEntity>("cat", std::make_shared<PetInfo>());
  ClosetOutfitProvider closet(Outfit({}, pet));
  int changes = 0;
  const auto counting = closet.PetOutfitUpdated.Add([&] { ++changes; });
  closet.SetPetInventoryOpen(true);
  closet.SelectPetInventoryItem(hat);
  closet.SelectPetInventoryItem(collar);
  closet.SelectPetInventoryItem(hat);
  EXPECT_FALSE(closet.IsUsingPetItem(*hat));
  closet.Undo();
  EXPECT_TRUE(closet.IsUsingPetItem(*hat));
  EXPECT_TRUE(pet->Info->Equipped.empty());
  closet.UndoAll();
  EXPECT_FALSE(closet.IsUsingPetItem(*collar));
  EXPECT_EQ(changes, 6);
  closet.SelectPetInventoryItem(hat);
  closet.SetPetInventoryOpen(false);
  EXPECT_FALSE(closet.HasUndo());
  EXPECT_TRUE(closet.IsUsingPetItem(*hat));
}

TEST(ClosetTabs, FollowTheKindOfClothes) {
  EXPECT_EQ(ToMyClosetTab(ClothingType::Eyebrow), MyClosetTab::Brows);
  EXPECT_EQ(ToMyClosetTab(ClothingType::FaceHair), MyClosetTab::FacialHair);
  EXPECT_EQ(ToMyClosetTab(ClothingType::Jacket), MyClosetTab::Accessories);
}

}  // namespace Vaziza
