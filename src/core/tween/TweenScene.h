#pragma once
#include "core/tween/Tween.h"
#include "engine/scene/Renderer.h"

namespace Vaziza::Engine {
class Animator;
class AudioSource;
class SceneCamera;
}

// Tweens of what moves and shows in scenes. They go from what is there, or from the value that comes first. Rotations
// are also given as angles in degrees.
namespace Vaziza {

Tween TweenLocalPosition(Engine::Node& node, Vector3 to, VectorOptions options = {});
Tween TweenLocalPosition(Engine::Node& node, Vector3 from, Vector3 to, VectorOptions options = {});
Tween TweenLocalRotation(Engine::Node& node, Quaternion to);
Tween TweenLocalRotation(Engine::Node& node, Quaternion from, Quaternion to);
Tween TweenLocalRotation(Engine::Node& node, Vector3 to);
Tween TweenLocalRotation(Engine::Node& node, Vector3 from, Vector3 to);
Tween TweenLocalScale(Engine::Node& node, Vector3 to);
Tween TweenLocalScale(Engine::Node& node, Vector3 from, Vector3 to);
Tween TweenLocalScale(Engine::Node& node, float to);
Tween TweenLocalScale(Engine::Node& node, float from, float to);
Tween TweenPosition(Engine::Node& node, Vector3 to, VectorOptions options = {});
Tween TweenPosition(Engine::Node& node, Vector3 from, Vector3 to, VectorOptions options = {});
Tween TweenRotation(Engine::Node& node, Quaternion to);
Tween TweenRotation(Engine::Node& node, Quaternion from, Quaternion to);
Tween TweenRotation(Engine::Node& node, Vector3 to);
Tween TweenRotation(Engine::Node& node, Vector3 from, Vector3 to);
Tween TweenLookAt(Engine::Node& node, Vector3 direction, Vector3 up = {0, 1, 0});

Tween TweenFieldOfView(Engine::SceneCamera& camera, float to);
Tween TweenVolume(Engine::AudioSource& source, float to);
Tween TweenPitch(Engine::AudioSource& source, float to);

// Parameters of its controller.
Tween TweenFloat(Engine::Animator& animator, int32_t id, float to);
Tween TweenFloat(Engine::Animator& animator, std::string_view name, float to);
Tween TweenInteger(Engine::Animator& animator, int32_t id, int32_t to);
Tween TweenInteger(Engine::Animator& animator, std::string_view name, int32_t to);

Tween TweenColor(Engine::SpriteRenderer& sprite, Color to, ColorOptions options = {});
Tween TweenAlpha(Engine::SpriteRenderer& sprite, float to);

// Shader properties, of a material for all who share it, or of one renderer. They throw if there is no such property:
// if the shader does not read it, or if the renderer does not set it.
Tween TweenColor(const Ref<Engine::Material>& material, Color to, ColorOptions options = {});  // the main colour
Tween TweenAlpha(const Ref<Engine::Material>& material, float to);
Tween TweenFloat(const Ref<Engine::Material>& material, Engine::PropertyId id, float to);
Tween TweenColor(const Ref<Engine::Material>& material, Engine::PropertyId id, Color to, ColorOptions options = {});
Tween TweenVector(const Ref<Engine::Material>& material, Engine::PropertyId id, Vector4 to, VectorOptions options = {});
Tween TweenFloat(Engine::Renderer& renderer, Engine::PropertyId id, float to);
Tween TweenColor(Engine::Renderer& renderer, Engine::PropertyId id, Color to, ColorOptions options = {});
Tween TweenVector(Engine::Renderer& renderer, Engine::PropertyId id, Vector4 to, VectorOptions options = {});

}  // namespace Vaziza
