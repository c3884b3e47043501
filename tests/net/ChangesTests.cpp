/*
 * Steps coroutines by hand to check who gets a result when work overlaps: Newest lets a later run
 * replace an earlier one, Changes shares or queues work by key, and Wishes sends the last value
 * wanted. A TaskSource plays the server's answer, and finishing or failing it resumes whoever
 * waits. AsyncFrames moves everything else on, so work has to be given its frames before a test
 * can answer it.
 */
#include "net/Changes.h"

#include "core/Newest.h"
#include "core/signals/AppSignals.h"
#include "net/NetworkExceptions.h"
#include "support/AsyncFrames.h"

namespace Vaziza {

TEST(Newest, StartingEndsWhatRanBeforeWhichTouchesNothingAnyMore) {
  AsyncFrames frames;
  std::vector<TaskSource<std::string>> answers(3);
  std::string shown, spinner;
  auto newest = std::make_unique<Newest>();
  auto search = [&](int number) {
    // The number is copied because search returns while the work still waits for its answer; the
    // other captures outlive it.
    newest->Run([&, number](Newest::Turn turn) -> Task<> {
      spinner = std::to_string(number);
      // The guard acts when the work ends, but only if no newer turn has begun and the Newest
      // still exists. Otherwise an old search would clear the spinner of the one that replaced it.
      auto end = turn.AtEnd([&] { spinner = ""; });
      auto found = co_await answers[number].GetTask();
      if (turn.IsNewest()) shown += found;
    });
    frames.Run();
  };
  search(0);
  search(1);
  answers[1].Finish("b");
  EXPECT_EQ(spinner, "");
  search(2);
  // Search 0 was replaced by 1 long ago, so its answer must neither reach shown nor clear the
  // spinner that now belongs to 2.
  answers[0].Finish("a");  // the first comes last
  EXPECT_EQ(shown, "b");
  EXPECT_EQ(spinner, "2");
  EXPECT_TRUE(newest->IsRunning());
  // With the Newest gone no turn is the newest, so the last answer is dropped as well.
  newest.reset();
  answers[2].Finish("c");
  EXPECT_EQ(shown, "b");
  EXPECT_EQ(spinner, "2");  // there may be none any more
}

TEST(Newest, WorkThatIsCancelledWithoutANewerOneClearsItsMark) {
  AsyncFrames frames;
  Newest newest;
  bool isLoading = false;
  newest.Run([&](Newest::Turn turn) -> Task<> {
    isLoading = true;
    auto end = turn.AtEnd([&] { isLoading = false; });
    co_await Async::Delay(1000);
  });
  frames.Run();
  EXPECT_TRUE(isLoading);
  // Unlike above, nothing newer has taken over the flag, so the cancelled work has to clear it
  // itself, without waiting for its delay.
  newest.Cancel();
  frames.Run();
  EXPECT_FALSE(isLoading);
  EXPECT_FALSE(newest.IsRunning());
}

namespace {

// A manager that sells, and pages that buy.
struct HatShop {
  // Pages and changes refer to this shop. The body runs before members are destroyed, so they can
  // still leave in these two frames.
  ~HatShop() { frames.Run(2); }  // cancelled pages end

  // Declared first and so destroyed last, after the changes and the answer that run on it.
  AsyncFrames frames;
  // Gives one answer. A test puts a new one here before the next page buys, since a change takes
  // its task from it when it starts.
  TaskSource<int> answer;
  int requests = 0, wallet = 100;
  std::string heard;
  Changes changes;

