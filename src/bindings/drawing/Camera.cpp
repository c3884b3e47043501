/*
 * Gives scripts the Camera they know, on top of Engine::SceneCamera. Setters write into the
 * camera's settings and lens, while its size in pixels, aspect and matrices are asked of
 * camera.Now() at each read. While a lens is used, setting its focal length or the field of view
 * works out the other, so they agree. Points pass from pixels to a view from 0 to 1 and from there
 * into the scene, or back. The binding at the end ties these functions to their script names.
 */
#include "bindings/drawing/LastPicture.h"
#include "engine/MissingArgument.h"
#include "engine/graphics/Shader.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneCamera.h"
#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

using Camera = Engine::SceneCamera;
using Vector2 = Vaziza::Vector2;

// Matched to Engine::CameraClear by name in GetClearFlags and SetClearFlags, not by number, so the
// two needn't be numbered alike.
enum class CameraClearFlags { Skybox = 1, SolidColor = 2, Depth = 3, Nothing = 4 };
ENUM_NAMES(CameraClearFlags, Skybox, SolidColor, Depth, Nothing)

std::vector<Camera*> CamerasHere() {
  // The cameras of the scene that this world has, in the scene's order. The list is made anew at
  // each call, so reading allCamerasCount costs as much as allCameras.
  auto& world = ScriptWorld::Here();
  std::vector<Camera*> cameras;
  for (auto* camera : world.GetScene().Cameras()) {
    if (world.Has(*camera)) cameras.push_back(camera);
  }
  return cameras;
}
// If several have the tag the first one wins; null if none has it.
Camera* MainCamera() {
  for (auto* camera : CamerasHere()) {
    if (camera->Owner().Tag() == "MainCamera") return camera;
  }
  return nullptr;
}

// ---- Lenses: a sensor behind a focal length, in the same unit

float FocalLengthToFieldOfView(float focalLength, float sensor) {
  // Half the sensor over the focal length is the tangent of half the angle: a sensor 24 high
  // behind 50 gives 2 * atan(0.24), about 27 degrees. A focal length of 0 or less gives 0, not a
  // division by zero.
  return focalLength > 0 ? 2 * std::atan(sensor / (2 * focalLength)) / DegreesToRadians : 0;
}
// The same triangle solved for its other side: 60 degrees and a sensor of 24 give 12 / tan(30),
// about 20.8.
float FieldOfViewToFocalLength(float fieldOfView, float sensor) {
  return sensor / (2 * std::tan(fieldOfView * DegreesToRadians / 2));
}
// The sides of a picture go with the tangent of the half angle, not with the angle. So 60 degrees
// of height at an aspect of 16 / 9 are about 91.5 degrees of width, not 106.7.
float ScaleAngle(float fieldOfView, float by) {
  return 2 * std::atan(std::tan(fieldOfView * DegreesToRadians / 2) * by) / DegreesToRadians;
}

using Lens = Engine::CameraLens;
template <auto field>
auto GetLens(Camera& camera) { return camera.lens.*field; }
template <auto field, class V>
void SetLens(Camera& camera, V value) {
  // The field is written first, so that switching isUsed on counts in the same call and the angle
  // follows from the lens at once. Switching it off leaves the last angle. The sensor's height is
  // taken because fieldOfView is the vertical angle.
  auto& lens = camera.lens;
  lens.*field = value;
  if (lens.isUsed) camera.settings.fieldOfView = FocalLengthToFieldOfView(lens.focalLength, lens.sensor.y);
}
// Here the sensor stays and the focal length gives way. While the lens is unused its focal length
// is left alone, and switching isUsed on later overwrites this angle with the lens's.
void SetFieldOfView(Camera& camera, float angle) {
  camera.settings.fieldOfView = angle;
  auto& lens = camera.lens;
  if (lens.isUsed) lens.focalLength = FieldOfViewToFocalLength(angle, lens.sensor.y);
}

// ---- Matrices: for scripts, a camera looks against its z, as Matrix4x4.Perspective and LookAt have it

