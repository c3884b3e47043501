/*
 * Fills a bottom sheet with a title, an optional subtitle and a view from the caller, then
 * schedules it as a popup; once displayed, the sheet ties its drawer to the caller's scroll view.
 */
#include "screens/places/room/UIRoomSettingsBaseDrawer.h"

#include "commands/PopupCommands.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/popups/UIBottomDrawerExtensions.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoomSettingsBaseDrawer, UIView)

void UIRoomSettingsBaseDrawer::Open(Ref<UIView> content, std::string title, std::string subtitle,
                                    Ref<UIScrollView> scrollView) {
  auto sheet = UIView::Instantiate<UIRoomSettingsBaseDrawer>();
  sheet->_title->SetPrelocalizedText(std::move(title));
  // Asked before the next line moves the subtitle away.
  sheet->_subtitle->SetDisplay(!subtitle.empty());
  sheet->_subtitle->SetPrelocalizedText(std::move(subtitle));
  sheet->EnableInClassList("room-sheet--high", scrollView != nullptr);
  // Kept for OnDisplayBegin, which hands it to the drawer; null if the caller named nothing that
  // scrolls.
  sheet->_scrollView = std::move(scrollView);
  sheet->_content->Add(std::move(content));
  ScheduleCommand(OpenPopup{.View = sheet, .Config = PopupConfig::ActionSheet()});
}

void UIRoomSettingsBaseDrawer::Bind() {
  BindPress(*_backButton, [this] { ClosePopupOrNavigateBack(*this); });
}

void UIRoomSettingsBaseDrawer::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(UseDrawer(*this, {.ScrollView = _scrollView}));
}

}  // namespace Vaziza::UI
