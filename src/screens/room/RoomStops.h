#pragma once
#include "engine/Handle.h"

namespace Vaziza {

namespace Engine {
class VisualElement;
}
namespace VirtualWorld {
class Entity;
class Room2D;
}

namespace UI {

// Where the Tab key stops in an isometric room: at people, pets, seats, and furniture that does something. None of them
// is an element, so others go with them for as long as somebody uses the keyboard. Return does what a finger would.
class RoomStops {
 public:
  void Follow(VirtualWorld::Room2D* room, Engine::VisualElement& layer);  // each frame; none: there are no stops

 private:
  struct Stop {
    Engine::Handle<VirtualWorld::Entity> Entity;
    Ref<Engine::VisualElement> Element;
  };
  std::vector<Stop> _stops;
};

}  // namespace UI

}  // namespace Vaziza
