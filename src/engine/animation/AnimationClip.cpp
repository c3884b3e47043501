/*
 * Moves numbers of nodes and materials along curves, each found by a node path and a property
 * text. SampleAnimation evaluates the curves at one time and hands each result to WriteValue;
 * ReadValue is its counterpart. Carry works without a node: it compares the poses that the root
 * curves give at two moments and adds up the rounds of a looping clip between them.
 */
#include "engine/animation/AnimationClip.h"

#include "engine/scene/Renderer.h"

namespace Vaziza::Engine {

namespace {

constexpr std::string_view OfMaterial = "material.";

// "localPosition.x": the number in what a getter gives.
float* Axis(Vector3& vector, std::string_view property) {
  // The blank stands in for an empty property, on which back() would be undefined.
  switch (property.empty() ? ' ' : property.back()) {
    case 'x': return &vector.x;
    case 'y': return &vector.y;
    case 'z': return &vector.z;
    default: return nullptr;
  }
}

Node* FindNode(const Node& root, const std::string& path) {
  auto& node = const_cast<Node&>(root);
  return path.empty() ? &node : node.Find(path);
}

struct Place {
  std::string_view name;
  Vector3 (*get)(const Node&);
  void (*set)(Node&, Vector3);
};
constexpr Place Places[] = {
    {"localPosition.", [](const Node& n) { return n.LocalPosition(); },
     [](Node& n, Vector3 v) { n.SetLocalPosition(v); }},
    {"localEulerAngles.", [](const Node& n) { return n.LocalRotation().EulerAngles(); },
     [](Node& n, Vector3 v) { n.SetLocalRotation(Quaternion::Euler(v)); }},
    {"localScale.", [](const Node& n) { return n.LocalScale(); }, [](Node& n, Vector3 v) { n.SetLocalScale(v); }}};

}  // namespace

void AnimationClip::ReadFields(DataReader& fields) {
  std::vector<AnimationEvent> told;
  FIELDS(curves, frameRate, isLooping);
  fields.Read("events", told);
  constexpr size_t most = 1'000;  // each is followed in every frame
  if (curves.size() > most) throw Error("an animation follows too many curves");
  for (auto& event : told) events.push_back(std::make_shared<AnimationEvent>(event));
}

float AnimationClip::Length() const {
  float length = 0;
  for (auto& value : curves) {
    // Takes a curve's last key for its latest, so keys have to be in order of time.
    if (!value.curve.keys.empty()) length = std::max(length, value.curve.keys.back().time);
  }
  return length;
}

std::optional<float> AnimationClip::ReadValue(const Node& root, const AnimatedValue& value) {
  auto* node = FindNode(root, value.path);
  if (!node) return std::nullopt;
  if (value.property == "active") return node->IsActive();
  for (auto& place : Places) {
    if (!value.property.starts_with(place.name)) continue;
    auto vector = place.get(*node);
    auto* axis = Axis(vector, value.property);
    return axis ? std::optional(*axis) : std::nullopt;
  }
  auto* renderer = node->Get<Renderer>();
  if (!renderer || !renderer->GetMaterial() || !value.property.starts_with(OfMaterial)) return std::nullopt;
  const PropertyId id(value.property.substr(OfMaterial.size()));
  // A value set on the renderer itself goes before that of its material.
  return renderer->Properties().Find(id) ? renderer->Properties().GetFloat(id) : renderer->GetMaterial()->GetFloat(id);
}

void AnimationClip::WriteValue(Node& root, const AnimatedValue& value, float number) {
  auto* node = FindNode(root, value.path);
  if (!node || !std::isfinite(number)) return;
  if (value.property == "active") return node->SetActive(number > 0.5f);
  for (auto& place : Places) {
    if (!value.property.starts_with(place.name)) continue;
    // The setters take whole vectors, so the other two axes are read from the node and written
    // back with the new one.
    auto vector = place.get(*node);
    if (auto* axis = Axis(vector, value.property)) *axis = number;
    return place.set(*node, vector);
  }
  auto* renderer = node->Get<Renderer>();
  if (!renderer || !value.property.starts_with(OfMaterial)) return;
  renderer->Properties().SetFloat(PropertyId(value.property.substr(OfMaterial.size())), number);
}

void AnimationClip::SampleAnimation(Node& node, float time) const {
  const float length = Length();
  // fmod keeps the sign of the time, hence the added length: in a clip of 2 seconds, -0.5 becomes
  // 1.5.
  if (isLooping && length > 0) time = std::fmod(std::fmod(time, length) + length, length);
  for (auto& value : curves) WriteValue(node, value, value.curve.Evaluate(time));
}

void AnimationClip::SetCurve(std::string path, std::string property, AnimationCurve curve) {
  // Older curves for the same property go first, so that two never write the same value.
  std::erase_if(curves, [&](auto& value) { return value.path == path && value.property == property; });
  if (!curve.keys.empty()) curves.push_back({std::move(path), std::move(property), std::move(curve)});
}

bool AnimationClip::IsOfRoot(std::string_view path, std::string_view property) {
  // Scale is left out, and so is whatever belongs to a node below the root.
  return path.empty() && (property.starts_with("localPosition.") || property.starts_with("localEulerAngles."));
}

bool AnimationClip::Carries() const {
  return std::ranges::any_of(curves, [](auto& value) { return IsOfRoot(value.path, value.property); });
}

Pose AnimationClip::RootAt(float part) const {
  const float time = part * Length();
  Vector3 position, angles;
  for (auto& value : curves) {
    if (!IsOfRoot(value.path, value.property)) continue;
    auto* axis = Axis(value.property.starts_with("localPosition.") ? position : angles, value.property);
    if (axis) *axis = value.curve.Evaluate(time);
  }
  return {position, Quaternion::Euler(angles)};
}

Pose AnimationClip::Carry(float from, float to) const {
  if (!Carries()) return {};
  const auto between = [this](float first, float last) {
    const auto start = RootAt(first), end = RootAt(last);
    const auto back = start.rotation.Inverse();
    // Turned back by the start's rotation, so that the result does not depend on which way the
    // clip faces at that moment.
    return Pose{back * (end.position - start.position), back * end.rotation};
  };
  // Both ends are held within the clip: from 1.2 to 1.5 nothing moves.
  if (!isLooping) return between(std::clamp(from, 0.0f, 1.0f), std::clamp(to, 0.0f, 1.0f));
  // Counts the borders between rounds, not the lengths. From 0.75 to 2.25 it is 2: the way from
  // 0.75 to 1, one whole round, then 0 to 0.25.
  const float rounds = std::floor(to) - std::floor(from);
  from -= std::floor(from);
  to -= std::floor(to);
  if (rounds == 0) return between(from, to);
  const float end = rounds > 0 ? 1 : 0, start = 1 - end;  // time may go backwards
  auto carried = between(from, end);
  // Each stretch is seen from where the one before it ended, so they have to be added in order of
  // time.
  const auto goOn = [&](const Pose& pose) { carried = {carried.At(pose.position), carried.rotation * pose.rotation}; };
  // Adds at most 99 whole rounds, which bounds the work after a huge step.
  for (int i = 1; i < std::min(std::abs(rounds), 100.0f); ++i) goOn(between(start, end));
  goOn(between(start, to));
  return carried;
}

}  // namespace Vaziza::Engine
