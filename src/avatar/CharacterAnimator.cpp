/*
 * Plays animations on the bones and slots of a character, in layers, and works out the matrices
 * for its skin. SetAssets comes first, as nearly everything else reads the current asset; it
 * builds the layers and has SetSide bind running clips to that side. Play and Stop change a
 * layer's playbacks, of which the last is the current one. Advance moves clocks and fades and
 * returns events and callbacks for its caller to deliver. UpdatePose then mixes the layers, places
 * the bones and moves their springs.
 */
#include "avatar/CharacterAnimator.h"

#include "avatar/CharacterAnimation.h"
#include "avatar/CharacterContent_generated.h"
#include "avatar/CharacterSkeleton.h"
#include "engine/Random.h"

namespace Vaziza {

namespace {

using enum CharacterAnimation::CurveProperty;
constexpr uint16_t NoTimeline = 65535;

bool IsAngle(size_t property) { return property == Rotation || property == RotationOffset; }

// The remainder lies between -180 and 180, so the turn goes the shorter way: from 350 to 10, -340
// becomes 20.
float LerpAngle(float from, float to, float t) { return from + std::remainder(to - from, 360.0f) * t; }

// A mirrored character turns round at once: on the way it would be a line.
float LerpScale(float from, float to, float t) {
  // Only opposite signs jump, at the middle of the blend; from or to 0 the scale changes
  // gradually.
  if (from * to < 0) return t < 0.5f ? from : to;
  return std::lerp(from, to, t);
}

float Mix(size_t property, float from, float to, float t) {
  if (IsAngle(property)) return LerpAngle(from, to, t);
  return property == ScaleX || property == ScaleY ? LerpScale(from, to, t) : std::lerp(from, to, t);
}

// Structs lie side by side in a FlatBuffers vector, so they can be read as an array without a
// copy. T must be such a struct, not a table, and the span holds only as long as the buffer.
template <class T>
std::span<const T> ToSpan(const flatbuffers::Vector<const T*>* vector) {
  return {reinterpret_cast<const T*>(vector->Data()), vector->size()};
}

// The small addition makes up for rounding: a product of 2.9999 counts as frame 3, not 2.
int ToFrame(float seconds) { return int(seconds * CharacterAnimation::FrameRate + 1e-3f); }

// The value of the last key up to that frame.
std::optional<int> FindStep(const fbs::content::Animation& data, uint16_t timeline, int frame) {
  if (timeline == NoTimeline) return std::nullopt;
  const auto* steps = data.steps()->Get(timeline);
  std::optional<int> value;
  for (auto& key : ToSpan(data.step_keys()).subspan(steps->key_offset(), steps->key_count())) {
    // The first key counts even before its time. With keys at 5 and 10, frames 0 to 9 get the
    // first value; the keys must be sorted by time.
    if (value && key.time() > frame) break;
    value = key.value();
  }
  return value;
}

}  // namespace

// A clip that lacks this side is timed by its other one, so its clock runs on although it moves no
// bone.
float CharacterAnimator::Playback::Duration(CharacterSide side) const {
  const auto other = side == CharacterSide::Front ? CharacterSide::Back : CharacterSide::Front;
  return Clip->Duration(Clip->HasSide(side) ? side : other);
}

void CharacterAnimator::SetAssets(Ref<const CharacterAsset> front, Ref<const CharacterAsset> back, CharacterSide side) {
  // At least one asset must be given, and the skeletons of the front one are preferred.
  const auto skeletons = (front ? front : back)->Skeletons();
  // Must be asked before the meshes are replaced, while Asset() is still the old one.
  const bool isSame = !IsEmpty() && Asset().Skeletons()[0] == skeletons[0];
  auto old = std::exchange(_layers, {});
  // Skeleton 0 is the character's own and the others belong to items, with one Default layer each.
  // UpdatePose mixes in this order, so Talking and FaceTracking, added last, lie on top.
  for (size_t i = 0; i < skeletons.size(); ++i) _layers.push_back({i, CharacterLayer::Default});
  for (auto id : {CharacterLayer::Talking, CharacterLayer::FaceTracking}) _layers.push_back({0, id});
  for (auto& layer : old) {
    // With the same skeleton the character's own layers keep their clips, clocks and fades; those
    // of items start afresh.
    auto* next = isSame && layer.Skeleton == 0 ? FindLayer(0, layer.Id) : nullptr;
    if (next) *next = std::move(layer);
  }
  _meshes[0] = front ? std::make_unique<CharacterMesh>(std::move(front)) : nullptr;
  _meshes[1] = back ? std::make_unique<CharacterMesh>(std::move(back)) : nullptr;
  // SetSide keeps the old side if the wanted one has no mesh, so the old one must be valid before
  // it is called.
  if (IsEmpty()) _side = _meshes[0] ? CharacterSide::Front : CharacterSide::Back;
  SetSide(side);
}

void CharacterAnimator::SetSide(CharacterSide side) {
  const auto old = _side;
  if (_meshes[size_t(side)]) _side = side;
  // Bone indices differ between assets, so places and springs can't be carried over.
  _places.clear();
  _physics.assign(Asset().Bones().size(), {});
  for (auto& layer : _layers) {
    // A fade is cut short by the turn: only the newest playback stays, at full weight.
    if (layer.Playbacks.size() > 1) layer.Playbacks.erase(layer.Playbacks.begin(), layer.Playbacks.end() - 1);
    for (auto& playback : layer.Playbacks) {
      playback.Weight = 1;
      if (!playback.Clip) continue;
      // At 1 second of 2, a side that lasts 3 seconds goes on at 1.5.
      playback.Time *= playback.Duration(_side) / playback.Duration(old);  // the same moment
      Bind(layer, playback);
    }
    if (layer.Skeleton == 0 || !Asset().Skeletons()[layer.Skeleton]) continue;
    // Clip can't be null here: items have only Default layers, and Stop clears those instead of
    // adding an empty playback.
    if (!layer.Playbacks.empty() && layer.Playbacks.back().Clip->HasSide(_side)) continue;
    layer.Playbacks.clear();
    PlayIdleOfItem(layer);
  }
}

CharacterAnimator::Layer* CharacterAnimator::FindLayer(size_t skeleton, CharacterLayer id) {
  const auto found =
      std::ranges::find_if(_layers, [&](auto& layer) { return layer.Skeleton == skeleton && layer.Id == id; });
  return found == _layers.end() ? nullptr : &*found;
}

CharacterAnimator::Playback* CharacterAnimator::Current(CharacterLayer id) {
  auto* layer = FindLayer(0, id);
  // Also null while a stopped layer fades out, since its last playback has no clip then.
  return layer && !layer->Playbacks.empty() && layer->Playbacks.back().Clip ? &layer->Playbacks.back() : nullptr;
}

// Translates the clip's bindings for the current side into indices of the current asset, leaving
// out bones and slots it lacks. It must run again whenever side or asset changes. The bindings are
// pointers into the clip's data, which the playback keeps alive through Clip.
void CharacterAnimator::Bind(const Layer& layer, Playback& playback) const {
  playback.Bones.clear();
  playback.Slots.clear();
  const auto& data = playback.Clip->Data();
  const auto& skeleton = Asset().Skeletons()[layer.Skeleton];
  if (!playback.Clip->HasSide(_side) || !skeleton) return;
  const auto& side = *data.sides()->Get(unsigned(_side));
  for (auto& binding : ToSpan(data.bone_bindings()).subspan(side.bone_offset(), side.bone_count())) {
    const int bone = Asset().FindBone(skeleton->ToRuntimeId(binding.bone()));
    if (bone >= 0) playback.Bones.push_back({size_t(bone), &binding});
  }
  for (auto& binding : ToSpan(data.slot_bindings()).subspan(side.slot_offset(), side.slot_count())) {
    const int slot = Asset().FindSlot(skeleton->ToRuntimeId(binding.slot()));
    if (slot >= 0) playback.Slots.push_back({size_t(slot), &binding});
  }
  // One cursor for each curve of the whole clip, not just of this side, because Evaluate uses the
  // curve's index in the data.
  playback.Cursors.assign(data.curves()->size(), 0);
}

// Fails if the layer doesn't exist or the clip lacks the current side. A loop that is already
// running simply goes on, and the new options are dropped. Otherwise the clip is put on top of the
// playbacks; the callback of the one it replaces is no longer called.
bool CharacterAnimator::Play(Ref<const CharacterAnimation> clip, PlayOptions options, size_t skeleton) {
  auto* layer = FindLayer(skeleton, options.layer);
  if (!layer || !clip->HasSide(_side)) return false;
  auto& playbacks = layer->Playbacks;
  if (!playbacks.empty() && playbacks.back().Clip == clip && playbacks.back().IsLooping && options.loop) {
    return true;
  }
  layer->Stopped = nullptr;
  Playback playback{.Clip = std::move(clip), .TimeScale = options.timeScale, .IsLooping = options.loop,
                    .OnCompleted = std::move(options.onCompleted)};
  playback.Time = playback.Duration(_side) * options.normalizedTime;
  // One frame back, because Advance sends only events after LastFrame; those on the starting frame
  // would be left out otherwise.
  playback.LastFrame = ToFrame(playback.Time) - 1;
  const bool isFirst = playbacks.empty() && options.layer == CharacterLayer::Default;
  // The first clip of a Default layer has nothing to fade from, and one with a time scale of 0
  // shows its pose at once. On other layers even the first fades in over the layers below.
  playback.Weight = isFirst || options.timeScale == 0 ? 1 : 0;
  if (playback.Weight == 1) playbacks.clear();
  Bind(*layer, playback);
  playbacks.push_back(std::move(playback));
  // The new clip's root starts elsewhere, and the difference must not count as a step of the
  // character.
  if (skeleton == 0 && options.layer == CharacterLayer::Default) _lastRootPosition.reset();
  return true;
}

void CharacterAnimator::Stop(size_t skeleton, CharacterLayer id) {
  auto* layer = FindLayer(skeleton, id);
  if (!layer || layer->Playbacks.empty()) return;
  // The callback is not called here but waits for the next Advance to hand it out.
  layer->Stopped = std::move(layer->Playbacks.back().OnCompleted);
  if (id == CharacterLayer::Default) {
    layer->Playbacks.clear();
  } else {
    // An empty playback that fades in, and so leads the layer back to the pose below it.
    layer->Playbacks.push_back({.Clip = nullptr, .Weight = 0});
  }
}

// --- Clocks

CharacterAnimator::Notices CharacterAnimator::Advance(float seconds) {
  Notices notices;
  // Movements have 30 frames a second: a program that has them, too, shall show each.
  constexpr float Frame = 1 / CharacterAnimation::FrameRate;
  // So 0.034 seconds become a 30th. Only the clips' clocks use this step; fades and idle timers
  // take the real time.
  const float step = std::abs(seconds - Frame) < 0.0015f ? Frame : seconds;
  for (auto& layer : _layers) {
    // A timer of 0 is off; PlayIdleOfItem sets the next one.
    if (layer.NextIdle > 0 && (layer.NextIdle -= seconds) <= 0) PlayIdleOfItem(layer);
    if (auto stopped = std::exchange(layer.Stopped, nullptr)) notices.Completed.push_back(std::move(stopped));
    auto& playbacks = layer.Playbacks;
    for (auto& playback : playbacks) {
      playback.Weight = std::min(playback.Weight + seconds / FadeTime, 1.0f);
      if (!playback.Clip) continue;
      const float duration = playback.Duration(_side);
      playback.Time += step * playback.TimeScale;
      const bool hasWrapped = playback.IsLooping && playback.Time >= duration;
      // Works for steps longer than the clip as well: 2.5 seconds in a loop of 1 second become
      // 0.5.
      playback.Time = playback.IsLooping ? playback.Time - duration * std::floor(playback.Time / duration)
                                         : std::clamp(playback.Time, 0.0f, duration);
      // Playbacks that fade out still move, but send no events and don't complete.
      if (&playback != &playbacks.back()) continue;

      const auto& data = playback.Clip->Data();
      const int frame = ToFrame(playback.Time);
      if (data.events() != NoTimeline) {
        const auto* steps = data.steps()->Get(data.events());
        const auto keys = ToSpan(data.step_keys()).subspan(steps->key_offset(), steps->key_count());
        auto send = [&](int from, int to) {
          for (auto& key : keys) {
            if (key.time() <= from || key.time() > to) continue;
            notices.Events.push_back(Asset().Skeletons()[layer.Skeleton]->EventName(key.value()));
          }
        };
        // After a wrap the rest of the old round comes first. In a loop of 30 frames with
        // LastFrame 28 and now frame 1, this sends frame 29, and the call below sends 0 and 1.
        if (hasWrapped) send(std::exchange(playback.LastFrame, -1), std::numeric_limits<int>::max());
        send(playback.LastFrame, frame);
      }
      playback.LastFrame = frame;
      if (playback.IsLooping || playback.Time < duration) continue;
      // A finished clip stays on its last frame and gets here in each Advance; the exchange hands
      // out its callback only once.
      if (playback.OnCompleted) notices.Completed.push_back(std::exchange(playback.OnCompleted, nullptr));
    }
    const auto isWhole = [](auto& playback) { return playback.Weight >= 1; };
    // What lies below the newest playback of full weight can't be seen any more: of the weights 1,
    // 1 and 0.4 the first goes.
    const auto last = std::find_if(playbacks.rbegin(), playbacks.rend(), isWhole);
    if (last != playbacks.rend()) playbacks.erase(playbacks.begin(), last.base() - 1);
    // The fade-out is over when only the empty playback is left.
    if (playbacks.size() == 1 && !playbacks.front().Clip) playbacks.clear();
  }
  return notices;
}

// What clothes bring along breathes by itself, and now and then does something else.
void CharacterAnimator::PlayIdleOfItem(Layer& layer) {
  // Alternates between the two: after an Idle comes one IdleBreak, after anything else an Idle in
  // a loop. The layer's skeleton must not be null, which SetSide checks before it calls this.
  const auto& skeleton = Asset().Skeletons()[layer.Skeleton];
  const auto* playing = layer.Playbacks.empty() ? nullptr : layer.Playbacks.back().Clip.get();
  const bool isTimeForBreak = playing && playing->Type() == CharacterAnimationType::Idle;
  const auto clip =
      skeleton->GetRandomAnimation(isTimeForBreak ? CharacterAnimationType::IdleBreak : CharacterAnimationType::Idle);
  if (!clip || !Play(clip, {.loop = !isTimeForBreak}, layer.Skeleton)) return;
  const auto attributes = Asset().Attributes(layer.Skeleton);
  auto find = [&](CharacterAttributeType type, float usual) { return FindAttribute(attributes, type).value_or(usual); };
  const float least = find(CharacterAttributeType::IdleBreakRateMin, 5),
              most = find(CharacterAttributeType::IdleBreakRateMax, 10);
  // A break is followed by the idle as soon as it ends, an idle by a break after a random pause, 5
  // to 10 seconds unless the item says otherwise. A maximum of 0 means no breaks.
  layer.NextIdle = isTimeForBreak ? clip->Duration(_side) : most > 0 ? Engine::RandomBetween(least, most) : 0;
}

// --- Poses

void CharacterAnimator::Evaluate(Playback& playback, std::span<BoneValues> pose) {
  // Overwrites only those properties that the clip has curves for; the others keep the values from
  // the layers below.
  const auto& data = playback.Clip->Data();
  const auto curves = ToSpan(data.curves());
  const auto keys = ToSpan(data.curve_keys());
  const float frame = playback.Time * CharacterAnimation::FrameRate;
  for (auto& bone : playback.Bones) {
    for (size_t i = 0; i < bone.Binding->curve_count(); ++i) {
      const size_t index = bone.Binding->curve_offset() + i;
      const auto& curve = curves[index];
      // A property unknown here would be written past the end of the bone's values.
      if (curve.property() >= PropertyCount) continue;
      const auto* key = &keys[curve.key_offset()];
      const int last = curve.key_count() - 1;
      auto& cursor = playback.Cursors[index];
      // The cursor remembers the key of the last call, so the search is short. When time has gone
      // back, as after a loop, it begins at the first key again.
      if (key[cursor].time() > frame) cursor = 0;
      while (cursor < last && key[cursor + 1].time() <= frame) ++cursor;
      // Past the last key both are the same, the span is 0 and its value holds. Between keys at 10
      // and 20 with values 0 and 5, frame 14 gives 2.
      const auto &from = key[cursor], &to = key[std::min<int>(cursor + 1, last)];
      const float span = float(to.time()) - float(from.time());
      const float t = span > 0 ? std::clamp((frame - float(from.time())) / span, 0.0f, 1.0f) : 0;
      pose[bone.Index][curve.property()] = IsAngle(curve.property()) ? LerpAngle(from.value(), to.value(), t)
                                                                     : std::lerp(from.value(), to.value(), t);
    }
  }
}

void CharacterAnimator::UpdatePose(float seconds, std::span<Transform2D> skin) {
  UpdateSlots();
  const auto bones = Asset().Bones();
  // Arrays of fixed size, so an asset must not have more bones than MaxBoneCount.
  std::array<BoneValues, CharacterSkeleton::MaxBoneCount> pose, below, target;
  for (size_t i = 0; i < bones.size(); ++i) {
    const auto& bone = bones[i];
    // The order has to be that of CurveProperty, by which Evaluate and Mix find the values.
    pose[i] = {bone.Position.x, bone.Position.y, bone.Scale.x, bone.Scale.y, bone.Rotation, 0, 0, 0};
  }
  for (auto& layer : _layers) {
    if (layer.Playbacks.empty()) continue;
    below = pose;
    for (auto& playback : layer.Playbacks) {
      // Each playback starts from the layers below, not from the playback before it, so a finished
      // fade leaves nothing of the old clip. Without a clip the target is that lower pose itself.
      target = below;
      if (playback.Clip) Evaluate(playback, target);
      if (playback.Weight >= 1) {
        pose = target;
        continue;
      }
      for (size_t i = 0; i < bones.size(); ++i) {
        // At a weight of 0.25, a position of 10 with a target of 30 becomes 15.
        for (size_t j = 0; j < PropertyCount; ++j) pose[i][j] = Mix(j, pose[i][j], target[i][j], playback.Weight);
      }
    }
  }

  const auto* main = Current();
  _rootMotion = 0;
  if (main && main->Clip->IsRootMotionEnabled()) {  // the character itself goes where its root would
    const float position = Length(Vector2{pose[0][PositionX], pose[0][PositionY]});
    pose[0][PositionX] = pose[0][PositionY] = 0;
    // A root nearer to its origin than before, as when a loop begins again, gives no motion in
    // this frame instead of a step back.
    if (_lastRootPosition && position >= *_lastRootPosition) _rootMotion = position - *_lastRootPosition;
    _lastRootPosition = position;
  }

  _places.resize(bones.size());
  // Undoes the first bone's BindPose: while that bone's place is the identity, so is its skin
  // matrix.
  const auto root = bones[0].BindPose.Inverse().value_or(Transform2D());
  for (size_t i = 0; i < bones.size(); ++i) {
    const auto& v = pose[i];
    const auto local =
        Transform2D::TRS({v[PositionX] + v[OffsetX], v[PositionY] + v[OffsetY]}, -v[Rotation] - v[RotationOffset],
                         Vector2{v[ScaleX], v[ScaleY]} * bones[i].Size);
    // Parents must stand before their children in the list, since their place is read here. It
    // already includes the spring, so children swing along.
    _places[i] = bones[i].Parent < 0 ? local : _places[size_t(bones[i].Parent)] * local;
    if (bones[i].Physics) _places[i] = ApplyPhysics(i, _places[i], seconds);
    skin[i] = root * _places[i] * bones[i].BindPose;
  }
}

void CharacterAnimator::UpdateSlots() {
  _slots.clear();
  // Starts from the asset's own settings each time, so what a clip changed is gone when it no
  // longer plays.
  for (auto& slot : Asset().Slots()) _slots.push_back({slot.SortOrder, slot.IsVisible});
  for (auto& layer : _layers) {
    if (layer.Playbacks.empty() || !layer.Playbacks.back().Clip) continue;
    // Order and visibility can't be blended: the newest playback decides at once, whatever its
    // weight, and later layers overrule earlier ones.
    const auto& playback = layer.Playbacks.back();
    const int frame = ToFrame(playback.Time);
    for (auto& [index, binding] : playback.Slots) {
      const auto& data = playback.Clip->Data();
      if (auto order = FindStep(data, binding->order(), frame)) _slots[index].SortOrder = *order;
      if (auto visible = FindStep(data, binding->visibility(), frame)) _slots[index].IsVisible = *visible != 0;
    }
  }
  Mesh().SetSlots(_slots);
}

// A bone on a spring: it stays behind where it is moved, and its tip points to where it was.
Transform2D CharacterAnimator::ApplyPhysics(size_t bone, const Transform2D& place, float seconds) {
  const auto& settings = *Asset().Bones()[bone].Physics;
  if (!(settings.weight() > 0)) return place;
  auto& state = _physics[bone];
  const Vector2 anchor = place.origin, tip = anchor + place.y * Asset().Bones()[bone].Length;
  // A clamp alone would let a NaN through; here it becomes the limit. The limit itself must not be
  // negative.
  auto limit = [](float value, float most) { return std::isnan(value) ? most : std::clamp(value, -most, most); };

  // In longer steps springs swing higher each time.
  const int steps = std::clamp(int(std::ceil(seconds * CharacterAnimation::FrameRate - 0.01f)), 1, 30);
  const float step = seconds / float(steps);
  // A velocity that is infinite or NaN would never recover by itself.
  if (!std::isfinite(state.Velocity.x + state.Velocity.y)) state.Velocity = {};
  if (!std::isfinite(state.AngleVelocity)) state.AngleVelocity = 0;
  // The first time the spring begins at rest at its anchor, or it would swing in from the origin.
  Vector2 position = std::exchange(state.HasStarted, true) ? state.Position : anchor;
  for (int i = 0; i < steps; ++i) {
    // The velocity is renewed first and then moves the position, which keeps a spring steadier
    // than the other order.
    state.Velocity +=
        ((anchor - position) * settings.position_spring() - state.Velocity * settings.position_damping()) * step;
    position += state.Velocity * step;
  }
  const Vector2 offset{limit(position.x - anchor.x, settings.position_max().x()),
                       limit(position.y - anchor.y, settings.position_max().y())};
  // The limited position is kept, so the next frame starts within the limits too.
  state.Position = anchor + offset;

  const Vector2 wanted = Normalized(tip - anchor), seen = Normalized(tip - state.Position);
  // The signed angle between the two directions, in degrees: from (1, 0) to (0, 1) it is 90.
  const float angle = std::atan2(wanted.x * seen.y - wanted.y * seen.x, Dot(wanted, seen)) / DegreesToRadians;
  for (int i = 0; i < steps; ++i) {
    state.AngleVelocity +=
        (-settings.rotation_spring() * (state.Angle - angle) - settings.rotation_damping() * state.AngleVelocity) *
        step;
    state.Angle = limit(state.Angle + state.AngleVelocity * step, settings.rotation_max());
  }
  return place * Transform2D::TRS(offset, state.Angle, {1, 1});
}

Transform2D CharacterAnimator::BoneMatrix(int bone) const {
  // Before the first UpdatePose, and after a change of side until the next one, there are no
  // places and the identity is returned.
  return bone >= 0 && bone < int(_places.size()) ? _places[size_t(bone)] : Transform2D();
}

}  // namespace Vaziza
