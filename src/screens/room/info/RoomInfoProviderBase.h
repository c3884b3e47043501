/*
 * Binds a room to the provider interface: the base turns room signals into the provider's own
 * events, and the 2D class answers the questions from its room.
 */
#pragma once
#include "rooms/IRoomInfoProvider.h"

namespace Vaziza::UI {

// Follows who is in the room.
class RoomInfoProviderBase : public IRoomInfoProvider {
 public:
  explicit RoomInfoProviderBase(VirtualWorld::IRoom& room);
  VirtualWorld::IRoom* Room() const override { return &_room; }

 protected:
  // S has to be named by the caller, as it cannot be deduced from a lambda.
  template <class S>
  void Listen(std::function<void(const S&)> listener) {
    _listening.push_back(Signal::AddListener<S>(std::move(listener)));
  }

 private:
  // Not owned: the room has to outlive the provider.
  VirtualWorld::IRoom& _room;
  // Keeps the listeners connected for as long as the provider lives.
  std::vector<Connection> _listening;
};

// Of an isometric room.
class Room2DInfoProvider final : public RoomInfoProviderBase {
 public:
  explicit Room2DInfoProvider(VirtualWorld::Room& room);

  VirtualWorld::IPlayer* LocalPlayer() const override;
  std::string RoomName() const override;
  std::string RoomOwnerDisplayName() const override;
  std::string ThumbnailUrl() const override;
  bool SupportsRadio() const override { return true; }
  RadioStation Radio() const override;
  bool CanModerateRadio() const override;
  bool CanBoostRoom() const override;

  void OpenAdditionalInfo() override;
  void OpenSpectatorList() override;
  void OpenMiniProfile(const Ref<User>& user) override;
  void OpenRadioStationSearch() override;
  void OnReportVoice() override;

 private:
  // Same room as the base's, under its concrete type.
  VirtualWorld::Room& _room2D;
};

}  // namespace Vaziza::UI
