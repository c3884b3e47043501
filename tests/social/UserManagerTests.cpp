/*
 * Runs the managers of users, accounts, profiles and follows against a loopback server, with ada
 * signed in by the fixture. A test prepares the server's accounts or pushes events from them,
 * awaits calls on the managers through Do, and then reads User::Local(), ILocalUser or the signals
 * it has listened to. What a push brings about takes frames to arrive, so it is waited for with
 * RunUntil before it is checked. Where a test must know how often something was asked, it counts
 * the requests on the server's side.
 */
#include "device/Settings.h"
#include "social/UserManager.h"

#include "core/signals/AppSignals.h"
#include "core/signals/UserSignals.h"
#include "net/NetworkExceptions.h"
#include "net/SessionFixture.h"
#include "rooms/RoomAddress.h"
#include "social/AccountManager.h"
#include "social/ProfileManager.h"
#include "social/RegistrationStatus.h"
#include "social/UserAccountStatusManager.h"
#include "social/UserFollower.h"
#include "social/UserProfile.h"
#include "support/LoadedModules.h"

namespace Vaziza {

namespace {

namespace user = fbs::networking::socket::user;
using Loopback::Account;
using Loopback::Call;

// The managers of users, and ada's session.
struct Managers : SessionFixture {
  // The members are made before this body runs, so the modules are already loaded when the session
  // begins.
  Managers() { Begin(); }
  template <class F>
  void Do(F work) {
    modules.Do(std::move(work));
  }
  // A reference to the server's own record: what a test changes in it holds for the requests that
  // follow.
  Account& Ben() { return *server.FindAccount(&Account::username, "ben"); }

