/*
 * Answers what accounts do in the room of the running event: pranks, gifts, scavenging and votes.
 * A handler in AnswerRoom takes the price through UseEnergy or Exchange; where tickets are to be
 * had, Win then turns a base number into them, hands out the tiers that were passed and builds the
 * shared part of the answer. What changes lies in the account's Standing, while the event's JSON
 * is only read and gives the starting values. Orders and pairs are worked out from counters in the
 * Standing, so a handler must read them before it moves a counter on. TellElsewhere sends the
 * event to the user's other devices.
 */
#include "engine/Random.h"
#include "loopback/town/Events.h"

// What one does in the room of an event: pranks, donations, votes.
namespace Vaziza::Loopback {

namespace events = fbs::networking::socket::events;
using flatbuffers::GetString;

namespace {

constexpr auto RoomTable = "fbs.events.EventRoomInfo";
// Stages of a prank run from 0 to 13 and then start over. A vote brings 7 tickets and one more for
// each step of the combo, before boosts.
constexpr int Stages = 14, VotesBase = 7;
constexpr std::array<std::pair<double, double>, 2> Marks{{{1.3, 2.7}, {2.6, 3.5}}};  // on which those stand who are voted on

// Servers count the depth from the other end.
void Place(nlohmann::json& avatar, double x, double z) {
  // FlatBuffers keeps the kind of a union in a field of its own, so position_type has to go along
  // with position.
  avatar["position_type"] = "geometry_Vec3";
  avatar["position"] = {{"x", x}, {"y", 0}, {"z", z}};
}

}  // namespace

// --- What an action takes and brings

void Events::UseEnergy(Account& account) {
  auto& standing = Of(account);
  const auto& energy = Running()[EventTable]["event_wallet"]["energy"];
  const int now = CountEnergy(standing);
  // Refuses before anything is changed, so whoever is too tired keeps their standing as it was.
  if (now < 1) throw Refusal{"One is too tired for that"};
  const auto period = std::chrono::seconds(energy["seconds_per_increase"].get<int64_t>());
  const auto time = Clock::Current().UtcNow();
  // A full store starts its period now. Otherwise the part of a period that has passed is kept:
  // with 300 seconds for each and 700 since the last count, 700 % 300 leaves 100, so the next one
  // is due in 200 seconds, not in 300. The energy set below is the one counted for this time, so
  // the two must change together.
  standing.energySince = now >= energy["max"] ? time : time - (time - standing.energySince) % period;
  standing.energy = now - 1;
}

// Gives the index of the first theme that has begun and is not over. A starts_in of 0 has begun
// and an ends_in of 0 is over, so of two themes that follow each other without a gap just one fits
// at the change. In a gap it refuses.
int Events::RunningTheme() const {
  const auto& themes = Running()[EventTable]["themes"];
  for (int i = 0; i < int(themes.size()); ++i) {
    const auto now = Now({{"starts_in", themes[size_t(i)]["starts_in"]}, {"ends_in", themes[size_t(i)]["ends_in"]}});
    if (now["starts_in"] <= 0 && now["ends_in"] > 0) return i;
  }
  throw Refusal{"Nothing goes on just now"};
}

// Of lucky tokens, and of the best things that one could also give away.
double Events::BoostOf(Account& account) {
  constexpr int64_t most = 20, mostLucky = 4;
  const int index = RunningTheme();
  const auto& event = Running()[EventTable];
  const auto& theme = event["themes"][size_t(index)];
  double boost = BoostOf(Of(account), index, false).value("current", 1.0);
  // Things count where this flag is missing, too; it takes an explicit false to leave it at the
  // boost from lucky tokens.
  if (theme.contains(Json::json_pointer("/type_theme/item_boosts_for_judging")) &&
      !theme["type_theme"]["item_boosts_for_judging"]) {
    return boost;
  }
  auto items = theme.value("item_boosts", Json::array());
  // The best come first because places are limited: 20 for ordinary things and 4 for lucky ones,
  // counted apart. With 15 free things of 0.5 and 10 of 0.2, the first take 15 places and the
  // second the 5 that are left, which adds 7.5 and 1.
  std::sort(items.begin(), items.end(), [](auto& a, auto& b) { return a["boost"] > b["boost"]; });
  int64_t left = most, leftLucky = mostLucky;
  for (auto& item : items) {
    const std::string id = item["item_id"];
    const auto lucky = event.value("lucky_gacha_item_ids", Json::array());
    auto& places = std::ranges::count(lucky, Json(id)) > 0 ? leftLucky : left;
    const auto count = std::min(CountFree(account, _belongings.ItemOf(id)), places);
    places -= count;
    boost += double(count) * item["boost"].get<double>();
  }
  return boost;
}

// Adds tickets to the standing and returns the fields that the answers to pranks, gifts and votes
// share. A base of 0 wins nothing but still fills them in, and no boost counts as 1.
nlohmann::json Events::Win(Account& account, double base, std::optional<double> boost, int times) {
  auto& standing = Of(account);
  const int64_t before = RankOf(account, standing.tickets)["rank"];
  const double party = standing.partyEndsAt > Clock::Current().UtcNow() ? 1 + standing.partyBonus : 1;
  // Rounds up, but takes off 0.001 first, because 100 * 1.1 comes out a hair above 110 and would
  // otherwise bring 111. The doubling of a helper comes after the rounding: 7.2 becomes 8 and then
  // 16, not 15.
  const auto won = times * int64_t(std::ceil(base * party * boost.value_or(1) - 0.001));
  // A tier is paid when this win crosses it: from 95 tickets, a win of 10 passes the one at 100,
  // and a large win may pass several. It has to run before the tickets are added below, or none
  // would seem to be crossed.
  for (auto& entry : Running()["tiers"].value("participation", Json::array())) {
    const auto& tier = entry["fbs.events.TierReward"];
    const int64_t needed = tier["min"];
    if (standing.tickets < needed && standing.tickets + won >= needed) Reward(account, tier, fmt::to_string(needed), int(needed));
  }
  standing.tickets += won;
  standing.won += won;
  // Asked again now that the tickets are in: from rank 12 to 9 makes 3 advanced. After a rank of 0
  // no advance is reported.
  const int64_t rank = RankOf(account, standing.tickets)["rank"];
  return {{"tickets_won", won}, {"tickets", standing.tickets}, {"rank", rank}, {"ranks_advanced", before > 0 ? before - rank : 0},
          {"event_wallet", WalletOf(account)}};
}

// --- Who is there, and for what

std::set<std::string> Events::HostsIn(const std::string& roomId) const {
  std::set<std::string> hosts;
  if (!IsIn(roomId)) return hosts;
  const auto& content = (*_running)[RoomTable]["content"];
  for (auto name : {"judge_bot", "entry_bot", "track_a_bot", "track_b_bot"}) {
    if (content.contains(name)) hosts.insert(content[name]["user_id"]);
  }
  const auto now = Clock::Current().UtcNow();
  // One account with a bonus visitor is enough, as the room is shared, although RoomFor shows the
  // visitor just to the accounts whose own time still runs.
  if (std::ranges::any_of(_standings, [&](auto& each) { return each.second.bonusEndsAt > now; })) {
    hosts.insert((*_running)["bonus"]["fbs.avatar.Avatar"]["user_id"]);
  }
  return hosts;
}

bool Events::IsVotedOnIn(const std::string& roomId, const std::string& username) const {
  if (!IsIn(roomId)) return false;
  const auto isThey = [&](auto& entry) { return entry["username"] == username; };
  return std::ranges::any_of(_running->value("votes", Json::array()), [&](auto& pair) { return std::ranges::any_of(pair, isThey); });
}

bool Events::HidesContestants(const std::string& roomId, double x, double z) const {
  constexpr double shoulders = 1.2, depth = 2.6;
  if (!IsIn(roomId) || Running()["kind"] != "style") return false;
  return std::ranges::any_of(Marks, [&](auto& mark) {  // as it is seen: from left to right, from the back to the front
    // The sum x + z tells left from right, the difference x - z the depth. The first mark has a
    // sum of 4 and a difference of -1.4: somebody at (2, 2) has 4 and 0, so 0 aside and 1.4 in
    // depth, and hides it; at (4, 0) the depth is 5.4, and they do not.
    return std::abs((x + z) - (mark.first + mark.second)) < shoulders && (x - z) - (mark.first - mark.second) < depth;
  });
}

// Works on a copy of the event's room and writes over it what this account has reached. Where the
// standing has no stage or combo yet, the value from the event's data stays.
nlohmann::json Events::RoomFor(Account& account) {
  auto room = Running()[RoomTable];
  auto& content = room["content"];
  const auto& standing = Of(account);
  const auto& kind = Running()["kind"];
  if (kind == "prank") {
    content["stage_ix"] = standing.stage.value_or(content["stage_ix"].get<int>());
    content["next_prank_chance"] = ChanceAt(content["stage_ix"]);
  } else if (kind == "style") {
    content["combo_streak"] = standing.combo.value_or(content["combo_streak"].get<int>());
    content["current_base_tickets"] = VotesBase + content["combo_streak"].get<int>();
    Place(content["judge_bot"], 5, 2.8);
    Place(content["entry_bot"], 6.5, 2.5);
  } else if (kind == "donate") {
    Place(content["track_a_bot"], 3, 3);
    Place(content["track_b_bot"], 6, 3);
    content["track_a_next_order"] = OrderOf(account, 0);
    content["track_b_next_order"] = OrderOf(account, 1);
    if (standing.bonusEndsAt > Clock::Current().UtcNow()) {
      content["bonus_bot"] = Running()["bonus"]["fbs.avatar.Avatar"];
      Place(content["bonus_bot"], 5, 4);
      content["bonus_bot_next_order"] = OrderOf(account, 2);
    }
  }
  return room;
}

// In percent: 70 at stage 0, 50 at stage 4, and from stage 10 on it stays at 20.
int Events::ChanceAt(int stage) { return std::max(20, 70 - 5 * stage); }

// Each wants more than the one before.
nlohmann::json Events::OrderOf(Account& account, int track) {
  if (track == 2) {
    auto order = Running()["bonus"]["fbs.events.donate.DonateOrder"];
    order["expires_in"] = SecondsTo(Of(account).bonusEndsAt);
    return order;
  }
  constexpr const char* things[] = {"carrot", "spoon", "tin_of_tuna", "wellington"};
  const int given = Of(account).given[size_t(track)];
  Json order = Running()[RoomTable]["content"][track == 0 ? "track_a_next_order" : "track_b_next_order"];
  if (given == 0) return order;
  // What is wanted follows from the number of gifts alone, so asking twice gives the same order
  // and nothing has to be stored. After one gift the first track wants 2 spoons and the second 3
  // wellingtons, each for 6 tickets more than its first order and one level up, where 10 is the
  // highest.
  order["collectible_id"] = things[size_t(given + 2 * track) % std::size(things)];
  order["amount"] = 1 + (given + track) % 3;
  order["tickets"] = order["tickets"].get<int>() + 6 * given;
  order["level"] = std::min(order["level"].get<int>() + given, 10);
  return order;
}

void Events::AnswerRoom() {
  _server.Answer([this](Call& call, const events::GetEventRoomInfoRequest& request) {
    if (Running()[EventTable].value("room_codename", "") != GetString(request.code_name())) throw Refusal{"Nothing goes on there"};
    return Tell<events::GetEventRoomInfoResponse>(call, {{"event_room_info", RoomFor(*call.account)}});
  });
  _server.Answer([this](Call& call, const events::prank::PrankRequest& request) {
    using enum events::prank::PrankHelperType;
    const auto& event = Find(request.event_id());
    auto& standing = Of(*call.account);
    const auto& stages = event[RoomTable]["content"]["stage_tickets"];
    const int stage = standing.stage.value_or(event[RoomTable]["content"]["stage_ix"].get<int>());
    const auto helper = request.helper_type();
    // Comes before the helper is paid for, so that somebody too tired does not lose one.
    UseEnergy(*call.account);
    if (helper != NONE) {
      const auto id = helper == SuccessHelper ? "stage_success_helper" : "stage_tickets_helper";
      Exchange(*call.account, "helped with a prank", {.pays = {EventGoods(id)}});
    }
    const bool success = helper == SuccessHelper || Engine::RandomIndex(100) < ChanceAt(stage);
    Json answer;
    if (success) {
      // The bonus goes by the streak before this prank: the 3 one starts with give 1.3 times the
      // tickets. Where the list has fewer entries than there are stages, its last one serves for
      // the rest.
      const double base = stages[std::min(size_t(stage), stages.size() - 1)].get<double>() * (1 + StreakBonus(standing));
      answer = Win(*call.account, base, BoostOf(*call.account), helper == TicketHelper ? 2 : 1);
    } else {
      answer = Win(*call.account, 0, 1);
    }
    // Success at stage 13 leads back to 0; being caught costs one stage, but never goes below 0.
    // The chance in the answer is that of the new stage.
    standing.stage = success ? (stage + 1) % Stages : std::max(stage - 1, 0);
    standing.streak = success ? standing.streak + 1 : 0;
    Remark(*call.account, success ? "passed" : "caught");
    answer.update({{"success", success}, {"stage_ix", *standing.stage}, {"next_prank_chance", ChanceAt(*standing.stage)},
                   {"current_streak", standing.streak}, {"current_streak_bonus", StreakBonus(standing)}});
    return Tell<events::prank::PrankResponse>(call, answer);
  });
  _server.Answer([this](Call& call, const events::donate::DonateRequest& request) {
    const auto& event = Find(request.event_id());
    auto& standing = Of(*call.account);
    const int track = int(request.track());
    const bool isBonus = track == 2;
    const auto now = Clock::Current().UtcNow();
    if (event["kind"] != "donate" || track > 2 || (isBonus && standing.bonusEndsAt <= now)) {
      throw Refusal{"Nobody wants anything"};
    }
    // Taken before the gift is counted below, since OrderOf would then already give the next one.
    const auto order = OrderOf(*call.account, track);
    using enum events::donate::DonateHelperType;
    const auto helper = request.helper_type();
    // A helper is paid in place of the thing itself, and the bonus visitor takes two of them.
    const auto paid = helper == NONE ? EventGoods(order["collectible_id"], order["amount"])
                                     : EventGoods(helper == SuccessHelper ? "stage_success_helper" : "stage_tickets_helper",
                                                   isBonus ? 2 : 1);
    Exchange(*call.account, "gave something for the pot",
             {.pays = {paid}, .gets = {{Goods::Type::LuckyTokens, order["lucky_tokens"]}}});
    // The bonus order brings its tickets without the theme's boost; Win still applies a running
    // party.
    auto answer = Win(*call.account, order["tickets"], isBonus ? std::nullopt : std::optional(BoostOf(*call.account)),
                      helper == TicketHelper ? 2 : 1);
    const auto& bots = event[RoomTable]["content"];
    const auto& bot = isBonus ? event["bonus"]["fbs.avatar.Avatar"] : bots[track == 0 ? "track_a_bot" : "track_b_bot"];
    Remark(*call.account, bot["user_id"]);
    ++standing.given[size_t(track)];
    if (isBonus) standing.bonusEndsAt = {};
    const auto room = RoomFor(*call.account);
    const auto& content = room["content"];
    if (!isBonus) {
      answer["next_bot"] = content[track == 0 ? "track_a_bot" : "track_b_bot"];
      answer["next_order"] = OrderOf(*call.account, track);
      // After every second gift to the two tracks together, such as one to each, the bonus visitor
      // comes, unless one is there already. Gifts to the visitor lie in given[2] and do not count
      // here.
      if (standing.bonusEndsAt <= now && (standing.given[0] + standing.given[1]) % 2 == 0) {
        const int patience = event["bonus"]["fbs.events.donate.DonateOrder"]["expires_in"];
        standing.bonusEndsAt = now + std::chrono::seconds(patience);
        // The room has to be built again: the copy above was made before bonusEndsAt was set and
        // has no bonus_bot in it.
        answer["bonus_bot"] = RoomFor(*call.account)["content"]["bonus_bot"];
        answer["bonus_bot_next_order"] = OrderOf(*call.account, 2);
      }
    }
    return Tell<events::donate::DonateResponse>(call, answer);
  });
  _server.Answer([this](Call& call, const events::donate::ScavengeRequest& request) {
    const auto& event = Find(request.event_id());
    UseEnergy(*call.account);
    // Picks what one of the two tracks wants at the moment, so what is found can be given away at
    // once.
    const std::string id = OrderOf(*call.account, Engine::RandomIndex(2))["collectible_id"];
    const int count = 1 + Engine::RandomIndex(2);
    Exchange(*call.account, "found something in a pocket", {.gets = {EventGoods(id, count)}});
    const auto& known = event[EventTable]["collectibles"];
    // The event's list has to hold whatever OrderOf can ask for, its four things included, as name
    // and picture are taken from there.
    const auto& item = *std::ranges::find_if(known, [&](auto& each) { return each["id"] == id; });
    return Tell<events::donate::ScavengeResponse>(
        call, {{"rewards", Json::array({{{"id", id}, {"type", "Collectible"}, {"amount", count}, {"text", item["name"]},
                                         {"image_url", item["image_url"]}}})},
               {"event_wallet", WalletOf(*call.account)}});
  });
  _server.Answer([this](Call& call, const events::style::GetContestantsRequest& request) {
    Find(request.event_id());
    return Tell<events::style::GetContestantsResponse>(call, PairOf(Of(*call.account).votes));
  });
  _server.Answer([this](Call& call, const events::style::JudgeContestantsRequest& request) {
    const auto& event = Find(request.event_id());
    auto& standing = Of(*call.account);
    if (event["kind"] != "style") throw Refusal{"Nobody can be voted on"};
    // Must pick the pair in the same way as PairOf, so that the vote is counted for those who were
    // shown.
    const auto& pair = event["votes"][size_t(standing.votes) % event["votes"].size()];
    const auto entry = [&](int i) { return pair[size_t(i)]["fbs.events.style.StyleContestant"]["entry_id"]; };
    const int first = pair[0]["share"], second = pair[1]["share"];
    const bool usesGlasses = request.use_magic_glasses();
    if (!usesGlasses && entry(0) != request.chosen_entry_id() && entry(1) != request.chosen_entry_id()) {
      throw Refusal{"Somebody else stands there by now"};
    }
    UseEnergy(*call.account);
    if (usesGlasses) Exchange(*call.account, "looked through the glasses", {.pays = {EventGoods("magic_glasses")}});
    const bool choseFirst = entry(0) == request.chosen_entry_id();
    // At equal shares either choice is right. A wrong one still wins tickets below, but sets the
    // combo back to 0: with a combo of 3 this vote has a base of 10, and the next one 11 or 7.
    const bool isRight = usesGlasses || (choseFirst ? first >= second : second >= first);
    const int combo = standing.combo.value_or(event[RoomTable]["content"]["combo_streak"].get<int>());
    auto answer = Win(*call.account, VotesBase + combo, BoostOf(*call.account));
    standing.combo = isRight ? combo + 1 : 0;
    ++standing.votes;
    answer.update({{"previous_username_a", pair[0]["username"]}, {"previous_pct_a", first},
                   {"previous_username_b", pair[1]["username"]}, {"previous_pct_b", second},
                   {"contestant_a_is_winner", first >= second}, {"combo", *standing.combo},
                   {"current_base_tickets", VotesBase + *standing.combo}});
    // The counter has moved on by now, so the answer tells how the last pair did and brings the
    // next one along.
    answer.update(PairOf(standing.votes));
    return Tell<events::style::JudgeContestantsResponse>(call, answer);
  });
}

// Other devices of the same user know what is left.
void Events::TellElsewhere() {
  const auto after = [this]<class... Request>(std::type_identity<Request>...) {
    (_server.Watch([this](Call& call, const Request&) {
      // A purchase in the shop can also come while no event runs, and then there is none to send.
      if (!_running) return;
      _server.PushElsewhere(call, [&](Call& other) {
        const auto event = _tables.Write(EventTable, EventFor(*call.account));
        return events::CreateEventUpdatedEvent(other.out, other.Embed<fbs::events::Event>(event));
      });
    }), ...);
  };
  using std::type_identity;
  after(type_identity<events::prank::PrankRequest>(), type_identity<events::donate::DonateRequest>(),
        type_identity<events::donate::ScavengeRequest>(), type_identity<events::style::JudgeContestantsRequest>(),
        type_identity<events::style::SubmitOutfitRequest>(), type_identity<events::style::IncrementEntryLuckyTokenBoostRequest>(),
        type_identity<events::IncrementLuckyTokenBoostRequest>(), type_identity<events::RefillEnergyRequest>(),
        type_identity<fbs::networking::socket::shop::BuyItemCollectionOfferRequestV2>());
}

// They come towards whoever looks, and stand before all others.
nlohmann::json Events::PairOf(int number) const {
  const auto& votes = Running().value("votes", Json::array());
  if (votes.empty()) throw Refusal{"Nobody can be voted on"};
  const auto& pair = votes[size_t(number) % votes.size()];
  Json answer;
  for (int i = 0; i < 2; ++i) {
    auto contestant = pair[size_t(i)]["fbs.events.style.StyleContestant"];
    const auto [x, z] = Marks[size_t(i)];
    // They start 1.5 short of their mark in depth: the first walks from (1.3, 1.2) to (1.3, 2.7).
    contestant["start_pos"] = {{"x", x}, {"y", 0}, {"z", z - 1.5}};
    contestant["end_pos"] = {{"x", x}, {"y", 0}, {"z", z}};
    answer[i == 0 ? "contestant_a" : "contestant_b"] = std::move(contestant);
  }
  return answer;
}

}  // namespace Vaziza::Loopback
