#pragma once
#include "avatar/Look.h"
#include "ui/UIView.h"

namespace Vaziza {
class User;
}

namespace Vaziza::UI {

class UIImage;
class UILiveAvatar;

// A look is not a picture: somebody really stands there, on the tile, before their background.
class UILookStage : public UIView {
  VIEW(UILookStage)

 public:
  void Show(const Look& look);  // what is the same goes on as it was
  void Hold(std::optional<float> moment);  // at a part of the movement, from 0 to 1; none: it goes on
  float Moment() const;
  void Clear();

 protected:
  void Bind() override;

 private:
  void Fit();

  BIND(UIImage, _background);
  BIND(VisualElement, _who);
  BIND(UILiveAvatar, _avatar);
  Ref<User> _model;  // wears it
  std::string _shownBackground;
};

}  // namespace Vaziza::UI
