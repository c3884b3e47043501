/*
 * Keeps the season the user is in, fetches it anew when needed, and sends claims, purchases and
 * watched scenes to the servers. A season from a message or an answer passes through Store, which
 * lays the locally known cutscene statuses over it, and then Keep, which makes it current,
 * restarts the wait for its end and tells the listeners. _arrivals counts these, so that a request
 * can see whether something else came in while it waited. Readers go through CurrentSeason, which
 * withholds a season that isn't live.
 */
#include "events/season/SeasonPassManager.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/ProgressEvents.h"
#include "base/Numbers.h"
#include "commands/DeepLink.h"
#include "commands/Events.h"
#include "commands/Places.h"
#include "commands/PopupCommands.h"
#include "commands/Toasts.h"
#include "core/DelayUntil.h"
#include "core/Log.h"
#include "core/signals/AppSignals.h"
#include "core/signals/RoomSignals.h"
#include "core/signals/UserSignals.h"
#include "items/AskServer.h"
#include "items/GameItem.h"
#include "items/InventoryManager.h"
#include "l10n/strings/events/season.h"
#include "net/Envelope.h"
#include "net/InBackground.h"
#include "net/WireRead.h"
#include "rooms/ICurrentRoom.h"
#include "rooms/LoadingInfo.h"
#include "rooms/directory/WorldDirectoryManager.h"
#include "shop/IapItem.h"
#include "shop/PurchaseSignals.h"
#include "social/INewUserJourneyManager.h"
#include "social/UnseenIndicators.h"
#include "social/User.h"

namespace Vaziza {

MODULE_CLASS(SeasonPassManager)

namespace user = fbs::networking::socket::user;
namespace wire = fbs::networking::socket::user::season;

namespace {

using Rewards = std::vector<Ref<const GameItem>>;

// Goods come first: whoever hears of the season may look at what the user owns.
template <class Answer>
Rewards TakeInRewards(const Answer& answer) {
  const auto items = GameItem::Read(answer.rewards());
  Rewards rewards(items.begin(), items.end());
  TakeIn(rewards, {}, answer.wallet());
  return rewards;
}

// Takes the rewards by value because they are moved into the command; an empty list opens no
// popup.
void ShowRewards(Rewards rewards) {
  if (!rewards.empty()) ScheduleCommand(OpenRewardPopup{.Rewards = std::move(rewards), .AllowOpenAll = true});
}

void TellAnalytics(const Season& season) {
  auto* analytics = Module::TryGet<IAnalyticsManager>();
  if (analytics) analytics->SetUserProperty("story_pass_premium_active", season.HasPremium ? "True" : "False");
}

}  // namespace

Task<> SeasonPassManager::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<Signals::SessionBegin>([this](auto&) {
    const auto& local = User::Local();
    const auto userId = local ? local->Id : "";
    // A new session of the same user keeps the season and what was seen. _userId is set only after
    // Forget, which clears it.
    if (userId != _userId) Forget();
    _userId = userId;
    LoadUnlessThere();
  });
  ListenWhileLoaded<Signals::SessionEnd>([this](auto& end) {
    // A load that is cut off here leaves _isStale set, so LoadUnlessThere asks again even if an
    // older season is still live.
    _loading.Cancel();  // the next session begins with it
    if (end.UserLeft()) Forget();
  });
  // The journey may have held back the load at the beginning of the session, so each change of its
  // state tries once more.
  ListenWhileLoaded<Signals::NewUserJourneyStateChanged>([this](auto&) { LoadUnlessThere(); });
  ListenWhileLoaded<ServerMessage<wire::SeasonUpdatedEvent>>([this](auto& message) {
    // A message without a season changes nothing, unlike an empty answer to GetSeason, which
    // removes the season.
    if (message.Content->season()) Store(Season::Read(*message.Content->season()), {});
  });

