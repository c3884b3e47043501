#pragma once

namespace Vaziza {

// Gives its values back by priority, the smallest first. Equal ones come in an order that depends only on what was put
// in and taken out: it decides between paths of the same length, so it has to stay as it is.
template <class T>
class MinHeap {
 public:
  explicit MinHeap(int capacity) { _elements.reserve(capacity); }

  int Count() const { return int(_elements.size()); }
  void Clear() { _elements.clear(); }
  float PeekPriority() const { return _elements.front().priority; }  // not when it is empty

  void Insert(float priority, T value) {
    size_t i = _elements.size();
    _elements.push_back({priority, value});
    for (size_t parent; i > 0 && priority < _elements[parent = (i - 1) / 2].priority; i = parent) {
      _elements[i] = _elements[parent];
    }
    _elements[i] = {priority, value};
  }

  T ExtractMin() {  // not when it is empty
    T result = _elements.front().value;
    _elements.front() = _elements.back();
    _elements.pop_back();
    for (size_t i = 0;;) {
      size_t smallest = i;
      for (size_t child : {2 * i + 1, 2 * i + 2}) {
        if (child < _elements.size() && _elements[child].priority < _elements[smallest].priority) smallest = child;
      }
      if (smallest == i) return result;
      std::swap(_elements[i], _elements[smallest]);
      i = smallest;
    }
  }

 private:
  struct Element {
    float priority;
    T value;
  };
  std::vector<Element> _elements;
};

}  // namespace Vaziza
