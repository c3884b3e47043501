/*
 * UIEventPopup lays content over a parent that is displayed just while the popup is open. A press
 * on back asks the content first, if it is an IEventPopup, and Close hides the parent, disposes
 * the popup and then reports.
 */
#include "ui/popups/UIEventPopup.h"

#include "ui/KeyboardFocus.h"
#include "ui/VisualElementExtensions.h"

namespace Vaziza::UI {

using Engine::VisualElement;

VIEW_CLASS(UIEventPopup, UIView)

void UIEventPopup::Open(Ref<UIView> content, VisualElement& parent, std::function<void()> onClosed) {
  auto popup = Engine::Make<UIEventPopup>();
  popup->Style().SetFlexGrow(1);
  popup->_onClosed = std::move(onClosed);
  // Bare pointers: the popup holds this callback, and a Ref in it would keep the popup alive.
  popup->RegisterBackCallback([popup = popup.get(), content = content.get()] {
    const auto* asked = dynamic_cast<const IEventPopup*>(content);
    if (!asked || asked->CanDismiss()) popup->Close();
    return true;
  });
  popup->Add(std::move(content));
  BindHierarchy(popup.get());
  popup->SetPicking(Engine::PickingMode::Ignore);  // what isn't taken by the content closes it
  parent.SetDisplay(true);
  parent.Add(popup);
  LeadKeysInto(*popup);
}

void UIEventPopup::Close(const VisualElement& element) {
  if (auto* popup = element.GetFirstAncestor<UIEventPopup>()) popup->Close();
}

void UIEventPopup::Close() {
  // Taken out first, so that it outlives Dispose and a second Close finds nothing to call.
  auto onClosed = std::exchange(_onClosed, nullptr);
  if (auto* parent = Parent()) parent->SetDisplay(false);
  Dispose();
  if (onClosed) onClosed();
}

void UIEventPopup::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  _onClosed = nullptr;
}

}  // namespace Vaziza::UI
