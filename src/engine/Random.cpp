/*
 * Draws numbers from one generator per thread, seeded by the random device at its first use, so
 * that threads need no lock between them.
 */
#include "engine/Random.h"

#include <random>

namespace Vaziza::Engine {

namespace {

std::minstd_rand& Source() {
  thread_local std::minstd_rand source(std::random_device{}());
  return source;
}

}  // namespace

float RandomBetween(float from, float to) {
  constexpr auto least = std::minstd_rand::min(), most = std::minstd_rand::max();
  // The smallest draw gives exactly 0, the largest exactly 1.
  return std::lerp(from, to, static_cast<float>(static_cast<double>(Source()() - least) / (most - least)));
}

int RandomIndex(size_t count) {
  if (count == 0) throw Error("there is nothing to choose from");
  return static_cast<int>(std::uniform_int_distribution<size_t>(0, count - 1)(Source()));
}

void SeedRandom(uint32_t seed) { Source().seed(seed); }

}  // namespace Vaziza::Engine
