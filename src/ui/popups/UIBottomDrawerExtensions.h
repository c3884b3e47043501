#pragma once
#include "ui/popups/UIBottomDrawer.h"

namespace Vaziza::UI {

class UIView;

// For drawers that fill the screen when they are all the way up: call it at each change of state. The top buttons show
// only then, and the view has the class "bottom-drawer-collapsing" while the drawer is on its way.
void FullscreenStateChangeHandler(UIBottomDrawer& drawer, Engine::VisualElement& view, DrawerStateChange change,
                                  std::span<const Ref<Engine::VisualElement>> topButtons);

// A view that stands in a drawer uses it while it is on the screen:
//
//   void UIMembers::OnDisplayBegin() {
//     UIView::OnDisplayBegin();
//     WhileDisplayed(UseDrawer(*this, {.ScrollView = _cells->Collection()->ScrollView()}));
//   }
//
// The drawer is that of the sheet around the view, if any; or one in the view, which closes the view when it is down or
// when somebody presses beside it, and is dragged in portrait only.
struct DrawerUse {
  Ref<UIScrollView> ScrollView{};                    // scrolls once the drawer is up
  std::function<void(float translation)> OnMoved{};  // now, and whenever it has moved
  Ref<UIBottomDrawer> OwnDrawer{};
};
Connection UseDrawer(UIView& view, DrawerUse use);

}  // namespace Vaziza::UI
