#pragma once
#include "engine/scene/Node.h"

namespace Vaziza::Engine {

// A tree of nodes that lives in the frame loop. Several exist side by side: the room, a picture being taken, the
// pool of idle objects.
class Scene {
 public:
  explicit Scene(std::string name, FrameLoop& loop = FrameLoop::Current());
  ~Scene();
  Scene(const Scene&) = delete;

  const std::string& Name() const { return _root->Name(); }
  Node& Root() { return *_root; }
  Node& AddNode(std::string name) { return _root->AddChild(std::move(name)); }

 private:
  friend class Component;
  friend class Node;
  void Update();
  void LateUpdate();
  void Sweep();

  std::unique_ptr<Node> _root;
  std::vector<Handle<Component>> _starting;  // active, but not yet in a frame
  std::vector<Handle<Component>> _updating;  // behaviours that have started
  std::vector<std::unique_ptr<Node>> _destroyed;
  Connection _update, _lateUpdate, _sweep;
};

}  // namespace Vaziza::Engine
