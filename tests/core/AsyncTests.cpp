/*
 * Checks the runtime beneath coroutines: contexts that run and cancel them, the queue that orders
 * work by priority, dispatchers, the main thread's queue and shutdown. AsyncFrames plays the main
 * loop, and tests run its passes by hand to look at the state in between. Leaving its scope ends
 * the runtime, so the shutdown tests put it in an inner block and keep outside what must outlive
 * it. Where worker threads take part, tests wait for a condition rather than for a number of
 * passes.
 */
#include "core/Async.h"
#include "support/AsyncFrames.h"

namespace Vaziza {

namespace {

Ref<AsyncContext> Sleep(std::string& log, char mark) {
  return Async::Run([&log, mark]() -> Task<> {
    // The mark is written only if the wait runs to its end, so an empty log shows that the sleeper
    // was cancelled.
    co_await Async::Delay(1000);
    log += mark;
  });
}

}  // namespace

TEST(AsyncContext, RunsFromTheNextPassInAContextOfItsOwn) {
  AsyncFrames frames;
  int inside = 0;
  auto context = Async::Run([&]() -> Task<> {
    inside = AsyncContext::Current().Id();
    co_await Async::Yield();
    EXPECT_EQ(AsyncContext::Current().Id(), inside);
  });
  // Run only queues the body, which starts with the next pass, so the id is still 0.
  EXPECT_EQ(inside, 0);
  frames.Run();
  EXPECT_EQ(inside, context->Id());
  EXPECT_FALSE(AsyncContext::CurrentOrNone());
  EXPECT_FALSE(context->IsCompleted());
  frames.Run();
  EXPECT_TRUE(context->IsCompleted());
}

TEST(AsyncContext, CancellingEndsWaitsAndKeepsTheCounts) {
  AsyncFrames frames;
  std::string log;
  auto sleeping = Sleep(log, 'a'), unstarted = Sleep(log, 'b');
  unstarted->Cancel();
  frames.Run();
  EXPECT_TRUE(unstarted->IsCompleted());
  EXPECT_EQ(AsyncStats::ContextCount.Value(), 1);
  sleeping->Cancel();
  sleeping->Cancel();
  // The second Cancel is not counted. The number covers contexts that are cancelled but have not
  // ended, so unstarted is no longer in it and it falls to 0 below.
  EXPECT_EQ(AsyncStats::CancelCount.Value(), 1);
  frames.Run(2);
  EXPECT_TRUE(sleeping->IsCompleted());
  EXPECT_EQ(log, "");
  EXPECT_EQ(AsyncStats::ContextCount.Value(), 0);
  EXPECT_EQ(AsyncStats::CancelCount.Value(), 0);
}

TEST(AsyncContext, ReportsItsErrorsOnceAndNeverToThoseWhoWait) {
  AsyncFrames frames;
  // The co_return is never reached, but without it the lambda would not be a coroutine.
  auto failing = Async::RunInThread([]() -> Task<> { throw Error("broken"); co_return; });
  bool waited = false;
  Async::Run([&]() -> Task<> {
    co_await AsyncContext::Wait(failing);
    waited = true;
  });
  EXPECT_TRUE(frames.RunUntil([&] { return waited; }));
  frames.Run();
  EXPECT_EQ(frames.TakeErrors(), std::vector<std::string>{"Error: broken"});
}

TEST(AsyncContext, WaitingForACancelledOneCancelsTheWaitingOne) {
  AsyncFrames frames;
  std::string log;
  auto other = Async::Run([]() -> Task<> {
    for (int i = 0; i < 5; ++i) co_await NextPass();  // does not look at its cancellation
  });
  frames.Run();
  other->Cancel();
  auto waiting = Async::Run([&]() -> Task<> {
    // Returns without throwing but leaves this context cancelled, so it ends at the next point
    // that looks, which is the Yield.
    co_await AsyncContext::Wait(other);
    log += "not cancelled by throwing";
    co_await Async::Yield();
    log += "never";
  });
  auto canceller = Async::Run([&]() -> Task<> {
    // Comes back only when the other has ended, here after its five passes, and does not cancel
    // the caller.
    co_await other->CancelAsync();
    log += other->IsCompleted() ? ", ended" : ", still running";
  });
  frames.Run(10);
  EXPECT_EQ(log, "not cancelled by throwing, ended");
  EXPECT_TRUE(waiting->IsCancelled());
  EXPECT_FALSE(canceller->IsCancelled());
}

TEST(AsyncContext, AWaitGivesTheResultOrEndsWithTheContextWhileTheTaskGoesOn) {
  AsyncFrames frames;
  TaskSource<int> first, second;
  int result = 0;
  bool secondEnded = false;
  auto slow = [&]() -> Task<int> {
    int value = co_await second.GetTask();
    secondEnded = true;
    co_return value;
  };
  auto context = Async::Run([&]() -> Task<> {
    result = co_await Async::Wait(first.GetTask());
    result = co_await Async::Wait(slow());
  });
  frames.Run();
  first.Finish(7);
  frames.Run();
  EXPECT_EQ(result, 7);
  context->Cancel();
  frames.Run(2);
  EXPECT_TRUE(context->IsCompleted());
  // The task runs to its end although the context is gone. Nobody takes its 8, so result stays 7.
  second.Finish(8);
  EXPECT_TRUE(secondEnded);
  EXPECT_EQ(result, 7);
}

TEST(AsyncQueue, ServesByPriorityAndLetsWaitingItemsLeave) {
  AsyncFrames frames;
  std::mutex lock;
  std::string order;
  std::atomic<int> released = 0;  // so many workers: with one alone, the order is certain
  int queued = 0;
  auto enqueue = [&](char mark, AsyncPriority priority) {
    return Async::Run([&, mark, priority]() -> Task<> {
      auto task = Async::RunQueuedAsync(
          [&, mark]() -> Task<> {
            while (mark <= '9' && mark - '0' >= released) co_await NextPass();
            std::lock_guard guard(lock);
            order += mark;
          },
          priority);
      ++queued;
      co_await std::move(task);
    });
  };
  // Fills each place of the queue with work that waits, so that what follows has to line up.
  for (int i = 0; i < Async::QueueConcurrency(); ++i) enqueue(char('0' + i), AsyncPriority::Default);
  frames.Run();
  auto last = enqueue('l', AsyncPriority::Low);
  auto leaving = enqueue('x', AsyncPriority::Default);
  auto first = enqueue('h', AsyncPriority::High);
  frames.Run();
  EXPECT_EQ(AsyncStats::QueueWaitCount.Value(), 3);
  leaving->Cancel();
  EXPECT_EQ(AsyncStats::QueueWaitCount.Value(), 2);
  // Lets the worker marked 0 end, as 0 >= 1 is false, while 1 >= 1 keeps the next one waiting. The
  // single free place then takes h before l, although l was queued first.
  released = 1;
  EXPECT_TRUE(frames.RunUntil([&] { return last->IsCompleted() && first->IsCompleted() && leaving->IsCompleted(); }));
  EXPECT_EQ(order.find('x'), order.npos);
  EXPECT_LT(order.find('h'), order.find('l'));
  // Lets the remaining workers end, because they refer to locals of this test.
  released = Async::QueueConcurrency();
  frames.RunUntil([] { return !AsyncContext::AnyRunning(); });
}

TEST(Dispatchers, WorkersRunSoManyAtOnceInOrder) {
  AsyncFrames frames;
  WorkerPool pool(4);
  WorkerThreadTaskDispatcher dispatcher(Async::Main(), pool, 1);
  std::atomic<int> running = 0, most = 0;
  std::vector<int> order;
  std::atomic<bool> done = false;
  for (int i = 0; i < 100; ++i) {
    dispatcher.Dispatch([&, i] {
      most = std::max(most.load(), ++running);
      // Needs no lock as long as the limit of 1 holds, although the pool has 4 threads.
      order.push_back(i);
      --running;
      if (i == 99) done = true;
    });
  }
  while (!done) std::this_thread::yield();
  EXPECT_EQ(most, 1);
  EXPECT_TRUE(std::ranges::is_sorted(order));
  EXPECT_EQ(order.size(), 100u);
}

TEST(AsyncRuntime, EndsWhatStillRuns) {
  std::atomic<bool> started = false, ended = false;
  {
    AsyncFrames frames;
    Async::RunInThread([&]() -> Task<> {
      started = true;
      // Calls its function when destroyed, so ended shows that shutdown unwound the coroutine and
      // cleaned up its locals.
      auto end = Connection([&] { ended = true; });
      co_await Async::Delay(1'000'000);
    });
    EXPECT_TRUE(frames.RunUntil([&] { return started.load(); }));
  }
  EXPECT_TRUE(ended);
  EXPECT_FALSE(AsyncContext::AnyRunning());
}

TEST(AsyncRuntime, EndsDespiteWorkThatBeginsAgainAndAgain) {
  std::function<void()> repeat = [&] { Async::RunNextFrameOnMainThread(repeat); };
  std::function<Task<>()> again = [&]() -> Task<> {
    // Each context starts another from a destructor when it is ended, so a shutdown that waited
    // until none were left would never finish; it has to stop trying at some point.
    Connection next([&] { Async::Run(again); });
    co_await Async::Delay(1'000'000);
  };
  const auto start = std::chrono::steady_clock::now();
  {
    AsyncFrames frames;
    repeat();
    Async::Run(again);
    frames.Run(2);
  }
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(4));
}

