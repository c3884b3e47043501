/*
 * Sells what is paid for with money, currency or nothing, and keeps the memberships and the
 * payment card that come from it. The catalogue is in _cash; what an account has bought, its plans
 * and its card are in its Customer, which nearly all handlers share. BuySale settles currency and
 * free sales at once, while BuyIAP goes through Redeem, which turns a receipt into goods and
 * remembers its transaction. Plans bring their rewards again through Bill, which runs when the
 * subscription status is asked for and before a plan changes.
 */
#include "base/Json.h"
#include "loopback/town/Shop.h"

// What costs real money, and sales, which may cost anything.
namespace Vaziza::Loopback {

namespace shop = fbs::networking::socket::shop;
namespace user = fbs::networking::socket::user;
using flatbuffers::GetString;

namespace {

// Billing counts in fixed spans of 30 days, not calendar months.
constexpr auto Month = std::chrono::days(30);
// Expire raises the deed by this name and AnswerMemberships listens for it, so both must use the
// same text.
constexpr auto PlanDeed = "a plan has run out";

// A match in payment_methods is enough. Failing that, apple_id is compared, and store_id only if
// there is no apple_id.
bool IsPaidWith(const nlohmann::json& offer, const std::string& product) {
  for (auto& method : offer.value("payment_methods", nlohmann::json::array())) {
    if (method["method"].value("iap_id", "") == product) return true;
  }
  return offer.value("apple_id", offer.value("store_id", "")) == product;
}

}  // namespace

// Searches the catalogue itself, not what SalesFor leaves over, so Redeem still finds a sale that
// has ended since it was paid. The pointer leads into _cash and is null if nothing has that id.
const Shop::Json* Shop::FindSale(const std::string& id) const {
  for (auto& sale : _cash["cash_shop"][0]["fbs.shop.CashShop"]["iaps"]["iap_sales_v2"]) {
    if (sale["sale_id"] == id) return &sale;
  }
  return nullptr;
}

// An unknown product costs 0, which Redeem takes as a reason to turn the receipt away.
int Shop::CentsOf(const std::string& product) const {
  const auto price = std::ranges::find_if(_cash["prices"], [&](auto& each) { return each["product"] == product; });
  return price == _cash["prices"].end() ? 0 : (*price)["cents"].get<int>();
}

Shop::Json Shop::SalesFor(const Account& account) {
  Json left = Json::array();
  for (auto& sale : _cash["cash_shop"][0]["fbs.shop.CashShop"]["iaps"]["iap_sales_v2"]) {
    const auto current = Now(sale, account);
    // A sale without ends_in never ends. One that hasn't begun stays in the list, which is why
    // BuySale looks at starts_in itself.
    const bool hasEnded = current.contains("ends_in") && current["ends_in"]["value"] == 0;
    if (!hasEnded && !Of(account).boughtSales.contains(sale["sale_id"])) left.push_back(current);
  }
  return left;
}

Shop::Json Shop::RewardsOf(const Json& sale, const Account& account) {
  // fixed_rewards count only when there are no rewards; the two are never added up.
  auto rewards = sale.value("rewards", sale.value("fixed_rewards", Json::array()));
  if (sale.contains("currency")) rewards.push_back(sale["currency"]);
  for (auto more : {"additional_rewards", "bonus_rewards", "premium_rewards"}) {
    // The string_view makes this compare the text; two plain char pointers would compare
    // addresses.
    if (more == std::string_view("premium_rewards") && !IsMember(account)) continue;
    for (auto& reward : sale.value(more, Json::array())) rewards.push_back(reward);
  }
  return rewards;
}

flatbuffers::Offset<flatbuffers::Vector<flatbuffers::Offset<fbs::shop::IAPSaleV2>>> Shop::WriteSales(Call& call) {
  std::vector<flatbuffers::Offset<fbs::shop::IAPSaleV2>> sales;
  for (auto& sale : SalesFor(*call.account)) {
    // Flatbuffers can't build one object inside another, so the sales are finished first and the
    // vector then holds their offsets.
    sales.push_back(call.Embed<fbs::shop::IAPSaleV2>(_tables.Write("fbs.shop.IAPSaleV2", sale)));
  }
  return call.out.CreateVector(sales);
}

void Shop::AnswerPayments() {
  _server.Answer([this](Call& call, const shop::GetIAPSalesRequest&) {
    auto& customer = Of(*call.account);  // every session begins with this request
    const auto now = Clock::Current().UtcNow();
    const auto age = now - customer.since;
    // A negative age means that the clock now stands before since. Two days back, this and the
    // next branch both run; two days ahead, only the next one does. It must happen before since is
    // moved.
    if (age < -std::chrono::days(1)) customer.WaitForNothing();
    // The exchange stands first so that it always runs: hasBegun is set in any case, and the first
    // session always sets since.
    if (!std::exchange(customer.hasBegun, true) || std::chrono::abs(age) > std::chrono::days(1)) {
      customer.since = now;  // what was over is there again
      call.lasts = true;
    }
    return shop::CreateGetIAPSalesResponse(call.out, WriteSales(call));
  });
  _server.Answer([this](Call& call, const shop::GetIAPSaleRequest& request) {
    for (auto& sale : SalesFor(*call.account)) {
      // A sale that is over or already bought isn't in SalesFor, so it gets the empty response
      // below rather than a refusal.
      if (sale["sale_id"] == GetString(request.id())) return Tell<shop::GetIAPSaleResponse>(call, {{"sale", sale}});
    }
    return shop::CreateGetIAPSaleResponse(call.out);
  });
  _server.Answer([](Call& call, const shop::LogIAPSaleImpressionRequest&) {
    return shop::CreateLogIAPSaleImpressionResponse(call.out);
  });
  _server.Answer([this](Call& call, const shop::GetIAPDefinitionsRequest&) {
    Json definitions = Json::array();
    for (auto& entry : _cash["products"]) definitions.push_back(entry["fbs.shop.IAPDefinition"]);
    return Tell<shop::GetIAPDefinitionsResponse>(call, {{"definitions", definitions}});
  });
  _server.Answer([this](Call& call, const shop::GetCashShopRequest&) {
    auto cashShop = Now(_cash["cash_shop"][0]["fbs.shop.CashShop"], *call.account);
    // Now has adapted the whole shop, but only SalesFor drops the sales this account has bought.
    cashShop["iaps"]["iap_sales_v2"] = SalesFor(*call.account);
    const auto& customer = Of(*call.account);
    for (auto& plan : cashShop["iaps"]["subscriptions"]) {
      const bool isDearer = !customer.plan.empty() && CentsOf(plan["id"]) > CentsOf(customer.plan);
      // A dearer plan starts at once and brings its full currency, as Redeem does it, so the full
      // amount is shown. With a plan of 499 cents, one of 999 is changed here and one of 299 is
      // left alone.
      if (isDearer) plan["subscription_gold_prorated"]["value"] = plan["currency"]["amount"];
    }
    if (HasCard(customer)) {
      auto& card = cashShop["iaps"]["payment_cards"][0];
      const auto now = Clock::Current().UtcNow();
      auto secondsTo = [&](Clock::Utc time) {
        return std::max<int64_t>(std::chrono::duration_cast<std::chrono::seconds>(time - now).count(), 0);
      };
      // The card can be claimed once between two resets: a claim before today's reset leaves it
      // claimable, one at or after it doesn't. ClaimPaymentCard applies the same rule.
      const auto today = DayBegan(card["reset_hours"].get<int>());
      card["state"] = {{"card_id", card["vaziza_id"]},
                       {"state", customer.cardClaimedAt < today ? "Claimable" : "Claimed"},
                       {"expires_in", secondsTo(*customer.cardBoughtAt + std::chrono::days(card["duration"].get<int>()))},
                       {"next_reset_in", secondsTo(today + std::chrono::days(1))}};
    }
    return Tell<shop::GetCashShopResponse>(call, {{"cash_shop", cashShop}});
  });
  _server.Answer([this](Call& call, const shop::ClaimPaymentCardRequest& request) {
    auto& customer = Of(*call.account);
    const auto now = Clock::Current().UtcNow();
    const auto& card = _cash["cash_shop"][0]["fbs.shop.CashShop"]["iaps"]["payment_cards"][0];
    const auto today = DayBegan(card["reset_hours"].get<int>());
    if (!HasCard(customer) || card["vaziza_id"] != GetString(request.card_id()) || customer.cardClaimedAt >= today) {
      throw Refusal{"There is nothing on that card today"};
    }
    Exchange(*call.account, "was on the card", {.gets = GoodsOf(card["daily_rewards"])});
    // Set only after Exchange, so if that throws, the day's claim isn't used up.
    customer.cardClaimedAt = now;
    const auto rewards = WriteItems(call, card["daily_rewards"]);
    const auto secondsTo = [&](Clock::Utc time) {
      return int32_t(std::chrono::duration_cast<std::chrono::seconds>(time - now).count());
    };
    const auto state = fbs::shop::CreateUserPaymentCardState(
        call.out, call.Text(GetString(request.card_id())), fbs::shop::PaymentCardState::Claimed,
        secondsTo(*customer.cardBoughtAt + std::chrono::days(card["duration"].get<int>())),
        secondsTo(today + std::chrono::days(1)));
    return shop::CreateClaimPaymentCardResponse(call.out, rewards, state);
  });

  _server.Answer([this](Call& call, const shop::BuySaleRequest& request) {
    const auto id = GetString(request.sale_id());
    call.ObeyWord(id);
    const auto sales = SalesFor(*call.account);
    const auto sale = std::ranges::find_if(sales, [&](auto& each) { return each["sale_id"] == id; });
    // SalesFor has already left out what has ended or been bought, so a second purchase of the
    // same sale stops here too.
    if (sale == sales.end()) throw Refusal{"That sale is over"};
    if (sale->contains("starts_in") && (*sale)["starts_in"]["value"] > 0) throw Refusal{"That has not begun yet"};
    // This is null for any method other than currency, and the branches below rely on that.
    const auto* currency = request.method()->method_as_PaymentMethodCurrency();
    const auto name = EnumNameAnyPaymentMethod(request.method()->method_type());
    for (auto& method : (*sale)["payment_methods"]) {
      // The first method of the requested type decides: it is paid, refused, or left by the break.
      if (method["method_type"] != name) continue;
      Deal deal{.gets = GoodsOf(RewardsOf(*sale, *call.account))};
      if (currency) {
        const Goods price(method["method"]["cost"]), offered(*currency->cost());
        // The client sends the price it was shown. If that was 80 and the sale now costs 100,
        // nothing is taken.
        if (price.Key() != offered.Key() || price.amount != offered.amount) throw Refusal{"The price has changed"};
        deal.pays.push_back(price);
      } else if (name != std::string_view("PaymentMethodFree")) {
        // Neither currency nor free: such a method can't be settled here and ends in the refusal
        // below.
        break;
      }
      Exchange(*call.account, "bought the sale " + id, deal);
      // After Exchange, so a failed payment leaves the sale open, and before WriteSales, so the
      // answer no longer offers it.
      Of(*call.account).boughtSales.insert(id);
      const auto items = _belongings.Write(call, deal.gets);
      return shop::CreateBuySaleResponse(call.out, items, call.Wallet(), WriteSales(call));
    }
    throw Refusal{"That can't be paid like this"};
  });
  _server.Answer([this](Call& call, const shop::BuyIAPRequest& request) { return Redeem(call, request); });
}

// A receipt brings something once. Whatever its product was sold as, whoever has paid gets something for it.
flatbuffers::Offset<shop::BuyIAPResponse> Shop::Redeem(Call& call, const shop::BuyIAPRequest& request) {
  auto& account = *call.account;
  auto& customer = Of(account);
  // With exceptions off, a broken receipt becomes a discarded value, which isn't an object. Hence
  // the is_object tests before each field is read.
  const auto receipt = Json::parse(GetString(request.receipt()), nullptr, false);
  const auto product = receipt.is_object() ? receipt.value("product", "") : "";
  // Films and ended plans are settled before the price is looked up, since a product without a
  // price is refused further down.
  if (receipt.is_object() && receipt.value("store", "") == "films") {
    _belongings.Bring(account, "watched a film", {.gets = {{Goods::Type::Gold, 5}}}, Belongings::Source::RewardVideo);
    return shop::CreateBuyIAPResponse(call.out);
  }
  if (receipt.is_object() && receipt.value("ends", false)) {  // the store says so: nobody has paid on
    // nextPlan has to go as well, or Bill would start it when the next month is due.
    customer.plan = customer.nextPlan = "";
    _server.PushTo(account, [](Call& call) { return user::CreatePremiumSubExpiredEvent(call.out); });
    return shop::CreateBuyIAPResponse(call.out);
  }
  const int cents = CentsOf(product);
  const std::string transaction = receipt.is_object() ? receipt.value("transaction", "") : "";
  const auto redeemed = _receipts.find(transaction);
  const bool isNew = redeemed == _receipts.end();
  // A transaction of another account is refused. One that this account has redeemed before passes,
  // but brings no goods and reports 0 cents.
  if (cents == 0 || (!isNew && redeemed->second != account.id)) {
    const auto error = call.Text(isNew ? "Nobody knows that receipt" : "Somebody else has paid that");
    const auto sales = WriteSales(call);
    return shop::CreateBuyIAPResponse(call.out, 0, call.Wallet(), sales, error);
  }
  std::vector<Goods> goods;
  uint32_t fallback = 0;
  if (isNew) {
    const auto& iaps = _cash["cash_shop"][0]["fbs.shop.CashShop"]["iaps"];
    const Json* sold = nullptr;
    bool beginsLater = false;  // a cheaper plan does, with the next bill
    const auto* pairs = request.sale_id_map();
    if (pairs && pairs->size() > 0) {
      const auto id = GetString(pairs->Get(0)->sale_id());
      const auto* sale = FindSale(id);
      // The insert comes last, so the sale is marked as bought only if it exists and this product
      // pays for it. If it was bought before, sold stays null and the payment is made up for
      // below.
      if (sale && IsPaidWith(*sale, product) && customer.boughtSales.insert(id).second) sold = sale;
    } else {
      for (auto list : {"iaps", "subscriptions", "payment_cards"}) {
        for (auto& each : iaps[list]) {
          // The first match across the three lists wins; after it the loops only run out.
          if (sold || !IsPaidWith(each, product)) continue;
          sold = &each;
          if (list == std::string_view("subscriptions")) {
            // Months already due are settled under the old plan first. Otherwise they would be
            // paid out at the new plan's rate, or lost when billedAt is set to now.
            Bill(account);
            // Going from 999 to 499 cents waits in nextPlan until Bill takes it up. The same price
            // or a higher one starts now and restarts the month.
            beginsLater = cents < CentsOf(customer.plan);
            customer.nextPlan = beginsLater ? product : "";
            if (!beginsLater) customer.plan = product, customer.billedAt = Clock::Current().UtcNow();
          }
          if (list == std::string_view("payment_cards")) customer.cardBoughtAt = Clock::Current().UtcNow();
        }
      }
    }
    // A plan that begins later brings nothing yet; its rewards come with Bill.
    if (sold && !beginsLater) goods = GoodsOf(RewardsOf(*sold, account));
    else if (!sold && !_neighbours.beginPass(account, product)) goods.emplace_back(Goods::Type::Gold, fallback = uint32_t(cents) * 5);
    const auto reason = "paid for " + product;
    if (receipt["store"] == "web") _belongings.Bring(account, reason, {.gets = goods}, Belongings::Source::DirectPurchase);
    else Exchange(account, reason, {.gets = goods});
    // Noted after the goods are brought, so if that throws, the receipt still counts as new.
    _receipts[transaction] = account.id;
  }
  const auto items = _belongings.Write(call, goods);
  const auto sales = WriteSales(call);
  return shop::CreateBuyIAPResponse(call.out, items, call.Wallet(), sales, 0, isNew ? cents : 0, true, fallback);
}

// --- Subscriptions

void Shop::AnswerMemberships() {
  // The deed carries only the id, so the account is looked up, and nothing happens if there is
  // none. A gift stays.
  _server.LetHappen(PlanDeed, [this](auto& id) {
    if (const auto* account = _server.FindAccount(&Account::id, id)) Of(*account).plan = Of(*account).nextPlan = "";
  });
  _server.Answer([this](Call& call, const shop::GetUserSubscriptionStatusRequest&) {
    // Bill may change both the plan and billedAt, so it has to run before they are read.
    call.lasts = Bill(*call.account);
    const auto& customer = Of(*call.account);
    // Rounded up, so a started second counts in full. Billed 12 days ago leaves 18 days, or
    // 1555200 seconds.
    const auto left = std::chrono::ceil<std::chrono::seconds>(customer.billedAt + Month - Clock::Current().UtcNow()).count();
    auto write = [](const std::string& product, const char* source) {
      return Json{{"product_id", product}, {"status", "Active"}, {"source", source}};
    };
    Json all = Json::array();
    if (!customer.plan.empty()) {
      all.push_back(write(customer.plan, "Android"));
      all.back()["next_billing_date_in"]["value"] = left;
    }
    if (!customer.gift.empty()) all.push_back(write(customer.gift, "LM"));
    Json answer = Json::object();
    // The first goes into subscription and the rest into extra_subs. With a plan and a gift that
    // is the plan, then the gift; a gift alone moves up to first. With neither, the answer stays
    // empty.
    if (!all.empty()) {
      answer["subscription"] = all[0];
      all.erase(0);
      answer["extra_subs"] = all;
    }
    return Tell<shop::GetUserSubscriptionStatusResponse>(call, answer);
  });
  _server.Answer([this](Call& call, const shop::GetSubscriptionFeatureInfoListRequest& request) {
    const auto& plans = _cash["member"];
    const auto plan = std::ranges::find_if(plans, [&](auto& each) { return each["plan"] == GetString(request.product_id()); });
    // An unknown product gets the last entry, so the list must not be empty.
    const auto& told = plan == plans.end() ? plans.back() : *plan;  // all that there is
    return Tell<shop::GetSubscriptionFeatureInfoListResponse>(
        call, told["fbs.networking.socket.shop.GetSubscriptionFeatureInfoListResponse"]);
  });
}

// The handler set in AnswerMemberships captures this, so it is replaced before the shop is gone.
// The server must still exist here.
Shop::~Shop() { _server.LetHappen(PlanDeed, nullptr); }

// Pays out all whole months since billedAt and returns whether there were any. The division cuts
// off the rest, and a clock set back gives less than 1, so nothing happens.
bool Shop::Bill(Account& account) {
  auto& customer = Of(account);
  const auto months = (Clock::Current().UtcNow() - customer.billedAt) / Month;
  if (months < 1) return false;
  // Moved by whole months rather than to now, so no days are lost: after 65 days it moves by 60,
  // and 5 count towards the next month.
  customer.billedAt += months * Month;
  // The waiting plan takes over before the rewards are added up, so it applies to all the months
  // due, even if there are several.
  if (!customer.nextPlan.empty()) customer.plan = std::exchange(customer.nextPlan, "");
  Deal deal;
  for (auto& product : {customer.plan, customer.gift}) {
    for (auto& plan : _cash["cash_shop"][0]["fbs.shop.CashShop"]["iaps"]["subscriptions"]) {
      // An account may have no plan or no gift; the empty one is skipped before it can match
      // anything.
      if (product.empty() || !IsPaidWith(plan, product)) continue;
      for (auto& goods : GoodsOf(RewardsOf(plan, account))) deal.gets.push_back(goods.Times(months));
    }
  }
  if (!deal.gets.empty()) _belongings.Bring(account, "members get it every month", deal, Belongings::Source::ServerReward);
  // True even if there were no goods, because billedAt has moved.
  return true;
}

bool Shop::HasCard(const Customer& customer) const {
  const auto& card = _cash["cash_shop"][0]["fbs.shop.CashShop"]["iaps"]["payment_cards"][0];
  const std::chrono::days duration(card["duration"].get<int>());
  // The card runs from its purchase and is over at the very moment the duration is reached. An
  // account that never bought one has no time to compare.
  return customer.cardBoughtAt && Clock::Current().UtcNow() < *customer.cardBoughtAt + duration;
}

void Shop::Expire(Account& account) {
  // The plan is cleared by the handler for this deed, so AnswerMemberships must have run before.
  // The event then tells the client.
  _server.Happen(PlanDeed, account.id);
  _server.PushTo(account, [](Call& call) { return user::CreatePremiumSubExpiredEvent(call.out); });
}

}  // namespace Vaziza::Loopback
