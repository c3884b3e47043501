/*
 * Offers particle systems and their force fields to Lua scripts through two binding tables. Clear,
 * Pause, Play, Stop and Simulate go through ForAll, which first gathers the systems below the
 * owner and then calls one small action on each that it keeps. IsAlive walks the same nodes but
 * only asks. Emit and TriggerSubEmitter reach just the system that they are called on. Amounts
 * that a script names freely, such as seconds and particle counts, are checked against Limits
 * before the engine sees them.
 */
#include "engine/scene/ParticleSystem.h"

#include "engine/scene/ParticleForceField.h"
#include "scripting/Binding.h"
#include "scripting/VolumeTexture.h"

namespace Vaziza::Lua {

namespace {

using P = Engine::ParticleSystem;

// What scripts do with a system they do with those below it, unless they say no.
template <auto F, class... A>
void ForAll(P& system, bool withChildren, A... arguments) {
  // Without children the action runs directly and nothing is gathered.
  if (!withChildren) return F(system, arguments...);
  std::vector<Engine::Handle<P>> all;
  // The systems are gathered as handles before the first action runs, so that the walk is over by
  // then and a system that goes away in the meantime is skipped by the tests below.
  system.Owner().ForEachBelow<P>([&](P& below) { all.push_back(&below); }, true);
  for (auto& each : all) {
    // The walk also visits the system's own node. Another system on that same node is a sibling,
    // not a child, and is left out.
    if (each && &each->Owner() == &system.Owner() && each.Get() != &system) continue;
    if (each) F(*each, arguments...);
  }
}

// ForAll takes its action as a template argument, so these are constexpr lambdas without captures.
// What varies from call to call, such as the seconds, travels as an ordinary argument.
constexpr auto Clear = [](P& system) { system.Clear(); };
constexpr auto Pause = [](P& system) { system.Pause(); };
constexpr auto Play = [](P& system) { system.Play(); };
constexpr auto Stop = [](P& system) { system.StopEmitting(); };
constexpr auto Simulate = [](P& system, float seconds, bool restart) { system.Simulate(seconds, restart); };

// True as soon as one of the systems asked is alive; the walk still goes on to its end, since the
// answer is only collected with |=.
bool IsAlive(P& system, bool withChildren) {
  bool isAlive = false;
  auto ask = [&](P& one) { isAlive |= one.IsAlive(); };
  if (withChildren) system.Owner().ForEachBelow<P>(ask, true);
  else ask(system);
  return isAlive;
}

// Each form of Simulate ends here, so the limit on seconds holds for them all, and it is checked
// before any system has moved. The last flag is accepted but has no effect.
void SimulateAll(P& system, float seconds, bool withChildren, bool restart, bool) {
  RequireAtMost(seconds, Limits::SimulatedSeconds, "seconds");
  ForAll<Simulate>(system, withChildren, seconds, restart);
}

const Bound system = Bind<P, Engine::Component>("ParticleSystem")
    .Getter<"has3DParticleRotations", [](P&) { return false; }>()
    .Getter<"hasNonUniformParticleSizes", [](P&) { return false; }>()
    .Getter<"isEmitting", &P::IsEmitting>().Getter<"isPaused", &P::IsPaused>().Getter<"isPlaying", &P::IsPlaying>()
    .Getter<"isStopped", [](P& p) { return !p.IsAlive(); }>()
    .Getter<"particleCount", &P::ParticleCount>()
    .Getter<"proceduralSimulationSupported", [](P&) { return false; }>()
    .Field<"randomSeed", &P::randomSeed>().Field<"useAutoRandomSeed", &P::useAutoRandomSeed>()
    .Property<"time", &P::Time, &P::SetTime>().Getter<"totalTime", &P::TotalTime>()
    .Method<"Clear", [](P& p) { ForAll<Clear>(p, true); }, [](P& p, bool children) { ForAll<Clear>(p, children); }>()
    .Method<"Pause", [](P& p) { ForAll<Pause>(p, true); }, [](P& p, bool children) { ForAll<Pause>(p, children); }>()
    .Method<"Play", [](P& p) { ForAll<Play>(p, true); }, [](P& p, bool children) { ForAll<Play>(p, children); }>()
    .Method<"Stop", [](P& p) { ForAll<Stop>(p, true); }, [](P& p, bool children) { ForAll<Stop>(p, children); }>()
    .Method<"IsAlive", [](P& p) { return IsAlive(p, true); }, &IsAlive>()
    .Method<"Emit", [](P& p, int count) {
      // The limit is for one call. It stands before Emit, so a count that is too large emits
      // nothing.
      RequireAtMost(count, Limits::Particles, "particles");
      p.Emit(count);
    }>()
    .Method<"Simulate", [](P& p, float t) { SimulateAll(p, t, true, true, true); },
            [](P& p, float t, bool children) { SimulateAll(p, t, children, true, true); },
            [](P& p, float t, bool children, bool restart) { SimulateAll(p, t, children, restart, true); },
            &SimulateAll>()
    .Method<"TriggerSubEmitter", [](P& p, int index) {
      // Index 0 is the one sub-emitter that scripts can name; each other index throws.
      if (index != 0) throw Error(fmt::format("the particles have no sub-emitter {}", index));
      p.TriggerSubEmitter();
    }>()
    .Stored();

using Field = Engine::ParticleSystemForceField;
// The numbers go straight to the engine's field, but vectorField is only kept for scripts to read
// back: its setter ignores the Field it is given.
const Bound field = Bind<Field, BehaviourKind>("ParticleSystemForceField")
    .Field<"startRange", &Field::startRange>().Field<"endRange", &Field::endRange>().Field<"length", &Field::length>()
    .Field<"gravityFocus", &Field::gravityFocus>()
    .Field<"multiplyDragByParticleSize", &Field::multiplyDragByParticleSize>()
    .Field<"multiplyDragByParticleVelocity", &Field::multiplyDragByParticleVelocity>()
    .Field<"rotationRandomness", &Field::rotationRandomness>()
    .Property<"vectorField", [](Field&) { return KeptAs<Ref<VolumeTexture>>("vectors"); },
              [](Field&, Ref<VolumeTexture> vectors) { KeptAs<Ref<VolumeTexture>>("vectors") = std::move(vectors); }>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
