/*
 * Shows that a picture's address depends on when its file was last written. A temporary folder
 * gets one real item description and an empty picture, and the address is compared before and
 * after the file's time is changed.
 */
#include <gtest/gtest.h>

#include "loopback/server/Rooms.h"
#include "loopback/server/Server.h"
#include "support/TemporaryFolder.h"

namespace Vaziza::Loopback {

TEST(ContentVersion, PicturesThatWereDrawnAnewHaveOtherAddresses) {
  const TemporaryFolder folder;
  const auto content = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content";
  const std::string backdrop = "backdrop-sea-night";
  for (auto part : {"server/items", "legacy/backdrops"}) create_directories(folder.path / part);
  WriteFile(folder.path / "server/items" / backdrop, ReadFile(content / "server/items" / backdrop));
  const auto picture = folder.path / "legacy/backdrops/sea-night.webp";
  // Empty will do, as nobody looks at the picture itself.
  WriteFile(picture, "");

  Server server;
  server.ServeFiles(folder.path);
  const Rooms rooms(folder.path, server.Address("/content/legacy/"));
  const auto addresses = [&] {
    flatbuffers::FlatBufferBuilder out;
    out.Finish(rooms.WriteItem(out, backdrop));
    const auto* item = flatbuffers::GetRoot<fbs::item::GameItemDescriptor>(out.GetBufferPointer());
    // The address as the item tells it, and as the server makes it: the two have to agree.
    return std::pair(item->descriptor_as_furniture_FurnitureDescriptor()->thumbnail_url()->str(),
                     server.Address("/content/legacy/backdrops/sea-night.webp"));
  };
  const auto before = addresses();
  EXPECT_EQ(before.first, before.second);
  EXPECT_EQ(addresses(), before);
  // A whole second, so that the change also shows where file times are kept in seconds.
  last_write_time(picture, last_write_time(picture) + std::chrono::seconds(1));
  const auto after = addresses();
  EXPECT_NE(after.first, before.first);
  EXPECT_EQ(after.first, after.second);
}

}  // namespace Vaziza::Loopback
