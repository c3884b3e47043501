/*
 * Loads a drawn character into an image: outfit, direction, animation and time are gathered in a
 * CharacterPicture, which goes to a provider.
 */
#include "screens/feed/PosePicture.h"

#include "avatar/CharacterImageOptions.h"
#include "avatar/CharacterPictureProvider.h"

namespace Vaziza::UI {

void LoadSpeaker(UIImage& image, Outfit outfit, const std::optional<Pose>& pose) {
  CharacterPicture picture{.Options = Engine::DataAsset::Load<CharacterImageOptions>("character-images/SpeakerOptions"),
                           .Direction = IsoDirection::FrontLeft,
                           .Animation = "idle"};
  picture.Outfit.Outfit = std::move(outfit);
  if (pose) {
    picture.Direction = pose->FaceDirection;
    // A pose without an animation id keeps "idle", but its direction and time still count.
    if (!pose->AnimationId.empty()) picture.Animation = pose->AnimationId;
    picture.Time = pose->FrameTime;
  }
  image.Load(std::make_shared<CharacterPictureProvider>(std::move(picture)));
}

}  // namespace Vaziza::UI
