#pragma once
#include "ui/UIView.h"

namespace Vaziza {

namespace Shop {
class Gacha;
}

namespace UI {

class UIButton;
class UIImage;

// The film with which a blind box introduces itself. Analytics hear how much of it was watched.
class UIBlindboxGachaVideoPreview : public UIView {
  VIEW(UIBlindboxGachaVideoPreview)

 public:
  static Ref<UIBlindboxGachaVideoPreview> Instantiate(Ref<const Shop::Gacha> gacha);
  static bool IsDue(const Shop::Gacha& gacha);  // there is one that the user hasn't seen yet

 protected:
  void Bind() override;
  void OnWillDispose() override;

 private:
  BIND(UIImage, _image);
  BIND(UIButton, _skipButton);
  Ref<const Shop::Gacha> _gacha;
  bool _isFirstTime = false;
};

}  // namespace UI

}  // namespace Vaziza
