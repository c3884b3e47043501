#pragma once
#include "avatar/CharacterOutfit.h"
#include "avatar/IsoDirections.h"
#include "content/Asset.h"
#include "items/ItemTypes.h"

namespace Vaziza {

namespace Engine {
class RenderTexture;
class Texture;
}
class CharacterAnimation;
class CharacterAsset;
class CharacterImageOptions;
class ClothingPaletteMap;
class ImageAsset;

// A picture of an avatar or a pet: as its clothes were drawn, or in one moment of an animation.
//
//   CharacterPicture picture{{user->Outfit}, CharacterImageOptions::AvatarThumbnail()};
//   auto image = co_await picture.LoadAsync();
struct CharacterPicture {
  CharacterOutfit Outfit{};
  Ref<const CharacterImageOptions> Options{};
  IsoDirection Direction = IsoDirection::FrontRight;
  std::string Animation{};             // of its skeleton, or an emote; none: it stands as it was drawn
  float Time = 0;                      // seconds
  std::optional<Color> Background{};   // else that of the options
  std::optional<ItemRarity> Rarity{};  // drawn in its colours, where the skeleton has some
  bool IsVibrant = false, NoLightMode = false;
  Ref<const ClothingPaletteMap> Colors{};  // over those of the outfit
  std::set<uint64_t> Slots{};              // only these; none: all that are usually shown

  ObjectId CacheId() const;
  Ref<ImageAsset> Find() const;  // if somebody has asked for the same a short while ago
  Task<Ref<ImageAsset>> LoadAsync(bool lowPriority = false) const;

  // The area that the options show, in pixels of the skeleton, or all that is drawn. Without an animation it rests.
  static Ref<Engine::RenderTexture> Draw(Ref<const CharacterAsset> asset, Ref<const CharacterAnimation> animation,
                                         float time, bool isMirrored, const CharacterImageOptions& options,
                                         std::optional<Color> background = {});

 private:
  Task<std::unique_ptr<Asset>> MakeAsync(bool lowPriority) const;
  Task<Ref<Engine::Texture>> DrawFlat(bool& isComplete) const;
  Task<Ref<Engine::Texture>> DrawMoment(bool& isComplete) const;
};

}  // namespace Vaziza
