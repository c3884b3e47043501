/*
 * Walks the element tree for each drawing, carrying a Place down from parent to child, and hands
 * the meshes to a renderer. The public Draw resets what belongs to one drawing; below it the
 * private Draw and DrawContent call each other, level by level. A mesh is made anew only when
 * UpdateMesh finds that its inputs have changed. A faded subtree whose parts overlap goes into a
 * texture first, with a renderer of its own at the next _depth. What is of strangers has to pass
 * MayDraw, and one refusal makes the whole drawing return false.
 */
#include "engine/ui/PanelPainter.h"

#include "engine/graphics/GraphicsDevice.h"
#include "engine/ui/ElementShapes.h"

namespace Vaziza::Engine {

namespace {

// Compared exactly: even a slight turn or enlargement counts as not upright, and then OnPixels
// leaves the place unrounded.
bool IsUpright(const Transform2D& t) {
  return std::abs(t.x.x) == 1 && t.x.y == 0 && t.y.x == 0 && std::abs(t.y.y) == 1;
}

}  // namespace

bool PanelPainter::Draw(VisualElement& root, Vector2 size, float scale, DrawingShare& strangers) {
  _scale = scale;
  _strangers = &strangers;
  _pixels = double(size.x) * size.y * scale * scale;
  _isWhole = true;
  ++_drawing;
  // A texture is kept through pauses of up to 60 drawings: at drawing 100, a group last used at 40
  // stays and one last used at 39 goes.
  std::erase_if(_groups, [&](auto& group) { return group->lastDrawing < _drawing - 60; });
  if (_renderers.empty()) _renderers.push_back(std::make_unique<InterfaceRenderer>());
  _renderers.front()->Begin(scale);
  Place whole;
  whole.visible = {0, 0, size.x, size.y};
  Draw(ElementInternals::Of(root), whole);
  return _isWhole;
}

// The cost is the larger of the visible part of the bounds and the area of the letters, taken from
// square units to pixels by the scale squared. A refusal stays in _isWhole until the next drawing
// starts.
bool PanelPainter::MayDraw(const Place& place, size_t triangles, const Rect& bounds, double letters) {
  if (!place.isOfStrangers) return true;
  const Rect seen = Intersection(bounds, place.visible);
  const double area = seen.IsEmpty() ? 0 : double(seen.width) * seen.height;
  const bool mayDraw = _strangers->Take(triangles, std::max(area, letters) * _scale * _scale);
  _isWhole &= mayDraw;
  return mayDraw;
}

bool PanelPainter::MayDraw(const Place& place, const InterfaceMesh& mesh, const Transform2D& toTarget) {
  if (!place.isOfStrangers) return true;
  // The visible area is taken back into the mesh's units to find the letters in it. The
  // determinant turns their area into that of the target: doubling both sides makes it 4 times as
  // large. Without an inverse no letters are counted.
  const auto back = toTarget.Inverse();
  const double size = std::abs(toTarget.x.x * toTarget.y.y - toTarget.x.y * toTarget.y.x);
  const double letters = back ? mesh.LettersWithin(BoundsOf(place.visible, *back)) * size : 0;
  return MayDraw(place, mesh.TriangleCount(), BoundsOf(mesh.LocalBounds(), toTarget), letters);
}

// The opacity is still the parent's; Draw multiplies the element's own into it. A mark on any
// ancestor holds for everything below it.
PanelPainter::Place PanelPainter::PlaceOf(const ElementInternals& element, const Place& parent) const {
  const Transform2D own = element.ToParent();
  return {parent.toTarget * own, parent.layoutOrigin + element.node.Layout().Position(),
          parent.isUpright && IsUpright(own), parent.opacity, parent.visible,
          parent.isOfStrangers || ElementInternals::HasMark(element.element)};
}

Transform2D PanelPainter::OnPixels(const Place& place) const {
  if (!place.isUpright) return place.toTarget;
  auto round = [&](float origin, float layout) {
    return (std::round(layout * _scale) + std::round((origin - layout) * _scale)) / _scale;
  };
  Transform2D rounded = place.toTarget;
  rounded.origin = {round(rounded.origin.x, place.layoutOrigin.x), round(rounded.origin.y, place.layoutOrigin.y)};
  return rounded;
}

void PanelPainter::UpdateMesh(ElementInternals& element, const Place& place) {
  // The length between the rounded edges, not the rounded length. At scale 1, a start of 0.4 and a
  // length of 10.4 end at 10.8, so the side becomes 11 - 0 = 11, and a neighbour that starts at
  // 10.8 begins at 11 too.
  auto side = [&](float start, float length) {
    return (std::round((start + length) * _scale) - std::round(start * _scale)) / _scale;
  };
  // What is enlarged gets glyphs and pictures of its own size, in steps, so that growing costs few new meshes.
  float enlarged = 1;
  if (!place.isUpright) {
    auto& t = place.toTarget;
    const float factor = std::sqrt(std::abs(t.x.x * t.y.y - t.x.y * t.y.x));
    // Rounded up to the next half power of two: a factor of 1.2 gives about 1.41, and 3 gives 4.
    // Up to 1.1, and from 64 on, the mesh keeps the normal size.
    if (factor > 1.1f && factor < 64) enlarged = std::exp2(std::ceil(std::log2(factor) * 2) / 2);
  }
  const Rect& layout = element.node.Layout();
  const MeshPurpose purpose{{side(place.layoutOrigin.x, layout.width), side(place.layoutOrigin.y, layout.height)},
                            _scale * enlarged, place.isUpright};
  // Also those without a mesh: there may have been no room for any of their letters.
  const bool isRecent = element.glyphGeneration == _assets.GlyphGeneration();
  if (!element.isMeshDirty && element.meshPurpose == purpose && isRecent) return;
  // This has to come before the flags are cleared: after a refusal the element keeps its old mesh,
  // still counts as outdated and is tried again at the next drawing.
  if (!MayDraw(place, 0, {})) return;
  element.isMeshDirty = false;
  element.meshPurpose = purpose;
  element.glyphGeneration = _assets.GlyphGeneration();
  InterfaceShapes shapes;
  AddStyledBox(shapes, element, purpose, _assets);
  ElementInternals::Paint(element.element, shapes);
  _assets.UploadGlyphs();
  if (shapes.IsEmpty()) element.mesh = nullptr;
  else if (element.mesh) element.mesh->Set(shapes);
  else element.mesh = InterfaceMesh::Create(shapes);
}

void PanelPainter::Draw(ElementInternals& element, const Place& parent) {
  if (element.style.layout->display == DisplayStyle::None || std::isnan(element.node.Layout().width)) return;
  const float opacity = std::clamp(element.style.transform->opacity, 0.0f, 1.0f);
  // Written as a negation so that an opacity that is not a number is left out as well.
  if (!(parent.opacity * opacity > 0.002f)) return;
  Place place = PlaceOf(element, parent);
  // The mesh is included because it may reach beyond the box; it may still be the one of an
  // earlier drawing, as it is updated only further on. Whatever misses the visible area is skipped
  // with all its children.
  Rect bounds = element.element.BoundingBox();
  if (element.mesh) bounds = Union(bounds, element.mesh->LocalBounds());
  bounds = BoundsOf(bounds, place.toTarget);
  if (!bounds.Overlaps(parent.visible)) return;

  // Of two overlapping parts at half opacity, the lower one would still show through the upper by
  // a quarter. Without overlaps the opacity can simply go into each mesh, which saves a texture.
  if (opacity < 1) {
    std::vector<Rect> drawn;
    const bool isGroup = Overlaps(element, place, drawn);
    place.opacity *= opacity;
    // If there is no texture to be had, the parts are drawn one by one with the opacity in each.
    if (isGroup && DrawAsGroup(element, place, Intersection(bounds, parent.visible))) return;
  } else {
    place.opacity *= opacity;
  }
  DrawContent(element, place);
}

void PanelPainter::DrawContent(ElementInternals& element, const Place& place) {
  // The list may grow while children draw groups, but it holds pointers, so this reference stays
  // good.
  auto& renderer = *_renderers[_depth];
  const Transform2D toTarget = OnPixels(place);
  // Hidden concerns the element's own mesh alone. Children are still visited, and each goes by its
  // own visibility.
  if (element.style.text->visibility != Visibility::Hidden) {
    UpdateMesh(element, place);
    const bool isCut = element.isTooFull && element.IsClipping();
    if (isCut) {
      const Vector2 size = element.node.Layout().Size();
      const Rect whole{0, 0, size.x, size.y};
      renderer.PushClip(whole, toTarget, RadiiWithin(*element.style.box, size, whole));
    }
    if (element.mesh && MayDraw(place, *element.mesh, toTarget)) {
      renderer.Draw(*element.mesh, toTarget, Color::White().WithAlpha(place.opacity));
    }
    if (isCut) renderer.PopClip();
  }
  const auto children = element.element.PhysicalChildren();
  if (children.empty()) return;
  if (!element.IsClipping()) {
    for (auto& child : children) Draw(ElementInternals::Of(*child), place);
    return;
  }
  const Rect clip = element.ClipRect();
  renderer.PushClip(clip, toTarget, RadiiWithin(*element.style.box, element.node.Layout().Size(), clip));
  Place inside = place;
  // This only serves to skip what can't be seen; the renderer's clip does the exact cutting, with
  // its round corners.
  inside.visible = Intersection(place.visible, BoundsOf(clip, place.toTarget));
  if (!inside.visible.IsEmpty()) {
    for (auto& child : children) Draw(ElementInternals::Of(*child), inside);
  }
  renderer.PopClip();
}

// Errs towards true: it compares bounding rectangles, and a mesh of several shapes or a 33rd mesh
// counts as an overlap without a closer look. The meshes are updated first, since their bounds
// decide.
bool PanelPainter::Overlaps(ElementInternals& element, const Place& place, std::vector<Rect>& drawn) {
  constexpr size_t most = 32;
  if (element.style.text->visibility != Visibility::Hidden) {
    UpdateMesh(element, place);
    if (element.mesh) {
      const Rect bounds = BoundsOf(element.mesh->LocalBounds(), place.toTarget);
      if (!element.mesh->IsOneShape() || drawn.size() == most ||
          std::ranges::any_of(drawn, [&](auto& other) { return other.Overlaps(bounds); })) {
        return true;
      }
      drawn.push_back(bounds);
    }
  }
  return std::ranges::any_of(element.element.PhysicalChildren(), [&](auto& child) {
    auto& inner = ElementInternals::Of(*child);
    return inner.style.layout->display != DisplayStyle::None && Overlaps(inner, PlaceOf(inner, place), drawn);
  });
}

bool PanelPainter::DrawAsGroup(ElementInternals& element, const Place& place, const Rect& bounds) {
  const Vector2 min = bounds.Min() * _scale, max = bounds.Max() * _scale;
  const Vector2Int from{static_cast<int>(std::floor(min.x)), static_cast<int>(std::floor(min.y))};
  const Vector2Int to{static_cast<int>(std::ceil(max.x)), static_cast<int>(std::ceil(max.y))};
  // True here means that nothing is left to do. False would make Draw show the content without a
  // group.
  if (to.x <= from.x || to.y <= from.y || !MayDraw(place, 0, bounds)) return true;
  // On a whole pixel, so that moving the content by it leaves the rounding as it would be without
  // the group.
  const Vector2 origin{static_cast<float>(from.x) / _scale, static_cast<float>(from.y) / _scale};
  auto* group = FindGroup(to - from, place.isOfStrangers);
  if (!group) return false;
  {
    const TargetScope target(group->texture);
    GraphicsDevice::Current().Clear(Color::Clear());
    Place inside = place;
    inside.toTarget = Transform2D::Translate(-origin) * place.toTarget;
    inside.layoutOrigin = place.layoutOrigin - origin;
    inside.visible = {0, 0, bounds.Max().x - origin.x, bounds.Max().y - origin.y};
    // The group's opacity is applied once, when its texture is drawn; inside, only the opacities
    // further down count.
    inside.opacity = 1;
    // The outer renderer is still at work, with its clips, so each depth has its own, made at
    // first need and kept.
    if (_renderers.size() == ++_depth) _renderers.push_back(std::make_unique<InterfaceRenderer>());
    _renderers[_depth]->Begin(_scale);
    DrawContent(element, inside);
    --_depth;
  }
  _renderers[_depth]->Draw(*group->mesh, Transform2D::Translate(origin), Color::White().WithAlpha(place.opacity));
  return true;
}

PanelPainter::Group* PanelPainter::FindGroup(Vector2Int pixels, bool isOfStrangers) {
  constexpr int step = 64;  // so that what grows or moves finds its texture again
  auto rounded = [](int length) { return (length + step - 1) / step * step; };
  const Vector2Int size{rounded(pixels.x), rounded(pixels.y)};
  // A texture already used in this drawing is passed over, so that two groups never share one.
  // Sizes are rounded up: 65 pixels take 128, and 64 take 64.
  auto found = std::ranges::find_if(
      _groups, [&](auto& group) { return group->lastDrawing < _drawing && group->texture->Size() == size; });
  if (found == _groups.end()) {
    constexpr double mostOfStrangers = 16;  // as large as the panel
    auto hasRoom = [&] {
      double all = double(size.x) * size.y;
      for (auto& group : _groups) all += group->isOfStrangers ? double(group->texture->Width()) * group->texture->Height() : 0;
      return all < mostOfStrangers * _pixels;
    };
    if (isOfStrangers && !hasRoom()) {
      // Idle textures of strangers go first; only if that doesn't make enough room is the group
      // refused.
      std::erase_if(_groups, [&](auto& group) { return group->isOfStrangers && group->lastDrawing < _drawing; });
      if (!hasRoom()) return nullptr;
    }
    auto texture = RenderTexture::Create(size.x, size.y);
    InterfaceShapes shapes;
    shapes.SetTexture(texture);
    shapes.AddQuad({0, 0, static_cast<float>(size.x) / _scale, static_cast<float>(size.y) / _scale}, {0, 0, 1, 1},
                   Color::White());
    auto mesh = InterfaceMesh::Create(shapes);
    found = _groups.insert(_groups.end(), std::make_unique<Group>(texture, mesh, isOfStrangers));
  }
  (*found)->lastDrawing = _drawing;
  return found->get();
}

}  // namespace Vaziza::Engine
