#pragma once
#include <nlohmann/json_fwd.hpp>

#include "base/Ref.h"
#include "base/Task.h"
#include "net/Changes.h"

namespace Vaziza {

class Outfit;

// What an order is about. Two of which one changes what the other one needs add up to that of the session.
enum class OrderScope { None = -1, Account, InRoom, Room, Session };

// What a user does and sees, order by order: through the client's own managers, as a tap would. Values are JSON.
class Orders {
 public:
  virtual ~Orders() = default;
  bool Knows(const std::string& name) const { return _orders.contains(name); }
  OrderScope ScopeOf(const std::string& name) const { return _orders.at(name).scope; }
  bool NeedsSession(const std::string& name) const { return _orders.at(name).needsSession; }
  virtual bool GoesInTurn(const std::string&) const { return false; }
  Task<std::string> CarryOut(const std::string& name, std::string rest) { return _orders.at(name).work(std::move(rest)); }

 protected:
  using Work = std::function<Task<>(std::string rest)>;
  using Question = std::function<Task<std::string>(std::string rest)>;
  void Add(std::string name, OrderScope scope, Work work, bool needsSession = true);
  void Answer(std::string name, OrderScope scope, Question question, bool needsSession = true);

 private:
  struct Order {
    OrderScope scope;
    bool needsSession;
    Question work;
  };
  std::map<std::string, Order> _orders;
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
  bool GoesInTurn(const std::string& name) const final { return _inTurn.contains(name); }
  template <class T>
  auto InTurn(std::function<Task<T>(OrderWords words)> work);

  Changes& _turns;
  std::set<std::string> _inTurn;
};

// Servers tell some things a moment after the answer, and owe nobody that word: five seconds at most.
Task<> WaitFor(std::function<bool()> isSo, int patience = 5000);  // milliseconds

std::string_view TakeWord(std::string_view& line);  // the first one; what follows it stays
std::vector<std::string> Words(std::string_view line);
std::string Given(std::string_view word);  // or throws: nobody can press a button without it
std::vector<std::string> IdsOf(const Ref<const Outfit>& outfit);

}  // namespace Vaziza
