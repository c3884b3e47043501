/*
 * Looks for what can't be read or pressed on the current screen and describes each fault in a
 * line. One walk over the element tree lists the elements in the order of painting, with their
 * area, the part of the window that clipping leaves them, and the wider part from which scrolling
 * or sliding can bring them in. The checks of texts, lists and buttons then run over that list,
 * where a higher index means painted later. The text lines gathered on the way are compared with
 * each other last.
 */
#include "tools/PageFaults.h"

#include "device/Screen.h"
#include "engine/text/TextBreaks.h"
#include "engine/ui/Markup.h"
#include "engine/ui/Panel.h"
#include "engine/ui/TextElement.h"
#include "engine/ui/TextField.h"
#include "notify/UINotification.h"
#include "ui/CanBePressed.h"
#include "ui/UIWorldElement.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/UIBottomDrawer.h"
#include "ui/texts/UIExpandableText.h"

namespace Vaziza::UI::Tools {

namespace {

using Engine::TextElement;
using Engine::VisualElement;

// Stands for no limit along the way a list scrolls; finite, so that rectangles can still be
// intersected.
constexpr float Far = 1e5f;
constexpr float SmallestLetters = 8, LowestList = 100;
constexpr float Fingertip = 48 * 48;
constexpr float SmallestSheet = 360 * 600;  // in wide windows
constexpr size_t FewestLetters = 7;  // before an ellipsis: they tell what it is

float Area(const Rect& rect) { return rect.IsEmpty() ? 0 : rect.width * rect.height; }

bool IsVisible(const VisualElement& element) {
  return element.ResolvedStyle().Text().visibility == Engine::Visibility::Visible;
}

std::string TextOf(VisualElement& element) {
  std::string text;
  element.ForEachInHierarchy([&](VisualElement& each) {
    const auto* label = dynamic_cast<TextElement*>(&each);
    if (label && label->IsHierarchyDisplayed()) text += label->ShownText().Text();
  });
  // Keeps a fault on one line; the cut below falls at the start of a character, so that none is
  // split.
  std::ranges::replace(text, '\n', ' ');
  return text.substr(0, Engine::CharacterStart(text, 80));
}

// Its class and name, and the template that it is from.
std::string Describe(const VisualElement& element) {
  std::string description(element.Class().Name());
  if (!element.Name().empty()) description += " " + element.Name();
  else if (!element.GetClasses().empty()) description += " ." + element.GetClasses().back();
  for (auto* each = &element; each; each = each->PhysicalParent()) {
    if (auto& source = each->VisualTreeAssetSource()) return description + " of " + source->Path();
  }
  return description;
}

class FaultFinder {
 public:
  FaultFinder() : _window(Screen::Root()->WorldBound()) { Collect(*Screen::Root(), _window, _window); }

  std::vector<std::string> Find() {
    for (auto& shown : _all) {
      // What ends before the front element is painted wholly below it. The parents of the front
      // one end at or after it and stay.
      if (shown.last < _front || shown.area.IsEmpty() || !IsVisible(*shown.element)) continue;
      if (auto* text = dynamic_cast<TextElement*>(shown.element)) LookAtText(*text, shown);
      if (auto* list = dynamic_cast<UIScrollView*>(shown.element)) LookAtList(*list, shown);
      if (CanBePressed(*shown.element)) LookAtButton(shown);
    }
    LookForOverlaps();
    return std::move(_faults);
  }

 private:
  // What is on the screen, in the order of painting.
  struct Shown {
    VisualElement* element;
    Rect area;
    Rect seen;    // the part of the window in which nothing clips it now
    Rect reach;   // and from where it can come there
    size_t last;  // of what is inside it
  };
  struct Line {
    TextElement* text;
    Rect seen;
    size_t order;
  };

