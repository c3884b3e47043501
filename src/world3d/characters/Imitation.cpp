/*
 * Plays back a queue of timed poses on a character, a little behind the newest one. Add appends
 * poses, and Update starts a task for the next one when no Follow is under way. Follow slides
 * between the first two poses by the clock _time, which it shares with Imitation along with the
 * queue. Seats and animations end a Follow and are begun by Update, and too large a gap makes
 * Appear skip to the newest pose.
 */
#include "world3d/characters/Imitation.h"

#include "world3d/characters/Anchor.h"
#include "world3d/characters/Tasks.h"

namespace Vaziza {

namespace {

constexpr double Delay = 0.2;     // seconds behind: a pose that comes late is no stop
constexpr double LongestGap = 2;  // after which nobody runs behind: they are there
constexpr float LongestStep = 3;  // metres between two poses; who comes farther was put there

}  // namespace

// From pose to pose, as long as these are movements.
class Imitation::Follow final : public CharacterTask {
 public:
  Follow(Character& character, Imitation& imitation) : CharacterTask(character), _of(imitation) { _of._following = this; }
  ~Follow() override {
    // A newer Follow may have registered itself before this one is destroyed; its entry must stay.
    if (_of._following == this) _of._following = nullptr;
  }
  bool HasDestination() const override { return true; }
  // The queue isn't empty here: a Follow starts with two poses, and Pass is called only while a
  // second one is there.
  Vector3 Destination() const override { return _of._poses.back().place; }

 private:
  void OnStart() override { DisableAgent(); }
  bool OnUpdate(float seconds) override;
  void Show(Vector3 way, float speed, CharacterState state);

  Imitation& _of;
  std::optional<CharacterState> _shown;
  CharacterAnimationType _movement{};
  double _waited = 0;
};

bool Imitation::Follow::OnUpdate(float seconds) {
  auto& poses = _of._poses;
  if (IsCancelled()) return true;
  const double late = poses.back().time - _of._time - Delay;
  // The clock runs at 0.7 to 2 times normal speed to stay Delay behind the newest pose. If that is
  // 1 s ahead, late is 0.8 and the clock runs at 1.4.
  _of._time += seconds * (1 + std::clamp(late * 0.5, -0.3, 1.0));
  while (_of.IsOnTheMove() && poses[1].time <= _of._time) _of.Pass();
  // Taken only after the passing above, which removes first poses and would leave this reference
  // dangling.
  const auto& from = poses.front();
  if (!_of.IsOnTheMove()) {
    constexpr double patience = 1;
    Place().SetPosition(from.place);
    _waited += seconds;
    // A waiting pose that is no movement is left to Update. With none waiting, a walker keeps its
    // movement for up to a second, in case the next pose is merely late.
    return poses.size() > 1 || !IsMovingState(from.state) || _waited > patience;
  }
  _waited = 0;
  const auto& to = poses[1];
  const auto way = to.place - from.place;
  const auto length = float(to.time - from.time), past = float(_of._time - from.time);
  // The length is above zero because Add takes only later poses. From 10.0 to 10.5 with the clock
  // at 10.2, it stands at 0.4 of the way.
  if (Length(way) < LongestStep) Place().SetPosition(from.place + way * std::clamp(past / length, 0.0f, 1.0f));
  Show(way, Length(way) / length, to.state);
  return false;
}

void Imitation::Follow::Show(Vector3 way, float speed, CharacterState state) {
  if (Length(Vector3{way.x, 0, way.z}) > 0.01f) Rig().Look(way);
  Self().SetState(state);
  if (IsMovingState(state) && state != CharacterState::Jumping) {
    const auto gait = state == CharacterState::Running   ? MoveSpeed::Run
                      : state == CharacterState::Jogging ? MoveSpeed::Jog
                                                         : MoveSpeed::Walk;
    _movement = Tasks::ShowMovement(Self(), gait, way, speed, _movement);
  } else if (_shown != state) {
    // Forgotten, so that the next step on foot starts its animation anew.
    _movement = {};
    const bool isInTheAir = state == CharacterState::Jumping && Rig().PlayAnimation("jump-LOOP", {.loop = true});
    if (!isInTheAir) Rig().PlayAnimation("idle", {.loop = true});
  }
  _shown = state;
}

void Imitation::Pass() { _poses.pop_front(); }

bool Imitation::IsOnTheMove() const {
  return _poses.size() > 1 && !_poses[1].anchor && _poses[1].animation.empty() && !_character.IsAnchored();
}

void Imitation::Add(CharacterPose pose) {
  if (!_poses.empty() && pose.time <= _poses.back().time) return;
  if (_poses.size() == 1) {  // it stood still until now
    auto& last = _poses.front();
    if (!_character.IsAnchored()) last.place = _character.Position();
    constexpr float pace = 4;
    // After a rest the way gets its own short time, not the whole rest: 2 m at 4 m/s start 0.5 s
    // before the new pose, though never before the last one.
    _time = last.time = std::max(last.time, pose.time - std::clamp(Length(pose.place - last.place) / pace, 0.1f, 1.0f));
  }
  _poses.push_back(std::move(pose));
  if (_poses.size() == 1 || _poses.back().time - _time > LongestGap) Appear();
}

void Imitation::Appear() {
  _poses.erase(_poses.begin(), _poses.end() - 1);
  const auto pose = _poses.front();
  _time = pose.time;
  _character.StopTask();
  if (pose.anchor) _character.TeleportToAnchor(pose.anchor.Get());
  else _character.StartTask(std::make_unique<Tasks::TeleportTo>(_character, pose.place));
  if (!pose.animation.empty()) _character.PlayAnimation(pose.animation, 1, pose.loops);
}

void Imitation::Update() {
  if (_poses.size() < 2 || _following || _character.IsLanding()) return;
  if (IsOnTheMove()) return _character.StartTask(std::make_unique<Follow>(_character, *this));
  const auto pose = _poses[1];
  auto* anchor = pose.anchor.Get();
  if (_character.IsAnchored() && anchor != _character.Anchor()) {
    // The pose stays in the queue for a later Update; movement towards it then begins at the exit.
    _poses.front().place = _character.Anchor()->ExitToPosition();
    return _character.StartTask(std::make_unique<Tasks::ExitAnchor>(_character));
  }
  Pass();
  _time = pose.time;
  if (anchor && anchor != _character.Anchor()) _character.StartTask(std::make_unique<Tasks::EnterAnchor>(_character, *anchor));
  else if (!pose.animation.empty()) _character.PlayAnimation(pose.animation, 1, pose.loops);
  else _character.SetIdle();
}

}  // namespace Vaziza
