#pragma once
#include "avatar/Look.h"

namespace Vaziza::UI {

class UIImage;

// Somebody in one moment of a movement, from the hips up: who says something on a card.
void LoadSpeaker(UIImage& image, Outfit outfit, const std::optional<Pose>& pose);
// On a card that is narrower than usual they are smaller: the words need their part.
void FitSpeaker(UIImage& image, Engine::VisualElement& card);

}  // namespace Vaziza::UI
