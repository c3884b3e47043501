#include "ui/popups/UIBottomDrawerExtensions.h"

namespace Vaziza::UI {

void FullscreenStateChangeHandler(UIBottomDrawer& drawer, Engine::VisualElement& view, DrawerStateChange change,
                                  std::span<const Ref<Engine::VisualElement>> topButtons) {
  const bool isExpanded = change.NewState == DrawerState::Expanded;
  for (auto& button : topButtons) button->SetDisplay(isExpanded);
  if (auto* background = drawer.BackgroundElement(); background && isExpanded && drawer.AnimatesParentBackground) {
    background->Style().SetBackgroundColor(Engine::StyleKeyword::None);
  }
  view.EnableInClassList("bottom-drawer-collapsing", !isExpanded && change.NewState != DrawerState::Collapsed);
}

}  // namespace Vaziza::UI
