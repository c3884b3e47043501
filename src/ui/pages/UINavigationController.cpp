/*
 * Keeps a stack of pages with a shared header and moves between them by slides or by a finger.
 * Push, Pop and PopTo change the stack; an animated change lives in _slide until EndSlide removes
 * the leaving pages and reports the opened ones. A swipe lives in _backTransition instead and ends
 * in an unanimated Pop. New changes first settle a swipe and either end the running slide or take
 * it over from where its pages are. UpdateHeader fills the header from one page's navigation item,
 * and AnimateHeader wraps it in a fade.
 */
#include "ui/pages/UINavigationController.h"

#include "core/Log.h"
#include "core/signals/AppSignals.h"
#include "core/tween/PlayAfterLayout.h"
#include "device/DeviceUtility.h"
#include "device/Palettes.h"
#include "device/Screen.h"
#include "device/gestures/GestureRecognizer.h"
#include "device/gestures/SwipeFromEdgeGesture.h"
#include "engine/ui/StyleSheet.h"
#include "l10n/RightToLeft.h"
#include "ui/KeyboardFocus.h"
#include "ui/UIAnimation.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/pages/ITabsUpdater.h"
#include "ui/pages/UINavigateBackTransition.h"
#include "ui/pages/UINavigationView.h"
#include "ui/pages/UIPanelController.h"
#include "ui/popups/UIModal.h"
#include "ui/rewards/UIWallet.h"

namespace Vaziza::UI {

using Engine::StyleKeyword;
using Engine::StyleProperty;
using Engine::VisualElement;

ELEMENT_CLASS(UINavigationController, VisualElement)

namespace {

constexpr std::string_view NoLightMode = "no-lightmode";

// What a page's style means for the header. A page with the class "no-lightmode" is dark, and so is its header.
struct BarLook {
  // Only the default style paints a ground; the others leave it clear. A hidden header also has
  // height 0, so the two heights can be animated into each other.
  BarLook(UINavigationBarStyle style, bool noLightMode)
      : isShown(style != UINavigationBarStyle::Hidden),
        isFloating(style == UINavigationBarStyle::Transparent || style == UINavigationBarStyle::TransparentOverlay),
        headerHeight(isShown ? UINavigationController::HeaderHeight : 0) {
    if (style == UINavigationBarStyle::Default) background = noLightMode ? DarkGranite::Eel : Granite::Eel();
  }

  bool isShown, isFloating;
  float headerHeight;
  Color background = Color::Clear();
};

// An opacity that holds a keyword instead of a number counts as fully opaque.
float OpacityOf(const VisualElement& element) {
  const auto opacity = element.Style().Opacity();
  return opacity.Keyword() == StyleKeyword::Undefined ? opacity.Value() : 1;
}
Vector3 TranslationOf(const VisualElement& element) { return element.ResolvedStyle().Translate(); }
// The factor is its own inverse, so the same multiplication turns a place into an x and an x into
// a place.
float Direction() { return Localization::RightToLeft::IsEnabled() ? -1 : 1; }

Ref<UIImage> MakeIcon(std::string_view className) {
  auto icon = Engine::Make<UIImage>();
  icon->AddToClassList(className);
  return icon;
}

// What is there already stays as it is: a finger may be on it.
void FillSlot(VisualElement& slot, const Ref<VisualElement>& element) {
  if (slot.ChildCount() == 1 && slot.ElementAt(0) == element) return;
  slot.Clear();
  if (element) slot.Add(element);
  slot.EnableInClassList(UINavigationController::UssNavigationBarEmpty, !element);
}

}  // namespace

// Pages that move together, side by side, until one of them fills the controller.
struct UINavigationController::Slide {
  // A pushed page and whom to tell once it is open. Several can gather in one slide when pages are
  // pushed in quick succession.
  struct Push {
    Ref<UIView> view;
    std::function<void(UIView&)> onOpened;
  };

