#pragma once
#include "engine/ui/VisualElement.h"

namespace Vaziza::Engine {

class EventDispatcher {
 public:
  // Returns when everybody has been told. Handlers may send events, change the tree and let go of their own element.
  static void Send(EventBase& event, VisualElement& target);
};

}  // namespace Vaziza::Engine
