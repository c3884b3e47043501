#pragma once
#include "loopback/Server.h"

namespace Vaziza::Loopback {

// Who may come into a room: throws a Refusal for all others.
struct Door {
  std::string ownerId{}, access = "Everyone", password{};
  int places = 0;  // 0: enough for all
  std::set<std::string> banned{};

  void LetIn(const Account& account, const fbs::networking::socket::room::ConnectRoomRequest& request, int people) const;
};

Refusal Closed(std::string reason);  // trying again would not help

// Rooms that exist only to be closed. Each has the name of what it does: "full", "password", "private", "adult",
// "unavailable", "outdated", "gone", "rich". True if there is one, and it has let the user in.
bool EnterClosedRoom(const fbs::networking::socket::room::ConnectRoomRequest& request);

}  // namespace Vaziza::Loopback
