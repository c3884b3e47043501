/*
 * Decides what a tap on a place leads to, and enters, shares or describes places. OpenLocation
 * first asks whether the user is already there, then sends plain rooms straight in, managed rooms
 * through EnterOwnedRoom and other worlds to their page. EnterRoom and EnterWorld both end in
 * Enter, which drops repeated taps and schedules the RouteToRoom command. Its record of the last
 * address and time is shared by all callers.
 */
#include "screens/places/directory/DirectoryHelper.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/ShareEvents.h"
#include "commands/DeepLinkBuilder.h"
#include "commands/Main.h"
#include "commands/People.h"
#include "commands/Places.h"
#include "commands/PopupCommands.h"
#include "core/Async.h"
#include "core/signals/NotificationSignals.h"
#include "core/signals/RoomSignals.h"
#include "device/Screen.h"
#include "l10n/strings/screens/places/directory.h"
#include "rooms/ICurrentRoom.h"
#include "rooms/LoadingInfo.h"
#include "rooms/RoomInfo.h"
#include "rooms/directory/DirectoryRecords.h"
#include "rooms/directory/OwnedRoom.h"
#include "rooms/directory/WorldDirectoryManager.h"
#include "rooms/directory/WorldReviewScheduler.h"
#include "rooms/voice/IRoomChannelManager.h"
#include "screens/people/UIUserList.h"
#include "screens/people/UsersProvider.h"
#include "social/IExperienceInvites.h"
#include "ui/IGame.h"
#include "ui/UnderWay.h"
#include "world3d/WorldManager.h"

