/*
 * Decides whether somebody may enter a room, and with which refusal they are turned away.
 * Door::LetIn checks a room's own rules in a fixed order, where the first that fails throws;
 * EnterClosedRoom gives certain codenames a set outcome each.
 */
#include "loopback/Doors.h"

namespace Vaziza::Loopback {

using fbs::networking::socket::room::ConnectRoomRequest;
using flatbuffers::GetString;

Refusal Closed(std::string reason) {
  // The rich form is built only when a Call is at hand, as it needs that call's buffer.
  return {.message = std::move(reason), .rich = [](Call& call) {
            const auto button = fbs::networking::CreateRichClientErrorButton(call.out, call.Text("OK"), 0, 0, 0, 0, true);
            return fbs::networking::CreateRichClientError(call.out, call.Text("You can’t come in"),
                                                          call.out.CreateVector(std::vector{button}));
          }};
}

void Door::LetIn(const Account& account, const ConnectRoomRequest& request, int people) const {
  // The owner passes every check below, even a full room. Without the test for an empty owner, an
  // account without an id would pass wherever there is no owner.
  if (!ownerId.empty() && account.id == ownerId) return;
  if (banned.contains(account.id)) throw Closed("You are banned from this room");
  // Asked before the access rules, so a wrong password is reported first even where nobody is let
  // in.
  if (!password.empty() && GetString(request.password()) != password) {
    throw Refusal{.message = "This room has a password", .needsPassword = true};
  }
  if (access == "OnlyMe") throw Closed("Nobody is let in at the moment");
  if (access == "ModsAndDesignersOnly") throw Closed("Only those who work here may come in");
  // Zero places means no limit. With 20 places, the 20th person enters while people is 19, and the
  // next is refused.
  if (places > 0 && people >= places) throw Refusal{"ERR_SERVER_FULL"};
}

// True means the codename was dealt with and entry is granted; false means it is none of these
// names.
bool EnterClosedRoom(const ConnectRoomRequest& request) {
  const auto name = GetString(request.codename());
  if (name == "slow") return true;
  if (name == "password") {
    Door{.password = "password"}.LetIn({}, request, 0);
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
