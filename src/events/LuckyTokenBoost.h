#pragma once

namespace Vaziza::Events {

// What lucky tokens buy, step by step: more tickets for all that one does.
struct LuckyTokenBoost {
  float Current = 1;
  int32_t NumIncrements = 0, IncrementCost = 0, MaxIncrements = 0;
  std::vector<float> Increments{};  // by how much each step raises it; all further ones by as much as the last

  static Ref<const LuckyTokenBoost> Read(const fbs::events::LuckyTokenBoost* table);  // none of none
  float MaxBoost() const;
  bool CanUpgrade(float amount) const;
};

}  // namespace Vaziza::Events
