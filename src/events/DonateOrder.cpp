/*
 * Reads what a bot asks for from the server's table into a shared record.
 */
#include "events/DonateOrder.h"

namespace Vaziza::Events {

Ref<const DonateOrder> DonateOrder::Read(const fbs::events::donate::DonateOrder* table) {
  if (!table) return nullptr;
  auto order = std::make_shared<DonateOrder>();
  order->CollectibleId = flatbuffers::GetString(table->collectible_id());
  order->Amount = table->amount();
  order->LuckyTokens = table->lucky_tokens();
  order->Tickets = table->tickets();
  order->Level = table->level();
  // Without an expiration ExpiresAt stays empty, and EventManager::AwaitBonusEnd then starts no
  // wait for the order.
  if (table->has_expiration()) order->ExpiresAt = Clock::Current().UtcNow() + std::chrono::seconds(table->expires_in());
  return order;
}

}  // namespace Vaziza::Events
