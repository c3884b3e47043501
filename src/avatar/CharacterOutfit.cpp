/*
 * Reads an outfit from JSON, with its clothing in the order of the array.
 */
#include "avatar/CharacterOutfit.h"

#include <nlohmann/json.hpp>

#include "base/Json.h"

namespace Vaziza {

CharacterOutfit CharacterOutfit::Parse(std::string_view text) {
  const auto json = ParseJson(text);
  const auto& pieces = Member(json, "Clothing");
  std::vector<ClothingEntity> clothing;
  for (size_t i = 0; i < ElementCount(pieces); ++i) {
    const auto& piece = Element(pieces, i);
    clothing.push_back(
        {.DescriptorId = GetValue<std::string>(piece, "Id"), .ColorId = GetValue<int32_t>(piece, "Color")});
  }
  const auto skeleton = GetValue<std::string>(json, "Skeleton");
  // An empty name becomes that of people, so such data doesn't leave SkeletonId blank.
  return {Vaziza::Outfit(std::move(clothing)), skeleton.empty() ? "Humanoid" : skeleton};
}

}  // namespace Vaziza
