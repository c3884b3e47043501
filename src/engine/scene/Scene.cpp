/*
 * Runs a tree of nodes from the phases of the frame loop. A component that has become active waits
 * in _starting; the next Update calls its OnStart and, if it is a behaviour, moves it to
 * _updating, from where the fixed, normal and late updates are called. Its _updater names the
 * scene whose list holds it. Nodes in _destroyed are freed in Sweep at the end of the frame, and
 * cameras draw in between.
 */
#include "engine/scene/Scene.h"

#include "engine/scene/CollisionWorld.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/SceneCamera.h"

namespace Vaziza::Engine {

Scene::Scene(std::string name, FrameLoop& loop) : Scene(std::move(name), loop, std::make_unique<FlatCollisions>()) {}

Scene::Scene(std::string name, FrameLoop& loop, std::unique_ptr<CollisionWorld> collisions)
    : _collisions(std::move(collisions)), _root(new Node(*this, nullptr, std::move(name))), _loop(loop) {
  // These three steps go in ahead of the entry "AfterScenes", so whatever is hooked in there finds
  // all scenes done with that phase.
  auto add = [&](Phase phase, void (Scene::*step)()) {
    _phases.push_back(loop.InsertBefore(phase, "AfterScenes", "Scene", [this, step] { (this->*step)(); }));
  };
  add(Phase::Update, &Scene::Update);
  add(Phase::LateUpdate, &Scene::LateUpdate);
  add(Phase::Draw, &Scene::DrawCameras);
  _phases.push_back(loop.Add(Phase::FixedUpdate, "Scene", [this] { FixedUpdate(); }));
  _phases.push_back(loop.Add(Phase::EndOfFrame, "Scene", [this] { Sweep(); }));
}

Scene::~Scene() {
  // Both steps run while all members still exist, since OnDisabled of renderers and cameras
  // reaches into _renderers and _cameras.
  _root->TearDown();
  Sweep();
}

PhysicsWorld* Scene::Physics() { return _collisions->AsPhysics(); }

std::vector<Node*> Scene::FindTagged(std::string_view tag) const {
  std::vector<Node*> found;
  const std::function<void(Node&)> look = [&](Node& node) {
    // An inactive node hides everything below it too.
    if (!node._active) return;
    if (node._tag == tag) found.push_back(&node);
    for (auto& child : node._children) look(*child);
  };
  look(*_root);
  return found;
}

std::vector<Component*> Scene::FindAll(const ComponentClass& type, bool inactive) const {
  std::vector<Component*> found;
  _root->ForEachBelow<Component>([&](Component& one) { if (type.has(one)) found.push_back(&one); }, inactive);
  return found;
}

void Scene::FixedUpdate() {
  for (size_t i = 0; i < _updating.size(); ++i) {
    // Asked anew for each one, as an earlier call may have destroyed it, switched it off or moved
    // it to another scene.
    if (_updating[i] && IsUpdating(*_updating[i])) Guarded([&] { _updating[i]->AsBehaviour()->OnFixedUpdate(); });
  }
  // After the behaviours, so that what they have just moved or set counts in this step.
  _collisions->Step();
}

void Scene::Update() {
  const double now = _loop.Time().now;
  for (size_t i = 0; i < _doomed.size(); ++i) {  // the last calls into one may doom others
    // A copy, because Destroy may add to _doomed and move its elements.
    auto [when, node] = _doomed[i];
    if (when <= now && node) node->Destroy();
  }
  // Also drops entries whose node went some other way before its time.
  std::erase_if(_doomed, [](auto& one) { return !one.second; });
  // Taken out as a whole: what becomes active during an OnStart gathers in the new list and waits
  // for the next Update.
  auto starting = std::exchange(_starting, {});
  for (auto& component : starting) {
    if (!component || !component->_active || component->_node->_scene != this) continue;
    // The flag is set before the call, so OnStart comes only once, even if it fails or the
    // component is later switched off and on.
    if (!std::exchange(component->_started, true)) Guarded([&] { component->OnStart(); });
    // OnStart may have destroyed the component, hence the second look. One that was switched off
    // and on between two updates is still in _updating with this scene as its _updater, and must
    // not go in twice.
    if (component && component->AsBehaviour() && std::exchange(component->_updater, this) != this) {
      _updating.push_back(component);
    }
  }
  std::erase_if(_updating, [this](auto& component) {
    if (!component) return true;
    if (IsUpdating(*component)) return false;
    // If another scene has already taken it over, its mark there has to stay.
    if (component->_updater == this) component->_updater = nullptr;
    return true;
  });
  for (size_t i = 0; i < _updating.size(); ++i) {
    if (_updating[i] && IsUpdating(*_updating[i])) Guarded([&] { _updating[i]->AsBehaviour()->OnUpdate(); });
  }
}

void Scene::LateUpdate() {
  for (size_t i = 0; i < _updating.size(); ++i) {
    if (_updating[i] && IsUpdating(*_updating[i])) Guarded([&] { _updating[i]->AsBehaviour()->OnLateUpdate(); });
  }
}

bool Scene::IsUpdating(const Component& component) const {
  return component._active && component._node->_scene == this && component._updater == this;
}

void Scene::Draw(const Camera& camera) { _drawing.Draw(camera, _renderers.Collect(camera)); }

void Scene::DrawCameras() {
  // The id decides between equal orders, so that they do not change places from frame to frame.
  std::ranges::sort(_cameras, {}, [](auto* camera) { return std::pair(camera->order, camera->InstanceId()); });
  for (auto* camera : _cameras) {
    if (camera->draws) Guarded([&] { camera->Render(); });
  }
}

void Scene::Sweep() {
  while (!_destroyed.empty()) {
    auto destroyed = std::exchange(_destroyed, {});  // destructors may destroy more
    destroyed.clear();
  }
}

}  // namespace Vaziza::Engine
