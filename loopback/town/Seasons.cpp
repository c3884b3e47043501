/*
 * Keeps each account's progress through a season, and hands out what its tiers and requests bring.
 * Begin copies the season and the requests from _town into a Player, and from then on that copy is
 * what changes. Handlers reach it through Of, which first starts a new season or a new day if one
 * is due, or through Playing, which also refuses a season that is over. Claims collect goods and
 * mark them as taken, pass them to Exchange, and then write the season, the items and the wallet,
 * so that the answer shows the new state. All xp goes through Gain, which keeps the count of final
 * rewards in step.
 */
#include "loopback/town/Seasons.h"

#include "loopback/town/Age.h"

namespace Vaziza::Loopback {

namespace season = fbs::networking::socket::user::season;
using flatbuffers::GetString;
using std::chrono::seconds;

Seasons::Seasons(Server& server, const Rooms& rooms, Belongings& belongings)
    : _server(server), _belongings(belongings), _town(Json::parse(rooms.Read("town", "season.json"))) {
  // Begin copies from _town, so it has to be complete before the handlers are registered and a
  // first player can be made.
  JsonTables::Refresh(_town);
  CompleteAddresses(_town, server);
  AnswerSeason();
  AnswerRequests();
  AnswerMissions();
  LetStep();
}

// --- How far everybody is

static void Forget(nlohmann::json& group) {
  // Only the progress goes; the text, goal and rewards of a quest stay. A collected one can be
  // earned again after this.
  for (auto& quest : group["quests"]) {
    quest.update({{"progress_at", 0}, {"num_of_repeatable_to_claim", 0}, {"is_collected", false}});
  }
}

// Brings the player up to date before anybody reads it. A season that expires after 600 seconds is
// still returned at 630, though Playing refuses it by then, and at 661 the next one begins. Begin
// assigns to the same Player, so a reference to it stays good, but pointers into its season or
// requests don't outlast the call.
Seasons::Player& Seasons::Of(const Account& account) {
  auto [entry, isNew] = _players.try_emplace(account.id);
  auto& player = entry->second;
  constexpr int pause = 60;  // between two seasons
  if (isNew || AgeOf(player) > player.season["expires_in"].get<int64_t>() + pause) Begin(player, account);
  const auto today = std::chrono::floor<std::chrono::days>(Clock::Current().UtcNow());
  // exchange stores the new day and gives back the old one, so the daily things are cleared once a
  // day. Days change at midnight UTC.
  if (std::exchange(player.today, today) != today) {
    Forget(player.requests["daily"]);
    std::erase_if(player.counted, [](auto& each) { return each.starts_with("daily"); });
    player.season["free_xp_claim_info"].update({{"current_claims_today", 0}, {"next_claim_at", 0}});
  }
  ChooseCall(player);
  return player;
}

// CLAIMED doesn't count here, so somebody who didn't watch a cutscene is still taken not to know
// the telephone.
bool Seasons::KnowsPhone(const Player& player) {
  return std::ranges::any_of(player.season["cutscenes"], [](auto& cutscene) { return cutscene["status"] == "WATCHED"; });
}

void Seasons::Begin(Player& player, const Account& account) {
  // Round and knewPhone have to be read before player is assigned anew below. In the first round
  // season is still null and has no cutscenes, which is why round is tested first.
  const int round = player.round;
  // Whoever comes in a season's last minutes is called without an introduction.
  const bool knewPhone = round > 0 && KnowsPhone(player);
  // Fields that aren't named here go back to their defaults, so the counted things and the claimed
  // finals of the last season are dropped.
  player = {.since = Clock::Current().UtcNow(),
            .season = _town["seasons"][0]["fbs.season.Season"],
            .requests = _town["requests"][0]["fbs.networking.socket.user.season.GetSeasonQuestsResponse"],
            .round = round + 1};
  // Without this, Of would take the first day for a new one and wipe the daily progress and claims
  // that the season has just been given.
  player.today = std::chrono::floor<std::chrono::days>(player.since);
  // An old account keeps the progress that the file gives it in its first season. New accounts and
  // later seasons start from nothing.
  if (account.isNew || round > 0) {
    for (auto group : {"story", "daily"}) Forget(player.requests[group]);
  }
  auto& first = player.requests["story"]["quests"][0];
  // A quest at its maximum counts as done, so its reward can be claimed at once. In the first
  // season this always happens, because knewPhone is false then.
  if (!knewPhone) first["progress_at"] = first["progress_max"];  // with it the telephone is explained
  auto& own = player.season;
  // The second season of "s1" is "s1-2". As the ids differ, Playing can refuse a claim that was
  // meant for the season before.
  if (round > 0) own["id"] = fmt::format("{}-{}", own["id"].get<std::string>(), round + 1);
  Json how = Json::object();
  for (auto& each : _town["accounts"]) {
    if (each["account"] == account.username) how = each;
  }
  if (round > 0) how = Json::object();  // how far somebody is, is told of the first one
  own["has_premium"] = how.value("premium", false);
  auto& brings = own["premium_pass"]["rewards"] = Json::array();  // all along the way
  for (auto& section : own["sections"]) {
    for (auto& tier : section["tiers"]) {
      for (auto& reward : tier.value("premium_rewards", Json::array())) brings.push_back(reward);
    }
  }
  own["free_xp_claim_info"]["current_claims_today"] = how.value("claims", 0);
  own["xp"] = 0;
  // Whoever starts without xp finds the first tier's basic rewards unclaimed, whatever the file
  // says.
  if (!how.value("xp", 0)) own["sections"][0]["tiers"][0]["basic_collected"] = false;
  Gain(player, how.value("xp", int64_t(0)));
  // Leaves at most two final rewards to claim at the start. If the xp is enough for five, three
  // count as claimed already, and the second Gain works out the two that remain.
  player.finalsClaimed = std::max<int64_t>(own["num_of_final_to_claim"].get<int64_t>() - 2, 0);
  Gain(player, 0);
  for (auto& cutscene : own["cutscenes"]) {
    const bool isOnboarding = cutscene["id"] == own["onboarding_cutscene_id"];
    // Whoever knew the telephone has the introduction marked as watched again, so KnowsPhone still
    // holds when the next season begins.
    const bool isWatched = isOnboarding && (knewPhone || how.value("watched", false));
    cutscene["status"] = isWatched ? "WATCHED" : "UNLOCKED";
  }
}

Seasons::Player& Seasons::Playing(const Account& account, std::string_view seasonId) {
  // This comes before Of, so that no player is made for an account without a season.
  if (!HasSeason(account)) throw Refusal{"There is no season"};
  auto& player = Of(account);
  if (player.season["id"] != seasonId || AgeOf(player) > player.season["expires_in"].get<int64_t>()) {
    throw Refusal{"That season is over"};
  }
  return player;
}

// Adds xp within the range of uint32_t and counts the final rewards anew; with 0 it just counts.
// They start after the last tier: if that is at 1000 and one comes every 200 xp, 1450 xp has
// reached two, and with one claimed there is one left. Below the last tier there are none.
void Seasons::Gain(Player& player, int64_t xp) {
  auto& own = player.season;
  const int64_t most = std::numeric_limits<uint32_t>::max();
  const int64_t now = std::clamp<int64_t>(own["xp"].get<int64_t>() + xp, 0, most);
  own["xp"] = now;
  const int64_t last = own["sections"].back()["tiers"].back().value("min_xp", int64_t(0));
  const int64_t reached = now < last ? 0 : (now - last) / own["final_reward_repeat_xp"].get<int64_t>();
  own["num_of_final_to_claim"] = std::max<int64_t>(reached - player.finalsClaimed, 0);
}

// --- What they get

std::vector<Goods> Seasons::TakeRewards(Player& player, Json& tier) {
  // Gives nothing if the tier isn't reached or was emptied before. Both kinds are marked
  // separately, so somebody who took the basic rewards and gets the premium pass later can still
  // claim the others. The marks are set before goods change hands, so a caller whose exchange can
  // fail has to work on a copy.
  std::vector<Goods> goods;
  if (player.season["xp"] < tier.value("min_xp", int64_t(0))) return goods;
  for (auto kind : {"basic", "premium"}) {
    const auto rewards = fmt::format("{}_rewards", kind), collected = fmt::format("{}_collected", kind);
    const bool isOpen = kind == std::string_view("basic") || player.season["has_premium"] == true;
    if (!isOpen || !tier.contains(rewards) || tier.value(collected, false)) continue;
    for (auto& reward : tier[rewards]) goods.emplace_back(reward);
    tier[collected] = true;
  }
  return goods;
}

std::vector<Goods> Seasons::TakeFinalRewards(Player& player) {
  std::vector<Goods> goods;
  const auto count = player.season["num_of_final_to_claim"].get<int64_t>();
  if (count == 0) return goods;
  for (auto& reward : player.season["final_rewards"]) goods.push_back(Goods(reward).Times(count));
  // Raising finalsClaimed first lets Gain bring the number still to claim down to 0, so a second
  // claim finds nothing.
  player.finalsClaimed += count;
  Gain(player, 0);
  return goods;
}

Seasons::SeasonTable Seasons::WriteSeason(Call& call, const Player& player) {
  // Age works on a copy. The stored times have to go on counting from the season's beginning,
  // because Of and Playing compare expires_in with the age.
  auto now = player.season;
  Age(now, AgeOf(player));
  return call.Embed<fbs::season::Season>(_tables.Write("fbs.season.Season", now));
}

void Seasons::AnswerSeason() {
  _server.Answer([this](Call& call, const season::GetSeasonRequest&) {
    if (!HasSeason(*call.account)) return season::CreateGetSeasonResponse(call.out);
    // Of and not Playing, so the season can still be seen in the pause after its end.
    return season::CreateGetSeasonResponse(call.out, WriteSeason(call, Of(*call.account)));
  });
  _server.Answer([this](Call& call, const season::ClaimSeasonTierRequest& request) {
    auto& player = Playing(*call.account, GetString(request.season_id()));
    std::vector<Goods> goods;
    if (request.is_final()) {
      goods = TakeFinalRewards(player);
    } else {
      auto& sections = player.season["sections"];
      // As size_t a negative index becomes huge, and the check of the range refuses it too.
      const auto section = size_t(request.section_index()), tier = size_t(request.tier_index());
      if (section >= sections.size() || tier >= sections[section]["tiers"].size()) throw Refusal{"There is no such tier"};
      goods = TakeRewards(player, sections[section]["tiers"][tier]);
    }
    if (goods.empty()) throw Refusal{"There is nothing to claim"};
    Exchange(*call.account, "reached a tier", {.gets = goods});
    const auto own = WriteSeason(call, player);
    const auto items = _belongings.Write(call, goods);
    return season::CreateClaimSeasonTierResponse(call.out, own, items, call.Wallet());
  });
  _server.Answer([this](Call& call, const season::ClaimAllSeasonTiersRequest& request) {
    auto& player = Playing(*call.account, GetString(request.season_id()));
    // Unlike the claim of a single tier, this doesn't refuse if there is nothing to take.
    auto goods = TakeFinalRewards(player);
    for (auto& section : player.season["sections"]) {
      for (auto& tier : section["tiers"]) {
        for (auto& each : TakeRewards(player, tier)) goods.push_back(each);
      }
    }
    Exchange(*call.account, "reached all tiers", {.gets = goods});
    const auto own = WriteSeason(call, player);
    const auto items = _belongings.Write(call, goods);
    return season::CreateClaimAllSeasonTiersResponse(call.out, own, items, call.Wallet());
  });
  _server.Answer([this](Call& call, const season::PurchaseSeasonTierRequest& request) {
    auto& player = Playing(*call.account, GetString(request.season_id()));
    std::vector<Json*> bought;
    int64_t xp = player.season["xp"];
    int index = 0;
    for (auto& section : player.season["sections"]) {
      for (auto& tier : section["tiers"]) {
        // The index runs through all sections and also counts tiers that are skipped. With tiers
        // at 0, 100, 200 and 300, 150 xp and target 3, the last two are bought: twice the cost,
        // and xp rises to 300.
        if (index++ > request.target_tier_index() || tier.value("min_xp", int64_t(0)) <= player.season["xp"]) continue;
        bought.push_back(&tier);
        xp = tier["min_xp"];
      }
    }
    if (bought.empty()) throw Refusal{"You are there already"};
    auto changed = player;  // unless it can't be paid
    Gain(changed, xp - player.season["xp"].get<int64_t>());
    Deal deal{.pays = {Goods(player.season["tier_purchase_cost"]).Times(std::ssize(bought))}};
    for (auto& section : changed.season["sections"]) {
      for (auto& tier : section["tiers"]) {
        // player still has the old xp here. Tiers reached before the purchase are left to be
        // claimed on their own, and for those beyond the new xp TakeRewards gives nothing.
        if (tier.value("min_xp", int64_t(0)) <= player.season["xp"]) continue;
        for (auto& each : TakeRewards(changed, tier)) deal.gets.push_back(each);
      }
    }
    Exchange(*call.account, "bought tiers", deal);
    player = std::move(changed);
    const auto own = WriteSeason(call, player);
    const auto items = _belongings.Write(call, deal.gets);
    return season::CreatePurchaseSeasonTierResponse(call.out, own, items, call.Wallet());
  });
  _server.Answer([this](Call& call, const season::ClaimFreeXpRequest& request) {
    auto& player = Playing(*call.account, GetString(request.season_id()));
    auto& info = player.season["free_xp_claim_info"];
    const auto now = SecondsNow();
    const int claimed = info["current_claims_today"];
    // One second of grace: with the next claim at 1000, 999 will do and 998 won't.
    if (claimed >= info["max_claims_per_day"] || info.value("next_claim_at", int64_t(0)) > now + 1) {
      throw Refusal{"Come back later"};
    }
    info["current_claims_today"] = claimed + 1;
    info["next_claim_at"] = now + _town["free_xp"][0]["every"].get<int>();
    Gain(player, _town["free_xp"][0]["xp"]);
    return season::CreateClaimFreeXpResponse(call.out, WriteSeason(call, player));
  });
  _server.Answer([this](Call& call, const season::CutsceneActionRequest& request) {
    if (!HasSeason(*call.account)) throw Refusal{"There is no season"};
    for (auto& cutscene : Of(*call.account).season["cutscenes"]) {
      // What has been watched stays so, whatever is asked afterwards. An unknown id changes
      // nothing and is answered all the same.
      if (cutscene["id"] != GetString(request.cutscene_id()) || cutscene["status"] == "WATCHED") continue;
      cutscene["status"] = request.action() == fbs::room::story::CutsceneAction::Watch ? "WATCHED" : "CLAIMED";
    }
    return season::CreateCutsceneActionResponse(call.out);
  });
  // Registers one watcher for each type of request that is passed. type_identity carries the type
  // as an argument, so no request has to be made for it.
  const auto tellElsewhere = [this]<class... Request>(std::type_identity<Request>...) {
    (_server.Watch([this](Call& call, const Request&) {
      _server.PushElsewhere(call, [&](Call& other) {
        return season::CreateSeasonUpdatedEvent(other.out, WriteSeason(other, Of(*call.account)));
      });
    }), ...);
  };
  using std::type_identity;
  tellElsewhere(type_identity<season::ClaimSeasonTierRequest>(), type_identity<season::ClaimAllSeasonTiersRequest>(),
                type_identity<season::PurchaseSeasonTierRequest>(), type_identity<season::ClaimFreeXpRequest>(),
                type_identity<season::CutsceneActionRequest>(), type_identity<season::ClaimSeasonQuestRequest>());
}

// --- What Ruby asks for

flatbuffers::Offset<fbs::season::QuestGroup> Seasons::WriteRequests(Call& call, const Player& player,
                                                                    const char* group) {
  auto now = player.requests[group];
  // What is still to come isn't told yet, but when it is.
  std::erase_if(now["quests"].get_ref<Json::array_t&>(), [&](auto& quest) {
    const auto start = quest.value(Json::json_pointer("/starts_in/value"), int64_t(0));
    if (start <= AgeOf(player)) return false;
    now["resets_in"] = std::min(now.value("resets_in", start), start);
    return true;
  });
  // The times of the daily group run from the start of the day, those of the story from the start
  // of the season.
  Age(now, group == std::string_view("daily") ? SecondsSince(player.today) : AgeOf(player));
  return call.Embed<fbs::season::QuestGroup>(_tables.Write("fbs.season.QuestGroup", now));
}

void Seasons::AnswerRequests() {
  _server.Answer([this](Call& call, const season::GetSeasonQuestsRequest& request) {
    auto& player = Playing(*call.account, GetString(request.season_id()));
    const auto story = WriteRequests(call, player, "story"), daily = WriteRequests(call, player, "daily");
    return season::CreateGetSeasonQuestsResponse(call.out, story, daily, player.requests.value("has_new", false));
  });
  _server.Answer([this](Call& call, const season::GetSeasonQuestRequest& request) {
    for (auto group : {"story", "daily"}) {
      for (auto& quest : Of(*call.account).requests[group]["quests"]) {
        if (quest["quest_id"] != GetString(request.quest_id())) continue;
        const auto bytes = _tables.Write("fbs.season.SeasonQuest", quest);
        return season::CreateGetSeasonQuestResponse(call.out, call.Embed<fbs::season::SeasonQuest>(bytes));
      }
    }
    throw Refusal{"Nobody asks for that any more"};
  });
  _server.Answer([this](Call& call, const season::ClaimSeasonQuestRequest& request) {
    // The id is the player's own, so what Playing can still refuse is a season that has run out,
    // or an account without one.
    const auto id = Of(*call.account).season["id"].get<std::string>();
    auto& player = Playing(*call.account, id);
    Json* found = nullptr;
    for (auto group : {"story", "daily"}) {
      for (auto& quest : player.requests[group]["quests"]) {
        if (quest["quest_id"] == GetString(request.quest_id())) found = &quest;
      }
    }
    if (!found) throw Refusal{"Nobody asks for that any more"};
    auto& quest = *found;
    const bool isDone = quest.value("progress_at", 0) >= quest.value("progress_max", 0);
    int64_t times = isDone && !quest.value("is_collected", false) ? 1 : 0;
    // A repeatable quest goes by its count and not by its progress. With 3 to claim and an
    // xp_reward of 50, each reward is given three times, and 150 xp with it.
    if (quest.value("repeatable", false)) times = quest.value("num_of_repeatable_to_claim", 0);
    if (times == 0) throw Refusal{"That isn't done yet"};
    std::vector<Goods> goods;
    for (auto& reward : quest.value("rewards", Json::array())) goods.push_back(Goods(reward).Times(times));
    Exchange(*call.account, "did what was asked", {.gets = goods});
    if (quest.value("repeatable", false)) {
      quest["num_of_repeatable_to_claim"] = 0;
      quest["progress_at"] = 0;
    } else {
      quest["is_collected"] = true;
    }
    Gain(player, quest["xp_reward"].get<int64_t>() * times);
    // Written after the quest is marked, so the account's other clients see it as claimed.
    const auto bytes = _tables.Write("fbs.season.SeasonQuest", quest);
    _server.PushElsewhere(call, [&](Call& other) {
      return season::CreateSeasonQuestUpdatedEvent(other.out, other.Embed<fbs::season::SeasonQuest>(bytes));
    });
    const auto own = WriteSeason(call, player);
    const auto story = WriteRequests(call, player, "story"), daily = WriteRequests(call, player, "daily");
    const auto items = _belongings.Write(call, goods);
    return season::CreateClaimSeasonQuestResponse(call.out, own, story, daily, items, call.Wallet());
  });
}

// --- What happens when the server is told so

void Seasons::Tell(const Account& account) {
  _server.PushTo(account, [&](Call& call) {
    return season::CreateSeasonUpdatedEvent(call.out, WriteSeason(call, Of(account)));
  });
}

void Seasons::GiveXp(const Account& account, int64_t xp) {
  if (!HasSeason(account)) return;
  // If the old season and its pause are over, Of begins the next one first, and the xp counts for
  // that.
  Gain(Of(account), xp);
  Tell(account);
}

void Seasons::BeginAnew(const Account& account) {
  if (!HasSeason(account)) return;
  auto& player = Of(account);
  // Of has made at least a first season by now, so this is a later round: it gets a new id and
  // starts with no xp.
  Begin(player, account);
  // From here on Gain counts the final rewards from the last tier of the sections that are left.
  player.season["sections"].erase(player.season["sections"].size() - 1);
  Tell(account);
}

}  // namespace Vaziza::Loopback
