#include "screens/main/GameLandscape.h"

#include <ranges>

#include "app/Settings.h"
#include "notify/INotificationManager.h"
#include "screens/feed/UIFeed.h"
#include "screens/inbox/UIInbox.h"
#include "screens/places/directory/UIRoomDirectory.h"
#include "screens/profile/UIProfile.h"
#include "screens/room/UIRoomContainer.h"
#include "screens/room/WhereTheyStand.h"
#include "social/User.h"
#include "ui/pages/UIPanelController.h"
#include "ui/pages/UISplitController.h"
#include "ui/popups/UIAlert.h"
#include "ui/popups/UIModal.h"
#include "ui/popups/UIPopover.h"

namespace Vaziza::UI {

VIEW_CLASS(GameLandscape, Game)

void GameLandscape::Bind() {
  Game::Bind();
  _room->Add(RoomContainer().Share());
  Pages().SetProvider(this);
  Pages().SetInteractable(false);
  Pages().IsSettingPageDeferred = true;
  Pages().PerformUpdates([this] { Pages().AddPages(PageCount); });
  for (auto& button : _toolbar->Children()) {
    if (button != _hamburgerButton.Get()) BindPress(*button, [this, button = button.get()] { OpenPage(*button); });
  }
  _self->SetUserClickListener([this](auto&) { OpenPage(*_profileButton); });
  if (auto* notices = Module::TryGet<INotificationManager>()) {
    _toasts = notices->ShowIn(_notifications.Get(), _toastsContainer.Get());
    notices->SetPaused(false);
  }
  OpenPage(Settings::HomeSpawn.Get() ? *_worldButton : *_inboxButton);
  if (Settings::HomeSpawn.Get()) MarkSelected(*_travelButton);  // until one is there
}

void GameLandscape::OnDisplayBegin() {
  Game::OnDisplayBegin();
  if (User::Local()) _self->Load(User::Local());
  ListenWhileDisplayed<Signals::SessionBegin>([this](auto&) { _self->Load(User::Local()); });
}

// --- Pages

Ref<UIRoomContainer> GameLandscape::MakeRoomContainer() { return Instantiate<UIRoomLandscapeContainer>(); }

Ref<UIView> GameLandscape::ViewForPage(int pageIndex) {
  switch (static_cast<LandscapePage>(pageIndex)) {
    case World: {  // the room lies below all pages
      auto page = Engine::Make<UIView>();
      page->SetPicking(Engine::PickingMode::Ignore);
      return page;
    }
    case Directory: return MakePanel(UIRoomDirectory::Instantiate(true));
    case Feed: return MakePanel(_feed = Instantiate<UIFeed>());
    case Inbox: return MakePanel(_inbox = UIInbox::Instantiate());
    case Profile: return MakePanel(Instantiate<UIProfile>());
    default: return MakePanel(MakeShop());
  }
}

Ref<UIView> GameLandscape::MakePanel(const Ref<UIView>& root) {
  auto pages = UINavigationController::InstantiateView(root);
  if (root == _inbox) {
    auto split = UISplitController::Instantiate(pages);
    split->SetEmptyStateView(UIEmptyState::Instantiate(Strings::open_conversation_to_start_chatting));
    pages = UINavigationController::InstantiateView(split);
  }
  auto panel = Instantiate<UIPanelController>();
  panel->SetMainPanel(pages);
  panel->AddToClassList("game-landscape__page");
  panel->SetPicking(Engine::PickingMode::Ignore);
  if (auto* page = dynamic_cast<IPanelConfigurator*>(root.get())) panel->AddToClassList(page->PanelClass());
  if (root == _feed) _feed->RegisterCallback<DisplayChangedEvent>([this] { UpdateRoom(); }).Keep();
  panel->RegisterCallback<PageReset>([panel = panel.get(), root = root.get()](PageReset& event) {
    if (event.Target().get() != panel) return;  // pages in it have resets of their own
    if (auto* controller = panel->NavigationController()) controller->Reset();
    const bool canReset = dynamic_cast<UIFeed*>(root) || dynamic_cast<UIInbox*>(root) ||
                          dynamic_cast<UIProfile*>(root) || dynamic_cast<UIRoomDirectory*>(root);
    if (canReset) root->Reset();
  }).Keep();
  return panel;
}

void GameLandscape::MarkSelected(const VisualElement& button) {
  for (auto& other : _toolbar->Children()) other->SetCheckedPseudoState(other.get() == &button);
}

void GameLandscape::OpenPage(VisualElement& button) {
  CloseHamburgerMenu();
  if (&button == &*_travelButton) ReportTravelling();
  MarkSelected(button);
  Pages().SetPage(_toolbar->IndexOf(&button) - 1, false);  // the menu's comes before them
  UpdateRoom();
}

// As long as nothing else was opened there, one looks at the feed from the room.
bool GameLandscape::IsRoomInSight() const {
  return Pages().PageIndex() == World || (_feed && _feed->IsDisplayed());
}

void GameLandscape::UpdateRoom() {
  const bool isBesideFeed = _feed && _feed->IsDisplayed();
  if (isBesideFeed) RoomContainer().CloseRoomInfo();
  _room->SetDisplay(IsRoomInSight());
  _room->EnableInClassList("beside-feed", isBesideFeed);
  if (isBesideFeed != bool(_besideFeed)) _besideFeed = isBesideFeed ? MakeRoomFor(*_feed) : Connection();
  ShowVirtualWorld(IsRoomInSight());
  UpdateCoachMark();
}

void GameLandscape::OpenInPage(VisualElement& button, Ref<UIView> content) {
  OpenPage(button);
  if (!content) return;
  Async::RunNextFrameOnMainThread([this, self = Share(), content] {  // the page has to be there
    if (auto controller = CurrentTopNavigationController()) controller->Push(content);
  });
}

void GameLandscape::ShowGifts() {
  auto inbox = UIInbox::Instantiate(UIInbox::InboxMode::NoConversations);
  inbox->OpenTab(UIInbox::InboxTab::Gifts);
  ScheduleCommand(Vaziza::OpenPopup{.View = inbox});
}
void GameLandscape::ShowInbox() {
  OpenPage(*_inboxButton);
  _inbox->OpenTab(UIInbox::InboxTab::Conversations);
}
void GameLandscape::ShowFeed(std::optional<FeedTab> tab) {
  OpenPage(*_feedButton);
  if (tab) _feed->OpenTab(*tab);
}
void GameLandscape::ShowWorld() {
  OpenPage(*_worldButton);
  CloseAllPopups();
}

void GameLandscape::OnRoomJoined() {
  Game::OnRoomJoined();
  OpenPage(*_worldButton);
  RoomContainer().CloseRoomInfo();
}

// What was opened in a room goes with it.
void GameLandscape::OnRoomUnloaded() {
  for (auto& child : std::vector(_fullscreenPopups->Children().begin(), _fullscreenPopups->Children().end())) {
    if (auto* modal = dynamic_cast<UIModal*>(child.get()); modal && modal->InVirtualWorld) modal->Dispose();
  }
  Game::OnRoomUnloaded();
}

void GameLandscape::CloseAllPopups() {
  CloseAll(*PopupsContainer());
  for (auto* container : {&*_fullscreenPopups, &*_popovers}) {
    for (auto& child : std::vector(container->Children().begin(), container->Children().end())) {
      if (auto* view = dynamic_cast<UIView*>(child.get())) ClosePopupOrNavigateBack(*view);
    }
  }
}

Ref<UIPanelController> GameLandscape::CurrentPanelController() const {
  for (auto& modal : std::views::reverse(_fullscreenPopups->Children())) {
    if (auto panel = modal->Q<UIPanelController>()) return panel;
  }
  return std::dynamic_pointer_cast<UIPanelController>(Pages().Page());
}

Ref<UINavigationController> GameLandscape::CurrentTopNavigationController() {
  const auto panel = CurrentPanelController();
  auto* controller = panel ? panel->NavigationController() : nullptr;
  return controller ? std::static_pointer_cast<UINavigationController>(controller->Share()) : nullptr;
}

void GameLandscape::ClosePopupsAndPushToNavigationStack(Ref<UIView> view) {
  if (auto controller = CurrentTopNavigationController()) controller->Push(std::move(view));
  else OpenInFullScreen({.View = std::move(view)});
}

// --- Popups

Ref<UIView> GameLandscape::OpenInFullScreen(const OpenFullscreen& screen) {
  if (const auto panel = CurrentPanelController()) {
    panel->Push(screen.View, screen.CommonNavigation);
    return screen.View;
  }
  return OpenModal({.View = screen.View,
                    .CreateNavController = true,
                    .ShouldClose = screen.ShouldClose,
                    .CommonNavigation = screen.CommonNavigation});
}

Ref<UIView> GameLandscape::OpenModal(const Vaziza::OpenModal& modal) {
  auto content = modal.View;
  auto* framed = dynamic_cast<IPanelConfigurator*>(modal.View.get());  // such pages are drawn for the whole window
  if (modal.CreateNavController) {
    auto panel = Instantiate<UIPanelController>();
    panel->SetMainPanel(UINavigationController::InstantiateView(modal.View));
    panel->AddToClassList("panel-controller-modal");
    panel->EnableInClassList("no-lightmode", modal.View->ClassListContains("no-lightmode"));
    if (framed) panel->AddToClassList(framed->PanelClass());
    content = panel;
  }
  return UIModal::Open(content, *_fullscreenPopups,
                       {.InVirtualWorld = IsShowingVirtualWorld() && Pages().PageIndex() == World,
                        .ShowCloseButton = true,
                        .CloseOnBackgroundClick = modal.CloseOnBackgroundClick,
                        .IsWide = framed != nullptr,
                        .ShouldClose = modal.ShouldClose},
                       modal.CommonNavigation);
}

// A panel at the end of the line, before the page that asked for it.
Ref<UIView> GameLandscape::OpenSheet(Vaziza::OpenPopup popup) {
  if (!popup.ParentView.lock() && _fullscreenPopups->ChildCount() > 0) popup.ParentView = _fullscreenPopups.Get();
  return OpenDialog(popup);
}

// What is no sheet stands beside its page, or before the room.
Ref<UIView> GameLandscape::OpenPopup(const Vaziza::OpenPopup& popup) {
  if (popup.Config.BottomSheetConfig || popup.ParentView.lock()) return OpenSheet(popup);
  if (const auto panel = CurrentPanelController()) {
    panel->ShowDetails(popup.View, popup.OnClosed, popup.CommonNavigation);
    return popup.View;
  }
  return OpenModal({.View = popup.View,
                    .CreateNavController = true,
                    .ShouldClose = popup.ShouldClose,
                    .CloseOnBackgroundClick = popup.CloseOnBackgroundClick,
                    .CommonNavigation = popup.CommonNavigation});
}

Ref<UIView> GameLandscape::OpenAlert(const Vaziza::OpenAlert& alert) {
  return UIAlert::Open(alert.View, *_fullscreenPopups,
                       {.CloseOnBackgroundClick = alert.CloseOnBackgroundClick,
                        .OnClosed = alert.OnClosed,
                        .WalletConfig = alert.WalletConfig});
}

Ref<UIView> GameLandscape::OpenPopover(const Vaziza::OpenPopover& popover) {
  if (popover.Config.BottomSheetConfig) {
    return OpenSheet({.View = popover.View,
                      .DimBackground = popover.DimBackground,
                      .OnClosed = popover.OnClosed,
                      .Config = popover.Config});
  }
  UIPopover::Open(popover.View, *_popovers, popover.Origin.lock());
  return popover.View;
}

}  // namespace Vaziza::UI
