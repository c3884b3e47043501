/*
 * Answers what scripts ask about the nodes and components of their world, and adds components to
 * it. Searches first gather nodes, mostly with Collect, and then test what is on each of them with
 * IsOfType. A node's place is handled as a component with a null pointer, which ComponentsOf puts
 * in front of the real ones. Searches through the whole world take the active scene before the
 * global one, and RequireNodes keeps the number and depth of nodes within limits.
 */
#include "scripting/SceneQueries.h"

#include "engine/scene/ComponentClass.h"
#include "engine/scene/Scene.h"
#include "scripting/Binding.h"
#include "scripting/WorldScene.h"

namespace Vaziza::Lua {

namespace {

int CountNodes(const Engine::Node& node) {
  int count = 1;
  for (auto& child : node.Children()) count += CountNodes(*child);
  return count;
}

struct NodeCount {  // never too low, and counted anew before it refuses anything
  int atMost = 0;
};

// An inactive node hides all that is below it. Only the node's own switch is looked at, so a
// caller that starts in the middle of a tree has to check the nodes above first.
void Collect(Engine::Node& node, bool inactive, std::vector<Engine::Node*>& found) {
  if (!inactive && !node.IsActive()) return;
  found.push_back(&node);
  for (auto& child : node.Children()) Collect(*child, inactive, found);
}

Engine::Node* FindActive(Engine::Node& node, const std::string& name) {
  if (!node.IsActive()) return nullptr;
  if (node.Name() == name) return &node;
  for (auto& child : node.Children()) {
    if (auto* found = FindActive(*child, name)) return found;
  }
  return nullptr;
}

Engine::Node* FindIn(WorldScene* scene, const std::string& path) {
  if (!scene) return nullptr;
  // "House/Door/Handle" is split at 5: "House" has to be a node directly below the root, and
  // "Door/Handle" is looked up from there. A name without a slash is searched for at any depth.
  auto slash = path.find('/');
  for (auto& root : scene->Root().Children()) {
    if (slash == std::string::npos) {
      if (auto* found = FindActive(*root, path)) return found;
    } else if (root->Name() == path.substr(0, slash)) {  // only the first of that name
      auto* found = root->Find(std::string_view(path).substr(slash + 1));
      return found && found->IsActiveInHierarchy() ? found : nullptr;
    }
  }
  return nullptr;
}

}  // namespace

bool IsKnown(TypeArgument type) { return type.kind || ScriptWorld::Here().VM()->FindScriptType(type.code); }

bool IsOfType(const AnyComponent& any, TypeArgument type) {
  if (!any.component) return type.kind && KindFor<Transform>.Is(*type.kind);
  auto* script = dynamic_cast<LuaBehaviour*>(any.component);
  // A type without a kind, or with that of LuaBehaviour itself, means a script's own class, and
  // only the code tells those apart.
  if (!type.kind || type.kind == &KindFor<LuaBehaviour>) return script && script->TypeCode() == type.code;
  return Objects::KindOf(RefTo(any.component)).Is(*type.kind);
}

std::vector<AnyComponent> ComponentsOf(Engine::Node& node) {
  std::vector<AnyComponent> all{{&node, nullptr}};
  for (auto& component : node.Components()) all.push_back({&node, component.get()});
  return all;
}

int IndexOf(const AnyComponent& component) {
  auto all = ComponentsOf(*component.node);
  // The place has a null component and so is found at 0, the node's second real component at 2.
  // One that isn't on the node gives the size of the list.
  auto found = std::ranges::find(all, component.component, &AnyComponent::component);
  return int(found - all.begin());
}

std::vector<AnyComponent> FindComponents(Engine::Node& node, TypeArgument type, Where where, bool inactive,
                                         size_t most) {
  std::vector<AnyComponent> found;
  std::vector<Engine::Node*> nodes;
  if (where == Where::Here) {
    nodes.push_back(&node);
  } else if (where == Where::Below) {
    if (inactive || node.IsActiveInHierarchy()) Collect(node, inactive, nodes);
  } else {
    auto& world = ScriptWorld::Here();
    // Nearest first, and never as far as the world's root. An inactive node is left out, but the
    // climb goes on past it.
    for (auto* at = &node; at && world.Has(*at) && !world.IsRoot(*at); at = at->Parent()) {
      if (inactive || at->IsActiveInHierarchy()) nodes.push_back(at);
    }
  }
  for (auto* at : nodes) {
    for (auto& component : ComponentsOf(*at)) {
      if (!IsOfType(component, type)) continue;
      found.push_back(component);
      if (found.size() == most) return found;
    }
  }
  return found;
}

AnyComponent FindScript(Engine::Node& node, const std::string& name) {
  for (auto& component : node.Components()) {
    auto* script = dynamic_cast<LuaBehaviour*>(component.get());
    if (script && script->Script() && script->Script()->Name == name) return {&node, script};
  }
  return {};
}

std::vector<Engine::Node*> NodesOf(ScriptWorld& world, bool inactive) {
  std::vector<Engine::Node*> nodes;
  for (auto* scene : {world.Active(), &world.Global()}) {
    if (!scene) continue;
    for (auto& root : scene->Root().Children()) Collect(*root, inactive, nodes);
  }
  return nodes;
}

std::vector<SceneObject> FindObjects(ScriptWorld& world, TypeArgument type, bool inactive, size_t most) {
  std::vector<SceneObject> found;
  for (auto* node : NodesOf(world, inactive)) {
    if (found.size() >= most) break;
    if (type.kind == &KindFor<Engine::Node>) found.push_back({{}, node});
    // A node can add several at once: with most at 3 and two found, a node with two more makes
    // four, which is why the list is cut at the end.
    for (auto& component : FindComponents(*node, type)) found.push_back({component, node});
  }
  if (found.size() > most) found.resize(most);
  return found;
}

Engine::Node* FindNode(ScriptWorld& world, const std::string& path) {
  if (path.empty()) return nullptr;
  auto* found = FindIn(world.Active(), path);
  return found ? found : FindIn(&world.Global(), path);
}

void RequireNodes(ScriptWorld& world, int count, const Engine::Node* parent) {
  int levels = 0;
  // Counts the parent and all that is above it; without a parent there are no levels to check.
  for (; parent; parent = parent->Parent()) ++levels;
  RequireAtMost(levels, Limits::Levels, "levels of nodes");
  auto& nodes = world.Part<NodeCount>();
  // Removed nodes are not taken off, so the number may be too high. With a limit of 1000, 990
  // known and 20 wanted, the tree is counted; if it has 400, the result is 420 and passes. To be
  // called before the nodes are made, or a new count would include them twice.
  if (nodes.atMost + count > Limits::Nodes) nodes.atMost = CountNodes(world.GetScene().Root());
  nodes.atMost += count;
  RequireAtMost(nodes.atMost, Limits::Nodes, "nodes");
}

AnyComponent AddComponent(Engine::Node& node, TypeArgument type) {
  auto& world = ScriptWorld::Here();
  RequireAtMost(double(node.Components().size()), Limits::Components, "components of a node");
  // Scripts come first, since their types may have no kind. They need an active scene; without one
  // the result is empty and nothing is thrown.
  if (auto script = world.VM()->FindScriptType(type.code)) {
    if (!world.Active()) return {};
    return {&node, &world.Active()->InstantiateLuaBehaviour(node, script)};
  }
  auto* entry = type.kind ? TypeEntry::Find(*type.kind) : nullptr;
  auto* known = entry ? Engine::ComponentClass::Find(entry->name) : nullptr;
  if (!known)
    throw Error(fmt::format("a world can't add a {}", type.kind ? type.kind->Name() : "component of no type"));
  auto& added = known->Add(node);
  if (auto* behaviour = dynamic_cast<WorldBehaviour*>(&added); behaviour && world.Active()) world.Active()->Load(node);
  return {&node, &added};
}

}  // namespace Vaziza::Lua
