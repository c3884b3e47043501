#pragma once
#include "items/ItemInfoConfiguration.h"
#include "ui/pages/UIPageView.h"

namespace Vaziza::UI {

class UIImage;

// An item as large as it gets, in one of its styles.
class UIItemInfoImage : public UIView {
  VIEW(UIItemInfoImage)

 public:
  static Ref<UIItemInfoImage> Instantiate(ItemInfoConfiguration about);

 protected:
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;

 private:
  std::string PictureOfItsOwn() const;  // of an offer or an avatar; empty: that of the item

  BIND(UIImage, _image);
  ItemInfoConfiguration _configuration;
};

// The styles of an item, side by side. In the closet the page in sight is the one that the user wears.
class UIItemInfoStyleSelector : public UIView, private UIPageViewProvider {
  VIEW(UIItemInfoStyleSelector)

 public:
  // The pages stay for as long as it is the same item. There may be no indicator.
  void SetUp(const ItemInfoConfiguration& about, UIPageIndicator* indicator);

 protected:
  void Bind() override;

 private:
  Ref<UIView> ViewForPage(int index) override;
  int FirstStyle(int count) const;
  void OnPageChange();

  BIND(UIPageView, _pageView);
  ItemInfoConfiguration _configuration;
  UIPageIndicator* _styleIndicator = nullptr;
};

}  // namespace Vaziza::UI
