#pragma once
#include "loopback/server/Server.h"

namespace Vaziza::Loopback {

// What another server might send. All of it can be read, and little of it is what a client hopes for.
struct Nonsense {
  int missing = 0;  // one of so many fields that the schema lets a server leave out isn't there; 0: all are
  int odd = 0;      // one of so many values is one that nobody expects, or stands twice in its list
  int endless = 0;  // unless 0, there is always more to a list, and it is the same
  int late = 0;     // answers take up to so many seconds, and overtake each other
  int silent = 0;   // one of so many answers never comes
  int failing = 0;  // one of so many requests fails, those for files, too
  std::set<std::string> without = {};  // fields that are never there: "GameItem.descriptor", or "descriptor" of any
  unsigned seed = 1;
};
void Talk(Server& server, const Nonsense& nonsense);  // until told otherwise: Talk(server, {})

}  // namespace Vaziza::Loopback
