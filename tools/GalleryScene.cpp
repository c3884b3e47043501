/*
 * Builds a scene from its prefab with one character in it, optionally with a pet and a background,
 * and draws it into a picture. Bind does this in one go, except for the background, which is
 * loaded afterwards and added when it arrives. Disposing the view disposes the scene.
 */
#include "GalleryScene.h"

#include "avatar/Pet.h"
#include "engine/ui/Image.h"
#include "items/IDescriptors.h"
#include "items/ProfileBackground.h"
#include "loopback/server/LocalContent.h"
#include "ui/gallery/people/GalleryFigure.h"
#include "world/Scenes.h"
#include "world2d/behaviour/IdleBehaviours.h"
#include "world2d/characters/Avatar2D.h"
#include "world2d/scenes/AvatarRoom.h"
#include "world2d/scenes/CharacterBackground.h"

namespace Vaziza::UI {

using namespace VirtualWorld;

VIEW_CLASS(GalleryScene, UIView, {"scene", &GalleryScene::SetScene}, {"shot", &GalleryScene::SetShot},
           {"look", &GalleryScene::SetLook}, {"pet", &GalleryScene::SetPet},
           {"background", &GalleryScene::SetBackground})

// Of which nobody has told.
template <class T>
static T& Know(const std::string& id) {
  // Registers a descriptor that has nothing but its id, so that later lookups find one. The caller
  // may fill in more through the reference, which is good for as long as the descriptors keep the
  // object.
  auto known = std::make_shared<T>();
  known->Id = id;
  Module::Get<IDescriptors>().Remember(known);
  return *known;
}

void GalleryScene::Bind() {
  const auto prefab = Scenes::Find("scenes/" + _sceneName);
  // An unknown scene leaves the picture empty, which is why OnDispose has to check.
  if (!prefab) return;
  _scene = &VirtualScene::Instantiate<CharacterRoom>(*prefab);
  auto& somebody = _scene->AddCharacter(ReadLook(_look));
  somebody.SetUsualBehaviour(IdleWithBreaks());
  if (!_pet.empty()) {
    Know<CharacterDescriptor>(_pet);
    somebody.SetPet(std::make_shared<PetEntity>(_pet, nullptr));
  }
  _scene->MarkLoaded();
  // Other kinds of scene have no shots, and ignore the name even if it is wrong.
  if (auto* room = dynamic_cast<AvatarRoom*>(_scene.Get())) {
    const auto shot = ParseEnum<AvatarRoom::Shot>(_shot);
    if (!shot) throw Error(fmt::format("there is no shot '{}'", _shot));
    room->Show(*shot);
  }
  _scene->SetRenderTarget(_picture.Get());
  if (_background.empty()) return;
  // A colour is contained in the id itself, so there is no image to point to.
  if (!_background.starts_with(ProfileBackground::ColorPrefix)) {
    Know<ProfileBackground>(_background).AssetUrl =
        Loopback::LocalContent::Current()->server.Address("/content/backgrounds/" + _background + ".webp");
  }
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    auto background = co_await CharacterBackground::LoadAsync(_background);
    // Asked again, because the view may have been disposed during the loading.
    if (_scene) _scene->SetBackground(std::move(background));
  }, {.modal = false});
}

void GalleryScene::OnDispose() {
  if (_scene) _scene->Dispose();
}

}  // namespace Vaziza::UI
