/*
 * Turns what accounts do into progress of their season and mission quests. Note compares a deed
 * with the town's steps and hands each one that fits to the server as a happening. The handler set
 * by LetStep remembers the thing and calls Step, which raises the count, pushes the quest or its
 * campaign and may show a notice. FindOpen decides for all of them whether a quest can still move
 * on.
 */
#include "loopback/town/Seasons.h"

// What users do, and how far that takes them.
namespace Vaziza::Loopback {

namespace season = fbs::networking::socket::user::season;

static constexpr auto StepDeed = "one step further";

// The detail is the Json text that Note makes. A thing is remembered together with its quest, so
// that Note passes over it the next time; an empty thing isn't, and such deeds may count again and
// again.
void Seasons::LetStep() {
  _server.LetHappen(StepDeed, [this](auto& detail) {
    const auto step = Json::parse(detail);
    const auto* who = _server.FindAccount(&Account::id, step.at("who").template get<std::string>());
    if (!who) return;
    const std::string quest = step.at("quest"), thing = step.at("thing");
    if (!thing.empty()) Of(*who).counted.insert(quest + thing);
    Step(*who, quest);
  });
}

// The handler holds this, so it is replaced before the object is gone.
Seasons::~Seasons() { _server.LetHappen(StepDeed, nullptr); }

void Seasons::Note(const Account& who, std::string_view deed, std::string_view room, std::string_view thing) {
  if (!who.record.empty()) return;  // they live here
  for (auto& step : _town["steps"]) {
    if (step["by"] != deed || (step.contains("room") && step["room"] != room)) continue;
    const std::string quest = step["quest_id"];
    if (!FindOpen(who, quest).record || Of(who).counted.contains(quest + std::string(thing))) continue;
    _server.Happen(StepDeed, Json{{"who", who.id}, {"quest", quest}, {"thing", thing}}.dump());
  }
}

// The pointers lead into the stored records, so what Step changes through them stays. Story goes
// before daily and both before missions, and the first match wins. A repeatable quest remains open
// after it is done.
Seasons::Quest Seasons::FindOpen(const Account& account, const std::string& id) {
  const auto isIt = [&](auto& quest) {
    const bool isDone = quest.value("progress_at", 0) >= quest.value("progress_max", 0);
    return quest["quest_id"] == id && (!isDone || quest.value("repeatable", false));
  };
  if (HasSeason(account)) {
    auto& player = Of(account);
    const auto passed = AgeOf(player);
    const Json::json_pointer start("/starts_in/value");
    for (auto group : {"story", "daily"}) {
      for (auto& quest : player.requests[group]["quests"]) {
        if (isIt(quest) && quest.value(start, int64_t(0)) <= passed) return {&quest};
      }
    }
  }
  const Json::json_pointer start("/started_at/value");
  for (auto& campaign : MissionsOf(account).running) {
    for (auto& day : campaign["chapters"]) {
      if (day.value(start, int64_t(0)) > SecondsNow()) continue;
      for (auto& quest : day["quests"]) {
        if (isIt(quest)) return {&quest, &campaign};
      }
    }
  }
  return {};
}

void Seasons::Step(const Account& account, const std::string& id) {
  const auto [quest, campaign] = FindOpen(account, id);
  if (!quest) return;
  const int progress = quest->value("progress_at", 0) + 1;
  (*quest)["progress_at"] = progress;
  // Counts whole rounds: with a progress_max of 3, the seventh step gives 7 / 3 = 2.
  if (quest->value("repeatable", false)) (*quest)["num_of_repeatable_to_claim"] = progress / quest->value("progress_max", 1);
  if (campaign || KnowsPhone(Of(account))) Notice(account, *quest, campaign);
  if (campaign) return TellMission(account, *campaign);
  const auto bytes = _tables.Write("fbs.season.SeasonQuest", *quest);
  _server.PushTo(account, [&](Call& call) {
    return season::CreateSeasonQuestUpdatedEvent(call.out, call.Embed<fbs::season::SeasonQuest>(bytes));
  });
}

// Of several steps in a row one sees the first, and that all is done; of what clothes do by themselves, only that.
void Seasons::Notice(const Account& account, const Json& quest, const Json* campaign) {
  constexpr std::chrono::minutes pause(10);
  const int progress = quest["progress_at"], all = quest["progress_max"];
  const bool isWorn = std::ranges::any_of(_town["steps"], [&](auto& step) {
    return step["quest_id"] == quest["quest_id"] && step["by"] == "yellow";
  });
  const auto now = Clock::Current().UtcNow();
  // A new entry starts at the clock's zero, so the first step gets through. With 5 to do and steps
  // at 12:00, 12:04 and 12:11, the first and the third are shown, because a notice that is held
  // back doesn't move last.
  auto& last = _noticed[account.id + quest["quest_id"].get<std::string>()];
  if (!account.wantsNotices || (progress < all && (isWorn || now < last + pause))) return;
  last = now;
  Json notice{{"identifier", "quest"}, {"title", quest["text"]}};
  if (campaign) {
    notice["message"] = fmt::format("{}/{}", progress, all);
    notice["deeplink_url"] = "vaziza://missions?usercampaignid=" + campaign->at("user_campaign_id").get<std::string>();
  } else {  // of which the client knows how far it is
    notice["deeplink_url"] = "vaziza://quests?id=" + quest["quest_id"].get<std::string>();
  }
  const auto bytes = _tables.Write("fbs.inbox.InAppNotification", notice);
  _server.PushTo(account, [&](Call& call) {
    return fbs::networking::socket::inbox::CreateInAppNotificationEvent(
        call.out, call.Embed<fbs::inbox::InAppNotification>(bytes));
  });
}

void Seasons::Advance(const Account& account) {
  if (!HasSeason(account)) return;
  for (auto group : {"daily", "story"}) {
    for (auto& quest : Of(account).requests[group]["quests"]) {
      const std::string id = quest["quest_id"];
      // One step for the first open quest, then it ends. A repeatable one would stay open for good
      // and keep those behind it from their turn.
      if (!quest.value("repeatable", false) && FindOpen(account, id).record) return Step(account, id);
    }
  }
}

}  // namespace Vaziza::Loopback
