/*
 * Builds a card from two quads, each with an interface document as its face, and a scene that
 * frames one card with a camera. A card is filled by Init or Show, which first clear what an
 * earlier use has left, then put a UIItemCard on the front and choose a material for the back. The
 * scene works from the size of its picture to a camera distance, and from there to the pixels that
 * the faces get. Everything relies on the two faces that OnCreated makes, so it has to run first.
 */
#include "ui/items/WorldItemCard.h"

#include "core/tween/TweenScene.h"
#include "device/AppearanceManager.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/SceneCamera.h"
#include "engine/ui/Markup.h"
#include "items/GameItem.h"
#include "ui/UIWorldDocumentInternal.h"
#include "world/Scenes.h"

namespace Vaziza::UI {

namespace {

// In the proportions of Size, with 100 units for each 1 of the world (220 / 2.2 and 308 / 3.08),
// so the interface isn't stretched on its quad.
constexpr Vector2Int Units{220, 308};  // of the interface
constexpr float FieldOfView = 30;
constexpr std::string_view CardShader = "Card";
constexpr float Sharpness = 1.5f;  // pixels of the card for each that is seen: it moves, and comes nearer

}  // namespace

// The corners lie around the node's origin, so the quad turns about its middle. Its two triangles
// share the diagonal from corner 0 to corner 2.
Engine::MeshRenderer& AddQuad(Engine::Node& parent, std::string name, Vector2 size, std::string_view shader) {
  const float x = size.x / 2, y = size.y / 2;
  const Engine::MeshVertex corners[] = {
      {{-x, -y, 0}, {0, 0}}, {{x, -y, 0}, {1, 0}}, {{x, y, 0}, {1, 1}}, {{-x, y, 0}, {0, 1}}};
  auto& renderer = parent.AddChild(std::move(name)).Add<Engine::MeshRenderer>();
  renderer.SetMesh(Engine::Mesh::Create(corners, {{0, 1, 2, 0, 2, 3}}));
  renderer.SetMaterial(std::make_shared<Engine::Material>(shader));
  return renderer;
}

// --- The card

void WorldItemCard::OnCreated() {
  _faces[0] = &AddFace(Owner(), "Front");
  auto& behind = Owner().AddChild("Behind");
  // The half turn also turns the offset that AddFace gives each face: -0.01 here ends up at +0.01
  // of the card, so the two faces lie 0.02 apart and look opposite ways.
  behind.SetLocalRotation(Quaternion::Euler({0, 180, 0}));
  _faces[1] = &AddFace(behind, "Back");
  const auto& back = _faces[1]->Root();
  back->AddToClassList(AppearanceManager::RootUssClass());
  Engine::VisualTreeAsset::Load("src/ui/items/ItemCardBack.xml")->CloneTree(back);
}

UIWorldDocumentInternal& WorldItemCard::AddFace(Engine::Node& parent, std::string name) {
  auto& node = AddQuad(parent, std::move(name), Size, CardShader).Owner();
  node.SetLocalPosition({0, 0, -0.01f});
  auto& document = node.Add<UIWorldDocumentInternal>(Units, true);
  auto& style = document.Root()->Style();  // the edge of the mesh is not smooth: nothing of the card reaches it
  for (auto set : {&Engine::InlineStyle::SetPaddingLeft, &Engine::InlineStyle::SetPaddingTop,
                   &Engine::InlineStyle::SetPaddingRight, &Engine::InlineStyle::SetPaddingBottom}) {
    (style.*set)(2);
  }
  return document;
}

// With 200 pixels per unit the faces get textures of 440 x 616. A tiny picture still gives at
// least 1 x 1.
void WorldItemCard::SetSharpness(float pixelsPerUnit) {
  auto pixels = [&](float length) { return std::max(SaturateRounded<int>(length * pixelsPerUnit), 1); };
  for (auto* face : _faces) {
    face->SetRenderTexture(Engine::RenderTexture::Create(pixels(Size.x), pixels(Size.y)));
    face->SetNewMaterial(face->Owner().Get<Engine::Renderer>()->GetMaterial());
  }
}

void WorldItemCard::Init(const Ref<const GameItem>& item, UIItemCardOptions options, CardRevealType revealType) {
  // Has to come first: Show clears _item and _revealType, so values set before it would be lost.
  // The item can't be null, as its rarity is read here.
  Show(UIItemCard::Instantiate(item, options), item->Rarity);
  _item = item;
  _revealType = revealType;
  const auto& back = _faces[1]->Root();  // it tells that it is special, not what it is
  // Switched on or off each time, because PrepareForReuse leaves the classes of the back as they
  // are.
  back->EnableInClassList("card-back--secret", revealType == CardRevealType::Secret);
  back->EnableInClassList("card-back--wish", revealType == CardRevealType::Wish);
  if (revealType == CardRevealType::Secret) SetCardAsMystery(true);
}

// Called alone, it leaves _item null, and SetCardAsMystery then does nothing.
void WorldItemCard::Show(Ref<UIItemCard> card, ItemRarity rarity) {
  PrepareForReuse();
  _card = std::move(card);
  const auto& front = _faces[0]->Root();
  front->AddToClassList(AppearanceManager::RootUssClass());
  front->Add(_card);
  auto& properties = _faces[0]->Owner().Get<Engine::Renderer>()->Properties();
  // Written for plain cards too, so that no effect stays from the card before. The comparisons
  // rely on rarities being numbered in rising order.
  properties.SetFloat("_Shine", rarity >= ItemRarity::Rare ? 0.6f : 0.35f);
  properties.SetFloat("_Glitter", rarity >= ItemRarity::Epic ? 1.25f : 0);
  properties.SetFloat("_Mythical", rarity == ItemRarity::Mythical ? 1 : 0);
  auto back = Scenes::Instance() ? Module::Get<Scenes>().GetCardRarity(rarity) : nullptr;
  _faces[1]->SetNewMaterial(back ? back : std::make_shared<Engine::Material>(CardShader));
}

void WorldItemCard::SetCardAsMystery(bool isMystery) {
  // Testing _item is enough for _card as well: Init sets it only after Show has set the card.
  if (!_item) return;
  const auto options = _card->Options() & ~UIItemCardOptions::Secret;
  _card->SetOptions(isMystery ? options | UIItemCardOptions::Secret : options);
  _card->BindItem(_item);
}

void WorldItemCard::SetCardWhite(bool white) {
  if (!_card) return;
  _card->SetCardWhite(white);
  // The front whitens through the card itself; this tween brings the back along, with the
  // durations that UIItemCard defines.
  TweenOf<&WorldItemCard::Whiteness, &WorldItemCard::SetWhiteness>(*this, white ? 1 : 0)
      .Duration(white ? UIItemCard::SecretWhiteTweenDuration : UIItemCard::SecretWhiteToRevealTweenDuration)
      .Play();
}

void WorldItemCard::SetOpacity(float opacity) {
  _opacity = opacity;
  SetProperty("_Opacity", opacity);
}

void WorldItemCard::SetWhiteness(float whiteness) {
  _whiteness = whiteness;
  _faces[1]->Owner().Get<Engine::Renderer>()->Properties().SetFloat("_OverlayStrength", whiteness);
}

void WorldItemCard::SetProperty(std::string_view name, float value) {
  for (auto* face : _faces) face->Owner().Get<Engine::Renderer>()->Properties().SetFloat(name, value);
}

void WorldItemCard::PlayGachaIdleAnim() {
  constexpr float Angle = 15, SecondsEachWay = 0.5f;
  // Runs on the node, not on this component, which is why PrepareForReuse stops the tweens of
  // both.
  TweenLocalRotation(Owner(), Vector3{0, -Angle, 0}, Vector3{0, Angle, 0})
      .Duration(2 * SecondsEachWay)
      .PingPong()
      .EaseInOutCubic()
      .Loop()
      .Play();
}

void WorldItemCard::PrepareForReuse() {
  // Before the values are reset, or a running tween would write over them.
  Tween::Stop(*this, 0, false);
  Tween::Stop(Owner(), 0, false);
  if (auto card = std::exchange(_card, nullptr)) {
    card->RemoveFromHierarchy();
    card->Dispose();
  }
  _item = nullptr;
  _revealType = CardRevealType::Standard;
  Owner().SetLocalPosition({});
  Owner().SetLocalRotation({});
  SetOpacity(1);
  SetWhiteness(0);
}

void WorldItemCard::OnDestroyed() { _card = nullptr; }

// --- Its scene

void ItemCardScene::OnCreated() {
  AddStageCamera(FieldOfView);
  _card = &Owner().AddChild("Card").Add<WorldItemCard>();
}

void ItemCardScene::OnRenderSizeChange(const Ref<Engine::RenderTexture>& picture) {
  const auto width = static_cast<float>(picture->Width()), height = static_cast<float>(picture->Height());
  const auto share = CardShare();
  // The height that must be visible so that the card fits both ways. At a share of 0.9, a square
  // picture needs max(3.42, 2.44) = 3.42, so the height decides; one of 500 x 1000 needs 2.44 * 2
  // = 4.89, so the width does.
  const float visible = std::max(WorldItemCard::Size.y / share.y, WorldItemCard::Size.x / share.x * height / width);
  // Half the visible height over the tangent of half the angle: 3.42 gives 1.71 / tan(15°), about
  // 6.4.
  const float distance = visible / 2 / std::tan(FieldOfView / 2 * DegreesToRadians);
  Camera()->Owner().SetLocalPosition({0, 0, -distance});
  _card->SetSharpness(height / visible * Sharpness);
}

namespace {

class ItemCardSceneTemplate final : public VirtualSceneTemplate {
  void Build(Engine::Node& node) const override { node.Add<ItemCardScene>(settings); }
};
DATA_CLASS(ItemCardSceneTemplate)

}  // namespace

}  // namespace Vaziza::UI