  void Collect(VisualElement& element, Rect seen, Rect reach) {
    const auto style = element.ResolvedStyle();
    const bool isGone = style.Layout().display == Engine::DisplayStyle::None || style.Transform().opacity < 0.05f;
    if (isGone || dynamic_cast<UIWorldElement*>(&element)) return;  // what people say goes where they go
    // What was moved aside comes back: buttons above an open sheet, pages beside the current one, drawers.
    Vector3 way = style.Translate();
    // An open drawer rests at this offset and not at 0: moved by 700, with 100 when open, it can
    // come up by 600.
    if (const auto* drawer = dynamic_cast<UIBottomDrawer*>(&element)) {
      way.y -= std::min(drawer->ExpandedPosition(), drawer->ScrollLockedOffset);
    }
    // Shifting the reach by the offset amounts to moving the element back: in a window 800 high, a
    // page moved down by 800 lies at 800 to 1600, and the reach grows to 0 to 1600.
    reach = Union(reach, {reach.x + way.x, reach.y + way.y, reach.width, reach.height});
    const Rect area = element.WorldBound();
    // Dropped with everything inside it. What lies outside for another reason is still recorded,
    // so that its text gets reported.
    if (!area.Overlaps(reach) && IsPutOutside(element)) return;
    const size_t order = _all.size();
    _all.push_back({&element, area, seen, reach, order});
    // The share of the window that the element fills now; a later one that takes touches over
    // nearly all of it replaces an earlier one as the front.
    const float part = Area(Intersection(area, seen)) / Area(_window);
    if (IsVisible(element) && element.Picking() == Engine::PickingMode::Position && part > 0.97f) _front = order;

    if (style.Box().overflow == Engine::Overflow::Hidden) {
      const auto isNone = [](Engine::Length length) { return !length.IsAuto() && length.Value() == 0; };
      if (isNone(style.Layout().width) || isNone(style.Layout().height)) return;  // it unfolds
      seen = Intersection(seen, area);
      reach = Intersection(reach, area);
    }
    // Comes after the clipping, which would otherwise cut off what the list can still scroll in.
    // Any mode but Horizontal counts as vertical. Whether the list itself is within reach is left
    // to LookAtList.
    const auto* list = dynamic_cast<UIScrollView*>(element.PhysicalParent());
    if (list && list->ContentViewport().get() == &element) {
      if (list->Mode() == ScrollViewMode::Horizontal) reach = {-Far, reach.y, 2 * Far, reach.height};
      else reach = {reach.x, -Far, reach.width, 2 * Far};
    }
    for (auto& child : element.PhysicalChildren()) Collect(*child, seen, reach);
    // By index, because the recursion grows the vector and a reference could dangle. An element at
    // 4 with three recorded inside it gets 7, so 4 to 7 is its whole subtree.
    _all[order].last = _all.size() - 1;
  }

  // By its style sheet: it makes way for something else, or wraps where a second line isn't seen.
  static bool IsPutOutside(const VisualElement& element) {
    const auto& inset = element.ResolvedStyle().Layout().inset;
    if (std::min({inset.left.Value(), inset.top.Value(), inset.right.Value(), inset.bottom.Value()}) < 0) return true;
    const auto* parent = element.PhysicalParent();
    if (!parent) return false;
    const auto around = parent->ResolvedStyle();
    return around.Layout().flexWrap != Engine::Wrap::NoWrap && around.Box().overflow == Engine::Overflow::Hidden;
  }

  // --- Texts

