/*
 * Builds tweens for nodes, cameras, audio sources, animators, sprites, materials and renderers.
 * Each function pairs a provider, which knows how to read and write one value, with the object
 * that holds it, and returns a tween that the caller still has to set up and play. Members with a
 * fixed getter and setter use providers made at compile time. Material properties and animator
 * parameters are known by an id at run time, so theirs are created on first use and then shared.
 */
#include "core/tween/TweenScene.h"

#include "engine/animation/Animator.h"
#include "engine/audio/AudioSource.h"
#include "engine/scene/SceneCamera.h"

namespace Vaziza {

using Engine::Animator;
using Engine::Material;
using Engine::Node;
using Engine::PropertyBlock;
using Engine::PropertyId;
using Engine::Renderer;
using Engine::SpriteRenderer;

namespace {

// Serves materials and the blocks of renderers alike. V alone chooses the accessor: what is
// neither float nor Color is handled as a vector.
template <class V>
class PropertyProvider final : public ValueProvider<PropertyBlock, V> {
 public:
  explicit PropertyProvider(PropertyId id) : id(id) {}
  const PropertyId id;

  V GetValue(PropertyBlock& block) const override {
    if constexpr (std::same_as<V, float>) return block.GetFloat(id);
    else if constexpr (std::same_as<V, Color>) return block.GetColor(id);
    else return block.GetVector(id);
  }
  void SetValue(PropertyBlock& block, const V& value) const override {
    if constexpr (std::same_as<V, float>) block.SetFloat(id, value);
    else if constexpr (std::same_as<V, Color>) block.SetColor(id, value);
    else block.SetVector(id, value);
  }
};

// Whole numbers go through the float accessors too. Reading cuts off the fraction, so 2.9 is read
// as 2, and beyond 16777216 a float no longer holds every integer.
template <class V>
class ParameterProvider final : public ValueProvider<Animator, V> {
 public:
  explicit ParameterProvider(int32_t id) : id(id) {}
  const int32_t id;

  V GetValue(Animator& animator) const override { return static_cast<V>(animator.GetFloat(id)); }
  void SetValue(Animator& animator, const V& value) const override { animator.SetFloat(id, static_cast<float>(value)); }
};

template <class Provider, class Id>
const Provider& ProviderOf(Id id) {  // one for each that was ever changed so
  // A deque, because emplace_back leaves references to its earlier elements valid, and those were
  // handed out to tweens. Each provider type has its own list, so one id tweened as a float and as
  // a Color has an entry in both. Entries are not removed, and the search is linear.
  static std::deque<Provider> providers;
  auto found = std::ranges::find(providers, id, &Provider::id);
  return found != providers.end() ? *found : providers.emplace_back(id);
}

template <class V>
Tween TweenProperty(const Ref<Material>& material, PropertyId id, const V& to, typename TweenKind<V>::Options options) {
  // Checked before ProviderOf, so an unknown id leaves no entry behind. The material must not be
  // null.
  if (!material->HasProperty(id)) throw Error("Specified material property does not exist");
  return Tween::To(ProviderOf<PropertyProvider<V>>(id), material, to, options);
}

template <class V>
Tween TweenProperty(Renderer& renderer, PropertyId id, const V& to, typename TweenKind<V>::Options options) {
  auto& block = renderer.Properties();
  if (!block.Find(id)) throw Error("Specified material property does not exist");
  // The provider gets the block, but the renderer is what is watched and compared, so Tween::Stop
  // on the renderer ends these too. The block's address is taken once, here, and used for the
  // whole tween.
  return Tween::To(ProviderOf<PropertyProvider<V>>(id), {renderer, block}, to, options);
}

Vector3 Uniform(float scale) { return {scale, scale, scale}; }

}  // namespace

// The third argument decides whether both overloads take options: with it they can leave out
// components, without it the parameter vanishes from signature and call.
#define MEMBER(Name, Type, ...)                                                              \
  Tween Tween##Name(Node& node, Type to __VA_OPT__(, VectorOptions options)) {                \
    return TweenOf<&Node::Name, &Node::Set##Name>(node, to __VA_OPT__(, options));             \
  }                                                                                          \
  Tween Tween##Name(Node& node, Type from, Type to __VA_OPT__(, VectorOptions options)) {     \
    return TweenOf<&Node::Name, &Node::Set##Name>(node, from, to __VA_OPT__(, options));       \
  }
MEMBER(LocalPosition, Vector3, options)
MEMBER(LocalRotation, Quaternion)
MEMBER(LocalScale, Vector3)
MEMBER(Position, Vector3, options)
MEMBER(Rotation, Quaternion)
#undef MEMBER

