#pragma once
#include "engine/scene/Node.h"

namespace Vaziza {

namespace Engine {
class NavMeshAgent;
}
class Character;
class CharacterRig;

// Something that a character does over time, and what it does next. Its character owns it and moves it on.
class CharacterTask {
 public:
  explicit CharacterTask(Character& character) : _character(character) {}
  virtual ~CharacterTask() = default;

  void Then(std::unique_ptr<CharacterTask> task);  // behind the last one
  std::unique_ptr<CharacterTask> TakeNext() { return std::move(_next); }
  bool Update(float seconds);  // starts it first; whether it is done
  void LateUpdate() { OnLateUpdate(); }
  void Cancel();  // it ends when it honours that; what comes next is dropped
  void Stop();    // at once

  bool IsCancelled() const { return _isCancelled; }
  bool IsDone() const { return _isDone; }
  bool IsRunning() const { return _isRunning; }

  virtual float DistanceToDestination() const { return 0; }
  virtual bool HasDestination() const { return false; }
  virtual Vector3 Destination() const;
  Vector3 GetFinalDestination() const;  // of all that follows
  float GetDistanceToFinalDestination() const;

 protected:
  virtual bool OnUpdate(float seconds) = 0;  // whether it is done
  virtual void OnLateUpdate() {}
  virtual void OnStart() {}
  virtual void OnFinish() {}
  virtual void OnCancel() {}

  Character& Self() const { return _character; }
  Engine::Node& Place() const;
  CharacterRig& Rig() const;
  Engine::NavMeshAgent* Agent() const;  // none: it walks straight ahead
  void EnableAgent() const;
  void DisableAgent() const;
  void PutDown(Vector3 position) const;  // on the ground, too, if it walks there

 private:
  Character& _character;
  std::unique_ptr<CharacterTask> _next;
  bool _isCancelled = false, _isDone = false, _isRunning = false;
};

}  // namespace Vaziza
