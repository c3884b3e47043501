#pragma once
#include <functional>

namespace Vaziza {

// Calls the work for each number below `count`, on this thread and on workers that have nothing else to do, and returns
// when all is done. For short work that a frame waits for; where there are no workers the caller does it all.
void ParallelFor(size_t count, const std::function<void(size_t)>& work);

}  // namespace Vaziza
