/*
 * UseDrawer ties a view to a drawer while the connection it returns is held: the view's own drawer
 * if it is given one, otherwise the one that UIBottomSheet finds around it. An own drawer is first
 * stood up for the way the screen is turned, then listened to, so that its collapse or a press
 * behind it closes the view. The scroll view and the movement callback are joined to either kind.
 * FullscreenStateChangeHandler stands apart and turns a change of state into buttons, background
 * and class.
 */
#include "ui/popups/UIBottomDrawerExtensions.h"

#include "device/Screen.h"
#include "device/gestures/TouchManager.h"
#include "ui/QuickPresses.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/UIBottomSheet.h"

namespace Vaziza::UI {

void FullscreenStateChangeHandler(UIBottomDrawer& drawer, Engine::VisualElement& view, DrawerStateChange change,
                                  std::span<const Ref<Engine::VisualElement>> topButtons) {
  const bool isExpanded = change.NewState == DrawerState::Expanded;
  for (auto& button : topButtons) button->SetDisplay(isExpanded);
  if (auto* background = drawer.BackgroundElement(); background && isExpanded && drawer.AnimatesParentBackground) {
    background->Style().SetBackgroundColor(Engine::StyleKeyword::None);
  }
  // HalfExpanded counts as on the way too: the class is missing in Expanded and Collapsed alone.
  view.EnableInClassList("bottom-drawer-collapsing", !isExpanded && change.NewState != DrawerState::Collapsed);
}

namespace {

struct UprightPlace {
  float expandedPosition;
  bool isExpanded;
};
constexpr std::string_view UprightPlaceKey = "upright-place";  // while the drawer is a panel

// A panel is all the way up, and nobody drags it. Upright it is again where it was.
void StandAsPanel(UIBottomDrawer& drawer, bool isPanel, bool isScrolled) {
  using enum DrawerState;
  drawer.IsDraggable = !isPanel;
  drawer.CollapseBehaviour = isPanel ? DrawerCollapseBehaviour::NotCollapsable : DrawerCollapseBehaviour::Default;
  const auto* kept = drawer.GetUserProperty(UprightPlaceKey);
  if (isPanel) {
    const bool isExpanded = drawer.State() == Expanded || drawer.State() == DraggingExpanded;
    // Kept once. A second call as a panel would find position 0 and Expanded, and what was there
    // upright would be lost.
    if (!kept) drawer.SetUserProperty(UprightPlaceKey, UprightPlace{drawer.ExpandedPosition(), isExpanded});
    drawer.SetExpandedPosition(0);
    drawer.Expand(false);
  } else if (kept) {
    const auto place = std::any_cast<UprightPlace>(*kept);
    // The copy above comes first, since this overwrites what kept points to.
    drawer.SetUserProperty(UprightPlaceKey, {});
    drawer.SetExpandedPosition(place.expandedPosition);
    if (place.isExpanded || isScrolled) drawer.Expand(false);  // what one reads stays in sight
    else drawer.HalfExpand(false);
  }
}

// True once some finger is more than 10 units above where it came down, as y grows downwards: from
// 500 to 480 is 20 and counts, from 500 to 490 doesn't.
bool HasSwipedUp() {
  constexpr float Least = 10;  // units
  return std::ranges::any_of(Module::Get<TouchManager>().Touches(), [](auto* finger) {
    return finger->InitialPosition().y - finger->Position().y > Least;
  });
}

}  // namespace

Connection UseDrawer(UIView& view, DrawerUse use) {
  auto* drawer = use.OwnDrawer ? use.OwnDrawer.get() : UIBottomSheet::TryGetDrawer(view);
  if (!drawer) return {};
  auto listening = std::make_shared<std::vector<Connection>>();
  if (use.OwnDrawer) {
    const bool isPanel = Screen::IsLandscape();
    StandAsPanel(*drawer, isPanel, use.ScrollView && use.ScrollView->Value() > 0);
    const auto close = [&view] { ClosePopupOrNavigateBack(view); };
    listening->push_back(drawer->OnCollapse.Add(close));
    // Nothing but what lies behind the drawer closes it, and no finger that slides off a button over it.
    const auto children = view.Children();
    // The drawer and the siblings after it, which are drawn over it. It has to be a direct child
    // of the view: otherwise the list is empty and a press on the drawer counts as behind it.
    const std::vector parts(std::ranges::find(children, use.OwnDrawer), children.end());
    const auto isPressedBehind = std::make_shared<bool>(false);
    // Noted on the way down to the target, at the start of the press, because the release may be
    // elsewhere.
    listening->push_back(view.RegisterCallback<Engine::PointerDownEvent>([=](Engine::PointerDownEvent& down) {
      *isPressedBehind = std::ranges::none_of(parts, [&](auto& part) { return part->Contains(down.Target().get()); });
    }, Engine::TrickleDown::TrickleDown));
    const PressOptions plain{.effect = PressEffect::NONE, .sound = false};
    BindPress(view, OnceSeen([=] {
      // The picture beside a panel is part of the page. Over it, whoever swipes up wants to see more.
      if (!isPanel && *isPressedBehind && !HasSwipedUp()) close();
    }), plain);
    for (auto& part : parts) BindPress(*part, [] {}, plain);
  }
  drawer->UpdatePopupBackgroundElement();
  if (use.ScrollView) drawer->SetScrollView(use.ScrollView);
  if (use.OnMoved) {
    listening->push_back(drawer->OnTranslationChange.Add(use.OnMoved));
    // Called at once as well, so that the view is right before the drawer first moves.
    use.OnMoved(drawer->Translation());
  }
  // The drawer is held weakly and may be gone by then; the scroll view is held until the
  // connection goes.
  return Connection([listening, scrollView = use.ScrollView, weak = Weak<Engine::VisualElement>(drawer->Share())] {
    listening->clear();
    const auto drawer = std::static_pointer_cast<UIBottomDrawer>(weak.lock());
    if (drawer && scrollView) drawer->ReleaseScrollView(scrollView);
  });
}

}  // namespace Vaziza::UI
