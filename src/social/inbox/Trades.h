#pragma once
#include "core/Newest.h"
#include "net/Changes.h"
#include "net/ISession.h"
#include "social/inbox/Gift.h"

namespace Vaziza {

struct TradeChanged {
  std::string PartnerId;
  Ref<const Vaziza::Trade> Trade;  // none: there is none any more
};

// What the user swaps with others, one trade with each, as the servers last told it. What is offered lies on the table
// and not in the inventory: it goes there when the servers have agreed, and comes back with the end of the trade.
class ITrades {
 public:
  using State = Trade::TraderState;

  virtual ~ITrades() = default;
  virtual Ref<const Trade> Find(const std::string& partnerId) const = 0;  // none: there is none, or nobody has asked
  virtual Task<> Load(std::string partnerId) = 0;  // TradeChanged tells in any case
  virtual Task<> Start(std::string partnerId) = 0;
  // So many copies instead of those that are offered; 0: takes them out.
  virtual Task<> SetOffered(std::string partnerId, Ref<const GameItem> item, int32_t amount) = 0;
  // Who accepts what they see does not accept what it has become meanwhile.
  virtual Task<> SetState(std::string partnerId, State state) = 0;
  virtual Task<> Cancel(std::string partnerId) = 0;
};

class Trades final : public ModuleOf<Trades, ITrades> {
 public:
  Ref<const Trade> Find(const std::string& partnerId) const override;
  Task<> Load(std::string partnerId) override;
  Task<> Start(std::string partnerId) override;
  Task<> SetOffered(std::string partnerId, Ref<const GameItem> item, int32_t amount) override;
  Task<> SetState(std::string partnerId, State state) override;
  Task<> Cancel(std::string partnerId) override;

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;

 private:
  using Goods = std::vector<Ref<const GameItem>>;
  struct Table {
    Ref<const Vaziza::Trade> Trade;
    Goods Mine{};    // that have left the inventory for it
    int Pushes = 0;  // that told of it
  };

  void Take(const fbs::networking::socket::inbox::TradeUpdateEventV2& event);
  template <class F>
  Task<> Change(std::string partnerId, F work);
  Task<> Ask(std::string partnerId);
  Task<Ref<const Trade>> SendState(std::string partnerId, State state);
  void Show(const std::string& partnerId, Ref<const Trade> trade);
  void LayDown(const std::string& partnerId, const Trade& trade);
  void LoadOutdated();

  std::map<std::string, Table> _tables;  // by partner
  std::set<std::string> _outdated;      // partners of trades of which something was missed
  int _sessions = 0;                    // so far
  Newest _loading;
  Changes _changes;
  INJECT(ISession, _session);
};

bool AreSameGoods(std::span<const Ref<GameItem>> a, std::span<const Ref<GameItem>> b);

}  // namespace Vaziza
