/*
 * Turns the .glb files below the worlds folder into .model files, through jobs that AddModels
 * queues and that call WriteModel. A ModelWriter loads its source, walks the root nodes of one
 * scene, reads each primitive into Triangles and picks a Look from vertex colours, node name and
 * blend mode. Large cards are sorted into pieces, while blended surfaces are taken apart and their
 * flat parts joined by height. Everything goes into one FlatBuffers builder, children before the
 * tables that hold them, and an index that leads nowhere ends in an Error naming the source.
 */
#include <tiny_gltf.h>

#include <meshoptimizer.h>
#include <numeric>

#include "content/Content.h"
#include "engine/models/ModelContent_generated.h"

namespace Vaziza::Content {

using namespace fbs::models;
using Builder = flatbuffers::FlatBufferBuilder;

namespace {

constexpr float SquareSize = 8;  // what is seen or left out together
// At this distance a coordinate is 1,000,000,000 millimetres, which still fits an int
// (2,147,483,647). Raising it beyond about 2,147 km would overflow the rounding in TakeApart and
// JoinFloors.
constexpr float Farthest = 1e6;  // metres from the middle: places are compared in millimetres

Vec3 ToVec3(Vector3 v) { return {v.x, v.y, v.z}; }
Vector3 PositionOf(const Corner& corner) {
  return {corner.position().x(), corner.position().y(), corner.position().z()};
}

// Three indices make a triangle, and each must be below corners.size(), as At looks them up
// unchecked. ReadTriangles makes sure of both before anything else works on them.
struct Triangles {
  std::vector<Corner> corners;
  std::vector<uint32_t> indices;

