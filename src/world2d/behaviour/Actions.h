#pragma once
#include "world/INavManager.h"
#include "world2d/Anchor2D.h"
#include "world2d/behaviour/BehaviourTree.h"

// What characters can be told to do: character.Execute(std::make_unique<Move>(path))
namespace Vaziza::VirtualWorld {

class Avatar2D;

// Something that takes time.
class AsyncNode : public BehaviourNode {
 protected:
  bool DoesCancel() const override { return true; }
  std::optional<Engine::Routine> Begin(Blackboard& blackboard) override { return Do(blackboard.Self); }
  virtual Engine::Routine Do(Character2D& self) = 0;
};

// Walks along a path, up from a seat if need be, and onto another one at its end.
class Move final : public AsyncNode {
 public:
  explicit Move(Ref<const INavPath> path, std::optional<Vector3> lastDirection = {}, Anchor2D* destination = nullptr,
                float stoppingDistance = 0.01f);

 private:
  Engine::Routine Do(Character2D& self) override;
  Engine::Routine JumpTo(Character2D& self, Vector3 end);
  Engine::Routine Enter(Character2D& self, Anchor2D& anchor);
  Engine::Routine Leave(Character2D& self, Vector3 position);

  const Ref<const INavPath> _path;
  std::optional<Vector3> _lastDirection;
  const Engine::Handle<Anchor2D> _destination;
  const float _stoppingDistance;
};

// Plays an animation of the character's own, or an emote, which is loaded first. One without a name fails, and one that
// can't be had fails for a minute: characters try again in every tick.
class Animate final : public AsyncNode {
 public:
  using Choice = std::function<std::string(Character2D&)>;
  struct Options {
    bool loop = false;
    bool wait = true;              // for its end
    bool firstTimeRandomStart = false;  // people who are there already don't begin together
    bool waitForIdleLoop = false;  // until the character is back in the pose from which the animation begins
  };
  Animate(Choice choice, Options options) : _choice(std::move(choice)), _options(options) {}
  Animate(std::string name, Options options)
      : Animate([name = std::move(name)](Character2D&) { return name; }, options) {}

 private:
  bool CheckConditions(Blackboard& blackboard) override;
  Engine::Routine Do(Character2D& self) override;
  const Choice _choice;
  const Options _options;
  bool _isRandomStart = false;
  std::string _missing;
  double _missingUntil = 0;
};

// Vanishes here and appears at another place, or in another room. Once it has begun nothing stops it.
class Teleport final : public AsyncNode {
 public:
  struct Destination {
    std::string RoomId, EntityId;  // the second is what it arrives at there
    Vector3 Position;              // in this room
  };
  Teleport(Destination destination, bool isInstant) : _destination(std::move(destination)), _isInstant(isInstant) {}

 private:
  Engine::Routine Do(Character2D& self) override;
  void Reset() override;
  const Destination _destination;
  const bool _isInstant;
  Engine::Handle<Avatar2D> _local;  // the user's; none: somebody else's
};

class Wait final : public AsyncNode {
 public:
  explicit Wait(float seconds) : _seconds(seconds) {}

 private:
  Engine::Routine Do(Character2D& self) override;
  const float _seconds;
};

// Does something at once, when its turn has come.
class Act final : public BehaviourNode {
 public:
  explicit Act(std::function<void()> action, bool cancels = false) : _action(std::move(action)), _cancels(cancels) {}

 private:
  bool DoesCancel() const override { return _cancels; }
  void Update(Blackboard&) override {
    Request(BehaviourStatus::Success);
    _action();
  }
  const std::function<void()> _action;
  const bool _cancels;
};

}  // namespace Vaziza::VirtualWorld
