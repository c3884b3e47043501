/*
 * Asks for confirmation and then sells a pet. Holding down the menu's button starts Discard in the
 * background, which sells first and then tells the program, the page and the user in turn, so a
 * sale that throws leaves all of that undone. Pet, price and callback are copied along, since the
 * menu can be gone before the sale is through.
 */
#include "screens/items/RecyclePet.h"

#include "core/Async.h"
#include "items/CurrencyDescriptor.h"
#include "items/GameItemExtensions.h"
#include "items/IInventoryManager.h"
#include "l10n/strings/screens/items.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "shop/IShopManager.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza {

using UI::UIGenericMenu;

static Task<> Discard(Ref<const GameItem> pet, std::optional<CurrencyCost> price, std::function<void()> onGone) {
  co_await Module::Get<IShopManager>().SellItems({pet});
  Signal::Dispatch(Signals::ItemDeleted{pet});
  // Of a stack some may be left: with 1 still available onGone isn't called and the page stays
  // open. Without an inventory to ask, the pet counts as gone.
  const auto* inventory = Module::TryGet<IInventoryManager>();
  if (!inventory || inventory->GetAvailableItemCount(pet->Key()) < 1) onGone();
  Notify(Toast::OfItem(Strings::you_discarded_item.Format(pet->DisplayName(true)), pet));
  // The toast tells the price times the amount, so 2 pets at 20 give 40. Without a price, or a
  // currency found for it, there is no such toast.
  const auto currency = price ? FindCurrency(price->MultipliedBy(pet->Amount)) : std::nullopt;
  if (currency) Notify(Toast::Received(GameItem::Of(*currency)));
}

void RecyclePet(Ref<const GameItem> pet, std::function<void()> onGone) {
  const auto attributes = GetShopAttributes(*pet);
  const auto price = attributes ? attributes->SellPrice : std::nullopt;
  const auto name = pet->DisplayName();
  const auto discard = [=] { Async::Run([=] { return Discard(pet, price, onGone); }); };
  UIGenericMenu::Open(
      {.Title = Strings::discard_pet_name.Format(name),
       .Item = pet,
       .Content = UI::UILabel::PreLocalized(Strings::are_you_sure_you_want_to_discard_pet.Format(name)),
       .Buttons = {{.Type = UIGenericMenu::ButtonType::Destructive,
                    .Text = Strings::discard,
                    .Callback = discard,
                    .Costs = price ? std::vector{*price} : std::vector<CurrencyCost>(),
                    .RequiresTouchAndHold = true},
                   {.Type = UIGenericMenu::ButtonType::GrayTransparent, .Text = Strings::cancel}}});
}

}  // namespace Vaziza
