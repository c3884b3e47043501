/*
 * Describes a piece of clothing or a pet as a CharacterPicture, which is then found or loaded. For
 * clothes, Make joins the piece, what is linked to it and, for a few types, parts of the usual
 * face; FindAsset and LoadAssetAsync both go through it and so ask for the same picture. Pets have
 * no quick way: their outfit is loaded first.
 */
#include "ui/images/ItemImageProviders.h"

#include "avatar/CharacterDescriptor.h"
#include "avatar/CharacterImageOptions.h"
#include "avatar/CharacterManager.h"
#include "avatar/CharacterPicture.h"
#include "avatar/CharacterSkeleton.h"
#include "avatar/ClothingDescriptor.h"
#include "avatar/Pet.h"
#include "items/IDescriptors.h"
#include "shop/ShopSignals.h"

namespace Vaziza::UI {

namespace {

// What says little by itself, like a nose, lies among the features of the usual face. There is no head around them: all
// pictures would look alike.
std::vector<ClothingType> FeaturesAround(ClothingType type) {
  using enum ClothingType;
  switch (type) {
    case Eyebrow: case Nose: return {Eye};
    case Blush: case Freckle: return {Eye, Nose};
    default: return {};
  }
}

std::vector<ClothingEntity> FaceFor(ClothingType type) {
  const auto wanted = FeaturesAround(type);
  const auto* characters = wanted.empty() ? nullptr : Module::TryGet<ICharacterManager>();
  std::vector<ClothingEntity> face;
  // Without a manager or skeleton the piece is drawn with no face around it.
  if (!characters || !characters->HumanoidSkeleton()) return face;
  // Only wanted types are kept from the default outfit: for a Freckle its Eye and Nose. Entries
  // without a descriptor at hand are skipped.
  for (auto& id : characters->HumanoidSkeleton()->DefaultOutfit()) {
    const auto descriptor = FindDescriptor<ClothingDescriptor>(id);
    if (!descriptor || descriptor->ClothingType == type) continue;
    if (std::ranges::find(wanted, descriptor->ClothingType) != wanted.end()) face.push_back({id});
  }
  return face;
}

}  // namespace

// --- Clothes

ClothingImageProvider::ClothingImageProvider(ClothingEntity piece, const ItemImageOptions& options)
    : ImageProvider(options.mask), _piece(std::move(piece)), _quality(options.quality), _colors(options.colors) {
  if (!_colors) return;
  _listening = Signal::AddListener<Signals::ClothingPaletteChanged>([this](const auto& signal) {
    // Compared by address: changes of other palettes do not concern this picture.
    if (signal.Palette == _colors.get()) Reload();
  });
}

CharacterPicture ClothingImageProvider::Make(std::span<const Ref<const ItemDescriptor>> descriptors) const {
  // The list must not be empty and must begin with the clothing itself, which decides face,
  // options, direction and rarity. The cast throws std::bad_cast for another type.
  const auto& clothing = dynamic_cast<const ClothingDescriptor&>(*descriptors[0]);
  std::vector<ClothingEntity> pieces;
  // Linked pieces are copies of _piece in which only the id differs.
  for (auto& descriptor : descriptors) pieces.emplace_back(_piece).DescriptorId = descriptor->Id;
  const auto face = clothing.IsHumanoid ? FaceFor(clothing.ClothingType) : std::vector<ClothingEntity>();
  pieces.insert(pieces.begin(), face.begin(), face.end());
  const bool isBehind = clothing.ClothingType == ClothingType::HairBack;
  return {.Outfit = {Outfit(std::move(pieces), nullptr, false), clothing.CharacterId},
          .Options = CharacterImageOptions::ForClothing(clothing.ClothingType, _quality),
          .Direction = isBehind ? IsoDirection::BackRight : IsoDirection::FrontRight,
          .Rarity = clothing.Rarity,
          .IsVibrant = true,
          .Colors = _colors};
}

Ref<ImageAsset> ClothingImageProvider::FindAsset() {
  const auto descriptor = _piece.Descriptor();
  auto linked = descriptor ? FindLinkedDescriptors(*descriptor) : std::nullopt;
  // No partial picture is made: null leaves it to LoadAssetAsync to wait for the descriptors.
  if (!linked) return nullptr;
  linked->insert(linked->begin(), descriptor);
  return Make(*linked).Find();
}

Task<Ref<ImageAsset>> ClothingImageProvider::LoadAssetAsync() {
  co_return co_await Make(co_await LoadWithLinked(_piece.DescriptorId)).LoadAsync();
}

// --- Pets

PetImageProvider::PetImageProvider(Ref<const PetEntity> pet, const ItemImageOptions& options)
    : ImageProvider(options.mask), _pet(std::move(pet)), _quality(options.quality) {}

// No larger than its place: there are no smaller copies of textures, and outlines would be ragged.
Ref<CharacterImageOptions> PetImageProvider::Options() const {
  auto preset = _quality > ImageQuality::High ? CharacterImageOptions::PetLarge() : CharacterImageOptions::PetThumbnail();
  // If the preset were 256 wide, a place of 120 by 80 would give a picture of 120 by 120, while
  // one of 300 by 80, or none yet, would keep the preset. The preset itself is copied, not
  // changed.
  const auto size = ImageSize();
  const int side = size ? std::max(size->x, size->y) : 0;
  if (side <= 0 || side >= preset->imageSize.x) return preset;
  auto fitting = std::make_shared<CharacterImageOptions>(*preset);
  fitting->imageSize = {side, side};
  return fitting;
}

Task<Ref<ImageAsset>> PetImageProvider::LoadAssetAsync() {
  // The initializers run in order, so Options reads the size of the element after the outfit has
  // been loaded.
  const CharacterPicture picture{.Outfit = co_await LoadOutfitAsync(_pet), .Options = Options()};
  co_return co_await picture.LoadAsync();
}

}  // namespace Vaziza::UI
