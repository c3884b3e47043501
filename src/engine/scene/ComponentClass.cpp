/*
 * Keeps the register of component classes, fills the fields of components from files, and copies
 * trees of nodes. ReadFields serves both ways: with a file it reads values, and without one it
 * gathers the addresses of members, which ComponentFields::Copy then goes through in pairs.
 * Components get their fields before they are attached or created. Node::CopyTo follows the same
 * order for a whole tree: structure first, then fields, then the calls.
 */
#include "engine/scene/ComponentClass.h"

#include <typeindex>

#include "engine/AssetFiles.h"
#include "engine/models/Model.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneFile.h"

namespace Vaziza::Engine {

namespace {

struct Classes {
  std::vector<const ComponentClass*> all;
  std::map<std::string_view, const ComponentClass*> byName;
  std::unordered_map<std::type_index, const ComponentClass*> byType;
};

// Classes enter themselves from static variables in many sources, whose order isn't fixed. A
// static inside the function exists from the first call on, whoever comes first.
Classes& TheClasses() {
  static Classes classes;
  return classes;
}

template <class M>
const ComponentClass* Look(const M& map, const typename M::key_type& key) {
  auto found = map.find(key);
  return found == map.end() ? nullptr : found->second;
}

bool BelongsToItsMaker(const Node& node) {
  return std::ranges::any_of(node.Components(), [](auto& component) {
    auto* type = ComponentClass::Of(*component);
    return type && !type->make;
  });
}

}  // namespace

// Cuts the first name off the list: "_seats, _target" returns "_seats" and leaves " _target",
// whose space Trim removes next time. After the last name the rest is empty.
std::string_view ComponentFields::NextName(std::string_view& names) {
  const auto comma = std::min(names.find(','), names.size());
  const auto name = Trim(names.substr(0, comma));
  names.remove_prefix(std::min(comma + 1, names.size()));
  return name;
}

void ComponentFields::ReadReference(std::string_view name, Handle<Node>& target) {
  std::string path;
  _file->Read(name, path);
  // An empty path leaves the target as it was; one that leads nowhere is an error.
  if (path.empty()) return;
  target = FindBelow(_names->root, path);
  if (!target) throw Error(fmt::format("there is no node {}", path));
}

void ComponentFields::ReadReference(std::string_view name, Ref<const Mesh>& target) {
  std::string mesh;
  _file->Read(name, mesh);
  if (mesh.empty()) return;
  // Without a model, any mesh that is named is an error.
  target = _names->model ? _names->model->FindShape(mesh) : nullptr;
  if (!target) throw Error(fmt::format("there is no mesh {}", mesh));
}

void ComponentFields::Copy(Component& from, Component& to, const Copies& copies) {
  ComponentFields source, target;
  from.ReadFields(source);
  to.ReadFields(target);
  // Members are paired by position alone. Both components must be of the same class, and its
  // ReadFields must name the same members in the same order whatever their values are.
  for (size_t i = 0; i < source._members.size(); ++i) {
    source._members[i].copy(source._members[i].at, target._members[i].at, copies);
  }
}

ComponentClass::ComponentClass(std::string_view name, const std::type_info& type, std::unique_ptr<Component> (*make)(),
                               bool (*has)(const Component&))
    : name(name), make(make), has(has) {
  auto& classes = TheClasses();
  // The address stays good because the object is built right in its static variable and can't be
  // copied.
  classes.all.push_back(this);
  classes.byName[name] = this;
  classes.byType[type] = this;
}

const ComponentClass* ComponentClass::Find(std::string_view name) { return Look(TheClasses().byName, name); }
const ComponentClass* ComponentClass::Of(const Component& component) {
  // For a reference to a polymorphic object, typeid gives the class it really has.
  return Look(TheClasses().byType, typeid(component));
}
std::span<const ComponentClass* const> ComponentClass::All() { return TheClasses().all; }

Component& ComponentClass::Add(Node& node) const {
  if (!make) throw Error(fmt::format("nothing is a {} and no more", name));
  return node.Attach(make());
}

Component& ComponentClass::Add(Node& node, DataReader& file, const SceneNames& names) const {
  if (!make) throw Error(fmt::format("nothing is a {} and no more", name));
  // The node is only touched at the end: if a field can't be read, the component goes away with
  // the exception and nothing has been attached.
  auto component = make();
  {
    const auto assets = names.assets ? names.assets->Use() : Connection();
    ComponentFields fields(file, names);
    component->ReadFields(fields);
    file.Finish();
  }
  return node.Attach(std::move(component));
}

Node& Node::CopyTo(Node& parent, const std::optional<Pose>& world) const {
  Copies copies;
  std::vector<std::pair<Component*, Component*>> components;
  const std::function<void(const Node&, Node&)> copy = [&](const Node& from, Node& to) {
    copies.Add(from, to);
    to._tag = from._tag;
    to._layer = from._layer;
    to._active = from._active;
    to._position = from._position;
    to._rotation = from._rotation;
    to._scale = from._scale;
    for (auto& component : from._components) {
      auto& original = *component;
      auto* type = ComponentClass::Of(original);
      // A component that nobody can make is skipped here, which matters for the node the copy
      // starts from. Below it, a child with such a component is left out together with its whole
      // subtree.
      if (!type || !type->make) continue;
      auto& made = *to._components.emplace_back(type->make());
      // Set by hand rather than through Attach, as the fields are still missing.
      made._node = &to;
      copies.Add(original, made);
      components.emplace_back(&original, &made);
    }
    for (auto& child : from._children) {
      if (!BelongsToItsMaker(*child)) copy(*child, to.AddChild(child->_name));
    }
  };
  std::unique_ptr<Node> made(new Node(*parent._scene, &parent, _name));  // not there yet: it may be copied into itself
  Node& result = *made;
  copy(*this, result);
  if (world) {
    result.SetPosition(world->position);
    result.SetRotation(world->rotation);
  }
  std::vector<Handle<Component>> created;
  // This waits until the tree is complete, since a component may refer to a node copied after its
  // own. If one in the first child points to the second child, the copy points to the second
  // child's copy.
  for (auto& [from, to] : components) {
    ComponentFields::Copy(*from, *to, copies);
    created.push_back(to);
  }
  parent._children.push_back(std::move(made));
  for (auto& component : created) {  // the calls may destroy any of them
    // Earlier calls may have destroyed this one, which its handle shows.
    if (component) Guarded([&] { component->Create(); });
  }
  if (!result._destroyed) result.Refresh();
  return result;
}

}  // namespace Vaziza::Engine
