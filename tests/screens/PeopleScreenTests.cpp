/*
 * Puts the profile page, the mini profile card, the follow button, the subscription page and the
 * lists of posts and friends before fake modules, and moves them with taps, signals and counted
 * frames. The fixture loads the fakes, makes ada the local user and lets the user module answer
 * with ben's profile. The tests then change the public fields of FakeUsers through its static
 * instance, which the screens ask as well, and look at what is shown or how often it was asked.
 * Loading and turning pages take frames, so these are run before a look at the result; blocking
 * and following are checked with no frame between.
 */
#include "core/ModuleLoader.h"
#include "core/signals/UserSignals.h"
#include "l10n/strings/screens.h"
#include "screens/feed/PostsDataProvider.h"
#include "screens/people/UIMiniProfile.h"
#include "screens/people/UIUserFollowButton.h"
#include "screens/people/UsersProvider.h"
#include "screens/profile/UIProfile.h"
#include "screens/settings/UIManageSubscription.h"
#include "shop/IPremiumManager.h"
#include "shop/Subscription.h"
#include "social/IUserManager.h"
#include "social/UserProfile.h"
#include "social/feed/FeedManager.h"
#include "ui/TouchTest.h"
#include "ui/pages/UINavigationController.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

namespace {

// The name that is asked for is ignored: whoever it is, the answer is a copy of the one profile as
// it stands at that moment. A test can thus change the profile between two requests, and a screen
// that holds the earlier answer keeps the old values.
class FakeUsers final : public ModuleOf<FakeUsers, IUserManager> {
 public:
  Task<Ref<const UserProfile>> GetUserProfileAsync(std::string) override {
    // Counted before the failure below, so a request made while offline counts too. Requests for
    // mini profiles are not counted.
    ++requests;
    if (isOffline) throw Error("nobody answers");
    co_return std::make_shared<UserProfile>(profile);
  }
  Task<Ref<const MiniProfile>> GetMiniProfileAsync(std::string) override {
    co_return std::make_shared<MiniProfile>(MiniProfile{profile.UserStatus});
  }
  UserProfile profile{};
  int requests = 0;
  bool isOffline = false;
};
MODULE_CLASS(FakeUsers)

class FakePremium final : public ModuleOf<FakePremium, IPremiumManager> {
 public:
  bool IsSubscriptionActiveOrPending() const override { return true; }
  bool HasFeature(fbs::shop::AnySubscriptionFeature) const override { return true; }
  std::vector<Ref<const ProfileBackground>> ProfileBackgrounds() const override { return {}; }
  // Nothing is known beforehand, so the features reach a screen by way of the asynchronous method
  // below.
  Ref<const Vaziza::ActiveSubscriptionInfo> ActiveSubscriptionInfo() const override { return nullptr; }
  Task<Ref<const Vaziza::ActiveSubscriptionInfo>> GetAndCacheActiveSubscriptionAsync() override {
    auto info = std::make_shared<Vaziza::ActiveSubscriptionInfo>();
    info->Features.FeatureInfos = {{.Title = "gold"}, {.Title = "gifts"}};
    co_return info;
  }
  Task<Ref<const SubscriptionFeatures>> GetSubscriptionFeaturesAsync(std::string) override { co_return nullptr; }
};
MODULE_CLASS(FakePremium)

class PeopleScreens : public TouchTest {
 protected:
  PeopleScreens() {
    std::vector<std::unique_ptr<Module>> all;
    all.push_back(std::make_unique<FakeUsers>());
    all.push_back(std::make_unique<FakePremium>());
    all.push_back(std::make_unique<FeedManager>());
    // The feed manager is the real one; with the two fakes it makes up all the modules that are
    // loaded here.
    fakes = std::make_unique<ModuleLoader>(std::vector<std::unique_ptr<ModuleLoader>>(), std::move(all));
    Finish(Async::Run([&](Ref<AsyncContext> context) { return fakes->LoadModulesAsync(context); }));
    // Comes after loading, as the next line needs the instance of FakeUsers.
    User::SetLocal(ada);
    FakeUsers::Instance()->profile.UserStatus = {.User = ben};
  }
  ~PeopleScreens() override {
    // The views go first, while the modules and the local user they may still turn to are there;
    // unloading comes last.
    UIView::ClearAndDisposeChildren(root);
    User::SetLocal(nullptr);
    Finish(Async::Run([&] { return fakes->UnloadModulesAsync(); }));
  }
  // The name has to exist below the root, since what is found is used without a check. An element
  // counts as shown if its whole hierarchy is displayed and it is visible itself.
  bool IsShown(std::string_view name) { return root.Q(name)->IsHierarchyDisplayed() && root.Q(name)->IsVisible(); }

