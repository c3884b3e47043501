/*
 * Takes one task of a character's chain through start, update and finish, and can end it early.
 * Update drives it; Cancel marks it and drops what follows, while Stop also finishes a running one
 * on the spot. Flags hold the stage, so OnFinish comes once, and only for a task that was started.
 */
#include "world3d/characters/CharacterTask.h"

#include "core/Log.h"
#include "engine/navigation/NavMeshAgent.h"
#include "world3d/characters/Character.h"

namespace Vaziza {

void CharacterTask::Then(std::unique_ptr<CharacterTask> task) {
  auto* last = this;
  while (last->_next) last = last->_next.get();
  // The refused task is destroyed on return, since this method owns it.
  if (last->_isCancelled) return Log::Warning("Cannot set next task on a cancelled task");
  last->_next = std::move(task);
}

bool CharacterTask::Update(float seconds) {
  if (_isDone) return true;
  if (!_isRunning) {
    // Cancelled before its first update, it ends in this one with neither OnStart nor OnFinish.
    if (_isCancelled) {
      _isDone = true;
    } else {
      _isRunning = true;
      OnStart();
    }
  }
  // _isDone is read after OnUpdate, so a Stop from within OnUpdate still counts.
  _isDone = OnUpdate(seconds) || _isDone;
  if (!_isDone) return false;
  if (std::exchange(_isRunning, false)) OnFinish();
  return true;
}

void CharacterTask::Cancel() {
  // The flag is set before OnCancel runs, so a Cancel from in there returns here.
  if (std::exchange(_isCancelled, true)) return;
  if (auto next = std::exchange(_next, nullptr)) next->Cancel();
  OnCancel();
}

void CharacterTask::Stop() {
  Cancel();
  if (!std::exchange(_isRunning, false)) return;
  _isDone = true;
  OnFinish();
}

Vector3 CharacterTask::Destination() const { return Place().Position(); }

Vector3 CharacterTask::GetFinalDestination() const {
  const CharacterTask* last = nullptr;
  for (auto* task = this; task; task = task->_next.get()) {
    if (task->HasDestination()) last = task;
  }
  return last ? last->Destination() : Place().Position();
}

float CharacterTask::GetDistanceToFinalDestination() const {
  float distance = 0;
  for (auto* task = this; task; task = task->_next.get()) {
    if (task->HasDestination()) distance += task->DistanceToDestination();
  }
  return distance;
}

Engine::Node& CharacterTask::Place() const { return _character.Owner(); }
CharacterRig& CharacterTask::Rig() const { return _character.Rig(); }
Engine::NavMeshAgent* CharacterTask::Agent() const { return _character.Agent(); }

void CharacterTask::EnableAgent() const {
  auto* agent = Agent();
  if (!agent || agent->IsEnabled()) return;
  // Read before enabling, so that the agent is warped to where the character stood, whatever
  // enabling does to the place.
  const auto position = Place().Position();
  agent->SetEnabled(true);
  agent->Warp(position);
}

void CharacterTask::DisableAgent() const {
  if (auto* agent = Agent()) agent->SetEnabled(false);
}

void CharacterTask::PutDown(Vector3 position) const {
  Place().SetPosition(position);
  if (auto* agent = Agent(); agent && agent->IsEnabled()) agent->Warp(position);
}

}  // namespace Vaziza
