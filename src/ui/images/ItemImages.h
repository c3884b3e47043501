#pragma once
#include "content/ImageQuality.h"
#include "ui/images/UIImage.h"

// The pictures of what users own, win and pay with.
namespace Vaziza {

class ClothingPaletteMap;
class GameItem;

namespace UI {

struct ItemImageOptions {
  ImageQuality quality = ImageQuality::Standard;
  bool useLargeImageIfAvailable = false;
  std::optional<ImageMask> mask{};

  // These concern clothes, furniture and pets that have to be drawn.
  Ref<const ClothingPaletteMap> colors{};
  uint32_t styleIndex = 0;
  bool isVibrant = false, noLightMode = false;
  bool useHeadFrameForOnHeadItems = false, hideHeadFlesh = false;
};

// Backgrounds of profiles fill the element, everything else lies in it. Nothing changes if there is no picture.
void LoadItemImage(UIImage& image, const GameItem& item, const ItemImageOptions& options = {});
void LoadCurrency(UIImage& image, fbs::item::CurrencyType type, const std::string& customCurrencyId = {},
                  std::optional<ImageMask> mask = {});

}  // namespace UI

}  // namespace Vaziza
