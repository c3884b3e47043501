#pragma once
#include "avatar/ColorId.h"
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
  Ref<const ClothingPaletteMap> colors{};  // of clothes that have to be drawn; none: their own
  ColorId color = ColorId::NotChosen;      // of clothes that are shown as they are worn
  uint32_t styleIndex = 0;                 // of clothes that have several
};

// Backgrounds of profiles fill the element, everything else lies in it. Nothing changes if there is no picture.
void LoadItemImage(UIImage& image, const GameItem& item, const ItemImageOptions& options = {});
void LoadCurrency(UIImage& image, fbs::item::CurrencyType type, const std::string& customCurrencyId = {},
                  std::optional<ImageMask> mask = {});

}  // namespace UI

}  // namespace Vaziza
