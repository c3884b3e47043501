#pragma once
#include "net/Changes.h"
#include "net/NetworkExceptions.h"
#include "net/WireBuilder.h"

namespace Vaziza {

// Asks the servers what the user owns now: they may have given or taken something without the client hearing of it.
void ReloadInventory();

// What costs the user something, or brings something. As with all changes, two taps do it once, and who asked may leave.
// Without a whole answer nobody tries again: the servers may have acted, so the inventory is loaded anew.
//
//   Spending _spending;  // a member of the manager
//
//   return _spending.Once("buy " + item->Id, [item]() -> Task<Ref<const GameItem>> {
//     const auto answer = co_await AskServer<BuyItemResponse>(...);  // books the wallet
//     TakeIn(goods);                                                 // before anything else is awaited
//     co_return goods.front();
//   });
class Spending {
 public:
  template <class F>
  std::invoke_result_t<F&> Once(std::string key, F work) {
    return _changes.Once(std::move(key), LookingAnew(std::move(work)));
  }
  template <class F>
  std::invoke_result_t<F&> InTurn(std::string key, F work) {  // different things that concern the same: one by one
    return _changes.InTurn(std::move(key), LookingAnew(std::move(work)));
  }
  bool IsRunning(const std::string& key) const { return _changes.IsRunning(key); }

 private:
  template <class F>
  static auto LookingAnew(F work) {
    return [work = std::move(work)]() mutable -> std::invoke_result_t<F&> {
      try {
        co_return co_await work();
      } catch (const NoAnswerException&) {
        ReloadInventory();
        throw;
      } catch (const WireError&) {  // the answer lacks something
        ReloadInventory();
        throw;
      }
    };
  }

  Changes _changes;
};

}  // namespace Vaziza
