#pragma once

namespace Vaziza {

struct ProfileBackground;

// What is behind looks that have nothing else there: one for each appearance.
class DefaultLookBackgrounds {
 public:
  static const Ref<const ProfileBackground>& Light();
  static const Ref<const ProfileBackground>& Dark();
  static const Ref<const ProfileBackground>& Default();  // for the appearance of this moment
};

}  // namespace Vaziza
