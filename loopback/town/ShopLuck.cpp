/*
 * Lets accounts spin machines, open blind boxes, wish for a thing and swap things for others.
 * MachineOf gives each account its own copy of a machine's record, and Show brings that up to the
 * present. A spin works on a further copy: it takes the price, draws by weight with pity and wish,
 * counts towards the bonuses, and stores the copy only when the exchange has gone through. Blind
 * boxes collect in a second step, when their things are opened.
 */
#include "core/Dates.h"
#include "engine/Random.h"
#include "loopback/town/Shop.h"

// Machines and boxes to win from. They draw by the odds that they tell.
namespace Vaziza::Loopback {

namespace shop = fbs::networking::socket::shop;
using fbs::item::ItemRarity;
using flatbuffers::GetString;
using Json = nlohmann::json;

namespace {

constexpr std::chrono::minutes FreeBoxEvery(2);
const Json None = Json::array();

// A missing part reads as an empty array, so callers can loop without asking first. None lives as
// long as the program, which keeps the returned reference valid.
const Json& Part(const Json& record, const char* name) {
  const auto found = record.find(name);
  return found == record.end() ? None : *found;
}

ItemRarity RarityOf(const Json& item) { return RarityByName(RarityNameOf(item)); }

// The rarest are promised by name, of all others at least so much.
bool Fulfils(ItemRarity rarity, ItemRarity promised) {
  // Relies on the enum running from common to rare. A promise of Epic is also kept by something
  // rarer, but a promise above Epic is kept by that very rarity alone.
  return promised > ItemRarity::Epic ? rarity == promised : rarity >= promised;
}

// Draws by weight among the things that may come. With weights of 70, 25 and 5 the total is 100; a
// draw of 80 passes the first, leaves 10, and hits the second as 10 < 25. mayCome has to answer
// the same in both loops, or the weights no longer add up to total. The result points into odds,
// which has to outlive it.
const Json& Draw(const Json& odds, const std::function<bool(const Json& item)>& mayCome) {
  size_t total = 0;
  for (auto& one : odds) total += mayCome(one["item"]) ? one["probability"].get<size_t>() : 0;
  if (total == 0) throw Refusal{"There is nothing in it"};
  size_t drawn = size_t(Engine::RandomIndex(total));
  for (auto& one : odds) {
    const auto weight = mayCome(one["item"]) ? one["probability"].get<size_t>() : 0;
    if (drawn < weight) return one["item"];
    drawn -= weight;
  }
  return odds.back()["item"];
}

// Whoever wins one of the featured things mostly gets the one that they wish for.
const Json& GrantWish(const Json& gacha, const Json& odds, const Json& drawn) {
  const Json* wished = nullptr;
  bool isFeatured = false;
  for (auto& reward : Part(gacha, "rewards_v2")) {
    if (reward.value("is_wished", false)) wished = &reward["item"];
    isFeatured |= reward.value("is_featured", false) && reward["item"].value("id", "") == drawn.value("id", "");
  }
  // Needs a wish and a featured thing drawn; then one time in four the drawn one stays, otherwise
  // the wished one replaces it. A wish that isn't among the odds changes nothing.
  if (!wished || !isFeatured || Engine::RandomIndex(4) == 0) return drawn;
  const auto found = std::ranges::find_if(odds, [&](auto& one) { return one["item"].value("id", "") == wished->value("id", ""); });
  return found == odds.end() ? drawn : (*found)["item"];
}

// What has not come for so many spins comes now.
const Json& Draw(Json& gacha, const Json& odds) {
  // Stays at the enum's zero value if no pity is due; of several that are due, the rarest counts.
  // With awarded_on_spin_count 10, nine spins without luck make the tenth due, as 9 + 1 >= 10.
  ItemRarity due{};
  for (auto& pity : Part(gacha, "pity_rewards")) {
    const bool isDue = pity.value("spins_since_last_reward", 0) + 1 >= pity["awarded_on_spin_count"].get<int>();
    if (isDue) due = std::max(due, RarityByName(pity["rarity"].get<std::string>()));
  }
  // If the odds hold nothing of the rarity that is due, the draw falls back to everything instead
  // of refusing.
  const bool canFulfil = std::ranges::any_of(odds, [&](auto& one) { return Fulfils(RarityOf(one["item"]), due); });
  const auto& drawn = Draw(odds, [&](auto& one) { return !canFulfil || Fulfils(RarityOf(one), due); });
  const auto& wished = GrantWish(gacha, odds, drawn);
  // The wished thing may be less rare than what is due. Then the drawn one stays, so that a wish
  // can't break the guarantee.
  const auto& item = canFulfil && !Fulfils(RarityOf(wished), due) ? drawn : wished;
  // Asked first, because operator[] would add an empty pity_rewards to a record without one.
  if (gacha.contains("pity_rewards")) {
    for (auto& pity : gacha["pity_rewards"]) {
      // Each pity counts for itself: one thing may reset several of them, while the others go up
      // by one.
      const bool hasCome = Fulfils(RarityOf(item), RarityByName(pity["rarity"].get<std::string>()));
      pity["spins_since_last_reward"] = hasCome ? 0 : pity.value("spins_since_last_reward", 0) + 1;
    }
  }
  return item;
}

void AddBonus(Json& bonuses, const char* type, const Json& rewards) {
  if (!rewards.empty()) bonuses.push_back({{"type", type}, {"rewards", rewards}});
}

// The count has to be met exactly, so a reward comes once as the count passes by. Rewards without
// a reward_type are taken as ItemCount.
void AddProgress(Json& bonuses, const Json& gacha, const char* counted, const char* type, int count) {
  for (auto& reward : Part(gacha, "progress_rewards_v2")) {
    const bool isCounted = reward.value("reward_type", "ItemCount") == counted;
    if (isCounted && reward["awarded_at_count"] == count) AddBonus(bonuses, type, reward["rewards"]);
  }
}

void CountSpin(Json& gacha, Json& bonuses) {
  const int count = gacha.value("total_spin_count", 0) + 1;
  gacha["total_spin_count"] = count;
  gacha["spin_count_since_reset"] = gacha.value("spin_count_since_reset", 0) + 1;
  int last = 0;
  for (auto& reward : Part(gacha, "progress_rewards_v2")) {
    if (reward.value("reward_type", "") == "SpinCount") last = std::max(last, reward["awarded_at_count"].get<int>());
  }
  // Starts over after the highest reward. With last 50, spin 50 gives 49 % 50 + 1 = 50 and spin 51
  // gives 1 again. The check for last also keeps the remainder from dividing by zero.
  if (last > 0) AddProgress(bonuses, gacha, "SpinCount", "SpinProgress", (count - 1) % last + 1);
}

// Each different thing counts, and whoever has them all gets one more.
void Collect(Json& gacha, const std::string& id, bool isLimitedTime, Json& bonuses) {
  auto& won = gacha["items_won"];
  const auto& rewards = gacha["rewards"];
  const bool counts = std::ranges::any_of(rewards, [&](auto& item) { return item.value("id", "") == id && !Goods(item).IsMoney(); });
  // Money, things outside the machine's rewards and things won before don't move the collection
  // on.
  if (!counts || std::ranges::find(won, Json(id)) != won.end()) return;
  won.push_back(id);
  for (auto& reward : gacha["rewards_v2"]) {
    if (reward["item"].value("id", "") == id) reward["is_won"] = true;
  }
  AddProgress(bonuses, gacha, "ItemCount", "Progress", int(won.size()));
  const auto all = std::ranges::count_if(rewards, [](auto& item) { return !Goods(item).IsMoney(); });
  if (std::ssize(won) < all) return;
  AddBonus(bonuses, "Kompu", Part(gacha, "kompu_rewards"));
  if (isLimitedTime) AddBonus(bonuses, "LimitedTimeKompu", gacha["limited_time_kompu"]["rewards"]);
  gacha["claim_kompu_count"] = gacha.value("claim_kompu_count", 0) + 1;
  // A blind box keeps its full items_won, so from here on each thing counts as known and the bonus
  // for all doesn't come twice. Other machines begin a new round with nothing won.
  if (gacha.contains("blindbox_info")) return;
  won = Json::array();
  gacha["spin_count_since_reset"] = 0;
  for (auto& reward : gacha["rewards_v2"]) reward["is_won"] = false;
}

// Wants the record as Show gives it, with its times aged for the account; the stored one would
// still tell those of the beginning. Both have to fit: begun, and not yet expired.
bool IsLimitedTime(const Json& shown) {
  const auto kompu = shown.find("limited_time_kompu");
  return kompu != shown.end() && kompu->value("starts_in", 0) <= 0 && kompu->value("expires_in", 0) > 0;
}

// The machine's own prices, and the tickets that open nothing else.
Json PricesOf(const Json& gacha, const Json& currencies) {
  auto prices = Part(gacha, "costs");
  for (auto& entry : currencies) {
    const auto& currency = entry["fbs.item.CustomCurrencyDescriptor"];
    if (currency.value("gacha_id", "") != gacha.value("id", "")) continue;
    prices.push_back({{"amount", 1}, {"type", "CustomCurrency"}, {"custom_currency_id", currency["id"]}});
  }
  return prices;
}

// Returns what has to be paid, which is nothing for free spins and films. A film spin is noted in
// gacha at once, so the caller has to pass a copy that it can drop if the exchange fails.
std::vector<Goods> TakePrice(Json& gacha, const Json& currencies, const shop::SpinGachaRequestV2& request, int spins,
                             int freeSpins) {
  const auto take = [&](int left) {
    if (left < spins) throw Refusal{"You have no free spins left"};
  };
  switch (request.free_spin_type()) {
    case shop::FreeSpinType::GachaFreeSpin: take(freeSpins); return {};
    case shop::FreeSpinType::AdSpin: {
      auto& films = gacha["ad_spin"];
      const int used = films.is_object() ? films.value("used_spins_in_period", 0) : 0;
      // Without an ad_spin object nothing is left and this refuses, so the line below writes only
      // into a real one.
      take(films.is_object() ? films.value("max_spins_in_period", 0) - used : 0);
      films["used_spins_in_period"] = used + spins;
      return {};
    }
    case shop::FreeSpinType::GachaToken:
    case shop::FreeSpinType::PromoToken: {
      if (gacha.value("disable_free_spins", false)) throw Refusal{"It doesn't take tokens"};
      const bool isPromo = request.free_spin_type() == shop::FreeSpinType::PromoToken;
      return {{isPromo ? Goods::Type::PromoTokens : Goods::Type::Grab, spins}};
    }
    default: break;
  }
  // The client's cost only picks one of the prices by its kind; the amount has to be the machine's
  // own. For 5 spins at 10 the result is 50. A request without a cost fits none of them and is
  // refused.
  for (auto& cost : PricesOf(gacha, currencies)) {
    const Goods price(cost);
    if (!request.cost() || price.Key() != Goods(*request.cost()).Key()) continue;
    if (price.amount != request.cost()->amount()) throw Refusal{"The price has changed"};
    return {price.Times(spins)};
  }
  throw Refusal{"It doesn't take that"};
}

// As it is for who has just come.
Json Untouched(Json gacha) {
  gacha.erase("items_won");
  if (gacha.contains("rewards_v2")) {
    for (auto& reward : gacha["rewards_v2"]) reward.erase("is_won"), reward.erase("is_wished");
  }
  if (gacha.contains("pity_rewards")) {
    for (auto& pity : gacha["pity_rewards"]) pity.erase("spins_since_last_reward");
  }
  return gacha;
}

}  // namespace

// The first look copies the machine for this account: a new one gets it untouched, the others with
// the progress that the town's record has. The odds aren't copied but pointed to, so _luck has to
// stay as it is. References from here stay valid while further machines are added, as a std::map
// doesn't move its entries.
Shop::Machine& Shop::MachineOf(const Account& account, const std::string& id) {
  auto& machines = Of(account).machines;
  if (const auto known = machines.find(id); known != machines.end()) return known->second;
  for (auto& entry : _luck["gachas"]) {
    if (entry["fbs.shop.Gacha"]["id"] != id) continue;
    const auto& odds = entry["fbs.networking.socket.shop.GetGachaProbabilitiesResponse"]["rewards"];
    const auto& gacha = entry["fbs.shop.Gacha"];
    return machines.emplace(id, Machine{account.isNew ? Untouched(gacha) : gacha, &odds}).first->second;
  }
  throw Refusal{"There is no such machine"};
}

// Gives an aged copy, but renews the film spins in the stored record as well when their period is
// over. filmsSince starts at the clock's zero, so the first look normally begins a period. The
// wait for a free box holds for all machines of the account.
Json Shop::Show(Machine& machine, const Account& account) {
  auto shown = Now(machine.record, account);
  if (SecondsUntil(Of(account).nextFreeBox) > 0) shown["num_free_spins"] = 0;
  if (auto films = machine.record.find("ad_spin"); films != machine.record.end()) {
    const std::chrono::seconds period((*films)["spins_renewal_period"].get<int>());
    if (Clock::Current().UtcNow() >= machine.filmsSince + period) {
      machine.filmsSince = Clock::Current().UtcNow();
      (*films)["used_spins_in_period"] = 0;
    }
    shown["ad_spin"] = *films;
    shown["ad_spin"]["next_renewal_period_in"] = SecondsUntil(machine.filmsSince + period);
  }
  return shown;
}

flatbuffers::Offset<fbs::shop::Gacha> Shop::Write(Call& call, Machine& machine) {
  return call.Embed<fbs::shop::Gacha>(_tables.Write("fbs.shop.Gacha", Show(machine, *call.account)));
}

std::vector<flatbuffers::Offset<shop::SpinGachaBonusReward>> Shop::WriteBonuses(Call& call, const Json& bonuses) {
  std::vector<flatbuffers::Offset<shop::SpinGachaBonusReward>> written;
  for (auto& bonus : bonuses) {
    const auto items = _belongings.Write(call, GoodsOf(bonus["rewards"]));
    // The bonus type is a plain string in the Json and is looked up by its enum name; one that the
    // enum doesn't know is left out.
    for (auto type : shop::EnumValuesGachaBonusRewardType()) {
      if (EnumNameGachaBonusRewardType(type) == bonus["type"]) {
        written.push_back(shop::CreateSpinGachaBonusReward(call.out, type, items));
      }
    }
  }
  return written;
}

flatbuffers::Offset<shop::SpinGachaResponseV2> Shop::Spin(Call& call, const shop::SpinGachaRequestV2& request) {
  const auto id = GetString(request.id());
  call.ObeyWord(id);
  auto& machine = MachineOf(*call.account, id);
  // This id gets wallet and record back, with no price taken and nothing drawn.
  if (id == "empty") return shop::CreateSpinGachaResponseV2(call.out, call.Wallet(), Write(call, machine));
  // Comes before the record is copied below, because it may renew the film spins in it.
  const auto shown = Show(machine, *call.account);
  if (shown.contains("starts_in") && shown["starts_in"]["value"] > 0) throw Refusal{"That has not begun yet"};
  if (shown.value("has_expiration", false) && shown["expires_in"] <= 0) throw Refusal{"That is over"};

  // Whoever can't pay has not spun.
  auto gacha = machine.record;
  // A count of zero or less is taken as one spin.
  const int spins = std::max<int>(request.count(), 1);
  Deal deal{.pays = TakePrice(gacha, _shop["currencies"], request, spins, shown.value("num_free_spins", 0))};
  auto bonuses = Json::array();
  const bool isBound = request.free_spin_type() == shop::FreeSpinType::PromoToken;
  for (int i = 0; i < spins; ++i) {
    const auto& item = Draw(gacha, *machine.odds);
    // What a promo token wins is bound. With |= a thing that is bound by itself remains so with
    // other payments too.
    deal.gets.emplace_back(item).isBound |= isBound;
    CountSpin(gacha, bonuses);
    // The wish ends once its thing has come, so the remaining spins of the same request no longer
    // lean towards it.
    for (auto& reward : gacha["rewards_v2"]) {
      if (reward["item"].value("id", "") == item.value("id", "")) reward["is_wished"] = false;
    }
    if (!gacha.contains("blindbox_info")) {
      Collect(gacha, item.value("id", ""), IsLimitedTime(shown), bonuses);
      continue;
    }
    const auto& known = gacha["items_won"];
    // The thing itself is in deal.gets either way. Here it is only put down as unseen, once,
    // unless it was collected before; Collect follows when it is opened.
    if (std::ranges::find(known, Json(item.value("id", ""))) != known.end()) continue;
    auto& unseen = gacha["blindbox_info"]["unseen_rewards"];
    if (std::ranges::none_of(unseen, [&](auto& one) { return one["id"] == item["id"]; })) unseen.push_back(item);
  }
  // Kept apart before the bonuses join the deal, since the response lists the two separately.
  const auto won = deal.gets;
  for (auto& bonus : bonuses) std::ranges::copy(GoodsOf(bonus["rewards"]), std::back_inserter(deal.gets));
  // Price, things and bonuses change hands in one exchange. If it throws, the record below stays
  // as it was: no spin counted, no pity moved, no film used.
  Exchange(*call.account, "spun " + id, deal);
  machine.record = std::move(gacha);
  if (request.free_spin_type() == shop::FreeSpinType::GachaFreeSpin) {
    Of(*call.account).nextFreeBox = Clock::Current().UtcNow() + FreeBoxEvery;
  }
  const auto wallet = call.Wallet();
  const auto record = Write(call, machine);
  const auto rewards = _belongings.Write(call, won);
  return shop::CreateSpinGachaResponseV2(call.out, wallet, record, rewards, 0,
                                         call.out.CreateVector(WriteBonuses(call, bonuses)));
}

void Shop::AnswerLuck() {
  _server.Answer([this](Call& call, const shop::GetGachaRequest& request) {
    return shop::CreateGetGachaResponse(call.out, Write(call, MachineOf(*call.account, GetString(request.id()))));
  });
  _server.Answer([this](Call& call, const shop::SpinGachaRequestV2& request) { return Spin(call, request); });
  _server.Answer([this](Call& call, const shop::GetGachaProbabilitiesRequest& request) {
    for (auto& entry : _luck["gachas"]) {
      if (entry["fbs.shop.Gacha"]["id"] != GetString(request.id())) continue;
      // A copy, because the title is taken out of it and the town's record has to keep it.
      auto told = entry["fbs.networking.socket.shop.GetGachaProbabilitiesResponse"];
      told.erase("localized_title");  // the guarantees, which the client can tell by itself
      return Tell<shop::GetGachaProbabilitiesResponse>(call, told);
    }
    throw Refusal{"There is no such machine"};
  });
  _server.Answer([this](Call& call, const shop::WishGachaItemRequest& request) {
    auto& machine = MachineOf(*call.account, GetString(request.gacha_id()));
    // Every reward is set anew, so a new wish replaces the old one, and an id that isn't among
    // them clears it.
    for (auto& reward : machine.record["rewards_v2"]) {
      reward["is_wished"] = reward["item"].value("id", "") == GetString(request.item_id());
    }
    return shop::CreateWishGachaItemResponse(call.out, Write(call, machine));
  });
  _server.Answer([this](Call& call, const shop::OpenBlindboxGachaRewardsRequest& request) {
    auto& machine = MachineOf(*call.account, GetString(request.gacha_id()));
    auto gacha = machine.record;
    auto bonuses = Json::array();
    const bool isLimitedTime = IsLimitedTime(Show(machine, *call.account));
    for (unsigned i = 0; request.rewards() && i < request.rewards()->size(); ++i) {
      const auto id = GetString(request.rewards()->Get(i)->id());
      auto& unseen = gacha["blindbox_info"]["unseen_rewards"];
      const auto found = std::ranges::find_if(unseen, [&](auto& one) { return one["id"] == id; });
      // Only what waits unseen is collected, and it is taken off the list first. An id that comes
      // twice in the request or was opened earlier is passed over.
      if (found == unseen.end()) continue;
      unseen.erase(found);
      Collect(gacha, id, isLimitedTime, bonuses);
    }
    Deal deal;
    for (auto& bonus : bonuses) std::ranges::copy(GoodsOf(bonus["rewards"]), std::back_inserter(deal.gets));
    // The things were handed over with the spin, so only bonuses change hands here, and often
    // there are none.
    if (!deal.gets.empty()) Exchange(*call.account, "collected " + GetString(request.gacha_id()), deal);
    machine.record = std::move(gacha);
    const auto record = Write(call, machine);
    return shop::CreateOpenBlindboxGachaRewardsResponse(call.out, record,
                                                        call.out.CreateVector(WriteBonuses(call, bonuses)));
  });

  auto findTable = [this](const std::string& id) -> const Json& {
    for (auto& entry : _luck["gachas"]) {
      // An empty id is turned away, as it would otherwise match the first machine that has no
      // swap_rewards_id.
      if (entry["fbs.shop.Gacha"].value("swap_rewards_id", "") == id && !id.empty()) return entry["fbs.shop.GachaSwapRewards"];
    }
    throw Refusal{"That can't be swapped"};
  };
  _server.Answer([=, this](Call& call, const shop::GetGachaSwapRewardsRequest& request) {
    return Tell<shop::GetGachaSwapRewardsResponse>(call, {{"swap_table", findTable(GetString(request.id()))}});
  });
  _server.Answer([=, this](Call& call, const shop::SwapGachaRewardsRequest& request) {
    const auto& table = findTable(GetString(request.id()));
    Deal deal;
    for (auto* item : *request.items_to_be_swapped()) {
      const auto& given = deal.pays.emplace_back(*item);
      const auto rarity = RarityOf(_belongings.ItemOf(given.id));
      const auto& rarities = table["rewards"];
      const auto odds = std::ranges::find_if(rarities, [&](auto& one) { return RarityByName(one["rarity"].template get<std::string>()) == rarity; });
      if (odds == rarities.end()) throw Refusal{"That can't be swapped"};
      // Each piece is drawn for separately from the odds of its own rarity: 3 of a thing give 3
      // draws. If the given thing is bound, so is what comes for it. Nothing changes hands before
      // the exchange at the end, so one thing without a fitting rarity refuses the whole swap.
      for (int64_t i = 0; i < given.amount; ++i) {
        deal.gets.emplace_back(Draw((*odds)["rewards"], [](auto&) { return true; })).isBound |= given.isBound;
      }
    }
    Exchange(*call.account, "swapped", deal);
    return shop::CreateSwapGachaRewardsResponse(call.out, _belongings.Write(call, deal.gets));
  });
}

}  // namespace Vaziza::Loopback
