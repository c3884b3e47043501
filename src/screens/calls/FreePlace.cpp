/*
 * Finds the smallest sideways shift that brings a floating element clear of what is drawn in a
 * horizontal strip of its panel. Collect walks the tree from the root and gathers the rectangles
 * seen in that strip; WayToFreePlace then tries the place itself and both sides of each rectangle,
 * and keeps the nearest start that fits. Bounds are compared in world coordinates, so the place
 * must be given in them too.
 */
#include "screens/calls/FreePlace.h"

#include "engine/ui/Image.h"
#include "engine/ui/Panel.h"
#include "engine/ui/TextElement.h"

namespace Vaziza::UI {

using Engine::VisualElement;

namespace {

constexpr float Gap = 2, WidestThing = 160;  // anything larger is what others lie on

// What can be seen of an element itself, besides its children.
Rect SeenOf(const VisualElement& element) {
  const auto& box = element.ResolvedStyle().Box();
  const auto* image = dynamic_cast<const Engine::Image*>(&element);
  const auto& background = box.background;
  const bool isDrawn = box.backgroundColor.a > 0 || background.texture || background.sprite || background.path ||
                       (image && (image->GetTexture() || image->GetSprite()));
  if (isDrawn) return element.WorldBound();
  const auto* text = dynamic_cast<const Engine::TextElement*>(&element);
  if (!text || text->Text().empty()) return {};
  const auto& lines = text->ShownText().lines;
  if (lines.empty()) return {};
  // Lines can differ in width, so left and right are taken over all of them, top and bottom from
  // the first and last.
  Vector2 min = lines.front().area.Min(), max = lines.back().area.Max();
  for (auto& line : lines) {
    min.x = std::min(min.x, line.area.x);
    max.x = std::max(max.x, line.area.Max().x);
  }
  const Vector2 start = element.ContentRect().Min();
  return element.LocalToWorld(Rect::FromMinMax(min + start, max + start));
}

// In the order of drawing: the ground of a page, or a picture that fills it, hides what came before.
void Collect(const VisualElement& element, const VisualElement& self, Rect line, std::vector<Rect>& seen,
             bool isOutside = false) {
  if (&element == &self || !element.IsDisplayed() || element.ResolvedStyle().Transform().opacity <= 0) return;
  const Rect bound = element.WorldBound();
  // An empty bound says nothing about where the children are, so the search goes on below it.
  const bool isInLine = bound.IsEmpty() || bound.Overlaps(line);
  if (!isInLine && isOutside) return;  // pages lie beside what holds them, but nothing lies further away
  const Rect own = SeenOf(element);
  // With a line from y 40 to 88, a page from 0 to 800 is ground: it drops the things within its
  // width and is no obstacle itself. An equally wide header from 0 to 60 doesn't span the line and
  // is kept as an obstacle.
  const bool isGround = own.width > WidestThing && own.y <= line.y && own.Max().y >= line.Max().y;
  if (isGround) std::erase_if(seen, [&](auto& each) { return own.x <= each.x && each.Max().x <= own.Max().x; });
  else if (own.Overlaps(line)) seen.push_back(own);
  for (auto& child : element.PhysicalChildren()) Collect(*child, self, line, seen, !isInLine);
}

}  // namespace

std::optional<float> WayToFreePlace(const VisualElement& element, Rect place) {
  if (!element.GetPanel()) return std::nullopt;
  const auto& root = *element.GetPanel()->VisualTree();
  const Rect line{root.WorldBound().x, place.y, root.WorldBound().width, place.height};
  std::vector<Rect> seen;
  Collect(root, element, line, seen);
  std::vector<float> starts{place.x};
  for (auto& each : seen) {
    // For a place 48 wide at x 300 and a thing from 290 to 340, the starts are 240 and 342; the
    // second is nearer.
    starts.push_back(each.x - Gap - place.width);
    starts.push_back(each.Max().x + Gap);
  }
  std::optional<float> shortest;
  for (float start : starts) {
    const float way = start - place.x;
    const bool isOnLine = start >= line.x + Gap && start + place.width <= line.Max().x - Gap;
    // Half the gap is enough here, so that rounding can't refuse a start that was set exactly one
    // gap away.
    const bool isFree = std::ranges::none_of(seen, [&](auto& each) {
      return each.x < start + place.width + Gap / 2 && start < each.Max().x + Gap / 2;
    });
    if (isOnLine && isFree && (!shortest || std::abs(way) < std::abs(*shortest))) shortest = way;
  }
  return shortest;
}

}  // namespace Vaziza::UI