  // While a change with this key runs, a second caller joins it, so two taps make one request.
  Task<int> Buy() {
    return changes.Once("buy hat", [this]() -> Task<int> {
      ++requests;
      // The wallet is set inside the shared change and not by the page, so it follows the answer
      // even when each page that asked has been cancelled.
      co_return wallet = co_await answer.GetTask();
    });
  }
  // Writes the outcome as the page's name with the new wallet, or with the error. The returned
  // context lets a test cancel the page but not the purchase.
  Ref<AsyncContext> Page(char name) {
    return Async::Run([this, name]() -> Task<> {
      try {
        heard += fmt::format("{}{} ", name, co_await Buy());
      } catch (const std::exception&) {
        heard += fmt::format("{} {} ", name, Describe(std::current_exception()));
      }
    });
  }
};

}  // namespace

TEST(Changes, TwoTapsBuyOnceAndTheWalletFollowsThoughThePageHasGone) {
  HatShop shop;
  auto first = shop.Page('a'), second = shop.Page('b');
  shop.frames.Run(2);
  EXPECT_TRUE(shop.changes.IsRunning("buy hat"));
  // Cancelling one page leaves the change running for the other, which then hears 70.
  first->Cancel();
  shop.frames.Run();
  EXPECT_EQ(shop.heard, "a AsyncCancelException ");
  shop.answer.Finish(70);
  EXPECT_EQ(shop.heard, "a AsyncCancelException b70 ");
  EXPECT_EQ(shop.wallet, 70);
  EXPECT_EQ(shop.requests, 1);
  EXPECT_FALSE(shop.changes.IsRunning("buy hat"));

  // The first change is over and its key free, so this purchase sends a second request.
  shop.answer = {};
  auto third = shop.Page('c');
  shop.frames.Run(2);
  EXPECT_EQ(shop.requests, 2);
  third->Cancel();
  shop.answer.Finish(40);
  EXPECT_EQ(shop.wallet, 40);
}

TEST(Changes, AnErrorReachesAllWhoWaitOrIsReported) {
  HatShop shop;
  auto first = shop.Page('a'), second = shop.Page('b');
  shop.frames.Run(2);
  shop.answer.Fail(std::make_exception_ptr(Error("too dear")));
  EXPECT_EQ(shop.heard, "a Error: too dear b Error: too dear ");

  shop.answer = {};
  auto third = shop.Page('c');
  shop.frames.Run(2);
  // Nobody is left to hear this error, so it must turn up among the errors of the frames instead
  // of vanishing.
  third->Cancel();
  shop.answer.Fail(std::make_exception_ptr(Error("sold out")));
  shop.frames.Run();
  EXPECT_EQ(shop.frames.TakeErrors(), std::vector<std::string>{"Error: sold out"});

  shop.answer = {};
  auto fourth = shop.Page('d');
  shop.frames.Run(2);
  fourth->Cancel();
  shop.answer.Fail(std::make_exception_ptr(UnansweredQuestionException()));  // nobody wants to know any more
  shop.frames.Run();
  EXPECT_TRUE(shop.frames.TakeErrors().empty());
}

TEST(Changes, TheEndOfAUsersSessionEndsThemAndALostConnectionDoesNot) {
  HatShop shop;
  auto page = shop.Page('a');
  shop.frames.Run(2);
  // A lost connection may come back, so the change keeps waiting; only the logout below ends it.
  Signal::Dispatch(Signals::SessionEnd{.Exception = std::make_exception_ptr(ConnectionErrorException())});
  EXPECT_TRUE(shop.changes.IsRunning("buy hat"));
  // The logout comes in the same frame, before the body could start, and the body fails the test
  // if it ever runs.
  auto unstarted = shop.changes.Once("never", []() -> Task<> { ADD_FAILURE(); co_return; });
  Signal::Dispatch(Signals::SessionEnd{.Exception = std::make_exception_ptr(LogoutException())});
  shop.frames.Run(2);
  EXPECT_THROW(unstarted.Take(), AsyncCancelException);
  EXPECT_FALSE(shop.changes.IsRunning("buy hat"));  // the next user may buy one
  shop.answer.Fail(std::make_exception_ptr(AsyncCancelException()));  // as the session does
  EXPECT_EQ(shop.heard, "a AsyncCancelException ");
}

TEST(Changes, OfOneThingGoOneAfterAnotherWhateverTheirOutcomes) {
  AsyncFrames frames;
  Changes changes;
  std::string log;
  std::vector<TaskSource<>> answers(4);
  auto change = [&](std::string key, int number) {
    // Changes with the same key wait for each other, those with different keys do not: 3 starts
    // beside 0, while 1 and 2 queue.
    return changes.InTurn(key, [&, number]() -> Task<> {
      log += fmt::format("{} ", number);
      co_await answers[number].GetTask();
    });
  };
  std::vector<Task<>> all;
  all.push_back(change("a", 0));
  all.push_back(change("a", 1));
  all.push_back(change("a", 2));
  all.push_back(change("b", 3));
  frames.Run(3);
  EXPECT_EQ(log, "0 3 ");
  // The failure belongs to the task of change 0 alone; the next in line starts as if it had
  // succeeded.
  answers[0].Fail(std::make_exception_ptr(Error("refused")));
  frames.Run();
  EXPECT_EQ(log, "0 3 1 ");
  answers[1].Finish();
  frames.Run();
  EXPECT_EQ(log, "0 3 1 2 ");
  EXPECT_THROW(all[0].Take(), Error);

  bool isDone = false;
  all.push_back(changes.InTurn("c", [&]() -> Task<> {
    co_await Async::Yield();
    // The outer change waits for this one, so queueing it behind the outer or the one already
    // waiting would block all three for good.
    co_await changes.InTurn("c", [&]() -> Task<> { isDone = true; co_return; });  // another one waits already
  }));
  all.push_back(changes.InTurn("c", []() -> Task<> { co_return; }));
  frames.Run(5);
  EXPECT_TRUE(isDone && all.back().IsDone());
}

TEST(Wishes, SendTheNewestWishIfItDiffers) {
  AsyncFrames frames;
  std::string sent;
  TaskSource<> answer;
  Wishes<bool> likes([&](std::string post, bool liked) -> Task<> {
    sent += fmt::format("{}{} ", post, liked ? '+' : '-');
    // Each sending needs a fresh source, made before it is awaited.
    answer = {};
    co_await answer.GetTask();
  });
  auto first = likes.Want("p", true);
  frames.Run();
  (void)likes.Want("p", false);
  // The wish goes from true to false and back while the first sending is under way. What was sent
  // matches the last wish, so p- is never sent.
  auto last = likes.Want("p", true);
  EXPECT_EQ(likes.Wanted("p"), true);
  answer.Finish();  // as wished: nothing more to do
  EXPECT_TRUE(last.IsDone());
  EXPECT_EQ(likes.Wanted("p"), std::nullopt);
  frames.Run();
  // Its wish was replaced by the false one, so it counts as cancelled although the value it wanted
  // was sent.
  EXPECT_THROW(first.Take(), AsyncCancelException);

  (void)likes.Want("p", false);
  frames.Run();
  auto again = likes.Want("p", true);
  // Now false was sent but true is wanted, so finishing starts a new sending at once, and the
  // answer failed below is already that of the new one.
  answer.Finish();
  EXPECT_FALSE(again.IsDone());
  answer.Fail(std::make_exception_ptr(Error("refused")));  // reaches the one who wants it now
  EXPECT_THROW(again.Take(), Error);
  EXPECT_EQ(likes.Wanted("p"), std::nullopt);
  EXPECT_EQ(sent, "p+ p- p+ ");

  // Equal wishes share one sending, and both callers learn of its end.
  auto one = likes.Want("p", true), same = likes.Want("p", true);
  frames.Run();
  answer.Finish();
  EXPECT_NO_THROW(one.Take());
  EXPECT_NO_THROW(same.Take());
  EXPECT_EQ(sent, "p+ p- p+ p+ ");
}

}  // namespace Vaziza
