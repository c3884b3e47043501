/*
 * Turns a filter type into a title, a list of texts and two functions that translate between a
 * place in that list and the filter settings. Of picks the builder: Numbered where the enum's
 * value is itself the place, OneOf where a list of values stands behind an optional field,
 * SubTypes where the choice is kept per clothing group. Only the place links a text to its value,
 * so both must stay in the same order. Get and Set hold copies of the lists they were built from
 * and can outlive the call to Of.
 */
#include "screens/items/FilterChoices.h"

#include "core/Constants.h"
#include "l10n/strings/screens/items.h"
#include "world2d/furniture/FurnitureDescriptor.h"

namespace Vaziza::UI {

namespace {

// Their numbers are their places.
template <class E>
FilterChoices Numbered(std::string title, std::vector<std::string> texts, E MyItemsFilterSettings::* field) {
  // The texts have to follow the enum's values from 0 on without gaps, since Set casts the place
  // as it is: place 2 becomes E(2).
  return {.Title = std::move(title),
          .Texts = std::move(texts),
          .Get = [field](auto& settings) { return int(settings.*field); },
          .Set = [field](auto& settings, int place) { settings.*field = E(place); }};
}

// One of them, or none at all.
template <class T>
FilterChoices OneOf(std::string title, std::vector<std::string> texts, std::vector<T> values,
                    std::optional<T> MyItemsFilterSettings::* field) {
  // The added text takes place 0 and moves the others up by one against the values: values[0] is
  // place 1.
  texts.insert(texts.begin(), Strings::all);
  return {.Title = std::move(title),
          .Texts = std::move(texts),
          .Get = [=](auto& settings) {
            // An unset field equals none of the values and so gives 0, as does a value that the
            // list doesn't have. In a list of A, B and C, B is found at 1 and gives place 2.
            const auto found = std::ranges::find(values, settings.*field);
            return found == values.end() ? 0 : int(found - values.begin()) + 1;
          },
          .Set = [=](auto& settings, int place) {
            // The way back: place 2 stores values[1], and place 0 empties the field.
            settings.*field = place == 0 ? std::nullopt : std::optional(values[size_t(place) - 1]);
          }};
}

std::string NameOf(ClothingType type) {
  // A type that isn't among the subtypes of its own group goes by the name of the group.
  const auto group = ToClothingGroupType(type);
  for (auto& [each, name] : SubTypesOf(group)) {
    if (each == type) return name;
  }
  return DisplayName(group);
}

FilterChoices SubTypes(ClothingGroupType group) {
  FilterChoices choices{.Title = Strings::subtype, .Texts = {Strings::all}};
  // Filled in the same loop as the texts, which start with one more entry: the text at place n
  // belongs to types[n - 1].
  std::vector<ClothingType> types;
  for (auto& [type, name] : SubTypesOf(group)) {
    types.push_back(type);
    choices.Texts.push_back(name);
  }
  choices.Get = [=](auto& settings) {
    const auto chosen = settings.SubTypes.find(group);
    return chosen == settings.SubTypes.end() ? 0 : int(std::ranges::find(types, chosen->second) - types.begin()) + 1;
  };
  choices.Set = [=](auto& settings, int place) {
    // Erasing makes a missing entry the one sign of no choice, which is what Get looks for.
    // Choices made for other groups stay.
    if (place == 0) settings.SubTypes.erase(group);
    else settings.SubTypes[group] = types[size_t(place) - 1];
  };
  return choices;
}

}  // namespace

std::optional<FilterChoices> FilterChoices::Of(MyItemsFilterType type, bool allowSkeleton,
                                               std::vector<ClothingType> clothingTypes) {
  using enum MyItemsFilterType;
  switch (type) {
    case Search:
    case Color:
    case Favorites:
    case AccountBound: return std::nullopt;
    case Rarity:
      return Numbered(Strings::rarity,
                      {Strings::all, Strings::rarity_common, Strings::rarity_uncommon, Strings::rarity_rare,
                       Strings::rarity_epic, Strings::rarity_legendary, Strings::rarity_mythical},
                      &MyItemsFilterSettings::SelectedRarity);
    case Sort: {
      std::vector<std::string> texts{Strings::newest_first, Strings::oldest_first, Strings::rarity, Strings::quantity};
      // Goes last, so that the places of the other four are the same whether it is offered or not.
      if (allowSkeleton) texts.push_back(Strings::skeleton);
      return Numbered(Strings::sort_title, std::move(texts), &MyItemsFilterSettings::SelectedSortOption);
    }
    case Gender:
      return Numbered(Strings::gender_title, {Strings::all, Strings::gender_masculine, Strings::gender_feminine},
                      &MyItemsFilterSettings::SelectedGender);
    case ConsumableType:
      return Numbered(Strings::type,
                      {Strings::all, Strings::consumable_type_containerdefault, Strings::consumable_type_containerlootbox,
                       Strings::consumable_type_containergift, Strings::consumable_type_currency,
                       Strings::consumable_type_containerhatchable},
                      &MyItemsFilterSettings::ConsumableType);
    case RecyclingType:
      return Numbered(Strings::recycle, {Strings::all, Strings::threads, Strings::bubbles},
                      &MyItemsFilterSettings::RecyclingType);
    case ClothingGroupType: {
      FilterChoices choices{.Title = Strings::type};
      // No text is put in front here: a place is directly an index into FilterTypeGroups, and both
      // functions below count on that.
      for (auto group : Constants::FilterTypeGroups) choices.Texts.push_back(DisplayName(group));
      choices.Get = [](auto& settings) {
        const auto& groups = Constants::FilterTypeGroups;
        return int(std::ranges::find(groups, settings.SelectedClothingGroup) - groups.begin());
      };
      choices.Set = [](auto& settings, int place) {
        settings.SelectedClothingGroup = Constants::FilterTypeGroups[size_t(place)];
      };
      return choices;
    }
    case ClothingType: {
      std::vector<std::string> texts;
      // The names are read before the next statement moves the types away.
      for (auto each : clothingTypes) texts.push_back(NameOf(each));
      return OneOf(Strings::type, std::move(texts), std::move(clothingTypes), &MyItemsFilterSettings::SelectedClothingType);
    }
    case FurnitureType: {
      std::vector<std::string> texts;
      // Written with its namespace because the using enum above brings in an enumerator called
      // FurnitureType, which hides the type.
      std::vector<Vaziza::FurnitureType> types;
      for (auto each : fbs::furniture::EnumValuesFurnitureType()) {
        texts.push_back(DisplayName(each));
        types.push_back(each);
      }
      return OneOf(Strings::type, std::move(texts), std::move(types), &MyItemsFilterSettings::SelectedFurnitureType);
    }
    // Whatever has no case above is taken for the subtype filter of a clothing group, so a new
    // filter type needs either a case here or a group that GroupOf finds for it.
    default: return SubTypes(*GroupOf(type));
  }
}

}  // namespace Vaziza::UI
