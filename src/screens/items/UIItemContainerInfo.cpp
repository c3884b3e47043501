/*
 * Fills the part of an item's page that tells a container's contents: rows with odds where one
 * item is drawn, cards otherwise. It stays hidden until SetUp finds contents to tell or one's own
 * gift, for which the inbox button is there before the details are. SetUp can run again on the
 * same view, first without details and then with them.
 */
#include "screens/items/UIItemContainerInfo.h"

#include "commands/Main.h"
#include "commands/Toasts.h"
#include "l10n/strings/screens/items.h"
#include "screens/gacha/UIGachaInfo.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/items/UIItemCard.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIItemContainerInfo, UIView)

void UIItemContainerInfo::Bind() {
  SetDisplay(false);
  BindPress(*_goToInbox, [this] {
    ClosePopupOrNavigateBack(*this);
    ScheduleCommand(RouteToInbox());
  });
}

void UIItemContainerInfo::SetUp(const ItemInfoConfiguration& about, const std::optional<ItemDetails>& details) {
  const auto container = std::dynamic_pointer_cast<const Container>(about.Item->Descriptor());
  const auto* won = about.Get<ItemInfoConfiguration::GachaItemInfo>();
  // The conditional makes a temporary optional, which this reference keeps alive until the end of
  // SetUp.
  const auto& known = details ? details->ContainerDetails : std::nullopt;
  const bool isOwn = about.Mode == ItemInfoMode::Browse, isSecret = won && won->IsActiveSecret();
  const bool isShown = container && (known || (isOwn && container->IsGift()));
  SetDisplay(isShown);
  if (!isShown) return;
  const bool isDrawn = container->IsLootbox() || container->IsHatchable();  // one of them will be in it
  _goToInbox->SetDisplay(isOwn && container->IsGift());
  _itemsTitleLabel->SetText(isDrawn ? Strings::chances_of_receiving_an_item : Strings::includes_colon);
  _itemsTitleLabel->SetDisplay(known && !known->Probabilities.empty());
  // Cleared before the return below, so that a gift without details keeps no cells of an earlier
  // SetUp.
  ClearAndDisposeChildren(*_itemGridCells);
  ClearAndDisposeChildren(*_itemOddsCells);
  if (!known) return;
  // For an active secret a tap tells how to learn the contents; the page of an item would give
  // them away.
  const auto tellThatNobodyKnows = [] { ScheduleCommand(ShowConfirmationToast{Strings::get_secret_items_to_discover_contents}); };
  for (auto& odds : known->Probabilities) {
    if (isDrawn) {
      auto row = UIView::Instantiate<UIGachaProbabilityCell>();
      if (isSecret) {
        row->ShowSecret(*odds.Item, tellThatNobodyKnows);
      } else {
        row->Show(odds, nullptr);
        BindPress(*row, [item = odds.Item] { ShowItemInfo({.Item = item}); });  // and where else it can be had
      }
      _itemOddsCells->Add(row);
    } else {
      using enum UIItemCardOptions;
      auto card = UIItemCard::Instantiate(odds.Item, isSecret ? Name | NoBadges | Secret : Default);
      if (isSecret) BindPress(*card, tellThatNobodyKnows);
      else BindPress(*card, [item = odds.Item] { ShowItemInfo({.Item = item}); });
      _itemGridCells->Add(card);
    }
  }
}

}  // namespace Vaziza::UI
