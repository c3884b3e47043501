#pragma once
#include "ui/UIView.h"

namespace Vaziza {

enum class ShopFeature;
namespace Indicators {
struct UnseenIndicators;
}
namespace Shop {
struct ShopFeatures;
}

namespace UI {

class UILabel;

// A thing on the shelf, with its name on the board's edge. Markup says which: <UIFeatureButton key="sales" icon="icon-sales"/>
class UIFeatureButton : public UIView {
  VIEW(UIFeatureButton)

 public:
  void ShowAlertIndicator(bool show) { _alertBadge->SetDisplay(show); }
  void SetKey(std::string key) { _key = std::move(key); }
  void SetIcon(std::string name) { _imageClass = std::move(name); }

 protected:
  void Bind() override;

 private:
  BIND(VisualElement, _icon);
  BIND(UILabel, _title);
  BIND(VisualElement, _alertBadge);
  std::string _key, _imageClass;
};

// The shelf: what there is always, and what of it is new.
class UIShopFeaturesHeader : public UIView {
  VIEW(UIShopFeaturesHeader)

 public:
  void HandleItemPress(ShopFeature type);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Load();
  void SetUp();
  void UpdateIndicators(const Indicators::UnseenIndicators& unseen);

  BIND(VisualElement, _first);
  BIND(VisualElement, _second);
  BIND(UIFeatureButton, _sales);
  BIND(UIFeatureButton, _marketplace);
  BIND(UIFeatureButton, _collections);
  BIND(UIFeatureButton, _grabs);
  BIND(UIFeatureButton, _furniture);
  BIND(UIFeatureButton, _concepts);
  BIND(UIFeatureButton, _ideas);
  BIND(UIFeatureButton, _saved);
  Ref<const Shop::ShopFeatures> _features;  // none before they are known
};

}  // namespace UI

}  // namespace Vaziza
