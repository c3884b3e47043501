#include "events/DonateResult.h"

#include "items/GameItem.h"
#include "net/WireRead.h"
#include "world2d/Room2D.h"
#include "world2d/characters/Avatar2D.h"

namespace Vaziza {

using VirtualWorld::Avatar2D;

namespace {

std::vector<Ref<GameItem>> ReadRewards(const flatbuffers::Vector<flatbuffers::Offset<fbs::item::GameItem>>* tables) {
  std::vector<Ref<GameItem>> rewards;
  for (auto* table : Entries(tables)) rewards.push_back(GameItem::Read(*table));
  return rewards;
}

Engine::Handle<Avatar2D> Meet(const fbs::avatar::Avatar* record) {  // who may be there already
  auto* room = dynamic_cast<VirtualWorld::Room2D*>(VirtualWorld::Room::Current());
  if (!room || !record) return {};
  auto* known = Avatar2D::TryGet(*room, record->user_id());
  return Engine::Handle(known ? known : &Avatar2D::Instantiate(*room, *record));
}

}  // namespace

DonateResult DonateResult::Read(const fbs::networking::socket::events::donate::DonateResponse& table) {
  return {.ActionRewards = ReadRewards(table.action_rewards()),
          .TicketsWon = table.tickets_won(),
          .Tickets = table.tickets(),
          .RanksAdvanced = table.ranks_advanced(),
          .Rank = table.rank(),
          .NextOrder = Events::DonateOrder::Read(table.next_order()),
          .BonusBotNextOrder = Events::DonateOrder::Read(table.bonus_bot_next_order()),
          .BonusBot = Meet(table.bonus_bot()),
          .NextBot = Meet(table.next_bot())};
}

ScavengeResult ScavengeResult::Read(const fbs::networking::socket::events::donate::ScavengeResponse& table) {
  return {ReadRewards(table.rewards())};
}

}  // namespace Vaziza
