#include "ui/lists/UIFailedCell.h"

#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"

namespace Vaziza::UI {

VIEW_CLASS(UIFailedCell, UIView)

Ref<UIFailedCell> UIFailedCell::Instantiate(std::function<void()> retry) {
  auto cell = UIView::Instantiate<UIFailedCell>();
  BindPress(*cell->_retry, std::move(retry));
  return cell;
}

}  // namespace Vaziza::UI
