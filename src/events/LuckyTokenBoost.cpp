/*
 * Reads the boost that lucky tokens buy and tells how far it can still be raised. A missing table
 * gives null, so whoever holds a boost has to check for that.
 */
#include "events/LuckyTokenBoost.h"

#include "net/WireRead.h"

namespace Vaziza::Events {

Ref<const LuckyTokenBoost> LuckyTokenBoost::Read(const fbs::events::LuckyTokenBoost* table) {
  if (!table) return nullptr;
  auto boost = std::make_shared<LuckyTokenBoost>();
  boost->Current = table->current();
  boost->NumIncrements = table->num_increments();
  boost->IncrementCost = table->increment_cost();
  boost->MaxIncrements = table->max_increments();
  for (const float increment : Entries(table->increments())) boost->Increments.push_back(increment);
  return boost;
}

// Steps beyond the list repeat its last entry. With increments 0.5 and 0.25 and at most 4 steps it
// is 1 + 0.5 + 0.25 + 2 x 0.25 = 2.25. Without increments it stays 1.
float LuckyTokenBoost::MaxBoost() const {
  if (Increments.empty()) return 1;
  const auto steps = std::clamp<int64_t>(MaxIncrements, 0, int64_t(Increments.size()));
  double boost = 1;
  for (int64_t i = 0; i < steps; ++i) boost += Increments[size_t(i)];
  return float(boost + double(std::max<int64_t>(MaxIncrements - steps, 0)) * Increments.back());
}

bool LuckyTokenBoost::CanUpgrade(float amount) const {
  constexpr float rounding = 0.001f;  // 1 + 20 x 0.1 is less than 2.9 + 0.1
  return MaxBoost() + rounding >= Current + amount;
}

}  // namespace Vaziza::Events
