/*
 * Answers questions about the four directions from one table, and turns vectors and rotations back
 * into the nearest direction. The small functions each pick a column through Of, which throws for
 * numbers outside the table; KnownDirection replaces such numbers beforehand.
 */
#include "avatar/IsoDirections.h"

namespace Vaziza {

namespace {

using enum IsoDirection;

struct Facing {
  bool isMirrored, isFront;
  // What each direction turns into: toFront keeps left and right, while flipped faces the opposite
  // way.
  IsoDirection mirrored, toFront, clockwise, counterClockwise, flipped;
  Vector3 ofAvatar;
  Vector3Int ofFurniture;
  float yRotation;
};

const Facing& Of(IsoDirection direction) {
  // Indexed by the direction's number, so the rows must keep the order FrontRight, FrontLeft,
  // BackRight, BackLeft. Clockwise runs from FrontRight through FrontLeft, BackLeft and BackRight,
  // and adds 90 degrees each time: 135, 225, 315, 45.
  static constexpr Facing s_facings[] = {
      {false, true, FrontLeft, FrontRight, FrontLeft, BackRight, BackLeft, {0, 0, -1}, {-1, 0, 0}, 135},
      {true, true, FrontRight, FrontLeft, BackLeft, FrontRight, BackRight, {-1, 0, 0}, {0, 0, -1}, 225},
      {true, false, BackLeft, FrontRight, FrontRight, BackLeft, FrontLeft, {1, 0, 0}, {0, 0, 1}, 45},
      {false, false, BackRight, FrontLeft, BackRight, FrontLeft, FrontRight, {0, 0, 1}, {1, 0, 0}, 315},
  };
  const auto index = size_t(direction);
  // A negative number becomes a huge index in the cast, so this one check catches it too.
  if (index >= std::size(s_facings)) throw Error(fmt::format("No direction has the number {}", int(direction)));
  return s_facings[index];
}

}  // namespace

IsoDirection KnownDirection(IsoDirection direction) {
  // The generated function gives an empty name for unknown numbers.
  return *EnumNameIsoDirection(direction) ? direction : IsoDirection();
}
bool IsMirrored(IsoDirection direction) { return Of(direction).isMirrored; }
bool IsFront(IsoDirection direction) { return Of(direction).isFront; }
IsoDirection Mirrored(IsoDirection direction) { return Of(direction).mirrored; }
IsoDirection ToFront(IsoDirection direction) { return Of(direction).toFront; }
IsoDirection Clockwise(IsoDirection direction) { return Of(direction).clockwise; }
IsoDirection CounterClockwise(IsoDirection direction) { return Of(direction).counterClockwise; }
IsoDirection Flipped(IsoDirection direction) { return Of(direction).flipped; }
CharacterSide ToSide(IsoDirection direction) { return IsFront(direction) ? CharacterSide::Front : CharacterSide::Back; }
Vector3 ToAvatarDirection(IsoDirection direction) { return Of(direction).ofAvatar; }
Vector3Int ToFurnitureDirection(IsoDirection direction) { return Of(direction).ofFurniture; }
float ToCenteredYRotation(IsoDirection direction, float cameraYRotation) {
  // BackLeft with a camera at 90 gives 405, which isn't wrapped.
  return Of(direction).yRotation + cameraYRotation;
}
Quaternion ToRotation(IsoDirection direction) { return Quaternion::LookRotation(ToAvatarDirection(direction)); }

IsoDirection ToIsoDirection(Vector3 forward) {
  // The longer horizontal axis decides, and height is ignored. Ties go to z, so (1, 0, 1) is
  // BackLeft, and a zero vector ends up as FrontRight.
  if (std::abs(forward.x) > std::abs(forward.z)) return forward.x > 0 ? BackRight : FrontLeft;
  return forward.z > 0 ? BackLeft : FrontRight;
}
// Rotates the forward axis, which undoes ToRotation for the four directions.
IsoDirection ToIsoDirection(Quaternion rotation) { return ToIsoDirection(rotation * Vector3{0, 0, 1}); }

}  // namespace Vaziza
