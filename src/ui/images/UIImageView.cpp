/*
 * Lays a given picture element over a new view, then binds the hierarchy once the picture is in
 * it.
 */
#include "ui/images/UIImageView.h"

#include "ui/images/UIImage.h"

namespace Vaziza::UI {

VIEW_CLASS(UIImageView, UIView)

Ref<UIImageView> UIImageView::Instantiate(Ref<UIImage> image) {
  auto view = Engine::Make<UIImageView>();
  image->Style().Overlay();
  view->Add(image);
  view->_image = std::move(image);
  BindHierarchy(view.get());
  return view;
}

}  // namespace Vaziza::UI
