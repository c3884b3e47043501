#pragma once
#include "screens/room/info/RoomInfoProviderBase.h"

namespace Vaziza {

namespace Lua {
class AudioService;
}

class AsyncContext;
class WorldRoom;
struct WorldProfile;

namespace UI {

// Of a world in three dimensions: what its page in the directory says of it.
class WorldInfoProvider final : public RoomInfoProviderBase {
 public:
  explicit WorldInfoProvider(WorldRoom& room);
  ~WorldInfoProvider() override;

  VirtualWorld::IPlayer* LocalPlayer() const override;
  std::string RoomName() const override;
  std::string RoomOwnerDisplayName() const override;
  std::string ThumbnailUrl() const override;
  bool SupportsRadio() const override;
  RadioStation Radio() const override;
  bool CanModerateRadio() const override;
  bool CanBoostRoom() const override;

  void OpenAdditionalInfo() override;
  void OpenSpectatorList() override {}
  void OpenMiniProfile(const Ref<User>& user) override;
  void OpenRadioStationSearch() override;
  void OnReportVoice() override;

 private:
  void Update(const Ref<WorldInfo>& info);

  Lua::AudioService& Audio() const;

  WorldRoom& _room;
  Connection _radioChanged;
  Ref<WorldProfile> _profile;  // none until it has come
  Ref<AsyncContext> _loading;
};

}  // namespace UI

}  // namespace Vaziza
