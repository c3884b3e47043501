/*
 * Turns the id of a profile background into what a scene can draw. An id that stands for a colour
 * gives a tint without a picture, and any other is looked up as a descriptor, whose picture is
 * loaded.
 */
#include "world2d/scenes/CharacterBackground.h"

#include "content/ImageAsset.h"
#include "device/PerformanceSettings.h"
#include "device/Screen.h"
#include "items/IDescriptors.h"
#include "items/ProfileBackground.h"

namespace Vaziza {

Task<Ref<const CharacterBackground>> CharacterBackground::LoadAsync(std::string id, std::optional<Vector2Int> size) {
  if (auto color = ProfileBackground::FindColor(id)) {
    co_return std::make_shared<CharacterBackground>(CharacterBackground{*color});
  }
  // An unknown colour ends here, instead of being looked up as a descriptor.
  if (id.starts_with(ProfileBackground::ColorPrefix)) {
    throw AssetNotFoundException(AssetType::CharacterBackground, id);
  }
  const auto background = co_await LoadDescriptor<ProfileBackground>(id);
  const int tier = Screen::DisplayResolutionTier();
  const auto url = background->GetAssetUrl(tier);
  if (url.empty()) throw Error(fmt::format("No AssetUrl defined for CharacterBackground: {}", id));
  // At lower quality the picture shrinks by the tier: 900 by 1600 at tier 3 becomes 300 by 533. A
  // side never falls below 1.
  if (size && PerformanceSettings::ProfileBackgroundRenderQuality <= ImageQuality::Standard) {
    size = Vector2Int{std::max(size->x / tier, 1), std::max(size->y / tier, 1)};
  }
  auto picture = co_await ImageAsset::LoadAsync(
      url, {.size = size, .resizeMode = ImageResizeMode::ScaleToFitWidth, .cropArea = ImageCropArea::Full});
  co_return std::make_shared<CharacterBackground>(CharacterBackground{.Picture = std::move(picture)});
}

}  // namespace Vaziza
