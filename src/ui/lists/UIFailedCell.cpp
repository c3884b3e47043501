#include "ui/lists/UIFailedCell.h"

#include "core/Async.h"
#include "core/RichText.h"
#include "core/UncaughtExceptions.h"
#include "core/signals/AppSignals.h"
#include "engine/FrameLoop.h"
#include "l10n/Strings.h"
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
    cell->Schedule([cell, tryAgain] {
      if (cell->IsDisplayed()) Async::RunNextFrameOnMainThread(tryAgain);
    }, {.delay = pause}).Keep();
  };
  // If the servers refused it, the cell says why. A refusal that nobody took in the moment in which it comes is its own.
  const int frame = Engine::FrameLoop::Current().Time().frame;
  const auto isComing = [cell = cell.get(), frame] {
    if (cell->IsDisposed() || cell->IsDisplayed()) return false;
    if (!cell->Parent()) return Engine::FrameLoop::Current().Time().frame == frame;  // a list is about to take it
    const auto* page = cell->GetFirstAncestor<UIView>();
    const Engine::VisualElement* element = cell;
    while (element && element != page && element->IsDisplayed()) element = element->PhysicalParent();
    return page && element == page && page->IsDisplayed();
  };
  const auto take = [cell = cell.get(), isComing](const ServerErrorException& refusal) {
    const auto reason = RichTextUtils::RemoveAllTags(refusal.Message());
    if (reason.empty() || !isComing()) return false;
    cell->Q<UILabel>("_reason")->SetPrelocalizedText(reason);
    return true;
  };
  cell->RegisterCallback<DisplayChangedEvent>([cell = cell.get()](DisplayChangedEvent& event) {
    const auto reason = cell->Q<UILabel>("_reason");
    if (reason && !event.IsDisplayed) reason->SetText(Strings::error);  // the next failure may have another one
  }).Keep();
  cell->SetUserProperty("listening", std::make_shared<std::array<Connection, 3>>(std::array{
                                         Signal::AddListener<Signals::SessionBegin>(hear),
                                         Signal::AddListener<Signals::SessionConnectionRestored>(hear),
                                         UncaughtExceptions::AddHandler<ServerErrorException>(take)}));
  return cell;
}

}  // namespace Vaziza::UI
