/*
 * Stacks sections along the axis of a scroll view and tells each which stretch of it is in view.
 * Scrolling, new sizes, batches of changes and scroll requests all lead to UpdateVisibleRange,
 * which repeats LayOut until nothing asks for another round. During a layout or a batch it only
 * sets _needsLayout, and whoever is running sees to it afterwards. A scroll request waits in
 * _scrollRequest until its cells are known. Bind has to adopt the sections before anything is laid
 * out.
 */
#include "ui/lists/UICollection.h"

#include "core/Constants.h"
#include "device/gestures/TouchManager.h"
#include "engine/EngineLog.h"
#include "engine/ui/Markup.h"
#include "engine/ui/StyleSheet.h"
#include "ui/VisualTreeFactory.h"

namespace Vaziza::UI {

using Engine::StyleKeyword;
using Engine::VisualElement;

ELEMENT_CLASS(UICollection, UIView, {"mode", &UICollection::SetMode}, {"fade-edges", &UICollection::SetFadeEdges},
              {"haptics", &UICollection::SetHaptics}, {"reversed", &UICollection::SetReversed},
              {"recycle-on-hide", &UICollection::SetRecycleOnHide},
              {"gesture-priority", &UICollection::SetGesturePriority},
              {"template", [](VisualElement&, std::string_view) { return true; }})  // CreateFromMarkup has read it

// <UICollection template="UIFriends"/> is the list in the markup of that name.
static Ref<VisualElement> CreateFromMarkup(const Engine::ElementClass& elementClass, const Engine::MarkupNode& node) {
  const auto name = node.attributes.find("template");
  auto element = name == node.attributes.end()
                     ? elementClass.Create()
                     : VisualTreeFactory::Instance().Instantiate(elementClass, name->second, false);
  // Set before the node's attributes are applied, so that a gesture-priority in the markup can
  // still override it.
  if (name == node.attributes.end()) static_cast<UICollection&>(*element).SetGesturePriority(true);
  node.ApplyTo(*element);
  return element;
}
// Registers the factory while the program's statics are initialized; the comma expression only
// gives the constant a value.
static const bool s_isCreatedFromMarkup = (UICollection::StaticClass().SetFactory(CreateFromMarkup), true);

UICollection::UICollection(Ref<UIScrollView> scrollView)
    : _scrollView(scrollView ? std::move(scrollView) : Engine::Make<UIScrollView>()) {
  AddToClassList(UssClassName);
  AddStyleSheet(Engine::StyleSheet::Load("src/ui/lists/UICollection.css"));
  AddPhysical(_scrollView);
  _listening.push_back(_scrollView->RegisterValueChangedCallback([this](auto& change) {
    const float end = _scrollView->ScrollableSize();
    // The offset was pushed back because the content shrank, say from 900 to a new end of 700.
    // OnScrolled would take that for the user's doing and drop a waiting scroll request.
    if (change.previousValue > end && change.newValue == end) UpdateVisibleRange();  // there is less: nobody scrolls
    else OnScrolled();
  }));
  // A request beyond the end is kept until the list has grown enough to carry it out.
  _listening.push_back(_scrollView->OnScrollableSizeChanged.Add([this](float) {
    if (_scrollRequest) UpdateVisibleRange();
  }));
  // Right after it has turned, its length lies across until it is laid out anew.
  const auto turn = [this, wasVertical = true](Engine::GeometryChangedEvent& event) mutable {
    const auto across = IsVertical() ? &Rect::width : &Rect::height;
    const float old = event.oldRect.*across;
    // wasVertical changes only once the size across really does. An event that comes too early
    // leaves it alone, so the next one still finds the turn.
    if (wasVertical == IsVertical() || !(old > 0) || Approximately(old, event.newRect.*across)) return;
    wasVertical = IsVertical();
    Rebuild(true);
  };
  ContentContainer().RegisterCallback<Engine::GeometryChangedEvent>(turn).Keep();
}

// --- Sections

void UICollection::Bind() { InitializeSections(); }

void UICollection::InitializeSections() {
  if (std::exchange(_areSectionsKnown, true)) return;
  // A copy, because removing a child changes the list that is being walked.
  for (auto& child : std::vector(Children().begin(), Children().end())) {
    auto section = std::dynamic_pointer_cast<UICollectionSection>(child);
    if (!section) {
      Engine::LogWarning(
          fmt::format("element '{}' of type '{}' is not supported in a UICollection and will be discarded",
                      child->Name(), child->Class().Name()));
      child->RemoveFromHierarchy();
      continue;
    }
    _sections.push_back(section);
    section->Bind(*this);
  }
}

void UICollection::SetMode(ScrollViewMode mode) {
  if (mode == Mode()) return;
  // All of this has to happen before the mode is set: ClearElementSize chooses height or width by
  // the current mode, and afterwards would leave the old lengths in place.
  ClearElementSize(ContentContainer());  // lengths along the other axis
  for (auto& section : _sections) {
    ClearElementSize(*section);
    section->Style().SetTranslate(Engine::Translate());
    if (section->Cells()) ClearElementSize(*section->Cells());
  }
  _scrollView->SetScrollViewMode(mode);
  for (auto& section : _sections) section->Bind(*this);
}

void UICollection::Rebuild(bool invalidateSections) {
  for (auto& section : _sections) {
    if (invalidateSections) section->InvalidateLayout();
    section->Rebuild();
  }
  UpdateVisibleRange();
}

// --- Batches

void UICollection::PerformUpdates(const std::function<void()>& updates) {
  // LayOut walks the sections and their cells, so changes have to wait; UpdateSoon postpones them.
  if (_isLayingOut) throw Error("the items of a list cannot change while it is laid out");
  {
    // Batches may be nested: an inner one finds the flag set and returns without a layout, so only
    // the outermost lays out, once. The connection puts the flag back even if the updates throw.
    const bool wasPerforming = std::exchange(_isPerformingUpdates, true);
    const Connection restore([&] { _isPerformingUpdates = wasPerforming; });
    if (updates) updates();
    if (wasPerforming) return;
  }
  // Outside the block, as the flag would otherwise still be set and the layout be put off.
  UpdateVisibleRange();
}

void UICollection::UpdateSoon(std::function<void()> updates) {
  if (!_isLayingOut && !_isPerformingUpdates) return PerformUpdates(updates);
  Schedule([this, updates = std::move(updates)] { PerformUpdates(updates); }).Keep();
}

// --- What can be seen

void UICollection::UpdateVisibleRange() {
  // Set before any return, so that a call that can't lay out now isn't forgotten.
  _needsLayout = true;
  if (_isLayingOut || _isPerformingUpdates) return;  // it follows at once
  constexpr int MostRounds = 10;
  // Keeps the list alive if something called during the layout lets go of it.
  const auto self = Share();
  // Each round may uncover cells of unexpected size and ask for another. The limit ends this if
  // sizes never settle.
  for (int round = 0; round < MostRounds && _needsLayout; ++round) {
    const Vector2 size = Layout().Size();
    if (!GetPanel() || !(size.x > 0) || !(size.y > 0) || !_areSectionsKnown) return;  // it still needs one
    // Cleared before the work, so that a change during it can set it again.
    _needsLayout = false;
    CarryOutScrollRequest();
    LayOut();
  }
}

void UICollection::LayOut() {
  _isLayingOut = true;
  const Connection end([this] { _isLayingOut = false; });
  const float viewport = IsVertical() ? Layout().height : Layout().width, offset = _scrollView->Value();
  float position = 0;
  for (auto& section : _sections) {
    if (!section->IsDisplayed()) {
      section->Style().SetTranslate(Engine::Translate());
      SetElementSize(*section, 0);
      continue;
    }
    // The visible stretch, measured from the section's own start. With a viewport of 600 and an
    // offset of 1000, a section at 800 gets 200 to 800, while one at 2000 gets -1000 to -400 and
    // so has nothing in view.
    const float length = section->UpdateLayout(offset - position, viewport + offset - position);
    SetElementSize(*section, length);
    section->Style().SetOpacity(length > 0 ? 1.0f : 0.0f);
    if (!Approximately(PositionOf(*section), position)) section->Style().SetTranslate(Along(position));
    position += length;
  }
  SetElementSize(ContentContainer(), position);
  if (_scrollView->Value() != offset) _needsLayout = true;  // cells turned out longer or shorter than expected
}

void UICollection::OnScrolled() {
  // Scrolling from outside replaces a waiting request; corrections made during a layout don't.
  if (!_isLayingOut) _scrollRequest.reset();
  UpdateVisibleRange();
}

void UICollection::OnGeometryChanged(Engine::GeometryChangedEvent& event) {
  UIView::OnGeometryChanged(event);
  const auto across = IsVertical() ? &Vector2::x : &Vector2::y, along = IsVertical() ? &Vector2::y : &Vector2::x;
  const Vector2 size = Layout().Size();
  if (!(size.*across > 0)) {  // hidden: the items have kept their sizes if it comes back as wide as it was
    // Only the length is forgotten. The width stays for comparison, and the length of 0 makes sure
    // of a rebuild on return.
    _lastSize.*along = 0;
    return;
  }
  const Vector2 old = std::exchange(_lastSize, size);
  const bool isOther = !Approximately(size.*across, old.*across);
  const bool isLonger = old.*along > 0 && size.*along > old.*along;  // than the list perhaps, until it has its old size
  // Before the rebuild, as it reads the place from the positions of the old layout.
  if ((isOther && old.*across > 0) || isLonger) KeepPlace();
  // Measured sizes are thrown away only when a known width changes, as from 400 to 600. The first
  // size, or a return at the same width, rebuilds but keeps them.
  if (isOther || !(old.*along > 0)) Rebuild(isOther && old.*across > 0);
  else if (old != size) UpdateVisibleRange();
}

void UICollection::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  // With RecycleOnHide, hiding has taken the cells away, so coming back needs a layout even if
  // nothing has changed.
  if (_needsLayout || (std::exchange(_hasBeenDisplayed, true) && RecycleOnHide)) UpdateVisibleRange();
}

