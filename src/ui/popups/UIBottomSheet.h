#pragma once
#include "commands/PopupConfig.h"
#include "core/tween/Tween.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIBottomDrawer;
class UINavigationController;
class UIPopup;

// Holds a view in a drawer that the user drags up and down; when it is all the way down, the popup around it closes.
class UIBottomSheet : public UIView {
  VIEW(UIBottomSheet)

 public:
  static Ref<UIBottomSheet> From(Ref<UIView> view, const BottomSheetConfig& config);
  static Ref<UIView> PutIn(Ref<UIView> view, const PopupConfig& config);  // one, if the popup wants it
  void SetUp(const BottomSheetConfig& config);

  static UIBottomDrawer* TryGetDrawer(const UIView& view);  // that the view lies in; none if there is none
  // Elements over the sheet around a view, which stay where they are while it moves. False if there is no sheet.
  static bool TryAddFloatingView(const UIView& view, Ref<Engine::VisualElement> element);
  static bool TryAddFloatingTopView(const UIView& view, Ref<Engine::VisualElement> element);

  bool IsFullScreen() const { return _config.IsFullScreen; }
  UINavigationController* Stack() const { return _stack.get(); }  // none unless it was set up with one
  UIPopup* Popup() const;                                         // the one around it
  void Come();  // to where it stands at first; also after the popup has refused to close
  void DragToDismissBegan();
  void DragToDismissCancelled();

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnWillDispose() override;

 private:
  void AddStack(Ref<UIView> page);
  void OnCollapse();
  void OnTranslationChange(float translation);
  void OnStay();
  void FadeFloatingViews(float translation);

  BIND(UIBottomDrawer, _drawer);
  BIND(Engine::VisualElement, _contentContainer);
  BIND(Engine::VisualElement, _floatingContainer);
  BIND(Engine::VisualElement, _floatingTopContainer);
  Ref<UINavigationController> _stack;
  BottomSheetConfig _config;
  std::vector<Connection> _drawerEvents;
  Tween _fading;
  std::optional<bool> _wasPanel;  // lying, when it came; none until then
  bool _isCollapsing = false, _areFloatingViewsShown = true;
  float _lastTranslation = std::numeric_limits<float>::max();
};

}  // namespace Vaziza::UI
