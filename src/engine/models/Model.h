#pragma once
#include "engine/graphics/Mesh.h"

namespace Vaziza::Engine {

class Material;
class Node;

// With what a place is drawn. Who sets "Night" (0 to 1) of the first two lets it get dark there, and nowhere else.
struct ModelMaterials {
  ModelMaterials();
  Ref<Material> card, air, sky;  // the sky goes with the cards
  Ref<Material> people;          // for the rigs of those who are there: they stand in its light and air
};

// Things to see, and the ground and walls below them, as tools/content/Models.cpp writes them: a whole place, or a
// single thing.
class Model {
 public:
  // Files may come from anywhere: throws if anything in one is wrong.
  static Ref<const Model> Read(std::span<const uint8_t> file);

  // Each part hangs on the node of its path, which is made if it isn't there, and follows it from where that is now.
  void AddTo(Node& root, const ModelMaterials& materials) const;
  Ref<const Mesh> FindShape(std::string_view name) const;  // "collision", "walk"; none: there is none

 private:
  enum class Look { Card, Air, Floor, Sky, Shape };
  struct Surface {
    Look look;
    Ref<Mesh> mesh;
  };
  struct Part {
    std::string name;
    Vector3 position;  // in the model
    std::vector<Surface> surfaces;
  };
  std::vector<Part> _parts;
};

}  // namespace Vaziza::Engine
