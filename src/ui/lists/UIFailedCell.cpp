/*
 * Fills the place of failed content with a reason and a way to load again. A page wraps its
 * loading in Explaining; if that throws, Explain finds the cell and has Say write the reason into
 * it. The button calls retry directly, while a new session or a restored connection does so after
 * a pause.
 */
#include "ui/lists/UIFailedCell.h"

#include "core/Async.h"
#include "core/RichText.h"
#include "core/signals/AppSignals.h"
#include "l10n/strings/ui/lists.h"
#include "net/NetworkExceptions.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIFailedCell, UIView)

Ref<UIFailedCell> UIFailedCell::Instantiate(std::function<void()> retry) {
  auto cell = UIView::Instantiate<UIFailedCell>();
  BindPress(*cell->_retry, retry);
  // By itself, too, a moment after there is a connection again.
  const auto hear = [cell = cell.get(), tryAgain = WhileThere(*cell, std::move(retry))](auto&) {
    constexpr double pause = 0.5;
    // Whether the cell is displayed is asked when the half second is over, so one hidden meanwhile
    // tries nothing.
    cell->Schedule([cell, tryAgain] {
      if (cell->IsDisplayed()) Async::RunNextFrameOnMainThread(tryAgain);
    }, {.delay = pause}).Keep();
  };
  cell->_listening.push_back(Signal::AddListener<Signals::SessionBegin>(hear));
  cell->_listening.push_back(Signal::AddListener<Signals::SessionConnectionRestored>(hear));
  return cell;
}

bool UIFailedCell::Say(const std::exception_ptr& error) {
  const auto* refusal = ErrorAs<ServerErrorException>(error);
  const auto reason = refusal ? RichTextUtils::RemoveAllTags(refusal->Message()) : "";
  if (reason.empty()) _reason->SetText(Strings::error);
  else _reason->SetPrelocalizedText(reason);
  return !reason.empty();
}

Task<> UIFailedCell::Explain(Ref<VisualElement> place, Task<> load, bool isAwaited) {
  try {
    co_await std::move(load);
  } catch (...) {
    const auto error = std::current_exception();
    const auto itself = std::dynamic_pointer_cast<UIFailedCell>(place);
    const auto cell = itself ? itself : place->Q<UIFailedCell>();
    // Say comes first, so its text is set even if the error goes on to the caller. A missing
    // answer has no words of its own, yet ends here under the general text.
    if (!cell || (!cell->Say(error) && !ErrorAs<NoAnswerException>(error))) throw;
    // The page decides at the very end of its work whether anything is missing.
    Async::RunNextFrameOnMainThread([place, cell, error, isAwaited] {
      if (isAwaited && !cell->IsDisposed() && !place->IsDisplayed()) ReportError(error);
    });
  }
}

}  // namespace Vaziza::UI
