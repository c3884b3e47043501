#pragma once
#include "base/Ref.h"
#include "base/Task.h"

namespace Vaziza {

// A list to its end, each entry once: servers that know no pages send the first one again, and lists move meanwhile.
template <class T>
struct Page {
  std::vector<Ref<T>> Items;
  std::string LastId;  // empty: there are no more
};
template <class T>
Task<std::vector<Ref<T>>> ReadAllPages(std::function<Task<Page<T>>(std::string lastId, int page)> read,
                                       size_t most = 100'000) {
  std::vector<Ref<T>> all;
  std::set<std::string> known, ends{""};
  for (std::string last; all.size() < most;) {
    const auto page = co_await read(last, int(ends.size()) - 1);
    std::ranges::copy_if(page.Items, std::back_inserter(all), [&](auto& item) { return known.insert(item->Id).second; });
    if (!ends.insert(page.LastId).second) break;
    last = page.LastId;
  }
  co_return all;
}

// One of those that are numbered.
template <class T>
Page<T> PageOf(std::vector<Ref<T>> items, bool hasMore) {
  std::string last = hasMore && !items.empty() ? items.back()->Id : "";
  return {std::move(items), std::move(last)};
}

}  // namespace Vaziza