Matrix4x4 Mirror() { return Matrix4x4::Scale({1, 1, -1}); }
// Mirror undoes itself, so what SetProjection takes is what comes back here. It stands right of
// the projection and left of the view, where the two meet: in a script's projection * view both
// mirrors cancel.
Matrix4x4 GetProjection(Camera& camera) { return camera.Now().Projection() * Mirror(); }
void SetProjection(Camera& camera, Matrix4x4 matrix) { camera.settings.ownProjection = matrix * Mirror(); }
Matrix4x4 GetView(Camera& camera) { return Mirror() * camera.Now().View(); }
void SetView(Camera& camera, Matrix4x4 matrix) { camera.settings.ownView = Mirror() * matrix; }

// The shape comes from the sensor, not from a camera's picture: 36 by 24 gives an aspect of 1.5.
Matrix4x4 PhysicalProjection(float focalLength, Vector2 sensor, Vector2 shift, float near, float far) {
  const float angle = FocalLengthToFieldOfView(focalLength, sensor.y);
  return Engine::PerspectiveProjection(angle, sensor.x / sensor.y, near, far, shift) * Mirror();
}

// ---- Points on the screen in pixels, of a view from 0 to 1, both from the bottom left, and in the scene; z is the
// distance along the view

Rect PixelRect(const Camera& camera) {
  // PixelSize is that of the camera's part of the target, so dividing by the part's share gives
  // the whole. With x and width at 0.5 and 960 pixels, the part begins at 0.5 * 960 / 0.5 = 960.
  auto now = camera.Now();
  const auto size = now.PixelSize();
  const auto& part = now.viewport;
  // Asked this way round, NaN gives an empty rectangle too, as 0 and less do.
  if (!(part.width > 0) || !(part.height > 0)) return {};
  return {part.x * float(size.x) / part.width, part.y * float(size.y) / part.height, float(size.x), float(size.y)};
}
// Only x and y change; z goes through untouched, so a distance survives the way from pixels to the
// scene.
Vector3 ScreenToViewport(Camera& camera, Vector3 point) {
  const auto rect = PixelRect(camera);
  return {(point.x - rect.x) / rect.width, (point.y - rect.y) / rect.height, point.z};
}
Vector3 ViewportToScreen(Camera& camera, Vector3 point) {
  const auto rect = PixelRect(camera);
  return {rect.x + point.x * rect.width, rect.y + point.y * rect.height, point.z};
}
Vector3 ViewportToWorld(Camera& camera, Vector3 point) {
  const auto now = camera.Now();
  // A script gives z as a distance, but the inverse needs the depth that the projection makes of
  // it. So a point straight ahead at that distance is projected first.
  const auto depth = now.Projection().MultiplyPoint({0, 0, point.z}).z;
  const auto back = now.ViewProjection().Inverse();
  // A script may have set a matrix that has no inverse, such as one of zeros.
  if (!back) throw Error("the camera's matrices can't be turned around");
  // From 0 to 1 into -1 to 1: the middle, 0.5, becomes 0.
  return back->MultiplyPoint({point.x * 2 - 1, point.y * 2 - 1, depth});
}
// The point's z has no part in it.
Ray ScreenToRay(Camera& camera, Vector3 point) {
  return camera.Now().ScreenPointToRay(Engine::DisplayPoint{point.x, point.y});
}

void SetAspect(Camera& camera, float aspect) {
  // Refuses NaN along with 0 and less. What is set stays in the settings until ResetAspect takes
  // it away.
  if (!(aspect > 0)) throw Error("a picture has a width and a height");
  camera.settings.ownAspect = aspect;
}

void SetPixelRect(Camera& camera, Rect rect) {
  // A copy with the full viewport tells the size of the whole target, which the camera's present
  // part would not. On a width of 1920 a left edge of 960 becomes 0.5.
  auto whole = camera.settings;
  whole.viewport = {0, 0, 1, 1};
  const auto size = whole.PixelSize();
  // Without pixels there is nothing to divide by, so the viewport stays as it was.
  if (size.x < 1 || size.y < 1) return;
  camera.settings.viewport = {rect.x / float(size.x), rect.y / float(size.y), rect.width / float(size.x),
                              rect.height / float(size.y)};
}

