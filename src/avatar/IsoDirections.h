#pragma once
#include "base/EnumNames.h"

// The four ways in which things in isometric rooms can face. Other numbers throw.
namespace Vaziza {

using fbs::geometry::IsoDirection;
enum class CharacterSide { Front, Back };
ENUM_NAMES(CharacterSide, Front, Back)

IsoDirection KnownDirection(IsoDirection direction);  // of people: for other numbers the one that servers may leave out
bool IsMirrored(IsoDirection direction);  // pictures exist of the others
bool IsFront(IsoDirection direction);
IsoDirection Mirrored(IsoDirection direction);
IsoDirection ToFront(IsoDirection direction);
IsoDirection Clockwise(IsoDirection direction);
IsoDirection CounterClockwise(IsoDirection direction);
IsoDirection Flipped(IsoDirection direction);
CharacterSide ToSide(IsoDirection direction);

Vector3 ToAvatarDirection(IsoDirection direction);
Vector3Int ToFurnitureDirection(IsoDirection direction);
float ToCenteredYRotation(IsoDirection direction, float cameraYRotation);  // may be more than a turn
Quaternion ToRotation(IsoDirection direction);
IsoDirection ToIsoDirection(Vector3 forward);
IsoDirection ToIsoDirection(Quaternion rotation);

}  // namespace Vaziza
