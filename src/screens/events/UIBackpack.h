#pragma once
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UICollectionCells;
class UICollection;

// What the user has gathered in the event, and where there is more.
class UIBackpack : public UINavigationView {
  VIEW(UIBackpack)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void ShowItems();
  void ShowShops();

  BIND(UICollection, _collection);
  BIND(UICollectionCells, _cells);
  BIND(VisualElement, _footer);
};

}  // namespace Vaziza::UI
