/*
 * Turns the bytes of a model file into parts with meshes, and hangs these as renderers below a
 * root node. Read checks the structure of the buffer first, then the counts, places and indices,
 * and throws before a mesh is made from numbers that don't fit. AddTo only reads the parts, so one
 * model can be added below several roots, which then share its meshes and the given materials.
 * FindShape hands out the surfaces that AddTo passes over.
 */
#include "engine/models/Model.h"

#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/SceneRenderer.h"
#include "engine/models/ModelContent_generated.h"
#include "engine/scene/Renderer.h"
#include "engine/scene/StillView.h"

namespace Vaziza::Engine {

namespace {

// More than any place that a phone could draw.
constexpr size_t MostParts = 10'000, MostCorners = 4'000'000, MostIndices = 12'000'000;
constexpr float FarthestAway = 100'000;  // metres

// Whatever moves has a part of its own.
constexpr std::string_view StillParts[] = {"sky", "sky day", "sky night", "still", "day", "night"};

struct PaintedVertex {
  Vector3 position;
  uint32_t day, night;
  static constexpr VertexField Layout[] = {
      {VertexAttribute::Position, 3}, {VertexAttribute::Color, 4}, {VertexAttribute::Color1, 4}};
};

void Require(bool isSo, std::string_view otherwise) {
  if (!isSo) throw Error(fmt::format("the model is damaged: {}", otherwise));
}

Vector3 ReadPoint(const fbs::models::Vec3& from) {
  const Vector3 point{from.x(), from.y(), from.z()};
  Require(std::max({std::abs(point.x), std::abs(point.y), std::abs(point.z)}) <= FarthestAway, "a place that is none");
  return point;
}

std::vector<MeshPiece> ReadPieces(const fbs::models::Surface& surface) {
  std::vector<MeshPiece> pieces;
  if (!surface.pieces()) return pieces;
  const size_t count = surface.indices()->size();
  Require(surface.pieces()->size() <= count, "more pieces than triangles");
  for (auto* piece : *surface.pieces()) {
    const MeshRange range{piece->first(), piece->count()};
    // Subtracting keeps a sum from wrapping around: of 12 indices, a piece that begins at 9 may
    // have 3.
    Require(range.first <= count && range.count <= count - range.first, "a piece without triangles");
    const Bounds bounds{ReadPoint(piece->center()), ReadPoint(piece->extents())};
    pieces.push_back({range, bounds, ReadPoint(piece->front()), piece->spread()});
  }
  return pieces;
}

// Both counters run on over the whole model, so many small surfaces meet the same limits as a
// single large one. They are checked before memory is reserved for the corners.
Ref<Mesh> ReadMesh(const fbs::models::Surface& surface, size_t& corners, size_t& indices) {
  corners += surface.corners()->size();
  indices += surface.indices()->size();
  Require(corners <= MostCorners && indices <= MostIndices, "it is too large");
  Require(surface.indices()->size() % 3 == 0, "a triangle has no corner");
  std::vector<PaintedVertex> vertices;
  vertices.reserve(surface.corners()->size());
  for (auto* corner : *surface.corners()) {
    vertices.push_back({ReadPoint(corner->position()), corner->day(), corner->night()});
  }
  const std::vector<uint32_t> numbers(surface.indices()->begin(), surface.indices()->end());
  Require(std::ranges::all_of(numbers, [&](uint32_t i) { return i < vertices.size(); }), "a triangle has no corner");
  const bool isShape = surface.look() == fbs::models::Look::Shape;
  // A shape is looked up and not drawn, and is read even without a device, so its corners stay in
  // ordinary memory.
  auto mesh = Mesh::CreateLarge(vertices, numbers, isShape ? CpuCopy::Keep : CpuCopy::Drop);
  mesh->SetPieces(ReadPieces(surface));
  return mesh;
}

// Adds a node only where Find returns none, so the paths "door/left" and "door/right" share one
// "door".
Node& MakePath(Node& root, std::string_view path) {
  auto* node = &root;
  for (auto name : Split(path, '/')) {
    auto* next = node->Find(name);
    node = next ? next : &node->AddChild(std::string(name));
  }
  return *node;
}

}  // namespace

ModelMaterials::ModelMaterials()
    : card(std::make_shared<Material>("Place")), air(std::make_shared<Material>("PlaceAir")),
      sky(std::make_shared<Material>("PlaceSky")), people(std::make_shared<Material>("Character")) {
  card->name = "card";
  air->name = "air";
  // Sky and people follow the cards, but the air doesn't: "Night" has to be set on card and air
  // both.
  sky->Follow(card);
  people->name = "people";
  people->SetKeyword("PLACE", true);
  people->Follow(card);
}

Ref<const Model> Model::Read(std::span<const uint8_t> file) {
  // FlatBuffers reads numbers in place, and the span may begin at an odd address, so the bytes
  // move into 8-byte words. One word more than the quotient holds the rest: 20 bytes take 3 words,
  // and an empty file still has one. The copy has to outlive source, which points into it.
  const std::vector<uint64_t> aligned = [&] {
    std::vector<uint64_t> copy(file.size() / sizeof(uint64_t) + 1);
    std::ranges::copy(file, reinterpret_cast<uint8_t*>(copy.data()));
    return copy;
  }();
  const auto* bytes = reinterpret_cast<const uint8_t*>(aligned.data());
  flatbuffers::Verifier verifier(bytes, file.size(), 8, MostParts * 100);
  Require(fbs::models::VerifyModelBuffer(verifier), "it doesn't hold together");
  const auto& source = *fbs::models::GetModel(bytes);
  Require(source.parts()->size() <= MostParts, "it has too many parts");
  auto model = std::make_shared<Model>();
  size_t corners = 0, indices = 0, surfaces = 0;
  for (auto* part : *source.parts()) {
    auto& read = model->_parts.emplace_back(part->name()->str());
    if (part->position()) read.position = ReadPoint(*part->position());
    surfaces += part->surfaces()->size();
    Require(surfaces <= MostParts, "it has too many surfaces");
    for (auto* surface : *part->surfaces()) {
      // The verifier doesn't look at the values of enums. The cast below needs this check, and
      // needs Look to have the same numbers as the schema.
      Require(surface->look() <= fbs::models::Look::MAX, "a look that nobody knows");
      if (surface->indices()->size() == 0) continue;
      const bool isSeen = surface->look() != fbs::models::Look::Shape;
      if (isSeen && !GraphicsDevice::Exists()) continue;
      read.surfaces.push_back({static_cast<Look>(surface->look()), ReadMesh(*surface, corners, indices)});
    }
  }
  return model;
}

void Model::AddTo(Node& root, const ModelMaterials& materials) const {
  int skyOrder = SceneRenderer::Backdrop;
  for (auto& part : _parts) {
    // Also true of a part without surfaces, such as one whose visible ones were left out for want
    // of a device: it gets no node.
    if (std::ranges::all_of(part.surfaces, [](auto& surface) { return surface.look == Look::Shape; })) continue;
    auto& node = MakePath(root, part.name);
    // Its corners are turned and stretched as the node was when it was built.
    auto& looks = node.AddChild("Looks");
    // Undoes the scale of the node and those above it: below one scaled by 2 this gets 0.5. A
    // factor of 0 has no inverse and counts as 1.
    const auto scale = node.LossyScale();
    looks.SetPosition(root.ToWorld(part.position));
    looks.SetRotation(root.Rotation());
    auto inverse = [](float factor) { return factor == 0 ? 1 : 1 / factor; };
    looks.SetLocalScale({inverse(scale.x), inverse(scale.y), inverse(scale.z)});
    // The whole path has to match: "still" does, "house/still" doesn't.
    const bool isStill = !part.name.contains('/') && std::ranges::find(StillParts, part.name) != std::end(StillParts);
    Node* still = nullptr;
    for (auto& [look, mesh] : part.surfaces) {
      if (look == Look::Shape) continue;
      if (isStill && look != Look::Air && !still) {
        still = &looks.AddChild("Still");
        still->SetLayer(StillView::Layer);
      }
      auto& renderer = (isStill && look != Look::Air ? *still : looks).Add<MeshRenderer>();
      renderer.SetMesh(mesh);
      // Floors share the material of the air; their sort order is what tells them apart.
      renderer.SetMaterial(look == Look::Card ? materials.card : look == Look::Sky ? materials.sky : materials.air);
      if (look == Look::Floor) renderer.SetSortOrder(-1);
      if (look == Look::Sky) renderer.SetSortOrder(skyOrder++);
    }
  }
}

Ref<const Mesh> Model::FindShape(std::string_view name) const {
  // Only the first part of this name is searched, and its first shape wins.
  auto part = std::ranges::find(_parts, name, &Part::name);
  if (part == _parts.end()) return nullptr;
  auto surface = std::ranges::find(part->surfaces, Look::Shape, &Surface::look);
  return surface == part->surfaces.end() ? nullptr : surface->mesh;
}

}  // namespace Vaziza::Engine
