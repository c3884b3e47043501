/*
 * Keeps a row of page slots, gives one a view from the provider when it is first needed, and
 * slides a container to bring the current page into sight. Pages lie at whole-numbered places and
 * the view at a fractional position among them; SetPosition moves the container, and Rest returns
 * both to the page index. Drags and animated SetPage calls both end in MoveTo, whose tween calls
 * Rest when it stops. _state keeps these apart from each other and from PerformUpdates, where
 * slots are added and removed.
 */
#include "ui/pages/UIPageView.h"

#include "device/gestures/FollowDrag.h"
#include "device/gestures/GestureRecognizer.h"
#include "engine/ui/StyleSheet.h"
#include "l10n/RightToLeft.h"
#include "ui/UIAnimation.h"

namespace Vaziza::UI {

using Engine::VisualElement;

ELEMENT_CLASS(UIPageView, VisualElement, {"interactable", &UIPageView::SetInteractable})

namespace {

constexpr float MinPullDistance = 5, MinFlickVelocity = 50;
constexpr float MovementDuration = 0.25f;
constexpr float Overlap = 2;  // no gap between pages, whatever is rounded

float DirectionSign() { return Localization::RightToLeft::IsEnabled() ? -1.0f : 1.0f; }

}  // namespace

UIPageView::UIPageView()
    : _pageContainer(Engine::Make<VisualElement>()), _gestures(std::make_shared<GestureRecognizer>()) {
  AddToClassList("page-view");
  AddStyleSheet(Engine::StyleSheet::Load("src/ui/pages/UIPageView.css"));
  _pageContainer->AddToClassList("page-view__pages");
  _pageContainer->SetPicking(Engine::PickingMode::Ignore);  // pages may leave a part of what lies below in sight
  AddPhysical(_pageContainer);

  auto drag = std::make_shared<DragGesture>(MinPullDistance);
  drag->Horizontal();
  _gestures->Add(std::move(drag));
  FollowDrag(*this, {.begin = [this](auto&) { OnDragBegan(); },
                     .move = [this](auto& drag) { OnDragged(drag); },
                     .end = [this](auto& drag) { OnDragEnded(drag); }});
}

void UIPageView::OnCreated() { _gestures->AttachTo(*this); }

UIPageView::~UIPageView() = default;

void UIPageView::Dispose() {
  UIView::ClearAndDisposeChildren(*_pageContainer);
  ForgetCallbacks();
}

void UIPageView::ForgetCallbacks() {
  VisualElement::ForgetCallbacks();
  std::exchange(_movement, {}).Stop(false);
  _provider = nullptr;
}

void UIPageView::ExecuteDefaultAction(Engine::EventBase& event) {
  VisualElement::ExecuteDefaultAction(event);
  if (event.EventTypeId() == Engine::GeometryChangedEvent::TypeId()) {
    // Places are reckoned from the width, so a movement or drag begun with the old one ends here
    // before the pages are laid out anew.
    FinishMovement();
    if (PageWidth() > 0) Rest();  // hidden, its pages keep their size: lists would come back without their place
  } else if (event.EventTypeId() == Engine::AttachToPanelEvent::TypeId() && _pageIndex >= 0) {
    // StorePageIndex sends nothing outside a panel, so the current page is announced on
    // attachment, with -1 for no page before it.
    auto changed = PageChanged::GetPooled();
    changed->OldPage = -1;
    changed->NewPage = _pageIndex;
    SendEvent(*changed);
  }
}

void UIPageView::SetInteractable(bool interactable) { _gestures->IsEnabled = interactable; }

float UIPageView::PageWidth() const {
  const float width = Layout().width - PageEndOffset;
  return width > 0 ? width : 0;
}

// --- Pages

void UIPageView::SetProvider(UIPageViewProvider* provider) {
  if (provider == _provider) return;
  std::exchange(_movement, {}).Stop(false);
  _state = State::None;
  for (auto& slot : std::exchange(_pages, {})) RemoveView(slot);
  _pageIndex = -1;
  _provider = provider;
}

void UIPageView::RemoveView(Slot& slot) const {
  if (!slot.view) return;
  if (ShouldDisposePages) slot.view->Dispose();
  else slot.view->RemoveFromHierarchy();
  slot.wrapper->RemoveFromHierarchy();
}

void UIPageView::RequireUpdates(std::string_view operation) const {
  if (_state != State::Update) {
    throw Error(fmt::format("{} must be called from with a call to PerformUpdates", operation));
  }
}

void UIPageView::AddPage() {
  RequireUpdates("AddPage");
  AddPages(1);
}

void UIPageView::AddPages(int count) {
  RequireUpdates("AddPages");
  _pages.resize(_pages.size() + static_cast<size_t>(std::max(0, count)));
}

void UIPageView::RemovePages(int index, int count) {
  RequireUpdates("RemovePage");
  if (index < 0 || count < 0 || index + count > PageCount()) throw Error(fmt::format("there is no page {}", index));
  for (int i = 0; i < count; ++i) {
    RemoveView(_pages[index]);
    _pages.erase(_pages.begin() + index);
    // With page 3 current, removing pages 1 and 2 counts down to 2 and then 1, still the same
    // page. If the current page itself goes, the one before it takes over; for page 0 the index
    // becomes -1, which PerformUpdates handles.
    if (_pageIndex >= index) --_pageIndex;
  }
}

void UIPageView::RemoveAllPages() { RemovePages(0, PageCount()); }

void UIPageView::PerformUpdates(const std::function<void()>& updates) {
  FinishMovement();
  // A Ref keeps the old page alive, so a new one can't get its address and pass for it.
  const auto before = Page();
  {
    _state = State::Update;
    // Takes effect at the end of the block, also if updates throws; SetPage below would otherwise
    // only store the index.
    const Connection end([this] { _state = State::None; });
    if (updates) updates();
  }
  if (_pageIndex < 0 && (IsSettingPageDeferred || _pages.empty())) return;
  if (_pageIndex < 0) SetPage(0, false);
  else if (!Page() || Page() != before) ShowPage(_pageIndex, false, false);
  else Rest();
}

Ref<UIView> UIPageView::Page() const { return _pageIndex >= 0 ? _pages[_pageIndex].view : nullptr; }

// The remainder of a negative number is negative in C++: of 4 pages, -1 gives -1, then 3 after
// adding 4. There must be at least one page.
int UIPageView::Wrapped(int index) const { return (index % PageCount() + PageCount()) % PageCount(); }

// The page at a place beside the others: looping ones repeat themselves.
int UIPageView::ActualIndex(int place) const {
  if (IsLoopingEnabled && PageCount() > 1) return Wrapped(place);
  return place >= 0 && place < PageCount() ? place : -1;
}

int UIPageView::NextPage() const { return ActualIndex(_pageIndex + 1); }

UIPageView::Slot& UIPageView::CreatePage(int index) {
  if (_pages[index].view) return _pages[index];
  if (!_provider) throw Error("No provider set for page view");
  auto view = _provider->ViewForPage(index);
  if (!view) throw Error(fmt::format("null page returned for page index {}", index));
  auto wrapper = Engine::Make<VisualElement>();
  wrapper->AddToClassList("page-view__page");
  wrapper->SetPicking(Engine::PickingMode::Ignore);
  wrapper->SetDisplay(false);
  wrapper->Add(view);
  _pageContainer->Add(wrapper);
  return _pages[index] = {std::move(view), std::move(wrapper)};
}

void UIPageView::StorePageIndex(int index) {
  const int old = std::exchange(_pageIndex, index);
  if (old == index || !GetPanel()) return;
  auto changed = PageChanged::GetPooled();
  changed->OldPage = old;
  changed->NewPage = index;
  SendEvent(*changed);
}

void UIPageView::SetPage(int pageIndex, bool animated) {
  if (_pages.empty()) return;
  const int target = IsLoopingEnabled ? Wrapped(pageIndex) : std::clamp(pageIndex, 0, PageCount() - 1);
  if (_state == State::Update) {
    StorePageIndex(target);
  } else if (target != _pageIndex) {
    // Looping from the last page to the first goes forward, though the index falls.
    ShowPage(target, animated, IsLoopingEnabled && _pageIndex == PageCount() - 1 && target == 0);
  } else {
    auto reset = PageReset::GetPooled();
    reset->Page = target;
    if (const auto page = Page()) page->SendEvent(*reset);
  }
}

// --- Movement

void UIPageView::HidePages() {
  for (auto& slot : _pages) {
    if (slot.wrapper) slot.wrapper->SetDisplay(false);
  }
}

// In a view 400 wide with PageEndOffset 40, pages are 360 apart and 362 wide. At position 0, left
// to right, page 0 starts at 0 and page 1 at 360. Right to left, page 0 runs from 38 to the right
// edge and page 1 starts at -322, so 40 of it is seen on the left.
void UIPageView::PlacePage(int index, int place) {
  auto& slot = CreatePage(index);
  slot.place = place;
  // What can be seen of the next page lies there, and each page overlaps towards it.
  const float left = DirectionSign() < 0 ? PageEndOffset - Overlap : 0;
  slot.wrapper->Style().SetWidth(PageWidth() + Overlap);
  slot.wrapper->Style().SetTranslate(
      Engine::Translate{left + DirectionSign() * PageWidth() * static_cast<float>(place), 0});
  slot.wrapper->SetDisplay(true);
  UpdateEffect(slot);
}

// Pages beside the current one are smaller and fainter, or only narrower, by what sheets say.
void UIPageView::UpdateEffect(const Slot& slot) const {
  if (!slot.wrapper) return;
  const float distance = std::abs(static_cast<float>(slot.place) - _position);
  // With an inset of 18 and pages 360 wide, a page one place away has scale 0.95, and farther away
  // it shrinks no more.
  if (const float inset = GetCustomProperty<float>("--neighbour-inset"); inset > 0 && PageWidth() > 0) {
    const float scale = 1 - inset / PageWidth() * std::min(distance, 1.0f);
    slot.wrapper->Style().SetScale(Engine::Scale(Vector2{scale, scale}));
  }
  if (!IsFadeAndScaleEffectEnabled) return;
  // Replaces the scale from above. At a distance of 0.3 the opacity is 0.5 and the scale 0.625;
  // the page is gone from sight at 0.6, before its scale reaches 0 at 0.8.
  const float scale = std::clamp(1 - distance / 0.8f, 0.0f, 1.0f);
  slot.wrapper->Style().SetOpacity(std::clamp(1 - distance / 0.6f, 0.0f, 1.0f));
  slot.wrapper->Style().SetScale(Engine::Scale(Vector2{scale, scale}));
}

void UIPageView::SetPosition(float position) {
  _position = position;
  _pageContainer->Style().SetTranslate(Engine::Translate{-DirectionSign() * PageWidth() * position, 0});
  if (_state == State::Drag || _state == State::DragEnd) ShowAround(position);
  else for (auto& slot : _pages) UpdateEffect(slot);
}

void UIPageView::ShowAround(float position) {
  HidePages();
  // At position 1.3 places 1 and 2 are shown, and 3 too if a part of the next page is to be seen.
  const int last = static_cast<int>(std::ceil(position)) + (PageEndOffset > 0 ? 1 : 0);
  for (int place = static_cast<int>(std::floor(position)); place <= last; ++place) {
    if (const int index = ActualIndex(place); index >= 0) PlacePage(index, place);
  }
}

// Only the current page is left, in its own place.
void UIPageView::Rest() {
  if (_state == State::Drag || _pageIndex < 0) return;
  _state = State::None;
  HidePages();
  SetPosition(static_cast<float>(_pageIndex));
  PlacePage(_pageIndex, _pageIndex);
  const int next = NextPage();
  const bool isNextNeeded = PageEndOffset > 0 || IsNextPagePreloadEnabled;
  if (isNextNeeded && next >= 0 && next != _pageIndex) PlacePage(next, _pageIndex + 1);
}

void UIPageView::MoveTo(int place) {
  std::exchange(_movement, {}).Stop(false);
  const auto self = std::static_pointer_cast<UIPageView>(Share());
  _movement = UIAnimation::Interactive(TweenOf<&UIPageView::Position, &UIPageView::SetPosition>(
                                           self, _position, static_cast<float>(place))
                                           .Duration(MovementDuration)
                                           .EaseOutCubic())
                  .OnStop([this] {
                    // Rest sets the position to the page index, which can differ from the place
                    // reached: of 4 looping pages, a swipe from 3 ends at place 4, and page 0 is
                    // then put at 0. PageDidChange also comes if a swipe falls back to the same
                    // page.
                    _movement = {};
                    _state = State::None;
                    Rest();
                    SendEvent(*PageDidChange::GetPooled());
                  })
                  .Play();
}

void UIPageView::FinishMovement() {
  std::exchange(_movement, {}).Stop();
  if (_state != State::Update) _state = State::None;
}

void UIPageView::ShowPage(int index, bool animated, bool forceForward) {
  FinishMovement();
  CreatePage(index);
  const int old = _pageIndex;
  if (!animated || old < 0 || old == index || !GetPanel() || !(PageWidth() > 0)) {
    StorePageIndex(index);
    return Rest();
  }
  const bool isForward = forceForward || old < index;
  _state = State::SetPage;
  HidePages();
  // The two pages get places 0 and 1 whatever their indexes, so going from 5 to 2 passes no pages
  // between: 5 lies at 1, 2 at 0, and the position moves from 1 to 0. It is set first because
  // PlacePage reckons the effects from it.
  SetPosition(isForward ? 0 : 1);
  PlacePage(old, isForward ? 0 : 1);
  PlacePage(index, isForward ? 1 : 0);
  MoveTo(isForward ? 1 : 0);
  // Last, because its event may lead a handler to SetPage, which then ends this movement and
  // starts its own.
  StorePageIndex(index);
}

// --- Swiping

void UIPageView::OnDragBegan() {
  // While SetPage animates, places are not page indexes, so a drag begun then is ignored to its
  // end.
  if (_state == State::SetPage || _pageIndex < 0) return;
  std::exchange(_movement, {}).Stop(false);  // the pages go on from where the finger caught them
  _dragStart = _position;
  _state = State::Drag;
}

void UIPageView::OnDragged(const PanFields& drag) {
  if (_state != State::Drag || !(PageWidth() > 0)) return;
  // Measured in this view, as the container moves with the drag. Left to right, 90 to the left on
  // pages 360 wide adds 0.25 to the position.
  const float way = WorldToLocal(drag.Position).x - WorldToLocal(drag.StartPosition).x;
  const float position = _dragStart - DirectionSign() * way / PageWidth();
  const bool isEndless = IsLoopingEnabled && PageCount() > 1;
  SetPosition(isEndless ? position : std::clamp(position, 0.0f, static_cast<float>(PageCount() - 1)));
}

void UIPageView::OnDragEnded(const DragGestureEnded& drag) {
  if (_state != State::Drag) return;
  // Turned so that it is positive towards the next page. From position 1.2, a flick of 60 goes to
  // 2 and one of -60 to 1; 20 is too slow, and the nearest place, 1, is taken.
  const float velocity = drag.Cancelled ? 0 : -DirectionSign() * drag.Velocity.x;
  const double place = velocity >= MinFlickVelocity    ? std::ceil(_position)
                       : velocity <= -MinFlickVelocity ? std::floor(_position)
                                                       : RoundHalfEven(_position);
  _state = State::DragEnd;
  MoveTo(static_cast<int>(place));
  StorePageIndex(ActualIndex(static_cast<int>(place)));
}

// --- Companions

void AdjustHeightToPage(UIPageView& pageView, UIView& page, std::function<void()> onNewHeight) {
  constexpr std::string_view Key = "adjusts height of page view";
  auto listening = page.RegisterCallback<Engine::GeometryChangedEvent>(
      [&page, weak = Weak<VisualElement>(pageView.Share()), onNewHeight = std::move(onNewHeight), Key] {
        const auto view = weak.lock();
        const float height = page.CalculateSize(true).y;
        if (!view || !(height > view->ResolvedStyle().Height())) return;
        view->Style().SetHeight(height);
        page.SetUserProperty(Key, {});  // once
        if (onNewHeight) onNewHeight();
      });
  page.SetUserProperty(Key, std::make_shared<Connection>(std::move(listening)));
}

ELEMENT_CLASS(UIPageIndicator, UIView)

UIPageIndicator::UIPageIndicator() {
  SetDisplay(false);  // until there are pages
  AddToClassList("page-indicator");
  AddStyleSheet(Engine::StyleSheet::Load("src/ui/pages/UIPageView.css"));
}

void UIPageIndicator::ClearPages() {
  Clear();
  SetDisplay(false);
}

void UIPageIndicator::SetUp(int pageCount) {
  ClearPages();
  _pageCount = pageCount;
  const int count = IsLimited ? std::min(pageCount, 5) : pageCount;
  SetDisplay(count > 1);
  for (int i = 0; i < count; ++i) {
    auto dot = Engine::Make<VisualElement>();
    dot->AddToClassList("page-indicator-marker");
    Add(dot);
  }
  UpdateIndicators(0);
}

void UIPageIndicator::UpdateIndicators(int selectedIndex) {
  for (int i = 0; i < ChildCount(); ++i) {
    ElementAt(i)->SetCheckedPseudoState(IsLimited ? IsLimitedIndicatorActive(selectedIndex, i) : i == selectedIndex);
  }
}

// Of 8 pages, dots 0 and 1 stand for pages 0 and 1, dot 2 for pages 2 to 5, dot 3 for page 6 (8 -
// 5 + 3) and dot 4 for page 7.
bool UIPageIndicator::IsLimitedIndicatorActive(int selectedIndex, int indicatorIndex) const {
  if (_pageCount <= 5 || indicatorIndex < 2) return indicatorIndex == selectedIndex;
  if (indicatorIndex == 2) return selectedIndex > 1 && selectedIndex < _pageCount - 2;
  return selectedIndex == _pageCount - 5 + indicatorIndex;
}

}  // namespace Vaziza::UI
