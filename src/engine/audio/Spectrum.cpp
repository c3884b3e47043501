/*
 * Weighs the samples with a window, transforms them with libavutil's FFT and scales the result
 * into strengths.
 */
#include "engine/audio/Spectrum.h"

#include <complex>
#include <numbers>

extern "C" {
#include <libavutil/mem.h>
#include <libavutil/tx.h>
}

namespace Vaziza::Engine {

void Analyse(std::span<const float> samples, std::span<float> bands) {
  auto count = samples.size();
  std::vector<std::complex<float>> in(count), out(count);
  for (size_t i = 0; i < count; ++i) {
    double x = 2 * std::numbers::pi * static_cast<double>(i) / static_cast<double>(count);
    double window = 0.35875 - 0.48829 * std::cos(x) + 0.14128 * std::cos(2 * x) - 0.01168 * std::cos(3 * x);
    in[i] = samples[i] * static_cast<float>(window);
  }
  AVTXContext* context = nullptr;
  av_tx_fn transform = nullptr;
  float scale = 1;
  // The vectors promise no more than ordinary alignment, so the transform has to be told.
  av_tx_init(&context, &transform, AV_TX_FLOAT_FFT, 0, static_cast<int>(count), &scale, AV_TX_UNALIGNED);
  transform(context, out.data(), in.data(), sizeof(std::complex<float>));
  av_tx_uninit(&context);
  // A pure tone gives half of its strength to this half of the result, times the window's mean.
  float full = 0.35875f * static_cast<float>(count) / 2;
  // The second half of the result mirrors the first for real input and is left out. For 2048
  // samples full is 367.36. A constant 1 reads 2 in band 0, which has no mirrored half.
  for (size_t i = 0; i < bands.size(); ++i) bands[i] = std::abs(out[i]) / full;
}

}  // namespace Vaziza::Engine
