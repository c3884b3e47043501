#pragma once
#include "engine/scene/Node.h"
#include "engine/scene/RenderList.h"

namespace Vaziza::Engine {

class CollisionWorld;
class ComponentClass;
class NavigationWorld;
class PhysicsWorld;
class SceneCamera;

// A tree of nodes that lives in the frame loop, with what is seen and met in it. Several exist side by side: the room,
// a picture being taken, the pool of idle objects. None may go while one of its own components is being called: whoever
// wants that there posts it.
class Scene {
 public:
  explicit Scene(std::string name, FrameLoop& loop = FrameLoop::Current());  // rays meet boxes and meshes in it
  Scene(std::string name, FrameLoop& loop, std::unique_ptr<CollisionWorld> collisions);
  ~Scene();
  Scene(const Scene&) = delete;

  const std::string& Name() const { return _root->Name(); }
  Node& Root() { return *_root; }
  Node& AddNode(std::string name) { return _root->AddChild(std::move(name)); }

  // Active nodes with this tag, or all components of a class below the root: its parents first.
  std::vector<Node*> FindTagged(std::string_view tag) const;
  std::vector<Component*> FindAll(const ComponentClass& type, bool inactive = false) const;

  CollisionWorld& Collisions() { return *_collisions; }
  PhysicsWorld* Physics();         // none in flat rooms
  NavigationWorld& Navigation();  // where one can walk; there from the first call on
  RenderList& Renderers() { return _renderers; }
  SceneRenderer& Drawing() { return _drawing; }                       // its layers, its sky
  std::span<SceneCamera* const> Cameras() const { return _cameras; }  // the active ones
  void Draw(const Camera& camera);

 private:
  friend class Component;
  friend class Node;
  friend class SceneCamera;
  void FixedUpdate();
  void Update();
  bool IsUpdating(const Component& component) const;
  void LateUpdate();
  void DrawCameras();
  void Sweep();

  std::unique_ptr<CollisionWorld> _collisions;
  Ref<NavigationWorld> _navigation;
  RenderList _renderers;
  SceneRenderer _drawing;
  std::vector<SceneCamera*> _cameras;
  std::unique_ptr<Node> _root;
  std::vector<Handle<Component>> _starting;  // active, but not yet in a frame
  std::vector<Handle<Component>> _updating;  // behaviours that have started
  std::vector<std::unique_ptr<Node>> _destroyed;
  std::vector<std::pair<double, Handle<Node>>> _doomed;  // and when they go
  FrameLoop& _loop;
  std::vector<Connection> _phases;
};

}  // namespace Vaziza::Engine
