#pragma once
#include <random>

#include "base/Curve.h"
#include "engine/FrameLoop.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/scene/Node.h"

namespace Vaziza::Engine {

class MeshRenderer;

// What a designer sets of particles. Two numbers are the least and the most.
struct ParticleSettings {
  float duration = 5;  // seconds in which it emits, once or again and again
  bool looping = true, playOnAwake = true;
  float rate = 10;     // a second
  int burst = 0;       // at once, whenever it begins
  int maxParticles = 1000;
  Vector2 lifetime{5, 5}, speed{5, 5}, size{1, 1}, spin{0, 0};  // seconds, metres a second, metres, degrees a second
  float gravity = 0;                                            // in parts of the earth's
  float angle = 25, radius = 1;  // of the cone along z from which they come; 180: they go everywhere
  Gradient color{};              // over their life
  AnimationCurve sizeOverLifetime{{{0, 1}}};
  bool shines = false;    // adds its light to what is behind
  bool staysInWorld = false;  // where the node goes meanwhile
  std::string subEmitter{};  // a node below, whose particles burst where one of these ends
  void ReadFields(DataReader& fields);
};

// Sparks, smoke, confetti.
class ParticleSystem : public Component {
 public:
  ParticleSystem();
  ~ParticleSystem() override;

  ParticleSettings settings;
  Ref<Texture> texture;  // none: squares

  virtual void Play();
  virtual bool IsPlaying() const;  // until the last particle is gone
  virtual void Stop();             // with all particles, at once

  void Pause() { _isPaused = true; }
  void StopEmitting() { _isEmitting = _isPaused = false; }  // those that there are live on
  void Clear();
  void Emit(int count);
  void Simulate(float seconds, bool restart = true);  // and stays there
  void TriggerSubEmitter();
  bool IsPaused() const { return _isPaused; }
  bool IsEmitting() const { return _isEmitting && !_isPaused; }
  bool IsAlive() const { return _isEmitting || !_particles.empty(); }
  int ParticleCount() const { return int(_particles.size()); }
  float Time() const { return _time; }  // of this round
  float TotalTime() const { return _totalTime; }
  void SetTime(float time) { _time = time; }
  uint32_t randomSeed = 0;
  bool useAutoRandomSeed = true;

 protected:
  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;
  void ReadFields(ComponentFields& fields) override;

 private:
  struct Particle {
    Vector3 position, velocity;
    float age = 0, lifetime = 1, size = 1, turn = 0, spin = 0;
  };
  float Choose(Vector2 range);
  void Add(Vector3 from);
  void Advance(float seconds);
  void Draw();

  std::vector<Particle> _particles;
  std::minstd_rand _random;
  float _time = 0, _totalTime = 0, _due = 0;
  bool _isEmitting = false, _isPaused = false;
  Handle<MeshRenderer> _renderer;
  Ref<Mesh> _mesh;
  size_t _capacity = 0;
  Connection _frames;
};

}  // namespace Vaziza::Engine
