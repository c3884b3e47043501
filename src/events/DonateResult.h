#pragma once
#include "core/signals/Types.h"
#include "engine/Handle.h"
#include "events/DonateOrder.h"

namespace Vaziza {

class GameItem;

// What came of giving something to a bot, and who asks for what from then on, in the room in which the user is.
struct DonateResult {
  std::vector<Ref<GameItem>> ActionRewards{};
  int64_t TicketsWon = 0, Tickets = 0;  // and in all
  int32_t RanksAdvanced = 0, Rank = 0;
  Ref<const Events::DonateOrder> NextOrder{}, BonusBotNextOrder{};
  Engine::Handle<VirtualWorld::Avatar2D> BonusBot{}, NextBot{};

  static DonateResult Read(const fbs::networking::socket::events::donate::DonateResponse& table);
};

struct ScavengeResult {
  std::vector<Ref<GameItem>> Rewards{};

  static ScavengeResult Read(const fbs::networking::socket::events::donate::ScavengeResponse& table);
};

}  // namespace Vaziza
