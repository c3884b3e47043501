#pragma once
#include "core/signals/Types.h"

namespace Vaziza {

class ImageAsset;

// What is behind somebody in a scene of their own: a colour, or a picture.
struct CharacterBackground {
  Color Tint = Color::White();  // of the picture, or all there is
  Ref<ImageAsset> Picture{};    // may be none

  // That of a profile, by its id. The size is that of the element which shows it, in pixels.
  static Task<Ref<const CharacterBackground>> LoadAsync(std::string id, std::optional<Vector2Int> size = {});
};

}  // namespace Vaziza
