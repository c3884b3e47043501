#pragma once
#include <algorithm>
#include <vector>

namespace Vaziza {

// Takes one value out of the list, looking for it from the end on: what ends as a whole goes that way, and a long list
// would otherwise be gone through for each of its values.
template <class T>
void EraseLast(std::vector<T>& list, const T& value) {
  auto found = std::find(list.rbegin(), list.rend(), value);
  if (found != list.rend()) list.erase(std::prev(found.base()));
}

}  // namespace Vaziza
