#include "ui/rewards/RewardScene.h"

#include <numbers>

#include "engine/FrameLoop.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/SceneCamera.h"
#include "engine/ui/Markup.h"
#include "ui/AppearanceManager.h"
#include "ui/Palettes.h"
#include "ui/UIWorldDocumentInternal.h"
#include "ui/tween/Easing.h"

namespace Vaziza::UI {

using Engine::Node;

namespace {

constexpr Vector2Int CardUnits{220, 308};  // of the interface
constexpr Vector2 CardSize{2.2f, 3.08f};   // of the world
constexpr Vector2 CardShare{0.72f, 0.7f};  // of the picture, at most
constexpr float GlowSize = 8, FieldOfView = 30;
constexpr float Sharpness = 1.5f;  // pixels of the card for each that is seen: it moves, and comes nearer

// Seconds
constexpr float FlipBegin = 0.3f, RevealBegin = 0.55f, FlipEnd = 1, LoopBegin = 1.1f;

Engine::MeshRenderer& AddQuad(Node& parent, std::string name, Vector2 size, std::string_view shader) {
  const float x = size.x / 2, y = size.y / 2;
  const Engine::MeshVertex corners[] = {
      {{-x, -y, 0}, {0, 0}}, {{x, -y, 0}, {1, 0}}, {{x, y, 0}, {1, 1}}, {{-x, y, 0}, {0, 1}}};
  auto& renderer = parent.AddChild(std::move(name)).Add<Engine::MeshRenderer>();
  renderer.SetMesh(Engine::Mesh::Create(corners, {{0, 1, 2, 0, 2, 3}}));
  renderer.SetMaterial(std::make_shared<Engine::Material>(shader));
  return renderer;
}

UIWorldDocumentInternal& AddFace(Node& card, std::string name) {
  auto& node = AddQuad(card, std::move(name), CardSize, "Card").Owner();
  node.SetLocalPosition({0, 0, -0.01f});
  auto& document = node.Add<UIWorldDocumentInternal>(CardUnits, true);
  auto& style = document.Root()->Style();  // the edge of the mesh is not smooth: nothing of the card reaches it
  for (auto set : {&Engine::InlineStyle::SetPaddingLeft, &Engine::InlineStyle::SetPaddingTop,
                   &Engine::InlineStyle::SetPaddingRight, &Engine::InlineStyle::SetPaddingBottom}) {
    (style.*set)(2);
  }
  return document;
}

Color LightOf(fbs::item::ItemRarity rarity) {
  using enum fbs::item::ItemRarity;
  switch (rarity) {
    case Uncommon: return Rarities::Uncommon;
    case Rare: return DarkRarities::Rare;
    case Epic: return Rarities::Epic;
    case Legendary: return Rarities::Legendary;
    case Mythical: return DarkRarities::Mythical;
    default: return Rarities::Common;
  }
}

// How far a part of the movement has come, from 0 to 1.
float Part(float time, float begin, float end) { return std::clamp((time - begin) / (end - begin), 0.0f, 1.0f); }
float Arrive(float part) { return 1 - Easing::Cubic(1 - part); }
float ArriveBeyond(float part, float amplitude) { return 1 - Easing::Back(1 - part, amplitude); }

}  // namespace

// --- The movement

RewardAnimator::RewardAnimator(Node& card, Engine::Renderer& glow, ItemRevealSFX& sounds)
    : _card(card), _glow(glow), _sounds(sounds) {
  Pose();
}

std::string_view RewardAnimator::CurrentState() const { return _time < LoopBegin ? Reveal : Loop; }

void RewardAnimator::OnUpdate() {
  const float before = std::exchange(_time, _time + Engine::FrameLoop::Current().Time().delta);
  auto isNow = [&](float moment) { return before < moment && _time >= moment; };
  if (isNow(FlipBegin)) _sounds.FlipSound();
  if (isNow(RevealBegin)) _sounds.RevealSound();
  Pose();
}

void RewardAnimator::Pose() {
  const float flipping = Part(_time, FlipBegin, FlipEnd), coming = Arrive(Part(_time, 0, 0.6f));
  const float turning = ArriveBeyond(flipping * flipping * (2 - flipping), 0.25f);
  const float lifting = std::sin(Part(_time, FlipBegin, LoopBegin) * std::numbers::pi_v<float>);
  const float floating = _time - FlipEnd, sway = Arrive(Part(floating, 0, 2));
  _card.SetLocalPosition({0, std::lerp(-2.0f, 0.0f, coming) + sway * 0.05f * std::sin(floating * 1.6f),
                          std::lerp(9.0f, 0.0f, coming) - 0.8f * lifting});
  _card.SetLocalRotation(Quaternion::Euler({sway * 2.5f * std::sin(floating * 1.1f),
                                            180 * (1 - turning) + sway * 6 * std::sin(floating * 0.8f),
                                            std::lerp(-25.0f, 0.0f, coming)}));
  _card.SetLocalScale(Vector3{1, 1, 1} * Arrive(Part(_time, 0, 0.25f)));

  static const Engine::PropertyId turn("_Turn");
  const float shining = Arrive(Part(_time, RevealBegin, LoopBegin)), settling = Part(_time, LoopBegin, LoopBegin + 1);
  const float light = shining * (1 - 0.25f * settling * settling * (3 - 2 * settling));
  _glow.Owner().SetLocalScale(Vector3{1, 1, 1} * std::lerp(0.4f, 1.0f, shining));
  _glow.Properties().SetColor(Engine::Material::MainColorId(), LightOf(_sounds.Rarity).WithAlpha(light));
  _glow.Properties().SetFloat(turn, _time * 0.12f);
}

// --- The scene

DATA_CLASS(RewardSceneTemplate)

void RewardScene::OnCreated() {
  auto& camera = Owner().AddChild("Camera").Add<Engine::SceneCamera>();
  camera.settings.fieldOfView = FieldOfView;
  camera.settings.near = 1;
  camera.settings.far = 100;
  camera.settings.clear = Engine::CameraClear::Color;
  SetCamera(&camera);

  auto& glow = AddQuad(Owner(), "Glow", {GlowSize, GlowSize}, "Glow");
  glow.Owner().SetLocalPosition({0, 0, 2});
  auto& card = Owner().AddChild("Card");
  _faces[0] = &AddFace(card, "Front");
  auto& behind = card.AddChild("Behind");
  behind.SetLocalRotation(Quaternion::Euler({0, 180, 0}));
  _faces[1] = &AddFace(behind, "Back");
  const auto& back = _faces[1]->Root();
  back->AddToClassList(AppearanceManager::RootUssClass());
  Engine::VisualTreeAsset::Load("src/ui/rewards/RewardCardBack.xml")->CloneTree(back);

  _sounds = &Owner().Add<ItemRevealSFX>(Engine::DataAsset::Load<ItemRevealSoundSet>("sounds/ItemReveal"));
  _animator = &Owner().Add<RewardAnimator>(card, glow, *_sounds);
}

void RewardScene::OnRenderSizeChange(const Ref<Engine::RenderTexture>& picture) {
  const auto width = static_cast<float>(picture->Width()), height = static_cast<float>(picture->Height());
  const float visible = std::max(CardSize.y / CardShare.y, CardSize.x / CardShare.x * height / width);
  const float distance = visible / 2 / std::tan(FieldOfView / 2 * DegreesToRadians);
  Camera()->Owner().SetLocalPosition({0, 0, -distance});

  const float scale = height / visible * Sharpness;
  auto pixels = [&](float length) { return std::max(SaturateRounded<int>(length * scale), 1); };
  for (auto* face : _faces) {
    face->SetRenderTexture(Engine::RenderTexture::Create(pixels(CardSize.x), pixels(CardSize.y)));
    face->SetNewMaterial(face->Owner().Get<Engine::Renderer>()->GetMaterial());
  }
}

}  // namespace Vaziza::UI
