#pragma once
#include "engine/ui/VisualElement.h"

namespace Vaziza::Engine {
class VisualTreeAsset;
}

namespace Vaziza::UI {

// One template that views are made from, and what their roots get besides.
struct VisualElementFactory {
  Ref<const Engine::VisualTreeAsset> Asset;
  std::vector<Ref<Engine::StyleSheet>> Styles;

  // The first element of that class in the template, without what is around it.
  Ref<Engine::VisualElement> Instantiate(const Engine::ElementClass& elementClass, bool bind = true) const;
};

// Finds templates by name. The program's own registry knows the markup that stands beside the sources of view classes;
// worlds bring registries of their own.
class VisualTreeFactory {
 public:
  VisualTreeFactory(std::vector<VisualElementFactory> entries, std::vector<Ref<VisualTreeFactory>> inherited = {});
  virtual ~VisualTreeFactory() = default;
  static VisualTreeFactory& Instance();

  // By default the template is named like the class. Throws if there is none, or if it has errors.
  Ref<Engine::VisualElement> Instantiate(const Engine::ElementClass& elementClass, std::string_view name = {},
                                         bool bind = true);
  virtual std::optional<VisualElementFactory> FindEntry(std::string_view name);
  virtual std::vector<VisualElementFactory> Entries();  // inherited ones first

 private:
  std::vector<VisualElementFactory> _entries;
  std::vector<Ref<VisualTreeFactory>> _inherited;
};

}  // namespace Vaziza::UI
