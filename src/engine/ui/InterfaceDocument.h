#pragma once
#include "engine/scene/Node.h"
#include "engine/ui/Panel.h"

namespace Vaziza::Engine {

// Shows elements through a panel for as long as the component is active. Documents with the same settings share a
// panel.
class InterfaceDocument final : public Component {
 public:
  const Ref<PanelSettings>& Settings() const { return _settings; }
  void SetSettings(Ref<PanelSettings> settings);
  int SortingOrder() const { return _sortingOrder; }  // among the documents of a panel
  void SetSortingOrder(int order);
  const Ref<VisualElement>& RootVisualElement() const { return _root; }  // none while inactive or without settings

 protected:
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  void Show();
  void Hide();

  Ref<PanelSettings> _settings;
  Ref<Panel> _panel;
  Ref<VisualElement> _root;
  int _sortingOrder = 0;
};

}  // namespace Vaziza::Engine
