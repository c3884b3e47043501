#pragma once
#include "engine/ui/VisualElement.h"

namespace Vaziza::Engine {

class EventDispatcher {
 public:
  // Returns when everybody has been told. Handlers may send events, change the tree and let go of their own element.
  // It goes no further up than the last element, if one is given.
  static void Send(EventBase& event, VisualElement& target, const VisualElement* last = nullptr);
};

}  // namespace Vaziza::Engine
