/*
 * Lays out the main screen for upright windows: one row of tabs, one page for each, and popups
 * over them. A tab's index leads to its page, whose view is made on request as a stack with the
 * tab's root at the bottom. The room is the middle tab, and the directory is no tab but a full
 * screen over it. Requests from elsewhere close the popups, select a tab and then push or reset
 * its stack. What the tabs look like is worked out afresh from the visible page after such
 * changes.
 */
#include "screens/main/GamePortrait.h"

#include <ranges>

#include "commands/PopupFields.h"
#include "core/CrashManager.h"
#include "core/signals/AppSignals.h"
#include "notify/INotificationManager.h"
#include "screens/feed/UIFeed.h"
#include "screens/inbox/UIInbox.h"
#include "screens/places/directory/UIRoomDirectory.h"
#include "screens/profile/UIProfile.h"
#include "screens/room/Settings.h"
#include "screens/room/UIRoomContainer.h"
#include "social/INewUserJourneyManager.h"
#include "social/User.h"
#include "ui/KeyboardFocus.h"
#include "ui/QuickPresses.h"
#include "ui/UIAnimation.h"
#include "ui/fields/UIKeyboardContainer.h"
#include "ui/pages/ITabsUpdater.h"
#include "world/Room.h"

namespace Vaziza::UI {

VIEW_CLASS(GamePortrait, Game)

static OpenFullscreen Directory(Ref<UIView> page) {
  return {.View = std::move(page), .NavControllerStyle = PopupNavControllerStyle::Default};
}

// The order must be that of the tab elements, because an index here is also the index of the
// element and of its page. The names below follow the same order.
constexpr Game::Tab TabOrder[] = {Game::Tab::Feed, Game::Tab::Inbox, Game::Tab::Room, Game::Tab::Shop,
                                  Game::Tab::Profile};
constexpr std::string_view TabNames[] = {"Feed", "Inbox", "VW", "Shop", "Profile"};

void GamePortrait::Bind() {
  Game::Bind();
  for (auto& tab : _tabs->Children()) {
    BindPress(*tab, OnceForTwoClicks([this, tab = tab.get()] { SelectTab(*tab); }));
  }
  // The provider is set before pages are added, since it is what supplies their views.
  Views().SetProvider(this);
  Views().IsSettingPageDeferred = true;
  Views().PerformUpdates([this] { Views().AddPages(_tabs->ChildCount()); });
  // The tabs are out of the way while the keyboard moves and fade in again once it rests.
  _keyboardContainer->OnAnimationStart = [this] { _tabs->SetDisplay(false); };
  _keyboardContainer->OnAnimationEnd = [this] {
    _tabs->SetDisplay(true);
    UIAnimation::FadeIn(*_tabs).Play();
  };
  _touchBlocker->SetDisplay(false);
  if (auto* notices = Module::TryGet<INotificationManager>()) {
    _toasts = notices->ShowIn(_notifications.Get(), _notifications.Get());
    notices->SetPaused(false);
  }
  _appearance = ITabsUpdater::AppearanceChanged.Add([this] { UpdateTabsAppearance(); });
}

// Tells whether a tab was selected here: false means that the preferred one was already there.
bool GamePortrait::SelectDefaultTab() {
  if (Game::SelectDefaultTab()) return true;
  auto& tab = Settings::HomeSpawn.Get() ? *_directoryTab : *_inboxTab;
  if (IsSelected(tab)) return false;
  SelectTab(tab);
  return true;
}

void GamePortrait::OnDisplayBegin() {
  Game::OnDisplayBegin();
  if (User::Local()) _self->Load(User::Local());
  // A new session may belong to another user, so the picture on the tab is loaded again.
  ListenWhileDisplayed<Signals::SessionBegin>([this](auto&) { _self->Load(User::Local()); });
}

// --- Pages

Ref<UIRoomContainer> GamePortrait::MakeRoomContainer() { return Instantiate<UIRoomPortraitContainer>(); }

Game::Tab GamePortrait::CurrentTab() const { return TabOrder[Views().PageIndex()]; }
void GamePortrait::SelectTab(Tab tab) {
  const bool isDirectory = tab == Tab::Directory;  // lies over the room
  // Shop is found at 3 and gives the fourth element. The directory isn't in the list and would
  // give an index past its end, so the room stands in for it.
  SelectTab(*_tabs->ElementAt(std::ranges::find(TabOrder, isDirectory ? Tab::Room : tab) - TabOrder));
  if (isDirectory) OpenInFullScreen(Directory(TakeDirectory(false)));
}

// Makes a tab's page: a stack with the root at the bottom and, after a turn, the pages that were
// open above it.
Ref<UIView> GamePortrait::ViewForPage(int pageIndex) {
  const auto tab = TabOrder[pageIndex];
  // The room's container belongs to the layout and not to _pages, so it is taken from there.
  const auto pages = tab == Tab::Room ? Pages{std::static_pointer_cast<UIView>(RoomContainer().Share())} : PagesOf(tab);
  const auto root = pages.front();
  // Feed and inbox are remembered here because other methods open tabs inside them.
  if (tab == Tab::Feed) _feed = std::static_pointer_cast<UIFeed>(root);
  if (tab == Tab::Inbox) _inbox = std::static_pointer_cast<UIInbox>(root);
  auto view = UINavigationController::InstantiateView(root);
  PushAll(*view->Q<UINavigationController>(), pages);
  if (tab != Tab::Room) view->AddToClassList("game-portrait__page");
  // The target is compared because a reset sent to a page further in may pass through here as
  // well. The callback holds plain pointers, as it lives in the view itself and would otherwise
  // keep it alive.
  view->RegisterCallback<PageReset>([view = view.get(), root = root.get()](PageReset& event) {
    if (event.Target().get() == view) root->Reset();  // pages in it have resets of their own
  }).Keep();
  return view;
}

void GamePortrait::SelectTab(VisualElement& tab) {
  // Has to be read before the page is set, which changes the answer.
  const bool wasSelected = IsSelected(tab);
  Views().SetPage(_tabs->IndexOf(&tab), false);  // the one that is there is reset
  LeadKeysInto(Views());
  if (wasSelected) {
    // A second press on the room's tab opens the directory. For other tabs, setting the same page
    // has already reset it.
    if (&tab == &*_directoryTab) ShowDirectory();
    return;
  }
  const auto name = TabNames[_tabs->IndexOf(&tab)];
  Log::Info("Game.Tab.{}", name);
  CrashManager::SetMetaData("ui_tab", name);
  for (auto& other : _tabs->Children()) other->SetCheckedPseudoState(other.get() == &tab);
  // The world is shown only behind the room's tab.
  ShowVirtualWorld(&tab == &*_directoryTab);
  UpdateCoachMark();
}

void GamePortrait::OpenInTab(VisualElement& tab, Ref<UIView> content) {
  CloseAllPopups();
  // With no room at the moment, one that is joined later must not pull the user away from this
  // page. OnRoomJoined uses the flag up.
  _staysOnPage = !VirtualWorld::Room::Current();
  if (!IsSelected(tab)) SelectTab(tab);
  if (!content) return;
  Async::RunNextFrameOnMainThread([this, self = Share(), content] {  // the page has to be there
    const auto controller = CurrentTopNavigationController();
    if (!controller) return;
    // A page that is open already may have been asked for something else that it shows.
    const bool takesItsPlace = &controller->TopView()->Class() == &content->Class() && controller->Pop(false);
    controller->Push(content, !takesItsPlace);
  });
}

// Over a room or a look the tabs are ink. What one says lies on them: in a room the chat, in the feed the post bar.
// They leave while a page is open that has a way back.
void GamePortrait::UpdateTabsAppearance() {
  const auto page = Views().Page();
  const auto controller = page ? page->Q<UINavigationController>() : nullptr;
  // The root counts as one, so a way back exists from two pages on.
  const bool isOpened = controller && controller->StackCount() > 1;
  EnableInClassList("game-portrait__has-opened-page", isOpened);
  _tabs->SetEnabled(!isOpened);  // or keys go on to them, where nobody sees it
  // One visible view that asks for it is enough. Hidden ones are passed over, as they may still
  // lie in the hierarchy.
  const bool isOver = page && GetFirstInHierarchy(*page, [](auto& element) {
    auto* view = dynamic_cast<UIView*>(&element);
    auto* updater = dynamic_cast<ITabsUpdater*>(&element);
    return updater && view && view->IsDisplayed() && updater->SetTabsToNoLightmode();
  });
  const bool isInRoomTab = IsSelected(*_directoryTab);
  EnableInClassList("game-portrait__on-tab", !isInRoomTab && !isOpened);
  const auto* journey = Module::TryGet<INewUserJourneyManager>();
  // Without a manager for new users nothing holds the chat bar back.
  const bool hasChat = isOver && (!journey || journey->ShowChatBar());
  _tabs->EnableInClassList("no-lightmode", (isOver && !isOpened) || isInRoomTab);  // they leave as they were
  // In the room the chat decides whether something is joined to the tabs, elsewhere the feed being
  // in sight.
  _tabs->EnableInClassList("tabs--joined", isInRoomTab ? hasChat : _feed && _feed->IsDisplayed());
  if (page && !isInRoomTab) page->EnableInClassList("game-portrait__page--over", isOver && !isOpened);
}

void GamePortrait::UpdateCoachMark() {
  PointAt(*_directoryTab, false);
  UpdateTabsAppearance();
}

// Its own page, not what has been opened there.
void GamePortrait::ShowTab(VisualElement& tab) {
  // Without content OpenInTab only selects the tab; resetting the stack then uncovers the tab's
  // root.
  OpenInTab(tab, nullptr);
  if (const auto pages = Views().Page()->Q<UINavigationController>()) pages->Reset();
}

void GamePortrait::ShowGifts() {
  ShowTab(*_inboxTab);
  // _inbox is set when the page's view is made, so the tab has to be shown first. The feed below
  // needs the same order.
  _inbox->OpenTab(UIInbox::InboxTab::Gifts);
}
void GamePortrait::ShowInbox() {
  ShowTab(*_inboxTab);
  _inbox->OpenTab(UIInbox::InboxTab::Conversations);
}
void GamePortrait::ShowFeed(std::optional<FeedTab> tab) {
  ShowTab(*_feedTab);
  if (tab) _feed->OpenTab(*tab);
}
void GamePortrait::ShowOwnProfile() { ShowTab(*_profileTab); }
void GamePortrait::ShowDirectory() {
  ReportTravelling();
  ScheduleCommand(Directory(UIRoomDirectory::Instantiate(false)));
}

void GamePortrait::OnRoomJoined() {
  Game::OnRoomJoined();
  // The flag holds for one joining only: the exchange clears it, and the next room brings its tab
  // to the front again.
  if (std::exchange(_staysOnPage, false)) return;
  if (!IsSelected(*_directoryTab)) SelectTab(*_directoryTab);
  RoomContainer().CloseRoomInfo();
}

// Looks for the stack the user sees now: that of the topmost popup that isn't closing, or else
// that of the selected page.
Ref<UINavigationController> GamePortrait::CurrentTopNavigationController() {
  for (auto& top : std::views::reverse(PopupsContainer()->Children())) {
    const auto* popup = dynamic_cast<UIPopup*>(top.get());
    if (popup && popup->IsClosing()) continue;  // pages would go with it
    if (auto controller = top->IsDisplayed() ? top->Q<UINavigationController>() : nullptr) return controller;
    // Only one element is asked. If the topmost has no visible stack, those below it are skipped
    // and the page is used.
    break;
  }
  const auto page = Views().Page();
  return page && page->IsDisplayed() ? page->Q<UINavigationController>() : nullptr;
}

void GamePortrait::ClosePopupsAndPushToNavigationStack(Ref<UIView> view) {
  auto& popups = *PopupsContainer();
  // Unlike the search above, this goes on down through the popups until one has a stack.
  for (int i = popups.ChildCount() - 1; i >= 0; --i) {
    auto popup = std::dynamic_pointer_cast<UIPopup>(popups.ElementAt(i));
    auto controller = popup && !popup->IsClosing() ? popup->Q<UINavigationController>() : nullptr;
    if (!controller) continue;
    // Only what lies above that popup is closed. With a stack in A and a dialog B over it, i is 0,
    // B goes and the view is pushed in A.
    GamePopups::CloseAll(popups, i + 1);
    return controller->Push(std::move(view));
  }
  // No popup has a stack, so all of them go and the view is pushed onto the selected tab's.
  CloseAllPopups();
  if (auto controller = Views().Page()->Q<UINavigationController>()) controller->Push(std::move(view));
}

// --- Popups

Ref<UIView> GamePortrait::ShowAlert(const Vaziza::OpenAlert& alert) {
  return OpenDialog(PopupAs<Vaziza::OpenPopup>(alert));
}

Ref<UIView> GamePortrait::ShowPopover(const Vaziza::OpenPopover& popover) {
  return OpenDialog(PopupAs<Vaziza::OpenPopup>(popover));
}

Ref<UIView> GamePortrait::ShowModal(const Vaziza::OpenModal& modal) {
  // Without a stack of its own a modal is just a dialog here; with one it becomes a full screen.
  if (!modal.CreateNavController) return OpenDialog(PopupAs<Vaziza::OpenPopup>(modal));
  auto screen = PopupAs<OpenFullscreen>(modal);
  // The wish to keep the container visible is turned into a background that isn't hidden, and the
  // flag itself is cleared. If it was true, both fields end up false.
  screen.HideBackground = !std::exchange(screen.PreventContainerHiding, false);
  return OpenFullScreenPopup(screen);
}

}  // namespace Vaziza::UI