void UICollection::OnDisplayEnd() {
  UIView::OnDisplayEnd();
  if (!RecycleOnHide) return;
  for (auto& section : _sections) {
    if (auto& cells = section->Cells()) cells->RecycleAllCells();
  }
}

void UICollection::OnWillDispose() {
  _scrollRequest.reset();
  for (auto& section : _sections) {
    if (auto& cells = section->Cells()) cells->Dispose();
  }
  // The callbacks use this list, while a scroll view that was handed in may live longer.
  _listening.clear();
}

// --- Scrolling

void UICollection::ScrollTo(UICollectionCells& cells, int cellIndex, float padding) {
  if (cells.Collection() != this) throw Error("Given cells container is not managed by this collection");
  if (padding < 0) throw Error("Offset padding cannot be lower than zero!");
  // A running animation would carry the list away from the new place.
  _scrollView->CancelAnimation();
  // A padding of 20 leaves 20 between the start of the viewport and the item.
  _scrollRequest = {cells.Share(), cellIndex, padding};
  UpdateVisibleRange();
}

void UICollection::KeepPlace() {
  if (_scrollRequest || _scrollView->Value() <= 0) return;
  // Nobody has scrolled since: in wider rows, others came before that item.
  if (_lastRequest && _lastOffset == _scrollView->Value()) _scrollRequest = _lastRequest;
  else if (const auto place = CurrentPlace()) {
    // Unlike in ScrollTo, the padding is zero or negative here: a cell that starts at 970 under an
    // offset of 1000 gets -30, which leads back to 970 + 30 = 1000.
    _scrollRequest = {_sections[place->Section]->Cells()->Share(), place->Cell, place->Padding};
  }
}

