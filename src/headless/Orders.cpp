/*
 * Keeps orders by name, each with its rules and a function from the rest of a line to an answer.
 * Add wraps work without an answer so that it yields an empty string, and one type fits both
 * kinds. OrdersInTurn splits the line into words when the order is given, then queues it under one
 * key; when its turn comes, it waits briefly for the session and only then does its work. The free
 * functions cut words from lines and write numbers and JSON.
 */
#include "headless/Orders.h"

#include <nlohmann/json.hpp>

#include "avatar/Outfit.h"
#include "avatar/Pet.h"
#include "base/Text.h"
#include "core/Async.h"
#include "core/Log.h"
#include "items/InventoryManager.h"
#include "items/Spending.h"
#include "net/ISession.h"
#include "net/NetworkExceptions.h"
#include "net/WireBuilder.h"

namespace Vaziza {

void Orders::Add(std::string name, OrderRules rules, Work work) {
  // The running coroutine reads the work from this closure, so the entry in _orders must outlive
  // each run.
  auto carryOut = [work = std::move(work)](std::string rest) -> Task<std::string> {
    co_await work(std::move(rest));
    co_return std::string();
  };
  // emplace replaces nothing: if the name is known already, the earlier order stays and this one
  // is dropped.
  _orders.emplace(std::move(name), Known{rules, std::move(carryOut)});
}

void Orders::Answer(std::string name, OrderRules rules, Question question) {
  rules.asks = true;
  _orders.emplace(std::move(name), Known{rules, std::move(question)});
}

OrderWords::OrderWords(std::string_view line) : _words(Words(line)) {}

const std::string& OrderWords::At(size_t i) const {
  static const std::string none;
  return i < _words.size() ? _words[i] : none;
}

std::string OrderWords::Given(size_t i) const { return Vaziza::Given(At(i)); }

int32_t OrderWords::Amount(size_t i) const {
  // No word means 1; a word that is there must be a whole number from 1 up, so "0" and "x" throw.
  const auto amount = At(i).empty() ? std::optional(1) : Parse<int32_t>(At(i));
  if (!amount || *amount < 1) throw Error(fmt::format("\"{}\" is no amount", At(i)));
  return *amount;
}

size_t OrderWords::Place(size_t i) const {
  const auto place = Parse<uint16_t>(At(i));
  if (!place) throw Error(fmt::format("\"{}\" is no place", At(i)));
  return *place;
}

std::vector<std::string> OrderWords::From(size_t i) const {
  // An index past the end gives an empty list instead of an iterator beyond the last word.
  return {_words.begin() + std::ptrdiff_t(std::min(i, _words.size())), _words.end()};
}

std::string TellInOrder(const OrderedJson& value) {
  return value.dump(-1, ' ', false, OrderedJson::error_handler_t::replace);
}

// Adding 0.0 turns -0.0 into 0.0, so no place is written as "-0.0".
double Written(float number) { return Parse<double>(fmt::format("{:.6g}", number)).value_or(0) + 0.0; }

// What it throws before its first wait is its result, too. It is over when the goods are booked.
template <class T>
static Task<T> Begin(std::function<Task<T>(OrderWords words)> work, OrderWords words) {
  const auto isSignedIn = [] { return Module::Get<ISession>().IsConnected(); };
  constexpr int moment = 500;  // in which a lost connection is taken up again
  co_await WaitFor(isSignedIn, moment);
  if (!isSignedIn()) throw Error("nobody is signed in");  // any more: others came first
  if constexpr (std::is_void_v<T>) {
    // co_await may not stand in a catch block, so the failure is only noted there and the waiting
    // happens after it.
    bool isUnreadable = false;
    try {
      co_await work(std::move(words));
    } catch (const WireError& error) {
      Log::Warning("An answer lacks something: {}", error.Message());
      isUnreadable = true;
    }
    if (isUnreadable) ReloadInventory();  // the servers may have done it all the same
    co_await Module::Get<InventoryManager>().WhenLoaded();
    if (isUnreadable) throw NoAnswerException();
  } else {
    co_return co_await work(std::move(words));
  }
}

template <class T>
auto OrdersInTurn::InTurn(std::function<Task<T>(OrderWords words)> work) {
  return [this, work = std::move(work)](std::string rest) {
    return _turns.InTurn("orders", [work, words = OrderWords(rest)] { return Begin(work, words); });
  };
}

void OrdersInTurn::Do(std::string name, std::function<Task<>(OrderWords words)> work, OrderScope scope) {
  Add(std::move(name), {.scope = scope, .goesInTurn = true}, InTurn(std::move(work)));
}

void OrdersInTurn::Ask(std::string name, std::function<Task<std::string>(OrderWords words)> question) {
  Answer(std::move(name), {.scope = OrderScope::Account, .goesInTurn = true}, InTurn(std::move(question)));
}

Task<> WaitFor(std::function<bool()> isSo, int patience) {
  constexpr int step = 10;
  // Counts its own delays, not the clock: a patience of 500 allows 50 of them. Nothing tells the
  // caller whether time ran out, so Begin asks again.
  for (int waited = 0; waited < patience && !isSo(); waited += step) co_await Async::Delay(step);
}

std::string_view TakeWord(std::string_view& line) {
  line = Trim(line);
  auto word = line.substr(0, line.find(' '));
  line = Trim(line.substr(word.size()));
  return word;
}

std::vector<std::string> Words(std::string_view line) {
  std::vector<std::string> words;
  for (auto& word : Split(line, ' ')) {
    if (!word.empty()) words.emplace_back(word);
  }
  return words;
}

std::string Given(std::string_view word) {
  if (word.empty()) throw Error("the order lacks a word");
  return std::string(word);
}

std::vector<std::string> IdsOf(const Ref<const Outfit>& outfit) {
  std::vector<std::string> ids;
  if (!outfit) return ids;
  for (auto& piece : outfit->Clothing()) ids.push_back(piece.DescriptorId);
  if (outfit->Pet()) ids.push_back(outfit->Pet()->DescriptorId);
  return ids;
}

}  // namespace Vaziza
