/*
 * Makes pictures of characters and keeps them under a hash of what they show. LoadAsync asks the
 * asset manager for that id, with MakeAsync as the way to make the image. MakeAsync takes one of
 * two ways: DrawFlat rasterizes the drawing on a worker thread, while DrawMoment poses a skinned
 * mesh and renders it with the graphics device through Draw. Both report through isComplete
 * whether the art was complete, and the image carries that along.
 */
#include "avatar/CharacterPicture.h"

#include "avatar/CharacterAnimation.h"
#include "avatar/CharacterAnimator.h"
#include "avatar/CharacterDrawing.h"
#include "avatar/CharacterImageOptions.h"
#include "avatar/CharacterSkeleton.h"
#include "avatar/ClothingAsset.h"
#include "content/IAssetManager.h"
#include "content/ImageAsset.h"
#include "content/NativeImage.h"
#include "core/Async.h"
#include "core/HashBuilder.h"
#include "device/AppearanceManager.h"
#include "device/GameStats.h"
#include "device/PerformanceManager.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/GraphicsDevice.h"
#include "items/ClothingPaletteMap.h"

namespace Vaziza {

namespace {

using Skin = std::array<Transform2D, CharacterSkeleton::MaxBoneCount>;

// What is seen of it above a height, as the shader will draw it.
Rect FindArea(const CharacterMesh& mesh, const Skin& skin, float lowest) {
  // Starts inside out, so that the first vertex sets both ends. If none counts, min stays above
  // max and the result is a unit square, which can be divided by.
  Vector2 min{1e9f, 1e9f}, max{-1e9f, -1e9f};
  for (const auto index : mesh.Indices()) {
    const auto& vertex = mesh.Asset().Vertices()[index];
    Vector2 place;
    for (size_t i = 0; i < vertex.bones.size(); ++i) {
      place += skin[size_t(vertex.bones[i])]({vertex.position.x, vertex.position.y}) * vertex.weights[i];
    }
    if (place.y < lowest) continue;
    min = {std::min(min.x, place.x), std::min(min.y, place.y)};
    max = {std::max(max.x, place.x), std::max(max.y, place.y)};
  }
  return min.x < max.x ? Rect::FromMinMax(min, max) : Rect{0, 0, 1, 1};
}

// What the options show of it, in units.
Rect FindArea(const CharacterMesh& mesh, const Skin& skin, float unit, const CharacterImageOptions& options) {
  // It's lowest() and not min(), which is the smallest positive float and would leave out what is
  // below zero.
  constexpr float Everywhere = std::numeric_limits<float>::lowest();
  if (!options.frame) return FindArea(mesh, skin, Everywhere);
  const auto [min, max] = *options.frame;
  // Frames count downwards and units upwards, so the ends of y change places: with a unit of 0.01,
  // -300 to 0 becomes 0 to 3.
  auto area = Rect::FromMinMax({float(min.x) * unit, float(-max.y) * unit}, {float(max.x) * unit, float(-min.y) * unit});
  if (!options.standsOnEdge) return area;
  // The edge is the frame's bottom or the lowest vertex, whichever is higher, so no gap stays
  // below the feet. Above it the area grows to hold the whole character: a frame from -0.2 to 3,
  // with feet at 0 and a hat up to 3.4, becomes 0 to 3.4.
  const float edge = std::max(area.y, FindArea(mesh, skin, Everywhere).y);
  area = Union(area, FindArea(mesh, skin, edge));
  return Rect::FromMinMax({area.x, edge}, area.Max());
}

RectInt ToRect(const CharacterImageOptions::Frame& frame) { return RectInt::FromMinMax(frame.min, frame.max); }

// A negative length counts pixels of the picture for each one of the skeleton.
int ToPixels(int wanted, float length) {
  // A wanted -2 for a length of 150 gives 300; 0 gives 1, as a picture can't be empty.
  return std::max(wanted < 0 ? SaturateRounded<int>(length * float(-wanted)) : wanted, 1);
}

// As fine as the picture: there are no smaller copies of textures, and larger ones flicker. Never that of small people
// in rooms, whose outlines are coarse.
ImageQuality QualityOf(const CharacterImageOptions& options) {
  constexpr int UsualHeight = 300;
  const int height = options.frame ? options.frame->max.y - options.frame->min.y : UsualHeight;
  const auto size = options.imageSize.y;
  // 600 pixels for a frame 300 high are 2 for each of the skeleton, the same as a size of -2.
  const float perPixel = size < 0 ? float(-size) : float(size) / float(std::max(height, 1));
  for (auto quality : {ImageQuality::Low, ImageQuality::Standard, ImageQuality::High, ImageQuality::Ultra}) {
    // The first quality that is fine enough wins; clothingQuality ends the search early and so is
    // the limit.
    if (perPixel <= float(quality) || quality >= options.clothingQuality) return quality;
  }
  return ImageQuality::Max;
}

// A shadow reaches further than whoever throws it.
RectInt WithRoomFor(const CharacterImageShadowOptions& shadow, const RectInt& area, Vector2Int imageSize) {
  const int blur = shadow.blurRadius * shadow.blurIterations * shadow.blurDownSample;
  const float reach = float(blur) + std::max(std::abs(shadow.offset.x), std::abs(shadow.offset.y));
  // From pixels of the picture to those of the skeleton: a reach of 16 in a picture 160 high, for
  // an area of 300 by 400, makes 40 on each side.
  const int room = int(std::ceil(reach / float(std::max(imageSize.y, 1)) * float(std::max(area.width, area.height))));
  return {area.x - room, area.y - room, area.width + 2 * room, area.height + 2 * room};
}

}  // namespace

// --- What is kept

ObjectId CharacterPicture::CacheId() const {
  // Part of the hash, so raising it gives every picture a new id and none drawn the old way is
  // found.
  constexpr int Version = 5;  // of how pictures look
  HashBuilder hash;
  hash.AddInt(Version);
  Options->id.AddTo(hash);
  hash.AddInt(Options->imageSize.x).AddInt(Options->imageSize.y);  // it may be that of an element
  Outfit.AddTo(hash);
  hash.AddInt(int(Direction));
  // Time counts only with an animation, and in milliseconds: 1.2341 and 1.2344 share a picture.
  if (!Animation.empty()) hash.AddString(Animation).AddInt(SaturateRounded<int>(Time * 1000));
  if (Background) hash.AddColor(ToColor32(*Background));
  if (Rarity) hash.AddInt(int(*Rarity));
  // Vibrant pictures and those with NoLightMode count as the same in either mode, so they keep
  // their id when it's switched.
  hash.AddBool(IsVibrant).AddBool(UI::LightMode::IsEnabled() && !IsVibrant && !NoLightMode);
  for (const auto slot : Slots) hash.AddULong(slot);
  if (Colors) Colors->AddTo(hash);
  return ObjectId::FromHash(hash.ToHash());
}

Ref<ImageAsset> CharacterPicture::Find() const {
  return Module::Get<IAssetManager>().TryGetAsset<ImageAsset>(CacheId().ToString());
}

Task<Ref<ImageAsset>> CharacterPicture::LoadAsync(bool lowPriority) const {
  return Module::Get<IAssetManager>().LoadAssetAsync<ImageAsset>(
      CacheId().ToString(), [picture = *this, lowPriority] { return picture.MakeAsync(lowPriority); });
}

Task<std::unique_ptr<Asset>> CharacterPicture::MakeAsync(bool lowPriority) const {
  const PerformanceRequirement requirement =
      lowPriority ? PerformanceRequirement() : PerformanceRequirement(PerformanceLevel::Animation);
  const auto counted = GameStats::CharacterImageLoadCount.IncrementAndAutoDecrement();
  // Only what moves can be turned round.
  const bool isFlat = Animation.empty() && !IsMirrored(Direction);
  // The drawing method writes to this through a reference, even after it was suspended; a local of
  // this coroutine outlasts the co_await.
  bool isComplete = true;
  auto texture = co_await (isFlat ? DrawFlat(isComplete) : DrawMoment(isComplete));
  auto image = std::make_unique<ImageAsset>(std::move(texture));
  image->IsComplete = isComplete;
  co_return image;
}

// --- As it was drawn

Task<Ref<Engine::Texture>> CharacterPicture::DrawFlat(bool& isComplete) const {
  auto drawing = co_await CharacterDrawing::LoadAsync(Outfit, {
      .Side = ToSide(Direction), .Quality = Options->clothingQuality, .Colors = Colors, .Rarity = Rarity,
      .IsVibrant = IsVibrant, .NoLightMode = NoLightMode,
      .IsLeftOut = [this](uint64_t slot, bool isShown, const ClothingSlot& art) {
        // Slots named by the caller replace the usual choice, even with ones not usually shown;
        // hidden attachments stay out either way.
        const bool isChosen = Slots.empty() ? isShown : Slots.contains(slot);
        const auto& hidden = Options->hiddenAttachments;
        return !isChosen || std::ranges::find(hidden, art.Slot) != hidden.end();
      }});
  isComplete = drawing.IsComplete;
  // All groups together, or one pixel if there are none. A frame replaces that, and room for the
  // shadow is added only without one.
  RectInt area = drawing.Groups.empty() ? RectInt{0, 0, 1, 1} : drawing.Groups.front().rect;
  for (auto& group : drawing.Groups) area = Encapsulate(area, group.rect);
  if (Options->frame) area = ToRect(*Options->frame);
  else if (Options->shadow) area = WithRoomFor(*Options->shadow, area, Options->imageSize);
  for (auto& group : drawing.Groups) group.rect = area;
  for (auto& slot : drawing.Slots) slot.rect = area;

  const CharacterRasterizer::Background background{ToColor32(Background.value_or(Options->defaultBackgroundColor))};
  CharacterRasterizer::Options options{
      .groups = drawing.Groups.data(), .groupCount = int(drawing.Groups.size()),
      .slots = drawing.Slots.data(), .slotCount = int(drawing.Slots.size()),
      .background = &background, .shadow = nullptr,
      .imageWidth = ToPixels(Options->imageSize.x, float(area.width)),
      .imageHeight = ToPixels(Options->imageSize.y, float(area.height)), .resolution = int(Options->clothingQuality)};
  // Outside the if, because options points to it until RenderCharacter has run; background and
  // drawing have to last as long.
  CharacterRasterizer::Shadow shadow;
  if (const auto& wanted = Options->shadow) {
    shadow = {wanted->offset.x, wanted->offset.y, ToColor32(wanted->color), wanted->blurDownSample,
              wanted->blurIterations, uint32_t(wanted->blurRadius), wanted->scale};
    options.shadow = &shadow;
  }
  co_await Async::SwitchToWorkerThread();
  const NativeImage image(RenderCharacter(&options));
  co_await Async::SwitchToMainThread();
  co_return image.ToTexture();
}

// --- As it moves

Task<Ref<Engine::Texture>> CharacterPicture::DrawMoment(bool& isComplete) const {
  const auto side = ToSide(Direction);
  auto& assets = Module::Get<IAssetManager>();
  Ref<const CharacterAnimation> animation;
  if (!Animation.empty()) {
    const auto skeleton = co_await assets.LoadAssetAsync<CharacterSkeleton>(Outfit.SkeletonId);
    animation = co_await CharacterAnimation::LoadAsync(skeleton, Animation);
  }
  const auto asset = co_await CharacterAsset::LoadAsync(Outfit, side, QualityOf(*Options), Colors);
  isComplete = asset->IsComplete;
  co_await Async::SwitchToMainThread();
  co_return Draw(asset, animation, Time, IsMirrored(Direction), *Options, Background);
}

Ref<Engine::RenderTexture> CharacterPicture::Draw(Ref<const CharacterAsset> asset,
                                                  Ref<const CharacterAnimation> animation, float time, bool isMirrored,
                                                  const CharacterImageOptions& options,
                                                  std::optional<Color> background) {
  const auto side = asset->Side();
  const float unit = asset->Skeletons()[0]->Scale();
  CharacterAnimator animator;
  const bool isFront = side == CharacterSide::Front;
  animator.SetAssets(isFront ? asset : nullptr, isFront ? nullptr : asset, side);
  if (animation && animation->HasSide(side)) {
    const float part = time / animation->Duration(side);
    // Stands still at the wanted moment. At 2.5 seconds a loop of 2 is at 0.25 of its second
    // round, while an animation that ends stays at 1.
    animator.Play(animation, {.timeScale = 0, .normalizedTime = animation->IsLooping() ? part - std::floor(part)
                                                                                       : std::clamp(part, 0.0f, 1.0f)});
  }
  Skin skin;
  // Before FindArea, which measures the posed skin and the mesh's current indices.
  animator.UpdatePose(0, skin);

  const Rect area = FindArea(animator.Mesh(), skin, unit, options);
  const Vector2Int size{ToPixels(options.imageSize.x, area.width / unit),
                        ToPixels(options.imageSize.y, area.height / unit)};
  // A picture of other proportions shows more.
  const float perPixel = std::max(area.width / float(size.x), area.height / float(size.y));
  // The coarser of the two scales fits everything in: an area of 2 by 3 in 200 by 200 pixels takes
  // 0.015 for each and shows 3 by 3.
  const Vector2 half = Vector2{float(size.x), float(size.y)} * (perPixel / 2);
  // Whoever stands on the edge keeps it at the bottom and the extra room goes above; otherwise
  // it's shared out evenly.
  const Vector2 center{area.Center().x, options.standsOnEdge ? area.y + half.y : area.Center().y};

  auto& device = Engine::GraphicsDevice::Current();
  // Three texels of two floats for each bone. They are point filtered, since a blend would mix
  // neighbouring values, and their single row is why _boneIndex is 0.
  auto bones = Engine::Texture2D::Create(int(skin.size()) * 3, 1, Engine::TextureFormat::RgFloat);
  bones->SetFilter(Engine::TextureFilter::Point);
  bones->Upload({reinterpret_cast<const uint8_t*>(skin.data()), sizeof skin});
  Engine::PropertyBlock properties;
  properties.SetTexture("_BoneTex", bones);
  properties.SetInt("_boneIndex", 0);
  auto picture = Engine::RenderTexture::Create(size.x, size.y, true);
  Engine::TargetScope target(picture);
  device.Clear(background.value_or(options.defaultBackgroundColor));
  // After the clear, so a character without a material still gives the background.
  if (!asset->GetMaterial()) return picture;
  // The model is flipped around zero, so the view's center has to flip too: 0.5 moves to -0.5.
  const float mirror = isMirrored ? -1 : 1;
  const Engine::GraphicsView view{.viewProjection = Engine::OrthographicProjection(
      center.x * mirror - half.x, center.x * mirror + half.x, center.y - half.y, center.y + half.y, -1, 1)};
  device.Draw(view, *animator.Mesh().Upload(), *asset->GetMaterial(), Matrix4x4::Scale({mirror, 1, 1}), &properties);
  return picture;
}

}  // namespace Vaziza
