/*
 * Gives scripts LineRenderer and TrailRenderer. BindBand binds what both share through their base,
 * BandRenderer, and each then adds its own members. Setting a line's count and adding to a trail
 * first ask whether the points fit, once for the single band and once for the whole world through
 * RequireLinePoints. That function keeps a tally for the world and must be called before the
 * points are there.
 */
#include "bindings/drawing/Meshes.h"
#include "engine/MissingArgument.h"
#include "engine/scene/LineRenderer.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneCamera.h"
#include "scripting/Binding.h"

// Lines and trails, which have most in common.
namespace Vaziza::Engine {

ENUM_NAMES(LineAlignment, View, TransformZ)
ENUM_NAMES(LineTextureMode, Stretch, Tile, DistributePerSegment, RepeatPerSegment, Static)

}  // namespace Vaziza::Engine

namespace Vaziza::Lua {

namespace {

using Engine::BandRenderer, Engine::LineRenderer, Engine::SceneCamera, Engine::TrailRenderer;
using Mesh = Ref<Engine::MeshData>;

const Bound enumerations[] = {BindEnum<Engine::LineAlignment>("LineAlignment"),
                              BindEnum<Engine::LineTextureMode>("LineTextureMode")};

// Writes the band's shape, as a camera sees it, into a mesh the script brings. The room is asked
// for before anything is built: 100 points ask for 500 * 120 = 60,000 bytes.
void Bake(BandRenderer& band, const Mesh& mesh, SceneCamera* camera, bool useTransform) {
  if (!mesh) throw Engine::MissingArgument("mesh");
  RequireMeshBytes(500 * double(band.PositionCount() + 20));  // a point has six corners at most, and ends are round
  const auto cameras = band.Owner().GetScene().Cameras();
  // Without a camera given, the first of the scene is taken, and in a scene without any a default
  // Engine::Camera.
  if (!camera && !cameras.empty()) camera = cameras.front();
  band.Bake(*mesh, camera ? camera->Now() : Engine::Camera(), useTransform);
}

// 0 is the start of the band and 1 its end.
Color ColorAt(BandRenderer& band, float place) { return band.colorGradient.Evaluate(place); }

// The members that both have.
template <class T>
Binding<T> BindBand(const char* name) {
  using B = BandRenderer;
  // The gradient and the curve are handed out as copies, so a script that changes one must assign
  // it again to change the band. Setting a color or width of one end passes the other end's
  // present value along, so that it stays.
  auto binding = Bind<T, Engine::Renderer>(name);
  binding.template Field<"alignment", &B::alignment>().template Field<"textureMode", &B::textureMode>()
      .template Field<"textureScale", &B::textureScale>().template Field<"widthMultiplier", &B::widthMultiplier>()
      .template Field<"numCapVertices", &B::numCapVertices>().template Field<"numCornerVertices", &B::numCornerVertices>()
      .template Property<"colorGradient", [](T& band) { return std::make_shared<Gradient>(band.colorGradient); },
                         [](T& band, Gradient* gradient) { band.colorGradient = gradient ? *gradient : Gradient(); }>()
      .template Property<"widthCurve", [](T& band) { return std::make_shared<AnimationCurve>(band.widthCurve); },
                         [](T& band, AnimationCurve* curve) {
                           // No curve means one key, {0, 1}, not a curve without keys.
                           band.widthCurve = curve ? *curve : AnimationCurve{{{0, 1}}};
                         }>()
      .template Property<"startColor", [](T& band) { return ColorAt(band, 0); },
                         [](T& band, Color color) { band.SetColors(color, ColorAt(band, 1)); }>()
      .template Property<"endColor", [](T& band) { return ColorAt(band, 1); },
                         [](T& band, Color color) { band.SetColors(ColorAt(band, 0), color); }>()
      .template Property<"startWidth", &B::StartWidth, [](T& band, float w) { band.SetWidths(w, band.EndWidth()); }>()
      .template Property<"endWidth", &B::EndWidth, [](T& band, float w) { band.SetWidths(band.StartWidth(), w); }>()
      .template Field<"generateLightingData", &B::generateLightingData>().template Kept<"shadowBias", 0.5f>()
      .template Kept<"maskInteraction", 0>()
      .template Method<"GetPosition", [](T& band, int index) { return band.Position(size_t(index)); }>()
      .template Method<"SetPosition", [](T& band, int index, Vector3 at) { band.SetPosition(size_t(index), at); }>()
      .template Method<"BakeMesh",
                       [](T& band, Mesh mesh, SceneCamera* camera, std::optional<bool> useTransform) {
                         Bake(band, mesh, camera, useTransform.value_or(false));
                       },
                       [](T& band, Mesh mesh, std::optional<bool> useTransform) {
                         Bake(band, mesh, nullptr, useTransform.value_or(false));
                       }>()
      .Stored();
  return binding;
}

// Both limits are asked before the first point is added, so a refused call leaves the trail as it
// was instead of half extended.
void Add(TrailRenderer& trail, std::span<const Vector3> positions) {
  RequireAtMost(double(trail.PositionCount() + positions.size()), Limits::LinePoints, "points");
  RequireLinePoints(double(positions.size()));
  for (auto& position : positions) trail.AddPosition(position);
}

const Bound line = BindBand<LineRenderer>("LineRenderer")
    .Field<"loop", &LineRenderer::loop>()
    .Property<"positionCount", [](LineRenderer& line) { return int(line.PositionCount()); },
              [](LineRenderer& line, int count) {
                // Must come before the cast below, which would turn -1 into a huge count.
                if (count < 0) throw Error("a line can't have fewer positions than none");
                RequireAtMost(count, Limits::LinePoints, "points");
                // Only the difference counts: going from 10 to 4 passes -6, which lowers the tally
                // and is not refused.
                RequireLinePoints(count - double(line.PositionCount()));
                line.SetPositionCount(size_t(count));
              }>()
    .Property<"useWorldSpace", &LineRenderer::UsesWorldSpace, &LineRenderer::SetUseWorldSpace>()
    .Method<"SetPositions", [](LineRenderer& line, Array<Vector3> positions) { line.SetPositions(positions); }>()
    .Method<"Simplify", &LineRenderer::Simplify>();

const Bound trail = BindBand<TrailRenderer>("TrailRenderer")
    .Field<"time", &TrailRenderer::time>().Field<"minVertexDistance", &TrailRenderer::minVertexDistance>()
    .Field<"emitting", &TrailRenderer::emitting>().Field<"autodestruct", &TrailRenderer::autodestruct>()
    .Getter<"positionCount", [](TrailRenderer& trail) { return int(trail.PositionCount()); }>()
    .Method<"AddPosition", [](TrailRenderer& trail, Vector3 position) { Add(trail, {&position, 1}); }>()
    .Method<"AddPositions", [](TrailRenderer& trail, Array<Vector3> positions) { Add(trail, positions); }>()
    .Method<"SetPositions", [](TrailRenderer& trail, Array<Vector3> positions) {
      // Overwrites points the trail has and adds none: of 5 positions given to a trail of 3, the
      // last 2 are ignored.
      for (size_t i = 0; i < std::min(positions.size(), trail.PositionCount()); ++i) trail.SetPosition(i, positions[i]);
    }>()
    .Method<"Clear", &TrailRenderer::Clear>();

}  // namespace

// Takes the points about to be added, or a negative number for points about to go. The recount
// sees what the bands hold now and more is added to it, so calling this after the change would
// count the new points twice.
void RequireLinePoints(double more) {
  struct Points {  // counted anew before they are refused
    double atMost = 0;
  };
  auto& world = ScriptWorld::Here();
  auto& points = world.Part<Points>();
  // The tally isn't lowered here when a band goes away, so it may be too high. Walking the whole
  // scene is left for when it seems to pass the limit: were that 1,000, a tally of 990 and 20 more
  // would lead to a recount, and if that found 600, the 20 would pass.
  if (points.atMost + more > Limits::AllLinePoints) {
    points.atMost = 0;
    world.GetScene().Root().ForEachBelow<BandRenderer>(
        [&](auto& band) { points.atMost += double(band.PositionCount()); }, true);
  }
  // Taking points away is let through even above the limit, or a world that is over it couldn't
  // shrink.
  if (more > 0) RequireAtMost(points.atMost + more, Limits::AllLinePoints, "points of lines");
  // Reached only if nothing was thrown, so refused points aren't counted.
  points.atMost += more;
}

}  // namespace Vaziza::Lua
