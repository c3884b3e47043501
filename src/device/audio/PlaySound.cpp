/*
 * Plays a sound by its name, with the shader loaded from sounds/ at the first use and kept for
 * later ones.
 */
#include "device/audio/PlaySound.h"

#include "core/Log.h"
#include "device/audio/AVManager.h"

namespace Vaziza::UI {

static Ref<AudioShader> Read(const std::string& name) {
  try {
    return Engine::DataAsset::Load<AudioShader>("sounds/" + name);
  } catch (const Error& error) {
    Log::Error("PlaySound: {}", error.Message());
    return nullptr;
  }
}

void PlaySound(const std::string& name) {
  if (!AVManager::Instance()) return;
  static auto* known = new std::map<std::string, Ref<AudioShader>>;  // each is read once
  const auto found = known->find(name);
  // A failed load is kept as null, so it is logged once and not tried again.
  PlaySound(found != known->end() ? found->second : known->emplace(name, Read(name)).first->second);
}

}  // namespace Vaziza::UI
