/*
 * Plays voice calls between accounts against a server and a town in the same process. Requests are
 * handed to Server::Do in an account's name, without a connection. A test gathers a conversation,
 * begins a call in it, lets people join, leave or disappear, and asks the server how many are
 * left. The answers lie in one shared string, so what was read from one has to be used or copied
 * before the next question.
 */
#include <gtest/gtest.h>

#include "loopback/server/Memory.h"
#include "loopback/town/Town.h"

namespace Vaziza::Loopback {

namespace inbox = fbs::networking::socket::inbox;
using flatbuffers::GetString;

namespace {

struct CallsOfUsers : testing::Test {
  // Runs before the members are destroyed, so the server has stopped answering by the time the
  // town goes.
  ~CallsOfUsers() override { server.StopAnswering(); }

  template <class Response, class F>
  const Response* Ask(Account& who, F write) {
    // The returned pointer leads into this string and holds until the next Ask. An empty answer is
    // a refusal and becomes null. The cast isn't checked: Response has to be what the request is
    // answered with.
    answer = server.Do(who, write);
    return answer.empty() ? nullptr
                          : static_cast<const Response*>(flatbuffers::GetRoot<inbox::ServerContent>(answer.data())->content());
  }
  std::string Gather(const std::vector<std::string>& others) {
    return Ask<inbox::CreateConversationResponse>(ada, [&](Call& call) {
      const auto members = call.out.CreateVectorOfStrings(others);
      return inbox::CreateCreateConversationRequest(call.out, members, fbs::inbox::MessageType::Text, call.Text("Hello"));
    })->conversation()->id()->str();
  }
  std::string Begin(Account& who, const std::string& conversation) {
    const auto* made = Ask<inbox::CreateVoiceCallResponse>(who, [&](Call& call) {
      return inbox::CreateCreateVoiceCallRequest(call.out, fbs::inbox::VoiceCallType::Conversation, call.Text(conversation));
    });
    // An empty id stands for a refusal; the deleted account's test counts on it.
    return made ? made->call()->id()->str() : "";
  }
  bool Join(Account& who, const std::string& id) {
    return Ask<inbox::JoinVoiceCallResponse>(who, [&](Call& call) {
      return inbox::CreateJoinVoiceCallRequest(call.out, call.Text(id));
    }) != nullptr;
  }
  // How many are in it; below 0: it is over.
  int Count(const std::string& id) {
    const auto& found = *Ask<inbox::GetVoiceCallResponse>(ada, [&](Call& call) {
      return inbox::CreateGetVoiceCallRequest(call.out, call.Text(id));
    })->call();
    return found.ended_at() ? -1 : int(found.participants()->size());
  }

