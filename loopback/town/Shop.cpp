/*
 * Loads what the town sells and holds what the shop's answers have in common: the customer's
 * record, the ageing of times, daily limits and prices. The constructor reads the files first and
 * then registers the answers. Customers come into being on first access, and from that moment
 * their times run.
 */
#include "loopback/town/Shop.h"

#include "loopback/town/Age.h"

namespace Vaziza::Loopback {

using flatbuffers::GetString;

Shop::Shop(Server& server, const Rooms& rooms, Belongings& belongings, Neighbours neighbours)
    : _server(server), _belongings(belongings), _neighbours(std::move(neighbours)) {
  auto read = [&](const char* file) {
    auto all = Json::parse(rooms.Read("town", file));
    JsonTables::Refresh(all);
    CompleteAddresses(all, server);
    return all;
  };
  _shop = read("shop.json");
  _cash = read("cash.json");
  for (auto& pass : read("season.json")["pass"]) _cash["prices"].push_back(pass);
  _luck = read("luck.json");
  // The files have to be in place by now: AnswerDaily keeps references into _cash, and machines
  // point to their odds in _luck. Replacing either Json later would leave those dangling.
  AnswerPages();
  AnswerPurchases();
  AnswerPayments();
  AnswerMemberships();
  AnswerDaily();
  AnswerTips();
  AnswerLuck();
}

// Those who try the client out may use all of it, however they have come by that.
Shop::Customer& Shop::Of(const Account& account) {
  // Gift and plan are set only when the record is made, so a later change to them isn't undone by
  // the next look.
  const auto [entry, isNew] = _customers.try_emplace(account.id);
  auto& customer = entry->second;
  if (isNew && (account.username == "ada" || account.username == "cleo")) customer.gift = "vaziza_alpha_premium_999";
  if (isNew && account.username == "cleo") customer.plan = "vaziza_alpha_premium_499";
  return customer;
}

// value is taken by copy, so the town's own record doesn't age with it.
Shop::Json Shop::Now(Json value, const Account& account) {
  const auto age =
      std::chrono::duration_cast<std::chrono::seconds>(Clock::Current().UtcNow() - Of(account).since).count();
  Age(value, age);
  return value;
}

std::vector<Goods> Shop::GoodsOf(const Json& items) {
  std::vector<Goods> goods;
  for (auto& item : items) goods.emplace_back(item);
  return goods;
}

// The tables are finished before the vector begins, because a FlatBuffer can't be built with one
// nested in the other.
flatbuffers::Offset<flatbuffers::Vector<flatbuffers::Offset<fbs::item::GameItem>>> Shop::WriteItems(Call& call,
                                                                                                    const Json& items) {
  std::vector<flatbuffers::Offset<fbs::item::GameItem>> tables;
  for (auto& item : items) tables.push_back(call.Embed<fbs::item::GameItem>(_tables.Write("fbs.item.GameItem", item)));
  return call.out.CreateVector(tables);
}

// The day is part of the key, so each midnight in UTC the count begins again at 0 without a reset.
// The result is a reference, through which a buyer's count can be raised.
int& Shop::BoughtToday(const Account& account, const std::string& collectionId, size_t section, size_t offer) {
  const auto today = std::chrono::floor<std::chrono::days>(Clock::Current().UtcNow()).time_since_epoch().count();
  return Of(account).boughtOffers[fmt::format("{} {}/{}/{}", today, collectionId, section, offer)];
}

void Shop::TellLimits(Json& collection, const Account& account) {
  const auto tomorrow = std::chrono::floor<std::chrono::days>(Clock::Current().UtcNow()) + std::chrono::days(1);
  for (size_t i = 0; i < collection["sections"].size(); ++i) {
    auto& offers = collection["sections"][i]["offers"];
    for (size_t j = 0; j < offers.size(); ++j) {
      const auto limit = offers[j].find("max_purchasable_configuration");
      if (limit == offers[j].end()) continue;
      // purchases_remaining is the limit when read and what is left when written: 5 with 2 bought
      // becomes 3. A second pass over the same Json would make it 1, so this needs a copy of the
      // collection.
      const int left = limit->value("purchases_remaining", 0) - BoughtToday(account, collection["id"], i, j);
      (*limit)["purchases_remaining"] = std::max(left, 0);
      (*limit)["resets_at"] = std::chrono::duration_cast<std::chrono::seconds>(tomorrow.time_since_epoch()).count();
    }
  }
}

Shop::Json& Shop::Collection(const std::string& id) {
  for (auto& entry : _shop["collections"]) {
    if (entry["key"] == id) return entry["fbs.shop.ItemCollection"];
  }
  throw Refusal{"That is over"};
}

// What a thing costs by itself. The cash shop has prices of its own.
Goods Shop::PriceOf(const fbs::item::GameItem& item) {
  const Goods wanted(item);
  auto offers = _cash["cash_shop"][0]["fbs.shop.CashShop"].value("bubble_offers", Json::array());
  for (auto& entry : _cash["gold_bars"]) offers.push_back(entry["fbs.shop.CashShopItem"]);
  for (auto& offer : offers) {
    const Goods offered(offer["item"]);
    // Money is sold in fixed bundles, so its amount has to match and the cost is taken once. A
    // thing is priced by the piece: 3 at a cost of 50 come to 150.
    if (offered.Key() == wanted.Key() && (!offered.IsMoney() || offered.amount == wanted.amount)) {
      return Goods(offer["cost"]).Times(offered.IsMoney() ? 1 : wanted.amount);
    }
  }
  // Money that no offer has is not looked up among the things, and so ends in the refusal.
  const auto& known = wanted.IsMoney() ? Json() : _belongings.ItemOf(wanted.id);
  const Json::json_pointer cost("/descriptor_metadata/shop_attributes/cost");
  if (!known.is_object() || !known.contains(cost)) throw Refusal{"That is not for sale"};
  return Goods(known.at(cost)).Times(wanted.amount);
}

}  // namespace Vaziza::Loopback
