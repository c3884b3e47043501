#pragma once
#include "base/Transform2D.h"

// What flat things share: interface elements and the shapes that they are painted with.
namespace Vaziza::Engine {

Rect BoundsOf(const Rect& rect, const Transform2D& transform);  // of what a rectangle becomes, which may be turned

template <class T>
struct Sides {
  T left{}, top{}, right{}, bottom{};
  static constexpr Sides All(const T& value) { return {value, value, value, value}; }
  friend constexpr bool operator==(const Sides&, const Sides&) = default;
};

}  // namespace Vaziza::Engine
