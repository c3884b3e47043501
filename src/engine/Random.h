#pragma once

// Chance for what users see and hear. Secrets and ids have better sources. From any thread.
namespace Vaziza::Engine {

float RandomBetween(float from, float to);  // either may come, too
int RandomIndex(size_t count);              // of so many things; there has to be one
void SeedRandom(uint32_t seed);             // what follows on this thread is the same each time

}  // namespace Vaziza::Engine
