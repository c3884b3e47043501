#pragma once

namespace Vaziza {

// On this thread, new ids follow from a number and the time, until there is none: who goes through the same again gets
// the same ids.
void SetObjectIdSource(std::optional<uint64_t> number);

}  // namespace Vaziza