  size_t Count() const { return indices.size() / 3; }
  std::array<Vector3, 3> At(size_t triangle) const {
    auto corner = [&](size_t i) { return PositionOf(corners[indices[triangle * 3 + i]]); };
    return {corner(0), corner(1), corner(2)};
  }
  Vector3 Front(size_t triangle) const {
    const auto [a, b, c] = At(triangle);
    return Normalized(Cross(b - a, c - a));
  }
  // Corners are numbered anew by first use, and those without a triangle are dropped. From the
  // triangles 5 2 9 and 9 2 4, asking for {1, 0} gives the corners 9, 2, 4, 5 and the indices 0 1
  // 2, 3 1 0. A corner shared by two triangles stays shared.
  Triangles Only(const std::vector<size_t>& triangles) const {  // in that order
    Triangles result;
    std::unordered_map<uint32_t, uint32_t> places;
    for (const size_t triangle : triangles) {
      for (size_t i = triangle * 3; i < triangle * 3 + 3; ++i) {
        auto [place, isNew] = places.emplace(indices[i], uint32_t(result.corners.size()));
        if (isNew) result.corners.push_back(corners[indices[i]]);
        result.indices.push_back(place->second);
      }
    }
    return result;
  }
};

// Needs at least one triangle at first. The bounds begin at a corner of it, not at the origin,
// which would otherwise be counted in.
Bounds BoundsOf(const Triangles& triangles, size_t first, size_t count) {
  Bounds bounds{triangles.At(first)[0], {}};
  for (size_t i = first; i < first + count; ++i) {
    for (auto corner : triangles.At(i)) bounds.Encapsulate(corner);
  }
  return bounds;
}

// Squares on the ground, each by the six directions in which triangles look: a part of them can be left out.
std::vector<Piece> Split(Triangles& triangles) {
  constexpr size_t worthIt = 2000;
  if (triangles.Count() < worthIt) return {};
  auto placeOf = [&](size_t i) {
    const auto [a, b, c] = triangles.At(i);
    const Vector3 middle = (a + b + c) / 3, front = triangles.Front(i);
    const float most = std::max({std::abs(front.x), std::abs(front.y), std::abs(front.z)});
    // The longest axis of the normal decides: 0 and 1 for x, 2 and 3 for y, 4 and 5 for z, the odd
    // one being the positive direction. (0.1, 0.9, -0.2) gives 3. Comparing floats exactly works
    // because most is a copy of one of them; ties go to x, then y.
    const int side = std::abs(front.x) == most ? (front.x > 0) : std::abs(front.y) == most ? 2 + (front.y > 0)
                                                                                           : 4 + (front.z > 0);
    // Rounding down matters around zero: x = -3 falls in square -1 and x = 3 in square 0. A plain
    // cast would put both in 0 and make that square twice as wide.
    return std::tuple(int(std::floor(middle.x / SquareSize)), int(std::floor(middle.z / SquareSize)), side);
  };
  std::vector<size_t> order(triangles.Count());
  std::iota(order.begin(), order.end(), 0);
  // The triangle's own number comes last in the key, so equal places keep their source order and
  // the same source gives the same result, though this sort isn't stable.
  std::ranges::sort(order, {}, [&](size_t i) { return std::pair(placeOf(i), i); });
  triangles = triangles.Only(order);

  std::vector<Piece> pieces;
  for (size_t first = 0, next; first < triangles.Count(); first = next) {
    // placeOf reads triangles by reference and so sees the sorted order here, where equal places
    // are neighbours.
    for (next = first + 1; next < triangles.Count() && placeOf(next) == placeOf(first);) ++next;
    Vector3 front;
    for (size_t i = first; i < next; ++i) front += triangles.Front(i);
    front = Normalized(front);
    // The smallest cosine between the average direction and a triangle of the piece. It becomes a
    // sine below: 0.8 gives 0.6. From 0.1 down, about 84 degrees or more apart, the spread counts
    // as too wide and 1 is stored.
    float least = 1;
    for (size_t i = first; i < next; ++i) least = std::min(least, Dot(front, triangles.Front(i)));
    const auto bounds = BoundsOf(triangles, first, next - first);
    pieces.emplace_back(uint32_t(first * 3), uint32_t((next - first) * 3), ToVec3(bounds.center),
                        ToVec3(bounds.extents), ToVec3(front),
                        least > 0.1f ? std::sqrt(std::max(0.0f, 1 - least * least)) : 1);
  }
  return pieces;
}

// Halos of lamps and the like: what touches belongs together, and is before or behind others as a whole.
std::vector<Triangles> TakeApart(const Triangles& triangles) {
  std::vector<uint32_t> group(triangles.Count());
  std::iota(group.begin(), group.end(), 0);
  // Shortens the chain while walking it, so that later searches stay quick.
  auto root = [&](uint32_t i) {
    while (group[i] != i) i = group[i] = group[group[i]];
    return i;
  };
  std::map<std::array<int, 3>, uint32_t> known;
  for (uint32_t i = 0; i < group.size(); ++i) {
    for (auto corner : triangles.At(i)) {
      const std::array<int, 3> place{int(std::round(corner.x * 1000)), int(std::round(corner.y * 1000)),
                                     int(std::round(corner.z * 1000))};
      // known keeps the first triangle seen at each place, and later ones are linked to its group.
      // Places are compared instead of indices, because corners that differ only in colour have
      // different indices and still touch.
      group[root(i)] = root(known.emplace(place, i).first->second);
    }
  }
  std::vector<std::pair<Bounds, std::vector<size_t>>> parts;
  std::map<uint32_t, size_t> places;
  for (uint32_t i = 0; i < group.size(); ++i) {
    auto [place, isNew] = places.emplace(root(i), parts.size());
    if (isNew) parts.push_back({BoundsOf(triangles, i, 1), {}});
    auto& [bounds, members] = parts[place->second];
    bounds.Encapsulate(BoundsOf(triangles, i, 1));
    members.push_back(i);
  }
  constexpr float together = 0.1f;  // one halo in another
  std::vector<Triangles> result;
  for (size_t i = 0; i < parts.size(); ++i) {
    auto& [bounds, members] = parts[i];
    if (members.empty()) continue;
    for (size_t j = i + 1; j < parts.size(); ++j) {
      // Measured from the centre of part i alone, which doesn't move as others join. With centres
      // at 0, 0.08 and 0.16 the first two become one and the third stays by itself.
      if (Length(parts[j].first.center - bounds.center) > together) continue;
      members.insert(members.end(), parts[j].second.begin(), parts[j].second.end());
      // An emptied part is skipped when the outer loop reaches it, so no triangle is written
      // twice.
      parts[j].second.clear();
    }
    // Brings the triangles back into source order after the joining.
    std::ranges::sort(members);
    result.push_back(triangles.Only(members));
  }
  return result;
}

// Asks only whether the part is flat, at whatever height it lies. There has to be at least one
// triangle.
bool LiesOnTheGround(const Triangles& triangles) {
  return BoundsOf(triangles, 0, triangles.Count()).extents.y < 0.01f;
}

// Good for one Write: the builder is finished at its end and isn't cleared.
class ModelWriter {
 public:
  explicit ModelWriter(const Path& file) : _file(file.string()) {
    std::string error, warning;
    tinygltf::TinyGLTF reader;
    if (!reader.LoadBinaryFromFile(&_gltf, &error, &warning, _file)) throw Error(fmt::format("{}: {}", _file, error));
  }

