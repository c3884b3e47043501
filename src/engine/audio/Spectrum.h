#pragma once

namespace Vaziza::Engine {

// The strength of each frequency, for twice as many samples as there are bands: a power of two.
void Analyse(std::span<const float> samples, std::span<float> bands);

}  // namespace Vaziza::Engine
