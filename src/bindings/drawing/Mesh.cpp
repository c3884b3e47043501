/*
 * Lets scripts make, read and change meshes, and keeps the memory that all of them take below a
 * limit. A setter unwraps its list with Given, cuts it with Section if a range was asked for,
 * checks size and bytes, and only then replaces the list in the mesh. Reading vertices, normals,
 * colours, uvs or triangles goes through Read, which refuses once a script has given up
 * readability. What only scripts need is kept beside the mesh in Notes, and the same notes serve
 * RequireMeshBytes as the list of meshes to weigh.
 */
#include "base/VectorMath.h"
#include "bindings/drawing/Meshes.h"
#include "scripting/AssetNotes.h"
#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

using Mesh = Engine::MeshData;

struct Notes {
  // Goes to false in UploadMeshData, and nothing sets it back.
  bool isReadable = true;
  std::map<int, float> uvDistribution;  // by channel, as it was last computed
};
Notes& NotesOf(const Ref<Mesh>& mesh) { return AssetNotes<Mesh, Notes>::Of(mesh); }

const Mesh& Read(const Ref<Mesh>& mesh) {
  if (!NotesOf(mesh).isReadable) throw Error("the mesh isn't readable any more");
  return *mesh;
}

// Does the range check for the callers that take an index from a script. The reference is good
// only until parts is resized, so don't keep it across SetPartCount.
Mesh::Part& PartAt(Mesh& mesh, int index) {
  if (index < 0 || index >= int(mesh.parts.size())) throw Error(fmt::format("the mesh has no sub-mesh {}", index));
  return mesh.parts[size_t(index)];
}
size_t Channel(int channel) {
  if (channel < 0 || channel > 7) throw Error("texture coordinates have the channels 0 to 7");
  return size_t(channel);
}

// A list that is missing changes nothing; an empty one does.
template <class List>
List Given(OrNil<List> list) {
  if (!list) throw WrongValue();
  return std::move(*list);
}
template <class T>
using ListOrNil = OrNil<std::vector<T>>;
using IndicesOrNil = OrNil<Array<int>>;

// Some of a list, as long as that is there.
template <class T>
std::vector<T> Section(std::vector<T> list, int start, int length) {
  // The order matters: once start is known to lie within the list, size - start can't be negative,
  // and comparing length with it avoids start + length, which could overflow. With 5 values, start
  // 3 and length 2 pass and give the last two, length 3 throws, and start 5 with length 0 gives an
  // empty list.
  if (start < 0 || length < 0 || start > int(list.size()) || length > int(list.size()) - start) {
    throw Error(fmt::format("the list has no {} values from {} on", length, start));
  }
  return {list.begin() + start, list.begin() + start + length};
}

std::vector<int> Triangles(const Mesh::Part& part, bool withBase) {
  // A copy, since the base is added to the result and must not end up in the mesh.
  auto triangles = part.triangles;
  if (withBase) {
    // Added as double, because the sum of two ints may not fit an int. Index 2 with base vertex 10
    // gives 12.
    for (auto& index : triangles) index = Saturate<int>(double(index) + part.baseVertex);
  }
  return triangles;
}
std::vector<int> GetTriangles(Ref<Mesh> mesh, int part, bool withBase) {
  // Called for its check alone; the part is then taken from the mesh itself.
  Read(mesh);
  return Triangles(PartAt(*mesh, part), withBase);
}
std::vector<int> AllTriangles(Ref<Mesh> mesh) {
  std::vector<int> all;
  for (auto& part : Read(mesh).parts) {
    for (int index : Triangles(part, true)) all.push_back(index);
  }
  return all;
}
double IndexStart(Ref<Mesh> mesh, int part) {
  // Only checks the index, which also keeps the loop below within parts.
  PartAt(*mesh, part);
  double start = 0;
  // Parts count as if they lay one after the other: with 6, 3 and 12 indices, part 2 starts at 9.
  for (int i = 0; i < part; ++i) start += double(mesh->parts[size_t(i)].triangles.size());
  return start;
}

template <size_t channel>
std::vector<Vector2> GetUv(Ref<Mesh> mesh) {
  std::vector<Vector2> uvs;
  // Channels are stored as Vector4 whatever was set, so z and w are dropped here.
  for (auto& uv : Read(mesh).uvs[channel].values) uvs.push_back({uv.x, uv.y});
  return uvs;
}

