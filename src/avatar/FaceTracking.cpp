/*
 * Moves an avatar's face by samples from outside. A source waits for a rig with a loaded outfit
 * and then starts tracking; each sample goes to Handle, which writes it into the keys of a
 * one-frame clip that loops on a layer of its own. When samples stop coming, OnUpdate ends the
 * clip, and the next sample starts it again. The web socket source reads samples in a task that
 * must be cancelled before the node goes.
 */
#include "avatar/FaceTracking.h"

#include "avatar/CharacterContent_generated.h"
#include "avatar/CharacterRig.h"
#include "avatar/CharacterSkeleton.h"
#include "core/Async.h"
#include "core/HashBuilder.h"
#include "core/Log.h"
#include "net/WebSocket.h"

namespace Vaziza {

namespace {

// The largest 16-bit number, which stands in place of an index where there is no timeline.
constexpr uint16_t NoTimeline = 65535;

// One frame, and one key for everything that moves in it, in the order of the options.
Received<fbs::content::Animation> WriteClip(const FaceTrackingOptions& options) {
  using namespace fbs::content;
  std::vector<BoneBinding> bones;
  std::vector<SlotBinding> slots;
  std::vector<CurveTimeline> curves;
  std::vector<StepTimeline> steps;
  for (auto& [bone, movements] : options.bones) {
    // The binding holds the index of the bone's first curve and their number, so it must be made
    // before the curves are added. With 2 movements on the first bone and 3 on the second, they
    // get (0, 2) and (2, 3).
    bones.emplace_back(HashBuilder::Hash32(bone), uint16_t(curves.size()), uint16_t(movements.size()));
    for (auto& movement : movements) curves.emplace_back(uint16_t(movement.property), uint16_t(curves.size()), 1);
  }
  for (auto& [slot, visibility] : options.slots) {
    slots.emplace_back(HashBuilder::Hash32(slot), uint16_t(steps.size()), NoTimeline);
    steps.emplace_back(uint16_t(steps.size()), 1);
  }
  // Keys start out as zeros; Show fills them in.
  const std::vector<CurveKey> curveKeys(curves.size());
  const std::vector<StepKey> stepKeys(steps.size());
  // Front and back use the same bindings, so one set of keys moves both.
  const AnimationSide side(0, uint16_t(bones.size()), 0, uint16_t(slots.size()), 1);
  const AnimationSide sides[]{side, side};
  WireBuilder out;
  const auto name = out.Text("face");
  return ReadBuffer<Animation>(std::move(out).Finish(CreateAnimation(
      out, name, int(CharacterAnimationType::FaceTracking), true, 1, nullptr, 0, NoTimeline,
      out->CreateVectorOfStructs(sides, 2), out->CreateVectorOfStructs(bones), out->CreateVectorOfStructs(slots),
      out->CreateVectorOfStructs(curves), out->CreateVectorOfStructs(curveKeys), out->CreateVectorOfStructs(steps),
      out->CreateVectorOfStructs(stepKeys))));
}

}  // namespace

Ref<const FaceTrackingOptions> FaceTrackingOptions::Find(const CharacterSkeleton& skeleton) {
  if (!skeleton.IsHumanoid()) return nullptr;
  return DataAsset::Load<FaceTrackingOptions>("face-tracking/Humanoid");
}

// The base class is built first and reads the options before they are moved into the member.
FaceTrackingAnimation::FaceTrackingAnimation(Ref<const FaceTrackingOptions> options)
    : CharacterAnimation(WriteClip(*options)), _options(std::move(options)) {}

// Nobody else has this clip: its keys can be written where they lie.
void FaceTrackingAnimation::Show(const FaceSample& sample) {
  // These counters must run exactly as in WriteClip. Both walk the same sorted maps, so the n-th
  // movement finds the n-th key; options that changed after construction would break this.
  unsigned curve = 0, step = 0;
  for (auto& [bone, movements] : _options->bones) {
    for (auto& movement : movements) {
      auto* key = const_cast<fbs::content::CurveKey*>(Data().curve_keys()->Get(curve++));
      *key = {movement.value.Evaluate(sample[size_t(movement.measure)]), 0};
    }
  }
  for (auto& [slot, visibility] : _options->slots) {
    auto* key = const_cast<fbs::content::StepKey*>(Data().step_keys()->Get(step++));
    *key = {visibility.value.Evaluate(sample[size_t(visibility.measure)]) > 0, 0};
  }
}

// --- Sources

Engine::Routine FaceTrackingSource::FindRig() {
  // Looks again after each pause, as the rig may appear late and its outfit later still.
  constexpr double pause = 0.25;
  while (!_rig || !_rig->IsOutfitLoaded()) {
    if (!_rig) Owner().ForEachBelow<CharacterRig>([this](auto& rig) { _rig = &rig; });
    co_await Engine::Seconds(pause);
  }
  StartTracking();
}

void FaceTrackingSource::Handle(const FaceSample& sample) {
  if (!_rig) return;
  if (_skeleton != _rig->Skeleton()) {
    // The old clip must stop before _face is replaced. This also clears _isTracking, so the new
    // clip gets played below.
    Stop();
    _skeleton = _rig->Skeleton();
    const auto options = FaceTrackingOptions::Find(*_skeleton);
    _face = options ? std::make_shared<FaceTrackingAnimation>(options) : nullptr;
  }
  _lastSample = Engine::FrameLoop::Current().Time().now;
  // The keys are written before the clip starts, so it never shows the zeros it was made with.
  if (_face) _face->Show(sample);
  // A clip that plays already needs no more than its new keys.
  if (std::exchange(_isTracking, true)) return;
  _rig->PlayAnimation(_face, {.loop = true, .layer = CharacterLayer::FaceTracking});
}

void FaceTrackingSource::OnUpdate() {
  // With a last sample at 10.0 seconds, the first update at 11.0 or later stops it.
  if (Engine::FrameLoop::Current().Time().now - _lastSample >= Timeout) Stop();
}

void FaceTrackingSource::Stop() {
  // The flag is cleared even if the rig is gone, and a second call does nothing.
  if (std::exchange(_isTracking, false) && _rig) _rig->StopAllAnimations(0, CharacterLayer::FaceTracking);
}

void WebSocketFaceTrackingSource::StartTracking() {
  _reading = Async::Run([this] { return ReadAsync(); });
}

void WebSocketFaceTrackingSource::OnDestroyed() {
  // The task uses this object, so it is cancelled before the base class cleans up.
  AsyncContext::Cancel(_reading);
  FaceTrackingSource::OnDestroyed();
}

// Until it is cancelled.
Task<> WebSocketFaceTrackingSource::ReadAsync() {
  constexpr int pause = 1000;
  // The pause is in the loop's step, so both a failed attempt and a connection that ended wait
  // before the next one.
  for (;; co_await Async::Delay(pause)) {
    const auto socket = WebSocket::Create(_url, {});
    const Connection closing([socket] { socket->Close(); });
    try {
      co_await Async::Wait(socket->ConnectAsync());
    } catch (const OperationCancelled&) {
      // Cancelling is the way out of this loop, so it must not be taken for a failed connection.
      throw;
    } catch (const Error&) {
      continue;  // nobody is there yet
    }
    Log::Info("FaceTracking: Connected to '{}'", _url);
    FaceSample sample;
    while (const auto message = co_await Async::Wait(socket->Read())) {
      // A sample is 11 floats, 44 bytes. Shorter messages are skipped; of longer ones the rest is
      // ignored.
      if (message->size() < sizeof sample) continue;
      std::memcpy(sample.data(), message->data(), sizeof sample);
      Handle(sample);
    }
    Log::Info("FaceTracking: Reconnecting to '{}'", _url);
  }
}

}  // namespace Vaziza
