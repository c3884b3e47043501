/*
 * A page for one machine, built from a machine and an optional drop, with bound elements for its
 * banner, badges, guarantees, cells, wallet and spin buttons. It inherits ISpinPage privately, so
 * code outside the class cannot convert the page to that interface; the class itself has to pass
 * it on.
 */
#pragma once
#include "core/tween/Tween.h"
#include "screens/gacha/SpinFlow.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

// Declared without their headers, so a source file that uses their members has to include those
// itself.
class UICollectionCells;
class UIGachaBadges;
class UIGachaButtons;
class UIGachaLimitedTimeKompuBanner;
class UIGachaProgressRewardCell;
class UIImage;
class UILabel;
class UIWallet;

// A machine: what may come out, how likely it is, and what it costs.
class UIGacha : public UINavigationView, private ISpinPage {
  VIEW(UIGacha)

 public:
  static Ref<UIGacha> Instantiate(Ref<const Shop::Gacha> gacha, IGachaManager::Drop drop = nullptr);
  bool DuplicatesView(const UINavigationView& other) const override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  void UpdateHead();
  void UpdateGuarantees();
  void UpdateSwapping();
  void Refresh(bool hasBegun);
  void Spin(const Shop::GachaButton& button);

  // Being private does not stop a call through a base class that declares it accessibly, because
  // C++ checks access against the static type.
  void Leave(std::function<void()> gone) override;
  void Show(Ref<const Shop::Gacha> gacha) override;
  void Return(bool hasRevealed) override;
  Engine::VisualElement& Buttons() override;

  BIND(VisualElement, _contentContainer);
  BIND(UIImage, _banner);
  BIND(UILabel, _title);
  BIND(UIGachaBadges, _badges);
  BIND(VisualElement, _hint);
  BIND(VisualElement, _guaranteedRewards);
  BIND(VisualElement, _infoButton);
  BIND(VisualElement, _gachaSwap);
  BIND(UIGachaProgressRewardCell, _progressRewards);
  BIND(UIGachaLimitedTimeKompuBanner, _limitedTimeKompuBanner);
  BIND(UICollectionCells, _gachaCells);
  BIND(UILabel, _freeRemaining);
  BIND(UIGachaButtons, _buttons);
  BIND(VisualElement, _closeButton);
  BIND(UIWallet, _gachaWallet);
  Ref<const Shop::Gacha> _gacha;
  IGachaManager::Drop _drop;
  Connection _listening;
  Tween _sliding;
  bool _isSpinning = false;
};

}  // namespace Vaziza::UI
