#pragma once

namespace Vaziza::Engine {
class VisualElement;
}

namespace Vaziza::VirtualWorld {

class Entity;
class Room;

// Puts signs over entities: each has at most one that can be tapped, and a new one takes its place.
class IIndicatorManager {
 public:
  struct UserGrab {
    std::string Id;
    bool CanClaim = false, CanSpin = false, CanEdit = false, IsEnabled = false;
  };

  virtual ~IIndicatorManager() = default;
  virtual void SetActionIndicator(Entity& entity, const std::string& icon, const std::string& link) = 0;
  virtual void SetUserGrabIndicator(Entity& entity, const UserGrab& grab) = 0;
  virtual void SetSetupIndicator(Entity& entity) = 0;
  virtual void SetLeaveIndicator(Entity& entity) = 0;
  virtual void SetTipJarIndicator(Entity& entity) = 0;
  virtual void SetEventIndicator(Entity& entity, const Ref<Engine::VisualElement>& view, std::function<void()> act) = 0;
  virtual void RemoveIndicator(Entity& entity) = 0;
  // Where the signs of a room are shown. None: it is not shown any more.
  virtual void SetContainer(Room& room, const Ref<Engine::VisualElement>& container) = 0;
};

}  // namespace Vaziza::VirtualWorld
