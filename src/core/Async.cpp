#include "core/Async.h"

#include "engine/EngineLog.h"
#include "engine/FrameLoop.h"

namespace Vaziza {

namespace {

std::atomic<AsyncRuntime*> s_runtime = nullptr;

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
}

AsyncRuntime::~AsyncRuntime() {
  AsyncContext::CancelAll();
  // Cancelled work ends at its next wait. Work that waits for something else than its context would hold up the end of
  // the program for ever: after some seconds it is left behind.
  auto end = std::chrono::steady_clock::now() + std::chrono::seconds(5);
  while (_main.RunOnce() || AsyncContext::AnyRunning()) {
    if (std::chrono::steady_clock::now() > end) {
      Engine::LogWarning("some asynchronous work does not end");
      break;
    }
    std::this_thread::sleep_for(std::chrono::microseconds(100));
  }
  _workers.reset();  // late workers still ask where the main thread is
  while (_main.RunOnce()) {
  }
  s_runtime = nullptr;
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
  IsMainThread() ? action() : Main().Post(std::move(action));
}

void Async::RunNextFrameOnMainThread(std::function<void()> action) { Main().Post(std::move(action)); }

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
