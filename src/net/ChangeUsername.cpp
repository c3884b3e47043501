/*
 * Turns the server's answers about user names into structs of plain values. Prices pass through
 * Find, which asks the caller's findPrice for what is known of the currency.
 */
#include "net/ChangeUsername.h"

#include "core/Dates.h"

namespace Vaziza::ChangeUsername {

namespace user = fbs::networking::socket::user;

namespace {

// An absent cost gives null without calling findPrice, which is therefore free to take a
// reference.
Price Find(const fbs::item::CurrencyCost* cost, const FindPrice& findPrice) {
  return cost ? findPrice(*cost) : nullptr;
}

}  // namespace

ChangeUsernameInfo::ChangeUsernameInfo(const user::GetChangeUsernameInfoResponse& response, const FindPrice& findPrice)
    : ReservedUsernameUntil(FromTicks(response.reserved_username_until(), UnixEpochInTicks)),
      NextChangePrice(Find(response.next_change_price(), findPrice)),
      FullChangePrice(Find(response.full_change_price(), findPrice)) {
  // Without a reserved name the optional stays empty, though ReservedUsernameUntil is converted
  // all the same.
  if (response.reserved_username()) ReservedUsername = response.reserved_username()->str();
}

ChangeUsernameResult::ChangeUsernameResult(const Received<user::ChangeUsernameResponse>& response)
    : ResponseCode(response->response_code()), Wallet(response, response->wallet()) {}

CheckUsernameResult::CheckUsernameResult(const user::CheckChangeUsernameResponse& response, const FindPrice& findPrice)
    : ResponseCode(response.response_code()), ChangePrice(Find(response.change_price(), findPrice)) {}

}  // namespace Vaziza::ChangeUsername
