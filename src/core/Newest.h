#pragma once
#include "core/Async.h"

namespace Vaziza {

// Work of which only the latest counts: a search while somebody types, the load behind a filter, the way into a room.
// A member of whoever wants it. Starting cancels what ran before, and so does the end of the owner.
//
//   Newest _search;
//
//   _search.Run([this, text](Newest::Turn turn) -> Task<> {
//     ShowSpinner(true);
//     auto end = turn.AtEnd([this] { ShowSpinner(false); });   // unless it belongs to a newer search by then
//     auto found = co_await Find(text);
//     if (!turn.IsNewest()) co_return;                         // ask after each await: even `this` may have gone
//     Show(found);
//   });
//
// An await through Async::Wait asks by itself: it never returns to work that is no longer the newest. Main thread.
class Newest {
 public:
  class Turn {
   public:
    bool IsNewest() const { return !_context->IsCancelled(); }
    // Runs the action when the connection goes, however the work ends; but not if a newer one has started, or if the
    // owner has gone.
    Connection AtEnd(std::function<void()> action) const {
      return Connection([latest = _latest, context = _context, action = std::move(action)] {
        Async::RunOnMainThread([=] {
          auto now = latest.lock();
          if (now && *now == context) Guarded(action);
        });
      });
    }

   private:
    friend class Newest;
    Turn(std::weak_ptr<Ref<AsyncContext>> latest, Ref<AsyncContext> context)
        : _latest(std::move(latest)), _context(std::move(context)) {}
    std::weak_ptr<Ref<AsyncContext>> _latest;
    Ref<AsyncContext> _context;
  };

  Newest() = default;
  Newest(const Newest&) = delete;
  ~Newest() { Cancel(); }

  // The function takes its turn or nothing.
  template <class F>
  Ref<AsyncContext> Run(F work) {
    Cancel();
    return *_latest = Async::Run([latest = std::weak_ptr(_latest), work = std::move(work)](
                                     Ref<AsyncContext> context) mutable -> Task<> {
      if constexpr (std::is_invocable_v<F&, Turn>) {
        co_await work(Turn(latest, std::move(context)));
      } else {
        co_await work();
      }
    });
  }
  void Cancel() {
    if (*_latest) (*_latest)->Cancel();
  }
  bool IsRunning() const { return *_latest && !(*_latest)->IsCompleted(); }

 private:
  const std::shared_ptr<Ref<AsyncContext>> _latest = std::make_shared<Ref<AsyncContext>>();
};

}  // namespace Vaziza
