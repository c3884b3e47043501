/*
 * Fills a page with a heading, the user concerned and a line for each reason. Instantiate builds
 * everything from the options, and a press on a line hands the page to that reason's OnChosen,
 * which decides what follows, often through Push.
 */
#include "screens/safety/UIReasons.h"

#include "social/User.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/lists/UIScrollView.h"
#include "ui/pages/UINavigationController.h"
#include "ui/popups/UIBottomDrawerExtensions.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIReasons, UINavigationView)
VIEW_CLASS(UIReasonCell, UIView)

void UIReasonCell::BindReason(const UIReasons::Reason& reason) {
  _titleLabel->SetPrelocalizedText(reason.Title);
  _subtitleLabel->SetPrelocalizedText(reason.Subtitle);
  _subtitleLabel->SetDisplay(!reason.Subtitle.empty());
}

Ref<UIReasons> UIReasons::Instantiate(const Options& options) {
  auto page = UIView::Instantiate<UIReasons>();
  page->NavigationItem().SetTitle(options.Title);
  // Without a user the whole row goes, not only its picture and name.
  page->_who->SetDisplay(options.About != nullptr);
  if (options.About) {
    page->_thumbnail->Load(options.About);
    page->_displayName->SetEmojiPrelocalizedText(options.About->Name);
  }
  page->_heading->SetDisplay(!options.Heading.empty());
  page->_heading->SetPrelocalizedText(options.Heading);
  for (auto& reason : options.Reasons) {
    auto cell = UIView::Instantiate<UIReasonCell>();
    cell->BindReason(reason);
    // A plain pointer, because the page holds the cell and the cell holds this callback: a Ref
    // would close a circle and keep the page alive.
    BindPress(*cell, [page = page.get(), choose = reason.OnChosen] { choose(*page); });
    page->_reasons->Add(cell);
  }
  return page;
}

void UIReasons::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  // Tied to the display, so the drawer is set up anew each time the page appears.
  WhileDisplayed(UseDrawer(*this, {.ScrollView = _scroll.Get()}));
}

void UIReasons::Push(Ref<UIView> page) {
  if (auto* controller = UINavigationController::Get(this)) controller->Push(std::move(page));
}

}  // namespace Vaziza::UI
