/*
 * Fills two pages about a crew's events: the list of its results, and one result with the members
 * who took part. Each Instantiate gives its collection a provider, which awaits the CrewManager,
 * names the items by an id and fills recycled cells. A tap on a result hands the crew and a copy
 * of that result to the details page. That page shows tickets, rank and trophy from the copy at
 * once, while its banner waits for the first answer with details.
 */
#include "screens/crews/UICrewEvents.h"

#include "commands/Main.h"
#include "commands/People.h"
#include "l10n/strings/screens/crews.h"
#include "screens/events/UIEventBanner.h"
#include "social/StringExtensions.h"
#include "social/User.h"
#include "social/crews/CrewManager.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIImage.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionAsyncProvider.h"
#include "ui/lists/UIEmptyState.h"
#include "ui/pages/UINavigationController.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UICrewEventPerformanceCell, UIRecyclableCell)
VIEW_CLASS(UICrewEventPerformance, UINavigationView)
VIEW_CLASS(UICrewEventDetailsMemberCell, UIRecyclableCell)
VIEW_CLASS(UICrewEventDetails, UINavigationView)

// --- All events

void UICrewEventPerformanceCell::Show(const CrewEventResult& result, std::function<void()> open) {
  _eventTitleLabel->SetEmojiPrelocalizedText(result.EventTitle);
  _endLabel->SetText(Strings::ended_at, LocalizedValue::MonthAndDay(result.EventEndTime));
  // A rank of 3 gets "#" in front. A rank of 0 stands for no rank and is written without the sign.
  _rankLabel->SetPrelocalizedText((result.Rank > 0 ? "#" : "") + LocalizedValue(result.Rank).Value);
  _ticketsLabel->SetPrelocalizedText(LocalizedValue(result.Tickets));
  _trophyImage->SetDisplay(!result.IconUrl.empty());
  // The cell is recycled and may still hold the trophy of another result, so that one goes before
  // the new one is loaded.
  _trophyImage->Unload();
  _trophyImage->Load(result.IconUrl);
  BindPress(*this, std::move(open), {.effect = PressEffect::Highlight});
}

class CrewEventsProvider final : public UICollectionAsyncProvider<CrewEventResult> {
 public:
  // The page is held by plain reference: its collection is given this provider, so a shared
  // pointer back would make a cycle.
  CrewEventsProvider(UICrewEventPerformance& page, Ref<const Crew> crew) : _page(page), _crew(std::move(crew)) {}

 private:
  Task<Result> FetchPageAsync(PageRequest) override {
    // The crew's results come in one call, so false says that no further page follows.
    co_return PrefetchResult(co_await Module::Get<CrewManager>().GetCrewEventResultsAsync(_crew->Id), false);
  }
  std::string IdOf(const CrewEventResult& result) const override {
    // One event can occur with several themes, so both numbers form the id: event 7 with themes 0
    // and 1 gives "7 0" and "7 1". The space keeps 1 and 12 apart from 11 and 2.
    return fmt::format("{} {}", result.EventId, result.ThemeIndex);
  }
  Ref<UIView> AsyncCellForIndex(int) override { return UIView::Instantiate<UICrewEventPerformanceCell>(); }
  void BindCell(UIView& cell, int index) override {
    UICollectionAsyncProvider::BindCell(cell, index);
    const auto& result = Items()[size_t(index)];
    // The result is copied into the closure, since the reference into Items() may not last until
    // the tap. If the page is in no navigation stack, a command opens the details instead of a
    // push.
    static_cast<UICrewEventPerformanceCell&>(cell).Show(result, [this, result] {
      if (auto* stack = _page.NavigationController()) stack->Push(UICrewEventDetails::Instantiate(_crew, result));
      else ScheduleCommand(RouteToCrewEventDetails{_crew, std::make_shared<const CrewEventResult>(result)});
    });
  }
  Ref<UIView> EmptyCell() override { return UIEmptyState::Instantiate(Strings::nobody_participated_in_event); }

  UICrewEventPerformance& _page;
  const Ref<const Crew> _crew;
};

Ref<UICrewEventPerformance> UICrewEventPerformance::Instantiate(Ref<const Crew> crew) {
  auto page = UIView::Instantiate<UICrewEventPerformance>();
  page->_descriptionLabel->SetEmojiPrelocalizedText(Strings::check_how_crew_performed.Format(Boldened(crew->Name)),
                                                    {.isTrusted = true});
  // This moves the crew away, so the label above has to read its name first.
  page->_results->SetProvider(std::make_shared<CrewEventsProvider>(*page, std::move(crew)));
  return page;
}

