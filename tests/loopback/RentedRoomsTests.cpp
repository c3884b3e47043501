#include <gtest/gtest.h>

#include "loopback/Town.h"

namespace Vaziza::Loopback {

namespace room = fbs::networking::socket::room;
namespace world = fbs::networking::socket::world;
using flatbuffers::GetString;

TEST(RentedRooms, BelongToWhoRentsThemAndAreNobodysHome) {
  Server server;
  auto& ada = server.AddAccount("ada", "ada");
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  auto enter = [&](const std::string& id, const std::string& ownerId) {  // tells where that led
    const auto answer = server.Do(ada, [&](Call& call) {
      return room::CreateConnectRoomRequest(call.out, call.Text(id), 0, call.Text(ownerId));
    });
    const auto& in = *flatbuffers::GetRoot<room::iso::ServerContent>(answer.data())->content_as_ConnectRoomResponse()->room();
    const auto* owner = in.info()->owner();
    return fmt::format("{} of {}", GetString(in.info()->name()), owner ? GetString(owner->username()) : "nobody");
  };
  const auto home = enter("", ada.id);
  const auto cafe = enter("corner-cafe", "");
  const auto answer = server.Do(ada, [](Call& call) {
    const auto title = call.Text("Upstairs"), language = call.Text("en");
    const auto access = fbs::world::CreateOwnedRoomAccess(call.out, true);
    return world::CreateCreateOwnedRoomRequest(call.out, call.Text("corner-cafe"), title, language, 10, access);
  });
  const auto* rented =
      flatbuffers::GetRoot<world::ServerContent>(answer.data())->content_as_CreateOwnedRoomResponse()->world_info();
  EXPECT_EQ(GetString(rented->room_address()->display_name()), "Corner Cafe");
  const auto id = GetString(rented->room_address()->id());
  EXPECT_EQ(enter(id, ""), "Upstairs of ada");
  EXPECT_EQ(enter("corner-cafe", ""), cafe);
  EXPECT_EQ(enter("", ada.id), home);
  server.StopAnswering();
}

}  // namespace Vaziza::Loopback
