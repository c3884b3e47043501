/*
 * Shows pictures as pages and asks a data source to fill a picture when its page is first built.
 * The page view asks for pages by index, so the pictures, their loaded marks and the pages must
 * keep the same count and order; that is why adding and removing throw outside of PerformUpdates.
 * A new data source drops the old pictures and adds as many empty ones as it counts.
 */
#include "ui/pages/UICarousel.h"

#include "ui/images/UIImage.h"

namespace Vaziza::UI {

VIEW_CLASS(UICarousel, UIView)

void UICarousel::Bind() {
  _pages->SetProvider(this);
  _pages->RegisterCallback<PageChanged>([this](PageChanged& event) {
    if (_dataSource) _dataSource->OnCarouselPageChanged(event.NewPage, _images);
  }).Keep();
}

void UICarousel::OnWillDispose() {
  _dataSource = nullptr;
  UnloadImages();
}

void UICarousel::UnloadImages() {
  // The list is already empty when the first Unload runs.
  for (auto& image : std::exchange(_images, {})) image->Unload();
  _areLoaded.clear();
}

void UICarousel::SetDataSource(ICarouselDataSource* dataSource) {
  if (dataSource == _dataSource) return;
  PerformUpdates([&] {
    RemoveAllImages();
    _dataSource = dataSource;
    if (dataSource) AddImages(dataSource->ImageCount());
  });
}

void UICarousel::RequireUpdates(std::string_view operation) const {
  if (!_pages->IsPerformingUpdates()) {
    throw Error(fmt::format("You need to call {} inside of PerformUpdates", operation));
  }
}

void UICarousel::AddImages(int count) {
  RequireUpdates("AddImages");
  if (count <= 0) return;
  const int first = static_cast<int>(_images.size());
  for (int i = 0; i < count; ++i) {
    auto image = Engine::Make<UIImage>();
    image->SetHasLoadingIndicator(true);
    // A picture outlives the page around it, as ViewForPage may put it into a new one.
    image->SetShouldDispose(false);
    _images.push_back(std::move(image));
  }
  _areLoaded.resize(_images.size());
  _pages->AddPages(count);
  // With 2 pictures there and 3 added, first is 2.
  _pages->SetPage(first, false);
}

void UICarousel::RemoveImage(int index) {
  RequireUpdates("RemoveImage");
  if (index < 0 || index >= static_cast<int>(_images.size())) return;
  _images[index]->Unload();
  _images.erase(_images.begin() + index);
  _areLoaded.erase(_areLoaded.begin() + index);
  _pages->RemovePage(index);
}

void UICarousel::RemoveAllImages() {
  RequireUpdates("RemoveAllImages");
  UnloadImages();
  _pages->RemoveAllPages();
}

Ref<UIView> UICarousel::ViewForPage(int index) {
  if (index < 0 || index >= static_cast<int>(_images.size())) return nullptr;
  const auto image = _images[index];
  if (!_areLoaded[index] && _dataSource) _dataSource->LoadImage(index, *image);
  _areLoaded[index] = true;
  auto page = Engine::Make<UIView>();
  page->AddToClassList("carousel__page");
  page->Add(image);
  BindHierarchy(page.get());
  return page;
}

}  // namespace Vaziza::UI
