/*
 * Shows a gift box as a wrapped card and hands the decision back through a callback, which runs
 * once the view has been told to close. The card stands there at once, while the contents follow
 * when the catalogue has answered.
 */
#include "screens/gifts/UIGiftPreview.h"

#include "core/Async.h"
#include "items/ItemInfoConfiguration.h"
#include "screens/items/UIItemContainerInfo.h"
#include "shop/IShopCatalogue.h"
#include "ui/LoadWhileThere.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/items/UIItemCard.h"

namespace Vaziza::UI {

VIEW_CLASS(UIGiftPreview, UIView)

Ref<UIGiftPreview> UIGiftPreview::Instantiate(Ref<const GameItem> gift, std::function<void()> onChosen) {
  auto preview = UIView::Instantiate<UIGiftPreview>();
  preview->_onChosen = std::move(onChosen);
  preview->_itemContainer->Add(UIItemCard::Instantiate(gift, UIItemCardOptions::GiftWrapper));
  BindPress(*preview->_previewButton, [self = preview.get()] {
    const auto chosen = self->_onChosen;  // closing forgets it
    ClosePopupOrNavigateBack(*self);
    if (chosen) chosen();
  });
  LoadWhileThere(*preview, "UIGiftPreview.Load", [self = preview.get(), gift]() -> Task<> {
    const auto details = co_await Module::Get<IShopCatalogue>().GetItemDetailsAsync(gift);
    // The view may have been disposed of while the catalogue was being asked, and its contents
    // must not be touched then.
    if (!self->IsDisposed()) self->_contents->SetUp({.Item = gift}, details);
  });
  return preview;
}

void UIGiftPreview::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  _onChosen = nullptr;
}

}  // namespace Vaziza::UI
