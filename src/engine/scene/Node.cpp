/*
 * Keeps a tree in which each node owns its children and components and knows its parent by a plain
 * pointer. Being active flows down the tree through Refresh. Places are stored relative to the
 * parent; the world matrix is computed on demand and dropped by Moved. Destroy tears down at once
 * but leaves the memory to the scene's _destroyed list, so that code still running in the object
 * can finish. Loops that call into components go by index, as the calls may change the lists.
 */
#include "engine/scene/Node.h"

#include "engine/scene/ComponentClass.h"
#include "engine/scene/Scene.h"

namespace Vaziza::Engine {

void Component::SetEnabled(bool enabled) {
  _enabled = enabled;
  Refresh();
}

void Component::Refresh() { SetActive(_enabled && _node->IsActiveInHierarchy()); }

void Component::SetActive(bool active) {
  // The flag changes before the calls, so a nested call for the same state ends here.
  if (active == std::exchange(_active, active)) return;
  if (active) {
    _node->_scene->_starting.push_back(this);
    Guarded([this] { OnEnabled(); });
  } else {
    Guarded([this] { OnDisabled(); });
  }
}

void Component::ReadFields(ComponentFields& fields) { fields.Keep(_enabled); }

void Component::Run(Routine routine) { _routines.push_back(RunRoutine(std::move(routine))); }

void Component::Destroy() {
  // TearDown sees to the components of a destroyed node.
  if (_node->_destroyed) return;
  SetEnabled(false);
  _routines.clear();
  Guarded([this] { OnDestroyed(); });
  Invalidate();
  auto& components = _node->_components;
  auto self = std::ranges::find(components, this, [](auto& component) { return component.get(); });
  // The calls above may have taken it out already.
  if (self == components.end()) return;
  std::unique_ptr<Node> grave(new Node(*_node->_scene, nullptr, {}));  // until the end of the frame
  // Marked as destroyed, so that its destructor does not call OnDestroyed a second time.
  grave->_destroyed = true;
  grave->_components.push_back(std::move(*self));
  components.erase(self);
  _node->_scene->_destroyed.push_back(std::move(grave));
}

Node::~Node() {
  TearDown();  // for what was added after its parent had been destroyed
  // Children and components go last to first, so that none outlives what it was built on.
  while (!_components.empty()) _components.pop_back();
  while (!_children.empty()) _children.pop_back();
}

Node& Node::AddChild(std::string name) {
  _children.push_back(std::unique_ptr<Node>(new Node(*_scene, this, std::move(name))));
  _children.back()->_layer = _layer;
  return *_children.back();
}

// Goes down one level for each name: Arm/Hand looks for Arm among the children, then for Hand
// among those of Arm. The first of several equal names wins.
Node* Node::Find(std::string_view path) {
  Node* node = this;
  for (auto name : Split(path, '/')) {
    auto found = std::ranges::find(node->_children, name, [](auto& child) -> std::string_view { return child->_name; });
    if (found == node->_children.end()) return nullptr;
    node = found->get();
  }
  return node;
}

bool Node::IsBelow(const Node& other) const {
  for (auto* node = _parent; node; node = node->_parent) {
    if (node == &other) return true;
  }
  return false;
}

int Node::SiblingIndex() const {
  if (!_parent) return 0;
  return int(std::ranges::find(_parent->_children, this, &std::unique_ptr<Node>::get) - _parent->_children.begin());
}

void Node::SetSiblingIndex(int index) {
  if (!_parent) return;
  auto& siblings = _parent->_children;
  const auto from = siblings.begin() + SiblingIndex();
  const auto to = siblings.begin() + std::clamp(index, 0, int(siblings.size()) - 1);
  // Turns only the stretch between both places, so the others keep their order: moving B to 2 in A
  // B C D gives A C B D.
  if (from < to) {
    std::rotate(from, from + 1, to + 1);
  } else {
    std::rotate(to, from, from + 1);
  }
}

// Needs a parent. The result is the only owner, so dropping it deletes the node; _parent still
// points to the old one.
std::unique_ptr<Node> Node::Detach() {
  auto& siblings = _parent->_children;
  auto place = std::ranges::find(siblings, this, [](auto& child) { return child.get(); });
  auto self = std::move(*place);
  siblings.erase(place);
  return self;
}

void Node::SetParent(Node& parent, bool keepsWorld) {
  if (&parent == _parent) return;
  if (!_parent || &parent == this || parent.IsBelow(*this)) throw Error("a node cannot move below itself");
  // Components are disabled while they still belong to the old scene; Refresh below enables them
  // in the new one.
  if (parent._scene != _scene) Leave(*parent._scene);
  // Taken before the parent changes, as both depend on it. The local scale stays as it is, so the
  // size in the world may change.
  auto position = Position();
  auto rotation = Rotation();
  parent._children.push_back(Detach());
  _parent = &parent;
  Moved();
  if (keepsWorld) {
    SetPosition(position);
    SetRotation(rotation);
  }
  Refresh();
  for (size_t i = 0; i < _components.size(); ++i) Guarded([&] { _components[i]->OnParentChanged(); });
}

template <class F>
void Node::ForEachChild(F call) {
  for (size_t i = 0; i < _children.size();) {
    auto* child = _children[i].get();
    call(*child);
    // If the call took the child away, the next one has moved into its place and i must stay:
    // without A, B stands at 0.
    if (i < _children.size() && _children[i].get() == child) ++i;
  }
}

// Bypasses _enabled, so that a later Refresh can restore the state. _scene changes last: a Light,
// for one, must take its lamp out of the scene it was in.
void Node::Leave(Scene& next) {
  for (size_t i = 0; i < _components.size(); ++i) _components[i]->SetActive(false);
  ForEachChild([&](Node& child) { child.Leave(next); });
  _scene = &next;
}

bool Node::IsActiveInHierarchy() const {
  for (auto* node = this; node; node = node->_parent) {
    // A destroyed node counts as inactive; TearDown relies on this to disable components.
    if (!node->_active || node->_destroyed) return false;
  }
  return true;
}

void Node::SetActive(bool active) {
  if (active == std::exchange(_active, active)) return;
  Refresh();
}

// By index: the calls may add components.
void Node::Refresh() {
  for (size_t i = 0; i < _components.size(); ++i) _components[i]->Refresh();
  ForEachChild([](Node& child) { child.Refresh(); });
}

void Node::SetLayer(int layer, bool children) {
  _layer = layer;
  // The version counts changes of the layer as well as moves.
  ++_version;
  if (!children) return;
  for (auto& child : _children) child->SetLayer(layer, true);
}

void Node::SetLocalPosition(Vector3 position) {
  if (position == std::exchange(_position, position)) return;
  Moved();
}
void Node::SetLocalRotation(Quaternion rotation) {
  if (rotation == std::exchange(_rotation, rotation)) return;
  Moved();
}
void Node::SetLocalScale(Vector3 scale) {
  if (scale == std::exchange(_scale, scale)) return;
  Moved();
}

void Node::Moved() {
  if (!_toWorld) return;  // then none below has been computed either
  _toWorld.reset();
  ++_version;
  for (auto& child : _children) child->Moved();
}

// Computes the parents' matrices on the way, so one that is there means that all above it are
// there, too; Moved stops early because of this. The reference is to the cached matrix, which the
// next move drops.
const Matrix4x4& Node::LocalToWorld() const {
  if (!_toWorld) {
    auto local = Matrix4x4::TRS(_position, _rotation, _scale);
    _toWorld = _parent ? _parent->LocalToWorld() * local : local;
  }
  return *_toWorld;
}

Vector3 Node::Position() const { return LocalToWorld().MultiplyPoint3x4({}); }
// Multiplied along the parents rather than read from the matrix, which has the scales mixed in.
Quaternion Node::Rotation() const { return _parent ? _parent->Rotation() * _rotation : _rotation; }
void Node::SetPosition(Vector3 position) { SetLocalPosition(_parent ? _parent->ToLocal(position) : position); }
void Node::SetRotation(Quaternion rotation) {
  if (_parent) rotation = _parent->Rotation().Inverse() * rotation;
  // What is turned on and on from where it stands would grow with each rounding.
  if (std::abs(Dot(rotation, rotation) - 1) > 1e-5f) rotation = Normalized(rotation);
  SetLocalRotation(rotation);
}

Bounds Node::ToWorld(const Bounds& local) const {
  const auto& m = LocalToWorld().m;
  Bounds result{ToWorld(local.center), {}};
  // Absolute values give the box around the turned box: a quarter turn about z makes extents of
  // (1, 2, 0) from (2, 1, 0).
  for (auto [column, extent] : {std::pair(m[0], local.extents.x), {m[1], local.extents.y}, {m[2], local.extents.z}}) {
    result.extents += Vector3{std::abs(column[0]), std::abs(column[1]), std::abs(column[2])} * extent;
  }
  return result;
}

// Taking the rotation out leaves the scale on the diagonal. Skew from uneven scales above turned
// nodes lies beside it and is lost.
Vector3 Node::LossyScale() const {
  const auto m = Matrix4x4::Rotate(Rotation().Inverse()) * LocalToWorld();
  return {m.m[0][0], m.m[1][1], m.m[2][2]};
}

void Node::LookAt(Vector3 point, Vector3 up) {
  const Vector3 direction = Normalized(point - Position());
  // A point at the node's own place gives no direction; the rotation stays.
  if (direction != Vector3()) SetRotation(Quaternion::LookRotation(direction, up));
}

Vector3 Node::ToLocal(Vector3 world) const {
  auto inverse = LocalToWorld().Inverse();
  // A scale of zero has no inverse; everything then lands at the origin.
  return inverse ? inverse->MultiplyPoint3x4(world) : Vector3{};
}

Component& Node::Attach(std::unique_ptr<Component> component) {
  auto& added = *_components.emplace_back(std::move(component));
  // OnCreated may ask for its owner, so this comes first; Refresh comes last, so that nothing is
  // enabled before it is created.
  added._node = this;
  added.Create();
  added.Refresh();
  return added;
}

void Component::Create() {
  try {
    OnCreated();
  } catch (...) {
    // This deletes the component itself, so nothing but the throw may follow.
    std::erase_if(_node->_components, [&](auto& other) { return other.get() == this; });
    throw;
  }
}

void Node::TearDown() {
  // Set first: it stops a second round and makes the Refresh below disable each component before
  // its OnDestroyed.
  if (std::exchange(_destroyed, true)) return;
  for (size_t i = _children.size(); i-- > 0;) {
    if (i < _children.size()) _children[i]->TearDown();  // the calls may have taken others away
  }
  for (size_t i = _components.size(); i-- > 0;) {
    auto& component = *_components[i];
    component.Refresh();
    component._routines.clear();
    Guarded([&] { component.OnDestroyed(); });
    component.Invalidate();
  }
  Invalidate();
}

// Only notes when the node is due; nothing is torn down here.
void Node::DestroyAfter(float seconds) { _scene->_doomed.emplace_back(_scene->_loop.Time().now + seconds, this); }

// A node without a parent stays, as there is no list to take it from.
void Node::Destroy() {
  if (_destroyed || !_parent) return;
  TearDown();
  _scene->_destroyed.push_back(Detach());
}

void Node::DestroyNow() {
  if (_destroyed || !_parent) return;
  TearDown();
  // The result is dropped, which deletes this node; nothing may touch it afterwards.
  Detach();
}

}  // namespace Vaziza::Engine