  void LookAtText(TextElement& text, const Shown& shown) {
    const auto& layout = text.ShownText();
    const bool isEmpty = layout.Text().find_first_not_of(" \n\t") == std::string_view::npos;
    if (isEmpty || text.ResolvedStyle().Text().color.a == 0) return;
    if (Intersection(shown.area, shown.reach).IsEmpty()) return Report(text, "is out of reach");

    // Includes the scaling up to the panel: size 16 at a scale of 0.4 gives 6.4 and is reported.
    const float size = text.ResolvedStyle().FontSize() * Length(text.ToPanel().y);
    if (size < SmallestLetters) Report(text, fmt::format("has letters of {:.1f}", size));
    size_t letters = 0;
    for (auto& line : layout.lines) letters += line.characters.size();
    const bool givesWay = text.ResolvedStyle().Layout().flexShrink > 1;  // to what stands beside it and says more
    if (layout.isElided && letters < FewestLetters && !givesWay) {
      Report(text, fmt::format("ends after {} letters", letters));
    }
    if (BreaksWord(layout)) Report(text, "breaks within a word");

    int cut = 0;
    for (auto& line : layout.lines) {
      const Rect ink = InkOf(text, line);
      if (ink.IsEmpty()) continue;
      const Rect reached = Intersection(ink, shown.reach);
      // Up to 2 of the width and a fifth of the height may be lost: of ink 10 high, 9 within reach
      // will do, 7 counts as cut.
      if (reached.width < ink.width - 2 || reached.height < 0.8f * ink.height) ++cut;
      const Rect seen = Intersection(ink, shown.seen);
      if (seen.width < 3 || seen.height < 3) continue;
      // Takes the index of the last element inside the text, so that its own children aren't taken
      // for a cover.
      _lines.push_back({&text, seen, shown.last});
      LookAtCover(_lines.back());
    }
    // A press shows the rest of the one, the caret that of the other.
    const bool canShowAll = text.GetFirstAncestor<UIExpandableText>() || text.GetFirstAncestor<Engine::TextField>();
    if (cut > 0 && !canShowAll) Report(text, fmt::format("is cut in {} of {} lines", cut, layout.lines.size()));
  }

  // From the top of its capitals to where they stand.
  static Rect InkOf(const TextElement& text, const Engine::TextLine& line) {
    const Vector2 origin = text.ContentRect().Position();
    // Seven tenths of the font size stand for the height of capitals: with size 20 and the
    // baseline at 18, the ink goes from 4 to 18.
    const float height = 0.7f * text.ResolvedStyle().FontSize();
    return text.LocalToWorld(Rect{origin.x + line.area.x, origin.y + line.baseline - height, line.area.width, height});
  }

  // Finds a line that starts where no break is allowed: "wonderful" split before its fifth letter
  // starts at 4, which isn't among the breaks. The binary search needs these in ascending order.
  static bool BreaksWord(const Engine::TextLayout& layout) {
    const std::string_view text = layout.Text();
    const auto breaks = Engine::FindBreaks(text, Engine::TextUnit::Line);
    const auto isBlank = [&](size_t at) { return std::isspace(static_cast<unsigned char>(text[at])) != 0; };
    return std::ranges::any_of(layout.lines, [&](auto& line) {
      const size_t at = line.begin;
      return at > 0 && at < text.size() && !isBlank(at - 1) && !isBlank(at) && !std::ranges::binary_search(breaks, at);
    });
  }

  // --- What lies on something else

  void LookAtCover(const Line& line) {
    int covered = 0;
    const VisualElement* cover = nullptr;
    for (float part : {0.1f, 0.3f, 0.5f, 0.7f, 0.9f}) {
      const auto* found = CoverOf(line.order, _all.size(), {line.seen.x + part * line.seen.width, line.seen.Center().y});
      if (!found) continue;
      cover = found;
      ++covered;
    }
    // With no point covered there is no cover to look at, so that is tested first. All five mean
    // that the line is hidden as a whole, which isn't reported; one to four leave it partly
    // readable.
    if (covered == 0 || covered == 5 || IsMeantToCover(*cover, *line.text)) return;
    Report(*line.text, "is covered by " + Describe(*cover));
  }

  // What is painted there after the one and before the other.
  const VisualElement* CoverOf(size_t from, size_t until, Vector2 point) const {
    for (size_t i = from + 1; i < until; ++i) {
      auto& [element, area, seen, reach, last] = _all[i];
      if (!seen.Contains(point) || !area.Contains(point) || !IsVisible(*element)) continue;
      const auto style = element->ResolvedStyle();
      // What shines through is no cover: a colour with alpha 1 at opacity 0.5 gives 0.5.
      if (style.Box().backgroundColor.a * style.Transform().opacity > 0.9f) return element;
    }
    return nullptr;
  }

