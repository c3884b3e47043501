/*
 * Shows a gacha's rewards as small cards, marks the ones already won, and sends a press on the
 * view or on a card to the same onPress.
 */
#include "screens/gacha/box/UIBlindboxGachaRewards.h"

#include "l10n/strings/screens/gacha/box.h"
#include "screens/gacha/box/BlindboxProgress.h"
#include "ui/VisualElementExtensions.h"
#include "ui/items/UITinyItemCard.h"
#include "ui/lists/UICollection.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIBlindboxGachaRewards, UIView)

void UIBlindboxGachaRewards::Setup(const Ref<const Shop::Gacha>& gacha, std::function<void()> onPress) {
  // The badge and the collected count exclude each other: with 2 unseen rewards the badge shows
  // and gets the 2, with 0 the count shows instead.
  const auto unseen = gacha->UnseenBlindboxRewards().size();
  _newItemsBadge->SetDisplay(unseen > 0);
  _collectedCountLabel->SetDisplay(unseen == 0);
  _newItemsBadgeText->SetText(Strings::plus_new_n_items, unseen);
  _collectedCountLabel->SetPrelocalizedText(CollectedText(*gacha));
  BindPress(*this, onPress, {.effect = PressEffect::NONE});
  // The provider keeps its own reference to the gacha, so cells can still be bound after Setup has
  // returned.
  _cells->SetProvider(std::make_shared<UICollectionDelegateProvider>(
      [](int) { return UIView::Instantiate<UITinyItemCard>(); },
      [gacha, onPress](UIView& cell, int index) {
        auto& card = static_cast<UITinyItemCard&>(cell);
        const auto& reward = gacha->Rewards[size_t(index)];
        card.BindItem(*reward.Item, UITinyItemCardOptions::NoRarityStars);
        card.EnableInClassList("blindbox-reward--won", reward.IsWon);
        BindPress(card, onPress);
      }));
  if (!gacha->Rewards.empty()) {
    _cells->Provider()->PerformUpdates([&] { _cells->Provider()->AddCells(int(gacha->Rewards.size())); });
  }
}

}  // namespace Vaziza::UI
