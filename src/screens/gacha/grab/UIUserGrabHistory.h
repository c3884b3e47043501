#pragma once
#include "shop/UserGrab.h"
#include "ui/lists/UIRecyclableCell.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UICollectionCells;
class UIImage;
class UILabel;
class UIUserThumbnail;

// Who won what, when, and what they paid. The first of a day has the day above it.
class UIUserGrabHistoryItemCell : public UIRecyclableCell {
  VIEW(UIUserGrabHistoryItemCell)

 public:
  void Show(const Ref<const UserGrabSpinRecord>& record, const UserGrabSpinRecord* before);

 private:
  BIND(VisualElement, _day);
  BIND(UILabel, _dateLabel);
  BIND(UIUserThumbnail, _user);
  BIND(UILabel, _userWonLabel);
  BIND(UILabel, _spinCostAndTime);
  BIND(VisualElement, _won);
  BIND(UIImage, _itemWon);
};

class UIUserGrabHistory : public UINavigationView {
  VIEW(UIUserGrabHistory)

 public:
  static Ref<UIUserGrabHistory> Instantiate(const std::string& grabId);

 protected:
  void Bind() override;

 private:
  BIND(UICollectionCells, _itemCells);
};

}  // namespace Vaziza::UI
