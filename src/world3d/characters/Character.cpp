/*
 * Runs a character in a world: it turns the looks read from its fields into outfits, makes the rig
 * that draws them, and works through one task at a time. Once there is a rig, a frame callback
 * drives Update, which lets a pet think, moves the tasks on and then tells listeners what has
 * changed. What it plays or how it idles goes through StartTask, which cancels the running task
 * and queues the new one behind it. Tasks that are over stay in _retired until UpdateTasks ends,
 * since they may still be on the call stack.
 */
#include "world3d/characters/Character.h"

#include "avatar/CharacterAnimation.h"
#include "avatar/CharacterManager.h"
#include "avatar/CharacterSkeleton.h"
#include "avatar/Pet.h"
#include "content/IAssetManager.h"
#include "content/IFileManager.h"
#include "core/Async.h"
#include "core/Log.h"
#include "engine/FrameLoop.h"
#include "engine/Random.h"
#include "engine/graphics/Material.h"
#include "engine/navigation/NavMeshAgent.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/SceneCamera.h"
#include "net/InBackground.h"
#include "scripting/WorldScene.h"
#include "social/User.h"
#include "world3d/GameClient.h"
#include "world3d/Player.h"
#include "world3d/characters/Anchor.h"
#include "world3d/characters/BoneAttachments.h"
#include "world3d/characters/Imitation.h"
#include "world3d/characters/Tasks.h"

