#pragma once
#include "items/Spending.h"
#include "rooms/RoomProfile.h"
#include "rooms/directory/OwnedRoom.h"

namespace Vaziza {

// What the servers know of a room beside what stands in it, and what its owner does with it. Signals tell of changes:
// RoomProfileUpdated, and OwnedRoomUpdated for somebody's room in a world.
class RoomProfileManager final : public ModuleOf<RoomProfileManager> {
  using Text = std::string;

 public:
  const std::vector<Text>& Layouts() const { return _layouts; }  // that rooms may have; new ones have the first

  // With a code name: of the room that has it, whatever its id is.
  static Task<Ref<RoomProfile>> GetRoomProfileAsync(Text roomId, std::optional<Text> codeName = std::nullopt);
  static Task<std::vector<Ref<User>>> GetBannedUsersAsync(Text roomId, int page);  // an empty page is the last

  Task<Ref<RoomProfile>> SendRoomSettingsAsync(RoomSettings settings);
  Task<Ref<RoomProfile>> MakeHomeRoomAsync(Ref<const RoomProfile> room);
  Task<> ChangeRoomPrivilegeAsync(Ref<RoomProfile> room, RoomPrivilege privilege);  // without any role: none
  Task<> LiftBanAsync(Text roomId, Text userId);
  Task<> DeleteRoomAsync(Text roomId);
  // That of one user, or all that lies there. Of a world, an instance.
  Task<> PickUpFurnitureAsync(Text roomId, std::optional<Text> userId, std::optional<Text> instanceId);

  // --- Rooms in worlds. What is not given stays as it is.
  struct OwnedRoomSettings {
    Text OwnedRoomId;
    std::optional<Text> Title{}, Language{}, Description{}, SubcategoryKey{};
    int32_t MaxUsers = 0;
    std::optional<OwnedRoomAccess> Access{};
    std::optional<std::vector<Text>> ModeratorIds{};
    bool Requires18Plus = false, IsHome = false;
    Text ThumbnailFileKey{}, ImageFileKey{};
    std::optional<ManagedRoomSettings> ManagedRoom{};

    static OwnedRoomSettings Of(const OwnedRoom& room);  // as it is
  };
  Task<Ref<WorldInfo>> SendOwnedRoomSettingsAsync(OwnedRoomSettings settings);
  Task<Ref<WorldInfo>> MakeHomeRoomAsync(Ref<const WorldInfo> room);
  Task<Ref<WorldInfo>> ChangeOwnedRoomPrivilegeAsync(Ref<WorldInfo> room, RoomPrivilege privilege);

 protected:
  void ReadFields(Engine::DataReader& fields) override;

 private:
  std::vector<Text> _layouts;
  Changes _changes;
  Spending _clearing;  // brings furniture back
};

}  // namespace Vaziza