int CountAttributes(const Mesh& mesh) {
  int count = !mesh.vertices.empty() + !mesh.normals.empty() + !mesh.tangents.empty() + !mesh.colors.empty();
  for (auto& uv : mesh.uvs) count += !uv.values.empty();
  return count;
}
// Bytes for one vertex, counting only the lists that have values. A colour counts as a single
// float, thus four bytes. Positions, normals and one channel of two components make 3 + 3 + 2 = 8
// floats, or 32 bytes.
int Stride(const Mesh& mesh) {
  int floats = 3 * !mesh.vertices.empty() + 3 * !mesh.normals.empty() + 4 * !mesh.tangents.empty() + !mesh.colors.empty();
  for (auto& uv : mesh.uvs) floats += uv.values.empty() ? 0 : uv.components;
  return floats * int(sizeof(float));
}

template <class T>
double BytesOf(const std::vector<T>& list) { return double(list.size() * sizeof(T)); }
// What the lists hold in memory, which isn't Stride times the vertices: uvs weigh a full Vector4
// each, and the triangles are included.
double BytesOf(const Mesh& mesh) {
  double bytes = BytesOf(mesh.vertices) + BytesOf(mesh.normals) + BytesOf(mesh.tangents) + BytesOf(mesh.colors);
  for (auto& uv : mesh.uvs) bytes += BytesOf(uv.values);
  for (auto& part : mesh.parts) bytes += BytesOf(part.triangles);
  return bytes;
}
template <class T>
void RequireRoom(const std::vector<T>& list) {
  // The new list is weighed in full, with nothing taken off for the one it replaces, as both exist
  // until the assignment.
  RequireAtMost(double(list.size()), Limits::MeshVertices, "values of vertices");
  RequireMeshBytes(BytesOf(list));
}

// The template argument is a pointer to the member to replace, so one body serves normals,
// tangents and colours. Everything that can refuse the list comes before the assignment, so that a
// refused one leaves the mesh as it was.
template <auto list, class T>
void SetList(Mesh& mesh, ListOrNil<T> given) {
  auto values = Given(std::move(given));
  RequireRoom(values);
  mesh.*list = std::move(values);
  mesh.Changed();
}
template <auto list, class T>
void SetSection(Mesh& mesh, ListOrNil<T> values, int start, int length) {
  SetList<list, T>(mesh, Section(Given(std::move(values)), start, length));
}

Vector4 Whole(Vector2 v) { return {v.x, v.y}; }
Vector4 Whole(Vector3 v) { return {v.x, v.y, v.z}; }
Vector4 Whole(Vector4 v) { return v; }
template <class T>
void SetUvs(Mesh& mesh, int channel, ListOrNil<T> uvs) {
  std::vector<Vector4> values;
  for (auto& uv : Given(std::move(uvs))) values.push_back(Whole(uv));
  RequireRoom(values);
  // The second value remembers how many components the script gave, 2 for a Vector2, as the
  // widened values no longer show it. Stride relies on it.
  mesh.uvs[Channel(channel)] = {std::move(values), int(sizeof(T) / sizeof(float))};
  mesh.Changed();
}
template <class T>
void SetUvSection(Mesh& mesh, int channel, ListOrNil<T> uvs, int start, int length) {
  SetUvs<T>(mesh, channel, Section(Given(std::move(uvs)), start, length));
}

void SetTriangles(Mesh& mesh, std::vector<int> triangles, int part, bool calculateBounds, int baseVertex) {
  if (triangles.size() % 3 != 0) throw Error("three indices make a triangle");
  RequireMeshBytes(BytesOf(triangles));
  // Replaces the whole part, so a base vertex from an earlier call doesn't outlive its triangles.
  PartAt(mesh, part) = {std::move(triangles), baseVertex};
  if (calculateBounds) mesh.RecalculateBounds();
  mesh.Changed();
}

