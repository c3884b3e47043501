#pragma once
#include "avatar/CharacterOutfit.h"
#include "avatar/Look.h"

namespace Vaziza {

namespace Engine {
class RenderTexture;
}
class CharacterAnimation;
class CharacterAsset;
class CharacterImageOptions;

// One moment of a character as a picture, drawn as in rooms.
class CharacterPicture {
 public:
  // The area that the options show, in pixels of the skeleton, or all that is drawn. Without an animation it rests.
  static Ref<Engine::RenderTexture> Draw(Ref<const CharacterAsset> asset, Ref<const CharacterAnimation> animation,
                                         float time, bool isMirrored, const CharacterImageOptions& options);
};

}  // namespace Vaziza
