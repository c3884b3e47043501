/*
 * Checks what a user thumbnail asks for, shows and does when tapped, for one user, a group or a
 * crew. Two small modules serve it: Users answers a profile request after a delay, Pictures hands
 * out providers without a picture, and both keep a log of requests. The fixture loads them before
 * the thumbnail enters the root, and its click listener collects the ids of tapped users, so
 * requests and taps can be compared as text.
 */
#include "core/signals/UserSignals.h"
#include "social/Crew.h"
#include "social/IUserManager.h"
#include "social/UserProfile.h"
#include "ui/CanBePressed.h"
#include "ui/TouchTest.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/ImageProvider.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/images/UserImages.h"

namespace Vaziza::UI {

namespace {

Ref<User> MakeUser(std::string id) { return std::make_shared<User>(id, id); }

struct Users final : ModuleOf<Users, IUserManager> {
  Task<Ref<const UserProfile>> GetUserProfileAsync(std::string) override { co_return nullptr; }
  Task<Ref<const MiniProfile>> GetMiniProfileAsync(std::string userId) override {
    requests += userId + " ";
    // The wait lets a test load something else before the answer is there. 20 frames are enough
    // for it to come.
    co_await Async::Delay(100);
    co_return std::make_shared<MiniProfile>(MiniProfile{.UserStatus = {.User = MakeUser(userId)}});
  }
  std::string requests;
};

struct NoPicture final : ImageProvider {
  Task<Ref<ImageAsset>> LoadAssetAsync() override { co_return nullptr; }
};

struct Pictures final : ModuleOf<Pictures, IUserImages, ICrewImages> {
  Ref<ImageProvider> MakeAvatar(const Ref<User>&, const Ref<CharacterImageOptions>&, fbs::geometry::IsoDirection,
                                bool) override {
    requests += "portrait ";
    return std::make_shared<NoPicture>();
  }
  Ref<ImageProvider> MakeFigure(const Ref<User>&, UserFigure figure, bool) override {
    requests += std::string(NameOf(figure)) + " ";
    return std::make_shared<NoPicture>();
  }
  Ref<ImageProvider> MakeCrewFlag(const Ref<const Crew>&) override { return std::make_shared<NoPicture>(); }
  std::string requests;
};

class UserThumbnails : public TouchTest {
 protected:
  UserThumbnails() {
    std::vector<std::unique_ptr<Module>> all;
    all.push_back(std::make_unique<Users>());
    all.push_back(std::make_unique<Pictures>());
    users = std::make_unique<ModuleLoader>(std::vector<std::unique_ptr<ModuleLoader>>(), std::move(all));
    Finish(Async::Run([this](Ref<AsyncContext> context) { return users->LoadModulesAsync(context); }));
    thumbnail->SetUserClickListener([this](const Ref<User>& user) { tapped += user->Id + " "; });
    root.Add(thumbnail);
    frames.Run();
  }
  ~UserThumbnails() override {
    // The thumbnail leaves the root while the modules it uses are still loaded.
    root.Clear();
    Finish(Async::Run([this] { return users->UnloadModulesAsync(); }));
  }
  Ref<Engine::VisualElement> Dot() { return thumbnail->Q({}, "user-thumbnail__online-indicator"); }