void SetPartCount(Mesh& mesh, int count) {
  if (count < 0) throw Error("a mesh can't have fewer sub-meshes than none");
  RequireAtMost(count, 1'000, "sub-meshes");
  // Fewer parts drop the last ones with their triangles; more parts are added at the end.
  mesh.parts.resize(size_t(count));
  mesh.Changed();
}

// Stores the result for GetUVDistributionMetric. Setting other uvs later doesn't touch it, so a
// script has to compute it again to see the change.
void ComputeUvDistribution(const Ref<Mesh>& mesh, int channel, float threshold) {
  NotesOf(mesh).uvDistribution[int(Channel(channel))] = mesh->UvDistribution(channel, threshold);
}

const Bound mesh = Bind<Mesh, AnyObject>("Mesh")
    .New<&MakeMesh>()
    .Text<[](Mesh& mesh) { return mesh.name + " (Mesh)"; }>()
    .Field<"name", &Mesh::name>()

    // What is there
    .Getter<"vertexCount", [](Mesh& mesh) { return int(mesh.vertices.size()); }>()
    .Getter<"isReadable", [](Ref<Mesh> mesh) { return NotesOf(mesh).isReadable; }>()
    .Getter<"bounds", &Mesh::bounds>()
    .Getter<"vertices", [](Ref<Mesh> mesh) { return Read(mesh).vertices; }>()
    .Getter<"normals", [](Ref<Mesh> mesh) { return Read(mesh).normals; }>()
    .Getter<"colors", [](Ref<Mesh> mesh) { return Read(mesh).colors; }>()
    .Getter<"triangles", &AllTriangles>()
    .Getter<"uv", &GetUv<0>>().Getter<"uv2", &GetUv<1>>().Getter<"uv3", &GetUv<2>>().Getter<"uv4", &GetUv<3>>()
    .Getter<"uv5", &GetUv<4>>().Getter<"uv6", &GetUv<5>>().Getter<"uv7", &GetUv<6>>().Getter<"uv8", &GetUv<7>>()
    .Property<"subMeshCount", [](Mesh& mesh) { return int(mesh.parts.size()); }, &SetPartCount>()
    .Getter<"vertexAttributeCount", [](Mesh& mesh) { return CountAttributes(mesh); }>()
    .Getter<"vertexBufferCount", [](Mesh& mesh) { return mesh.vertices.empty() ? 0 : 1; }>()
    .Method<"GetVertexBufferStride", [](Mesh& mesh, int index) { return index == 0 ? Stride(mesh) : 0; }>()
    .Method<"GetBaseVertex", [](Mesh& mesh, int part) { return uint32_t(PartAt(mesh, part).baseVertex); }>()
    .Method<"GetIndexCount", [](Mesh& mesh, int part) { return double(PartAt(mesh, part).triangles.size()); }>()
    .Method<"GetIndexStart", &IndexStart>()
    .Method<"GetIndices", [](Ref<Mesh> mesh, int part) { return GetTriangles(mesh, part, true); }, &GetTriangles>()
    .Method<"GetTriangles", [](Ref<Mesh> mesh, int part) { return GetTriangles(mesh, part, true); }, &GetTriangles>()
    .Method<"GetUVDistributionMetric", [](Ref<Mesh> mesh, int channel) {
      auto& known = NotesOf(mesh).uvDistribution;
      // Channel throws for numbers outside 0 to 7, while a valid channel that was never computed
      // gives 0 below.
      auto found = known.find(int(Channel(channel)));
      return found == known.end() ? 0.0f : found->second;
    }>()

    // Bones and blend shapes come with content, which has none yet.
    .Getter<"bindposes", [](Mesh&) { return std::vector<Matrix4x4>(); }>()
    .Getter<"bindposeCount", [](Mesh&) { return 0; }>().Getter<"blendShapeCount", [](Mesh&) { return 0; }>()
    .Method<"ClearBlendShapes", [](Mesh&) {}>()
    .Method<"GetBlendShapeIndex", [](Mesh&, std::string) { return -1; }>()
    .Method<"GetBlendShapeFrameCount", [](Mesh&, int index) -> int {
      throw Error(fmt::format("the mesh has no blend shape {}", index));
    }>()
    .Method<"GetBlendShapeFrameWeight", [](Mesh&, int index, int) -> float {
      throw Error(fmt::format("the mesh has no blend shape {}", index));
    }>()
    .Method<"GetBlendShapeName", [](Mesh&, int index) -> std::string {
      throw Error(fmt::format("the mesh has no blend shape {}", index));
    }>()

    // Changes
    .Method<"Clear", [](Mesh& mesh) { mesh.Clear(); }, [](Mesh& mesh, bool) { mesh.Clear(); }>()
    .Method<"SetVertices", [](Mesh& mesh, ListOrNil<Vector3> list) { SetVertices(mesh, Given(std::move(list))); },
            [](Mesh& mesh, ListOrNil<Vector3> list, int start, int length) {
              SetVertices(mesh, Section(Given(std::move(list)), start, length));
            }>("__Instance_SetVertices")
    .Method<"SetNormals", &SetList<&Mesh::normals, Vector3>, &SetSection<&Mesh::normals, Vector3>>(
        "__Instance_SetNormals")
    .Method<"SetTangents", &SetList<&Mesh::tangents, Vector4>, &SetSection<&Mesh::tangents, Vector4>>(
        "__Instance_SetTangents")
    .Method<"SetColors", &SetList<&Mesh::colors, Color>, &SetSection<&Mesh::colors, Color>>("__Instance_SetColors")
    .Method<"SetUVs", &SetUvs<Vector2>, &SetUvSection<Vector2>, &SetUvs<Vector3>, &SetUvSection<Vector3>,
            &SetUvs<Vector4>, &SetUvSection<Vector4>>("__Instance_SetUVs")
    .Method<"SetTriangles",
            [](Mesh& mesh, IndicesOrNil list, int part) { SetTriangles(mesh, Given(std::move(list)), part, true, 0); },
            [](Mesh& mesh, IndicesOrNil list, int part, bool bounds) {
              SetTriangles(mesh, Given(std::move(list)), part, bounds, 0);
            },
            [](Mesh& mesh, IndicesOrNil list, int part, bool bounds, int base) {
              SetTriangles(mesh, Given(std::move(list)), part, bounds, base);
            },
            [](Mesh& mesh, IndicesOrNil list, int start, int length, std::optional<int> part,
               std::optional<bool> bounds, std::optional<int> base) {
              // The range counts indices and not triangles: start 3 with length 6 takes the second
              // and the third triangle.
              SetTriangles(mesh, Section<int>(Given(std::move(list)), start, length), part.value_or(0), bounds.value_or(false),
                           base.value_or(0));
            }>("__Instance_SetTriangles")
    .Method<"RecalculateBounds", &Mesh::RecalculateBounds>()
    .Method<"RecalculateNormals", &Mesh::RecalculateNormals>()
    .Method<"RecalculateTangents", &Mesh::RecalculateTangents>()
    .Method<"RecalculateUVDistributionMetric", [](Ref<Mesh> mesh, int channel, std::optional<float> threshold) {
      ComputeUvDistribution(mesh, channel, threshold.value_or(1e-9f));
    }>()
    .Method<"RecalculateUVDistributionMetrics", [](Ref<Mesh> mesh, std::optional<float> threshold) {
      for (int channel = 0; channel < 8; ++channel) ComputeUvDistribution(mesh, channel, threshold.value_or(1e-9f));
    }>()
    .Method<"UploadMeshData", [](Ref<Mesh> mesh, bool markNoLongerReadable) {
      mesh->Changed();
      if (markNoLongerReadable) NotesOf(mesh).isReadable = false;
    }>()
    .Method<"MarkModified", &Mesh::Changed>()
    // Hints: every mesh is made anew for the device, in the order of its lists.
    .Method<"MarkDynamic", [](Mesh&) {}>().Method<"Optimize", [](Mesh&) {}>()
    .Method<"OptimizeIndexBuffers", [](Mesh&) {}>().Method<"OptimizeReorderVertexBuffer", [](Mesh&) {}>()
    .Stored();

}  // namespace

