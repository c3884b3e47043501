#pragma once
#include "ui/UIView.h"

namespace Vaziza {
class CollectibleItem;
}

namespace Vaziza::UI {

class RadialProgress;
class UIImage;
class UILabel;

// A thing that one uses up at once, what it does, and how many there are.
class UIEventSuperBoostItemCell : public UIView {
  VIEW(UIEventSuperBoostItemCell)

 public:
  static Ref<UIEventSuperBoostItemCell> Instantiate(const CollectibleItem& item, std::function<void()> onPress);

 private:
  BIND(UIImage, _image);
  BIND(UILabel, _nameLabel);
  BIND(UILabel, _amountLabel);
};

// In the room: begins a party that lifts all tickets, and tells how long it goes on.
class UIEventSuperBoostHudHead : public UIView {
  VIEW(UIEventSuperBoostHudHead)

 public:
  // In markup
  void SetHideWhenBoostExpired(bool hide) { _hideWhenBoostExpired = hide; }
  void SetHideWithEventPopup(bool hide) { _hideWithEventPopup = hide; }

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  void Update();
  void Tick();
  void Press();

  BIND(VisualElement, _button);
  BIND(VisualElement, _indicator);
  BIND(UIImage, _buttonIcon);
  BIND(RadialProgress, _progress);
  bool _hideWhenBoostExpired = false, _hideWithEventPopup = false, _eventPopupShown = false, _hasKeyboard = false;
  std::string _shownImage;
  std::vector<Connection> _listening;
};

void OpenEnergyRefill();  // what gives one energy, and where one gets it

}  // namespace Vaziza::UI
