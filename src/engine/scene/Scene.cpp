#include "engine/scene/Scene.h"

namespace Vaziza::Engine {

namespace {

void Guarded(auto call) {
  try {
    call();
  } catch (...) {
    ReportUnlessCancelled(std::current_exception());
  }
}

}  // namespace

Scene::Scene(std::string name, FrameLoop& loop)
    : _root(new Node(*this, nullptr, std::move(name))),
      _update(loop.Add(Phase::Update, "Scene", [this] { Update(); })),
      _lateUpdate(loop.Add(Phase::LateUpdate, "Scene", [this] { LateUpdate(); })),
      _sweep(loop.Add(Phase::EndOfFrame, "Scene", [this] { Sweep(); })) {}

Scene::~Scene() {
  _root->TearDown();
  Sweep();
}

void Scene::Update() {
  auto starting = std::exchange(_starting, {});
  for (auto& component : starting) {
    if (!component || !component->_active) continue;
    if (!std::exchange(component->_started, true)) Guarded([&] { component->OnStart(); });
    if (component && component->AsBehaviour()) _updating.push_back(component);
  }
  std::erase_if(_updating, [](auto& component) { return !component || !component->_active; });
  for (size_t i = 0; i < _updating.size(); ++i) {
    if (_updating[i] && _updating[i]->_active) Guarded([&] { _updating[i]->AsBehaviour()->OnUpdate(); });
  }
}

void Scene::LateUpdate() {
  for (size_t i = 0; i < _updating.size(); ++i) {
    if (_updating[i] && _updating[i]->_active) Guarded([&] { _updating[i]->AsBehaviour()->OnLateUpdate(); });
  }
}

void Scene::Sweep() {
  while (!_destroyed.empty()) {
    auto destroyed = std::exchange(_destroyed, {});  // destructors may destroy more
    destroyed.clear();
  }
}

}  // namespace Vaziza::Engine
