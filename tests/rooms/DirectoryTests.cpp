/*
 * Exercises the room and world directories against a loopback server: what is cached, what is
 * sent, and what happens to the user's gold when an answer is refused or lost. The Directories
 * fixture counts directory requests and answers for the inventory; tests add the answers they need
 * before they begin the session. Work then runs through modules.Do, or through LoseAnswer where
 * the server acts but the caller never hears of it. Counters kept by the answers show whether a
 * repeated call reached the server again.
 */
#include "core/signals/RoomSignals.h"
#include "items/BackpackManager.h"
#include "items/DescriptorManager.h"
#include "items/InventoryManager.h"
#include "loopback/server/Faults.h"
#include "net/NetworkExceptions.h"
#include "net/SessionFixture.h"
#include "rooms/RoomInfo.h"
#include "rooms/RoomProfile.h"
#include "rooms/RoomProfileManager.h"
#include "rooms/directory/OwnedRoom.h"
#include "rooms/directory/RoomDirectoryManager.h"
#include "rooms/directory/WorldDirectoryManager.h"
#include "support/LoadedModules.h"

namespace Vaziza {

namespace {

namespace room = fbs::networking::socket::room;
namespace user = fbs::networking::socket::user;
namespace world = fbs::networking::socket::world;
using Loopback::Call;

struct Directories : SessionFixture {
  Directories() {
    // Captures a copy of the shared pointer instead of the fixture, so a late answer still has a
    // counter to write to.
    server.Answer([count = count](Call& call, const room::GetDirectoryRequest&) {
      ++*count;
      return room::CreateGetDirectoryResponse(call.out);
    });
    server.Answer([](Call& call, const user::GetInventoryRequest&) { return user::CreateGetInventoryResponse(call.out); });
  }
  void Ask(DirectoryQuery query, bool forceRefresh = false) {
    // Tests compare the number of requests right after Ask, so they rely on Do having finished the
    // task when it returns.
    modules.Do([=]() -> Task<> { co_await RoomDirectoryManager::Instance()->GetDirectoryAsync(query, forceRefresh); });
  }
  static flatbuffers::Offset<fbs::world::WorldInfo> World(Call& call, std::string_view id) {
    auto address = fbs::room::CreateRoomAddress(call.out, call.Text(id), fbs::room::RoomType::ThreeD);
    // The address is written before the world that refers to it, since FlatBuffers needs children
    // finished first.
    return fbs::world::CreateWorldInfo(call.out, address);
  }

