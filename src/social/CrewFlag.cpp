/*
 * Makes crew flags, by chance or from the wire, writes them back and derives an id from their
 * looks. Read and Serialize must agree that the base colour comes first in the list and the
 * pattern colour second, or the two would swap on each round trip.
 */
#include "social/CrewFlag.h"

#include "base/ColorExtensions.h"
#include "core/HashBuilder.h"
#include "engine/Random.h"
#include "net/WireRead.h"

namespace Vaziza {

namespace {

// A colour that is missing or cannot be parsed becomes white, so a flag can still be drawn.
Color ReadColor(const flatbuffers::String* text) {
  return (text ? ParseHexColor(text->string_view()) : std::nullopt).value_or(Color::White());
}

}  // namespace

// Each part has a colour of its own, or one wouldn't see it.
CrewFlag CrewFlag::Random(std::span<const Color> colors) {
  // A copy to draw from, so that taken colours can be removed; there must be at least one.
  std::vector left(colors.begin(), colors.end());
  const auto color = [&] {
    const auto found = left.begin() + Engine::RandomIndex(left.size());
    const Color chosen = *found;
    // The last colour stays, so short lists still serve all three draws: of two colours the emblem
    // takes one, and pattern and base share the other.
    if (left.size() > 1) left.erase(found);
    return chosen;
  };
  return {.Emblem = std::string(Emblems[Engine::RandomIndex(std::size(Emblems))]),
          .EmblemColor = color(),
          .PatternIndex = Engine::RandomIndex(PatternCount),
          .PatternColor = color(),
          .BaseColor = color()};
}

CrewFlag CrewFlag::Read(const fbs::crew::CrewFlag& flag) {
  auto* colors = flag.pattern_colors();  // the base, the pattern
  auto color = [&](uint32_t index) {
    // The list may be short: with a single entry the base gets it and the pattern turns white.
    return ReadColor(colors && index < colors->size() ? colors->Get(index) : nullptr);
  };
  return {.Emblem = OptionalText(flag.emblem()),
          .EmblemColor = ReadColor(flag.emblem_color()),
          .PatternIndex = flag.pattern(),
          .PatternColor = color(1),
          .BaseColor = color(0)};
}

flatbuffers::Offset<fbs::crew::CrewFlag> CrewFlag::Serialize(WireBuilder& builder) const {
  const auto colors = builder->CreateVectorOfStrings(std::vector{ToHex(BaseColor), ToHex(PatternColor)});
  const auto emblem = builder.Text(Emblem);
  return fbs::crew::CreateCrewFlag(builder, PatternIndex, colors, emblem, builder.Text(ToHex(EmblemColor)));
}

ObjectId CrewFlag::Id() const {
  // A new field that alters the look has to go in here too, or flags differing only in that would
  // share an id.
  return ObjectId::FromHash(HashBuilder()
                                .AddString(Emblem)
                                .AddColor(ToColor32(EmblemColor))
                                .AddInt(PatternIndex)
                                .AddColor(ToColor32(PatternColor))
                                .AddColor(ToColor32(BaseColor))
                                .ToHash());
}

}  // namespace Vaziza
