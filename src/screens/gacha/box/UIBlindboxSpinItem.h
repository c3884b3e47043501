#pragma once
#include "items/ItemInfoConfiguration.h"
#include "ui/UIView.h"
#include "ui/texts/Countdown.h"

namespace Vaziza::UI {

class UIButton;
class UIGachaWishButton;
class UIImage;
class UIItemInfoPurchaseButton;
class UIItemInfoQuantity;
class UILabel;

// From when on a box may be opened where it is shown, and how.
struct BlindboxSpinHeaderAction {
  std::function<void(const Ref<const Shop::Gacha>& gacha)> Handler;
  Clock::Utc AvailableAtUtc{};
};

// A blind box outside its own page: what may be in it, for how long it is there, and maybe a button that opens it.
class UIBlindboxSpinItemHeader : public UIView {
  VIEW(UIBlindboxSpinItemHeader)

 public:
  static Ref<UIBlindboxSpinItemHeader> Instantiate(Ref<const Shop::Gacha> gacha, BlindboxSpinHeaderAction action);
  void SetUp(Ref<const Shop::Gacha> gacha, std::optional<BlindboxSpinHeaderAction> action = {});

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override { _listening.Close(); }

 private:
  void Tick();

  BIND(UIImage, _bannerImage);
  BIND(UILabel, _nameLabel);
  BIND(VisualElement, _timeLeftContainer);
  BIND(UILabel, _timeLeftLabel);
  BIND(VisualElement, _eventBadge);
  BIND(VisualElement, _rewardCells);
  BIND(UIGachaWishButton, _wishButton);
  BIND(VisualElement, _seeAllButton);
  BIND(VisualElement, _infoButton);
  BIND(UIButton, _openBlindboxButton);
  BIND(UILabel, _openBlindboxLabel);
  Ref<const Shop::Gacha> _gacha;
  std::optional<BlindboxSpinHeaderAction> _action;
  Connection _listening;
};

// The page about a thing that opens a blind box.
class UIBlindboxSpinItemInfo : public UIView {
  VIEW(UIBlindboxSpinItemInfo)

 public:
  void SetUp(ItemInfoConfiguration about);

 protected:
  void Bind() override;

 private:
  void Close();

  BIND(VisualElement, _sheet);
  BIND(UIBlindboxSpinItemHeader, _header);
  BIND(VisualElement, _expiryContainer);
  BIND(UILabel, _expiryLabel);
  BIND(UIItemInfoQuantity, _spinQuantity);
  BIND(UIItemInfoPurchaseButton, _itemPurchaseButton);
  BIND(UIButton, _closeButton);
  BIND(UIButton, _saveButton);
  ItemInfoConfiguration _configuration;
  Countdown _countdown;
};

}  // namespace Vaziza::UI