std::optional<UICollection::Place> UICollection::CurrentPlace() const {
  const float offset = _scrollView->Value();
  std::optional<Place> current;
  // Pairs compare by start, then by negated index. If cells 4, 5 and 6 share a row, -4 is the
  // greatest, so 4 wins. Beginning at -1 lets a cell at 0 count.
  std::pair latest{-1.0f, 0};  // of a row, the first one
  for (size_t i = 0; i < _sections.size() && offset > 0; ++i) {
    auto& section = _sections[i];
    const auto cells = section->IsDisplayed() ? section->Cells() : nullptr;
    if (!cells) continue;
    for (auto& [cell, index] : cells->VisibleCells()) {
      const float start = PositionOf(*section) + section->CellsOffset() + PositionOf(*cell);
      const std::pair place{start, -index};
      if (start > offset || place <= latest) continue;
      latest = place;
      current = Place{i, index, start - offset};
    }
  }
  return current;
}

void UICollection::ScrollTo(const Place& place) {
  // A place may have been taken while there were more sections; it is then ignored.
  const auto cells = place.Section < _sections.size() ? _sections[place.Section]->Cells() : nullptr;
  if (!cells) return;
  _scrollRequest = {cells->Share(), place.Cell, place.Padding};
  UpdateVisibleRange();
}

