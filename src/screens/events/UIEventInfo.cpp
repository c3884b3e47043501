/*
 * Shows the active event as a banner above three tabs, inside a drawer that moves together with
 * the list of the current tab. Each display starts loading the event's info and draws what is
 * known so far; ShowBanner and FollowPage run again when the info arrives. FollowPage also runs on
 * each change of tab, as both the drawer's list and the button to the room depend on the page. The
 * use of the drawer is held in _drawerUse and given back when the display ends.
 */
#include "screens/events/UIEventInfo.h"

#include "commands/Places.h"
#include "events/EventInfo.h"
#include "events/EventManager.h"
#include "events/EventSignals.h"
#include "l10n/strings/screens/events.h"
#include "rooms/RoomAddress.h"
#include "screens/events/EventHints.h"
#include "screens/events/EventLook.h"
#include "screens/events/UIEventBanner.h"
#include "screens/events/UIEventBoost.h"
#include "screens/events/UIEventOverview.h"
#include "screens/events/UIEventShop.h"
#include "screens/places/directory/DirectoryHelper.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/UIBottomDrawerExtensions.h"
#include "ui/rewards/UIWallet.h"

namespace Vaziza::UI {

VIEW_CLASS(UIEventInfo, UINavigationView)

enum Page { Overview, Boost, Shop, PageCount };

void UIEventInfo::Bind() {
  DirectoryHelper::ArrangeByWidth(*this);
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  _eventWallet->Configure({{{CurrencyCost::CurrencyType::LuckyTokens, 1}}, false});
  // Stays hidden until FollowPage finds an address for the room.
  _goToEvent->SetDisplay(false);
  BindPress(*_closeButton, [this] { ClosePopupOrNavigateBack(*this); });
  BindPress(*_goToEventRoomButton, [this] {
    const auto info = Module::Get<Events::EventManager>().Info();
    if (!info || !info->Address) return;
    ExecuteCommand(RouteToRoom{.Address = info->Address});
    ClosePopupOrNavigateBack(*this);
  });
  _tabPageView->RegisterCallback<PageChanged>([this](auto& event) {
    // Only a change of this tab view itself counts, not an event that reaches it from a target
    // within a page.
    if (event.Target() == _tabPageView.Get()) FollowPage();
  }).Keep();
}

void UIEventInfo::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  auto* manager = Events::EventManager::Instance();
  if (!manager) return;
  WhileDisplayed(CloseWithEvent(*this));
  if (!manager->ActiveEvent()) return;
  ListenWhileDisplayed<Events::EventThemeUpdated>([this](auto&) {
    // The theme may also change because the event has ended, and ShowBanner reads the active event
    // without checking it.
    if (Module::Get<Events::EventManager>().ActiveEvent()) ShowBanner();
  });
  manager->LoadInfo();
  ListenWhileDisplayed<Events::EventInfoUpdated>([this](auto&) {
    ShowBanner();
    FollowPage();
  });
  ShowBanner();
  // The pages outlive a display, so on a later one the count is already 3 and neither the pages
  // nor the hint are added again.
  if (_tabPageView->PageView().PageCount() == 0) {
    _tabPageView->SetProvider(this);
    _tabPageView->PerformUpdates([this] { _tabPageView->AddPages(PageCount); });
    EventHints::ShowIfNeeded(manager->ActiveEvent()->Type);
  }
  FollowPage();
}

void UIEventInfo::OnDisplayEnd() {
  UINavigationView::OnDisplayEnd();
  _drawerUse.Close();
}

void UIEventInfo::OnDispose() {
  UINavigationView::OnDispose();
  // The tab view was given this view as its provider, and mustn't ask it for pages after disposal.
  _tabPageView->SetProvider(nullptr);
}

void UIEventInfo::ShowBanner() {
  const auto& manager = *Events::EventManager::Instance();
  const auto event = manager.ActiveEvent();
  const auto info = manager.Info();
  // The info's title goes first and the event's own title fills in until the info is there. The
  // times come from the event in both cases, so it has to be active.
  _banner->BindEventInfo(info ? info->ImageUrl : "", info ? info->Title : event->Title, event->StartsAt,
                         event->EndsAt);
}

// Which list the drawer moves together with, and the way to the room below the first page.
void UIEventInfo::FollowPage() {
  // A page can change while the view isn't displayed. Taking the drawer then would leave it in use
  // with no end of display to follow.
  if (!IsDisplayed()) return;
  const auto info = Module::Get<Events::EventManager>().Info();
  _goToEvent->SetDisplay(_tabPageView->PageIndex() == Overview && info && info->Address);
  const auto page = _tabPageView->Page();
  const auto list = page ? page->Q<UIScrollView>() : nullptr;
  // The old use is closed first because the right side of the assignment runs before the old value
  // is replaced; otherwise both uses would overlap.
  _drawerUse.Close();
  _drawerUse = UseDrawer(*this, {.ScrollView = list,
                                 .OnMoved = [this](float translation) { _tabPageView->Style().SetMarginBottom(translation); },
                                 .OwnDrawer = _drawer.Get()});
}

Ref<UIView> UIEventInfo::ViewForPage(int page) {
  if (page == Overview) return UIView::Instantiate<UIEventOverview>();
  if (page == Boost) return UIView::Instantiate<UIEventBoost>();
  return UIView::Instantiate<UIEventShop>();
}

std::string UIEventInfo::TabTitleForPage(int page) {
  return page == Overview ? Strings::overview : page == Boost ? Strings::boost : Strings::shop;
}

}  // namespace Vaziza::UI
