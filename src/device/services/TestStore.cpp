/*
 * Sells products by asking through _ask, and reports the outcome through the events Completed and
 * Failed. Register must come first, since Sell finds only registered products. A sale is written
 * to the file before it is announced, and stays there until Confirm removes it; Register announces
 * again whatever is still there. One sale runs at a time, and HandsOver decides when and how often
 * its completion is told.
 */
#include "device/services/TestStore.h"

#include <nlohmann/json.hpp>

#include "base/Json.h"
#include "base/Numbers.h"
#include "core/ObjectId.h"

namespace Vaziza {

namespace {

constexpr std::string_view UnconfirmedKey = "unconfirmed";
constexpr int LongTime = 20'000;

// Products are named after their prices: "vaziza_sale_4.99", "vaziza_premium_499".
int CentsOf(std::string_view id) {
  std::string number;
  // Takes the first number in the id and stops at the first other character after it. A point
  // counts only after a digit.
  for (const char letter : id) {
    const bool isPart = (letter >= '0' && letter <= '9') || (letter == '.' && !number.empty());
    if (isPart) number += letter;
    else if (!number.empty()) break;
  }
  const double price = Parse<double>(number).value_or(0);
  // With a point the number is dollars, without one it is cents: "4.99" and "499" both give 499.
  // Rounding absorbs the inexact product of 4.99 and 100. An id without digits costs 0.
  return SaturateRounded<int>(number.contains('.') ? price * 100 : price);
}

}  // namespace

TestStore::TestStore(std::filesystem::path file, Ask ask) : _file(std::move(file)), _ask(std::move(ask)) {}

Task<std::vector<TestStore::Product>> TestStore::Register(std::vector<Definition> definitions) {
  std::vector<Product> added;
  const auto plan = _file.Get<std::string>(PlanKey);
  for (auto& definition : definitions) {
    const int cents = CentsOf(definition.Id);
    added.push_back({.Id = definition.Id,
                     .StoreId = definition.StoreId,
                     .PriceText = fmt::format("${}.{:02}", cents / 100, cents % 100),
                     .CurrencyCode = "USD",
                     .Price = cents / 100.0,
                     .Kind = definition.Kind,
                     .HasReceipt = plan == definition.StoreId,
                     .IsSubscribed = plan == definition.StoreId});
  }
  _products.insert(_products.end(), added.begin(), added.end());
  // Waits for the next frame, so that the products are returned before their old purchases
  // complete. The loop runs over a copy of the list, so a listener may call Confirm meanwhile.
  Later([this] {
    for (auto& purchase : ReadUnconfirmed()) Completed.SendToAll(purchase);
  });
  co_return added;
}

void TestStore::Buy(const std::string& id, const std::string& description) { Sell(id, description); }
// The file holds a single plan, so the new one simply takes the place of the old, whichever that
// was.
void TestStore::ChangePlan(const std::string&, const std::string& toId, ReplacementMode mode) { Sell(toId, "", mode); }

void TestStore::Later(std::function<void()> action) {
  // Holds _life only weakly: a waiting action does not prolong the store's life, and is dropped
  // once the store is gone.
  Async::RunNextFrameOnMainThread([life = std::weak_ptr(_life), action = std::move(action)] {
    if (life.lock()) action();
  });
}

void TestStore::Sell(const std::string& id, const std::string& description, std::optional<ReplacementMode> change) {
  const auto product = std::ranges::find(_products, id, &Product::Id);
  const bool isBusy = _selling && !_selling->IsCompleted();
  // Both failures are told in the next frame, never from within Buy. A running sale is looked at
  // first: an unknown id then gives Pending, not NoProduct.
  if (product == _products.end() || isBusy) {
    return Later([this, id, isBusy] { Failed.SendToAll(id, isBusy ? Failure::Pending : Failure::NoProduct); });
  }
  // The product is copied, because Register may enlarge _products and move its elements while the
  // sale waits for an answer.
  _selling = Async::Run([=, this, product = *product] { return SellAsync(product, description, change); });
}

Task<> TestStore::SellAsync(Product product, std::string description, std::optional<ReplacementMode> change) {
  const auto answer = co_await _ask(product, description);
  if (answer != Answer::Buy) {
    Failed.SendToAll(product.Id, answer == Answer::Cancel ? Failure::Cancelled : Failure::Declined);
    co_return;
  }
  Purchase purchase;
  purchase.StoreId = product.StoreId;
  purchase.TransactionId = ObjectId::GenerateNewId().ToString();
  purchase.Receipt =
      WriteJson({{"store", "test"}, {"product", purchase.StoreId}, {"transaction", purchase.TransactionId}});
  // Saved before anybody hears of it, so that a purchase whose handling is cut short comes again
  // with the next Register.
  auto unconfirmed = ReadUnconfirmed();
  unconfirmed.push_back(purchase);
  WriteUnconfirmed(unconfirmed);
  // A deferred change leaves the present plan in the file.
  const bool isLater = change == ReplacementMode::Deferred;
  if (product.Kind == ProductKind::Subscription && !isLater) _file.Set(PlanKey, product.StoreId);

  // Only a change of plan has to be told, and without TellOfPlan it counts as known.
  const bool isKnown = !change || !TellOfPlan || co_await TellOfPlan(purchase.Receipt);
  // The purchase remains unconfirmed in the file, so Pending here means that a later Register
  // completes it.
  if (!isKnown || HandsOver == Habit::NextRun) co_return Failed.SendToAll(product.Id, Failure::Pending);
  if (HandsOver == Habit::Late) co_await Async::Delay(LongTime);
  Completed.SendToAll(purchase);
  // Carries the same TransactionId as the first time, by which a receiver can tell the repetition.
  if (HandsOver == Habit::Twice) Completed.SendToAll(purchase);
}

void TestStore::Confirm(const std::string& transactionId) {
  auto unconfirmed = ReadUnconfirmed();
  // An id that is not in the list, or was confirmed before, removes nothing.
  std::erase_if(unconfirmed, [&](auto& purchase) { return purchase.TransactionId == transactionId; });
  WriteUnconfirmed(unconfirmed);
}

std::vector<TestStore::Purchase> TestStore::ReadUnconfirmed() const {
  std::vector<Purchase> purchases;
  const auto text = _file.Get<std::string>(UnconfirmedKey);
  for (auto& entry : text ? ParseJson(*text) : Json::array()) {
    auto& purchase = purchases.emplace_back();
    Convert(Member(entry, "product"), purchase.StoreId);
    Convert(Member(entry, "transaction"), purchase.TransactionId);
    // The receipt is the whole entry, and WriteUnconfirmed stores nothing else: a further field of
    // Purchase would have to be in the receipt to survive.
    purchase.Receipt = WriteJson(entry);
  }
  return purchases;
}

void TestStore::WriteUnconfirmed(const std::vector<Purchase>& purchases) {
  auto entries = Json::array();
  for (auto& purchase : purchases) entries.push_back(ParseJson(purchase.Receipt));
  _file.Set(UnconfirmedKey, WriteJson(entries));
  _file.Save();
}

}  // namespace Vaziza
