#pragma once
#include "avatar/CharacterPicture.h"
#include "ui/images/ImageProvider.h"

namespace Vaziza {

// Shows a picture of somebody in an image, in the size of the image if the picture's options say none.
class CharacterPictureProvider : public UI::ImageProvider {
 public:
  explicit CharacterPictureProvider(CharacterPicture picture, bool lowPriority = false)
      : _picture(std::move(picture)), _lowPriority(lowPriority) {}

 protected:
  std::string_view ClassName() const override { return "character"; }
  // What it shows now; none: nobody knows yet.
  virtual std::optional<CharacterPicture> Picture() const { return _picture; }

  const CharacterPicture _picture;

 private:
  std::optional<CharacterPicture> SizedPicture() const;
  Ref<ImageAsset> FindAsset() override;
  Task<Ref<ImageAsset>> LoadAssetAsync() override;

  const bool _lowPriority;
};

}  // namespace Vaziza
