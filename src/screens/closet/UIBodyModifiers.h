#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UISlider;
struct Wardrobe;

// How tall the user's avatar is.
class UIBodyModifiers : public UIView {
  VIEW(UIBodyModifiers)

 public:
  static Ref<UIBodyModifiers> Instantiate(Ref<Wardrobe> wardrobe);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void SelectCurrent();
  void Draw(UIImage& image, size_t size) const;

  BIND(UISlider, _bodyHeightSlider);
  BIND(UIImage, _first);
  BIND(UIImage, _last);
  Ref<Wardrobe> _wardrobe;
  bool _isHeld = false;  // the slider: all that it does is one step
};

}  // namespace Vaziza::UI
