#pragma once
#include "core/Newest.h"
#include "events/season/SeasonSignals.h"
#include "items/Spending.h"

namespace Vaziza {

// Keeps the season in which the user is, and does whatever they do in it: claim rewards, buy tiers, watch the story.
// Screens take it from here and listen for SeasonUpdated.
class SeasonPassManager final : public ModuleOf<SeasonPassManager> {
 public:
  enum class FreeXpClaimSource { App, Popover };
  using CutsceneAction = fbs::room::story::CutsceneAction;

  Ref<const Season> CurrentSeason() const;  // none while none is live: it looks at the clock, so ask once
  bool IsAwaited() const { return _isStale; }  // the servers have been asked for it, and haven't told yet
  bool ShowPhoneOnScreen() const { return _showPhoneOnScreen; }
  bool IsUserOnboarded() const;
  bool IsDailyCallAvailable() const;
  // The pass is paid for, and the season with it isn't here yet: nobody should pay again.
  bool IsPremiumOnTheWay() const { return _isPremiumOnTheWay; }

  void LoadCurrentSeason();
  void UpdateSeason(Ref<const Season> season, bool forceUpdate = false);  // to see how another one would look

  Task<SeasonRequests> GetSeasonRequestsAsync(std::string seasonId);
  Task<Ref<const SeasonQuest>> GetSeasonQuestAsync(std::string questId);

  // All of these end at once without a live season.
  Task<> ClaimSeasonTierAsync(Ref<const SeasonSectionTier> tier);
  Task<> ClaimFinalRewardAsync();
  Task<> ClaimAllTiersAsync();
  Task<> PurchaseTierAsync(int32_t targetTierIndex);  // on the whole way, from 0
  Task<> ClaimFreeXpAsync(FreeXpClaimSource source);

  Task<> ClaimSeasonQuestAsync(Ref<const SeasonQuest> quest, SeasonQuestType type);
  void OpenQuestDeeplink(const SeasonQuest& quest);  // worlds are joined, not only shown

  void SendCutsceneAction(const std::string& cutsceneId, CutsceneAction action);
  bool IsIntroductionDue() const;  // to the telephone; at most once in a session
  void PlayPhoneIntroduction();
  void MarkOnboardingCompleted();
  void HandleEndOfSeason();  // somebody wanted to see the season, and there is none any more

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;

 private:
  using CutsceneStatus = Cutscene::CutsceneStatus;

  void LoadUnlessThere();
  void Forget();
  void Keep(Ref<const Season> season, const Signals::SeasonUpdated& update);
  void Store(Ref<Season> season, const Signals::SeasonUpdated& update);  // as the servers have told it
  template <class Answer>
  void StoreAnswer(const Answer& answer, const Signals::SeasonUpdated& update = {});
  Task<> Claim(std::string key, std::function<Task<>()> claim);
  Task<> ClaimTierAsync(int32_t section, int32_t index, bool isFinal);
  void AwaitEnd();
  void SetPhoneWanted(bool isWanted);
  void UpdatePhone();
  void JoinWorld(std::string worldId, std::string instanceId);

  Ref<const Season> _currentSeason;  // live or not
  std::string _userId;               // whose it is
  std::map<std::string, CutsceneStatus> _seen;  // cut-scenes, whatever the servers still say of them
  bool _isStale = false;             // the servers may know better
  int _arrivals = 0;                 // of seasons
  bool _isPremiumOnTheWay = false, _isBeingIntroduced = false;
  bool _showPhoneOnScreen = false, _isPhoneWanted = false;  // the latter by the servers
  Newest _loading, _joining, _ending;
  Spending _spending;
};

}  // namespace Vaziza
