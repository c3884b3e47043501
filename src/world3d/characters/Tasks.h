#pragma once
#include "avatar/MoveAnimations.h"
#include "core/Newest.h"
#include "engine/navigation/NavigationWorld.h"
#include "world3d/characters/Anchor.h"
#include "world3d/characters/CharacterTask.h"

namespace Vaziza {

class CharacterAnimation;

// What characters do.
namespace Tasks {

// It stands about, and now and then it stretches or looks around, if it can be seen from the front.
class Idle final : public CharacterTask {
 public:
  using CharacterTask::CharacterTask;

 private:
  void OnStart() override;
  bool OnUpdate(float seconds) override;
  void OnLateUpdate() override;
  void Stand(bool anywhere);  // in the middle of the movement: a crowd does not move as one
  void TakeBreak(CharacterAnimationType type, float& next, float min, float max);

  bool _isInBreak = false;
  float _nextBreak = 0, _nextShortBreak = 0, _lastTime = 0;
};

// It is where the anchor is, and does what one does there.
class AnchorIdle final : public CharacterTask {
 public:
  AnchorIdle(Character& character, Anchor& anchor) : CharacterTask(character), _anchor(&anchor) {}

 private:
  void OnStart() override;
  bool OnUpdate(float) override { return IsCancelled(); }
  const Engine::Handle<Anchor> _anchor;
};

// A movement, or an emote that has to be loaded first.
class Animate final : public CharacterTask {
 public:
  Animate(Character& character, std::string animation, bool loop, float speed)
      : CharacterTask(character), _id(std::move(animation)), _loop(loop), _speed(speed) {}
  Animate(Character& character, Ref<const CharacterAnimation> animation, bool loop, float speed)
      : CharacterTask(character), _animation(std::move(animation)), _loop(loop), _speed(speed) {}

 private:
  void OnStart() override;
  bool OnUpdate(float) override { return IsCancelled() || *_isOver; }
  void OnCancel() override { _loading.Cancel(); }
  void OnFinish() override { _loading.Cancel(); }
  void Play(Ref<const CharacterAnimation> animation);

  const std::string _id;
  const Ref<const CharacterAnimation> _animation;
  const bool _loop;
  const float _speed;
  const std::shared_ptr<bool> _isOver = std::make_shared<bool>(false);
  Newest _loading;
};

class TeleportTo final : public CharacterTask {
 public:
  TeleportTo(Character& character, Vector3 destination, std::optional<Vector3> look = {})
      : CharacterTask(character), _destination(destination), _look(look) {}
  bool HasDestination() const override { return true; }
  Vector3 Destination() const override { return _destination; }

 private:
  void OnStart() override;
  bool OnUpdate(float) override { return true; }
  const Vector3 _destination;
  const std::optional<Vector3> _look;
};

// Those that don't let go of the character just when somebody wants that.
class Landing {
 public:
  virtual ~Landing() = default;
  virtual std::optional<Vector3> WhereItLands() const = 0;  // none: it stays where it is
};

// Its feet move as fast as it does. Gives the movement that it has then; before: the one that it had.
CharacterAnimationType ShowMovement(Character& character, MoveSpeed gait, Vector3 way, float speed, CharacterAnimationType before);

// On its feet, along a path or straight ahead.
class MoveTo final : public CharacterTask, public Landing {
 public:
  MoveTo(Character& character, Ref<Engine::NavMeshPath> path);
  MoveTo(Character& character, Vector3 destination, float speed = 1)
      : CharacterTask(character), _destination(destination), _factor(speed) {}
  bool HasDestination() const override { return true; }
  Vector3 Destination() const override { return _destination; }
  float DistanceToDestination() const override;
  std::optional<Vector3> WhereItLands() const override;

 private:
  void OnStart() override;
  bool OnUpdate(float seconds) override;
  void OnCancel() override;
  void OnFinish() override;
  void SetOut();
  bool IsFollowing() const;  // the path, with its agent
  bool IsCrossing(float seconds);
  void UpdateAnimation(Vector3 way);
  bool TakesRunBreak(float seconds);
  float Speed() const;  // metres a second

  Ref<Engine::NavMeshPath> _path;
  Vector3 _destination;
  const float _factor = 1;
  MoveSpeed _gait{};
  CharacterAnimationType _movement{};
  float _runBreak = 0;  // seconds until it begins, or ends; 0: none is due
  std::unique_ptr<CharacterTask> _crossing;  // of a link between two parts of the ground
};

// Through the air. It lands before it does anything else.
class JumpTo final : public CharacterTask, public Landing {
 public:
  JumpTo(Character& character, Vector3 destination, float speed = 1, float height = 1)
      : CharacterTask(character), _destination(destination), _speed(speed), _heightFactor(height) {}
  bool HasDestination() const override { return true; }
  Vector3 Destination() const override { return _destination; }
  std::optional<Vector3> WhereItLands() const override { return _destination; }

 private:
  void OnStart() override;
  bool OnUpdate(float seconds) override;
  void OnFinish() override { PutDown(_destination); }
  void TakeOff();

  enum class State { In, Air, Out };
  const Vector3 _destination;
  const float _speed, _heightFactor;
  State _state{};
  Vector3 _from, _apex;
  float _left = 0, _duration = 0;  // seconds of this part
};

// Sits down, or hops on.
class EnterAnchor final : public CharacterTask, public Landing {
 public:
  EnterAnchor(Character& character, Anchor& anchor) : CharacterTask(character), _anchor(&anchor) {}
  bool HasDestination() const override { return true; }
  Vector3 Destination() const override;
  std::optional<Vector3> WhereItLands() const override { return std::nullopt; }

 private:
  void OnStart() override;
  bool OnUpdate(float seconds) override;
  void OnFinish() override;

  const Engine::Handle<Anchor> _anchor;
  int _part = 0;  // of sitting down
  float _elapsed = 0, _duration = 0;
  Vector3 _from;
  std::unique_ptr<CharacterTask> _hop;
};

// Gets up, or hops off.
class ExitAnchor final : public CharacterTask, public Landing {
 public:
  explicit ExitAnchor(Character& character);
  bool HasDestination() const override { return true; }
  Vector3 Destination() const override { return _destination; }
  std::optional<Vector3> WhereItLands() const override { return _destination; }

 private:
  void OnStart() override;
  bool OnUpdate(float seconds) override;
  void OnFinish() override { PutDown(_destination); }

  Vector3 _destination;
  bool _sits = false;
  int _part = 0;
  float _elapsed = 0, _duration = 0;
  Vector3 _from;
  std::unique_ptr<CharacterTask> _hop;
};

}  // namespace Tasks

}  // namespace Vaziza
