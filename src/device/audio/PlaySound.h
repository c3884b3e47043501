#pragma once
#include "device/audio/Sounds.h"

namespace Vaziza::UI {

// The sounds of widgets: PlaySound(Sounds::ToggleOn()). Silent as long as there are none.
inline void PlaySound(const Ref<AudioShader>& sound) {
  if (sound) sound->Play();
}

}  // namespace Vaziza::UI
