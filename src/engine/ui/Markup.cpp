/*
 * Reads XML templates into trees of MarkupNode and makes elements from them. Load keeps each
 * template by its path and hands the text to Read, whose Reader fills the asset with nodes, style
 * sheets and errors; an Instance leads back into Load for the template it names. CloneTree later
 * walks the finished nodes as often as wanted without touching the XML again. Most mistakes cost
 * only the element or attribute concerned, while templates nested too deeply throw.
 */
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

// An entry without a value marks a template that is being read at the moment; Load depends on this
// to notice circles.
std::map<std::string, Ref<const VisualTreeAsset>, std::less<>>& LoadedTemplates() {
  static std::map<std::string, Ref<const VisualTreeAsset>, std::less<>> templates;
  return templates;
}

// Goes up to the base class first, so that attributes of derived classes are read last and have
// the final say. A value that does not fit is only logged: the asset is const by now and its list
// of errors closed.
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
      // The container comes filled from its own template, then the attributes written on the
      // Instance go on top. Its child nodes are added after what the template made.
      element = node.instance->Instantiate();
      node.ApplyTo(*element);
    } else {
      element = node.elementClass->Create(node);
    }
    // Holds the asset for as long as the element lives. One that is already set stays.
    auto& source = ElementInternals::Of(*element).source;
    if (!source) source = node.asset->shared_from_this();
    // The children come first, so the parent receives a complete subtree.
    CloneNodes(node.children, *element);
    parent.Add(std::move(element));
  }
}

}  // namespace

void MarkupNode::ApplyTo(VisualElement& element) const {
  // Goes by the class of the element rather than that of the node, so it also fits elements that
  // were made elsewhere.
  ApplyAttributes(*this, element.Class(), element);
  if (style) ElementInternals::Of(element).ApplyInline(*style);
  if (dynamicStyle) ElementInternals::Of(element).AddOwnStyle(dynamicStyle);
}

// Serves for one reading. It keeps a reference to the asset and a view of the markup, so both must
// outlive it.
class VisualTreeAsset::Reader {
 public:
  Reader(VisualTreeAsset& asset, std::string_view markup) : _asset(asset), _markup(markup) {}

  void Read() {
    pugi::xml_document document;
    const auto result = document.load_buffer(_markup.data(), _markup.size());
    // Broken XML leaves the asset without nodes, with this one error.
    if (!result) return Fail(result.offset, result.description());
    const auto root = document.document_element();
    if (std::string_view(root.name()) != "Template") return Fail(root, "a template begins with <Template>");
    for (auto child : root.children()) {
      // Style is special only directly below the root; deeper down it is looked up as an element
      // class like any other name.
      if (std::string_view(child.name()) == "Style") ReadStyle(child);
      else ReadNode(child, _asset._nodes);
    }
  }

 private:
  void ReadNode(const pugi::xml_node& source, std::vector<MarkupNode>& nodes, int depth = 0) {
    constexpr int deepest = 200;  // of what people write; everything that walks a tree calls itself
    // Depths 0 to 200 are read. A deeper element is left out with all it contains, while its
    // siblings go on.
    if (depth > deepest) return Fail(source, "too many elements inside each other");
    // By default pugixml drops comments and bare whitespace, so what remains besides elements is
    // text.
    if (source.type() != pugi::node_element) {
      return Fail(source, "text has no place here: it is an attribute of its element");
    }
    const std::string_view name = source.name();
    MarkupNode node;
    node.line = LineOf(source.offset_debug());
    node.asset = &_asset;
    if (name == "Instance") {
      node.elementClass = &TemplateContainer::StaticClass();
      // Without its template the whole Instance is left out, with its children.
      if (!(node.instance = ReadInstance(source))) return;
    } else {
      node.elementClass = ElementClass::Find(name);
      // As long as no function is set, a template from outside can name no class at all.
      const bool isAllowed = !IsOutside(_asset._path) || (node.elementClass && MayNameFromOutside &&
                                                          MayNameFromOutside(*node.elementClass));
      if (!node.elementClass || node.elementClass->IsAbstract() || !isAllowed) {
        return Fail(source, fmt::format("there is no element class {}", name));
      }
    }
    for (auto attribute : source.attributes()) {
      const std::string_view key = attribute.name();
      // ReadInstance has used it up already.
      if (node.instance && key == "src") continue;
      const std::string_view value = attribute.value();
      const bool isAddress = key == "src" && value.find("://") != value.npos;
      if (isAddress && IsOutside(_asset._path) && !(MayLoadFromOutside && MayLoadFromOutside(value))) {
        Fail(source, fmt::format("nothing may be loaded from {}", value));
        // Only the attribute is lost, the element stays.
        continue;
      }
      if (key == "style") ReadInlineStyle(source, attribute.value(), node);
      else if (node.elementClass->FindAttribute(key)) node.attributes.emplace(key, attribute.value());
      else Fail(source, fmt::format("{} has no attribute {}", name, key));
    }
    for (auto child : source.children()) ReadNode(child, node.children, depth + 1);
    nodes.push_back(std::move(node));
  }

