#pragma once
#include "avatar/CharacterAttribute.h"
#include "avatar/CharacterOutfit.h"
#include "avatar/CharacterRig.h"
#include "avatar/IsoDirections.h"
#include "avatar/MoveAnimations.h"
#include "world2d/Anchor2D.h"
#include "world2d/behaviour/BehaviourTree.h"
#include "world2d/characters/NavGridAgent.h"

namespace Vaziza::VirtualWorld {

class IsoTilePlane;

// Somebody in a room, or in a scene of their own: an avatar or a pet. It walks, sits and dances as its behaviours say.
class Character2D : public Entity, public ICharacter, public ICharacterAttributeProvider {
 public:
  static constexpr float MinJumpTime = 0.4f, JumpSpeed = 3;
  static constexpr float NewcomersReach = 8;  // as far from where servers see them they find a free place

  void SetOutfit(CharacterOutfit outfit, bool force = false);
  virtual float Height() const = 0;
  CharacterRig& Rig() const { return *_rig; }
  NavGridAgent& Agent() const { return *_agent; }
  bool IsFacingFront() const { return IsFront(_rig->FacingDirection()); }

  // --- What it does
  BehaviourTree& Behaviours() { return *_behaviours; }
  bool Execute(std::unique_ptr<BehaviourNode> node, BehaviourPriority priority = BehaviourPriority::High) {
    return _behaviours->Execute(std::move(node), priority);
  }
  void CancelCurrentBehaviour();  // whatever it is
  // What it was told to do is forgotten. Not for behaviours themselves.
  void SetUsualBehaviour(std::unique_ptr<BehaviourNode> usual);
  void PlayErrorAnimation();      // it can't go there
  void StartRecentTextChatAnimation();

  bool PlayAnimation(const std::string& name, PlayOptions options);
  bool PlayAnimation(Ref<const CharacterAnimation> animation, PlayOptions options);
  bool HasAnimation(std::string_view name) const { return _rig->HasAnimation(name); }
  void Look(Vector3 direction) { _rig->Look(direction); }
  void Look(IsoDirection direction) { _rig->Look(direction); }

  // --- Where it goes
  Ref<const INavPath> FindPath(Vector3 destination, std::optional<Bounds> bounds = {});  // none: it can't get there
  Ref<const INavPath> FindPath(Anchor2D& anchor);
  bool HasMoved() const { return _hasMoved; }  // since it came here
  void OnMoveStarted(const INavPath& path);
  void UpdateMoveAnimation();  // in each frame of a walk
  bool IsRunning() const;
  void OnMoveFinished() {
    _moveSpeed = MoveSpeed::Walk;
    _agent->IsCarried = false;
  }

  // --- Where it sits or stands
  Anchor2D* Anchor() const { return _anchor.Get(); }
  void SetAnchor(Anchor2D* anchor);
  void LeaveLostAnchor();
  void StandOnGround();  // where it is, whatever has come or gone under it
  void StandWhereItIsFree();  // beside what has come where it was
  bool IsSitting() const;
  Vector3 CalcAnchorPosition(const Anchor2D& anchor) const;

  Engine::Node& CharacterNode() override { return Owner(); }
  Engine::SceneCamera* BillboardCamera() const override;
  bool IsMoving() const override { return _agent->HasPath(); }
  bool IsIdle() const override { return !IsMoving(); }
  bool IsAnchored() const override { return _anchor.Get() != nullptr; }
  Vector3 Destination() const override { return IsMoving() ? _agent->Path()->Destination() : Owner().Position(); }
  void UpdateAnchor(const Engine::SceneCamera& camera) override;
  std::vector<CharacterOutfit> Outfits() const override { return {_outfit}; }
  void UpdateAttributes(std::span<const CharacterAttribute> attributes) override;

 protected:
  // Makes it visible in the room; it begins to think once the room has loaded.
  void SetUp(VirtualWorld::Room& room, Vector3 position, CharacterOutfit outfit, ImageQuality quality,
             std::unique_ptr<BehaviourNode> usual);
  virtual void OnThink() {}  // in each frame
  virtual void OnPlayAnimation(const std::string& /*before*/, const std::string& /*now*/) {}
  virtual float RandomRunBreakTime() const { return 0; }  // seconds until it does something else while it runs
  bool DidChatRecently() const;
  void OnStart() override;
  void OnDispose() override;

 private:
  Engine::Routine Think();
  template <class A>
  bool Play(const A& animation, PlayOptions options);
  bool TakesRunBreak();

  CharacterOutfit _outfit;
  CharacterRig* _rig = nullptr;
  NavGridAgent* _agent = nullptr;
  IsoTilePlane* _plane = nullptr;  // none outside of isometric rooms
  Ref<BehaviourTree> _behaviours;
  Engine::Handle<Anchor2D> _anchor;
  bool _isAnchored = false;  // also where the anchor has gone with its furniture
  CharacterAnimationType _moveAnimation = CharacterAnimationType::Unknown;
  MoveSpeed _moveSpeed = MoveSpeed::Walk;
  float _runBreak = 0;  // seconds until it begins, or ends; 0: none is due
  bool _hasMoved = false;
  float _walkSpeed = 1, _runSpeed = 2, _runDistance = 5;
  double _chatEnd = 0;
};

}  // namespace Vaziza::VirtualWorld