Tween TweenLocalRotation(Node& node, Vector3 to) { return TweenLocalRotation(node, Quaternion::Euler(to)); }
// The angles become quaternions first, so Slerp mixes two orientations, not three angles.
Tween TweenLocalRotation(Node& node, Vector3 from, Vector3 to) {
  return TweenLocalRotation(node, Quaternion::Euler(from), Quaternion::Euler(to));
}
// Only the end is uniform. A node scaled (1, 2, 1) that goes to 3 is at (2, 2.5, 2) when t is 0.5.
Tween TweenLocalScale(Node& node, float to) { return TweenLocalScale(node, Uniform(to)); }
Tween TweenLocalScale(Node& node, float from, float to) { return TweenLocalScale(node, Uniform(from), Uniform(to)); }
Tween TweenRotation(Node& node, Vector3 to) { return TweenRotation(node, Quaternion::Euler(to)); }
Tween TweenRotation(Node& node, Vector3 from, Vector3 to) {
  return TweenRotation(node, Quaternion::Euler(from), Quaternion::Euler(to));
}
// Takes a direction, not a point, and works out the rotation once: later movement of whatever it
// pointed at is not followed.
Tween TweenLookAt(Node& node, Vector3 direction, Vector3 up) {
  return TweenRotation(node, Quaternion::LookRotation(direction, up));
}

// Writes the field directly, without a setter. The camera is named as well because it is the
// object whose destruction ends the tween.
Tween TweenFieldOfView(Engine::SceneCamera& camera, float to) {
  return Tween::To(TweenMember<&Engine::Camera::fieldOfView>, {camera, camera.settings}, to);
}

Tween TweenVolume(Engine::AudioSource& source, float to) {
  return TweenOf<&Engine::AudioSource::Volume, &Engine::AudioSource::SetVolume>(source, to);
}
Tween TweenPitch(Engine::AudioSource& source, float to) {
  return TweenOf<&Engine::AudioSource::Pitch, &Engine::AudioSource::SetPitch>(source, to);
}

// Unlike material properties, the id is not checked here.
Tween TweenFloat(Animator& animator, int32_t id, float to) {
  return Tween::To(ProviderOf<ParameterProvider<float>>(id), animator, to);
}
Tween TweenFloat(Animator& animator, std::string_view name, float to) {
  return TweenFloat(animator, Animator::StringToHash(name), to);
}
Tween TweenInteger(Animator& animator, int32_t id, int32_t to) {
  return Tween::To(ProviderOf<ParameterProvider<int32_t>>(id), animator, to);
}
Tween TweenInteger(Animator& animator, std::string_view name, int32_t to) {
  return TweenInteger(animator, Animator::StringToHash(name), to);
}

Tween TweenColor(SpriteRenderer& sprite, Color to, ColorOptions options) {
  return TweenOf<&SpriteRenderer::GetColor, &SpriteRenderer::SetColor>(sprite, to, options);
}
// The black is never written: Mix yields it, then Ignore puts back the sprite's current RGB. From
// (1, 0.5, 0, 1) to alpha 0, t = 0.5 mixes (0.5, 0.25, 0, 0.5) and writes (1, 0.5, 0, 0.5).
Tween TweenAlpha(SpriteRenderer& sprite, float to) {
  return TweenColor(sprite, {0, 0, 0, to}, ColorOptions::IgnoreRGB);
}

// Throws if the material lacks the main color property, as does TweenAlpha below.
Tween TweenColor(const Ref<Material>& material, Color to, ColorOptions options) {
  return TweenColor(material, Material::MainColorId(), to, options);
}
Tween TweenAlpha(const Ref<Material>& material, float to) {
  return TweenColor(material, {0, 0, 0, to}, ColorOptions::IgnoreRGB);
}
Tween TweenFloat(const Ref<Material>& material, PropertyId id, float to) { return TweenProperty(material, id, to, {}); }
Tween TweenColor(const Ref<Material>& material, PropertyId id, Color to, ColorOptions options) {
  return TweenProperty(material, id, to, options);
}
Tween TweenVector(const Ref<Material>& material, PropertyId id, Vector4 to, VectorOptions options) {
  return TweenProperty(material, id, to, options);
}
// These write to the renderer's block, not to a material, so stopping the tweens of a material
// does not reach them.
Tween TweenFloat(Renderer& renderer, PropertyId id, float to) { return TweenProperty(renderer, id, to, {}); }
Tween TweenColor(Renderer& renderer, PropertyId id, Color to, ColorOptions options) {
  return TweenProperty(renderer, id, to, options);
}
Tween TweenVector(Renderer& renderer, PropertyId id, Vector4 to, VectorOptions options) {
  return TweenProperty(renderer, id, to, options);
}

}  // namespace Vaziza
