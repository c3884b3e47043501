#pragma once
#include "avatar/Outfit.h"
#include "core/HashBuilder.h"

namespace Vaziza {

// An outfit on the skeleton that wears it: people have "Humanoid", pets that of their kind.
struct CharacterOutfit {
  Vaziza::Outfit Outfit = Vaziza::Outfit();
  std::string SkeletonId = "Humanoid";

  // {"Skeleton": "Humanoid", "Clothing": [{"Id": "hat-crown", "Color": 3}]}
  static CharacterOutfit Parse(std::string_view json);
  void AddTo(HashBuilder& hash) const { Outfit.Id().AddTo(hash).AddString(SkeletonId); }
};

}  // namespace Vaziza
