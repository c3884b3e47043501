/*
 * Checks what accounts may do to each other and learn about each other: blocking, moderation,
 * privacy, age, the timeline and deleted accounts. A shared fixture holds the server, three
 * accounts, the town and a clock that the tests set by hand, so bans of an hour end without
 * waiting. Tests change an account's privilege or follows directly and then ask the server as one
 * of the accounts. Where a helper returns a bool, it tells whether there was any answer.
 */
#include <gtest/gtest.h>

#include "loopback/server/Memory.h"
#include "loopback/town/Town.h"

namespace Vaziza::Loopback {

namespace feed = fbs::networking::socket::feed;
namespace iso = fbs::networking::socket::room::iso;
namespace room = fbs::networking::socket::room;
namespace user = fbs::networking::socket::user;
using flatbuffers::GetString;
using user::ResolutionType;

namespace {

// The order of the members matters. The clock is set before the server and the town are made and
// outlives both, and the accounts exist before the town is constructed.
struct Safety : testing::Test {
  // The body of a destructor runs before the members are destroyed, so answering stops while the
  // town, the server and the clock are still there.
  ~Safety() override { server.StopAnswering(); }

  // Returns false if the server refuses, which depends on the privilege of `by`. Without a post id
  // the offset is 0, which leaves that field out of the request.
  bool Moderate(Account& by, const Account& whom, ResolutionType resolution, const std::string& postId = {}) {
    return !server.Do(by, [&](Call& call) {
      const auto id = call.Text(whom.id), offence = call.Text("spam");
      const auto post = postId.empty() ? 0 : call.Text(postId);
      return user::CreateModerateUserRequest(call.out, id, offence, resolution, post, 0, call.Text("Enough"));
    }).empty();
  }
  bool Enter(Account& who, std::string_view place) {
    return !server.Do(who, [&](Call& call) { return room::CreateConnectRoomRequest(call.out, call.Text(place)); }).empty();
  }
  // What `reader` is told about `whom`. The reference points into `answer`, so it is valid until
  // the next call that assigns to it; the tests use up each result before they ask again.
  const fbs::user::UserStatus& StatusOf(const Account& whom, Account& reader) {
    answer = server.Do(reader, [&](Call& call) { return user::CreateGetUserProfileRequest(call.out, call.Text(whom.id)); });
    return *flatbuffers::GetRoot<user::ServerContent>(answer.data())->content_as_GetUserProfileResponse()->profile()->user_status();
  }

