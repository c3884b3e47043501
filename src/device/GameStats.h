/*
 * Holds the program's counters of images, characters and clothing in one category for the
 * profiler. They are static and inline, so all code that includes them counts on the same objects.
 */
#pragma once
#include "core/ProfilerCounter.h"

namespace Vaziza {

// What the client counts of its own work.
struct GameStats {
  static constexpr std::string_view Category = "Game";
  static inline ProfilerCounter ImageProviderCount{Category, "Image Providers"};
  static inline ProfilerCounter CharacterAssetLoadCount{Category, "Character Assets Loading"};
  static inline ProfilerCounter CharacterImageLoadCount{Category, "Character Images Loading"};
  static inline ProfilerCounter ClothingAssetsLoadingCount{Category, "Clothing Assets Loading"};
  static inline ProfilerCounter CharacterImageLoadClothingAssetsCount{Category, "Character Image LoadClothingAssets"};
  static inline ProfilerCounter CharacterAnimatorsCount{Category, "Character Animators"};

  static void Reset() {
    // The counters are listed by hand: a new one has to be added here too, or Reset leaves its
    // value standing.
    for (auto* counter : {&CharacterImageLoadClothingAssetsCount, &ClothingAssetsLoadingCount, &CharacterAssetLoadCount,
                          &CharacterImageLoadCount, &ImageProviderCount, &CharacterAnimatorsCount}) {
      counter->SetValue(0);
    }
  }
};

}  // namespace Vaziza
