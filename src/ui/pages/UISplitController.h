#pragma once
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UINavigationController;

// A page with details beside it, where there is room; elsewhere they are pages of their own.
class UISplitController : public UINavigationView {
  VIEW(UISplitController)

 public:
  static Ref<UISplitController> Instantiate(Ref<VisualElement> mainView, Ref<VisualElement> detailView = nullptr);
  static UISplitController* Get(const VisualElement& element) { return element.GetFirstAncestor<UISplitController>(); }

  void SetMainView(Ref<VisualElement> view) { _mainContainer->Add(std::move(view)); }
  void SetDetailView(Ref<VisualElement> view);  // disposes the one before; none: the empty state
  void ClearDetailView() { SetDetailView(nullptr); }
  bool IsShowingDetail() const;
  UINavigationController* MainNavigation() const;    // none: the main view is a single page
  UINavigationController* DetailNavigation() const;  // none: the detail has none, or there is no detail
  // Beside the main view, or pushed over the parent view.
  void OpenDetailView(const Ref<UIView>& view, const VisualElement& parentView, bool createNavController);

  const Ref<VisualElement>& EmptyStateView() const { return _emptyStateView; }
  void SetEmptyStateView(Ref<VisualElement> view);

  void Reset() override;

 protected:
  void OnCreated() override;
  void OnDispose() override;

 private:
  BIND(VisualElement, _mainContainer);
  BIND(VisualElement, _detailContainer);
  Ref<VisualElement> _emptyStateView;
};

}  // namespace Vaziza::UI
