#pragma once

// Chance for what users see and hear. Secrets and ids have better sources. From any thread.
namespace Vaziza::Engine {

float RandomBetween(float from, float to);  // either may come, too
int RandomIndex(size_t count);              // of so many things; there has to be one

}  // namespace Vaziza::Engine
