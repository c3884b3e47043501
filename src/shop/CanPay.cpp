#include "shop/CanPay.h"

#include "commands/Shop.h"
#include "items/CurrencyCost.h"
#include "items/IInventoryManager.h"

namespace Vaziza {

bool CanPayOrOffer(const CurrencyCost& cost) {
  if (Module::Get<IInventoryManager>().CanPay(cost)) return true;
  switch (cost.Type) {
    case CurrencyCost::CurrencyType::RoomBoostTokens: ScheduleCommand(RouteToRoomBoostTokenStore()); break;
    case CurrencyCost::CurrencyType::RoomVoiceTokens: ScheduleCommand(RouteToVoiceTokenStore()); break;
    default: ScheduleCommand(RouteToCurrencyShop{cost.Type, cost.CustomCurrencyId.value_or("")});
  }
  return false;
}

}  // namespace Vaziza