  std::string Write() {
    try {
      return WriteParts();
    } catch (const std::out_of_range&) {
      throw Error(fmt::format("{}: something in it names what isn't there", _file));
    }
  }

 private:
  std::string WriteParts() {
    // Without a default scene the number is -1, and the first scene is taken.
    const auto& scene = _gltf.scenes.at(size_t(std::max(_gltf.defaultScene, 0)));
    std::vector<flatbuffers::Offset<Part>> parts;
    for (const int node : scene.nodes) parts.push_back(WritePart(_gltf.nodes.at(size_t(node))));
    _out.Finish(CreateModel(_out, _out.CreateVector(parts)));
    // The length is passed along because the buffer is binary and may contain zero bytes.
    return {reinterpret_cast<const char*>(_out.GetBufferPointer()), _out.GetSize()};
  }

  flatbuffers::Offset<Part> WritePart(const tinygltf::Node& node) {
    // Only the root nodes are visited and only their translation is kept, so children or a turn
    // would silently be lost. Even a rotation that changes nothing is refused if it is written
    // out.
    if (!node.children.empty() || !node.matrix.empty() || !node.rotation.empty() || !node.scale.empty()) {
      throw Error(fmt::format("{}: {} has to stand by itself, without a turn", _file, node.name));
    }
    Vector3 position;
    if (!node.translation.empty()) {
      // x is negated as for the corners, which stay relative to this position.
      position = {-float(node.translation.at(0)), float(node.translation.at(1)), float(node.translation.at(2))};
      CheckPlace(position);
    }
    std::vector<flatbuffers::Offset<Surface>> surfaces;
    if (node.mesh >= 0) {
      for (auto& primitive : _gltf.meshes.at(size_t(node.mesh)).primitives) {
        auto triangles = ReadTriangles(primitive);
        const bool isAir =
            primitive.material >= 0 && _gltf.materials.at(size_t(primitive.material)).alphaMode == "BLEND";
        // The order of these cases counts: without COLOR_0 it is a Shape, whatever its name or
        // material, and a sky stays whole even when it is blended.
        if (!primitive.attributes.contains("COLOR_0")) {
          surfaces.push_back(WriteSurface(Look::Shape, triangles));
        } else if (node.name.starts_with("sky")) {
          surfaces.push_back(WriteSurface(Look::Sky, triangles));
        } else if (isAir) {
          for (auto& part : JoinFloors(TakeApart(triangles))) {
            surfaces.push_back(WriteSurface(LiesOnTheGround(part) ? Look::Floor : Look::Air, part));
          }
        } else {
          surfaces.push_back(WriteSurface(Look::Card, triangles));
        }
      }
    }
    const auto name = _out.CreateString(node.name);
    const auto place = ToVec3(position);
    return CreatePart(_out, name, &place, _out.CreateVector(surfaces));
  }

  // What lies on the ground at one height is seen as one.
  static std::vector<Triangles> JoinFloors(std::vector<Triangles> parts) {
    std::vector<Triangles> result;
    std::map<int, size_t> floors;
    for (auto& part : parts) {
      const int height = int(std::round(PositionOf(part.corners.front()).y * 1000));
      // A flat part asks for the floor at its height in millimetres; a new one gets the index that
      // the part is about to take in result. Other parts pass as new each time and are never
      // joined.
      auto place = LiesOnTheGround(part) ? floors.emplace(height, result.size()) : std::pair(floors.end(), true);
      if (place.second) {
        result.push_back(std::move(part));
        continue;
      }
      auto& floor = result[place.first->second];
      // Has to come before the corners are appended: with 4 corners in the floor, index 0 of the
      // part becomes 4.
      for (auto index : part.indices) floor.indices.push_back(uint32_t(index + floor.corners.size()));
      floor.corners.insert(floor.corners.end(), part.corners.begin(), part.corners.end());
    }
    return result;
  }

