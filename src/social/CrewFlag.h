#pragma once
#include "core/ObjectId.h"

namespace Vaziza {

class WireBuilder;

// The picture of a crew: a base, a pattern on it, an emblem on top.
struct CrewFlag {
  std::optional<std::string> Emblem{};  // by name
  Color EmblemColor = Color::Clear();
  int32_t PatternIndex = 0;  // counts from 1; 0 is none
  Color PatternColor = Color::Clear(), BaseColor = Color::Clear();

  static CrewFlag Read(const fbs::crew::CrewFlag& flag);
  flatbuffers::Offset<fbs::crew::CrewFlag> Serialize(WireBuilder& builder) const;
  ObjectId Id() const;  // flags that look the same have the same
};

}  // namespace Vaziza
