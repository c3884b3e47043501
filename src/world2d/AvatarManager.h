#pragma once
#include "avatar/NewcomerItems.h"
#include "device/audio/AudioShader.h"

namespace Vaziza::VirtualWorld {

// What all avatars in rooms have in common, and what newcomers find.
class AvatarManager final : public ModuleOf<AvatarManager> {
 public:
  float maxAvatarHeight = 2.25f;          // of an avatar, in world units
  float tileEdgePromotionOffset = 0.25f;  // how far somebody may stand over the edge of a tile and still belong to it
  float chatBubbleDuration = 14;          // seconds for which one can read what somebody said
  int chatBubbleMax = 3;                  // so many at once above each head
  Ref<AudioShader> chatSentSound, chatReceivedSound;

  // A long press on somebody lifts them so high, and lets them fall again.
  float longInteractionDistance = 0.75f;
  float timeBeforeLongPressVisuals = 0.1f;  // seconds, as all times here
  float longPressDuration = 0.3f;
  float longInteractionBounceDuration = 1;
  int bounces = 1;
  float bounciness = 2.5f;
  float longInteractionFXInterval = 0.1f;  // at least, between two sounds

  // What users hear of their own avatar.
  Ref<AudioShader> walkSound, runSound, sitSound, jumpSound, jumpLandSound;

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  const AvatarPlazaItems& PlazaItems() const { return _plazaItems; }
  const AvatarCreatorItems& CreatorItems() const { return _creatorItems; }

  static float MaxAvatarHeight() { return Settings().maxAvatarHeight; }
  static float TileEdgePromotionOffset() { return Settings().tileEdgePromotionOffset; }

  void ReadFields(Engine::DataReader& fields) override;

  static const AvatarManager& Settings() {
    static const AvatarManager defaults;
    return Instance() ? *Instance() : defaults;
  }

 private:
  AvatarPlazaItems _plazaItems;
  AvatarCreatorItems _creatorItems;
};

}  // namespace Vaziza::VirtualWorld
