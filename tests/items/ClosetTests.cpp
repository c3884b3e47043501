/*
 * Checks how a pet's look is edited before it is saved, and which closet tab a kind of clothing
 * belongs to. PetLook starts from a pet's equipped pieces, and Toggle puts pieces on or takes them
 * off. The difference from the pet becomes the lists of what to put on and take off, until Revert
 * drops it.
 */
#include "avatar/CharacterInventoryItem.h"
#include "avatar/ClothingDescriptor.h"
#include "avatar/Pet.h"
#include "items/ClosetCategory.h"
#include "items/InventoryManager.h"
#include "items/PetLook.h"

namespace Vaziza {

namespace {

Ref<CharacterInventoryItem> Make(const std::string& id, ClothingType type) {
  const ClothingEntity piece{.DescriptorId = id};
  return std::make_shared<CharacterInventoryItem>(ClothingDescriptor::MakeLocal(id, id, type, "cat"), piece, false, true);
}

}  // namespace

TEST(PetLook, KnowsWhatHasToBeSaved) {
  const auto hat = Make("hat", ClothingType::Hat), collar = Make("collar", ClothingType::Necklace);
  auto info = std::make_shared<PetInfo>();
  info->EquipItem(*hat);
  info->InventoryItems = {hat, collar};
  auto kind = std::make_shared<CharacterDescriptor>();
  kind->Id = "cat";
  const auto pet = std::make_shared<PetItem>(kind, ItemStack(), info);
  PetLook look(pet);
  int changes = 0;
  const auto counting = look.Changed.Add([&] { ++changes; });
  look.Toggle(collar);
  look.Toggle(hat);
  EXPECT_EQ(look.ToPutOn(), PetLook::Pieces{collar});
  EXPECT_EQ(look.ToTakeOff(), PetLook::Pieces{hat});
  // The collar has come and the hat has gone, so the edited pet still wears one piece.
  EXPECT_EQ(look.Entity()->Info->Equipped.size(), 1u);
  look.Toggle(hat);
  EXPECT_TRUE(look.ToTakeOff().empty());

  // A new name comes from elsewhere: the collar is still on.
  auto renamed = std::make_shared<PetInfo>(*info);
  renamed->DefaultName = "Marzipan";
  look.Update(std::make_shared<PetItem>(kind, ItemStack(), renamed), true);
  EXPECT_TRUE(look.IsWorn(*collar));
  EXPECT_TRUE(look.HasChanges());
  look.Revert();
  EXPECT_FALSE(look.IsWorn(*collar));
  EXPECT_FALSE(look.HasChanges());
  // Three toggles, the update and the revert make five signals.
  EXPECT_EQ(changes, 5);
  // The pet given to the look at the start is untouched by all the edits.
  EXPECT_TRUE(pet->Info->IsEquipped(*hat));
}

TEST(PetLook, HasRoomForSoMuch) {
  auto info = std::make_shared<PetInfo>();
  // Fills the pet up to its limit, so that one more piece of another type is refused and leaves no
  // change behind.
  for (int i = 0; i < InventoryManager::PetInventoryEquipLimit; ++i) {
    info->EquipItem(*Make(fmt::format("hat{}", i), ClothingType::Hat));
  }
  auto kind = std::make_shared<CharacterDescriptor>();
  kind->Id = "cat";
  PetLook look(std::make_shared<PetItem>(kind, ItemStack(), info));
  EXPECT_FALSE(look.Toggle(Make("collar", ClothingType::Necklace)));
  EXPECT_FALSE(look.HasChanges());
}

TEST(ClosetTabs, FollowTheKindOfClothes) {
  EXPECT_EQ(ToMyClosetTab(ClothingType::Eyebrow), MyClosetTab::Brows);
  EXPECT_EQ(ToMyClosetTab(ClothingType::FaceHair), MyClosetTab::FacialHair);
  EXPECT_EQ(ToMyClosetTab(ClothingType::Jacket), MyClosetTab::Accessories);
}

}  // namespace Vaziza
