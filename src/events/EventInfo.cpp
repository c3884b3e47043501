/*
 * Reads the description of an event and the user's standing in it from the server's table, and
 * formats tickets, ranks and boosts as text for display.
 */
#include "events/EventInfo.h"

#include "device/Palettes.h"
#include "l10n/Culture.h"
#include "rooms/RoomAddress.h"
#include "shop/ItemCollection.h"
#include "shop/ShopPageLink.h"
#include "social/StringExtensions.h"

namespace Vaziza::Events {

using Localization::Culture;

Ref<const EventInfo> EventInfo::Read(const fbs::events::EventInfo& table) {
  auto info = std::make_shared<EventInfo>();
  info->Title = flatbuffers::GetString(table.title());
  info->ImageUrl = flatbuffers::GetString(table.image_url());
  info->Description = flatbuffers::GetString(table.description());
  // The optional parts that are dereferenced for reading need a check first and otherwise stay
  // null. CrewChestCycle::Read below takes the pointer itself and handles a missing table.
  if (auto* address = table.address()) info->Address = std::make_shared<RoomAddress>(RoomAddress::Read(*address));
  if (auto* gacha = table.lucky_gacha()) info->LuckyGacha = Shop::ShopPageLink::Read(*gacha);
  if (auto* items = table.item_collection()) {
    info->ItemCollection = std::make_shared<Shop::ItemCollection>(Shop::ItemCollection::Read(*items));
  }
  info->CrewChestCycle = Events::CrewChestCycle::Read(table.crew_chest_cycle());
  info->CrewChestCycleStarted = table.crew_chest_next_cycle_started();
  info->CrewChestAction = flatbuffers::GetString(table.crew_chest_action());
  info->Tickets = table.current_tickets();
  info->Rank = table.current_rank();
  info->EntryTickets = table.current_entry_tickets();
  info->EntryRank = table.current_entry_rank();
  return info;
}

std::string FormatTickets(double tickets) {
  tickets = std::abs(tickets);
  // Rounding first sends halves away from zero: 2.5 gives 3, where the format alone would round to
  // the even 2.
  if (tickets < 1000) return fmt::format("{:.0f}", std::round(tickets));  // 999.6 is 1000, and no 1.00K
  const std::string_view suffixes = "KMB";
  size_t suffix = 0;
  // Stops at the last suffix however large the number is. 5e12 becomes 5e9 with K, 5e6 with M,
  // then 5000 with B, where no suffix is left.
  for (tickets /= 1000; tickets >= 1000 && suffix + 1 < suffixes.size(); tickets /= 1000) ++suffix;
  // Keeps about three digits: 1234 is 1.234 here and gets two decimals, 12345 gets one, 123456
  // none.
  const int decimals = tickets < 10 ? 2 : tickets < 100 ? 1 : 0;
  // Without separators between thousands: 5000B.
  if (decimals == 0) return fmt::format("{:.0f}{}", std::round(tickets), suffixes[suffix]);
  return Culture::Current().FormatNumber(tickets, decimals) + suffixes[suffix];
}

std::string FormatRank(int64_t rank) { return fmt::format("{}.", rank); }

std::string FormatBoostProgress(float current, float max, Color accent) {
  const auto& culture = Culture::Current();
  return fmt::format("{} / {}x", Boldened(Colored(culture.FormatNumber(current, 1) + "x", accent)),
                     culture.FormatNumber(max, 1));
}

// Only the maximum is shortened with a suffix; the current value keeps one decimal and is the only
// part with tags.
std::string FormatTicketsProgress(float current, float max) {
  const auto now = Culture::Current().FormatNumber(current, 1);
  return fmt::format("{} / {}", Boldened(Colored(now, UI::Accents::Secondary)), FormatTickets(max));
}

}  // namespace Vaziza::Events
