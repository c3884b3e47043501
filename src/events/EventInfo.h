#pragma once
#include "events/CrewChestCycle.h"

namespace Vaziza {
struct RoomAddress;
namespace Shop {
struct ItemCollection;
struct ShopPageLink;
}  // namespace Shop
}  // namespace Vaziza

namespace Vaziza::Events {

// What there is to read about an event, and how the user stands in it.
struct EventInfo {
  std::string Title{}, ImageUrl{}, Description{};
  Ref<const RoomAddress> Address{};  // may be none
  Ref<Shop::ShopPageLink> LuckyGacha{};
  Ref<const Shop::ItemCollection> ItemCollection{};
  Ref<const Events::CrewChestCycle> CrewChestCycle{};
  bool CrewChestCycleStarted = false;
  std::string CrewChestAction{};
  int64_t Tickets = 0, Rank = 0, EntryTickets = 0, EntryRank = 0;  // the latter of the look that was submitted

  static Ref<const EventInfo> Read(const fbs::events::EventInfo& table);
};

// 950, 1.23K, 12.3K, 123K, 1.50M. Without a sign.
std::string FormatTickets(double tickets);
std::string FormatRank(int64_t rank);                                     // "5."
std::string FormatBoostProgress(float current, float max, Color accent);  // "1.5x / 3.0x", with tags
std::string FormatTicketsProgress(float current, float max);              // "12.3 / 1.50K", the same

}  // namespace Vaziza::Events