  Ref<const VisualTreeAsset> ReadInstance(const pugi::xml_node& source) {
    const std::string path = Resolve(source.attribute("src").value());
    // Asked first because Load throws for a missing file, which would end the reading of this
    // template as well.
    if (!HasResource(path)) {
      Fail(source, fmt::format("there is no template {}", path));
      return nullptr;
    }
    auto instance = VisualTreeAsset::Load(path);
    // Load gives null for a template that is still being read: if A names B and B names A, the
    // second request for A ends here, and B is kept without it.
    if (!instance) {
      Fail(source, fmt::format("{} contains itself", path));
      return nullptr;
    }
    _asset._dependencies.push_back(instance);
    return instance;
  }

  void ReadStyle(const pugi::xml_node& source) {
    const std::string path = Resolve(source.attribute("src").value());
    if (!HasResource(path)) return Fail(source, fmt::format("there is no style sheet {}", path));
    auto sheet = StyleSheet::Load(path);
    // Errors of the sheets count as those of the template, also towards the limit in Fail.
    _asset._errors.insert(_asset._errors.end(), sheet->Errors().begin(), sheet->Errors().end());
    _asset._styleSheets.push_back(std::move(sheet));
  }

  void ReadInlineStyle(const pugi::xml_node& source, std::string_view text, MarkupNode& node) {
    auto declarations = StyleDeclarations::Read(text, std::filesystem::path(_asset._path).parent_path().string(),
                                                [&](size_t, std::string message) { Fail(source, std::move(message)); });
    // TakeInline has to come first: what it leaves behind is what goes into the dynamic style.
    node.style = std::make_shared<const StyleDeclarations>(declarations.TakeInline());
    if (!declarations.IsEmpty()) {
      node.dynamicStyle = std::make_shared<const StyleDeclarations>(std::move(declarations));
    }
  }

  std::string Resolve(std::string_view path) const {
    return ResolveResource(std::filesystem::path(_asset._path).parent_path().string(), path);
  }

  int LineOf(ptrdiff_t offset) {  // mostly of what comes after the last one: counts on from there
    // pugixml gives -1 where it knows no offset, which becomes the start of the text. The upper
    // bound keeps the substr below within the markup.
    offset = std::clamp<ptrdiff_t>(offset, 0, std::ssize(_markup));
    if (offset < _counted) _counted = 0, _line = 1;
    _line += static_cast<int>(std::ranges::count(_markup.substr(_counted, offset - _counted), '\n'));
    _counted = offset;
    return _line;
  }
  void Fail(const pugi::xml_node& where, std::string message) { Fail(where.offset_debug(), std::move(message)); }
  void Fail(ptrdiff_t offset, std::string message) {
    constexpr size_t most = 100;  // nobody reads on
    // Beyond the limit errors are neither listed nor logged.
    if (_asset._errors.size() >= most) return;
    _asset._errors.push_back({_asset._path, LineOf(offset), std::move(message)});
    LogError(_asset._errors.back().ToString());
  }

  VisualTreeAsset& _asset;
  std::string_view _markup;
  ptrdiff_t _counted = 0;
  int _line = 1;
};

Ref<const VisualTreeAsset> VisualTreeAsset::Load(const std::string& path) {
  constexpr int deepest = 50;
  static int depth = 0;
  // Reading may add further templates to the map meanwhile; iterators of a std::map stay valid
  // through that.
  auto [found, isNew] = LoadedTemplates().try_emplace(path);
  if (!isNew) return found->second;  // none while it is being read
  // Lowers the depth on every way out, also when the reading throws.
  const Connection end([] { --depth; });
  try {
    // The 51st nested load throws through all the outer ones, and each of them removes its entry.
    if (++depth > deepest) throw Error(fmt::format("{}: too many templates inside each other", path));
    return found->second = Read(ReadResource(path), path);
  } catch (...) {
    // An empty entry left behind would make every later Load of this path look like a circle.
    LoadedTemplates().erase(path);
    throw;
  }
}

void VisualTreeAsset::Forget(std::string_view folder) {
  // Elements and templates that hold an asset keep it; only the next Load reads the file again.
  std::erase_if(LoadedTemplates(), [&](auto& each) { return each.first.starts_with(folder); });
}

// Leaves the loaded templates alone, so the same path may be read repeatedly. The path serves for
// the name, for error messages and as the base of relative paths: "ui/Badge.xml" gives the name
// "Badge".
Ref<const VisualTreeAsset> VisualTreeAsset::Read(std::string_view markup, const std::string& path) {
  auto asset = std::make_shared<VisualTreeAsset>();
  asset->_path = path;
  asset->_name = std::filesystem::path(path).stem().string();
  asset->_contentHash = static_cast<int32_t>(std::hash<std::string_view>()(markup));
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