  std::unique_ptr<ModuleLoader> users;
  Ref<UIUserThumbnail> thumbnail = UIUserThumbnail::Instantiate();
  std::string tapped;
};

}  // namespace

TEST_F(UserThumbnails, ShowWhoIsThere) {
  auto user = MakeUser("ann");
  thumbnail->Load(user);
  frames.Run(2);
  EXPECT_TRUE(Dot());
  EXPECT_FALSE(thumbnail->ClassListContains("user-thumbnail--user-online"));
  user->LastActive = Clock::Current().UtcNow();
  // The class follows the signal at once, with no frame in between.
  Signal::Dispatch(Signals::UserUpdated{user, UserProperty::LastActive});
  EXPECT_TRUE(thumbnail->ClassListContains("user-thumbnail--user-online"));
  Tap(*thumbnail);
  EXPECT_EQ(tapped, "ann ");
  thumbnail->SetShowOnlineIndicator(false);
  EXPECT_FALSE(Dot());
  thumbnail->RemoveFromHierarchy();
  root.Add(thumbnail);
  // One portrait for the load and one for the return to the root. Hiding the dot asks for none.
  EXPECT_EQ(Pictures::Instance()->requests, "portrait portrait ") << "it comes back as it was";
}

TEST_F(UserThumbnails, UsersMayStandThere) {
  thumbnail->Load(MakeUser("ann"));
  thumbnail->SetFigure(UserFigure::Waving);
  EXPECT_FALSE(Dot());
  thumbnail->Load(MakeUser("bob"));
  thumbnail->SetFigure(UserFigure::None);
  EXPECT_TRUE(Dot());
  // Ann's portrait, her figure, Bob's figure, Bob's portrait: the chosen figure outlasts the
  // change of user, and None leads back to the portrait.
  EXPECT_EQ(Pictures::Instance()->requests, "portrait Waving Waving portrait ");
}

TEST_F(UserThumbnails, GroupsShowFourAtMost) {
  std::vector<Ref<User>> all;
  for (auto* id : {"a", "b", "c", "d", "e"}) all.push_back(MakeUser(id));
  thumbnail->Load(all);
  frames.Run(2);
  EXPECT_TRUE(thumbnail->ClassListContains("user-thumbnail-usergroup-4"));
  EXPECT_EQ(thumbnail->ChildCount(), 5);
  // Children follow the order of the users, so the one at index 2 is the third, c.
  Tap(*thumbnail->ElementAt(2));
  EXPECT_EQ(tapped, "c ");
  thumbnail->Load(all[0]);
  EXPECT_EQ(thumbnail->ChildCount(), 2);  // the picture, the dot
  EXPECT_FALSE(thumbnail->ClassListContains("user-thumbnail-usergroup-4"));
}

TEST_F(UserThumbnails, AreButtonsOnlyIfTheyLeadSomewhere) {
  const auto isButton = [&] { return GetFirstInHierarchy(*thumbnail, CanBePressed) != nullptr; };
  const auto ann = MakeUser("ann"), bob = MakeUser("bob");
  const std::function<void()> shown[] = {[&] { thumbnail->Load(ann); }, [&] { thumbnail->Load(std::vector{ann, bob}); },
                                         [&] { thumbnail->Load(std::make_shared<const Crew>()); }};
  for (auto& show : shown) {
    // The crew is told apart by its place in the array, since function objects cannot be compared
    // with each other.
    const bool isCrew = &show == &shown[2];
    show();
    EXPECT_EQ(isButton(), !isCrew);  // only users have a listener
    thumbnail->SetUserClickListener(nullptr);
    EXPECT_FALSE(isButton());
    thumbnail->SetUserClickListener([](auto&) {});
    EXPECT_EQ(isButton(), !isCrew);
  }
  // The last round left the crew on show, and now it gets a listener of its own kind.
  thumbnail->SetCrewClickListener([](auto&) {});
  EXPECT_TRUE(isButton());
}

TEST_F(UserThumbnails, UsersAreLookedUpOnce) {
  thumbnail->Load("ann");
  // The same id again while the first question is open adds no request.
  thumbnail->Load("ann");
  frames.Run(2);
  thumbnail->Load("bob");  // ann does not matter any more
  frames.Run(20);
  EXPECT_EQ(Users::Instance()->requests, "ann bob ");
  Tap(*thumbnail);
  EXPECT_EQ(tapped, "bob ");
  thumbnail->Load("ann");
  frames.Run(2);
  // Eve is given as a user and not as an id, and the late answer for ann must not take that place.
  thumbnail->Load(MakeUser("eve"));  // nor now
  frames.Run(20);
  Tap(*thumbnail);
  EXPECT_EQ(tapped, "bob eve ");
  thumbnail->Load("ann");
  frames.Run(2);
  // The answer for ann arrives after the disposal and has to find nothing to do.
  thumbnail->Dispose();
  frames.Run(20);
}

}  // namespace Vaziza::UI
