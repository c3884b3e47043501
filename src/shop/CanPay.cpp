/*
 * Decides whether a purchase may go on, and otherwise schedules the way to the store for the
 * missing currency.
 */
#include "shop/CanPay.h"

#include "commands/Shop.h"
#include "commands/Toasts.h"
#include "items/CurrencyDescriptor.h"
#include "items/IInventoryManager.h"
#include "shop/ClientValidation.h"

namespace Vaziza {

bool CanPayOrOffer(const CurrencyCost& cost) {
  // With the setting on, even a cost beyond the inventory passes, and the server decides.
  if (Module::Get<IInventoryManager>().CanPay(cost) || DisableClientValidation.Get()) return true;
  // An unknown currency only loses the toast; the page still opens.
  if (const auto currency = FindCurrency(cost)) {  // or nobody would know why another page comes
    ScheduleCommand(ShowIconTextToast{currency->NotEnoughString(), "icon-info"});
  }
  switch (cost.Type) {
    case CurrencyCost::CurrencyType::RoomBoostTokens: ScheduleCommand(RouteToRoomBoostTokenStore()); break;
    case CurrencyCost::CurrencyType::RoomVoiceTokens: ScheduleCommand(RouteToVoiceTokenStore()); break;
    default: ScheduleCommand(RouteToCurrencyShop{cost.Type, cost.CustomCurrencyId.value_or("")});
  }
  return false;
}

}  // namespace Vaziza
