/*
 * Builds element trees from XML templates found by class name. ViewTemplate objects fill a table
 * of markup paths; the program's registry looks a name up there and loads the asset, and
 * VisualElementFactory clones it and takes out the element of the wanted class. Creating that
 * registry also installs the factories for views and texts that markup mentions, so
 * CreateMentioned comes back to the registry while a template is being cloned, and nested views
 * are built recursively.
 */
#include "ui/VisualTreeFactory.h"

#include "base/Resources.h"
#include "engine/ui/Markup.h"
#include "engine/ui/StyleSheet.h"
#include "engine/ui/TextElement.h"
#include "ui/UIView.h"
#include "ui/texts/TextDirection.h"

namespace Vaziza::UI {

using Engine::ElementClass;
using Engine::MarkupNode;
using Engine::VisualElement;

namespace {

// Made on first use, so a ViewTemplate constructed during the static initialization of another
// source file finds it ready. It is never deleted, so code that runs at exit does not meet a
// destroyed map. The keys are only views: the class names must outlive the table.
auto& TemplatePaths() {
  static auto* paths = new std::map<std::string_view, std::string>;
  return *paths;
}

// The program's own templates. Reading one does not happen before it is asked for.
class ProgramViews final : public VisualTreeFactory {
 public:
  ProgramViews() : VisualTreeFactory({}) {}

  std::optional<VisualElementFactory> FindEntry(std::string_view name) override {
    auto path = TemplatePaths().find(name);
    if (path == TemplatePaths().end()) return std::nullopt;
    // The key is the table's own, not the caller's name, which may be gone after this call. A name
    // without markup is remembered too, and counts as not found.
    auto [found, isNew] = _hasMarkup.try_emplace(path->first, false);  // there are no new files while the program runs
    if (isNew) found->second = HasResource(path->second);
    if (!found->second) return std::nullopt;
    return VisualElementFactory{Engine::VisualTreeAsset::Load(path->second), {}};
  }
  std::vector<VisualElementFactory> Entries() override {
    std::vector<VisualElementFactory> entries;
    for (auto& [name, path] : TemplatePaths()) {
      if (auto entry = FindEntry(name)) entries.push_back(*entry);
    }
    return entries;
  }

