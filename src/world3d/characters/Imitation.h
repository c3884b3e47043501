#pragma once
#include <deque>

#include "world3d/characters/Character.h"

namespace Vaziza {

// A character that moves on another client. What that tells of it comes in pieces, and not evenly: here the character is
// a moment behind, goes through the same places at its own pace, and catches up after a gap.
class Imitation {
 public:
  explicit Imitation(Character& character) : _character(character) {}
  void Add(CharacterPose pose);  // one that is older than the last is left out
  void Update();        // in every frame: begins what comes next

 private:
  class Follow;
  void Appear();  // at once where it was last
  void Pass();
  bool IsOnTheMove() const;  // to the next pose, on its feet or through the air

  Character& _character;
  std::deque<CharacterPose> _poses;  // the first is where it comes from
  double _time = 0;         // by the other client's clock: what is shown
  const Follow* _following = nullptr;
};

}  // namespace Vaziza
