#pragma once
#include "avatar/CharacterAnimator.h"
#include "core/IndexPool.h"
#include "engine/Handle.h"

namespace Vaziza {

namespace Engine {
class Texture2D;
}
class CharacterRenderer;

// Moves all characters. Clocks go on for everybody, poses are computed where somebody sees them. The bones of all stand
// in one texture, "_BoneTex": a character has the same row in it as long as it lives.
class RenderManager {
 public:
  ~RenderManager();
  IndexPool::Index Add(CharacterRenderer& renderer);
  void Remove(int row);
  CharacterAnimator& operator[](int row) { return _characters[size_t(row)].animator; }

  void Update(float seconds);

 private:
  struct Character {
    CharacterAnimator animator;
    CharacterRenderer* renderer = nullptr;  // none: the row is free
  };

  IndexPool _rows;
  std::vector<Character> _characters;
  std::vector<int> _visible;  // kept from frame to frame
  Ref<Engine::Texture2D> _bones;
};

}  // namespace Vaziza
