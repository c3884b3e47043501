#pragma once
#include "commands/PopupConfig.h"
#include "ui/popups/UIActionSheet.h"

// What opens about the present room, where its information stands.
namespace Vaziza::UI {

void OpenRoomActions(const UIActionSheet::Configuration& actions, const Ref<Engine::VisualElement>& origin);
void OpenRoomSheet(const Ref<UIView>& view, BottomSheetConfig config);  // leaves the room behind it as it is

}  // namespace Vaziza::UI
