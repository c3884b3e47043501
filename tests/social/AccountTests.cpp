/*
 * Tests what the client keeps about its user: PIN, experiments, features, support details,
 * contacts and privacy, and how signing out and a password reset end. The fixture loads a handful
 * of managers, sets a local user and answers for the privacy settings from its own flags, which
 * the handlers of single tests change. Where a request matters, a test installs its handler and
 * then calls Begin; where the session's metadata matters, it builds them and dispatches the signal
 * itself, without the server.
 */
#include "analytics/IAnalyticsManager.h"
#include "core/signals/UserSignals.h"
#include "device/AppInfo.h"
#include "device/FeatureManager.h"
#include "device/Settings.h"
#include "engine/device/Plugins.h"
#include "engine/net/Server.h"
#include "net/ABTestingManager.h"
#include "net/SessionFixture.h"
#include "social/AccountRequests.h"
#include "social/Contact.h"
#include "social/NativePluginsManager.h"
#include "social/Registration.h"
#include "social/User.h"
#include "social/UserPrivacyManager.h"
#include "social/UserSupportManager.h"

namespace Vaziza {

namespace {

namespace user = fbs::networking::socket::user;
namespace shop = fbs::networking::socket::shop;
namespace http = fbs::networking::http;
using Loopback::Call;

// The areas that are asked about the user.
struct Neighbours final : ModuleOf<Neighbours, IAnalyticsManager> {
  void Log(const AnalyticsEvent&, AnalyticsProviderMask) override {}
  void LogRevenue(const Analytics::Revenue&) override {}
  void LogAdRevenue(const Analytics::AdRevenue&) override {}
  void SetUserProperty(const std::string&, const std::optional<std::string>&) override {}
  void Logout() override { ++logouts; }
  int logouts = 0;
};

// Passes the observer on to the fixture, so a test can call contactsChanged() as if the phone's
// book had changed. The returned connection is empty: letting go of it doesn't take the observer
// away.
struct PhoneBook final : Engine::ContactsProviderPlugin {
  std::function<void()>& changed;
  explicit PhoneBook(std::function<void()>& changed) : changed(changed) {}
  Connection RegisterObserver(std::function<void()> call) override {
    changed = std::move(call);
    return {};
  }
  // One contact with two numbers, which is exactly what the upload handler below looks for.
  Task<std::vector<Contact>> GetContacts() override { co_return {{"1", "Ann", {"+1 555", "555"}}}; }
};

struct AccountTest : SessionFixture {
  AccountTest() {
    // The plugin stands before the managers are loaded, so they can find it from the start.
    plugins.contacts = std::make_unique<PhoneBook>(contactsChanged);
    std::vector<std::unique_ptr<Module>> all;
    all.push_back(std::make_unique<Neighbours>());
    all.push_back(std::make_unique<NativePluginsManager>());
    all.push_back(std::make_unique<ABTestingManager>());
    all.push_back(std::make_unique<FeatureManager>());
    all.push_back(std::make_unique<UserSupportManager>());
    all.push_back(std::make_unique<UserPrivacyManager>());
    more = std::make_unique<ModuleLoader>(std::vector<std::unique_ptr<ModuleLoader>>(), std::move(all));
    Do([this](Ref<AsyncContext> context) { return more->LoadModulesAsync(context); });
    User::SetLocal(std::make_shared<User>("5f5e10000000000000000000", "ada"));
    server.Answer([this](Call& call, const user::GetPrivacySettingsRequest&) {
      return user::CreateGetPrivacySettingsResponse(call.out, Privacy(call));
    });
  }
  ~AccountTest() override {
    // The managers go first, while the local user still exists.
    Do([this] { return more->UnloadModulesAsync(); });
    User::ForgetAll();
  }
  template <class F>
  void Do(F work) {
    auto context = Async::Run(std::move(work));
    EXPECT_TRUE(frames.RunUntil([&] { return context->IsCompleted(); }));
  }
  // Gives T() if the task brought no result. A false from Get<bool> may therefore also mean that
  // the work failed.
  template <class T>
  T Get(std::function<Task<T>()> ask) {
    std::optional<T> answer;
    Do([&]() -> Task<> { answer = co_await ask(); });
    return std::move(answer).value_or(T());
  }

  flatbuffers::Offset<fbs::user::PrivacySettings> Privacy(Call& call) const {  // as the server has it
    // The inner table is finished before the outer one is begun, as FlatBuffers demands.
    auto sync = fbs::user::CreateContactSyncState(call.out, isSyncEnabled, true);
    return fbs::user::CreatePrivacySettings(call.out, sync, friendsCanFindMe);
  }