  PastClock clock;
  // Midnight UTC is assigned to the clock as part of this initializer, before the server is
  // constructed.
  const Clock::Utc begin = clock.now = std::chrono::sys_days(std::chrono::year(2026) / 5 / 17);
  Server server;
  Account &ada = server.AddAccount("ada", "ada"), &ben = server.AddAccount("ben", "ben"), &cleo = server.AddAccount("cleo", "cleo");
  Town town{server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content"};
  std::string answer;
};

}  // namespace

TEST_F(Safety, WhomSomebodyBlocksTheyMeetAsBlocked) {
  ASSERT_TRUE(Enter(ben, "housewarming"));
  // Ada enters the room anew and looks for ben among the others. The blocked one stays in the list
  // with a mark on him, so ben has to be in the room for this to become true.
  const auto isBlocked = [&] {
    answer = server.Do(ada, [](Call& call) { return room::CreateConnectRoomRequest(call.out, call.Text("housewarming")); });
    const auto* in = flatbuffers::GetRoot<iso::ServerContent>(answer.data())->content_as_ConnectRoomResponse();
    const auto& avatars = *in->room()->remote_avatars();
    return std::ranges::any_of(avatars, [&](auto* avatar) { return avatar->is_blocked() && GetString(avatar->user_id()) == ben.id; });
  };
  EXPECT_FALSE(isBlocked());
  server.Do(ada, [&](Call& call) { return user::CreateBlockUserRequest(call.out, call.Text(ben.id), true); });
  EXPECT_TRUE(isBlocked());
}

// Climbs the ranks with the same two accounts: without a privilege not even a warning is possible,
// a Moderator may warn but not ban, and a Moderator2 may do both.
TEST_F(Safety, ModeratorsWarnAndSeniorOnesSuspendForAWhile) {
  using enum fbs::user::Privilege;
  EXPECT_FALSE(Moderate(cleo, ben, ResolutionType::Warn));
  cleo.privilege = Moderator;
  // Two equal warnings have to be kept as two entries, not merged into one.
  for (int i = 0; i < 2; ++i) EXPECT_TRUE(Moderate(cleo, ben, ResolutionType::Warn));
  EXPECT_EQ(ben.warnings.size(), 2u) << "none is confirmed";
  EXPECT_FALSE(Moderate(cleo, ben, ResolutionType::Ban1Hour));
  cleo.privilege = Moderator2;
  // Ben has to be inside first, so that the next checks show the ban putting him out as well as
  // keeping him out.
  ASSERT_TRUE(Enter(ben, "housewarming"));
  EXPECT_TRUE(Moderate(cleo, ben, ResolutionType::Ban1Hour));
  EXPECT_EQ(town.RoomOf(ben), "");
  EXPECT_FALSE(Enter(ben, "housewarming"));
  // Exactly one hour later the ban is already over: given at 00:00, it no longer holds at 01:00.
  clock.now += std::chrono::hours(1);
  EXPECT_TRUE(Enter(ben, "housewarming"));
}

TEST_F(Safety, BansFromRoomsEnd) {
  cleo.privilege = fbs::user::Privilege::Admin;
  ASSERT_TRUE(Enter(ben, "corner-cafe"));
  server.Do(cleo, [&](Call& call) {
    const auto place = call.Text("corner-cafe"), who = call.Text(ben.id);
    // The duration is in seconds: 3600 are the hour by which the clock moves below. The ban covers
    // this one room, so the housewarming stays open to ben.
    return iso::CreateModerateRoomRequest(call.out, place, who, iso::RoomModerationAction::Ban, 3600);
  });
  EXPECT_FALSE(Enter(ben, "corner-cafe"));
  EXPECT_TRUE(Enter(ben, "housewarming"));
  clock.now += std::chrono::hours(1);
  EXPECT_TRUE(Enter(ben, "corner-cafe"));
}

// Ben is a friend of ada's, cleo isn't.
TEST_F(Safety, PeopleSayWhoLearnsWhereTheyAre) {
  using enum fbs::user::PrivacySetting;
  ASSERT_TRUE(Enter(ada, "housewarming"));
  // Each row is a setting with what a friend and a stranger see under it. The first row spells out
  // the tuple, because the type of the list can't be deduced from bare braces.
  for (auto [setting, friendSees, strangerSees] : {std::tuple(Everyone, true, true), {Friends, true, false}, {Nobody, false, false}}) {
    // The same setting is passed for both privacy fields, so her room and her online status are
    // expected to show or hide together.
    server.Do(ada, [&](Call& call) { return user::CreateUpdateProfileRequest(call.out, 0, false, setting, setting); });
    EXPECT_EQ(StatusOf(ada, ben).active_room() != nullptr, friendSees);
    EXPECT_EQ(!StatusOf(ada, ben).user()->hide_online_status(), friendSees);
    EXPECT_EQ(StatusOf(ada, cleo).active_room() != nullptr, strangerSees);
    EXPECT_EQ(!StatusOf(ada, cleo).user()->hide_online_status(), strangerSees);
    // Her own view doesn't depend on the setting: even with `Nobody` she sees which room she is
    // in.
    EXPECT_TRUE(StatusOf(ada, ada).active_room());
  }
}

TEST_F(Safety, ChildrenComeBackLater) {
  // Sends a birthday and tells whether the account is suspended afterwards.
  auto tell = [&](Account& who, std::string_view birthday) {
    server.Do(who, [&](Call& call) {
      const auto id = call.Text(who.id);
      return user::CreateSetBirthdayRequest(call.out, id, call.Text(birthday));
    });
    return who.suspension.Holds();
  };
  // The clock stands at 17 May 2026. Who was born on 17 May 2013 turns 13 that day and may stay;
  // born one day later, they are still 12 and are suspended. Two accounts are used, so neither
  // result can affect the other.
  EXPECT_FALSE(tell(ada, "2013-05-17"));
  EXPECT_TRUE(tell(ben, "2013-05-18"));
}

TEST_F(Safety, TheTimelineIsOfThoseWhomOneFollows) {
  // Collects the authors' ids as a set, so several posts by one person count once. Posts without
  // an author are passed over.
  auto authors = [&](Account& reader) {
    answer = server.Do(reader, [](Call& call) { return feed::CreateGetTimelineRequest(call.out); });
    std::set<std::string> found;
    for (auto* post : *flatbuffers::GetRoot<feed::ServerContent>(answer.data())->content_as_GetTimelineResponse()->posts()) {
      if (post->author()) found.insert(GetString(post->author()->user()->id()));
    }
    return found;
  };
  // Cleo follows nobody at this point, while ada already follows people. Following one of ada's
  // authors must then bring cleo exactly that author and no others.
  EXPECT_TRUE(authors(cleo).empty());
  const auto followed = authors(ada);
  EXPECT_FALSE(followed.empty());
  for (auto& id : followed) EXPECT_TRUE(ada.follows.contains(id));
  cleo.follows.insert(*followed.begin());
  EXPECT_EQ(authors(cleo), std::set{*followed.begin()});
}

TEST_F(Safety, WhoHasLeftForGoodTellsNothingAnyMore) {
  server.Do(ben, [](Call& call) {
    const auto bio = call.Text("I water lamps");
    user::UpdateProfileRequestBuilder request(call.out);
    request.add_bio(bio);
    return request.Finish();
  });
  // `StatusOf` is called for filling `answer`; its result is ignored and the profile is read from
  // the same bytes. `GetString` turns an absent bio into an empty string, so a missing field and
  // an empty one both pass after the deletion.
  const auto bio = [&] {
    StatusOf(ben, ada);
    return GetString(flatbuffers::GetRoot<user::ServerContent>(answer.data())->content_as_GetUserProfileResponse()->profile()->bio());
  };
  EXPECT_EQ(bio(), "I water lamps");
  server.Happen("an account is deleted", ben.id);
  EXPECT_EQ(bio(), "");
}

}  // namespace Vaziza::Loopback
