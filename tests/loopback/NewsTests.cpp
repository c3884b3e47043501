/*
 * Checks what the server answers when an account asks for its activities, what it notes in an
 * account's news, and what it says of an author who has just posted. Each test adds accounts to a
 * Server, builds a Town on it from the content folder beside the executable, and plays requests
 * through Server::Do, whose lambda builds one FlatBuffers request and whose result is the raw
 * answer. Steps share state through the server and the accounts, so their order decides which
 * activity is newest. Parsed tables point into the answer, which has to outlive them.
 */
#include <gtest/gtest.h>

#include "loopback/town/Events.h"
#include "loopback/town/Town.h"

namespace Vaziza::Loopback {

namespace events = fbs::networking::socket::events;
namespace feed = fbs::networking::socket::feed;
namespace user = fbs::networking::socket::user;

static std::string Post(Server& server, Account& author, std::string_view text) {  // tells the answer
  return server.Do(author, [&](Call& call) {
    // FlatBuffers forbids making a string while a table is being built, so the caption is written
    // before the builder starts.
    const auto words = call.Text(text);
    feed::CreatePostRequestV2Builder request(call.out);
    request.add_type(fbs::feed::PostType::Text);
    request.add_caption(words);
    return request.Finish();
  });
}

TEST(News, AreWhoFollowsOneAndWhoMentionsOne) {
  Server server;
  auto &ada = server.AddAccount("ada", "ada"), &ben = server.AddAccount("ben", "ben");
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  // Strings made as arguments are finished before the Create function starts its table, so they
  // need no variable of their own.
  server.Do(ben, [&](Call& call) { return feed::CreateFollowUserRequest(call.out, call.Text(ada.id), true); });
  Post(server, ben, "With @ada.");
  town.LetLikeComment(ada, ben, true);
  const auto answer = server.Do(ada, [](Call& call) { return user::CreateGetActivitiesRequestV2(call.out); });
  const auto* news = flatbuffers::GetRoot<user::ServerContent>(answer.data())->content_as_GetActivitiesResponseV2();
  ASSERT_TRUE(news);
  // Only the lower bound is fixed, as older activities may follow. The newest comes first, so the
  // three stand in reverse of the steps above: like, mention, follow.
  ASSERT_GE(news->activities()->size(), 3u);
  EXPECT_EQ(news->activities()->Get(0)->type(), fbs::user::ActivityType::LikedComment);
  EXPECT_EQ(news->activities()->Get(1)->type(), fbs::user::ActivityType::MentionedPost);
  EXPECT_EQ(news->activities()->Get(2)->type(), fbs::user::ActivityType::Followed);
  server.StopAnswering();
}

TEST(News, TellOnceWhoFollowsAndWhichCrewInvites) {
  Server server;
  auto &ada = server.AddAccount("ada", "ada"), &ben = server.AddAccount("ben", "ben");
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  // Following, leaving and following again must end up as one entry, not two.
  for (bool follows : {true, false, true}) {
    server.Do(ada, [&](Call& call) { return feed::CreateFollowUserRequest(call.out, call.Text(ben.id), follows); });
  }
  for (int i = 0; i < 2; ++i) {
    server.Do(ada, [&](Call& call) {
      return fbs::networking::socket::crew::CreateSendCrewInvitationRequest(call.out, call.Text(ben.id));
    });
  }
  // Five requests leave two entries: one for the three changes of following, one for the two
  // invitations.
  ASSERT_EQ(ben.news.size(), 2u);
  // The invitation came later and therefore stands before the following.
  EXPECT_TRUE(ben.news[0]["deeplink_metadata"]["deeplink_url"].get<std::string>().starts_with("vaziza://crew?id="));
  EXPECT_EQ(ben.news[1]["type"], "Followed");
  server.StopAnswering();
}

TEST(News, AreWhatSomebodyHasWonWhoWasAwayAtTheEnd) {
  Server server;
  auto &ada = server.AddAccount("ada", "ada"), &ben = server.AddAccount("ben", "ben");
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  town.BeginEvent("prank");
  // Ada gets the helper first, since the prank below is played with that kind of helper.
  Exchange(ada, "has what always works", {.gets = {EventGoods("stage_success_helper")}});
  server.Do(ada, [&](Call& call) {
    const auto event = call.Text("hide-the-lamp");
    return events::prank::CreatePrankRequest(call.out, event, call.Text(ben.id), events::prank::PrankHelperType::SuccessHelper);
  });
  // The prank has to be played before the event changes, and the activities are asked for only
  // afterwards.
  town.BeginEvent("");
  const auto answer = server.Do(ada, [](Call& call) { return user::CreateGetActivitiesRequestV2(call.out); });
  const auto* news = flatbuffers::GetRoot<user::ServerContent>(answer.data())->content_as_GetActivitiesResponseV2();
  // Get(0) on an empty vector would be out of range, so the size is checked along with the
  // pointer.
  ASSERT_TRUE(news && news->activities()->size() > 0);
  EXPECT_EQ(news->activities()->Get(0)->type(), fbs::user::ActivityType::Deeplink);
  server.StopAnswering();
}

TEST(News, OfRentedRoomsAreForWhoRentsThem) {
  Server server;
  auto &ada = server.AddAccount("ada", "ada"), &ben = server.AddAccount("ben", "ben");
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  // Nothing in this test rents a room: ada has such news from the start and ben has none.
  const auto countRooms = [&](Account& account) {
    int count = 0;
    // Pages 0 and 1 are added up, so it doesn't matter on which of them the activity falls.
    for (int page = 0; page < 2; ++page) {
      const auto answer = server.Do(account, [=](Call& call) { return user::CreateGetActivitiesRequestV2(call.out, page); });
      const auto* news = flatbuffers::GetRoot<user::ServerContent>(answer.data())->content_as_GetActivitiesResponseV2();
      // An activity without a world has a null one, which is tested first; the condition then adds
      // 1 or 0.
      for (auto* each : *news->activities()) count += each->world() && each->world()->owned_room();
    }
    return count;
  };
  EXPECT_GT(countRooms(ada), 0);
  EXPECT_EQ(countRooms(ben), 0);
  server.StopAnswering();
}

// What news tell of posts and people holds everywhere from then on.
TEST(News, TellOfPostsAndPeopleAsTheyAreNow) {
  Server server;
  auto &ada = server.AddAccount("ada", "ada"), &ben = server.AddAccount("ben", "ben");
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  const auto written = Post(server, ada, "Who knows this lamp?");
  const auto id = flatbuffers::GetRoot<feed::ServerContent>(written.data())->content_as_CreatePostResponse()->post()->id()->str();
  // Ada is among those who like it and is also the one who asks below, hence two likes and liked()
  // being true.
  for (auto* who : {&ben, &ada}) {
    server.Do(*who, [&](Call& call) { return feed::CreateLikePostRequest(call.out, call.Text(id), true); });
  }
  // Changed on the account itself after the post was written, so an author copied at the time of
  // writing would lack the hat.
  ada.outfit = {{.item = "hat-crown"}};
  const auto answer = server.Do(ada, [](Call& call) { return user::CreateGetActivitiesRequestV2(call.out); });
  const auto* news = flatbuffers::GetRoot<user::ServerContent>(answer.data())->content_as_GetActivitiesResponseV2();
  const auto* post = news->activities()->Get(0)->post();
  ASSERT_TRUE(post);
  EXPECT_EQ(post->num_likes(), 2);
  EXPECT_TRUE(post->liked());
  const auto* outfit = post->author()->user()->outfit();
  ASSERT_TRUE(outfit && outfit->entities() && outfit->entities()->size() == 1);
  EXPECT_EQ(outfit->entities()->Get(0)->descriptor_id()->str(), "hat-crown");
  server.StopAnswering();
}

TEST(News, RemindersAreNewOnce) {
  Server server;
  auto& ada = server.AddAccount("ada", "ada");
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  // Asking is what makes the reminder old: nothing else happens between the first pass, which
  // expects it new, and the second.
  for (bool isNew : {true, false}) {
    const auto answer = server.Do(ada, [](Call& call) { return user::CreateGetActivitiesRequestV2(call.out); });
    const auto* news = flatbuffers::GetRoot<user::ServerContent>(answer.data())->content_as_GetActivitiesResponseV2();
    int count = 0;
    for (auto* each : *news->pinned_activities()) {
      // Null for pinned activities of another kind, which are skipped.
      const auto* contacts = each->data_as_PinnedActivityContactsFound();
      if (!contacts) continue;
      ++count;
      EXPECT_EQ(contacts->is_new(), isNew);
    }
    // Without the count, a list that lacks the reminder would pass, as nothing would have been
    // compared.
    EXPECT_EQ(count, 1);
  }
  server.StopAnswering();
}

// The client knows one person only, and takes what it hears last.
TEST(News, WhoWritesIsToldWhole) {
  Server server;
  auto& ada = server.AddAccount("ada", "ada");
  ada.gender = fbs::user::Gender::Female;
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  const auto answer = Post(server, ada, "I wear what I like.");
  const auto* created = flatbuffers::GetRoot<feed::ServerContent>(answer.data())->content_as_CreatePostResponse();
  ASSERT_TRUE(created);
  // The author is read from the answer to the post itself, with no further request that could
  // supply the gender.
  EXPECT_EQ(created->post()->author()->user()->gender(), ada.gender);
  server.StopAnswering();
}

}  // namespace Vaziza::Loopback
