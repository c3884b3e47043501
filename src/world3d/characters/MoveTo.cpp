/*
 * Brings a character to a point, along a navigation path with its agent or straight ahead without
 * one. OnStart chooses the gait, and OnUpdate then deals in turn with links, run breaks, animation
 * and the step itself. A null _path means straight ahead. While _crossing is set, that inner task
 * moves the character and the agent is off; afterwards SetOut takes up the rest of the path.
 * ShowMovement stands apart from the task, so that others can show a gait without a MoveTo.
 */
#include "avatar/CharacterAnimation.h"
#include "avatar/CharacterManager.h"
#include "avatar/CharacterSkeleton.h"
#include "engine/Random.h"
#include "engine/navigation/NavMeshAgent.h"
#include "engine/navigation/NavMeshLink.h"
#include "world3d/OffMeshLinkHandler.h"
#include "world3d/characters/Character.h"
#include "world3d/characters/Tasks.h"

namespace Vaziza {

namespace Tasks {

namespace {

// Of people: how far they come in a second, and how far their feet would take them if they moved as they are drawn.
struct Pace {
  float speed, stride;
};
constexpr float Size = 0.86f;  // of people here, against that for which they are drawn
// Indexed by int(MoveSpeed), so the rows must stay in the order walk, jog, run.
constexpr Pace Paces[] = {{1.35f, 1.25f * Size}, {2.3f, 1.9f * Size}, {3.6f, 2.4f * Size}};

// The part of the path that lies behind a link.
Ref<Engine::NavMeshPath> Behind(const Engine::NavMeshPath& path, const Engine::NavMeshAgent::LinkCrossing& crossing) {
  auto rest = std::make_shared<Engine::NavMeshPath>();
  rest->status = path.status;
  for (auto& [corner, link] : path.links) {
    if (link.Get() != crossing.link.Get() || corner + 1 >= path.corners.size()) continue;
    // The rest begins with the corner after the link, and later links are renumbered to match.
    // With the link at corner 2, old corner 3 becomes 0 and a link at 4 moves to 4 - 2 - 1 = 1.
    rest->corners.assign(path.corners.begin() + std::ptrdiff_t(corner) + 1, path.corners.end());
    for (auto& [later, next] : path.links) {
      if (later > corner) rest->links[later - corner - 1] = next;
    }
    return rest;
  }
  // The link isn't in the path: go straight from its far end to the last corner.
  rest->corners = {crossing.to, path.corners.back()};
  return rest;
}

}  // namespace

// The path must be there and have a corner, as its last one becomes the destination.
MoveTo::MoveTo(Character& character, Ref<Engine::NavMeshPath> path)
    : CharacterTask(character), _path(std::move(path)), _destination(_path->corners.back()) {}

bool MoveTo::IsFollowing() const { return _path && Agent() && Agent()->IsEnabled(); }

float MoveTo::DistanceToDestination() const {
  // The agent knows the way round corners; without it, as during a crossing, this is the straight
  // line.
  return IsFollowing() ? Agent()->RemainingDistance() : Length(_destination - Place().Position());
}

std::optional<Vector3> MoveTo::WhereItLands() const {
  return _crossing ? std::optional(_crossing->Destination()) : std::nullopt;
}

void MoveTo::OnStart() {
  SetOut();
  const auto state = Self().State();
  // Measured after SetOut, which drops a path that the agent doesn't take.
  const float way = _path ? _path->Length() : DistanceToDestination();
  const auto& skeleton = Rig().Skeleton();
  const bool canJog = skeleton && skeleton->HasAnimation(CharacterAnimationType::Jog);
  // Who already runs goes on running, however short the way; jogging is kept likewise, if there is
  // an animation for it.
  if (state == CharacterState::Running || way >= Self().RunDistance) _gait = MoveSpeed::Run;
  else if (canJog && (state == CharacterState::Jogging || way >= Self().JogDistance)) _gait = MoveSpeed::Jog;
}

void MoveTo::SetOut() {
  if (_path) EnableAgent();
  // The agent has to be enabled by now to take the path. Without an agent, or if it refuses, the
  // path is dropped and the agent switched off, so that it doesn't interfere with positions set
  // directly.
  if (_path && !(Agent() && Agent()->SetPath(*_path))) _path = nullptr;  // straight ahead, then
  if (!_path) DisableAgent();
  Rig().LookAt(_path && _path->corners.size() > 1 ? _path->corners[1] : _destination);
}

float MoveTo::Speed() const {
  const float factor = _factor * (_gait == MoveSpeed::Walk  ? Self().WalkSpeed
                                  : _gait == MoveSpeed::Jog ? Self().JogSpeed
                                                            : Self().RunSpeed);
  // For humanoids the character's speeds are factors on the table: a WalkSpeed of 1 gives 1.35
  // m/s. For others they are the speed itself.
  return Self().IsHumanoid() ? factor * Paces[int(_gait)].speed : factor;
}

bool MoveTo::OnUpdate(float seconds) {
  // This comes before the check for cancelling, so that a cancelled move still reaches the far end
  // of its link.
  if (_path && IsCrossing(seconds)) return false;
  if (!Rig().Skeleton() && Rig().IsOutfitLoading()) return IsCancelled();  // whose looks can't be had walks all the same
  const bool isInBreak = TakesRunBreak(seconds);
  // A break that has begun is played to its end even when cancelled; OnCancel has made this place
  // the destination, so it goes no farther.
  if (IsCancelled() && !isInBreak) return true;
  const Vector3 here = Place().Position();
  const Vector3 way = (IsFollowing() ? Agent()->SteeringTarget() : _destination) - here;
  if (!isInBreak) UpdateAnimation(way);
  const float speed = Speed();
  const auto step = StepOfAnimation(Rig(), seconds);
  if (IsFollowing()) {
    // Either the animation gives the step or the agent's speed does. With both, the character
    // would move twice.
    Agent()->speed = step ? 0 : speed;
    if (step) Agent()->Move(Normalized(way) * std::min(*step, Agent()->RemainingDistance()));
    Rig().Look(way);
    return !isInBreak && Agent()->RemainingDistance() <= Self().StoppingDistance();
  }
  const float left = Length(_destination - here);
  if (left >= Self().StoppingDistance()) {
    // Never farther than what is left, or a long frame would carry it past the destination and
    // back.
    Place().SetPosition(here + Normalized(way) * std::min(step.value_or(speed * seconds), left));
    Rig().Look(way);
  }
  return !isInBreak && Length(_destination - Place().Position()) < Self().StoppingDistance();
}

CharacterAnimationType ShowMovement(Character& character, MoveSpeed gait, Vector3 way, float speed,
                                    CharacterAnimationType before) {
  auto& rig = character.Rig();
  if (Length(way) < 0.01f) return before;
  if (!rig.Skeleton()) {
    constexpr CharacterState states[] = {CharacterState::Walking, CharacterState::Jogging, CharacterState::Running};
    character.SetState(states[int(gait)]);
    // Returning the old type makes the animation start once there is a skeleton.
    return before;
  }
  const auto type = MoveAnimation(gait, way, character.BillboardCamera(), rig.Skeleton());
  if (type == before) return type;
  if (auto animation = rig.GetRandomAnimation(type)) {  // the stride goes on
    // From one move animation to another the phase is kept, so that the feet don't jump back to
    // the first step.
    const float time = CharacterManager::IsMoveAnimation(before) ? rig.AnimationNormalizedTime() : 0;
    // The time scale fits the feet to the ground: walking at 1.35 m/s with a stride of 1.25 * 0.86
    // = 1.075 gives about 1.26.
    const float pace = animation->IsRootMotionEnabled() ? speed
                       : character.IsHumanoid()         ? speed / Paces[int(gait)].stride
                                                        : 1;
    rig.PlayAnimation(animation, {.loop = true, .timeScale = pace, .normalizedTime = time, .allowOverride = false});
  }
  character.SetState(CharacterManager::IsRunAnimation(type)   ? CharacterState::Running
                     : CharacterManager::IsJogAnimation(type) ? CharacterState::Jogging
                                                              : CharacterState::Walking);
  return type;
}

void MoveTo::UpdateAnimation(Vector3 way) {
  const auto type = ShowMovement(Self(), _gait, way, Speed(), _movement);
  // Goes on only when a run animation has just begun. Without a skeleton ShowMovement returns
  // _movement unchanged, so the next line isn't reached with a null one.
  if (type == std::exchange(_movement, type) || !CharacterManager::IsRunAnimation(type)) return;
  if (!Rig().Skeleton()->HasAnimation(CharacterAnimationType::RunBreak)) return;
  const auto min = FindAttribute(Rig().Attributes(), CharacterAttributeType::RunBreakRateMin),
             max = FindAttribute(Rig().Attributes(), CharacterAttributeType::RunBreakRateMax);
  // 0 means that no break is due.
  _runBreak = min && max ? Engine::RandomBetween(*min, *max) : 0;
}

// Some can't run for long without a somersault.
bool MoveTo::TakesRunBreak(float seconds) {
  const bool isUnderWay = _movement == CharacterAnimationType::RunBreak;
  // _runBreak counts down twice: first to the start of the break, then, while _movement is
  // RunBreak, to its end.
  if (_runBreak <= 0 || (_runBreak -= seconds) > 0) return isUnderWay;
  _runBreak = 0;
  if (isUnderWay) {
    // As the type now differs, UpdateAnimation starts the run again and draws the time to the next
    // break.
    _movement = {};  // it runs on
    return false;
  }
  const auto animation = Rig().GetRandomAnimation(CharacterAnimationType::RunBreak);
  // The way left must be long enough for the whole break: at 3.6 m/s one of 1.5 s needs 5.4 m.
  if (!animation || DistanceToDestination() < Speed() * animation->Duration() || !Rig().PlayAnimation(animation)) return false;
  _movement = CharacterAnimationType::RunBreak;
  _runBreak = animation->Duration();
  return true;
}

bool MoveTo::IsCrossing(float seconds) {
  if (!_crossing && IsFollowing() && Agent()->IsOnOffMeshLink()) {
    const auto crossing = *Agent()->CurrentOffMeshLink();
    const auto* handler = crossing.link ? crossing.link->Owner().Get<OffMeshLinkHandler>() : nullptr;
    const auto here = Place().Position();
    // Cut before the link is completed, while the crossing still tells where the path goes on.
    _path = Behind(*_path, crossing);
    Agent()->CompleteOffMeshLink();
    DisableAgent();
    // Put back on the near side, whatever the agent did to the place, so that the crossing starts
    // from there.
    Place().SetPosition(here);
    const float speed = handler ? handler->SpeedMultiplier() : 1, height = handler ? handler->HeightMultiplier() : 1;
    using enum OffMeshLinkMoveType;
    if (handler && handler->MoveType() == Teleport) {
      _crossing = std::make_unique<TeleportTo>(Self(), crossing.to, crossing.to - here);
    } else if (handler && handler->MoveType() == Walk) {
      _crossing = std::make_unique<MoveTo>(Self(), crossing.to, speed);
    } else {
      // A link without a handler is jumped over, too.
      _crossing = std::make_unique<JumpTo>(Self(), crossing.to, speed, height);
    }
  }
  if (!_crossing) return false;
  if (!_crossing->Update(seconds)) return true;
  _crossing = nullptr;
  _movement = {};
  // OnCancel did nothing during the crossing, so it is made up for here.
  if (IsCancelled()) OnCancel();
  else SetOut();
  return false;
}

// A link is crossed before it stops.
void MoveTo::OnCancel() {
  // _path has to stay as well, since OnUpdate goes on with the crossing only while there is one.
  if (_crossing) return;
  if (IsFollowing()) Agent()->ResetPath();
  _path = nullptr;
  _destination = Place().Position();
}

void MoveTo::OnFinish() {
  // Otherwise the agent would keep its path after this task has ended.
  if (auto* agent = Agent(); agent && agent->IsEnabled()) agent->ResetPath();
}

}  // namespace Tasks

}  // namespace Vaziza
