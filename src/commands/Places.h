/*
 * Plain requests about places: they name a room, world or thing in it by object or id, along with
 * the invite, password or link that came with it.
 */
#pragma once
#include "commands/AppCommand.h"
#include "core/signals/Types.h"
#include "engine/Handle.h"

// Commands about rooms, worlds and what lies in them.
namespace Vaziza {

class ILocationInfo;

struct RouteToHomeRoom {  // the local user's
  std::string DeepLinkUrl{}, Password{};
};
// The policy starts as Everyone, so a stricter one has to be passed along by whoever knows it.
struct RouteToRoom {
  Ref<const RoomAddress> Address;
  Ref<const Vaziza::LoadingInfo> LoadingInfo{};
  std::string InviteId{}, DeepLinkUrl{}, Password{};
  fbs::room::AccessPolicy AccessPolicy = fbs::room::AccessPolicy::Everyone;  // of the room or world
};
struct RouteToWorldProfile {
  std::string WorldId, InstanceId{}, InviteId{};
  bool PreventContainerHiding = true;
  std::string Password{};
};
struct RouteToRoomInfoSlideUp {
  std::string WorldId, OwnedRoomId, InviteId{};
};
struct RouteToRateWorldCallToAction {
  std::string WorldId;
};
// Type{} is the value zero, whichever name that has.
struct RouteToJoinRoomChannel {
  std::string ChannelId;
  bool Force = false;
  fbs::room::channel::ChannelJoinType Type{};
};
struct RouteToUserGrab {
  std::string UserGrabId, EntityId;
};
// IsEnabled is false unless set, here and in the setup command, so the caller must pass on the
// present state.
struct RouteToUserGrabClaim {
  std::string UserGrabId, EntityId;
  bool IsEnabled = false;
};
struct RouteToUserGrabSetup {
  std::string UserGrabId, EntityId;
  bool IsEnabled = false;
};
struct OpenWorldProfile {
  Ref<Vaziza::WorldInfo> WorldInfo;
  std::string Password{};
};
struct OpenRoomInfoSlideup {
  Ref<const ILocationInfo> Location;  // a room or a world
};
struct TakeRoomSnapshot {
  std::function<void()> OnClosed{};
};
struct OpenSoundSettings {
  Weak<Engine::VisualElement> ParentView{};
};
struct ScavengeUser {
  Engine::Handle<VirtualWorld::Avatar2D> UserAvatar;
};

}  // namespace Vaziza
