#include "engine/ui/Markup.h"

#include <filesystem>
#include <pugixml.hpp>

#include "base/Resources.h"
#include "engine/EngineLog.h"
#include "engine/MissingArgument.h"
#include "engine/ui/ElementInternals.h"

namespace Vaziza::Engine {

ELEMENT_CLASS(TemplateContainer, BindableElement)

namespace {

std::map<std::string, Ref<const VisualTreeAsset>, std::less<>>& LoadedTemplates() {
  static std::map<std::string, Ref<const VisualTreeAsset>, std::less<>> templates;
  return templates;
}

void ApplyAttributes(const MarkupNode& node, const ElementClass& elementClass, VisualElement& element) {
  if (auto* base = elementClass.Base()) ApplyAttributes(node, *base, element);
  for (auto& attribute : elementClass.Attributes()) {
    auto written = node.attributes.find(attribute.name);
    if (written == node.attributes.end() || attribute.read(element, written->second)) continue;
    LogError(SourceError{node.asset->Path(), node.line,
                         fmt::format("'{}' is no value for {}", written->second, attribute.name)}
                 .ToString());
  }
}

void CloneNodes(std::span<const MarkupNode> nodes, VisualElement& parent) {
  for (auto& node : nodes) {
    Ref<VisualElement> element;
    if (node.instance) {
      element = node.instance->Instantiate();
      node.ApplyTo(*element);
    } else {
      element = node.elementClass->Create(node);
    }
    auto& rare = ElementInternals::Of(*element).GetRare();
    if (!rare.source) rare.source = node.asset->shared_from_this();
    CloneNodes(node.children, *element);
    parent.Add(std::move(element));
  }
}

}  // namespace

void MarkupNode::ApplyTo(VisualElement& element) const {
  ApplyAttributes(*this, element.Class(), element);
}

class VisualTreeAsset::Reader {
 public:
  Reader(VisualTreeAsset& asset, std::string_view markup) : _asset(asset), _markup(markup) {}

  void Read() {
    pugi::xml_document document;
    const auto result = document.load_buffer(_markup.data(), _markup.size());
    if (!result) return Fail(result.offset, result.description());
    const auto root = document.document_element();
    if (std::string_view(root.name()) != "Template") return Fail(root, "a template begins with <Template>");
    for (auto child : root.children()) {
      if (std::string_view(child.name()) == "Style") ReadStyle(child);
      else ReadNode(child, _asset._nodes);
    }
  }

 private:
  void ReadNode(const pugi::xml_node& source, std::vector<MarkupNode>& nodes) {
    if (source.type() != pugi::node_element) {
      return Fail(source, "text has no place here: it is an attribute of its element");
    }
    const std::string_view name = source.name();
    MarkupNode node;
    node.line = LineOf(source.offset_debug());
    node.asset = &_asset;
    if (name == "Instance") {
      node.elementClass = &TemplateContainer::StaticClass();
      if (!(node.instance = ReadInstance(source))) return;
    } else {
      node.elementClass = ElementClass::Find(name);
      if (!node.elementClass || node.elementClass->IsAbstract()) {
        return Fail(source, fmt::format("there is no element class {}", name));
      }
    }
    for (auto attribute : source.attributes()) {
      const std::string_view key = attribute.name();
      if (node.instance && key == "src") continue;
      if (!node.elementClass->FindAttribute(key)) {
        Fail(source, fmt::format("{} has no attribute {}", name, key));
      } else {
        node.attributes.emplace(key, attribute.value());
      }
    }
    for (auto child : source.children()) ReadNode(child, node.children);
    nodes.push_back(std::move(node));
  }

  Ref<const VisualTreeAsset> ReadInstance(const pugi::xml_node& source) {
    const std::string path = Resolve(source.attribute("src").value());
    if (!HasResource(path)) {
      Fail(source, fmt::format("there is no template {}", path));
      return nullptr;
    }
    auto instance = VisualTreeAsset::Load(path);
    if (!instance) {
      Fail(source, fmt::format("{} contains itself", path));
      return nullptr;
    }
    _asset._dependencies.push_back(instance);
    return instance;
  }

  void ReadStyle(const pugi::xml_node&) {}

  std::string Resolve(std::string_view path) const {
    return (std::filesystem::path(_asset._path).parent_path() / path).lexically_normal().string();
  }

  int LineOf(ptrdiff_t offset) const {
    const auto before = _markup.substr(0, std::clamp<ptrdiff_t>(offset, 0, std::ssize(_markup)));
    return 1 + static_cast<int>(std::ranges::count(before, '\n'));
  }
  void Fail(const pugi::xml_node& where, std::string message) { Fail(where.offset_debug(), std::move(message)); }
  void Fail(ptrdiff_t offset, std::string message) {
    _asset._errors.push_back({_asset._path, LineOf(offset), std::move(message)});
    LogError(_asset._errors.back().ToString());
  }

  VisualTreeAsset& _asset;
  std::string_view _markup;
};

Ref<const VisualTreeAsset> VisualTreeAsset::Load(const std::string& path) {
  auto [found, isNew] = LoadedTemplates().try_emplace(path);
  if (!isNew) return found->second;  // none while it is being read
  try {
    return found->second = Read(ReadResource(path), path);
  } catch (...) {
    LoadedTemplates().erase(path);
    throw;
  }
}

Ref<const VisualTreeAsset> VisualTreeAsset::Read(std::string_view markup, const std::string& path) {
  auto asset = std::make_shared<VisualTreeAsset>();
  asset->_path = path;
  asset->_name = std::filesystem::path(path).stem().string();
  for (char c : markup) asset->_contentHash = static_cast<int32_t>((static_cast<uint32_t>(asset->_contentHash) ^ static_cast<uint8_t>(c)) * 16777619u);
  Reader(*asset, markup).Read();
  return asset;
}

void VisualTreeAsset::CloneTree(const Ref<VisualElement>& target) const {
  if (!target) throw MissingArgument("target");
  for (auto& sheet : _styleSheets) target->AddStyleSheet(sheet);
  CloneNodes(_nodes, *target);
}

Ref<TemplateContainer> VisualTreeAsset::Instantiate() const {
  auto container = Make<TemplateContainer>();
  container->SetTemplateId(_name);
  CloneTree(container);
  return container;
}

}  // namespace Vaziza::Engine
