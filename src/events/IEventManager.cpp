/*
 * Names the type of an event for analytics: nothing when there is no event, "unknown" for a type
 * without a name here, such as studio events.
 */
#include "events/IEventManager.h"

namespace Vaziza::Events {

std::optional<std::string> AnalyticsName(fbs::events::AnyEvent type) {
  using enum fbs::events::AnyEvent;
  switch (type) {
    case NONE: return std::nullopt;
    case donate_DonateEvent: return "donate";
    case prank_PrankEvent: return "prank";
    case style_StyleEvent: return "style";
    default: return "unknown";
  }
}

}  // namespace Vaziza::Events
