#pragma once
#include "shop/UserGrab.h"
#include "ui/pages/UINavigationView.h"

// What the owner of a machine can set, a page each. The answer is what they save.
namespace Vaziza::UI {

class UIButton;
class UICurrency;
class UILabel;
class UITextField;

class UIUserGrabSetName : public UINavigationView {
  VIEW(UIUserGrabSetName)

 public:
  static Ref<UIView> Open(const std::string& name, std::function<void(std::string)> onSave);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Check();

  BIND(UITextField, _textField);
  BIND(UIButton, _saveButton);
  BIND(VisualElement, _nameErrorContainer);
  BIND(UILabel, _nameErrorMessage);
  std::string _originalName;
};

class UIUserGrabSetPrice : public UINavigationView {
  VIEW(UIUserGrabSetPrice)

 public:
  static Ref<UIView> Open(int price, int taxPercentage, std::function<void(int)> onSave);
  static int AfterTax(int price, int taxPercentage) { return price * (100 - taxPercentage) / 100; }

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  int Price() const;
  void Check();

  BIND(UITextField, _priceTextField);
  BIND(VisualElement, _field);
  BIND(UIButton, _saveButton);
  BIND(UILabel, _descriptionLabel);
  BIND(UICurrency, _afterTaxLabel);
  int _originalPrice = 0, _taxPercentage = 0;
};

class UIUserGrabSetOdds : public UINavigationView {
  VIEW(UIUserGrabSetOdds)

 public:
  using Odds = std::vector<RarityProbabilityPair>;

  static Ref<UIView> Open(Odds odds, std::function<void(Odds)> onSave);
  // The last one has what the others leave, at least 1 percent. False: there would be less.
  static bool Change(Odds& odds, size_t index, uint32_t probability);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void AddRows();
  void Update();

  BIND(VisualElement, _container);
  BIND(UIButton, _saveButton);
  Odds _odds;
  std::vector<Ref<UITextField>> _fields;
  Ref<UILabel> _rest;  // the last one's
};

}  // namespace Vaziza::UI
