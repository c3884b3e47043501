/*
 * Decides, for wide windows, where pages, popups and the room appear. A toolbar button leads
 * through OpenPage to a page, which MakePanel has wrapped in a panel with a navigation stack, and
 * UpdateRoom then works out from that page whether the room shows. Requests to open something ask
 * PanelInFront first: a panel in front takes the content, otherwise it goes into a layer above the
 * pages. A toolbar child, its page index and its Tab value are tied together, the child's index
 * being one higher. _besidePanel remembers whether the room has made way for a panel.
 */
#include "screens/main/GameLandscape.h"

#include <ranges>

#include "commands/Main.h"
#include "commands/PopupFields.h"
#include "core/signals/AppSignals.h"
#include "core/signals/UserSignals.h"
#include "device/Screen.h"
#include "l10n/strings/screens/main.h"
#include "notify/INotificationManager.h"
#include "screens/feed/UIFeed.h"
#include "screens/inbox/UIComposeConversation.h"
#include "screens/inbox/UIInbox.h"
#include "screens/inbox/conversation/UIConversation.h"
#include "screens/places/directory/UIRoomDirectory.h"
#include "screens/profile/UIProfile.h"
#include "screens/room/UIRoomContainer.h"
#include "screens/room/WhereTheyStand.h"
#include "screens/shop/UIShop.h"
#include "social/User.h"
#include "ui/KeyboardFocus.h"
#include "ui/QuickPresses.h"
#include "ui/UIViewExtensions.h"
#include "ui/pages/ITabsUpdater.h"
#include "ui/pages/UIPanelController.h"
#include "ui/pages/UISplitController.h"
#include "ui/pages/UnsavedChanges.h"
#include "ui/popups/UIAlert.h"
#include "ui/popups/UIBottomSheet.h"
#include "ui/popups/UIModal.h"
#include "ui/popups/UIPopover.h"
#include "ui/popups/UIPopup.h"
#include "ui/texts/TextDirection.h"
#include "world/Room.h"

