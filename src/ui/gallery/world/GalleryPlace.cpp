/*
 * Sets up a 3D scene of a place in steps: Instantiate makes it with a camera of its own, Load puts
 * the model under a node named "Place", and Add and AddTown stand figures in it. SetNight, Light
 * and Add find that node by its name, so the parts of the place follow them only after Load. Add
 * returns a figure at once, while its movement, and the outfit of a pet, may still be loading.
 */
#include "ui/gallery/world/GalleryPlace.h"

#include <random>

#include "avatar/CharacterAnimation.h"
#include "core/Async.h"
#include "engine/graphics/Material.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/StillView.h"
#include "ui/gallery/people/GalleryFigure.h"

namespace Vaziza::UI {

namespace {

constexpr std::string_view Visitors[] = {
    "amina", "ann",  "clara", "diego", "elif", "freya", "george", "grace", "hugo", "ivy",   "jerome", "juno",  "kenji",
    "kofi",  "lena", "malik", "mei",   "mila", "noor",  "olga",   "otto",  "pablo", "priya", "rafa",  "ruby",  "sam",
    "sven",  "tariq", "theo", "zoe"};

class PlaceTemplate final : public VirtualSceneTemplate {
  void Build(Engine::Node& node) const override { node.Add<PlaceScene>(settings); }
};

}  // namespace

PlaceScene& PlaceScene::Instantiate() { return VirtualScene::Instantiate<PlaceScene>(PlaceTemplate()); }

void PlaceScene::OnCreated() {
  auto& camera = Owner().AddChild("Viewer").Add<Engine::SceneCamera>();
  camera.settings.near = 0.15f;
  camera.settings.far = 140;
  camera.Owner().Add<Engine::StillView>();
  SetCamera(&camera);
  // The default view gives the camera a position before anybody calls SetView: 12 metres from a
  // point at height 1.
  SetView({});
}

void PlaceScene::Load(const std::string& description, std::span<const uint8_t> model) {
  const auto looks = Engine::Model::Read(model);
  auto& place = Owner().AddChild("Place");
  // Without a description the model is added as it is; with one, the description is added and
  // takes its looks from the model.
  if (description.empty()) {
    looks->AddTo(place, _materials);
  } else {
    Engine::SceneFile(description, looks).AddTo(place, _materials);
  }
  // The place brings cameras of its own.
  place.ForEachBelow<Engine::SceneCamera>([](auto& camera) { camera.SetEnabled(false); }, true);
  // A new place starts by day, which also hides its night parts.
  SetNight(0);
}

void PlaceScene::SetNight(float night) {
  _materials.card->SetFloat("Night", night);
  _materials.air->SetFloat("Night", night);
  auto* place = Owner().Find("Place");
  // Between 0 and 1 the parts of day and night are both active: 0 leaves just the day, 1 just the
  // night, and 0.5 shows both, while the materials get the number itself. Parts that the place
  // lacks are skipped.
  for (auto [name, isThere] :
       {std::pair("sky day", night < 1), {"day", night < 1}, {"sky night", night > 0}, {"night", night > 0}}) {
    if (auto* part = place ? place->Find(name) : nullptr) part->SetActive(isThere);
  }
}

void PlaceScene::SetView(const PlaceView& view) {
  auto& camera = *Camera();
  camera.settings.fieldOfView = view.fov;
  auto& node = camera.Owner();
  node.SetLocalRotation(Quaternion::Euler({view.pitch, view.turn, 0}));
  // Steps back from the point looked at, along the camera's own direction, so the rotation has to
  // be set first. With no turn or pitch, a look of {0, 1, 0} and a distance of 12 give {0, 1,
  // -12}.
  node.SetLocalPosition(view.look - node.LocalRotation() * Vector3{0, 0, view.distance});
}

void PlaceScene::Light(std::span<const std::string> lamps) {
  auto* place = Owner().Find("Place");
  // Walks down the tree with the path of names below the place, such as "Street/Lamp/On". Since
  // beginnings are compared, "Street/Lamp1" also lights "Street/Lamp10".
  const std::function<void(Engine::Node&, const std::string&)> look = [&](Engine::Node& node, const std::string& path) {
    const bool isOn = node.Name() == "On";
    if (isOn || node.Name() == "Off") {
      const bool isLit = std::ranges::any_of(lamps, [&](auto& lamp) { return path.starts_with(lamp); });
      // A lit lamp shows its "On" node and hides "Off"; for the others it is the other way round,
      // so a call also puts out lamps that were lit before.
      node.SetActive(isLit == isOn);
    }
    for (auto& child : node.Children()) look(*child, path.empty() ? child->Name() : path + "/" + child->Name());
  };
  if (place) look(*place, "");
}

GalleryFigure& PlaceScene::Add(const PlacePerson& person) {
  constexpr float tileHeight = 0.075f;
  auto& node = Owner().AddChild("Figure");
  // A lit person stands higher by the height of the tile that is put below.
  node.SetLocalPosition(person.at + Vector3{0, person.isLit ? tileHeight : 0, 0});
  if (auto* place = Owner().Find("Place"); place && person.isLit) {
    if (auto* tile = place->Find("Tile")) {
      tile->SetLocalPosition(person.at);
      // The tile is turned by 45 degrees from the camera's present direction, so SetView has to
      // come before Add. There is one tile to move, so it ends up below the lit person who was
      // added last.
      tile->SetLocalRotation(Quaternion::Euler({0, Camera()->Owner().LocalRotation().EulerAngles().y + 45, 0}));
      tile->SetActive(true);
    }
  }
  const bool isPet = !person.pet.empty();
  auto& figure = node.Add<GalleryFigure>(*Camera(), isPet ? CharacterOutfit() : ReadLook(person.person), std::nullopt,
                                         CharacterManager::RigPrefab3D, _materials.people);
  // The figure may be gone before a load ends, so the handle is tested after each wait. The person
  // is copied, as the caller's may not last that long.
  Async::Run([self = Engine::Handle(&figure), person]() -> Task<> {
    if (!person.pet.empty()) {
      auto outfit = co_await LoadPet(person.pet);
      if (self) self->Wear(std::move(outfit));
    }
    const auto looks = person.looks;
    // Only the beginning and the end of the text count: whatever does not start with "back" faces
    // front, and whatever does not end in "left" faces right.
    const bool isBack = looks.starts_with("back"), isLeft = looks.ends_with("left");
    if (!self) co_return;
    self->Rig().Look(isBack ? (isLeft ? IsoDirection::BackLeft : IsoDirection::BackRight)
                            : (isLeft ? IsoDirection::FrontLeft : IsoDirection::FrontRight));
    const auto movement = co_await LoadMovement(self->Outfits().front().SkeletonId, person.play);
    if (!self) co_return;
    const auto side = isBack ? CharacterSide::Back : CharacterSide::Front;
    if (person.moment < 0) {
      self->Rig().PlayAnimation(movement, {.loop = true});
    } else {
      // The moment is in seconds, but the animation wants a share of its length: 0.5 in a movement
      // of 2 seconds gives 0.25. A time scale of 0 holds the figure there.
      self->Rig().PlayAnimation(movement, {.timeScale = 0, .normalizedTime = person.moment / movement->Duration(side)});
    }
  });
  return figure;
}

void PlaceScene::AddTown(int count, const Rect& floor) {
  // Without a seed the generator starts alike in each call, so the same count and floor give the
  // same positions again.
  std::minstd_rand random;
  auto choose = [&](float from, float to) { return std::uniform_real_distribution<float>(from, to)(random); };
  for (int i = 0; i < count; ++i) {
    // The floor is a flat rectangle whose y runs along the z of the scene.
    const Vector3 at{choose(floor.x, floor.Max().x), 0, choose(floor.y, floor.Max().y)};
    // The 30 names repeat, so person 30 looks like person 0 but gets a number of its own for the
    // stroll. The negative moment makes them move.
    Add({.person = std::string(Visitors[size_t(i) % std::size(Visitors)]), .at = at, .moment = -1})
        .Stroll(floor, unsigned(i) + 1);
  }
}

}  // namespace Vaziza::UI
