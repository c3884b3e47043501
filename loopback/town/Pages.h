/*
 * Cuts a list into pages that continue after the last id already shown, and turns a list of ids
 * that may be null into a set.
 */
#pragma once
#include <set>
#include <span>

namespace Vaziza::Loopback {

constexpr size_t PageSize = 20;

// Whole pages begin after the one of that id, or with the first.
template <class T, class Id>
std::span<const T> PageAfter(const std::vector<T>& all, const std::string& lastId, Id idOf,
                             size_t pageSize = PageSize) {
  const auto last = lastId.empty() ? all.end() : std::ranges::find(all, lastId, idOf);
  // An id that isn't found gives an empty page instead of starting over: first becomes all.size(),
  // which leaves nothing to take.
  const size_t first = last == all.end() ? (lastId.empty() ? 0 : all.size()) : size_t(last - all.begin()) + 1;
  return std::span(all).subspan(first, std::min(pageSize, all.size() - first));
}

inline std::set<std::string> SetOf(const flatbuffers::Vector<flatbuffers::Offset<flatbuffers::String>>* ids) {
  std::set<std::string> set;
  if (ids) for (auto* id : *ids) set.insert(id->str());
  return set;
}

}  // namespace Vaziza::Loopback
