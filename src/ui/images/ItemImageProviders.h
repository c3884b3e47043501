/*
 * Two kinds of providers for items that are drawn from their parts: each keeps its item and
 * quality from the constructor and describes the picture when ImageProvider asks for it. Clothes
 * may be found at once and are reloaded when their palette changes, while pets go through loading.
 */
#pragma once
#include "items/ClothingEntity.h"
#include "ui/images/ImageProvider.h"
#include "ui/images/ItemImages.h"

namespace Vaziza {

class CharacterImageOptions;
class PetEntity;
struct CharacterPicture;
struct ItemDescriptor;

namespace UI {

// A piece of clothing by itself, with all that is linked to it.
class ClothingImageProvider final : public ImageProvider {
 public:
  ClothingImageProvider(ClothingEntity piece, const ItemImageOptions& options);

 private:
  std::string_view ClassName() const override { return "clothing"; }
  std::string ObjectName() const override { return _piece.DescriptorId; }
  Ref<ImageAsset> FindAsset() override;
  Task<Ref<ImageAsset>> LoadAssetAsync() override;
  CharacterPicture Make(std::span<const Ref<const ItemDescriptor>> descriptors) const;

  const ClothingEntity _piece;
  const ImageQuality _quality;
  const Ref<const ClothingPaletteMap> _colors;
  // For the palette only; the base class has a private member of the same name for its own
  // listeners.
  Connection _listening;
};

class PetImageProvider final : public ImageProvider {
 public:
  PetImageProvider(Ref<const PetEntity> pet, const ItemImageOptions& options);

 private:
  std::string_view ClassName() const override { return "pet"; }
  Task<Ref<ImageAsset>> LoadAssetAsync() override;
  // The picture is made to fit the element, so a new size needs a new one.
  bool NeedsReloadOnRootGeometryChange() const override { return true; }
  Ref<CharacterImageOptions> Options() const;

  const Ref<const PetEntity> _pet;
  const ImageQuality _quality;
};

}  // namespace UI

}  // namespace Vaziza
