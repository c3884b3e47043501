#pragma once
#include "engine/ui/Event.h"

// What a page view tells.
namespace Vaziza::UI {

struct PageChanged : Engine::EventOf<PageChanged> {  // the current page is another
  static constexpr std::string_view Name = "PageChanged";
  int OldPage = 0, NewPage = 0;
};
struct PageReset : Engine::EventOf<PageReset> {  // the page that was asked for is the current one
  static constexpr std::string_view Name = "PageReset";
  int Page = 0;
};
struct PageDidChange : Engine::EventOf<PageDidChange> {  // the movement to it is over
  static constexpr std::string_view Name = "PageDidChange";
};

}  // namespace Vaziza::UI
