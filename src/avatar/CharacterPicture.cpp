#include "avatar/CharacterPicture.h"

#include "avatar/CharacterAnimation.h"
#include "avatar/CharacterAnimator.h"
#include "avatar/CharacterImageOptions.h"
#include "avatar/CharacterSkeleton.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/GraphicsDevice.h"

namespace Vaziza {

namespace {

using Skin = std::array<Transform2D, CharacterSkeleton::MaxBoneCount>;

// What is seen of it, as the shader will draw it.
Rect FindArea(const CharacterMesh& mesh, const Skin& skin) {
  Vector2 min{1e9f, 1e9f}, max{-1e9f, -1e9f};
  for (const auto index : mesh.Indices()) {
    const auto& vertex = mesh.Asset().Vertices()[index];
    Vector2 place;
    for (size_t i = 0; i < vertex.bones.size(); ++i) {
      place += skin[size_t(vertex.bones[i])]({vertex.position.x, vertex.position.y}) * vertex.weights[i];
    }
    min = {std::min(min.x, place.x), std::min(min.y, place.y)};
    max = {std::max(max.x, place.x), std::max(max.y, place.y)};
  }
  return min.x < max.x ? Rect::FromMinMax(min, max) : Rect{0, 0, 1, 1};
}

}  // namespace

Ref<Engine::RenderTexture> CharacterPicture::Draw(Ref<const CharacterAsset> asset,
                                                  Ref<const CharacterAnimation> animation, float time, bool isMirrored,
                                                  const CharacterImageOptions& options) {
  const auto side = asset->Side();
  const float unit = asset->Skeletons()[0]->Scale();
  CharacterAnimator animator;
  const bool isFront = side == CharacterSide::Front;
  animator.SetAssets(isFront ? asset : nullptr, isFront ? nullptr : asset, side);
  if (animation && animation->HasSide(side)) {
    const float part = time / animation->Duration(side);
    animator.Play(animation, {.timeScale = 0, .normalizedTime = animation->IsLooping() ? part - std::floor(part)
                                                                                       : std::clamp(part, 0.0f, 1.0f)});
  }
  Skin skin;
  animator.UpdatePose(0, skin);

  Rect area = options.frame ? Rect{} : FindArea(animator.Mesh(), skin);
  if (options.frame) {
    const auto [min, max] = *options.frame;
    area = Rect::FromMinMax({float(min.x) * unit, float(-max.y) * unit}, {float(max.x) * unit, float(-min.y) * unit});
  }
  auto toPixels = [&](int wanted, float length) {
    return wanted < 0 ? int(std::lround(length / unit * float(-wanted))) : wanted;
  };
  const Vector2Int size{std::max(toPixels(options.imageSize.x, area.width), 1),
                        std::max(toPixels(options.imageSize.y, area.height), 1)};
  // A picture of other proportions shows more.
  const float perPixel = std::max(area.width / float(size.x), area.height / float(size.y));
  const Vector2 half = Vector2{float(size.x), float(size.y)} * (perPixel / 2), center = area.Center();

  auto& device = Engine::GraphicsDevice::Current();
  auto bones = Engine::Texture2D::Create(int(skin.size()) * 3, 1, Engine::TextureFormat::RgFloat);
  bones->SetFilter(Engine::TextureFilter::Point);
  bones->Upload({reinterpret_cast<const uint8_t*>(skin.data()), sizeof skin});
  Engine::PropertyBlock properties;
  properties.SetTexture("_BoneTex", bones);
  properties.SetInt("_boneIndex", 0);
  auto picture = Engine::RenderTexture::Create(size.x, size.y, true);
  Engine::TargetScope target(picture);
  device.Clear(options.defaultBackgroundColor);
  if (!asset->GetMaterial()) return picture;
  const float mirror = isMirrored ? -1 : 1;
  const Engine::GraphicsView view{.viewProjection = Engine::OrthographicProjection(
      center.x * mirror - half.x, center.x * mirror + half.x, center.y - half.y, center.y + half.y, -1, 1)};
  device.Draw(view, *animator.Mesh().Upload(), *asset->GetMaterial(), Matrix4x4::Scale({mirror, 1, 1}), &properties);
  return picture;
}

}  // namespace Vaziza
