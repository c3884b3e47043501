/*
 * Sends room addresses through their serialized form and back, and checks that equality, instance
 * and code name survive.
 */
#include "rooms/RoomAddress.h"

#include "net/WireBuilder.h"

namespace Vaziza {

TEST(RoomAddressTest, SurvivesTheWire) {
  auto send = [](const RoomAddress& address) {
    WireBuilder builder;
    auto table = address.Serialize(builder);
    auto bytes = std::move(builder).Finish(table);
    return RoomAddress::Read(*flatbuffers::GetRoot<fbs::room::RoomAddress>(bytes.data()));
  };
  RoomAddress world = RoomAddress::OfRoom("w");
  world.RoomType = fbs::room::RoomType::ThreeD;
  world.Name = "World";
  world.InstanceId = "i";
  EXPECT_EQ(send(world), world);
  EXPECT_TRUE(send(world).IsSameRoomInstance(world));
  world.RoomType = fbs::room::RoomType::Iso;
  // An Iso room is known by its room id alone, although the instance id "i" is still set.
  EXPECT_EQ(send(world).ConcatenatedIds(), "w");

  auto code = send(RoomAddress::OfCodeName(""));  // an empty code name is one, too
  EXPECT_TRUE(code.IsCodeName());
  // Once its raw id is known, a code name address matches the room of that id and can be turned
  // into a plain id address.
  code.RawRoomId = "r";
  EXPECT_TRUE(code.IsSameRoom(RoomAddress::OfRoom("r")));
  EXPECT_EQ(code.ToIdAddress(), RoomAddress::OfRoom("r"));
}

}  // namespace Vaziza
