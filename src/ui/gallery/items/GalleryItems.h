#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UICollectionCells;

// Item cards in all their states, in a list as long as the inventory of a busy user.
class GalleryItems : public UIView {
  VIEW(GalleryItems)

 protected:
  void Bind() override;

 private:
  BIND(VisualElement, _tiny);
  BIND(UICollectionCells, _cells);
};

}  // namespace Vaziza::UI
