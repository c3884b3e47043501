/*
 * Pairs a kind of attribute with a float and finds one in a list by linear search. The list of
 * names also gives the number of kinds, so it has to match the enum.
 */
#pragma once
#include "base/EnumNames.h"

namespace Vaziza {

enum class CharacterAttributeType : int32_t {
  Unknown, WalkSpeed, RunSpeed, PetFollowDistanceMin, PetFollowDistanceMax, PetWanderRateMin, PetWanderRateMax,
  IdleBreakRateMin, IdleBreakRateMax, RunDistance, RunBreakRateMin, RunBreakRateMax, PetTeleportDistance,
};
ENUM_NAMES(CharacterAttributeType, Unknown, WalkSpeed, RunSpeed, PetFollowDistanceMin, PetFollowDistanceMax,
           PetWanderRateMin, PetWanderRateMax, IdleBreakRateMin, IdleBreakRateMax, RunDistance, RunBreakRateMin,
           RunBreakRateMax, PetTeleportDistance)

// How a character moves.
struct CharacterAttribute {
  CharacterAttributeType Type = CharacterAttributeType::Unknown;
  float Value = 0;
};

// Of duplicates the first counts. A stored 0 is a value, unlike a missing type, which gives
// nullopt.
inline std::optional<float> FindAttribute(std::span<const CharacterAttribute> attributes, CharacterAttributeType type) {
  const auto found = std::ranges::find(attributes, type, &CharacterAttribute::Type);
  return found == attributes.end() ? std::nullopt : std::optional(found->Value);
}

namespace Constants {
// Unknown is counted too: 13 for the names above.
constexpr int CharacterAttributeTypeCount = static_cast<int>(NamesOf(CharacterAttributeType()).size());
}

}  // namespace Vaziza
