/*
 * Times the typesetter on one short label: laid out with its shapes forgotten, laid out again, and
 * measured at changing widths.
 */
#include <benchmark/benchmark.h>

#include "engine/text/Typesetter.h"

namespace Vaziza::Engine {

namespace {

constexpr char Label[] = "Forty characters of text make one label.";

FontLibrary& Fonts() {
  static FontLibrary fonts;
  return fonts;
}

void ShapeAndLayOut(benchmark::State& state) {
  Typesetter setter(Fonts());
  for (auto _ : state) {
    setter.ForgetShapes();
    benchmark::DoNotOptimize(setter.LayOut(Label, {}, {200, 100}));
  }
}
BENCHMARK(ShapeAndLayOut);

void LayOutAgain(benchmark::State& state) {
  Typesetter setter(Fonts());
  for (auto _ : state) benchmark::DoNotOptimize(setter.LayOut(Label, {}, {200, 100}));
}
BENCHMARK(LayOutAgain);

void MeasureAgain(benchmark::State& state) {
  Typesetter setter(Fonts());
  float width = 100;
  // The width alternates between 200 and 100, so two measurements in a row do not ask for the same
  // one.
  for (auto _ : state) benchmark::DoNotOptimize(setter.MeasureText(Label, {}, width = 300 - width));
}
BENCHMARK(MeasureAgain);

}  // namespace

}  // namespace Vaziza::Engine
