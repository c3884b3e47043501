/*
 * Checks how people are shown, named and registered, and how activities and favourite emojis are
 * put in order. The tests for captions and name rules call their functions directly, while those
 * built on SessionFixture can change what its server answers and how late. Where a call is
 * asynchronous, the test starts a coroutine with Async::Run and then turns frames until it has
 * completed. The coroutine refers to locals of the test, so these have to live until RunUntil
 * returns.
 */
#include "avatar/Outfit.h"
#include "device/AppInfo.h"
#include "device/Settings.h"
#include "l10n/LoadedStrings.h"
#include "l10n/strings/social.h"
#include "net/SessionFixture.h"
#include "social/Activities.h"
#include "social/NameValidators.h"
#include "social/NewUserInfo.h"
#include "social/Registration.h"
#include "social/Settings.h"
#include "social/UniversalReactionManager.h"
#include "support/Wire.h"

namespace Vaziza {

namespace http = fbs::networking::http;
namespace user = fbs::networking::socket::user;
using Loopback::Call;

TEST(FriendSuggestions, SayWhy) {
  AsyncFrames frames;
  LoadedStrings strings(frames);
  struct Case {
    FriendSuggestion suggestion;
    std::string caption;
  };
  // The second argument carries a tag that must not reach a label: the checks below expect "@ann"
  // and no angle bracket in the captions.
  const auto ann = User::Get("ann", "ann<b>");
  const UserStatus status{.User = ann};
  // The rows cover a contact name, followers and mutuals. In the last one three followers are
  // counted but none is named, so the caption has to fall back on the mutual "di".
  const Case cases[] = {
      {{.UserStatus = status, .ContactName = "<size=99>Mum"}, "Mum"},
      {{.UserStatus = status, .FollowedBy = {"bo"}, .FollowedByCount = 5}, "bo"},
      {{.UserStatus = status, .FollowedBy = {"bo", "cy"}, .FollowedByCount = 2}, "cy"},
      {{.UserStatus = status, .FollowedBy = {"bo"}, .FollowedByCount = 2}, "bo"},  // fewer names than promised
      {{.UserStatus = status, .Mutuals = {"di"}, .FollowedByCount = 3, .MutualsCount = 1}, "di"},
  };
  for (auto& [suggestion, expected] : cases) {
    EXPECT_TRUE(suggestion.ToCaption(false).contains(expected)) << suggestion.ToCaption(false);
    EXPECT_FALSE(suggestion.ToCaption(false).contains('<'));
    EXPECT_EQ(suggestion.ToCaption(true), "@ann");
  }
  // The flag works the other way round than in ToCaption: true gives the contact's name here, but
  // the handle there.
  EXPECT_EQ(cases[0].suggestion.ToName(false), "@ann");
  EXPECT_EQ(cases[0].suggestion.ToName(true), "Mum");
}

TEST(NameValidators, CountAsTheServersDo) {
  // A space turns into an underscore even at the start, whereas the line break at the end is
  // dropped.
  EXPECT_EQ(UserNameValidator::Correct(" a b\n"), "_a_b");
  // The limits are 3 and 30, both included. The emoji with one letter is only two code points but
  // still fits, as it does in UTF-16 units: 2 + 1 = 3.
  for (auto& [name, fits] : std::map<std::string, bool>{
           {"ab", false}, {"abc", true}, {std::string(30, 'a'), true}, {std::string(31, 'a'), false}, {"😀a", true}}) {
    EXPECT_EQ(UserNameValidator::HasCorrectLength(name), fits) << name;
  }
  EXPECT_FALSE(DisplayNameValidator::HasCorrectLength(""));
  EXPECT_FALSE(DisplayNameValidator::HasCorrectCharacters("Zoé"));
  EXPECT_TRUE(DisplayNameValidator::HasCorrectCharacters("Zoe B._1"));
}

TEST(NameValidators, SayWhyANameIsRefused) {
  AsyncFrames frames;
  LoadedStrings strings(frames);
  const std::string strange = Strings::contains_characters_that_are_not_allowed;
  EXPECT_EQ(UserNameValidator::GetRefusal("zoe!"), strange);
  // The letter é passes the character check for user names, although display names refuse it.
  EXPECT_NE(UserNameValidator::GetRefusal("zoé._1"), strange);
}

TEST_F(SessionFixture, AccountsAreSigned) {
  // Halves of a character that was turned around count as U+FFFD.
  EXPECT_EQ(GenerateSignature("a😀", "6590f0a1", "device", std::vector<std::string>{"hat", "shoes"}),
            "6590f0a17a7595c9e826dea4");
  // Serves as input and output: the name and outfit go in, and the user, session token and device
  // ID are read from the same object afterwards.
  auto account = std::make_shared<NewUserInfo>();
  account->Name = "newcomer";
  account->Outfit = std::make_shared<const Outfit>(Outfit::Default());
  AppInfo::Current().VendorId = "vendor";
  auto work = Async::Run([&]() -> Task<> {
    EXPECT_EQ(co_await CreateUserAsync(account), CreateUserResponseCodeType::Success);
    EXPECT_EQ(account->User->Name, "newcomer");
    EXPECT_FALSE(account->SessionToken.empty());
    EXPECT_EQ(Settings::DeviceId.Get(), account->DeviceId);
    // The first call was answered, so repeating it counts as a new attempt at a name that is now
    // in use, even with the same account object.
    EXPECT_EQ(co_await CreateUserAsync(account), CreateUserResponseCodeType::NameTaken);
    EXPECT_EQ((co_await CheckUsernameAsync("newcomer")).ResponseCode, UsernameResponseCodeType::NameTaken);
  });
  // Fails if the coroutine never finishes; otherwise expectations it had not reached would go
  // unnoticed.
  EXPECT_TRUE(frames.RunUntil([&] { return work->IsCompleted(); }));
}

TEST_F(SessionFixture, WhoeverGotNoAnswerSignsInToTheAccountThatThereIs) {
  auto account = std::make_shared<NewUserInfo>();
  account->Name = "newcomer";
  account->Outfit = std::make_shared<const Outfit>(Outfit::Default());
  // Reads the account anew at each call, so the change of name further down applies to the later
  // attempts.
  const auto create = [&] { return CreateUserAsync(account); };
  auto work = Async::Run([&]() -> Task<> {
    // With endless lateness no answer arrives and the call throws. The retry must then end in
    // Success with a session token, not in NameTaken.
    server.SetLateness([] { return INFINITY; });
    EXPECT_THROW(co_await create(), ConnectionErrorException);
    server.SetLateness(nullptr);
    EXPECT_EQ(co_await create(), CreateUserResponseCodeType::Success);
    EXPECT_EQ(account->User->Name, "newcomer");
    EXPECT_FALSE(account->SessionToken.empty());
    account->Name = "ada";  // whose name is taken by somebody else
    // Every page is empty and announces another, so a search that stops only at the last page
    // would never end. The retry below still has to return.
    server.Answer([](Call& call, const http::GetLocalUsersRequest&) {  // for ever
      return http::CreateGetLocalUsersResponse(call.out, 0, /* is_end */ false);
    });
    // Repeats the unanswered attempt, now with a name that isn't the newcomer's, so a retry must
    // not take every taken name for its own account.
    server.SetLateness([] { return INFINITY; });
    EXPECT_THROW(co_await create(), ConnectionErrorException);
    server.SetLateness(nullptr);
    EXPECT_EQ(co_await create(), CreateUserResponseCodeType::NameTaken);
  });
  EXPECT_TRUE(frames.RunUntil([&] { return work->IsCompleted(); }));
}

TEST_F(SessionFixture, ActivitiesOutliveABrokenOne) {
  server.Answer([](Call& call, const user::GetActivitiesRequestV2&) {
    // The ID is written before a builder is opened, because FlatBuffers can't create a string
    // while a table is under construction. Both activities share it.
    auto id = call.Text("6590f0a10000000000000000");
    auto write = [&](auto expired) {
      fbs::user::ActivityBuilder activity(call.out);
      activity.add_id(id);
      activity.add_type(fbs::user::ActivityType::GrabCurrencyExpired);
      activity.add_grab_currency_expired_metadata(expired);
      return activity.Finish();
    };
    std::vector activities{write(fbs::user::CreateGrabCurrencyExpiredMetadata(call.out)),  // of which currency?
                           write(flatbuffers::Offset<fbs::user::GrabCurrencyExpiredMetadata>())};
    auto ending = fbs::user::CreatePinnedActivityExpiringSubscription(call.out, 3).Union();
    // The first pinned entry has neither type nor content and must be left out, so the
    // subscription ends up at index 0.
    std::vector pinned{
        fbs::user::CreatePinnedActivity(call.out),
        fbs::user::CreatePinnedActivity(call.out, fbs::user::AnyPinnedActivity::PinnedActivityExpiringSubscription,
                                        ending)};
    return user::CreateGetActivitiesResponseV2(call.out, call.out.CreateVector(activities),
                                               call.out.CreateVector(pinned), true);
  });
  Begin();
  auto work = Async::Run([&]() -> Task<> {
    const auto page = co_await GetActivitiesAsync(0);
    EXPECT_EQ(page.Activities.size(), 1u);
    // No time is sent with the activity; it comes from the first eight hex digits of the ID,
    // 6590f0a1, which are 1703997601 seconds.
    EXPECT_EQ(page.Activities[0].Time, Clock::Utc(std::chrono::seconds(0x6590f0a1)));
    EXPECT_EQ(page.PinnedActivities.size(), 1u);
    EXPECT_EQ(std::get<PinnedActivityExpiringSubscription>(page.PinnedActivities[0]).ExpiresInDays, 3);
    EXPECT_TRUE(page.HasMore);
  });
  EXPECT_TRUE(frames.RunUntil([&] { return work->IsCompleted(); }));
}

TEST_F(SessionFixture, FavouriteEmojisComeFirst) {
  UniversalReactionManager reactions;
  EXPECT_EQ(reactions.GetTopUsedEmojis(2), (std::vector<std::string>{"1F44F", "2764-FE0F"}));
  Settings::EmojiUsage.Set("1F525=3,nonsense,=4,1F44D=1,1F600=3,1F44D=9");
  // Entries without a name or a count are skipped, and for the repeated 1F44D the first count, 1,
  // holds: with 9 it would lead the list. The fourth place is filled from the defaults seen above.
  EXPECT_EQ(reactions.GetTopUsedEmojis(4), (std::vector<std::string>{"1F525", "1F600", "1F44D", "1F44F"}));
  EXPECT_TRUE(reactions.GetTopUsedEmojis(0).empty());
}

}  // namespace Vaziza
