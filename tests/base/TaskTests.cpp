/*
 * Checks the coroutine tasks and what drives them: the main queue, the worker pool and a clock
 * that is moved by hand. A task runs as soon as it is called, keeps its result or error until Take
 * or co_await asks for it, and goes on at the scheduler where it began to wait. So a test that
 * awaits the queue has to run the queue itself before it can take the result.
 */
#include <thread>

namespace Vaziza {

namespace {

Task<int> Add(Task<int> a, Task<int> b) { co_return co_await std::move(a) + co_await std::move(b); }
Task<int> Ready(int value) { co_return value; }
// The co_return is never reached, but it makes this a coroutine, so the error is kept in the task
// instead of leaving the call.
Task<int> Throw() { throw Error("broken"); co_return 0; }

Task<int> AfterPass() {
  co_await NextPass();
  co_return 0;
}
Task<int> OneMore(Task<int> task) { co_return 1 + co_await std::move(task); }

}  // namespace

TEST(Task, RunsHotAndPassesResultsAndErrors) {
  EXPECT_EQ(Add(Ready(1), Ready(2)).Take(), 3);
  EXPECT_THROW(Add(Ready(1), Throw()).Take(), Error);
}

TEST(Task, LongChainsDoNotFillTheStack) {
  MainQueue queue;
  auto task = AfterPass();
  // Each round wraps the waiting task in another one, so a single pass of the queue has to finish
  // 20,000 of them. If each resumed the next in a nested call, the stack would overflow.
  for (int i = 0; i < 20'000; ++i) task = OneMore(std::move(task));
  queue.RunOnce();
  ASSERT_TRUE(task.IsDone());
  EXPECT_EQ(task.Take(), 20'000);
}

TEST(Task, GoesOnWhereItAwaited) {
  MainQueue queue;
  WorkerPool workers(2);
  Scheduler *inWorker = nullptr, *afterwards = nullptr;
  auto work = [&]() -> Task<int> {
    co_await SwitchTo(workers);
    inWorker = Scheduler::Current();
    co_return 5;
  };
  auto caller = [&]() -> Task<int> {
    // The work ends on a worker thread, but the caller began to wait on the queue and goes on
    // there. The loop below must therefore keep running the queue.
    int value = co_await work();
    afterwards = Scheduler::Current();
    co_return value;
  };
  auto task = caller();
  while (!task.IsDone()) queue.RunOnce();
  EXPECT_EQ(task.Take(), 5);
  EXPECT_EQ(inWorker, &workers);
  EXPECT_EQ(afterwards, &queue);
}

TEST(Task, ReportsErrorsThatNobodyAsksFor) {
  std::vector<std::string> reports;
  SetErrorHandler([&](std::exception_ptr error) { reports.push_back(Describe(error)); });
  {
    auto never = Throw();
    [[maybe_unused]] auto cancelled = []() -> Task<> { throw OperationCancelled(); co_return; }();
  }
  // The handler refers to the local list, so it is removed before that goes. Both tasks ended
  // unasked, but only the real error is reported, not the cancellation.
  SetErrorHandler(nullptr);
  EXPECT_EQ(reports, std::vector<std::string>{"Error: broken"});
}

TEST(TaskSource, FirstAnswerCountsAndNoneMeansCancelled) {
  TaskSource<int> answered;
  auto task = answered.GetTask();
  EXPECT_TRUE(answered.Finish(1));
  EXPECT_FALSE(answered.Finish(2));
  EXPECT_EQ(task.Take(), 1);

  auto abandoned = std::make_optional<TaskSource<int>>();
  task = abandoned->GetTask();
  abandoned.reset();
  EXPECT_THROW(task.Take(), OperationCancelled);
}

// The checks for data races look at this one.
TEST(Task, SurvivesEndingAndAwaitingAtTheSameTime) {
  WorkerPool workers(4);
  std::atomic<int> sum = 0, ended = 0;
  auto leaf = [&](int i) -> Task<int> {
    if (i % 3) co_await SwitchTo(workers);
    if (i % 5 == 0) co_await NextPass();
    ++ended;
    co_return i;
  };
  auto root = [&](int i) -> Task<> {
    co_await SwitchTo(workers);
    auto task = leaf(i);
    sum += co_await std::move(task);
    (void)leaf(i);
  };
  // Each root starts two leaves, one awaited and one dropped, which makes 4000 ends, and the
  // awaited ones add up to 0 + ... + 1999 = 1999 * 1000. The loop waits for both numbers because
  // the leaves write to these local variables.
  for (int i = 0; i < 2000; ++i) (void)root(i);
  while (sum < 1999 * 1000 || ended < 4000) std::this_thread::yield();
}

TEST(Clock, ManualTimeRunsWhatFallsDueInOrder) {
  ManualClock clock;
  std::vector<double> times;
  auto note = [&] { times.push_back(clock.Seconds()); };
  auto later = clock.After(2, note), sooner = clock.After(1, note), never = clock.After(1.5, note);
  never.Close();
  clock.Advance(3);
  // Each function sees the time at which it was due, 1 and 2, and not the 3 that Advance goes to.
  EXPECT_EQ(times, (std::vector<double>{1, 2}));
}

}  // namespace Vaziza
