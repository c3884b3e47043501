/*
 * Adds up what a machine has earned, asks its owner whether to take it out, and after a yes claims
 * it and shows a toast.
 */
#include "screens/gacha/grab/UserGrabClaim.h"

#include "base/Numbers.h"
#include "items/GameItem.h"
#include "l10n/strings/screens/gacha/grab.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "shop/UserGrab.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

Task<> OfferToClaim(Ref<const UserGrab> grab) {
  // Summed in 64 bits and then limited to what a currency amount can hold: two earnings of
  // 2,000,000,000 make 4,000,000,000, shown as 2,147,483,647.
  int64_t earned = 0;
  for (auto& item : grab->Earnings) earned += item->Amount;
  const auto gold = co_await LoadCurrency({CurrencyCost::CurrencyType::Gold, Saturate<int32_t>(earned)});
  const bool claims = co_await UIGenericMenu::Confirm(
      {.Title = Strings::claim_gold_from_grab,
       .Icon = UIGenericMenu::IconType::UserGrabClaim,
       .Content = UILabel::PreLocalized(Strings::grab_claim_information_message.Format(gold.DisplayName(true))),
       .Buttons = {UIGenericMenu::Button::Cost(UIGenericMenu::ButtonType::Primary, Strings::grab_claim_title, gold.Cost,
                                               nullptr)}});
  // A no changes nothing on the server.
  if (!claims) co_return;
  // Awaited before the toast, so a claim that throws is not reported as gold received.
  co_await Module::Get<IUserGrabManager>().ClaimUserGrabAsync(grab->Id);
  Notify(Toast::OfItem(Strings::gold_claimed.Format(gold.Cost.Amount), GameItem::Of(gold)));
}

}  // namespace Vaziza::UI
