#include "ui/images/ItemImages.h"

#include "app/UIApplication.h"
#include "content/Images.h"
#include "core/Log.h"
#include "items/CurrencyDescriptor.h"
#include "items/IDescriptors.h"
#include "ui/images/PictureProviders.h"
#include "world2d/furniture/FurnitureImageProvider.h"

namespace Vaziza::UI {

using fbs::item::CurrencyType;
using fbs::item::GameItemType;

namespace {

void LoadTexture(UIImage& image, Ref<Engine::Texture> (*find)()) {
  image.Load(std::make_shared<TextureImageProvider>([find] { return Images::IsLoaded() ? find() : nullptr; }));
}

void LoadGiftPack(UIImage& image, std::string_view id) {  // others leave the picture as it is
  if (id == "paper") LoadTexture(image, &Images::PaperGiftBox);
  else if (id == "wood") LoadTexture(image, &Images::WoodGiftBox);
  else if (id == "bronze") LoadTexture(image, &Images::BronzeGiftBox);
  else if (id == "silver") LoadTexture(image, &Images::SilverGiftBox);
  else if (id == "gold") LoadTexture(image, &Images::GoldGiftBox);
  else if (id == "diamond") LoadTexture(image, &Images::DiamondGiftBox);
}

std::string ProfileBackgroundUrl(const ItemImageSource& item, const ItemImageOptions& options) {
  const bool isLarge = options.quality > ImageQuality::Standard || options.useLargeImageIfAvailable;
  if (!isLarge || item.DescriptorImageUrl.empty()) return isLarge ? "" : item.DescriptorThumbnailUrl;
  return fmt::format("{}@{}x", item.DescriptorImageUrl, UIApplication::DisplayResolutionTier());
}

}  // namespace

bool LoadDescriptorImage(UIImage& image, const ItemImageSource& item, const ItemImageOptions& options) {
  const bool isLarge = (options.quality > ImageQuality::Standard && options.quality != ImageQuality::SmallUI) ||
                       options.useLargeImageIfAvailable;
  const auto& url = isLarge ? item.DescriptorImageUrl : item.DescriptorThumbnailUrl;
  if (url.empty()) return false;
  image.Load(url, {.mask = options.mask});
  return true;
}

void LoadItemImage(UIImage& image, const ItemImageSource& item, const ItemImageOptions& options) {
  if (item.Type != GameItemType::ProfileBackground && LoadDescriptorImage(image, item, options)) return;
  auto load = [&](std::string_view source) { image.Load(std::string(source), {.mask = options.mask}); };
  switch (item.Type) {
    case GameItemType::Gold: return load(Images::GoldRegularAsset);
    case GameItemType::Bubbles: return load(Images::BubblesRegularAsset);
    case GameItemType::LuckyTokens: return load(Images::LuckyTokenRegularAsset);
    case GameItemType::PromoTokens: return load(Images::PromoTokenRegularAsset);
    case GameItemType::Cash: return LoadTexture(image, &Images::Cash);
    default: break;
  }
  if (!item.ImageUrl.empty()) return image.Load(item.ImageUrl);
  switch (item.Type) {
    case GameItemType::Grab: return load(Images::GrabTokenRegularAsset);
    case GameItemType::RudAdezAdadu: return load(Images::ZazedudRegularAsset);
    case GameItemType::RoomBoostTokens: return load(Images::RoomBoostTokenRegularAsset);
    case GameItemType::RoomVoiceTokens: return load(Images::RoomVoiceTokenRegularAsset);
    case GameItemType::QuillCoins: return LoadTexture(image, &Images::QuillCoins);
    case GameItemType::GiftPack: return LoadGiftPack(image, item.Id);
    case GameItemType::Emote:
      return load(options.quality < ImageQuality::High ? item.DescriptorThumbnailUrl : item.DescriptorImageUrl);
    case GameItemType::ProfileBackground: return load(ProfileBackgroundUrl(item, options));
    case GameItemType::Furniture:
      return image.Load(std::make_shared<FurnitureImageProvider>(item.Id, VirtualWorld::FurniturePicture(), options.mask));
    case GameItemType::Clothing:
    case GameItemType::Pet:
      if (item.Draw) image.Load(item.Draw(options.quality, options.mask));
      return;
    default: return;
  }
}

void ApplyTypeSpecificOptions(UIImage& image, GameItemType type, std::optional<bool> isOnHeadItem) {
  const bool isBackground = type == GameItemType::ProfileBackground;
  auto& style = image.Style();
  const float radius = isBackground ? 8 : 0;
  style.SetBorderTopLeftRadius(radius);
  style.SetBorderTopRightRadius(radius);
  style.SetBorderBottomRightRadius(radius);
  style.SetBorderBottomLeftRadius(radius);
  style.SetOverflow(isBackground ? Engine::Overflow::Hidden : Engine::Overflow::Visible);
  image.SetScaling(isBackground ? Engine::ScaleMode::ScaleAndCrop : Engine::ScaleMode::ScaleToFit);
  if (isOnHeadItem) image.EnableInClassList("item-image-on-head-item", *isOnHeadItem);
  image.EnableInClassList("item-image-profile-background-item", isBackground);
}

void LoadCurrency(UIImage& image, CurrencyType type, const std::string& customCurrencyId,
                  std::optional<ImageMask> mask) {
  if (type != CurrencyType::CustomCurrency) {
    return image.Load(std::make_shared<TextureImageProvider>(
        [type] { return Images::IsLoaded() ? Images::CurrencyThumbnail(type) : nullptr; }));
  }
  image.Load(
      [id = customCurrencyId]() -> Task<std::string> {
        try {
          co_return (co_await LoadDescriptor<CurrencyDescriptor>(id))->ThumbnailUrl;
        } catch (const std::exception&) {
          Log::Warning("Missing descriptor for custom currency: {}", id);
          co_return "";
        }
      },
      {.mask = mask});
}

}  // namespace Vaziza::UI