  const Ref<User> ada = std::make_shared<User>("1", "ada"), ben = std::make_shared<User>("2", "ben");
  std::unique_ptr<ModuleLoader> fakes;
};

}  // namespace

TEST_F(PeopleScreens, WhomOneBlocksLeavesTheListsAtOnce) {
  PostPage page;
  for (auto& author : {ben, ada, ben}) {
    const auto post = std::make_shared<TextPost>(std::to_string(page.Posts.size()), PostType::Text, "");
    post->Author = author;
    page.Posts.push_back(post);
  }
  // The page is captured by value, so a refresh would bring the same three posts again.
  const auto posts = std::make_shared<PostsDataProvider>([page](auto) -> Task<PostPage> { co_return page; });
  const auto people = UsersProvider::Friends({ada, ben});
  posts->Refresh();
  people->Refresh();
  frames.Run(5);
  const auto counts = [&] { return std::pair(posts->Items().size(), people->Items().size()); };
  // Here ben blocks ada, who is the local user. That takes nothing out of her own lists: three
  // posts and two people stay.
  Signal::Dispatch(Signals::UserBlocked{.Blocker = ben, .User = ada, .Blocked = true});
  EXPECT_EQ(counts(), std::pair(size_t(3), size_t(2)));
  // Now the local user is the one who blocks. Both posts by ben go, which leaves one of three, and
  // of the two people ada remains. No frame is run before the look, so the lists have to change
  // within the dispatch.
  Signal::Dispatch(Signals::UserBlocked{.Blocker = ada, .User = ben, .Blocked = true});
  EXPECT_EQ(counts(), std::pair(size_t(1), size_t(1)));
}

TEST_F(PeopleScreens, TheStageTurnsWithATapOnTheAvatar) {
  auto page = UIProfile::Instantiate(ben);
  root.Add(UINavigationController::InstantiateView(page));
  frames.Run(60);
  EXPECT_TRUE(IsShown("_profileDrawer"));
  EXPECT_FALSE(IsShown("_menuDrawer"));
  Tap(*page->Q("_avatar"));
  frames.Run(60);
  EXPECT_TRUE(IsShown("_menuDrawer"));
  EXPECT_FALSE(IsShown("_profileDrawer"));
  Tap(*page->Q("_collapse"));
  frames.Run(60);
  EXPECT_TRUE(IsShown("_profileDrawer"));
  EXPECT_FALSE(IsShown("_menuDrawer"));

  const int before = FakeUsers::Instance()->requests;
  // The page shows ben, so stale news about ada must not make it ask again; the same signal for
  // ben below costs exactly one request.
  Signal::Dispatch(Signals::UserProfileStale{ada});
  frames.Run(5);
  EXPECT_EQ(FakeUsers::Instance()->requests, before);
  FakeUsers::Instance()->profile.IsDeactivated = true;
  Signal::Dispatch(Signals::UserProfileStale{ben});
  frames.Run(60);
  EXPECT_EQ(FakeUsers::Instance()->requests, before + 1);
  Tap(*page->Q("_background"));  // there is nobody whose clothes could be seen
  frames.Run(60);
  EXPECT_FALSE(IsShown("_menuDrawer"));
  frames.TakeErrors();  // no server has posts
}

