#include "ui/lists/UILoadingCell.h"

#include "engine/ui/StyleSheet.h"
#include "ui/images/LoadingIndicator.h"
#include "ui/images/UIProgressBar.h"

namespace Vaziza::UI {

VIEW_CLASS(UILoadingCell, UIView)

void UILoadingCell::OnCreated() {
  AddStyleSheet(Engine::StyleSheet::Load("src/ui/lists/UILoadingCell.css"));
  AddToClassList("loading-cell");
  Add(Engine::Make<LoadingIndicator>());
}

Ref<UILoadingCell> UILoadingCell::Create() {
  auto cell = Engine::Make<UILoadingCell>();
  BindHierarchy(cell.get());
  return cell;
}

Ref<UILoadingCell> UILoadingCell::LoadingOverlay() {
  auto cell = Create();
  cell->AddToClassList("overlay");
  return cell;
}

Connection ShowLoading(Engine::VisualElement& over, const Ref<UIProgressBar>& progress) {
  const auto overlay = UILoadingCell::LoadingOverlay();
  if (progress) overlay->Add(progress);
  over.Add(overlay);
  return Connection([overlay] {
    overlay->RemoveFromHierarchy();
    UIView::DisposeElement(*overlay);
  });
}

}  // namespace Vaziza::UI
