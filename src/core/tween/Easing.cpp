/*
 * Computes the curves as functions without state; some parameters that the formulas cannot bear
 * are replaced instead of refused.
 */
#include "core/tween/Easing.h"

#include <numbers>

namespace Vaziza::Easing {

namespace {

constexpr float Pi = std::numbers::pi_v<float>;

}  // namespace

float Quadratic(float t) { return t * t; }
float Cubic(float t) { return t * t * t; }
// Goes below 0 on its way: with amplitude 1, a t of 0.5 gives 0.125 - 0.5 = -0.375.
float Back(float t, float amplitude) { return t * t * t - std::max(amplitude, 0.0f) * t * std::sin(Pi * t); }
float Circle(float t) { return 1 - std::sqrt(1 - t * t); }

float Exponential(float t, float exponent) {
  // The formula would be 0 / 0 for this exponent; t is its limit.
  return exponent == 0 ? t : (std::exp(exponent * t) - 1) / (std::exp(exponent) - 1);
}

float Sine(float t) { return 1 + std::sin((1 - t) * (-Pi / 2)); }

float CubicBezier(float t, float, float y1, float, float y2) {
  float u = 1 - t;
  return 3 * u * u * t * y1 + 3 * u * t * t * y2 + t * t * t;
}

float Bounce(float t, float bounces, float bounciness) {
  if (!(bounciness > 0)) return Quadratic(t);              // nothing bounces
  if (std::abs(bounciness - 1) < 1e-3f) bounciness = 1.001f;  // the sums below need bounces that differ

  const float b = bounciness, q = std::pow(b, bounces);
  // With bounciness 2 and 3 bounces this is 1 + 2 + 4 and half of the next one, 4, so 11. That way
  // t = 1 falls on the top of the last bounce, whose height is 1.
  const float length = q * 0.5f + (1 - q) / (1 - b);  // of all bounces, in lengths of the first one
  const double passed = std::log(1 - (1.0 - b) * length * t) / std::log(static_cast<double>(b));
  const float index = std::floor(static_cast<float>(passed));

  const float scale = 1 / ((1 - b) * length);
  const float start = scale * (1 - std::pow(b, index)), end = scale * (1 - std::pow(b, index + 1));
  const float middle = (start + end) * 0.5f, half = middle - start, x = t - middle;
  const float height = std::pow(1 / b, bounces - index);
  return (x + half) * ((x - half) * (-height / (half * half)));
}

float Elastic(float t, float oscillations, float springiness) {
  // NaN and negative counts become 0, and 2.7 becomes 2. The quarter turn added to whole ones
  // makes the sine 1 at the end.
  const bool isCount = oscillations >= 0 && oscillations < 2147483648.0f;
  const float whole = isCount ? std::trunc(oscillations) : 0;
  return Exponential(t, std::max(springiness, 0.0f)) * std::sin((2 * Pi * whole + Pi / 2) * t);
}

}  // namespace Vaziza::Easing
