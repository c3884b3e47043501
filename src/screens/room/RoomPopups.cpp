/*
 * Wraps action lists and sheets so that they open as room info popups, with the background left
 * undimmed. Both functions only schedule a command; the choice between popover and bottom sheet is
 * made here, and callers bring the content.
 */
#include "screens/room/RoomPopups.h"

#include "commands/AppCommandScheduler.h"
#include "commands/PopupCommands.h"
#include "device/Screen.h"

namespace Vaziza::UI {

void OpenRoomActions(const UIActionSheet::Configuration& actions, const Ref<Engine::VisualElement>& origin) {
  ScheduleCommand(OpenRoomInfoPopup{OpenPopover{.View = UIActionSheet::Instantiate(actions),
                                                .Origin = origin,
                                                .DimBackground = false,
                                                .Config = PopupConfig::ActionSheet()}});
}

void OpenRoomSheet(const Ref<UIView>& view, BottomSheetConfig config) {
  // This replaces the caller's whole configuration, so the two settings below must come after it
  // to hold in either orientation.
  if (Screen::IsLandscape()) config = {.IsExpanded = true};  // a panel, which nobody pulls up
  config.HasInertia = true;
  config.AnimatesParentBackground = false;
  ScheduleCommand(OpenRoomInfoPopup{OpenPopup{
      .View = view, .DimBackground = false, .Config = PopupConfig::BottomSheet(std::move(config))}});
}

}  // namespace Vaziza::UI
