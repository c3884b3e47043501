#pragma once
#include "items/ClothingType.h"
#include "items/CurrencyCost.h"
#include "items/ItemTypes.h"
#include "l10n/LocalizedString.h"
#include "social/FilterTypes.h"

namespace Vaziza {

class WireBuilder;

namespace Shop {

enum class MarketplaceCategoryType { All, Avatar, Emotes, Pets, Furniture, Background, Sets };
constexpr int MarketplaceCategoryTypeCount = static_cast<int>(MarketplaceCategoryType::Sets) + 1;
LocalizedString DisplayName(MarketplaceCategoryType category);
std::string_view IconClass(MarketplaceCategoryType category);

using MarketplaceSortOption = fbs::networking::socket::shop::marketplace::SortOption;
LocalizedString DisplayName(MarketplaceSortOption option);

// What somebody looks for. A new one leaves nothing out.
struct MarketplaceFilter {
  std::string Query{};
  std::vector<MarketplaceCategoryType> Categories{};  // none: all
  MarketplaceSortOption SortBy = MarketplaceSortOption::NewestFirst;
  std::vector<ItemRarity> Rarities{};  // none: all
  ClothingGroupType ClothingGroup = ClothingGroupType::All;
  std::optional<ClothingType> ClothingSubtype{};
  std::optional<fbs::furniture::FurnitureType> FurnitureType{};
  std::vector<FilterTypes::ColorType> Colors{};  // none: all
  std::optional<CurrencyCost> MinPrice{}, MaxPrice{};

  bool Has(MarketplaceCategoryType category) const { return std::ranges::count(Categories, category) > 0; }
  bool IsOnly(MarketplaceCategoryType category) const { return Categories == std::vector{category}; }
  // What only some categories have goes when others are chosen.
  void SetCategories(std::vector<MarketplaceCategoryType> categories);
  void SetClothingGroup(ClothingGroupType group);
  std::vector<ClothingType> ClothingTypes() const;  // none: clothes are left out, or nothing is
  friend bool operator==(const MarketplaceFilter&, const MarketplaceFilter&) = default;

  flatbuffers::Offset<fbs::networking::socket::shop::marketplace::GetMarketplaceItemsRequest> Serialize(
      WireBuilder& builder, uint8_t page, const std::string& searchAfter) const;
};

}  // namespace Shop

}  // namespace Vaziza