TEST_F(PeopleScreens, ProfilesThatDidNotComeAreAskedForAgain) {
  auto& users = *FakeUsers::Instance();
  auto page = UIProfile::Instantiate(ben);
  root.Add(UINavigationController::InstantiateView(page));
  frames.Run(5);
  users.isOffline = true;
  Signal::Dispatch(Signals::UserProfileStale{ben});
  frames.Run(5);
  users.isOffline = false;
  // Opening the page was request 1 and the one that failed offline was 2. Coming back into sight
  // asks a third time, since the profile is still stale. The second return finds the profile that
  // came, so the count stays at 3.
  for (int requests : {3, 3}) {  // then there is no reason
    page->SetDisplay(false);
    frames.Run(2);
    page->SetDisplay(true);
    frames.Run(5);
    EXPECT_EQ(users.requests, requests);
  }
  frames.TakeErrors();
}

TEST_F(PeopleScreens, SubscribersSeeWhatTheyGet) {
  FakeUsers::Instance()->profile.HideSubscriptionStatus = true;
  auto page = UIView::Instantiate<UIManageSubscription>();
  root.Add(UINavigationController::InstantiateView(page));
  frames.Run(5);
  page->SetDisplay(false);
  page->SetDisplay(true);  // as when one comes back to it
  frames.Run(5);
  // Gold and gifts are the two features of the fake, and the line between them is the third child.
  EXPECT_EQ(page->Q("_featuresContainer")->ChildCount(), 3);  // two with a line between
  EXPECT_TRUE(page->Q("_vazizaBadgeButton")->Q<UILabel>("_value")->Text() == std::string(Strings::hidden));
}

TEST_F(PeopleScreens, CardsOfferWhatFits) {
  // In a room one can whisper and react to ben; outside it a message takes the place of both. For
  // ada, who is the local user, the profile alone is left.
  struct {
    Ref<User> user;
    bool isInRoom;
    std::set<std::string_view> shown;
  } cases[] = {{ben, true, {"_whisper", "_reactionsMainContainer", "_more", "_profile"}},
               {ben, false, {"_message", "_more", "_profile"}},
               {ada, true, {"_profile"}}};
  for (auto& tried : cases) {
    auto card = UIMiniProfile::Instantiate({.User = tried.user, .IsInVw = tried.isInRoom});
    root.Add(card);
    frames.Run(5);
    // All six names are checked in each case, so a button too many fails as well as one too few.
    // The last one, for joining, is expected in none of the three.
    for (auto name : {"_whisper", "_message", "_reactionsMainContainer", "_more", "_profile", "_join"}) {
      EXPECT_EQ(card->Q(name)->IsDisplayed(), tried.shown.contains(name)) << name;
    }
    UIView::ClearAndDisposeChildren(root);
  }
}

TEST_F(PeopleScreens, FollowButtonsAgree) {
  auto button = Engine::Make<UIUserFollowButton>();
  root.Add(button);
  button->BindUserStatus({.User = ben});
  auto text = [&] { return button->Q<UILabel>()->Text(); };
  const std::string before = text();
  // The button is bound to ben, so news about ada must leave its text as it was.
  Signal::Dispatch(Signals::UserProfileFollowStateUpdated{ada, UserFollowState::Following});
  EXPECT_EQ(text(), before);
  Signal::Dispatch(Signals::UserProfileFollowStateUpdated{ben, UserFollowState::Friends});
  EXPECT_NE(text(), before);
  EXPECT_TRUE(button->ClassListContains("is-friend"));
  // Bound anew to the local user, the same button hides, as nobody follows themselves.
  button->BindUserStatus({.User = ada});
  EXPECT_FALSE(button->IsDisplayed());
}

}  // namespace Vaziza::UI
