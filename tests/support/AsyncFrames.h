#pragma once
#include "core/Async.h"
#include "support/Frames.h"

namespace Vaziza {

// Frames with the asynchronous layer on top.
class AsyncFrames : public Frames {
  std::vector<std::shared_ptr<void>> _kept;

 public:
  AsyncRuntime runtime{4};
  void Keep(std::shared_ptr<void> modules) { _kept.push_back(std::move(modules)); }  // until all work has ended

  using Condition = std::function<bool()>;

  // Runs the work in a context of its own, while frames go by, and gives its result.
  template <class F, class T = decltype(std::declval<F>()().Take())>
  T Await(F work, const std::function<bool(const Condition&)>& runUntil) {
    TaskSource<T> source;
    auto context = Async::Run([=]() mutable -> Task<> {
      try {
        if constexpr (std::is_void_v<T>) {
          co_await work();
          source.Finish();
        } else {
          source.Finish(co_await work());
        }
      } catch (...) {
        source.Fail(std::current_exception());
      }
    });
    auto task = source.GetTask();
    if (!runUntil([&] { return task.IsDone(); })) throw std::runtime_error("the work has not ended");
    return task.Take();
  }
};

}  // namespace Vaziza
