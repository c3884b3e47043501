#pragma once
#include "base/Clock.h"
#include "events/LuckyTokenBoost.h"
#include "items/BackpackManager.h"

namespace Vaziza {
class Outfit;
namespace Shop {
struct ShopPageLink;
}
}  // namespace Vaziza

namespace Vaziza::Events {

class EventWallet;

// What only themes of style events have.
struct StyleTheme {
  std::string AvatarBackgroundUrl{};
  bool HasEntryTiers = false, ItemBoostsForJudging = false;
  Ref<const Outfit> Submission{};  // the user's own look; without clothes: none yet
  Ref<const LuckyTokenBoost> EntryLtb{};
};

// One of the phases of an event. The manager alone changes it.
struct EventTheme {
  int Index = 0;  // among those of its event
  std::string Title{}, ImageUrl{}, Description{};
  fbs::events::AnyEventTheme Type{};
  Clock::Utc StartsAt{}, EndsAt{};
  std::vector<Ref<Shop::ShopPageLink>> FeaturedGachas{}, FeaturedItemCollections{};
  bool HasParticipationTiers = false, HasUserTiers = false, HasCrewTiers = false;
  std::vector<BackpackManager::ItemBoost> ItemBoosts{};
  Ref<const LuckyTokenBoost> Ltb{};
  int64_t MaxParticipationTierTickets = 0;
  std::optional<StyleTheme> Style{};

  bool IsRunning() const;
  Ref<const Outfit> SubmittedOutfit() const;  // none: nothing yet, or there is nothing to submit
};

// How often one has pranked others without being caught, and what that adds to the tickets: 0.5, half as many.
struct PrankStreak {
  int Current = 0;
  float Bonus = 0;
};

struct TimedEvent {
  std::string EventId{}, Title{}, HudImageUrl{}, ItemCollectionId{};
  std::optional<std::string> RoomCodename{}, WorldId{};
  fbs::events::AnyEvent Type{};
  Clock::Utc StartsAt{}, EndsAt{};
  Ref<Events::EventWallet> Wallet{};
  std::chrono::seconds PartyTimeLeft{};  // when it was read
  float PartyTimeBonus = 0;
  std::vector<Ref<CollectibleItem>> Collectibles{};
  std::set<std::string> LuckyGachaItemIds{};
  std::vector<std::string> EventItemIds{};
  std::vector<Ref<EventTheme>> Themes{};
  std::optional<PrankStreak> Streak{};  // of pranks

  static Ref<TimedEvent> Read(const fbs::events::Event* table);  // none of none; throws without a wallet

  bool IsIndividual() const;  // not against each other's looks
  const std::string* RoomKey() const;  // the code name or world of its room; may be none
  Ref<EventTheme> RunningTheme() const;  // may be none
  // Of which there is something to read: the one that runs, else the next, else the last.
  Ref<EventTheme> ThemeToShow() const;
  std::optional<Clock::Utc> NextThemeChange() const;  // when one begins or ends
};

}  // namespace Vaziza::Events
