/*
 * Builds nodes and components from JSON in two passes. ReadNode first makes the whole tree and
 * only notes the components and sleeping nodes in Found. AddTo then adds the model, puts those
 * nodes to sleep and creates the components in the order of the file, so each of them can refer to
 * any node. Errors in the tree end the work, while an Error from a single component costs only
 * that one.
 */
#include "engine/scene/SceneFile.h"

#include <nlohmann/json.hpp>

#include "engine/EngineLog.h"
#include "engine/models/DayAndNight.h"
#include "engine/scene/ComponentClass.h"

namespace Vaziza::Engine {

namespace {

constexpr int MostNodes = 20'000, MostComponents = 50'000, Deepest = 64;

// Members that the content compiler alone wants, and looks, which are part of the model.
constexpr std::string_view Looks = "Model";

// The square of the length is finite only if no part is NaN, infinite or too large to be squared.
bool IsPlace(Vector3 v) { return std::isfinite(Dot(v, v)); }

}  // namespace

// Tries the path from this node first and then goes down child by child, finishing one branch
// before the next. Null if it fits nowhere.
Node* FindBelow(Node& root, std::string_view path) {
  if (auto* node = root.Find(path)) return node;
  for (auto& child : root.Children()) {
    if (auto* node = FindBelow(*child, path)) return node;
  }
  return nullptr;
}

struct SceneFile::Found {
  // The pointers lead into _json, which never changes while the SceneFile lives. The nodes are
  // handles, because a component that is added may destroy the node of a later one.
  std::vector<std::pair<const Json*, Handle<Node>>> components;
  std::vector<Node*> asleep;
  int nodes = 0;
};

SceneFile::SceneFile(const std::string& text, Ref<const Model> model, AssetFiles* assets)
    : _json(std::make_unique<Json>(ParseJson(text))), _model(std::move(model)), _assets(assets) {}
SceneFile::~SceneFile() = default;

void SceneFile::ReadNode(const Json& json, Node& node, int depth, Found& found) {
  // Top nodes have depth 0, so depth 64 is still allowed. The limit also bounds the recursion.
  // Nodes made before the error remain below the root.
  if (++found.nodes > MostNodes || depth > Deepest) throw Error("the scene has too many nodes");
  node.SetTag(GetValue<std::string>(json, "tag"));
  // A layer is a bit number in 32-bit masks, so it has to stay from 0 to 31.
  node.SetLayer(std::clamp(GetValue<int>(json, "layer"), 0, 31));
  const auto position = GetValue<Vector3>(json, "position"), rotation = GetValue<Vector3>(json, "rotation");
  // One number serves as the default for all three axes: 2 becomes {2, 2, 2}.
  const float size = GetValue<float>(json, "scale", 1);
  const auto scale = GetValue<Vector3>(json, "scale", {size, size, size});
  if (!IsPlace(position) || !IsPlace(rotation) || !IsPlace(scale)) throw Error("a node stands nowhere");
  node.SetLocalPosition(position);
  node.SetLocalRotation(Quaternion::Euler(rotation));
  node.SetLocalScale(scale);
  if (!GetValue(json, "active", true)) found.asleep.push_back(&node);
  auto& components = Member(json, "components");
  for (size_t i = 0; i < ElementCount(components); ++i) found.components.emplace_back(&Element(components, i), &node);
  if (found.components.size() > MostComponents) throw Error("the scene has too many components");
  auto& children = Member(json, "children");
  for (size_t i = 0; i < ElementCount(children); ++i) {
    auto& child = Element(children, i);
    ReadNode(child, node.AddChild(GetValue<std::string>(child, "name")), depth + 1, found);
  }
}

void SceneFile::AddTo(Node& root, const ModelMaterials& materials, const std::function<void()>& mayGoOn) const {
  Found found;
  auto& nodes = Member(*_json, "nodes");
  for (size_t i = 0; i < ElementCount(nodes); ++i) {
    auto& node = Element(nodes, i);
    ReadNode(node, root.AddChild(GetValue<std::string>(node, "name")), 0, found);
  }
  if (_model) _model->AddTo(root, materials);
  // Before the components, so that those on sleeping nodes are added to a node that is already
  // inactive.
  for (auto* node : found.asleep) node->SetActive(false);
  const SceneNames names{root, _model.get(), _assets};
  std::set<std::string> unknown;
  for (auto& [json, node] : found.components) {
    // Outside the try below, so what it throws ends the whole build and is not logged as a faulty
    // component.
    mayGoOn();
    const auto type = GetValue<std::string>(*json, "type");
    const auto* known = ComponentClass::Find(type);
    if (!known) {
      // Each unknown type is logged once, however often it occurs; looks are passed over silently.
      if (type != Looks && unknown.insert(type).second) LogWarning(fmt::format("nobody knows a {} in scenes", type));
      continue;
    }
    if (!node) continue;  // an earlier one has taken it away
    // A copy, since "type" is no field of the component and _json has to stay whole for another
    // AddTo.
    auto fields = *json;
    fields.erase("type");
    try {
      DataReader file(fields, fmt::format("{}/{}", node->Name(), type));
      known->Add(*node, file, names);
    } catch (const Error& error) {
      LogWarning(error.Message());
    }
  }
  root.ForEachBelow<DayAndNight>([&](DayAndNight& light) { light.Follow(materials.card); }, true);
}

}  // namespace Vaziza::Engine
