#include "ui/lists/UIFailedCell.h"

#include "core/Async.h"
#include "core/signals/AppSignals.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"

namespace Vaziza::UI {

VIEW_CLASS(UIFailedCell, UIView)

Ref<UIFailedCell> UIFailedCell::Instantiate(std::function<void()> retry) {
  auto cell = UIView::Instantiate<UIFailedCell>();
  BindPress(*cell->_retry, retry);
  // By itself, too, a moment after there is a connection again.
  const auto hear = [cell = cell.get(), tryAgain = WhileThere(*cell, std::move(retry))](auto&) {
    constexpr double pause = 0.5;
    cell->Schedule([cell, tryAgain] {
      if (cell->IsDisplayed()) Async::RunNextFrameOnMainThread(tryAgain);
    }, {.delay = pause}).Keep();
  };
  cell->SetUserProperty("listening", std::make_shared<std::array<Connection, 2>>(std::array{
                                         Signal::AddListener<Signals::SessionBegin>(hear),
                                         Signal::AddListener<Signals::SessionConnectionRestored>(hear)}));
  return cell;
}

}  // namespace Vaziza::UI
