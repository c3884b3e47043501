#pragma once

// What a world's scripts may make of things that weigh little for them and much for the program. Bindings ask where the
// value enters: RequireAtMost(count, Limits::LinePoints, "points"). Time, memory and depth of scripts themselves stand
// in native/scripts/Scripts.h.
namespace Vaziza::Lua {

struct Limits {
  static constexpr int Nodes = 50'000, Components = 100, Elements = 20'000, Levels = 256;
  static constexpr int TextLength = 20'000, LongText = 1'000'000, LettersInFrame = 2'000'000;
  static constexpr int Sounds = 32, NewNames = 20'000;
  static constexpr int TextureSide = 4'096, MeshVertices = 250'000;
  static constexpr int64_t TextureBytes = 256 << 20, MeshBytes = 256 << 20;
  static constexpr int64_t PropertyBytes = 64 << 20;  // in materials and blocks
  static constexpr int LinePoints = 10'000, AllLinePoints = 200'000, Particles = 10'000;
  static constexpr int TableValues = 1'000'000;  // read or made in one call
  static constexpr float SimulatedSeconds = 60;
  static constexpr int PrintedLines = 100, PrintedBytes = 4'096;  // lines a second, bytes a line
};

// Throws: the call does nothing, and the log says why.
inline void RequireAtMost(double value, double limit, std::string_view what) {
  if (!(value <= limit))
    throw Error(fmt::format("too many {}: {:.0f}, and a world may have {:.0f}", what, value, limit));
}

}  // namespace Vaziza::Lua
