/*
 * Declares a dialog that Open fills and attaches to a parent, and that code anywhere inside the
 * content can close by looking up its ancestors.
 */
#pragma once
#include "ui/popups/UIPopup.h"

namespace Vaziza::UI {

struct AlertOpenConfig {
  bool CloseOnBackgroundClick = true;
  // Run by Close, after the alert is disposed of.
  UIPopup::OnClosedDelegate OnClosed{};
  // Null hides the wallet.
  Ref<const Vaziza::UI::WalletConfig> WalletConfig{};
};

// A dialog of wide screens.
class UIAlert : public UIView {
  VIEW(UIAlert)

 public:
  static Ref<UIView> Open(Ref<UIView> content, Engine::VisualElement& parent, AlertOpenConfig config,
                          const UICommonNavigation& commonNavigation = {});
  static void Close(const Engine::VisualElement& element);  // the one around it
  static bool IsInAlert(const Engine::VisualElement& element) { return element.GetFirstAncestor<UIAlert>() != nullptr; }
  void Close();

  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  BIND(Engine::VisualElement, _content);
  BIND(UIWallet, _wallet);
  UIPopup::OnClosedDelegate _onClosed;
  // Open copies it from the config; it governs presses beside the alert and back alike.
  bool _closeOnBackgroundClick = false;
};

}  // namespace Vaziza::UI
