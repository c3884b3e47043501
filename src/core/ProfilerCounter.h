/*
 * Counters that threads change without a lock, each a single atomic number under a category and a
 * name, and the shared set of them that describes asynchronous work.
 */
#pragma once

namespace Vaziza {

// A named number that any thread may change, for whoever looks into the running program.
class ProfilerCounter {
 public:
  // The names are kept as views, not copied: pass literals or other text that outlives the
  // counter.
  ProfilerCounter(std::string_view category, std::string_view name) : _category(category), _name(name) {}

  std::string_view Category() const { return _category; }
  std::string_view Name() const { return _name; }
  int64_t Value() const { return _value; }
  void SetValue(int64_t value) { _value = value; }
  void Increment() { ++_value; }
  void Decrement() { --_value; }
  void Add(int value) { _value += value; }
  // Counts up now and down again when the connection goes. The connection holds a plain pointer,
  // so the counter must outlive it.
  Connection IncrementAndAutoDecrement() {
    Increment();
    return Connection([this] { Decrement(); });
  }

 private:
  std::string_view _category, _name;
  std::atomic<int64_t> _value = 0;
};

struct AsyncStats {
  static constexpr std::string_view Category = "Async";
  static constexpr std::string_view ContextCountName = "Async Context", CancelCountName = "Async Cancel";
  static constexpr std::string_view QueueWaitCountName = "Async Queue Wait", QueueRunCountName = "Async Queue Run";

  // Inline, so that all files that include this header change the same counter.
  static inline ProfilerCounter ContextCount{Category, ContextCountName};  // created and not yet ended
  static inline ProfilerCounter CancelCount{Category, CancelCountName};    // cancelled, but still running
  static inline ProfilerCounter QueueWaitCount{Category, QueueWaitCountName};
  static inline ProfilerCounter QueueRunCount{Category, QueueRunCountName};
  static void Reset();
};

}  // namespace Vaziza
