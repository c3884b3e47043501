/*
 * Finds or loads the asset of a picture, after giving it the size of the image if its options name
 * none. While the picture or the needed size is unknown, both ways give null.
 */
#include "ui/images/CharacterPictureProvider.h"

#include "avatar/CharacterImageOptions.h"

namespace Vaziza {

std::optional<CharacterPicture> CharacterPictureProvider::SizedPicture() const {
  auto picture = Picture();
  if (!picture || picture->Options->imageSize != Vector2Int()) return picture;
  const auto size = ImageSize();
  if (!size) return std::nullopt;
  // Options are shared between pictures, so the size goes into a copy and the others keep theirs
  // unset.
  auto options = std::make_shared<CharacterImageOptions>(*picture->Options);
  options->imageSize = *size;
  picture->Options = std::move(options);
  return picture;
}

Ref<ImageAsset> CharacterPictureProvider::FindAsset() {
  const auto picture = SizedPicture();
  return picture ? picture->Find() : nullptr;
}

Task<Ref<ImageAsset>> CharacterPictureProvider::LoadAssetAsync() {
  const auto picture = SizedPicture();
  co_return picture ? co_await picture->LoadAsync(_lowPriority) : nullptr;
}

}  // namespace Vaziza
