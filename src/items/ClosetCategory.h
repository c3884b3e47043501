#pragma once
#include "items/ClothingType.h"

namespace Vaziza {

// The tabs of what the user has.
enum class MyClosetTab {
  NFT, Looks, Pets, All, Tops, Bottoms, OnePiece, Auras, Accessories, Shoes, Skin, HairFront, HairBack, Eyes, Brows,
  Nose, Mouth, Freckles, FacialHair,
};
std::optional<MyClosetTab> ToMyClosetTab(ClothingType type);  // none: it is on none of them

// What the shop offers in the closet, as the servers sort it.
struct ClosetCategory {
  struct Subcategory {
    std::string DisplayName, Id, CategoryId;
  };
  explicit ClosetCategory(const fbs::networking::socket::shop::closet::ClosetCategory& table);

  const std::string DisplayName, Id;
  const std::vector<Subcategory> Subcategories;
};

}  // namespace Vaziza
