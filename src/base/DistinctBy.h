#pragma once
#include <unordered_set>

namespace Vaziza {

// The elements whose key has not come before, in their order.
template <class T, class F>
std::vector<T> DistinctBy(std::vector<T> elements, F key) {
  std::unordered_set<std::decay_t<std::invoke_result_t<F&, const T&>>> seen;
  std::erase_if(elements, [&](const T& element) { return !seen.insert(std::invoke(key, element)).second; });
  return elements;
}

}  // namespace Vaziza
