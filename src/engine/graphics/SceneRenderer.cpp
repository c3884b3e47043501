/*
 * Draws what a camera sees: it clears, fills in the sky, then goes through backdrops, opaque and
 * transparent things. Draw writes the settings into the device's globals, GatherItems fills _items
 * in drawing order, GatherQuads merges simple pictures into one mesh, and DrawItems draws the
 * list. Where the camera allows it, PutStillFirst moves what hasn't changed lately to the front,
 * and a smooth picture of that part, kept from an earlier frame, is copied instead. DrawItems
 * counts quads as it goes, so they must never change places with each other after GatherQuads.
 */
#include "engine/graphics/SceneRenderer.h"

#include "engine/graphics/DrawingPace.h"
#include "engine/graphics/FramebufferCopy.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/GraphicsLibrary.h"
#include "engine/graphics/RenderPipeline.h"
#include "engine/graphics/SampleBuffer.h"

namespace Vaziza::Engine {

// Those that may change at any time would have the others written again with them.
bool SceneRenderer::IsQuad(const Renderable& renderable) const {
  // A merged run is drawn with one material and no PropertyBlock, which rules out further
  // materials and values of its own.
  return renderable.stamp != 0 && renderable.others.empty() && !renderable.mesh->Quad().empty() &&
         (!renderable.properties || renderable.properties->Stamp() == 0);
}

void SceneRenderer::GatherQuads() {
  // 16,384 quads have 65,536 corners, the last of which is number 65,535. Quads beyond that are
  // drawn on their own.
  constexpr size_t most = (1 << 16) / 4;  // as many as indices can name
  _quadStamps.clear();
  for (auto& item : _items) {
    item.isQuad = _quadStamps.size() < most && IsQuad(*item.renderable);
    if (item.isQuad) _quadStamps.push_back(item.renderable->stamp);
  }
  // The same stamps in the same order stand for the same corners, so nothing is uploaded.
  if (_quadStamps == _lastQuadStamps) return;
  const size_t count = _quadStamps.size(), before = _lastQuadStamps.size();
  std::swap(_quadStamps, _lastQuadStamps);
  _corners.clear();
  for (auto& item : _items) {
    if (!item.isQuad) continue;
    for (auto& corner : item.renderable->mesh->Quad()) {
      _corners.push_back({item.renderable->transform.MultiplyPoint3x4(corner.position), corner.uv});
    }
  }
  if (count == 0) return _quads.reset();
  // The indices depend on the number of quads alone, so as many as before need just new corners.
  if (count == before && _quads) return _quads->UpdateVertices(0, _corners);
  std::vector<uint16_t> indices;
  indices.reserve(count * 6);
  for (size_t first = 0; first < _corners.size(); first += 4) {
    // Two triangles that share the diagonal from 0 to 2. The second quad gets 4, 5, 6, 7, 4, 6.
    for (int corner : {0, 1, 2, 3, 0, 2}) indices.push_back(uint16_t(first + corner));
  }
  _quads = Mesh::Create(_corners, indices);
}

// The globals outlast this call, so everything is written each time, even what is off. Equal
// values leave their stamp as it is, and with it a kept picture stays valid.
void SceneRenderer::ApplySettings() const {
  static const PropertyId fogColor("_FogColor"), fog("_Fog"), fogPower("_FogPower");
  auto& globals = GraphicsDevice::Current().Globals();
  auto color = settings.fogColor;
  if (!settings.fog) color.a = 0;
  const bool isLinear = settings.fogMode == FogMode::Linear;
  // At least 0.001, so that equal distances don't divide by zero. With 0 and 300 the second number
  // of _Fog is 1/300.
  const float length = std::max(settings.fogEndDistance - settings.fogStartDistance, 0.001f);
  globals.SetColor(fogColor, color);
  globals.SetVector(fog,
                    isLinear ? Vector4{settings.fogStartDistance, 1 / length} : Vector4{0, 0, settings.fogDensity});
  globals.SetFloat(fogPower, settings.fogMode == FogMode::ExponentialSquared ? 2 : 1);

  static const PropertyId above("_AmbientSky"), aside("_AmbientEquator"), below("_AmbientGround");
  static const PropertyId sunWay("_SunDirection"), sunColor("_SunColor");
  auto dimmed = [](Color color, float by) { return Color{color.r * by, color.g * by, color.b * by, 1}; };
  globals.SetColor(above, dimmed(settings.ambientSkyColor, settings.ambientIntensity));
  globals.SetColor(aside, dimmed(settings.ambientEquatorColor, settings.ambientIntensity));
  globals.SetColor(below, dimmed(settings.ambientGroundColor, settings.ambientIntensity));
  const auto way = Normalized(settings.sunDirection);
  globals.SetVector(sunWay, {way.x, way.y, way.z});
  globals.SetColor(sunColor, settings.sunColor);
  static const std::array<std::pair<PropertyId, PropertyId>, 4> lamps{{{"_Light0", "_LightColor0"},
                                                                       {"_Light1", "_LightColor1"},
                                                                       {"_Light2", "_LightColor2"},
                                                                       {"_Light3", "_LightColor3"}}};
  for (size_t i = 0; i < lamps.size(); ++i) {
    const bool isThere = settings.additionalLights && i < settings.lights.size();
    // Black in the places left over puts out the lamps of a scene that was drawn before.
    const auto light = isThere ? *settings.lights[i] : PointLight{.color = Color::Black()};
    globals.SetVector(lamps[i].first, {light.position.x, light.position.y, light.position.z, light.range});
    globals.SetColor(lamps[i].second, light.color);
  }
}

// What follows each other is drawn by one call.
void SceneRenderer::ChoosePieces(const Camera& camera, const Matrix4x4& toScreen, const Renderable& renderable) {
  _ranges.clear();
  // Pieces have their bounds and front in the space of the mesh, so the eye is brought there.
  // Without an inverse just the test for sight is left.
  const auto toLocal = renderable.transform.Inverse();
  const Vector3 eye = toLocal ? toLocal->MultiplyPoint3x4(camera.position) : Vector3();
  for (auto& piece : renderable.mesh->Pieces()) {
    if (toLocal && !camera.orthographic && piece.spread < 1) {
      const Vector3 way = piece.bounds.center - eye;
      // Left out if even the triangle turned most towards the eye, anywhere in the bounds, looks
      // away. At a distance of 10 straight along front, with spread 0.5 and extents of length 2,
      // 10 >= 5 + 2 holds; from the side, 0 doesn't reach 7. A parallel view has no single eye
      // point, so it skips this.
      if (Dot(way, piece.front) >= piece.spread * Length(way) + Length(piece.bounds.extents)) continue;
    }
    if (!IsInView(toScreen, piece.bounds)) continue;
    // A piece that starts at 300 after a range of 300 from 0 makes one range of 600. Just
    // neighbours in the list are joined.
    if (!_ranges.empty() && _ranges.back().first + _ranges.back().count == piece.range.first) {
      _ranges.back().count += piece.range.count;
    } else {
      _ranges.push_back(piece.range);
    }
  }
}

// New pixels in the same texture change no stamp, so what reads textures can't be taken for still.
static bool HasTextures(const Material& material) {
  return std::ranges::any_of(material.GetShader()->Program(material.Keywords()).uniforms, [](auto& uniform) {
    return uniform.type == GL_SAMPLER_2D || uniform.type == GL_SAMPLER_2D_ARRAY;
  });
}

// Returns how many items at the front are still. Of a still backdrop, a moving thing, a still one
// and a transparent one, the middle two change places and the result is 2. A single backdrop that
// isn't still makes it 0, since nothing may overtake it. The partition is stable, so quads, which
// don't count as still, keep the order of their corners.
size_t SceneRenderer::PutStillFirst() {
  auto isStill = [&](const Item& item) {
    const uint64_t stamp = item.renderable->stamp;
    // The front entry is the highest stamp of the oldest drawing remembered, so a thing has to
    // stay unchanged for some drawings before it counts as still.
    return stamp != 0 && stamp <= _newestStamps.front() && !item.isQuad && !HasTextures(*item.material);
  };
  // Backdrops lie over each other in their order.
  const auto surfaces = std::ranges::find_if(_items, [](auto& item) { return item.kind != Item::Kind::Backdrop; });
  if (!std::all_of(_items.begin(), surfaces, isStill)) return 0;
  const auto transparent = std::ranges::find(_items, Item::Kind::Transparent, &Item::kind);
  return size_t(std::stable_partition(surfaces, transparent, isStill) - _items.begin());
}

// Mixes the view, the background, the globals and the still items into one number; the rotation
// makes their order count. The size of the target isn't in it, so IsKept compares that as well.
uint64_t SceneRenderer::StampOfStill(const GraphicsView& view, const Camera& camera, size_t count) const {
  uint64_t stamp = 0;
  const auto add = [&](uint64_t value) { stamp = std::rotl((stamp ^ value) * 0x9e3779b97f4a7c15, 29); };
  for (auto& column : view.viewProjection.m) {
    for (float value : column) add(std::bit_cast<uint32_t>(value));
  }
  const auto& behind = camera.background;
  for (float value : {behind.r, behind.g, behind.b, behind.a}) add(std::bit_cast<uint32_t>(value));
  add(uint64_t(camera.clear));
  add(GraphicsDevice::Current().Globals().Stamp());  // light and fog
  for (auto& item : std::span(_items).first(count)) {
    add(item.renderable->stamp);
    add(item.renderable->properties ? item.renderable->properties->Stamp() : 0);
    add(item.material->Stamp());
    add(item.material->Keywords());
    // Tells apart the parts of one mesh that share a material.
    add(item.range.first);
  }
  return stamp;
}

void SceneRenderer::Draw(const Camera& camera, std::span<const Renderable> renderables) {
  constexpr size_t least = 1'000;  // a camera costs as much as that many triangles
  // Comes before anything touches the target, which stays as it is if the pace grants nothing.
  if (pace && pace->Take(least) == 0) return;
  const auto use = pace ? pace->Use() : Connection();
  auto& device = GraphicsDevice::Current();
  TargetScope target(camera.target);
  // For a field of 90 degrees this is the tangent of 45, which is 1.
  float size = camera.orthographic ? camera.orthographicSize
                                   : std::tan(camera.fieldOfView * DegreesToRadians / 2);  // at a distance of 1
  const GraphicsView view{camera.ViewProjection(), camera.position, camera.rotation, size};
  if (camera.viewport != Rect{0, 0, 1, 1}) device.SetViewport(camera.viewport);
  ApplySettings();
  // The camera's own sky wins over that of the settings, and this one over the renderer's.
  const Material* behind = camera.sky ? camera.sky.get() : settings.skybox ? settings.skybox.get() : sky.get();
  const auto background = camera.clear == CameraClear::Sky ? settings.skyColor : std::nullopt;
  if (camera.clear == CameraClear::Depth) {
    device.Clear(std::nullopt);
  } else if (camera.clear != CameraClear::Nothing) {
    device.Clear(background.value_or(camera.background));
  }
  if (camera.clear == CameraClear::Sky && behind) device.Fill(*behind, view);

  const auto sight = camera.ownSight.value_or(view.viewProjection);
  GatherItems(camera, sight, renderables);
  // Has to come before PutStillFirst, which asks isQuad of each item.
  GatherQuads();
  const bool isWhole = camera.viewport == Rect{0, 0, 1, 1} && camera.clear <= CameraClear::Color;
  const bool isSampled = RenderPipeline::Current.samples > 1;
  // A kept picture replaces the whole target, so it is ruled out where the camera fills just a
  // part of it or has a sky behind.
  const size_t still = isWhole && camera.target && !camera.orthographic && !behind && !isSampled ? PutStillFirst() : 0;
  uint64_t newest = 0;
  for (auto& renderable : renderables) newest = std::max(newest, renderable.stamp);
  // Moves on after PutStillFirst, which needs the oldest entry. This drawing then takes its place
  // at the back.
  std::ranges::rotate(_newestStamps, _newestStamps.begin() + 1);
  _newestStamps.back() = newest;
  const uint64_t stamp = still > 0 ? StampOfStill(view, camera, still) : 0;
  const bool isKept = still > 0 && IsKept(camera, stamp);
  if (isKept) CopyWithDepth(_still.picture, camera.target);
  // The first ones are in the copied picture already, and its depth lets the rest be hidden behind
  // them.
  DrawItems(camera, view, sight, isKept ? still : 0, _items.size());
  if (still > 0) KeepStill(camera, view, sight, still, background.value_or(camera.background), stamp);
}

// What the camera sees, in the order in which it is drawn.
void SceneRenderer::GatherItems(const Camera& camera, const Matrix4x4& sight, std::span<const Renderable> renderables) {
  const Vector3 forward = camera.rotation * Vector3{0, 0, 1};
  _items.clear();
  for (auto& renderable : renderables) {
    if (!renderable.mesh || !renderable.material) continue;
    // The shift comes before the &: with the layers 0b101, number 2 is seen and number 1 isn't.
    if (!(camera.layers >> renderable.layer & 1)) continue;
    // Quads stay even if they are out of sight: a camera that moves changes nothing about them.
    const bool isTested = camera.ownSight || !IsQuad(renderable);
    if (isTested && !IsInView(sight * renderable.transform, renderable.bounds)) continue;
    Vector3 center = renderable.transform.MultiplyPoint3x4(renderable.bounds.center);
    float distance = Dot(center - camera.position, forward);
    if (!std::isfinite(distance)) continue;  // it has no place in the order
    const auto parts = renderable.mesh->Parts();
    // A mesh without parts goes through once, as a whole. Parts beyond the materials aren't drawn:
    // with one further material, the third part is left out.
    for (size_t part = 0; part < std::max<size_t>(parts.size(), 1) && part <= renderable.others.size(); ++part) {
      const Material* material = part == 0 ? renderable.material : renderable.others[part - 1].get();
      if (!material) continue;
      const bool isTransparent = material->GetShader()->BlendMode() != Shader::Blend::None;
      if (!((isTransparent ? transparentLayers : opaqueLayers) >> renderable.layer & 1)) continue;
      const int queue = material->Queue();
      // Blending chooses the layer mask above, but the queue chooses the order. A material that
      // doesn't blend and has the queue 2600 is sorted among the transparent ones, unless it is a
      // backdrop.
      const bool isLate = queue > 2500;
      const auto kind = renderable.sortOrder < Backdrop / 2 ? Item::Kind::Backdrop
                        : isLate                            ? Item::Kind::Transparent
                                                            : Item::Kind::Opaque;
      // The sign puts far before near for late ones: -20 comes before -5.
      _items.push_back({&renderable, material, parts.empty() ? MeshRange() : parts[part], kind, renderable.sortOrder,
                        queue, renderable.priority, isLate ? -distance : distance});
    }
  }
  std::ranges::sort(_items, {}, [](const Item& item) {  // equals keep their order in the list
    // The address within the caller's list settles ties, since the sort itself isn't stable.
    return std::tuple(item.kind, item.sortOrder, item.queue, item.priority, item.distance, item.renderable);
  });
}

bool SceneRenderer::IsKept(const Camera& camera, uint64_t stamp) const {
  return _still.picture && _still.picture->Size() == camera.target->Size() && stamp == _still.stamp;
}

// For the next frames, once all of this one is drawn: smooth edges take several times as long, and if there is no time left
// for them, nothing is missing.
void SceneRenderer::KeepStill(const Camera& camera, const GraphicsView& view, const Matrix4x4& sight, size_t count,
                              Color background, uint64_t stamp) {
  // A picture is drawn when a stamp comes twice in a row: of A, B, B, the third call draws it, and
  // the next frame can copy it. While the camera moves, no time goes into pictures that would be
  // outdated at once.
  const auto lastStamp = std::exchange(_still.lastStamp, stamp);
  if (IsKept(camera, stamp)) {
    if (_still.fineQuarters < 4) RefineStill(camera, view, sight, count, background);
    return;
  }
  const bool mayChange = stamp != lastStamp, isTooMuch = pace && pace->IsLate();
  if (mayChange || isTooMuch) return;
  const auto size = camera.target->Size();
  if (!_still.picture || _still.picture->Size() != size) {
    _still.picture = RenderTexture::Create(size.x, size.y, true, camera.target->Format());
  }
  DrawSmoothly(_still.picture, camera, view, sight, count, background);
  // If the time ran out meanwhile, the picture may lack something. With 0 for its stamp, IsKept
  // doesn't take it for this one.
  _still.stamp = pace && pace->IsOver() ? 0 : stamp;
  _still.fineQuarters = 0;
}

// Draws the next quarter twice as high and wide, for its colours. Otherwise lines that are finer than a pixel would be
// dashes. All at once would take as long as several frames.
void SceneRenderer::RefineStill(const Camera& camera, const GraphicsView& view, const Matrix4x4& sight, size_t count,
                                Color background) {
  const auto size = _still.picture->Size();
  // Rounded up, so that quarters of odd sizes overlap instead of leaving a gap: a width of 101 has
  // two halves of 51, from 0 and from 50.
  const Vector2Int half{(size.x + 1) / 2, (size.y + 1) / 2};
  const int quarter = _still.fineQuarters++;
  const Vector2Int place{quarter % 2 * (size.x - half.x), quarter / 2 * (size.y - half.y)};
  const float wider = float(size.x) / float(half.x), higher = float(size.y) / float(half.y);
  // The centre of the quarter, where the picture goes from -1 to 1. At 100 by 60, quarter 1 starts
  // at (50, 0) and has its centre at (0.5, -0.5). closer then doubles the scale and moves by (-1,
  // 1), so that x from 0 to 1 fills the width.
  const float x = float(2 * place.x + half.x) / float(size.x) - 1, y = float(2 * place.y + half.y) / float(size.y) - 1;
  const auto closer = Matrix4x4::Translate({-x * wider, -y * higher, 0}) * Matrix4x4::Scale({wider, higher, 1});
  GraphicsView part = view;
  part.viewProjection = closer * view.viewProjection;
  const auto picture = RenderTexture::Create(2 * half.x, 2 * half.y, true, _still.picture->Format());
  // The sight is narrowed in the same way, so pieces outside of this quarter are left out.
  DrawSmoothly(picture, camera, part, closer * sight, count, background);
  // Leaves before the copy, so that a quarter that ran out of time keeps its coarser pixels.
  if (DrawingPace::Current && DrawingPace::Current->IsOver()) return;
  CopyHalved(picture, _still.picture, place);
}

void SceneRenderer::DrawSmoothly(const Ref<RenderTexture>& picture, const Camera& camera, const GraphicsView& view,
                                 const Matrix4x4& sight, size_t count, Color background) {
  constexpr int samples = 4;  // of each pixel
  SampleBuffer::Create(*picture, samples)->Draw(picture, [&] {
    // Has to be opened inside the callback, while the buffer stands in for the picture; otherwise
    // the samples would get nothing.
    TargetScope target(picture);
    GraphicsDevice::Current().Clear(background);
    DrawItems(camera, view, sight, 0, count);
  });
}

void SceneRenderer::DrawItems(const Camera& camera, const GraphicsView& view, const Matrix4x4& sight, size_t begin,
                              size_t end) {
  auto& device = GraphicsDevice::Current();
  // Counts quads, not items. There are none among the still items, so it starts at 0 even if begin
  // is greater.
  size_t quad = 0;
  bool isLarge = begin > 0;  // what has been drawn: the device works on it while the rest is prepared
  for (size_t i = begin; i < end;) {
    auto& renderable = *_items[i].renderable;
    // The exchange makes this happen once, before the first transparent thing, and again only if
    // something with pieces is drawn after it.
    if (_items[i].kind == Item::Kind::Transparent && std::exchange(isLarge, false)) device.Flush();
    if (!renderable.mesh->Pieces().empty()) {
      ChoosePieces(camera, sight * renderable.transform, renderable);
      device.Draw(view, *renderable.mesh, *_items[i].material, renderable.transform, renderable.properties, _ranges);
      isLarge = true;
      ++i;
      continue;
    }
    if (!_items[i].isQuad) {
      device.Draw(view, *renderable.mesh, *_items[i].material, renderable.transform, renderable.properties,
                  _items[i].range);
      ++i;
      continue;
    }
    const size_t first = i;
    while (i < end && _items[i].isQuad && _items[i].renderable->material == renderable.material) ++i;
    // Neighbours with the same material share a call. Quads with the materials A, A, B draw 12
    // indices from 0 on, then 6 from 12 on. GatherQuads has already moved their corners to their
    // places, so no transform is passed.
    device.Draw(view, *_quads, *renderable.material, {}, nullptr, {quad * 6, (i - first) * 6});
    quad += i - first;
  }
}

}  // namespace Vaziza::Engine
