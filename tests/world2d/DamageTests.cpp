/*
 * Feeds damaged archives, picture lists, descriptors and room data to the real loading code and
 * accepts either a result or an exception. Damage and the digit replacements draw from one seeded
 * generator, so a failing case comes back on the next run. Each loop also demands a minimum of
 * successes, because input that failed at the first check would leave the deeper code unvisited.
 * The remaining tests look at whole rooms: one with broken pieces among good ones, and one whose
 * data has almost no fields.
 */
#include <random>

#include "content/NativeZipArchive.h"
#include "items/IDescriptors.h"
#include "support/LogLines.h"
#include "support/Wire.h"
#include "world2d/RoomFixture.h"

// What is downloaded can be cut, changed or made by somebody with bad intentions. That costs a piece, never a room.
namespace Vaziza::VirtualWorld {

namespace {

// Returns a damaged copy. One time in four it is cut to a shorter length, possibly to nothing;
// otherwise it gets one to six changes at random places.
std::string Damage(std::string bytes, std::mt19937& random) {
  // Gives a number from 0 to count - 1, and 0 for a count of 0, which would otherwise divide by
  // zero.
  auto any = [&](size_t count) { return size_t(random() % std::max<size_t>(count, 1)); };
  if (any(4) == 0) return bytes.substr(0, any(bytes.size()));
  for (size_t i = 0, count = 1 + any(6); i < count; ++i) {
    switch (const size_t place = any(bytes.size()); any(3)) {
      case 0: bytes[place] = char(random()); break;
      case 1: bytes[place] ^= char(1 << any(8)); break;
      // As a little-endian integer these bytes are 2147483647, a likely way to overflow a length
      // or an offset. Within the last three bytes the text grows, since fewer than four are left
      // to replace.
      default: bytes.replace(place, 4, "\xFF\xFF\xFF\x7F"); break;
    }
  }
  return bytes;
}

// Replaces the first occurrence only. A text that isn't found fails the test, so a changed list
// can't quietly turn a case into an undamaged one.
std::string Replaced(std::string text, std::string_view what, std::string_view with) {
  const auto place = text.find(what);
  EXPECT_NE(place, text.npos) << what;
  return place == text.npos ? text : text.replace(place, what.size(), with);
}

class DamagedContent : public RoomFixture {
 protected:
  std::string ReadItem(std::string_view id) { return ReadFile(content.build / "content/server/items" / id); }
  // Each test gets a new fixture and so starts the same sequence. It takes remainders instead of a
  // library distribution, whose results may differ between platforms.
  std::mt19937 random{7};
};

}  // namespace

TEST_F(DamagedContent, CostsOnlyThePiece) {
  const auto archives = folder.path / "content/legacy/furni";
  std::filesystem::create_directories(archives);
  for (auto id : {"floor-oak", "table-lamp", "lamp", "sofa", "pouf", "plant", "rug"}) {
    const auto source = content.build / "content/legacy/furni" / (std::string(id) + ".zip");
    if (exists(source)) WriteFile(archives / source.filename(), ReadFile(source));
  }
  // A zip archive keeps its directory at the end, so cutting the end off leaves data that can't be
  // looked up.
  WriteFile(archives / "sofa.zip", ReadFile(archives / "sofa.zip").substr(0, 20'000));
  WriteFile(archives / "pouf.zip", "no archive at all");
  content.server.ServeFiles(folder.path / "content");

  const float nan = std::numeric_limits<float>::quiet_NaN();
  // Besides the broken archives there are a piece whose archive isn't copied, positions that are
  // NaN or enormous, an id used twice and an empty id. The lamp is the good piece that must
  // survive them all.
  const Placed lamp{"lamp", Vector3{1, 0, 1}}, cut{"sofa", Vector3{1, 0, 3}}, none{"pouf", Vector3{0, 0, 0}},
      missing{"armchair", Vector3{3, 0, 0}}, nowhere{"plant", Vector3{nan, 0, 0}},
      far{"plant", Vector3{1e30f, -1e30f, 0}}, twice{.piece = "rug", .at = Vector3{2, 0, 2}, .id = lamp.id},
      nameless{.piece = "rug", .at = Vector3{2, 0, 2}, .id = ObjectId()};
  auto& room = Furnish({cut, none, missing, nowhere, far, lamp, twice, nameless, nameless});
  // A piece without an id may be left out or given one, but it must not stand in the room with an
  // empty one.
  for (auto* piece : room.Entities().OfType<Furniture>()) EXPECT_FALSE(piece->Id().IsEmpty());
  EXPECT_TRUE(Find(room, lamp));
  for (auto& placed : {cut, none, missing}) EXPECT_FALSE(Find(room, placed)) << placed.piece;
  frames.Run(2);
  const auto picture = Photograph(room, {700, 500}, {350, 490});
  // The picture has 350,000 pixels, so a good part of it must be drawn despite the broken pieces.
  EXPECT_GT(std::ranges::count_if(picture.pixels, [](Color32 pixel) { return pixel.a == 255; }), 100'000);
  EXPECT_TRUE(room.NavGrid().IsBuilt());

  // Whoever has mended it on the server has mended it for everybody.
  content.server.ServeFiles(content.build / "content");
  // The failed download must not be remembered as the answer for this piece, or it would stay
  // missing.
  Change(room, {cut});
  EXPECT_TRUE(Find(room, cut));
}

TEST_F(DamagedContent, PictureListsGiveSomethingOrAnError) {
  const auto piece = content.ReadFurniture("microphone");  // its pictures are small, and some of them for its front
  const auto list =
      *NativeZipArchive((content.build / "content/legacy/furni/microphone.zip").string()).ReadAllText("*.plist");
  // The first cases put extreme rectangles ahead of the real one, where adding a position to a
  // size could overflow, and turn a cell name into numbers that don't fit or aren't any.
  std::vector<std::string> lists{Replaced(list, "{{", "{{-2147483648,2147483647},{9,9}}{{"),
                                 Replaced(list, "{{", "{{0,0},{2147483647,2147483647}}{{"),
                                 Replaced(list, "=0_0", "=9999999999_-9999999999"), Replaced(list, "=0_0", "=nan_inf"),
                                 ""};
  for (int i = 0; i < 60; ++i) {
    // Starts from the intact list each time, so damage doesn't add up. Every sixth is also damaged
    // as bytes; the others only have digits replaced and mostly keep their structure.
    auto& damaged = lists.emplace_back(list);
    if (i % 6 == 0) damaged = Damage(damaged, random);
    for (int numbers = 0; numbers < 9; ++numbers) {
      // The search starts at a random place and may find no digit before the end; that round then
      // changes nothing.
      const auto place = damaged.find_first_of("0123456789", random() % std::max<size_t>(damaged.size(), 1));
      constexpr std::string_view others[] = {"", "-", ".", "7", "99999999999", "-1"};
      if (place != damaged.npos) damaged.replace(place, 1, others[random() % std::size(others)]);
    }
  }
  int read = 0;
  for (auto& damaged : lists) {
    // Reading the list is only half of it: the atlases are built as well, because a bad rectangle
    // may do harm only when its pixels are copied.
    try {
      const auto asset = std::make_shared<FurnitureAsset>(piece, damaged);
      std::vector<FurnitureRenderer::Request> requests;
      for (auto& state : asset->States) {
        for (auto& part : state->Parts) requests.push_back({asset, part});
      }
      FurnitureRenderer renderer;
      Await([&] { return renderer.BuildAtlasesAsync(requests); });
      ++read;
    } catch (const std::exception&) {
    }
  }
  // Out of 65 lists, so enough of them must get as far as the atlases.
  EXPECT_GT(read, 10);
}

TEST_F(DamagedContent, DescriptorsGiveSomethingOrAnError) {
  int read = 0;
  for (auto id : {"sofa", "ball-thrower", "backdrop-sea-day"}) {
    const auto bytes = ReadItem(id);
    for (int i = 0; i < 1000; ++i) {
      try {
        const auto table = ReadBuffer<fbs::item::GameItemDescriptor>(Damage(bytes, random));
        // Null when the item is of another kind, which damage to the type field can also bring
        // about.
        if (auto* furniture = table->descriptor_as_furniture_FurnitureDescriptor())
          read += !!FurnitureDescriptor::Read(*furniture);
      } catch (const std::exception&) {
      }
    }
  }
  EXPECT_GT(read, 100);
}

TEST_F(DamagedContent, RoomsOpenOrNot) {
  const auto bytes = ReadFile(content.build / "content/server/rooms/housewarming");
  auto whole = content.Connect("housewarming");
  // Taken from the intact room, so the pieces are known and only the room's own bytes are damaged.
  RememberDescriptors(whole->descriptors());
  int open = 0;
  for (int i = 0; i < 40; ++i) {
    try {
      const auto table = ReadBuffer<Room2D::Wire>(Damage(bytes, random));
      auto room = Await([&] {
        return Room2D::InstantiateAsync(table, Engine::DataAsset::Load<VirtualSceneTemplate>("scenes/Room"));
      });
      frames.Run();
      Photograph(*room, {100, 100}, {50, 90}, 10);
      // Disposed and followed by a frame, so that rooms don't pile up over the forty rounds.
      room->Dispose();
      frames.Run();
      ++open;
    } catch (const std::exception&) {
    }
  }
  EXPECT_GT(open, 2);
}

// A table without any fields: the builders of this client would write none.
template <class T>
static flatbuffers::Offset<T> Empty(WireBuilder& out) {
  // Such a table is valid: its fields read as their defaults, and strings, vectors and tables as
  // null.
  return out->EndTable(out->StartTable());
}

// Servers leave out what a room can do without, and may know plans that this client has not.
TEST_F(DamagedContent, RoomsNeedOnlyADescription) {
  auto open = [this](auto table) {
    return Await([&] { return Room2D::InstantiateAsync(table, Engine::DataAsset::Load<VirtualSceneTemplate>("scenes/Room")); });
  };
  // The description is the one part that can't be done without, so its absence is an error and not
  // an empty room.
  EXPECT_THROW(open(Wire([](WireBuilder& out) { return Empty<Room2D::Wire>(out); })), WireError);

  RememberDescriptors(content.Connect("housewarming")->descriptors());
  auto room = open(Wire([](WireBuilder& out) {
    // FlatBuffers can't nest tables while building, so strings and inner tables are finished
    // before the builder that refers to them is opened.
    const auto name = out.Text(""), plan = out.Text("Unheard of");
    const auto address = fbs::room::CreateRoomAddress(out, out.Text("test"));
    fbs::room::RoomInfoBuilder description(out);
    description.add_name(name);
    description.add_address(address);
    description.add_content_language(name);
    const auto info = description.Finish();
    const std::array pieces{Empty<fbs::furniture::FurnitureEntity>(out),
                            fbs::furniture::CreateFurnitureEntity(out, out.Text("5f3a00000000000000000001"), out.Text("sofa"),
                                                                  0, fbs::geometry::CreateVec3(out, 17, 0, 20))};
    const auto furniture = out->CreateVector(pieces.data(), pieces.size());
    const auto backdrop = Empty<fbs::furniture::FurnitureEntity>(out);
    fbs::room::iso::RoomBuilder room(out);
    room.add_info(info);
    room.add_layout_name(plan);
    room.add_furniture(furniture);
    room.add_backdrop(backdrop);
    return room.Finish();
  }));
  const auto furniture = room->Entities().OfType<Furniture>();
  // The entity without fields is dropped alone; the sofa next to it is still placed.
  ASSERT_EQ(furniture.size(), 1u);
  EXPECT_EQ(furniture[0]->ServerPosition(), (Vector3{17, 0, 20}));
  EXPECT_TRUE(room->NavGrid().TryFindClosestPosition(furniture[0]->Owner().Position(), 2));  // there is floor around it
}

}  // namespace Vaziza::VirtualWorld
