/*
 * Plays the life of rooms against a loopback server: making, naming, furnishing, entering,
 * watching, finding and deleting them. Most tests make a room, take its id from the answer and put
 * that id into later requests; what those changed is then read back by entering the room, asking
 * for its profile or counting an account's free goods. The rooms and accounts keep their state for
 * the length of a test, so the steps can't be reordered freely. An empty answer stands for a
 * refused request, and tables read from an answer are valid only as long as its string.
 */
#include <gtest/gtest.h>

#include "loopback/town/Town.h"

namespace Vaziza::Loopback {

namespace room = fbs::networking::socket::room;
using flatbuffers::GetString;

// Tells the answer.
static std::string MakeRoom(Server& server, Account& owner, std::string_view called, std::string_view spoken = "en") {
  return server.Do(owner, [&](Call& call) {
    // Strings come before the builder, as FlatBuffers can't nest them in an open table. The layout
    // is the same for each room made here; only name and language vary.
    const auto name = call.Text(called), language = call.Text(spoken), layout = call.Text("snug");
    room::CreateRoomRequestBuilder request(call.out);
    request.add_name(name);
    request.add_content_language(language);
    request.add_layout_name(layout);
    return request.Finish();
  });
}

TEST(OwnRooms, AreWhereOneBeginsFromTheSecondTimeOn) {
  Server server;
  auto& ada = server.AddAccount("ada", "ada");
  ada.starterRoom = "sunday-in-bed";
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  const auto goHome = [&] {  // tells whose room that is
    // The zeros are empty offsets and leave their fields out: no room id is given, only the user
    // whose home is wanted.
    const auto answer = server.Do(ada, [&](Call& call) { return room::CreateConnectRoomRequest(call.out, 0, 0, call.Text(ada.id)); });
    const auto* in = flatbuffers::GetRoot<room::iso::ServerContent>(answer.data())->content_as_ConnectRoomResponse()->room();
    // GetString copies the name, which is needed because the answer ends with this lambda; it
    // gives an empty string for a null one.
    return GetString(in->info()->owner()->username());
  };
  // The starter room belongs to somebody else and is shown once. From the second call on the same
  // request leads to ada's own room, and the third shows that it stays so.
  EXPECT_EQ(goHome(), "mila.1979");
  EXPECT_EQ(goHome(), "ada");
  EXPECT_EQ(goHome(), "ada");
  server.StopAnswering();
}

TEST(OwnRooms, AreCalledAfterTheirOwnerUntilTheyAreGivenAName) {
  Server server;
  auto& ada = server.AddAccount("ada", "ada");
  ada.starterRoom = "sunday-in-bed";
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  std::string id;
  // Sets the language, goes home twice and keeps the id of the room reached last. The name comes
  // from that last answer, too.
  const auto nameFor = [&](const std::string& language) {
    ada.language = language;
    std::string answer;
    for (int visit = 0; visit < 2; ++visit) {  // the first one leads elsewhere
      answer = server.Do(ada, [&](Call& call) { return room::CreateConnectRoomRequest(call.out, 0, 0, call.Text(ada.id)); });
    }
    const auto* in = flatbuffers::GetRoot<room::iso::ServerContent>(answer.data())->content_as_ConnectRoomResponse()->room();
    id = GetString(in->info()->address()->id());
    return GetString(in->info()->name());
  };
  // The same unnamed room is called differently as the language changes, so the name is made when
  // it is asked for.
  EXPECT_EQ(nameFor("de"), "Bei ada");
  EXPECT_EQ(nameFor("en"), "ada’s place");
  // Uses the id that nameFor has left behind, so it has to come after at least one call of it.
  server.Do(ada, [&](Call& call) {
    const auto room = call.Text(id), name = call.Text("Lamps");
    room::UpdateRoomProfileRequestBuilder request(call.out);
    request.add_room_id(room);
    request.add_name(name);
    request.add_is_home(true);
    return request.Finish();
  });
  // German again, which gave "Bei ada" before: a given name takes the place of the one made from
  // the owner's, whatever the language.
  EXPECT_EQ(nameFor("de"), "Lamps");
  server.StopAnswering();
}

TEST(OwnRooms, GiveBackWhatStandsInThemAndAreNewToEverybody) {
  Server server;
  auto& ada = server.AddAccount("ada", "ada");
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  const Goods lamp(Goods::Type::Furniture, 1, "lamp");
  // Counts are compared with this start and not with fixed numbers, so the test doesn't depend on
  // how many lamps an account begins with.
  const auto before = CountFree(ada, lamp);
  // Makes a room, puts one lamp into it and tells the room's id. It expects one lamp fewer than at
  // the start, so whatever an earlier call has placed must have come back before it is called
  // again.
  const auto make = [&] {
    const auto answer = MakeRoom(server, ada, "Lamps");
    const auto* made = flatbuffers::GetRoot<room::ServerContent>(answer.data())->content_as_CreateRoomResponse();
    const auto id = GetString(made->address()->id());
    server.Do(ada, [&](Call& call) {
      auto& out = call.out;
      const auto here = call.Text(id), piece = call.Text("65a000000000000000000001"), item = call.Text(lamp.id);
      const auto place = fbs::geometry::CreateVec3(out, 2, 0, 4);
      const auto state = fbs::entity::CreateRenderState(out, call.Text("default"));
      // The last argument marks a piece as newly placed, which is what takes it from the free
      // ones.
      const auto entity = fbs::furniture::CreateFurnitureEntity(out, piece, item, 0, place, state, 0, 0, true);
      return room::iso::CreateDeployRoomStructuresRequest(out, here, out.CreateVector(std::vector{entity}));
    });
    EXPECT_EQ(CountFree(ada, lamp), before - 1);
    return id;
  };
  const auto id = make();
  const auto world = server.Do(ada, [&](Call& call) {
    return fbs::networking::socket::world::CreateGetWorldProfileRequest(call.out, call.Text(id));
  });
  const auto* profile = flatbuffers::GetRoot<fbs::networking::socket::world::ServerContent>(world.data())
                            ->content_as_GetWorldProfileResponse()->profile();
  // Making and furnishing a room is no visit: nobody has entered it yet, so both numbers must be
  // 0.
  EXPECT_EQ(profile->total_visits(), 0u);
  EXPECT_EQ(profile->info()->like_count(), 0u);

  const auto picked = server.Do(ada, [&](Call& call) {
    const auto here = call.Text(id);
    return room::iso::CreatePickupFurnitureRequest(call.out, here, call.Text(ada.id));
  });
  const auto* answer = flatbuffers::GetRoot<room::iso::ServerContent>(picked.data());
  // One piece was placed, so one comes back, and the free count returns to where it began.
  EXPECT_EQ(answer->content_as_PickupFurnitureResponse()->furniture()->size(), 1u);
  EXPECT_EQ(CountFree(ada, lamp), before);

  // The second way to get a lamp back: the room is deleted with the lamp still in it. This works
  // only because the first lamp was picked up above.
  const auto other = make();
  server.Do(ada, [&](Call& call) { return room::CreateDeleteRoomRequest(call.out, call.Text(other)); });
  EXPECT_EQ(CountFree(ada, lamp), before);
  server.StopAnswering();
}

TEST(OwnRooms, KeepWhatOneHasChangedWhenAnotherSaves) {
  Server server;
  auto &ada = server.AddAccount("ada", "ada"), &ben = server.AddAccount("ben", "ben");
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  const auto made = MakeRoom(server, ada, "Lamps");
  const auto id = GetString(
      flatbuffers::GetRoot<room::ServerContent>(made.data())->content_as_CreateRoomResponse()->address()->id());
  // Ben needs this before he can save anything in ada's room.
  server.Do(ada, [&](Call& call) {
    return room::iso::CreateChangeRoomPrivilegeRequest(call.out, call.Text(id), call.Text(ben.id), true, false);
  });
  // What a save says of the lamp: New places it at x 2 and marks it as new, Moved puts it at x 3
  // without the mark, Gone sends no place at all.
  enum class Lamp { New, Moved, Gone };
  // Each save sends the lamp and the backdrop together under fixed ids, so two people saving speak
  // of the same pieces. An unknown kind or backdrop can be passed to see the save refused.
  const auto save = [&](Account& who, Lamp lamp, const char* backdrop, const char* kind = "lamp") {
    return server.Do(who, [&](Call& call) {
      auto& out = call.out;
      const auto here = call.Text(id), piece = call.Text("65a000000000000000000001"), item = call.Text(kind);
      // Offset 0 leaves the place out, and a piece without a place is taken away.
      const auto place = lamp == Lamp::Gone ? 0 : fbs::geometry::CreateVec3(out, lamp == Lamp::New ? 2 : 3, 0, 4);
      const auto state = fbs::entity::CreateRenderState(out, call.Text("default"));
      const auto entity =
          fbs::furniture::CreateFurnitureEntity(out, piece, item, 0, place, state, 0, 0, lamp == Lamp::New);
      const auto behind =
          fbs::furniture::CreateFurnitureEntity(out, call.Text("65a000000000000000000002"), call.Text(backdrop));
      return room::iso::CreateDeployRoomStructuresRequest(out, here, out.CreateVector(std::vector{entity}), behind);
    });
  };
  const Goods lamp(Goods::Type::Furniture, 1, "lamp");
  const auto adas = CountFree(ada, lamp), bens = CountFree(ben, lamp);
  save(ada, Lamp::New, "backdrop-sea-day");
  // Placing costs ada one lamp; taking it away on the next line gives it back.
  EXPECT_EQ(CountFree(ada, lamp), adas - 1);
  save(ada, Lamp::Gone, "backdrop-sea-day");
  // The late save is answered, yet it must not bring the lamp back: neither count changes, and the
  // lamp is looked for again at the end.
  EXPECT_FALSE(save(ben, Lamp::Moved, "backdrop-city-night").empty());  // who doesn't know yet that it has gone
  EXPECT_EQ(CountFree(ada, lamp), adas);
  EXPECT_EQ(CountFree(ben, lamp), bens);
  // This lamp is the enum and hides the goods of the same name. Kinds that don't exist are refused
  // both as new and as moved pieces.
  for (auto lamp : {Lamp::New, Lamp::Moved}) {  // nobody could come in any more
    EXPECT_TRUE(save(ada, lamp, "backdrop-sea-day", "unknown").empty());
  }
  // An unknown backdrop spoils the whole save, even when the lamp in it is only taken away.
  EXPECT_TRUE(save(ada, Lamp::Gone, "unknown").empty());
  const auto entered = server.Do(ben, [&](Call& call) { return room::CreateConnectRoomRequest(call.out, call.Text(id)); });
  const auto* found = flatbuffers::GetRoot<room::iso::ServerContent>(entered.data())->content_as_ConnectRoomResponse()->room();
  // Neither ben's other backdrop nor the refused ones have replaced what ada saved first.
  EXPECT_EQ(GetString(found->backdrop()->descriptor_id()), "backdrop-sea-day");
  for (auto* piece : *found->furniture()) EXPECT_NE(GetString(piece->id()), "65a000000000000000000001");
  server.StopAnswering();
}

// Until somebody leaves.
TEST(OwnRooms, AreWatchedByThoseForWhomThereIsNoPlace) {
  Server server;
  auto &ada = server.AddAccount("ada", "ada"), &ben = server.AddAccount("ben", "ben");
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  // Rooms for one person, so that a single visitor fills them.
  const auto make = [&](bool allowsSpectating) {
    const auto answer = server.Do(ada, [&](Call& call) {
      const auto name = call.Text("Lamps"), language = call.Text("en"), layout = call.Text("snug");
      room::CreateRoomRequestBuilder request(call.out);
      request.add_name(name);
      request.add_content_language(language);
      request.add_layout_name(layout);
      request.add_max_count(1);
      request.add_allows_spectating(allowsSpectating);
      return request.Finish();
    });
    return GetString(flatbuffers::GetRoot<room::ServerContent>(answer.data())->content_as_CreateRoomResponse()->address()->id());
  };
  // Kept outside of enter because the pointer it returns reads from this string. Each call
  // replaces it, so a result has to be used up before the next one.
  std::string answer;
  const auto enter = [&](Account& who, const std::string& id) -> const room::iso::ConnectRoomResponse* {
    answer = server.Do(who, [&](Call& call) {
      return room::CreateConnectRoomRequest(call.out, call.Text(id), 0, 0, 0, room::ConnectRoomType::PlayerOrSpectator);
    });
    // A refused visit has an empty answer, in which there would be no root to read.
    return answer.empty() ? nullptr
                          : flatbuffers::GetRoot<room::iso::ServerContent>(answer.data())->content_as_ConnectRoomResponse();
  };
  const auto closed = make(false), open = make(true);
  ASSERT_TRUE(enter(ada, closed));
  // Ada fills the room and nobody may watch, so ben gets no answer at all.
  EXPECT_FALSE(enter(ben, closed));
  ASSERT_TRUE(enter(ada, open));
  const auto* watched = enter(ben, open);
  ASSERT_TRUE(watched);
  EXPECT_TRUE(watched->is_spectating());
  // Who watches has no avatar of their own and sees only ada's, which is the one remote avatar
  // below.
  EXPECT_FALSE(watched->room()->local_avatar());
  EXPECT_EQ(watched->room()->remote_avatars()->size(), 1u);
  EXPECT_EQ(watched->room()->info()->spectator_count(), 1u);

  // Entering another room is how ada leaves the open one. From here on watched no longer points to
  // anything valid.
  ASSERT_TRUE(enter(ada, closed));
  const auto* entered = enter(ben, open);
  ASSERT_TRUE(entered);
  // The same request now finds the place free: ben goes from one spectator to none and is a
  // player.
  EXPECT_FALSE(entered->is_spectating());
  EXPECT_EQ(entered->room()->info()->spectator_count(), 0u);
  server.StopAnswering();
}

TEST(OwnRooms, AreHomeToWhoeverHasLostTheirs) {
  Server server;
  auto& ben = server.AddAccount("ben", "ben");
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  const auto make = [&](const char* name) {
    const auto answer = MakeRoom(server, ben, name);
    const auto* made = flatbuffers::GetRoot<room::ServerContent>(answer.data())->content_as_CreateRoomResponse();
    return GetString(made->address()->id());
  };
  const auto isHome = [&](const std::string& id) {
    const auto answer = server.Do(ben, [&](Call& call) { return room::CreateGetRoomProfileRequest(call.out, call.Text(id)); });
    return flatbuffers::GetRoot<room::ServerContent>(answer.data())->content_as_GetRoomProfileResponse()->profile()->info()->is_home();
  };
  // Declarators are evaluated from left to right, so "One" is certain to be made first. That
  // matters, as the first room becomes the home.
  const auto first = make("One"), second = make("Two");
  EXPECT_TRUE(isHome(first));
  EXPECT_FALSE(isHome(second));
  server.Do(ben, [&](Call& call) { return room::CreateDeleteRoomRequest(call.out, call.Text(first)); });
  // Nobody has chosen it: losing the home is enough to make the remaining room the new one.
  EXPECT_TRUE(isHome(second));
  server.StopAnswering();
}

TEST(OwnRooms, HaveBackdropsThatOnlyMembersMayUse) {
  Server server;
  auto& ben = server.AddAccount("ben", "ben");
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  namespace shop = fbs::networking::socket::shop;
  const auto answer = server.Do(ben, [](Call& call) { return shop::backdrop::CreateGetAvailableBackdropsRequest(call.out); });
  const auto* all = flatbuffers::GetRoot<shop::ServerContent>(answer.data())->content_as_backdrop_GetAvailableBackdropsResponse();
  // Neither list may be empty; which backdrops are in them is left open.
  EXPECT_GT(all->free()->size(), 0u);
  EXPECT_GT(all->subscription_locked()->size(), 0u);
  server.StopAnswering();
}

// People of the town speak whatever their guests do; who makes a room says what is spoken there.
TEST(OwnRooms, AreForThoseWhoLookForTheirLanguage) {
  Server server;
  auto &ada = server.AddAccount("ada", "ada"), &ben = server.AddAccount("ben", "ben");
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  MakeRoom(server, ada, "Lampes", "fr");
  using Languages = std::vector<std::string>;
  // Tells which languages the directory shows once ben has asked for the wanted ones.
  const auto found = [&](const Languages& wanted) {
    // Only this request names the languages. The pages asked for below carry just a number, so the
    // server has to remember the choice, and each new choice replaces the one before.
    server.Do(ben, [&](Call& call) {
      const auto languages = call.out.CreateVectorOfStrings(wanted);
      return room::CreateGetDirectoryRequest(call.out, room::RoomDirectoryPlacement::Travel, 0, languages);
    });
    // A set drops repeats and sorts, so expected lists must be in alphabetical order.
    std::set<std::string> languages;
    for (int page = 0; page < 3; ++page) {
      const auto answer = server.Do(ben, [&](Call& call) {
        room::iso::GetRoomDirectoryRequestV4Builder request(call.out);
        request.add_page(page);
        return request.Finish();
      });
      const auto* rooms = flatbuffers::GetRoot<room::iso::ServerContent>(answer.data())->content_as_GetRoomDirectoryResponseV4()->rooms();
      for (auto* each : *rooms) languages.insert(GetString(each->content_language()));
    }
    return Languages(languages.begin(), languages.end());
  };
  EXPECT_EQ(found({"en"}), Languages{"en"});
  EXPECT_EQ(found({"de"}), Languages{"de"});
  // The extra parentheses keep the macro from splitting its arguments at the comma within the
  // braces.
  EXPECT_EQ(found({"de", "en"}), (Languages{"de", "en"}));
  // Shows that the language given to MakeRoom counts.
  EXPECT_EQ(found({"fr"}), Languages{"fr"});
  server.StopAnswering();
}

TEST(OwnRooms, HaveNobodyInsideOfWhatIsPutUp) {
  Server server;
  auto &ada = server.AddAccount("ada", "ada"), &ben = server.AddAccount("ben", "ben");
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  const auto made = MakeRoom(server, ada, "Beds");
  const auto id = GetString(
      flatbuffers::GetRoot<room::ServerContent>(made.data())->content_as_CreateRoomResponse()->address()->id());
  const auto enter = [&](Account& who) {
    return server.Do(who, [&](Call& call) { return room::CreateConnectRoomRequest(call.out, call.Text(id)); });
  };
  constexpr auto bed = "65a000000000000000000001";
  const auto furnish = [&](std::optional<float> x) {  // none: takes it away
    server.Do(ada, [&](Call& call) {
      auto& out = call.out;
      const auto here = call.Text(id), piece = call.Text(bed), item = call.Text("bed");
      // Tests whether there is a value, not whether it is zero: furnish(0) places the bed at x 0,
      // while furnish({}) sends no place.
      const auto place = x ? fbs::geometry::CreateVec3(out, *x, 0, 4) : 0;  // two tiles wide, as far as 1
      const auto state = fbs::entity::CreateRenderState(out, call.Text("default"));
      const auto entity = fbs::furniture::CreateFurnitureEntity(out, piece, item, 0, place, state, 0, 0, x.has_value());
      return room::iso::CreateDeployRoomStructuresRequest(out, here, out.CreateVector(std::vector{entity}));
    });
  };
  // Lets ada enter afresh and looks for ben among the others. The result is empty when he is
  // missing or when his position is no point on the floor, as when he lies in bed.
  const auto stands = [&] {  // ben, for whoever comes in
    const auto answer = enter(ada);
    const auto* in = flatbuffers::GetRoot<room::iso::ServerContent>(answer.data())->content_as_ConnectRoomResponse()->room();
    for (auto* avatar : *in->remote_avatars()) {
      const auto* at = avatar->position_as_geometry_Vec3();
      if (avatar->user_id()->string_view() == ben.id && at) return std::optional(std::pair(at->x(), at->z()));
    }
    // Spelled out because all returns of the lambda must have the same type.
    return std::optional<std::pair<float, float>>();
  };
  enter(ada);
  enter(ben);
  server.Do(ben, [&](Call& call) {
    const auto to = fbs::geometry::CreateVec3(call.out, 2.5f, 0, 1.5f);
    // The vector holds the single point that was hit.
    return room::iso::CreateFloorHitRequest(call.out, call.Text(id), call.out.CreateVector(&to, 1));
  });
  EXPECT_EQ(stands(), std::pair(2.5f, 1.5f));
  // The bed at x 1 covers x 1 to 3 and z 1 to 4, and ben stands in it at 2.5, 1.5. One tile aside,
  // to 3.5, 1.5 or to 2.5, 0.5, he is out.
  furnish(1);
  const auto beside = stands();
  EXPECT_TRUE(beside == std::pair(3.5f, 1.5f) || beside == std::pair(2.5f, 0.5f));

  const auto lieDown = [&] {
    server.Do(ben, [&](Call& call) { return room::iso::CreateAnchorHitRequest(call.out, call.Text(id), call.Text(bed), 2); });
  };
  lieDown();
  EXPECT_FALSE(stands()) << "he lies";
  furnish({});
  const auto up = stands();  // not where clients that are slower still see the bed
  ASSERT_TRUE(up);
  // Strictly between the edges counts as inside, so a place right at the border of where the bed
  // was would do.
  EXPECT_FALSE(up->first > 1 && up->first < 3 && up->second > 1 && up->second < 4) << up->first << ' ' << up->second;
  // The bed has gone by now, so the attempt must leave him exactly where he got up.
  lieDown();
  EXPECT_EQ(stands(), up) << "a client that is slower let him try";

  // The bed is placed at 0 and then moved to 3 with ben in it, where it covers x 3 to 5. Once it
  // is gone, he must get up by that last place.
  furnish(0);
  lieDown();
  furnish(3);
  furnish({});
  ASSERT_TRUE(stands());
  EXPECT_GT(stands()->first, 2) << "beside where he lay last";
  server.StopAnswering();
}

TEST(OwnRooms, LetGuestsStandWhoseSeatsHaveGone) {
  Server server;
  auto& ada = server.AddAccount("ada", "ada");
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  constexpr auto house = "housewarming";  // which ada may furnish, too
  const auto enter = [&](std::string_view name) {
    return server.Do(ada, [&](Call& call) { return room::CreateConnectRoomRequest(call.out, call.Text(name)); });
  };
  const auto roomOf = [](const std::string& answer) {
    return flatbuffers::GetRoot<room::iso::ServerContent>(answer.data())->content_as_ConnectRoomResponse()->room();
  };
  // Kept until the end of the next request, which reads the furniture from it while writing into a
  // buffer of its own.
  const auto before = enter(house);
  server.Do(ada, [&](Call& call) {
    auto& out = call.out;
    std::vector<flatbuffers::Offset<fbs::furniture::FurnitureEntity>> gone;
    for (auto* piece : *roomOf(before)->furniture()) {
      const auto id = call.Text(piece->id()->str());
      // Only id and kind are given. With the place left out, each piece is taken away, the seats
      // among them.
      gone.push_back(fbs::furniture::CreateFurnitureEntity(out, id, call.Text(piece->descriptor_id()->str())));
    }
    const auto here = call.Text(GetString(roomOf(before)->info()->address()->id()));
    return room::iso::CreateDeployRoomStructuresRequest(out, here, out.CreateVector(gone));
  });
  // Going elsewhere and back makes the next answer a fresh entry into the emptied room.
  enter("saturday-kitchen");
  const auto after = enter(house);
  std::set<std::pair<float, float>> places;
  for (auto* avatar : *roomOf(after)->remote_avatars()) {
    const auto* at = avatar->position_as_geometry_Vec3();
    // A guest who still sat on something would have no point on the floor, and the next line would
    // read through null.
    ASSERT_TRUE(at) << GetString(avatar->username());
    // The set refuses a pair it already holds, so two guests at the same point are found here.
    EXPECT_TRUE(places.emplace(at->x(), at->z()).second) << GetString(avatar->username()) << " stands in somebody";
  }
  // Makes sure that there were guests to check, since an empty room would pass the loop.
  EXPECT_GT(places.size(), 5u);
  server.StopAnswering();
}

}  // namespace Vaziza::Loopback
