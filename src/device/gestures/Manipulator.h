#pragma once
#include "engine/ui/VisualElement.h"

namespace Vaziza {

// Watches one element and lives as long as that, or until it is detached:
//
//   auto gestures = std::make_shared<GestureRecognizer>();
//   gestures->Add(std::make_shared<TapGesture>());
//   gestures->AttachTo(*_map);
class Manipulator : public std::enable_shared_from_this<Manipulator> {
 public:
  virtual ~Manipulator() = default;
  void AttachTo(Engine::VisualElement& element);  // leaves the one before
  void Detach();
  Ref<Engine::VisualElement> Target() const { return _target.lock(); }  // none while it is not attached

 protected:
  virtual void OnAttached(Engine::VisualElement& element) = 0;  // puts what it listens to into _callbacks
  virtual void OnDetaching(Engine::VisualElement&) {}

  std::vector<Connection> _callbacks;

 private:
  std::string Key() const { return fmt::format("manipulator {}", fmt::ptr(this)); }
  Weak<Engine::VisualElement> _target;
};

}  // namespace Vaziza
