#pragma once
#include "ui/UIView.h"

namespace Vaziza::Engine {
class MarkupNode;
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
// worlds bring registries of their own, and will name the script of each entry there.
class VisualTreeFactory {
 public:
  VisualTreeFactory(std::vector<VisualElementFactory> entries, std::vector<Ref<VisualTreeFactory>> inherited = {});
  virtual ~VisualTreeFactory() = default;
  static VisualTreeFactory& Instance();

  // By default the template is named like the class. Throws if there is none, or if it has errors.
  Ref<Engine::VisualElement> Instantiate(const Engine::ElementClass& elementClass, std::string_view name = {},
                                         bool bind = true);
  // From a template that need not be registered. The registered one of its name is preferred.
  static Ref<Engine::VisualElement> Instantiate(const Engine::ElementClass& elementClass,
                                                Ref<const Engine::VisualTreeAsset> asset);
  // A view that markup mentions is built from the template of its class, unless it stands in that very template. It is
  // bound before the view around it.
  static Ref<Engine::VisualElement> CreateMentioned(const Engine::ElementClass& elementClass,
                                                    const Engine::MarkupNode& node);

  // An own entry before inherited ones, a later registry before an earlier one.
  virtual std::optional<VisualElementFactory> FindEntry(std::string_view name);
  virtual std::vector<VisualElementFactory> Entries();  // inherited ones first

 private:
  std::vector<VisualElementFactory> _entries;
  std::map<std::string_view, const VisualElementFactory*> _entriesByName;
  std::vector<Ref<VisualTreeFactory>> _inherited;
};

// Of a class that another area brings. None: the program does without it.
Ref<UIView> InstantiateByName(std::string_view name);

// A view that exists once: made when it is first asked for, and anew after it was disposed.
//
//   class UILoading : public UISingletonView<UILoading> { VIEW(UILoading) ... };
//   VIEW_CLASS(UILoading, UIView)
template <class T>
class UISingletonView : public UIView {
 public:
  static const Ref<T>& Instance() {
    if (!s_instance) s_instance = UIView::Instantiate<T>();
    return s_instance;
  }
  static bool HasInstance() { return s_instance != nullptr; }

 protected:
  void OnDispose() override { s_instance = nullptr; }  // call the base's as well

 private:
  inline static Ref<T> s_instance;
};

}  // namespace Vaziza::UI
