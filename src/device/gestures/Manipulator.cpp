/*
 * The element's property owns the manipulator, while the way back is weak.
 */
#include "device/gestures/Manipulator.h"

namespace Vaziza {

void Manipulator::AttachTo(Engine::VisualElement& element) {
  const auto self = shared_from_this();
  Detach();
  _target = element.Share();
  element.SetUserProperty(Key(), self);
  OnAttached(element);
}

void Manipulator::Detach() {
  // Clearing the property may drop the last other reference, so this one keeps the object until
  // the end.
  const auto self = shared_from_this();
  const auto target = Target();
  if (target) OnDetaching(*target);
  _callbacks.clear();
  _target.reset();
  if (target) target->SetUserProperty(Key(), {});
}

}  // namespace Vaziza
