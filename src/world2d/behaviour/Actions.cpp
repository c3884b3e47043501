/*
 * Carries out what a character's behaviour asks for: walking, jumping, sitting down, getting up,
 * playing an animation, teleporting and waiting. Each Do is a routine that spreads over frames, so
 * seats, rooms and avatars may vanish between two steps; handles and repeated checks allow for
 * that. Cancelling is cooperative: the waiting loops look at IsCancelRequested and the code after
 * them tidies up. Move strings together Leave, the path with its jumps, and Enter, while the
 * agent's IsStopped keeps it from walking during the first and last of these.
 */
#include "world2d/behaviour/Actions.h"

#include "avatar/CharacterAnimation.h"
#include "avatar/CharacterManager.h"
#include "avatar/CharacterSkeleton.h"
#include "core/Async.h"
#include "core/Log.h"
#include "core/signals/RoomSignals.h"
#include "core/tween/TweenScene.h"
#include "engine/FrameLoop.h"
#include "engine/Random.h"
#include "rooms/RoomAddress.h"
#include "world/Room.h"
#include "world2d/characters/Avatar2D.h"
#include "world2d/characters/Pet2D.h"

namespace Vaziza::VirtualWorld {

using Engine::NextFrame;
using Engine::Routine;

namespace {

double Now() { return Engine::FrameLoop::Current().Time().now; }

// Done when it has played to its end. If another one takes its place nobody tells: it is over when it would have been.
Routine::Wait Play(Character2D& self, const std::string& name, float timeScale = 1) {
  // Shared with the callback, which may come after the wait itself is gone.
  auto isDone = std::make_shared<bool>(false);
  if (!self.PlayAnimation(name, {.timeScale = timeScale, .onCompleted = [isDone] { *isDone = true; }})) {
    return Engine::Until([] { return true; });
  }
  const auto& animation = self.Rig().Animation();
  // An animation of 1.3 seconds at timeScale 0.5 takes 2.6, so the wait ends after 2.8 seconds
  // even if no completion is reported.
  const double end = Now() + (animation ? animation->Duration() / timeScale : 0) + 0.2;
  return Engine::Until([isDone, end] { return *isDone || Now() >= end; });
}

}  // namespace

// --- Walking

Move::Move(Ref<const INavPath> path, std::optional<Vector3> lastDirection, Anchor2D* destination, float stoppingDistance)
    : _path(std::move(path)), _destination(destination), _stoppingDistance(stoppingDistance) {
  if (lastDirection) _lastDirection = ToAvatarDirection(ToIsoDirection(*lastDirection));
}

Routine Move::Do(Character2D& self) {
  auto& agent = self.Agent();
  self.OnMoveStarted(*_path);
  // Whoever is seated first gets to the point where the path begins; only then does the agent
  // receive the path.
  if (self.IsAnchored()) co_await Leave(self, _path->Origin());
  agent.StoppingDistance = _stoppingDistance;
  agent.IsStopped = false;
  agent.SetPath(_path);
  while (!IsCancelRequested() && agent.HasPath()) {
    if (const auto jump = agent.PendingJump()) {
      // A cancel during a jump is noticed only after the landing, so nobody is left in mid-air.
      co_await JumpTo(self, jump->End);
    } else {
      self.UpdateMoveAnimation();
    }
    co_await NextFrame();
  }
  if (IsCancelRequested()) {
    agent.ClearPath();
    self.StandOnGround();  // they may just have got up
  } else if (_destination) {
    co_await Enter(self, *_destination);
  } else {
    self.StandWhereItIsFree();  // something may have come there meanwhile
    if (_lastDirection) self.Look(*_lastDirection);
  }
}

Routine Move::JumpTo(Character2D& self, Vector3 end) {
  auto& node = self.Owner();
  const Vector3 start = node.Position();
  Vector3 middle = (start + end) * 0.5f;
  // This is the control point of a quadratic curve, which the flight does not reach: with both
  // ends at height 0 and this at 2, the top is at 1.
  middle.y = std::max(start.y, end.y) + Length(end - start) * CharacterManager::JumpOver;
  const float way = Length(end - middle) + Length(middle - start);
  const float time = std::max(Character2D::MinJumpTime, way / Character2D::JumpSpeed);
  const bool hasParts = self.HasAnimation("jump-LOOP");
  if (self.HasAnimation("jump-IN")) co_await Play(self, "jump-IN");
  constexpr float flight = 0.4333f;  // of the animation
  // Stretches the animation so that its flight lasts as long as the jump: a time of 0.8666 gives a
  // timeScale of 0.5. It runs beside the loop below, and what remains of it is awaited after
  // landing.
  const auto played = Play(self, hasParts ? "jump-LOOP" : "jump", flight / time);
  for (float elapsed = 0; elapsed < time; elapsed += Engine::FrameLoop::Current().Time().delta) {
    const float u = elapsed / time;
    node.SetPosition(start * ((1 - u) * (1 - u)) + middle * (2 * (1 - u) * u) + end * (u * u));
    co_await NextFrame();
  }
  // The loop stops short of u = 1, so the exact end is set here.
  node.SetPosition(end);
  co_await played;
  if (self.HasAnimation("jump-OUT")) co_await Play(self, "jump-OUT");
  // Completing the jump lets the agent go on along its path; otherwise Do would find the same jump
  // again in the next frame.
  if (self.Agent().PendingJump()) self.Agent().CompleteJump();
}

Routine Move::Enter(Character2D& self, Anchor2D& anchor) {
  constexpr float sittingDown = 0.466f;
  // The anchor may be removed while the character sits down, so it is asked for again after each
  // wait.
  const Engine::Handle place(&anchor);
  self.Look(anchor.Owner().Rotation() * Vector3{0, 0, 1});
  self.Agent().IsStopped = true;
  if (anchor.IsSitAnimation()) {
    co_await Play(self, "sit-IN");
    if (place && place->IsThere()) {
      // Not awaited: the character glides onto the seat while the next animation plays.
      TweenPosition(self.Owner(), self.CalcAnchorPosition(*place)).Duration(sittingDown).Play();
      co_await Play(self, "sit-LOOP");
      co_await Play(self, "sit-OUT");
    }
  } else {
    co_await JumpTo(self, anchor.Owner().Position());
  }
  // The agent stays stopped while seated; Leave releases it at the next move.
  if (place && place->IsThere()) co_return self.SetAnchor(place.Get());
  self.Agent().IsStopped = false;  // somebody has taken the seat away meanwhile
  self.StandWhereItIsFree();
}

Routine Move::Leave(Character2D& self, Vector3 position) {
  constexpr float standingUp = 0.533f;
  // Asked while the anchor is still set, since the next lines take it away.
  const bool wasSitting = self.IsSitting();
  self.Agent().IsStopped = true;
  self.SetAnchor(nullptr);
  if (wasSitting) {
    co_await Play(self, "sit-stand-IN");
    TweenPosition(self.Owner(), position).Duration(standingUp).Play();
    co_await Play(self, "sit-stand-LOOP");
    co_await Play(self, "sit-stand-OUT");
  } else {
    co_await JumpTo(self, position);
  }
  self.Agent().IsStopped = false;
}

// --- Moving on the spot

bool Animate::CheckConditions(Blackboard& blackboard) {
  // After a failed load the same name is held back for a while: failed at second 100, it gets its
  // next try at 160. A different choice may run at once.
  const bool isMissing = !_missing.empty() && Now() < _missingUntil && _choice(blackboard.Self) == _missing;
  return !isMissing && AsyncNode::CheckConditions(blackboard);
}

Routine Animate::Do(Character2D& self) {
  const std::string name = _choice(self);
  if (name.empty()) {
    Request(BehaviourStatus::Failure);
    co_return;
  }
  // Once true this stays true for the node, so later runs begin at a random point, too.
  _isRandomStart |= _options.firstTimeRandomStart && self.Behaviours().Shared().RunCount < 1;
  while (!IsCancelRequested() && !self.Rig().Skeleton()) co_await NextFrame();

  struct Load {
    Ref<const CharacterAnimation> animation;
    bool hasEnded = false;
  };
  // Owned by the routine and the task together, as either may end first.
  const auto load = std::make_shared<Load>();
  if (!IsCancelRequested()) load->animation = self.Rig().Skeleton()->FindAnimation(name);
  if (!load->animation && !IsCancelRequested()) {
    const auto loading = Async::Run([load, name, skeleton = self.Rig().Skeleton()]() -> Task<> {
      try {
        load->animation = co_await CharacterAnimation::LoadAsync(skeleton, name);
      } catch (const OperationCancelled&) {
      } catch (const Error& error) {
        Log::Warning("Emote Descriptor not found: {} {}", name, error.Message());
      }
      load->hasEnded = true;
    });
    while (!load->hasEnded && !IsCancelRequested()) co_await NextFrame();
    if (!load->hasEnded) loading->Cancel();
  }
  // hasEnded tells a load that found nothing from one that is still under way; only the former is
  // held back.
  if (load->hasEnded && !load->animation) {
    constexpr double pause = 60;
    _missing = name;
    _missingUntil = Now() + pause;
  }
  if (IsCancelRequested() || !load->animation) {
    Request(BehaviourStatus::Failure);
    co_return;
  }
  const auto& playing = self.Rig().Animation();
  if (_options.waitForIdleLoop && playing && playing->Type() == CharacterAnimationType::Idle) {
    for (float last = 0, time = 0; !IsCancelRequested(); last = time) {
      time = self.Rig().AnimationNormalizedTime();
      // The normalized time falls when the idle loop starts over: after 0.9 and 0.97 comes 0.02,
      // and the new animation begins there instead of cutting the idle short.
      if (time <= last) break;
      co_await NextFrame();
    }
  }
  auto isDone = std::make_shared<bool>(false);
  // If nothing starts to play, no completion will come, so the wait below is skipped.
  const bool isPlaying = self.PlayAnimation(load->animation, {.loop = _options.loop,
                                                              .normalizedTime = _isRandomStart ? Engine::RandomBetween(0, 1) : 0,
                                                              .onCompleted = [isDone] { *isDone = true; }});
  while (_options.wait && isPlaying && !*isDone && !IsCancelRequested()) co_await NextFrame();
}

Routine Teleport::Do(Character2D& self) {
  constexpr float closer = 2, blendTime = 0.8f;
  auto* avatar = dynamic_cast<Avatar2D*>(&self);
  const Engine::Handle room(self.Room());
  if (avatar && avatar->IsLocal()) _local = avatar;
  // The camera follows only the user's own teleport; for others the handle is empty and the camera
  // steps are left out. From zoom 7 it goes to 5 and, after the arrival, back to 7.
  const Engine::Handle camera = _local ? room->AvatarCamera : Engine::Handle<VirtualCamera>();
  const float zoom = camera ? camera->Zoom() : 0;
  if (_local) _local->SetTeleporting(true);
  if (camera && !_isInstant) {
    self.PlayAnimation("idle", {.loop = true});
    camera->Center(self.WorldBounds().center, zoom - closer, blendTime);
    co_await camera->Wait();
  }
  if (_isInstant) {
    // With timeScale 0 at normalizedTime 1 the animation stands still on its last frame, so there
    // is nothing to wait for.
    self.PlayAnimation("emote-teleport-out", {.timeScale = 0, .normalizedTime = 1});
  } else {
    co_await Play(self, "emote-teleport-out");
  }
  if (room->Id() != _destination.RoomId) {
    auto address = RoomAddress::OfRoom(_destination.RoomId);
    address.DestinationId = _destination.EntityId;
    // Only the user's own client asks for the other room; for anybody else the routine ends here.
    if (_local) Signal::Dispatch(Signals::JoinRoomRequest{std::make_shared<RoomAddress>(std::move(address))});
    co_return;
  }
  self.Agent().Warp(_destination.Position);
  // After the warp, so that the pet comes to the new place.
  if (auto* pet = avatar ? avatar->Pet() : nullptr) pet->ComeToOwner();
  if (camera) {
    camera->Center(self.WorldBounds().center, zoom, blendTime);
    co_await camera->Wait();
  }
  co_await Play(self, "emote-teleport-in");
}

void Teleport::Reset() {
  // Do leaves the teleporting state on; it is ended here. The exchange empties _local, so a second
  // call does nothing, and neither does one after the avatar has gone.
  if (auto* avatar = std::exchange(_local, {}).Get()) avatar->SetTeleporting(false);
}

Routine Wait::Do(Character2D&) {
  // With zero or fewer seconds it ends without waiting for a frame.
  const double end = Now() + _seconds;
  while (!IsCancelRequested() && Now() < end) co_await NextFrame();
}

}  // namespace Vaziza::VirtualWorld
