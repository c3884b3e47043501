/*
 * Fills what rooms share about avatars: two item lists from built-in JSON files when the module
 * loads, and tuning values and sounds from a data reader.
 */
#include "world2d/AvatarManager.h"

#include "content/IFileManager.h"

namespace Vaziza::VirtualWorld {

MODULE_CLASS(AvatarManager)

Task<> AvatarManager::LoadAsync(Ref<AsyncContext>) {
  // Nothing is awaited between the two lists, so this never pauses with only one of them filled.
  auto& files = Module::Get<IFileManager>();
  _creatorItems = AvatarCreatorItems::Parse(files.ReadAllText("builtin:///cdn/creator-items.json"));
  _plazaItems = AvatarPlazaItems::Parse(files.ReadAllText("builtin:///cdn/plaza-items.json"));
  co_return;
}

void AvatarManager::ReadFields(Engine::DataReader& fields) {
  FIELDS(maxAvatarHeight, tileEdgePromotionOffset, chatBubbleDuration, chatBubbleMax, chatSentSound, chatReceivedSound,
         longInteractionDistance, timeBeforeLongPressVisuals, longPressDuration, longInteractionBounceDuration, bounces,
         bounciness, longInteractionFXInterval, walkSound, runSound, sitSound, jumpSound, jumpLandSound);
}

}  // namespace Vaziza::VirtualWorld
