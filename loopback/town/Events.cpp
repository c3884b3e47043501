/*
 * Runs the town's events in turn and keeps, for each guest of the running one, a standing with
 * tickets, energy, boosts and looks. Live ends an event and starts the next through Begin, whose
 * deed reaches SetRunning; that rewards ranks, switches the event and clears the standings. Of
 * makes a standing when one is first needed, so even reading an event may deal out goods. The
 * answers here check with Find that the running event is meant, then combine its JSON with the
 * account's standing. Votes and energy need no timer: they are worked out from the time passed.
 */
#include "loopback/town/Events.h"

#include "core/ObjectId.h"

namespace Vaziza::Loopback {

namespace events = fbs::networking::socket::events;
using flatbuffers::GetString;

namespace {

constexpr auto InfoTable = "fbs.events.EventInfo";
constexpr size_t RanksPerPage = 50;
// The constructor registers a handler under each of these names, Happen sets it off by the same
// name, and the destructor lets it go.
constexpr auto EventDeed = "event", GuestDeed = "guest of the event", TapeDeed = "on the tape";

Goods LuckyTokens(int64_t amount) { return {Goods::Type::LuckyTokens, amount}; }

}  // namespace

// Rounds up, so that something with 0.2 seconds left still counts as 1, and gives 0 for a time
// that is past.
int64_t SecondsTo(Clock::Utc time) {
  const auto left = std::chrono::ceil<std::chrono::seconds>(time - Clock::Current().UtcNow()).count();
  return std::max<int64_t>(left, 0);
}

Events::Events(Server& server, const Rooms& rooms, Belongings& belongings, Crews& crews)
    : _server(server), _belongings(belongings), _crews(crews) {
  _events = Json::parse(rooms.Read("town", "events.json"))["events"];
  CompleteAddresses(_events, server);
  for (auto& event : _events) {  // they are at somebody's place, which goes by its id
    auto& address = event[InfoTable]["address"];
    // IsIn compares this with a room's id, so it has to be the id of the place and not its code
    // name.
    event[EventTable]["room_codename"] = address["id"];
    address.erase("code_name");
  }
  server.BeginWith([this](Call& call) {
    // An offset of 0 leaves the event out. EventFor enters an account that has no standing yet, so
    // signing in during an event makes somebody its guest.
    const auto event = _running ? call.Embed<fbs::events::Event>(_tables.Write(EventTable, EventFor(*call.account))) : 0;
    return fbs::events::CreateEventSessionMetadata(call.out, event);
  });
  server.LetHappen(EventDeed, [this](auto& kind) { SetRunning(kind); });
  server.LetHappen(GuestDeed, [this](auto& id) {
    // The deed carries no more than an id, so the account is looked up here. An unknown id, or a
    // deed while no event is running, changes nothing.
    auto* account = _server.FindAccount(&Account::id, id);
    if (account && _running) Welcome(*account);
  });
  server.LetHappen(TapeDeed, [this](auto& id) {
    constexpr int base = 10;
    auto* account = _server.FindAccount(&Account::id, id);
    if (!account || !_running) return;
    UseEnergy(*account);
    Win(*account, base, BoostOf(*account));
  });
  AnswerReaders();
  AnswerBuyers();
  AnswerRoom();
  TellElsewhere();
}

Events::~Events() {
  // The greeting and the three deeds hold this object, so the greeting is replaced by one without
  // an event and the deeds are dropped.
  _server.BeginWith([](Call& call) { return fbs::events::CreateEventSessionMetadata(call.out); });
  for (auto deed : {EventDeed, GuestDeed, TapeDeed}) _server.LetHappen(deed, nullptr);
}

void Events::Begin(const std::string& kind) {
  // Who hosts the old event has to be found before the deed, since afterwards _running points to
  // another event or to none.
  const auto hosts = _running ? HostsIn((*_running)[EventTable].value("room_codename", "")) : std::set<std::string>();
  _server.Happen(EventDeed, kind);
  OnChange(hosts);
  // This comes last, because the view that is sent is built from the new event, and building it
  // also enters as guests those who had no standing.
  for (auto* account : _server.SignedIn()) Tell(*account);
}

void Events::Tell(Account& account) {
  _server.PushTo(account, [&](Call& call) {
    const auto event = _running ? call.Embed<fbs::events::Event>(_tables.Write(EventTable, EventFor(account))) : 0;
    return events::CreateEventUpdatedEvent(call.out, event);
  });
}

bool Events::IsIn(const std::string& roomId) const {
  return _running && (*_running)[EventTable].value("room_codename", "") == roomId;
}

std::string Events::RulesIn(const std::string& roomId) const {
  // IsIn is false while nothing is running, so Running can't throw here.
  return IsIn(roomId) ? Running().value("says", Json::object()).value("hi", "") : "";
}

void Events::Hear(const Account& who, const std::string& roomId) {
  // Speaking in the room counts only in the studio event, and only for accounts whose record is
  // empty.
  if (!IsIn(roomId) || Running()["kind"] != "studio" || !who.record.empty()) return;
  auto& account = *_server.FindAccount(&Account::id, who.id);
  // What they say costs energy, so without a whole unit of it nothing is taped. The deed does the
  // change and Tell then sends the new wallet and tickets.
  if (CountEnergy(Of(account)) < 1) return;
  _server.Happen(TapeDeed, account.id);
  Tell(account);
}

// Needs a running event, since Running throws without one. The texts lie under "says", then the
// occasion, then the speaker; an occasion with no texts stays silent.
void Events::Remark(const Account& to, const std::string& on) const {
  const auto remarks = Running().value("says", Json::object()).value(on, Json::object());
  for (auto& [speaker, text] : remarks.items()) OnRemark(to, speaker, text);
}

void Events::Live() {
  if (!_takeTurns) return;
  constexpr std::chrono::hours pause(1);
  const auto now = Clock::Current().UtcNow();
  // Nobody waits for the day of a clock that was ahead. Before the town was new, it is this one that is wrong.
  const bool wasAhead = _since > now + std::chrono::days(1) && SecondsNow() >= JsonTables::Beginning();
  // While an event runs this becomes its planned end. Otherwise it stays the moment the last one
  // was ended, from which the pause is counted.
  auto over = _since;
  if (_running) {
    over += std::chrono::seconds((*_running)[EventTable]["ends_in"]);
    if (now < over && !wasAhead) return;
    // This sets _since to now, but over keeps the planned end. An event begun at 10:00 for two
    // hours and first looked at again at 15:00 was over at 12:00, so its pause has passed and the
    // next begins in this same call.
    Begin("");
  }
  const bool isTime = now >= over + pause || wasAhead;  // the server may have been off for days
  // _next may stand one past the last event, and the remainder brings it back to the first: with
  // three events, 3 % 3 is 0.
  if (isTime) Begin(_events[_next % _events.size()]["kind"]);
}

void Events::SetRunning(const std::string& kind) {
  const auto found = std::ranges::find_if(_events, [&](auto& event) { return event["kind"] == kind; });
  // An empty kind means that no event shall run, so only a kind that has a name must be found.
  if (found == _events.end() && !kind.empty()) throw Refusal{"There is no such event"};
  // Has to happen while _running and the standings are still those of the event that ends, as the
  // ranks are worked out from both.
  if (_running && kind.empty()) RewardRanks();
  _running = kind.empty() ? nullptr : &*found;
  if (_running) _next = size_t(found - _events.begin()) + 1;
  _since = Clock::Current().UtcNow();
  // Standings belong to one event. The next time somebody's is needed, Of makes a new one.
  _standings.clear();
}

// What somebody gets for a rank, or for so many tickets.
void Events::Reward(Account& account, const Json& tier, const std::string& goal, std::optional<int> tickets) {
  std::vector<Goods> rewards;
  for (auto& item : tier["rewards"]) rewards.emplace_back(item);
  Exchange(account, "did well in an event", {.gets = rewards});
  const auto event = _server.InLanguageOf(account, Running()[EventTable]["title"].get<std::string>());
  _server.PushTo(account, [&](Call& call) {
    const auto title = call.Text(event + ": " + goal);  // "... reached"
    // Without a number of tickets the offset is 0 and the field is left out, which is the case for
    // ranks.
    const auto reached = tickets ? fbs::misc::CreateNullableInt(call.out, *tickets) : 0;
    return events::CreateReceivedEventRewardsEvent(call.out, title, reached, _belongings.Write(call, rewards));
  });
}

// Goes through all tiers instead of stopping at the first that fits, so a rank that lies in two of
// them is rewarded for both. Both ends belong to a tier: min 1 and max 3 take in ranks 1, 2 and 3.
// Tells whether there was anything, for the news.
bool Events::RewardRank(Account& account, const char* tiers, int64_t rank, const std::string& crew) {
  bool isRewarded = false;
  for (auto& entry : Running()["tiers"].value(tiers, Json::array())) {
    const auto& tier = entry["fbs.events.TierReward"];
    if (rank < tier["min"] || rank > tier["max"]) continue;
    constexpr auto fromTheLeft = "\u200E";  // also where the title is read from the right
    Reward(account, tier, fmt::format("{}{}{}#{}", crew, crew.empty() ? "" : " ", fromTheLeft, rank));
    isRewarded = true;
  }
  return isRewarded;
}

void Events::RewardRanks() {
  const auto ranks = CrewRanks();
  for (auto& [id, standing] : _standings) {
    auto* account = _server.FindAccount(&Account::id, id);
    // Tickets that somebody merely started with earn nothing: they must have won some or submitted
    // a look. The crew's reward below depends on that too.
    if (!account || (standing.won == 0 && standing.submitted.empty())) continue;
    bool hasWon = standing.won > 0 && RewardRank(*account, "user", RankOf(*account, standing.tickets)["rank"]);
    // The |= always calls RewardRank. With || a reward for the first rank would keep the others
    // from being given.
    if (!standing.submitted.empty()) hasWon |= RewardRank(*account, "entry", RankOf(*account, CountEntryTickets(standing))["rank"]);
    if (const auto crew = CrewRankOf(*account); !crew.is_null()) {
      hasWon |= RewardRank(*account, "crew", crew["rank"], crew["crew"]["name"]);
    }
    if (!hasWon) continue;
    Json news{{"id", ObjectId::GenerateNewId().ToString()}, {"user", {{"id", id}}}, {"type", "Deeplink"},
              {"deeplink_metadata", {{"title", "The event is over. What you have won is yours now."},
                                     {"deeplink_url", "vaziza://closet"},
                                     {"image_url", Running()[EventTable]["hud_image_url"]}}}};
    account->news.insert(account->news.begin(), std::move(news));  // for those who were away
  }
  const auto& event = Running()[EventTable];
  const auto tickets = Tickets();
  for (auto& team : _crews.Teams()) {
    std::map<std::string, int64_t> shares;
    for (auto& [id, count] : tickets) {
      // Only members who have an entry in the ticket table get a share in the note; the others are
      // left out and not put down with 0.
      if (team.members.contains(id)) shares[id] = count;
    }
    // CrewRanks makes a row for each team that Teams returns, so this one's row is among them.
    const auto rank = std::ranges::find_if(ranks, [&](auto& each) { return each["crew"]["id"] == team.Id(); });
    _crews.Note(team.Id(), {{"event_id", event["event_id"]}, {"event_title", event["title"]}, {"rank", (*rank)["rank"]},
                            {"tickets", (*rank)["tickets"]}, {"icon_url", event["hud_image_url"]}}, shares);
  }
}

// --- What there is, and how somebody stands

const nlohmann::json& Events::Running() const {
  // Throwing here spares the callers a check of their own: a request that comes when nothing is
  // running ends as a refusal.
  if (!_running) throw Refusal{"There is no event"};
  return *_running;
}

// A client may still show an event that has ended. Comparing the key keeps its request from
// changing the standing in the one that runs now.
const nlohmann::json& Events::Find(const flatbuffers::String* id) const {
  if (Running()["key"] != GetString(id)) throw Refusal{"That event is over"};
  return *_running;
}

// The deed leads to Welcome, which puts the standing in place before at looks it up. It needs a
// running event, as the deed does nothing without one.
Events::Standing& Events::Of(Account& account) {
  if (!_standings.contains(account.id)) _server.Happen(GuestDeed, account.id);
  return _standings.at(account.id);
}

void Events::Welcome(Account& account) {
  auto& standing = _standings[account.id];
  const auto& event = Running()[EventTable];
  const auto& info = Running()[InfoTable];
  // Accounts that aren't new begin with the tickets the event's table gives them, so they seem to
  // have taken part already; new ones don't get these.
  if (!account.isNew) {
    standing.tickets = info.value("current_tickets", 0);
    standing.entryTickets = info.value("current_entry_tickets", 0);
  } else {
    standing.stage = standing.combo = standing.streak = 0;
  }
  // Newcomers don't hear in their first minute that something is full again.
  standing.energy = event["event_wallet"]["energy"][account.isNew ? "max" : "amount"];
  standing.energySince = Clock::Current().UtcNow();
  // What is there from another event stays, and is made up to what this one begins with.
  Deal start;
  const auto add = [&](Goods goods) {
    // Takes off what the account has free already. If the event begins with 5 and they have 2,
    // they get 3; with 7 they get nothing and keep their 7.
    goods.amount -= std::min(CountFree(account, goods), goods.amount);
    if (goods.amount > 0) start.gets.push_back(std::move(goods));
  };
  add(LuckyTokens(event["event_wallet"]["lucky_tokens"]));
  for (auto& item : event["collectibles"]) add(EventGoods(item["id"], item.value("owned_amount", 0)));
  Exchange(account, "came to the event", start);
}

// The first look at a theme's boost copies it from the event's table into the standing. From then
// on purchases change that copy, and the table stays the same for everybody else. A theme without
// a boost gives null.
nlohmann::json& Events::BoostOf(Standing& standing, int theme, bool isForEntry) const {
  const auto& themes = Running()[EventTable]["themes"];
  if (theme < 0 || theme >= int(themes.size())) throw Refusal{"There is no such theme"};
  const auto [entry, isNew] = standing.boosts.try_emplace({theme, isForEntry});
  if (isNew) {
    const auto& table = themes[size_t(theme)];
    entry->second = isForEntry ? table.value(Json::json_pointer("/type_theme/entry_ltb"), Json()) : table.value("ltb", Json());
  }
  return entry->second;
}

// Who has submitted a look is voted on from then on, by everybody in town once.
int64_t Events::CountNewVotes(const Standing& standing) const {
  constexpr std::chrono::seconds pause(15);
  constexpr int64_t all = 250;
  if (standing.submitted.empty()) return 0;
  // One vote for each full 15 seconds, and no more than 250 in all: 100 seconds bring 6 votes, but
  // with 248 judges counted already only 2.
  return std::clamp<int64_t>((Clock::Current().UtcNow() - standing.judgedSince) / pause, 0, all - standing.judges);
}

int64_t Events::CountEntryTickets(const Standing& standing) const {
  constexpr double base = 8;
  const auto votes = CountNewVotes(standing);
  // Also covers a standing without looks, whose votes are 0, so that rbegin below has something to
  // point to.
  if (votes == 0) return standing.entryTickets;
  // The looks are ordered by theme, so the boost is that of the highest theme index, whichever
  // look came last.
  const auto& [theme, look] = *standing.submitted.rbegin();
  const auto boost = standing.boosts.find({theme, true});
  const double factor = boost != standing.boosts.end() && boost->second.is_object() ? boost->second.value("current", 1.0) : 1;
  // Rounded up for each vote and not for the sum: with a boost of 1.3 a vote is worth 10.4, so 11,
  // and 6 votes bring 66.
  return standing.entryTickets + votes * int64_t(std::ceil(base * factor));
}

// Books the votes so far at the present boost. The order matters: the tickets depend on judges and
// judgedSince, and the number of new votes on judgedSince, so each is read before it is
// overwritten.
void Events::CountVotes(Standing& standing) {
  standing.entryTickets = CountEntryTickets(standing);
  standing.judges += CountNewVotes(standing);
  standing.judgedSince = Clock::Current().UtcNow();
}

int Events::CountEnergy(const Standing& standing) const {
  const auto& energy = Running()[EventTable]["event_wallet"]["energy"];
  const int64_t age = std::chrono::floor<std::chrono::seconds>(Clock::Current().UtcNow() - standing.energySince).count();
  const int64_t grown = standing.energy + age / energy["seconds_per_increase"].get<int64_t>();
  // Growth stops at the maximum, but energy that was above it is kept. With 3 units, 600 seconds
  // for each and a maximum of 10, 1500 seconds make 5; somebody with 12 stays at 12. The outer max
  // also keeps a clock set back from taking energy away.
  return std::max(standing.energy, int(std::min(grown, energy["max"].get<int64_t>())));
}

nlohmann::json Events::EnergyOf(const Standing& standing) const {
  auto energy = Running()[EventTable]["event_wallet"]["energy"];
  const int64_t age = std::chrono::floor<std::chrono::seconds>(Clock::Current().UtcNow() - standing.energySince).count();
  const int64_t period = energy["seconds_per_increase"];
  energy["amount"] = CountEnergy(standing);
  // Lies between 1 and the whole period: with 600 seconds for a unit and an age of 1500 it is 300,
  // and exactly at an increase it is 600 again.
  energy["next_increment_in"] = period - age % period;
  return energy;
}

nlohmann::json Events::WalletOf(Account& account) {
  const auto& standing = Of(account);
  // The 0 is of no account; the goods only say what kind is to be counted.
  return {{"lucky_tokens", CountFree(account, LuckyTokens(0))}, {"energy", EnergyOf(standing)}};
}

// Times in the table are counted from the beginning of the event. This takes its age off each
// number whose name ends in "_in", however deep: an ends_in of 7200 is 5400 after half an hour.
// The result may be negative for what is past.
nlohmann::json Events::Now(Json value) const {
  const int64_t age = std::chrono::floor<std::chrono::seconds>(Clock::Current().UtcNow() - _since).count();
  const std::function<void(Json&)> grow = [&](Json& part) {
    for (auto& [name, each] : part.items()) {
      if (name.ends_with("_in") && each.is_number()) each = each.get<int64_t>() - age;
      else if (each.is_structured()) grow(each);
    }
  };
  if (value.is_structured()) grow(value);
  return value;
}

// Works on a copy of the event's table and fills in what differs between accounts, so the shared
// table keeps its first values and times are never shortened twice.
nlohmann::json Events::EventFor(Account& account) {
  auto& standing = Of(account);
  auto event = Running()[EventTable];
  // Now goes by names, so a bare number has to be wrapped in an object under its own name to be
  // changed.
  for (auto name : {"starts_in", "ends_in"}) event[name] = Now({{name, event[name]}})[name];
  event["event_wallet"] = WalletOf(account);
  for (auto& item : event["collectibles"]) item["owned_amount"] = CountFree(account, EventGoods(item["id"]));
  event["party_time_seconds_remaining"] = SecondsTo(standing.partyEndsAt);
  event["party_time_bonus"] = standing.partyBonus;
  if (Running()["kind"] == "prank") {
    event["content"].update({{"current_streak", standing.streak}, {"current_streak_bonus", StreakBonus(standing)}});
  }
  // The index has to keep step with the themes, because boosts and submitted looks are stored
  // under it.
  for (int i = 0; auto& theme : event["themes"]) {
    for (auto name : {"starts_in", "ends_in"}) theme[name] = Now({{name, theme[name]}})[name];
    if (theme.contains("ltb")) theme["ltb"] = BoostOf(standing, i, false);
    if (theme.contains(Json::json_pointer("/type_theme/entry_ltb"))) {
      theme["type_theme"]["entry_ltb"] = BoostOf(standing, i, true);
      if (standing.submitted.contains(i)) theme["type_theme"]["submission"] = standing.submitted[i];
    }
    ++i;
  }
  return event;
}

nlohmann::json Events::RankOf(Account& account, int64_t tickets) const {
  Call copy{_server};
  // Users can be written only as flatbuffers, so one goes into a buffer of its own and is read
  // back as JSON from there. Finish has to come before GetRoot, which needs the root offset.
  copy.out.Finish(copy.User(account));
  // Counts only those with strictly more, so equals share a place: among 500, 300 and 100 somebody
  // with 300 is second. Without tickets the rank is 0, which stands for none.
  const auto better = std::ranges::count_if(Running()["ranks"], [&](auto& rank) { return rank["tickets"] > tickets; });
  return {{"user", _tables.Read(flatbuffers::GetRoot<fbs::user::User>(copy.out.GetBufferPointer()), "fbs.user.User")},
          {"rank", tickets > 0 ? better + 1 : 0},
          {"tickets", tickets}};
}

std::map<std::string, int64_t> Events::Tickets() const {
  std::map<std::string, int64_t> tickets;
  for (auto& rank : Running()["ranks"]) tickets[rank["user_id"]] = rank["tickets"];
  // Comes after the table's ranks on purpose: for whoever is in both, the live number replaces the
  // written one.
  for (auto& [id, standing] : _standings) tickets[id] = standing.tickets;
  return tickets;
}

std::vector<nlohmann::json> Events::CrewRanks() const {
  const auto tickets = Tickets();
  std::vector<Json> ranks;
  for (auto& team : _crews.Teams()) {
    int64_t sum = 0;
    for (auto& id : team.members) {
      if (const auto found = tickets.find(id); found != tickets.end()) sum += found->second;
    }
    ranks.push_back({{"crew", team.crew}, {"tickets", sum}});
  }
  std::ranges::stable_sort(ranks, std::greater(), [](auto& each) { return each["tickets"].template get<int64_t>(); });
  for (size_t i = 0; i < ranks.size(); ++i) {
    // Equal sums share a rank and the next one skips: 900, 700, 700 and 400 become 1, 2, 2 and 4.
    // The stable sort leaves equals in the order of Teams.
    const bool isTie = i > 0 && ranks[i]["tickets"] == ranks[i - 1]["tickets"];
    ranks[i]["rank"] = isTie ? ranks[i - 1]["rank"] : Json(i + 1);
  }
  return ranks;
}

nlohmann::json Events::CrewRankOf(const Account& account) const {
  const auto own = _crews.TeamOf(account);
  // Null means that they are in no crew; callers test for it before they use the row.
  if (!own) return {};
  const auto ranks = CrewRanks();
  return *std::ranges::find_if(ranks, [&](auto& each) { return each["crew"]["id"] == own->Id(); });
}

nlohmann::json Events::InfoFor(Account& account) {
  const auto& standing = Of(account);
  auto info = Running()[InfoTable];
  info["current_tickets"] = standing.tickets;
  info["current_rank"] = RankOf(account, standing.tickets)["rank"];
  const auto entryTickets = CountEntryTickets(standing);
  info["current_entry_tickets"] = entryTickets;
  if (entryTickets > 0) info["current_entry_rank"] = RankOf(account, entryTickets)["rank"];
  if (info.contains("crew_chest_cycle")) {
    auto& chest = info["crew_chest_cycle"];
    const auto team = _crews.TeamOf(account);
    // The progress in the table belongs to a crew with a past. New accounts and those without a
    // crew start from 0, with the tiers set back to "Normal" below.
    const bool beginsAnew = account.isNew || !team;
    int64_t progress = beginsAnew ? 0 : chest["progress"].get<int64_t>();
    // Adds what members have won in this event, not the tickets they began with. From 100 in the
    // table, with members who won 30 and 20, it becomes 150, or 50 for a new account in that crew.
    for (auto& [id, each] : _standings) progress += team && team->members.contains(id) ? each.won : 0;
    chest["progress"] = progress;
    for (auto& tier : chest["tiers"]) {
      if (beginsAnew) tier["state"] = "Normal";
      if (tier["state"] == "Normal" && tier["requirement"] <= progress) tier["state"] = "ReadyToClaim";
    }
    chest["ends_in"] = Now({{"ends_in", chest["ends_in"]}})["ends_in"];
    // Has to come after the loop above, or a tier that was claimed would show as "ReadyToClaim"
    // and could be claimed again.
    for (int tier : standing.claimed) chest["tiers"][size_t(tier)]["state"] = "Claimed";
  }
  return info;
}

// --- What one may read

void Events::AnswerReaders() {
  _server.Answer([this](Call& call, const events::GetEventInfoRequest& request) {
    Find(request.event_id());
    return Tell<events::GetEventInfoResponse>(call, {{"event_info", InfoFor(*call.account)}});
  });
  _server.Answer([this](Call& call, const events::GetLocalRanksRequest& request) {
    const bool hasLooks = Find(request.event_id())["kind"] == "style";
    const auto& standing = Of(*call.account);
    Json ranks{{"user", RankOf(*call.account, standing.tickets)}};
    const auto entryTickets = CountEntryTickets(standing);
    if (hasLooks && entryTickets > 0) ranks["entry"] = RankOf(*call.account, entryTickets);
    if (auto crew = CrewRankOf(*call.account); !crew.is_null()) ranks["crew"] = std::move(crew);
    return Tell<events::GetLocalRanksResponse>(call, ranks);
  });
  _server.Answer([this](Call& call, const events::GetTierRewardsRequestV2& request) {
    const auto& event = Find(request.event_id());
    // Indexed by the tier type of the request, so the order has to follow that enum.
    const char* const names[] = {"participation", "user", "crew", "entry"};
    const bool isEntry = request.tier_type() == fbs::events::TierType::Entry;
    const bool isCrew = request.tier_type() == fbs::events::TierType::Crew;
    const auto& standing = Of(*call.account);
    auto own = isCrew ? CrewRankOf(*call.account) : RankOf(*call.account, isEntry ? CountEntryTickets(standing) : standing.tickets);
    if (own.is_null()) own = Json::object();
    const int64_t tickets = own.value("tickets", int64_t(0)), rank = own.value("rank", int64_t(0));
    const auto ranks = isCrew ? Json(CrewRanks()) : event["ranks"];
    Json answer{{"rank", rank}, {"tickets", tickets}, {"rewards", Json::array()}};
    for (auto& tier : event["tiers"].value(names[size_t(request.tier_type())], Json::array())) {
      const auto& reward = answer["rewards"].emplace_back(tier["fbs.events.TierReward"]);
      // Up to the next one: so many tickets, or as many as whoever holds its last place.
      int64_t needed = reward["min"];
      if (request.tier_type() != fbs::events::TierType::Participation) {
        const size_t last = std::min(reward["max"].get<size_t>(), ranks.size());
        // The place is taken by having one ticket more than its holder. If the tier ends at rank
        // 10, the tenth has 250 and somebody at rank 14 has 200, they need 251 and miss 51. This
        // relies on ranks being sorted by place.
        needed = rank > reward["max"] && last > 0 ? ranks[last - 1]["tickets"].get<int64_t>() + 1 : 0;
      }
      const int64_t missing = needed - tickets;
      // Keeps the smallest gap of all tiers, so the answer names the one that is nearest, whatever
      // their order. If none is ahead, the field stays out.
      if (missing > 0 && (!answer.contains("tickets_to_next") || answer["tickets_to_next"] > missing)) {
        answer["tickets_to_next"] = missing;
      }
    }
    return Tell<events::GetTierRewardsResponseV2>(call, answer);
  });
  _server.Answer([this](Call& call, const events::GetLeaderboardRequestV2& request) {
    const auto& event = Find(request.event_id());
    const auto& standing = Of(*call.account);
    const size_t first = request.page() * RanksPerPage;
    const auto isOnPage = [&](const Json& rank) { return rank["rank"] >= first && rank["rank"] < first + RanksPerPage; };
    if (request.type() == fbs::events::LeaderboardType::Crew) {
      Json page{{"ranks", Json::array()}};
      if (auto own = CrewRankOf(*call.account); !own.is_null()) page["local_rank"] = std::move(own);
      // Appends straight to the array inside the JSON; get_ref throws on another type, so "ranks"
      // has to be an array already.
      std::ranges::copy_if(CrewRanks(), std::back_inserter(page["ranks"].get_ref<Json::array_t&>()), isOnPage);
      return Tell<events::GetLeaderboardResponseV2>(call, page);
    }
    const bool isEntry = request.type() == fbs::events::LeaderboardType::Entry;
    Json page{{"ranks", Json::array()},
              {"local_rank", RankOf(*call.account, isEntry ? CountEntryTickets(standing) : standing.tickets)}};
    for (auto& rank : event["ranks"]) {
      const std::string id = rank["user_id"];
      auto* account = _server.FindAccount(&Account::id, id);
      if (!account || !isOnPage(rank)) continue;
      auto row = RankOf(*account, rank["tickets"]);
      // RankOf is used for the user's record here. Its own count gives way to the rank in the
      // table, by which the page was chosen.
      row["rank"] = rank["rank"];
      page["ranks"].push_back(std::move(row));
    }
    return Tell<events::GetLeaderboardResponseV2>(call, page);
  });
}

// --- What costs something

void Events::AnswerBuyers() {
  const auto buy = [this](Call& call, const auto& request, bool isForEntry) {
    Find(request.event_id());
    auto& standing = Of(*call.account);
    // A reference into the standing, so that what is changed below lasts.
    auto& boost = BoostOf(standing, request.theme_ix(), isForEntry);
    const int have = boost.value("num_increments", 0), steps = request.num_increments();
    // Checked before Exchange, so that nobody pays for steps they can't have.
    if (boost.is_null() || steps < 1 || have + steps > boost.value("max_increments", 0)) throw Refusal{"There is no more"};
    Exchange(*call.account, "bought a boost", {.pays = {LuckyTokens(steps * boost["increment_cost"].template get<int64_t>())}});
    CountVotes(standing);  // the boost is for those to come
    const auto& increments = boost["increments"];
    double reached = boost["current"];
    // Each step adds its own increment, and steps beyond the list repeat the last one. With 4
    // increments and 3 bought, two more add the fourth twice, while the price is the same for each
    // step.
    for (int i = have; i < have + steps; ++i) {
      reached += increments[std::min(size_t(i), increments.size() - 1)].template get<double>();
    }
    boost["current"] = reached;
    boost["num_increments"] = have + steps;
    return Json{{"ltb", boost}, {"event_wallet", WalletOf(*call.account)}};
  };
  // Copies buy into the handler, because the local one is gone when this method returns.
  _server.Answer([=, this](Call& call, const events::IncrementLuckyTokenBoostRequest& request) {
    return Tell<events::IncrementLuckyTokenBoostResponse>(call, buy(call, request, false));
  });
  _server.Answer([=, this](Call& call, const events::style::IncrementEntryLuckyTokenBoostRequest& request) {
    return Tell<events::style::IncrementEntryLuckyTokenBoostResponse>(call, buy(call, request, true));
  });
  _server.Answer([this](Call& call, const events::style::SubmitOutfitRequest& request) {
    Find(request.event_id());
    auto look = _tables.Read(&request, "fbs.networking.socket.events.style.SubmitOutfitRequest");
    auto& standing = Of(*call.account);
    // Before a first look there are no votes, so this only starts the clock at the submission.
    // Later it books votes under the looks there were, before another may change the boost that
    // counts.
    CountVotes(standing);
    standing.submitted[request.theme_ix()] = std::move(look["outfit"]);
    return events::style::CreateSubmitOutfitResponse(call.out);
  });
  _server.Answer([this](Call& call, const events::RefillEnergyRequest& request) {
    Find(request.event_id());
    const auto id = GetString(request.collectible_id());
    if (!id.starts_with("energy_refill_")) throw Refusal{"That doesn't help"};
    auto& standing = Of(*call.account);
    Exchange(*call.account, "took a biscuit", {.pays = {EventGoods(id)}});
    const int most = Running()[EventTable]["event_wallet"]["energy"]["max"], now = CountEnergy(standing);
    // A small one gives half the maximum, rounded up, and the others fill up. With a maximum of 5,
    // small turns 1 into 4 and 4 into 5. Energy above the maximum isn't cut.
    standing.energy = id == "energy_refill_small" ? std::min(now + (most + 1) / 2, std::max(most, now)) : std::max(most, now);
    // What had grown is already in energy now, so the time starts anew; otherwise it would be
    // counted twice.
    standing.energySince = Clock::Current().UtcNow();
    return Tell<events::RefillEnergyResponse>(call, {{"energy", EnergyOf(standing)}});
  });
  _server.Answer([this](Call& call, const events::StartPartyTimeRequest& request) {
    const auto& items = Find(request.event_id())[EventTable]["collectibles"];
    const auto id = GetString(request.collectible_id());
    const auto item = std::ranges::find_if(items, [&](auto& each) { return each["id"] == id; });
    if (item == items.end() || !item->contains("party_time_duration")) throw Refusal{"That doesn't help"};
    auto& standing = Of(*call.account);
    // Like the check of the item, this comes before Exchange, so a refused party costs nothing.
    if (SecondsTo(standing.partyEndsAt) > 0) throw Refusal{"There is a party already"};
    Exchange(*call.account, "began a party", {.pays = {EventGoods(id)}});
    const int duration = (*item)["party_time_duration"];
    standing.partyEndsAt = Clock::Current().UtcNow() + std::chrono::seconds(duration);
    // The table has percent and the bonus is a fraction: 25 becomes 0.25.
    standing.partyBonus = (*item)["party_time_pct"].get<float>() / 100;
    _server.PushTo(*call.account, [&](Call& push) {
      return events::CreatePartyTimeStartedEvent(push.out, standing.partyBonus, duration);
    });
    return events::CreateStartPartyTimeResponse(call.out);
  });
  _server.Answer([this](Call& call, const events::ClaimCrewChestCycleTierRequest& request) {
    Find(request.event_id());
    // Uses the same view that the client gets, with live progress and claimed tiers, so what can
    // be claimed is what was shown as ready. An event without a chest gives an empty list, and any
    // index is refused.
    const auto info = InfoFor(*call.account);
    const auto tiers = info.value(Json::json_pointer("/crew_chest_cycle/tiers"), Json::array());
    const size_t index = request.tier_ix();
    if (index >= tiers.size() || tiers[index].value("state", "") != "ReadyToClaim") throw Refusal{"It is closed"};
    std::vector<Goods> rewards;
    for (auto& item : tiers[index]["rewards"]) rewards.emplace_back(item);
    Exchange(*call.account, "a crew's chest", {.gets = rewards});
    // From here on InfoFor shows the tier as "Claimed", which makes a second request for it fail.
    Of(*call.account).claimed.insert(int(index));
    return events::CreateClaimCrewChestCycleTierResponse(call.out, _belongings.Write(call, rewards));
  });
}

}  // namespace Vaziza::Loopback
