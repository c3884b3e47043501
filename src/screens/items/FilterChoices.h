#pragma once
#include "items/MyItemsFilter.h"

namespace Vaziza::UI {

// What can be chosen for one filter, whatever view offers it. The first choice is any.
struct FilterChoices {
  std::string Title{};
  std::vector<std::string> Texts{};
  std::function<int(const MyItemsFilterSettings&)> Get{};  // its place
  std::function<void(MyItemsFilterSettings&, int place)> Set{};

  // None for those that are no list: search, colours and what is only on or off. Clothing types are the caller's.
  static std::optional<FilterChoices> Of(MyItemsFilterType type, bool allowSkeleton = false,
                                         std::vector<ClothingType> clothingTypes = {});
};

}  // namespace Vaziza::UI
