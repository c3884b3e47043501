#pragma once
#include "items/ItemInfoConfiguration.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIWallet;

// Takes the place of a sheet's own buttons once that is all the way up.
class UIItemInfoExpandedTopBar : public UIView {
  VIEW(UIItemInfoExpandedTopBar)

 public:
  struct Configuration {
    std::function<void()> OnClose;
    std::function<void(const Ref<Engine::VisualElement>& origin)> OnMore;
    bool HasMoreButton = false;
    std::vector<CurrencyCost> Wallet;  // empty: there is none
    fbs::item::ItemRarity Rarity{};
  };
  void SetUp(Configuration configuration);
  void SetProgress(float progress);  // 1: the sheet is up

 protected:
  void Bind() override;

 private:
  BIND(VisualElement, _background);
  BIND(VisualElement, _closeButton);
  BIND(VisualElement, _moreButton);
  BIND(UIWallet, _wallet);
  Configuration _configuration;
  float _progress = 0;
};

}  // namespace Vaziza::UI
