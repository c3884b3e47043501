#pragma once

namespace Vaziza {

class AsyncContext;

// For what is worth a moment, but no more of the user's time: it goes on all the same.
//
//   co_await WaitAtMost(3, Async::Run([] { return TellServers(); }));
Task<> WaitAtMost(double seconds, Ref<AsyncContext> work);

}  // namespace Vaziza
