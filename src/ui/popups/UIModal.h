#pragma once
#include "ui/popups/UIPopup.h"

namespace Vaziza::UI {

struct ModalOpenConfig {
  bool InVirtualWorld = false;  // it is closed with the world
  bool ShowCloseButton = false;
  bool CloseOnBackgroundClick = true;
  bool IsWide = false;
  UIPopup::ShouldCloseDelegate ShouldClose{};
};

// A popup of wide screens. It comes and goes without animation.
class UIModal : public UIView {
  VIEW(UIModal)

 public:
  static Ref<UIView> Open(Ref<UIView> content, Engine::VisualElement& parent, ModalOpenConfig config,
                   const UICommonNavigation& commonNavigation = {});
  static void Close(const Engine::VisualElement& element);  // the one around it
  static bool IsInModal(const Engine::VisualElement& element) { return element.GetFirstAncestor<UIModal>() != nullptr; }

  bool SetWide(bool wide);  // for pages that are drawn for the whole window; says whether that has changed anything

  bool InVirtualWorld = false;
  void ForgetCallbacks() override;

 protected:
  void OnDispose() override;

 private:
  void Close();

  BIND(Engine::VisualElement, _content);
  BIND(Engine::VisualElement, _background);
  UIPopup::ShouldCloseDelegate _shouldClose;
  bool _isAlwaysWide = false;
  Connection _goingBack;
};

}  // namespace Vaziza::UI
