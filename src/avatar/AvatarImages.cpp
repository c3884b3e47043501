/*
 * Makes image providers that show a user's character in the current outfit. Each provider keeps a
 * picture without the outfit, and Wanted completes it anew whenever an asset is looked up or
 * loaded. When the user's outfit changes, a signal makes the provider reload, which leads back to
 * Wanted.
 */
#include "avatar/AvatarImages.h"

#include "avatar/CharacterImageOptions.h"
#include "avatar/CharacterPicture.h"
#include "content/Images.h"
#include "core/signals/UserSignals.h"
#include "social/User.h"
#include "ui/images/ImageProvider.h"

namespace Vaziza {

MODULE_CLASS(AvatarImages)

namespace {

class UserImageProvider final : public UI::ImageProvider {
 public:
  // The picture lacks the outfit, and has the size of the element if its options say none.
  UserImageProvider(Ref<User> user, CharacterPicture picture, bool lowPriority)
      : _user(std::move(user)), _picture(std::move(picture)), _lowPriority(lowPriority),
        _listening(Signal::AddListener<Signals::UserUpdated>([this](const Signals::UserUpdated& update) {
          // Updates of other users, or of anything but the outfit, leave the image as it is.
          if (update.User == _user && update.OutfitChanged()) Reload();
        })) {}

 private:
  std::string_view ClassName() const override { return "character"; }
  std::string ObjectName() const override { return _user->Id; }

  // None as long as the outfit or a needed size is unknown; both callers then answer with null
  // instead of a wrong picture.
  std::optional<CharacterPicture> Wanted() const {
    if (!_user->Outfit) return std::nullopt;  // nobody knows yet
    auto picture = _picture;
    picture.Outfit.Outfit = *_user->Outfit;
    if (picture.Options->imageSize == Vector2Int()) {
      const auto size = ImageSize();
      if (!size) return std::nullopt;
      // The options are shared with whoever else holds them, so the size goes into a copy.
      auto options = std::make_shared<CharacterImageOptions>(*picture.Options);
      options->imageSize = *size;
      picture.Options = std::move(options);
    }
    return picture;
  }
  Ref<ImageAsset> FindAsset() override {
    const auto wanted = Wanted();
    return wanted ? wanted->Find() : nullptr;
  }
  Task<Ref<ImageAsset>> LoadAssetAsync() override {
    // Kept in the coroutine's frame, so the picture outlives the wait for its loading.
    const auto wanted = Wanted();
    co_return wanted ? co_await wanted->LoadAsync(_lowPriority) : nullptr;
  }

  const Ref<User> _user;
  const CharacterPicture _picture;
  const bool _lowPriority;
  // Declared last, so the listener starts when the members it reads exist, and is destroyed before
  // they are.
  const Connection _listening;
};

}  // namespace

Ref<UI::ImageProvider> AvatarImages::MakeAvatar(const Ref<User>& user, const Ref<CharacterImageOptions>& options,
                                                IsoDirection direction, bool lowPriority) {
  return std::make_shared<UserImageProvider>(user, CharacterPicture{.Options = options, .Direction = direction},
                                             lowPriority);
}

Ref<UI::ImageProvider> AvatarImages::MakeFigure(const Ref<User>& user, UserFigure figure, bool lowPriority) {
  CharacterPicture picture{.Options = Images::FigureOptions(), .Animation = "idle"};
  switch (figure) {
    // Here None still shows something, the small avatar; the "idle" set above is not passed on.
    case UserFigure::None: return MakeAvatar(user, Images::AvatarThumbnailOptions(), picture.Direction, lowPriority);
    case UserFigure::Standing: break;
    case UserFigure::Waving:
      picture.Animation = "reaction-wave";
      picture.Time = 0.67f;
      break;
    case UserFigure::Away: picture.Direction = IsoDirection::BackRight; break;
    case UserFigure::Leaning: picture.Options = Images::BustOptions(); break;
  }
  return std::make_shared<UserImageProvider>(user, std::move(picture), lowPriority);
}

}  // namespace Vaziza
