#pragma once

namespace Vaziza {

// On this thread, new ids follow from a number and a time, until there are none: who goes through the same again gets
// the same ids.
struct ObjectIdSource {
  uint64_t number = 0;
  Clock::Utc time{};
};
void SetObjectIdSource(std::optional<ObjectIdSource> source);

}  // namespace Vaziza
