#pragma once
#include "events/EventRanks.h"
#include "ui/lists/UICollectionAsyncProvider.h"

namespace Vaziza::UI {

enum class EventLeaderboardPage { Model, Judge, Prank, Donate, Crew };
fbs::events::LeaderboardType ToLeaderboardType(EventLeaderboardPage page);
fbs::events::TierType ToTierType(EventLeaderboardPage page);

// A line of a ranking: the user, the rewards of a tier, and below these who has them, once somebody opens it.
struct EventLeaderboardRow {
  enum class Kind { Me, Tier, Rank, LoadMore };
  Kind Type{};
  int Tier = -1;
  std::optional<Events::EventRank> Rank{};
  bool IsOpen = false, IsLast = false;  // in its tier
  std::string Id() const;
};

// Ranks come from the servers fifty at a time, the first time that their tier is opened.
class EventLeaderboardProvider final : public UICollectionAsyncProvider<EventLeaderboardRow> {
 public:
  struct Source {
    std::string EventId;
    int Theme = 0;
    EventLeaderboardPage Page{};
  };
  explicit EventLeaderboardProvider(Source source) : _source(std::move(source)) {}
  void Toggle(int tier);    // opens or closes it
  void LoadMore(int tier);  // the ranks that follow

 private:
  struct OpenTier {
    std::vector<Events::EventRank> Ranks{};
    int NextPage = 0;  // below 0: all have come
    bool IsOpen = false, IsLoading = false;
  };
  Task<Result> FetchPageAsync(PageRequest page) override;
  std::string IdOf(const EventLeaderboardRow& row) const override { return row.Id(); }
  int TypeForIndex(int index) override;
  Ref<UIView> AsyncCellForIndex(int index) override;
  void BindCell(UIView& cell, int index) override;
  Ref<UIView> EmptyCell() override;

  Task<> LoadRanksAsync(int tier);
  void ShowRanks(int tier, size_t first);
  void HideRanks(int tier);
  void MarkTier(int tier);
  int PlaceOf(int tier) const;  // its line; below 0: the list is another one by now

  const Source _source;
  Events::TierRank _rewards{};
  std::vector<OpenTier> _tiers{};
};

}  // namespace Vaziza::UI