  ListenWhileLoaded<ServerMessage<user::VWWidgetsUpdatedEvent>>([this](auto& message) {
    if (auto* configuration = message.Content->configuration()) SetPhoneWanted(configuration->show_season_phone());
  });
  ListenWhileLoaded<Signals::SeasonPhoneStatusChanged>([this](auto& status) { SetPhoneWanted(status.IsAlwaysOn); });
  ListenWhileLoaded<Signals::RoomUnloading>([this](auto&) { SetPhoneWanted(false); });  // each room says it anew
  ListenWhileLoaded<Signals::ShowStoryPassOnboarding>([this](auto&) { PlayPhoneIntroduction(); });
  // Whoever leaves the room in the middle of it, without having hung up, hears it again.
  ListenWhileLoaded<Signals::StoryPassOnboardingFinished>([this](auto&) { _isBeingIntroduced = false; });
  ListenWhileLoaded<Signals::ShowStoryPassPhonePage>([](auto& page) {
    using enum RouteToSeasonPhone::StoryPhonePage;
    // Any other page id leads to Apps. Within this lambda Rewards is the page of the enum, not the
    // vector type declared above.
    const auto wanted = page.PageId == "requests" ? Requests : page.PageId == "rewards" ? Rewards : Apps;
    ScheduleCommand(RouteToSeasonPhone{wanted});
  });

  ListenWhileLoaded<Shop::IapProductPurchased>([this](auto& purchase) {
    const auto season = CurrentSeason();
    const auto pass = season && season->PremiumPass ? season->PremiumPass->Iap : nullptr;
    // Other purchases come by here too: only the product of the current pass goes on.
    if (!pass || !purchase.Iap || pass->ProductId != purchase.Iap->ProductId) return;
    Analytics::Log(Analytics::SeasonPassBoughtPremium{.season_id = season->Id,
                                                      .season_level = season->CurrentTier().Number,
                                                      .season_name = season->Title,
                                                      .product_id = purchase.Iap->ProductId});
    // Must be set before the load, which takes the flag once it has an answer and then forces the
    // update and refreshes the shop. Failed attempts in between leave it set.
    _isPremiumOnTheWay = true;
    LoadCurrentSeason();
  });
  co_return;
}

// Forget stops the load and the wait for the end, but not a join, which therefore is cancelled
// here.
void SeasonPassManager::Unload() {
  Forget();
  _joining.Cancel();
}

// --- The season

Ref<const Season> SeasonPassManager::CurrentSeason() const {
  return _currentSeason && _currentSeason->IsLive() ? _currentSeason : nullptr;
}

// Used when the user changes or leaves and on unloading. Nothing of one user may reach the next,
// so the seen scenes and the flags go as well. It sends no SeasonUpdated, but the telephone tells
// its listeners if it was shown.
void SeasonPassManager::Forget() {
  _loading.Cancel();
  _ending.Cancel();
  _currentSeason = nullptr;
  _userId.clear();
  _seen.clear();
  _isStale = _isPremiumOnTheWay = _isBeingIntroduced = false;
  SetPhoneWanted(false);
}

// Does nothing while the new user's journey holds the season back; without a journey manager
// nothing holds it. A season that has ended counts as not there, because CurrentSeason withholds
// it.
void SeasonPassManager::LoadUnlessThere() {
  auto* journey = Module::TryGet<INewUserJourneyManager>();
  if (journey && !journey->LoadSeasonPassImmediately()) return;
  if (_isStale || !CurrentSeason()) LoadCurrentSeason();
}

