#pragma once
#include "commands/AppCommand.h"
#include "commands/PopupConfig.h"
#include "commands/UICommonNavigation.h"

namespace Vaziza {

class GameItem;
namespace Shop {
struct ItemCollectionReward;
}
namespace UI {
struct EventRewardAnimationConfiguration;
struct WalletConfig;
}

// Commands that show a view over what there is. One that should be queued waits until no other such popup is open. A
// parent is where the popup goes; without one, or when it is gone by then, the main screen has a place.
//
//   ScheduleCommand(OpenPopup{.View = UIView::Instantiate<UIRules>(), .Config = PopupConfig::ActionSheet()});

struct OpenPopup {
  Ref<UI::UIView> View;
  bool CloseOnBackgroundClick = true;
  bool DimBackground = true;
  Ref<const UI::WalletConfig> WalletConfig{};
  UI::PopupClosed OnClosed{};
  Weak<Engine::VisualElement> ParentView{};
  bool ShouldBeQueued = false;
  UI::PopupAnimation Animation = UI::PopupAnimation::SlideAndFadeBottom;
  UI::PopupConfig Config{};
  UI::UICommonNavigation CommonNavigation{};
  UI::PopupShouldClose ShouldClose{};
};

struct OpenFullscreen {
  Ref<UI::UIView> View;
  Weak<Engine::VisualElement> ParentView{};
  UI::PopupShouldClose ShouldClose{};
  UI::PopupAnimation Animation = UI::PopupAnimation::SlideInBottom;
  bool ShouldBeQueued = false;
  bool HideBackground = true;
  bool PreventContainerHiding = false;  // what lies below stays on the screen
  UI::PopupNavControllerStyle NavControllerStyle = UI::PopupNavControllerStyle::WithCloseButton;
  UI::PopupConfig Config{};
  UI::UICommonNavigation CommonNavigation{};
};

struct OpenAlert {
  Ref<UI::UIView> View;
  bool CloseOnBackgroundClick = true;
  bool DimBackground = true;
  Ref<const UI::WalletConfig> WalletConfig{};
  UI::PopupClosed OnClosed{};
  Weak<Engine::VisualElement> ParentView{};
  bool ShouldBeQueued = false;
  UI::PopupAnimation Animation = UI::PopupAnimation::SlideAndFadeBottom;
  UI::PopupConfig Config{};
};

struct OpenPopover {
  Ref<UI::UIView> View;
  Weak<Engine::VisualElement> Origin;  // what it points at; without that it does not open
  bool CloseOnBackgroundClick = true;
  bool DimBackground = true;
  Ref<const UI::WalletConfig> WalletConfig{};
  UI::PopupClosed OnClosed{};
  Weak<Engine::VisualElement> ParentView{};
  bool ShouldBeQueued = false;
  UI::PopupAnimation Animation = UI::PopupAnimation::SlideAndFadeBottom;
  UI::PopupConfig Config{};
};

struct OpenModal {
  Ref<UI::UIView> View;
  bool CreateNavController = false;
  Ref<const UI::WalletConfig> WalletConfig{};
  Weak<Engine::VisualElement> ParentView{};
  UI::PopupShouldClose ShouldClose{};
  UI::PopupAnimation Animation = UI::PopupAnimation::SlideInBottom;
  bool ShouldBeQueued = false;
  bool PreventContainerHiding = false;
  bool CloseOnBackgroundClick = true;
  UI::PopupConfig Config{};
  UI::UICommonNavigation CommonNavigation{};
};

struct RouteToFurnitureShop {
  Weak<Engine::VisualElement> ParentView{};
  static constexpr bool ShouldBeQueued = false;
};
struct RouteToAnnouncements {
  Weak<Engine::VisualElement> ParentView{};
  static constexpr bool ShouldBeQueued = true;
};

// The animations of rewards cover the main screen wherever their parent is.
struct OpenRewardPopup {
  std::vector<Ref<const GameItem>> Rewards;
  bool AllowOpenAll = false;
  bool ShouldBeQueued = false;
  std::map<std::string, std::vector<Ref<const GameItem>>> ClaimedGiftables{};
  std::vector<std::string> PromptSellItemIds{};
  Weak<Engine::VisualElement> ParentView{};
  std::string DeeplinkUrl{};
};
struct OpenItemCollectionRewardPopup {
  std::vector<Ref<const Shop::ItemCollectionReward>> Rewards;
  Weak<Engine::VisualElement> ParentView{};
  bool ShouldBeQueued = true;
};
struct OpenEventRewardPopup {
  std::vector<Ref<const GameItem>> Rewards;
  Ref<const UI::EventRewardAnimationConfiguration> Configuration;
  Weak<Engine::VisualElement> ParentView{};
  static constexpr bool ShouldBeQueued = true;
};

// A popup about the current room: it opens where the room's information stands.
struct OpenRoomInfoPopup {
  AppCommand Popup;  // one of the commands above
  static constexpr bool OpensPopup = true;
};

}  // namespace Vaziza