 private:
  std::unordered_map<std::string_view, bool> _hasMarkup;
};

// Worlds may write from right to left on plain elements. The client's own labels see to it themselves.
Ref<VisualElement> CreateText(const ElementClass& elementClass, const MarkupNode& node) {
  using Engine::TextElement;
  auto element = elementClass.Create();
  node.ApplyTo(*element);
  // Compared by address, so a class derived from one of these three does not match.
  const std::array plain{&TextElement::StaticClass(), &Engine::Label::StaticClass(), &Engine::Button::StaticClass()};
  if (node.asset && IsOutside(node.asset->Path()) && std::ranges::find(plain, &elementClass) != plain.end()) {
    auto& text = static_cast<TextElement&>(*element);
    ShowText(text, text.Text());
  }
  return element;
}

}  // namespace

ViewTemplate::ViewTemplate(std::string_view className, std::string_view sourceFile) {
  // "/home/me/src/ui/pages/UIFoo.cpp" with class UIFoo is cut to "src/ui/pages/" and gives
  // "src/ui/pages/UIFoo.xml". A file name without any slash leaves an empty directory, since npos
  // + 1 is 0.
  size_t begin = sourceFile.rfind("/src/");
  std::string path(sourceFile.substr(begin == sourceFile.npos ? 0 : begin + 1));
  path.resize(path.rfind('/') + 1);
  TemplatePaths()[className] = fmt::format("{}{}.xml", path, className);
}

Ref<VisualElement> VisualElementFactory::Instantiate(const ElementClass& elementClass, bool bind) const {
  if (Asset->ImportedWithErrors()) {
    auto text = fmt::format("{}.xml cannot be instantiated because it had errors while importing", Asset->Name());
    for (auto& error : Asset->Errors()) text += "\n" + error.ToString();
    throw Error(text);
  }
  auto container = Engine::Make<VisualElement>();
  Asset->CloneTree(container);
  std::function<Ref<VisualElement>(const Ref<VisualElement>&)> find = [&](const auto& element) -> Ref<VisualElement> {
    // Depth first, the element before its children: of two nested matches the outer one is taken.
    if (element->Class().Is(elementClass)) return element;
    for (auto& child : element->Children()) {
      if (auto found = find(child)) return found;
    }
    return nullptr;
  };
  // Only the first root of the template is searched. An empty template ends in the same error as
  // one without the class.
  auto element = container->ChildCount() ? find(container->ElementAt(0)) : nullptr;
  if (!element) throw Error(fmt::format("{} contains no {}", Asset->Path(), elementClass.Name()));
  element->RemoveFromHierarchy();
  // The template's sheets hang on the container, which is dropped here, so they move to the
  // element. The factory's own come after them.
  for (auto& sheet : container->StyleSheets()) element->AddStyleSheet(sheet);
  for (auto& sheet : Styles) element->AddStyleSheet(sheet);
  if (bind) UIView::BindHierarchy(element.get());
  return element;
}

Ref<VisualElement> VisualTreeFactory::CreateMentioned(const ElementClass& elementClass, const MarkupNode& node) {
  auto& views = Instance();
  // The root of UIFoo.xml is a UIFoo itself. Building that one from its template again would never
  // end.
  const bool isOwnTemplate = node.asset && node.asset->Name() == elementClass.Name();
  if (&elementClass == &UIView::StaticClass() || isOwnTemplate || !views.FindEntry(elementClass.Name())) {
    auto element = elementClass.Create();
    node.ApplyTo(*element);
    return element;
  }
  // Not bound yet: the attributes of the node must be in place before Bind runs.
  auto element = views.Instantiate(elementClass, {}, false);
  node.ApplyTo(*element);
  UIView::BindHierarchy(element.get());
  return element;
}

VisualTreeFactory::VisualTreeFactory(std::vector<VisualElementFactory> entries,
                                     std::vector<Ref<VisualTreeFactory>> inherited)
    : _entries(std::move(entries)), _inherited(std::move(inherited)) {
  // The map points into _entries, so that vector must not change after this. Of two entries with
  // one name the later is found, though Entries returns both.
  for (auto& entry : _entries) {
    if (entry.Asset) _entriesByName[entry.Asset->Name()] = &entry;
  }
}

VisualTreeFactory& VisualTreeFactory::Instance() {
  // The factories are set once, together with the registry. Markup cloned before the first call of
  // Instance would not pass through them.
  static auto* views = [] {
    UIView::StaticClass().SetFactory(CreateMentioned);
    Engine::TextElement::StaticClass().SetFactory(CreateText);
    return new ProgramViews;
  }();
  return *views;
}

std::optional<VisualElementFactory> VisualTreeFactory::FindEntry(std::string_view name) {
  if (auto own = _entriesByName.find(name); own != _entriesByName.end()) return *own->second;
  for (size_t i = _inherited.size(); i-- > 0;) {
    if (auto entry = _inherited[i]->FindEntry(name)) return entry;
  }
  return std::nullopt;
}

std::vector<VisualElementFactory> VisualTreeFactory::Entries() {
  std::vector<VisualElementFactory> entries;
  // Duplicates stay in. Whoever fills a map from this list and lets later entries overwrite
  // earlier ones ends up with the same winners as FindEntry.
  for (auto& registry : _inherited) std::ranges::copy(registry->Entries(), std::back_inserter(entries));
  std::ranges::copy(_entries, std::back_inserter(entries));
  return entries;
}

Ref<VisualElement> VisualTreeFactory::Instantiate(const ElementClass& elementClass,
                                                  Ref<const Engine::VisualTreeAsset> asset) {
  if (auto registered = Instance().FindEntry(asset->Name())) return registered->Instantiate(elementClass);
  return VisualElementFactory{std::move(asset), {}}.Instantiate(elementClass);
}

Ref<VisualElement> VisualTreeFactory::Instantiate(const ElementClass& elementClass, std::string_view name, bool bind) {
  if (name.empty()) name = elementClass.Name();
  auto entry = FindEntry(name);
  if (!entry) throw Error(fmt::format("Missing factory for '{}'", name));
  return entry->Instantiate(elementClass, bind);
}

Ref<UIView> InstantiateByName(std::string_view name) {
  // An unknown class gives null, and so does one that is no UIView. A known class without a
  // template still throws.
  const auto* found = ElementClass::Find(name);
  return found ? std::dynamic_pointer_cast<UIView>(VisualTreeFactory::Instance().Instantiate(*found)) : nullptr;
}

}  // namespace Vaziza::UI
