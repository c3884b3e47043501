/*
 * Shows content in a dialog over a parent element, with a wallet if one is configured. A press
 * beside it, the back callback and code all end in Close, which disposes of the dialog and then
 * tells whoever opened it. Opening and disposal both send PopupsChanged.
 */
#include "ui/popups/UIAlert.h"

#include "device/Screen.h"
#include "ui/QuickPresses.h"
#include "ui/VisualElementExtensions.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/PopupKeys.h"
#include "ui/popups/TapBeside.h"
#include "ui/rewards/UIWallet.h"

namespace Vaziza::UI {

using Engine::VisualElement;

VIEW_CLASS(UIAlert, UIView)

void UIAlert::Bind() {
  BindPressBeside(*this, OnceSeen([this] {
    if (_closeOnBackgroundClick) Close();
  }));
  BindPress(*_content, [] {}, {.effect = PressEffect::NONE, .sound = false});
}

Ref<UIView> UIAlert::Open(Ref<UIView> content, VisualElement& parent, AlertOpenConfig config,
                          const UICommonNavigation& commonNavigation) {
  Screen::Blur(nullptr, true);
  auto alert = Instantiate<UIAlert>();
  alert->_wallet->SetDisplay(config.WalletConfig != nullptr);
  if (config.WalletConfig) alert->_wallet->Configure(*config.WalletConfig);
  alert->_content->Add(ScrollIfNeeded(std::move(content)));
  alert->_closeOnBackgroundClick = config.CloseOnBackgroundClick;
  alert->_onClosed = std::move(config.OnClosed);
  alert->RegisterBackCallback([dialog = alert.get()] {
    const auto topmost = TopmostDialog(*Screen::Root());  // an error may lie over it
    // False only if the topmost dialog lies outside this one. Otherwise it is true, even for an
    // alert that back may not close.
    if (topmost && !dialog->Contains(topmost.get())) return false;
    if (dialog->_closeOnBackgroundClick) dialog->Close();
    return true;
  });
  parent.Add(alert);
  Signal::Dispatch(PopupsChanged());
  if (commonNavigation.OnOpened) commonNavigation.OnOpened(*alert);
  return alert;
}

void UIAlert::Close(const VisualElement& element) {
  if (auto* alert = element.GetFirstAncestor<UIAlert>()) alert->Close();
}

void UIAlert::Close() {
  // Taken out before Dispose, so that ForgetCallbacks cannot drop it unrun, and a second Close
  // finds nothing to call.
  auto onClosed = std::exchange(_onClosed, nullptr);
  Dispose();
  if (onClosed) onClosed();
}

void UIAlert::OnDispose() { Signal::Dispatch(PopupsChanged()); }

void UIAlert::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  _onClosed = nullptr;
}

}  // namespace Vaziza::UI
