#pragma once
#include "core/Newest.h"
#include "core/OpenModule.h"
#include "events/EventRoom.h"
#include "events/IEventManager.h"
#include "events/StyleChallenge.h"
#include "events/TimedEvent.h"
#include "items/Spending.h"
#include "rooms/IEventRooms.h"

namespace Vaziza {
struct DonateResult;
struct ScavengeResult;
}  // namespace Vaziza

namespace Vaziza::Events {

struct EventInfo;
struct EventLeaderboard;
struct LocalEventRanks;
struct PrankResult;
struct TierRank;

// All that the client knows of the timed event, and all that one does in it. Only one runs at a time; the last one stays
// until the servers tell of another.
class EventManager final : public OpenModuleOf<EventManager, IEventManager, IEventRooms> {
 public:
  using Rewards = std::vector<Ref<GameItem>>;
  using PrankHelper = fbs::networking::socket::events::prank::PrankHelperType;
  using DonateHelper = fbs::networking::socket::events::donate::DonateHelperType;

  Ref<const TimedEvent> ActiveEvent() const { return _event; }  // may be none
  bool IsEventActive() const { return _event && _event->EndsAt > Clock::Current().UtcNow(); }
  std::optional<Events::ActiveEvent> ActiveEventData() const override;
  Ref<const EventTheme> CurrentTheme() const override { return _event ? _event->RunningTheme() : nullptr; }
  int64_t MaxParticipationTierTickets() const override;
  Ref<EventWallet> Wallet() const override { return _wallet; }
  void UpdateWallet(Ref<EventWallet> wallet) override;
  bool HasEnergy() const;
  Ref<const EventInfo> Info() const { return _info; }  // as it was read last; may be none
  bool IsEventRoom(const RoomAddress& address) const override;
  Task<> FetchEventRoomDataAsync(std::string roomId) override;
  // What goes on where the user is: nothing outside of the event's room.
  const EventRoom& Room() const { return _room; }
  TicketSum NextTickets() const;  // of a prank or a vote

  // --- What multiplies tickets: 1 is nothing
  bool IsBoostItem(std::string_view itemId) const override;
  float ItemBoost() const;     // of what the user owns, to be added to 1
  float MaxItemBoost() const;  // as much as the best item of the theme could bring
  float LuckyTokenBoost() const;
  float SuperBoost() const { return IsSuperBoostActive() ? 1 + _superBoostBonus : 1; }
  bool IsSuperBoostActive() const { return _superBoostEndsAt > Clock::Current().UtcNow(); }
  Clock::Utc SuperBoostEndsAt() const { return _superBoostEndsAt; }
  bool AreSuperBoostItemsSupported() const;
  bool ShouldHideSuperBoost() const;  // the user is in a world of its own

  // --- To read
  Task<Ref<const EventInfo>> GetInfoAsync();  // of the active event; none without one
  void LoadInfo();                            // unless it is known: EventInfoUpdated tells
  Task<EventLeaderboard> GetLeaderboardAsync(std::string eventId, int theme, fbs::events::LeaderboardType type, int page);
  Task<LocalEventRanks> GetLocalRanksAsync(std::string eventId, int theme);
  Task<TierRank> GetTierRewardsAsync(std::string eventId, int theme, fbs::events::TierType type);
  Task<StylePair> GetContestantsAsync(std::string eventId);

  // --- To do. Each books what it costs and brings.
  Task<Rewards> ClaimCrewChestTierAsync(std::string eventId, std::string cycleId, int tier);
  // So many steps, of the user's boost or of that for their own look. None: it has not changed.
  Task<Ref<const Events::LuckyTokenBoost>> BuyBoostAsync(std::string eventId, int theme, int steps, bool isForEntry);
  Task<> SubmitOutfitAsync(std::string eventId, int theme, Ref<const Outfit> outfit);
  Task<StyleVote> VoteAsync(std::string eventId, uint32_t entryId, bool useMagicGlasses);
  Task<PrankResult> PrankAsync(std::string eventId, std::string userId, PrankHelper helper);
  Task<DonateResult> DonateAsync(std::string eventId, DonateTrack track, DonateHelper helper, Ref<const GameItem> given);
  Task<ScavengeResult> ScavengeAsync(std::string eventId, std::string userId);
  Task<bool> StartSuperBoostAsync(std::string eventId, std::string collectibleId);  // false: it could not be
  Task<> RefillEnergyAsync(std::string eventId, std::string collectibleId);

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;

 private:
  void SetEvent(Ref<TimedEvent> event);
  void SetRoom(EventRoom room);
  void TakeDonation(DonateTrack track, const DonateResult& result);
  void AwaitBonusEnd();
  void AwaitNextTheme();
  void AnnounceTheme();
  bool IsStill(const std::string& eventId) const { return _event && _event->EventId == eventId; }
  void ApplyWallet(const std::string& eventId, const fbs::events::EventWallet* wallet);
  void Book(const std::string& eventId, const Rewards& rewards, std::vector<Ref<const GameItem>> used = {});
  void SubmitSavedOutfit(Ref<const Outfit> outfit);
  template <class F>
  std::invoke_result_t<F&> Act(std::string key, F work);  // in the room
  Ref<EventTheme> FindTheme(const std::string& eventId, int index) const;

  Ref<TimedEvent> _event;
  Ref<EventWallet> _wallet;
  Ref<const EventInfo> _info;
  EventRoom _room;
  std::string _roomId;  // where it is, or was
  Clock::Utc _superBoostEndsAt{};
  float _superBoostBonus = 0;  // a fraction
  Newest _nextTheme, _loadingInfo, _bonusEnd;
  Spending _spending;
};

}  // namespace Vaziza::Events
