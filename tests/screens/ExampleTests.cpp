/*
 * Tests the example screen in two halves that meet at IExampleManager. The first runs the real
 * manager against a loopback server that gives out blocked users page by page. The second puts a
 * fake manager behind the real page. Both halves rely on ExampleChanged: the manager changes its
 * list and then sends the signal, and whoever shows the list reads it again.
 */
#include "net/SessionFixture.h"
#include "screens/example/ExampleManager.h"
#include "screens/example/UIExample.h"
#include "social/User.h"
#include "support/LoadedModules.h"
#include "ui/TouchTest.h"
#include "ui/lists/UICollectionCells.h"
#include "ui/pages/UINavigationController.h"
#include "ui/texts/UILabel.h"

namespace Vaziza {

namespace user = fbs::networking::socket::user;

// The manager talks to the real session, and that to a server which answers as the test says.
TEST_F(SessionFixture, ExampleKnowsWhoIsBlocked) {
  std::vector<std::string> blocked{"ada", "ben"};
  server.Answer([&](Loopback::Call& call, const user::GetBlockedUsersRequest& request) {
    // One at a time: the manager has to ask until there is no more.
    const bool isFirst = !request.last_blocked_id();
    std::vector users{call.User(*call.server.FindAccount(&Loopback::Account::username, blocked[isFirst ? 0 : 1]))};
    // The first page names "ada" as the last id, which the next request sends back. The second
    // page has no last id, and that ends the loop.
    return user::CreateGetBlockedUsersResponse(call.out, call.out.CreateVector(users), isFirst ? call.Text("ada") : 0);
  });
  server.Answer([](Loopback::Call& call, const user::BlockUserRequest& request) {
    if (request.block()) throw Loopback::Refusal{"It was to be unblocked"};
    return user::CreateBlockUserResponse(call.out);
  });
  LoadedModules<ExampleManager> managers{frames};
  auto& manager = Module::Get<IExampleManager>();
  std::string names;
  // Every signal starts a new section with the names known at that moment. "|ada ben |ben "
  // therefore means one signal after both pages have come and one after the unblocking, not one
  // per page.
  auto listening = Signal::AddListener<ExampleChanged>([&](auto&) {
    names += '|';
    for (auto& each : manager.BlockedUsers()) names += each->Name + ' ';
  });

  Begin();
  auto done = Async::Run([&]() -> Task<> {
    co_await manager.LoadBlockedUsers();
    co_await manager.Unblock(manager.BlockedUsers()[0]->Id);
  });
  frames.RunUntil([&] { return done->IsCompleted(); });
  EXPECT_EQ(names, "|ada ben |ben ");
  // The list belongs to the user who was logged in, so it has to be empty after the logout.
  session->Logout();
  Until("end LogoutException");
  EXPECT_TRUE(manager.BlockedUsers().empty());
}

namespace UI {

namespace {

// A page is tested with a manager that does what the test wants.
class FakeExampleManager final : public ModuleOf<FakeExampleManager, IExampleManager> {
 public:
  const std::vector<Ref<User>>& BlockedUsers() const override { return users; }
  Task<> LoadBlockedUsers() override {
    // The users are there from the start, but the signal comes after this delay, which lets the
    // test see the page while it is still empty.
    co_await Async::Delay(100);
    Signal::Dispatch(ExampleChanged());
  }
  Task<> Unblock(std::string userId) override {
    // The list is changed before the signal, since listeners read it as soon as they are told.
    std::erase_if(users, [&](auto& user) { return user->Id == userId; });
    Signal::Dispatch(ExampleChanged());
    co_return;
  }

  std::vector<Ref<User>> users{std::make_shared<User>("1", "ada"), std::make_shared<User>("2", "ben")};
};
MODULE_CLASS(FakeExampleManager)

}  // namespace

TEST_F(TouchTest, ExampleUnblocksPeople) {
  LoadedModules<FakeExampleManager> managers{frames};
  auto page = UIView::Instantiate<UIExample>();
  root.Add(UINavigationController::InstantiateView(page));
  auto names = [&] {
    std::string all;
    for (auto& [cell, index] : page->Q<UICollectionCells>()->VisibleCells()) {
      all += cell->Q<UILabel>("_name")->Text() + " ";
    }
    return all;
  };
  // Two frames are fewer than the delay needs, so no names may show yet. The ten after that are
  // enough for the signal and for the cells.
  frames.Run(2);
  EXPECT_EQ(names(), "");
  frames.Run(10);
  ASSERT_EQ(names(), "ada ben ");
  // Q finds the first button of that name, which is in the cell of "ada".
  Tap(*page->Q("_unblock"));
  frames.Run(2);
  EXPECT_EQ(names(), "ben ");
  EXPECT_EQ(FakeExampleManager::Instance()->users.size(), 1u);
  // The page goes while its manager is still loaded, as the modules are unloaded when the test's
  // scope ends.
  UIView::ClearAndDisposeChildren(root);
}

}  // namespace UI

}  // namespace Vaziza
