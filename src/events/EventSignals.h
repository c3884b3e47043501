#pragma once
#include "core/signals/Types.h"
#include "events/DonateOrder.h"

// What happens in the room of a running event. Whoever shows it calls OnToastComplete when that is over.
namespace Vaziza::Events {

struct PrankOccurring {
  std::string UserId;
  std::function<void()> OnToastComplete{};
};
struct ScavengeOccurring {
  std::string UserId;
  std::function<void()> OnToastComplete{};
};
struct DonateOccurring {
  DonateTrack Track{};
  std::function<void()> OnToastComplete{};
};
struct EventPopupShown {};  // over the room
struct EventPopupHidden {};
struct DonateInfoUpdated {  // somebody asks for something else now
  DonateTrack Track{};
  Engine::Handle<VirtualWorld::Avatar2D> Avatar;
  Ref<const DonateOrder> Order;
};

}  // namespace Vaziza::Events
