/*
 * Creates a room against a loopback server whose first answer gets lost, and checks that trying
 * again finds the room that was already made. The server counts creations, lists two rooms of the
 * same name and tells when each was created. The manager under test has to put these answers
 * together, and the log shows what every attempt came to.
 */
#include "net/NetworkExceptions.h"
#include "net/SessionFixture.h"
#include "rooms/RoomInfo.h"
#include "rooms/RoomProfile.h"
#include "screens/designer/RoomDesignManager.h"
#include "social/User.h"
#include "support/LoadedModules.h"

namespace Vaziza {

namespace room = fbs::networking::socket::room;
using Loopback::Call;

struct Designer : SessionFixture {
  LoadedModules<RoomDesignManager> modules{frames};
};

// The log reads "? new new ": the first attempt ends in NoAnswerException, the second returns the
// room made by the first, and the third really makes another.
TEST_F(Designer, WhoGotNoAnswerDoesNotMakeTheRoomTwice) {
  std::atomic<int> made = 0;
  auto write = [&](Call& call, const std::string& id) {
    const auto address = fbs::room::CreateRoomAddress(call.out, call.Text(id), fbs::room::RoomType::Iso);
    const auto name = call.Text("Attic"), language = call.Text("en");
    fbs::room::RoomInfoBuilder info(call.out);
    info.add_address(address);
    info.add_name(name);
    info.add_content_language(language);
    return info.Finish();
  };
  server.Answer([&](Call& call, const room::CreateRoomRequest&) {
    ++made;
    return room::CreateCreateRoomResponse(call.out, fbs::room::CreateRoomAddress(call.out, call.Text("new"), fbs::room::RoomType::Iso));
  });
  server.Answer([&](Call& call, const room::iso::GetRoomListRequest&) {
    const std::vector rooms{write(call, "old"), write(call, "new")};
    return room::iso::CreateGetRoomListResponse(call.out, call.out.CreateVector(rooms), 2);
  });
  const auto now = int32_t(std::chrono::system_clock::to_time_t(Clock::Current().UtcNow()));
  server.Answer([&, now](Call& call, const room::GetRoomProfileRequest& request) {
    const auto id = request.room_id()->str();
    const auto info = write(call, id);
    fbs::room::RoomProfileBuilder profile(call.out);
    profile.add_info(info);
    // Both rooms are called Attic, so the name can't tell them apart. The old one was created 3600
    // seconds earlier and must not be taken for the one whose answer was lost.
    profile.add_created_at(id == "new" ? now : now - 3600);
    return room::CreateGetRoomProfileResponse(call.out, profile.Finish());
  });
  Begin();
  User::SetLocal(User::Get("me", "me"));
  std::string log;
  const auto profile = RoomProfile::New("");
  profile->RoomInfo->Name = "Attic";
  auto create = [&]() -> Task<> {
    try {
      log += (co_await RoomDesignManager::Instance()->CreateRoomAsync(*profile, "", "")).Value + " ";
    } catch (const NoAnswerException&) {
      log += "? ";
    }
  };
  LoseAnswer(create, made);
  modules.Do(create);
  // Still 1 after the second attempt: its "new" came without a further CreateRoomRequest.
  EXPECT_EQ(made, 1);
  modules.Do(create);  // another one of that name
  EXPECT_EQ(log, "? new new ");
  EXPECT_EQ(made, 2);
  User::SetLocal(nullptr);
}

}  // namespace Vaziza
