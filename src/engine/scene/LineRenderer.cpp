/*
 * Makes a band of triangles from a row of points, anew in each frame after the late updates.
 * OnFrame first lets a trail add its node's place and drop old points; then Build has MakeShape
 * lay pairs of vertices on the middle line, each with a signed half width. Moving them aside is
 * left to the shader named Line or, for other materials, done by Bake. The points of a line are
 * set from outside; those of a trail are paired with _times, and both lists must keep the same
 * length.
 */
#include "engine/scene/LineRenderer.h"

#include "engine/graphics/Camera.h"
#include "engine/FrameLoop.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/MeshData.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneCamera.h"

namespace Vaziza::Engine {

COMPONENT_CLASS(LineRenderer);
COMPONENT_CLASS(TrailRenderer);

namespace {

// Layout names the fields in the order in which they stand here; side travels as the second uv and
// way as the normal.
struct BandVertex {
  Vector3 position;
  Color32 color;
  Vector2 uv;
  Vector4 side;  // how far from the middle, and what is up for a band that lies flat
  Vector3 way;
  static constexpr VertexField Layout[] = {{VertexAttribute::Position, 3},
                                           {VertexAttribute::Color, 4},
                                           {VertexAttribute::Uv, 2},
                                           {VertexAttribute::Uv1, 4},
                                           {VertexAttribute::Normal, 3}};
};

}  // namespace

void BandRenderer::ReadFields(ComponentFields& fields) {
  Renderer::ReadFields(fields);
  FIELDS(widthCurve, widthMultiplier, colorGradient, numCapVertices, numCornerVertices, textureScale,
         generateLightingData);
  fields.Keep(alignment, textureMode, _points);
}

void BandRenderer::OnCreated() {
  if (!GetMaterial()) SetMaterial(std::make_shared<Material>("Line"));
}

void BandRenderer::OnEnabled() {
  Renderer::OnEnabled();
  _frames = FrameLoop::Current().Add(Phase::AfterLateUpdate, "Lines", [this] {
    OnFrame();
    // A trail may have destroyed its node in OnFrame, which disables this renderer.
    if (IsActive()) Build();
  });
}

void BandRenderer::OnDisabled() {
  _frames.Close();
  Renderer::OnDisabled();
}

void BandRenderer::SetWidths(float start, float end) {
  widthCurve.keys = {{0, start}, {1, end}};
  // The slope of a straight line between keys that are 1 apart: from 2 to 0.5 it is -1.5.
  for (auto& key : widthCurve.keys) key.inTangent = key.outTangent = end - start;
  widthMultiplier = 1;
}

void BandRenderer::SetColors(Color start, Color end) {
  colorGradient.colorKeys = {{start, 0}, {end, 1}};
  colorGradient.alphaKeys = {{start.a, 0}, {end.a, 1}};
}

Vector3 BandRenderer::Position(size_t index) const {
  if (index >= _points.size()) throw Error(fmt::format("the line has no position {}", index));
  return _points[index];
}

struct BandRenderer::Shape {
  std::vector<BandVertex> vertices;
  std::vector<uint32_t> indices;
  float widest = 0;  // from the middle to the side
};

// Yields an empty shape for fewer than two finite points or a band without length; Build then
// shows nothing.
BandRenderer::Shape BandRenderer::MakeShape() const {
  auto points = _points;
  if (StartsAtLast()) std::ranges::reverse(points);
  // The first point comes again at the end, so that the last segment closes the loop.
  if (IsLoop() && points.size() > 2) points.push_back(points.front());
  // One coordinate that is not finite is enough to spoil the product, so a single test covers all
  // three.
  std::erase_if(points, [](Vector3 point) { return !std::isfinite(Dot(point, point)); });
  if (points.size() < 2) return {};
  std::vector<float> places{0};  // along the band
  for (size_t i = 1; i < points.size(); ++i) places.push_back(places.back() + Length(points[i] - points[i - 1]));
  const float length = places.back();
  // Turns away NaN as well, and keeps the divisions by length below from zero.
  if (!(length > 0)) return {};
  const bool runsBack = textureMode == LineTextureMode::Static && StartsAtLast();  // it stays where it was laid
  Shape shape;
  auto& vertices = shape.vertices;
  // Both vertices lie on the point itself and differ in the sign of their side. The part narrows
  // the band for caps; the index serves the texture modes that count segments.
  auto add = [&](Vector3 point, Vector3 way, float place, float part, size_t index) {
    const float along = std::clamp(place / length, 0.0f, 1.0f);
    const float half = widthCurve.Evaluate(along) * widthMultiplier / 2 * part;
    float u = along;
    if (textureMode == LineTextureMode::Tile) u = place;
    // A trail is measured from where it was first laid: with 3 gone and 10 left, the newest point
    // has 13 and the oldest 3. Once 1 more is gone, 4 and 9 still make 13 for the newest, so the
    // texture does not slide.
    if (textureMode == LineTextureMode::Static) u = runsBack ? LengthGone() + length - place : place;
    if (textureMode == LineTextureMode::DistributePerSegment) u = float(index) / float(points.size() - 1);
    if (textureMode == LineTextureMode::RepeatPerSegment) u = float(index);
    const auto color = ToColor32(colorGradient.Evaluate(along));
    for (float side : {-1.0f, 1.0f}) {
      // Walking the points backwards swaps the sides, so v is turned over as well.
      const Vector2 uv{u * textureScale.x, (runsBack ? 1 + side : 1 - side) / 2 * textureScale.y};
      vertices.push_back({point, color, uv, {side * half, 0, 0, 1}, way});
    }
  };
  const int round = std::clamp(numCapVertices, 0, 32);
  auto addCap = [&](Vector3 end, Vector3 way, float place, bool isFirst) {
    const float half = widthCurve.Evaluate(place / length) * widthMultiplier / 2;
    for (int i = 0; i < round; ++i) {
      // A quarter turn in steps, from the tip at the first point and towards it at the last. With
      // 2 steps and a half width of 1, the pairs lie 1 and 0.71 outside the end and reach 0 and
      // 0.71 to each side; the end itself has the full width.
      const float angle = float(isFirst ? i : round - 1 - i) / float(round) * 1.5708f;
      const Vector3 out = way * (half * std::cos(angle) * (isFirst ? -1.0f : 1.0f));
      add(end + out, way, place, std::sin(angle), isFirst ? 0 : points.size() - 1);
    }
  };
  // The way at a point is the mean of the segments before and after it; an end of an open band has
  // just one of them.
  const auto wayAt = [&](size_t i) {
    const auto before = i > 0 ? Normalized(points[i] - points[i - 1]) : Vector3();
    const auto after = i + 1 < points.size() ? Normalized(points[i + 1] - points[i]) : Vector3();
    // Both ends of a loop get the same way, so that the seam fits.
    if (IsLoop() && (i == 0 || i + 1 == points.size())) {
      return Normalized(Normalized(points[1] - points[0]) + Normalized(points.back() - points[points.size() - 2]));
    }
    const auto both = Normalized(before + after);
    // A turn straight back cancels out; then the way onwards is taken.
    return both == Vector3() ? after : both;
  };
  if (!IsLoop()) addCap(points[0], wayAt(0), 0, true);
  for (size_t i = 0; i < points.size(); ++i) {
    // A corner gets one more pair square to the segment before and one square to that after. A
    // count above 1 adds no others.
    const bool isCorner = i > 0 && i + 1 < points.size() && numCornerVertices > 0;
    if (isCorner) add(points[i], Normalized(points[i] - points[i - 1]), places[i], 1, i);
    add(points[i], wayAt(i), places[i], 1, i);
    if (isCorner) add(points[i], Normalized(points[i + 1] - points[i]), places[i], 1, i);
  }
  if (!IsLoop()) addCap(points.back(), wayAt(points.size() - 1), length, false);

  // Each pair and the next make two triangles, 0 2 1 and 1 2 3 for the first, so 4 vertices give 6
  // indices. Adding to i rather than taking from the size keeps an unsigned size from wrapping.
  for (uint32_t i = 0; i + 3 < vertices.size(); i += 2) {
    for (uint32_t corner : {0, 2, 1, 1, 2, 3}) shape.indices.push_back(i + corner);  // clockwise for the viewer
  }
  for (auto& vertex : vertices) shape.widest = std::max(shape.widest, std::abs(vertex.side.x));
  return shape;
}

void BandRenderer::Build() {
  static const PropertyId isFlat("_IsFlat");
  const auto shape = MakeShape();
  if (shape.vertices.empty()) {
    SetMesh(nullptr);
    return SetLocalBounds({});
  }
  Bounds bounds{shape.vertices.front().position, {}};
  for (auto& vertex : shape.vertices) bounds.Encapsulate(vertex.position);
  // The vertices lie in the middle of the band, so there must be room for its half width on every
  // side, whichever way it turns.
  bounds.extents += Vector3{shape.widest, shape.widest, shape.widest};
  SetLocalBounds(bounds);
  // The bounds are set by now, so they hold without a device, too.
  if (!GraphicsDevice::Exists()) return;
  SetMesh(MakeMesh(shape));
  Properties().SetFloat(isFlat, alignment == LineAlignment::TransformZ);
}

// The shader of lines puts the corners aside by itself, for each camera. Others get them as the first camera sees them.
Ref<Mesh> BandRenderer::MakeMesh(const Shape& shape) const {
  const auto& material = GetMaterial();
  const auto cameras = Owner().GetScene().Cameras();
  if (!material || material->GetShader()->Name() == "Line" || cameras.empty()) {
    return Mesh::CreateLarge(shape.vertices, shape.indices);
  }
  MeshData seen;
  const auto viewer = cameras.front()->Owner().Position();
  // The viewer must be in the space of the points, which is the node's own unless they are in the
  // world.
  Bake(shape, seen, IsInWorld() ? viewer : Owner().ToLocal(viewer));
  if (!generateLightingData) seen.normals.clear();
  return seen.MakeMesh();
}

void BandRenderer::Bake(MeshData& mesh, const Camera& camera, bool useTransform) const {
  Bake(MakeShape(), mesh, camera.position);
  if (!useTransform) return;
  // The transform goes over corners that already stand aside. Bounds and normals were computed
  // before it, so they are computed again.
  for (auto& vertex : mesh.vertices) vertex = Owner().LocalToWorld().MultiplyPoint3x4(vertex);
  mesh.RecalculateBounds();
  mesh.RecalculateNormals();
}

// As the shader puts the corners aside.
void BandRenderer::Bake(const Shape& shape, MeshData& mesh, Vector3 viewer) const {
  mesh.Clear();
  for (auto& vertex : shape.vertices) {
    const auto up = Vector3{vertex.side.y, vertex.side.z, vertex.side.w};
    const auto sight = alignment == LineAlignment::TransformZ ? up : vertex.position - viewer;
    // Square to the band and to the sight: with a way along x and a sight along z, aside points to
    // -y, so a side of -0.5 ends up at y + 0.5 and its partner at y - 0.5.
    const auto aside = Normalized(Cross(vertex.way, sight)) * vertex.side.x;
    mesh.vertices.push_back(vertex.position + aside);
    mesh.colors.push_back(ToColor(vertex.color));
    mesh.uvs[0].values.push_back({vertex.uv.x, vertex.uv.y});
  }
  mesh.parts.front().triangles.assign(shape.indices.begin(), shape.indices.end());
  mesh.RecalculateBounds();
  mesh.RecalculateNormals();
}

void LineRenderer::OnCreated() {
  BandRenderer::OnCreated();
  SetInWorld(_usesWorldSpace);
}

void LineRenderer::ReadFields(ComponentFields& fields) {
  BandRenderer::ReadFields(fields);
  fields.Read("positions, loop, useWorldSpace", _points, loop, _usesWorldSpace);
  // Fields are held to the same limit as SetPositionCount.
  if (_points.size() > MostPoints) throw Error("the line has too many positions");
}

// The points are not converted here; set them anew if they should stay in place.
void LineRenderer::SetUseWorldSpace(bool uses) {
  _usesWorldSpace = uses;
  SetInWorld(uses);
}

void LineRenderer::SetPositionCount(size_t count) {
  if (count > MostPoints) throw Error("the line has too many positions");
  _points.resize(count);
}

void LineRenderer::SetPosition(size_t index, Vector3 position) {
  if (index >= _points.size()) throw Error(fmt::format("the line has no position {}", index));
  _points[index] = position;
}

void LineRenderer::SetPositions(std::span<const Vector3> positions) {
  std::copy_n(positions.begin(), std::min(positions.size(), _points.size()), _points.begin());
}

// Keeps both ends and, of what lies between, the point farthest from the straight way if it is
// farther than the tolerance; then does the same on either side of it. With (0, 0), (1, 0.1), (2,
// 1), (3, 0) and a tolerance of 0.5, the third point stays at distance 1, and the second goes,
// being 0.36 from the way to the third. A list of ranges replaces recursion, so long lines do not
// deepen the call stack.
void LineRenderer::Simplify(float tolerance) {
  if (_points.size() < 3 || !(tolerance > 0)) return;
  std::vector<bool> stays(_points.size());
  stays.front() = stays.back() = true;
  std::vector<std::pair<size_t, size_t>> ranges{{0, _points.size() - 1}};
  while (!ranges.empty()) {
    const auto [first, last] = ranges.back();
    ranges.pop_back();
    const auto way = _points[last] - _points[first];
    float farthest = tolerance;
    // 0 can stand for none, as i starts at 1 or later.
    size_t place = 0;
    for (size_t i = first + 1; i < last; ++i) {
      const auto from = _points[i] - _points[first];
      // Measured to the segment, not to the endless line through it. If both ends are in the same
      // place, the distance to the first one counts.
      const float along = Dot(way, way) > 0 ? std::clamp(Dot(from, way) / Dot(way, way), 0.0f, 1.0f) : 0;
      const float distance = Length(from - way * along);
      if (distance > farthest) farthest = distance, place = i;
    }
    if (place == 0) continue;
    stays[place] = true;
    ranges.push_back({first, place});
    ranges.push_back({place, last});
  }
  size_t next = 0;
  for (size_t i = 0; i < _points.size(); ++i) {
    // next is never past i, so no point is overwritten before it is read.
    if (stays[i]) _points[next++] = _points[i];
  }
  _points.resize(next);
}

void TrailRenderer::OnCreated() {
  BandRenderer::OnCreated();
  SetInWorld(true);
  Clear();  // a copy has a way of its own
}

void TrailRenderer::ReadFields(ComponentFields& fields) {
  BandRenderer::ReadFields(fields);
  FIELDS(time, minVertexDistance, emitting, autodestruct);
}

void TrailRenderer::AddPosition(Vector3 position) {
  if (_points.size() >= MostPoints) return;
  _points.push_back(position);
  _times.push_back(FrameLoop::Current().Time().now);
  // Tells a trail that has run out from one that has not started, which autodestruct must spare.
  // Clear leaves it set.
  _hasBegun = true;
}

void TrailRenderer::SetPosition(size_t index, Vector3 position) {
  if (index >= _points.size()) throw Error(fmt::format("the trail has no position {}", index));
  _points[index] = position;
}

void TrailRenderer::Clear() {
  _points.clear();
  _times.clear();
  _lengthGone = 0;
}

void TrailRenderer::OnFrame() {
  const double now = FrameLoop::Current().Time().now;
  const auto position = Owner().Position();
  if (emitting) {
    // The last one stays at the node until it is far enough from the one before.
    const size_t count = _points.size();
    // The first two points are added at once: one that is fixed and one that moves with the node.
    const bool isNew = count < 2 || Length(position - _points[count - 2]) >= minVertexDistance;
    if (isNew) {
      AddPosition(position);
    } else {
      _points.back() = position;
      // The moving point stays young, so under a resting node only those before it run out.
      _times.back() = now;
    }
  }
  size_t gone = 0;
  // The times ascend, so the search may stop at the first one young enough: with a time of 5 at
  // second 12, those before 7 go.
  while (gone < _times.size() && _times[gone] < now - time) {
    // The segment up to the next point goes as well and counts for LengthGone; the very last point
    // has none.
    if (++gone < _points.size()) _lengthGone += Length(_points[gone] - _points[gone - 1]);
  }
  _points.erase(_points.begin(), _points.begin() + ptrdiff_t(gone));
  _times.erase(_times.begin(), _times.begin() + ptrdiff_t(gone));
  if (autodestruct && _hasBegun && _points.size() < 2 && !emitting) Owner().Destroy();
}

}  // namespace Vaziza::Engine
