/*
 * Refuses or admits whoever asks for a room whose codename stands for one way of being closed.
 * EnterClosedRoom compares the codename and throws a Refusal for a closed case, two of them by way
 * of the helpers here. It returns true where such a room lets the user in and false for a name it
 * doesn't know.
 */
#include "loopback/town/Doors.h"

namespace Vaziza::Loopback {

using fbs::networking::socket::room::ConnectRoomRequest;
using flatbuffers::GetString;

// The button and the texts are written inside the lambda, because they belong in the buffer of the
// call being answered, which isn't known yet here.
Refusal Closed(std::string reason) {
  return {.message = std::move(reason), .rich = [](Call& call) {
            const auto button = fbs::networking::CreateRichClientErrorButton(call.out, call.Text("OK"));
            return fbs::networking::CreateRichClientError(call.out, call.Text("You can’t come in"),
                                                          call.out.CreateVector(std::vector{button}));
          }};
}

// With an empty password nobody is stopped; otherwise the one in the entry has to match exactly.
void AskPassword(const std::string& password, const Entry& entry) {
  if (!password.empty() && entry.password != password) throw Refusal{.message = "This room has a password", .needsPassword = true};
}

bool EnterClosedRoom(const ConnectRoomRequest& request) {
  const auto name = GetString(request.codename());
  if (name == "slow") return true;
  if (name == "password") {
    AskPassword("password", Entry::Of(request));
    return true;
  }
  if (name == "private") {
    if (!request.admin_access_override()) throw Refusal{.message = "This room is private", .needsAdminOverride = true};
    return true;
  }
  if (name == "adult") throw Refusal{.message = "This room is for adults", .isForAdults = true};
  if (name == "rich") throw Closed("The room has moved");
  const std::map<std::string_view, std::string> reasons = {{"full", "ERR_SERVER_FULL"},
                                                           {"unavailable", "ERR_SERVER_UNAVAILABLE"},
                                                           {"outdated", "ERR_WORLD_OUTDATED"},
                                                           {"ahead", "ERR_CLIENT_OUTDATED"},
                                                           {"gone", "ERR_WORLD_NOT_FOUND"}};
  if (const auto reason = reasons.find(name); reason != reasons.end()) throw Refusal{reason->second};
  return false;
}

}  // namespace Vaziza::Loopback
