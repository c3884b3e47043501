#pragma once
#include "ui/pages/UITabPageView.h"

namespace Vaziza::UI {

// Pages with tabs above them; pages that show a part of the next one, with dots below.
class GalleryTabs : public UIView, private UITabPageViewProvider {
  VIEW(GalleryTabs)

 protected:
  void Bind() override;

 private:
  Ref<UIView> ViewForPage(int index) override;
  Ref<Engine::VisualElement> TabForPage(int index) override;
  std::string TabTitleForPage(int index) override;

  BIND(UITabPageView, _tabPages);
  BIND(UIPageView, _cards);
  BIND(UIPageIndicator, _dots);
};

}  // namespace Vaziza::UI
