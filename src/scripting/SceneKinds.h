#pragma once

namespace Vaziza::Engine {
class Component;
class Node;
}  // namespace Vaziza::Engine

namespace Vaziza::Lua {

// The place of a node. Here both are one object, for scripts they are two: a function that takes a Transform is bound
// to the one, a function that takes an Engine::Node& to the other.
struct Transform {
  using StandsForObject = void;
  Engine::Node* node = nullptr;
  Engine::Node* operator->() const { return node; }
  Engine::Node& operator*() const { return *node; }
  explicit operator bool() const { return node != nullptr; }
};

struct LayerMask {
  int value = 0;  // a bit for each layer
};

// Steps between scripts' classes for which there is no class of their own here.
struct BehaviourKind {  // "Behaviour": all that can be switched off
  using Class = Engine::Component;
};
struct MonoBehaviourKind {  // "MonoBehaviour": those of them that come with the client and its worlds
  using Class = Engine::Component;
};
struct ScriptableObjectKind;  // "ScriptableObject": data that belongs to no node

}  // namespace Vaziza::Lua