// Only the row for depth is replaced, so points keep their x and y on the screen.
Matrix4x4 ObliqueMatrix(Camera& camera, Vector4 plane) {  // whose near side is that plane, in the camera's space
  auto matrix = GetProjection(camera);
  const auto back = matrix.Inverse();
  if (!back) throw Error("the camera's projection can't be turned around");
  auto sign = [](float value) { return value > 0 ? 1.0f : value < 0 ? -1.0f : 0.0f; };
  // A sign of 0 stays 0: a plane square to the view takes the middle of the far side instead of a
  // corner.
  const float x = sign(plane.x), y = sign(plane.y);
  Vector4 corner;  // the far one on the plane's side
  // m goes by column, then row, so this is the inverse times (x, y, 1, 1).
  for (int row = 0; row < 4; ++row) {
    (&corner.x)[row] = back->m[0][row] * x + back->m[1][row] * y + back->m[2][row] + back->m[3][row];
  }
  const float along = plane.x * corner.x + plane.y * corner.y + plane.z * corner.z + plane.w * corner.w;
  if (along == 0) throw Error("the plane goes through the camera's corner");
  for (int column = 0; column < 4; ++column) {
    // On the plane the first term is 0, so the depth is -w, the near end. At the corner it is
    // along * 2 / along = 2, less a w of 1, which gives 1, the far end.
    matrix.m[column][2] = (&plane.x)[column] * (2 / along) - matrix.m[column][3];
  }
  return matrix;
}

CameraClearFlags GetClearFlags(Camera& camera) {
  switch (camera.settings.clear) {
    case Engine::CameraClear::Color: return CameraClearFlags::SolidColor;
    case Engine::CameraClear::Depth: return CameraClearFlags::Depth;
    case Engine::CameraClear::Nothing: return CameraClearFlags::Nothing;
    // Leaves for the return below, which also serves a value outside the enumeration.
    case Engine::CameraClear::Sky: break;
  }
  return CameraClearFlags::Skybox;
}
void SetClearFlags(Camera& camera, CameraClearFlags flags) {
  using enum Engine::CameraClear;
  // Skybox and numbers outside the enumeration both end up as Sky.
  camera.settings.clear = flags == CameraClearFlags::SolidColor ? Color
                          : flags == CameraClearFlags::Depth    ? Depth
                          : flags == CameraClearFlags::Nothing  ? Nothing
                                                                : Sky;
}

struct Movement {  // to tell how fast a camera moves
  Vector3 last;
  // Below zero until the first reading.
  double at = -1;
  Vector3 velocity;
};
// Measured between two readings by a script, not between frames: x = 0 at time 1 and x = 2 at time
// 1.5 give 4. The first reading has nothing to compare with and just notes place and time.
Vector3 Velocity(Camera& camera) {
  auto& movement = KeptAs<Movement>("movement");
  const auto& time = Engine::FrameLoop::Current().Time();
  const auto position = camera.Owner().Position();
  // A second reading at the same time would divide by zero, so it gives the velocity found before.
  if (movement.at >= 0 && time.now > movement.at) movement.velocity = (position - movement.last) / float(time.now - movement.at);
  movement.last = position;
  movement.at = time.now;
  return movement.velocity;
}

// Get and Set make accessors from a pointer to a member of the settings, for values that need no
// check and change nothing else.
template <auto field>
auto Get(Camera& camera) { return camera.settings.*field; }
template <auto field, class V>
void Set(Camera& camera, V value) { camera.settings.*field = value; }

using S = Engine::Camera;
// Color and SolidColor are one value under two names.
const Bound flags = BindEnum<CameraClearFlags>("CameraClearFlags")
    .StaticProperty<"Color", [] { return CameraClearFlags::SolidColor; }>();

