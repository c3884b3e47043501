#include "ui/lists/UIScrollBackControl.h"
#include "ui/lists/UIScrollView.h"

namespace Vaziza::UI {

// What lists show besides their items. Somebody has scrolled far into the one at the end.
class GalleryListStates : public UIView {
  VIEW(GalleryListStates)

 protected:
  void Bind() override {
    for (auto direction : {ScrollDirection::Up, ScrollDirection::Down}) {
      auto control = UIScrollBackControl::Instantiate(direction);
      control->BindScrollView(*_scrollView, [] {});
      if (direction == ScrollDirection::Down) control->Style().SetLeft(120);
      Add(control);
    }
  }
  void OnDisplayBegin() override {
    UIView::OnDisplayBegin();
    Schedule([this] { _scrollView->SetValue(300); }).Keep();
  }

 private:
  BIND(UIScrollView, _scrollView);
};
VIEW_CLASS(GalleryListStates, UIView)

}  // namespace Vaziza::UI
