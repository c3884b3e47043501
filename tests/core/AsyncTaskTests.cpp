/*
 * Checks AsyncTask, a handle to a result that may still be coming, and SharedAsyncTask, which
 * gives one load to several callers. A task ends with a value, an error or a cancellation;
 * continuations pass this on, while CancelChain goes from the last step back to the source.
 * Outcome turns a task's state into text for comparing. AsyncFrames comes first in each test: it
 * runs the main thread's passes and collects errors that no caller receives.
 */
#include "core/SharedAsyncTask.h"
#include "support/AsyncFrames.h"

namespace Vaziza {

namespace {

std::exception_ptr Broken() { return std::make_exception_ptr(Error("broken")); }

template <class T>
std::string Outcome(const AsyncTask<T>& task) {
  // Cancellation is asked about first, since a task that failed with TaskCancelled must read as
  // cancelled and not as an error.
  if (task.IsCancelled()) return "cancelled";
  if (!task.IsCompleted()) return "pending";
  if (task.IsFaulted()) return Describe(task.Error());
  if constexpr (std::is_same_v<T, int>) return std::to_string(task.Result());
  return "done";
}

}  // namespace

TEST(AsyncTask, ContinuationsMakeOfEachOutcomeWhatTheyShould) {
  AsyncFrames frames;
  struct Row {
    AsyncTask<int> source;
    std::string_view execute, returns, tap, recover;
  };
  // From 1, ThenExecute gives 1 + 1 and ThenReturn 1 + 2, while the other two pass 1 on. An error
  // skips both steps and can be recovered as 9; a cancellation cannot be recovered. Tap runs for
  // all three and changes nothing.
  for (auto& row : {Row{AsyncTask<int>::Completed(1), "2", "3", "1", "1"},
                    Row{AsyncTask<int>::Failed(Broken()), "Error: broken", "Error: broken", "Error: broken", "9"},
                    Row{AsyncTask<int>::Failed(TaskCancelled()), "cancelled", "cancelled", "cancelled", "cancelled"}}) {
    int taps = 0;
    EXPECT_EQ(Outcome(row.source.ThenExecute([](int v) { return AsyncTask<int>::Completed(v + 1); })), row.execute);
    EXPECT_EQ(Outcome(row.source.ThenReturn([](int v) { return v + 2; })), row.returns);
    EXPECT_EQ(Outcome(row.source.Tap([&](auto&) { ++taps; })), row.tap);
    EXPECT_EQ(Outcome(row.source.RecoverReturn([](auto) { return 9; })), row.recover);
    EXPECT_EQ(taps, 1);
  }
  EXPECT_EQ(Outcome(AsyncTask<int>::Completed(1).ThenReturn([](int) -> int { throw Error("thrown"); })),
            "Error: thrown");
}

TEST(AsyncTask, TellsObserversInOrderEvenIfOneThrows) {
  AsyncFrames frames;
  auto task = AsyncTask<int>::Pending();
  std::string order;
  auto a = task.Observe([&](int) { order += 'a'; throw Error("observer"); }, nullptr);
  auto gone = task.Observe([&](int) { order += 'x'; }, nullptr);
  auto b = task.Observe([&](int) { order += 'b'; }, nullptr);
  task.Then([&](int) { order += 'c'; });
  gone.Close();
  EXPECT_TRUE(task.SetResult(1));
  // The first result stands, so the late observer, which is called at once, gets 1 and not 2.
  EXPECT_FALSE(task.SetResult(2));
  auto late = task.Observe([&](int value) { order += std::to_string(value); }, nullptr);
  EXPECT_EQ(order, "abc1");
  // The error of the first observer is reported here. It neither reaches the one who set the
  // result nor keeps b and c from running.
  EXPECT_EQ(frames.TakeErrors(), std::vector<std::string>{"Error: observer"});
}

TEST(AsyncTask, ASecondContinuationTakesThePlaceOfTheFirst) {
  AsyncFrames frames;
  auto task = AsyncTask<int>::Pending();
  // A task holds one continuation, unlike observers: adding the second cancels the first.
  auto first = task.ThenReturn([](int v) { return v; }), second = task.ThenReturn([](int v) { return v; });
  EXPECT_EQ(Outcome(first), "cancelled");
  task.SetResult(3);
  EXPECT_EQ(Outcome(second), "3");
}

TEST(AsyncTask, CancellingAChainStopsTheStepThatRunsAndTellsWhenItHasEnded) {
  AsyncFrames frames;
  std::optional<AsyncTask<int>::Job> job;
  auto source = AsyncTask<int>::Start([&](auto started) { job = started; }, AsyncTaskManager::ImmediateDispatcher());
  bool ran = false;
  auto next = source.ThenReturn([&](int v) { ran = true; return v; });
  next.CancelChain();
  EXPECT_TRUE(source.IsCancelled());
  // The source counts as cancelled at once, but next waits until the work has really stopped. The
  // value that the job then delivers is dropped.
  EXPECT_EQ(Outcome(next), "pending");
  job->Complete(1);
  EXPECT_EQ(Outcome(next), "cancelled");
  EXPECT_FALSE(ran);
}

TEST(AsyncTask, AStepThatWaitsForItsThreadCanStillBeCancelled) {
  AsyncFrames frames;
  bool ran = false, tapped = false;
  auto next = AsyncTask<int>::Create([] { return 1; }).ThenReturn([&](int v) { ran = true; return v; },
                                                                  AsyncTaskManager::MainDispatcher());
  auto source = AsyncTask<int>::CreateOnWorkerThread([] { return 1; });
  auto onMain = source.ThenOnMain([&](int) { ran = true; });
  auto last = onMain.Tap([&](auto&) { tapped = true; });
  ran = false;
  while (!source.IsCompleted()) std::this_thread::yield();
  // The worker is done, yet the step for the main thread has had no pass to run in, so cancelling
  // must still stop it. Tap runs all the same, as it also sees cancellations.
  last.CancelChain();
  frames.RunUntil([&] { return last.IsCancelled(); });
  EXPECT_FALSE(ran);
  EXPECT_TRUE(tapped);
}

TEST(AsyncTask, WorkThatIsCancelledBeforeItsFirstStepIsToldOf) {
  AsyncFrames frames;
  auto held = std::make_shared<int>();
  auto task = AsyncTask<int>::CreateFromSystemTaskOnMain([held]() -> Task<int> { co_return *held; });
  std::string outcome;
  auto observing = task.Observe(nullptr, [&](std::exception_ptr error) { outcome = Describe(error); });
  // Comes before the first pass, so the body never starts; the observer must hear of it
  // nevertheless, and the captured copy of held must be freed.
  task.CancelChain();
  frames.Run(2);
  EXPECT_EQ(outcome, "AsyncTaskCancelledException: Async task was cancelled.");
  EXPECT_EQ(held.use_count(), 1);  // nothing is left of it
}

TEST(AsyncTask, CancellingReachesTheTaskThatAStepIsAboutToMake) {
  AsyncFrames frames;
  auto inner = AsyncTask<int>::Pending();
  AsyncTask<int> next;
  auto source = AsyncTask<int>::Pending();
  next = source.ThenExecute([&](int) {
    // At this moment next does not know inner yet, so the cancellation has to be remembered and
    // applied to the task that the step returns.
    next.CancelChain();
    return inner;
  });
  source.SetResult(1);
  EXPECT_EQ(Outcome(inner), "cancelled");
  EXPECT_EQ(Outcome(next), "cancelled");
}

TEST(AsyncTask, AnObserverMayDropTheLastHandle) {
  AsyncFrames frames;
  auto task = std::make_unique<AsyncTask<int>>(AsyncTask<int>::Pending());
  std::string order;
  task->Observe([&](int) { task.reset(); order += 'a'; }, nullptr).Keep();
  task->Observe([&](int value) { order += std::to_string(value); }, nullptr).Keep();
  task->Then([&](int value) { order += std::to_string(value + 1); });
  auto finish = *task;
  // The call is made on a temporary and leaves finish empty, so once the first observer has reset
  // task, no variable holds it any more. The remaining callbacks must still run with the value: a,
  // then 5, then 5 + 1.
  std::exchange(finish, {}).SetResult(5);
  EXPECT_EQ(order, "a56");
}

TEST(AsyncTask, GroupsEndWhenAllHaveEndedAndCancelTogether) {
  AsyncFrames frames;
  auto pending = AsyncTask<int>::Pending();
  auto group = WaitAll<int>({AsyncTask<int>::Failed(Broken()), AsyncTask<int>::Completed(2), pending});
  EXPECT_EQ(Outcome(group), "pending");
  pending.Cancel();
  // A group succeeds even if members failed or were cancelled. Its result is the list of ended
  // tasks, and the caller looks at each.
  ASSERT_TRUE(group.IsSuccess());
  EXPECT_EQ(Outcome(group.Result()[0]) + Outcome(group.Result()[1]) + Outcome(group.Result()[2]),
            "Error: broken2cancelled");

  auto done = AsyncTask<int>::Completed(2);
  pending = AsyncTask<int>::Pending();
  group = WaitAll<int>({done, pending});
  group.CancelChain();
  // done had ended before and does not become cancelled, but its result of 2 is given up and reads
  // as 0.
  EXPECT_EQ(Outcome(group) + Outcome(pending) + Outcome(done), "cancelledcancelled0");
  // With nothing to wait for, a group has to end at once or it would never end.
  EXPECT_TRUE(WaitAll<int>({}).IsSuccess());
}

TEST(AsyncTask, ACancelledDelayTellsWhenItsTimeIsUp) {
  AsyncFrames frames;
  auto delay = CreateDelay(1000), next = delay.Tap([](auto&) {});
  frames.Run();
  next.CancelChain();
  frames.Run(2);
  // The delay is cancelled right away, but the step after it hears of this only when the time has
  // passed.
  EXPECT_EQ(Outcome(delay) + Outcome(next), "cancelledpending");
  frames.Run(2, 1);
  EXPECT_EQ(Outcome(next), "cancelled");
}

TEST(AsyncTask, CoroutinesWaitForItAndStopWithTheirContext) {
  AsyncFrames frames;
  int result = 0;
  auto first = AsyncTask<int>::Pending(), second = AsyncTask<int>::Pending();
  auto context = Async::Run([&]() -> Task<> {
    result = co_await first.ToTask();
    result = co_await second.ToTask();
  });
  frames.Run();
  first.SetResult(4);
  frames.Run();
  // The context now waits for second, so cancelling it cancels that task too.
  context->Cancel();
  frames.Run();
  EXPECT_EQ(result, 4);
  EXPECT_EQ(Outcome(second), "cancelled");
  EXPECT_TRUE(context->IsCompleted());
}

TEST(SharedAsyncTask, LoadsOnceForAllAndStopsWithTheLastCaller) {
  AsyncFrames frames;
  std::vector<AsyncTask<int>> loads;
  int successes = 0, cancellations = 0;
  SharedAsyncTask<int> shared([&] { return loads.emplace_back(AsyncTask<int>::Pending()); },
                              [&](int) { ++successes; }, [&](std::exception_ptr) { ++cancellations; });
  auto a = shared.Connect(), b = shared.Connect();
  EXPECT_EQ(loads.size(), 1u);
  a.CancelChain();
  // b still wants the result, so the load goes on until the last caller leaves.
  EXPECT_FALSE(loads[0].IsCancelled());
  b.CancelChain();
  EXPECT_TRUE(loads[0].IsCancelled());
  EXPECT_EQ(cancellations, 1);

  // A cancelled load is not kept, so the next caller starts a new one. A finished load is, and the
  // later Connect gets 5 without a third.
  auto c = shared.Connect();
  ASSERT_EQ(loads.size(), 2u);
  loads[1].SetResult(5);
  EXPECT_EQ(Outcome(c) + Outcome(shared.Connect()), "55");
  EXPECT_EQ(loads.size(), 2u);
  EXPECT_EQ(successes, 1);
}

TEST(SharedAsyncTask, LaterCallersHaveTasksOfTheirOwn) {
  AsyncFrames frames;
  auto load = AsyncTask<int>::Pending();
  SharedAsyncTask<int> shared([&] { return load; }, [](int) { throw Error("broken"); });
  auto first = shared.Connect();
  load.SetResult(7);
  EXPECT_EQ(Outcome(first), "7");  // whatever the owner's callback does
  EXPECT_EQ(frames.TakeErrors(), std::vector<std::string>{"Error: broken"});
  shared.Connect().DisposeResult();
  EXPECT_EQ(shared.Connect().Result(), 7);
}

TEST(SharedAsyncTask, AFactoryThatThrowsLeavesNoCallerBehind) {
  AsyncFrames frames;
  bool throws = true;
  auto load = AsyncTask<int>::Pending();
  SharedAsyncTask<int> shared([&] {
    if (throws) throw Error("broken");
    return load;
  });
  EXPECT_THROW(shared.Connect(), Error);
  throws = false;
  // Had the failed Connect been counted as a caller, one would seem to be left here and the load
  // would go on.
  shared.Connect().CancelChain();
  EXPECT_TRUE(load.IsCancelled());

  AsyncTask<int> joined;
  SharedAsyncTask<int>* self = nullptr;
  SharedAsyncTask<int> busy([&]() -> AsyncTask<int> {
    // Joins while the factory is still running. When the factory then throws, this task must end
    // with the error, or it would stay pending.
    joined = self->Connect();
    throw Error("broken");
  });
  self = &busy;
  EXPECT_THROW(busy.Connect(), Error);
  EXPECT_EQ(Outcome(joined), "Error: broken");
}

}  // namespace Vaziza
