/*
 * Redeems a promo code with the servers and returns the text to show on refusal, or an empty
 * string on success. Won items go into the inventory first and are then shown in a popup.
 */
#include "commands/PopupCommands.h"
#include "core/Log.h"
#include "items/AskServer.h"
#include "items/GameItem.h"
#include "items/InventoryManager.h"
#include "l10n/strings/social.h"
#include "social/AccountManager.h"

namespace Vaziza {

namespace shop = fbs::networking::socket::shop;
using Code = shop::RedeemCouponCodeResponseCode;

static std::string Objection(Code answer) {
  switch (answer) {
    case Code::AlreadyRedeemed: return Strings::promo_code_already_redeemed;
    case Code::Expired: return Strings::promo_code_expired;
    case Code::NotEligible: return Strings::promo_code_not_eligible;
    // Codes without a message of their own end up here, so the result is not left empty, which
    // callers would take for success.
    default: return Strings::promo_code_failed;
  }
}

// Whoever leaves the page meanwhile has won all the same.
Task<std::string> AccountManager::RedeemPromoCodeAsync(Text code) {
  // The prefix keeps a code from sharing a key with other things that go through the same
  // _spending.
  return _spending.Once("code " + code, [code]() -> Task<std::string> {
    WireBuilder builder;
    auto request = shop::CreateRedeemCouponCodeRequest(builder, builder.Text(code));
    const auto answer = co_await AskServer<shop::RedeemCouponCodeResponse>(std::move(builder), request);
    if (!answer->success()) {
      Log::Info("Promo Code {} redeem failed, server responded with {}", code,
                shop::EnumNameRedeemCouponCodeResponseCode(answer->code()));
      co_return Objection(answer->code());
    }
    const auto items = GameItem::Read(answer->success()->rewards());
    std::vector<Ref<const GameItem>> rewards(items.begin(), items.end());
    TakeIn(rewards);
    // Moves the rewards away, so this has to stay after TakeIn.
    ScheduleCommand(OpenRewardPopup{.Rewards = std::move(rewards)});
    co_return "";
  });
}

}  // namespace Vaziza
