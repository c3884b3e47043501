/*
 * Shows a dressed figure in an image by building a small scene around it and wrapping that scene
 * as an asset. The provider holds either a fixed outfit or a user, whose outfit is read at each
 * load and whose changes cause a new one. A time in the view holds the figure at that moment;
 * without it the animation loops.
 */
#include "ui/images/FigureImages.h"

#include "avatar/CharacterAnimation.h"
#include "avatar/CharacterManager.h"
#include "avatar/CharacterSkeleton.h"
#include "avatar/OutfitUtils.h"
#include "core/signals/UserSignals.h"
#include "items/ProfileBackground.h"
#include "social/User.h"
#include "ui/images/ImageProvider.h"
#include "ui/images/SceneImages.h"
#include "world2d/characters/Avatar2D.h"
#include "world2d/scenes/CharacterBackground.h"
#include "world2d/scenes/CharacterRoom.h"

namespace Vaziza::VirtualWorld {

namespace {

class FigureSceneProvider final : public UI::ImageProvider {
 public:
  FigureSceneProvider(Outfit outfit, FigureView view) : _view(std::move(view)), _outfit(std::move(outfit)) {}
  FigureSceneProvider(Ref<User> user, FigureView view)
      : _view(std::move(view)), _user(std::move(user)),
        _listening(Signal::AddListener<Signals::UserUpdated>([this](const Signals::UserUpdated& update) {
          if (update.User == _user && update.OutfitChanged()) Reload();
        })) {}

 private:
  std::string_view ClassName() const override { return "character"; }
  // A moving figure counts as displayed at all times, while a still one leaves the answer to the
  // base class.
  bool IsImageDisplayed() const override { return !_view.Time || ImageProvider::IsImageDisplayed(); }

  Task<Ref<ImageAsset>> LoadAssetAsync() override {
    // A copy, so the figure and its pet come from the same outfit even if the user changes during
    // the waits below.
    const auto outfit = _user ? OutfitWithBody(_user->Outfit) : _outfit;
    auto background = _view.Background;
    // The view's own background comes first, then that of the user's profile; with neither, the
    // room gets an empty one.
    if (!background && _user && _user->ProfileBackground) {
      background = co_await CharacterBackground::LoadAsync(_user->ProfileBackground->Id, ImageSize());
    }
    const auto& skeleton = Module::Get<ICharacterManager>().HumanoidSkeleton();
    const auto movement = co_await CharacterAnimation::LoadAsync(skeleton, _view.Animation);
    const auto prefab = Engine::DataAsset::Load<VirtualSceneTemplate>(_view.Scene);

    auto& scene = VirtualScene::Instantiate<CharacterRoom>(*prefab);
    // Made before the wait below and moved into the asset at the end, so it is this object that
    // goes if the load stops halfway.
    auto owned = std::make_unique<SceneInPicture>(scene);
    // Only a still picture is fixed to the size of the image, and only if that size is known.
    if (const auto size = ImageSize(); _view.Time && size) scene.SetRenderSize(size->x, size->y);
    scene.SetBackground(std::move(background));
    // The offset moves the camera sideways and up or down; its depth stays that of the scene.
    if (const auto offset = _view.CameraOffset) {
      scene.AvatarCamera->SetOffsetOverride(Vector3{offset->x, offset->y, scene.AvatarCamera->Offset().z});
    }
    auto& somebody = scene.AddCharacter({outfit});
    somebody.SetPet(outfit.Pet(), true);
    somebody.Look(_view.Direction);
    scene.MarkLoaded();
    if (_view.Time) {
      // Seconds become a share of the animation's length, so 0.5 of 2 seconds is 0.25, and a time
      // scale of 0 stops it there.
      somebody.PlayAnimation(movement, {.timeScale = 0, .normalizedTime = *_view.Time / movement->Duration()});
    } else {
      somebody.PlayAnimation(movement, {.loop = true});
    }
    // Comes after the character, its pose and MarkLoaded, so that the asset is not handed out
    // before the finished scene has been seen.
    co_await scene.WaitUntilSeen();
    co_return ImageAsset::CreateInstance(std::move(owned), !_view.Time);
  }

  const FigureView _view;
  const Outfit _outfit{};
  const Ref<User> _user;
  const Connection _listening;
};

}  // namespace

void LoadFigureScene(UI::UIImage& image, Outfit outfit, FigureView view) {
  image.Load(std::make_shared<FigureSceneProvider>(std::move(outfit), std::move(view)));
}
void LoadFigureScene(UI::UIImage& image, Ref<User> user, FigureView view) {
  image.Load(std::make_shared<FigureSceneProvider>(std::move(user), std::move(view)));
}

}  // namespace Vaziza::VirtualWorld
