/*
 * Replaces the game's screens and the desktop's plugins with objects that write down what they
 * were asked to do. Popups, alerts, popovers, modals and full screens go through one template that
 * adds a line of text and keeps the view. Tests read the lines with Opened(), which also empties
 * them, and take views or modals from the lists to act on them. Calls that tests have no interest
 * in do nothing.
 */
#pragma once
#include "commands/Events.h"
#include "commands/Places.h"
#include "engine/device/Plugins.h"
#include "rooms/RoomAddress.h"
#include "ui/IGame.h"

namespace Vaziza {

using UI::UIView;
using Lines = std::vector<std::string>;

// Writes down what opens, instead of a screen.
struct FakeGame final : IGame {
  // Registers itself as the one current game and takes that back at the end, so two of these must
  // not live at the same time.
  FakeGame() { Instance = this; }
  ~FakeGame() override { Instance = nullptr; }

  template <class Popup>
  Ref<UIView> Open(std::string kind, const Popup& popup) {
    if (popup.ShouldBeQueued) kind += " awaited";
    if (auto parent = popup.ParentView.lock()) kind += " in " + parent->Name();
    opened.push_back(kind + " " + popup.View->Name());
    views.push_back(popup.View);
    return popup.View;
  }
  Ref<UIView> OpenPopup(const Vaziza::OpenPopup& popup) override { return Open("popup", popup); }
  Ref<UIView> OpenAlert(const Vaziza::OpenAlert& alert) override { return Open("alert", alert); }
  Ref<UIView> OpenPopover(const Vaziza::OpenPopover& popover) override { return Open("popover", popover); }
  Ref<UIView> OpenModal(const Vaziza::OpenModal& modal) override {
    // The whole command is kept, not just its view, so that a test can call ShouldClose later as
    // the real modal would.
    modals.push_back(modal);
    return Open("modal", modal);
  }
  Ref<UIView> OpenInFullScreen(const OpenFullscreen& screen) override {
    // Noted like the others, but the caller gets no view back.
    Open("screen", screen);
    return nullptr;
  }
  Ref<Engine::VisualElement> PopupsContainer() override { return nullptr; }
  Ref<Engine::VisualElement> FullScreenPopupsContainer() override { return nullptr; }
  Ref<Engine::VisualElement> RoomInfoPopupsContainer() override { return roomInfo; }
  Ref<UI::UINavigationController> CurrentTopNavigationController() override { return nullptr; }
  bool IsLoadingScreenOpen() const override { return isLoading; }
  void ClosePopupsAndPushToNavigationStack(Ref<UIView>) override {}
  void OpenInInbox(Ref<UIView>) override {}
  void OpenInShop(Ref<UIView>) override {}
  void OpenInFeed(Ref<UIView>) override {}
  void ShowGifts() override {}
  void ShowInbox() override { opened.push_back("inbox"); }
  void ShowFeed(std::optional<FeedTab>) override {}
  void ShowDirectory() override {}
  void ShowWorld() override {}
  void OpenSeasonPhone(RouteToSeasonPhone::StoryPhonePage) override {}
  void OpenHamburgerMenu() override {}
  void CloseHamburgerMenu() override {}
  void EnterEditor() override {}
  void ExitEditor() override {}
  void RequestPushNotificationsPermission() override {}
  bool IsJoiningRoom() const override { return isJoining; }
  void JoinRoom(const RouteToRoom& room, Ref<const ExperienceInvite>) override {
    // Just the address is noted. The invite is ignored, so a test sees its effect by the room that
    // was chosen.
    opened.push_back("room " + room.Address->Value);
  }

  // Hands over the lines and leaves an empty list. The views and modals are not emptied and keep
  // their indices for the whole test.
  Lines Opened() { return std::exchange(opened, {}); }
  Lines opened;
  std::vector<Ref<UIView>> views;
  std::vector<Vaziza::OpenModal> modals;
  bool isLoading = false, isJoining = false;
  Ref<Engine::VisualElement> roomInfo = Engine::Make<Engine::VisualElement>();
};

// What the system was asked to open or to keep.
struct FakeDesktop {
  struct Web final : Engine::WebPlugin {
    explicit Web(FakeDesktop& desktop) : desktop(desktop) {}
    void OpenUrl(const std::string& address, std::function<void()> failed) override {
      // The address is noted even when there is no browser, so a failed attempt shows in Opened()
      // too. The callback runs before OpenUrl returns.
      desktop.opened.push_back(address);
      if (!desktop.hasBrowser) failed();
    }
    FakeDesktop& desktop;
  };
  // The plugin keeps a reference to this object, which therefore has to stay where it was made.
  FakeDesktop() { plugins.web = std::make_unique<Web>(*this); }
  Lines Opened() { return std::exchange(opened, {}); }
  Lines opened;
  bool hasBrowser = true;
  Engine::Plugins plugins;
};

}  // namespace Vaziza