  // Atomic because the server's handlers write them while the test reads them.
  std::atomic<bool> isSyncEnabled = false, friendsCanFindMe = false;
  Engine::Plugins plugins;
  std::function<void()> contactsChanged;
  std::unique_ptr<ModuleLoader> more;
};

// Runs write on a new builder and reads the finished bytes back. The function must return the
// offset of the root table and finish vectors and nested tables before it opens that table.
template <class Write>
Ref<const fbs::user::UserSessionMetadata> MetadataWith(Write write) {
  flatbuffers::FlatBufferBuilder out;
  out.Finish(write(out));
  std::string_view bytes(reinterpret_cast<char*>(out.GetBufferPointer()), out.GetSize());
  return ReadBuffer<fbs::user::UserSessionMetadata>(bytes);
}

void Tell(Ref<const fbs::user::UserSessionMetadata> user) {
  Signals::SessionMetadata signal;
  signal.User = std::move(user);
  Signal::Dispatch(signal);
}

}  // namespace

TEST_F(AccountTest, ThePinIsTheServersToCheck) {
  namespace pin = user::pin;
  server.Answer([](Call& call, const pin::EnablePinRequest&) { return pin::CreateEnablePinResponse(call.out); });
  // The right PIN is written here alone, so a client that decided by itself would be found out by
  // the "0000" below, which must leave the lock as it was.
  server.Answer([](Call& call, const pin::DisablePinRequest& request) {
    using enum pin::AuthPinResponseCodeType;
    return pin::CreateDisablePinResponse(call.out, request.pin()->str() == "1234" ? Success : Wrong);
  });
  Begin();
  EXPECT_TRUE(Get<bool>([] { return EnablePinLockAsync("1234"); }));
  EXPECT_TRUE(Settings::PinEnabled);
  EXPECT_FALSE(Get<bool>([] { return DisablePinLockAsync("0000"); }));
  EXPECT_TRUE(Settings::PinEnabled);
  EXPECT_TRUE(Get<bool>([] { return DisablePinLockAsync("1234"); }));
  EXPECT_FALSE(Settings::PinEnabled);
  EXPECT_TRUE(Settings::ShowEnablePinWarning);
}

TEST_F(AccountTest, SigningOutWorksWithoutAConnection) {
  RemoteEnvironment::Current = RemoteEnvironment::Instantiate("Nowhere", "", "", "");
  // Begin is never called here. Signing out has to succeed all the same, and analytics must hear
  // of it exactly once.
  EXPECT_TRUE(Get<bool>([] { return LogoutUserAsync("device"); }));
  EXPECT_EQ(Neighbours::Instance()->logouts, 1);
}

TEST_F(AccountTest, AServerNeedNotSayThatANewPasswordIsOnItsWay) {
  Engine::Server other;
  // An answer with a status and nothing else.
  other.Route("/api", [](auto&) { return Engine::MakeAnswer(200); });
  const auto file = folder.path / "other.json";
  // The server's address is known only when it runs, so the environment is written to a file and
  // loaded from there.
  WriteFile(file, fmt::format(R"({{"environments": [{{"name": "Other", "httpUrl": "{}"}}]}})", other.Address("/api")));
  RemoteEnvironment::Current = RemoteEnvironment::Load(file).front();
  bool isDone = false;
  Do([&]() -> Task<> {
    co_await ResetPassword("ada");
    // Set behind the co_await: an exception from ResetPassword would leave it false.
    isDone = true;
  });
  EXPECT_TRUE(isDone);
}

TEST_F(AccountTest, ExperimentsAreThoseOfTheLatestSession) {
  auto& tests = *ABTestingManager::Instance();
  auto tell = [](std::vector<std::pair<const char*, const char*>> flags) {
    auto metadata = MetadataWith([&](auto& out) {
      std::vector<flatbuffers::Offset<fbs::user::FeatureFlag>> written;
      for (auto& [name, value] : flags) written.push_back(fbs::user::CreateFeatureFlagDirect(out, name, value));
      auto all = out.CreateVector(written);
      fbs::user::UserSessionMetadataBuilder table(out);
      table.add_feature_flags(all);
      return table.Finish();
    });
    Tell(metadata);
  };
  bool isLoaded = false;
  // Starts to wait before any session has spoken, and must still be waiting two frames later.
  auto waiting = Async::Run([&]() -> Task<> {
    co_await tests.IsABTestingLoaded();
    isLoaded = true;
  });
  frames.Run(2);
  EXPECT_FALSE(isLoaded);
  tell({{"looks", "off"}, {"looks", "on"}, {"Loyalty-web-shop", "on"}, {"directory-v5", "enabled"},
        {"directory-v4", "b"}});
  frames.Run(2);
  EXPECT_TRUE(isLoaded);
  EXPECT_FALSE(tests.IsFeatureFlagActive(FeatureFlagType::Looks));  // the first one counts
  // Its value is "on", but the name was sent with a capital letter, and the flag is not taken as
  // set.
  EXPECT_FALSE(tests.IsFeatureFlagActive(FeatureFlagType::LoyaltyWebShop));
  EXPECT_TRUE(tests.IsFeatureFlagActive(FeatureFlagType::DirectoryV5));
  EXPECT_EQ(tests.GetVariantForFeatureFlag(FeatureFlagType::DirectoryV4), "b");
  // A session without flags clears those of the one before it, rather than adding to them.
  tell({});
  EXPECT_EQ(tests.GetVariantForFeatureFlag(FeatureFlagType::DirectoryV4), std::nullopt);
}

TEST_F(AccountTest, FeaturesEndWithTheSession) {
  using enum fbs::user::UserFeatureContent;
  auto& features = *FeatureManager::Instance();
  auto metadata = MetadataWith([](auto& out) {
    // The table is empty: being listed with its type is what turns the feature on.
    auto none = fbs::user::CreateLeaveRoomIndicatorsFeature(out).Union();
    std::vector all{fbs::user::CreateUserFeature(out, LeaveRoomIndicatorsFeature, none)};
    auto written = out.CreateVector(all);
    fbs::user::UserSessionMetadataBuilder table(out);
    table.add_features(written);
    return table.Finish();
  });
  EXPECT_FALSE(features.IsEnabled(LeaveRoomIndicatorsFeature));
  Tell(metadata);
  EXPECT_TRUE(features.IsEnabled(LeaveRoomIndicatorsFeature));
  Signal::Dispatch(Signals::SessionEnd());
  EXPECT_FALSE(features.IsEnabled(LeaveRoomIndicatorsFeature));
}

TEST_F(AccountTest, SupportDetailsAreLoadedOnce) {
  // Counts each request that reaches the server, also the refused one. The test goes by this
  // number to tell loading from remembering.
  std::atomic<int> asked = 0;
  server.Answer([&](Call& call, const shop::GetUserSupportDetailsRequest&) {
    if (++asked == 1) throw Loopback::Refusal{"Not now"};
    auto profile = fbs::user::CreateProfile(call.out);
    auto birthday = call.Text("2000-02-29");
    fbs::shop::UserSupportDetailsBuilder details(call.out);
    details.add_profile(profile);
    details.add_birthday(birthday);
    return shop::CreateGetUserSupportDetailsResponse(call.out, details.Finish());
  });
  Begin();
  auto& support = *UserSupportManager::Instance();
  Ref<const UserSupportDetails> first, second;
  Do([&]() -> Task<> { first = co_await support.LoadSupportDetailsAsync(); });
  EXPECT_FALSE(first);  // nobody is told, and the next one tries again
  // Started but not awaited, so the next load comes while this one is under way. Both must end
  // with the very same object after one request, which makes 2 with the refused one.
  auto other = Async::Run([&]() -> Task<> { first = co_await support.LoadSupportDetailsAsync(); });
  Do([&]() -> Task<> { second = co_await support.LoadSupportDetailsAsync(); });
  ASSERT_TRUE(second);
  EXPECT_EQ(first, second);
  EXPECT_EQ(asked, 2);
  EXPECT_TRUE(second->IsAdult());
  // The answer carries no subscription at all, and this is what the client makes of that.
  EXPECT_EQ(second->SubscriptionStatus, "Inactive");
  EXPECT_FALSE(second->SubscriptionRenewsAt);

  // A new session of the same user keeps the details, so the count stays at 2. Only the logout
  // below makes them outdated and brings the third request.
  Signal::Dispatch(Signals::SessionBegin{});  // of the same user
  Do([&]() -> Task<> { second = co_await support.LoadSupportDetailsAsync(); });
  EXPECT_EQ(asked, 2);
  Signal::Dispatch(Signals::SessionEnd{.Exception = std::make_exception_ptr(LogoutException())});
  Do([&]() -> Task<> { second = co_await support.LoadSupportDetailsAsync(); });
  EXPECT_EQ(asked, 3);
}

TEST(UserSupportDetails, KnowTheUsersAge) {
  ManualClock clock;
  Clock::SetCurrent(&clock);  // it is the first of January 2026
  using D = UserSupportDetails;
  // Whoever is born on the first of January turns 18 on this very day; one day later in the year
  // means 17 still.
  EXPECT_EQ(D::CalculateAge("2008-01-01"), 18);
  EXPECT_EQ(D::CalculateAge("2008-01-02"), 17);
  // Nothing, single digits, a day that doesn't exist and another order of the parts: none of them
  // gives an age.
  for (auto text : {"", "2008-1-1", "2008-02-30", "01/02/2008"}) EXPECT_EQ(D::CalculateAge(text), std::nullopt) << text;
  // The clock is a local variable, so the global pointer must not outlive it.
  Clock::SetCurrent(nullptr);
}

TEST_F(AccountTest, ThePhoneBookIsUploadedAgainWhenItChanges) {
  std::atomic<int> uploads = 0;
  server.Answer([&](Call& call, const user::UpdateContactsRequest& request) {
    ++uploads;
    // Sync counts as enabled once the whole book has arrived: one contact with both its numbers.
    isSyncEnabled = request.contacts()->size() == 1 && request.contacts()->Get(0)->phone_numbers()->size() == 2;
    return user::CreateUpdateContactsResponse(call.out, Privacy(call), 7, 3);
  });
  server.Answer([&](Call& call, const user::UpdatePrivacySettingsRequest& request) {
    if (request.updated_fields()->Get(0) == user::PrivacySettingsField::FriendsCanFindMe) {
      friendsCanFindMe = request.friends_can_find_me();
    }
    return user::CreateUpdatePrivacySettingsResponse(call.out, Privacy(call));
  });
  // Grows by one with each notice about privacy: 1 after signing in, 2 after the upload, 3 after
  // the first change. The count shows where no notice must come.
  int updates = 0;
  auto listening = Signal::AddListener<Signals::UserPrivacyUpdated>([&](auto&) { ++updates; });
  Begin();
  frames.RunUntil([&] { return updates == 1; });

  auto& privacy = *UserPrivacyManager::Instance();
  // Sync is still off at this point, so a change in the book must not send anything.
  contactsChanged();  // nobody wants that
  frames.Run(5);
  EXPECT_EQ(uploads, 0);
  std::optional<UploadContactsResponse> response;
  Do([&]() -> Task<> { response = co_await privacy.UploadContactsAsync(); });
  // The server's 7 doesn't appear here: the 1 fits the single contact in the book. The 3 is passed
  // on as it came.
  EXPECT_EQ(response->ContactsCount, 1);
  EXPECT_EQ(response->FollowedConnectionsCount, 3);
  EXPECT_EQ(updates, 2);

  Do([&] { return privacy.UpdateFriendsCanFindMe(true); });
  // Asks for what is already set, so the count of updates stays at 3.
  Do([&] { return privacy.UpdateFriendsCanFindMe(true); });
  EXPECT_TRUE(friendsCanFindMe);
  EXPECT_EQ(updates, 3);
  // The upload has turned sync on, so the same call that did nothing before now leads to a second
  // upload.
  contactsChanged();
  EXPECT_TRUE(frames.RunUntil([&] { return uploads == 2; }));
}

TEST_F(AccountTest, PrivacyIsKnownAlsoWhenAnAnswerGotLost) {
  std::atomic<int> changes = 0;
  // The setting is changed before the answer is made, so it holds on the server even if the answer
  // gets lost.
  server.Answer([&](Call& call, const user::UpdatePrivacySettingsRequest& request) {
    friendsCanFindMe = request.friends_can_find_me();
    ++changes;
    return user::CreateUpdatePrivacySettingsResponse(call.out, Privacy(call));
  });
  Begin();
  auto& privacy = *UserPrivacyManager::Instance();
  // KnownSettings() is null until the first answer, and the last check reads through it.
  EXPECT_TRUE(frames.RunUntil([&] { return privacy.KnownSettings() != nullptr; }));
  LoseAnswer([&] { return privacy.UpdateFriendsCanFindMe(true); }, changes);
  // The answer to the change is gone, so the new value must have come to the client in another
  // way.
  EXPECT_TRUE(frames.RunUntil([&] { return privacy.KnownSettings()->FriendsCanFindMe; }));
}

}  // namespace Vaziza
