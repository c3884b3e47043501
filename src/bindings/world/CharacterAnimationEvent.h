#pragma once

namespace Vaziza::Lua {

// What an animation of a character tells at a moment of it. It is for the listeners alone: a script that keeps it finds
// no name in it.
struct CharacterAnimationEvent {
  std::string name{};
};

}  // namespace Vaziza::Lua
