/*
 * Offers a player and a room that do as little as the interfaces allow, so that tests can decide
 * who is present and what is known of the room. PlainRoom hands out its guests as the players, and
 * a Guest keeps every status it is given.
 */
#pragma once
#include "rooms/RoomInfo.h"
#include "social/User.h"
#include "world/IPlayer.h"
#include "world/Room.h"

namespace Vaziza {

struct Guest final : VirtualWorld::IPlayer {
  explicit Guest(Ref<Vaziza::User> user) : user(std::move(user)) {}
  std::string Name() const override { return user->Name; }
  // The method hides the type of the same name inside this struct, which is why the type is
  // written with its namespace.
  Ref<Vaziza::User> User() const override { return user; }
  // All guests share this id, so they have to be told apart by their user or address.
  uint32_t Id() const override { return 0; }
  // The latest status counts, and None before there is one; the earlier ones stay in the list for
  // tests that check the whole sequence.
  VirtualWorld::PlayerStatus Status() const override { return statuses.empty() ? VirtualWorld::PlayerStatus::None : statuses.back(); }
  void SetStatus(VirtualWorld::PlayerStatus status) override { statuses.push_back(status); }
  void SetPreviouslyPlayingEmote(Ref<EmoteItem>) override {}
  bool IsLocal() const override { return user->IsLocal(); }
  bool IsHumanPlayer() const override { return true; }
  bool IsSpectator() const override { return false; }
  bool IsSilenced() const override { return false; }
  bool IsBlocked() const override { return false; }
  bool HasPermission(fbs::game::WorldPermission) const override { return false; }
  bool CanManageVoiceSpeaker(const VirtualWorld::IPlayer&, const VirtualWorld::IRoom&) const override { return false; }
  bool IsInSameScene(const VirtualWorld::IPlayer&) const override { return true; }
  Vector3 VoicePosition() const override { return {}; }
  Engine::Node* ChatBubbleTransform() override { return nullptr; }

  Ref<Vaziza::User> user;
  std::vector<VirtualWorld::PlayerStatus> statuses;
};

// A room of which only its people matter.
struct PlainRoom final : VirtualWorld::Room {
  // Needs at least one entry, since front() of an empty vector is undefined. Put the local player
  // first, or null for nobody.
  VirtualWorld::IPlayer* LocalPlayer() const override { return guests.front(); }
  std::vector<VirtualWorld::IPlayer*> Players() const override { return guests; }
  void BuildNavigation() override {}
  void UpdateWorldBounds() override {}
  void SetInfo(Ref<RoomInfo> info) { _info = std::move(info); }
  void SetOwnedRoomId(std::string id) { _ownedRoomId = std::move(id); }
  // Not owned: the guests must live as long as the room is asked for them.
  std::vector<VirtualWorld::IPlayer*> guests;
};

}  // namespace Vaziza
