#pragma once
#include "ui/UIViewExtensions.h"
#include "ui/commands/PopupCommands.h"

namespace Vaziza::UI {

// A sheet for what is longer than the screen: it rests half-way up, and can be pulled to the top.
inline void OpenPickerSheet(Ref<UIView> view) {
  ScheduleCommand(OpenPopup{.View = std::move(view),
                            .Config = PopupConfig::BottomSheet({.HalfExpandedRatio = 0.4f,
                                                                .IsHalfExpandable = true,
                                                                .HasInertia = true,
                                                                .AnimatesParentBackground = false})});
}

}  // namespace Vaziza::UI
