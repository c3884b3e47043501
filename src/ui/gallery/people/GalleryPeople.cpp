/*
 * Renders people into a picture on the page. Bind creates a scene with its own orthographic camera
 * and fills it either with a strolling crowd or, if a look or a pet is set, with one figure that
 * ShowOneAsync dresses and poses. The scene keeps the part to be seen in _seen, and UpdateCamera
 * turns it into the camera's size and position. That happens when the render size changes and
 * again when Fit has measured a dressed figure.
 */
#include "ui/gallery/people/GalleryPeople.h"

#include "avatar/CharacterAnimation.h"
#include "avatar/CharacterAsset.h"
#include "avatar/CharacterDescriptor.h"
#include "avatar/CharacterManager.h"
#include "avatar/CharacterRenderer.h"
#include "avatar/CharacterSkeleton.h"
#include "avatar/ClothingDescriptor.h"
#include "content/IAssetManager.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/SceneCamera.h"
#include "engine/ui/Image.h"
#include "items/IDescriptors.h"
#include "ui/gallery/people/GalleryFigure.h"

namespace Vaziza::UI {

namespace {

const Quaternion View = Quaternion::Euler({28.29f, 45, 0});  // of isometric rooms

constexpr std::string_view Town[] = {
    "amina", "ann",  "clara", "diego", "elif", "freya", "george", "grace", "hugo", "ivy",   "jerome", "juno",  "kenji",
    "kofi",  "lena", "malik", "mei",   "mila", "noor",  "olga",   "otto",  "pablo", "priya", "rafa",  "ruby",  "sam",
    "sven",  "tariq", "theo", "zoe"};

class PeopleSceneTemplate final : public VirtualSceneTemplate {
  void Build(Engine::Node& node) const override { node.Add<PeopleScene>(settings); }
};

}  // namespace

// --- The scene

PeopleScene& PeopleScene::Instantiate() { return VirtualScene::Instantiate<PeopleScene>(PeopleSceneTemplate()); }

void PeopleScene::OnCreated() {
  auto& camera = Owner().AddChild("Camera").Add<Engine::SceneCamera>();
  camera.settings.orthographic = true;
  // The camera sits in a plane through the middle of the floor, so some people are behind it; a
  // negative near plane keeps them in the picture.
  camera.settings.near = -50;
  camera.settings.far = 50;
  camera.settings.clear = Engine::CameraClear::Color;
  camera.settings.background = {0, 0, 0, 0};
  camera.Owner().SetLocalRotation(View);
  SetCamera(&camera);
}

void PeopleScene::UpdateCamera() {
  // There is no aspect without a texture; a change of the render size calls this again.
  if (!RenderTexture()) return;
  const float aspect = float(RenderWidth()) / float(RenderHeight());
  // The size is half the visible height. For the initial 8 by 16, a square picture needs max(16,
  // 8) / 2 = 8, and one with an aspect of 0.25 needs max(16, 32) / 2 = 16, so that the width fits,
  // too.
  Camera()->settings.orthographicSize = std::max(_seen.height, _seen.width / aspect) / 2;
  const auto center = _seen.Center();
  // The centre is given along the camera's own axes, hence the rotation into the scene.
  Camera()->Owner().SetLocalPosition(View * Vector3{center.x, center.y, 0});
}

GalleryFigure& PeopleScene::Add(std::string_view look, Vector3 place) { return Add(ReadLook(look), place); }

GalleryFigure& PeopleScene::Add(CharacterOutfit outfit, Vector3 place) {
  auto& node = Owner().AddChild("Figure");
  node.SetLocalPosition(place);
  return node.Add<GalleryFigure>(*Camera(), std::move(outfit));
}

void PeopleScene::AddCrowd(int count) {
  // The seed is the default one, so a crowd of the same size starts out in the same places.
  std::minstd_rand random;
  const Rect floor{-5, -5, 10, 10};
  std::uniform_real_distribution<float> place(-5, 5);
  for (int i = 0; i < count; ++i) {
    // Looks repeat after the thirtieth person. Seeds start at 1 because this generator treats 0
    // like 1, and the first two would draw the same numbers.
    Add(Town[size_t(i) % std::size(Town)], {place(random), 0, place(random)}).Stroll(floor, unsigned(i) + 1);
  }
}

// Measures the vertices of the rig's mesh, so the outfit must have loaded. The figure's own
// position is not added: it has to stand at the origin, where ShowOneAsync puts it.
void PeopleScene::Fit(GalleryFigure& figure) {
  Bounds all;
  for (auto& vertex : figure.Rig().Renderer().Animator().Asset().Vertices()) all.Encapsulate(vertex.position);
  const float margin = all.extents.y / 4;  // for what it does
  const auto min = all.Min() - Vector3{margin, margin, 0}, max = all.Max() + Vector3{margin, margin, 0};
  const float scale = CharacterManager::RigPrefab2D.baseRenderScale;
  _seen = Rect::FromMinMax(Vector2{min.x, min.y} * scale, Vector2{max.x, max.y} * scale);
  UpdateCamera();
}

// --- The page

VIEW_CLASS(GalleryPeople, UIView, {"crowd", &GalleryPeople::SetCrowd}, {"look", &GalleryPeople::SetLook},
           {"pet", &GalleryPeople::SetPet}, {"wear", &GalleryPeople::SetWear}, {"play", &GalleryPeople::SetPlay},
           {"at", &GalleryPeople::SetAt}, {"side", &GalleryPeople::SetSide},
           {"mirrored", &GalleryPeople::SetMirrored})

void GalleryPeople::Bind() {
  if (!CharacterManager::Instance()) return;  // nobody is drawn without it
  _scene = &PeopleScene::Instantiate();
  _scene->SetRenderTarget(_picture.Get());
  if (_look.empty() && _pet.empty()) _scene->AddCrowd(_crowd);
  else RunAsync([this](Ref<AsyncContext>) { return ShowOneAsync(); }, {.modal = false});
}

void GalleryPeople::OnDispose() {
  // ShowOneAsync may still be waiting at this point, which is why it looks at _scene again when it
  // resumes.
  if (_scene) _scene->Dispose();
}

// A pet goes before a look if both are set. The clothes are loaded one after the other and put on
// before the figure is added.
Task<> GalleryPeople::ShowOneAsync() {
  CharacterOutfit outfit{Outfit(), _pet};
  if (_pet.empty()) {
    outfit = ReadLook(_look);
  } else {
    outfit = co_await LoadPet(_pet);
  }
  for (auto piece : Split(_wear, ' ')) {
    if (piece.empty()) continue;
    const auto parts = Split(piece, ':');
    const std::string id(parts[0]);
    const auto descriptor = co_await LoadDescriptor<ClothingDescriptor>(id);
    // A new piece replaces what the outfit has of the same type, so of two hats in the list the
    // later one stays.
    auto clothing = outfit.Outfit.WithoutType(descriptor->ClothingType).Clothing();
    // Reads the optional numbers after the id: "hat-crown:3" gives colour 3 and style 0. What is
    // missing or not a number counts as 0.
    auto number = [&](size_t i) { return parts.size() > i ? Parse<int>(parts[i]).value_or(0) : 0; };
    clothing.push_back({.DescriptorId = id, .ColorId = number(1), .StyleIndex = uint32_t(number(2))});
    outfit.Outfit = outfit.Outfit.WithClothing(std::move(clothing));
  }
  if (!_scene) co_return;
  auto& figure = _scene->Add(std::move(outfit), {});
  const bool isFront = _side == CharacterSide::Front;
  figure.Rig().Look(_mirrored ? (isFront ? IsoDirection::FrontLeft : IsoDirection::BackLeft)
                              : (isFront ? IsoDirection::FrontRight : IsoDirection::BackRight));
  // Connected before the next wait, so an outfit that finishes while the movement loads still gets
  // its fit.
  _dressing = figure.Rig().OnOutfitLoaded.Add([this, &figure](auto&) { _scene->Fit(figure); });
  const auto movement = co_await LoadMovement(figure.Outfits().front().SkeletonId, _play);
  if (!_scene) co_return;
  // A time scale of 0 holds the pose. Seconds become a share of the duration on this side: 0.3 of
  // a movement that lasts 1.2 is 0.25.
  if (_at) figure.Rig().PlayAnimation(movement, {.timeScale = 0, .normalizedTime = *_at / movement->Duration(_side)});
  else figure.Rig().PlayAnimation(movement, {.loop = true});
}

}  // namespace Vaziza::UI
