#include "screens/room/RoomPopups.h"

#include "ui/commands/AppCommandScheduler.h"
#include "ui/commands/PopupCommands.h"

namespace Vaziza::UI {

void OpenRoomActions(const UIActionSheet::Configuration& actions, const Ref<Engine::VisualElement>& origin) {
  ScheduleCommand(OpenRoomInfoPopup{OpenPopover{
      .View = UIActionSheet::Instantiate(actions), .Origin = origin, .Config = PopupConfig::ActionSheet()}});
}

void OpenRoomSheet(const Ref<UIView>& view, BottomSheetConfig config) {
  config.HasInertia = true;
  config.AnimatesParentBackground = false;
  ScheduleCommand(OpenRoomInfoPopup{OpenPopup{.View = view, .Config = PopupConfig::BottomSheet(std::move(config))}});
}

}  // namespace Vaziza::UI
