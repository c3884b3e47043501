/*
 * Finds places for world elements so that they don't cover each other or what has to stay free. A
 * frame begins with BeginFrame, then LeaveFree and Offer say what there is, and ResolveOverlaps
 * moves the elements. Places are computed only if something has changed since the last frame, but
 * elements are moved in every frame. y grows downwards, so going up means a smaller y.
 */
#include "ui/texts/ChatBubbleOrganizer.h"

namespace Vaziza::UI {

void ChatBubbleOrganizer::BeginFrame(std::optional<float> contentScale) {
  // This sets the flag anew, so BeginFrame must come before LeaveFree and Offer, or the changes
  // they report would be lost.
  _hasChanges = std::exchange(_contentScale, contentScale) != contentScale;
  ++_usedIndex;
}

// The places hold until others are given; a new frame doesn't clear them.
void ChatBubbleOrganizer::LeaveFree(std::vector<Rect> places, const Rect& area) {
  if (_free == places && _area == area) return;
  _free = std::move(places);
  _area = area;
  _hasChanges = true;
}

void ChatBubbleOrganizer::Offer(const Ref<UIWorldElement>& element, const Rect& rect, bool allowOverlap) {
  // Such elements move at once and take no place. If one had an entry from earlier frames, it
  // isn't renewed and goes in ResolveOverlaps.
  if (allowOverlap || element->AlwaysOverlap) return Move(*element, rect, 0);
  auto entry = std::ranges::find(_entries, element, &WorldElementEntry::element);
  if (entry == _entries.end()) entry = _entries.insert(entry, {element, {}, {}, _usedIndex});
  else if (entry->sourceRect == rect) return void(entry->usedIndex = _usedIndex);
  entry->usedIndex = _usedIndex;
  entry->sourceRect = rect;
  _hasChanges = true;
}

void ChatBubbleOrganizer::ResolveOverlaps() {
  // Who wasn't offered in this frame goes, and those stacked above may come down.
  if (std::erase_if(_entries, [this](auto& entry) { return entry.usedIndex != _usedIndex; })) _hasChanges = true;
  if (_hasChanges) Stack();
  for (auto& entry : _entries) Move(*entry.element, entry.renderRect, entry.bubblesBelow);
}

void ChatBubbleOrganizer::Stack() {
  // The newest come first and so choose their places first. Among those with time 0, the lower one
  // on the screen does.
  std::ranges::sort(_entries, [](auto& a, auto& b) {
    const auto aTime = a.element->CreationTime, bTime = b.element->CreationTime;
    if (aTime != bTime) return aTime > bTime;
    if (aTime == 0 && a.sourceRect.y != b.sourceRect.y) return a.sourceRect.y > b.sourceRect.y;
    return a.element < b.element;  // equals must not change places
  });
  _taken.clear();
  // Keeps the list ordered by lower edge, the lowest first, as FindGap goes through it only once.
  const auto take = [this](const Rect& rect, bool isFree) {
    const auto place = std::ranges::upper_bound(_taken, rect.Max().y, std::greater(), [](auto& t) { return t.rect.Max().y; });
    _taken.insert(place, {rect, isFree});
  };
  for (auto& rect : _free) take(rect, true);
  for (auto& entry : _entries) {
    constexpr float parked = -9999;
    const float scale = _contentScale.value_or(1);
    Rect rect = entry.sourceRect;
    rect.width *= scale;
    rect.height *= scale;
    const auto gap = FindGap(rect, entry.bubblesBelow);
    // What newer ones push up leaves the screen before half a line is left of it.
    const bool fits = gap && *gap + (entry.bubblesBelow > 0 ? 0 : rect.height) > 0;
    entry.renderRect = entry.sourceRect;
    // A parked element takes no place, so older ones needn't avoid it.
    entry.renderRect.y = fits ? *gap : parked;
    if (!fits) continue;
    rect.y = *gap;
    entry.renderRect.x = rect.x = StepAside(rect);
    take(rect, false);
  }
}

std::optional<float> ChatBubbleOrganizer::FindGap(const Rect& rect, int& bubblesBelow) const {
  Rect place = rect;
  float detour = 0;  // around what stays free: it is no reason to leave the screen
  bubblesBelow = 0;
  for (auto& [other, isFree] : _taken) {  // on the way up, nothing that lies lower can be in the way again
    // With a spacing of 5, a bubble of height 40 that meets another at y = 120 goes to 120 - 40 -
    // 5 = 75.
    const float above = other.y - place.height - Spacing;
    // If there is no room in the area above a free place, the bubble stays level with it, and
    // StepAside looks for a place beside it.
    if (!place.Overlaps(other) || (isFree && above < _area.y)) continue;
    if (isFree) detour += place.y - above;
    place.y = above;
    ++bubblesBelow;
  }
  // Pushed up by 150, of which 60 were around free places, a bubble has gone 90 and may stay at a
  // limit of 100.
  if (MaxMoveDistance > 0 && rect.y - place.y - detour > MaxMoveDistance) return std::nullopt;
  return place.y;
}

float ChatBubbleOrganizer::StepAside(const Rect& rect) const {
  const auto isIn = [](const Rect& place) { return [&place](const Rect& other) { return place.Overlaps(other); }; };
  if (std::ranges::none_of(_free, isIn(rect))) return rect.x;
  std::optional<float> nearest;
  for (auto& free : _free) {
    // Tries left and right of each free place. What counts is in the area and meets nothing taken;
    // the nearest wins, and if there is none, x stays.
    for (const float x : {free.x - rect.width - Spacing, free.Max().x + Spacing}) {
      const Rect place{x, rect.y, rect.width, rect.height};
      const bool isInSight = x >= _area.x && place.Max().x <= _area.Max().x;
      if (!isInSight || std::ranges::any_of(_taken, isIn(place), &Taken::rect)) continue;
      if (!nearest || std::abs(x - rect.x) < std::abs(*nearest - rect.x)) nearest = x;
    }
  }
  return nearest.value_or(rect.x);
}

void ChatBubbleOrganizer::Move(UIWorldElement& element, const Rect& rect, int bubblesBelow) const {
  // A provider that still exists moves the element its own way; otherwise it jumps there.
  if (auto provider = element.TweenProvider.lock()) provider->TweenToPosition(element, {rect.x, rect.y, 0}, bubblesBelow);
  else element.Style().SetTranslate(Engine::Translate{rect.x, rect.y});
  if (_contentScale) element.Content->Style().SetScale(Engine::Scale(Vector2{*_contentScale, *_contentScale}));
}

}  // namespace Vaziza::UI
