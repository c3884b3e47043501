#pragma once
#include "core/Newest.h"
#include "core/tween/Tween.h"
#include "engine/Handle.h"
#include "shop/Gacha.h"
#include "ui/UIView.h"

namespace Vaziza {
class CharacterAnimation;
namespace VirtualWorld {
class AvatarRoom;
class Character2D;
}  // namespace VirtualWorld
}  // namespace Vaziza

namespace Vaziza::UI {

// One or two who wear what may be in a box: they come in, and stay. A tap on one tells what they wear.
class UIBlindboxStage : public UIView {
  VIEW(UIBlindboxStage)

 public:
  void Show(const Shop::Gacha& gacha);
  void StandStill();  // where they belong, as if they had never come in

 protected:
  void OnCreated() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;
  void OnDispose() override { Leave(); }
  void OnGeometryChanged(Engine::GeometryChangedEvent& event) override;

 private:
  struct Actor {
    Engine::Handle<VirtualWorld::Character2D> Character{};
    Vector3 Place;
    Ref<const CharacterAnimation> Idle{}, Entrance{};
    Ref<VisualElement> Panel{};  // takes the taps
    Tween Walk{};
  };

  void Enter();
  void Leave();
  Task<> LoadMovements();
  Task<> ComeIn(size_t index);
  void BeIdle(size_t index);
  void PlacePanels();
  void Inspect(const Shop::GachaOutfit& outfit) const;

  Ref<Engine::Image> _picture;
  Engine::Handle<VirtualWorld::AvatarRoom> _scene;  // while it can be seen
  std::vector<Shop::GachaOutfit> _outfits;          // two at most
  std::string _title;
  std::vector<Actor> _actors;
  bool _haveComeIn = false;
  Newest _entering;
};

}  // namespace Vaziza::UI