namespace Vaziza {

COMPONENT_CLASS(Character);

// Who neither brakes nor turns quickly runs past the end of the way, and then around it.
static void LetTurnOnTheSpot(Engine::NavMeshAgent& agent) {
  agent.autoBraking = false;
  agent.acceleration = 1'000;
}

// Defaulted here and not in the header, where the types behind the unique_ptr members are only
// declared and could not be destroyed.
Character::Character() = default;
Character::~Character() = default;

void Character::ReadFields(Engine::ComponentFields& fields) {
  NetworkBehaviour::ReadFields(fields);
  // Names and variables pair up by position, so a new field needs the same place in both lists.
  // "outfits" fills _looks, from which LoadOutfits makes _outfits.
  fields.Read("outfits, usePathFinding, pitchRigToCamera, runSpeed, runDistance, jogSpeed, jogDistance, walkSpeed, "
              "jumpSpeed, minJumpTime, chatBubbles",
              _looks, _usePathFinding, _pitchRigToCamera, RunSpeed, RunDistance, JogSpeed, JogDistance, WalkSpeed,
              JumpSpeed, MinJumpTime, _chatBubbles);
  fields.Keep(_outfits, _defaultOutfits, _usingDefaultOutfit);
}

void Character::OnCreated() {
  NetworkBehaviour::OnCreated();
  if (_outfits.empty() && CharacterManager::Instance()) LoadOutfits();
}

// People by how they look, pets by their kind. What nobody knows is left out.
void Character::LoadOutfits() {
  constexpr std::string_view pets = "pets/";
  for (auto& look : _looks) {
    if (look.starts_with(pets)) {
      const auto kind = look.substr(pets.size());
      // For "pets/dog" the kind is "dog". The outfit is listed while still empty but with its
      // skeleton id, so the order holds and Migrate can tell a pet from a person before anything
      // has loaded. The clothes are filled into this same object later, and so reach
      // _defaultOutfits too.
      const auto outfit = std::make_shared<CharacterOutfit>(CharacterOutfit{Outfit(), kind});
      _outfits.push_back(outfit);
      Async::Run([self = Engine::Handle(this), outfit, kind]() -> Task<> {  // its kind knows what it wears
        const auto skeleton = co_await Module::Get<IAssetManager>().LoadAssetAsync<CharacterSkeleton>(kind);
        outfit->Outfit = Outfit::FromIds(skeleton->DefaultOutfit());
        if (self) self->UpdateRigOutfit();
      });
      continue;
    }
    try {
      // Only a bare name will do: "a/b" is thrown to the catch below, which logs it and goes on
      // with the next look.
      if (look.find_first_of("/.") != std::string::npos) throw Error("that is no name");
      const auto file = fmt::format("builtin:///cdn/looks/{}.json", look);
      _outfits.push_back(std::make_shared<CharacterOutfit>(
          CharacterOutfit::Parse(Module::Get<IFileManager>().ReadAllText(file))));
    } catch (const Error& error) {
      Log::Warning("World.Character: nobody looks like {}: {}", look, error.Message());
    }
  }
  _defaultOutfits = _outfits;
}

void Character::WorldConstructor() {
  if (!_rig && CharacterManager::Instance()) CreateRig();  // who only tries a script sees nobody
  _agent = Owner().Get<Engine::NavMeshAgent>();
  if (!_agent) return;
  _agent->autoTraverseOffMeshLink = false;
  _agent->updateRotation = false;  // the rig looks where it goes
  _agent->SetEnabled(false);       // until there is a path
}

void Character::CreateRig() {
  auto* client = World() ? GameClient::Of(*World()) : nullptr;
  auto settings = CharacterManager::RigPrefab3D;
  _rig = &CharacterRig::Instantiate(*this, settings, nullptr, std::nullopt,
                                    client ? client->Scenes().Materials().people : nullptr);
  _rig->SetEnablePitchBillboard(_pitchRigToCamera);
  _attachments = std::make_unique<BoneAttachments>(*this);
  _connections.push_back(_rig->OnAnimationEvent.Add([this](auto& name) { AnimationEvent.SendToAll(name); }));
  _connections.push_back(_rig->OnAnimationUpdated.Add([this] { _attachments->Update(); }));
  _connections.push_back(_rig->OnOutfitLoaded.Add([this](auto& outfit) {
    OutfitLoaded.SendToAll(*this, std::make_shared<CharacterOutfit>(outfit));
  }));
  auto& loop = Engine::FrameLoop::Current();
  _connections.push_back(loop.Add(Engine::Phase::Update, "Characters", [this] { Update(); }));
  _connections.push_back(loop.Add(Engine::Phase::LateUpdate, "Characters", [this] {
    if (IsActive() && _task) _task->LateUpdate();
  }));
  Migrate();
}

void Character::WorldAwake() {
  // Settled first, because the teleport does nothing without path finding; SetIdle comes last, so
  // that the first task starts from the corrected place.
  _usePathFinding = _usePathFinding && _agent;
  TeleportToNearestNavMeshPosition();
  SetIdle();
}

void Character::WorldStart() { UpdateRigOutfit(); }

void Character::Dispose() {
  if (auto* anchor = std::exchange(_anchor, {}).Get()) anchor->FireExited(*this);
  _connections.clear();
  // The tasks are kept in _retired, because Dispose may be called from within a task's own Update.
  // The empty _task then ends the loop in UpdateTasks, and the callbacks are dropped uncalled.
  for (auto* task : {&_task, &_pendingTask}) {
    if (*task) (*task)->Cancel();
    if (*task) _retired.push_back(std::move(*task));
  }
  _taskCallback = _pendingCallback = nullptr;
  _petAI = nullptr;
  _player = nullptr;
  _pet = nullptr;
  NetworkBehaviour::Dispose();
}

Engine::SceneCamera* Character::BillboardCamera() const {
  auto* client = World() ? GameClient::Of(*World()) : nullptr;
  return client ? client->MainCamera() : nullptr;
}

Engine::Node& Character::ChatBubbleTransform() {
  if (_chatBubbles) return *_chatBubbles;
  constexpr float aboveTheHead = 1.85f;
  auto& place = Owner().AddChild("Words");
  // The height counts from the feet: if they are drawn 0.5 below its place, the words start 1.35
  // above that place. Later changes come from SetFeetBelow.
  place.SetLocalPosition({0, aboveTheHead - _feetBelow, 0});
  _chatBubbles = &place;
  return place;
}

bool Character::IsHumanoid() const {
  if (_rig && _rig->Skeleton()) return _rig->Skeleton()->IsHumanoid();
  return _outfits.empty() || _outfits.front()->SkeletonId == CharacterSkeleton::HumanoidId;
}

Tween Character::TweenRenderPosition(Vector3 from, Vector3 to) {
  return TweenOf<&CharacterRig::RenderPosition, &CharacterRig::SetRenderPosition>(*_rig, from, to);
}
Tween Character::TweenRenderPositionTo(Vector3 to) {
  return TweenOf<&CharacterRig::RenderPosition, &CharacterRig::SetRenderPosition>(*_rig, to);
}

// --- Pets

void Character::SetPet(Ref<Vaziza::Pet> pet) {
  _pet = std::move(pet);
  _usualLook.reset();
  if (_pet && _pet->Entity) LoadUsualLook();
  if (!_pet || _petAI) return;
  constexpr uint64_t oldGuide = 0xF243EA9E11532DFD;  // the script with which worlds let pets walk before the client did
  Lua::LuaBehaviour* guide = nullptr;
  // Keeps the first match, since a guide once found makes the condition true for the rest. It is
  // destroyed after the walk, so the tree doesn't change underneath.
  Owner().ForEachBelow<Lua::LuaBehaviour>(
      [&](auto& behaviour) { guide = guide || behaviour.TypeCode() != oldGuide ? guide : &behaviour; }, true);
  if (guide) guide->Owner().Destroy();
  _petAI = std::make_unique<VirtualWorld::PetAI>(*this);
  if (_agent) LetTurnOnTheSpot(*_agent);
  RunSpeed = 5.5f;
  RunDistance = WalkSpeed = 4;
}

// For as long as nobody has told what it wears.
void Character::LoadUsualLook() {
  Async::Run([self = Engine::Handle(this), pet = _pet] {
    return KeepAsking("Character.LoadUsualLook", [=]() -> Task<> {
      const auto isMeant = [&] { return self && self->_pet == pet; };
      if (!isMeant()) co_return;
      auto look = co_await LoadOutfitAsync(pet->Entity);
      // Asked again after the wait, during which the character may have gone or changed pets.
      if (!isMeant()) co_return;
      self->_usualLook = std::move(look);
      self->UpdateRigOutfit();
    });
  });
}

ICharacter* Character::PetOwner() const {
  auto* owner = _pet ? _pet->Owner() : nullptr;
  return owner ? owner->Character() : nullptr;
}

bool Character::CanWander() const {
  return _rig && _rig->Animation() && _rig->Animation()->Type() == CharacterAnimationType::Idle;
}

bool Character::TryMoveTo(Vector3 target, float distance) { return MoveWithinRangeOf(target, distance); }

// --- Each frame

void Character::Update() {
  if (!Scene() || !IsActive() || !IsStarted()) return;
  const auto& time = Engine::FrameLoop::Current().Time();
  // Tasks and listeners may destroy the character or take it out of its scene, so both are checked
  // again after the tasks and after the events.
  const Engine::Handle<Character> self(this);
  if (_petAI && _rig->Skeleton() && time.now >= _nextThought) {
    constexpr double period = 0.2;
    _nextThought = time.now + period;
    Guarded([&] { _petAI->Think(); });
  }
  if (_imitation) _imitation->Update();
  UpdateTasks(time.delta);
  if (!self || !Scene()) return;
  // Compared once a frame, so a change from Idle to Walking and back within one frame is not
  // announced. Listeners get the new state first.
  if (_state != _lastState) StateChanged.SendToAll(_state, std::exchange(_lastState, _state));
  if (!self || !Scene()) return;
  if (IsMoving() != _wasMoving) {
    _wasMoving = !_wasMoving;
    (_wasMoving ? MoveStarted : MoveFinished).SendToAll();
  }
  if (self && Scene()) UpdateSpeaking(time.delta);
}

void Character::PlaySpeakingAnimation() { _speakingTimeRemaining = Engine::RandomBetween(1, 3); }

void Character::UpdateSpeaking(float seconds) {
  if (!_player) return;
  _speakingTimeRemaining = std::max(_speakingTimeRemaining - seconds, 0.0f);
  _rig->SetTalking(_speakingTimeRemaining > 0 || _player->IsSpeaking());
}

// --- Tasks

void Character::StartTask(std::unique_ptr<CharacterTask> task, Callback callback) {
  // Without a scene or a rig the task is dropped and its callback never called. Otherwise one task
  // runs and at most one waits: while A runs, asking for B and then C cancels A, throws B away
  // with its callback, and leaves C to follow.
  if (!Scene() || !_rig) return;
  if (!_task) {
    _task = std::move(task);
    _taskCallback = std::move(callback);
  } else {
    _task->Cancel();
    if (_pendingTask) {
      _pendingTask->Cancel();
      _retired.push_back(std::move(_pendingTask));
    }
    _pendingTask = std::move(task);
    _pendingCallback = std::move(callback);
  }
  // No time passes, but a task that can end at once makes room before this returns. From within
  // UpdateTasks the call does nothing, as the loop there picks up the change.
  UpdateTasks(0);
}

// Whoever asks for something new while this goes on only says what comes next.
void Character::UpdateTasks(float seconds) {
  if (std::exchange(_isUpdating, true)) return;
  // Runs however the function is left. The retired tasks must last until then, as one of them may
  // have made the very call that retired it.
  const auto end = Connection([this] {
    _isUpdating = false;
    _retired.clear();
  });
  constexpr int most = 20;
  // The first task gets the time of the frame, those that follow in the same call get 0, so that
  // no time is spent twice.
  for (int done = 0; _task; seconds = 0) {
    auto* task = _task.get();
    // Starts out true, so a task whose Update breaks off without an answer counts as done and
    // doesn't block what follows.
    bool isDone = true;
    Guarded([&] { isDone = task->Update(seconds); });
    if (_task.get() != task) continue;
    if (!isDone) return;
    // Reached when the 21st task ends in one call. Tasks that keep ending at once would otherwise
    // hold up the frame; this one stays in _task for the next.
    if (++done > most) return Log::Error("Character is stuck in a task update loop and has exited.");
    // A chain counts as one request: if a walk follows getting up, the callback stays in
    // _taskCallback until the walk is done as well.
    if (auto next = task->TakeNext()) {
      _retired.push_back(std::exchange(_task, std::move(next)));
      continue;
    }
    const auto callback = task->IsCancelled() ? nullptr : std::exchange(_taskCallback, nullptr);
    // The waiting task moves up before the callback runs. If none waits, whatever the callback
    // starts takes the empty place at once, and SetIdle below steps in only if it is still empty.
    _retired.push_back(std::exchange(_task, std::move(_pendingTask)));
    _taskCallback = std::exchange(_pendingCallback, nullptr);
    if (callback) Guarded([&] { callback(this, true); });
    if (!_task && Scene()) SetIdle();
  }
}

// Also drops what waits. A task waits only behind a running one, so without _task there is nothing
// to drop.
void Character::StopTask() {
  if (!_task) return;
  _task->Stop();
  if (!_pendingTask) return;
  _pendingTask->Cancel();
  _retired.push_back(std::move(_pendingTask));
  _pendingCallback = nullptr;
}

void Character::CancelTask() {
  // What waits in _pendingTask is left alone and comes next. The cancelled task's callback is not
  // called.
  if (_task) _task->Cancel();
}

bool Character::IsLanding() const {
  auto* task = _task.get();
  return dynamic_cast<const Tasks::JumpTo*>(task) || dynamic_cast<const Tasks::EnterAnchor*>(task) ||
         dynamic_cast<const Tasks::ExitAnchor*>(task);
}

CharacterPose Character::CurrentPose() const {
  CharacterPose pose{.place = Owner().Position(), .state = _state, .anchor = _anchor};
  if (_state == CharacterState::Emote && _rig) {
    pose.animation = _rig->AnimationName();
    pose.loops = _rig->IsAnimationLooping();
  }
  return pose;
}

void Character::Imitate(CharacterPose pose) {
  if (!_imitation) _imitation = std::make_unique<Imitation>(*this);
  _imitation->Add(std::move(pose));
}

void Character::SetIdle() {
  if (auto* anchor = Anchor()) StartTask(std::make_unique<Tasks::AnchorIdle>(*this, *anchor));
  else StartTask(std::make_unique<Tasks::Idle>(*this));
}

bool Character::PlayAnimation(const std::string& animation, float speed, bool loop, Callback callback) {
  // The name isn't looked up here, so true doesn't mean that there is such an animation;
  // HasAnimation tells that.
  StartTask(std::make_unique<Tasks::Animate>(*this, animation, loop, speed), std::move(callback));
  return true;
}

bool Character::PlayAnimation(Ref<const CharacterAnimation> animation, float speed, bool loop, Callback callback) {
  if (!animation) return false;
  StartTask(std::make_unique<Tasks::Animate>(*this, std::move(animation), loop, speed), std::move(callback));
  return true;
}

bool Character::PlayEmote(const std::string& emote, float speed, bool loop, Callback callback) {
  if (emote.empty()) return false;
  PlayAnimation(emote, speed, loop, std::move(callback));
  EmotePlayed.SendToAll(emote, loop, speed);
  return true;
}

void Character::StopEmote() {
  EmoteStopped.SendToAll();
  SetIdle();
}

// --- What it wears

void Character::SetOutfit(OutfitRef outfit) {
  if (!outfit) return;
  _usingDefaultOutfit = false;
  _outfits = {std::move(outfit)};
  UpdateRigOutfit();
}

// Compares pointers, so two equal outfits made apart are both worn. _usingDefaultOutfit stays as
// it is, so a new default can still be slipped in beneath what was added.
void Character::AddOutfit(OutfitRef outfit) {
  if (!outfit || std::ranges::find(_outfits, outfit) != _outfits.end()) return;
  _outfits.push_back(std::move(outfit));
  UpdateRigOutfit();
}

void Character::RemoveOutfit(const OutfitRef& outfit) {
  if (std::erase(_outfits, outfit) == 0) return;
  if (std::ranges::find(_defaultOutfits, outfit) != _defaultOutfits.end()) _usingDefaultOutfit = false;
  UpdateRigOutfit();
}

void Character::ResetOutfit() {
  _outfits = _defaultOutfits;
  _usingDefaultOutfit = true;
  UpdateRigOutfit();
}

void Character::CopyOutfit(Character* other) {
  if (!other) return;
  _usingDefaultOutfit = other->_usingDefaultOutfit;
  _defaultOutfits = other->_defaultOutfits;
  _outfits = other->_outfits;
  UpdateRigOutfit();
}

void Character::SetDefaultOutfit(OutfitRef outfit) {
  // With A as the default, A and B worn and C as the new default, A goes and C takes the lowest
  // place: C, B. Whoever wears something set by SetOutfit keeps it, and sees C only after
  // ResetOutfit.
  if (_usingDefaultOutfit) {
    std::erase_if(_outfits, [&](auto& one) { return std::ranges::find(_defaultOutfits, one) != _defaultOutfits.end(); });
    _outfits.insert(_outfits.begin(), outfit);
  }
  _defaultOutfits = {std::move(outfit)};
  UpdateRigOutfit();
}

void Character::SetDefaultOutfit(const Outfit& outfit) {
  SetDefaultOutfit(std::make_shared<CharacterOutfit>(CharacterOutfit{.Outfit = outfit}));
}

void Character::UpdateRigOutfit() {
  if (!_rig) return;
  Migrate();
  _rig->SetOutfitDirty();
  OutfitChanged.SendToAll(*this);
}

std::vector<CharacterOutfit> Character::Outfits() const {
  std::vector<CharacterOutfit> worn;
  for (auto& outfit : _outfits) worn.push_back(*outfit);
  // An empty list counts as bare too. The look loaded for a pet is used only then, so clothes it
  // was given come first.
  const bool isBare = std::ranges::all_of(worn, [](auto& each) { return each.Outfit.Clothing().empty(); });
  if (isBare && _usualLook) return {*_usualLook};
  return worn;
}

// People walk as fast as their feet do.
void Character::Migrate() {
  const bool isPerson = _outfits.empty() || std::ranges::any_of(_outfits, [](auto& outfit) {
    return outfit->SkeletonId == CharacterSkeleton::HumanoidId;
  });
  if (!isPerson) return;
  // Set again with each change of outfit, so other values given to a person last only until then.
  WalkSpeed = RunSpeed = JogSpeed = 1;
  RunDistance = 6;
  JogDistance = 3;
  if (_agent) LetTurnOnTheSpot(*_agent);
}

void Character::UpdateAttributes(std::span<const CharacterAttribute> attributes) {
  if (_petAI) _petAI->UpdateAttributes(attributes);
  if (IsHumanoid()) return;  // theirs are metres a second
  // An attribute that isn't listed leaves its value as it was.
  WalkSpeed = FindAttribute(attributes, CharacterAttributeType::WalkSpeed).value_or(WalkSpeed);
  RunSpeed = FindAttribute(attributes, CharacterAttributeType::RunSpeed).value_or(RunSpeed);
  RunDistance = FindAttribute(attributes, CharacterAttributeType::RunDistance).value_or(RunDistance);
}

// --- What it carries

void Character::AttachToBone(Engine::Node* attachment, const std::string& bone, bool keepPosition, bool keepRotation) {
  if (attachment && !bone.empty() && _attachments) _attachments->Attach(*attachment, {bone, keepPosition, keepRotation});
}
void Character::AttachToBone(Engine::Node* attachment, const std::string& bone, Vector3 position, Quaternion rotation) {
  if (attachment && !bone.empty() && _attachments) {
    _attachments->Attach(*attachment, {.bone = bone, .position = position, .rotation = rotation});
  }
}
void Character::DetachFromBone(Engine::Node* attachment) {
  if (attachment && _attachments) _attachments->Detach(*attachment);
}

}  // namespace Vaziza
