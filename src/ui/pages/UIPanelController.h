#pragma once
#include "commands/UICommonNavigation.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIButton;
class UINavigationController;

// The frame of wide screens: a main panel with a stack of pages, and details that open beside it.
class UIPanelController : public UIView {
  VIEW(UIPanelController)

 public:
  static UIPanelController* PanelController(const Engine::VisualElement& element);  // the one around it
  static bool IsInPanelControllerDetails(const Engine::VisualElement& element);     // directly
  static void Close(const Engine::VisualElement& element);  // hides the details of the one around it, tells nobody

  UINavigationController* NavigationController() const;
  void SetMainPanel(Ref<UIView> view);
  void Push(Ref<UIView> view, UICommonNavigation commonNavigation = {});

  // Replaces the details that are there. The action runs when the user closes them.
  void ShowDetails(Ref<UIView> view, std::function<void()> onClose = {},
                   const UICommonNavigation& commonNavigation = {});
  void HideDetails();

  void ForgetCallbacks() override;

 protected:
  void Bind() override;

 private:
  BIND(Engine::VisualElement, _mainPanel);
  BIND(Engine::VisualElement, _detailsPanel);
  BIND(Engine::VisualElement, _detailsPanelContent);
  BIND(UIButton, _detailsCloseButton);
  std::function<void()> _onDetailsClose;
};

}  // namespace Vaziza::UI
