/*
 * Poses one card in each frame: Advance draws its place towards Home and writes position, rotation
 * and scale to the scene, while a card that was thrown flies for 0.7 seconds and is then hidden
 * and free.
 */
#include "screens/gacha/cards/GachaBoxCard.h"

namespace Vaziza::UI {

constexpr float FlightTime = 0.7f, FlightSpeed = 14;  // seconds; units of the world a second
constexpr float HomewardRate = 12;                    // a second

void GachaBoxCard::Throw(Vector2 direction) {
  _direction = direction;
  // An optional that holds 0 is set all the same, and that is what marks the card as flying.
  _flownFor = 0;
  IsHeld = Sways = false;
}

void GachaBoxCard::Advance(float seconds) {
  // A free card isn't posed at all, so Index has to be set before PutAt, whose Advance(0) would
  // write nothing otherwise.
  if (Index < 0) return;
  _age += seconds;
  const float left = std::exp(-HomewardRate * seconds);
  const auto approach = [&](auto from, auto to) { return to + (from - to) * left; };
  _place = {approach(_place.At, Home.At), approach(_place.Depth, Home.Depth), approach(_place.Roll, Home.Roll)};
  if (_flownFor) {
    *_flownFor += seconds;
    Drag = Drag + _direction * (FlightSpeed * seconds);
    if (*_flownFor >= FlightTime) {
      _flownFor.reset();
      Index = -1;
      Drag = {};
      return Owner().SetActive(false);
    }
  } else if (!IsHeld) {
    Drag = Drag * left;
  }
  const float sway = Sways ? 1 : 0;
  Owner().SetLocalPosition({_place.At.x + Drag.x, _place.At.y + Drag.y + sway * 0.03f * std::sin(_age * 1.6f), _place.Depth});
  Owner().SetLocalRotation(Quaternion::Euler({sway * 2.5f * std::sin(_age * 1.1f), Turn - 8 * Drag.x + sway * 6 * std::sin(_age * 0.8f),
                                              _place.Roll - 7 * Drag.x}));
  Owner().SetLocalScale(Vector3{1, 1, 1} * Scale);
}

}  // namespace Vaziza::UI
