#pragma once
#include "items/CurrencyCost.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIButton;
class UILabel;
class UITextField;

// Filters by the price in gold: shows from where to where, and opens two fields to type it.
class UIPriceFilterPicker : public UIView {
  VIEW(UIPriceFilterPicker)

 public:
  using Price = std::optional<CurrencyCost>;  // none: any
  std::function<void(const Price& min, const Price& max)> OnPriceRangeSet;  // the user has applied it
  void ClearFilter();

 protected:
  void Bind() override;

 private:
  void Set(std::optional<int32_t> min, std::optional<int32_t> max);

  BIND(UILabel, _label);
  std::optional<int32_t> _minPrice, _maxPrice;
};

// The fields. What makes no sense is marked, and can't be applied.
class UIPriceFilterSetPrice : public UIView {
  VIEW(UIPriceFilterSetPrice)

 public:
  using Price = std::optional<int32_t>;
  static Ref<UIPriceFilterSetPrice> Instantiate(Price min, Price max);
  std::function<void(Price min, Price max)> OnRangeChange;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void BindField(UITextField& field, Price UIPriceFilterSetPrice::* price, int32_t placeholder);
  void Validate(UITextField* changed);
  void Apply(Price min, Price max);

  BIND(UITextField, _minPriceTextField);
  BIND(UITextField, _maxPriceTextField);
  BIND(UIButton, _resetButton);
  BIND(UIButton, _applyButton);
  Price _minPrice, _maxPrice;
};

}  // namespace Vaziza::UI
