/*
 * Installs a test store and test films as device plugins and gives them what they call: a menu in
 * place of a payment dialog, a timed wait in place of a video, and a way to pass receipts to the
 * servers. UseTestPurchases wires this up and hands both objects over to the plugins, which own
 * them from then on. Receipts go out through Send; TellServers turns its errors into false, while
 * EndTestPlan lets them through to its caller.
 */
#include "screens/main/TestPurchases.h"

#include <cstdlib>

#include "core/Constants.h"
#include "device/services/TestFilms.h"
#include "device/services/TestStore.h"
#include "engine/device/Plugins.h"
#include "items/AskServer.h"
#include "items/GameItem.h"
#include "l10n/strings/screens/main.h"
#include "net/Envelope.h"
#include "shop/IAPSaleV2.h"
#include "shop/IShopManager.h"
#include "shop/Offerwalls.h"
#include "ui/popups/Ask.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza {

using namespace UI;
using Type = UIGenericMenu::ButtonType;

namespace {

// Names the rewards of the sale being bought, joined by commas. The result is empty without a
// shop, a purchase, a sale id or a listed sale with that id, and AskBuyer then keeps the store's
// description.
std::string DescribeSale() {
  const auto* shop = Module::TryGet<IShopManager>();
  const auto purchase = shop ? shop->PurchaseInProgress() : nullptr;
  if (!purchase || purchase->SaleId.empty()) return "";
  const auto sale = std::ranges::find(shop->Sales(), purchase->SaleId, [](auto& each) { return each->SaleId; });
  if (sale == shop->Sales().end()) return "";
  std::vector<std::string> names;
  for (auto& reward : (*sale)->Rewards) names.push_back(reward->DisplayName(reward->Amount > 1));
  return fmt::format("{}", fmt::join(names, ", "));
}

Task<TestStore::Answer> AskBuyer(TestStore::Product product, std::string description) {
  using enum TestStore::Answer;
  const bool isPlan = product.Kind == Engine::StorePlugin::ProductKind::Subscription;
  if (description.empty() && isPlan) description = Strings::lm_plus;  // of another plan nobody says more
  // With the price "$5", a description "500 coins $5" becomes "500 coins". The names from
  // DescribeSale replace it if there are some, and if nothing is left the menu shows the product
  // id.
  description = Trim(Replace(description, product.PriceText, ""));       // which stands above
  if (auto rewards = DescribeSale(); !rewards.empty()) description = std::move(rewards);
  const auto answer = co_await Ask<TestStore::Answer>([&](auto choose) -> Ref<UIView> {
    return UIGenericMenu::Open(
        {.Title = product.PriceText,
         .Icon = UIGenericMenu::IconType::Lock,
         .Content = UILabel::PreLocalized(description.empty() ? product.Id : description),
         .Buttons = {{.Type = Type::Primary, .Text = Strings::buy, .Callback = choose.With(Buy)},
                     {.Type = Type::Destructive, .Text = Strings::decline, .Callback = choose.With(Decline)},
                     {.Type = Type::GrayTransparent, .Text = Strings::cancel, .Callback = choose.With(Cancel)}}});
  });
  // No choice at all counts as Cancel, not as Decline.
  co_return answer.value_or(Cancel);
}

Task<> Send(std::string receipt) {
  using namespace fbs::networking::socket::shop;
  WireBuilder builder;
  const auto request = CreateBuyIAPRequest(builder, builder.Text(receipt));
  // The content of the response isn't used: coming back without an exception is what counts as
  // success.
  co_await AskServer<BuyIAPResponse>(std::move(builder), request);
}

Task<bool> TellServers(std::string receipt) {
  try {
    co_await Send(std::move(receipt));
    co_return true;
  } catch (const Error&) {
    co_return false;
  }
}

// What was watched for its own sake is paid for by whoever advertises: they tell the servers.
Task<bool> PlayFilm(std::string placement) {
  constexpr int length = 3'000;
  // Timer and button answer the same question: false after three seconds for a film watched to its
  // end, true for one that was cancelled. Clicks on the background don't close the menu, so they
  // can't cut the film short.
  const auto isSkipped = co_await Ask<bool>([](auto skip) -> Ref<UIView> {
    Async::Run([skip]() -> Task<> {
      co_await Async::Delay(length);
      skip(false);
    });
    return UIGenericMenu::Open({.Title = Strings::watch_video,
                                .Icon = UIGenericMenu::IconType::Hourglass,
                                .Buttons = {{.Type = Type::GrayTransparent,
                                             .Text = Strings::cancel,
                                             .Callback = skip.With(true)}}},
                               {.CloseOnBackgroundClick = false});
  });
  // The answer is optional, and no value differs from false, too. So a missing answer counts as
  // skipped, just as true does.
  if (isSkipped != false) co_return false;
  // The result is ignored: the film counts as watched even if the servers couldn't be told.
  if (placement == Shop::Offerwalls::VideoAdPlacement::Offerwall().Id) co_await TellServers(R"({"store": "films"})");
  co_return true;
}

}  // namespace

void UseTestPurchases() {
  auto store = std::make_unique<TestStore>(Constants::PersistentDataPath() / "store", AskBuyer);
  if (const char* habit = std::getenv("VAZIZA_STORE")) {
    // Without the variable the store keeps its own default; a value that can't be parsed gives
    // Prompt.
    store->HandsOver = ParseEnum<TestStore::Habit>(habit).value_or(TestStore::Habit::Prompt);
  }
  store->TellOfPlan = TellServers;
  // The store keeps the connection, so the listener goes with the store it points to. Moving the
  // unique_ptr into the plugins below doesn't change the address of the store.
  store->PlanEnd = Signal::AddListener<ServerMessage<fbs::networking::socket::user::PremiumSubExpiredEvent>>(
      [store = store.get()](auto&) { store->EndPlan(); });
  auto& plugins = Engine::Plugins::Current();
  plugins.store = std::move(store);
  plugins.rewardedVideo = std::make_unique<TestFilms>(PlayFilm);
}

bool HasTestStore() {
  const auto& store = Engine::Plugins::Current().store;
  return store && store->IsTest();
}

Task<> EndTestPlan() {
  const bool isSure = co_await UIGenericMenu::Confirm(
      {.Title = Strings::cancel_subscription,
       .Icon = UIGenericMenu::IconType::Alert,
       .Content = Engine::Make<UILabel>(Strings::lm_plus),
       .Buttons = {{.Type = Type::Destructive, .Text = Strings::cancel_subscription},
                   {.Type = Type::GrayTransparent, .Text = Strings::keep_current_plan}}});
  // This tells the servers and leaves the local plan alone. EndPlan is called by the listener in
  // UseTestPurchases when PremiumSubExpiredEvent comes.
  if (isSure) co_await Send(R"({"store": "test", "ends": true})");
}

}  // namespace Vaziza