// Meshes for scripts should come from here. The call to NotesOf is needed although its result is
// dropped: RequireMeshBytes finds meshes by their notes, and one without them would be missing
// from its count.
Ref<Mesh> MakeMesh() {
  auto mesh = std::make_shared<Mesh>();
  ScriptWorld::Here().TakeOver(mesh);
  NotesOf(mesh);  // counts from now on
  return mesh;
}

// Bounds follow the vertices at each call, with no choice for the caller as in SetTriangles.
void SetVertices(Mesh& mesh, std::vector<Vector3> vertices) {
  RequireRoom(vertices);
  mesh.vertices = std::move(vertices);
  mesh.RecalculateBounds();
}

void CopyMesh(const Mesh& from, Mesh& to) {
  RequireMeshBytes(BytesOf(from));
  // Taken before the assignment, which may bring the version of the source along. The loop then
  // raises it past the old one, so that whoever compares versions sees a change. If Changed adds
  // one, a target at 7 and a source at 4 end at 8.
  const auto version = to.Version();
  to = from;
  while (to.Version() <= version) to.Changed();
}

// Books bytes that are about to be stored, or throws. Call it before they are in a mesh, or a
// recount would weigh them twice. The total is only ever added to between counts, so it may be too
// high but saves a walk over all meshes at each change. With a limit of 100, a total of 90 and 20
// more, a recount that finds 60 lets the call pass and leaves 80.
void RequireMeshBytes(double more) {
  struct Weight {
    double atMost = 0;  // what has gone since it was counted is still in it
  };
  auto& all = ScriptWorld::Here().Part<Weight>();
  const auto isTooMuch = [&] { return all.atMost + more > double(Limits::MeshBytes); };
  const auto count = [&] {
    all.atMost = 0;
    AssetNotes<Mesh, Notes>::ForEach([&](Mesh& mesh, Notes&) { all.atMost += BytesOf(mesh); });
  };
  if (isTooMuch()) count();
  if (isTooMuch()) {
    // The costly step comes last, when an exact count is still too much. The second count is
    // needed to see what the collection has freed.
    lm_Lua_Collect(CallingState);  // some may only wait for it
    count();
  }
  RequireAtMost(all.atMost + more, double(Limits::MeshBytes), "bytes of meshes");
  all.atMost += more;
}

}  // namespace Vaziza::Lua
