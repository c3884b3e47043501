#pragma once
#include "content/ImageQuality.h"
#include "core/ObjectId.h"
#include "engine/DataAsset.h"

namespace Vaziza {

// The shadow behind the picture of an avatar: its outline in one colour, moved, scaled and blurred.
class CharacterImageShadowOptions : public Engine::DataAsset {
 public:
  ObjectId id;  // of the name: kept pictures are found by it
  Vector2 offset{};
  Color color = Color::Black();
  float scale = 1;
  int32_t blurRadius = 1, blurIterations = 3, blurDownSample = 16;

 protected:
  void ReadFields(Engine::DataReader& fields) override;
  void OnEnabled() override;
};

// How an avatar, a pet or a piece of clothing is drawn as a picture.
class CharacterImageOptions : public Engine::DataAsset {
 public:
  struct Frame {
    Vector2Int min, max;
    void ReadFields(Engine::DataReader& fields) { FIELDS(min, max); }
  };

  ObjectId id;
  // Negative numbers count pixels of the picture for each one of the skeleton; zero: as large as the element.
  Vector2Int imageSize{256, 256};
  std::optional<Frame> frame;  // what it shows, in pixels of the skeleton; none: all that is drawn
  bool standsOnEdge = false;   // whoever is wider or higher than the frame is shown whole, on the picture's lower edge
  Color defaultBackgroundColor = Color::Black();
  Ref<CharacterImageShadowOptions> shadow;
  ImageQuality clothingQuality = ImageQuality::Standard;
  std::vector<std::string> hiddenAttachments;  // slots of clothing that are not drawn

  // Those that code asks for by name, each loaded when it is first needed. Main thread.
#define PRESET(Name) \
  static Ref<CharacterImageOptions> Name() { return Preset(#Name); }
  PRESET(AvatarThumbnail)
  PRESET(Figure)
  PRESET(Bust)
  PRESET(SavedOutfit)
  PRESET(PetLarge)
  PRESET(PetLargeNoShadow)
  PRESET(PetThumbnail)
#undef PRESET
  // Of pieces by themselves: "ClothingNeckMedium" for what hangs there.
  static Ref<CharacterImageOptions> Preset(const std::string& name);

 protected:
  void ReadFields(Engine::DataReader& fields) override;
  void OnEnabled() override;
};

}  // namespace Vaziza