TEST(AsyncRuntime, LeavesAbandonedWorkAloneThatIsAnsweredLater) {
  // Lives outside the block so that it can be answered after the runtime has ended, when the
  // coroutine that waited for it must not be resumed.
  TaskSource<> answer;
  {
    AsyncFrames frames;
    std::atomic<bool> waits = false;
    Async::RunInThread([&]() -> Task<> {
      auto abandoned = answer.GetTask();
      waits = true;
      co_await Async::Wait(std::move(abandoned));
    });
    EXPECT_TRUE(frames.RunUntil([&] { return waits.load(); }));
  }
  answer.Finish();
  bool ran = false;
  // With the runtime ended there is no pass to wait for, so the function runs within the call.
  Async::RunOnMainThread([&] { ran = true; });  // destructors may still want something of it
  EXPECT_TRUE(ran);
}

TEST(MainQueue, LosesNothingAndKeepsEachThreadsOrder) {
  MainQueue queue;
  constexpr int threads = 8, each = 12'500;
  // Plain ints will do, because the posted functions run in RunOnce, on this thread alone.
  std::array<int, threads> next{};
  int count = 0;
  {
    std::vector<std::jthread> posting;
    for (int t = 0; t < threads; ++t) {
      posting.emplace_back([&, t] {
        for (int i = 0; i < each; ++i) {
          queue.Post([&, t, i] {
            // Order is kept for each posting thread but not between them, hence one counter per
            // thread.
            EXPECT_EQ(next[t]++, i);
            ++count;
          });
        }
      });
    }
    while (count < threads * each) queue.RunOnce();
  }
  EXPECT_EQ(count, threads * each);
}

}  // namespace Vaziza
