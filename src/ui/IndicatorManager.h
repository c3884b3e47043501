#pragma once
#include "engine/ui/VisualElement.h"
#include "social/PlayerStatus.h"
#include "world/Entity.h"
#include "world/IIndicatorManager.h"

namespace Vaziza {

namespace UI {
class UIWorld;
class UIWorldElement;
}

namespace VirtualWorld {

class IPlayer;

// The sign over an entity, and what it leads to.
class IndicatorBinding final : public Engine::Component, public IIndicatorBinding {
 public:
  enum class ActionType { Status, Link, Setup, UserGrab, UserGrabClaim, Event };

  struct Sign {
    ActionType Type = ActionType::Status;
    std::string Icon{};   // a style class, or the address of a picture
    std::string Link{};
    std::string GrabId{};
    bool IsEnabled = false;
    std::function<void()> Act{};  // of an event
  };

  bool HasTapAction() const override {
    return _sign.Type == ActionType::Link ? !_sign.Link.empty() : _sign.Type != ActionType::Status;
  }
  std::string ClickActionLink() const override { return _sign.Link; }
  bool IsMachine() const {  // that somebody fills, or has filled
    return _sign.Type == ActionType::Setup || _sign.Type == ActionType::UserGrab || _sign.Type == ActionType::UserGrabClaim;
  }
  const std::string& GrabId() const { return _sign.GrabId; }  // empty: it was never filled
  void Act(const Entity& entity) const override;

 private:
  friend class IndicatorManager;
  void OnDestroyed() override;

  Sign _sign;
  Ref<UI::UIWorldElement> _element, _status;
};

// Shows the signs of the room in which the user is.
class IndicatorManager final : public ModuleOf<IndicatorManager, IIndicatorManager> {
 public:
  void SetActionIndicator(Entity& entity, const std::string& icon, const std::string& link) override;
  void SetUserGrabIndicator(Entity& entity, const UserGrab& grab) override;
  void SetSetupIndicator(Entity& entity) override;
  void SetLeaveIndicator(Entity& entity) override;
  void SetTipJarIndicator(Entity& entity) override;
  void SetEventIndicator(Entity& entity, const Ref<Engine::VisualElement>& view, std::function<void()> act) override;
  void RemoveIndicator(Entity& entity) override;
  void SetStatusIndicator(Entity& entity, PlayerStatus status);  // besides the other; who is just there has none

  void SetContainer(Room& room, const Ref<Engine::VisualElement>& container) override;

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;

 private:
  void ShowIfAway(IPlayer* player);
  void Show(Entity& entity, IndicatorBinding::Sign sign, std::function<void()> open = nullptr);
  void Show(Entity& entity, IndicatorBinding::Sign sign, const Ref<Engine::VisualElement>& view,
            std::function<void()> open);

  Ref<UI::UIWorld> _world;
};

}  // namespace VirtualWorld

}  // namespace Vaziza
