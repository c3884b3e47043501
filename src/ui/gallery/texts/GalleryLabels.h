/*
 * Declares a gallery view of sample texts, buttons and images, whose elements are bound as members
 * and filled in Bind.
 */
#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UICurrency;
class UIFavoriteButton;
class UIImage;
class UILabel;
class UILabeledProgress;

class GalleryLabels : public UIView {
  VIEW(GalleryLabels)

 protected:
  void Bind() override;

 private:
  BIND(UILabel, _social);
  BIND(UILabel, _sprites);
  BIND(UILabel, _emojis);
  BIND(UILabel, _shrinking);
  BIND(VisualElement, _buttons);
  // Bind leaves this one as it is, to stand beside _favorited, which it switches on.
  BIND(UIFavoriteButton, _favorite);
  BIND(UIFavoriteButton, _favorited);
  BIND(UICurrency, _price);
  BIND(UICurrency, _unknownPrice);
  BIND(UILabeledProgress, _progress);
  BIND(UIImage, _masked);
};

}  // namespace Vaziza::UI
