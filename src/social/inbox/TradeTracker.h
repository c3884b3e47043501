#pragma once
#include "social/inbox/Gift.h"

namespace Vaziza {

// Follows one trade at a time, and tells analytics how it went when its screen closes.
class TradeTracker final : public ModuleOf<TradeTracker> {
 public:
  using Items = std::vector<Ref<const GameItem>>;
  enum class EndState { Cancelled, None, Locked, Accepted, Collected };
  static EndState StateOf(Trade::TraderState state);

  void StartTradeTrackingIfNeeded(const std::string& partnerId);
  void UpdateEndState(EndState state);
  void MyItemsUpdated(Items items);
  void StopTradeTracking();

  Task<> LoadAsync(Ref<AsyncContext> context) override;

 private:
  struct Tracked {
    std::string PartnerId;
    std::optional<EndState> End{};
    Items Mine{}, Partners{};
  };
  std::optional<Tracked> _trade;
};

}  // namespace Vaziza
