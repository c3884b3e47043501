#pragma once
#include "base/Json.h"
#include "engine/models/Model.h"
#include "engine/scene/Node.h"

namespace Vaziza::Engine {

class AssetFiles;

// What a file means by a path, which may begin anywhere below that node: the first such place counts.
Node* FindBelow(Node& root, std::string_view path);

// Builds what a file describes: {"nodes": [{"name", "tag", "layer", "position", "rotation", "scale", "active",
// "components": [{"type": "BoxCollider", ...}], "children": [...]}]}. Files may come from anywhere: a component that is
// wrong, or that nobody knows, is left out with a line in the log, and too many nodes are an error.
class SceneFile {
 public:
  SceneFile(const std::string& text, Ref<const Model> model = nullptr, AssetFiles* assets = nullptr);
  ~SceneFile();

  // All nodes are there, with what is seen of them, before the first component begins. Before each of these it asks
  // whether it may go on: that throws if not.
  void AddTo(Node& root, const ModelMaterials& materials, const std::function<void()>& mayGoOn = [] {}) const;

 private:
  struct Found;
  static void ReadNode(const Json& json, Node& node, int depth, Found& found);
  const std::unique_ptr<const Json> _json;
  const Ref<const Model> _model;
  AssetFiles* const _assets;
};

}  // namespace Vaziza::Engine
