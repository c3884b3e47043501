/*
 * Covers an element, or the whole screen, with a spinner while work goes on. The functions that
 * show it return a Connection, and closing that removes and disposes the overlay. ShowIn does this
 * for all of them, be it at once, after a second or with a cancel button.
 */
#include "ui/lists/UILoadingCell.h"

#include "device/Screen.h"
#include "engine/ui/StyleSheet.h"
#include "l10n/strings/ui/lists.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/LoadingIndicator.h"
#include "ui/images/UIProgressBar.h"

namespace Vaziza::UI {

namespace {

// Above what takes all other input.
class UICancellableLoading final : public UILoadingCell {
  ELEMENT(UICancellableLoading)

 public:
  int SortOrder() const override { return std::numeric_limits<int>::max(); }
};

Connection ShowIn(Engine::VisualElement& place, Ref<UILoadingCell> overlay) {
  place.Add(overlay);
  place.AddToClassList("waiting");
  // The place is held weakly, as it may be gone before the Connection is closed; the overlay is
  // owned here and removed in either case.
  return Connection([overlay = std::move(overlay), weak = Weak<Engine::VisualElement>(place.Share())] {
    if (const auto place = weak.lock()) place->RemoveFromClassList("waiting");
    overlay->RemoveFromHierarchy();
    UIView::DisposeElement(*overlay);
  });
}

}  // namespace

VIEW_CLASS(UILoadingCell, UIView)
ELEMENT_CLASS(UICancellableLoading, UILoadingCell)

void UILoadingCell::OnCreated() {
  AddStyleSheet(Engine::StyleSheet::Load("src/ui/lists/UILoadingCell.css"));
  AddToClassList("loading-cell");
  Add(Engine::Make<LoadingIndicator>());
}

Ref<UILoadingCell> UILoadingCell::Create() {
  auto cell = Engine::Make<UILoadingCell>();
  BindHierarchy(cell.get());
  return cell;
}

Ref<UILoadingCell> UILoadingCell::LoadingOverlay() {
  auto cell = Create();
  cell->AddToClassList("overlay");
  return cell;
}

Connection ShowLoading(Engine::VisualElement& over, const Ref<UIProgressBar>& progress) {
  const auto overlay = UILoadingCell::LoadingOverlay();
  if (progress) overlay->Add(progress);
  return ShowIn(over, overlay);
}

Connection ShowLoadingSoon(Engine::VisualElement& over) {
  struct Wait {
    Connection shown, patience;
  };
  const auto wait = std::make_shared<Wait>();
  // Holds wait weakly, since wait keeps the Connection of this scheduled function and the two
  // would otherwise own each other.
  auto show = [&over, weak = std::weak_ptr(wait)] {
    const auto overlay = UILoadingCell::LoadingOverlay();
    // Children are picked apart from their parent, so both must ignore input for what lies beneath
    // to get it.
    overlay->SetPicking(Engine::PickingMode::Ignore);
    for (auto& child : overlay->Children()) child->SetPicking(Engine::PickingMode::Ignore);
    if (const auto wait = weak.lock()) wait->shown = ShowIn(over, overlay);
  };
  wait->patience = over.Schedule(std::move(show), {.delay = 1});
  // Closed within the second, patience keeps the overlay from coming; closed later, shown takes it
  // away.
  return Connection([wait] {
    wait->patience.Close();
    wait->shown.Close();
  });
}

Connection ShowLoading(std::function<void()> cancel, const Ref<UIProgressBar>& progress) {
  const auto screen = Screen::Root();
  // Without a screen nothing is shown, and cancel is not called.
  if (!screen) return {};
  const auto overlay = Engine::Make<UICancellableLoading>();
  overlay->AddToClassList("overlay");
  overlay->AddToClassList("loading-cell--cancellable");
  if (progress) overlay->Add(progress);
  auto button = Engine::Make<UIButton>(Strings::cancel);
  // Not moved yet, because the back callback below needs cancel too. Neither of them removes the
  // overlay by itself; the Connection does.
  BindPress(*button, cancel);
  overlay->Add(button);
  UIView::BindHierarchy(overlay.get());
  overlay->RegisterBackCallback([cancel = std::move(cancel)] {
    cancel();
    return true;
  });
  return ShowIn(*screen, overlay);
}

}  // namespace Vaziza::UI
