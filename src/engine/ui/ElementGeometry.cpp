/*
 * Computes where elements lie, from the layout of their flex nodes and the transforms of their
 * styles. ToParent gives the step from an element to its physical parent, and ToPanel chains these
 * steps up to the root; the conversions between local and panel coordinates rest on it. Bounding
 * boxes are cached per element and dropped by MarkBounds. The resolved style turns lengths into
 * pixels, for which percentages may need the parent's content size and so lead further up the
 * tree.
 */
#include "engine/ui/ElementInternals.h"
#include "engine/ui/PanelWork.h"

// Where elements are.
namespace Vaziza::Engine {

// Scales first, then turns, both about the origin of the transform, and moves last. With a layout
// of 100 by 50 at (10, 20), a centred origin and a scale of 2, the corner (0, 0) goes to (-50,
// -25), then (-100, -50), and ends at (-40, -5).
Transform2D ElementInternals::ToParent() const {
  const Rect& layout = node.Layout();
  const TransformStyle& t = *style.transform;
  const Vector2 moved{t.translate.x.ToPixels(layout.width), t.translate.y.ToPixels(layout.height)};
  const Vector2 offset = layout.Position() + moved;
  const bool isTurned = !t.rotate.isNone && t.rotate.angle.value != 0;
  if (!isTurned && t.scale.value.x == 1 && t.scale.value.y == 1) return Transform2D::Translate(offset);

  Transform2D transform = Transform2D::Scale({t.scale.value.x, t.scale.value.y});
  if (isTurned) {
    const float degrees = t.rotate.angle.To(AngleUnit::Degree);
    const Vector3 axis = Normalized(t.rotate.axis);
    if (axis.x == 0 && axis.y == 0) {
      // About the z axis only the sign of the axis matters: a negative one turns the other way.
      transform = Transform2D::Rotate(axis.z < 0 ? -degrees : degrees) * transform;
    } else {  // out of the plane, seen from far away
      const auto turn = Quaternion::AngleAxis(degrees, axis);
      // Only x and y of the turned axes are kept, which drops the depth. Turned by 60 degrees
      // about the x axis, an element keeps its width and shows half its height.
      const Vector3 x = turn * Vector3{1, 0, 0}, y = turn * Vector3{0, 1, 0};
      transform = Transform2D{{x.x, x.y}, {y.x, y.y}, {}} * transform;
    }
  }
  const Vector2 origin{t.origin.x.ToPixels(layout.width), t.origin.y.ToPixels(layout.height)};
  return Transform2D::Translate(offset + origin) * transform * Transform2D::Translate(-origin);
}

void ElementInternals::MarkBounds() {
  for (auto* each = &element; each; each = each->PhysicalParent()) {
    auto& box = Of(*each).boundingBox;
    // An ancestor without a box ends the walk, but the element itself doesn't: a parent that
    // clips, or leaves out a child that isn't displayed, has a box without ever having asked that
    // child for one.
    if (!box && each != &element) return;
    box.reset();
  }
}

bool ElementInternals::IsClipping() const { return style.box->overflow == Overflow::Hidden && !isClippingDisabled; }

// In the element's own coordinates. With a width of 100, borders of 2 and a padding of 5, the
// content box starts at 7 and is 86 wide. Insets larger than the element leave a size of zero, not
// a negative one.
Rect ElementInternals::ClipRect() const {
  const Rect& layout = node.Layout();
  const Sides<float>& border = style.layout->border;
  Sides<float> inset = border;
  if (style.box->clipBox == OverflowClipBox::ContentBox) {
    const auto padding = element.ResolvedStyle().Padding();
    inset = {border.left + padding.left, border.top + padding.top, border.right + padding.right,
             border.bottom + padding.bottom};
  }
  return {inset.left, inset.top, std::max(0.0f, layout.width - inset.left - inset.right),
          std::max(0.0f, layout.height - inset.top - inset.bottom)};
}

Rect VisualElement::Layout() const { return _internals->node.Layout(); }

Rect VisualElement::ContentRect() const {
  const Rect layout = Layout();
  const auto border = _internals->style.layout->border;
  const auto padding = ResolvedStyle().Padding();
  const float x = border.left + padding.left, y = border.top + padding.top;
  return {x, y, std::max(0.0f, layout.width - x - border.right - padding.right),
          std::max(0.0f, layout.height - y - border.bottom - padding.bottom)};
}

Rect VisualElement::LocalBound() const {
  return BoundsOf({0, 0, Layout().width, Layout().height}, _internals->ToParent());
}

Rect VisualElement::WorldBound() const { return LocalToWorld(Rect{0, 0, Layout().width, Layout().height}); }

// What was only measured lies elsewhere for a moment, and nobody hears of it if it comes back.
Rect VisualElement::BoundingBox() const {
  auto& box = _internals->boundingBox;
  const bool isSettled = !_internals->node.HasLayoutChanges();
  if (box && isSettled) return *box;
  Rect bounds{0, 0, Layout().width, Layout().height};
  // Children of a clipping element add nothing, as they are cut off inside it. The others bring
  // their own box, which already holds all below them, and it is carried into this element's
  // coordinates.
  if (!_internals->IsClipping()) {
    for (auto& child : _children) {
      auto& inner = *child->_internals;
      if (inner.style.layout->display == DisplayStyle::None) continue;
      bounds = Union(bounds, BoundsOf(child->BoundingBox(), inner.ToParent()));
    }
  }
  if (isSettled) box = bounds;
  return bounds;
}

// The rightmost transform applies first: the element's own, then that of each ancestor. Nothing is
// cached, so each call walks up to the root.
Transform2D VisualElement::ToPanel() const {
  const Transform2D own = _internals->ToParent();
  return _physicalParent ? _physicalParent->ToPanel() * own : own;
}

Matrix4x4 VisualElement::WorldTransform() const {
  const auto t = ToPanel();
  return {{{t.x.x, t.x.y, 0, 0}, {t.y.x, t.y.y, 0, 0}, {0, 0, 1, 0}, {t.origin.x, t.origin.y, 0, 1}}};
}

Rect VisualElement::LocalToWorld(const Rect& rect) const { return BoundsOf(rect, ToPanel()); }

// A transform that flattens the element, such as a scale of 0, has no inverse. Callers then get
// Unset coordinates and have to expect them.
Vector2 VisualElement::WorldToLocal(Vector2 point) const {
  const auto inverse = ToPanel().Inverse();
  return inverse ? (*inverse)(point) : Vector2{FlexNode::Unset, FlexNode::Unset};
}

Rect VisualElement::WorldToLocal(const Rect& rect) const {
  const auto inverse = ToPanel().Inverse();
  return inverse ? BoundsOf(rect, *inverse) : Rect{FlexNode::Unset, FlexNode::Unset, FlexNode::Unset, FlexNode::Unset};
}

bool VisualElement::ContainsPoint(Vector2 local) const {
  return Rect{0, 0, Layout().width, Layout().height}.Contains(local);
}

bool VisualElement::Overlaps(const Rect& local) const {
  return Rect{0, 0, Layout().width, Layout().height}.Overlaps(local);
}

// Styles have to be resolved before the layout is computed, here and below, since the layout
// depends on them. The result is written to the node, so Layout() gives the measured size
// afterwards, too. Off a panel nothing is computed and the last layout counts.
Vector2 VisualElement::CalculateSize(bool considerParentWidth) {
  if (!_internals->panel) return Layout().Size();
  _internals->ResolveStyle();
  _internals->ResolveStyleBelow();
  float width = FlexNode::Unset;
  // A parent narrower than 4 is left out of account, and the width stays Unset as if it hadn't
  // been asked for.
  if (considerParentWidth && _physicalParent && _physicalParent->Layout().width >= 4) {
    width = _physicalParent->Layout().width;
  }
  _internals->node.ComputeLayout(width);
  return Layout().Size();
}

// None while there is no size to speak of: off a panel, not displayed, or not laid out yet, which
// shows as NaN. At a scale of 1.5, a width of 100.3 becomes 150.45 and so 150 pixels.
std::optional<Vector2Int> VisualElement::GetPixelSize() const {
  const Vector2 size = Layout().Size();
  if (!_internals->panel || !_internals->node.IsDisplayed() || std::isnan(size.x) || std::isnan(size.y)) return std::nullopt;
  const float scale = ScaledPixelsPerPoint();
  return Vector2Int{SaturateRounded<int>(size.x * scale), SaturateRounded<int>(size.y * scale)};
}

void VisualElement::SetMeasured(bool isMeasured) {
  _internals->isMeasured = isMeasured;
  _internals->node.SetMeasured(isMeasured);
}

// New content can change both the size and what is painted, so the layout and the mesh are marked
// together.
void VisualElement::MarkMeasureDirty() {
  _internals->node.MarkLayoutDirty();
  _internals->MarkMesh();
}

// --- Resolved style

const LayoutStyle& ResolvedStyle::Layout() const { return *ElementInternals::Of(_element).Resolved().layout; }
// Goes through Resolved(), which first brings a due style up to date, so even reading a value may
// do style work here and in the ancestors.
const TextStyle& ResolvedStyle::Text() const { return *ElementInternals::Of(_element).Resolved().text; }
const BoxStyle& ResolvedStyle::Box() const { return *ElementInternals::Of(_element).Resolved().box; }
const TransformStyle& ResolvedStyle::Transform() const {
  return *ElementInternals::Of(_element).Resolved().transform;
}

float ResolvedStyle::Width() const { return _element.Layout().width; }
float ResolvedStyle::Height() const { return _element.Layout().height; }

// Percentages refer to what the parent's borders and padding leave.
Vector2 ResolvedStyle::ParentSize() const {
  // Without a parent the size is zero, and percentages of it are, too. ContentRect needs the
  // parent's padding, which can ask the next parent in turn.
  auto* parent = _element.PhysicalParent();
  return parent ? parent->ContentRect().Size() : Vector2{};
}

float ResolvedStyle::MinWidth() const { return Layout().minWidth.ToPixels(ParentSize().x); }
float ResolvedStyle::MinHeight() const { return Layout().minHeight.ToPixels(ParentSize().y); }

// No limit becomes infinity, so that callers can take the smaller of the two without a special
// case.
float ResolvedStyle::MaxWidth() const {
  constexpr float none = std::numeric_limits<float>::infinity();
  return Layout().maxWidth.IsNone() ? none : Layout().maxWidth.ToPixels(ParentSize().x);
}

float ResolvedStyle::MaxHeight() const {
  constexpr float none = std::numeric_limits<float>::infinity();
  return Layout().maxHeight.IsNone() ? none : Layout().maxHeight.ToPixels(ParentSize().y);
}

Sides<float> ResolvedStyle::Margin() const { return InPixels(Layout().margin); }
Sides<float> ResolvedStyle::Padding() const { return InPixels(Layout().padding); }

Sides<float> ResolvedStyle::InPixels(const Sides<Length>& sides) const {
  const bool isRelative = sides.left.Unit() == LengthUnit::Percent || sides.top.Unit() == LengthUnit::Percent ||
                          sides.right.Unit() == LengthUnit::Percent || sides.bottom.Unit() == LengthUnit::Percent;
  // The parent is asked only if a side needs it, which saves the way up the tree. In a parent with
  // a content of 200 by 50, a top of 10% is 20, not 5.
  const float whole = isRelative ? ParentSize().x : 0;  // also for those above and below
  return {sides.left.ToPixels(whole), sides.top.ToPixels(whole), sides.right.ToPixels(whole),
          sides.bottom.ToPixels(whole)};
}

// Percentages refer to the element's own size here, unlike those of margins and padding.
Vector3 ResolvedStyle::Translate() const {
  auto& translate = Transform().translate;
  return {translate.x.ToPixels(Width()), translate.y.ToPixels(Height()), translate.z};
}

}  // namespace Vaziza::Engine
