#pragma once
#include "base/Curve.h"

// Curves that are made while the program runs. Keys stay in the order of their times.
namespace Vaziza::Engine {

AnimationCurve LinearCurve(float startTime, float startValue, float endTime, float endValue);
AnimationCurve EaseInOutCurve(float startTime, float startValue, float endTime, float endValue);
int AddKey(AnimationCurve& curve, float time, float value);  // its index; -1: there is one at that time
void RemoveKey(AnimationCurve& curve, int index);            // throws if there is none
// The curve goes on as it came, on the way from one neighbour to the other. The weight goes from what comes before, -1,
// to what comes after, 1.
void SmoothTangents(AnimationCurve& curve, int index, float weight);

}  // namespace Vaziza::Engine
