/*
 * Shows two page views that share this view as their provider: seven pages with tabs, and four
 * cards whose page changes move the dots. ViewForPage therefore serves both, and page numbers
 * overlap between them.
 */
#include "ui/gallery/pages/GalleryTabs.h"

#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(GalleryTabs, UIView)

void GalleryTabs::Bind() {
  _tabPages->SetProvider(this);
  _tabPages->PerformUpdates([this] { _tabPages->AddPages(7); });
  _tabPages->SetPage(1, false);

  _cards->PageEndOffset = 60;
  _cards->SetProvider(this);
  _cards->PerformUpdates([this] { _cards->AddPages(4); });
  // Has to match the number of cards added above, or the dots and the pages disagree.
  _dots->SetUp(4);
  _cards->RegisterCallback<PageChanged>([this](PageChanged& event) { _dots->UpdateIndicators(event.NewPage); }).Keep();
}

Ref<UIView> GalleryTabs::ViewForPage(int index) {
  auto page = Engine::Make<UIView>();
  page->AddToClassList("gallery__page");
  page->Add(UILabel::PreLocalized(fmt::format("Page {}", index + 1)));
  return page;
}

Ref<Engine::VisualElement> GalleryTabs::TabForPage(int index) {
  using enum UITabPageTitleView::UnseenIndicatorMode;
  // Two tabs get a title view with an unseen mark, a count on the first and a dot on the second.
  if (index > 1) return nullptr;
  auto title = UITabPageTitleView::Instantiate(TabTitleForPage(index), index == 0 ? Count : Dot);
  title->UpdateUnseenCount(1500);
  return title;
}

std::string GalleryTabs::TabTitleForPage(int index) {
  // One title for each of the seven tab pages; the index is not checked, so more pages need more
  // titles.
  return std::array{"Friends", "Crews", "Requests", "Blocked", "Nearby", "Suggested", "All"}[index];
}

}  // namespace Vaziza::UI
