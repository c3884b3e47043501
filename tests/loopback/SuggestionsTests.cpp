/*
 * Follows everybody whom the search suggests, round after round, until it suggests no one. This
 * shows that people who are followed already drop out of the suggestions.
 */
#include <gtest/gtest.h>

#include "loopback/town/Town.h"

namespace Vaziza::Loopback {

namespace feed = fbs::networking::socket::feed;

TEST(Suggestions, EndWithThoseWhoFollowEverybody) {
  Server server;
  auto& ada = server.AddAccount("ada", "ada");
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  const auto suggest = [&] {
    const std::string answer = server.Do(ada, [](Call& call) { return feed::CreateSearchUsersRequest(call.out); });
    const auto* found = flatbuffers::GetRoot<feed::ServerContent>(answer.data())->content_as_SearchUsersResponse();
    std::vector<std::string> ids;
    for (auto* each : *found->suggested()) ids.push_back(each->user()->user()->id()->str());
    return ids;
  };
  size_t followed = 0;
  // `followed` holds the count from before the current round. A round of nothing but known people
  // wouldn't raise it, and the assertion ends the loop that would otherwise go on forever.
  for (auto ids = suggest(); !ids.empty(); ids = suggest(), followed = ada.follows.size()) {
    ada.follows.insert(ids.begin(), ids.end());
    ASSERT_GT(ada.follows.size(), followed) << "some are suggested again";
  }
  EXPECT_GT(followed, 0u);
  server.StopAnswering();
}

}  // namespace Vaziza::Loopback
