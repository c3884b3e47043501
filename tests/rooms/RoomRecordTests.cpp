/*
 * Checks the records that describe rooms, without a session: who has which rights in an owned
 * room, what a copied profile shares, what is dropped or kept when records are read back, and how
 * the directions of a room convert into one another. Directory answers pass through Wire and the
 * last room through JSON text, so writing and reading are tested together.
 */
#include "avatar/IsoDirections.h"
#include "rooms/LoadingInfo.h"
#include "rooms/RoomProfile.h"
#include "rooms/directory/DirectoryRecords.h"
#include "rooms/directory/OwnedRoom.h"
#include "rooms/directory/WorldProfile.h"
#include "social/User.h"
#include "support/Wire.h"

namespace Vaziza {

TEST(RoomRecords, PeopleOfAnOwnedRoom) {
  auto user = [](std::string id) { return std::make_shared<User>(id, id); };
  auto owner = user("owner"), both = user("both"), designer = user("designer"), moderator = user("moderator");
  // The owner and "both" are in the two lists on purpose. Each of them has to appear once, with
  // the flags of both lists.
  OwnedRoom room{.Owner = owner, .Moderators = {owner, both, moderator}};
  room.ManagedRoom = {.Designers = {designer, both, owner}};
  std::string people;
  for (auto& each : room.RoomPrivileges()) {
    // Writes id, rank and flags: "both1md" is rank 1, moderator and designer. The owner is 0,
    // moderators are 1, and those who only design are 2.
    people += fmt::format("{}{}{}{} ", each.User->Id, each.SortOrder(), each.IsModerator ? "m" : "",
                          each.IsDesigner ? "d" : "");
  }
  EXPECT_EQ(people, "owner0md both1md moderator1m designer2d ");
  EXPECT_TRUE(OwnedRoom().RoomPrivileges().empty());
}

// Whoever copies a page sees everything of it, and nobody else sees what changes there.
TEST(RoomRecords, CopiesOfWorldProfiles) {
  WorldProfile profile{.Info = std::make_shared<WorldInfo>(), .Tags = {"cosy"}, .CanInstantiate = true};
  auto liked = profile.Copy();
  // The info sits behind a shared pointer, so copying the profile member by member would raise the
  // original's count, too.
  liked->Info->LikesCount++;
  EXPECT_EQ(profile.Info->LikesCount, 0);
  EXPECT_TRUE(liked->CanInstantiate);
  EXPECT_EQ(liked->Tags, profile.Tags);
}

TEST(RoomRecords, DirectoriesLeaveOutWhatIsBroken) {
  namespace directory = fbs::room::directory;
  auto answer = Wire([](WireBuilder& out) {
    auto address = fbs::room::CreateRoomAddress(out, out.Text("w"), fbs::room::RoomType::ThreeD, 0, out.Text("World"));
    std::vector<flatbuffers::Offset<directory::DirectoryEntry>> entries;
    // A null offset leaves the field out, so the first world has no address. Its entry must be
    // dropped on reading while the second one is kept.
    for (auto where : {flatbuffers::Offset<fbs::room::RoomAddress>(), address}) {
      auto world = fbs::world::CreateWorldInfo(out, where);
      entries.push_back(directory::CreateDirectoryEntry(out, out.Text("entry"), world));
    }
    auto written = out->CreateVector(entries);
    directory::DirectorySectionBuilder section(out);
    section.add_entries(written);
    // The section is finished before the vector around it is created, as FlatBuffers demands.
    auto sections = out->CreateVector(std::vector{section.Finish()});
    return fbs::networking::socket::room::CreateGetDirectoryResponse(out, sections);
  });
  auto read = DirectoryResponse::Read(*answer);
  ASSERT_EQ(read->Sections.size(), 1u);
  ASSERT_EQ(read->Sections[0].Entries.size(), 1u);
  EXPECT_EQ(read->Sections[0].Entries[0].Location()->Name, "World");
}

TEST(RoomRecords, LastRoomIsKept) {
  RoomAddress address = RoomAddress::OfCodeName("plaza");
  // An empty instance is not the same as none. It has to come back as "", while the id that was
  // never set comes back as nullopt.
  address.InstanceId = "";
  auto info = ReconnectInfo::Of({.IconUrl = "icon", .Name = "Plaza"}, address);
  RoomInfo room("", address, "");
  room.ImageUrl = "image";
  // Takes over the room's image, so "icon" becomes "image", but its empty name does not replace
  // "Plaza".
  info.UpdateWith(room);
  ReconnectInfo read;
  ReadJsonText(ToJsonText(info), read);
  EXPECT_EQ(read.Address, info.Address);
  EXPECT_EQ(read.Address->InstanceId, "");
  EXPECT_EQ(read.Address->RawRoomId, std::nullopt);
  EXPECT_EQ(read.LoadingInfo()->Name, "Plaza");
  EXPECT_EQ(read.LoadingInfo()->IconUrl, "image");
  // With nothing remembered there is nothing to show, and the result converts to false.
  EXPECT_FALSE(ReconnectInfo().LoadingInfo());
}

TEST(IsoDirections, BelongTogether) {
  // Goes through all values of the enum, so a direction added to it is held to the same rules:
  // conversions lead back to where they began, and two turns clockwise are a flip.
  for (auto direction : fbs::geometry::EnumValuesIsoDirection()) {
    EXPECT_EQ(ToIsoDirection(ToAvatarDirection(direction)), direction);
    EXPECT_EQ(ToIsoDirection(ToRotation(direction)), direction);
    EXPECT_EQ(CounterClockwise(Clockwise(direction)), direction);
    EXPECT_EQ(Clockwise(Clockwise(direction)), Flipped(direction));
    EXPECT_EQ(IsMirrored(direction), !IsMirrored(Mirrored(direction)));
    EXPECT_EQ(IsFront(direction), ToFront(direction) == direction);
  }
  EXPECT_EQ(ToIsoDirection(Vector3{1, 0, 1}), IsoDirection::BackLeft);
  // 405 is 45 degrees and a full turn, so callers must not expect an angle below 360.
  EXPECT_EQ(ToCenteredYRotation(IsoDirection::BackLeft, 90), 405);
  EXPECT_EQ(KnownDirection(IsoDirection::BackLeft), IsoDirection::BackLeft);
  // 4 lies outside the enum. KnownDirection replaces it with FrontRight, whereas Mirrored refuses
  // such values with an Error.
  EXPECT_EQ(KnownDirection(IsoDirection(4)), IsoDirection::FrontRight);
  EXPECT_THROW(Mirrored(IsoDirection(4)), Error);
  EXPECT_THROW(Mirrored(IsoDirection(-1)), Error);
}

}  // namespace Vaziza
