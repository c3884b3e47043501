#pragma once
#include "loopback/server/Server.h"

namespace Vaziza::Loopback {

// How somebody wants to come into a room.
struct Entry {
  std::string password{}, invite{};
  bool isByTeleporter = false;
  bool isOverride = false;  // an administrator, who has been told that it is closed
  bool mayWatch = false;    // if there is no room for them
  bool isHidden = false;    // they want nothing but to watch, and nobody to know

  static Entry Of(const auto& request) {
    Entry entry{.password = flatbuffers::GetString(request.password()),
                .invite = flatbuffers::GetString(request.experience_invite_id()),
                .isOverride = request.admin_access_override()};
    if constexpr (requires { request.destination_id(); }) entry.isByTeleporter = request.destination_id();
    if constexpr (requires { request.connection_type(); }) {
      using enum fbs::networking::socket::room::ConnectRoomType;
      entry.mayWatch = request.connection_type() != Player;
      entry.isHidden = request.connection_type() == Spectator;
    }
    return entry;
  }
};

Refusal Closed(std::string reason);  // trying again would not help
void AskPassword(const std::string& password, const Entry& entry);  // refuses whoever doesn't know it

// Rooms that exist only to be closed. Each has the name of what it does: "full", "password", "private", "adult",
// "unavailable", "outdated", "gone", "rich". True if there is one, and it has let the user in.
bool EnterClosedRoom(const fbs::networking::socket::room::ConnectRoomRequest& request);

}  // namespace Vaziza::Loopback
