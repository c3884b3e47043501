#pragma once
#include "ui/items/WorldItemCard.h"

namespace Vaziza::UI {

// A card in a deck. Whoever moves it changes these values; where it is in the scene follows from them in each frame.
class GachaBoxCard final : public WorldItemCard {
 public:
  struct Place {  // in the deck
    Vector2 At;
    float Depth = 0, Roll = 0;  // degrees
  };

  int Index = -1;             // of the reward that it shows; none: it is free
  Place Home;                 // it goes there by itself,
  Vector2 Drag;               // and comes back from where a finger has taken it,
  float Turn = 180;           // but it turns only when it is told to. 180: one sees its back
  float Scale = 1;
  bool IsHeld = false, Sways = false;

  void PutAt(const Place& place) {
    _place = Home = place;
    Advance(0);  // or it would be seen for a frame as it lay before
  }
  void Throw(Vector2 direction);  // it flies away, and is free then
  bool IsFlying() const { return _flownFor.has_value(); }
  void Advance(float seconds);

 private:
  Place _place;
  Vector2 _direction;
  std::optional<float> _flownFor;
  float _age = 0;
};

}  // namespace Vaziza::UI
