#pragma once
#include "commands/Events.h"
#include "commands/Places.h"
#include "commands/PopupCommands.h"
#include "rooms/RoomUIChangeMode.h"

namespace Vaziza {

enum class FeedTab;
struct ExperienceInvite;
namespace UI {
class UINavigationController;
}

// The main screen, as commands see it: all that opens a view ends here, and returns what it has opened. What a popup says
// of itself holds, but it opens at once: it has had its turn.
class IGame {
 public:
  static inline IGame* Instance = nullptr;  // none while nobody is signed in

  virtual ~IGame() {
    if (Instance == this) Instance = nullptr;
  }
  virtual Ref<UI::UIView> OpenPopup(const Vaziza::OpenPopup& popup) = 0;  // none: the caller opens it
  virtual Ref<UI::UIView> OpenAlert(const Vaziza::OpenAlert& alert) = 0;  // the same
  virtual Ref<UI::UIView> OpenPopover(const Vaziza::OpenPopover& popover) = 0;
  virtual Ref<UI::UIView> OpenModal(const Vaziza::OpenModal& modal) = 0;
  virtual Ref<UI::UIView> OpenInFullScreen(const OpenFullscreen& screen) = 0;

  virtual Ref<Engine::VisualElement> PopupsContainer() = 0;
  virtual Ref<Engine::VisualElement> FullScreenPopupsContainer() = 0;
  virtual Ref<Engine::VisualElement> RoomInfoPopupsContainer() = 0;  // beside the room in the landscape layout
  virtual Ref<UI::UINavigationController> CurrentTopNavigationController() = 0;
  virtual bool IsLoadingScreenOpen() const = 0;
  virtual Ref<Engine::VisualElement> SideBarsContainer() { return nullptr; }  // over the tabs; none: there is no room
  virtual Ref<Engine::VisualElement> TouchBlocker() { return nullptr; }       // covers what lies below the side bars

  virtual void ClosePopupsAndPushToNavigationStack(Ref<UI::UIView> view) = 0;
  virtual void OpenInInbox(Ref<UI::UIView> content) = 0;
  virtual void OpenInShop(Ref<UI::UIView> content) = 0;
  virtual void OpenInFeed(Ref<UI::UIView> content) = 0;
  virtual void ShowGifts() = 0;
  virtual void ShowInbox() = 0;
  virtual void ShowFeed(std::optional<FeedTab> tab) = 0;
  virtual void ShowOwnProfile() {}  // and nothing over it
  virtual void ShowDirectory() = 0;
  virtual void ShowWorld() = 0;
  virtual bool SelectDefaultTab() { return false; }  // and nothing beside it; false: the user is there
  virtual void OpenSeasonPhone(RouteToSeasonPhone::StoryPhonePage page) = 0;
  virtual void OpenHamburgerMenu() = 0;
  virtual void CloseHamburgerMenu() = 0;
  virtual void ShowWorldControls(RoomUIChangeMode) {}  // over the room
  virtual void HideWorldControls(RoomUIChangeMode) {}
  virtual void OpenEventPopup(Ref<UI::UIView>) {}  // over the room, as long as it is in sight; one at a time
  virtual void EnterEditor() = 0;  // of the current room
  virtual void ExitEditor() = 0;
  virtual bool IsEditorOpen() const { return false; }
  virtual void RequestPushNotificationsPermission() = 0;

  virtual bool IsJoiningRoom() const = 0;
  virtual void JoinRoom(const RouteToRoom& room, Ref<const ExperienceInvite> invite) = 0;  // the invite may be none
};

}  // namespace Vaziza
