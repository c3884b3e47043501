#include "core/Async.h"

#include <future>

#include "engine/EngineLog.h"
#include "engine/FrameLoop.h"

namespace Vaziza {

namespace {

std::atomic<AsyncRuntime*> s_runtime = nullptr;
std::atomic<MainQueue*> s_main = nullptr;  // apart from it: any thread may post while it ends

// Abandoned work may be told to go on after the end of its pool: the pools stay, without their threads.
auto& EndedPools() {
  static auto* pools = new std::vector<std::unique_ptr<WorkerPool>>;
  return *pools;
}

}  // namespace

Task<> FunctionWorker::DoWork(Function function) {
  _line = static_cast<int>(function.place.line());
  _file = function.place.file_name();
  auto idle = Connection([this] { _file = nullptr; });
  co_await function.call();
}

std::string FunctionWorker::ToString() const {
  const char* file = _file;
  return file ? fmt::format("{}: {}", file, _line.load()) : "";
}

AsyncRuntime::AsyncRuntime(int processors)
    : _main(Engine::FrameLoop::Current().Posted()),
      _workers(std::make_unique<WorkerPool>(std::max(processors, 4))),
      _functions(std::clamp(processors - 2, 2, 8), &AsyncStats::QueueWaitCount, &AsyncStats::QueueRunCount),
      _mainDispatcher(std::make_shared<MainTaskDispatcher>(_main)),
      _immediateDispatcher(std::make_shared<ImmediateTaskDispatcher>()) {
  int concurrency = AsyncTaskManager::MaxConcurrency(processors);
  _workerDispatcher = std::make_shared<WorkerThreadTaskDispatcher>(_main, *_workers, concurrency);
  _highConcurrencyDispatcher = std::make_shared<WorkerThreadTaskDispatcher>(_main, *_workers, 3 * concurrency);
  s_runtime = this;
  s_main = &_main;
}

AsyncRuntime::~AsyncRuntime() {
  // Cancelled work ends at its next wait, and may begin more. Work that waits for something else than its context would
  // hold up the end of the program for ever: after some seconds it is left behind.
  auto end = std::chrono::steady_clock::now() + std::chrono::seconds(5);
  for (; AsyncContext::AnyRunning(); std::this_thread::sleep_for(std::chrono::microseconds(100))) {
    AsyncContext::CancelAll();
    _main.RunOnce();
    if (std::chrono::steady_clock::now() < end) continue;
    Engine::LogWarning("some asynchronous work does not end");
    break;
  }
  auto runPosted = [this] {  // and what that posts in turn; but some actions post themselves again for ever
    for (int i = 0; i < 100 && _main.RunOnce(); ++i) {
    }
  };
  runPosted();
  // A worker that waits for a file or a device may never come back: the program ends without it.
  auto ended = std::make_shared<std::promise<void>>();
  std::thread([workers = _workers.get(), ended] {
    workers->End();
    ended->set_value();
  }).detach();
  if (ended->get_future().wait_for(std::chrono::seconds(5)) != std::future_status::ready) {
    Engine::LogWarning("a worker does not end");
  }
  runPosted();
  s_main = nullptr;
  s_runtime = nullptr;
  EndedPools().push_back(std::move(_workers));
}

AsyncRuntime& AsyncRuntime::Current() {
  auto* runtime = s_runtime.load();
  if (!runtime) throw Error("the asynchronous layer is not loaded");
  return *runtime;
}

Scheduler& Async::Main() { return AsyncRuntime::Current()._main; }
Scheduler& Async::Workers() { return *AsyncRuntime::Current()._workers; }
bool Async::IsMainThread() { return Scheduler::Current() == &Main(); }

void Async::RunOnMainThread(std::function<void()> action) {
  auto* main = s_main.load();
  main && Scheduler::Current() != main ? main->Post(std::move(action)) : action();
}

void Async::RunNextFrameOnMainThread(std::function<void()> action) {
  if (auto* main = s_main.load()) main->Post(std::move(action));
}

Ref<AsyncContext> Async::RunNextRenderFrame(std::function<void()> action, int frames) {
  int end = Engine::FrameLoop::Current().Time().renderedFrames + frames;
  return Run([end, action = std::move(action)]() -> Task<> {
    while (Engine::FrameLoop::Current().Time().renderedFrames < end) co_await Yield();
    action();
  });
}

Task<> Async::RunQueuedAsync(std::function<Task<>()> function, AsyncPriority priority, std::source_location place) {
  return AsyncRuntime::Current()._functions.EnqueueAsync({std::move(function), place}, priority);
}

int Async::QueueConcurrency() { return AsyncRuntime::Current()._functions.MaxConcurrency(); }
std::string Async::DebugDump() { return AsyncRuntime::Current()._functions.DebugDump(); }

Ref<IAsyncTaskDispatcher> AsyncTaskManager::MainDispatcher() { return AsyncRuntime::Current()._mainDispatcher; }
Ref<IAsyncTaskDispatcher> AsyncTaskManager::ImmediateDispatcher() {
  return AsyncRuntime::Current()._immediateDispatcher;
}
Ref<IAsyncTaskDispatcher> AsyncTaskManager::WorkerThreadDispatcher() {
  auto& runtime = AsyncRuntime::Current();
  return runtime._highConcurrency ? runtime._highConcurrencyDispatcher : runtime._workerDispatcher;
}
void AsyncTaskManager::ToggleHighConcurrency(bool highConcurrency) {
  AsyncRuntime::Current()._highConcurrency = highConcurrency;
}

int AsyncTaskManager::MaxConcurrency(int processors) {
  return std::max(processors > 4 ? processors - 2 : processors - 1, 1);
}

}  // namespace Vaziza
