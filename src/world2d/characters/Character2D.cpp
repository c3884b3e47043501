/*
 * Gives a character its body and keeps it going from frame to frame. SetUp builds the rig, the
 * grid agent and the behaviour tree, and the rest counts on these being there. Think then drives
 * the tree, watches the anchor and calls the subclass. Behaviours ask for a path and report the
 * walk's start, and UpdateMoveAnimation picks gait, speed and animation until it ends. Anchor,
 * path and the agent's stop flag together decide whether the character may be put elsewhere.
 */
#include "world2d/characters/Character2D.h"

#include "avatar/CharacterAnimation.h"
#include "avatar/CharacterManager.h"
#include "avatar/CharacterSkeleton.h"
#include "core/Log.h"
#include "device/audio/PlaySound.h"
#include "device/audio/Sounds.h"
#include "engine/FrameLoop.h"
#include "engine/Random.h"
#include "engine/scene/Collider.h"
#include "engine/scene/SceneCamera.h"
#include "world2d/IsoTilePlane.h"
#include "world2d/Room2D.h"
#include "world2d/behaviour/Actions.h"

namespace Vaziza::VirtualWorld {

void Character2D::SetUp(VirtualWorld::Room& room, Vector3 position, CharacterOutfit outfit, ImageQuality quality,
                        std::unique_ptr<BehaviourNode> usual) {
  Owner().SetPosition(position);
  const float height = Height();
  // Centre and half size, as for the box below: a height of 0.5 gives 0.25 and 0.25, so it reaches
  // from the feet at 0 up to 0.5.
  LocalBounds = {{0, height / 2, 0}, {0, height / 2, 0}};
  SetIndicatorHeight(height);
  _outfit = std::move(outfit);
  _agent = &Owner().Add<NavGridAgent>();
  auto& visuals = Owner().AddChild("Visuals");
  auto* isometric = dynamic_cast<Room2D*>(&room);
  if (isometric) {
    _plane = &Owner().Add<IsoTilePlane>(&visuals);
    _plane->Initialize(*isometric);
  }
  const auto& prefab = isometric ? CharacterManager::RigPrefab2D : CharacterManager::RigPrefab;
  _rig = &CharacterRig::Instantiate(*this, prefab, &visuals, quality);
  _rig->SetEnablePitchBillboard(true);
  // What is seen of it is what can be tapped.
  constexpr float halfWidth = 0.35f;
  auto& body = visuals.AddChild("Body").Add<Engine::BoxCollider>();
  body.SetBox({{0, height / 2, 0}, {halfWidth, height / 2, halfWidth}});
  _rig->SetOutfitDirty(true);
  _behaviours = std::make_shared<BehaviourTree>(*this, std::move(usual));
}

void Character2D::OnStart() {
  Entity::OnStart();
  Run(Think());
}

// The tree runs ten times a second, and at once after something has ended.
Engine::Routine Character2D::Think() {
  constexpr double period = 0.1;
  auto* room = Room();
  while (room && !room->IsDesigning() && !room->IsLoaded()) co_await Engine::NextFrame();
  // Since next starts at 0, the first pass runs the tree at once. Later runs count from the last
  // one, without catching up: with frames of 0.04 s it runs at 0, then at 0.12, then at 0.24.
  for (double next = 0; !IsDisposed() && _behaviours; co_await Engine::NextFrame()) {
    const double now = Engine::FrameLoop::Current().Time().now;
    if (now >= next || _behaviours->Shared().IsDirty) {
      next = now + period;
      // The lambda holds its own reference, so the tree outlives this run even if a behaviour
      // disposes the character or has the tree replaced.
      Guarded([tree = _behaviours] { tree->Run(); });  // some end with the character's life
    }
    // The run above may have disposed the character, so this comes before anchor and plane are
    // touched.
    if (IsDisposed()) co_return;
    if (_isAnchored && !(_anchor && _anchor->IsThere())) LeaveLostAnchor();
    else if (_isAnchored && !IsMoving()) Owner().SetPosition(CalcAnchorPosition(*_anchor));  // seen or not: it may go next
    if (_plane) _plane->Refresh();
    Guarded([&] { OnThink(); });
  }
}

void Character2D::OnDispose() {
  // Think looks at this pointer before each pass, so its loop ends here too.
  _behaviours.reset();
  if (_plane) _plane->Cleanup();
}

Engine::SceneCamera* Character2D::BillboardCamera() const {
  auto* room = const_cast<Character2D*>(this)->Room();
  return room ? room->Camera() : nullptr;
}

void Character2D::SetOutfit(CharacterOutfit outfit, bool force) {
  _outfit = std::move(outfit);
  _rig->SetOutfitDirty(force);
}

void Character2D::UpdateAttributes(std::span<const CharacterAttribute> attributes) {
  for (auto& [type, value] : attributes) {
    // A new walk or run speed reaches the agent only when UpdateMoveAnimation next changes the
    // animation; a new run distance counts from the next OnMoveStarted. Types that aren't in the
    // list keep their values.
    if (type == CharacterAttributeType::WalkSpeed) _walkSpeed = value;
    if (type == CharacterAttributeType::RunSpeed) _runSpeed = value;
    if (type == CharacterAttributeType::RunDistance) _runDistance = value;
  }
}

// --- What it does

void Character2D::CancelCurrentBehaviour() { Execute(std::make_unique<Act>([] {}, true)); }
void Character2D::SetUsualBehaviour(std::unique_ptr<BehaviourNode> usual) {
  _behaviours = std::make_shared<BehaviourTree>(*this, std::move(usual));
}

void Character2D::PlayErrorAnimation() {
  UI::PlaySound(Sounds::NonWalkable());
  // The sound comes in any case. The gesture is only for somebody who stands and faces the front,
  // so it breaks off neither a walk nor sitting.
  if (!IsSitting() && !IsMoving() && IsFacingFront()) {
    Execute(std::make_unique<Animate>("emote-no", Animate::Options{}));
  }
}

void Character2D::StartRecentTextChatAnimation() {
  // Each call sets the end anew: at 10 s it lies between 11 and 13, and a later call may also
  // bring it forward.
  _chatEnd = Engine::FrameLoop::Current().Time().now + Engine::RandomBetween(1, 3);
}
bool Character2D::DidChatRecently() const { return Engine::FrameLoop::Current().Time().now < _chatEnd; }

template <class A>
bool Character2D::Play(const A& animation, PlayOptions options) {
  // Whatever plays now replaces the gait, so UpdateMoveAnimation finds another type in its next
  // frame and starts the walk animation again. Callers that play a gait themselves must set both
  // fields after this call, not before.
  _moveAnimation = CharacterAnimationType::Unknown;
  _runBreak = 0;
  const auto before = _rig->AnimationName();
  if (!_rig->PlayAnimation(animation, std::move(options))) return false;
  OnPlayAnimation(before, _rig->AnimationName());
  return true;
}
bool Character2D::PlayAnimation(const std::string& name, PlayOptions options) { return Play(name, std::move(options)); }
bool Character2D::PlayAnimation(Ref<const CharacterAnimation> animation, PlayOptions options) {
  return Play(animation, std::move(options));
}

// --- Where it goes

Ref<const INavPath> Character2D::FindPath(Vector3 destination, std::optional<Bounds> bounds) {
  auto* room = Room();
  auto* ways = room ? room->NavManager() : nullptr;
  if (!ways) return nullptr;
  Vector3 origin = Owner().Position();
  if (IsMoving()) {
    // The agent finishes the step it has begun before it takes up a new path, so the path has to
    // start there.
    origin = _agent->NextPosition();  // where the present step ends
  } else if (auto* anchor = Anchor()) {
    constexpr float stepAway = 0.25f;
    auto& seat = anchor->Owner();
    // A legacy anchor has no entry point to start from, so a spot just in front of it serves: an
    // unrotated seat at (2, 0, 3) gives (2, 0, 3.25).
    origin = anchor->IsLegacy() ? seat.Position() + seat.Rotation() * Vector3{0, 0, stepAway} : anchor->EnterPosition();
  }
  return ways->FindPath(origin, destination, bounds);
}

Ref<const INavPath> Character2D::FindPath(Anchor2D& anchor) {
  if (!anchor.IsLegacy()) return FindPath(anchor.EnterPosition());
  auto* furniture = anchor.GetParentEntityWithBounds();
  if (!furniture) return FindPath(anchor.Owner().Position());
  // One unit along the anchor's own x axis, taken off the furniture's position: unrotated
  // furniture at (4, 0, 2) is approached at (3, 0, 2). The bounds go along to the search.
  const Vector3 beside = anchor.Owner().Rotation() * Vector3{1, 0, 0};
  return FindPath(furniture->Owner().Position() - beside, furniture->WorldBounds());
}

void Character2D::OnMoveStarted(const INavPath& path) {
  _hasMoved = true;
  // Within a walk the gait only goes up; OnMoveFinished brings it back to Walk. A short new path
  // therefore doesn't slow down somebody who runs.
  if (_moveSpeed == MoveSpeed::Run) return;
  const float way = path.TravelDistance();
  const auto& skeleton = _rig->Skeleton();
  constexpr float jogDistance = 2;
  const bool canJog = skeleton && skeleton->HasAnimation(CharacterAnimationType::Jog);
  // With the usual run distance of 5, a way of 6 is run, one of 3 is jogged if the skeleton can,
  // and one of 1 leaves the gait as it is.
  if (way >= _runDistance) _moveSpeed = MoveSpeed::Run;
  else if (canJog && way >= jogDistance) _moveSpeed = MoveSpeed::Jog;
}

// Some can't run for long without a somersault.
bool Character2D::TakesRunBreak() {
  const bool isUnderWay = _moveAnimation == CharacterAnimationType::RunBreak;
  // One timer serves twice: while running it counts down to the break, during the break to its
  // end. True tells the caller to leave the animation alone.
  if (_runBreak <= 0 || (_runBreak -= Engine::FrameLoop::Current().Time().delta) > 0) return isUnderWay;
  _runBreak = 0;
  if (isUnderWay) {
    _moveAnimation = CharacterAnimationType::Unknown;  // it runs on
    return false;
  }
  const auto animation = _rig->GetRandomAnimation(CharacterAnimationType::RunBreak);
  const float left = Length(Destination() - Owner().Position());
  // The break must fit into what is left, in a straight line: at speed 2 an animation of 1.5 s
  // needs 3 units. If it doesn't fit, the timer stays at 0 until a run animation is chosen anew.
  if (!animation || left < _agent->Speed * animation->Duration() || !PlayAnimation(animation, {})) return false;
  _moveAnimation = CharacterAnimationType::RunBreak;
  _runBreak = animation->Duration();
  return true;
}

bool Character2D::IsRunning() const { return CharacterManager::IsRunAnimation(_moveAnimation); }

void Character2D::UpdateMoveAnimation() {
  const auto step = StepOfAnimation(*_rig, Engine::FrameLoop::Current().Time().delta);
  // Where the animation itself yields a step, Move below is what advances the agent. Its own
  // update must then add nothing, or it would cover the way twice.
  _agent->IsCarried = step.has_value();
  if (step) _agent->Move(*step);
  const auto& skeleton = _rig->Skeleton();
  const Vector3 way = _agent->NextPosition() - Owner().Position();
  if (!skeleton || TakesRunBreak() || Length(way) <= 0) return;
  const auto type = MoveAnimation(_moveSpeed, way, BillboardCamera(), skeleton);
  if (type != _moveAnimation) {
    constexpr float jogSpeed = 1.9f;
    _agent->Speed = _moveSpeed == MoveSpeed::Walk ? _walkSpeed : _moveSpeed == MoveSpeed::Jog ? jogSpeed : _runSpeed;
    const bool wasMoving = CharacterManager::IsMoveAnimation(_moveAnimation);
    // Read before PlayAnimation, which replaces the animation whose time this is.
    const float time = wasMoving ? _rig->AnimationNormalizedTime() : 0;  // they change over in step
    if (const auto animation = skeleton->GetRandomAnimation(type)) {
      // With root motion the playback rate sets how fast it gets on, so the speed goes in there;
      // otherwise the agent moves it and the animation keeps its own rate.
      const float pace = animation->IsRootMotionEnabled() ? _agent->Speed : 1;
      PlayAnimation(animation, {.loop = true, .timeScale = pace, .normalizedTime = time});
    }
    // After PlayAnimation, which resets it to Unknown. It is set even if the skeleton had no such
    // animation, so the search isn't repeated in each frame.
    _moveAnimation = type;
    if (CharacterManager::IsRunAnimation(type)) _runBreak = RandomRunBreakTime();
  }
}

// --- Where it sits or stands

void Character2D::SetAnchor(Anchor2D* anchor) {
  if (_anchor.Get() == anchor) return;
  _anchor = anchor;
  // Kept apart from the handle, which turns empty when the furniture goes. Only this flag still
  // tells Think that there was an anchor to lose.
  _isAnchored = anchor != nullptr;
  _rig->SetRenderShadow(!anchor);
  _rig->UpdateBillboard();
}

// Somebody has taken the furniture away, or it has no such place any more, as it stands now.
void Character2D::LeaveLostAnchor() {
  _anchor = {};
  _isAnchored = false;
  _rig->SetRenderShadow(true);
  const auto position = Owner().Position();
  if (auto* room = Room()) Owner().SetPosition({position.x, room->Owner().Position().y, position.z});
  // StandWhereItIsFree does nothing for somebody anchored or stopped, so both states have to be
  // cleared before it is called.
  _agent->IsStopped = false;
  StandWhereItIsFree();
  if (!_behaviours->IsExecuting()) CancelCurrentBehaviour();  // they may be on their way already
}

void Character2D::StandOnGround() {
  auto* room = Room();
  if (!room || !room->NavManager() || IsMoving() || _isAnchored) return;
  constexpr float besideIt = 0.25f;
  const auto position = Owner().Position();
  const auto ground = room->NavManager()->TryFindClosestPosition(position, besideIt);
  // Only the height is taken over; if there is no ground within reach, it stays as it is.
  if (ground) Owner().SetPosition({position.x, ground->y, position.z});
}

// Whoever comes into the room later sees it in the same place.
void Character2D::StandWhereItIsFree() {
  auto* room = Room();
  const bool isBusy = IsMoving() || _isAnchored || _agent->IsStopped;  // sitting down, or getting up
  if (!room || !room->NavManager() || isBusy) return;
  StandOnGround();
  constexpr float besideIt = 0.4f;
  const auto position = Owner().Position();
  const auto free = room->NavManager()->TryFindClosestPosition(position, NewcomersReach);
  // Only the distance across the floor counts: a free place off by 0.3 and 0.2 is 0.36 away and
  // leaves it standing, while 0.3 and 0.3 make 0.42 and move it. Warp also drops any path.
  if (free && std::hypot(free->x - position.x, free->z - position.z) > besideIt) _agent->Warp(*free);
}

bool Character2D::IsSitting() const { return _anchor && _anchor->IsSitAnimation(); }

// People who sit are drawn from where their seat is.
Vector3 Character2D::CalcAnchorPosition(const Anchor2D& anchor) const {
  // Added in world space, whichever way the seat is turned: an anchor at a height of 0.5 puts a
  // sitting character at 0.04.
  constexpr Vector3 seat{0, -0.46f, 0};
  return anchor.Owner().Position() + (anchor.IsSitAnimation() ? seat : Vector3());
}

void Character2D::UpdateAnchor(const Engine::SceneCamera&) {
  // A lost anchor is left to Think, which puts the character back on the floor.
  if (!_anchor) return;
  Owner().SetPosition(CalcAnchorPosition(*_anchor));
  const Vector3 ahead = _anchor->Owner().Rotation() * Vector3{0, 0, 1};
  const Vector3 direction = Normalized(Vector3{ahead.x, 0, ahead.z});
  // The direction is flattened so that a tilted anchor doesn't tilt the character. One that points
  // straight up or down leaves no direction, and the rotation stays.
  if (direction != Vector3()) Owner().SetRotation(Quaternion::LookRotation(direction));
}

}  // namespace Vaziza::VirtualWorld