namespace Vaziza::UI::DirectoryHelper {

namespace {

// Of a world there are many instances, and somebody's room is one of them.
bool IsHere(const ILocationInfo& place) {
  // Only an owned room is compared with its instance id; other worlds and plain rooms are compared
  // without one.
  const auto* world = dynamic_cast<const WorldInfo*>(&place);
  return IsCurrentRoom(world && world->OwnedRoom ? place.Address : place.Address.WithoutInstanceId());
}

// Who taps again while the way in is being made would otherwise leave the place and come in once more.
void Enter(RouteToRoom route) {
  static struct {
    RoomAddress address;
    // The lowest double makes the time since the last entry huge at first, so the first tap does
    // not pass for a second one.
    double time = std::numeric_limits<double>::lowest();
  } last;
  constexpr double SecondTap = 1;
  const double now = Clock::Current().Seconds();
  // A tap is dropped if it means the same instance and comes within a second of the last accepted
  // one, or while the game is still joining. Taps at 10.0 and 10.4 enter once; one at 11.5 counts
  // again unless the joining goes on. Another place goes through at once.
  const bool isJoining = now - last.time < SecondTap || (IGame::Instance && IGame::Instance->IsJoiningRoom());
  if (isJoining && last.address.IsSameRoomInstance(*route.Address)) return;
  last = {*route.Address, now};
  Screen::Blur(nullptr, true);
  ScheduleCommand(std::move(route));
}

void EnterRoom(const RoomInfo& room) {
  Enter({.Address = std::make_shared<RoomAddress>(room.Address),
         .LoadingInfo = std::make_shared<LoadingInfo>(LoadingInfo::Of(room)),
         .AccessPolicy = room.AccessPolicy});
}

}  // namespace

void EnterWorld(const WorldProfile& world, const RoomAddress& address, std::string password) {
  // A review is left pending only for those who have given none yet, and not for managed rooms.
  if (world.LikeStatus == LikeStatus::None && !world.Info->IsManagedRoom()) {
    Module::Get<WorldReviewScheduler>().SetPendingReview(world.Info, world.TimeSpent);
  }
  Enter({.Address = std::make_shared<RoomAddress>(address),
         .LoadingInfo = std::make_shared<LoadingInfo>(LoadingInfo::Of(world)),
         .Password = std::move(password)});
}

void EnterOwnedRoom(const Ref<WorldInfo>& room) {
  if (IsHere(*room)) return ScheduleCommand(ShowVirtualWorld());
  Async::Run([room]() -> Task<> {
    // The connection lives until the coroutine ends, so a second tap during the fetch gets an
    // empty one and stops here.
    const Connection end = BeginOnce("enter " + room->OwnedRoom->Id);
    if (!end) co_return;
    const auto world = co_await WorldDirectoryManager::GetWorldProfileAsync(room->Id, room->OwnedRoom->Id);
    EnterWorld(*world, room->Address);
  });
}

void OpenLocation(const Ref<ILocationInfo>& place) {
  if (!place) return;
  if (IsHere(*place)) return ScheduleCommand(ShowVirtualWorld());
  if (const auto room = std::dynamic_pointer_cast<RoomInfo>(place)) return EnterRoom(*room);
  // Whatever is not a RoomInfo is taken to be a WorldInfo; another kind of place needs its own
  // branch before this line.
  const auto world = std::dynamic_pointer_cast<WorldInfo>(place);
  if (world->IsManagedRoom()) EnterOwnedRoom(world);
  else ScheduleCommand(OpenWorldProfile{.WorldInfo = world});
}

void OpenLocationSlideup(const Ref<ILocationInfo>& place) {
  if (place) ScheduleCommand(OpenRoomInfoSlideup{place});
}

void ShareLocation(const Ref<const ILocationInfo>& place, const Rect& origin) {
  Async::Run([place, origin]() -> Task<> {
    // An owned room is shared by the WorldManager and another world by a link made from its id;
    // only a plain room needs an invite made first.
    if (auto world = std::dynamic_pointer_cast<const WorldInfo>(place)) {
      if (world->OwnedRoom) co_return co_await WorldManager::ShareWorld(std::move(world), origin);
      Signal::Dispatch(Signals::ShareText{WorldManager::GetWorldLink(world->Id), origin, ShareContentType::World});
      co_return Analytics::Log(Analytics::SharedRoom{"3D"});
    }
    const auto invite = co_await Module::Get<IExperienceInvites>().CreateExperienceInvite(place->Address);
    const auto link = DeepLinkBuilder::BuildRoomLink(place->Address.RawRoomId.value_or(place->Address.Value), invite);
    Signal::Dispatch(Signals::ShareText{link, origin, ShareContentType::Room});
    Analytics::Log(Analytics::SharedRoom{"2D"});
  });
}

void ShowFriends(std::vector<Ref<User>> friends) {
  auto meet = [](const Ref<User>& user) { ScheduleCommand(OpenMiniProfile{.User = user, .IsInVw = false}); };
  if (friends.empty()) return;
  if (friends.size() == 1) return meet(friends.front());
  auto list = UsersProvider::Friends(std::move(friends));
  list->OnPress = meet;
  ScheduleCommand(OpenFullscreen{.View = UIUserList::Instantiate(Strings::friends_here, std::move(list))});
}

void ArrangeByWidth(Engine::VisualElement& page) {
  page.RegisterCallback<Engine::GeometryChangedEvent>([&page] {
    // In portrait the width counts as 0, which switches all three classes off. In landscape a page
    // of 1100 by 600 gets all three, one of 800 by 900 only place--wide.
    const float width = Screen::IsLandscape() ? page.Layout().width : 0;
    page.EnableInClassList("place--lying", width > page.Layout().height);
    page.EnableInClassList("place--wide", width >= 700);
    page.EnableInClassList("place--large", width >= 1000);
  }).Keep();
}

bool HasVoice() {
  const auto* channels = Module::TryGet<IRoomChannelManager>();
  return channels && channels->IsConnectedToVoice();
}

void OpenEntry(const DirectoryBanner& banner) {
  if (banner.Entries.empty()) return;
  // Only the first entry counts, and its world goes before its room.
  const auto& [world, room] = banner.Entries.front();
  if (world) ScheduleCommand(OpenWorldProfile{.WorldInfo = world});
  else if (room) EnterRoom(*room);
}

}  // namespace Vaziza::UI::DirectoryHelper
