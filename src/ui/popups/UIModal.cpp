/*
 * Puts a view into a frame over a parent, and decides what a background tap, the back key and a
 * Close from inside do. The first two deal with the pages inside before they close the modal.
 * These ways of closing meet in the private Close, where the ShouldClose delegate can hold them
 * up.
 */
#include "ui/popups/UIModal.h"

#include "device/Screen.h"
#include "device/gestures/Gestures.h"
#include "ui/QuickPresses.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/pages/UINavigationController.h"
#include "ui/pages/UINavigationView.h"
#include "ui/pages/UnsavedChanges.h"
#include "ui/popups/PopupKeys.h"

namespace Vaziza::UI {

using Engine::VisualElement;

VIEW_CLASS(UIModal, UIView)

Ref<UIView> UIModal::Open(Ref<UIView> content, VisualElement& parent, ModalOpenConfig config,
                          const UICommonNavigation& commonNavigation) {
  Screen::Blur(nullptr, true);
  auto modal = Instantiate<UIModal>();
  if (config.CloseOnBackgroundClick) {
    RegisterGesture(*modal->_background, std::make_shared<TapGesture>());
    auto close = [modal = modal.get()] {
      const auto pages = modal->_content->Q<UINavigationController>();  // one of them may ask first
      if (!pages || (GoToFirstPage(*pages) && !pages->GoBack())) modal->Close();
    };
    modal->_background->RegisterCallback<TapEvent>(OnceSeen(std::move(close))).Keep();
  }
  auto goBack = [modal = modal.get(), canClose = config.CloseOnBackgroundClick] {
    const auto topmost = TopmostDialog(*Screen::Root());  // an error may lie over it
    if (topmost && !modal->Contains(topmost.get())) return false;
    // When there is no page to return to and the modal may not be closed, the key still counts as
    // answered.
    if (!GoToPageBefore(*modal) && canClose) modal->Close();
    return true;
  };
  modal->_goingBack = AnswerBackKey(*modal, std::move(goBack));
  modal->_content->Add(content);
  // SetWide reports a change, so a modal that is made wide here keeps _isAlwaysWide and refuses
  // later calls. With IsWide false nothing changes, and pages may still switch the width.
  modal->_isAlwaysWide = modal->SetWide(config.IsWide);
  modal->InVirtualWorld = config.InVirtualWorld;
  modal->_shouldClose = std::move(config.ShouldClose);
  if (config.ShowCloseButton) {
    // The page is looked up below _content, so the content has to be added before this.
    if (auto page = modal->_content->Q<UINavigationView>()) page->NavigationItem().ShowCloseButtonOnBottom = true;
  }
  parent.Add(modal);
  Signal::Dispatch(PopupsChanged());
  if (commonNavigation.OnOpened) commonNavigation.OnOpened(*modal);
  return modal;
}

bool UIModal::SetWide(bool wide) {
  if (_isAlwaysWide || ClassListContains("modal--wide") == wide) return false;
  EnableInClassList("modal--wide", wide);
  return true;
}

void UIModal::Close(const VisualElement& element) {
  if (auto* modal = element.GetFirstAncestor<UIModal>()) modal->Close();
}

void UIModal::Close() {
  // The copy keeps the delegate alive while it runs, even if ForgetCallbacks clears the member
  // meanwhile.
  auto shouldClose = _shouldClose;
  if (!shouldClose) return Dispose();
  shouldClose(WhileThere(*this, [this](bool close) {
    if (close) Dispose();
  }));
}

void UIModal::OnDispose() { Signal::Dispatch(PopupsChanged()); }

void UIModal::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  _goingBack.Close();
  _shouldClose = nullptr;
}

}  // namespace Vaziza::UI
