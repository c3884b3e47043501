#pragma once
#include "items/ItemInfoConfiguration.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIImage;
class UILabel;

// What is special about an item, in a few words. A tap explains them.
class UIItemInfoTextLabels : public UIView {
  VIEW(UIItemInfoTextLabels)

 public:
  void SetUp(ItemInfoConfiguration about);

 protected:
  void Bind() override;

 private:
  void Show(std::vector<ItemInfoTextLabel> labels);

  std::vector<ItemInfoTextLabel> _textLabels;
};

// One of them, with its sign.
class UIItemInfoTextLabel : public UIView {
  VIEW(UIItemInfoTextLabel)

 public:
  static Ref<UIItemInfoTextLabel> Instantiate(const ItemInfoTextLabel& label, bool isLast);

 private:
  BIND(UIImage, _icon);
  BIND(UILabel, _label);
};

// What each of them means. Names of pets and sets explain themselves.
class UIItemProperties : public UIView {
  VIEW(UIItemProperties)

 public:
  static Ref<UIItemProperties> Instantiate(std::span<const Ref<const ItemInfoTextLabel>> labels);

 private:
  BIND(VisualElement, _contentContainer);
};

}  // namespace Vaziza::UI
