/*
 * Lists the cash shop's pages; a new one belongs in both lists.
 */
#pragma once
#include "base/EnumNames.h"

namespace Vaziza {

enum class CashShopPage { Sales, Gold, Vault, DailyRewards, PaymentCard };
ENUM_NAMES(CashShopPage, Sales, Gold, Vault, DailyRewards, PaymentCard)

}  // namespace Vaziza
