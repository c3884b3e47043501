#pragma once
#include "base/EnumNames.h"
#include "ui/images/UIImage.h"

// The pictures of users, and of the crews that they are in.
namespace Vaziza {

// What one sees of somebody who stands in the interface. None has a ground.
enum class UserFigure : int32_t {
  None,      // the round portrait
  Standing,  // from head to foot
  Waving,
  Away,      // turned round, from behind
  Leaning,   // head and arms, over an edge
};
ENUM_NAMES(UserFigure, None, Standing, Waving, Away, Leaning)

class CharacterImageOptions;
class User;
struct Crew;

// Makes them: the avatars do.
class IUserImages {
 public:
  virtual ~IUserImages() = default;
  // Another outfit of the user brings another picture.
  virtual Ref<UI::ImageProvider> MakeAvatar(const Ref<User>& user, const Ref<CharacterImageOptions>& options,
                                            fbs::geometry::IsoDirection direction, bool lowPriority) = 0;
  // The feet, or the arms of who leans on something, touch the lower edge of the picture.
  virtual Ref<UI::ImageProvider> MakeFigure(const Ref<User>& user, UserFigure figure, bool lowPriority) = 0;
};

class ICrewImages {
 public:
  virtual ~ICrewImages() = default;
  virtual Ref<UI::ImageProvider> MakeCrewFlag(const Ref<const Crew>& crew) = 0;
};

namespace UI {

void LoadAvatar(UIImage& image, const Ref<User>& user, const Ref<CharacterImageOptions>& options,
                fbs::geometry::IsoDirection direction = fbs::geometry::IsoDirection::FrontRight,
                bool lowPriority = false);
void LoadAvatarThumbnail(UIImage& image, const Ref<User>& user,
                         fbs::geometry::IsoDirection direction = fbs::geometry::IsoDirection::FrontRight,
                         bool lowPriority = false);
void LoadFigure(UIImage& image, const Ref<User>& user, UserFigure figure, bool lowPriority = false);
void LoadCrewFlag(UIImage& image, const Ref<const Crew>& crew);

}  // namespace UI

}  // namespace Vaziza
