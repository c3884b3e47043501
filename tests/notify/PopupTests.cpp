/*
 * Checks what the notification and popup managers make of push data, reminders, invitations, sales
 * and a return to the app. Tests dispatch signals or call a manager, run frames and look at the
 * signals or commands that come out. Popups share one queue in SessionPopupManager: an entry must
 * end before the next starts, and a popup shown through a signal keeps its turn as long as
 * somebody holds the signal's lease.
 */
#include "analytics/ShopTracking.h"
#include "commands/People.h"
#include "core/signals/AppSignals.h"
#include "core/signals/NotificationSignals.h"
#include "core/signals/RoomSignals.h"
#include "device/AppInfo.h"
#include "engine/device/Plugins.h"
#include "net/NetworkExceptions.h"
#include "net/SessionFixture.h"
#include "notify/InAppNotifications.h"
#include "notify/NotificationManager.h"
#include "notify/NotificationSettingsManager.h"
#include "notify/PushNotificationManager.h"
#include "notify/SessionPopups.h"
#include "rooms/ExperienceInvite.h"
#include "shop/IAPSaleV2.h"
#include "shop/IShopManager.h"
#include "shop/ItemCollectionReward.h"
#include "shop/PaymentCard.h"
#include "shop/PaymentMethod.h"
#include "shop/ShopSignals.h"
#include "social/NativePluginsManager.h"
#include "social/UserManager.h"
#include "social/inbox/InboxManager.h"
#include "support/LoadedModules.h"

namespace Vaziza {

TEST(PushNotifications, LeadWhereTheFirstKnownKeySays) {
  // The order within the data does not count: `username` wins though `postId` stands before it. A
  // key without a value is passed over, so the second case leads to the post.
  const std::pair<PushNotificationManager::Data, std::string> cases[] = {
      {{{"postId", "1"}, {"username", "ann"}}, "RouteToUserProfileWithUsername"},
      {{{"postId", "1"}, {"username", std::nullopt}}, "RouteToPost"},
      {{{"voiceCallId", "1"}, {"conversationId", "2"}}, "RouteToVoiceCall"},
      {{{"conversationId", "2"}}, "RouteToConversation"},
      {{{"deeplinkUrl", "https://elsewhere.example/"}, {"postId", "1"}}, ""},
      {{{"roomCode", "lamps"}}, "RouteToRoom"},
      {{{"weather", "fine"}}, ""},
      {{}, ""},
  };
  for (auto& [data, command] : cases) {
    const auto parsed = PushNotificationManager::ParseCommand(data);
    EXPECT_EQ(parsed ? parsed.Name() : "", command);
  }
}

struct Reminders : SessionFixture {
  // The modules and the listener are members, so they are in place before the session begins here.
  Reminders() { Begin(); }
  void Remind(std::string message, int seconds) {
    // Each reminder is of the same kind, so a second one replaces the first. Its time comes from
    // the clock of the frames, which the tests move on.
    PushNotificationManager::Instance()->ScheduleNotification(
        LocalNotifications::EnergyRefill, std::move(message), frames.clock.UtcNow() + std::chrono::seconds(seconds));
  }

