/*
 * Pairs a page view with a row of tabs made from the same provider. A press on a tab only sets the
 * page; the page view's change event then marks the tab, scrolls to it and is replaced by an event
 * sent from this view. Whenever the provider or its pages change, the tabs are built anew. The tab
 * titles at the end show a count or a dot for what is unseen.
 */
#include "ui/pages/UITabPageView.h"

#include "device/DeviceUtility.h"
#include "device/Screen.h"
#include "l10n/NumberText.h"
#include "ui/VisualElementExtensions.h"
#include "ui/lists/UIScrollView.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UITabPageView, UIView, {"interactable", &UITabPageView::SetIsInteractable},
           {"animated", &UITabPageView::SetIsAnimated})
VIEW_CLASS(UITabPageTitleView, UIView)

void UITabPageView::Bind() {
  _pageView->RegisterCallback<PageChanged>([this](PageChanged& event) { OnPageChanged(event); }).Keep();
  _scrollView->ContentViewport()->RegisterCallback<Engine::GeometryChangedEvent>([this] {  // the window is another one
    const int page = PageIndex();
    // There may be no page yet, or fewer tabs than pages while updates are under way.
    if (page < 0 || page >= _tabs->ChildCount()) return;
    _scrollView->ScrollToOffset(0);
    _scrollView->ScrollTo(*_tabs->ElementAt(page));
  }).Keep();
}

void UITabPageView::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  // Puts the value from markup back, which ends what SetInteractable has set in the meantime.
  _pageView->SetInteractable(_isInteractable);
}

bool UITabPageView::IsAnimated() const {
  // Portrait animates on any device, landscape just on tablets.
  return _isAnimated && (!Screen::IsLandscape() || DeviceUtility::IsTablet());
}

void UITabPageView::SetProvider(UITabPageViewProvider* provider) {
  if (provider == _provider) return;
  _provider = provider;
  _pageView->SetProvider(provider);
  RebuildTabs();
}

void UITabPageView::PerformUpdates(const std::function<void()>& updates) {
  // Runs when it goes out of scope, so the tabs are built after the updates, from the new page
  // count.
  const Connection rebuild([this] { RebuildTabs(); });
  _pageView->PerformUpdates(updates);
}

// Providers may keep their tabs, and give the same ones again.
void UITabPageView::RebuildTabs() {
  // These references keep the old tabs alive through Clear, until it is known which of them are
  // used again.
  const std::vector before(_tabs->Children().begin(), _tabs->Children().end());
  _tabs->Clear();
  // Without a provider the loop does not run, and the row stays empty.
  for (int i = 0; _provider && i < _pageView->PageCount(); ++i) {
    auto tab = _provider->TabForPage(i);
    if (!tab) tab = UILabel::PreLocalized(_provider->TabTitleForPage(i));
    tab->AddToClassList("tab-page-view__tab");
    if (tab->Name().empty()) tab->SetName(fmt::format("_tab{}", i));
    tab->SetCheckedPseudoState(i == PageIndex());
    BindPress(*tab, [this, i] { SetPage(i); });
    _tabs->Add(std::move(tab));
  }
  for (auto& tab : before) {
    // A tab that the provider gave again has a parent by now; the others are of no more use.
    if (!tab->Parent()) DisposeElement(*tab);
  }
}

void UITabPageView::OnPageChanged(PageChanged& event) {
  if (event.Target() != _pageView.Get()) return;  // pages may have pages of their own
  event.StopPropagation();
  // Before it was on the screen, nobody told of changes.
  for (int i = 0; i < _tabs->ChildCount(); ++i) _tabs->ElementAt(i)->SetCheckedPseudoState(i == event.NewPage);
  if (event.NewPage >= 0 && event.NewPage < _tabs->ChildCount()) {
    // OldPage is negative when no page was shown before: then there is nothing to move from, and
    // ScrollTo gets 0 instead of 0.25.
    _scrollView->ScrollTo(*_tabs->ElementAt(event.NewPage), event.OldPage < 0 ? 0 : 0.25f);
  }
  // Listeners further up get this one in place of the stopped one, with this view as its target.
  auto own = PageChanged::GetPooled();
  own->OldPage = event.OldPage;
  own->NewPage = event.NewPage;
  SendEvent(*own);
}

// --- Titles

Ref<UITabPageTitleView> UITabPageTitleView::Instantiate(std::string title, UnseenIndicatorMode mode) {
  auto view = UIView::Instantiate<UITabPageTitleView>();
  view->SetUp(std::move(title), mode);
  return view;
}

void UITabPageTitleView::SetUp(std::string title, UnseenIndicatorMode mode) {
  // Has to be set before the count, which reads it to choose the sign.
  _mode = mode;
  _titleLabel->SetPrelocalizedText(std::move(title));
  UpdateUnseenCount(0);
}

void UITabPageTitleView::UpdateUnseenCount(int count) {
  _unseenCountLabel->SetPrelocalizedText(count > 0 ? Abbreviate(count) : "");
  // Count and dot exclude each other, and with None neither shows. A count of 0 or less hides
  // both.
  _unseenCountContainer->SetDisplay(count > 0 && _mode == UnseenIndicatorMode::Count);
  _unseenDot->SetDisplay(count > 0 && _mode == UnseenIndicatorMode::Dot);
}

}  // namespace Vaziza::UI
