#pragma once
#include "engine/graphics/Mesh.h"

namespace Vaziza::Engine {

// A mesh that is put together while the program runs: plain lists, of which the device gets a mesh when it is drawn.
class MeshData {
 public:
  struct Uvs {
    std::vector<Vector4> values;
    int components = 2;
  };
  struct Part {  // has a material of its own
    std::vector<int> triangles;
    int baseVertex = 0;  // counts with each of them
  };

  std::string name;
  std::vector<Vector3> vertices, normals;  // as many as vertices, or none; the same for the next ones
  std::vector<Vector4> tangents;
  std::vector<Color> colors;
  std::array<Uvs, 8> uvs;
  std::vector<Part> parts{1};
  Bounds bounds;

  void Changed() { ++_version; }  // after each change
  uint64_t Version() const { return _version; }

  void Clear();
  void RecalculateBounds();
  void RecalculateNormals();
  void RecalculateTangents();  // by the first texture coordinates
  // How much of a texture lies on a square unit, the mean of all triangles larger than the threshold.
  float UvDistribution(int channel, float areaThreshold) const;

  // None if there is nothing to draw, or the lists don't fit together: the log says so once.
  Ref<Mesh> MakeMesh() const;

 private:
  std::optional<std::string> FindMistake() const;
  template <class F>
  void ForEachTriangle(F call) const;  // with three indices that are there
  uint64_t _version = 1;
  mutable uint64_t _reported = 0;
};

}  // namespace Vaziza::Engine
