/*
 * Starts the sounds for the steps of a box's animation. Single sounds are started and forgotten,
 * while the source of a loop is kept in _loopSource, so that StopLoop can give it back.
 */
#include "device/audio/GrabSounds.h"

#include "device/audio/AVManager.h"

namespace Vaziza {

void GrabSoundSet::ReadFields(Engine::DataReader& fields) {
  FIELDS(ballBounce, commonSpawn, commonSelect, commonOpen, commonSpin, epicSpawn, epicLoop, epicSelect, epicOpen,
         epicShake, epicSpin, legendarySpawn, legendaryLoop, legendarySelect, legendaryCrackedLoop, legendaryOpen,
         legendaryCrack, legendarySpin);
}

void GrabSounds::Play(const Ref<AudioShader>& sound) {
  if (auto* manager = AVManager::Instance()) manager->PlaySound(sound);
}
void GrabSounds::Loop(const Ref<AudioShader>& sound) {
  // The kept source is overwritten, not stopped: if a loop is running, StopLoop has to come first,
  // or it can no longer be reached.
  if (auto* manager = AVManager::Instance()) _loopSource = manager->PlaySound(sound, 1, 1, true);
}
void GrabSounds::StopLoop() {
  if (auto* manager = AVManager::Instance()) manager->StopAudioSource(_loopSource);
  _loopSource = nullptr;
}

void GrabSounds::Common_Open() {
  Play(_sounds->commonOpen);
  Play(_sounds->commonSpin);
}
void GrabSounds::Epic_Open() {
  StopLoop();
  Play(_sounds->epicOpen);
  Play(_sounds->epicSpin);
}
// Swaps the loop for the cracked one, which runs until Legendary_Open, StopLoop or disabling.
void GrabSounds::Legendary_Crack() {
  StopLoop();
  Play(_sounds->legendaryCrack);
  Loop(_sounds->legendaryCrackedLoop);
}
void GrabSounds::Legendary_Open() {
  StopLoop();
  Play(_sounds->legendaryOpen);
  Play(_sounds->legendarySpin);
}

}  // namespace Vaziza
