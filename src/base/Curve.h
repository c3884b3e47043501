#pragma once
#include "base/Color.h"
#include "base/EnumNames.h"

namespace Vaziza {

// Which of a key's tangents have a length of their own; others reach a third of the way to the next key.
enum class WeightedMode { None, In, Out, Both };
ENUM_NAMES(WeightedMode, None, In, Out, Both)

struct Keyframe {
  float time = 0, value = 0;
  float inTangent = 0, outTangent = 0;  // an infinite one holds the value until the next key
  float inWeight = 0, outWeight = 0;    // parts of the time between two keys
  WeightedMode weightedMode = WeightedMode::None;
  friend bool operator==(const Keyframe&, const Keyframe&) = default;
};

// A value over time, through keys in the order of their times. Outside of them it stays as it is at the nearest.
struct AnimationCurve {
  std::vector<Keyframe> keys;

  float Evaluate(float time) const;  // 0 without keys
  friend bool operator==(const AnimationCurve&, const AnimationCurve&) = default;
};

// Colours from 0 to 1, with opacities that have keys of their own.
struct Gradient {
  struct ColorKey {
    Color color;  // its opacity does not count
    float time = 0;
    friend bool operator==(const ColorKey&, const ColorKey&) = default;
  };
  struct AlphaKey {
    float alpha = 1, time = 0;
    friend bool operator==(const AlphaKey&, const AlphaKey&) = default;
  };
  std::vector<ColorKey> colorKeys = {{Color::White(), 0}};
  std::vector<AlphaKey> alphaKeys = {{1, 0}};

  Color Evaluate(float time) const;
  friend bool operator==(const Gradient&, const Gradient&) = default;
};

}  // namespace Vaziza
