/*
 * Keeps a ranking as one flat list: the local user's line, a line for each tier, and below an open
 * tier its ranks and, while pages remain, a line that asks for more. FetchPageAsync builds the
 * closed list and resets _tiers, which runs parallel to _rewards.Rewards: the tier number is the
 * index into both. Taps come in through Toggle and LoadMore; LoadRanksAsync adds to a tier's
 * Ranks, and ShowRanks and HideRanks bring the list into line. A closed tier keeps its ranks, so
 * opening it again shows them at once.
 */
#include "screens/events/EventLeaderboardProvider.h"

#include "events/EventManager.h"
#include "l10n/strings/screens/events.h"
#include "screens/events/EventLeaderboardCells.h"
#include "social/Crew.h"
#include "social/User.h"
#include "ui/lists/UIEmptyState.h"

namespace Vaziza::UI {

using Kind = EventLeaderboardRow::Kind;

static constexpr int RanksPerPage = 50, MostPages = 100;

fbs::events::LeaderboardType ToLeaderboardType(EventLeaderboardPage page) {
  if (page == EventLeaderboardPage::Crew) return fbs::events::LeaderboardType::Crew;
  return page == EventLeaderboardPage::Model ? fbs::events::LeaderboardType::Entry : fbs::events::LeaderboardType::User;
}

fbs::events::TierType ToTierType(EventLeaderboardPage page) {
  if (page == EventLeaderboardPage::Crew) return fbs::events::TierType::Crew;
  return page == EventLeaderboardPage::Model ? fbs::events::TierType::Entry : fbs::events::TierType::User;
}

std::string EventLeaderboardRow::Id() const {
  // Tier 2 gives "1 2" and its LoadMore line "3 2"; a rank's id has a third part, so the two forms
  // don't clash.
  if (Type != Kind::Rank) return fmt::format("{} {}", int(Type), Tier);
  const auto id = Rank->Crew ? Rank->Crew->Id : Rank->User ? Rank->User->Id : "";
  return id.empty() ? id : fmt::format("{} {} {}", Tier, Rank->Rank, id);
}

Task<EventLeaderboardProvider::Result> EventLeaderboardProvider::FetchPageAsync(PageRequest) {
  auto& manager = *Events::EventManager::Instance();
  const auto [eventId, theme, page] = _source;
  auto rewards = co_await manager.GetTierRewardsAsync(eventId, theme, ToTierType(page));
  // Only LocalRank is used of this page; the tiers ask for their ranks when opened.
  const auto board = co_await manager.GetLeaderboardAsync(eventId, theme, ToLeaderboardType(page), 0);
  std::vector<EventLeaderboardRow> rows;
  if (board.LocalRank) rows.push_back({.Type = Kind::Me, .Rank = board.LocalRank});
  _tiers.assign(rewards.Rewards.size(), {});
  for (int i = 0; i < std::ssize(rewards.Rewards); ++i) {
    _tiers[size_t(i)].NextPage = int(rewards.Rewards[size_t(i)].Min / RanksPerPage);
    rows.push_back({.Type = Kind::Tier, .Tier = i});
  }
  // No co_await stands between the new _tiers and this, so nothing else on this thread meets the
  // one without the other.
  _rewards = std::move(rewards);
  co_return PrefetchResult(std::move(rows), false);
}

// --- Tiers

int EventLeaderboardProvider::PlaceOf(int tier) const {
  return IndexOf(EventLeaderboardRow{.Type = Kind::Tier, .Tier = tier}.Id());
}

void EventLeaderboardProvider::MarkTier(int tier) {
  // BindCell reads IsOpen from the row, not from _tiers, so the row needs its own copy.
  UpdateItem(PlaceOf(tier), [&](EventLeaderboardRow row) {
    row.IsOpen = _tiers[size_t(tier)].IsOpen;
    return row;
  });
}

void EventLeaderboardProvider::Toggle(int tier) {
  if (PlaceOf(tier) < 0) return;
  auto& state = _tiers.at(size_t(tier));
  state.IsOpen = !state.IsOpen;
  if (state.IsOpen) {
    ShowRanks(tier, 0);
    // Until the first ranks come, the tier shows just the LoadMore line that ShowRanks has put
    // there.
    if (state.Ranks.empty()) LoadMore(tier);
  } else {
    HideRanks(tier);
  }
  MarkTier(tier);
}

void EventLeaderboardProvider::LoadMore(int tier) {
  auto& state = _tiers.at(size_t(tier));
  if (state.IsLoading || state.NextPage < 0) return;
  state.IsLoading = true;
  // self keeps the provider alive until the answer is in; shared_from_this needs a shared_ptr to
  // own it.
  Async::Run([self = std::static_pointer_cast<EventLeaderboardProvider>(shared_from_this()), tier] {
    return self->LoadRanksAsync(tier);
  });
}

// A first page that doesn't come closes the tier: a tap tries again. The user may have closed it meanwhile, or others.
Task<> EventLeaderboardProvider::LoadRanksAsync(int tier) {
  const int page = _tiers.at(size_t(tier)).NextPage;
  std::exception_ptr error;
  Events::EventLeaderboard board;
  try {
    board = co_await Module::Get<Events::EventManager>().GetLeaderboardAsync(_source.EventId, _source.Theme,
                                                                           ToLeaderboardType(_source.Page), page);
  } catch (...) {
    // Thrown on only after IsLoading is cleared, or LoadMore would refuse this tier from then on.
    error = std::current_exception();
  }
  if (tier >= std::ssize(_tiers) || _tiers[size_t(tier)].NextPage != page) co_return;  // all was loaded anew
  // Not taken before the co_await: FetchPageAsync may have given _tiers new memory meanwhile.
  auto& state = _tiers[size_t(tier)];
  state.IsLoading = false;
  if (error) {
    if (state.IsOpen && state.Ranks.empty()) Toggle(tier);
    std::rethrow_exception(error);
  }
  const auto& reward = _rewards.Rewards[size_t(tier)];
  const size_t before = state.Ranks.size();
  for (auto& rank : board.Ranks) {
    // Pages don't end where tiers do. For ranks 11 to 60, page 0 gives 11 to 50 and page 1 gives
    // 51 to 60.
    if (rank.Rank >= reward.Min && rank.Rank <= reward.Max) state.Ranks.push_back(std::move(rank));
  }
  // In that example page 1 ends with rank 100, past 60, so no more is asked for. A page that ends
  // exactly on Max leads to one more request. Ranks taken above were moved from, but the number in
  // them stays.
  const bool isEnd = board.Ranks.empty() || board.Ranks.back().Rank > reward.Max || page + 1 >= MostPages;
  state.NextPage = isEnd ? -1 : page + 1;
  if (state.IsOpen) ShowRanks(tier, before);
}

// From that one on. What asked for more makes room for it.
void EventLeaderboardProvider::ShowRanks(int tier, size_t first) {
  int place = PlaceOf(tier);
  if (place < 0) return;
  const auto& state = _tiers[size_t(tier)];
  RemoveItem(EventLeaderboardRow{.Type = Kind::LoadMore, .Tier = tier}.Id());
  place += int(first);
  if (first > 0) {  // it isn't the last one any more
    UpdateItem(place, [&](EventLeaderboardRow row) {
      // True if the new page brought no rank of this tier and was the final one.
      row.IsLast = first == state.Ranks.size() && state.NextPage < 0;
      return row;
    });
  }
  for (size_t i = first; i < state.Ranks.size(); ++i) {
    const bool isLast = i + 1 == state.Ranks.size() && state.NextPage < 0;
    InsertItem(++place, {.Type = Kind::Rank, .Tier = tier, .Rank = state.Ranks[i], .IsLast = isLast});
  }
  if (state.NextPage >= 0) InsertItem(++place, {.Type = Kind::LoadMore, .Tier = tier});
}

void EventLeaderboardProvider::HideRanks(int tier) {
  const int place = PlaceOf(tier);
  // The size is read anew each time, as the lines below move up with each removal. The tier must
  // have a line: from place -1 this would begin at the top of the list.
  const auto isBelow = [&] { return place + 1 < std::ssize(Items()) && Items()[size_t(place + 1)].Type != Kind::Tier; };
  while (isBelow()) RemoveItem(place + 1);
}

// --- Cells

int EventLeaderboardProvider::TypeForIndex(int index) {
  return index < std::ssize(Items()) ? int(Items()[size_t(index)].Type) : -1;
}

Ref<UIView> EventLeaderboardProvider::AsyncCellForIndex(int index) {
  switch (Items().at(size_t(index)).Type) {
    case Kind::Me: return UIView::Instantiate<UIEventLeaderboardRankInfo>();
    case Kind::Tier: return UIView::Instantiate<UIEventLeaderboardTierRewardItemCell>();
    case Kind::Rank: return UIView::Instantiate<UIEventLeaderboardRankItemCell>();
    case Kind::LoadMore: break;
  }
  return UIView::Instantiate<UIEventLeaderboardLoadMoreCell>();
}

void EventLeaderboardProvider::BindCell(UIView& cell, int index) {
  UICollectionAsyncProvider::BindCell(cell, index);
  const auto& row = Items().at(size_t(index));
  const auto page = _source.Page;
  if (auto* me = dynamic_cast<UIEventLeaderboardRankInfo*>(&cell)) {
    me->BindItem(page, *row.Rank, _rewards.TicketsToNext);
  } else if (auto* tier = dynamic_cast<UIEventLeaderboardTierRewardItemCell*>(&cell)) {
    // The tier number, not the index: lines shift as other tiers open and close.
    tier->BindItem(_rewards.Rewards.at(size_t(row.Tier)), row.IsOpen, [this, id = row.Tier] { Toggle(id); });
  } else if (auto* rank = dynamic_cast<UIEventLeaderboardRankItemCell*>(&cell)) {
    rank->BindItem(page, *row.Rank, row.IsLast);
  } else if (auto* more = dynamic_cast<UIEventLeaderboardLoadMoreCell*>(&cell)) {
    more->BindItem([this, id = row.Tier] { LoadMore(id); });
  }
}

Ref<UIView> EventLeaderboardProvider::EmptyCell() { return UIEmptyState::Instantiate(Strings::not_ranked); }

}  // namespace Vaziza::UI