  LoadedModules<NotificationSettingsManager, NotificationManager, InAppNotificationManager, PushNotificationManager>
      modules{frames};
  std::vector<std::string> shown;
  // Hears of notices when they are queued, as no test here lends a place to show them. Each has to
  // be a Banner, whose message is read.
  Connection listening = Signal::AddListener<Signals::NotificationQueued>([this](auto& signal) {
    shown.push_back(std::dynamic_pointer_cast<Banner>(signal.Notification)->Message);
  });
};

TEST_F(Reminders, ComeAsBanners) {
  Remind("soon", 30);
  Remind("later", 60);  // in its place
  ASSERT_TRUE(frames.RunUntil([] { return Module::Get<INotificationSettingsManager>().Settings() != nullptr; }));
  // 50 frames of one second each go past the 30 seconds of "soon" but not the 60 of "later", so
  // "soon" would be in the list by now had it not been replaced.
  frames.Run(50, 1);
  EXPECT_TRUE(shown.empty());
  ASSERT_TRUE(frames.RunUntil([this] { return !shown.empty(); }, 10000));
  EXPECT_EQ(shown, std::vector<std::string>{"later"});
}

TEST_F(Reminders, StayAwayFromWhoeverWantsNone) {
  auto& wishes = Module::Get<INotificationSettingsManager>();
  modules.Do([&]() -> Task<> { co_await wishes.GetNotificationSettingsAsync(); });
  int updates = 0;
  auto listening = Signal::AddListener<NotificationSettingsUpdated>([&](auto&) { ++updates; });
  wishes.Change([](auto& settings) { settings.Set("events/energy-full", NotificationSetting::Value::Off); });
  // This listener is there before the change and hears two updates; the one in the settings tests
  // starts afterwards and waits for one.
  ASSERT_TRUE(frames.RunUntil([&] { return updates == 2; }));
  Remind("unwanted", 1);
  frames.Run(20, 0.1);
  EXPECT_TRUE(shown.empty());
}

TEST_F(Reminders, ThatNobodyCanSeeKeepNoOthers) {
  // Neither notice gets on screen, yet the second is queued without waiting for the first to be
  // seen, and the newer one goes ahead.
  for (auto* message : {"older", "newer"}) InAppNotificationManager::Instance()->Add({.Message = message});
  frames.Run(5);
  EXPECT_EQ(shown, (std::vector<std::string>{"newer", "older"}));
}

// Keeps the commands instead of executing them, so that a test can read what was scheduled.
struct Commands final : ModuleOf<Commands, IAppCommandScheduler> {
  void Schedule(AppCommand command) override { given.push_back(std::move(command)); }
  bool IsInitialized() const override { return true; }
  Ref<UI::UIView> Execute(const AppCommand&) override { return nullptr; }
  std::vector<AppCommand> given;
};

TEST(SessionPopups, AskToFollowWhoeverHasInvited) {
  AsyncFrames frames;
  LoadedModules<Commands, SessionPopupManager> modules{frames};
  auto ada = std::make_shared<User>("a", "ada"), ben = std::make_shared<User>("b", "ben");
  User::SetLocal(ada);
  const Connection signOut([] { User::SetLocal(nullptr); });
  // Neither the local user nor somebody already followed leads to a prompt, only the last inviter.
  // The check at the top of each round covers the round before; no frames are needed, as the
  // command is scheduled during the dispatch.
  for (auto& inviter :
       {UserStatus{.User = ada}, UserStatus{.User = ben, .IsFollowedByMe = true}, UserStatus{.User = ben}}) {
    EXPECT_TRUE(Commands::Instance()->given.empty());
    Signal::Dispatch(Signals::JoinedRoomWithExperienceLink{
        std::make_shared<ExperienceInvite>(ExperienceInvite{.InvitedBy = inviter})});
  }
  ASSERT_EQ(Commands::Instance()->given.size(), 1);
  EXPECT_EQ(Commands::Instance()->given[0].As<OpenFollowSenderPrompt>()->Sender, ben);
}

TEST(SessionPopups, ComeOneAfterTheOther) {
  AsyncFrames frames;
  LoadedModules<SessionPopupManager> modules{frames};
  auto& popups = *SessionPopupManager::Instance();
  std::string shown;
  auto show = [&](char name) {
    // `name` is copied because show() has returned by the time the later entries run.
    popups.Enqueue([&shown, name]() -> Task<> {
      shown += name;
      co_await Async::Delay(1000);
      if (name == 'a') throw Error("its answer was refused");
    });
  };
  show('a'), show('b'), show('c');
  // 30 frames are half of the second that "a" takes. After 90 frames "a" has thrown and "b" is
  // halfway through.
  frames.Run(30);
  EXPECT_EQ(shown, "a");
  frames.Run(60);
  EXPECT_EQ(shown, "ab");  // whatever came of the first
  EXPECT_EQ(frames.TakeErrors().size(), 1);
  // The logout drops what still waits; the 120 frames after it would be enough for "c" to begin.
  Signal::Dispatch(Signals::SessionEnd{.Exception = std::make_exception_ptr(LogoutException())});
  frames.Run(120);
  EXPECT_EQ(shown, "ab");  // the next user must not get what this one has not seen
}

TEST(SessionPopups, WaitForSalesUntilNobodyShowsThem) {
  AsyncFrames frames;
  LoadedModules<SessionPopupManager> modules{frames};
  std::vector<std::string> shown;
  Ref<const void> popup;
  auto offer = [](std::string id) {
    auto sale = std::make_shared<Shop::IAPSaleV2>();
    sale->SaleId = std::move(id);
    Signal::Dispatch(Shop::ShowSalePopup{sale});
  };
  // Nobody takes the lease of this sale, so it must not block the queue for those below.
  offer("nobody is there to show it");
  frames.Run(5);
  const auto listening = Signal::AddListener<Signals::ShowSalePopupUI>([&](auto& signal) {
    shown.push_back(signal.Sale->SaleId);
    // Holding the lease keeps "b" waiting; letting go of it ends the turn of "a".
    popup = signal.Lease;
  });
  offer("a"), offer("b");
  frames.Run(30);
  EXPECT_EQ(shown, std::vector<std::string>{"a"});
  popup = nullptr;  // however it came about
  frames.Run(5);
  EXPECT_EQ(shown, (std::vector<std::string>{"a", "b"}));
}

TEST(SessionPopups, OfferToFindFriendsWhereMostUsersAre) {
  struct Network final : Engine::LocalePlugin {
    std::string GetNetworkCountryIso() override { return country; }
    std::string country;
  };
  AsyncFrames frames;
  Engine::Plugins plugins;
  plugins.locale = std::make_unique<Network>();
  auto& network = static_cast<Network&>(*plugins.locale);
  const Connection restore([before = AppInfo::Current().CountryCode] { AppInfo::Current().CountryCode = before; });
  // The country of the network goes before that of the system, in two letters or three: "us" and
  // "USA" bring the offer though the system says "FR", and "FRA" prevents it though the system
  // says "US".
  const std::tuple<const char*, const char*, bool> cases[] = {
      {"us", "FR", true}, {"USA", "FR", true}, {"FRA", "US", false}, {"", "US", true}, {"", "FR", false}};
  for (auto& [ofNetwork, ofSystem, isOffered] : cases) {
    // Loaded anew for each case, so that no queue is carried over from the last one.
    LoadedModules<NativePluginsManager, SessionPopupManager> modules{frames};
    network.country = ofNetwork;
    AppInfo::Current().CountryCode = ofSystem;
    Ref<const void> popup;
    const auto listening =
        Signal::AddListener<Signals::ShowFindFriendsPopup>([&](auto& signal) { popup = signal.Lease; });
    Signal::Dispatch(Signals::SessionBegin{.FirstSession = true});
    bool isNextThere = false;
    SessionPopupManager::Instance()->Enqueue([&]() -> Task<> {
      isNextThere = true;
      co_return;
    });
    frames.Run(5);
    EXPECT_EQ(popup != nullptr, isOffered) << ofNetwork << ofSystem;
    // The next entry runs at once if nothing was offered and waits while the lease is held, so the
    // two must differ.
    EXPECT_NE(isNextThere, isOffered);
    popup = nullptr;
    frames.Run(5);
    EXPECT_TRUE(isNextThere);
  }
}

// PurchaseInProgress() is what the test below needs: it reports a purchase by the method in
// `kind`. The rest fills the interface and does nothing.
struct WebShop final : ModuleOf<WebShop, IShopManager> {
  using Item = Ref<const GameItem>;
  Ref<const Shop::Purchase> PurchaseInProgress() const override {
    return std::make_shared<Shop::Purchase>(
        std::make_shared<Shop::PaymentMethod>(Shop::PaymentMethod{.MethodType = kind}));
  }
  Task<> MakePurchase(Ref<const Shop::PaymentMethod>, std::string, Drop, std::string) override { co_return; }
  void UpgradeSubscription(std::string, Ref<const Shop::IapItem>) override {}
  const std::vector<Ref<Shop::IAPSaleV2>>& Sales() const override { return sales; }
  Task<Ref<const Shop::CashShop>> GetCashShop() override { co_return nullptr; }
  Task<Ref<Shop::IAPSaleV2>> GetIapSale(std::string) override { co_return nullptr; }
  Task<Shop::ClaimPaymentCardResult> ClaimPaymentCardAsync(std::string) override { co_return {}; }
  Task<> LogSaleImpression(ShopTracking::SaleAnalyticsData) override { co_return; }
  void ReportPurchaseButtonTap(const Shop::PaymentMethod&) override {}
  Task<Item> BuyItem(Item) override { co_return nullptr; }
  Task<Shop::BoughtOffer> RequestBuyOfferAsync(Ref<const Shop::ItemCollection>, int, int, int) override { co_return {}; }
  Task<std::string> SellItems(Items) override { co_return ""; }
  Task<> SellGoldBars(Items) override { co_return; }
  Shop::PaymentMethod::Kind kind{};
  std::vector<Ref<Shop::IAPSaleV2>> sales;
};

TEST_F(SessionFixture, WhoHasPaidOnTheWebFindsTheRewards) {
  namespace inbox = fbs::networking::socket::inbox;
  Begin();
  LoadedModules<UserManager, Inbox::InboxManager, WebShop, SessionPopupManager> modules{frames};
  std::atomic<int> asked = 0;
  server.Answer([&](Loopback::Call& call, const inbox::ProcessQueuedRewardsRequest&) {
    ++asked;
    return inbox::CreateProcessQueuedRewardsResponse(call.out);
  });
  using enum Shop::PaymentMethod::Kind;
  // Each round leaves the app and comes back to it. Only the purchase on the web makes the return
  // ask for queued rewards, so both rounds together are expected to send one request.
  for (auto kind : {PaymentMethodIAP, PaymentMethodWeb}) {
    WebShop::Instance()->kind = kind;
    Signal::Dispatch(Signals::AppFocusChanged{false});
    Signal::Dispatch(Signals::AppFocusChanged{true});
  }
  EXPECT_TRUE(frames.RunUntil([&] { return asked == 1; }));
}

}  // namespace Vaziza
