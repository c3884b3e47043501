/*
 * Reads how pictures are drawn from data assets and gives each asset an id hashed from its name.
 * Presets are loaded by name on first use and then kept.
 */
#include "avatar/CharacterImageOptions.h"

#include "core/HashBuilder.h"

namespace Vaziza {

void CharacterImageShadowOptions::ReadFields(Engine::DataReader& fields) {
  FIELDS(offset, color, scale, blurRadius, blurIterations, blurDownSample);
}

void CharacterImageShadowOptions::OnEnabled() {
  // The prefix keeps this id apart from that of picture options with the same name.
  id = ObjectId::FromHash(HashBuilder::Create().AddString("CharacterImageShadowOptions.").AddString(Name()).ToHash());
}

void CharacterImageOptions::ReadFields(Engine::DataReader& fields) {
  FIELDS(imageSize, frame, standsOnEdge, defaultBackgroundColor, shadow, clothingQuality, hiddenAttachments);
}

void CharacterImageOptions::OnEnabled() {
  auto hash = HashBuilder::Create().AddString("CharacterImageOptions.").AddString(Name());
  // The shadow's id must be set by now. Only names are hashed: new values under an old name keep
  // the id.
  if (shadow) shadow->id.AddTo(hash);
  id = ObjectId::FromHash(hash.ToHash());
}

Ref<CharacterImageOptions> CharacterImageOptions::Preset(const std::string& name) {
  static auto* presets = new std::map<std::string, Ref<CharacterImageOptions>>;
  // An entry that is still empty is loaded again at the next call.
  auto& preset = (*presets)[name];
  if (!preset) preset = Engine::DataAsset::Load<CharacterImageOptions>(fmt::format("character-images/{}Options", name));
  return preset;
}

Ref<CharacterImageOptions> CharacterImageOptions::ForClothing(ClothingType type, ImageQuality quality) {
  // The first match wins. Earrings in Ultra give "ClothingHeadLarge"; a type without a place in
  // High gives "ClothingMedium".
  const auto place = type == ClothingType::Earrings ? "Head"
                     : type == ClothingType::Gloves ? "Hand"
                     : IsNeckItem(type)   ? "Neck"
                     : IsOnHeadItem(type) ? "OnHead"
                     : IsFaceItem(type)   ? "Face"
                     : IsHeadItem(type)   ? "Head"
                                          : "";
  const bool isLarge = quality == ImageQuality::Ultra || quality == ImageQuality::LargeUI;
  return Preset(fmt::format("Clothing{}{}", place, isLarge ? "Large" : quality == ImageQuality::High ? "Medium" : "Thumbnail"));
}

}  // namespace Vaziza
