/*
 * Runs furniture that gives out one random thing for a price. ReadMachines fills _machines from
 * the town's files, and Answer registers the requests by which owners fill, enable and empty a
 * machine and others look at it and draw. Goods pass between accounts and machines as deals, while
 * Put keeps a machine's own lists, items and earned, in step with them. A draw picks with Draw,
 * books the price less tax as earned, and then tells the watchers, the owner and the room. A timer
 * lets neighbours draw through the same request that clients send.
 */
#include "loopback/town/Machines.h"

#include <numeric>
#include <ranges>

#include "base/Text.h"
#include "core/ObjectId.h"
#include "engine/Random.h"
#include "loopback/town/Pages.h"

namespace Vaziza::Loopback {

namespace grab = fbs::networking::socket::shop::user_grab;
using fbs::item::ItemRarity;
using flatbuffers::GetString;
using Json = nlohmann::json;

namespace {

template <class E>
E ByName(std::span<const E> all, auto nameOf, std::string_view name) {
  // A name that isn't found gives E(), the value zero, so callers get no error for it.
  const auto found = std::ranges::find_if(all, [&](E value) { return nameOf(value) == name; });
  return found == all.end() ? E() : *found;
}

flatbuffers::Offset<flatbuffers::Vector<flatbuffers::Offset<fbs::item::CurrencyCost>>> WritePrice(Call& call, const Goods& price) {
  // The two enums are matched by the names of their values, since their numbers need not agree.
  const std::string_view name = EnumNameGameItemType(price.type);
  const auto type = ByName<fbs::item::CurrencyType>(
      fbs::item::EnumValuesCurrencyType(), [](auto value) { return std::string_view(EnumNameCurrencyType(value)); }, name);
  // FlatBuffers wants strings finished before the table that holds them is begun. An offset of 0
  // leaves the field out.
  const auto id = price.id.empty() ? 0 : call.Text(price.id);
  return call.out.CreateVector(std::vector{fbs::item::CreateCurrencyCost(call.out, int32_t(price.amount), type, id)});
}

// As one list, each thing once.
void Put(std::vector<Goods>& into, const Goods& goods) {
  // Two goods are the same thing if their keys are equal. A negative amount takes away: 3 of a
  // thing and then -1 leaves 2.
  const auto known = std::ranges::find(into, goods.Key(), &Goods::Key);
  if (known == into.end()) into.push_back(goods);
  else known->amount += goods.amount;
  // Whatever has come down to nothing goes, so that empty() on items or earned means that nothing
  // is left. A new entry of amount 0, such as earnings rounded down to nothing, is dropped here
  // too. References into the list don't outlast this.
  std::erase_if(into, [](auto& each) { return each.amount <= 0; });
}

}  // namespace

Machines::Machines(Server& server, const Rooms& rooms, Belongings& belongings, Neighbours neighbours)
    : _server(server), _belongings(belongings), _neighbours(std::move(neighbours)) {
  // The machines have to be there before the first request or visit looks for them.
  ReadMachines(rooms);
  Answer();
  // Those that users have filled are tried out, now and then.
  const auto visit = std::make_shared<std::function<void()>>();
  *visit = [this, weak = std::weak_ptr(visit)] {
    LetSomebodySpin();
    // The function knows itself only weakly, since a strong pointer inside it would keep it alive
    // forever. The action that waits holds the strong one, so the chain lives just as long as a
    // next visit is planned.
    if (const auto again = weak.lock()) _neighbours.later(45, [again] { (*again)(); });
  };
  _neighbours.later(45, [visit] { (*visit)(); });
}

void Machines::ReadMachines(const Rooms& rooms) {
  for (auto& entry : Json::parse(rooms.Read("town", "shop.json"))["features"]) {
    const auto told = entry.find("fbs.networking.socket.shop.GetUserGrabTaxResponse");
    if (told != entry.end()) _tax = told->at("tax_percentage");
  }
  auto luck = Json::parse(rooms.Read("town", "luck.json"));
  JsonTables::Refresh(luck);
  for (auto& entry : luck["machines"]) {
    const auto& told = entry["fbs.shop.UserGrab"];
    Machine machine{.id = told["id"], .roomId = told["room_id"], .entityId = {}, .instanceId = {},
                    .ownerId = told["user"]["id"], .title = told.value("title", "")};
    // It is a piece that stands in the room, and that nobody else has filled.
    const auto bytes = rooms.Read("rooms", entry["key"].get<std::string>());
    for (auto* piece : *flatbuffers::GetRoot<fbs::room::iso::Room>(bytes.data())->furniture()) {
      // Pieces taken by machines read earlier are passed over, so two entries for the same kind of
      // furniture in one room get a piece each. If none fits, entityId stays empty and SignsIn
      // leaves the machine out.
      const bool isFree = std::ranges::count(_machines, piece->id()->str(), &Machine::entityId) == 0;
      if (isFree && piece->descriptor_id()->string_view() == entry["piece"].get<std::string>()) machine.entityId = piece->id()->str();
    }
    if (told.contains("cost")) machine.price = Goods(told["cost"][0]);
    for (auto& pair : told.value("probabilities", Json::array())) {
      machine.odds.push_back({RarityByName(pair["rarity"].get<std::string>()), pair["probability"]});
    }
    // Put joins entries of the same thing, which Fill and Draw count on when they go by amounts.
    for (auto& item : told.value("items", Json::array())) Put(machine.items, Goods(item));
    for (auto& item : told.value("earnings", Json::array())) Put(machine.earned, Goods(item));
    if (told.value("state", "") == "Enabled") machine.state = State::Enabled;
    machine.version = told.value("version", 1);
    for (auto& each : entry["spins"]) {
      const auto& spin = each["fbs.shop.UserGrabSpinRecord"];
      // The file gives the time of a spin relative to now, so -3600 is an hour ago. It is kept as
      // a clock time, and Write turns it back into a difference.
      machine.spins.push_back({spin["spin_id"], spin["user"]["id"], Goods(spin["cost"][0]), Goods(spin["items_won"][0]),
                               SecondsNow() + spin.value("spun_in", int64_t())});
    }
    _machines.push_back(std::move(machine));
  }
}

// --- What others see of it

Rooms::Signs Machines::SignsIn(const std::string& roomId, const Account& viewer) const {
  Rooms::Signs signs;
  for (auto& machine : _machines) {
    if (machine.roomId != roomId || machine.entityId.empty()) continue;
    // The same rule as in the spin request: the owner can't draw from his own machine. Claiming
    // doesn't depend on whether it is enabled.
    const bool isOwner = machine.ownerId == viewer.id, isEnabled = machine.state == State::Enabled;
    signs[machine.entityId] = {.grabId = machine.id,
                               .canClaim = isOwner && !machine.earned.empty(),
                               .canSpin = !isOwner && isEnabled,
                               .isEnabled = isEnabled};
  }
  return signs;
}

Json Machines::EarningsOf(const Account& owner) const {
  Json all = Json::array();
  for (auto& machine : _machines) {
    if (machine.ownerId != owner.id || machine.earned.empty()) continue;
    auto about = _neighbours.whereabouts(machine.roomId, machine.entityId);
    about["title"] = machine.title;
    about["amount"] = std::accumulate(machine.earned.begin(), machine.earned.end(), int64_t(),
                                      [](auto sum, auto& goods) { return sum + goods.amount; });
    // Zero or negative: a newest spin 90 seconds ago gives -90. This relies on spins having the
    // newest in front.
    about["last_updated_in"] = machine.spins.empty() ? 0 : machine.spins.front().at - SecondsNow();
    all.push_back(std::move(about));
  }
  return all;
}

std::vector<Goods> Machines::Contents() const {
  // Goods aren't joined across machines, so the same thing can stand here several times.
  std::vector<Goods> all;
  for (auto& machine : _machines) {
    std::ranges::copy(machine.items, std::back_inserter(all));
    std::ranges::copy(machine.earned, std::back_inserter(all));
  }
  return all;
}

void Machines::Tell(const Machine& machine, const Spin* spin) {
  for (auto& id : machine.watchers) {
    const auto* account = _server.FindAccount(&Account::id, id);
    if (!account) continue;
    _server.PushTo(*account, [&](Call& call) {
      // Written anew for each watcher, because an offset is only good in the buffer it was made
      // in, and each push has its own.
      const auto told = Write(call, machine);
      return grab::CreateUserGrabUpdatedEvent(call.out, told, spin ? Write(call, *spin) : 0);
    });
  }
}

void Machines::TellOwner(const Machine& machine) {
  auto* owner = _server.FindAccount(&Account::id, machine.ownerId);
  if (!owner) return;
  // The news is only for a machine that has run empty; the push below goes out after each draw. It
  // has to be called after the thing drawn has been taken from items, or the last draw would go
  // unnoticed.
  if (machine.items.empty()) {
    auto about = _neighbours.whereabouts(machine.roomId, machine.entityId);
    about["title"] = machine.title;
    Json news{{"id", ObjectId::GenerateNewId().ToString()},
              {"user", {{"id", owner->id}}},
              {"type", "GrabEmpty"},
              {"grab_metadata", std::move(about)}};
    owner->news.insert(owner->news.begin(), std::move(news));
  }
  _server.PushTo(*owner, [](Call& call) { return grab::CreateNotifyUserGrabOwnerEvent(call.out); });
}

flatbuffers::Offset<fbs::shop::UserGrab> Machines::Write(Call& call, const Machine& machine) {
  const auto price = WritePrice(call, machine.price);
  std::vector<flatbuffers::Offset<fbs::shop::RarityProbabilityPair>> pairs;
  // Clients are told the odds as they stand for what is left, not those the owner set.
  for (auto& [rarity, percent] : OddsOfRest(machine)) {
    pairs.push_back(fbs::shop::CreateRarityProbabilityPair(call.out, rarity, percent));
  }
  const auto odds = call.out.CreateVector(pairs);
  const auto items = _belongings.Write(call, machine.items), earned = _belongings.Write(call, machine.earned);
  auto* owner = _server.FindAccount(&Account::id, machine.ownerId);
  // An owner who has no account here is left out of the table, not refused.
  const auto user = owner ? call.User(*owner) : 0;
  const auto id = call.Text(machine.id), room = call.Text(machine.roomId), title = call.Text(machine.title),
             instance = machine.instanceId.empty() ? 0 : call.Text(machine.instanceId);
  return fbs::shop::CreateUserGrab(call.out, id, price, odds, items, machine.state, user, earned, machine.version, room,
                                   title, instance);
}

flatbuffers::Offset<fbs::shop::UserGrabSpinRecord> Machines::Write(Call& call, const Spin& spin) {
  const auto id = call.Text(spin.id);
  const auto* account = _server.FindAccount(&Account::id, spin.userId);
  const auto user = account ? call.User(*account) : 0;
  const auto paid = WritePrice(call, spin.paid);
  const auto won = _belongings.Write(call, std::vector{spin.won});
  return fbs::shop::CreateUserGrabSpinRecord(call.out, id, user, paid, won, spin.at - SecondsNow());
}

// --- What is in it

Machines::Machine& Machines::Find(const flatbuffers::String* id) {
  // The reference stays good while machines are added at the end of the deque, but the erase in
  // TakeDown can end it, so it shouldn't be kept from one request to another.
  const auto found = std::ranges::find(_machines, GetString(id), &Machine::id);
  if (found == _machines.end()) throw Refusal{"There is no such machine"};
  return *found;
}
Machines::Machine& Machines::FindOwn(const Call& call, const flatbuffers::String* id) {
  auto& machine = Find(id);
  if (machine.ownerId != call.account->id) throw Refusal{"That machine is somebody else's"};
  return machine;
}

ItemRarity Machines::RarityOf(const Goods& goods) const {
  return RarityByName(RarityNameOf(_belongings.ItemOf(goods.id)));
}

// The owner gives what is new in it, and gets back what is there no longer.
void Machines::Fill(Account& owner, Machine& machine, std::vector<Goods> items) {
  // The list is all that shall be in the machine afterwards, not what is added. With 3 of one
  // thing and 1 of another inside, asking for 5 of the first makes the owner pay 2 of it and get
  // back the other.
  Deal deal;
  for (auto& goods : items) {
    // Thrown before anything has moved, so one bad entry refuses the whole filling.
    if (goods.IsMoney() || goods.isBound || goods.amount < 1) throw Refusal{"That can't be put into a machine"};
    const auto before = std::ranges::find(machine.items, goods.Key(), &Goods::Key);
    auto added = goods;
    added.amount -= before == machine.items.end() ? 0 : before->amount;
    if (added.amount > 0) deal.pays.push_back(added);
  }
  for (auto& goods : machine.items) {
    const auto now = std::ranges::find(items, goods.Key(), &Goods::Key);
    auto taken = goods;
    taken.amount -= now == items.end() ? 0 : now->amount;
    if (taken.amount > 0) deal.gets.push_back(taken);
  }
  // Both directions go in one deal. If it throws, the lists below haven't been touched yet.
  const auto given = Exchange(owner, "filled a machine", deal);
  // What Exchange hands over goes in, rather than the goods as the request described them.
  for (auto& goods : given) Put(machine.items, goods);
  for (auto& goods : deal.gets) Put(machine.items, goods.Times(-1));
}

int64_t Machines::Count(const Machine& machine, ItemRarity rarity) const {
  int64_t count = 0;
  // Counts pieces, not entries: one entry with an amount of 4 is 4.
  for (auto& goods : machine.items) count += RarityOf(goods) == rarity ? goods.amount : 0;
  return count;
}

// What has been drawn leaves its share to the others.
std::vector<Machines::Odds> Machines::OddsOfRest(const Machine& machine) const {
  auto odds = machine.odds;
  std::erase_if(odds, [&](auto& one) { return Count(machine, one.rarity) == 0; });
  uint32_t total = 0, told = 0;
  for (auto& one : odds) total += one.percent;
  // With nothing used up the owner's numbers stand as they are. A total of 0 must leave here,
  // before the division.
  if (total == 0 || odds.size() == machine.odds.size()) return odds;
  for (auto& one : odds) {
    // With 70, 25 and 5 set and the last used up, the total is 95: 7000 / 95 gives 73, and the
    // second, now the last, takes the remaining 27. So rounding loses nothing, and a tiny share
    // still shows as 1.
    one.percent = &one == &odds.back() ? 100 - told : std::max(one.percent * 100 / total, 1u);
    told += one.percent;
  }
  return odds;
}

const Goods& Machines::Draw(const Machine& machine) const {
  // First how rare it is, as the odds say, then one of those.
  const auto countOf = [&](ItemRarity rarity) { return Count(machine, rarity); };
  // The machine must have something in it, since front() of an empty list is undefined; the spin
  // request sees to that. The total leaves out rarities that are used up, so the owner's odds
  // serve without being scaled.
  size_t total = 0;
  for (auto& [rarity, percent] : machine.odds) total += countOf(rarity) > 0 ? percent : 0;
  // No odds were set, or none for what is left: then things go in the order of the list.
  if (total == 0) return machine.items.front();
  size_t drawn = size_t(Engine::RandomIndex(total));
  for (auto& [rarity, percent] : machine.odds) {
    const auto count = countOf(rarity);
    if (count == 0) continue;
    // Each rarity covers a stretch as long as its percent. With 70 and 25 left, a drawn 80 passes
    // the first, becomes 10 and falls into the second.
    if (drawn >= percent) {
      drawn -= percent;
      continue;
    }
    // Within a rarity each piece has the same chance, not each entry: of 3 and 1 pieces, 0 to 2
    // mean the first entry and 3 the second.
    auto which = int64_t(Engine::RandomIndex(size_t(count)));
    for (auto& goods : machine.items) {
      if (RarityOf(goods) != rarity) continue;
      if (which < goods.amount) return goods;
      which -= goods.amount;
    }
  }
  return machine.items.front();
}

void Machines::TakeDown(const std::string& roomId, const std::string& entityId) {
  const auto found = std::ranges::find_if(_machines, [&](auto& machine) {
    return machine.roomId == roomId && machine.entityId == entityId;
  });
  if (found == _machines.end()) return;
  // Moved out before the erase, which destroys the entry, because its goods are still to be handed
  // back.
  const auto machine = std::move(*found);
  _machines.erase(found);
  auto* owner = _server.FindAccount(&Account::id, machine.ownerId);
  Deal deal{.gets = machine.items};
  std::ranges::copy(machine.earned, std::back_inserter(deal.gets));
  if (owner && !deal.gets.empty()) _belongings.Bring(*owner, "took a machine down", deal);
}

void Machines::LetSomebodySpin() {
  for (auto& machine : _machines) {
    const auto* owner = _server.FindAccount(&Account::id, machine.ownerId);
    // An owner with an empty record is taken for a user; machines of the town's own people are
    // passed over.
    const bool isUsers = owner && owner->record.empty();
    if (!isUsers || machine.state != State::Enabled || machine.items.empty()) continue;
    // They like to try their luck, but nobody pays more than ten times what the best of it costs in the shop.
    const Json::json_pointer cost("/descriptor_metadata/shop_attributes/cost/amount");
    int64_t best = 0;
    // Things without a shop cost count as 0. If nothing inside has one, best stays 0 and no price
    // that an owner can set, 10 at the least, finds a buyer. With a best of 50, prices up to 500
    // do.
    for (auto& goods : machine.items) best = std::max(best, _belongings.ItemOf(goods.id).value(cost, int64_t()));
    auto* buyer = machine.price.amount <= 10 * best ? _neighbours.findBuyer(machine.roomId) : nullptr;
    if (!buyer) continue;
    _server.Do(*buyer, [&](Call& call) { return grab::CreateSpinUserGrabRequest(call.out, call.Text(machine.id), 1); });
  }
}

// --- Who asks for what

void Machines::Answer() {
  _server.Answer([this](Call& call, const grab::GetUserGrabRequest& request) {
    auto& machine = Find(request.grab_id());
    // Asking is enough to be told of later changes by Tell.
    machine.watchers.insert(call.account->id);
    return grab::CreateGetUserGrabResponse(call.out, Write(call, machine));
  });
  _server.Answer([this](Call& call, const grab::SetUserGrabRequest& request) {
    const auto roomId = GetString(request.room_id()), entityId = GetString(request.entity_id()), title = GetString(request.title());
    call.ObeyWord(title);
    if (!_neighbours.isOwner(roomId, entityId, *call.account)) throw Refusal{"That machine is somebody else's"};
    const auto known = std::ranges::find_if(_machines, [&](auto& one) { return one.roomId == roomId && one.entityId == entityId; });
    // All work is done on a copy, which replaces the stored machine only at the end. Any refusal
    // on the way, also from Fill, leaves the old one as it was.
    Machine machine = known == _machines.end() ? Machine{.id = ObjectId::GenerateNewId().ToString(), .roomId = roomId,
                                                         .entityId = entityId, .instanceId = GetString(request.instance_id()),
                                                         .ownerId = call.account->id}
                                               : *known;
    if (machine.state == State::Enabled) throw Refusal{"Others are drawing from it: turn it off first"};
    if (const auto length = Utf16Length(title); length < 3 || length > 25) throw Refusal{"That is no name for a machine"};
    machine.title = title;
    const auto* cost = request.cost() && request.cost()->size() > 0 ? request.cost()->Get(0) : nullptr;
    if (!cost || cost->type() != fbs::item::CurrencyType::Gold || cost->amount() < 10 || cost->amount() > 99'999) {
      throw Refusal{"That is no price"};
    }
    machine.price = Goods(*cost);
    machine.odds.clear();
    // Wider than the single numbers, so that huge ones can't wrap around to 100.
    uint64_t sum = 0;
    for (unsigned i = 0; request.probabilities() && i < request.probabilities()->size(); ++i) {
      const auto* pair = request.probabilities()->Get(i);
      machine.odds.push_back({pair->rarity(), pair->probability()});
      sum += pair->probability();
    }
    if (!machine.odds.empty() && sum != 100) throw Refusal{"The odds have to add up to 100"};
    std::vector<Goods> items;
    // Joining duplicates matters to Fill, which compares each entry with the whole amount inside:
    // 2 and 2 of a thing have to arrive as 4.
    for (unsigned i = 0; request.items() && i < request.items()->size(); ++i) Put(items, Goods(*request.items()->Get(i)));
    Fill(*call.account, machine, std::move(items));
    ++machine.version;
    machine.watchers.insert(call.account->id);
    const auto told = Write(call, machine);
    if (known == _machines.end()) _machines.push_back(machine);
    else *known = machine;
    _neighbours.tellChange(roomId, entityId);
    return grab::CreateSetUserGrabResponse(call.out, told);
  });
  _server.Answer([this](Call& call, const grab::EnableUserGrabRequest& request) {
    auto& machine = FindOwn(call, request.grab_id());
    // Having no odds at all is fine, since Draw then goes by the list; a rarity at 0 percent is
    // not. Turning a machine off needs none of this.
    const bool isReady = !machine.items.empty() && std::ranges::all_of(machine.odds, [](auto& one) { return one.percent > 0; });
    if (request.enabled() && !isReady) throw Refusal{"There is nothing to draw yet"};
    machine.state = request.enabled() ? State::Enabled : State::Disabled;
    ++machine.version;
    if (request.enabled()) _neighbours.later(12, [this] { LetSomebodySpin(); });
    Tell(machine);
    _neighbours.tellChange(machine.roomId, machine.entityId);
    return grab::CreateEnableUserGrabResponse(call.out, Write(call, machine));
  });
  _server.Answer([this](Call& call, const grab::SpinUserGrabRequest& request) {
    const auto fail = [&](grab::SpinUserGrabFailedReason reason) {
      call.lasts = false;
      return grab::CreateSpinUserGrabResponse(call.out, grab::SpinUserGrabResult::SpinUserGrabFailed,
                                              grab::CreateSpinUserGrabFailed(call.out, reason).Union());
    };
    const auto found = std::ranges::find(_machines, GetString(request.grab_id()), &Machine::id);
    if (found == _machines.end() || found->state != State::Enabled || found->ownerId == call.account->id) {
      return fail(grab::SpinUserGrabFailedReason::NotAvailable);
    }
    auto& machine = *found;
    if (machine.items.empty()) return fail(grab::SpinUserGrabFailedReason::NotEnoughItems);
    // A copy, because Draw returns a reference into items, and the Put below changes that list.
    auto won = Draw(machine);
    won.amount = 1;
    // The buyer's side comes first: if it throws, the machine has lost and earned nothing.
    Exchange(*call.account, "drew from " + machine.title, {.pays = {machine.price}, .gets = {won}});
    Put(machine.items, won.Times(-1));
    auto earned = machine.price;
    // Rounded down: at a tax of 10 percent, 200 leaves 180 and 15 leaves 13.
    earned.amount = earned.amount * (100 - _tax) / 100;
    Put(machine.earned, earned);
    ++machine.version;
    machine.spins.insert(machine.spins.begin(), {ObjectId::GenerateNewId().ToString(), call.account->id, machine.price, won, SecondsNow()});
    Tell(machine, &machine.spins.front());
    TellOwner(machine);
    _neighbours.tellChange(machine.roomId, machine.entityId);
    const auto rewards = _belongings.Write(call, std::vector{won});
    const auto wallet = call.Wallet();
    // Written after the changes, so the answer shows the machine without the thing just drawn.
    const auto told = Write(call, machine);
    return grab::CreateSpinUserGrabResponse(call.out, grab::SpinUserGrabResult::SpinUserGrabSuccess,
                                            grab::CreateSpinUserGrabSuccess(call.out, rewards, wallet, told).Union());
  });
  _server.Answer([this](Call& call, const grab::GetUserGrabSpinHistoryRequest& request) {
    const auto& machine = FindOwn(call, request.grab_id());
    std::vector<flatbuffers::Offset<fbs::shop::UserGrabSpinRecord>> page;
    for (auto& spin : PageAfter(machine.spins, GetString(request.last_spin_id()), &Spin::id)) page.push_back(Write(call, spin));
    return grab::CreateGetUserGrabSpinHistoryResponse(call.out, call.out.CreateVector(page));
  });
  _server.Answer([this](Call& call, const grab::ClaimUserGrabRequest& request) {
    auto& machine = FindOwn(call, request.grab_id());
    // Taken out in one step, so a second claim finds nothing; the copy serves both the deal and
    // the answer.
    const auto earned = std::exchange(machine.earned, {});
    if (!earned.empty()) Exchange(*call.account, "earned with " + machine.title, {.gets = earned});
    ++machine.version;
    Tell(machine);
    _neighbours.tellChange(machine.roomId, machine.entityId);
    const auto wallet = call.Wallet();
    return grab::CreateClaimUserGrabResponse(call.out, wallet, _belongings.Write(call, earned));
  });
}

}  // namespace Vaziza::Loopback
