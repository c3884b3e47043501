/*
 * Checks how a RoomLayout is found by name or created plain from a size, and how its tiles are
 * addressed: y counts from the nearest row to the farthest.
 */
#include "world2d/furniture/RoomLayout.h"

namespace Vaziza::VirtualWorld {

TEST(RoomLayout, HasItsFarthestRowFirst) {
  // "Bay with a step": the two nearest rows lack their left end.
  const auto bay = RoomLayout::Find("bay");
  ASSERT_TRUE(bay);
  EXPECT_EQ(bay->Size(), (Vector2Int{7, 6}));
  EXPECT_EQ(bay->GetTile(0, 0), RoomLayout::Empty);
  EXPECT_EQ(bay->GetTile(0, 2), RoomLayout::Floor);
  EXPECT_EQ(bay->GetTile(0, 5), RoomLayout::WallX);
  EXPECT_EQ(bay->GetTile(6, 0), RoomLayout::WallZ);
  EXPECT_EQ(bay->GetTile(6, 5), RoomLayout::WallXZ);
  EXPECT_TRUE(bay->IsWallX(6, 5) && bay->IsWallZ(6, 5));
  // A corner tile counts as either of its walls: (6, 5) is WallXZ, and asking for WallX holds
  // there too.
  EXPECT_TRUE(bay->IsTile({6, 5}, RoomLayout::WallX));
  // Columns run from 0 to 6, so 7 is the first one outside, where tiles are Empty.
  EXPECT_EQ(bay->GetTile(7, 0), RoomLayout::Empty);
  EXPECT_EQ(bay->DisplayName(), "Bay with a step");

  const auto islet = RoomLayout::Find("islet");  // without walls
  EXPECT_EQ(islet->GetTile(0, 4), RoomLayout::Empty);
  EXPECT_EQ(islet->GetTile(6, 3), RoomLayout::Floor);

  const auto plain = RoomLayout::Create("plain", {10, 10});
  EXPECT_EQ(plain->GetTile(9, 9), RoomLayout::Floor);
  EXPECT_EQ(plain->GetTile(-1, 0), RoomLayout::Empty);
}

TEST(RoomLayout, IsNoneForNamesThatServersMakeUp) {
  // Names have to match exactly: "bay" is a layout, "Bay" is not.
  for (auto name : {"", "no-such", "../scenes/Room", "/etc/passwd", "Bay"})
    EXPECT_FALSE(RoomLayout::Find(name)) << name;
}

}  // namespace Vaziza::VirtualWorld
