/*
 * Shows a main view and lets details open beside it, with one action kept for when the user closes
 * them. Opening, replacing and closing all pass through HideDetails, which empties the content and
 * hides the panel, so at most one view of details is there. The static lookups find the frame from
 * an element inside it, and do nothing or answer false where there is none.
 */
#include "ui/pages/UIPanelController.h"

#include "ui/KeyboardFocus.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/pages/UINavigationController.h"

namespace Vaziza::UI {

using Engine::VisualElement;

VIEW_CLASS(UIPanelController, UIView)

UIPanelController* UIPanelController::PanelController(const VisualElement& element) {
  return element.GetFirstAncestor<UIPanelController>();
}

bool UIPanelController::IsInPanelControllerDetails(const VisualElement& element) {
  auto* panel = PanelController(element);
  // Just the view that was given to ShowDetails counts, not what lies deeper in it.
  return panel && element.Parent() == panel->_detailsPanelContent.Get().get();
}

void UIPanelController::Close(const VisualElement& element) {
  if (auto* panel = PanelController(element)) panel->HideDetails();
}

void UIPanelController::Bind() {
  HideDetails();
  BindPress(*_detailsCloseButton, [this] {
    HideDetails();
    // The member is emptied before the call, so the action runs once, and may itself show new
    // details with an action of their own.
    if (auto onClose = std::exchange(_onDetailsClose, nullptr)) onClose();
  });
}

UINavigationController* UIPanelController::NavigationController() const {
  return _mainPanel->Q<UINavigationController>().get();
}

void UIPanelController::SetMainPanel(Ref<UIView> view) {
  _mainPanel->Clear();
  _mainPanel->Add(std::move(view));
}

void UIPanelController::Push(Ref<UIView> view, UICommonNavigation commonNavigation) {
  if (auto* controller = NavigationController()) controller->Push(std::move(view), true, std::move(commonNavigation));
}

void UIPanelController::ShowDetails(Ref<UIView> view, std::function<void()> onClose,
                                    const UICommonNavigation& commonNavigation) {
  // The details before are disposed here; their close action does not run, it is overwritten
  // below.
  HideDetails();
  AddToClassList("panel-open");
  _detailsPanelContent->Add(view);
  _detailsPanel->SetDisplay(true);
  _onDetailsClose = std::move(onClose);
  _detailsCloseButton->BringToFront();
  LeadKeysInto(*_detailsPanel);
  // Comes last, when the view is in the displayed panel.
  if (commonNavigation.OnOpened) commonNavigation.OnOpened(*view);
}

void UIPanelController::HideDetails() {
  RemoveFromClassList("panel-open");
  _detailsPanel->SetDisplay(false);
  ClearAndDisposeChildren(*_detailsPanelContent);
}

void UIPanelController::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  _onDetailsClose = nullptr;
}

}  // namespace Vaziza::UI
