/*
 * Connects an image element with whichever module draws users or crews. The load functions differ
 * in the provider they ask for and share LoadMade, which finds the module, or clears the image if
 * there is none.
 */
#include "ui/images/UserImages.h"

#include "avatar/CharacterImageOptions.h"
#include "core/Log.h"

namespace Vaziza::UI {

namespace {

template <class Images>
void LoadMade(UIImage& image, const std::function<Ref<ImageProvider>(Images&)>& make) {
  // Calls make before it returns, so the lambdas below may capture their arguments by reference.
  if (auto* images = Module::TryGet<Images>()) return image.Load(make(*images));
  // Each instantiation has its own flag: missing avatars and missing crew flags are logged once
  // each, however many images ask.
  static std::once_flag once;
  std::call_once(once, [] {
    const bool isCrew = std::same_as<Images, ICrewImages>;
    Log::Warning("UserImages.Load: nobody draws {}", isCrew ? "crew flags" : "avatars");
  });
  image.Unload();
}

}  // namespace

void LoadAvatar(UIImage& image, const Ref<User>& user, const Ref<CharacterImageOptions>& options,
                fbs::geometry::IsoDirection direction, bool lowPriority) {
  LoadMade<IUserImages>(image, [&](auto& images) { return images.MakeAvatar(user, options, direction, lowPriority); });
}

void LoadAvatarThumbnail(UIImage& image, const Ref<User>& user, fbs::geometry::IsoDirection direction,
                         bool lowPriority) {
  LoadAvatar(image, user, CharacterImageOptions::AvatarThumbnail(), direction, lowPriority);
}

void LoadFigure(UIImage& image, const Ref<User>& user, UserFigure figure, bool lowPriority) {
  LoadMade<IUserImages>(image, [&](auto& images) { return images.MakeFigure(user, figure, lowPriority); });
}

void LoadCrewFlag(UIImage& image, const Ref<const Crew>& crew) {
  LoadMade<ICrewImages>(image, [&](auto& images) { return images.MakeCrewFlag(crew); });
}

}  // namespace Vaziza::UI
