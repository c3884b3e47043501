#pragma once
#include "content/ImageQuality.h"
#include "ui/images/UIImage.h"

// The pictures of what users own, win and pay with.
namespace Vaziza::UI {

// What a picture of an item can be made from, of whatever kind the item is.
struct ItemImageSource {
  fbs::item::GameItemType Type{};
  std::string Id{};
  std::string ImageUrl{};  // the item's own
  std::string DescriptorImageUrl{}, DescriptorThumbnailUrl{};  // of all items like it
  // Clothing and pets can be drawn. None for the others, and where nobody can do it.
  std::function<Ref<ImageProvider>(ImageQuality quality, std::optional<ImageMask> mask)> Draw{};
};

struct ItemImageOptions {
  ImageQuality quality = ImageQuality::Standard;
  bool useLargeImageIfAvailable = false;
  std::optional<ImageMask> mask{};
};

void LoadItemImage(UIImage& image, const ItemImageSource& item, const ItemImageOptions& options = {});
// False if there is no address: then the element stays as it is.
bool LoadDescriptorImage(UIImage& image, const ItemImageSource& item, const ItemImageOptions& options = {});
// Backgrounds of profiles fill the element, everything else lies in it.
void ApplyTypeSpecificOptions(UIImage& image, fbs::item::GameItemType type, std::optional<bool> isOnHeadItem = {});

void LoadCurrency(UIImage& image, fbs::item::CurrencyType type, const std::string& customCurrencyId = {},
                  std::optional<ImageMask> mask = {});

}  // namespace Vaziza::UI
