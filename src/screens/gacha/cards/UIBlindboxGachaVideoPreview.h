#pragma once
#include "ui/UIView.h"

namespace Vaziza {

namespace Shop {
class Gacha;
}

namespace UI {

class UIButton;
class UIImage;

// The film with which a blind box introduces itself. It tells once how much of it was watched.
class UIBlindboxGachaVideoPreview : public UIView {
  VIEW(UIBlindboxGachaVideoPreview)

 public:
  struct Watched {
    double Timestamp = 0, Duration = 0;  // seconds
    bool IsFirstTime = false;
  };
  static Ref<UIBlindboxGachaVideoPreview> Instantiate(Ref<const Shop::Gacha> gacha, std::function<void(Watched)> onWatched);
  static bool IsDue(const Shop::Gacha& gacha);  // there is one that the user hasn't seen yet

 protected:
  void Bind() override;
  void OnWillDispose() override { Notify(); }

 private:
  void Notify();

  BIND(UIImage, _image);
  BIND(UIButton, _skipButton);
  Ref<const Shop::Gacha> _gacha;
  std::function<void(Watched)> _onWatched;
  bool _isFirstTime = false;
};

}  // namespace UI

}  // namespace Vaziza