void SeasonPassManager::LoadCurrentSeason() {
  // Stays set until an answer has been accepted, so a load that was cancelled on the way is still
  // known to be owed.
  _isStale = true;
  _loading.Run([this](Newest::Turn turn) -> Task<> {
    Received<wire::GetSeasonResponse> answer;
    int pause = 5'000;  // milliseconds, after a failure
    // The -1 lets the first round begin. If _arrivals is 4 when asking and a pushed season makes
    // it 5 before the answer, 4 != 5 and it asks again; if it is still 4, the loop ends with that
    // answer.
    for (int known = -1; known != _arrivals;) {  // what came meanwhile may be newer than the answer
      known = _arrivals;
      try {
        WireBuilder builder;
        const auto request = wire::CreateGetSeasonRequest(builder);
        answer = co_await AskServer<wire::GetSeasonResponse>(std::move(builder), request);
      } catch (const AsyncCancelException&) {
        // Being cancelled ends the load. It must not be taken for a failure, which would be tried
        // again.
        throw;
      } catch (const Error& error) {
        Log::Warning("The season can't be had yet: {}", error.Message());
        // An earlier round may have left a good answer here that was too old to use. Without
        // emptying it, this failure would look like a success below.
        answer = {};
      }
      // Asked after each wait, since a later load or Forget may have taken over meanwhile; an
      // outdated one must not store its answer.
      if (!turn.IsNewest()) co_return;
      if (answer) continue;
      co_await Async::Delay(pause);
      if (!turn.IsNewest()) co_return;
      // Doubles from 5 seconds: 10, 20, 40, 80, 160, and then stays at 300.
      pause = std::min(pause * 2, 300'000);
      // Nothing need have arrived during the pause, and then the loop would end with an empty
      // answer. The -1 forces another round.
      known = -1;
    }
    _isStale = false;
    const bool isPremiumNew = std::exchange(_isPremiumOnTheWay, false);
    // An answer without a season is valid and means that there is none now: null is stored and the
    // listeners are told.
    Store(answer->season() ? Season::Read(*answer->season()) : nullptr, {.ForceUpdate = isPremiumNew});
    // Comes after Store, so whoever refreshes the shop already finds the new season.
    if (isPremiumNew) Signal::Dispatch(Shop::RefreshCashShop{});
  });
}

// Goes past Store: the season is taken as the caller gives it, without the statuses in _seen and
// without telling analytics.
void SeasonPassManager::UpdateSeason(Ref<const Season> season, bool forceUpdate) {
  Keep(std::move(season), {.ForceUpdate = forceUpdate});
}

// The season is in place before anything is dispatched, because listeners read it through
// CurrentSeason. The count is raised even for null, as that too is news to a request under way.
void SeasonPassManager::Keep(Ref<const Season> season, const Signals::SeasonUpdated& update) {
  _currentSeason = std::move(season);
  ++_arrivals;
  AwaitEnd();
  UpdatePhone();
  Signal::Dispatch(update);
}

// Takes a season that can still be changed, because the statuses are mended before it is shared as
// const.
void SeasonPassManager::Store(Ref<Season> season, const Signals::SeasonUpdated& update) {
  if (season) {
    TellAnalytics(*season);
    // What was seen belongs to one season. The same Id keeps it, a new one begins with nothing.
    if (_currentSeason && _currentSeason->Id != season->Id) _seen.clear();
    for (auto& cutscene : season->Cutscenes) {
      const auto seen = _seen.find(cutscene.Id);
      // The servers may have put this season together before they heard of the scene being
      // watched. Taking the greater status keeps such an answer from setting the scene back.
      if (seen != _seen.end()) cutscene.Status = std::max(cutscene.Status, seen->second);
    }
  }
  Keep(std::move(season), update);
}

template <class Answer>
void SeasonPassManager::StoreAnswer(const Answer& answer, const Signals::SeasonUpdated& update) {
  // Whatever was claimed, the season held here may now be outdated, so an answer that doesn't
  // bring a new one leads to a load.
  if (answer.season()) Store(Season::Read(*answer.season()), update);
  else LoadCurrentSeason();
}

// Whoever looks at it sees that it is over. The telephone doesn't go from the room without a word.
void SeasonPassManager::AwaitEnd() {
  // The season that just came may end at another time, so the old wait goes first. One that isn't
  // live gets no new wait.
  _ending.Cancel();
  if (!CurrentSeason()) return;
  // The end is copied into the task, since _currentSeason may be replaced while it waits.
  _ending.Run([this, end = _currentSeason->ExpiresAt](Newest::Turn turn) -> Task<> {
    co_await DelayUntil(end);
    if (!turn.IsNewest()) co_return;
    if (_showPhoneOnScreen) HandleEndOfSeason();
    // The season stays in _currentSeason, but CurrentSeason no longer gives it; the signal makes
    // listeners look again.
    Signal::Dispatch(Signals::SeasonUpdated{.ForceUpdate = true});
  });
}

// --- Requests

Task<SeasonRequests> SeasonPassManager::GetSeasonRequestsAsync(std::string seasonId) {
  WireBuilder builder;
  const auto request = wire::CreateGetSeasonQuestsRequest(builder, builder.Text(seasonId));
  const auto answer = co_await AskServer<wire::GetSeasonQuestsResponse>(std::move(builder), request);
  co_return SeasonRequests{SeasonQuestGroup::Read(answer->story()), SeasonQuestGroup::Read(answer->daily()),
                           answer->has_new()};
}

Task<Ref<const SeasonQuest>> SeasonPassManager::GetSeasonQuestAsync(std::string questId) {
  WireBuilder builder;
  const auto request = wire::CreateGetSeasonQuestRequest(builder, builder.Text(questId));
  const auto answer = co_await AskServer<wire::GetSeasonQuestResponse>(std::move(builder), request);
  co_return SeasonQuest::Read(Needed(answer->quest()));
}

Task<> SeasonPassManager::ClaimSeasonQuestAsync(Ref<const SeasonQuest> quest, SeasonQuestType type) {
  // The quest id is part of the key, so claims of different quests have different keys.
  return Claim("quest " + quest->QuestId, [this, quest, type]() -> Task<> {
    WireBuilder builder;
    const auto request = wire::CreateClaimSeasonQuestRequest(builder, builder.Text(quest->QuestId));
    const auto answer = co_await AskServer<wire::ClaimSeasonQuestResponse>(std::move(builder), request);
    const auto rewards = TakeInRewards(*answer);
    // The season is stored before the requests are announced, so that a listener to the second
    // signal doesn't read the old XP.
    StoreAnswer(*answer);
    Signal::Dispatch(Signals::SeasonRequestsUpdated{std::make_shared<SeasonRequests>(
        SeasonQuestGroup::Read(answer->story_quests()), SeasonQuestGroup::Read(answer->daily_quests()))});
    for (auto& reward : rewards) {
      // Only a single thing that isn't currency is named alone. Five of something, or one coin,
      // get the message with the amount.
      const bool isOneThing = reward->Amount == 1 && !reward->IsCurrency();
      ScheduleCommand(ShowConfirmationToast{
          .Message = isOneThing ? Strings::you_won_a.Format(reward->DisplayName())
                                : Strings::notification_got_amount_of_items.Format(reward->DisplayName(), reward->Amount)});
    }
    // Reads _currentSeason itself, because the season may have ended during the request and its id
    // is still wanted in the log. It may also be null, hence the empty strings.
    Analytics::Log(Analytics::SeasonPassCompletedQuest{.season_id = _currentSeason ? _currentSeason->Id : "",
                                                       .season_name = _currentSeason ? _currentSeason->Title : "",
                                                       .quest_id = quest->QuestId,
                                                       .quest_text = quest->Text,
                                                       .template_id = quest->TemplateId,
                                                       .season_xp = quest->XpReward,
                                                       .repeat = quest->IsRepeatable,
                                                       .type = std::string(ToAnalyticsString(type))});
  });
}

// A link to a world's profile joins that world at once instead of showing the profile; other links
// take their usual way. One that can't be parsed is ignored.
void SeasonPassManager::OpenQuestDeeplink(const SeasonQuest& quest) {
  const auto link = DeepLinkParser::Parse(quest.Deeplink);
  if (!link) return;
  const auto command = DeepLinkProcessor::ParseCommand(*link);
  if (auto* world = command.As<RouteToWorldProfile>()) JoinWorld(world->WorldId, world->InstanceId);
  else DeepLinkProcessor::Process(*link);
}

// A second call outdates the first: a profile that comes late no longer moves the user.
void SeasonPassManager::JoinWorld(std::string worldId, std::string instanceId) {
  _joining.Run([worldId, instanceId](Newest::Turn turn) -> Task<> {
    const auto world = co_await WorldDirectoryManager::GetWorldProfileAsync(worldId);
    if (!world || !turn.IsNewest()) co_return;
    if (!instanceId.empty()) world->Info->InjectInstanceId(instanceId);
    // Compared without the instance: whoever is already in this world stays, even if the quest
    // names another instance of it.
    if (IsCurrentRoom(world->Info->Address.WithoutInstanceId())) co_return;
    ScheduleCommand(RouteToRoom{.Address = std::make_shared<RoomAddress>(world->Info->Address),
                                .LoadingInfo = std::make_shared<LoadingInfo>(LoadingInfo::Of(*world))});
  });
}

// --- Rewards

// If the answer got lost, nobody knows here whether it was claimed.
Task<> SeasonPassManager::Claim(std::string key, std::function<Task<>()> claim) {
  return _spending.Once(std::move(key), [this, claim = std::move(claim)]() -> Task<> {
    // Read when the claim really starts, not when it is asked for, so that earlier arrivals don't
    // count as its own.
    const int known = _arrivals;
    try {
      co_await claim();
    } catch (const NoAnswerException&) {
      // The load shows what became of the claim, and the caller still gets the exception. Other
      // errors pass through without a load.
      LoadCurrentSeason();
      throw;
    }
    // The claim's own answer accounts for one arrival. From 7 it makes 8 and nothing follows; a
    // push during the request makes 9, and 9 > 8 asks the servers again.
    if (_arrivals > known + 1) LoadCurrentSeason();  // what was pushed meanwhile may be newer than the answer
  });
}

Task<> SeasonPassManager::ClaimSeasonTierAsync(Ref<const SeasonSectionTier> tier) {
  return ClaimTierAsync(tier->SectionIndex, tier->Index, false);
}
// The final reward belongs to no tier. Its -1/-1 gives it a key of its own, and TierAt answers
// null, so TierClaimed carries no tier but only the final flag.
Task<> SeasonPassManager::ClaimFinalRewardAsync() { return ClaimTierAsync(-1, -1, true); }

Task<> SeasonPassManager::ClaimTierAsync(int32_t section, int32_t index, bool isFinal) {
  return Claim(fmt::format("tier {}/{}", section, index), [=, this]() -> Task<> {
    // Looked up when the claim runs. If the season is over by then, nothing is sent and the caller
    // sees an ordinary end. The Ref keeps this season alive through the wait, for the log below.
    const auto season = CurrentSeason();
    if (!season) co_return;
    WireBuilder builder;
    const auto request =
        wire::CreateClaimSeasonTierRequest(builder, builder.Text(season->Id), section, index, isFinal);
    const auto answer = co_await AskServer<wire::ClaimSeasonTierResponse>(std::move(builder), request);
    auto rewards = TakeInRewards(*answer);
    if (answer->season()) {
      auto updated = Season::Read(*answer->season());
      // Taken from the new season, so that listeners get the tier with its new collected flags,
      // and before updated is moved away.
      const auto tier = updated->TierAt(section, index);
      Store(std::move(updated), {.TierClaimed = Signals::SeasonTierUpdate{tier, isFinal}});
    } else {
      LoadCurrentSeason();
    }
    ShowRewards(std::move(rewards));
    Analytics::Log(Analytics::SeasonPassClaimedReward{
        .season_id = season->Id, .season_name = season->Title, .season_level_index = index});
  });
}

Task<> SeasonPassManager::ClaimAllTiersAsync() {
  return Claim("all tiers", [this]() -> Task<> {
    const auto season = CurrentSeason();
    if (!season) co_return;
    WireBuilder builder;
    const auto request = wire::CreateClaimAllSeasonTiersRequest(builder, builder.Text(season->Id));
    const auto answer = co_await AskServer<wire::ClaimAllSeasonTiersResponse>(std::move(builder), request);
    auto rewards = TakeInRewards(*answer);
    StoreAnswer(*answer, {.ForceUpdate = true});
    ShowRewards(std::move(rewards));
  });
}

Task<> SeasonPassManager::PurchaseTierAsync(int32_t targetTierIndex) {
  // The key doesn't contain the target, so purchases up to different tiers share it.
  return Claim("buy tiers", [this, targetTierIndex]() -> Task<> {
    const auto season = CurrentSeason();
    if (!season) co_return;
    WireBuilder builder;
    const auto request =
        wire::CreatePurchaseSeasonTierRequest(builder, builder.Text(season->Id), 0, targetTierIndex);
    const auto answer = co_await AskServer<wire::PurchaseSeasonTierResponse>(std::move(builder), request);
    auto rewards = TakeInRewards(*answer);
    StoreAnswer(*answer, {.ForceUpdate = true});
    ShowRewards(std::move(rewards));
  });
}

Task<> SeasonPassManager::ClaimFreeXpAsync(FreeXpClaimSource source) {
  return Claim("free XP", [this, source]() -> Task<> {
    const auto season = CurrentSeason();
    if (!season) co_return;
    WireBuilder builder;
    const auto request = wire::CreateClaimFreeXpRequest(builder, builder.Text(season->Id));
    const auto answer = co_await AskServer<wire::ClaimFreeXpResponse>(std::move(builder), request);
    StoreAnswer(*answer);
    const bool isThere = answer->season() != nullptr;
    // season is the one from before the claim, so a rise from 480 to 530 gives 50. The difference
    // is taken in double, since the XP is unsigned and a fall would wrap around.
    const double gained = isThere ? double(answer->season()->xp()) - season->CollectedXp : 0;
    const auto& claims = season->FreeXpClaimInfo;
    Analytics::Log(Analytics::SeasonPassFreeXPClaimed{
        .status = isThere ? "ok" : "fail",
        .source = source == FreeXpClaimSource::App ? "app" : "popover",
        .daily_instance = claims ? Saturate<int>(double(claims->CurrentClaimsToday)) : 0,
        .season_id = season->Id,
        .season_name = season->Title,
        .season_level = season->CurrentTier().Number,
        .amount = Saturate<int>(gained)});
  });
}

// --- The story

bool SeasonPassManager::IsDailyCallAvailable() const {
  // No live season, no id for a daily call, or an id without a scene all mean that there is no
  // call. The local Ref keeps the scene alive while it is looked at.
  const auto season = CurrentSeason();
  const auto* call = season ? season->FindCutscene(season->DailyCutsceneId) : nullptr;
  return call && !call->IsWatched();
}

// Takes effect here at once and only then goes to the servers. The status is kept in _seen too, so
// that Store can lay it over seasons that arrive later.
void SeasonPassManager::SendCutsceneAction(const std::string& cutsceneId, CutsceneAction action) {
  const auto status = action == CutsceneAction::Watch ? CutsceneStatus::WATCHED : CutsceneStatus::CLAIMED;
  _seen[cutsceneId] = std::max(_seen[cutsceneId], status);
  if (_currentSeason && _currentSeason->FindCutscene(cutsceneId)) {
    // Screens may hold the current season, so a copy is changed and takes its place. This doesn't
    // go through Keep: _arrivals isn't raised and no SeasonUpdated is sent.
    auto changed = std::make_shared<Season>(*_currentSeason);
    // The search can't fail, as FindCutscene has just found this id in the season that was copied.
    auto& seen = *std::ranges::find(changed->Cutscenes, cutsceneId, &Cutscene::Id);
    seen.Status = std::max(seen.Status, status);
    _currentSeason = std::move(changed);
  }
  (void)_spending.InTurn("cutscene " + cutsceneId, [cutsceneId, action] {
    // The key names the scene, so its actions share one queue. Nobody waits for the outcome, and
    // the task holds only copies, not the manager.
    return KeepAsking("SeasonPassManager.SendCutsceneAction", [=]() -> Task<> {
      WireBuilder builder;
      const auto request = wire::CreateCutsceneActionRequest(builder, builder.Text(cutsceneId), action);
      co_await AskServer<wire::CutsceneActionResponse>(std::move(builder), request);
    });
  });
}

// An introduction without a speaker counts as none, because the first speaker is what the signal
// carries. The pointer lives no longer than the season that was passed in.
static const Cutscene* FindIntroduction(const Season* season) {
  const auto* introduction = season ? season->FindCutscene(season->OnboardingCutsceneId) : nullptr;
  return introduction && !introduction->Speakers.empty() ? introduction : nullptr;
}

bool SeasonPassManager::IsIntroductionDue() const {
  const auto season = CurrentSeason();
  const auto* introduction = FindIntroduction(season.get());
  // The introduction is tested first: without a season it is null, and season isn't touched.
  return introduction && !season->IsUserOnboarded() && !_isBeingIntroduced;
}

void SeasonPassManager::PlayPhoneIntroduction() {
  const auto season = CurrentSeason();
  if (const auto* introduction = FindIntroduction(season.get())) {
    // Set before the signal, so a listener that asks IsIntroductionDue during it already gets
    // false.
    _isBeingIntroduced = true;
    Signal::Dispatch(Signals::ShowSeasonPhoneIntro{introduction->Speakers.front()});
  } else {
    Log::Warning("No onboarding cutscene or speaker found for the current season.");
  }
}

void SeasonPassManager::MarkOnboardingCompleted() {
  const auto season = CurrentSeason();
  // Without this scene in a live season there is nothing to report, and the alert stays unread.
  if (!season || !season->FindCutscene(season->OnboardingCutsceneId)) return;
  SendCutsceneAction(season->OnboardingCutsceneId, CutsceneAction::Watch);
  Indicators::Update([](auto& unseen) { unseen.ReadAlert(); });
}

// --- The telephone

bool SeasonPassManager::IsUserOnboarded() const {
  const auto season = CurrentSeason();
  // Without a live season the answer is false, although Season::IsUserOnboarded gives true for one
  // that is over. That is what takes the telephone away at the end.
  return season && season->IsUserOnboarded();
}

void SeasonPassManager::SetPhoneWanted(bool isWanted) {
  _isPhoneWanted = isWanted;
  UpdatePhone();
}

void SeasonPassManager::UpdatePhone() {
  // Worked out from both conditions each time, so it can be called after any change to the wish or
  // the season.
  const bool isShown = _isPhoneWanted && IsUserOnboarded();
  // The new state is stored before the signal goes out, and only a change is told: going from
  // hidden to shown sends one, shown to shown none.
  if (std::exchange(_showPhoneOnScreen, isShown) != isShown) {
    Signal::Dispatch(Signals::SeasonPhoneAlwaysOnScreenChanged{});
  }
}

// The caller must ask whether the telephone is shown before calling, as UpdatePhone changes just
// that; the toast is meant for those who see it disappear.
void SeasonPassManager::HandleEndOfSeason() {
  UpdatePhone();
  ScheduleCommand(ShowConfirmationToast{.Message = Strings::season_expired});
}

}  // namespace Vaziza
