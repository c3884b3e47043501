#include "ui/images/UserImages.h"

#include "content/Images.h"
#include "core/Log.h"

namespace Vaziza::UI {

namespace {

template <class Make>
void LoadMade(UIImage& image, Make make) {
  if (auto* images = Module::TryGet<IUserImages>()) return image.Load(make(*images));
  static std::once_flag once;
  std::call_once(once, [] { Log::Warning("UserImages.Load: nobody draws avatars and crew flags"); });
  image.Unload();
}

}  // namespace

void LoadAvatar(UIImage& image, const Ref<User>& user, const Ref<CharacterImageOptions>& options,
                fbs::geometry::IsoDirection direction, bool lowPriority) {
  LoadMade(image, [&](IUserImages& images) { return images.MakeAvatar(user, options, direction, lowPriority); });
}

void LoadAvatarThumbnail(UIImage& image, const Ref<User>& user, fbs::geometry::IsoDirection direction,
                         bool lowPriority) {
  LoadAvatar(image, user, Images::IsLoaded() ? Images::AvatarThumbnailOptions() : nullptr, direction, lowPriority);
}

void LoadFigure(UIImage& image, const Ref<User>& user, UserFigure figure, bool lowPriority) {
  LoadMade(image, [&](IUserImages& images) { return images.MakeFigure(user, figure, lowPriority); });
}

void LoadCrewFlag(UIImage& image, const Ref<const Crew>& crew) {
  LoadMade(image, [&](IUserImages& images) { return images.MakeCrewFlag(crew); });
}

}  // namespace Vaziza::UI
