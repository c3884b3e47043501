/*
 * Remembers the picker bound last through a weak reference; an older one that is disposed later
 * leaves the newer one registered.
 */
#include "ui/fields/UIActionPicker.h"

namespace Vaziza::UI {

VIEW_CLASS(UIActionPicker, UIView)

void UIActionPicker::Bind() { s_instance = std::static_pointer_cast<UIActionPicker>(Share()); }

void UIActionPicker::OnDispose() {
  if (Instance().get() == this) s_instance.reset();
  UIView::OnDispose();
}

void UIActionPicker::Reset() { _actions->Clear(); }
void UIActionPicker::Close() { SetDisplay(false); }

}  // namespace Vaziza::UI
