/*
 * Settles a task once, as completed or cancelled, and tells its watchers. Whichever of Complete
 * and Cancel takes the lock first decides the outcome. Both then go through Notify, which holds
 * the news back while a job is between BeginJob and EndJob. A chain's token passes a cancellation
 * on to the active task and to one extra action. The delays at the end run a wait as such a job.
 */
#include "core/AsyncTask.h"

namespace Vaziza {

std::exception_ptr TaskCancelled() { return std::make_exception_ptr(AsyncTaskCancelledException()); }

bool AsyncTaskState::IsCompleted() const {
  std::lock_guard guard(_lock);
  return _completed;
}

bool AsyncTaskState::IsCancelled() const {
  std::lock_guard guard(_lock);
  return _cancelled;
}

std::exception_ptr AsyncTaskState::Error() const {
  std::lock_guard guard(_lock);
  return _cancelled ? TaskCancelled() : _error;
}

bool AsyncTaskState::Cancel() {
  {
    std::lock_guard guard(_lock);
    if (_completed || _cancelled) return false;
    _cancelled = true;
  }
  Notify();
  return true;
}

bool AsyncTaskState::Fail(std::exception_ptr error) {
  if (!ErrorAs<AsyncTaskCancelledException>(error)) return Complete([&] { _error = error; });
  Cancel();
  return true;
}

// The store shares the lock with the flag, so no reader sees a completed task without its result.
// It must not call back into this state, whose mutex is not recursive.
bool AsyncTaskState::Complete(const std::function<void()>& store) {
  {
    std::lock_guard guard(_lock);
    if (_completed || _cancelled) return false;
    store();
    _completed = true;
  }
  Notify();
  return true;
}

bool AsyncTaskState::BeginJob() {
  std::lock_guard guard(_lock);
  return _jobInProgress = !_completed && !_cancelled;
}

void AsyncTaskState::EndJob() {
  {
    std::lock_guard guard(_lock);
    // A job that has reported is ended again when its last copy goes; only the first call gets
    // past here.
    if (!std::exchange(_jobInProgress, false)) return;
  }
  Notify();
}

// While a job runs, a cancellation shows in the flags; those who watch hear of it when the job has reported.
void AsyncTaskState::Notify() {
  auto self = shared_from_this();  // an observer may drop the last handle
  decltype(_observers) observers;
  std::function<void()> chain, displaced;  // go after the lock, as all that they hold
  {
    std::lock_guard guard(_lock);
    if (!(_completed || _cancelled) || _jobInProgress) return;
    // Taken out under the lock, so two threads that arrive together can't call a watcher twice.
    observers.swap(_observers);
    chain.swap(_chain);
    displaced.swap(_displaced);
  }
  for (auto& [id, observer] : observers) Guarded(observer);
  if (chain) Guarded(chain);
}

Connection AsyncTaskState::Observe(std::function<void()> observer) {
  int id;
  {
    std::lock_guard guard(_lock);
    id = ++_lastObserver;
    _observers.emplace_back(id, std::move(observer));
  }
  // If the task is already final with no job in progress, the new observer is called before
  // Observe returns, and the connection then has nothing to remove.
  Notify();
  return Connection([id, weak = weak_from_this()] {
    auto self = weak.lock();
    if (!self) return;
    // Declared before the guard, so the observer is destroyed after the unlock.
    std::function<void()> removed;
    std::lock_guard guard(self->_lock);
    auto found = std::ranges::find(self->_observers, id, &std::pair<int, std::function<void()>>::first);
    if (found == self->_observers.end()) return;
    removed = std::move(found->second);
    self->_observers.erase(found);
  });
}

void AsyncTaskState::Chain(std::function<void()> observer, std::function<void()> displaced) {
  {
    std::lock_guard guard(_lock);
    // After the swaps the parameters hold the former pair, so the call below tells the follower
    // that lost its place.
    _chain.swap(observer);
    _displaced.swap(displaced);
  }
  if (displaced) displaced();
  Notify();
}

void AsyncChainCancellationToken::SetActiveTask(const Ref<AsyncTaskState>& task) {
  std::lock_guard guard(_lock);
  _activeTask = task;
}

void AsyncChainCancellationToken::SetOnCancelled(std::function<void()> action) {
  {
    std::lock_guard guard(_lock);
    if (!_cancelled) return _onCancelled.swap(action);  // the old one goes after the lock, with what it holds
  }
  if (action) action();
}

bool AsyncChainCancellationToken::IsCancelled() const {
  std::lock_guard guard(_lock);
  return _cancelled;
}

void AsyncChainCancellationToken::Cancel() {
  Ref<AsyncTaskState> active;
  std::function<void()> onCancelled;
  {
    std::lock_guard guard(_lock);
    if (std::exchange(_cancelled, true)) return;
    active = _activeTask.lock();
    onCancelled.swap(_onCancelled);
  }
  // Called without the lock, because watchers and the action may come back to this token, as a
  // followed task does with SetOnCancelled.
  if (active) active->Cancel();
  if (onCancelled) onCancelled();
}

namespace {

AsyncTask<VoidResult> CreateFromWait(std::function<Task<>()> wait) {
  auto run = [wait = std::move(wait)](AsyncTask<VoidResult>::Job job) {
    Async::Run([wait, job]() -> Task<> {
      co_await wait();
      // If the task was cancelled meanwhile, the result is dropped, but this still ends the job
      // and so releases the held-back news.
      job.Complete({});
    });
  };
  return AsyncTask<VoidResult>::Start(std::move(run), AsyncTaskManager::ImmediateDispatcher());
}

}  // namespace

AsyncTask<VoidResult> CreateDelay(int milliseconds) {
  return CreateFromWait([milliseconds] { return Async::Delay(milliseconds); });
}

AsyncTask<VoidResult> CreateFrameDelay(int frames) {
  return CreateFromWait([frames]() -> Task<> {
    for (int i = 0; i < frames; ++i) co_await Async::Yield();
  });
}

}  // namespace Vaziza
