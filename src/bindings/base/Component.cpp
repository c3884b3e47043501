/*
 * Binds what components have in common, then the Behaviour and MonoBehaviour kinds that build on
 * it. A component reaches scripts as a pair of node and component, and name, tag, messages and the
 * transform all work on the node, so components of one node share them. Messages go by function
 * name to the Lua scripts on a node, and may travel up through its parents.
 */
#include "scripting/ComponentLookups.h"
#include "scripting/WorldScene.h"

namespace Vaziza::Lua {

namespace {

// Every script on the node that has a function of that name.
void SendMessage(Engine::Node& node, const std::string& name) {
  for (auto& component : ComponentsOf(node)) {
    // Other components have no Lua functions to call, so the cast passes them over.
    if (auto* script = dynamic_cast<LuaBehaviour*>(component.component)) script->CallFunction(name);
  }
}

const Bound component = WithLookups(Bind<Engine::Component, AnyObject>("Component"))
    .Text<[](AnyComponent self) {
      // A transform has a node but no component object, so its kind can't be looked up and the
      // name is written out: on a node "Lamp" the text is "Lamp (Transform)".
      auto kind = self.component ? Objects::KindOf(RefTo(self.component)).Name() : "Transform";
      return fmt::format("{} ({})", self.node->Name(), kind);
    }>()
    .Property<"name", [](AnyComponent self) { return self.node->Name(); },
              [](AnyComponent self, std::string name) { self.node->SetName(std::move(name)); }>()
    .Getter<"gameObject", [](AnyComponent self) { return self.node; }>()
    .Getter<"transform", [](AnyComponent self) { return Transform{self.node}; }>()
    .Property<"tag", [](AnyComponent self) { return WorldTag(self.node->Tag()); },
              [](AnyComponent self, WorldTag tag) { self.node->SetTag(tag); }>()
    .Method<"CompareTag", [](AnyComponent self, WorldTag tag) { return self.node->Tag() == tag; }>()
    .Method<"GetComponentIndex", [](AnyComponent self) { return IndexOf(self); }>()
    .Method<"SendMessage", [](AnyComponent self, std::string name) { SendMessage(*self.node, name); }>()
    .Method<"SendMessageUpwards", [](AnyComponent self, std::string name) {
      auto& world = ScriptWorld::Here();
      // The whole path is noted before the first call, as a script may also move nodes to another
      // parent on the way. Handles, unlike pointers, tell afterwards whether a node is still
      // there.
      std::vector<Engine::Handle<Engine::Node>> nodes;  // what is called may take some away
      // Starts at the node itself and stops short of the scene's root: from a hand below an arm at
      // the top of the scene, the hand is called first, then the arm.
      for (auto* node = self.node; node && !world.IsRoot(*node); node = node->Parent()) nodes.push_back(node);
      for (auto& node : nodes) {
        if (node) SendMessage(*node, name);
      }
    }>()
    .Stored();

const Bound behaviour = Bind<BehaviourKind, Engine::Component>("Behaviour")
    .Property<"enabled", [](Engine::Component& self) { return self.IsEnabled(); },
              [](Engine::Component& self, bool enabled) { self.SetEnabled(enabled); }>()
    .Getter<"isActiveAndEnabled", [](Engine::Component& self) { return self.IsActive(); }>()
    .Stored();

// didAwake is a constant, while didStart asks the component.
const Bound monoBehaviour = Bind<MonoBehaviourKind, BehaviourKind>("MonoBehaviour")
    .Getter<"didAwake", [](Engine::Component&) { return true; }>()
    .Getter<"didStart", [](Engine::Component& self) { return self.IsStarted(); }>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