namespace Vaziza::UI {

VIEW_CLASS(GameLandscape, Game)

void GameLandscape::Bind() {
  Game::Bind();
  _room->Add(RoomContainer().Share());
  // Pages come from ViewForPage, so the provider has to be set before the update below adds them.
  Views().SetProvider(this);
  Views().SetInteractable(false);
  Views().IsSettingPageDeferred = true;
  // The menu button has no page: seven children give six pages, with indexes 0 to 5.
  Views().PerformUpdates([this] { Views().AddPages(_toolbar->ChildCount() - 1); });
  for (auto& button : _toolbar->Children()) {
    // As the first child it would lead to page -1.
    if (button == _hamburgerButton.Get()) continue;
    BindPress(*button, OnceForTwoClicks([this, button = button.get()] { GoTo(*button); }));
  }
  // The order has to match the toolbar, since each name goes to the child at its own index:
  // travel, the third, to child 2.
  const LocalizedString names[] = {Strings::more,  Strings::home, Strings::travel, Strings::feed,
                                   Strings::inbox, Strings::shop, Strings::profile};
  for (auto& name : names) _toolbar->ElementAt(int(&name - names))->SetTooltip(FixDirection(name, nullptr));
  if (auto* notices = Module::TryGet<INotificationManager>()) {
    _toasts = notices->ShowIn(_notifications.Get(), _toastsContainer.Get());
    notices->SetPaused(false);
  }
}

void GameLandscape::OnDisplayBegin() {
  Game::OnDisplayBegin();
  // The user may not be known yet; the SessionBegin listener below then fills the picture.
  if (User::Local()) _self->Load(User::Local());
  WhileDisplayed(ITabsUpdater::AppearanceChanged.Add([this] {  // a page was opened or closed
    // The signal also comes for changes that leave the room alone. Only when a panel has appeared
    // beside it or gone is there something to update.
    if (bool(PanelBesideRoom()) != bool(_besidePanel)) UpdateRoom();
  }));
  ListenWhileDisplayed<Signals::SessionBegin>([this](auto&) { _self->Load(User::Local()); });
  ListenWhileDisplayed<Signals::SeasonPhoneShow>([this](auto& phone) {  // it stands where the feed does
    if (phone.Show && PanelBesideRoom()) OpenPage(*_worldButton);
  });
}

void GameLandscape::OnDispose() {
  // Closed before the base class takes the screen apart, so that a feed hidden on the way does not
  // call UpdateRoom any more.
  _feedDisplay.Close();
  _besidePanel.Close();
  Game::OnDispose();
}

// --- Pages

Ref<UIRoomContainer> GameLandscape::MakeRoomContainer() { return Instantiate<UIRoomLandscapeContainer>(); }

void GameLandscape::SelectTab(Tab tab) {
  OpenPage(*_toolbar->ElementAt(int(tab) + 1));
  // The room's page is open but still empty, so the mark moves to the travel button. This has to
  // follow OpenPage, which marks the button it was given.
  if (tab == Tab::Room && !_hasJoined) MarkSelected(*_travelButton);  // until there is a room
}

// Tells whether it went anywhere. After the base class has had its chance, a page gives way to the
// room if there is one; on the room's own page nothing changes.
bool GameLandscape::SelectDefaultTab() {
  if (Game::SelectDefaultTab()) return true;
  if (CurrentTab() == Tab::Room || !VirtualWorld::Room::Current()) return false;
  SelectTab(Tab::Room);
  return true;
}

Ref<UIView> GameLandscape::ViewForPage(int pageIndex) {
  const auto tab = Tab(pageIndex);
  if (tab == Tab::Directory) return MakePanel({TakeDirectory(true)});
  if (tab != Tab::Room) return MakePanel(PagesOf(tab));
  auto page = Engine::Make<UIView>();  // the room lies below all pages
  // Lets presses through to the room underneath.
  page->SetPicking(Engine::PickingMode::Ignore);
  return page;
}

// Needs at least one page: the first becomes the root of the stack, the others lie on top of it.
// An inbox gets a split view instead, with its own stack on one side and the open conversation on
// the other, and the whole is wrapped in an outer stack.
Ref<UIView> GameLandscape::MakePanel(Pages pages) {
  const auto root = pages.front();
  auto stack = UINavigationController::InstantiateView(root);
  // Taken before the inbox branch replaces stack: the remaining pages belong in the inbox's own
  // stack, not in the outer one.
  auto* controller = stack->Q<UINavigationController>().get();
  if (auto inbox = std::dynamic_pointer_cast<UIInbox>(root)) {
    _inbox = inbox;
    auto split = UISplitController::Instantiate(stack);
    split->SetEmptyStateView(UIEmptyState::Instantiate(Strings::open_conversation_to_start_chatting));
    stack = UINavigationController::InstantiateView(split);
    // Everything from the first conversation on goes to the detail side. With inbox, a,
    // conversation, b the detail side gets conversation and b, while inbox and a stay in the
    // list's stack.
    const auto details = std::ranges::find_if(pages, [](auto& page) {
      return dynamic_cast<UIConversation*>(page.get()) || dynamic_cast<UIComposeConversation*>(page.get());
    });
    if (details != pages.end()) {
      // Copied before the erase, which ends the life of the iterator.
      const Pages beside(details, pages.end());
      pages.erase(details, pages.end());
      split->OpenDetailView(beside.front(), *root, true);
      PushAll(*split->DetailNavigation(), beside);
    }
  }
  auto panel = Instantiate<UIPanelController>();
  panel->SetMainPanel(stack);
  panel->AddToClassList("game-landscape__page");
  panel->SetPicking(Engine::PickingMode::Ignore);
  if (auto* page = dynamic_cast<IPanelConfigurator*>(root.get())) panel->AddToClassList(page->PanelClass());
  // The first page is in place already, as it is at the earlier call for the detail side.
  PushAll(*controller, pages);
  if (auto feed = std::dynamic_pointer_cast<UIFeed>(root)) {
    _feed = feed;
    // The feed's panel can stand beside the room, so hiding or showing it changes what the room
    // has to leave free.
    _feedDisplay = panel->RegisterCallback<DisplayChangedEvent>([this] { UpdateRoom(); });
  }
  panel->RegisterCallback<PageReset>([panel = panel.get(), root = root.get()](PageReset& event) {
    if (event.Target().get() != panel) return;  // pages in it have resets of their own
    // The stack is reset first, then the root page itself, if it is one of the kinds listed below.
    if (auto* controller = panel->NavigationController()) controller->Reset();
    const bool canReset = dynamic_cast<UIFeed*>(root) || dynamic_cast<UIInbox*>(root) ||
                          dynamic_cast<UIProfile*>(root) || dynamic_cast<UIRoomDirectory*>(root) ||
                          dynamic_cast<UIShop*>(root);
    if (canReset) root->Reset();
  }).Keep();
  return panel;
}

void GameLandscape::MarkSelected(const VisualElement& button) {
  // Sets every button, so at most one stays marked.
  for (auto& other : _toolbar->Children()) other->SetCheckedPseudoState(other.get() == &button);
}

// What stands beside the room leaves the places to go free. Whoever presses the one they are in wants its first page.
void GameLandscape::GoTo(VisualElement& button) {
  // Popups go first, because CurrentTopNavigationController prefers a panel in one of them to that
  // of the page.
  CloseAllPopups();
  PutPhoneAway();
  const bool isHere = _toolbar->IndexOf(&button) - 1 == Views().PageIndex();
  const auto pages = isHere ? CurrentTopNavigationController() : nullptr;
  // The room's page has no stack, so pressing its button again simply opens it once more.
  if (!pages || GoToFirstPage(*pages)) OpenPage(button);
}

// The one way to change pages: mark, page and room are brought into line here. UpdateRoom stays
// last, since it reads the page that was just set.
void GameLandscape::OpenPage(VisualElement& button) {
  CloseHamburgerMenu();
  if (&button == &*_travelButton) ReportTravelling();
  MarkSelected(button);
  Views().SetPage(_toolbar->IndexOf(&button) - 1, false);  // the menu's comes before them
  LeadKeysInto(Views());
  UpdateRoom();
}

// The feed and its narrow pages stand beside the room.
UIPanelController* GameLandscape::PanelBesideRoom() const {
  // The room's own page is a plain view, so the cast gives null for it. For the others the style
  // class decides, and it can change while the page is open.
  auto* panel = dynamic_cast<UIPanelController*>(Views().Page().get());
  return panel && panel->IsDisplayed() && panel->ClassListContains("beside-room") ? panel : nullptr;
}

bool GameLandscape::IsRoomInSight() const { return CurrentTab() == Tab::Room || PanelBesideRoom(); }

// Can be called at any time, as it derives everything from the current page. On a page that fills
// the window the room is hidden, marked as covered and its world no longer shown; with a panel
// beside it, it stays and makes way.
void GameLandscape::UpdateRoom() {
  auto* panel = PanelBesideRoom();
  if (panel) {
    RoomContainer().CloseRoomInfo();
    // _besidePanel still holds the former state here, so the phone is put away only when the panel
    // arrives, not at every update.
    if (!_besidePanel) PutPhoneAway();
  }
  _room->SetDisplay(IsRoomInSight());
  EnableInClassList("beside-panel", panel);
  EnableInClassList("game-landscape__room-covered", !IsRoomInSight());
  if (bool(panel) != bool(_besidePanel)) {
    // Assigned only on a change. The empty connection gives the room its space back.
    _besidePanel = panel ? MakeRoomFor(*panel->NavigationController()) : Connection();
  }
  ShowVirtualWorld(IsRoomInSight());
  UpdateCoachMark();
}

// Whoever asks for a page sees it. What is opened there joins what lies before it already.
void GameLandscape::OpenInPage(VisualElement& button, Ref<UIView> content) {
  OpenPage(button);
  // With no room yet, the join that is still to come would take the user away from this page;
  // OnRoomJoined reads the mark and stays. With a room there is nothing to wait for.
  _staysOnPage = !VirtualWorld::Room::Current();
  if (!content) return CloseAllPopups();
  // Holding self keeps the screen alive until the next frame.
  Async::RunNextFrameOnMainThread([this, self = Share(), content] {  // the page has to be there
    if (auto controller = CurrentTopNavigationController()) controller->Push(content);
  });
}

void GameLandscape::ShowGifts() {
  auto inbox = UIInbox::Instantiate(UIInbox::InboxMode::NoConversations);
  inbox->OpenTab(UIInbox::InboxTab::Gifts);
  ScheduleCommand(Vaziza::OpenFullscreen{.View = inbox});  // beside a page it would have neither a header nor a stack
}
void GameLandscape::ShowInbox() {
  OpenInPage(*_inboxButton, nullptr);
  // MakePanel sets _inbox when the page is made, so the page has to be opened before this line.
  // The same holds for _feed below.
  _inbox->OpenTab(UIInbox::InboxTab::Conversations);
}
void GameLandscape::ShowFeed(std::optional<FeedTab> tab) {
  OpenInPage(*_feedButton, nullptr);
  // Without a tab the feed keeps the one it shows.
  if (tab) _feed->OpenTab(*tab);
}
void GameLandscape::ShowOwnProfile() {
  // Once the page is open, GoTo takes the press for a second one and returns to the first page.
  // Called alone from elsewhere, it would show the profile as it was left.
  if (CurrentTab() != Tab::Profile) OpenPage(*_profileButton);
  GoTo(*_profileButton);  // to its first page
}
void GameLandscape::ShowDirectory() {
  OpenInPage(*_travelButton, nullptr);
  // Passing no content has closed the popups, so this resets the directory's stack and not that of
  // a popup.
  if (const auto pages = CurrentTopNavigationController()) pages->Reset();
}
void GameLandscape::ShowWorld() {
  OpenPage(*_worldButton);
  CloseAllPopups();
}

void GameLandscape::OnRoomJoined() {
  Game::OnRoomJoined();
  // Reading the mark also clears it: one join leaves the user on the page, the next leads to the
  // room.
  if (std::exchange(_staysOnPage, false)) return;
  OpenPage(*_worldButton);
  RoomContainer().CloseRoomInfo();
}

// What was opened in a room goes with it.
void GameLandscape::OnRoomUnloaded() {
  // Goes through a copy, as disposing a modal changes the list of children. InVirtualWorld was set
  // by ShowModal when the modal was opened.
  for (auto& child : std::vector(_fullscreenPopups->Children().begin(), _fullscreenPopups->Children().end())) {
    if (auto* modal = dynamic_cast<UIModal*>(child.get()); modal && modal->InVirtualWorld) modal->Dispose();
  }
  Game::OnRoomUnloaded();
}

void GameLandscape::CloseAllPopups() {
  GamePopups::CloseAll(*PopupsContainer());
  // A copy again, since closing takes children away.
  for (auto& child : std::vector(_fullscreenPopups->Children().begin(), _fullscreenPopups->Children().end())) {
    if (auto* view = dynamic_cast<UIView*>(child.get())) ClosePopupOrNavigateBack(*view);
  }
}

Ref<UIPanelController> GameLandscape::CurrentPanelController() const {
  // From the topmost down. Popups without a panel, such as menus, are passed over, so the result
  // may lie behind one; PanelInFront is the method that minds this. On the room's page without
  // such a popup the result is null.
  for (auto& modal : std::views::reverse(_fullscreenPopups->Children())) {
    if (auto panel = modal->Q<UIPanelController>()) return panel;
  }
  return std::dynamic_pointer_cast<UIPanelController>(Views().Page());
}

Ref<UINavigationController> GameLandscape::CurrentTopNavigationController() {
  const auto panel = CurrentPanelController();
  auto* controller = panel ? panel->NavigationController() : nullptr;
  return controller ? std::static_pointer_cast<UINavigationController>(controller->Share()) : nullptr;
}

void GameLandscape::ClosePopupsAndPushToNavigationStack(Ref<UIView> view) {
  if (auto controller = CurrentTopNavigationController()) controller->Push(std::move(view));
  else ShowInFullScreen({.View = std::move(view)});
}

// --- Popups

// Whether the last one lies over the pages, and has none itself.
static bool CoversPages(const Engine::VisualElement& popups) {
  if (popups.ChildCount() == 0) return false;
  auto& top = *popups.Children().back();
  if (dynamic_cast<UIPopover*>(&top)) return true;
  if (dynamic_cast<UIModal*>(&top)) return !top.Q<UIPanelController>();
  const auto* popup = dynamic_cast<const UIPopup*>(&top);
  return popup && !popup->IsClosing() && dynamic_cast<UIBottomSheet*>(popup->ContentView().get());
}

// On a panel, a page is asked as its popup would be, which does so by itself where the window has turned.
static void AskBeforeClosing(UIView& view, UIView& panel, const PopupShouldClose& shouldClose) {
  auto* page = dynamic_cast<UINavigationView*>(&view);
  if (!page || !shouldClose) return;
  // The page holds its panel weakly, so the callback does not keep the panel alive.
  page->CloseOverride = [page, shouldClose, weak = Weak<Engine::VisualElement>(panel.Share())] {
    const auto close = WhileThere(*page, [page](bool closes) {
      if (!closes) return;
      // Removed before closing; otherwise the close below would come back here and ask again.
      page->CloseOverride = nullptr;
      ClosePopupOrNavigateBack(*page);
    });
    const auto panel = weak.lock();
    // A page that has left the panel closes without a question.
    if (panel && panel->Contains(page)) shouldClose(close);
    else close(true);
  };
}

// What a sheet, a reward or a thing's card opens lies before it, not behind it.
Ref<UIPanelController> GameLandscape::PanelInFront() {
  const bool isCovered = CoversPages(_fullscreenPopups->ChildCount() > 0 ? *_fullscreenPopups : *PopupsContainer());
  return isCovered ? nullptr : CurrentPanelController();
}

Ref<UIView> GameLandscape::ShowInFullScreen(const OpenFullscreen& screen) {
  if (const auto panel = PanelInFront()) {
    AskBeforeClosing(*screen.View, *panel, screen.ShouldClose);
    panel->Push(screen.View, screen.CommonNavigation);
    return screen.View;
  }
  auto modal = PopupAs<Vaziza::OpenModal>(screen);
  // The modal gets a stack of its own, so what its page opens next is pushed there.
  modal.CreateNavController = true;
  return ShowModal(modal);
}

// With CreateNavController the view is wrapped in a panel. Style classes that have to act on the
// whole frame are then repeated on that panel, because the view lies inside it.
Ref<UIView> GameLandscape::ShowModal(const Vaziza::OpenModal& modal) {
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
  // Only modals opened on the room's own page are tied to the room and go with it in
  // OnRoomUnloaded. One opened over the feed beside the room stays.
  return UIModal::Open(content, *_fullscreenPopups,
                       {.InVirtualWorld = IsShowingVirtualWorld() && CurrentTab() == Tab::Room,
                        .ShowCloseButton = true,
                        .CloseOnBackgroundClick = modal.CloseOnBackgroundClick,
                        .IsWide = framed != nullptr,
                        .ShouldClose = modal.ShouldClose},
                       modal.CommonNavigation);
}

// A panel at the end of the line, before the page that asked for it: the ordinary popups lie behind that.
Ref<UIView> GameLandscape::OpenSheet(Vaziza::OpenPopup popup) {
  const auto parent = popup.ParentView.lock();
  const bool isAnywhere = !parent || parent == PopupsContainer();
  // Changes the caller's copy only. A parent chosen on purpose is kept; the ordinary container
  // gives way as soon as there are fullscreen popups, which would hide the sheet.
  if (isAnywhere && _fullscreenPopups->ChildCount() > 0) popup.ParentView = _fullscreenPopups.Get();
  return OpenDialog(popup);
}

// What is no sheet stands beside its page, or before the room.
Ref<UIView> GameLandscape::ShowPopup(const Vaziza::OpenPopup& popup) {
  // A sheet, or anything with a living parent, goes to OpenSheet. The rest becomes details beside
  // the panel in front, or a modal if there is none.
  if (popup.Config.BottomSheetConfig || popup.ParentView.lock()) return OpenSheet(popup);
  if (const auto panel = PanelInFront()) {
    panel->ShowDetails(popup.View, popup.OnClosed, popup.CommonNavigation);
    return popup.View;
  }
  auto modal = PopupAs<Vaziza::OpenModal>(popup);
  modal.CreateNavController = true;
  return ShowModal(modal);
}

Ref<UIView> GameLandscape::ShowAlert(const Vaziza::OpenAlert& alert) {
  if (alert.Config.BottomSheetConfig) {  // it has no ground of its own
    return OpenSheet({.View = alert.View, .DimBackground = alert.DimBackground, .OnClosed = alert.OnClosed, .Config = alert.Config});
  }
  const auto parent = std::dynamic_pointer_cast<UIPopup>(alert.ParentView.lock());
  // A parent outside this screen needs the alert above itself, so OpenDialog takes it instead of
  // the layer in here.
  const bool isOverError = parent && !Contains(parent.get());  // what is in here may lie below a page
  if (isOverError) return OpenDialog(PopupAs<Vaziza::OpenPopup>(alert));
  return UIAlert::Open(alert.View, *_fullscreenPopups,
                       {.CloseOnBackgroundClick = alert.CloseOnBackgroundClick,
                        .OnClosed = alert.OnClosed,
                        .WalletConfig = alert.WalletConfig});
}

// Menus stand by what they were opened from, except on telephones, which have no room for that.
Ref<UIView> GameLandscape::ShowPopover(const Vaziza::OpenPopover& popover) {
  const bool hasRoom = Screen::IsLargeScreen(Screen::DisplayWidth(), Screen::DisplayHeight());
  // A sheet needs its configuration and a reason: a small screen, or an origin that is gone. On a
  // large screen with a living origin the menu stands by it, and without the configuration it is a
  // popover everywhere.
  if (popover.Config.BottomSheetConfig && !(hasRoom && popover.Origin.lock())) {
    return OpenSheet(PopupAs<Vaziza::OpenPopup>(popover));
  }
  UIPopover::Open(popover.View, *_fullscreenPopups, popover.Origin.lock());
  return popover.View;
}

}  // namespace Vaziza::UI
