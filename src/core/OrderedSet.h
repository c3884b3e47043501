#pragma once
#include <list>

namespace Vaziza {

// Keeps the order in which its elements were added last.
template <class T>
class OrderedSet {
 public:
  OrderedSet() = default;
  OrderedSet(OrderedSet&&) = default;  // no copies: the places would be those of the original
  OrderedSet& operator=(OrderedSet&&) = default;

  void Add(const T& item) {
    auto [found, isNew] = _places.try_emplace(item);
    if (!isNew) _items.erase(found->second);
    found->second = _items.insert(_items.end(), item);
  }
  void Remove(const T& item) {
    auto found = _places.find(item);
    if (found == _places.end()) return;
    _items.erase(found->second);
    _places.erase(found);
  }
  void Clear() {
    _items.clear();
    _places.clear();
  }
  bool Contains(const T& item) const { return _places.contains(item); }
  int Count() const { return int(_items.size()); }
  const std::list<T>& Items() const { return _items; }  // the oldest first

 private:
  std::list<T> _items;
  std::unordered_map<T, typename std::list<T>::iterator> _places;
};

}  // namespace Vaziza
