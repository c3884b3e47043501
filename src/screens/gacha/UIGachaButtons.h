#pragma once
#include "shop/GachaButton.h"
#include "ui/UIView.h"
#include "ui/texts/Countdown.h"

namespace Vaziza::UI {

class UIButton;
class UICurrency;
class UILabel;
struct WalletConfig;

// One way to spin: how often, and for what.
class UIGachaButton : public UIView {
  VIEW(UIGachaButton)

 public:
  struct Options {
    bool IsMain = false, IsBlindbox = false;
  };
  static Ref<UIGachaButton> Instantiate(const Shop::GachaButton& button, Options options, std::function<void()> onPress);
  void SetUp(const Shop::GachaButton& button);

 protected:
  void OnDisplayBegin() override;

 private:
  void Update();

  BIND(UIButton, _button);
  BIND(UILabel, _title);
  BIND(UILabel, _subtitle);
  BIND(UICurrency, _currency);
  BIND(UILabel, _freeSpin);
  Shop::GachaButton _gachaButton;
  bool _isBlindbox = false;
};

// Up to three of them. None before the machine has started, when it says when a box will be there, and after its end.
class UIGachaButtons : public UIView {
  VIEW(UIGachaButtons)

 public:
  std::function<void(const Shop::GachaButton&)> OnButtonClicked;
  void Update(Ref<const Shop::Gacha> gacha);
  void ComeBack(bool hasRevealed);  // after a spin

 protected:
  void OnDisplayBegin() override;

 private:
  void Rebuild();
  void ShowClosed(LocalizedString why);

  Ref<const Shop::Gacha> _gacha;
  Countdown _untilStart;
  bool _hasStarted = false, _hasEnded = false;
};

WalletConfig WalletFor(const Shop::Gacha& gacha);  // what its buttons cost

}  // namespace Vaziza::UI
