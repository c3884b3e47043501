/*
 * Measures frames of a scene with falling bodies, with walking agents, and with both together.
 * Playground builds a walled floor, makes a navigation mesh from its colliders and adds the moving
 * things at random places. Before each frame Stir gives a push to bodies that have become slow and
 * a new goal to agents without a path, so the load does not fade. Stirring is kept out of the
 * measured time.
 */
#include <random>

#include <benchmark/benchmark.h>

#include "engine/navigation/NavMeshAgent.h"
#include "engine/navigation/NavMeshSurface.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Scene.h"

namespace Vaziza::Engine {

namespace {

// A square between walls, in which everything moves all the time.
class Playground {
 public:
  // The surface is built after the floor and walls but before the bodies, whose colliders would
  // otherwise be taken for obstacles. AddBox takes half sizes: the floor reaches from -1 to 0 in
  // height, and the inner faces of the walls stand at 11.5, just outside the range of 11 in which
  // things are placed.
  explicit Playground(int bodies, int agents) {
    Clock::SetCurrent(&_clock);
    AddBox({0, -0.5f, 0}, {30, 0.5f, 30});
    for (float side : {-12.0f, 12.0f}) {
      AddBox({side, 2, 0}, {0.5f, 2, 12});
      AddBox({0, 2, side}, {12, 2, 0.5f});
    }
    auto& surface = scene.AddNode("surface").Add<NavMeshSurface>();
    surface.useGeometry = NavMeshSurface::Geometry::Colliders;
    surface.BuildNavMesh();
    for (int i = 0; i < bodies; ++i) {
      auto& node = scene.AddNode("body");
      node.SetLocalPosition({Choose(-11, 11), Choose(1, 4), Choose(-11, 11)});
      if (i % 2) node.Add<SphereCollider>().SetSphere({{}, 0.25f});
      else node.Add<BoxCollider>().SetBox({{}, {0.25f, 0.25f, 0.25f}});
      _bodies.push_back(&node.Add<Rigidbody>());
    }
    for (int i = 0; i < agents; ++i) {
      auto& node = scene.AddNode("agent");
      node.SetLocalPosition({Choose(-11, 11), 0, Choose(-11, 11)});
      _agents.push_back(&node.Add<NavMeshAgent>());
    }
  }
  ~Playground() { Clock::SetCurrent(nullptr); }

  void Stir() {
    for (auto* body : _bodies) {
      if (Length(body->LinearVelocity()) < 1) body->SetLinearVelocity({Choose(-3, 3), Choose(0, 3), Choose(-3, 3)});
    }
    for (auto* agent : _agents) {
      if (!agent->HasPath()) agent->SetDestination({Choose(-10, 10), 0, Choose(-10, 10)});
    }
  }
  void RunFrame() {
    _clock.Advance(1 / 60.0);
    _loop.RunFrame();
  }

 private:
  float Choose(float from, float to) { return std::uniform_real_distribution<float>(from, to)(_random); }
  void AddBox(Vector3 place, Vector3 half) {
    auto& node = scene.AddNode("box");
    node.SetLocalPosition(place);
    node.Add<BoxCollider>().SetBox({{}, half});
  }

  ManualClock _clock;
  FrameLoop _loop;
  // Left at its default seed, so each run draws the same sequence of numbers and results can be
  // compared.
  std::minstd_rand _random;
  std::vector<Rigidbody*> _bodies;
  std::vector<NavMeshAgent*> _agents;

 public:
  // Declared last because it needs the loop and must be destroyed first, while the loop and the
  // clock still exist. The bodies and agents belong to its nodes; the vectors above merely point
  // to them.
  Scene scene{"Playground", _loop, std::make_unique<PhysicsWorld>()};
};

void MoveBodiesAndWalkers(benchmark::State& state) {
  Playground playground(int(state.range(0)), int(state.range(1)));
  for (auto _ : state) {
    state.PauseTiming();
    playground.Stir();
    state.ResumeTiming();
    playground.RunFrame();
  }
}
BENCHMARK(MoveBodiesAndWalkers)
    ->Args({500, 100})
    ->Args({500, 0})
    ->Args({0, 100})
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

}  // namespace

}  // namespace Vaziza::Engine
