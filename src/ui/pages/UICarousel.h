#pragma once
#include "ui/pages/UIPageView.h"

namespace Vaziza::UI {

class UIImage;

class ICarouselDataSource {
 public:
  virtual int ImageCount() = 0;
  virtual void LoadImage(int index, UIImage& image) = 0;  // once, when its page is about to be seen
  virtual void OnCarouselPageChanged(int /*newPageIndex*/, std::span<const Ref<UIImage>> /*pages*/) {}

 protected:
  ~ICarouselDataSource() = default;
};

// Pictures, one at a time. They stay loaded until their pages are removed.
class UICarousel : public UIView, private UIPageViewProvider {
  VIEW(UICarousel)

 public:
  UIPageView& PageView() const { return *_pages; }
  void SetDataSource(ICarouselDataSource* dataSource);

  // Pictures come and go only in here.
  void PerformUpdates(const std::function<void()>& updates) { _pages->PerformUpdates(updates); }
  void AddImages(int count);  // and shows the first of them
  void RemoveImage(int index);
  void RemoveAllImages();

 protected:
  void Bind() override;
  void OnWillDispose() override;

 private:
  Ref<UIView> ViewForPage(int index) override;
  void RequireUpdates(std::string_view operation) const;
  void UnloadImages();

  BIND(UIPageView, _pages);
  std::vector<Ref<UIImage>> _images;
  std::vector<bool> _areLoaded;
  ICarouselDataSource* _dataSource = nullptr;
};

}  // namespace Vaziza::UI
