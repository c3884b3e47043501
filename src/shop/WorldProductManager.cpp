/*
 * Looks up single products of a world and buys them. A purchase first checks that the user can pay
 * and then goes through _spending, keyed by the product.
 */
#include "shop/WorldProductManager.h"

#include "commands/Shop.h"
#include "items/AskServer.h"
#include "shop/CanPay.h"

namespace Vaziza {

MODULE_CLASS(WorldProductManager)

namespace products = fbs::networking::socket::shop::world;

Task<std::optional<WorldProduct>> WorldProductManager::GetWorldProductAsync(std::string worldId,
                                                                            std::string productId) {
  WireBuilder builder;
  const auto world = builder.Text(worldId), product = builder.Text(productId);
  const auto request = products::CreateGetWorldProductRequest(builder, world, product);
  const auto answer = co_await AskServer<products::GetWorldProductResponse>(std::move(builder), request);
  // No product in the answer is a normal result and gives nullopt, not an error.
  if (!answer->product()) co_return std::nullopt;
  co_return WorldProduct::Read(*answer->product());
}

Task<bool> WorldProductManager::BuyWorldProductAsync(PurchasingWorldProduct product, CurrencyCost cost) {
  // Stands before Once, so that somebody who can't pay sends no request and starts no purchase.
  if (!CanPayOrOffer(cost)) co_return false;
  co_return co_await _spending.Once("buy " + product.ProductId, [product, cost]() -> Task<bool> {
    WireBuilder builder;
    const auto world = builder.Text(product.WorldId), id = builder.Text(product.ProductId);
    // The amount alone is sent, without its currency.
    const auto request = products::CreateBuyWorldProductRequest(builder, world, id, cost.Amount);
    co_await AskServer<products::BuyWorldProductResponse>(std::move(builder), request);
    // Reached if the request didn't throw. False therefore means that the user couldn't pay; a
    // failed request shows as an exception.
    co_return true;
  });
}

}  // namespace Vaziza