  // Takes its own copy, since Split changes the order. The vectors are complete before
  // CreateSurface begins its table, as FlatBuffers doesn't allow nesting them; an offset of 0
  // leaves the pieces out.
  flatbuffers::Offset<Surface> WriteSurface(Look look, Triangles triangles) {
    auto pieces = look == Look::Card ? Split(triangles) : std::vector<Piece>();
    const auto corners = _out.CreateVectorOfStructs(triangles.corners);
    const auto indices = _out.CreateVector(triangles.indices);
    return CreateSurface(_out, look, corners, indices, pieces.empty() ? 0 : _out.CreateVectorOfStructs(pieces));
  }

  void CheckPlace(Vector3 place) const {
    // Asked this way round, a NaN fails the comparison and is refused, too.
    if (Length(place) <= Farthest) return;
    throw Error(fmt::format("{}: something in it is farther than {} km away", _file, Farthest / 1000));
  }

  // glTF is right-handed: x changes its sign. The corners then run the other way round, so they are turned, too.
  Triangles ReadTriangles(const tinygltf::Primitive& primitive) {
    if (primitive.mode != TINYGLTF_MODE_TRIANGLES && primitive.mode != -1) {
      throw Error(fmt::format("{}: there are lines or points in it", _file));
    }
    const auto positions = ReadNumbers(primitive.attributes.at("POSITION"), 3);
    auto colors = [&](const char* name) {
      auto found = primitive.attributes.find(name);
      return found == primitive.attributes.end() ? std::vector<float>() : ReadNumbers(found->second, 4);
    };
    const auto day = colors("COLOR_0");
    auto night = colors("COLOR_1");
    // Without colours of its own, the night looks like the day. Colours need four components,
    // otherwise ReadNumbers throws.
    if (night.empty()) night = day;
    const size_t count = positions.size() / 3;
    if (!day.empty() && (day.size() != count * 4 || night.size() != count * 4)) {
      throw Error(fmt::format("{}: not every corner has a colour", _file));
    }
    std::vector<Corner> corners;
    for (size_t i = 0; i < count; ++i) {
      const auto* p = &positions[i * 3];
      corners.emplace_back(Vec3(-p[0], p[1], p[2]), day.empty() ? 0 : ToScreen(&day[i * 4]),
                           day.empty() ? 0 : ToScreen(&night[i * 4]));
      CheckPlace(PositionOf(corners.back()));
    }
    std::vector<uint32_t> indices(count);
    std::iota(indices.begin(), indices.end(), 0);
    if (primitive.indices >= 0) {
      const auto numbers = ReadNumbers(primitive.indices, 1);
      // Checked before the conversion to whole numbers, and before meshoptimizer uses them as
      // places in corners.
      if (!std::ranges::all_of(numbers, [&](float index) { return index >= 0 && index < float(count); })) {
        throw Error(fmt::format("{}: a triangle has no corner", _file));
      }
      indices.assign(numbers.begin(), numbers.end());
    }
    // An incomplete triangle at the end is dropped: 8 indices become 6.
    indices.resize(indices.size() / 3 * 3);
    for (size_t i = 0; i < indices.size(); i += 3) std::swap(indices[i + 1], indices[i + 2]);
    // Colours have fewer steps now, and some corners have become alike.
    std::vector<uint32_t> map(count);
    Triangles result;
    // Finds corners that are equal byte for byte and returns how many remain. Corners that no
    // triangle uses get no place. The same map then has to be applied to both corners and indices.
    result.corners.resize(
        meshopt_generateVertexRemap(map.data(), indices.data(), indices.size(), corners.data(), count, sizeof(Corner)));
    result.indices.resize(indices.size());
    meshopt_remapVertexBuffer(result.corners.data(), corners.data(), count, sizeof(Corner), map.data());
    meshopt_remapIndexBuffer(result.indices.data(), indices.data(), indices.size(), map.data());
    return result;
  }