const Bound camera = Bind<Camera, BehaviourKind>("Camera")
    .StaticProperty<"kMaxAperture", [] { return 32.0f; }>().StaticProperty<"kMinAperture", [] { return 0.7f; }>()
    .StaticProperty<"kMaxBladeCount", [] { return 11; }>().StaticProperty<"kMinBladeCount", [] { return 3; }>()
    .StaticProperty<"allCameras", &CamerasHere>()
    .StaticProperty<"allCamerasCount", [] { return int(CamerasHere().size()); }>()
    .StaticProperty<"current", [] { return static_cast<Camera*>(nullptr); }>()  // no script runs while one draws
    .StaticProperty<"main", &MainCamera>()
    .Static<"CalculateProjectionMatrixFromPhysicalProperties", &PhysicalProjection>()
    .Static<"FieldOfViewToFocalLength", &FieldOfViewToFocalLength>()
    .Static<"FocalLengthToFieldOfView", &FocalLengthToFieldOfView>()
    .Static<"HorizontalToVerticalFieldOfView", [](float angle, float aspect) { return ScaleAngle(angle, 1 / aspect); }>()
    .Static<"VerticalToHorizontalFieldOfView", [](float angle, float aspect) { return ScaleAngle(angle, aspect); }>()

    // What it sees
    .Property<"orthographic", &Get<&S::orthographic>, &Set<&S::orthographic, bool>>()
    .Property<"orthographicSize", &Get<&S::orthographicSize>, &Set<&S::orthographicSize, float>>()
    .Property<"fieldOfView", &Get<&S::fieldOfView>, &SetFieldOfView>()
    .Property<"nearClipPlane", &Get<&S::near>, &Set<&S::near, float>>()
    .Property<"farClipPlane", &Get<&S::far>, &Set<&S::far, float>>()
    .Property<"cullingMask", [](Camera& c) { return int32_t(c.settings.layers); },
              [](Camera& c, int32_t layers) { c.settings.layers = uint32_t(layers); }>()
    .Property<"clearFlags", &GetClearFlags, &SetClearFlags>()
    .Property<"backgroundColor", &Get<&S::background>, &Set<&S::background, Color>>()
    .Property<"depth", [](Camera& c) { return c.order; }, [](Camera& c, float order) { c.order = order; }>()
    .Property<"rect", &Get<&S::viewport>, &Set<&S::viewport, Rect>>()
    .Property<"pixelRect", &PixelRect, &SetPixelRect>()
    .Getter<"pixelWidth", [](Camera& c) { return c.Now().PixelSize().x; }>()
    .Getter<"pixelHeight", [](Camera& c) { return c.Now().PixelSize().y; }>()
    .Getter<"scaledPixelWidth", [](Camera& c) { return c.Now().PixelSize().x; }>()
    .Getter<"scaledPixelHeight", [](Camera& c) { return c.Now().PixelSize().y; }>()
    .Property<"aspect", [](Camera& c) { return c.Now().Aspect(); }, &SetAspect>()
    .Method<"ResetAspect", [](Camera& c) { c.settings.ownAspect.reset(); }>()
    .Getter<"velocity", &Velocity>()

    // Matrices, which stay as they are written until they are reset
    .Property<"projectionMatrix", &GetProjection, &SetProjection>()
    .Property<"nonJitteredProjectionMatrix", &GetProjection, &SetProjection>()
    .Method<"ResetProjectionMatrix", [](Camera& c) { c.settings.ownProjection.reset(); }>()
    .Property<"worldToCameraMatrix", &GetView, &SetView>()
    .Method<"ResetWorldToCameraMatrix", [](Camera& c) { c.settings.ownView.reset(); }>()
    .Getter<"cameraToWorldMatrix", [](Camera& c) { return GetView(c).Inverse().value_or(Matrix4x4()); }>()
    .Getter<"previousViewProjectionMatrix", [](Camera& c) { return c.Now().ViewProjection(); }>()
    .Property<"cullingMatrix", [](Camera& c) { return c.Now().Sight(); },
              [](Camera& c, Matrix4x4 matrix) { c.settings.ownSight = matrix; }>()
    .Method<"ResetCullingMatrix", [](Camera& c) { c.settings.ownSight.reset(); }>()
    .Method<"CalculateObliqueMatrix", &ObliqueMatrix>()

    // Places
    .Method<"ScreenPointToRay", [](Camera& c, Vector2 point) { return WorldRay(ScreenToRay(c, {point.x, point.y, 0})); },
            [](Camera& c, Vector3 point) { return WorldRay(ScreenToRay(c, point)); }>({"ScreenPointToRay", true})
    .Method<"ScreenToViewportPoint", &ScreenToViewport>().Method<"ViewportToScreenPoint", &ViewportToScreen>()
    .Method<"ScreenToWorldPoint", [](Camera& c, Vector3 point) {
      // ViewportToWorld expects a view from 0 to 1, so the pixels are turned into that first.
      return WorldPosition(ViewportToWorld(c, ScreenToViewport(c, point)));
    }>()
    .Method<"WorldToScreenPoint", [](Camera& c, WorldPosition point) {
      return ViewportToScreen(c, c.Now().WorldToViewport(point));
    }>()
    .Method<"ViewportPointToRay", [](Camera& c, Vector3 point) { return ScreenToRay(c, ViewportToScreen(c, point)); }>()
    .Method<"ViewportToWorldPoint", &ViewportToWorld>()
    .Method<"WorldToViewportPoint", [](Camera& c, Vector3 point) { return c.Now().WorldToViewport(point); }>()

    // Drawing
    .Method<"Render", [](Camera& c) { ScriptWorld::Here().Part<LastPicture>().Draw(c); }>()
    .Method<"CopyFrom", [](Camera& c, Camera* other) {
      if (!other) throw Engine::MissingArgument("other");
      // The viewport, the target and any own matrices come along with the settings; isSmooth is
      // not copied.
      c.settings = other->settings;
      c.lens = other->lens;
      c.order = other->order;
    }>()
    .Method<"Reset", [](Camera& c) {
      // The target is read into the new settings before they replace the old, so a camera that
      // draws into a texture goes on doing so. Its order stays too.
      c.settings = {.target = c.settings.target};
      c.lens = {};
      c.isSmooth = true;
    }>()
    .MissingMethods<"RenderWithShader", "SetReplacementShader">()
    .Method<"ResetReplacementShader", [](Camera&) {}>()  // there never is one

    // What a real one would have: its lens, and how its picture is made
    .Property<"usePhysicalProperties", &GetLens<&Lens::isUsed>, &SetLens<&Lens::isUsed, bool>>()
    .Property<"sensorSize", &GetLens<&Lens::sensor>, &SetLens<&Lens::sensor, Vector2>>()
    .Property<"focalLength", &GetLens<&Lens::focalLength>, &SetLens<&Lens::focalLength, float>>()
    .Property<"lensShift", &GetLens<&Lens::shift>, &SetLens<&Lens::shift, Vector2>>()
    .Kept<"aperture", 16.0f>().Kept<"shutterSpeed", 0.005f>().Kept<"iso", 200>()
    .Kept<"focusDistance", 10.0f>().Kept<"bladeCount", 5>().Kept<"curvature", Vector2{2, 11}>()
    .Kept<"barrelClipping", 0.25f>().Kept<"anamorphism", 0.0f>()
    .Method<"GetGateFittedFieldOfView", [](Camera& c) { return c.Now().fieldOfView; }>()
    .Method<"GetGateFittedLensShift", &Camera::LensShift>()
    .Property<"allowMSAA", [](Camera& c) { return c.isSmooth; }, [](Camera& c, bool smooth) { c.isSmooth = smooth; }>()
    .Kept<"allowDynamicResolution", false>().Kept<"allowHDR", true>()
    .Kept<"clearStencilAfterLightingPass", false>().Kept<"forceIntoRenderTexture", false>()
    .Kept<"layerCullSpherical", false>().Kept<"renderCloudsInSceneView", false>().Kept<"useOcclusionCulling", true>()
    .Kept<"useJitteredProjectionMatrixForTransparentRendering", true>().Kept<"eventMask", -1>()
    .Kept<"overrideSceneCullingMask", uint64_t(0)>()
    .Kept<"transparencySortAxis", Vector3{0, 0, 1}>()
    .Method<"ResetTransparencySortSettings", [](Camera&) { KeptOf("transparencySortAxis").reset(); }>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
