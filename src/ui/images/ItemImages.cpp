/*
 * Chooses where the picture of an item comes from and binds a fitting source to the element.
 * LoadItemImage tries the address of the descriptor, fixed pictures of some types, the address in
 * the item itself, then what the type calls for, and at last LoadCurrency. The first that fits
 * ends the search, so the order of these steps decides what is seen.
 */
#include "ui/images/ItemImages.h"

#include "avatar/Pet.h"
#include "content/Images.h"
#include "core/Log.h"
#include "device/Screen.h"
#include "items/CurrencyDescriptor.h"
#include "items/GameItem.h"
#include "items/IDescriptors.h"
#include "items/ProfileBackground.h"
#include "social/User.h"
#include "ui/images/AvatarImages.h"
#include "ui/images/FurnitureImageProvider.h"
#include "ui/images/ItemImageProviders.h"
#include "ui/images/PictureProviders.h"

namespace Vaziza::UI {

namespace {

void LoadTexture(UIImage& image, Ref<Engine::Texture> (*find)()) {
  // The getter is wrapped and not called here, so an element can be bound before Images is loaded;
  // until then the result is null.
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

std::string AddressOf(const ItemDescriptor& descriptor, const ItemImageOptions& options) {
  // SmallUI is named apart so that the comparison cannot count it as large.
  // useLargeImageIfAvailable wins over any quality.
  const bool isLarge = options.useLargeImageIfAvailable ||
                       (options.quality > ImageQuality::Standard && options.quality != ImageQuality::SmallUI);
  // An empty address is returned as it is, with no look at ImageUrl; LoadItemImage takes it as
  // none and goes on.
  if (!isLarge) return descriptor.ThumbnailUrl;
  const auto* background = dynamic_cast<const ProfileBackground*>(&descriptor);
  return background ? background->GetImageUrl(Screen::DisplayResolutionTier()) : descriptor.ImageUrl;
}

void ApplyTypeSpecificOptions(UIImage& image, const GameItem& item) {
  const bool isBackground = item.Type == GameItemType::ProfileBackground;
  // Everything here is written in both cases, because the element may have shown another item
  // before: Null takes back the color of an earlier background.
  image.SetScaling(isBackground ? Engine::ScaleMode::ScaleAndCrop : Engine::ScaleMode::ScaleToFit);
  image.EnableInClassList("item-image-background", isBackground);
  const auto color = isBackground ? ProfileBackground::FindColor(item.Id) : std::nullopt;
  image.Style().SetBackgroundColor(color ? Engine::StyleColor(*color) : Engine::StyleKeyword::Null);
}

}  // namespace

void LoadItemImage(UIImage& image, const GameItem& item, const ItemImageOptions& options) {
  const auto descriptor = item.Descriptor();
  ApplyTypeSpecificOptions(image, item);
  // Captures by reference, so it must not be kept beyond this call.
  auto load = [&](std::string source) { image.Load(std::move(source), {.mask = options.mask}); };
  const auto address = descriptor ? AddressOf(*descriptor, options) : "";
  if (!address.empty()) return load(address);
  // These types come before the item's own ImageUrl, those of the second switch after it: Gold
  // with such an address still gets the fixed picture, Grab gets the one at the address.
  switch (item.Type) {
    case GameItemType::Gold: return load(std::string(Images::GoldRegularAsset));
    case GameItemType::Bubbles: return load(std::string(Images::BubblesRegularAsset));
    case GameItemType::LuckyTokens: return load(std::string(Images::LuckyTokenRegularAsset));
    case GameItemType::PromoTokens: return load(std::string(Images::PromoTokenRegularAsset));
    case GameItemType::Cash: return LoadTexture(image, &Images::Cash);
    default: break;
  }
  if (!item.ImageUrl.empty()) return load(item.ImageUrl);
  switch (item.Type) {
    case GameItemType::Grab: return load(std::string(Images::GrabTokenRegularAsset));
    case GameItemType::RudAdezAdadu: return load(std::string(Images::ZazedudRegularAsset));
    case GameItemType::RoomBoostTokens: return load(std::string(Images::RoomBoostTokenRegularAsset));
    case GameItemType::RoomVoiceTokens: return load(std::string(Images::RoomVoiceTokenRegularAsset));
    case GameItemType::QuillCoins: return LoadTexture(image, &Images::QuillCoins);
    case GameItemType::GiftPack: return LoadGiftPack(image, item.Id);
    case GameItemType::Furniture:
      return image.Load(
          std::make_shared<FurnitureImageProvider>(item.Id, VirtualWorld::FurniturePicture(), options.mask));
    case GameItemType::Clothing:
      return image.Load(std::make_shared<ClothingImageProvider>(
          ClothingEntity::Of(item, options.styleIndex).WithColor(options.color), options));
    case GameItemType::Pet:
      return image.Load(std::make_shared<PetImageProvider>(
          std::make_shared<const PetEntity>(item.Id, item.PetInfo, item.Metadata, item.IsAccountBound), options));
    case GameItemType::Emote:  // seen on oneself
      // Without a local user the element stays as it is.
      if (auto& self = User::Local()) image.Load(AvatarImages::MakeEmote(self, item.Id));
      return;
    default: break;
  }
  // Types that map to no currency leave the element unchanged. The id counts only for
  // CustomCurrency.
  if (const auto currency = ToCurrencyType(item.Type)) LoadCurrency(image, *currency, item.Id, options.mask);
}

void LoadCurrency(UIImage& image, CurrencyType type, const std::string& customCurrencyId,
                  std::optional<ImageMask> mask) {
  if (type != CurrencyType::CustomCurrency) {
    return image.Load(std::make_shared<TextureImageProvider>(
        [type] { return Images::IsLoaded() ? Images::CurrencyThumbnail(type) : nullptr; }));
  }
  // The address is known only once the descriptor is there, so the element gets a task that finds
  // it. The id is copied into the closure, since the caller's string may be gone by the time it is
  // needed.
  image.Load(
      [id = customCurrencyId]() -> Task<std::string> {
        try {
          co_return (co_await LoadDescriptor<CurrencyDescriptor>(id))->ThumbnailUrl;
        } catch (const std::exception&) {
          Log::Warning("Missing descriptor for custom currency: {}", id);
          // A descriptor that cannot be loaded ends as an empty address and not as an exception.
          co_return "";
        }
      },
      {.mask = mask});
}

}  // namespace Vaziza::UI
