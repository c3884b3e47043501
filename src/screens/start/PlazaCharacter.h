#pragma once
#include "avatar/CharacterOutfit.h"
#include "avatar/CharacterRig.h"
#include "avatar/IsoDirections.h"
#include "base/Json.h"
#include "engine/Routine.h"

namespace Vaziza::Engine {
class SpriteRenderer;
}

namespace Vaziza::Plaza {

class PlazaCreatorRoom;

// Where somebody may stand or sit, in pixels of the plaza's picture.
struct Place {
  explicit Place(const Json& json);
  Vector2 WayTo() const;  // where the feet stand before they sit down

  Vector2 At;   // the foot, or the seat
  float Size;   // grows towards the viewer
  float Depth;  // what is further down stands before it
  IsoDirection Looks;
  bool IsSeat, Walks;  // who begins here stays, if it does not
};

// Somebody who hangs around on the plaza: stands, dances, goes elsewhere and sits down for a while.
class PlazaCharacter final : public Engine::Behaviour, public ICharacter {
 public:
  PlazaCharacter(PlazaCreatorRoom& room, const Place& place, Outfit outfit);

  const Vaziza::Outfit& Outfit() const { return _outfit.Outfit; }
  void SetOutfit(Vaziza::Outfit outfit);
  const Place& CurrentPlace() const { return *_place; }
  Vector2 At() const { return _at; }
  float Height() const;  // pixels
  Rect Bound() const;
  bool IsDressed() const { return !_rig->IsOutfitLoading(); }

  void SetSelected(bool selected);  // stands before everything and looks at the viewer
  void SetVisibility(float visibility);
  void Turn();

  Engine::Node& CharacterNode() override { return *_body; }
  Engine::SceneCamera* BillboardCamera() const override;
  bool IsMoving() const override { return _state == CharacterState::Moving; }
  bool IsIdle() const override { return _state == CharacterState::Idle; }
  bool IsAnchored() const override { return false; }
  Vector3 Destination() const override { return Owner().Position(); }
  void UpdateAnchor(const Engine::SceneCamera&) override {}
  std::vector<CharacterOutfit> Outfits() const override { return {_outfit}; }

 protected:
  void OnCreated() override;
  void OnUpdate() override;
  void OnDestroyed() override { _changingSeat.Close(); }

 private:
  enum class CharacterState { Idle, WaitingToEmote, Emoting, Moving, Sitting, SittingDown, GettingUp, Selected };

  void Idle();
  void PlayRandomEmote();
  void Move();
  void Walk(float seconds);
  bool IsChangingSeat() const {
    return _state == CharacterState::SittingDown || _state == CharacterState::GettingUp;
  }
  void Sit();
  Engine::Routine SitDown();
  Engine::Routine GetUp();
  Engine::Routine Slide(Vector2 to, float seconds);
  Engine::Routine::Wait Play(const char* animation);  // to its end
  void Stand();                                       // where it is

  PlazaCreatorRoom& _room;
  const Place* _place;
  const bool _walks;
  CharacterOutfit _outfit;
  Engine::Node* _body = nullptr;  // it turns round, its shadow does not
  Engine::SpriteRenderer* _shadow = nullptr;
  CharacterRig* _rig = nullptr;
  CharacterState _state = CharacterState::Idle;
  float _stateTimer = 0;  // seconds
  Connection _changingSeat;
  Vector2 _at;
  float _size;
};

}  // namespace Vaziza::Plaza
