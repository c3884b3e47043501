#pragma once
#include "screens/gacha/cards/CardDeck.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UILabel;

// What is said while a secret or a wish comes out.
class UICardSpecialDisplay : public UIView {
  VIEW(UICardSpecialDisplay)

 public:
  void Show(CardDeck::Moment moment, const GameItem& item);

 protected:
  void Bind() override;

 private:
  BIND(VisualElement, _displayCardPanel);
  BIND(UILabel, _displayCardTitle);
  BIND(UILabel, _displayCardDesc);
  BIND(VisualElement, _newDisplay);
  BIND(UILabel, _spinCardTooltip);
};

}  // namespace Vaziza::UI
