#pragma once
#include "content/Content.h"

namespace Vaziza::Content {

// The people, or a pet: a folder with a skeleton, clothes and movements of its own.
struct CharacterSource {
  Path folder, palettes;
  std::string id;      // "Humanoid", "cat"
  std::string prefix;  // of the ids of its clothes: "", "cat-"

  std::string ItemId(std::string_view piece) const;  // of "hat/crown": "cat-hat-crown"
};

fbs::clothing::ClothingType ParseClothingType(const std::string& name);

// What `./draw --bake` makes of a character, in the form that the client loads.
std::string WriteSkeleton(const CharacterSource& source, const OrderedJson& baked,
                          std::span<const std::string> animations);
std::string WriteAnimation(const CharacterSource& source, const OrderedJson& baked, const std::string& name);

}  // namespace Vaziza::Content
