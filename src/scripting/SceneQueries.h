#pragma once
#include "scripting/Convert.h"

// What scripts ask a scene for: components by their type, nodes by name and tag. Nothing is found outside the world.
namespace Vaziza::Lua {

// A node, its place or a component, whichever of them a script holds.
struct SceneObject {
  using StandsForObject = void;
  AnyComponent component{};  // none: the node itself
  Engine::Node* node = nullptr;
  explicit operator bool() const { return node != nullptr; }
};
template <>
struct Convert<SceneObject> {
  static const Kind& GetKind() { return KindFor<AnyObject>; }
  static SceneObject Get(State* state, int index) {
    if (auto* node = Convert<Engine::Node*>::Get(state, index)) return {{}, node};
    auto component = Convert<AnyComponent>::Get(state, index);
    return {component, component.node};
  }
  static int Push(State* state, const SceneObject& object) {
    return object.component ? Convert<AnyComponent>::Push(state, object.component)
                            : Convert<Engine::Node*>::Push(state, object.node);
  }
};

enum class Where { Here, Below, Above };  // the node itself counts

// Places are components, too, the first of each node. A script's own class finds the scripts of exactly that class.
bool IsOfType(const AnyComponent& component, TypeArgument type);
std::vector<AnyComponent> FindComponents(Engine::Node& node, TypeArgument type, Where where = Where::Here,
                                         bool inactive = false, size_t most = SIZE_MAX);
AnyComponent FindScript(Engine::Node& node, const std::string& name);  // the first script of that name
std::vector<AnyComponent> ComponentsOf(Engine::Node& node);
int IndexOf(const AnyComponent& component);  // on its node; the place is 0
bool IsKnown(TypeArgument type);

std::vector<Engine::Node*> NodesOf(ScriptWorld& world, bool inactive);  // of the active scene, then of the global one
std::vector<SceneObject> FindObjects(ScriptWorld& world, TypeArgument type, bool inactive, size_t most = SIZE_MAX);
Engine::Node* FindNode(ScriptWorld& world, const std::string& path);

// Throws if the world has too many nodes to get so many more.
void RequireNodes(ScriptWorld& world, int count, const Engine::Node* parent = nullptr);
AnyComponent AddComponent(Engine::Node& node, TypeArgument type);

}  // namespace Vaziza::Lua
