/*
 * Checks what the app concludes from the room the user is in: who may moderate, whether an address
 * leads there, which status the player shows and when a world's review is asked for. The Rooms
 * module plays both the source of the current room and the scheduler of commands. The fixture
 * points it at a PlainRoom with two guests, the local user and the owner. Tests then change that
 * shared state, dispatch signals and run frames to let time pass.
 */
#include "commands/Toasts.h"
#include "rooms/CurrentRoom.h"

#include "core/signals/AppSignals.h"
#include "core/signals/RoomSignals.h"
#include "core/signals/VoiceSignals.h"
#include "engine/scene/Scene.h"
#include "rooms/ICurrentRoom.h"
#include "rooms/PlainRoom.h"
#include "rooms/RoomInfo.h"
#include "rooms/directory/WorldInfo.h"
#include "rooms/directory/WorldReviewScheduler.h"
#include "social/User.h"
#include "social/UserActivityManager.h"
#include "support/LoadedModules.h"

namespace Vaziza {

namespace {

using VirtualWorld::PlayerStatus;

struct Rooms final : ModuleOf<Rooms, ICurrentRoom, IAppCommandScheduler> {
  // Adds 1 for a review banner and 0 for other commands, as the comparison yields a bool.
  void Schedule(AppCommand command) override { banners += command.As<ShowWorldReviewBanner>() != nullptr; }
  bool IsInitialized() const override { return true; }
  Ref<UI::UIView> Execute(const AppCommand&) override { return nullptr; }
  int banners = 0;

  VirtualWorld::Room* Room() const override { return room; }
  bool IsRoomLoaded() const override { return room; }
  void UnloadRoom(bool) override { room = nullptr; }
  std::optional<std::string> CodeName() const override { return codeName; }
  VirtualWorld::Room* room = nullptr;
  std::optional<std::string> codeName;
};

struct CurrentRoom : testing::Test {
  CurrentRoom() {
    User::SetLocal(me.user);
    // The local user has to come first, since PlainRoom takes its front guest for the local
    // player.
    room.guests = {&me, &owner};
    auto info = std::make_shared<RoomInfo>("Room", RoomAddress::OfRoom("r"), "");
    info->Owner = owner.user;
    room.SetInfo(info);
    Rooms::Instance()->room = &room;
  }
  // Users are registered statically and would otherwise reach into the next test.
  ~CurrentRoom() override { User::ForgetAll(); }

