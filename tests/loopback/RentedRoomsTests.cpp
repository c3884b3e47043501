/*
 * Rents rooms from an in-process server and checks who may enter them, what they cost and when
 * they end. Each request goes through `server.Do` on behalf of one account, and the lambdas decode
 * the FlatBuffers answer into plain strings that can be compared. An empty answer is read as a
 * refusal. The steps build on each other: invitations, follows, settings and payments stay in
 * effect for the checks after them, so their order matters.
 */
#include <gtest/gtest.h>

#include "loopback/town/Town.h"

namespace Vaziza::Loopback {

namespace room = fbs::networking::socket::room;
namespace world = fbs::networking::socket::world;
using flatbuffers::GetString;

// Renting from a place gives a new room with its own id and owner, and leaves the place itself and
// the tenant's home as they were.
TEST(RentedRooms, BelongToWhoRentsThemAndAreNobodysHome) {
  Server server;
  auto& ada = server.AddAccount("ada", "ada");
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  // An empty id together with an owner's id leads to that owner's home, and a room without an
  // owner reads "of nobody". The answer is decoded without a check for emptiness, so this suits
  // entries that have to succeed.
  auto enter = [&](const std::string& id, const std::string& ownerId) {  // tells where that led
    const auto answer = server.Do(ada, [&](Call& call) {
      return room::CreateConnectRoomRequest(call.out, call.Text(id), 0, call.Text(ownerId));
    });
    const auto& in = *flatbuffers::GetRoot<room::iso::ServerContent>(answer.data())->content_as_ConnectRoomResponse()->room();
    const auto* owner = in.info()->owner();
    return fmt::format("{} of {}", GetString(in.info()->name()), owner ? GetString(owner->username()) : "nobody");
  };
  // Both are noted before anything is rented, so that the last two checks can compare against
  // them.
  const auto home = enter("", ada.id);
  const auto cafe = enter("corner-cafe", "");
  const auto answer = server.Do(ada, [](Call& call) {
    const auto title = call.Text("Upstairs"), language = call.Text("en");
    const auto access = fbs::world::CreateOwnedRoomAccess(call.out, true);
    return world::CreateCreateOwnedRoomRequest(call.out, call.Text("corner-cafe"), title, language, 10, access);
  });
  // Points into the bytes of `answer`, which therefore has to stay alive and unchanged while
  // `rented` is read.
  const auto* rented =
      flatbuffers::GetRoot<world::ServerContent>(answer.data())->content_as_CreateOwnedRoomResponse()->world_info();
  // The address shows the name of the place that was rented from. The title "Upstairs" appears as
  // the room's name once somebody enters it.
  EXPECT_EQ(GetString(rented->room_address()->display_name()), "Corner Cafe");
  const auto id = GetString(rented->room_address()->id());
  // No owner is passed here: the id alone is enough to find the rented room.
  EXPECT_EQ(enter(id, ""), "Upstairs of ada");
  EXPECT_EQ(enter("corner-cafe", ""), cafe);
  EXPECT_EQ(enter("", ada.id), home);
  // Locals are destroyed in reverse order, the town before the server, so answering ends while
  // both still exist.
  server.StopAnswering();
}

// Of a world in three dimensions, too, where one has a place of one's own.
TEST(RentedRooms, LetInWhomTheirOwnerWants) {
  Server server;
  auto &ada = server.AddAccount("ada", "ada"), &stranger = server.AddAccount("stranger", "");
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  constexpr int price = 50;
  // Returns the room's id and its instance id as copies, because the answer they are read from
  // ends with the lambda. A flat room is addressed by the first alone, a world by both.
  const auto rent = [&](std::string_view place) {
    const auto answer = server.Do(ada, [&](Call& call) {
      const auto id = call.Text(place), title = call.Text("Mine"), language = call.Text("en");
      const auto friends = fbs::world::CreateOwnedRoomAccess(call.out, false, true);
      return world::CreateCreateOwnedRoomRequest(call.out, id, title, language, 10, friends, 0, price);
    });
    const auto* info = flatbuffers::GetRoot<world::ServerContent>(answer.data())->content_as_CreateOwnedRoomResponse()->world_info();
    return std::pair(GetString(info->room_address()->id()), GetString(info->room_address()->instance_id()));
  };
  // Tells which running world somebody is sent to. The last part of the URL is cut off, so
  // ".../a/b" and ".../a/c" both become ".../a", and two gates into the same world compare equal.
  const auto socketOf = [&](Account& who, const std::string& id, const std::string& instance,
                            const std::string& invite = "") {  // empty: they are refused
    const auto answer = server.Do(who, [&](Call& call) {
      const auto name = call.Text(id), rented = call.Text(instance);
      const auto address = fbs::room::CreateRoomAddress(call.out, name, fbs::room::RoomType::ThreeD, 0, 0, rented);
      return world::CreateConnectWorldRequest(call.out, address, call.Text(invite));
    });
    if (answer.empty()) return std::string();
    const auto url = GetString(flatbuffers::GetRoot<world::ServerContent>(answer.data())->content_as_ConnectWorldResponse()->url());
    return url.substr(0, url.rfind('/'));  // without the scene there
  };
  // Whether the stranger gets any answer at all. Both strings are made before the builder starts,
  // since FlatBuffers can't write a string while a table is under construction.
  const auto canEnter = [&](const std::string& id, const std::string& invite = "") {
    return !server.Do(stranger, [&](Call& call) {
      const auto name = call.Text(id), invitation = call.Text(invite);
      room::ConnectRoomRequestBuilder request(call.out);
      request.add_room_id(name);
      request.add_experience_invite_id(invitation);
      return request.Finish();
    }).empty();
  };
  // Returns the id of a new invitation issued by `who`. Asking for one works for strangers too;
  // whether it opens anything is decided when somebody enters with it. An empty instance is passed
  // for flat rooms.
  const auto invite = [&](Account& who, const std::string& id, const std::string& instance) {
    const auto answer = server.Do(who, [&](Call& call) {
      const auto name = call.Text(id), rented = call.Text(instance);
      return room::CreateCreateExperienceInviteRequest(
          call.out, fbs::room::CreateRoomAddress(call.out, name, fbs::room::RoomType::Iso, 0, 0, rented));
    });
    const auto* content = flatbuffers::GetRoot<room::ServerContent>(answer.data());
    return GetString(content->content_as_CreateExperienceInviteResponse()->invite_id());
  };
  const auto policyOf = [&](const std::string& id) {  // as the room's own settings have it
    const auto answer = server.Do(ada, [&](Call& call) {
      return room::CreateGetRoomProfileRequest(call.out, call.Text(id));
    });
    const auto* content = flatbuffers::GetRoot<room::ServerContent>(answer.data());
    return content->content_as_GetRoomProfileResponse()->profile()->info()->access_policy();
  };
  // Gold is counted before and after, so the checks depend on differences and not on what the
  // account starts with. Two rooms at 50 each have to take exactly 100.
  const Goods gold(Goods::Type::Gold, 0);
  const auto before = CountFree(ada, gold);
  const auto beach = rent("lemonade-beach").first;
  const auto [harbour, instance] = rent("harbour");
  EXPECT_EQ(CountFree(ada, gold), before - 2 * price);

  // Without an instance the same name leads to the world that is open to strangers. Its socket has
  // to differ from that of the rented one.
  const auto common = socketOf(stranger, harbour, "");
  EXPECT_FALSE(common.empty());
  const auto own = socketOf(ada, harbour, instance);
  EXPECT_FALSE(own.empty());
  EXPECT_NE(own, common);
  // "garden" isn't the instance id that `rent` returned, yet ada lands in her own world. The
  // sockets are equal because `socketOf` drops the last part of the URL.
  EXPECT_EQ(socketOf(ada, harbour, "garden"), own) << "the gate leads on in the same place";

  // From here on the order counts. The refusals have to be checked before ada's first invitation
  // is used, because using it admits the stranger for later visits without one as well.
  EXPECT_FALSE(canEnter(beach));
  EXPECT_FALSE(canEnter(beach, invite(stranger, beach, ""))) << "nobody invites themselves";
  EXPECT_EQ(policyOf(beach), fbs::room::AccessPolicy::InviteOnly);
  EXPECT_EQ(socketOf(stranger, harbour, instance), "");
  EXPECT_TRUE(canEnter(beach, invite(ada, beach, "")));
  EXPECT_TRUE(canEnter(beach)) << "whoever was invited may come back";
  // An invitation is bound to one room. This has to precede the next line, where the right
  // invitation lets the stranger into the same world.
  EXPECT_EQ(socketOf(stranger, harbour, instance, invite(ada, beach, "")), "") << "invited elsewhere";
  EXPECT_EQ(socketOf(stranger, harbour, instance, invite(ada, harbour, instance)), own);
  // Follows go in both directions here, and the rooms were rented with the access named `friends`.
  ada.follows.insert(stranger.id);
  stranger.follows.insert(ada.id);
  EXPECT_TRUE(canEnter(beach));
  EXPECT_EQ(socketOf(stranger, harbour, instance), own);

  // A rented room has the settings of any other, too.
  server.Do(ada, [&](Call& call) {
    const auto id = call.Text(beach), name = call.Text("Mine");
    room::UpdateRoomProfileRequestBuilder request(call.out);
    request.add_room_id(id);
    request.add_name(name);
    request.add_access_policy(fbs::room::AccessPolicy::OnlyMe);
    return request.Finish();
  });
  // The new policy outweighs all that admitted the stranger before: the earlier invitation, the
  // mutual follows and even an invitation that ada issues afterwards.
  EXPECT_FALSE(canEnter(beach));
  EXPECT_FALSE(canEnter(beach, invite(ada, beach, "")));
  // True if the server accepts another payment for the beach. It is used once while the room
  // exists and once after it was deleted.
  const auto renews = [&] {
    return !server.Do(ada, [&](Call& call) {
      return world::CreateRenewOwnedRoomRequest(call.out, call.Text(beach), price);
    }).empty();
  };
  EXPECT_TRUE(renews());

  const auto endMonth = [&](const std::string& id) { server.Happen("end of a room's month", id); };
  // Counted after the renewal above, so that a charge for that can't mix with what the months
  // cost.
  const auto paid = CountFree(ada, gold);
  // The first end of a month takes the price again and the world stays. After the cancellation the
  // next end takes nothing, so the gold remains at `paid - 50`, and the world closes even to its
  // owner.
  endMonth(instance);
  EXPECT_EQ(CountFree(ada, gold), paid - price);
  EXPECT_EQ(socketOf(ada, harbour, instance), own);
  server.Do(ada, [&](Call& call) { return world::CreateCancelOwnedRoomRequest(call.out, call.Text(instance)); });
  endMonth(instance);
  EXPECT_EQ(CountFree(ada, gold), paid - price);
  EXPECT_EQ(socketOf(ada, harbour, instance), "") << "the month was the last one";
  // Renewing works after the last month has ended too, and opens the world again under the same
  // instance id.
  server.Do(ada, [&](Call& call) { return world::CreateRenewOwnedRoomRequest(call.out, call.Text(instance), price); });
  EXPECT_NE(socketOf(ada, harbour, instance), "");

  server.Do(ada, [&](Call& call) { return room::CreateDeleteRoomRequest(call.out, call.Text(beach)); });
  EXPECT_FALSE(renews()) << "it costs nothing any more";
  server.StopAnswering();
}

}  // namespace Vaziza::Loopback