  LoadedModules<DescriptorManager, BackpackManager, InventoryManager, RoomDirectoryManager, WorldDirectoryManager>
      modules{frames};
  const Ref<std::atomic<int>> count = std::make_shared<std::atomic<int>>(0);  // the server's, which ends last
  std::atomic<int>& requests = *count;
};

}  // namespace

TEST_F(Directories, TravelPageIsThereAtOnce) {
  Begin();
  EXPECT_TRUE(frames.RunUntil([&] { return requests == 1; }));
  Ask({});
  Ask({.SearchQuery = ""});  // nothing is searched for
  EXPECT_EQ(requests, 1);
  // Filters belong to what a cached answer is found by, so this is sent even though the plain page
  // is known.
  Ask({.Filters = {"event"}});
  EXPECT_EQ(requests, 2);
  // The same word as a search and as a filter is kept apart: the count goes from 2 to 3, and
  // asking again leaves it there.
  Ask({.SearchQuery = "event"});  // is another question
  EXPECT_EQ(requests, 3);
  Ask({.SearchQuery = "event"});
  EXPECT_EQ(requests, 3);
  LoseConnection();
  session->Reconnect();  // what is known outlives the connection, but not for ever
  EXPECT_TRUE(Until("restored"));
  EXPECT_EQ(requests, 3);
  Ask({.SearchQuery = "event"});
  // The first use after the connection came back asks anew, although the same question was
  // answered from the cache before it was lost.
  EXPECT_EQ(requests, 4);
  // Forcing passes over the cached answer, and another placement is another question, so both are
  // sent and 4 becomes 6.
  Ask({.SearchQuery = "event"}, true);
  Ask({.Placement = RoomDirectoryPlacement::Discover});
  EXPECT_EQ(requests, 6);
  session->Logout();
  Begin();
  EXPECT_TRUE(frames.RunUntil([&] { return requests == 7; }));  // nobody sees what another user searched for
}

// Links may have nothing else.
TEST_F(Directories, RoomsAreFoundByCodeName) {
  server.Answer([](Call& call, const room::GetRoomProfileRequest& request) {
    // The id arrives as an empty string, not as an absent field, beside the code name that does
    // the finding.
    EXPECT_EQ(request.room_id()->str(), "");
    const auto address = fbs::room::CreateRoomAddress(call.out, call.Text("7"));
    // Strings must be written before the info builder opens its table.
    const auto name = call.Text("The " + request.code_name()->str()), language = call.Text("en");
    fbs::room::RoomInfoBuilder info(call.out);
    info.add_name(name);
    info.add_address(address);
    info.add_content_language(language);
    return room::CreateGetRoomProfileResponse(call.out, fbs::room::CreateRoomProfile(call.out, info.Finish()));
  });
  Begin();
  modules.Do([]() -> Task<> {
    const auto profile = co_await RoomProfileManager::GetRoomProfileAsync("", "attic");
    EXPECT_EQ(profile->RoomInfo->Name, "The attic");
    // The id comes from the address inside the info, since the profile is written without any
    // other.
    EXPECT_EQ(profile->RoomInfo->Id, "7");
  });
}

TEST_F(Directories, StarsAreGivenAndTakenAway) {
  // Shared with the answer, so the test can look at what the server has stored.
  auto stars = std::make_shared<std::set<std::string>>();
  server.Answer([stars](Call& call, const user::SetObjectFavoriteRequest& request) {
    if (request.unfavorite()) stars->erase(request.object_id()->str());
    else stars->insert(request.object_id()->str());
    return user::CreateSetObjectFavoriteResponse(call.out);
  });
  Begin();
  auto give = [&](bool star) {
    modules.Do([star]() -> Task<> {
      // The caller says whether there shall be a star, while the request carries the opposite,
      // unfavorite: true has to arrive as an insertion and false as a removal.
      co_await WorldDirectoryManager::Instance()->FavoriteObjectAsync("roof", user::ObjectFavoriteType::Room, star);
    });
    return stars->contains("roof");
  };
  EXPECT_TRUE(give(true));
  EXPECT_FALSE(give(false));
}

TEST_F(Directories, RoomsInWorldsBeginWithTheFirst) {
  server.Answer([](Call& call, const room::iso::GetUserRoomsRequest& request) {
    // Puts the user and the page into the id, so that "ann's 0" proves that page 0 goes out as 0
    // and is not shifted to begin at 1.
    const std::vector worlds{World(call, fmt::format("{}'s {}", request.user_id()->str(), request.page()))};
    return room::iso::CreateGetUserRoomsResponse(call.out, call.out.CreateVector(worlds), true);
  });
  Begin();
  modules.Do([]() -> Task<> {
    const auto rooms = co_await RoomDirectoryManager::GetUserRoomsAsync("ann", 0);
    EXPECT_EQ(rooms.Worlds.at(0)->Id, "ann's 0");
    EXPECT_TRUE(rooms.HasMore);
  });
}

TEST_F(Directories, RoomsAreRentedOnce) {
  server.Answer([](Call& call, const world::CreateOwnedRoomRequest& request) {
    auto id = request.world_id()->str();
    // Lets a single fixture answer both ways: "w" is rented out, "full" is refused with a message
    // that must reach the caller unchanged.
    if (id == "full") throw Loopback::Refusal{"There is no room"};
    return world::CreateCreateOwnedRoomResponse(call.out, World(call, id));
  });
  int created = 0;
  auto listening = Signal::AddListener<Signals::OwnedRoomCreated>([&](auto&) { ++created; });
  Begin();
  auto& inventory = *InventoryManager::Instance();
  const auto gold = [&] { return inventory.GetItemCount(ItemKey::Make({.Amount = 0})); };
  // Measured before renting, as only the difference matters and not what the account starts with.
  const int wealth = gold();
  auto rent = [](std::string id) -> Task<> {
    auto room = co_await WorldDirectoryManager::Instance()->CreateOwnedRoomAsync(
        {.WorldId = id, .Title = "Mine", .Language = "en", .Price = 300});
    EXPECT_EQ(room->Id, id);
  };
  // Starts the rent without waiting for it. One frame lets it get under way before it is
  // cancelled, so the second call for the same world meets a purchase already begun.
  auto page = Async::Run([&] { return rent("w"); });
  frames.Run();
  page->Cancel();  // it has gone, and the user taps again elsewhere
  modules.Do([&] { return rent("w"); });
  // Two calls end in one OwnedRoomCreated and one payment of 300.
  EXPECT_EQ(created, 1);
  EXPECT_EQ(gold(), wealth - 300);
  // A refusal must surface as an Error and cost nothing, so the gold stays where the first rent
  // left it.
  modules.Do([&]() -> Task<> {
    try {
      co_await rent("full");
      ADD_FAILURE();
    } catch (const Error& error) {
      EXPECT_EQ(error.Message(), "There is no room");
    }
  });
  EXPECT_EQ(gold(), wealth - 300);
}

TEST_F(Directories, WhoGotNoAnswerDoesNotPayTwice) {
  std::atomic<int> made = 0;
  // Writes the world as rented by the user just now. Access, owned room and address are finished
  // one after the other before the info that holds them, because tables cannot be built inside
  // each other.
  auto write = [](Call& call) {
    const auto now = int32_t(std::chrono::system_clock::to_time_t(std::chrono::system_clock::now()));
    const auto access = fbs::world::CreateOwnedRoomAccess(call.out, true);
    fbs::world::OwnedRoomBuilder room(call.out);
    room.add_access(access);
    room.add_created_at(now);
    const auto owned = room.Finish();
    const auto address = fbs::room::CreateRoomAddress(call.out, call.Text("w"), fbs::room::RoomType::ThreeD);
    fbs::world::WorldInfoBuilder info(call.out);
    info.add_room_address(address);
    info.add_owned_room(owned);
    return info.Finish();
  };
  server.Answer([&](Call& call, const world::CreateOwnedRoomRequest&) {
    ++made;
    return world::CreateCreateOwnedRoomResponse(call.out, write(call));
  });
  // Lists the room as already rented. This is how the second attempt can learn that the first one
  // succeeded, without asking for another room.
  server.Answer([&](Call& call, const room::GetDirectorySectionRequest&) {
    const std::vector rented{fbs::room::directory::CreateDirectoryEntry(call.out, 0, write(call))};
    return room::CreateGetDirectorySectionResponse(call.out, call.out.CreateVector(rented));
  });
  Begin();
  const auto gold = [] { return InventoryManager::Instance()->GetItemCount(ItemKey::Make({.Amount = 0})); };
  const int64_t wealth = gold();
  std::string log;
  auto rent = [&]() -> Task<> {
    try {
      auto& worlds = *WorldDirectoryManager::Instance();
      log += (co_await worlds.CreateOwnedRoomAsync({.WorldId = "w", .Price = 300}))->Id;
    } catch (const NoAnswerException&) {
      log += "? ";
    }
  };
  // The server makes the room, but the caller gets NoAnswerException, and nothing is taken from
  // the gold while the outcome is unknown.
  LoseAnswer(rent, made);
  EXPECT_EQ(gold(), wealth);
  // Finds the room that was made: the log grows from "? " to "? w", made stays at 1, and the 300
  // are paid now, once.
  modules.Do(rent);
  EXPECT_EQ(log, "? w");
  EXPECT_EQ(made, 1);
  EXPECT_EQ(gold(), wealth - 300);
}

TEST_F(Directories, WhoGotNoAnswerWritesOneReview) {
  std::atomic<int> written = 0, changed = 0;
  server.Answer([&](Call& call, const world::ReviewWorldRequest&) {
    ++written;
    return world::CreateReviewWorldResponse(call.out);
  });
  server.Answer([&](Call& call, const world::GetWorldProfileRequest&) {
    const auto info = World(call, "w");
    const auto review = call.Text("mine");
    fbs::world::WorldProfileBuilder profile(call.out);
    profile.add_info(info);
    // The id of a review in the profile tells the client that its unanswered one has arrived, so
    // the next text has to go out as an edit.
    profile.add_review_id(review);
    return world::CreateGetWorldProfileResponse(call.out, profile.Finish());
  });
  server.Answer([&](Call& call, const world::EditWorldReviewRequest& request) {
    // Counts only an edit that has both the right review and the new text; the bool adds 1 or 0.
    changed += request.review_id()->str() == "mine" && request.content()->str() == "Lovely, after all";
    return world::CreateEditWorldReviewResponse(call.out);
  });
  Begin();
  auto review = [](std::string text) -> Task<> {
    try {
      co_await WorldDirectoryManager::Instance()->ReviewWorldAsync("w", text, false);
    } catch (const NoAnswerException&) {
    }
  };
  // The first text is written without an answer. The second call then edits it, so written stays
  // at 1 and changed becomes 1.
  LoseAnswer([&] { return review("Lovely"); }, written);
  modules.Do([&] { return review("Lovely, after all"); });
  EXPECT_EQ(written, 1);
  EXPECT_EQ(changed, 1);
}

TEST_F(Directories, RoomsAreRenewedOnce) {
  Begin();
  EXPECT_TRUE(frames.RunUntil([&] { return requests == 1; }));  // or the answer finds no test any more
  auto profile = std::make_shared<WorldProfile>();
  profile->Info = std::make_shared<WorldInfo>();
  // The room already renews itself, so renewing it by hand has nothing left to do or to charge.
  profile->Info->OwnedRoom = std::make_shared<OwnedRoom>(OwnedRoom{.Id = "1", .WillAutoRenew = true});
  profile->OwnedRoomPrice = 300;
  const auto gold = [] { return InventoryManager::Instance()->GetItemCount(ItemKey::Make({.Amount = 0})); };
  const int64_t wealth = gold();
  modules.Do([&]() -> Task<> {  // nobody is asked
    // Compares pointers: the very info that was passed in comes back, not an equal one. The price
    // of 300 must not be taken either.
    EXPECT_EQ(co_await WorldDirectoryManager::Instance()->RenewOwnedRoomAsync(profile), profile->Info);
  });
  EXPECT_EQ(gold(), wealth);
}

}  // namespace Vaziza
