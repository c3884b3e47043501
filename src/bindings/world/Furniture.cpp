/*
 * Gives Lua the 2D furniture with its states and parts, the meshes that show it, and the room
 * handler that loads it. Textures, hit masks and atlas places come from the handler's Pictures,
 * and asking for them raises NullUse while there are none. For a mesh, a part or a script's own
 * rectangle becomes an IsoPicture, which MakePicture turns into geometry for the camera's
 * rotation; CombineMeshes can then copy it to many holders. Bots, travel to other rooms and
 * diagnostics are bound here too.
 */
#include "bindings/drawing/Meshes.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/MeshFilter.h"
#include "scripting/Binding.h"
#include "world2d/furniture/FurnitureRenderer.h"
#include "world2d/furniture/IsoMeshBuilder.h"
#include "world3d/ManagedRoomHandler.h"
#include "world3d/WorldLinks.h"

namespace Vaziza::Lua {

namespace {

using Mesh = Ref<Engine::MeshData>;
using Part = FurniturePart2D;
using VirtualWorld::FurnitureHitMask, VirtualWorld::IsoMeshBuilder, VirtualWorld::IsoPicture;

const Bound furniture = Bind<Furniture2D>("Furniture2D")
    .Getter<"descriptorId", &Furniture2D::DescriptorId>()
    .Getter<"states", &Furniture2D::States>()
    .Getter<"directions", &Furniture2D::Directions>()
    .Getter<"childAssets", &Furniture2D::ChildAssets>()
    .Text<[](Furniture2D&) { return "Vaziza.Client.Furniture2D"; }>();

// Most getters reach through State without a check, so a FurnitureState2D must be made with one.
const Bound state = Bind<FurnitureState2D>("FurnitureState2D")
    .Getter<"name", [](FurnitureState2D& self) { return self.State->Name; }>()
    .Getter<"isActive", [](FurnitureState2D& self) { return self.State->IsActive; }>()
    .Getter<"direction", [](FurnitureState2D& self) { return int(self.State->Direction); }>()
    .Getter<"bounds", [](FurnitureState2D& self) { return self.State->Bounds; }>()
    .Getter<"cycleDuration", [](FurnitureState2D& self) { return self.State->CycleDuration; }>()
    .Getter<"parts", &FurnitureState2D::Parts>()
    .Text<[](FurnitureState2D&) { return "Vaziza.Client.FurnitureState2D"; }>();

// The wrapper holds descriptorId itself; the rest is read through its inner Part, which must be
// set.
const Bound part = Bind<Part>("FurniturePart2D")
    .Field<"descriptorId", &Part::DescriptorId>()
    .Getter<"name", [](Part& self) { return self.Part->Name; }>()
    .Getter<"atlasRect", [](Part& self) { return self.Part->AtlasRect; }>()
    .Getter<"atlasPivot", [](Part& self) { return self.Part->AtlasPivot; }>()
    .Getter<"position", [](Part& self) { return self.Part->Position; }>()
    .Getter<"scale", [](Part& self) { return self.Part->Scale; }>()
    .Getter<"isTop", [](Part& self) { return self.Part->IsTop; }>()
    .Text<[](Part&) { return "Vaziza.Client.FurniturePart2D"; }>();

// The smallest float above zero. As a threshold it parts an opacity of 0 from all others: even
// 1/255, about 0.004, is far greater.
constexpr float AnyOpacity = std::numeric_limits<float>::denorm_min();
const Bound hitMask = Bind<FurnitureHitMask>("FurnitureHitMask2D")
    .Method<"IsHit", [](FurnitureHitMask& self, int x, int y, std::optional<float> tolerance) {
      // The vector's type selects the overload: Vector2Int asks by whole pixel, and Vector2 in
      // IsHitUV asks by texture coordinates.
      return self.IsHit(Vector2Int{x, y}, tolerance.value_or(AnyOpacity));
    }>()
    .Method<"IsHitUV", [](FurnitureHitMask& self, float u, float v, std::optional<float> tolerance) {
      return self.IsHit(Vector2{u, v}, tolerance.value_or(AnyOpacity));
    }>()
    .Text<[](FurnitureHitMask&) { return "Vaziza.Client.FurnitureHitMask2D"; }>();

// ---- What shows them

const VirtualWorld::FurnitureRenderer& PicturesOf(ManagedRoomHandler& self) {
  // The reference belongs to the handler, so callers use it within one call and do not keep it.
  if (!self.Pictures()) throw NullUse();
  return *self.Pictures();
}

// Builds the mesh for one picture, both for parts and for rectangles that a script gives.
Mesh MakePicture(Transform camera, const IsoPicture& picture, Vector2 textureSize) {
  if (!camera) throw NullUse();
  const auto mesh = MakeMesh();
  std::vector<Vector3> vertices;
  // Only the camera's rotation counts, not its position, and only as it is now: the mesh does not
  // follow when the camera turns later. The corners keep the builder's order, because its triangle
  // list refers to them by index.
  for (auto& corner : IsoMeshBuilder(camera->Rotation()).CornersOf(picture, textureSize)) {
    vertices.push_back(corner.position);
    mesh->uvs[0].values.push_back({corner.uv.x, corner.uv.y});
  }
  // One normal for each corner. This needs the size of vertices, so it must stand before they are
  // moved away below.
  mesh->normals.assign(vertices.size(), {0, 0, -1});
  mesh->parts = {{{IsoMeshBuilder::Triangles.begin(), IsoMeshBuilder::Triangles.end()}}};
  SetVertices(*mesh, std::move(vertices));
  // Comes last, when vertices, texture coordinates, normals and triangles are all in place.
  mesh->Changed();
  return mesh;
}

Mesh MakePartPicture(ManagedRoomHandler& self, Ref<Part> part, Transform camera, bool isMirrored, Vector2 textureSize,
                     int extrusion) {
  const auto& pictures = PicturesOf(self);
  if (!part) throw NullUse();
  // A part without a place in an atlas is no error: it gets an empty rectangle, and the mesh is
  // still made.
  const auto* place = pictures.Find(*part->Part);
  // A negative extrusion counts as none: -3 becomes 0, while 2 stays 2.
  return MakePicture(camera,
                     {.atlasRect = place ? ToRect(place->Rect) : Rect(),
                      .pivot = part->Part->AtlasPivot,
                      .scale = part->Part->Scale,
                      .isMirrored = isMirrored,
                      .isTop = part->Part->IsTop,
                      .extrusionPixels = float(std::max(extrusion, 0))},
                     textureSize);
}

// One mesh of as many copies as there are holders, each where its holder stands.
Mesh CombineMeshes(ManagedRoomHandler&, Mesh main, std::vector<Engine::MeshFilter*> holders, Matrix4x4 matrix) {
  if (!main) throw NullUse();
  size_t indices = 0;
  for (auto& each : main->parts) indices += each.triangles.size();
  // Both limits are tested before anything is copied, and in double, so that a huge product cannot
  // wrap around to a small one. A mesh of 4 vertices and 500 holders comes to 2,000.
  RequireAtMost(double(main->vertices.size()) * double(holders.size()), Limits::MeshVertices, "vertices");
  // This counts indices, three to a triangle: two triangles for 500 holders make 3,000.
  RequireAtMost(double(indices) * double(holders.size()), Limits::TableValues, "triangles");
  const auto all = MakeMesh();
  std::vector<Vector3> vertices;
  const auto append = [](auto& to, auto& from) { to.insert(to.end(), from.begin(), from.end()); };
  for (auto* holder : holders) {
    if (!holder) throw NullUse();
    // The holder's own transform applies first and the given matrix after it, so the matrix can
    // bring world positions into another space.
    const auto place = matrix * holder->Owner().LocalToWorld();
    // Read before this copy's vertices go in, as it is the offset for its triangles.
    const int first = int(vertices.size());
    for (auto& vertex : main->vertices) vertices.push_back(place.MultiplyPoint3x4(vertex));
    // Directions are turned and scaled but not shifted, and scaling changes their length, so they
    // are normalized again.
    for (auto& normal : main->normals) all->normals.push_back(Normalized(place.MultiplyVector(normal)));
    for (auto& tangent : main->tangents) {
      const auto turned = Normalized(place.MultiplyVector({tangent.x, tangent.y, tangent.z}));
      // The w of a tangent is no direction but the sign of the bitangent, so it is kept as it is.
      all->tangents.push_back({turned.x, turned.y, turned.z, tangent.w});
    }
    append(all->colors, main->colors);
    for (size_t i = 0; i < main->uvs.size(); ++i) {
      // Each channel keeps its number of components, without which the values copied next could
      // not be told apart.
      all->uvs[i].components = main->uvs[i].components;
      append(all->uvs[i].values, main->uvs[i].values);
    }
    for (auto& each : main->parts) {
      // All parts of the source end up in one part, with their base vertex added into the index.
      // With 4 vertices and a base of 0, index 2 of the second copy becomes 4 + 0 + 2 = 6.
      for (int index : each.triangles) all->parts.front().triangles.push_back(first + each.baseVertex + index);
    }
  }
  // With no holders the loop never runs, and the result is a mesh without vertices, not an error.
  SetVertices(*all, std::move(vertices));
  all->Changed();
  return all;
}

using Handler = ManagedRoomHandler;
const Bound handler = Bind<Handler, MonoBehaviourKind>("ManagedRoomHandler")
    .Callback<"loaded", &Handler::Loaded>().Callback<"atlastUpdated", &Handler::AtlasesBuilt>()  // spelled so
    .Callback<"botWhispered", &Handler::BotWhispered>().Callback<"getDiagnostics", &Handler::GetDiagnostics>()
    .Method<"LoadFurniture", [](Handler& self, std::string id) { self.LoadFurnitures({std::move(id)}); }>()
    .Method<"LoadFurnitures", [](Handler& self, std::vector<std::string> ids) { self.LoadFurnitures(ids); }>()
    .Method<"GetFurniture", &Handler::GetFurniture>()
    .Method<"RebuildAtlases", [](Handler& self, std::vector<Ref<Part>> parts, std::optional<bool> incremental) {
      self.RebuildAtlases(parts, incremental.value_or(false));
    }>()
    .Method<"GetTextureForPart", [](Handler& self, Ref<Part> part) {
      const auto& pictures = PicturesOf(self);
      if (!part) throw NullUse();
      return pictures.GetTexture(*part->Part);
    }>()
    .Method<"GetHitMask", [](Handler& self, Ref<Part> part) {
      const auto& pictures = PicturesOf(self);
      if (!part) throw NullUse();
      return pictures.GetHitMask(*part->Part);
    }>()
    .Method<"CreateIso2DMesh", [](Handler&, Transform camera, Rect rect, Vector2 pivot, float scale, Vector2 textureSize,
                                  std::optional<bool> isMirrored, std::optional<bool> isTop, std::optional<int> extrusion) {
      // Unlike CreateMeshForPart this asks nothing of the handler: the script gives rectangle and
      // pivot itself, so it works without Pictures. Left out, the flags are false and the
      // extrusion is 0.
      return MakePicture(camera,
                         {.atlasRect = rect,
                          .pivot = pivot,
                          .scale = scale,
                          .isMirrored = isMirrored.value_or(false),
                          .isTop = isTop.value_or(false),
                          .extrusionPixels = float(std::max(extrusion.value_or(0), 0))},
                         textureSize);
    }>()
    .Method<"CreateMeshForPart", &MakePartPicture>()
    .Method<"CombineMeshes", &CombineMeshes>()
    .Method<"LoadTexture", &Handler::LoadTexture>()
    .Method<"AddBot", [](Handler& self, std::string id, std::string name) {
      self.AddBot(ScriptWorld::Here(), id, name);
    }>()
    .Method<"RemoveBot", &Handler::RemoveBot>()
    .Method<"RegisterDiagnosticsCallback", [](Handler& self, decltype(Handler::GetDiagnostics) callback) {
      // Sets the same member as the getDiagnostics callback, so a new function replaces the
      // earlier one.
      self.GetDiagnostics = std::move(callback);
    }>()
    .Method<"TeleportToRoom", [](Handler& self, int type, std::string id, OrNil<std::string> codeName, std::string name,
                                 OrNil<std::string> instance, OrNil<std::string> destination) {
      // The check goes by the code name if there is one, and by the id otherwise.
      if (!MaySendUserOn(ScriptWorld::Here(), codeName.value_or(id))) {
        // A refused call ends here without an error, so the script goes on in the world it is in.
        return SayOnce("TeleportToRoom", "does nothing until the user touches something");
      }
      self.TeleportToRoom(type, id, codeName, name, instance, destination);
    }>()
    .Method<"Dispose", &Handler::Dispose>()
    .Stored();

const Bound whisper = Bind<BotWhisper>("BotWhisper")
    .Getter<"userId", &BotWhisper::UserId>().Getter<"message", &BotWhisper::Message>()
    .Getter<"targetBotId", &BotWhisper::TargetBotId>()
    .Text<[](BotWhisper&) { return "Vaziza.Client.BotWhisper"; }>();

// Fixes the value's type, so that each script method gets its own function: PushNumber takes a
// double and PushBool a boolean.
template <class T>
void Push(EntityDiagnostics& self, std::string key, T value) {
  self.Push(std::move(key), std::move(value));
}
const Bound diagnostics = Bind<EntityDiagnostics>("EntityDiagnostics")
    .Getter<"path", &EntityDiagnostics::Path>()
    .Method<"PushString", &Push<std::string>>().Method<"PushNumber", &Push<double>>().Method<"PushBool", &Push<bool>>()
    .Method<"PushVector3", &Push<Vector3>>().Method<"PushQuaternion", &Push<Quaternion>>()
    .Method<"PushGameObject", [](EntityDiagnostics& self, std::string key, Engine::Node* object) {
      // The node is wrapped in a Handle before it is pushed, where the typed methods above pass
      // their value as it is.
      self.Push(std::move(key), Engine::Handle(object));
    }>()
    .Method<"PushNull", [](EntityDiagnostics& self, std::string key) { self.Push(std::move(key), {}); }>()
    .Method<"PushChild", [](EntityDiagnostics& self, std::string key) { return self.PushChild(key); }>()
    .Text<&EntityDiagnostics::ToString>();

}  // namespace

}  // namespace Vaziza::Lua
