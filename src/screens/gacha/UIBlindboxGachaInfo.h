#pragma once
#include "ui/pages/UINavigationView.h"

namespace Vaziza {

namespace Shop {
class Gacha;
}

namespace UI {

class UILabel;

// Says how many duplicates the user has of a box, and exchanges them.
class UIBlindboxGachaSwapInfo : public UIView {
  VIEW(UIBlindboxGachaSwapInfo)

 public:
  std::function<void(int duplicates)> OnCount;  // also once it is known what can be exchanged
  void Setup(Ref<const Shop::Gacha> gacha);     // hidden if nothing of it can be exchanged

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Update();

  BIND(VisualElement, _swapButton);
  BIND(UILabel, _swapTitle);
  Ref<const Shop::Gacha> _gacha;
};

// What one may want to know of a blind box before one pays.
class UIBlindboxGachaInfo : public UINavigationView, public IPanelConfigurator {
  VIEW(UIBlindboxGachaInfo)

 public:
  static Ref<UIBlindboxGachaInfo> Instantiate(const Ref<const Shop::Gacha>& gacha);
  std::string_view PanelClass() const override { return "panel-controller-blindbox-gacha"; }

 protected:
  void OnCreated() override;

 private:
  BIND(VisualElement, _hintSection);
  BIND(UIBlindboxGachaSwapInfo, _swapInfo);
  BIND(VisualElement, _spinRates);
};

}  // namespace UI

}  // namespace Vaziza
