/*
 * Follows the deck's moments on screen: a waiting secret fades in the tooltip, its spin hides it,
 * and a secret or wish that is known fades in the panel until SpecialLeaves.
 */
#include "screens/gacha/cards/UICardSpecialDisplay.h"

#include "items/GameItemExtensions.h"
#include "l10n/strings/screens/gacha/cards.h"
#include "ui/UIAnimation.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UICardSpecialDisplay, UIView)

void UICardSpecialDisplay::Bind() {
  // Both start hidden, because Show hides each of them only at the moment that ends it.
  _displayCardPanel->SetDisplay(false);
  _spinCardTooltip->SetDisplay(false);
}

void UICardSpecialDisplay::Show(CardDeck::Moment moment, const GameItem& item) {
  using enum CardDeck::Moment;
  const auto fadeIn = [](VisualElement& element) {
    element.SetDisplay(true);
    UIAnimation::FadeIn(element, 0.25f).Play();
  };
  switch (moment) {
    case SecretWaits: return fadeIn(*_spinCardTooltip);
    case SecretSpins: return _spinCardTooltip->SetDisplay(false);
    case SecretIsKnown:
    case WishIsKnown:
      _displayCardTitle->SetText(moment == SecretIsKnown ? Strings::secret_found : Strings::wish_fulfilled);
      _displayCardDesc->SetText(moment == SecretIsKnown ? Strings::you_got_secret : Strings::you_got_wish);
      // Set both ways, so a new item's mark doesn't stay for the next.
      _newDisplay->SetDisplay(IsNewlyAcquired(item));
      return fadeIn(*_displayCardPanel);
    case SpecialLeaves: return _displayCardPanel->SetDisplay(false);
    default: return;
  }
}

}  // namespace Vaziza::UI
