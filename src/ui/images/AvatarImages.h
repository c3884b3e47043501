#pragma once
#include "avatar/IsoDirections.h"
#include "ui/images/UserImages.h"

namespace Vaziza {

// Draws users in what they wear now.
class AvatarImages final : public ModuleOf<AvatarImages, IUserImages> {
 public:
  static constexpr float TellingMoment = 0.67f;  // of an emote, in seconds

  Ref<UI::ImageProvider> MakeAvatar(const Ref<User>& user, const Ref<CharacterImageOptions>& options,
                                    IsoDirection direction, bool lowPriority) override;
  Ref<UI::ImageProvider> MakeFigure(const Ref<User>& user, UserFigure figure, bool lowPriority) override;
  static Ref<UI::ImageProvider> MakeEmote(const Ref<User>& user, std::string emoteId);  // at that moment
};

}  // namespace Vaziza
