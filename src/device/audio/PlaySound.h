#pragma once
#include "device/audio/Sounds.h"

namespace Vaziza::UI {

// The sounds of widgets: PlaySound(Sounds::ToggleOn()). Silent as long as there are none.
inline void PlaySound(const Ref<AudioShader>& sound) {
  if (sound) sound->Play();
}

// Those of a single page, by their file: PlaySound("shop/Bought") is assets/sounds/shop/Bought.json.
void PlaySound(const std::string& name);

}  // namespace Vaziza::UI