  AsyncFrames frames;
  Engine::Scene scene{"Scene"};
  PlainRoom& room = scene.AddNode("room").Add<PlainRoom>();
  Guest me{std::make_shared<User>("me", "me")}, owner{std::make_shared<User>("owner", "owner")};
  // Declared last and so destroyed first, while the room, guests and frames the modules work with
  // are still there.
  LoadedModules<Rooms, UserActivityManager, WorldReviewScheduler> modules{frames};
};

}  // namespace

TEST_F(CurrentRoom, KnowsWhoMayDoWhat) {
  const User stranger("x", "x");
  EXPECT_EQ(TryGetPlayer(*owner.user), &owner);
  EXPECT_FALSE(TryGetPlayer(stranger));
  EXPECT_EQ(NameBadgeOf(*owner.user), UserNameBadge::Owner);
  // The owner has no other rank, so with ownership left out no badge remains.
  EXPECT_EQ(NonOwnerNameBadgeOf(*owner.user, false), UserNameBadge::None);
  EXPECT_EQ(NameBadgeOf(stranger), UserNameBadge::None);
  EXPECT_TRUE(CanModerate(*owner.user, &room));
  EXPECT_FALSE(CanModerate(*me.user, &room));
  me.user->IsModerator = true;
  EXPECT_TRUE(CanModerate(*me.user, &room));
  EXPECT_EQ(NameBadgeOf(*me.user), UserNameBadge::Moderator);
  me.user->IsSubscriber = true;
  // Both flags are set by now, and on a profile the subscription wins over the moderator's badge.
  EXPECT_EQ(ProfileNameBadgeOf(*me.user, false), UserNameBadge::DEZuro);
  // Ownership is read from the current room, so without one even the owner has neither badge nor
  // rights.
  Rooms::Instance()->room = nullptr;
  EXPECT_EQ(NameBadgeOf(*owner.user), UserNameBadge::None);
  EXPECT_FALSE(CanModerate(*owner.user, nullptr));
}

TEST_F(CurrentRoom, IsFoundByWhateverLeadsThere) {
  // The first half tells whether the address is that of the room shown, the second whether the
  // user is in it as a player. They differ for somebody who only watches.
  const auto ask = [&](const RoomAddress& address) { return std::pair(IsCurrentRoom(address), IsInRoom(address)); };
  constexpr std::pair here(true, true), elsewhere(false, false), seen(true, false);
  EXPECT_EQ(ask(RoomAddress::OfRoom("r")), here);
  EXPECT_EQ(ask(RoomAddress::OfCodeName("party")), elsewhere);
  Rooms::Instance()->codeName = "party";
  EXPECT_EQ(ask(RoomAddress::OfCodeName("party")), here);
  // The list may not be empty, because LocalPlayer() takes its front; a null entry says that there
  // is no local player.
  room.guests = {nullptr};  // the user watches
  EXPECT_EQ(ask(RoomAddress::OfRoom("r")), seen);
  room.guests = {&me};

  // An address without an instance matches whichever instance of the world is shown, while "1" and
  // "2" exclude each other.
  RoomAddress world{.Value = "w", .RoomType = fbs::room::RoomType::ThreeD}, one = world, other = world;
  one.InstanceId = "1";
  other.InstanceId = "2";
  room.SetInfo(std::make_shared<RoomInfo>("World", one, ""));
  EXPECT_EQ(ask(world), here);
  EXPECT_EQ(ask(one), here);
  EXPECT_EQ(ask(other), elsewhere);
  // In an owned room the plain world address still names what is shown, but no longer counts as
  // being in it; for that the instance must be given.
  room.SetOwnedRoomId("1");
  EXPECT_EQ(ask(world), seen);
  EXPECT_EQ(ask(one), here);
}

TEST_F(CurrentRoom, ShowsWhoIsThere) {
  using enum PlayerStatus;
  auto& activity = *UserActivityManager::Instance();
  activity.UserInteractedWithTheApp();  // the room is not on the screen yet
  activity.SetRoomDisplayed(true);
  // 1790 frames of 0.1 seconds are 179 seconds. The touch between the two runs starts the wait
  // again, so 358 seconds pass without AFK; 20 more frames make 181 seconds since the touch, and
  // that is too long.
  frames.Run(1790, 0.1);
  activity.UserInteractedWithTheApp();
  frames.Run(1790, 0.1);
  EXPECT_EQ(me.statuses, (std::vector{OnPhone, None}));
  frames.Run(20, 0.1);
  EXPECT_EQ(me.Status(), AFK);
  // Neither the loud voice of another nor the user's own at 9 counts as a sign of life; their own
  // at 99 does.
  Signal::Dispatch(Signals::VoiceSpeakersUpdated{
      .Speakers = {{"owner", 99}, {"me", 9}}, .IsLocalUserMuted = false, .Channel = {}});
  EXPECT_EQ(me.Status(), AFK);
  Signal::Dispatch(Signals::VoiceSpeakersUpdated{.Speakers = {{"me", 99}}, .IsLocalUserMuted = false, .Channel = {}});
  EXPECT_EQ(me.Status(), None);
  Signal::Dispatch(Signals::AppPauseChanged{true});
  EXPECT_EQ(me.Status(), AFK);
  Signal::Dispatch(Signals::AppPauseChanged{false});
  EXPECT_EQ(me.Status(), None);
}

TEST_F(CurrentRoom, WorldsAreReviewedAfterAWhile) {
  auto world = std::make_shared<WorldInfo>();
  world->Address = RoomAddress::OfRoom("r");
  auto& reviews = *WorldReviewScheduler::Instance();
  const auto& banners = Rooms::Instance()->banners;
  auto play = [&](int seconds) {
    // Two frames of half a second make one second of play.
    frames.Run(2 * seconds, 0.5);
  };
  // The duration given is not the wait for the banner. With two minutes none comes in 170 seconds,
  // nor in the 100 after leaving; with an hour it comes between 50 and 70 seconds after loading,
  // and another 70 bring no second one.
  reviews.SetPendingReview(world, std::chrono::minutes(2));
  Signal::Dispatch(Signals::RoomLoaded{&room});
  play(170);
  Signal::Dispatch(Signals::RoomUnloading{&room});  // no opinion yet
  play(100);
  EXPECT_EQ(banners, 0);
  reviews.SetPendingReview(world, std::chrono::hours(1));
  Signal::Dispatch(Signals::RoomLoaded{&room});
  play(50);
  EXPECT_EQ(banners, 0);
  play(20);
  EXPECT_EQ(banners, 1);
  play(70);
  EXPECT_EQ(banners, 1);
}

}  // namespace Vaziza
