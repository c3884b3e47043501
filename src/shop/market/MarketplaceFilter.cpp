/*
 * Gathers the choices of a market search, writes them into a request, and gives categories and
 * sort options their texts and icons. The setters clear narrower choices that no longer fit, and
 * Serialize relies on that: it sends what is set, with a filter for each chosen category and none
 * for the others.
 */
#include "shop/market/MarketplaceFilter.h"

#include "core/Constants.h"
#include "l10n/strings/shop/market.h"
#include "net/WireBuilder.h"

namespace Vaziza::Shop {

namespace market = fbs::networking::socket::shop::marketplace;
using enum MarketplaceCategoryType;

LocalizedString DisplayName(MarketplaceCategoryType category) {
  // There is no default, so that a compiler can warn when a new category has no text. The return
  // below is for values outside the enum.
  switch (category) {
    case All: return Strings::all;
    case Avatar: return Strings::avatar;
    case Emotes: return Strings::emotes;
    case Pets: return Strings::pets;
    case Furniture: return Strings::furniture;
    case Background: return Strings::background;
    case Sets: return Strings::sets;
  }
  return {};
}

std::string_view IconClass(MarketplaceCategoryType category) {
  switch (category) {
    // No icon at all, as for an unknown value, so callers have to cope with an empty class.
    case All: return "";
    case Avatar: return "icon-closet";
    case Emotes: return "icon-emotes";
    case Pets: return "icon-inventory-pets";
    case Furniture: return "icon-inventory-furniture";
    case Background: return "icon-inventory-background";
    case Sets: return "icon-inventory-sets";
  }
  return "";
}

LocalizedString DisplayName(MarketplaceSortOption option) {
  switch (option) {
    case MarketplaceSortOption::NewestFirst: return Strings::newest_first;
    case MarketplaceSortOption::OldestFirst: return Strings::oldest_first;
    case MarketplaceSortOption::LowestPriceFirst: return Strings::price_low_to_high;
    case MarketplaceSortOption::HighestPriceFirst: return Strings::price_high_to_low;
  }
  return {};
}

void MarketplaceFilter::SetCategories(std::vector<MarketplaceCategoryType> categories) {
  Categories = std::move(categories);
  // All isn't stored next to others: {All, Pets} becomes {Pets}, and {All} alone an empty list.
  std::erase(Categories, All);
  // Goes through the setter because that drops the subtype as well. Text, rarities, prices and
  // order are kept, as they fit any category.
  SetClothingGroup(ClothingGroupType::All);
  FurnitureType.reset();
  Colors.clear();
}

void MarketplaceFilter::SetClothingGroup(ClothingGroupType group) {
  ClothingGroup = group;
  // ClothingTypes prefers the subtype to the group, so one left over from the former group would
  // hide the new choice.
  ClothingSubtype.reset();
}

// The narrowest choice wins: the subtype, then the group, then all groups.
std::vector<ClothingType> MarketplaceFilter::ClothingTypes() const {
  if (!Has(Avatar)) return {};
  if (ClothingSubtype) return {*ClothingSubtype};
  if (ClothingGroup != ClothingGroupType::All) return ToClothingTypes(ClothingGroup);
  std::vector<ClothingType> types;
  // Every group is written out, because Serialize takes an empty list to mean that no clothes are
  // wanted.
  for (auto group : Constants::FilterTypeGroups) {
    for (auto type : ToClothingTypes(group)) types.push_back(type);
  }
  return types;
}

flatbuffers::Offset<market::GetMarketplaceItemsRequest> MarketplaceFilter::Serialize(
    WireBuilder& builder, uint8_t page, const std::string& searchAfter) const {
  const auto name = builder.Text(Query), after = searchAfter.empty() ? flatbuffers::Offset<flatbuffers::String>()
                                                                      : builder.Text(searchAfter);
  // With no rarity chosen, the list holds a single None instead of being empty.
  const auto rarities = builder->CreateVector(Rarities.empty() ? std::vector{ItemRarity::None} : Rarities);
  std::vector<fbs::item::ColorTag> tags;
  for (auto color : Colors) {
    // A color without a tag is skipped.
    if (const auto tag = FilterTypes::ToColorTag(color)) tags.push_back(*tag);
  }
  const auto colors = builder->CreateVector(tags);
  const auto types = ClothingTypes();
  const auto clothes = types.empty() ? flatbuffers::Offset<market::ClothesFilter>()
                                     : market::CreateClothesFilter(builder, builder->CreateVector(types));
  flatbuffers::Offset<market::FurnitureFilter> furniture;
  if (Has(Furniture)) {
    std::vector<fbs::furniture::FurnitureType> subtypes;
    // Without a type the list stays empty but the filter is still sent, so furniture as a whole
    // remains chosen.
    if (FurnitureType) subtypes.push_back(*FurnitureType);
    furniture = market::CreateFurnitureFilter(builder, builder->CreateVector(subtypes));
  }
  const auto emotes = Has(Emotes) ? market::CreateEmotesFilter(builder) : flatbuffers::Offset<market::EmotesFilter>();
  const auto pets = Has(Pets) ? market::CreatePetsFilter(builder) : flatbuffers::Offset<market::PetsFilter>();
  const auto backgrounds = Has(Background) ? market::CreateProfileBackgroundsFilter(builder)
                                           : flatbuffers::Offset<market::ProfileBackgroundsFilter>();
  const auto sets = Has(Sets) ? market::CreateSetsFilter(builder) : flatbuffers::Offset<market::SetsFilter>();
  const auto price = [&](const std::optional<CurrencyCost>& cost) {
    return cost ? cost->Serialize(builder) : flatbuffers::Offset<fbs::item::CurrencyCost>();
  };
  const auto min = price(MinPrice), max = price(MaxPrice);
  // All parts are finished by now, as the request can't have others built inside it. The arguments
  // go by position: min and max share a type, as do name and after, so the compiler won't notice
  // if they are swapped.
  return market::CreateGetMarketplaceItemsRequest(builder, name, rarities, colors, page, clothes, furniture, emotes, pets,
                                                  min, max, SortBy, after, backgrounds, sets);
}

}  // namespace Vaziza::Shop
