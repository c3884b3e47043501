/*
 * Schedules the opening of the menu when pressed, and while on display follows the unseen
 * indicators to show or hide its mark for new items.
 */
#include "screens/main/UIHamburgerButton.h"

#include "commands/AppCommandScheduler.h"
#include "commands/Main.h"
#include "social/UnseenIndicators.h"
#include "ui/VisualElementExtensions.h"

namespace Vaziza::UI {

VIEW_CLASS(UIHamburgerButton, UIView)

void UIHamburgerButton::Bind() {
  BindPress(*this, [] { ScheduleCommand(OpenHamburgerMenu()); });
}

void UIHamburgerButton::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(Indicators::Follow([this](auto& unseen) { _unseen->SetDisplay(unseen.HasNewHamburgerItems()); }));
}

}  // namespace Vaziza::UI
