/*
 * Tries that a town comes back from its file as it was left. A Start runs a server and a town over
 * one file; requests change something, the Start goes, and another over the same file is asked
 * what it sees. Other tests use Memory alone, with files that are cut, altered or can't be
 * written. Where time matters, a clock set by hand takes the place of the real one once the server
 * has started. Only one Start at a time has the file open.
 */
#include "loopback/server/Memory.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <csignal>
#include <fstream>

#include "base/Clock.h"
#include "engine/RawPeer.h"
#include "engine/net/WebSocketStream.h"
#include "loopback/town/Town.h"
#include "support/TemporaryFolder.h"

namespace Vaziza::Loopback {

namespace feed = fbs::networking::socket::feed;
namespace inbox = fbs::networking::socket::inbox;
namespace events = fbs::networking::socket::events;
namespace room = fbs::networking::socket::room;
namespace season = fbs::networking::socket::user::season;
namespace shop = fbs::networking::socket::shop;
namespace user = fbs::networking::socket::user;
namespace world = fbs::networking::socket::world;

namespace {

// A server as ./run starts it.
struct Start {
  // The order matters: Began is read before the memory is given away and before the town is built,
  // and Remember comes last, when the accounts and the town are there for what it brings back.
  Start(const std::filesystem::path& file, uint16_t port) : server(port) {
    server.AddAccount("ada", "ada");
    server.AddAccount("ben", "ben");
    auto memory = std::make_unique<Memory>(file);
    JsonTables::BeginAt(memory->Began());
    town.emplace(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
    server.Remember(std::move(memory));
  }
  ~Start() {
    // Nobody may be answered any more while the town goes, and the server outlives it.
    server.StopAnswering();
    town.reset();
  }
  // Goes by the present username, which has to exist: once ada has changed hers, "ada" finds
  // nobody.
  Account& Find(std::string_view name) { return *server.FindAccount(&Account::username, name); }

  // What somebody sees of the town who looks everywhere.
  std::vector<std::string> Look(Account& who) {
    const auto event = Ask<events::GetEventInfoResponse>(who, [](Call& call) {
      return events::CreateGetEventInfoRequest(call.out, call.Text("hide-the-lamp"));
    });
    const auto* info = event->event_info();
    const auto likes = Ask<season::GetSeasonQuestResponse>(who, [](Call& call) {
      return season::CreateGetSeasonQuestRequest(call.out, call.Text("daily-5"));
    });
    // A failed comparison prints the place in this list, counted from 0. The first three are
    // picked out as text; most others are whole answers, compared byte by byte.
    return {fmt::format("{} likes", likes->quest()->progress_at()),
            fmt::format("{} tickets, place {}", info->current_tickets(), info->current_rank()),
            fmt::format("{}", fmt::join(Furniture(who) | std::views::values, " ")),
            server.Do(who, [](Call& call) { return feed::CreateGetTimelineRequest(call.out); }),
            server.Do(who, [](Call& call) { return inbox::CreateGetConversationsRequestV2(call.out); }),
            Books(who),
            server.Do(who, [](Call& call) { return user::CreateGetInventoryRequest(call.out, user::InventoryRequestType::Clothes); }),
            server.Do(who, [&](Call& call) { return user::CreateGetUserProfileRequest(call.out, call.Text(who.id)); })};
  }

  template <class Response>
  struct Answer {
    // Unlike a bare pointer, this keeps the bytes it reads from. What is reached through it holds
    // as long as the Answer does, for a temporary one until the end of the statement.
    std::string payload;
    const Response* operator->() const {
      const auto* content = flatbuffers::GetRoot<typename SourceOf<Response>::Content>(payload.data());
      return static_cast<const Response*>(content->content());
    }
  };
  template <class Response, class F>
  Answer<Response> Ask(Account& who, F write) {
    // Nothing checks for an empty answer here, so this is for requests that are not refused.
    return {server.Do(who, write)};
  }

  // The states of what stands in a room of the town, by its ids.
  std::map<std::string, std::string> Furniture(Account& visitor) {
    const auto answer = Ask<room::iso::ConnectRoomResponse>(visitor, [](Call& call) {
      // Made before the builder, since no string can be added while a table is open.
      const auto name = call.Text("housewarming");
      room::ConnectRoomRequestBuilder request(call.out);
      request.add_room_id(name);
      return request.Finish();
    });
    std::map<std::string, std::string> states;
    for (auto* piece : *answer->room()->furniture()) {
      // Pieces without a state are left out, so the ids in the map are of those that have one.
      if (piece->render_state()) states[piece->id()->str()] = flatbuffers::GetString(piece->render_state()->state());
    }
    return states;
  }

  static std::string Books(const Account& who) {
    std::string text;
    for (auto& [key, stack] : who.owns) text += fmt::format("{}: {}, {}\n", key, stack.goods.amount, stack.inUse);
    return text;
  }

  Server server;
  std::optional<Town> town;
};

flatbuffers::Offset<inbox::CreateConversationRequest> WriteLetter(Call& call, const Account& to, std::string_view text) {
  const auto members = call.out.CreateVectorOfStrings({to.id});
  const auto words = call.Text(text);
  inbox::CreateConversationRequestBuilder request(call.out);
  request.add_member_ids(members);
  request.add_message_content(words);
  return request.Finish();
}

}  // namespace

// Whatever was answered is there again, just as it was, also if the server was killed while it wrote.
TEST(Memory, TheTownIsAsOneLeftIt) {
  const TemporaryFolder folder;
  const auto file = folder.path / "town";
  uint16_t port = 0;
  std::vector<std::string> before;
  std::optional<PastClock> still;  // the town goes on while one looks
  {
    Start first(file, 0);
    // The first server takes whatever port is free, and the later ones take the same. Addresses in
    // the answers name it, and would differ otherwise.
    port = first.server.Port();
    auto &ada = first.Find("ada"), &ben = first.Find("ben");
    // An empty answer would mean that the request was refused, and there would be nothing to
    // remember.
    auto expect = [&](auto write) { EXPECT_FALSE(first.server.Do(ada, write).empty()); };
    expect([](Call& call) {
      const auto caption = call.Text("Mine");
      feed::CreatePostRequestV2Builder request(call.out);
      request.add_caption(caption);
      return request.Finish();
    });
    expect([&](Call& call) { return feed::CreateFollowUserRequest(call.out, call.Text(ben.id), true); });
    expect([&](Call& call) { return feed::CreateLikePostRequest(call.out, call.Text(first.town->NewestPost()), true); });
    expect([&](Call& call) { return WriteLetter(call, ben, "Are you there tomorrow?"); });
    for (auto name : {"ada_2", "ada_3"}) {  // the second change costs gold
      expect([&](Call& call) {
        const auto price = fbs::item::CreateCurrencyCost(call.out);
        return user::CreateChangeUsernameRequest(call.out, call.Text(name), price);
      });
    }
    const auto shirt = std::ranges::find(ada.owns | std::views::values, Goods::Type::Clothing, [](auto& each) { return each.goods.type; });
    // A copy of the id, for the requests below change what ada owns.
    const auto worn = (*shirt).goods.id;
    for (const bool isWorn : {true, false}) {  // in another style, and taken off
      expect([&](Call& call) {
        std::vector<flatbuffers::Offset<fbs::clothing::ClothingEntity>> clothes;
        // The second round sends an empty list, so the shirt is off in the end, but its style was
        // changed.
        if (isWorn) clothes.push_back(fbs::clothing::CreateClothingEntity(call.out, call.Text(worn), 0, 3, false, 0, 1));
        return user::CreateSetUserOutfitRequest(call.out, fbs::clothing::CreateClothingEntityList(call.out, call.out.CreateVector(clothes)));
      });
    }
    first.town->BeginEvent("prank");
    expect([&](Call& call) {
      const auto event = call.Text("hide-the-lamp");
      return events::prank::CreatePrankRequest(call.out, event, call.Text(ben.id));
    });
    const auto furniture = first.Furniture(ada);
    for (auto& id : furniture | std::views::keys) {
      expect([&](Call& call) {
        const auto place = call.Text(first.town->RoomOf(ada));
        return room::iso::CreateFurnitureUseRequest(call.out, place, call.Text(id));
      });
    }
    // Something must have changed by use, or finding the same states later would prove nothing.
    EXPECT_NE(first.Furniture(ada), furniture);
    const auto now = Clock::Current().UtcNow();
    // Lives until the end of the test, so the later servers are looked at in the same moment as
    // the first.
    still.emplace().now = now;
    before = first.Look(ada);
  }
  // What a kill in the middle of writing may leave behind the last whole entry.
  std::ofstream(file, std::ios::app | std::ios::binary) << std::string(64, '\0') << "half an entry";
  // Twice, because the second start reads the file as the first has left it after finding the
  // damage.
  for (int i = 0; i < 2; ++i) {
    Start again(file, port);
    const auto after = again.Look(again.Find("ada_3"));
    // Compared within EXPECT_TRUE, so that a failure prints the number of the part and not two
    // long binary answers.
    for (size_t part = 0; part < before.size(); ++part) EXPECT_TRUE(after[part] == before[part]) << part;
  }
}

TEST(Memory, CallsStayInTheirConversationAsOver) {
  const TemporaryFolder folder;
  const auto file = folder.path / "town";
  std::string id;
  {
    Start first(file, 0);
    auto& ada = first.Find("ada");
    const auto letter = first.Ask<inbox::CreateConversationResponse>(
        ada, [&](Call& call) { return WriteLetter(call, first.Find("ben"), "Can you hear me?"); });
    const auto made = first.Ask<inbox::CreateVoiceCallResponse>(ada, [&](Call& call) {
      const auto conversation = call.Text(letter->conversation()->id()->str());
      return inbox::CreateCreateVoiceCallRequest(call.out, fbs::inbox::VoiceCallType::Conversation, conversation);
    });
    id = made->call()->id()->str();
    // Ada is alone in the call, so it is over when she leaves.
    EXPECT_FALSE(first.server.Do(ada, [&](Call& call) { return inbox::CreateLeaveVoiceCallRequest(call.out, call.Text(id)); }).empty());
  }
  Start again(file, 0);
  auto& ben = again.Find("ben");
  const auto conversations = again.Ask<inbox::GetConversationsResponse>(
      ben, [](Call& call) { return inbox::CreateGetConversationsRequestV2(call.out); });
  EXPECT_TRUE(std::ranges::any_of(*conversations->conversations(), [&](auto* each) {
    const auto* last = each->last_message();
    // The message about the call must still name it, while the conversation no longer has it as
    // one that goes on.
    return last && flatbuffers::GetString(last->call_id()) == id && flatbuffers::GetString(each->active_voice_call_id()).empty();
  }));
  const auto found = again.Ask<inbox::GetVoiceCallResponse>(
      ben, [&](Call& call) { return inbox::CreateGetVoiceCallRequest(call.out, call.Text(id)); });
  EXPECT_TRUE(found->call()->ended_at());
}

TEST(Memory, ADamagedFileLosesOnlyWhatIsDamaged) {
  const TemporaryFolder folder;
  const auto file = folder.path / "town";
  // Opens the file anew each time, which also repairs it where it is damaged.
  auto entries = [&] {
    std::vector<std::string> names;
    for (auto& entry : Memory(file).TakeEntries()) names.push_back(entry.name);
    return names;
  };
  Clock::Utc began;
  {
    Memory memory(file);
    began = memory.Began();
    // In microseconds: 1,800 seconds. The third entry, a million times later, is at 1,800,000,000
    // seconds, in 2027. Such a leap between two entries must not pass for damage.
    constexpr int64_t halfAnHour = 1'800'000'000;  // into 1970, as clocks begin that have lost the time
    memory.Add({.name = "one"});
    memory.Add({.at = halfAnHour, .name = "two"});
    memory.Add({.at = halfAnHour * 1'000'000, .name = "three"});
  }
  // Read after the block, when the memory is gone and its entries are in the file.
  const auto whole = ReadFile(file);
  // Three bytes less cost the last entry alone. "owt" is as long as "two", so the entry behind it
  // stays in its place and is found. Without its first four bytes the file still gives up all
  // three, and something else entirely gives none.
  const struct {
    std::string bytes;
    std::vector<std::string> left;
  } cases[] = {
      {whole.substr(0, whole.size() - 3), {"one", "two"}},       // the server was killed while it wrote
      {whole + std::string(64, '\0'), {"one", "two", "three"}},  // a loss of power
      {Replace(whole, "two", "owt"), {"one", "three"}},
      {whole.substr(4), {"one", "two", "three"}},
      {"something else", {}},
  };
  int kept = 0;  // as they were, beside the new one
  for (auto& [bytes, left] : cases) {
    WriteFile(file, bytes);
    // The second round finds the repaired file, which has to give the same entries.
    for (int start = 0; start < 2; ++start) EXPECT_EQ(entries(), left);
    if (!left.empty()) EXPECT_EQ(Memory(file).Began(), began) << "what was there already has other ids";
    // The bytes as they were are put aside under the next number, from 1 to 5 over the five cases.
    // That the following number is free shows that the later openings put nothing aside.
    EXPECT_EQ(ReadFile(folder.path / fmt::format("town.unreadable-{}", ++kept)), bytes);
    EXPECT_FALSE(exists(folder.path / fmt::format("town.unreadable-{}", kept + 1)));
  }
}

TEST(Memory, WhatTheDiskDoesNotTakeWaits) {
  const TemporaryFolder folder;
  const auto inTheWay = folder.path / "below";
  // A file where the folder should be, so nothing can be written below it.
  WriteFile(inTheWay, "");
  {
    Memory memory(inTheWay / "town");
    memory.Add({.name = "one"});
    // The entry stays in the memory when saving fails. Once the way is free the folder is made,
    // and both entries go into the file in their order.
    EXPECT_FALSE(memory.Save());
    remove(inTheWay);
    memory.Add({.name = "two"});
    EXPECT_TRUE(memory.Save());
  }
  const auto entries = Memory(inTheWay / "town").TakeEntries();
  ASSERT_EQ(entries.size(), 2u);
  EXPECT_EQ(entries[0].name + entries[1].name, "onetwo");
}

TEST(Memory, AFullDiskTakesNothingFromADamagedFile) {
  const TemporaryFolder folder;
  const auto file = folder.path / "town";
  // Each entry has a Memory of its own, which has written it by the time it is gone.
  for (auto name : {"one", "two"}) Memory(file).Add({.name = name});
  const auto damaged = "damage" + ReadFile(file);
  WriteFile(file, damaged);
  // Writing beyond the limit raises this signal, which would end the program. Ignored, it leaves a
  // write that fails, much as on a full disk.
  std::signal(SIGXFSZ, SIG_IGN);
  rlimit usual{};
  getrlimit(RLIMIT_FSIZE, &usual);
  // Half the size, so the damaged bytes can't be put aside whole.
  const rlimit full{damaged.size() / 2, usual.rlim_max};
  setrlimit(RLIMIT_FSIZE, &full);
  // Both entries are read all the same, but the file must not be replaced while no copy of it
  // could be kept.
  EXPECT_EQ(Memory(file).TakeEntries().size(), 2u);
  // The limit holds for the whole process, so it is lifted before anything else is written.
  setrlimit(RLIMIT_FSIZE, &usual);
  EXPECT_EQ(ReadFile(file), damaged);
}

TEST(Memory, KeepsNoPasswords) {
  const TemporaryFolder folder;
  const auto file = folder.path / "town";
  {
    Start first(file, 0);
    const auto answer = first.server.Do(first.Find("ada"), [](Call& call) {
      return user::CreateSetPasswordRequestV2(call.out, call.Text("lampshade"), call.Text("ada"));
    });
    EXPECT_FALSE(answer.empty());
  }
  std::ifstream in(file, std::ios::binary);
  // The new password may not stand in the file as plain letters, yet the next server has to know
  // it.
  EXPECT_FALSE(std::string(std::istreambuf_iterator<char>(in), {}).contains("lampshade"));
  Start again(file, 0);
  EXPECT_EQ(again.Find("ada").password, "lampshade");
}

// Whoever wants to leave may close the program meanwhile, and the server with it.
TEST(Memory, KnowsWhoIsLeaving) {
  using fbs::user::AccountDeletionState;
  const TemporaryFolder folder;
  const auto file = folder.path / "town";
  {
    Start first(file, 0);
    auto go = [&](AccountDeletionState state) {
      const auto answer = first.server.Do(first.Find("ben"), [&](Call& call) {
        const auto id = call.Text("any"), name = call.Text("ben");
        // Name and password are the same word, as for the accounts that Start adds.
        const auto login = fbs::networking::http::CreateLoginPassword(call.out, name, name).Union();
        return user::CreateUpdateAccountDeletionRequest(
            call.out, id, state, fbs::networking::http::AnyLoginType::LoginPassword, login);
      });
      EXPECT_FALSE(answer.empty());
    };
    // The two steps in the order in which they are asked for; the server that comes after has to
    // know of the second.
    go(AccountDeletionState::CredentialsVerified);
    go(AccountDeletionState::Started);
  }
  Start again(file, 0);
  const auto answer = again.Ask<user::GetAccountDeletionResponse>(
      again.Find("ben"), [](Call& call) { return user::CreateGetAccountDeletionRequest(call.out); });
  ASSERT_TRUE(answer->deletion());
  EXPECT_EQ(answer->deletion()->state(), AccountDeletionState::Started);
  EXPECT_GT(answer->deletion()->deleted_in(), 0u);
}

// Nothing begins anew because somebody comes back, but on the next day the shop has sales again.
TEST(Memory, SalesGoOn) {
  const TemporaryFolder folder;
  ManualClock clock;
  auto longest = [&] {
    // Each call is a new start over the same file. The clock is taken away before the Start ends,
    // as locals go in reverse order.
    Start start(folder.path / "town", 0);
    Clock::SetCurrent(&clock);  // the server had one of its own while it remembered
    const Connection end([] { Clock::SetCurrent(nullptr); });
    const auto answer = start.Ask<shop::GetIAPSalesResponse>(
        start.Find("ada"), [](Call& call) { return shop::CreateGetIAPSalesRequest(call.out); });
    int seconds = 0;
    // A sale without an end counts as 0 and so doesn't decide.
    for (auto* sale : *answer->sales()) seconds = std::max(seconds, sale->ends_in() ? sale->ends_in()->value() : 0);
    return seconds;
  };
  const int first = longest();
  clock.Advance(600);
  // The ten minutes between the starts are missing from what is left, so the sales were not begun
  // anew.
  EXPECT_EQ(longest(), first - 600);
  clock.Advance(24 * 3600);
  // As long as the first time, and not 600 seconds less, as it would be if one day's sales
  // followed the other's without a gap.
  EXPECT_EQ(longest(), first);
}

// How long somebody was where: they may say what they think of a place once they know it.
TEST(Memory, HoldsHowLongSomebodyStayed) {
  const TemporaryFolder folder;
  ManualClock clock;
  const auto stay = [&](Start& start) {
    return start.Ask<world::GetWorldProfileResponse>(start.Find("ada"), [](Call& call) {
      return world::CreateGetWorldProfileRequest(call.out, call.Text("corner-cafe"));
    })->profile()->time_spent();
  };
  uint64_t before = 0;
  {
    Start start(folder.path / "town", 0);
    Clock::SetCurrent(&clock);
    const Connection end([] { Clock::SetCurrent(nullptr); });
    before = stay(start);
    // Going to the second place ends the stay in the first.
    for (auto* place : {"corner-cafe", "housewarming"}) {
      start.server.Do(start.Find("ada"), [&](Call& call) { return room::CreateConnectRoomRequest(call.out, call.Text(place)); });
      clock.Advance(-60);
      EXPECT_GE(stay(start), before) << "also with a clock that is set back";
      clock.Advance(360);
    }
    // Of the 600 seconds that pass in all, the café gets those of the first round: -60 + 360 =
    // 300. The rest belongs to the other room.
    EXPECT_EQ(stay(start), before + 300);
  }
  Start again(folder.path / "town", 0);
  EXPECT_EQ(stay(again), before + 300);
}

// Clients of the last time may be back before a new server knows anybody. They try again, and stay signed in.
TEST(Memory, NobodyHasToSignInAgainWhoIsBackTooEarly) {
  Frames frames;
  // Without a Remember this server knows no accounts, as one that has only just begun.
  Server server;
  Engine::WebSocketStream client;
  // Cuts "http" off the address and puts "ws" in front of what is left, "://" and so on.
  Engine::Await(frames, client.Connect("ws" + server.Address("/session?userId=ada&udid=token").substr(4)));
  // The connection is made, and then ends without a message. The words behind the checks here tell
  // what it would mean if they failed.
  EXPECT_THROW(Engine::Await(frames, client.Receive()), Engine::WebSocketFailure) << "they are told to sign in";
  const Engine::HttpRequest film{.address = server.Address("/uploads/film"), .method = "PUT"};
  // 503 says that the service isn't there for now, so the upload may be tried again.
  EXPECT_EQ(Engine::Await(frames, Engine::HttpClient().Send(film)).status, 503) << "nobody would remember it";
  server.StopAnswering();
}

}  // namespace Vaziza::Loopback
