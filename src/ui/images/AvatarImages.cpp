/*
 * Makes image providers that draw a user in the outfit worn at the time of drawing. The Make
 * methods fill a picture with options, animation, moment and direction but no outfit;
 * UserImageProvider adds the outfit each time the picture is asked for, and reloads when an update
 * changes it.
 */
#include "ui/images/AvatarImages.h"

#include "avatar/CharacterImageOptions.h"
#include "core/signals/UserSignals.h"
#include "social/User.h"
#include "ui/images/CharacterPictureProvider.h"

namespace Vaziza {

MODULE_CLASS(AvatarImages)

namespace {

class UserImageProvider final : public CharacterPictureProvider {
 public:
  // The picture lacks the outfit.
  UserImageProvider(Ref<User> user, CharacterPicture picture, bool lowPriority)
      : CharacterPictureProvider(std::move(picture), lowPriority), _user(std::move(user)),
        _listening(Signal::AddListener<Signals::UserUpdated>([this](const Signals::UserUpdated& update) {
          if (update.User == _user && update.OutfitChanged()) Reload();
        })) {}

 private:
  std::string ObjectName() const override { return _user->Id; }
  std::optional<CharacterPicture> Picture() const override {
    // Without an outfit there is no picture yet; an update that changes the outfit makes the
    // provider load again.
    if (!_user->Outfit) return std::nullopt;
    // The outfit goes into a copy, so the stored picture never holds an old one.
    auto picture = _picture;
    picture.Outfit.Outfit = *_user->Outfit;
    return picture;
  }

  const Ref<User> _user;
  // Declared after _user, so the user is set before the listener can ask for it, and the
  // connection is destroyed first.
  const Connection _listening;
};

}  // namespace

Ref<UI::ImageProvider> AvatarImages::MakeAvatar(const Ref<User>& user, const Ref<CharacterImageOptions>& options,
                                                IsoDirection direction, bool lowPriority) {
  return std::make_shared<UserImageProvider>(user, CharacterPicture{.Options = options, .Direction = direction},
                                             lowPriority);
}

Ref<UI::ImageProvider> AvatarImages::MakeFigure(const Ref<User>& user, UserFigure figure, bool lowPriority) {
  CharacterPicture picture{.Options = CharacterImageOptions::Figure(), .Animation = "idle"};
  switch (figure) {
    // No figure means the plain avatar thumbnail: the figure options and the idle animation set
    // above are dropped, and just the default direction is kept.
    case UserFigure::None: return MakeAvatar(user, CharacterImageOptions::AvatarThumbnail(), picture.Direction, lowPriority);
    case UserFigure::Standing: break;
    case UserFigure::Waving:
      picture.Animation = "reaction-wave";
      picture.Time = 0.67f;
      break;
    case UserFigure::Away: picture.Direction = IsoDirection::BackRight; break;
    case UserFigure::Leaning: picture.Options = CharacterImageOptions::Bust(); break;
  }
  return std::make_shared<UserImageProvider>(user, std::move(picture), lowPriority);
}

// The emote is shown at TellingMoment, 0.67 seconds in, and is drawn with low priority, without a
// choice for the caller.
Ref<UI::ImageProvider> AvatarImages::MakeEmote(const Ref<User>& user, std::string emoteId) {
  return std::make_shared<UserImageProvider>(
      user, CharacterPicture{.Options = CharacterImageOptions::Figure(), .Animation = std::move(emoteId), .Time = TellingMoment},
      true);
}

}  // namespace Vaziza
