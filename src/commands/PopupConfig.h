#pragma once
#include "base/EnumNames.h"

namespace Vaziza::UI {

enum class PopupAnimation { None, SlideInLeft, SlideInRight, SlideInBottom, SlideAndFadeBottom, FadeIn };

enum class PopupNavControllerStyle {
  None,
  Default,          // pages get a navigation controller of their own
  WithCloseButton,  // and a button that closes the popup
};

using PopupClosed = std::function<void()>;
using PopupShouldClose = std::function<void(std::function<void(bool close)> answer)>;  // answers now, later or never

enum class BottomSheetStyle { Default, Transparent };
ENUM_NAMES(BottomSheetStyle, Default, Transparent)

// How a bottom sheet stands and moves. Positions count down from the top of its area.
struct BottomSheetConfig {
  BottomSheetStyle Style = BottomSheetStyle::Default;
  bool IsFullScreen = false;
  bool HasHandle = true;  // none where people stand on the edge
  bool HasStack = false;  // of pages, with a header: others may lie on the first, which alone is dragged
  float ExpandedPosition = 0;
  float HalfExpandedPosition = -1;  // the first of these three that is given counts; without any,
  float HalfExpandedHeight = -1;    // as much as the content needs
  float HalfExpandedRatio = -1;
  float CollapsedHeight = 0;    // that stays visible
  int AnimationDuration = 200;  // milliseconds
  bool IsExpanded = false;      // at first
  bool IsHalfExpanded = false;
  bool IsHalfExpandable = false;  // it may also rest half-way
  bool ShouldSnapToTop = true;
  bool ShouldSnapToHalfExpanded = false;
  bool HasInertia = false;
  bool AnimatesParentBackground = true;  // what is behind it gets lighter as it goes down
};

// What the content of a popup is put into: a bottom sheet, or nothing.
//
//   PopupConfig::BottomSheet({.IsHalfExpandable = true, .HalfExpandedRatio = 0.25f})
struct PopupConfig {
  std::optional<Vaziza::UI::BottomSheetConfig> BottomSheetConfig{};

  static PopupConfig BottomSheet(Vaziza::UI::BottomSheetConfig config) { return {std::move(config)}; }
  static PopupConfig ActionSheet() { return BottomSheet({.IsExpanded = true}); }
  static PopupConfig FullscreenSheet() {
    return BottomSheet({.Style = BottomSheetStyle::Transparent, .IsFullScreen = true, .IsExpanded = true});
  }
  // For pages that have a header, or lead on to others
  static PopupConfig FullscreenStack() {
    auto sheet = FullscreenSheet();
    sheet.BottomSheetConfig->HasStack = true;
    return sheet;
  }
  static PopupConfig ExpandedBottomSheet(BottomSheetStyle style = BottomSheetStyle::Default) {
    return BottomSheet({.Style = style, .AnimationDuration = 300, .IsExpanded = true});
  }
};

}  // namespace Vaziza::UI
