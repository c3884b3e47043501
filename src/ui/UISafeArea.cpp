/*
 * Both views only add a style class after UIView's own set-up; no height is set here.
 */
#include "ui/UISafeArea.h"

namespace Vaziza::UI {

VIEW_CLASS(UISafeAreaTop, UIView)
VIEW_CLASS(UISafeAreaBottom, UIView)

void UISafeAreaTop::OnCreated() {
  UIView::OnCreated();
  AddToClassList("safe-area-top");
}

void UISafeAreaBottom::OnCreated() {
  UIView::OnCreated();
  AddToClassList("safe-area-bottom");
}

}  // namespace Vaziza::UI
