/*
 * Binds images for Lua scripts and loads pictures of items, outfits or CDN URLs into them. For an
 * item, the category decides: some have a fixed picture that loads at once, the others ask
 * ItemRequests to run LoadItem. As the descriptor arrives later, a Waiting records the state of
 * the image at the time of asking, and LoadItem compares it before it shows anything. Outfits are
 * drawn by a provider that is made for each call.
 */
#include "avatar/CharacterImageOptions.h"
#include "avatar/CharacterPicture.h"
#include "avatar/ClothingDescriptor.h"
#include "bindings/widgets/Disposal.h"
#include "content/Images.h"
#include "core/Log.h"
#include "engine/MissingArgument.h"
#include "items/ClothingPaletteMap.h"
#include "items/GameItem.h"
#include "items/IDescriptors.h"
#include "items/Item.h"
#include "scripting/Binding.h"
#include "scripting/WorldElements.h"
#include "ui/images/CharacterPictureProvider.h"
#include "ui/images/ItemImages.h"
#include "ui/images/UIImage.h"
#include "world3d/ScriptRequests.h"

namespace Vaziza::Lua {

namespace {

using UI::UIImage;

// An empty picture means that the item has to be looked up by its id.
struct Category {
  std::string_view name;
  GameItemType type;
  std::string_view picture = {};  // of what everybody knows
};
// Names must be in lower case, since the script's category is lowered before the search; one with
// a capital would not be found.
constexpr Category Categories[] = {{"avatar_item", GameItemType::Clothing},
                                   {"emote", GameItemType::Emote},
                                   {"collectible", GameItemType::Collectible},
                                   {"furniture", GameItemType::Furniture},
                                   {"gems", GameItemType::Gold, Images::GoldRegularAsset},
                                   {"pops", GameItemType::Bubbles, Images::BubblesRegularAsset},
                                   {"gacha_tokens", GameItemType::Grab, Images::GrabTokenRegularAsset},
                                   {"lucky_tokens", GameItemType::LuckyTokens, Images::LuckyTokenRegularAsset}};

// An image that waits for an item: rows of lists are told of the next one before the last is there.
struct Waiting {
  // Held weakly, so a request under way does not keep an image alive that the script has let go.
  std::weak_ptr<UIImage> image;
  // A strong reference, so the address of this provider cannot be reused while LoadItem still has
  // to compare it.
  Ref<UI::ImageProvider> earlier;
  Ref<int> asked;  // how often it was told of one
  // Making a Waiting counts the request: the first gets 1, the second 2, and the first then sees 2
  // in the counter and gives way. This field must stay below asked, as members are set in the
  // order they are declared. Copies keep their number and do not count again.
  int number = ++*asked;
};

// Nothing changes if there is no such item, or if the image shows something else by then, or is to.
Task<> LoadItem(Waiting waiting, GameItemType type, std::string id, ColorId color) {
  const auto descriptor = co_await LoadDescriptor<ItemDescriptor>(std::move(id));
  // Locked after the wait and not before, so the image can go away in the meantime.
  const auto image = waiting.image.lock();
  const auto item = GameItem::Of(descriptor, ItemStack());
  // The type is compared as well: the id of a piece of furniture asked for as an emote shows
  // nothing.
  if (!image || image->Provider() != waiting.earlier || *waiting.asked != waiting.number || item->Type != type) co_return;
  auto colors = std::make_shared<ClothingPaletteMap>();
  // The colour is entered under the clothing type, so for other items the map stays empty and the
  // colour has no effect.
  if (auto* clothing = dynamic_cast<const ClothingDescriptor*>(descriptor.get())) {
    colors->SetNoNotify(clothing->ClothingType, color);
  }
  UI::LoadItemImage(*image, *item, {.colors = colors});
}

void LoadItemPreview(Ref<UIImage> image, std::string category, std::string id, std::optional<int> color) {
  // Comes before the search, so gems also need an id that is not empty, although their picture
  // does not depend on it.
  if (category.empty() || id.empty()) return;
  const auto* found = std::ranges::find(Categories, ToLower(category), &Category::name);
  if (found == std::end(Categories)) {
    return Log::Error("Image.Load does not support item type: \"{}\"", category);
  }
  if (!found->picture.empty()) return image->Load(std::string(found->picture));
  // A reference, so the counter made on first use is found again by the next call.
  auto& asked = KeptAs<Ref<int>>("items asked for");
  if (!asked) asked = std::make_shared<int>();
  // The Waiting is made here, when the script asks, and not when the request runs, so the numbers
  // follow the order of the calls. A missing colour is passed as -1.
  ScriptWorld::Here().Part<ItemRequests>().Ask(
      [waiting = Waiting{image, image->Provider(), asked}, type = found->type, id, color] {
        return LoadItem(waiting, type, id, color.value_or(-1));
      });
}

class OutfitImageProvider final : public CharacterPictureProvider {  // its image has a class for what it shows
 public:
  OutfitImageProvider(CharacterPicture picture, std::string type)
      : CharacterPictureProvider(std::move(picture)), _type(std::move(type)) {}

 private:
  // The view points into _type, so it is valid for as long as the provider lives.
  std::string_view ClassName() const override { return _type; }
  const std::string _type;
};

void LoadOutfitPreview(UIImage& image, Ref<CharacterOutfit> outfit, std::optional<std::string> type,
                       std::optional<int> quality) {
  if (!outfit) throw Engine::MissingArgument("outfit");
  const auto shown = type.value_or("character");
  // Quality matters for pets alone: 6 and above give the large picture, 5, 3 or nothing the
  // thumbnail. Any type other than "pet" gets the avatar options, but still passes its own name on
  // as the class.
  const bool isPet = shown == "pet", isLarge = quality.value_or(3) > 5;
  image.Load(std::make_shared<OutfitImageProvider>(
      CharacterPicture{.Outfit = *outfit,
                       .Options = !isPet    ? CharacterImageOptions::AvatarThumbnail()
                                  : isLarge ? CharacterImageOptions::PetLarge()
                                            : CharacterImageOptions::PetThumbnail(),
                       .Background = Color::Clear()},
      shown));
}

const Bound image = Bind<UIImage, Engine::Image>("UIImage")
    .New<[] { return WorldElements::Here().Make<UIImage>(); }>()
    .Method<"Dispose", &DisposeElement>()
    .Method<"LoadFromCdnUrl", [](UIImage& image, OrNil<std::string> url) {
      // OrNil lets a nil URL get this far, where it raises an error and leaves the image as it
      // was.
      if (!url) throw NullUse();
      image.LoadFromCdnUrl(*url);
    }>()
    .Method<"LoadItemPreview", &LoadItemPreview>().Method<"LoadOutfitPreview", &LoadOutfitPreview>()
    .Method<"ShowLoadingIndicator", &UIImage::ShowLoadingIndicator>();

}  // namespace

}  // namespace Vaziza::Lua