  Element target;
  std::function<void()> pop;  // removes the pages that are going
  std::vector<Push> pushes;
  Tween tween;
  bool bringsGround = false;  // the header's is another one: meanwhile that of the pages is seen below it
};

UINavigationController::UINavigationController() = default;
// The actions given to the transition capture this, so they must not run once the controller is
// gone.
UINavigationController::~UINavigationController() {
  if (_backTransition) _backTransition->Abandon();
}

// Not a plain lookup: it also shows or hides the background of the controller it finds.
UINavigationController* UINavigationController::Get(const VisualElement* element, bool hasBackground) {
  auto* controller = element ? element->GetFirstAncestor<UINavigationController>() : nullptr;
  if (controller) controller->_background->SetDisplay(hasBackground);
  return controller;
}

Ref<UIView> UINavigationController::InstantiateView(Ref<UIView> content) {
  auto controller = Engine::Make<UINavigationController>();
  // The controller has no panel yet, so this first page appears without a slide.
  controller->Push(std::move(content));
  auto view = Engine::Make<UIView>();
  view->AddToClassList(UssNavigationView);
  view->Style().SetFlexGrow(1);
  view->Add(controller);
  UIView::BindHierarchy(view.get());
  return view;
}

Ref<VisualElement> UINavigationController::MakeCloseButton(std::function<void()> onPress) {
  auto button = Engine::Make<UIButton>();
  button->AddToClassList("popup__close");
  button->AddToClassList(UssNavigationBarItem);
  button->Add(MakeIcon("icon-close"));
  BindPress(*button, std::move(onPress));
  return button;
}

void UINavigationController::OnCreated() {
  // The controller's own parts go in by AddPhysical, apart from the pages that Add puts on the
  // stack.
  auto add = [](VisualElement& parent, std::string_view className) {
    auto element = Engine::Make<VisualElement>();
    element->AddToClassList(className);
    parent.AddPhysical(element);
    return element;
  };
  AddToClassList(UssNavigationController);
  AddStyleSheet(Engine::StyleSheet::Load("src/ui/pages/UINavigationController.css"));
  _background = add(*this, UssNavigationControllerBackground);
  _background->SetPicking(Engine::PickingMode::Ignore);
  _background->Style().SetOpacity(0);
  _contentContainer = add(*this, UssNavigationControllerContent);
  _headerContainer = add(*this, UssNavigationControllerHeaderContainer);
  _safeArea = add(*_headerContainer, UssNavigationControllerHeaderSafeArea);
  _header = add(*_headerContainer, UssNavigationControllerHeader);
  const bool isRightToLeft = Localization::RightToLeft::IsEnabled();
  auto first = add(*_header, UssNavigationControllerLeft);
  _middle = add(*_header, UssNavigationControllerTitle);
  auto last = add(*_header, UssNavigationControllerRight);
  // In a right-to-left layout the left slot is the one made last. The rest of the code can go on
  // putting the back button into _left without asking for the direction.
  _left = isRightToLeft ? last : first;
  _right = isRightToLeft ? first : last;
  _left->SetPicking(Engine::PickingMode::Ignore);
  _right->SetPicking(Engine::PickingMode::Ignore);
  _inputBlocker = add(*this, UssNavigationControllerInputBlocker);
  _inputBlocker->SetDisplay(false);

  auto makeButton = [](std::string_view className, std::string_view icon) {
    auto button = Engine::Make<VisualElement>();
    button->AddToClassList(className);
    button->AddToClassList(UssNavigationBarItem);
    button->Add(MakeIcon(icon));
    return button;
  };
  // Both buttons are made once and kept. UpdateHeader puts one of them into the left slot when the
  // page brings nothing of its own.
  _back = makeButton(UssNavigationBack, "icon-back");
  _close = makeButton(UssNavigationClose, "icon-close");
  BindPress(*_back, [this] { OnBackPress(); });
  BindPress(*_close, [this] { OnClosePress(); });
  BindPress(*_middle, [this] {
    if (auto top = TopView()) ScrollToBeginning(*top);
  }, {.effect = PressEffect::NONE});

  // Needed once only, so the listener closes itself at the first layout.
  _firstLayout = RegisterCallback<Engine::GeometryChangedEvent>([this] {
    _firstLayout.Close();
    UpdateHeader();
  });
  _appearance = Signal::AddListener<Signals::AppearanceChanged>([this](auto&) { UpdateHeader(); });
  // The height of the safe area goes into the padding of the pages and into the header, so both
  // have to follow.
  _rootGeometry = Signal::AddListener<Signals::RootGeometryChanged>([this](auto&) {
    for (auto& page : _contentContainer->Children()) UpdatePadding(*page);
    UpdateHeader();
  });

  _swipeGestureRecognizer = std::make_shared<GestureRecognizer>(true);
  _swipeGestureRecognizer->Add(std::make_shared<SwipeFromEdgeGesture>());
  _swipeGestureRecognizer->AttachTo(*this);
  RegisterCallback<SwipeFromEdgeBegan>([this](auto& event) { OnSwipeBegan(event.DragDistance); }).Keep();
  RegisterCallback<SwipeFromEdgeChanged>([this](auto& event) { OnSwipeChanged(event.DragDistance); }).Keep();
  RegisterCallback<SwipeFromEdgeEnded>([this](auto& event) { OnSwipeEnded(event.Velocity); }).Keep();
  RegisterCallback<SwipeFromEdgeCanceled>([this] { OnSwipeCanceled(); }).Keep();
}

void UINavigationController::ForgetCallbacks() {
  VisualElement::ForgetCallbacks();
  // Stopped without their end actions: pages that were leaving are not removed here, and no
  // OnOpened runs.
  if (auto slide = std::exchange(_slide, nullptr)) slide->tween.Stop(false);
  if (auto transition = std::exchange(_backTransition, nullptr)) transition->Abandon();
  _headerTween.Stop(false);
  _firstLayout.Close();
  _appearance.Close();
  _rootGeometry.Close();
  _itemChanges.Close();
  _back->ForgetCallbacks();
  _close->ForgetCallbacks();
}

// --- The stack

Ref<UIView> UINavigationController::TopView() const {
  // Elements that are not a UIView are passed over, so with three elements it looks at 2, 1 and 0
  // in turn. An empty stack gives null.
  for (int i = StackCount(); i-- > 0;) {
    if (auto view = std::dynamic_pointer_cast<UIView>(ElementAt(i))) return view;
  }
  return nullptr;
}

bool UINavigationController::IsTop(const UIView& view) const {
  // Compares with the very last element, even where TopView would have passed over it.
  return StackCount() > 0 && Children().back().get() == &view;
}
bool UINavigationController::IsBottom(const UIView& view) const {
  return StackCount() > 0 && Children().front().get() == &view;
}

// Puts a page on top. With a slide, OnOpened waits until EndSlide; without one it runs before Push
// returns. If the page is already on top, or the top page says it duplicates it, nothing is added
// and OnOpened doesn't run.
void UINavigationController::Push(Ref<UIView> view, bool animated, UICommonNavigation commonNavigation) {
  Log::Info("Navigation.Push.{}", view->ClassName());
  Screen::Blur(nullptr, true);
  EndSwipe();
  const bool slides = animated && AnimationsEnabled() && CanSlide();
  if (!slides) EndSlide();
  // A page that is just going makes room for the new one, which goes on from its place.
  std::optional<float> place;
  if (_slide && _slide->pop) {
    // The place has to be read before the pop below takes the page off the stack. The exchange
    // empties the slot first, so EndSlide won't run the same pop again.
    place = PlaceOf(*Children().back());
    std::exchange(_slide->pop, nullptr)();
  }

  // Read only after the pending pop, so the new page is compared with the one that really stays
  // below it.
  const auto previous = StackCount() > 0 ? Children().back() : nullptr;
  auto* previousPage = dynamic_cast<UINavigationView*>(previous.get());
  auto* page = dynamic_cast<UINavigationView*>(view.get());
  if (previous == view || (previousPage && page && previousPage->DuplicatesView(*page))) return;
  view->AddToClassList(UssNavigationControllerItem);
  view->SetDisplay(true);
  UpdatePadding(*view);
  Add(view);
  // Comes after Add, because the panel classes are looked up by the index of both pages in the
  // stack.
  const bool hasOtherWidth = previous && UpdatePanelController(*view, *previous);
  ITabsUpdater::UpdateTabsAppearance();
  if (hasOtherWidth) EndSlide();
  if (previous && slides && !hasOtherWidth) {
    // With a width of 400 and the previous page at rest, the new one starts at 400. If the
    // previous one is itself still at 150 on its way in, the new one starts at 550 and they stay
    // side by side.
    SetPlace(*view, place.value_or(PlaceOf(*previous) + Width()));
    BeginSlide(view);
    AnimateHeader(*view, -1);
    // Comes after BeginSlide, which makes the slide if there is none.
    _slide->pushes.push_back({view, std::move(commonNavigation.OnOpened)});
    return;
  }
  if (previous) previous->SetDisplay(false);
  ResetHeader();
  UpdateHeader();
  if (commonNavigation.OnOpened) commonNavigation.OnOpened(*view);
}

// True means that the page is going, not that it is gone: with a slide it stays on the stack until
// EndSlide. It refuses while popping is locked, while another page is leaving, and for the last
// page.
bool UINavigationController::Pop(bool animated) {
  if (IsPopLocked) return false;
  EndSwipe();
  Screen::Blur();
  if (StackCount() < 2 || (_slide && _slide->pop)) return false;
  const auto popped = Children().back(), revealed = ElementAt(StackCount() - 2);
  // Both pages must still be on the stack here, as their panel classes depend on their index.
  const bool hasOtherWidth = UpdatePanelController(*revealed, *popped);
  GoBackTo(revealed, animated && !hasOtherWidth && AnimationsEnabled(), [this, popped, revealed] {
    try {
      // Listeners hear of it before the page is disposed, while both pages are still on the stack.
      OnPop.Send(dynamic_cast<UIView*>(popped.get()), dynamic_cast<UIView*>(revealed.get()));
    } catch (...) {
      ReportError(std::current_exception());  // the page goes all the same
    }
    RemovePage(popped);
  });
  return true;
}

bool UINavigationController::GoBack(bool animated) {
  const auto page = std::dynamic_pointer_cast<UINavigationView>(TopView());
  // The override stands in for the pop, even when this is the only page, and counts as having gone
  // back.
  if (const auto close = page ? page->CloseOverride : nullptr) {  // may be replaced while it runs
    close();
    return true;
  }
  if (StackCount() < 2) return false;
  return Pop(animated) || IsInputBlocked();  // a page that is going already takes no others along
}

void UINavigationController::Reset() {
  if (IsInputBlocked()) return;
  // An unanimated Pop removes its page before it returns, so the count falls with each round. A
  // refused Pop, as when popping is locked, ends the loop.
  while (StackCount() > 1 && Pop(false)) {
  }
}

// Hands the page and all those above it to the caller, from the bottom up and without disposing
// them. A page that isn't on the stack gives an empty list.
std::vector<Ref<UIView>> UINavigationController::Take(const UIView& page) {
  EndSwipe();
  // Runs a pending pop as well, so pages that were already leaving are not among those taken.
  EndSlide();
  std::vector<Ref<UIView>> taken;
  // The index stays put because the next page moves down into it: taking B from A, B, C removes
  // index 1 twice and stops with one page left.
  for (const int index = IndexOf(&page); index >= 0 && index < StackCount();) {
    const auto view = std::static_pointer_cast<UIView>(ElementAt(index));
    view->RemoveFromHierarchy();
    view->RemoveFromClassList(UssNavigationControllerItem);
    // From here on the styles that the controller had set on the page are undone, so that it can
    // live elsewhere.
    view->Style().SetPaddingTop(StyleKeyword::Null);
    auto* navigationView = dynamic_cast<UINavigationView*>(view.get());
    if (navigationView && navigationView->NavigationItem().OverrideBackgroundColor) {
      view->Style().SetBackgroundColor(StyleKeyword::Null);
    }
    view->SetDisplay(true);
    taken.push_back(view);
  }
  if (StackCount() > 0) Children().back()->SetDisplay(true);
  ResetHeader();
  UpdateHeader();
  return taken;
}

void UINavigationController::PopTo(const std::function<bool(VisualElement&)>& isTarget, bool animated) {
  EndSwipe();
  Screen::Blur();
  if (_slide && _slide->pop) std::exchange(_slide->pop, nullptr)();
  // A copy, since removing pages changes the children while the action below still needs the old
  // order.
  const std::vector pages(Children().begin(), Children().end());
  if (pages.empty()) return;
  // The search runs from the top down and stops at the bottom page without asking about it, so
  // that page is the fallback when none matches.
  size_t index = pages.size() - 1;
  while (index > 0 && !isTarget(*pages[index])) --index;
  if (index + 1 == pages.size()) return;
  GoBackTo(pages[index], animated, [this, pages, index] {
    // With four pages and index 1 it removes 3 and then 2, the top one first.
    for (size_t i = pages.size(); --i > index;) RemovePage(pages[i]);
  });
}

// Brings a lower page back to view and then runs pop, which removes what lies above it. Without a
// slide that happens at once; with one, pop is kept for EndSlide.
void UINavigationController::GoBackTo(const Element& page, bool animated, std::function<void()> pop) {
  if (!animated || !CanSlide()) {
    EndSlide();
    page->SetDisplay(true);
    ResetHeader();
    // The page is named because the old top is still on the stack at this point.
    UpdateHeader(page.get());
    return pop();
  }
  // A hidden page starts one width before the first one shown, at -400 if that is at 0 and the
  // width is 400. A page still in view, as when a push is turned back halfway, keeps its place.
  if (!page->IsDisplayed()) {
    auto first = std::ranges::find_if(Children(), [](auto& shown) { return shown->IsDisplayed(); });
    SetPlace(*page, PlaceOf(**first) - Width());
    page->SetDisplay(true);
  }
  BeginSlide(page);
  AnimateHeader(*page, 1);
  _slide->pop = std::move(pop);
}

void UINavigationController::RemovePage(const Element& page) {
  Log::Info("Navigation.Pop.{}", page->Class().Name());
  if (auto view = std::dynamic_pointer_cast<UIView>(page)) view->Dispose();
  page->RemoveFromClassList(UssNavigationControllerItem);
  page->RemoveFromHierarchy();
  // Only now, when the stack no longer holds the page.
  ITabsUpdater::UpdateTabsAppearance();
}

void UINavigationController::UpdatePadding(VisualElement& page) {
  auto* view = dynamic_cast<UINavigationView*>(&page);
  // Pages with a transparent overlay or hidden header start at the very top, as do those that are
  // not navigation views. A plain transparent header still pushes the content down.
  const bool isBelowHeader = view && view->NavigationItem().Style != UINavigationBarStyle::TransparentOverlay &&
                             view->NavigationItem().Style != UINavigationBarStyle::Hidden;
  page.Style().SetPaddingTop(isBelowHeader ? HeaderHeight + EffectiveSafeAreaHeight() : 0);
}

std::string_view UINavigationController::PanelClassAt(int index) const {
  const auto page = ElementAt(index);
  if (auto* configurator = dynamic_cast<IPanelConfigurator*>(page.get())) return configurator->PanelClass();
  // A narrow page on a narrow page keeps the frame of the one below. If page 0 is narrow and names
  // a class, narrow pages 1 and 2 get that class too; the first page that isn't narrow breaks the
  // chain.
  const bool stays = index > 0 && dynamic_cast<INarrowPage*>(page.get()) &&
                     dynamic_cast<INarrowPage*>(ElementAt(index - 1).get());
  return stays ? PanelClassAt(index - 1) : "";
}

// In wide layouts the top page may change the frame around the controller. It says whether that has another width now.
bool UINavigationController::UpdatePanelController(const VisualElement& shown, const VisualElement& hidden) {
  auto* panel = Screen::IsLandscape() ? UIPanelController::PanelController(*this) : nullptr;
  const auto leaving = PanelClassAt(IndexOf(&hidden)), arriving = PanelClassAt(IndexOf(&shown));
  if (!panel || leaving == arriving) return false;
  if (!leaving.empty()) panel->RemoveFromClassList(leaving);
  if (!arriving.empty()) panel->AddToClassList(arriving);
  panel->EnableInClassList(NoLightMode, shown.ClassListContains(NoLightMode));
  auto* modal = panel->GetFirstAncestor<UIModal>();
  bool isWide = false;  // as long as there is such a page, even below this one
  // Starts at the page being shown, so on a pop the one that leaves above it no longer counts.
  for (int i = IndexOf(&shown); i >= 0 && !isWide; --i) isWide = !PanelClassAt(i).empty();
  return modal && modal->SetWide(isWide);
}

// --- Sliding. The page at place 0 fills the controller, and each next one is a width further.

float UINavigationController::Width() const { return _contentContainer->Layout().width; }
// BeginSlide divides by the width, so there is no sliding before the first layout.
bool UINavigationController::CanSlide() const { return GetPanel() && Width() > 0; }

float UINavigationController::PlaceOf(const VisualElement& page) const { return TranslationOf(page).x * Direction(); }
void UINavigationController::SetPlace(VisualElement& page, float place) const {
  page.Style().SetTranslate(Engine::Translate{place * Direction(), 0});
}

// Moves all visible pages by the same distance, so that the target ends at place 0. With A at 0
// and the target B at 400, A goes to -400 and B to 0. If a slide is running, it is turned towards
// the new target from where the pages are now.
void UINavigationController::BeginSlide(const Element& target) {
  // A running slide is kept, with the pushes that still wait for their OnOpened.
  if (!_slide) _slide = std::make_unique<Slide>();
  // Stopping it with its end action would run EndSlide and drop the slide that is about to go on.
  _slide->tween.Stop(false);
  _slide->target = target;
  const float distance = PlaceOf(*target);  // none if a page is pushed and popped at once
  // Shorter ways take less time: 100 of 400 takes a quarter of it. A distance of 550 takes no
  // longer than 400, and a distance of 0 still gets a hundredth, so that the tween has a length.
  const float duration = PushAnimationDuration * std::clamp(std::abs(distance) / Width(), 0.01f, 1.0f);
  auto group = UIAnimation::Interactive(Tween::Group(Share())).OnStop([this] { EndSlide(); });
  for (auto& page : Children()) {
    // Marks each page but the target as leaving until EndSlide clears it, hidden ones included.
    page->SetUserProperty(LeavingKey, page == target ? std::any() : std::any(true));
    if (!page->IsDisplayed()) continue;
    const Vector3 from = TranslationOf(*page);
    const Vector3 to{from.x - distance * Direction(), 0, 0};
    group.Element(TweenTranslate(*page, from, to).Duration(duration).EaseInOutCubic());
  }
  _slide->tween = PlayAfterLayout(group);
  _inputBlocker->SetDisplay(true);
}

void UINavigationController::EndSlide() {
  // The slide is taken out of the controller first, because pop and OnOpened may push or pop again
  // and then need to start a new one. A second call finds nothing to do.
  const auto slide = std::exchange(_slide, nullptr);
  if (!slide) return;
  slide->tween.Stop(false);
  for (auto& page : Children()) {
    page->SetUserProperty(LeavingKey, {});
    page->SetDisplay(page == slide->target);
    page->Style().SetTranslate(StyleKeyword::Null);
  }
  _inputBlocker->SetDisplay(false);
  // Gives the header the ground that AnimateHeader took away for the time of the slide.
  if (slide->bringsGround) {
    const BarLook look(StyleOf(*slide->target), slide->target->ClassListContains(NoLightMode));
    _headerContainer->Style().SetBackgroundColor(look.background);
  }
  if (slide->pop) slide->pop();
  for (auto& push : slide->pushes) {
    // A page may have been pushed and popped again within one slide; it is then no longer a child,
    // and no one is told that it opened.
    if (push.onOpened && push.view->Parent() == this) push.onOpened(*push.view);
  }
}

// --- The header

UINavigationBarStyle UINavigationController::StyleOf(VisualElement& page) const {
  auto* view = dynamic_cast<UINavigationView*>(&page);
  // A style set on the controller goes before that of the page.
  return NavigationBarStyleOverride.value_or(view ? view->NavigationItem().Style : UINavigationBarStyle::Default);
}

// Changes the header in two halves: the old content fades out while the title moves aside, then
// UpdateHeader swaps the content unseen and the new one fades in from the other side. The
// direction is -1 for a push and 1 for going back.
void UINavigationController::AnimateHeader(VisualElement& shown, float direction) {
  const BarLook look(StyleOf(shown), shown.ClassListContains(NoLightMode));
  auto& ground = _headerContainer->Style();
  if (_slide && ground.BackgroundColor().Value() != look.background) {
    // Has to be set before UpdateHeader runs, which would otherwise paint the new ground at once.
    _slide->bringsGround = true;
    ground.SetBackgroundColor(Color::Clear());
  }
  if (!IsNavigationBarAnimated) {
    ResetHeader();
    return UpdateHeader(&shown);
  }
  _headerTween.Stop(false);
  const float duration = PushAnimationHalfDuration;
  // For a push with a width of 400 in a left-to-right layout this is -100: the old title leaves to
  // the left, and the new one comes in from 100 on the right.
  const Vector3 aside{direction * Direction() * Width() / 4, 0, 0};
  auto fadeOut = UIAnimation::Interactive(Tween::Group(Share()));
  for (auto* slot : {_left.get(), _middle.get(), _right.get()}) {
    // Starts at the present opacity, so a fade that was interrupted goes on without a jump.
    fadeOut.Element(TweenOpacity(*slot, OpacityOf(*slot), 0).Duration(duration));
  }
  fadeOut.Element(TweenTranslate(*_middle, TranslationOf(*_middle), aside).Duration(duration).EaseOutCubic());

  const float safeArea = look.isShown ? EffectiveSafeAreaHeight() : 0;
  // Both must be displayed for their heights to be seen changing, even if the header was hidden
  // before. If it is to be hidden now, UpdateHeader takes them away after the first half.
  _header->SetDisplay(true);
  _safeArea->SetDisplay(true);
  _left->SetVisible(look.isShown);  // its buttons don't shrink with the header
  fadeOut.Element(TweenStyle<StyleProperty::Height>(*_header, look.headerHeight).Duration(duration).EaseOutCubic());
  fadeOut.Element(TweenStyle<StyleProperty::Height>(*_safeArea, safeArea).Duration(duration).EaseOutCubic());
  // The page is shared with the action, so it still exists when the first half is over.
  fadeOut.OnStop([this, page = shown.Share(), aside] {
    UpdateHeader(page.get());
    auto fadeIn = UIAnimation::Interactive(Tween::Group(Share()));
    for (auto* slot : {_left.get(), _middle.get(), _right.get()}) {
      fadeIn.Element(TweenOpacity(*slot, 0, 1).Duration(PushAnimationHalfDuration));
    }
    fadeIn.Element(TweenTranslate(*_middle, aside * -1, {}).Duration(PushAnimationHalfDuration).EaseOutCubic());
    _headerTween = fadeIn.Play();
  });
  _headerTween = PlayAfterLayout(fadeOut);
}

// Drops a header animation without its second half and undoes what it did to the slots. The
// content and the heights may be those of either page, so UpdateHeader follows it.
void UINavigationController::ResetHeader() {
  _headerTween.Stop(false);
  for (auto* slot : {_left.get(), _middle.get(), _right.get()}) slot->Style().SetOpacity(1);
  _middle->Style().SetTranslate(StyleKeyword::Null);
}

// Without an element the header shows the top page. Callers name one when the stack doesn't yet
// match what is seen, as during a pop or a swipe.
void UINavigationController::UpdateHeader(const VisualElement* element) {
  const int index = element ? IndexOf(element) : StackCount() - 1;
  auto* page = index >= 0 ? dynamic_cast<UINavigationView*>(ElementAt(index).get()) : nullptr;
  // An empty stack, or a page that is not a navigation view, leaves the slots empty and nothing to
  // listen to.
  if (!page) {
    _itemChanges.Close();
    for (auto* slot : {_left.get(), _middle.get(), _right.get()}) slot->Clear();
    return;
  }
  auto& item = page->NavigationItem();
  // Replaced on each update, so the header listens to the item of the page it shows.
  _itemChanges = item.Changed.Add([this, page] { UpdateHeader(page); });

  const bool noLightMode = page->ClassListContains(NoLightMode);
  const BarLook look(StyleOf(*page), noLightMode);
  _header->SetDisplay(look.isShown);
  _safeArea->SetDisplay(look.isShown);
  // AnimateHeader may have made it invisible for the first half.
  _left->SetVisible(true);
  _header->EnableInClassList(NoLightMode, noLightMode);
  _headerContainer->Style().SetBackgroundColor(_slide && _slide->bringsGround ? Color::Clear() : look.background);
  _safeArea->Style().SetHeight(look.isShown ? EffectiveSafeAreaHeight() : 0);
  _header->Style().SetHeight(look.headerHeight);

  const bool isLandscape = Screen::IsLandscape();
  auto left = item.Left();
  // The page's own element comes first, then the back button if a page lies below, and the close
  // button only in landscape for items that ask for it.
  if (!left && index > 0) left = _back;
  if (!left && isLandscape && item.ShowCloseButtonOnBottom) left = _close;
  FillSlot(*_left, left);
  FillSlot(*_middle, item.Middle());
  FillSlot(*_right, item.Right());
  // Runs after the slots are filled, so that it reaches the buttons and wallets of the new page.
  _header->ForEachInHierarchy([&](VisualElement& element) {
    const bool hasGround = element.ClassListContains(UssNavigationBarItem) || dynamic_cast<UIWallet*>(&element);
    if (hasGround) element.EnableInClassList("ink", look.isFloating);
  });

  if (isLandscape && item.OverrideBackgroundColor) page->Style().SetBackgroundColor(*item.OverrideBackgroundColor);
}

void UINavigationController::OnBackPress() {
  auto* page = dynamic_cast<UINavigationView*>(TopView().get());
  // An own action replaces going back altogether, CloseOverride included.
  if (auto action = page ? page->NavigationItem().OnBack : nullptr) return action();
  GoBack(!page || page->NavigationItem().AnimatePop);
}

void UINavigationController::OnClosePress() {
  if (auto view = TopView()) ClosePopupOrNavigateBack(*view);
}

// --- Swiping back

void UINavigationController::SetSwipeToBackEnabled(bool enabled) { _swipeGestureRecognizer->IsEnabled = enabled; }

std::function<void()> UINavigationController::CustomSwipeBack() const {
  auto* page = dynamic_cast<UINavigationView*>(TopView().get());
  if (!page) return nullptr;
  const auto action = page->NavigationItem().OnSwipeBack;
  // OnSwipeBack goes first. CloseOverride counts only with a page below, so a swipe doesn't close
  // a lone page through it.
  return action || StackCount() < 2 ? action : page->CloseOverride;
}

void UINavigationController::OnSwipeBegan(float distance) {
  // With a custom action the pages don't follow the finger; OnSwipeEnded runs the action instead.
  if (IsPopLocked || IsInputBlocked() || CustomSwipeBack()) return;
  Screen::Blur();
  // A swipe that was completing is finished first, and that pops its page. The count is therefore
  // checked only afterwards, and the new swipe takes the next page.
  if (_backTransition && _backTransition->IsCompleting()) EndSwipe();
  if (StackCount() < 2) return;
  // A transition on its way back is kept and grabbed where it is.
  if (!_backTransition) {
    _backTransition = std::make_shared<UINavigateBackTransition>(UINavigateBackTransition::Parts{
        _background, ElementAt(StackCount() - 2), Children().back(), {_left, _middle, _right}, Width()});
  }
  _backTransition->Grab();
  _backTransition->Drag(distance);
}

void UINavigationController::OnSwipeChanged(float distance) {
  if (_backTransition) _backTransition->Drag(distance);
}

void UINavigationController::OnSwipeEnded(float velocity) {
  if (auto action = CustomSwipeBack()) {
    if (!IsInputBlocked()) action();
    return;
  }
  if (!_backTransition) return;
  // The header changes before Complete, which fades it in again as the page below arrives.
  UpdateHeader(_backTransition->LeftView());
  _backTransition->Complete(velocity, [this] {
    // Cleared first, so that the EndSwipe inside Pop finds no transition to finish. If Pop
    // refuses, the header returns to the page that is still on top.
    _backTransition = nullptr;
    if (!Pop(false)) UpdateHeader();
  });
}

void UINavigationController::OnSwipeCanceled() {
  if (_backTransition) _backTransition->Cancel([this] { _backTransition = nullptr; });
}

// Whatever else moves the pages goes on from where the finger or its swipe would have left them.
void UINavigationController::EndSwipe() {
  // The local pointer keeps the transition alive while its end action clears _backTransition. A
  // swipe that was completing pops its page here; one still under the finger only has its views
  // reset.
  if (auto transition = _backTransition) transition->Finish();
  _backTransition = nullptr;
}

float UINavigationController::SafeAreaHeight() { return Screen::SafeArea().Top; }
// Portrait slides on each device, landscape on tablets only.
bool UINavigationController::AnimationsEnabled() { return !Screen::IsLandscape() || DeviceUtility::IsTablet(); }

}  // namespace Vaziza::UI
