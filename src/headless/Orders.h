#pragma once
#include <nlohmann/json_fwd.hpp>

#include "base/Ref.h"
#include "base/Task.h"
#include "net/Changes.h"

namespace Vaziza {

class Outfit;

// What an order is about. Two of which one changes what the other one needs add up to that of the session.
enum class OrderScope { None = -1, Account, InRoom, Room, Session };

// What an order needs, and for which of those before it it waits.
struct OrderRules {
  OrderScope scope = OrderScope::None;
  bool needsSession = true;
  bool asks = false;        // what there is by then: whatever changes that waits for it
  bool goesInTurn = false;  // after the last one that does
  bool takesGoods = false;  // which those in turn may bring
  bool holdsTurn = false;   // those in turn wait for it
  bool mayBeLeft = false;   // once it has begun, whoever goes somewhere else doesn't wait for it
};

// What a user does and sees, order by order: through the client's own managers, as a tap would. Values are JSON.
class Orders {
 public:
  virtual ~Orders() = default;
  bool Knows(const std::string& name) const { return _orders.contains(name); }
  const OrderRules& RulesOf(const std::string& name) const { return _orders.at(name).rules; }
  Task<std::string> CarryOut(const std::string& name, std::string rest) { return _orders.at(name).work(std::move(rest)); }

 protected:
  using Work = std::function<Task<>(std::string rest)>;
  using Question = std::function<Task<std::string>(std::string rest)>;
  void Add(std::string name, OrderRules rules, Work work);
  void Answer(std::string name, OrderRules rules, Question question);

 private:
  struct Known {
    OrderRules rules;
    Question work;
  };
  std::map<std::string, Known> _orders;
};

using OrderedJson = nlohmann::ordered_json;  // members stand as they are written
std::string TellInOrder(const OrderedJson& value);
double Written(float number);  // 5.3, and not 5.300000190734863

// The words of an order. What is missing or no number throws: nobody can press a button without it.
class OrderWords {
 public:
  explicit OrderWords(std::string_view line);
  const std::string& At(size_t i) const;  // empty: there are fewer
  std::string Given(size_t i) const;
  int32_t Amount(size_t i) const;  // 1, if there is none
  size_t Place(size_t i) const;    // from 0
  std::vector<std::string> From(size_t i) const;

 private:
  std::vector<std::string> _words;
};

// What changes in one of these is known to the next one: they go one after the other.
class OrdersInTurn : public Orders {
 protected:
  explicit OrdersInTurn(Changes& turns) : _turns(turns) {}
  void Do(std::string name, std::function<Task<>(OrderWords words)> work, OrderScope scope = OrderScope::Account);
  void Ask(std::string name, std::function<Task<std::string>(OrderWords words)> question);  // the next one needs the answer

 private:
  template <class T>
  auto InTurn(std::function<Task<T>(OrderWords words)> work);

  Changes& _turns;
};

// Servers tell some things a moment after the answer, and owe nobody that word: five seconds at most.
Task<> WaitFor(std::function<bool()> isSo, int patience = 5000);  // milliseconds

std::string_view TakeWord(std::string_view& line);  // the first one; what follows it stays
std::vector<std::string> Words(std::string_view line);
std::string Given(std::string_view word);  // or throws: nobody can press a button without it
std::vector<std::string> IdsOf(const Ref<const Outfit>& outfit);

}  // namespace Vaziza
