#include "shop/WorldProductManager.h"

#include "commands/Commands.h"
#include "items/AskServer.h"
#include "items/InventoryManager.h"

namespace Vaziza {

MODULE_CLASS(WorldProductManager)

namespace wire = fbs::networking::socket::shop::world;

Task<std::optional<WorldProduct>> WorldProductManager::GetWorldProductAsync(std::string worldId,
                                                                            std::string productId) {
  WireBuilder builder;
  const auto world = builder.Text(worldId), product = builder.Text(productId);
  const auto request = wire::CreateGetWorldProductRequest(builder, world, product);
  const auto answer = co_await AskServer<wire::GetWorldProductResponse>(std::move(builder), request);
  if (!answer->product()) co_return std::nullopt;
  co_return WorldProduct::Read(*answer->product());
}

Task<bool> WorldProductManager::BuyWorldProductAsync(PurchasingWorldProduct product, CurrencyCost cost) {
  if (!Module::Get<IInventoryManager>().CanPay(cost)) {
    ScheduleCommand(RouteToCurrencyShop{cost.Type, cost.CustomCurrencyId.value_or("")});
    co_return false;
  }
  co_return co_await _changes.Once("buy " + product.ProductId, [product, cost]() -> Task<bool> {
    WireBuilder builder;
    const auto world = builder.Text(product.WorldId), id = builder.Text(product.ProductId);
    const auto request = wire::CreateBuyWorldProductRequest(builder, world, id, cost.Amount);
    const auto answer = co_await AskServer<wire::BuyWorldProductResponse>(std::move(builder), request);
    InventoryManager::Instance()->UpdateWallet(answer->wallet());
    co_return true;
  });
}

}  // namespace Vaziza
