#pragma once
#include <cstddef>

namespace Vaziza {

// What the program takes of the device. Each takes a microsecond or two to ask.
size_t MemoryTaken();    // bytes; without its files, which the system can read again
double SecondsWorked();  // by this thread. A device that is busy with other things makes them no more

}  // namespace Vaziza
