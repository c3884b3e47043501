/*
 * Sends room addresses through their serialized form and back, and checks that the optional parts
 * come out as they went in.
 */
#include "rooms/RoomAddress.h"

#include "support/Wire.h"

namespace Vaziza {

TEST(RoomAddressTest, SurvivesTheWire) {
  auto send = [](const RoomAddress& address) {
    return RoomAddress::Read(*Wire([&](WireBuilder& out) { return address.Serialize(out); }));
  };
  RoomAddress world = RoomAddress::OfRoom("w");
  world.RoomType = fbs::room::RoomType::ThreeD;
  world.Name = "World";
  world.InstanceId = "i";
  EXPECT_EQ(send(world), world);
  EXPECT_TRUE(send(world).IsSameRoomInstance(world));
  world.RoomType = fbs::room::RoomType::Iso;
  // The instance "i" is still set, but for an Iso room it is left out of the joined ids.
  EXPECT_EQ(send(world).ConcatenatedIds(), "w");

  auto code = send(RoomAddress::OfCodeName(""));  // an empty code name is one, too
  EXPECT_TRUE(code.IsCodeName());
  // Once the id is known it decides: the address is the same room as one made from the id alone,
  // and ToIdAddress() drops the code name.
  code.RawRoomId = "r";
  EXPECT_TRUE(code.IsSameRoom(RoomAddress::OfRoom("r")));
  EXPECT_EQ(code.ToIdAddress(), RoomAddress::OfRoom("r"));
}

}  // namespace Vaziza
