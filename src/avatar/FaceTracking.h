#pragma once
#include "avatar/CharacterAnimation.h"
#include "base/Curve.h"
#include "engine/DataAsset.h"
#include "engine/scene/Node.h"

// A program that watches somebody's face can move the face of their avatar.
namespace Vaziza {

class AsyncContext;
class CharacterRig;

enum class FaceMeasure {
  LeftEye, RightEye, Mouth, LeftBrow, RightBrow, LeftPupilX, LeftPupilY, RightPupilX, RightPupilY, HeadYaw, HeadPitch
};
ENUM_NAMES(FaceMeasure, LeftEye, RightEye, Mouth, LeftBrow, RightBrow, LeftPupilX, LeftPupilY, RightPupilX, RightPupilY,
           HeadYaw, HeadPitch)
using FaceSample = std::array<float, NamesOf(FaceMeasure()).size()>;  // by measure

// What those of one skeleton do with it. Curves run over the values that the program sends.
class FaceTrackingOptions final : public Engine::DataAsset {
 public:
  struct Movement {
    FaceMeasure measure{};
    CharacterAnimation::CurveProperty property{};
    AnimationCurve value{};
    void ReadFields(Engine::DataReader& fields) { FIELDS(measure, property, value); }
  };
  struct Visibility {  // above 0
    FaceMeasure measure{};
    AnimationCurve value{};
    void ReadFields(Engine::DataReader& fields) { FIELDS(measure, value); }
  };
  std::map<std::string, std::vector<Movement>> bones;
  std::map<std::string, Visibility> slots;

  static Ref<const FaceTrackingOptions> Find(const CharacterSkeleton& skeleton);  // none: they have no such face

 protected:
  void ReadFields(Engine::DataReader& fields) override { FIELDS(bones, slots); }
};

// Holds the face as it was in the last sample.
class FaceTrackingAnimation final : public CharacterAnimation {
 public:
  explicit FaceTrackingAnimation(Ref<const FaceTrackingOptions> options);
  void Show(const FaceSample& sample);  // not while poses are computed

 private:
  const Ref<const FaceTrackingOptions> _options;
};

// Moves the avatar on this node, or below it, as long as samples come.
class FaceTrackingSource : public Engine::Behaviour {
 public:
  static constexpr double Timeout = 1;  // seconds
  bool IsTracking() const { return _isTracking; }

 protected:
  virtual void StartTracking() = 0;  // there is somebody whose face can move
  void Handle(const FaceSample& sample);
  void OnStart() override { Run(FindRig()); }
  void OnUpdate() override;
  void OnDestroyed() override { Stop(); }

 private:
  Engine::Routine FindRig();
  void Stop();

  Engine::Handle<CharacterRig> _rig;
  Ref<const CharacterSkeleton> _skeleton;  // whose face it is
  Ref<FaceTrackingAnimation> _face;
  double _lastSample = 0;
  bool _isTracking = false;
};

// Samples come through a web socket, each in a message: the measures in order, as 32-bit numbers, the lowest byte first.
class WebSocketFaceTrackingSource final : public FaceTrackingSource {
 public:
  explicit WebSocketFaceTrackingSource(std::string url) : _url(std::move(url)) {}

 protected:
  void StartTracking() override;
  void OnDestroyed() override;

 private:
  Task<> ReadAsync();

  const std::string _url;
  Ref<AsyncContext> _reading;
};

}  // namespace Vaziza
