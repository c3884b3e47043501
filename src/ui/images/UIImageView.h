#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIImage;

// A page that is one picture: for what shows views.
class UIImageView : public UIView {
  VIEW(UIImageView)

 public:
  static Ref<UIImageView> Instantiate(Ref<UIImage> image);
  const Ref<UIImage>& Image() const { return _image; }

 private:
  Ref<UIImage> _image;
};

}  // namespace Vaziza::UI
