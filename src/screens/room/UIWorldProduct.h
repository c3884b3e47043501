#pragma once
#include "core/Newest.h"
#include "core/tween/Tween.h"
#include "rooms/directory/WorldProfile.h"
#include "ui/VisualTreeFactory.h"

namespace Vaziza::UI {

class UICurrency;
class UIImage;
class UILabel;

// A world offers something for sale. The button fills before it can be pressed, so that nobody buys by mistake. There
// is one such sheet: a second offer takes the place of the first, unless that is being bought.
class UIWorldProduct : public UISingletonView<UIWorldProduct> {
  VIEW(UIWorldProduct)

 public:
  static void Open(PurchasingWorldProduct product, std::function<void(bool bought)> onDone);
  static void Close();

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  void Load(PurchasingWorldProduct product);
  void Show(WorldProduct product);
  void ShowBalance();
  void Buy();
  void Tell();  // whoever offered it

  BIND(UIImage, _productImage);
  BIND(UILabel, _productName);
  BIND(UILabel, _worldItemDescription);
  BIND(VisualElement, _buyProduct);
  BIND(VisualElement, _buyProductProgress);
  BIND(UICurrency, _price);
  BIND(UILabel, _remainingBalance);
  PurchasingWorldProduct _purchasing;
  std::optional<WorldProduct> _product;
  std::function<void(bool)> _onDone;
  bool _isBuying = false, _wasBought = false;
  Newest _loading;
};

}  // namespace Vaziza::UI
