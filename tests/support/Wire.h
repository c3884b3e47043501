#pragma once
#include "net/WireReader.h"

namespace Vaziza {

// A table as it arrives from a server: Wire([](WireBuilder& out) { return fbs::crew::CreateCrew(out); }).
template <class F>
auto Wire(F write) {
  WireBuilder out;
  auto table = write(out);
  using Table = typename decltype([]<class T>(flatbuffers::Offset<T>) { return std::type_identity<T>(); }(table))::type;
  return ReadBuffer<Table>(std::move(out).Finish(table));
}

}  // namespace Vaziza
