/*
 * Carries out the single acts of a character: standing idle, emotes, teleports, jumps, and getting
 * on and off anchors. Each sets state and anchor in OnStart; the timed ones then count down or up
 * against the length that PlayOnce returns. A missing animation has length 0, so its part passes
 * at once and nothing waits for it. Entering and leaving an anchor go through three numbered parts
 * when sitting, or hand everything to an inner JumpTo.
 */
#include "world3d/characters/Tasks.h"

#include "avatar/CharacterAnimation.h"
#include "avatar/CharacterSkeleton.h"
#include "core/Log.h"
#include "engine/Random.h"
#include "engine/navigation/NavMeshAgent.h"
#include "world3d/characters/Anchor.h"
#include "world3d/characters/Character.h"

namespace Vaziza::Tasks {

namespace {

// How long that movement takes; 0 if it has none, or nothing to move yet.
float PlayOnce(Character& character, const std::string& animation, float speed = 1) {
  auto& rig = character.Rig();
  const auto movement = rig.Skeleton() ? rig.Skeleton()->FindAnimation(animation) : nullptr;
  if (!movement || !rig.PlayAnimation(movement, {.timeScale = speed})) return 0;
  // At double speed a movement of 0.6 s takes 0.3 s. A speed of 0 would never end, and dividing by
  // it is avoided.
  return speed > 0 ? movement->Duration() / speed : 0;
}

Vector3 Flattened(Vector3 direction) { return Normalized(Vector3{direction.x, 0, direction.z}); }

}  // namespace

// --- Idle

void Idle::OnStart() {
  Self().SetState(CharacterState::Idle);
  _nextBreak = Engine::RandomBetween(Self().IdleBreakRateMin, Self().IdleBreakRateMax);
  _nextShortBreak = Engine::RandomBetween(Self().ShortIdleBreakRateMin, Self().ShortIdleBreakRateMax);
  Stand(true);
}

void Idle::Stand(bool anywhere) {
  _isInBreak = false;
  _lastTime = 0;
  // A random phase keeps characters that stand together from moving in unison; after a break the
  // movement starts from its beginning.
  Rig().PlayAnimation("idle", {.loop = true, .normalizedTime = anywhere ? Engine::RandomBetween(0, 0.9f) : 0});
}

void Idle::TakeBreak(CharacterAnimationType type, float& next, float min, float max) {
  // Drawn before the check below, so a character that isn't seen from the front waits a full
  // interval again.
  next = Engine::RandomBetween(min, max);
  if (!IsFront(Rig().FacingDirection())) return;
  _isInBreak = Rig().PlayAnimation(Rig().GetRandomAnimation(type));
}

// A break begins where the movement begins anew.
bool Idle::OnUpdate(float seconds) {
  if (IsCancelled() || !Rig().Skeleton()) return IsCancelled();
  const float time = Rig().AnimationNormalizedTime();
  if (_isInBreak) {
    if (time >= 1) Stand(false);
  } else {
    _nextBreak -= seconds;
    _nextShortBreak -= seconds;
    auto& self = Self();
    // The time falls only when the loop starts over, say from 0.97 to 0.02. A break that is due
    // waits for that, so the pose doesn't jump, and the long one goes before the short one.
    if (time < _lastTime && _nextBreak <= 0) {
      TakeBreak(CharacterAnimationType::IdleBreak, _nextBreak, self.IdleBreakRateMin, self.IdleBreakRateMax);
    } else if (time < _lastTime && _nextShortBreak <= 0) {
      TakeBreak(CharacterAnimationType::ShortIdleBreak, _nextShortBreak, self.ShortIdleBreakRateMin, self.ShortIdleBreakRateMax);
    }
  }
  _lastTime = time;
  return false;
}

void Idle::OnLateUpdate() {
  // Turned away in the middle of a break, it goes back to standing at once.
  if (_isInBreak && !IsFront(Rig().FacingDirection())) Stand(true);
}

void AnchorIdle::OnStart() {
  DisableAgent();
  // An anchor can be gone by the time this starts. Cancelling also drops the tasks that follow.
  if (!_anchor) return Cancel();
  Self().SetAnchor(_anchor.Get());
  Self().SetState(CharacterState::Idle);
  switch (_anchor->Animation()) {
    case AnchorAnimation::Sit: Rig().PlayAnimation("sit-idle", {.loop = true}); break;
    case AnchorAnimation::Run: Rig().PlayAnimation("run", {.loop = true}); break;
    case AnchorAnimation::Walk: Rig().PlayAnimation("walk", {.loop = true}); break;
    case AnchorAnimation::Emote:
      // An emote that can't be played falls through to plain idling.
      if (Self().PlayEmote(_anchor->EmoteToPlay(), 1, true)) break;
      [[fallthrough]];
    default: Rig().PlayAnimation("idle", {.loop = true});
  }
}

// --- Animations

void Animate::OnStart() {
  Self().SetState(CharacterState::Emote);
  if (_animation) return Play(_animation);
  // What the rig already has is played at once; only the rest is loaded.
  if (Rig().HasAnimation(_id)) return Play(Rig().Skeleton()->FindAnimation(_id));
  _loading.Run([this](Newest::Turn turn) -> Task<> {
    Ref<const CharacterAnimation> loaded;
    try {
      while (turn.IsNewest() && !Rig().Skeleton()) co_await Async::Yield();
      // The loop above also ends when this turn is no longer the newest, and then there may be no
      // skeleton to load for.
      if (!turn.IsNewest()) co_return;
      loaded = co_await CharacterAnimation::LoadAsync(Rig().Skeleton(), _id);
    } catch (const OperationCancelled&) {
      // Being cancelled is no missing emote, so it is passed on and not logged.
      throw;
    } catch (const Error& error) {
      Log::Warning("World.Character: there is no emote {}: {}", _id, error.Message());
    }
    if (!turn.IsNewest()) co_return;
    if (loaded) Play(loaded);
    else *_isOver = true;
  });
}

void Animate::Play(Ref<const CharacterAnimation> animation) {
  // The callback may come after the task is gone. It holds only a weak pointer to the flag and
  // then does nothing.
  const std::weak_ptr<bool> life = _isOver;
  const bool plays = Rig().PlayAnimation(std::move(animation), {.loop = _loop, .timeScale = _speed, .onCompleted = [life] {
    if (auto isOver = life.lock()) *isOver = true;
  }});
  // What doesn't play never reports its completion.
  if (!plays) *_isOver = true;
}

void TeleportTo::OnStart() {
  Self().SetAnchor(nullptr);
  // With the agent off, PutDown only sets the position; EnableAgent warps the agent there when a
  // later task needs it.
  DisableAgent();
  PutDown(_destination);
  if (_look) Rig().Look(*_look);
}

// --- Jumps

void JumpTo::OnStart() {
  DisableAgent();
  Self().StandOnFeet();
  Self().SetState(CharacterState::Jumping);
  Rig().LookAt(_destination);
  _left = PlayOnce(Self(), "jump-IN", _speed);
  // With no run-up to play, it is in the air from the start.
  if (_left <= 0) TakeOff();
}

void JumpTo::TakeOff() {
  _state = State::Air;
  _from = Place().Position();
  _apex = (_from + _destination) * 0.5f;
  const float way = Length(_destination - _from);
  // This is the control point of a curve, which rises only half as high on level ground: a jump of
  // 4 m with factor 1 puts it 2 m up, and the character reaches 1 m. The 0.1 keeps some arc for
  // the smallest factors.
  _apex.y = std::max(_from.y, _destination.y) + way * std::max(0.5f * _heightFactor, 0.1f);
  const float speed = std::max(Self().JumpSpeed * _speed, 0.5f);  // nobody hangs in the air for ever
  // The two legs over the control point stand in for the curve's length: about 5.66 m in that
  // jump, so 1.41 s at 4 m/s. The minimum keeps _duration from shrinking to nothing on a tiny hop.
  _duration = std::max(Self().MinJumpTime, (Length(_destination - _apex) + Length(_apex - _from)) / speed);
  _left = _duration;
  constexpr float lengthOfMovement = 0.4333f;
  // Stretches the movement over the whole flight: in one of 0.8666 s it plays at half speed.
  const float pace = lengthOfMovement / _duration;
  if (PlayOnce(Self(), "jump-LOOP", pace) <= 0) PlayOnce(Self(), "jump", pace);
}

bool JumpTo::OnUpdate(float seconds) {
  _left -= seconds;
  if (_state == State::In && _left <= 0) TakeOff();
  if (_state == State::Air) {
    const float t = std::clamp(1 - _left / _duration, 0.0f, 1.0f);
    // A quadratic curve from _from at t = 0 to exactly _destination at t = 1.
    Place().SetPosition(_from * ((1 - t) * (1 - t)) + _apex * (2 * (1 - t) * t) + _destination * (t * t));
    if (t < 1) return false;
    _state = State::Out;
    // Without a landing movement this is 0, and the jump is over in the same update.
    _left = PlayOnce(Self(), "jump-OUT", _speed);
  }
  return _state == State::Out && _left <= 0;
}

// --- Seats

Vector3 EnterAnchor::Destination() const {
  return _anchor ? Self().CalcAnchorPosition(*_anchor) : Place().Position();
}

void EnterAnchor::OnStart() {
  DisableAgent();
  if (!_anchor) return;
  // Remembered before the anchor is set, so that the slide starts where the character stood.
  _from = Place().Position();
  Self().SetAnchor(_anchor.Get());
  if (_anchor->Animation() != AnchorAnimation::Sit) {
    constexpr float jumpOver = 0.5f;
    // Half the usual height factor, so the control point is raised by a quarter of the way and not
    // by half.
    _hop = std::make_unique<JumpTo>(Self(), Destination(), 1, jumpOver);
    return;
  }
  _duration = PlayOnce(Self(), "sit-IN");
}

// It begins to sit down, slides onto the seat, and sits.
bool EnterAnchor::OnUpdate(float seconds) {
  if (!_anchor) return true;
  if (_hop) return _hop->Update(seconds);
  _elapsed += seconds;
  if (_part == 1) {
    // Without a movement there is nothing to slide along with, so t is 1 and the seat is reached
    // at once.
    const float t = _duration > 0 ? std::min(_elapsed / _duration, 1.0f) : 1;
    Place().SetPosition(Lerp(_from, Self().CalcFeetPosition(*_anchor), t));
    Rig().Look(_anchor->Owner().Rotation() * Vector3{0, 0, 1});
  }
  if (_elapsed < _duration) return false;
  // Parts 0, 1 and 2 are sit-IN, sit-LOOP and sit-OUT, and an update ends at most one. Without
  // animations sitting down still takes three updates.
  if (++_part > 2) return true;
  _elapsed = 0;
  _duration = PlayOnce(Self(), _part == 1 ? "sit-LOOP" : "sit-OUT");
  return false;
}

void EnterAnchor::OnFinish() {
  if (!_anchor) return;
  // Stop comes through here as well, so a character interrupted on its way still ends up on the
  // seat.
  Place().SetPosition(Self().CalcFeetPosition(*_anchor));  // on the seat they have another place, once they are drawn
  const auto ahead = Flattened(_anchor->Owner().Rotation() * Vector3{0, 0, 1});
  if (ahead != Vector3()) Place().SetRotation(Quaternion::LookRotation(ahead));
}

ExitAnchor::ExitAnchor(Character& character) : CharacterTask(character) {
  // Read while the character still has its anchor, since OnStart lets go of it. The task must
  // therefore be made before that.
  auto* anchor = character.Anchor();
  _destination = anchor ? anchor->ExitToPosition() : Place().Position();
  _sits = anchor && anchor->Animation() == AnchorAnimation::Sit && character.IsHumanoid();
  if (!character.UsePathfinding()) return;
  // Moved onto the navigation mesh if there is some close by, so that walking can go on from
  // there.
  if (auto ground = character.FindClosestNavMeshPosition(_destination)) _destination = *ground;
}

void ExitAnchor::OnStart() {
  DisableAgent();
  Self().SetAnchor(nullptr);
  _from = Place().Position();
  if (_sits) _duration = PlayOnce(Self(), "sit-stand-IN");
  else _hop = std::make_unique<JumpTo>(Self(), _destination);
}

bool ExitAnchor::OnUpdate(float seconds) {
  if (_hop) return _hop->Update(seconds);
  _elapsed += seconds;
  Rig().LookAt(_destination);
  // Only the middle part moves it; during the first it rises in place and during the last it comes
  // to a stand.
  if (_part == 1) Place().SetPosition(Lerp(_from, _destination, _duration > 0 ? std::min(_elapsed / _duration, 1.0f) : 1));
  if (_elapsed < _duration) return false;
  if (++_part > 2) return true;
  _elapsed = 0;
  _duration = PlayOnce(Self(), _part == 1 ? "sit-stand-LOOP" : "sit-stand-OUT");
  return false;
}

}  // namespace Vaziza::Tasks