bool UICollection::IsInHand() const {
  const auto* touches = Module::TryGet<TouchManager>();
  return IsHierarchyDisplayed() && ((touches && touches->Count() > 0) || _scrollView->IsScrolling());
}

// Also under a finger that scrolls, or after it: both go on from there.
static void Jump(UIScrollView& list, float offset) {
  const float before = list.Value();
  list.AdjustScrollOffset(offset - before);
  if (list.Value() != before) list.SendEvent(*Engine::FloatChangeEvent::GetPooled(before, list.Value()));
}

void UICollection::CarryOutScrollRequest() {
  if (!_scrollRequest) return;
  const auto cells = std::static_pointer_cast<UICollectionCells>(_scrollRequest->cells.lock());
  const bool isThere = cells && cells->Provider() && cells->Provider()->IsKnown() &&
                       _scrollRequest->index < cells->CellCount();
  // The request stays, and a later layout tries again. If nothing is loading, it is dropped below.
  if (cells && cells->Loading() && !isThere) return;  // it may be among what is to come
  const auto request = *std::exchange(_scrollRequest, std::nullopt);
  if (!isThere) return;
  float target = 0;
  // The first pass jumps by estimated sizes; the second lays out around that spot, with the cells
  // there now measured, and corrects the offset.
  for (int i = 0; i < 2; ++i) {  // at first, sizes are guesses
    LayOut();  // now all sections are in their places
    // The change event from Jump must neither start a layout inside this one nor count as the
    // user's scrolling. It still sets _needsLayout, so another round follows.
    _isLayingOut = true;
    const Connection end([this] { _isLayingOut = false; });
    target = PositionOf(*cells->Section()) + cells->Section()->CellsOffset() +
             cells->CellLayout()->GetCellOffset(request.index) - request.padding;
    Jump(*_scrollView, std::clamp(target, 0.0f, _scrollView->ScrollableSize()));
  }
  // KeepPlace compares this offset later to tell whether the list still stands where the request
  // has put it.
  _lastRequest = request;
  _lastOffset = _scrollView->Value();
  // With a target of 1500 and only 1200 to scroll, the list stops at 1200 and tries again when it
  // grows.
  if (target > _scrollView->ScrollableSize()) _scrollRequest = request;  // once there is more
}

void UICollection::ScrollToEnd() {
  constexpr int MostAttempts = 10;  // the way may grow with every step
  _scrollRequest.reset();
  UpdateVisibleRange();
  // Each step brings new cells into view, and their real sizes may move the end further away.
  for (int i = 0; i < MostAttempts && !_scrollView->IsAtEnd(); ++i) {
    _scrollView->ScrollToEnd();
    UpdateVisibleRange();
  }
}

void UICollection::ScrollToBeginning() { ScrollToBeginning(Constants::ScrollToTopAnimationDuration); }

// --- Along the axis

void UICollection::SetElementSize(VisualElement& element, float size) const {
  const auto current = IsVertical() ? element.Style().Height() : element.Style().Width();
  // Writes only real changes, as every layout comes through here for each section. A keyword isn't
  // a length, so it is always replaced.
  if (current.Keyword() == StyleKeyword::Undefined && Approximately(current.Value().Value(), size)) return;
  if (IsVertical()) element.Style().SetHeight(size);
  else element.Style().SetWidth(size);
}

float UICollection::GetElementSize(const VisualElement& element) const {
  const auto size = IsVertical() ? element.Style().Height() : element.Style().Width();
  return size.Keyword() == StyleKeyword::Undefined ? size.Value().Value() : 0;
}

void UICollection::ClearElementSize(VisualElement& element) const {
  if (IsVertical()) element.Style().SetHeight(StyleKeyword::Null);
  else element.Style().SetWidth(StyleKeyword::Null);
}

// Reads the translation that the layout has set, which is up to date before the engine has placed
// the element. Without one, the element is at the start.
float UICollection::PositionOf(const VisualElement& placed) const {
  const auto place = placed.Style().Translate();
  if (place.Keyword() != StyleKeyword::Undefined) return 0;
  return (IsVertical() ? place.Value().y : place.Value().x).Value();
}

void UICollection::Unmirror(VisualElement& element) const {
  if (!_scrollView->IsLayoutInverted()) return;
  // Mirroring a second time along the axis cancels that of the inverted list; the other axis keeps
  // its scale of 1.
  element.Style().SetScale(Engine::Scale(IsVertical() ? Vector2{1, -1} : Vector2{-1, 1}));
}

}  // namespace Vaziza::UI
