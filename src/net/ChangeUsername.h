#pragma once
#include "net/WireReader.h"

namespace Vaziza {

struct CurrencyCostDescriptor;  // the items have it

}  // namespace Vaziza

// What the servers say about changing one's user name.
namespace Vaziza::ChangeUsername {

using fbs::networking::socket::user::ChangeUsernameResponseCodeType;

// Prices come as numbers of a currency. This finds what is known of it; none leaves the price out.
using Price = Ref<const CurrencyCostDescriptor>;
using FindPrice = std::function<Price(const fbs::item::CurrencyCost& cost)>;

struct ChangeUsernameInfo {
  ChangeUsernameInfo(const fbs::networking::socket::user::GetChangeUsernameInfoResponse& response,
                     const FindPrice& findPrice);
  std::optional<std::string> ReservedUsername;  // for this user
  Clock::Utc ReservedUsernameUntil;
  Price NextChangePrice, FullChangePrice;
};

struct ChangeUsernameResult {
  explicit ChangeUsernameResult(const Received<fbs::networking::socket::user::ChangeUsernameResponse>& response);
  ChangeUsernameResponseCodeType ResponseCode;
  Received<fbs::user::Wallet> Wallet;  // may be none
};

struct CheckUsernameResult {
  CheckUsernameResult(const fbs::networking::socket::user::CheckChangeUsernameResponse& response,
                      const FindPrice& findPrice);
  ChangeUsernameResponseCodeType ResponseCode;
  Price ChangePrice;
};

}  // namespace Vaziza::ChangeUsername
