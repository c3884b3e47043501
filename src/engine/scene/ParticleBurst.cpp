/*
 * Works out a burst of flat particles from one clock instead of moving them step by step. Play
 * draws a direction, speed, delay and lifetime for each. Show computes place, size and alpha from
 * the time gone by and hands the node's MeshRenderer a new mesh. Build puts the renderer and the
 * particles on a node.
 */
#include "engine/scene/ParticleBurst.h"

#include <numbers>

#include "engine/Random.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/scene/ParticleSystem.h"
#include "engine/scene/Renderer.h"

namespace Vaziza::Engine {

DATA_CLASS(ParticleBurst)

namespace {

struct ParticleVertex {
  Vector3 position;
  Color32 color;
  Vector2 uv;
  static constexpr VertexField Layout[] = {
      {VertexAttribute::Position, 3}, {VertexAttribute::Color, 4}, {VertexAttribute::Uv, 2}};
};

class Burst final : public ParticleSystem {
 public:
  explicit Burst(const ParticleBurst& settings) : _settings(settings) {}

  void Play() override {
    constexpr auto part = [] { return RandomBetween(0, 1); };
    _particles.clear();
    for (int i = 0; i < _settings.count; ++i) {
      const float angle = part() * 2 * std::numbers::pi_v<float>;
      // Between 0.4 and 1 of the set speed: 0.8 to 2 for a speed of 2.
      const float speed = _settings.speed * (0.4f + 0.6f * part());
      _particles.push_back({.velocity = Vector2{std::cos(angle), std::sin(angle)} * speed,
                            .start = _settings.duration * part(),
                            .lifetime = _settings.lifetime * (0.5f + 0.5f * part()),
                            .color = _settings.colors.empty() ? Color::White()
                                                              : _settings.colors[i % _settings.colors.size()]});
    }
    _time = 0;
    Show();
  }
  // Particles that still wait for their start count too, as Play puts them all in the list at
  // once.
  bool IsPlaying() const override { return !_particles.empty(); }
  void Stop() override {
    _particles.clear();
    Show();
  }

 private:
  struct Particle {
    Vector2 velocity;
    float start, lifetime;
    Color color;
  };

  void OnUpdate() override {
    if (_particles.empty()) return;
    _time += FrameLoop::Current().Time().delta;
    std::erase_if(_particles, [this](auto& particle) { return _time >= particle.start + particle.lifetime; });
    Show();
  }

  void Show() {
    auto* renderer = Owner().Get<MeshRenderer>();
    // Build adds no renderer where there is no graphics device; the list of particles is kept all
    // the same.
    if (!renderer) return;
    _vertices.clear();
    _indices.clear();
    for (auto& particle : _particles) {
      const float age = _time - particle.start;
      if (age < 0) continue;
      const Vector2 middle = particle.velocity * age - Vector2{0, _settings.gravity * age * age / 2};
      // At three quarters of a life rest is 0.25: the root halves the size, and the alpha below is
      // down to 0.5, having been full until half-time.
      const float rest = 1 - age / particle.lifetime, half = _settings.size / 2 * std::sqrt(rest);
      Color color = particle.color;
      color.a *= std::min(2 * rest, 1.0f);
      const auto first = static_cast<uint16_t>(_vertices.size());
      for (Vector2 corner : {Vector2{0, 0}, {1, 0}, {1, 1}, {0, 1}}) {
        const Vector2 place = middle + (corner * 2 - Vector2{1, 1}) * half;
        _vertices.push_back({{place.x, place.y, 0}, ToColor32(color), corner});
      }
      for (int i : {0, 1, 2, 0, 2, 3}) _indices.push_back(static_cast<uint16_t>(first + i));
    }
    renderer->SetMesh(_indices.empty() ? nullptr : Mesh::Create(_vertices, _indices));
  }

  // A copy, so the burst doesn't need the template to live on.
  const ParticleBurst _settings;
  float _time = 0;
  std::vector<Particle> _particles;
  std::vector<ParticleVertex> _vertices;
  std::vector<uint16_t> _indices;
};

}  // namespace

void ParticleBurst::ReadFields(DataReader& fields) {
  FIELDS(count, duration, lifetime, speed, gravity, size, colors);
  // At four vertices each that makes 4000 at most, which the 16-bit indices in Show can reach.
  count = std::clamp(count, 0, 1000);
}

void ParticleBurst::Build(Node& node) const {
  if (GraphicsDevice::Exists()) {
    // Added before the Burst, so that Show finds it even if the Burst plays as soon as it is
    // added.
    auto& renderer = node.Add<MeshRenderer>();
    renderer.SetMaterial(std::make_shared<Material>("Particle"));
    renderer.SetFacesCamera(true);
  }
  node.Add<Burst>(*this);
}

}  // namespace Vaziza::Engine
