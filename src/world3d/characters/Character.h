#pragma once
#include "avatar/CharacterAttribute.h"
#include "avatar/CharacterOutfit.h"
#include "avatar/CharacterRig.h"
#include "base/EnumNames.h"
#include "core/tween/Tween.h"
#include "engine/navigation/NavigationWorld.h"
#include "scripting/WorldBehaviour.h"
#include "world2d/characters/PetAI.h"

namespace Vaziza {

class Anchor;
class BoneAttachments;
class CharacterTask;
class Imitation;
class Pet;
class Player;

enum class CharacterState { None, Custom, Emote, Idle, Walking, Running, Jumping, Jogging };
ENUM_NAMES(CharacterState, None, Custom, Emote, Idle, Walking, Running, Jumping, Jogging)
constexpr bool IsMovingState(CharacterState state) { return state >= CharacterState::Walking; }

// What a character does at a moment.
struct CharacterPose {
  double time = 0;  // seconds, by the clock of the client to which it belongs
  Vector3 place{};
  CharacterState state{};
  std::string animation{};  // of an emote
  bool loops = false;
  Engine::Handle<Anchor> anchor{};  // where it sits or stands
};

// Somebody in a world: a player, a pet, or one of the world's own people. What it does over time are tasks, one after
// the other (CharacterTask.h); whoever wants something else cancels them, and comes next.
class Character final : public Lua::NetworkBehaviour,
                        public ICharacter,
                        public ICharacterAttributeProvider,
                        public VirtualWorld::IPetController {
 public:
  static constexpr float DefaultStoppingDistance = 0.05f, DefaultNavMeshSearchRadius = 8,
                         DefaultMoveToNavMeshSearchRadius = 2, MoveToAnchorEnterSearchRadius = 1;
  static constexpr int32_t AllAreas = -1;
  using OutfitRef = Ref<CharacterOutfit>;
  using Callback = std::function<void(Character*, bool)>;  // once all of it is done, and nobody has cancelled it

  Character();
  ~Character() override;

  // --- Who it is. One of these, or none.
  const Ref<Vaziza::Player>& Player() const { return _player; }
  const Ref<Vaziza::Pet>& Pet() const { return _pet; }
  void SetPlayer(Ref<Vaziza::Player> player) { _player = std::move(player); }
  void SetPet(Ref<Vaziza::Pet> pet);

  // --- What it wears: the lowest comes first
  void SetOutfit(OutfitRef outfit);
  void AddOutfit(OutfitRef outfit);
  void RemoveOutfit(const OutfitRef& outfit);
  void ResetOutfit();
  void CopyOutfit(Character* other);
  void SetDefaultOutfit(OutfitRef outfit);
  void SetDefaultOutfit(const Outfit& outfit);
  const std::vector<OutfitRef>& WornOutfits() const { return _outfits; }
  const std::vector<OutfitRef>& DefaultOutfits() const { return _defaultOutfits; }
  bool HasOutfit() const { return !_outfits.empty(); }
  bool IsOutfitLoaded() const { return _rig && _rig->IsOutfitLoaded() && !_rig->IsOutfitLoading(); }

  // --- What it does
  bool PlayAnimation(const std::string& animation, float speed = 1, bool loop = false, Callback callback = nullptr);
  bool PlayAnimation(Ref<const CharacterAnimation> animation, float speed = 1, bool loop = false, Callback callback = nullptr);
  bool PlayEmote(const std::string& emote, float speed = 1, bool loop = false, Callback callback = nullptr);
  void StopEmote();
  bool HasAnimation(const std::string& animation) const { return _rig && _rig->HasAnimation(animation); }
  void SetIdle();
  void PlaySpeakingAnimation();  // it talks for a moment
  void StartTask(std::unique_ptr<CharacterTask> task, Callback callback = nullptr);
  void StopTask();
  void CancelTask();
  CharacterState State() const { return _state; }
  void SetState(CharacterState state) { _state = state; }
  bool IsIdle() const override { return _state == CharacterState::Idle; }
  bool IsMoving() const override { return IsMovingState(_state); }
  bool IsLanding() const;  // it jumps, sits down or gets up, and can't be stopped in that
  CharacterPose CurrentPose() const;
  void Imitate(CharacterPose pose);  // what it does on the client to which it belongs

  // --- Where it goes. False: there is no way, and it goes on with what it does.
  using Path = Ref<Engine::NavMeshPath>;
  bool UsePathfinding() const { return _usePathFinding; }
  void SetUsePathfinding(bool use);
  std::optional<Vector3> FindClosestNavMeshPosition(Vector3 position, float radius = DefaultNavMeshSearchRadius) const;
  bool CheckIsOnNavMesh(Vector3 position) const { return FindClosestNavMeshPosition(position).has_value(); }
  void TeleportToNearestNavMeshPosition();
  Path FindPath(Vector3 from, Vector3 to, int32_t areas = AllAreas, float stopDistance = 0,
                float searchDistance = DefaultMoveToNavMeshSearchRadius, bool allowPartial = true) const;
  Path GetPathTo(Vector3 position, int32_t areas = AllAreas, float searchDistance = DefaultMoveToNavMeshSearchRadius) const;
  Path GetPathWithinRangeOf(Vector3 position, float stopDistance, int32_t areas = AllAreas,
                            float searchDistance = DefaultMoveToNavMeshSearchRadius) const;
  bool MoveTo(Vector3 position, int32_t areas = AllAreas, Callback callback = nullptr,
              float searchDistance = DefaultMoveToNavMeshSearchRadius);
  bool MoveWithinRangeOf(Vector3 position, float stopDistance, int32_t areas = AllAreas, Callback callback = nullptr,
                         float searchDistance = DefaultMoveToNavMeshSearchRadius);
  void MoveAlongPath(Path path, Callback callback = nullptr);
  bool JumpTo(Vector3 position, float speed = 1, float height = 1, Callback callback = nullptr);
  bool Teleport(Vector3 position, Callback callback = nullptr);
  Vector3 Destination() const override;
  float DistanceToDestination() const;
  float StoppingDistance() const;

  // --- Where it sits or stands
  Vaziza::Anchor* Anchor() const;
  void SetAnchor(Vaziza::Anchor* anchor);
  bool IsAnchored() const override { return Anchor() != nullptr; }
  bool MoveToAnchor(Vaziza::Anchor* anchor, int32_t areas = AllAreas, Callback callback = nullptr);
  bool TeleportToAnchor(Vaziza::Anchor* anchor);
  Vector3 CalcAnchorPosition(const Vaziza::Anchor& anchor, const Engine::SceneCamera* camera = nullptr) const;
  void UpdateAnchor(const Engine::SceneCamera& camera) override;
  // Whoever sits has their place above the seat, and their feet are drawn below it.
  Vector3 CalcFeetPosition(const Vaziza::Anchor& anchor) const;
  void StandOnFeet();  // that is their place from now on, until they sit again

  // --- What it carries
  void AttachToBone(Engine::Node* attachment, const std::string& bone, bool keepPosition = false, bool keepRotation = false);
  void AttachToBone(Engine::Node* attachment, const std::string& bone, Vector3 position, Quaternion rotation);
  void DetachFromBone(Engine::Node* attachment);

  // --- How it looks
  CharacterRig& Rig() const { return *_rig; }
  bool HasRig() const { return _rig; }
  bool IsHumanoid() const;
  Engine::Node& ChatBubbleTransform();
  Tween TweenRenderPosition(Vector3 from, Vector3 to);
  Tween TweenRenderPositionTo(Vector3 to);
  Engine::NavMeshAgent* Agent() const;  // none: it walks straight ahead

  // Metres a second. Those of people are parts of the speed at which their feet stay where they are.
  float RunSpeed = 5.5f, RunDistance = 6, JogSpeed = 1, JogDistance = 3, WalkSpeed = 4;
  float JumpSpeed = 5.5f, MinJumpTime = 0.4f;
  float IdleBreakRateMin = 8, IdleBreakRateMax = 15, ShortIdleBreakRateMin = 2, ShortIdleBreakRateMax = 4;  // seconds

  Event<CharacterState, CharacterState> StateChanged;  // now and before
  Event<> MoveStarted, MoveFinished, EmoteStopped;
  Event<const std::string&> AnimationEvent;
  Event<Character&> OutfitChanged;
  Event<Character&, OutfitRef> OutfitLoaded;
  Event<Vaziza::Anchor*, Vaziza::Anchor*> AnchorChanged;  // now and before
  Event<const std::string&, bool, float> EmotePlayed;     // whether it loops, and how fast

  void WorldConstructor() override;
  void WorldAwake() override;
  void WorldStart() override;
  void Dispose() override;

  Engine::Node& CharacterNode() override { return Owner(); }
  Engine::SceneCamera* BillboardCamera() const override;
  std::vector<CharacterOutfit> Outfits() const override;
  void UpdateAttributes(std::span<const CharacterAttribute> attributes) override;

  ICharacter* PetOwner() const override;
  Vector3 Position() const override { return Owner().Position(); }
  bool CanWander() const override;
  bool TryMoveTo(Vector3 target, float distance) override;
  bool TryTeleportTo(Vector3 target) override { return Teleport(target); }

 protected:
  void ReadFields(Engine::ComponentFields& fields) override;
  void OnCreated() override;

 private:
  void CreateRig();
  void LoadOutfits();
  void LoadUsualLook();
  void Migrate();
  void UpdateRigOutfit();
  void Update();
  void UpdateTasks(float seconds);
  void UpdateSpeaking(float seconds);
  bool MoveInternal(Vector3 destination, int32_t areas, float stopDistance, float searchDistance, bool allowPartial,
                    Callback callback, std::unique_ptr<CharacterTask> next);
  void Begin(std::unique_ptr<CharacterTask> move, Callback callback);  // gets up first
  bool SitsOn(const Vaziza::Anchor& anchor) const;
  void SetFeetBelow(float metres);
  Vector3 NextStart() const;  // where it will be once it is free to go

  Ref<Vaziza::Player> _player;
  Ref<Vaziza::Pet> _pet;
  std::optional<CharacterOutfit> _usualLook;  // of a pet
  std::unique_ptr<VirtualWorld::PetAI> _petAI;
  double _nextThought = 0;
  CharacterRig* _rig = nullptr;
  Engine::Handle<Engine::NavMeshAgent> _agent;
  Engine::Handle<Engine::Node> _chatBubbles;
  Engine::Handle<Vaziza::Anchor> _anchor;

  std::vector<std::string> _looks;  // that its file names: "otto", "pets/dog"
  std::vector<OutfitRef> _outfits, _defaultOutfits;
  bool _usingDefaultOutfit = true, _pitchRigToCamera = false, _usePathFinding = true;

  CharacterState _state{}, _lastState{};
  bool _wasMoving = false, _isUpdating = false;
  float _speakingTimeRemaining = 0, _feetBelow = 0;
  std::unique_ptr<Imitation> _imitation;
  std::unique_ptr<CharacterTask> _task, _pendingTask;
  Callback _taskCallback, _pendingCallback;
  std::vector<std::unique_ptr<CharacterTask>> _retired;  // until nobody is in a call of theirs
  std::unique_ptr<BoneAttachments> _attachments;
  std::vector<Connection> _connections;
};

}  // namespace Vaziza
