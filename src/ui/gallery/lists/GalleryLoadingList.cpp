/*
 * Shows a list that stays in its loading state. Its provider turns the skeletons on as soon as it
 * is bound and builds them from a picture and a text shape, while the view starts the refresh
 * indicator when display begins. Nothing here ends either of them.
 */
#include "ui/gallery/lists/GalleryLoadingList.h"

#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionSkeletonProvider.h"
#include "ui/lists/UIPullToRefresh.h"

namespace Vaziza::UI {

namespace {

class Placeholders final : public UICollectionSkeletonProvider {
 public:
  void Bind() override { ShowSkeletons(true); }

 private:
  Ref<UIView> SkeletonCell() override {
    auto cell = Engine::Make<UIView>();
    cell->AddToClassList("gallery__skeleton");
    for (auto shape : {"gallery__skeleton-picture", "gallery__skeleton-text"}) {
      auto element = Engine::Make<Engine::VisualElement>();
      element->AddToClassList(shape);
      element->AddToClassList(SkeletonLoadingAnimator::UssSkeletonAnimatableClass);
      cell->Add(element);
    }
    return cell;
  }
  int NumberOfSkeletonCells() override { return 20; }
  // No real cells are added here; if one were asked for, it would look like the placeholders.
  Ref<UIView> CellFor(int) override { return SkeletonCell(); }
  void Bind(UIView&, int) override {}
};

}  // namespace

VIEW_CLASS(GalleryLoadingList, UIView)

void GalleryLoadingList::Bind() { _cells->SetProvider(std::make_shared<Placeholders>()); }

void GalleryLoadingList::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  _refresh->SetRefreshing(true);
}

}  // namespace Vaziza::UI
