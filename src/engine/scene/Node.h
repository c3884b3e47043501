#pragma once
#include "engine/Handle.h"
#include "engine/Routine.h"
#include "engine/scene/Pose.h"

namespace Vaziza::Engine {

class ComponentFields;
class Node;
class Scene;
struct Touch;

// A part of a node's behaviour or looks. The calls come in this order: OnCreated when it is added, OnEnabled whenever
// it and all nodes above become active, OnStart before its first frame, then the frames. Each may add, move and destroy
// nodes, its own among them. What OnCreated throws reaches whoever adds the component, which then isn't there; errors
// of the other calls are reported, and the rest of the tree gets its calls all the same.
class Component : public Object {
 public:
  Node& Owner() const { return *_node; }
  bool IsEnabled() const { return _enabled; }
  void SetEnabled(bool enabled);
  bool IsActive() const { return _active; }  // enabled, as the node and all above it are
  bool IsStarted() const { return _started; }
  void Run(Routine routine);                 // ends with the component
  void Destroy();                            // as a node is destroyed; this one's stays

 protected:
  virtual void OnCreated() {}
  virtual void OnEnabled() {}
  virtual void OnStart() {}
  virtual void OnDisabled() {}
  virtual void OnParentChanged() {}
  virtual void OnDestroyed() {}
  // A collider of its node, or of a body there, has met another. Only for those who have asked to hear of it.
  virtual void OnTouched(const Touch&) {}
  void HearTouches(bool hears = true) { _hearsTouches = hears; }
  virtual void ReadFields(ComponentFields& fields);  // what files and copies know of it: ComponentClass.h

 private:
  friend class ComponentClass;
  friend class ComponentFields;
  friend class Node;
  friend class PhysicsWorld;
  friend class Scene;
  void Create();   // calls OnCreated, and takes it away if that fails
  void Refresh();  // calls OnEnabled or OnDisabled if that is due
  void SetActive(bool active);
  virtual class Behaviour* AsBehaviour() { return nullptr; }

  Node* _node = nullptr;
  Scene* _updater = nullptr;  // whose list of behaviours has it
  bool _enabled = true, _active = false, _started = false, _hearsTouches = false;
  std::vector<Connection> _routines;
};

// A component that takes part in every frame while it is active.
class Behaviour : public Component {
 protected:
  virtual void OnFixedUpdate() {}  // before each step of physics
  virtual void OnUpdate() {}
  virtual void OnLateUpdate() {}  // once all components have been updated

 private:
  friend class Scene;
  Behaviour* AsBehaviour() final { return this; }
};

// A place in a scene. Parents own their children and components. World values are computed when they are asked for.
class Node final : public Object {
 public:
  ~Node() override;

  const std::string& Name() const { return _name; }
  void SetName(std::string name) { _name = std::move(name); }
  const std::string& Tag() const { return _tag; }  // whatever files and scripts find it by
  void SetTag(std::string tag) { _tag = std::move(tag); }
  Scene& GetScene() const { return *_scene; }

  Node& AddChild(std::string name);
  Node* Parent() const { return _parent; }
  std::span<const std::unique_ptr<Node>> Children() const { return _children; }
  Node* Find(std::string_view path);                    // "arm/hand", below this node
  // Otherwise the local values stay. On the way to another scene the components become inactive and active again.
  void SetParent(Node& parent, bool keepsWorld = true);
  bool IsBelow(const Node& other) const;
  int SiblingIndex() const;  // among the children of its parent
  void SetSiblingIndex(int index);  // too large: the last one
  // A copy of all this, as a child of that node, at the same place in it or at one of the world. References inside lead
  // to the copy. Components whose class has no name are left out.
  Node& CopyTo(Node& parent, const std::optional<Pose>& world = {}) const;

  bool IsActive() const { return _active; }
  bool IsActiveInHierarchy() const;
  void SetActive(bool active);
  int Layer() const { return _layer; }
  void SetLayer(int layer, bool children = false);

  Vector3 LocalPosition() const { return _position; }
  Quaternion LocalRotation() const { return _rotation; }
  Vector3 LocalScale() const { return _scale; }
  void SetLocalPosition(Vector3 position);
  void SetLocalRotation(Quaternion rotation);
  void SetLocalScale(Vector3 scale);
  Vector3 Position() const;
  Quaternion Rotation() const;
  void SetPosition(Vector3 position);
  void SetRotation(Quaternion rotation);
  const Matrix4x4& LocalToWorld() const;
  Vector3 ToWorld(Vector3 local) const { return LocalToWorld().MultiplyPoint3x4(local); }
  Bounds ToWorld(const Bounds& local) const;  // upright again
  Vector3 ToLocal(Vector3 world) const;
  Vector3 LossyScale() const;  // in the world; not exact where a turned node stands in one that is stretched unevenly
  void LookAt(Vector3 point, Vector3 up = {0, 1, 0});
  uint32_t Version() const { return _version; }  // another one once its place in the world or its layer has changed

  template <std::derived_from<Component> C, class... A>
  C& Add(A&&... arguments) {
    auto component = std::make_unique<C>(std::forward<A>(arguments)...);
    auto& result = *component;
    Attach(std::move(component));
    return result;
  }
  std::span<const std::unique_ptr<Component>> Components() const { return _components; }
  template <class C>
  C* Get() const {  // the first of this class or interface
    for (auto& component : _components) {
      if (auto* found = dynamic_cast<C*>(component.get())) return found;
    }
    return nullptr;
  }
  template <std::derived_from<Component> C>
  C& GetOrAdd() {
    auto* found = Get<C>();
    return found ? *found : Add<C>();
  }
  template <class C>
  C* GetAbove() const {  // on this node or the nearest above it, inactive ones too
    for (auto* node = this; node; node = node->_parent) {
      if (auto* found = node->Get<C>()) return found;
    }
    return nullptr;
  }
  template <class C>
  void ForEachBelow(const std::function<void(C&)>& action, bool inactive = false) const {  // this node first
    if (!inactive && !_active) return;
    for (auto& component : _components) {
      if (auto* found = dynamic_cast<C*>(component.get())) action(*found);
    }
    for (auto& child : _children) child->ForEachBelow<C>(action, inactive);
  }

  // Handles read as none at once; the memory goes at the end of the frame, so that whoever is in the middle of a call
  // into this node can finish.
  void Destroy();
  void DestroyNow();
  void DestroyAfter(float seconds);  // of game time

 private:
  friend class Component;
  friend class ComponentClass;
  friend class Scene;
  Node(Scene& scene, Node* parent, std::string name) : _scene(&scene), _parent(parent), _name(std::move(name)) {}
  Component& Attach(std::unique_ptr<Component> component);
  template <class F>
  void ForEachChild(F call);  // the call may take some away
  void Refresh();             // tells components of changes in activity
  void Leave(Scene& next);
  void Moved();     // world values below are no longer right
  void TearDown();  // last calls into components, last children first
  std::unique_ptr<Node> Detach();

  Scene* _scene;
  Node* _parent;
  std::string _name, _tag;
  std::vector<std::unique_ptr<Node>> _children;
  std::vector<std::unique_ptr<Component>> _components;
  bool _active = true, _destroyed = false;
  int _layer = 0;
  uint32_t _version = 1;
  Vector3 _position, _scale{1, 1, 1};
  Quaternion _rotation;
  mutable std::optional<Matrix4x4> _toWorld;
};

}  // namespace Vaziza::Engine
