#pragma once
#include "avatar/Look.h"

namespace Vaziza::UI {

class UIImage;

// Somebody in one moment of a movement, from the hips up: who says something on a card.
void LoadSpeaker(UIImage& image, Outfit outfit, const std::optional<Pose>& pose);

}  // namespace Vaziza::UI