  ManualClock clock;  // outlives the town, which looks at it
  Server server;
  Account &ada = server.AddAccount("ada", "ada"), &ben = server.AddAccount("ben", "ben"), &cleo = server.AddAccount("cleo", "cleo");
  Town town{server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content"};
  std::string answer;
};

}  // namespace

TEST_F(CallsOfUsers, BetweenTwoAreOverWithTheFirstWhoLeavesOrBlocks) {
  const auto id = Begin(ada, Gather({ben.id}));
  EXPECT_FALSE(Join(cleo, id)) << "who isn't in the conversation";
  ASSERT_TRUE(Join(ben, id));
  EXPECT_EQ(Count(id), 2);
  server.Do(ben, [&](Call& call) { return inbox::CreateLeaveVoiceCallRequest(call.out, call.Text(id)); });
  EXPECT_EQ(Count(id), -1);

  const auto another = Begin(ada, Gather({ben.id}));
  // Ben hasn't joined this time, yet his block ends the call all the same.
  EXPECT_EQ(Count(another), 1);
  server.Do(ben, [&](Call& call) {
    return fbs::networking::socket::user::CreateBlockUserRequest(call.out, call.Text(ada.id), true);
  });
  EXPECT_EQ(Count(another), -1);
  // An id that the server doesn't know is answered with a call that is over, not refused, or Count
  // would follow a null pointer.
  EXPECT_EQ(Count("one of before the server was killed"), -1);
}

TEST_F(CallsOfUsers, WaitForWhoeverIsLostAsLongAsTheirSessionDoes) {
  const auto conversation = Gather({ben.id});
  Clock::SetCurrent(&clock);
  // Takes the clock away again at the end of the test, before the fixture destroys it.
  const Connection end([] { Clock::SetCurrent(nullptr); });
  const auto pass = [&](double seconds) {  // the town looks at the clock five times a second
    // The quarter of a second is real time, longer than the 200 ms between two looks, so the town
    // gets to see the seconds one by one.
    for (; seconds > 0; --seconds) clock.Advance(1), std::this_thread::sleep_for(std::chrono::milliseconds(250));
  };
  const auto id = Begin(ada, conversation);
  ASSERT_TRUE(Join(ben, id));
  // Nobody here has a connection, so both count as lost from the start. Two seconds before the
  // window closes they are still in the call; four more make it two seconds past.
  pass(Server::ResumeWindow - 2);
  EXPECT_EQ(Count(id), 2);
  pass(4);
  EXPECT_EQ(Count(id), -1);
}

TEST_F(CallsOfUsers, GoOnInGroupsWithoutThoseWhoHaveLeftThem) {
  const auto group = Gather({ben.id, cleo.id});
  const auto id = Begin(ben, group);
  ASSERT_TRUE(Join(ada, id) && Join(cleo, id));
  // Whoever leaves the conversation leaves its call too: three become two, and cleo can't come
  // back.
  server.Do(cleo, [&](Call& call) { return inbox::CreateLeaveConversationRequest(call.out, call.Text(group)); });
  EXPECT_EQ(Count(id), 2);
  EXPECT_FALSE(Join(cleo, id));
  server.Do(ada, [&](Call& call) {
    const auto where = call.Text(group), name = call.Text("");
    const auto removed = call.out.CreateVectorOfStrings({ben.id});
    return inbox::CreateConversationUpdateRequest(call.out, where, false, name, 0, removed);
  });
  // Ben is out although he began the call, and it goes on with ada alone, where a call between two
  // would be over.
  EXPECT_EQ(Count(id), 1);
}

TEST_F(CallsOfUsers, FindFriendsToBeInvited) {
  const auto id = Begin(ada, Gather({ben.id, server.AddAccount("rich", "rich").id}));
  const auto find = [&] {
    const auto* found = Ask<inbox::SearchInviteVoiceCallUsersResponse>(ada, [&](Call& call) {
      const auto query = call.Text("cle");
      return inbox::CreateSearchInviteVoiceCallUsersRequest(call.out, query, call.Text(id));
    });
    return std::ranges::any_of(*found->result(), [&](auto* each) { return GetString(each->user()->id()) == cleo.id; });
  };
  EXPECT_TRUE(find());
  // Written straight into the account, so this tries the search and not the request to block.
  ada.blocks.insert(cleo.id);
  EXPECT_FALSE(find());
}

TEST_F(CallsOfUsers, AndTradesAreOverWhenAnAccountIsDeleted) {
  const auto conversation = Gather({ben.id}), id = Begin(ada, conversation);
  ASSERT_TRUE(Join(ben, id));
  const Goods gold(Goods::Type::Gold, 5);
  const auto goldOf = [&](Account& who) { return who.owns.at(gold.Key()).goods.amount; };
  // Makes sure that ada has an entry for gold, without which at() in goldOf would throw.
  Exchange(ada, "a present", {.gets = {gold}});
  const auto before = goldOf(ada);
  server.Do(ada, [&](Call& call) { return inbox::CreateStartTradeRequest(call.out, call.Text(ben.id)); });
  server.Do(ada, [&](Call& call) {
    const auto none = call.Text("");
    fbs::item::GameItemBuilder item(call.out);
    item.add_id(none);
    item.add_type(gold.type);
    item.add_amount(gold.amount);
    const std::vector items{item.Finish()};
    const auto partner = call.Text(ben.id);
    return inbox::CreateSetTradeOfferRequest(call.out, partner, call.out.CreateVector(items));
  });
  // Offered gold leaves the account at once, not when the trade is closed.
  EXPECT_EQ(goldOf(ada), before - 5);
  // Told while ben's account is still there; after LetGo the test doesn't touch it again.
  server.Happen("an account is deleted", ben.id);
  server.LetGo(ben);
  EXPECT_EQ(goldOf(ada), before);
  EXPECT_EQ(Count(id), -1);
  EXPECT_EQ(Begin(ada, conversation), "");
}

}  // namespace Vaziza::Loopback
