#pragma once

namespace Vaziza {

// Curves that turn the time of a movement, from 0 to 1, into the way that it has gone. All begin at 0 and end at 1;
// some leave that range in between. They shape the beginning of a movement; tweens mirror them for its end.
namespace Easing {

float Quadratic(float t);
float Cubic(float t);
float Back(float t, float amplitude);
float Circle(float t);
float Exponential(float t, float exponent);
float Sine(float t);
float CubicBezier(float t, float x1, float y1, float x2, float y2);  // t is the curve's parameter, not its x
float Bounce(float t, float bounces, float bounciness);  // each bounce is so many times as long as the one before
float Elastic(float t, float oscillations, float springiness);

}  // namespace Easing

using EaseFunction = std::function<float(float t, const Vector4& parameters)>;

}  // namespace Vaziza
