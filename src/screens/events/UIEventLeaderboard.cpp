/*
 * Shows the rankings of an event as tabs, each with hints above a list of ranks. The outer view
 * picks the set of rankings from the kind of event and makes a page for each tab on request. A
 * page creates its provider of ranks on the first display that finds a theme, and keeps it for
 * later ones. Hints are rebuilt from the current state on each display, when the theme changes,
 * and when the local user's crew does.
 */
#include "screens/events/UIEventLeaderboard.h"

#include "commands/Items.h"
#include "commands/People.h"
#include "core/signals/UserSignals.h"
#include "events/EventManager.h"
#include "events/EventSignals.h"
#include "l10n/Strings.h"
#include "screens/events/EventLook.h"
#include "social/User.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionCells.h"
#include "ui/lists/UIScrollBackControl.h"
#include "ui/popups/UIHint.h"

namespace Vaziza::UI {

VIEW_CLASS(UIEventLeaderboardPage, UIView)
VIEW_CLASS(UIEventLeaderboard, UINavigationView)

// --- A page

Ref<UIEventLeaderboardPage> UIEventLeaderboardPage::Instantiate(EventLeaderboardPage page) {
  auto view = UIView::Instantiate<UIEventLeaderboardPage>();
  // Set before the page is displayed, since OnDisplayBegin builds both the hints and the source of
  // the ranks from it.
  view->_page = page;
  return view;
}

void UIEventLeaderboardPage::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  const auto* manager = Events::EventManager::Instance();
  const auto event = manager ? manager->ActiveEvent() : nullptr;
  const auto theme = event ? event->ThemeToShow() : nullptr;
  // Nothing is set up without a theme. As _ranks stays null, a later display tries again.
  if (!theme) return;
  ListenWhileDisplayed<Events::EventThemeUpdated>([this](auto&) { ShowHints(); });
  ListenWhileDisplayed<Signals::UserUpdated>([this](auto& signal) {
    // Other users and other properties don't affect this page. A new crew changes the hints, but
    // the ranks are fetched again only where crews are ranked.
    if (!signal.User->IsLocal() || !Has(signal.Properties, UserProperty::Crew)) return;
    ShowHints();
    if (_page == EventLeaderboardPage::Crew) _ranks->Refresh();
  });
  ShowHints();
  // Later displays stop here. Going on would replace the provider and add a second control for
  // scrolling back.
  if (_ranks) return;
  _ranks = std::make_shared<EventLeaderboardProvider>(EventLeaderboardProvider::Source{event->EventId, theme->Index, _page});
  _leaderboardCells->SetProvider(_ranks);
  auto up = UIScrollBackControl::Instantiate();
  up->BindScrollView(*_leaderboard->ScrollView(), [this] { ScrollToBeginning(*this); });
  Add(std::move(up));
}

static std::pair<LocalizedString, const char*> HintOf(EventLeaderboardPage page, bool hasCrew) {
  using enum EventLeaderboardPage;
  switch (page) {
    case Model: return {Strings::event_leaderboard_model_hint, "icon-style-event-hint"};
    case Judge: return {Strings::event_leaderboard_judge_hint, "icon-style-event-hint"};
    case Prank: return {Strings::event_leaderboard_prank_hint, "icon-prank-event-hint"};
    case Donate: return {Strings::event_leaderboard_donate_hint, "icon-donate-event-hint"};
    // Crew leaves the switch because its text also depends on membership. With no default, a
    // compiler can warn when a new ranking has no case.
    case Crew: break;
  }
  return {hasCrew ? Strings::event_leaderboard_crew_hint_has_crew : Strings::event_leaderboard_crew_hint,
          "icon-crew-event-hint"};
}

void UIEventLeaderboardPage::ShowHints() {
  const auto event = Module::Get<Events::EventManager>().ActiveEvent();
  if (!event) return;
  // Cleared first, as this runs many times and the hints would pile up.
  ClearAndDisposeChildren(*_hints);
  const bool hasStarted = event->StartsAt <= Clock::Current().UtcNow();
  const bool hasCrew = User::Local() && User::Local()->Crew;
  if (!hasStarted) _hints->Add(UIHint::Instantiate(Strings::event_not_started_hint, "icon-sandglass"));
  const bool hasDonations = event->Type == fbs::events::AnyEvent::donate_DonateEvent;
  // Instantiate uses the Donate page for any individual event that isn't a prank event, so the
  // text about donations is left out unless the event really has them. The hint that it hasn't
  // started yet may still stand alone.
  if (_page == EventLeaderboardPage::Donate && !hasDonations) return;
  const auto [text, icon] = HintOf(_page, hasCrew);
  auto hint = UIHint::Instantiate(text, icon);
  // Two cases get a link: joining a crew for those who have none, and the outfit once the event
  // has started.
  if (_page == EventLeaderboardPage::Crew && !hasCrew) {
    hint->SetLink(Strings::join_a_crew, [] { ScheduleCommand(RouteToJoinCrew()); });
  } else if (_page == EventLeaderboardPage::Model && hasStarted) {
    const auto theme = event->ThemeToShow();
    hint->SetLink(theme && theme->SubmittedOutfit() ? Strings::edit_look : Strings::submit_look,
                  [] { ScheduleCommand(OpenClosetForStyleChallenge()); });
  }
  _hints->Add(std::move(hint));
}

// --- All of them

Ref<UIEventLeaderboard> UIEventLeaderboard::Instantiate(EventLeaderboardPage initialPage) {
  using enum EventLeaderboardPage;
  auto view = UIView::Instantiate<UIEventLeaderboard>();
  const auto event = Module::Get<Events::EventManager>().ActiveEvent();
  if (event && event->IsIndividual()) {
    view->_pages = {event->Type == fbs::events::AnyEvent::prank_PrankEvent ? Prank : Donate, Crew};
  } else {
    // Also the choice when there is no active event.
    view->_pages = {Model, Judge, Crew};
  }
  // A ranking this event doesn't have falls back to the first tab. In a prank event Crew gives
  // index 1, while Judge isn't found and gives 0. The list must be filled before the pages are
  // added, because both provider methods read it.
  const auto found = std::ranges::find(view->_pages, initialPage);
  view->_tabPageView->SetProvider(view.get());
  view->_tabPageView->PerformUpdates([&] { view->_tabPageView->AddPages(int(view->_pages.size())); });
  view->_tabPageView->SetPage(found == view->_pages.end() ? 0 : int(found - view->_pages.begin()), false);
  return view;
}

void UIEventLeaderboard::Bind() { NavigationItem().SetTitle(Strings::leaderboard_and_prizes); }

void UIEventLeaderboard::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  WhileDisplayed(CloseWithEvent(*this));
}

void UIEventLeaderboard::OnDispose() {
  UINavigationView::OnDispose();
  _tabPageView->SetProvider(nullptr);
}

Ref<UIView> UIEventLeaderboard::ViewForPage(int page) { return UIEventLeaderboardPage::Instantiate(_pages.at(size_t(page))); }

std::string UIEventLeaderboard::TabTitleForPage(int page) {
  using enum EventLeaderboardPage;
  switch (_pages.at(size_t(page))) {
    case Model: return Strings::model;
    case Judge: return Strings::judge;
    case Crew: return Strings::crew;
    // Both share one title, which is clear enough because Instantiate never puts the two in one
    // list.
    case Prank: case Donate: break;
  }
  return Strings::individual;
}

}  // namespace Vaziza::UI
