#pragma once
#include "avatar/IsoDirections.h"

namespace Vaziza::VirtualWorld {

// One picture of a state. Everybody who shows a kind of furniture shares these, and compares them by identity.
struct FurniturePart {
  std::string Name{};
  Rect AtlasRect{};    // in the texture of its kind, whose first row is the top one
  Vector3 Position{};  // of its tile, from the near corner of the footprint
  Vector2 AtlasPivot{};  // what of the picture stands there, as fractions from the top left
  float Scale = 1;
  bool IsTop = false;  // it hides who uses the piece
};

// How a kind of furniture looks from one side: on or off, in another colour, one step of a movement.
struct FurnitureState {
  static constexpr std::string_view Default = "default";

  std::string Name{};
  bool IsActive = true;  // touching it has an effect
  IsoDirection Direction = IsoDirection::FrontRight;
  Vector3 Bounds{};         // of the room that it takes, from its near corner
  float CycleDuration = 0;  // seconds, for those that go through their states by themselves
  std::vector<Ref<const FurniturePart>> Parts{};
};

// A place on furniture where somebody can sit, lie or stand.
struct FurnitureAnchor {
  Ref<const FurnitureState> State{};
  int Index = 0;  // by which servers name it
  Vector3 Position{};  // from the near corner; the height lies along the camera's up axis
  std::string AvatarState{};  // the animation that plays there
  IsoDirection AvatarDirection = IsoDirection::FrontRight;
};

}  // namespace Vaziza::VirtualWorld
