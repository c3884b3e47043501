#pragma once
#include "ui/popups/UIBottomDrawer.h"

namespace Vaziza::UI {

// For drawers that fill the screen when they are all the way up: call it at each change of state. The top buttons show
// only then, and the view has the class "bottom-drawer-collapsing" while the drawer is on its way.
void FullscreenStateChangeHandler(UIBottomDrawer& drawer, Engine::VisualElement& view, DrawerStateChange change,
                                  std::span<const Ref<Engine::VisualElement>> topButtons);

}  // namespace Vaziza::UI
