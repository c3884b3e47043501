#pragma once
#include "core/signals/Types.h"
#include "engine/Handle.h"
#include "events/DonateOrder.h"

namespace Vaziza {
class Outfit;
}

namespace Vaziza::Events {

struct EventTheme;

struct EventThemeUpdated {  // another one runs, or something about it has changed
  Ref<const EventTheme> Theme;  // none: nothing runs
};
struct EventInfoUpdated {};  // what there is to read about the event has come
struct SuperBoostActivated {};
struct EventRewardsReceived {  // by itself; they are in the inventory by now
  std::vector<Ref<const GameItem>> Rewards;
  int32_t ParticipationTickets = 0;
  std::string Title{};
};
struct OutfitForStyleEventSaved {  // in the closet: it takes part from now on
  Ref<const Vaziza::Outfit> Outfit;
};

}  // namespace Vaziza::Events

// What happens in the room of a running event. Whoever shows it calls OnToastComplete when that is over.
namespace Vaziza::Events {

struct EventRoomUpdated {};  // the user has come into the event's room, or it is over
struct PrankOccurring {
  std::string UserId;
  std::function<void()> OnToastComplete{};
};
struct ScavengeOccurring {
  std::string UserId;
  std::function<void()> OnToastComplete{};
  std::vector<Ref<const GameItem>> Rewards{};
};
struct DonateOccurring {
  DonateTrack Track{};
  std::function<void()> OnToastComplete{};
};
struct BonusOrderExpired {};  // nobody asks for it any more
struct EventPopupShown {};  // over the room
struct EventPopupHidden {};
struct DonateInfoUpdated {  // somebody asks for something else now
  DonateTrack Track{};
  Engine::Handle<VirtualWorld::Avatar2D> Avatar;
  Ref<const DonateOrder> Order;
};

}  // namespace Vaziza::Events
