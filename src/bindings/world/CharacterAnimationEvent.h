#pragma once

namespace Vaziza::Lua {

// What an animation of a character tells at a moment of it. One object serves all: a script that keeps it sees the name
// of a later one, or none.
struct CharacterAnimationEvent {
  std::string name{};
};

}  // namespace Vaziza::Lua