  // A member of the derived struct goes before its base does, so the modules are unloaded while
  // the fixture's frames and server still exist.
  LoadedModules<UserManager, AccountManager, ProfileManager, UserFollower, UserAccountStatusManager> modules{frames};
};

}  // namespace

TEST_F(Managers, NeedNotKnowHowElseOneCouldSignIn) {
  // The answer carries the local user and no other field. The registration status must still be
  // there to ask, because the check below goes through it without looking for null, and it has to
  // say that there is no registration.
  server.BeginWith([](Call& call) {
    const auto user = call.User(*call.account);
    // FlatBuffers cannot build one table inside another, so the user is finished before this
    // builder opens.
    fbs::user::UserSessionMetadataBuilder metadata(call.out);
    metadata.add_local_user(user);
    return metadata.Finish();
  });
  SignIn("ben");
  EXPECT_TRUE(Until("begin"));
  EXPECT_FALSE(Module::Get<ILocalUser>().RegistrationStatus()->HasRegistration());
}

TEST_F(Managers, KnowWhoIsSignedIn) {
  const auto ada = User::Local();
  ASSERT_TRUE(ada);
  EXPECT_EQ(ada->Name, "ada");
  auto& account = Module::Get<ILocalUser>();
  EXPECT_TRUE(account.IsAdult());
  EXPECT_TRUE(account.HomeRoomAddress()->IsUserId());
  EXPECT_EQ(account.HomeRoomAddress()->Value, ada->Id);
  EXPECT_TRUE(account.RegistrationStatus()->HasRegistration());

  // Held until the end of the test, so that the user who signs in as ben further down can be this
  // same object, with its blocked flag still set.
  Ref<User> ben;
  Do([&]() -> Task<> { ben = co_await UserManager::Instance()->GetUserByNameAsync("ben"); });
  ben->UpdateBlocked(true);
  // Losing the connection is not signing out: the local user has to stay the same object until the
  // user data is cleared.
  relay.HangUp();
  EXPECT_TRUE(frames.RunUntil([&] { return !session->IsConnected(); }));
  EXPECT_EQ(User::Local(), ada);
  Settings::ClearUserData();  // signs out without a connection
  frames.Run(3);
  EXPECT_FALSE(User::Local());
  EXPECT_FALSE(account.HomeRoomAddress());
  EXPECT_FALSE(account.RegistrationStatus());
  SignIn("ben");
  EXPECT_TRUE(Until("begin"));
  EXPECT_EQ(User::Local()->Name, "ben");
  EXPECT_FALSE(User::Local()->IsBlocked);  // that was ada's opinion
}

TEST_F(Managers, HearWhatTheServersTell) {
  server.Push([](Call& call) { return user::CreateEmailVerifiedEvent(call.out, call.Text("ADA@home")); });
  std::vector<std::string> blocked;
  // User::Get shares one object for an id, so the event about ben finds this one and takes the
  // friendship back.
  const auto ben = User::Get(server.FindAccount(&Account::username, "ben")->id, "ben");
  ben->FollowState = UserFollowState::Friends;
  auto listening = Signal::AddListener<Signals::UserBlocked>(
      [&](auto& signal) { blocked.push_back(signal.Blocker->Name + ">" + signal.User->Name); });
  for (auto* name : {"ada", "ben"}) {
    // Copies the name, because the loop goes on without waiting for the event. The profile in the
    // event is the one who blocks: ben's gives "ben>ada", while ada's own, pushed first, must give
    // no signal.
    server.Push([name](Call& call) {
      auto status = call.Status(*call.server.FindAccount(&Account::username, name));
      return user::CreateUserBlockedEvent(call.out, fbs::user::CreateProfile(call.out, status), 0, true);
    });
  }
  EXPECT_TRUE(frames.RunUntil([&] { return !blocked.empty(); }));
  EXPECT_EQ(blocked, std::vector<std::string>{"ben>ada"});
  EXPECT_EQ(ben->FollowState, UserFollowState::None);
  // The flag goes through both values while IsAdult stays true, so being an adult must not hang on
  // this flag alone.
  for (const bool isVerified : {false, true}) {
    server.Push([&](Call& call) { return user::CreateAgeVerificationChangedEvent(call.out, isVerified); });
    EXPECT_TRUE(frames.RunUntil([&] { return User::Local()->IsAgeVerifiedAbove18 == isVerified; }));
    EXPECT_TRUE(Module::Get<ILocalUser>().IsAdult());
  }
}

TEST_F(Managers, AddWaysToSignIn) {
  // Takes the number before ada asks for it, so that adding it to her account is refused further
  // down.
  Ben().phoneNumber = "+12025550111";
  Do([&]() -> Task<> {
    auto& account = *AccountManager::Instance();
    auto& status = Module::Get<ILocalUser>();
    EXPECT_TRUE(co_await account.ChangeEmailAsync("ada@home", false));
    EXPECT_EQ(status.RegistrationStatus()->Email, "ada@home");
    EXPECT_FALSE(co_await account.ConnectSocialMediaAccount(fbs::networking::http::AnyLoginType::LoginPassword, ""));
    // A wrong code gives an empty result, not an exception; the right one gives the token that the
    // next steps need.
    EXPECT_FALSE(co_await account.VerifyPhoneNumber("+12025550111", "000000"));
    const auto token = co_await account.VerifyPhoneNumber("+12025550111", "123456");
    EXPECT_TRUE(token);
    try {
      // The code was right, but the number already belongs to ben's account, and that is told by
      // an exception.
      co_await account.AddPhoneNumberRegistration("+12025550111", *token);
      ADD_FAILURE();
    } catch (const AddRegistrationException&) {
    }
    // The refusal has not used up the token: it serves again here, and the status then holds the
    // new number.
    EXPECT_TRUE(co_await account.AddPhoneNumberRegistration("+12025550122", *token));
    EXPECT_EQ(status.RegistrationStatus()->PhoneNumber, "+12025550122");
  });
}

TEST_F(Managers, FindOutWhatCameOfChangesWithoutAnAnswer) {
  // Atomic, so that the server's watchers can raise it on one thread while the test reads it on
  // another.
  std::atomic<int> changes = 0;
  server.Watch([&](Call&, const user::ChangeUsernameRequest&) { ++changes; });
  server.Watch([&](Call&, const user::SetPasswordRequestV2&) { ++changes; });
  auto& account = *AccountManager::Instance();
  // The caller learns nothing of the outcome, but the local user must take the new name all the
  // same.
  LoseAnswer([&]() -> Task<> { co_await account.ChangeUsernameAsync("adalina", {}); }, changes);
  EXPECT_TRUE(frames.RunUntil([] { return User::Local()->Name == "adalina"; }));
  LoseAnswer([&] { return account.ChangePasswordAsync(Password, "first choice"); }, changes);
  Do([&] { return account.ChangePasswordAsync(Password, "second choice"); });  // users only know that nothing came of it
  // Names "second choice" as the current password, so it counts on the change before having
  // worked, although that one still gave the password from before the lost answer.
  Do([&] { return account.ChangePasswordAsync("second choice", "third choice"); });
}

TEST_F(Managers, KnowHowOneSignsInAlthoughAnAnswerGotLost) {
  std::atomic<int> changes = 0;
  server.Watch([&](Call&, const user::AddRegistrationRequest&) { ++changes; });
  // Lateness is endless until the first request to add a registration has been counted, and zero
  // from then on. The count of 2 at the end shows that the request was sent a second time.
  server.SetLateness([&] { return changes == 0 ? INFINITY : 0.0; });
  bool isChanged = false;
  const auto asking = Async::Run([&]() -> Task<> {
    isChanged = co_await AccountManager::Instance()->ChangeEmailAsync("ada@work", true);
  });
  EXPECT_TRUE(frames.RunUntil([&] {
    // RunUntil asks its condition before and after the frame, so a round moves the clock by up to
    // 2 x 0.035 + 1/60, about 0.087 seconds, in small steps.
    frames.clock.Advance(0.035);  // slowly: the server has to keep up
    return asking->IsCompleted();
  }));
  EXPECT_EQ(changes, 2);
  EXPECT_TRUE(isChanged);
  EXPECT_EQ(Module::Get<ILocalUser>().RegistrationStatus()->Email, "ada@work");
}

// Within one session, a second change that still gives the old password goes through after a lost
// answer. Here the session ends in between, and the same call has to fail, because nothing
// remembered of the first user's attempt may help the next one.
TEST_F(Managers, KeepNoPasswordsForTheNextUser) {
  std::atomic<int> changes = 0;
  server.Watch([&](Call&, const user::SetPasswordRequestV2&) { ++changes; });
  auto& account = *AccountManager::Instance();
  LoseAnswer([&] { return account.ChangePasswordAsync(Password, "first choice"); }, changes);
  Signal::Dispatch(Signals::SessionEnd{.Exception = std::make_exception_ptr(LogoutException())});
  Do([&]() -> Task<> {
    try {
      co_await account.ChangePasswordAsync(Password, "second choice");
      ADD_FAILURE();
    } catch (const ServerErrorException&) {
    }
  });
}

// Two pages change different things of one profile, and neither takes back what the other did.
TEST_F(Managers, ChangesOfAProfileAddUp) {
  auto& profiles = *ProfileManager::Instance();
  // Nobody waits for this change, so the second one can start while it is still under way. The
  // profile that the second one returns must hold both.
  Async::Run([&]() -> Task<> {
    co_await profiles.ChangeProfile([](ProfileSettings& settings) {
      settings.Bio = "Hello";
      settings.HideVazizaPlusBadge = true;
    });
  });
  Ref<const UserProfile> profile;
  Do([&]() -> Task<> {
    profile = co_await profiles.ChangeProfile([](ProfileSettings& settings) { settings.DisplayName = "Ada L."; });
  });
  EXPECT_EQ(profile->Bio, "Hello");
  // The badge setting comes back under another name: hiding the badge in the settings hides the
  // subscription status in the profile.
  EXPECT_TRUE(profile->HideSubscriptionStatus);
  EXPECT_EQ(User::Local()->DisplayName, "Ada L.");
}

TEST_F(Managers, FollowPeople) {
  std::string states;
  auto listening = Signal::AddListener<Signals::UserProfileFollowStateUpdated>(
      [&](auto& signal) { states += fmt::format("{} ", int(signal.FollowState)); });
  auto& follower = *UserFollower::Instance();
  Do([&]() -> Task<> {
    const auto ben = co_await UserManager::Instance()->GetUserByNameAsync("ben");
    co_await follower.Follow(ben);
    co_await follower.CancelFollowRequest(ben);
    // Now ben follows ada, so following him gives Friends where the first time gave Following.
    Ben().follows = {User::Local()->Id};
    co_await follower.Follow(ben);
    EXPECT_FALSE(follower.WantsToFollow(*ben));
    co_await follower.Unfollow(ben);  // nobody is there to say that they are sure
    co_await follower.CancelFollowRequest(ben);
    Ben().isPrivate = true;
    co_await follower.Follow(ben);
    Ben().blocks = {User::Local()->Id};
    co_await follower.Follow(ben);  // tells the user, and nobody else
    EXPECT_TRUE((co_await follower.BlockUserAsync(ben->Id, true))->UserStatus.IsBlocked);
    EXPECT_TRUE(ben->IsBlocked);
  });
  using enum UserFollowState;
  // Eight calls leave six states: the Unfollow that nobody confirms and the Follow after ben has
  // blocked ada add none.
  EXPECT_EQ(states, fmt::format("{} {} {} {} {} {} ", int(Following), int(None), int(Friends), int(None), int(Requested),
                                int(Blocked)));
}

TEST_F(Managers, AskForTheStatusOfTheAccountOnce) {
  int changes = 0;
  auto listening = Signal::AddListener<Signals::UserAccountStatusUpdated>([&](auto& signal) {
    ++changes;
    EXPECT_TRUE(signal.VerifyAgeRequiredChanged());
  });
  Do([&]() -> Task<> {
    auto& manager = Module::Get<IUserAccountStatusManager>();
    EXPECT_EQ(co_await manager.LoadStatusAsync(), (UserAccountStatus{.VerifyAgeCompleted = true}));
    // Answered from what the first call has loaded; the server must have seen one request for
    // both.
    EXPECT_TRUE(co_await manager.LoadStatusAsync());
  });
  const auto received = server.TakeReceived();
  EXPECT_EQ(std::ranges::count(received, "GetUserAccountStatusRequest"), 1);
  server.Push([](Call& call) {
    return user::CreateUserAccountStatusUpdatedEvent(call.out, fbs::user::CreateUserAccountStatus(call.out, true));
  });
  // One change comes from the loaded status and one from the push, and the listener checks the age
  // requirement for both.
  EXPECT_TRUE(frames.RunUntil([&] { return changes == 2; }));
}

}  // namespace Vaziza