void UICrewEventPerformance::Bind() { NavigationItem().SetTitle(Strings::event_performance); }

// --- One of them

void UICrewEventDetailsMemberCell::Show(const CrewEventMemberResult& result) {
  // Order counts from zero: the member with Order 0 is shown as "1.".
  _order->SetPrelocalizedText(fmt::format("{}.", result.Order + 1));
  _thumbnail->Load(result.User);
  _nameLabel->SetEmojiPrelocalizedText(result.User ? result.User->ShownName() : "");
  _ticketsLabel->SetPrelocalizedText(LocalizedValue(result.Tickets));
  // A result may come without a user. Its name stays empty then, and a tap does nothing.
  BindPress(*this, [user = result.User] {
    if (user) ScheduleCommand(PushUserProfileToCurrentNavigationStack{user});
  }, {.effect = PressEffect::Highlight});
}

class CrewEventMembersProvider final : public UICollectionAsyncProvider<CrewEventMemberResult> {
 public:
  using OnDetails = std::function<void(const CrewEventDetails& details)>;
  CrewEventMembersProvider(std::string crewId, CrewEventResult result, OnDetails onDetails)
      : _crewId(std::move(crewId)), _result(std::move(result)), _onDetails(std::move(onDetails)) {}

 private:
  Task<Result> FetchPageAsync(PageRequest page) override {
    // The last user's id and the number of rows already there tell the manager where to go on.
    // Page 0 starts with 0 rows even if Items() still has some; page 1 after 20 rows passes 20.
    const auto last = page.Last.User ? page.Last.User->Id : "";
    const int known = page.Index == 0 ? 0 : int(Items().size());
    auto details = co_await Module::Get<CrewManager>().GetCrewEventDetailsAsync(_crewId, _result, last, known);
    // Has to come before the return, which moves the member results out of details.
    _onDetails(details);
    co_return PrefetchResult(std::move(details.MemberResults));
  }
  std::string IdOf(const CrewEventMemberResult& result) const override { return result.User ? result.User->Id : ""; }
  Ref<UIView> AsyncCellForIndex(int) override { return UIView::Instantiate<UICrewEventDetailsMemberCell>(); }
  void BindCell(UIView& cell, int index) override {
    UICollectionAsyncProvider::BindCell(cell, index);
    static_cast<UICrewEventDetailsMemberCell&>(cell).Show(Items()[size_t(index)]);
  }
  Ref<UIView> EmptyCell() override { return UIEmptyState::Instantiate(Strings::nobody_participated_in_event); }

  const std::string _crewId;
  const CrewEventResult _result;
  const OnDetails _onDetails;
};

Ref<UICrewEventDetails> UICrewEventDetails::Instantiate(Ref<const Crew> crew, const CrewEventResult& result) {
  auto page = UIView::Instantiate<UICrewEventDetails>();
  page->NavigationItem().SetTitle(result.EventTitle);
  page->_crewFlagImage->Load(crew);
  page->_crewFlagImage->SetCrewClickListener([](auto& crew) { ScheduleCommand(RouteToCrewProfile{crew}); });
  page->_ticketsLabel->SetPrelocalizedText(LocalizedValue(result.Tickets));
  // Unlike the cell in the list, this page puts words in place of a rank of 0, and marks the
  // trophy with a class of its own.
  if (result.Rank > 0) page->_rankLabel->SetPrelocalizedText("#" + LocalizedValue(result.Rank).Value);
  else page->_rankLabel->SetText(Strings::not_ranked);
  page->_trophyImage->Load(result.IconUrl);
  page->_trophyImage->EnableInClassList("crew-event__trophy--none", result.Rank == 0);
  // The closure has only a raw pointer to the page, so that the provider doesn't keep it alive. A
  // fetch may end after the page has gone, hence WhileThere.
  page->_members->SetProvider(std::make_shared<CrewEventMembersProvider>(
      crew->Id, result, WhileThere(*page, [self = page.get()](const CrewEventDetails& details) { self->ShowHeader(details); })));
  return page;
}

void UICrewEventDetails::ShowHeader(const CrewEventDetails& details) {
  // The provider calls this for each page of members that it fetches, but the banner is bound just
  // once.
  if (std::exchange(_headerLoaded, true)) return;
  _eventBanner->BindEventInfo(details.EventBannerUrl, details.EventTitle, details.EventStartTime, details.EventEndTime);
}

}  // namespace Vaziza::UI
