/*
 * Puts a character picture, posed or idle, into an image, and scales such an image to the width of
 * its card.
 */
#include "screens/feed/create/PosePicture.h"

#include "avatar/CharacterImageOptions.h"
#include "ui/images/CharacterPictureProvider.h"

namespace Vaziza::UI {

void LoadSpeaker(UIImage& image, Outfit outfit, const std::optional<Pose>& pose) {
  CharacterPicture picture{.Options = Engine::DataAsset::Load<CharacterImageOptions>("character-images/SpeakerOptions"),
                           .Direction = IsoDirection::FrontLeft,
                           .Animation = "idle"};
  picture.Outfit.Outfit = std::move(outfit);
  if (pose) {
    picture.Direction = pose->FaceDirection;
    // A pose without an animation keeps "idle", but its direction and time still count.
    if (!pose->AnimationId.empty()) picture.Animation = pose->AnimationId;
    picture.Time = pose->FrameTime;
  }
  image.Load(std::make_shared<CharacterPictureProvider>(std::move(picture)));
}

void FitSpeaker(UIImage& image, Engine::VisualElement& card) {
  // The image is captured by reference, so it has to live as long as the card may call this.
  card.RegisterCallback<Engine::GeometryChangedEvent>([&image](auto& change) {
    constexpr float usualWidth = 358;
    // A card 179 wide gives 0.5; one wider than usual doesn't enlarge the image.
    const float scale = std::min(change.newRect.width / usualWidth, 1.0f);
    image.Style().SetScale(Engine::Scale(Vector2{scale, scale}));
  }).Keep();
}

}  // namespace Vaziza::UI
