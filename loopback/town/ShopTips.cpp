/*
 * Keeps the tips of each room as a list of JSON entries and answers requests about them. A tip to
 * a user is passed on at once, while one to a room stays in its entry under "gold" until the owner
 * of the room claims it. Claiming erases that key and leaves the entry, so the lists of recent
 * tips and top tippers go on showing what was given. The gold in a jar is therefore a sum worked
 * out afresh whenever it is needed.
 */
#include "core/ObjectId.h"
#include "loopback/town/Pages.h"
#include "loopback/town/Person.h"
#include "loopback/town/Shop.h"

// What people give each other, and the jars in rooms.
namespace Vaziza::Loopback {

namespace room = fbs::networking::socket::room;
namespace tip_jar = fbs::networking::socket::room::tip_jar;
using flatbuffers::GetString;

// Claimed tips have no "gold" key and count as 0, so entries of 50, 20 and a claimed one give 70.
// Asking for a room without tips adds an empty list for it.
int64_t Shop::GoldIn(const std::string& roomId) {
  int64_t gold = 0;
  for (auto& tip : _tips[roomId]) gold += tip.value("gold", int64_t());
  return gold;
}

void Shop::TellOwner(const std::string& roomId, std::string_view jar) {
  // Rooms whose owner has no account here, such as those of the residents, have nobody to tell.
  const auto* owner = _server.FindAccount(&Account::id, _neighbours.ownerOf(roomId));
  if (!owner) return;
  _server.PushTo(*owner, [&](Call& call) {
    const auto id = call.Text(jar);
    const auto gold = fbs::item::CreateCurrencyCost(call.out, int32_t(GoldIn(roomId)), fbs::item::CurrencyType::Gold);
    const auto tippers = std::ranges::count_if(_tips[roomId], [](auto& tip) { return tip.contains("gold"); });
    return tip_jar::CreateTipJarOwnerUpdateEvent(call.out, id, gold, 0, uint32_t(tippers));
  });
}

void Shop::AnswerTips() {
  for (auto& entry : _cash["tipped"]) {
    auto& tip = _tips[entry["room"]].emplace_back(entry["fbs.room.TipJarRecentTip"]);
    // Tips read from the stored data start out unclaimed, with the gold they were given as.
    tip["gold"] = tip["item"]["amount"];
    const auto time = ObjectId::FromText(tip["id"].get<std::string>()).CreationTime();  // not that of the last start
    tip["tipped_at"] = std::chrono::duration_cast<std::chrono::seconds>(time.time_since_epoch()).count();
  }
  _server.Answer([this](Call& call, const tip_jar::GetTipOptionsRequest&) {
    Json options = Json::array();
    for (auto& bar : _cash["gold_bars"]) options.push_back(bar["fbs.shop.CashShopItem"]["item"]);
    const auto& told = _cash["tips"][0]["fbs.networking.socket.room.tip_jar.GetTipOptionsResponse"];
    for (auto& option : told["options"]) options.push_back(option);
    return tip_jar::CreateGetTipOptionsResponse(call.out, WriteItems(call, options));
  });
  _server.Answer([this](Call& call, const room::SendTipRequest& request) {
    const auto target = GetString(request.target_id()), message = GetString(request.message());
    call.ObeyWord(message);
    const Goods given(*request.item());
    const Json::json_pointer price("/descriptor_metadata/shop_attributes/sell_price/amount");
    // Money counts as it is, anything else by its sell price: 3 pieces that sell for 5 make 15,
    // and something without a sell price makes 0.
    const int64_t gold =
        given.IsMoney() ? given.amount : _belongings.ItemOf(given.id).value(price, int64_t()) * given.amount;
    if (request.tip_type() == fbs::inbox::TipType::User) {
      auto& receiver = call.Reach(request.target_id());
      // The inner Exchange runs first and its result is what the receiver is brought, so if paying
      // throws, nothing reaches them.
      _belongings.Bring(receiver, "was tipped", {.gets = Exchange(*call.account, "tipped", {.pays = {given}})});
      Json tip{{"item", {{"type", "Gold"}, {"amount", gold}}}, {"type", "User"}};
      if (!message.empty()) tip["custom_message"] = message;
      _neighbours.noteTip(*call.account, receiver, std::move(tip));
      return room::CreateSendTipResponse(call.out);
    }
    const auto roomId = GetString(request.room_id());
    // Nothing is handed to the owner yet. The tip entry below stands for the gold until
    // ClaimTipJarRequest pays it out.
    Exchange(*call.account, "tipped", {.pays = {given}});
    // The amount is there twice on purpose of use: "gold" disappears with the claim, while "item"
    // stays for the lists.
    Json tip{{"id", ObjectId::GenerateNewId().ToString()},
             {"item", {{"type", "Gold"}, {"amount", gold}}},
             {"tipped_at", SecondsNow()},
             {"message", message},
             {"message_language", call.account->language},
             {"gold", gold}};
    // Without a "tipper" the entry still fills the jar, but the sums of the top tippers pass it
    // by.
    if (!request.anonymous()) tip["tipper"] = PersonOf(_server, call.account->id);
    auto& tips = _tips[roomId];
    // New tips go to the front, which makes page 0 of the recent tips the latest ones.
    tips.insert(tips.begin(), std::move(tip));
    TellOwner(roomId, target);
    return room::CreateSendTipResponse(call.out);
  });

  _server.Answer([this](Call& call, const tip_jar::GetTipJarRequest& request) {
    const auto roomId = GetString(request.room_id());
    const auto tippers = std::ranges::count_if(_tips[roomId], [](auto& tip) { return tip.contains("gold"); });
    const auto* owner = _server.FindAccount(&Account::id, _neighbours.ownerOf(roomId));
    const auto id = call.Text(GetString(request.tip_jar_id()));
    const auto gold = fbs::item::CreateCurrencyCost(call.out, int32_t(GoldIn(roomId)), fbs::item::CurrencyType::Gold);
    const auto user = owner ? call.User(*owner) : 0;
    return tip_jar::CreateGetTipJarResponse(call.out, fbs::room::CreateTipJar(call.out, id, gold, uint32_t(tippers), user));
  });
  _server.Answer([this](Call& call, const tip_jar::ClaimTipJarRequest& request) {
    const auto roomId = GetString(request.room_id());
    if (_neighbours.ownerOf(roomId) != call.account->id) throw Refusal{"That jar is somebody else's"};
    const auto gold = GoldIn(roomId);
    if (gold == 0) return tip_jar::CreateClaimTipJarResponse(call.out);
    Exchange(*call.account, "was in the jar", {.gets = {{Goods::Type::Gold, gold}}});
    // The gold is erased after Exchange has paid it, so a second claim finds 0 and returns early
    // with an empty answer.
    for (auto& tip : _tips[roomId]) tip.erase("gold");
    return tip_jar::CreateClaimTipJarResponse(
        call.out, fbs::item::CreateCurrencyCost(call.out, int32_t(gold), fbs::item::CurrencyType::Gold));
  });
  _server.Answer([this](Call& call, const tip_jar::GetRecentTipsRequest& request) {
    const auto& tips = _tips[GetString(request.room_id())];
    // Both ends are held to the size of the list. With 5 tips and pages of 2, page 2 runs from 4
    // to 5 and has no more after it, and page 9 is empty.
    const size_t first = std::min(request.page() * PageSize, tips.size()), end = std::min(first + PageSize, tips.size());
    // A copy, so refreshing the people in it leaves the kept tips as they are.
    Json page = std::vector(tips.begin() + ptrdiff_t(first), tips.begin() + ptrdiff_t(end));
    RefreshPeople(_server, page);
    return Tell<tip_jar::GetRecentTipsResponse>(call, {{"recent_tips", page}, {"has_more", end < tips.size()}});
  });
  _server.Answer([this](Call& call, const tip_jar::GetTopTippersRequest& request) {
    std::map<std::string, Json> sums;
    for (auto& tip : _tips[GetString(request.room_id())]) {
      if (!tip.contains("tipper")) continue;
      auto& sum = sums[tip["tipper"]["id"]];
      // The first tip of each tipper starts their sum at 0, and the line below adds to it. Tips
      // are summed by the id of the tipper and from "item", so claimed ones count too.
      if (sum.is_null()) sum = {{"user", tip["tipper"]}, {"total_tipped", {{"type", "Gold"}, {"amount", 0}}}};
      auto& amount = sum["total_tipped"]["amount"];
      amount = amount.get<int64_t>() + tip["item"]["amount"].get<int64_t>();
    }
    std::vector<Json> top;
    for (auto& [id, sum] : sums) top.push_back(sum);
    std::ranges::sort(top, std::greater(), [](auto& sum) { return sum["total_tipped"]["amount"].template get<int64_t>(); });
    // Page 0 holds the entire ranking, so there is nothing left for later pages.
    if (request.page() > 0) top.clear();
    Json written = top;
    RefreshPeople(_server, written);
    return Tell<tip_jar::GetTopTippersResponse>(call, {{"top_tippers", written}});
  });
  _server.Answer([this](Call& call, const tip_jar::DeleteRecentTipMessageRequest& request) {
    for (auto& tip : _tips[GetString(request.room_id())]) {
      // The entry itself stays, because its gold and its part in the ranking do not depend on the
      // message.
      if (tip["id"] == GetString(request.recent_tip_id())) tip["message"] = "";
    }
    return tip_jar::CreateDeleteRecentTipMessageResponse(call.out);
  });
}

}  // namespace Vaziza::Loopback
