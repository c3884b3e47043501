#pragma once
#include "commands/PopupCommands.h"
#include "ui/UIViewExtensions.h"

namespace Vaziza::UI {

// A sheet for what is longer than the screen: it rests at that height, or half-way up, and can be pulled to the
// top.
inline void OpenPickerSheet(Ref<UIView> view, float height = -1) {
  ScheduleCommand(OpenPopup{.View = std::move(view),
                            .Config = PopupConfig::BottomSheet({.HalfExpandedHeight = height,
                                                                .HalfExpandedRatio = height > 0 ? -1 : 0.4f,
                                                                .IsHalfExpandable = true,
                                                                .HasInertia = true,
                                                                .AnimatesParentBackground = false})});
}

}  // namespace Vaziza::UI
