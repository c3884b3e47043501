/*
 * Opens popups in one container and keeps hidden whatever a full screen covers. Full screens
 * report back when they have opened and when they are about to close; the first hides the screen
 * and the popups below, the second shows again what the next full screen down leaves in sight.
 * Nothing is stored about this: the state is worked out each time from the container's children,
 * whose order is the order from bottom to top. Dialogs cover nothing and don't report.
 */
#include "screens/main/GamePopups.h"

#include "commands/PopupCommands.h"
#include "commands/PopupFields.h"
#include "screens/room/WhereTheyStand.h"
#include "ui/popups/UIBottomDrawer.h"
#include "ui/popups/UIBottomSheet.h"
#include "ui/popups/UIPopup.h"

namespace Vaziza::UI {

// The list holds its own references, so popups may leave the container while a caller goes through
// it.
static std::vector<Ref<UIPopup>> PopupsIn(Engine::VisualElement& container) {
  std::vector<Ref<UIPopup>> popups;
  for (auto& child : container.Children()) {
    if (auto popup = std::dynamic_pointer_cast<UIPopup>(child)) popups.push_back(std::move(popup));
  }
  return popups;
}

// The one that hides all below it, without one that goes; -1: there is none.
static ptrdiff_t TopmostHiding(std::span<const Ref<UIPopup>> popups, const UIPopup* leaving = nullptr) {
  // Goes from the top down, so the first that fits is the highest one.
  for (ptrdiff_t i = std::ssize(popups) - 1; i >= 0; --i) {
    auto& popup = *popups[i];
    // A popup that is closing no longer counts, as what lies below it has to be in sight already.
    const bool hides = popup.IsFullScreen() && !popup.PreventsContainerHiding;
    if (hides && !popup.IsClosing() && &popup != leaving) return i;
  }
  return -1;
}

// A sheet that doesn't dim what is behind it leaves the room in sight.
static void MakeRoomFor(UIPopup& popup, UIBottomDrawer& drawer) {
  // The place is shared because it has to outlast this call and be changed by the callback. It is
  // given back when the popup goes away and taken again if the popup stays after all.
  popup.OnStay.Add([&drawer, place = std::make_shared<Connection>(UI::MakeRoomFor(drawer))](bool stays) {
    if (!stays) place->Close();
    else if (!*place) *place = UI::MakeRoomFor(drawer);
  }).Keep();
}

Ref<UIPopup> GamePopups::OpenFullScreen(const OpenFullscreen& screen) {
  const auto parent = screen.ParentView.lock();
  auto config = PopupAs<PopupOpenConfig>(screen);
  // A popup with a parent of its own lands there, and the methods below then don't find it in the
  // container.
  config.ParentView = parent ? parent : _container.Share();
  config.OnDidOpen = [this](auto& popup) { OnDidOpen(popup); };
  config.OnWillClose = [this](auto& popup) { OnWillClose(popup); };
  return UIPopup::Open(UIBottomSheet::PutIn(screen.View, screen.Config), std::move(config), screen.CommonNavigation);
}

Ref<UIPopup> GamePopups::OpenDialog(const OpenPopup& popup, bool isRoomInSight) {
  const auto parent = popup.ParentView.lock();
  auto config = PopupAs<PopupOpenConfig>(popup);
  config.ParentView = parent ? parent : _container.Share();
  auto opened = UIPopup::Open(UIBottomSheet::PutIn(popup.View, popup.Config), std::move(config), popup.CommonNavigation);
  auto* drawer = UIBottomSheet::TryGetDrawer(*popup.View);
  // Only a sheet with a drawer, no dimming and a room in sight makes the room move aside.
  if (drawer && !popup.DimBackground && isRoomInSight) MakeRoomFor(*opened, *drawer);
  return opened;
}

void GamePopups::OnDidOpen(UIPopup& popup) {
  const auto popups = PopupsIn(_container);
  const auto place = std::ranges::find(popups, &popup, &Ref<UIPopup>::get);
  // A popup that must not hide the container, or that lies in some other parent, leaves everything
  // as it is.
  if (popup.PreventsContainerHiding || place == popups.end()) return;
  _showScreen(false);
  for (auto& below : std::span(popups.begin(), place)) below->SetDisplay(false);
}

void GamePopups::OnWillClose(UIPopup& popup) {
  const auto popups = PopupsIn(_container);
  const auto topmost = TopmostHiding(popups, &popup);
  // With A, full screen B, dialog C and full screen D, when D goes topmost is 1: A stays hidden, B
  // and C come back, and D itself remains visible while it closes. With -1 all are shown.
  for (ptrdiff_t i = 0; i < std::ssize(popups); ++i) popups[i]->SetDisplay(i >= topmost);
  // The screen comes back only when no other full screen is left to cover it.
  if (topmost < 0) _showScreen(true);
}

// Those that are hidden anyway go at once.
void GamePopups::CloseAll(Engine::VisualElement& container, int from) {
  const auto popups = PopupsIn(container);
  const auto topmost = TopmostHiding(popups);
  // Popups below from stay open. Those already on their way out aren't closed a second time.
  for (ptrdiff_t i = from; i < std::ssize(popups); ++i) {
    if (!popups[i]->IsClosing()) popups[i]->Close(i >= topmost);
  }
}

}  // namespace Vaziza::UI
