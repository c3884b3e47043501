/*
 * Binds scene nodes as GameObject: creating them, finding them by path or tag, and reaching their
 * components. New objects hang below the root of the active scene, so creation needs one. Most
 * members go straight to the node; the static flag is kept beside it, per world. Components are
 * numbered by their place in what ComponentsOf returns.
 */
#include "scripting/ComponentLookups.h"
#include "scripting/WorldScene.h"

namespace Vaziza::Lua {

namespace {

using Engine::Node;

// Each world has its own map through Part, so one world's flags don't show up in another.
struct StaticNodes {  // read back as they were written: nothing here depends on it
  // The handle tells whether the entry still means the same node: a later node may get the address
  // of one that is gone, and would otherwise inherit its flag.
  std::unordered_map<const Node*, Engine::Handle<Node>> nodes;
  static auto& Here() { return ScriptWorld::Here().Part<StaticNodes>().nodes; }
};

// Both checks come before AddChild, so a refusal leaves no half-made object. The components are
// then added in the order in which the script lists them.
Node& Create(std::string name, std::vector<TypeArgument> types) {
  auto& world = ScriptWorld::Here();
  if (!world.Active()) throw Error("there is no scene for a new object");
  RequireNodes(world, 1);
  auto& node = world.Active()->Root().AddChild(std::move(name));
  for (auto type : types) AddComponent(node, type);
  return node;
}

// Keeps the first matches in the order of NodesOf, up to the given number. The walk itself goes on
// to the end, so asking for one saves no time.
std::vector<Node*> FindTagged(const std::string& tag, size_t most = SIZE_MAX) {
  std::vector<Node*> found;
  for (auto* node : NodesOf(ScriptWorld::Here(), false)) {
    if (node->Tag() == tag && found.size() < most) found.push_back(node);
  }
  return found;
}
// Finding nothing is no error: the script gets null, whereas the plural form gives an empty list.
Node* FindOneTagged(WorldTag tag) {
  auto found = FindTagged(tag, 1);
  return found.empty() ? nullptr : found.front();
}

const Bound gameObject = WithLookups(Bind<Node, AnyObject>("GameObject"))
    .New<[]() -> Node& { return Create("New Game Object", {}); },
         [](std::string name) -> Node& { return Create(name, {}); }, &Create>()
    .Static<"Find", [](std::string path) { return FindNode(ScriptWorld::Here(), path); }>()
    .Static<"FindGameObjectWithTag", &FindOneTagged>().Static<"FindWithTag", &FindOneTagged>()
    .Static<"FindGameObjectsWithTag", [](WorldTag tag) { return FindTagged(tag); }>()
    .Text<[](Node& node) { return node.Name() + " (GameObject)"; }>()
    .Property<"name", &Node::Name, &Node::SetName>()
    .Getter<"activeInHierarchy", &Node::IsActiveInHierarchy>().Getter<"activeSelf", &Node::IsActive>()
    .Getter<"gameObject", [](Node& node) -> Node& { return node; }>()
    .Getter<"transform", [](Node& node) { return Transform{&node}; }>()
    .Property<"isStatic", [](Node& node) { return StaticNodes::Here()[&node] == Engine::Handle(&node); },
              [](Node& node, bool isStatic) { StaticNodes::Here()[&node] = isStatic ? &node : nullptr; }>()
    .Property<"layer", &Node::Layer, [](Node& node, int layer) {
      // 31 is the last one accepted and 32 is refused, before the node is touched.
      if (layer < 0 || layer > 31) throw Error("layers go from 0 to 31");
      node.SetLayer(layer);
    }>()
    .Getter<"sceneCullingMask", [](Node&) { return ~uint64_t(0); }>()
    .Property<"tag", [](Node& node) { return WorldTag(node.Tag()); },
              [](Node& node, WorldTag tag) { node.SetTag(tag); }>()
    .Method<"CompareTag", [](Node& node, WorldTag tag) { return node.Tag() == tag; }>()
    .Method<"AddComponent", &AddComponent>()
    .Method<"AddScript", [](Node& node, Ref<const LuaScript> script) -> LuaBehaviour* {
      // Without a script or an active scene the result is null, not an error.
      auto* scene = ScriptWorld::Here().Active();
      return script && scene ? &scene->InstantiateLuaBehaviour(node, script) : nullptr;
    }>()
    .Method<"GetComponentAtIndex", [](Node& node, int index) {
      auto all = ComponentsOf(node);
      // A node with three components accepts 0 to 2. The negative case must be refused before the
      // cast below, which would turn it into a huge index.
      if (index < 0 || index >= int(all.size())) throw Error("no component has that number");
      return all[size_t(index)];
    }>()
    .Method<"GetComponentCount", [](Node& node) { return int(ComponentsOf(node).size()); }>()
    .Method<"GetComponentIndex", [](Node& node, AnyComponent component) {
      // A component of another node gives -1, as its index there would mean nothing here.
      return component.node == &node ? IndexOf(component) : -1;
    }>()
    .Method<"SetActive", &Node::SetActive>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
