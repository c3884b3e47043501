#pragma once
#include "base/Error.h"
#include "base/Geometry.h"

namespace Vaziza::Lua {

// What is no number would stay in every computation after it: the call does nothing, and the log says why.
template <class V>
V Finite(V value) {
  float size;
  if constexpr (std::floating_point<V>) size = float(value);
  else size = Dot(value, value);
  if (!std::isfinite(size)) throw Error("finite numbers are needed");
  return value;
}

}  // namespace Vaziza::Lua
