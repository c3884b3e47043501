/*
 * Times small operations of the core: dispatching a signal, awaiting a finished task, posting to
 * the main queue from several threads and hashing a string. The global operator new is replaced to
 * count allocations, which the signal benchmark reports. The await and post benchmarks also check
 * their results and report an error if a task was left unfinished or actions ran out of order.
 */
#include <benchmark/benchmark.h>

#include <thread>

#include "core/HashBuilder.h"

// What runs all the time: signals, awaits, posted actions.

namespace {

// Atomic because any thread may allocate. Relaxed order is enough, since the number guards no
// other data.
std::atomic<int64_t> s_allocations = 0;

}  // namespace

// Replaces the operator for the whole program, so allocations of the libraries that use it count
// too. It takes memory from malloc, which is why both forms of delete below must call free.
void* operator new(size_t size) {
  s_allocations.fetch_add(1, std::memory_order_relaxed);
  if (void* memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace Vaziza {

namespace {

struct Moved {
  Vector3 position;
};

void DispatchToTenListeners(benchmark::State& state) {
  float sum = 0;
  std::vector<Connection> listening;
  for (int i = 0; i < 10; ++i) {
    listening.push_back(Signal::AddListener<Moved>([&](const Moved& signal) { sum += signal.position.x; }));
  }
  auto before = s_allocations.load();
  for (auto _ : state) Signal::Dispatch(Moved{{1, 2, 3}});
  // The total over all iterations, not the number for one dispatch.
  state.counters["allocations"] = double(s_allocations - before);
  benchmark::DoNotOptimize(sum);
}
BENCHMARK(DispatchToTenListeners);

Task<int> Finished(int value) { co_return value; }

Task<> AwaitThem(benchmark::State& state) {
  int sum = 0;
  for (auto _ : state) sum += co_await Finished(1);
  benchmark::DoNotOptimize(sum);
}
void AwaitAFinishedTask(benchmark::State& state) {
  MainQueue main;
  auto task = AwaitThem(state);
  // The queue was never run, so the task can be done here only if no await in it had to wait for
  // the queue.
  if (!task.IsDone()) state.SkipWithError("it was not finished");
}
BENCHMARK(AwaitAFinishedTask);  // its making included

void PostFromEightThreads(benchmark::State& state) {
  constexpr int threads = 8, each = 100'000 / threads;
  for (auto _ : state) {
    MainQueue main;
    std::array<int, threads> next{};
    // Neither this nor next needs a lock: the posted actions touch them, and those run on the
    // thread that calls RunOnce. Order is checked within each posting thread, not between threads.
    int wrong = 0;
    std::vector<std::jthread> posting;
    for (int thread = 0; thread < threads; ++thread) {
      posting.emplace_back([&, thread] {
        for (int i = 0; i < each; ++i) main.Post([&, thread, i] { wrong += next[thread]++ != i; });
      });
    }
    while (std::ranges::any_of(next, [](int count) { return count < each; })) main.RunOnce();
    // Joins the threads, so nothing can be posted any more when RunOnce is asked below whether an
    // action was left over.
    posting.clear();
    if (wrong || main.RunOnce()) state.SkipWithError("actions out of order");
  }
  state.SetItemsProcessed(state.iterations() * threads * each);
}
BENCHMARK(PostFromEightThreads)->Unit(benchmark::kMillisecond)->UseRealTime();

void HashAName(benchmark::State& state) {
  std::string name = "https://content/images/avatar/body.png";
  for (auto _ : state) benchmark::DoNotOptimize(HashBuilder::Hash(name));
}
BENCHMARK(HashAName);

}  // namespace

}  // namespace Vaziza
