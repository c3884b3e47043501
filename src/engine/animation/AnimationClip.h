#pragma once
#include "base/Curve.h"
#include "engine/DataAsset.h"
#include "engine/Handle.h"
#include "engine/scene/Pose.h"

namespace Vaziza::Engine {

class Node;

// Something that a clip tells at a moment of it.
struct AnimationEvent {
  float time = 0;  // seconds
  std::string functionName{}, stringParameter{};
  float floatParameter = 0;
  int intParameter = 0;
  Handle<Object> objectReferenceParameter{};
  void ReadFields(DataReader& fields) { FIELDS(time, functionName, stringParameter, floatParameter, intParameter); }
};

// One number that changes: "localPosition.x", "localEulerAngles.y", "localScale.z" or "active" of a node, or
// "material.Name" of what is seen of it.
struct AnimatedValue {
  std::string path;  // of a node, below the one that is animated
  std::string property;
  AnimationCurve curve;
  void ReadFields(DataReader& fields) { FIELDS(path, property, curve); }
};

// How things move, over seconds.
class AnimationClip final : public DataAsset {
 public:
  std::vector<AnimatedValue> curves;
  std::vector<Ref<AnimationEvent>> events;
  float frameRate = 60;
  bool isLooping = false, legacy = false;
  Bounds localBounds;

  float Length() const;
  void SampleAnimation(Node& node, float time) const;
  void SetCurve(std::string path, std::string property, AnimationCurve curve);  // without keys it goes

  // What it does to the animated node itself between two moments, as seen from how that stands at the first. Moments are
  // in lengths of the clip, and go on beyond 1 if it loops.
  Pose Carry(float from, float to) const;
  bool Carries() const;  // it has such curves
  static bool IsOfRoot(std::string_view path, std::string_view property);

  static std::optional<float> ReadValue(const Node& root, const AnimatedValue& value);  // none: there is no such thing
  static void WriteValue(Node& root, const AnimatedValue& value, float number);

 protected:
  void ReadFields(DataReader& fields) override;

 private:
  Pose RootAt(float part) const;
};

}  // namespace Vaziza::Engine
