#pragma once
#include <functional>

namespace Vaziza {

enum class CharacterLayer { Default, Talking, FaceTracking };  // where two move one bone, the later one does

// How an animation is played.
struct PlayOptions {
  bool loop = false;
  float timeScale = 1;       // 0: a still moment, shown at once
  float normalizedTime = 0;  // where it begins, 0 to 1
  std::function<void()> onCompleted{};  // once; never of one that loops
  CharacterLayer layer = CharacterLayer::Default;
  bool allowOverride = true;  // what the character wears may bring another animation of that type
  bool completeOld = true;    // if a request still waits for the character to load, it counts as completed
};

}  // namespace Vaziza
