#include "world2d/AvatarManager.h"

#include "app/audio/AudioShader.h"

namespace Vaziza::VirtualWorld {

MODULE_CLASS(AvatarManager)

void AvatarManager::ReadFields(Engine::DataReader& fields) {
  FIELDS(maxAvatarHeight, tileEdgePromotionOffset, chatBubbleDuration, chatBubbleMax, chatSentSound, chatReceivedSound,
         longInteractionDistance, timeBeforeLongPressVisuals, longPressDuration, longInteractionBounceDuration, bounces,
         bounciness, longInteractionFXInterval);
}

}  // namespace Vaziza::VirtualWorld
