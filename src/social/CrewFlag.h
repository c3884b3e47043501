#pragma once
#include "core/ObjectId.h"

namespace Vaziza {

class WireBuilder;

// The picture of a crew: a base, a pattern on it, an emblem on top.
struct CrewFlag {
  // What there is to choose from, as the servers call it
  static constexpr std::string_view Emblems[] = {"arrow", "arrowhead", "circlestripe", "deadchicken", "doubleaxe",
                                                 "eagle", "monogram",  "navajo",       "stars"};
  static constexpr int PatternCount = 8;

  std::optional<std::string> Emblem{};  // by name
  Color EmblemColor = Color::Clear();
  int32_t PatternIndex = 0;  // counts from 1; 0 is none
  Color PatternColor = Color::Clear(), BaseColor = Color::Clear();

  static CrewFlag Random(std::span<const Color> colors);
  static CrewFlag Read(const fbs::crew::CrewFlag& flag);
  flatbuffers::Offset<fbs::crew::CrewFlag> Serialize(WireBuilder& builder) const;
  ObjectId Id() const;  // flags that look the same have the same
};

}  // namespace Vaziza
