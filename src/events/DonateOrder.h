#pragma once
#include "base/Clock.h"

namespace Vaziza::Events {

enum class DonateTrack : uint8_t { A, B, Bonus };

// What a bot asks users for while an event lasts, and what they get for it.
struct DonateOrder {
  std::string CollectibleId{};
  uint8_t Amount = 0, LuckyTokens = 0;
  uint32_t Tickets = 0;
  uint8_t Level = 0;  // in halves of five hearts
  std::optional<Clock::Utc> ExpiresAt{};

  static Ref<const DonateOrder> Read(const fbs::events::donate::DonateOrder* table);  // none of none
};

}  // namespace Vaziza::Events
