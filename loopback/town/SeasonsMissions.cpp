/*
 * Keeps the missions that an account has running and those it may still begin, and answers the
 * requests to see, begin and claim from them. MissionsOf fills an account's lists from the town's
 * on first use and has EndMissions sort out what is over, so whoever goes through it sees the
 * state of now. Activate turns an offer into a running campaign, and a claimed quest adds the
 * experience that opens reward intervals. TellMission pushes a changed campaign to its account,
 * and LinkTo says which mission the account's link opens.
 */
#include "core/ObjectId.h"
#include "loopback/server/Widgets.h"
#include "loopback/town/Seasons.h"

namespace Vaziza::Loopback {

namespace user = fbs::networking::socket::user;
using flatbuffers::GetString;

// What is over is on offer again.
void Seasons::EndMissions(Missions& missions) const {
  auto& [running, offered] = missions;
  // A cycle of 7 days that began at second 1000 is over from second 605800 on, which is 1000 + 7 *
  // 24 * 3600.
  const auto isOver = [](const Json& mission) {
    return SecondsNow() >= mission["started_at"].get<int64_t>() + mission["cycle_in_days"].get<int64_t>() * 24 * 3600;
  };
  // The offers come back before the ended missions are erased below, because an ended one in
  // running is the sign that its offer is due. An offer that is listed already isn't added twice.
  for (auto& each : _town["missions"]) {
    if (!each.contains("fbs.mission.CampaignSelection")) continue;
    const auto& offer = each["fbs.mission.CampaignSelection"];
    const auto isOfIt = [&](auto& mission) { return mission["campaign_id"] == offer["campaign_id"]; };
    const bool hasEnded = std::ranges::any_of(running, [&](auto& mission) { return isOfIt(mission) && isOver(mission); });
    if (hasEnded && std::ranges::none_of(offered, isOfIt)) offered.push_back(offer);
  }
  // Works on the array inside, as std::erase_if doesn't take a Json. get_ref throws if running is
  // anything but an array.
  std::erase_if(running.get_ref<Json::array_t&>(), isOver);
}

// ada has begun a mission, all others may.
Seasons::Missions& Seasons::MissionsOf(const Account& account) {
  const auto [entry, isNew] = _missions.try_emplace(account.id);
  auto& missions = entry->second;
  for (auto& each : _town["missions"]) {
    const bool isRunning = each.contains("fbs.mission.CampaignV2");
    // Only the first look at an account fills its lists. ada takes the CampaignV2 entries and
    // passes over the selections; for everybody else it is the other way round.
    if (!isNew || isRunning != (account.username == "ada")) continue;
    if (isRunning) OpenDays(missions.running.emplace_back(each["fbs.mission.CampaignV2"]), JsonTables::Beginning() - 600);
    else missions.offered.push_back(each["fbs.mission.CampaignSelection"]);
  }
  EndMissions(missions);  // ada's began with the town
  return missions;
}

// A day's threshold delays the day after it, not the day itself. With thresholds of 24 and 48
// hours the first day opens at since, the second 24 hours and the third 72 hours after that.
// FindOpen passes over days whose start still lies ahead.
void Seasons::OpenDays(Json& campaign, int64_t since) {
  campaign["started_at"] = since;
  for (auto& day : campaign["chapters"]) {
    day["started_at"] = {{"value", since}};
    since += day["unlock_next_threshold_hours"].get<int64_t>() * 3600;
  }
}

// The town's running mission as it is in the beginning, with another outfit.
Seasons::Json Seasons::Activate(const Json& offer, const std::string& trackId) const {
  const auto track = std::ranges::find_if(offer["rewards"], [&](auto& each) { return each["id"] == trackId; });
  if (track == offer["rewards"].end()) throw Refusal{"There is no such outfit"};
  for (auto& each : _town["missions"]) {
    if (!each.contains("fbs.mission.CampaignV2")) continue;
    // A copy, so that progress and rewards of this run don't get into the town's record, from
    // which the next one is made.
    auto campaign = each["fbs.mission.CampaignV2"];
    OpenDays(campaign, SecondsNow());
    // Claims and links find a run by this id, so each run needs a fresh one.
    campaign["user_campaign_id"] = ObjectId::GenerateNewId().ToString();
    campaign["exp_collected"] = 0;
    // The one chosen track takes the place of the campaign's rewards. Its list has to run in the
    // same order as reward_intervals, because a claim pairs the two by index.
    campaign["rewards"] = *track;
    for (auto& interval : campaign["reward_intervals"]) interval["is_collected"] = false;
    for (auto& day : campaign["chapters"]) {
      for (auto& quest : day["quests"]) quest.update({{"progress_at", 0}, {"is_collected", false}});
    }
    return campaign;
  }
  throw Refusal{"There is no such mission"};
}

// A running mission goes before an offer, and with neither the link is empty. An offer is named by
// its campaign_id, as it gets a user_campaign_id only when it is activated.
std::string Seasons::LinkTo(const Missions& missions) {
  if (!missions.running.empty()) {
    return "vaziza://missions?usercampaignid=" + missions.running[0]["user_campaign_id"].get<std::string>();
  }
  if (missions.offered.empty()) return {};
  return "vaziza://missions?id=" + missions.offered[0]["campaign_id"].get<std::string>();
}

// In each running mission this finishes the first chapter that still has a quest below its
// progress_max. The chapter's start moves to now, so that it is open even if its time had not
// come. is_collected stays as it was: the rewards still have to be claimed.
void Seasons::EndMissionDay(const Account& account) {
  for (auto& campaign : MissionsOf(account).running) {
    const auto day = std::ranges::find_if(campaign["chapters"], [](auto& chapter) {
      return std::ranges::any_of(chapter["quests"], [](auto& quest) { return quest.value("progress_at", 0) < quest["progress_max"]; });
    });
    if (day == campaign["chapters"].end()) continue;
    (*day)["started_at"] = {{"value", SecondsNow()}};
    for (auto& quest : (*day)["quests"]) quest["progress_at"] = quest["progress_max"];
    TellMission(account, campaign);
  }
}

void Seasons::TellMission(const Account& account, const Json& campaign) {
  const auto bytes = _tables.Write("fbs.mission.CampaignV2", campaign);
  _server.PushTo(account, [&](Call& call) {
    return user::CreateCampaignV2UpdatedEvent(call.out, call.Embed<fbs::mission::CampaignV2>(bytes));
  });
}

void Seasons::AnswerMissions() {
  _server.BeginWith([this](Call& call) {
    // A finished FlatBuffer can't simply take more fields, so the metadata is built in a call of
    // its own, read back as Json, completed and written anew into the real answer. own has to live
    // until the reading is done, because written points into its buffer.
    Call own{call.server, call.account};
    own.out.Finish(own.Metadata());
    const auto* written = flatbuffers::GetRoot<fbs::user::UserSessionMetadata>(own.out.GetBufferPointer());
    auto metadata = _tables.Read(written, "fbs.user.UserSessionMetadata");
    const auto& missions = MissionsOf(*call.account);
    metadata["campaigns_v2"] = missions.running;
    metadata["available_campaigns"] = missions.offered;
    call.account->missionsLink = LinkTo(missions);
    return call.Embed<fbs::user::UserSessionMetadata>(_tables.Write("fbs.user.UserSessionMetadata", metadata));
  });
  _server.Answer([this](Call& call, const user::GetCampaignInfoRequest& request) {
    std::vector<flatbuffers::Offset<fbs::mission::CampaignRewards>> tracks;
    for (auto& each : _town["missions"]) {
      if (!each.contains("fbs.mission.CampaignSelection")) continue;
      const auto& offer = each["fbs.mission.CampaignSelection"];
      if (offer["campaign_id"] != GetString(request.campaign_id())) continue;
      // track is a copy, so what this account has collected doesn't get into the town's offer. If
      // 3 of 8 intervals are collected in a running campaign with the same track, rewards_replaced
      // is 3.
      for (auto track : offer["rewards"]) {
        for (auto& campaign : MissionsOf(*call.account).running) {  // what somebody has of it already
          if (campaign["rewards"]["id"] != track["id"]) continue;
          track["rewards_replaced"] = std::ranges::count_if(
              campaign["reward_intervals"], [](auto& interval) { return interval.value("is_collected", false); });
        }
        tracks.push_back(call.Embed<fbs::mission::CampaignRewards>(_tables.Write("fbs.mission.CampaignRewards", track)));
      }
    }
    return user::CreateGetCampaignInfoResponse(call.out, call.out.CreateVector(tracks));
  });
  _server.Answer([this](Call& call, const user::ActivateCampaignRequest& request) {
    auto& missions = MissionsOf(*call.account);
    auto& [running, offered] = missions;
    // An unknown offer or outfit is refused while both lists are still whole. The offer is erased
    // only after Activate has read it, and the link is made from the lists as they are after that.
    const auto offer = std::ranges::find_if(
        offered, [&](auto& each) { return each["campaign_id"] == GetString(request.campaign_id()); });
    if (offer == offered.end()) throw Refusal{"That mission is over"};
    running.push_back(Activate(*offer, GetString(request.campaign_rewards_id())));
    offered.erase(offer);
    call.account->missionsLink = LinkTo(missions);
    TellWidgets(_server, *call.account);
    const auto bytes = _tables.Write("fbs.mission.CampaignV2", running.back());
    return user::CreateActivateCampaignResponse(call.out, call.Embed<fbs::mission::CampaignV2>(bytes));
  });
  _server.Answer([this](Call& call, const user::ClaimQuestV2Request& request) {
    auto& running = MissionsOf(*call.account).running;
    const auto found = std::ranges::find_if(
        running, [&](auto& each) { return each["user_campaign_id"] == GetString(request.user_campaign_id()); });
    // A missing index becomes -1, which as size_t is the largest number there is, and so fails the
    // range checks below like one that is too high.
    const auto indexOf = [](const fbs::misc::NullableInt* index) { return size_t(index ? index->value() : -1); };
    const size_t chapter = indexOf(request.chapter_idx()), index = indexOf(request.quest_idx());
    if (found == running.end() || chapter >= (*found)["chapters"].size() ||
        index >= (*found)["chapters"][chapter]["quests"].size()) {
      throw Refusal{"There is no such quest"};
    }
    auto& campaign = *found;
    auto& quest = campaign["chapters"][chapter]["quests"][index];
    if (quest.value("is_collected", false) || quest.value("progress_at", 0) < quest.value("progress_max", 0)) {
      throw Refusal{"There is nothing to claim"};
    }
    quest["is_collected"] = true;
    const int collected = campaign["exp_collected"].get<int>() + quest.value("exp_reward", 0);
    campaign["exp_collected"] = collected;
    std::vector<Goods> goods;
    // One quest may open several intervals. With 40 collected before and 20 for the quest,
    // collected is 60: thresholds of 50 and 60 open, 80 stays shut. The mark on an interval keeps
    // it from paying again with the next claim.
    for (size_t i = 0; i < campaign["reward_intervals"].size(); ++i) {
      auto& interval = campaign["reward_intervals"][i];
      if (interval.value("is_collected", false) || interval["exp_threshold"] > collected) continue;
      interval["is_collected"] = true;
      for (auto& reward : campaign["rewards"]["rewards"][i]["rewards"]) goods.emplace_back(reward);
    }
    Exchange(*call.account, "did a mission's quest", {.gets = goods});
    const auto bytes = _tables.Write("fbs.mission.CampaignV2", campaign);
    // The caller gets the campaign with the response; the same bytes go out as an event through
    // PushElsewhere.
    _server.PushElsewhere(call, [&](Call& other) {
      return user::CreateCampaignV2UpdatedEvent(other.out, other.Embed<fbs::mission::CampaignV2>(bytes));
    });
    return user::CreateClaimQuestV2Response(call.out, call.Embed<fbs::mission::CampaignV2>(bytes));
  });
}

}  // namespace Vaziza::Loopback