  // Sheets are, notices go by themselves, and from below what floats over its list an element can be scrolled away.
  bool IsMeantToCover(const VisualElement& cover, const VisualElement& element) const {
    if (dynamic_cast<const UINotification*>(&cover) || cover.GetFirstAncestor<UINotification>()) return true;
    const auto* list = element.GetFirstAncestor<UIScrollView>();
    if (list && list != cover.GetFirstAncestor<UIScrollView>()) return true;
    const auto* both = element.FindCommonAncestor(&cover);
    // Stops at the common ancestor, since that holds both. In a window of 400 by 800 the limit is
    // a quarter of it, 80000; in one of 1600 by 1000 it is SmallestSheet, 216000.
    for (auto* each = &cover; each && each != both; each = each->PhysicalParent()) {
      if (Area(Intersection(each->WorldBound(), _window)) > std::min(0.25f * Area(_window), SmallestSheet)) return true;
    }
    return false;
  }

  void LookForOverlaps() {
    std::set<std::pair<const TextElement*, const TextElement*>> told;
    for (size_t i = 0; i < _lines.size(); ++i) {
      for (size_t j = i + 1; j < _lines.size(); ++j) {
        auto &below = _lines[i], &above = _lines[j];
        const Rect both = Intersection(below.seen, above.seen);
        if (both.width < 3 || both.height < 3 || below.text == above.text) continue;
        if (below.text->ShownText().Text() == above.text->ShownText().Text()) continue;  // its outline
        // An opaque element between the two hides the lower line there. The pair is noted only
        // after that test, so a hidden crossing doesn't use up its one report.
        if (CoverOf(below.order, above.order, both.Center()) || !told.insert({below.text, above.text}).second) continue;
        Report(*below.text, "lies below the text of " + Describe(*above.text));
      }
    }
  }

  // --- Buttons and lists

  void LookAtButton(const Shown& shown) {
    auto& button = *shown.element;
    const Rect seen = Intersection(shown.area, shown.seen);
    // A button of 40 by 40 needs 960 of its 1600 within reach; one of 300 by 60 needs only 1382,
    // as its area counts for no more than a fingertip, 2304.
    const float enough = 0.6f * std::min(Area(shown.area), Fingertip);
    if (Area(Intersection(shown.area, shown.reach)) < enough) return Report(button, "can't be reached");
    if (Area(seen) < 0.6f * Area(shown.area)) return;  // scrolled away
    const auto* painted = CoverOf(shown.last, _all.size(), seen.Center());
    if (painted && IsMeantToCover(*painted, button)) return;
    const VisualElement* cover = nullptr;
    // One point where the pick gives the button, something inside it, a parent or nothing is
    // enough to pass. The report names what lies over the last point.
    for (Vector2 part : {Vector2{0.5f, 0.5f}, {0.15f, 0.5f}, {0.85f, 0.5f}, {0.5f, 0.2f}, {0.5f, 0.8f}}) {
      cover = button.GetPanel()->Pick(seen.Position() + part * seen.Size());
      if (!cover || button.Contains(cover) || cover->Contains(&button) || IsMeantToCover(*cover, button)) return;
    }
    Report(button, "can't be pressed below " + Describe(*cover));
  }

  void LookAtList(UIScrollView& list, const Shown& shown) {
    if (list.ScrollableSize() < 1) return;
    const Rect& area = shown.area;
    const Rect reached = Intersection(area, shown.reach);
    const bool isHorizontal = list.Mode() == ScrollViewMode::Horizontal;
    // Measured along the scrolling: a vertical list 600 high with 560 within reach has lost 40.
    const float lost = isHorizontal ? area.width - reached.width : area.height - reached.height;
    if (lost > 8) Report(list, fmt::format("ends {:.0f} out of reach", lost));
    if (!isHorizontal && reached.height < LowestList) Report(list, fmt::format("is a slit of {:.0f}", reached.height));
  }

  void Report(VisualElement& element, std::string_view what) {
    _faults.push_back(fmt::format("\"{}\" {} ({})", TextOf(element), what, Describe(element)));
  }

  const Rect _window;
  std::vector<Shown> _all;
  std::vector<Line> _lines;
  std::vector<std::string> _faults;
  size_t _front = 0;  // the last that is as large as the window: it takes all touches
};

}  // namespace

// Each call needs a new finder, since it takes in the screen when constructed and moves its faults
// out at the end.
std::vector<std::string> FindFaults() { return FaultFinder().Find(); }

}  // namespace Vaziza::UI::Tools
