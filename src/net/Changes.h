#pragma once
#include "core/Async.h"
#include "net/NetworkExceptions.h"

namespace Vaziza {

// One piece of work and all who wait for it. They may stop waiting; the work goes on.
class Change {
 public:
  virtual ~Change() = default;
  virtual void Dismiss() = 0;  // whoever waits; their wait ends as cancelled
  bool hasEnded = false;
  Ref<AsyncContext> context;
  Weak<Change> before;  // whose turn it is first
};

template <class T>
class ChangeOf final : public Change {
 public:
  ~ChangeOf() override { Dismiss(); }  // the work may never have begun
  void Dismiss() override {
    for (auto& source : std::exchange(_waiting, {})) {
      source.FailLater(std::make_exception_ptr(AsyncCancelException()));
    }
  }

  Task<T> Wait() {
    auto& source = _waiting.emplace_back();
    auto outcome = source.GetTask();
    auto waiting = AsyncContext::CurrentOrNone();
    CancelsSource<T> cancels(waiting ? waiting->CancellationToken() : std::stop_token(), source);
    co_return co_await std::move(outcome);
  }

  Task<> Follow(Task<T> work) {
    std::exception_ptr error;
    try {
      if constexpr (std::is_void_v<T>) {
        co_await std::move(work);
        End([](auto& source) { return source.Finish(); });
      } else {
        T result = co_await std::move(work);
        End([&](auto& source) { return source.Finish(result); });
      }
      co_return;
    } catch (...) {
      error = std::current_exception();
    }
    const bool isHeard = End([&](auto& source) { return source.Fail(error); });
    // What nobody wants to know any more may stay unanswered.
    if (!isHeard && !ErrorAs<UnansweredQuestionException>(error)) std::rethrow_exception(error);
  }

 private:
  template <class F>
  bool End(F tell) {  // false if nobody waits any more
    hasEnded = true;
    bool isHeard = false;
    for (auto& source : std::exchange(_waiting, {})) isHeard |= tell(source);
    return isHeard;
  }

  std::vector<TaskSource<T>> _waiting;
};

// What changes something on the server belongs to its manager. It runs in a context of its own, so what the answer
// brings (a wallet, an inventory, a record) is taken in even if the page that asked has gone. Pages await it; closing
// them ends their wait and nothing else. An error that no page is left to hear of is reported.
//
//   Changes _changes;  // a member of the manager
//
//   Task<Ref<GameItem>> ShopManager::Buy(std::string offerId) {
//     return _changes.Once("buy " + offerId, [this, offerId]() -> Task<Ref<GameItem>> {
//       auto answer = co_await SendBuyRequest(offerId);
//       _inventory->Update(*answer->wallet());
//       co_return TakeIn(*answer->item());
//     });
//   }
//
// All of it ends with the session of its user, but goes on when only the connection was lost. Main thread.
class Changes {
  template <class F>
  using ResultOf = decltype(std::declval<std::invoke_result_t<F&>>().Take());

 public:
  Changes();
  Changes(const Changes&) = delete;
  ~Changes() { Cancel(); }

  // Whoever asks for the same while it is under way gets the same outcome: two taps buy once. The key says what is done
  // to what.
  template <class F>
  Task<ResultOf<F>> Once(std::string key, F work) {
    auto& change = _once[key];
    auto running = change.lock();
    if (!running || running->hasEnded) return Start(_once, std::move(key), nullptr, std::move(work));
    if (running->context == AsyncContext::CurrentOrNone()) throw Error(fmt::format("'{}' waits for itself", key));
    auto same = std::dynamic_pointer_cast<ChangeOf<ResultOf<F>>>(running);
    if (!same) throw Error(fmt::format("two kinds of changes have the key '{}'", key));
    return same->Wait();
  }

  // Begins when all that came before it for that key has ended, whatever its outcome. The key says what is changed. What
  // a change itself asks for is part of its turn.
  template <class F>
  Task<ResultOf<F>> InTurn(std::string key, F work) {
    auto before = _inTurn[key].lock();
    for (auto each = before; each; each = each->before.lock()) {
      if (each->context == AsyncContext::CurrentOrNone()) return Now(std::move(work));
    }
    return Start(_inTurn, std::move(key), std::move(before), std::move(work));
  }

  bool IsRunning(const std::string& key) const;  // one or the other
  void Dismiss(const std::string& key);  // whoever waits for that `Once`: their wait ends as cancelled, the work goes on
  void Cancel();

 private:
  using ByKey = std::unordered_map<std::string, std::weak_ptr<Change>>;

  template <class F>
  static Task<ResultOf<F>> Now(F work) {  // which is kept meanwhile
    co_return co_await work();
  }
  template <class F>
  static Task<ResultOf<F>> Start(ByKey& changes, std::string key, Ref<Change> before, F work) {
    auto change = std::make_shared<ChangeOf<ResultOf<F>>>();
    change->before = before;
    std::erase_if(changes, [](auto& entry) { return entry.second.expired(); });
    changes[std::move(key)] = change;
    auto outcome = change->Wait();
    auto* self = change.get();
    self->context = Async::Run([change = std::move(change), before = before ? before->context : nullptr,
                                work = std::move(work)](Ref<AsyncContext> context) mutable -> Task<> {
      if (before) co_await before->WhenCompleted();
      context->ThrowIfCancelled();
      co_await change->Follow(work());
    });
    return outcome;
  }

  ByKey _once, _inTurn;
  Connection _listening;
};

// For likes, follows and switches: whoever taps says what is wanted, not "the other way round". One request at a time
// for each key; if something else is wanted by then, another one follows.
//
//   Wishes<bool> _likes{[this](std::string postId, bool liked) { return SendLike(postId, liked); }};
//
//   co_await _likes.Want(post.Id, true);  // ends as cancelled if something else is wanted meanwhile
//
// The record changes when the answer has come, so after a failure the confirmed state is simply still there. What is
// shown meanwhile: _likes.Wanted(post.Id).value_or(post.IsLiked).
template <class T>
class Wishes {
 public:
  using Send = std::function<Task<>(std::string key, T wish)>;
  explicit Wishes(Send send) : _send(std::move(send)) {}

  Task<> Want(std::string key, T wish) {
    std::erase_if(_wanted, [](auto& entry) { return entry.second.expired(); });
    auto wanted = Running(key);
    if (wanted && *wanted != wish) {
      *wanted = std::move(wish);
      _changes.Dismiss(key);
    } else if (!wanted) {
      _wanted[key] = wanted = std::make_shared<T>(std::move(wish));
    }
    return _changes.Once(key, [this, key, wanted]() -> Task<> {
      for (std::optional<T> sent; sent != *wanted;) {
        sent = *wanted;
        co_await _send(key, *sent);
      }
    });
  }
  std::optional<T> Wanted(const std::string& key) const {  // while it is under way
    auto wanted = Running(key);
    return wanted ? std::optional(*wanted) : std::nullopt;
  }

 private:
  std::shared_ptr<T> Running(const std::string& key) const {
    auto found = _wanted.find(key);
    return found != _wanted.end() && _changes.IsRunning(key) ? found->second.lock() : nullptr;
  }

  const Send _send;
  std::unordered_map<std::string, std::weak_ptr<T>> _wanted;
  Changes _changes;
};

}  // namespace Vaziza