  // Linear colour to sRGB, with red in the lowest byte. A linear 0.5 becomes 188, while alpha
  // isn't curved and 0.5 becomes 128. Opaque red is 0xFF0000FF.
  static uint32_t ToScreen(const float* linear) {
    uint32_t color = 0;
    for (int i = 0; i < 4; ++i) {
      const float v = std::clamp(linear[i], 0.0f, 1.0f);
      const float shown = i == 3 ? v : v <= 0.0031308f ? v * 12.92f : 1.055f * std::pow(v, 1 / 2.4f) - 0.055f;
      color |= uint32_t(std::lround(shown * 255)) << (8 * i);
    }
    return color;
  }

  std::vector<float> ReadNumbers(int index, int components) {  // indices up to 16 million are exact, too
    const auto& accessor = _gltf.accessors.at(size_t(index));
    const auto& view = _gltf.bufferViews.at(size_t(accessor.bufferView));
    const auto& bytes = _gltf.buffers.at(size_t(view.buffer)).data;
    const int size = tinygltf::GetComponentSizeInBytes(uint32_t(accessor.componentType));
    const int stride = accessor.ByteStride(view), taken = size * components;
    const size_t start = view.byteOffset + accessor.byteOffset;
    // Stops at 0 instead of wrapping round, so an offset past the end leaves no bytes.
    const auto behind = [](size_t all, size_t offset) { return all - std::min(all, offset); };  // which may be any number
    const size_t left = behind(behind(bytes.size(), view.byteOffset), accessor.byteOffset);
    // The last element needs only its own bytes, not a whole stride. With 100 bytes left, 12 taken
    // and a stride of 16, there is room for (100 - 12) / 16 + 1 = 6. An unknown size or stride is
    // negative and leaves room for none.
    const size_t most =
        taken > 0 && stride >= taken && left >= size_t(taken) ? (left - size_t(taken)) / size_t(stride) + 1 : 0;
    if (tinygltf::GetNumComponentsInType(uint32_t(accessor.type)) != components || accessor.count > most) {
      throw Error(fmt::format("{}: the numbers {} don't fit", _file, index));
    }
    std::vector<float> numbers;
    numbers.reserve(accessor.count * size_t(components));
    // The second argument only tells the type. Copying the bytes avoids reading from an unaligned
    // address. Normalized numbers are scaled to 0..1, so a byte of 255 becomes 1.
    auto read = [&]<class T>(const uint8_t* from, T) {
      T value;
      std::memcpy(&value, from, sizeof value);
      const float scale = accessor.normalized ? 1 / float(std::numeric_limits<T>::max()) : 1;
      numbers.push_back(float(value) * scale);
    };
    for (size_t i = 0; i < accessor.count; ++i) {
      for (int c = 0; c < components; ++c) {
        const uint8_t* from = &bytes[start + i * size_t(stride) + size_t(c * size)];
        switch (accessor.componentType) {
          case TINYGLTF_COMPONENT_TYPE_FLOAT: numbers.push_back({}), std::memcpy(&numbers.back(), from, 4); break;
          case TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE: read(from, uint8_t()); break;
          case TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT: read(from, uint16_t()); break;
          case TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT: read(from, uint32_t()); break;
          default: throw Error(fmt::format("{}: numbers of an unusual kind", _file));
        }
      }
    }
    return numbers;
  }

  const std::string _file;
  tinygltf::Model _gltf;
  Builder _out;
};

}  // namespace

std::string WriteModel(const Path& source) { return ModelWriter(source).Write(); }

// Places and single things, ready to be drawn. The source lies beside the description of what stands there.
void AddModels(const Folders& folders, std::vector<Job>& jobs) {
  for (auto& source : FilesBelow(folders.Art / "worlds", ".glb")) {
    auto result = folders.Results / source.lexically_relative(folders.Art);
    result.replace_extension(".model");
    // The job keeps copies of both paths, because source and result are gone when the loop moves
    // on. worlds/a/b.glb becomes worlds/a/b.model below Results.
    jobs.push_back({{source}, {result}, [=] { WriteFile(result, WriteModel(source)); }});
    const auto description = source.parent_path() / "scene.json", copy = result.parent_path() / "scene.json";
    // Looked up while the jobs are gathered: without a description there is simply no job for it.
    if (exists(description)) {
      jobs.push_back({{description}, {copy}, [=] { WriteFile(copy, ReadText(description)); }});
    }
  }
}

}  // namespace Vaziza::Content
