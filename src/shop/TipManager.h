#pragma once
#include "items/Spending.h"
#include "shop/Tips.h"

namespace Vaziza {

class TipManager final : public ModuleOf<TipManager, ITipManager> {
 public:
  Task<> LoadAsync(Ref<AsyncContext> context) override;

  Task<std::vector<Ref<const GameItem>>> GetTipOptions() override;
  Task<> SendTipAsync(Tip tip) override;
  Task<Ref<TipJar>> GetTipJarAsync(Jar jar) override;
  Task<TipJarRecentTipsResult> GetTipJarRecentTipsAsync(Jar jar, int page) override;
  Task<TipJarTopTippersResult> GetTopTippersAsync(Jar jar, int page) override;
  Task<std::optional<CurrencyCost>> ClaimTipJarAsync(Jar jar, std::string roomName) override;
  Task<> DeleteTipAsync(std::string tipId, Jar jar) override;

 private:
  struct Attempt {
    Ref<const GameItem> Item;
    int64_t Left;  // how much of it the user has if the tip has arrived
    bool IsSeen = false;  // it has
  };
  Task<bool> HasArrived(std::string target);  // though nobody has answered

  std::vector<Ref<const GameItem>> _options;  // of this session
  std::map<std::string, Attempt> _unanswered;  // by whom or what it was for
  Spending _spending;
};

}  // namespace Vaziza
