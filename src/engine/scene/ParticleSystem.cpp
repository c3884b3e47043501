/*
 * Emits, moves and draws particles for as long as the component is enabled. OnEnabled hooks a call
 * into the phase after the late update, which advances the particles unless paused and then draws
 * them. Positions and velocities are in the space of the node, or in the world if staysInWorld is
 * set, and Add, Advance and Draw must agree on that. Drawing goes through a child node with one
 * mesh, whose vertices are rewritten each time.
 */
#include "engine/scene/ParticleSystem.h"

#include "engine/Random.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/ParticleForceField.h"
#include "engine/scene/Renderer.h"

namespace Vaziza::Engine {

COMPONENT_CLASS(ParticleSystem);

namespace {

constexpr int MostParticles = 20'000;  // what files and scripts may ask for
constexpr float Gravity = 9.81f;

// All four vertices of a particle have its middle as their position; corner holds how far each
// lies from there, already turned and scaled.
struct ParticleVertex {
  Vector3 position;
  Color32 color;
  Vector2 uv;
  Vector4 corner;
  static constexpr VertexField Layout[] = {
      {VertexAttribute::Position, 3}, {VertexAttribute::Color, 4}, {VertexAttribute::Uv, 2}, {VertexAttribute::Uv1, 4}};
};

}  // namespace

void ParticleSettings::ReadFields(DataReader& fields) {
  FIELDS(duration, looping, playOnAwake, rate, burst, maxParticles, lifetime, speed, size, spin, gravity, angle, radius,
         color, sizeOverLifetime, shines, staysInWorld, subEmitter);
}

ParticleSystem::ParticleSystem() = default;
ParticleSystem::~ParticleSystem() = default;

void ParticleSystem::ReadFields(ComponentFields& fields) {
  Component::ReadFields(fields);
  FIELDS(settings, randomSeed, useAutoRandomSeed);
  fields.Keep(texture);
}

void ParticleSystem::OnCreated() {
  settings.maxParticles = std::clamp(settings.maxParticles, 0, MostParticles);
}

void ParticleSystem::OnEnabled() {
  _frames = FrameLoop::Current().Add(Phase::AfterLateUpdate, "Particles", [this] {
    // A paused system is still drawn, so what Simulate has arrived at can be seen.
    if (!_isPaused) Advance(FrameLoop::Current().Time().delta);
    Draw();
  });
  if (settings.playOnAwake) Play();
}

void ParticleSystem::OnDisabled() {
  _frames.Close();
  Clear();
  // Otherwise Play would take the system for one that is still emitting and return without
  // starting a new round.
  _isEmitting = false;
}

void ParticleSystem::Play() {
  // A paused system with anything left goes on where it was; one that is emitting already isn't
  // started again. Otherwise a new round begins, and particles left over from StopEmitting fly on
  // in it.
  if (std::exchange(_isPaused, false) && IsAlive()) return;
  if (_isEmitting) return;
  // A fixed randomSeed gives the same sequence of choices in each round.
  _random.seed(useAutoRandomSeed ? unsigned(RandomIndex(1'000'000)) + 1 : randomSeed);
  _isEmitting = true;
  _time = _totalTime = _due = 0;
  Emit(settings.burst);
}

bool ParticleSystem::IsPlaying() const { return !_isPaused && IsAlive(); }

void ParticleSystem::Stop() {
  _isEmitting = _isPaused = false;
  Clear();
}

void ParticleSystem::Clear() { _particles.clear(); }

float ParticleSystem::Choose(Vector2 range) {
  // Draws a number even where both ends are equal, so changing one range from fixed to random
  // doesn't shift the choices after it.
  return range.x + (range.y - range.x) * std::uniform_real_distribution<float>(0, 1)(_random);
}

void ParticleSystem::Add(Vector3 from) {
  if (int(_particles.size()) >= settings.maxParticles) return;
  const float angle = Choose({0, settings.angle}), around = Choose({0, 360});
  const auto direction = Quaternion::Euler({0, 0, around}) * (Quaternion::Euler({0, angle, 0}) * Vector3{0, 0, 1});
  // Shares the turn around z with the direction. The distance from the axis is chosen evenly, not
  // the area: with a radius of 1, half of the particles start within 0.5, a quarter of the disc,
  // so the middle is denser.
  const Vector3 start = Quaternion::Euler({0, 0, around}) * Vector3{Choose({0, settings.radius}), 0, 0};
  Particle particle{from + start, direction * Choose(settings.speed)};
  // Draw divides by the lifetime, so it must not be zero.
  particle.lifetime = std::max(Choose(settings.lifetime), 0.01f);
  particle.size = Choose(settings.size);
  particle.spin = Choose(settings.spin);
  if (settings.staysInWorld) {
    particle.position = Owner().ToWorld(particle.position);
    // Only turned, not scaled, unlike the position: speed stays in metres a second in the world.
    particle.velocity = Owner().Rotation() * particle.velocity;
  }
  _particles.push_back(particle);
}

void ParticleSystem::Emit(int count) {
  for (int i = 0; i < std::min(count, MostParticles); ++i) Add({});
}

void ParticleSystem::TriggerSubEmitter() {
  if (settings.subEmitter.empty()) return;
  auto* node = Owner().Find(settings.subEmitter);
  auto* other = node ? node->Get<ParticleSystem>() : nullptr;
  if (other) other->Emit(std::max(other->settings.burst, 1));
}

void ParticleSystem::Simulate(float seconds, bool restart) {
  if (restart) {
    // Play alone would do nothing while the system is emitting.
    Stop();
    Play();
  }
  constexpr float longest = 600;
  // Small steps make a long time come out much as frames would have it; the last step takes the
  // remainder. The limit bounds the work for a huge number of seconds.
  for (float left = std::min(seconds, longest); left > 0; left -= FrameTime::FixedDelta) {
    Advance(std::min(left, FrameTime::FixedDelta));
  }
  // The next frames would otherwise move on from the requested time. Play resumes from here if
  // anything is alive.
  _isPaused = true;
}

void ParticleSystem::Advance(float seconds) {
  if (_isEmitting) {
    _time += seconds;
    _totalTime += seconds;
    // Carries fractions over between steps: a rate of 25 over 0.1 seconds gives 2.5, so two
    // particles come now and 0.5 stays for the next step.
    _due += std::clamp(settings.rate, 0.0f, float(MostParticles)) * seconds;
    for (; _due >= 1; --_due) Add({});
    if (_time >= settings.duration) {
      _isEmitting = settings.looping;
      // Keeps the overshoot: 5.02 in a duration of 5 becomes 0.02. The floor of 0.01 keeps fmod
      // from dividing by zero; a time below it starts again at 0.
      _time = std::max(settings.duration, 0.01f) > _time ? 0 : std::fmod(_time, std::max(settings.duration, 0.01f));
      if (_isEmitting) Emit(settings.burst);
    }
  }
  const Vector3 down = Vector3{0, -Gravity * settings.gravity * seconds, 0};
  // Particles in the space of the node need gravity turned back into it, or they would fall askew
  // when the node is tilted.
  const Vector3 pull = settings.staysInWorld ? down : Owner().Rotation().Inverse() * down;
  const bool isPulled = ParticleSystemForceField::AreThereAny();
  // Used only where there are force fields, which work in the world; without any, the matrix isn't
  // asked for.
  const auto toWorld = settings.staysInWorld || !isPulled ? Matrix4x4() : Owner().LocalToWorld();
  const auto toLocal = settings.staysInWorld || !isPulled ? Quaternion() : Owner().Rotation().Inverse();
  bool hasEnded = false;
  for (auto& particle : _particles) {
    particle.age += seconds;
    particle.velocity += pull;
    if (isPulled) {
      const auto place = toWorld.MultiplyPoint3x4(particle.position);
      particle.velocity += toLocal * ParticleSystemForceField::PullOfAll(Owner().GetScene(), place) * seconds;
    }
    particle.position += particle.velocity * seconds;
    particle.turn += particle.spin * seconds;
    hasEnded |= particle.age >= particle.lifetime;
  }
  if (!hasEnded) return;
  std::erase_if(_particles, [](auto& particle) { return particle.age >= particle.lifetime; });
  TriggerSubEmitter();
}

void ParticleSystem::Draw() {
  if (!GraphicsDevice::Exists()) return;
  // Made with the first particle, and again if the renderer has been destroyed, since the handle
  // then reads as none.
  if (!_renderer) {
    if (_particles.empty()) return;
    auto* child = Owner().Find("Particles");  // a copy has one already
    _renderer = &(child ? *child : Owner().AddChild("Particles")).GetOrAdd<MeshRenderer>();
    // Forces a new mesh below; an existing one would merely be updated and never reach the new
    // renderer.
    _capacity = 0;
    _renderer->SetMaterial(std::make_shared<Material>(settings.shines ? "ParticleLight" : "Particle"));
    _renderer->GetMaterial()->SetMainTexture(texture);
  }
  std::vector<ParticleVertex> vertices;
  Bounds bounds;
  // The child applies the transform of the node once more, so world positions are taken back
  // first. A node without an inverse, such as one scaled to zero, leaves them as they are.
  const auto toLocal = settings.staysInWorld ? Owner().LocalToWorld().Inverse().value_or(Matrix4x4()) : Matrix4x4();
  for (auto& particle : _particles) {
    const float part = particle.age / particle.lifetime;
    const float half = particle.size * settings.sizeOverLifetime.Evaluate(part) / 2;
    const auto color = ToColor32(settings.color.Evaluate(part));
    const auto at = toLocal.MultiplyPoint3x4(particle.position);
    const float angle = particle.turn * DegreesToRadians;
    const Vector2 x{std::cos(angle) * half, std::sin(angle) * half};
    if (vertices.empty()) bounds = {at, {}};
    bounds.Encapsulate(Bounds{at, Vector3{1, 1, 1} * std::abs(half * 1.5f)});
    for (auto corner : {Vector2{0, 0}, {1, 0}, {1, 1}, {0, 1}}) {
      const Vector2 side = corner * 2 - Vector2{1, 1};
      vertices.push_back({at, color, corner, {side.x * x.x - side.y * x.y, side.x * x.y + side.y * x.x, 0, 0}});
    }
  }
  if (vertices.size() > _capacity) {
    // Grows in powers of two, so a new mesh is rare: 5 particles need 20 vertices and get 32,
    // enough for 8.
    _capacity = std::bit_ceil(vertices.size());
    auto all = vertices;
    all.resize(_capacity);
    _mesh = Mesh::CreateLarge(all, {});
    _renderer->SetMesh(_mesh);
  } else if (_mesh) {
    _mesh->UpdateVertices(0, vertices);
  }
  if (!_mesh) return;
  std::vector<uint32_t> indices;
  for (uint32_t first = 0; first < vertices.size(); first += 4) {
    for (uint32_t corner : {0, 1, 2, 0, 2, 3}) indices.push_back(first + corner);
  }
  // Covers just the living particles, so old vertices further back in the mesh aren't drawn.
  _mesh->SetIndices(indices);
  _renderer->SetLocalBounds(bounds);
}

}  // namespace Vaziza::Engine
