#pragma once
#include "core/signals/Types.h"

// Rooms, worlds and what happens in them.
namespace Vaziza::Signals {

struct JoinRoomRequest {  // to the main screen
  Ref<const RoomAddress> Address;
  bool SuppressInviting = false;
  bool HideLoadingScreen = false;
  Ref<const Vaziza::LoadingInfo> LoadingInfo{};  // may be none
};
struct RoomLoading {
  Ref<const RoomAddress> Address;
  Ref<const Vaziza::LoadingInfo> LoadingInfo{};  // may be none
  bool ShowLoadingScreen = false;
};
struct RoomLoaded {
  VirtualWorld::Room* Room;
};
struct RoomJoined {
  VirtualWorld::Room* Room;
};
struct RoomJoinCanceled {};
struct RoomChanged {  // its data
  VirtualWorld::Room* Room;
};
struct RoomUnloading {
  VirtualWorld::Room* Room;
};
struct RoomUnloaded {
  bool SessionEnded;  // that is why
};
struct RoomCountsChanged {
  int AvatarCount, MaxAvatarCount, SpectatorCount;
  bool IsFull() const { return AvatarCount >= MaxAvatarCount; }
};
struct RoomBoosted {
  Ref<const Vaziza::RoomBoost> RoomBoost;
};

struct PlayerJoinedRoom {
  VirtualWorld::IPlayer* Player;
  VirtualWorld::Room* Room;
};
struct PlayerLeftRoom {
  VirtualWorld::IPlayer* Player;
  VirtualWorld::Room* Room;

  template <class A = VirtualWorld::Avatar2D>
  A* Avatar() const {  // none in a three-dimensional world
    return dynamic_cast<A*>(Player);
  }
};
struct PlayerStatusChanged {
  VirtualWorld::IPlayer* Player;
  VirtualWorld::PlayerStatus OldStatus, NewStatus;
};
struct PlayerBeginTyping {
  VirtualWorld::IPlayer* Player;
};
struct PlayerEndTyping {
  VirtualWorld::IPlayer* Player;
};
struct UserKicked {};  // the local user

struct RoomProfileUpdated {
  Ref<Vaziza::RoomProfile> RoomProfile;
};
struct UserRoomsUpdated {};  // the local user has another room, or one less
struct OwnedRoomCreated {};
struct OwnedRoomDeleted {};
struct OwnedRoomUpdated {  // its settings were saved
  Ref<Vaziza::WorldInfo> WorldInfo;
};
struct OwnedRoomSubscriptionUpdated {
  Ref<Vaziza::WorldInfo> WorldInfo;
};
struct RefreshDirectory {};
struct RoomInfoDismissRequested {};
struct ToggleUIVisibilityRequested {};

struct AvatarCollisionEvent {  // the local avatar touched something that acts on it
  VirtualWorld::Furniture* Furniture;
};
struct OpenIndicatorLink {
  std::string Link;
};

struct LoopingEmoteChanged {  // started, or stopped
  Ref<EmoteItem> Emote;
  uint32_t ClientId;
};
struct ViewItemRequest {
  Ref<GameItem> Item;
};
struct RoomChatFocused {
  bool FocusedIn;
};
struct ChatHistoryShortTap {
  Ref<const Vaziza::TapEvent> TapEvent;
};
struct BotAdded {
  std::string BotId, BotName;
};
struct BotRemoved {
  std::string BotId;
};
struct RadioError {
  std::string Message;
};
struct JoinedRoomWithExperienceLink {
  Ref<const Vaziza::ExperienceInvite> ExperienceInvite;
};

struct WorldLoading {
  Ref<const Vaziza::LoadingInfo> LoadingInfo;
};
struct WorldDownloadProgress {
  uint64_t TotalSize, BytesRead;
};
struct WorldLoaded {};

struct OpenReport {
  Ref<IReportSubject> ReportSubject;
};

}  // namespace Vaziza::Signals
