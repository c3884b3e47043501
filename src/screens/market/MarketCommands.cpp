/*
 * Carries out two marketplace commands: one loads the descriptor of an item and opens its page,
 * the other opens the marketplace in the shop of the game.
 */
#include "commands/Shop.h"
#include "core/Log.h"
#include "items/IDescriptors.h"
#include "items/Item.h"
#include "net/NetworkExceptions.h"
#include "screens/main/CommandTable.h"
#include "screens/main/UICommandExecutor.h"
#include "screens/market/UIMarketplace.h"
#include "screens/market/UIMarketplaceItem.h"

namespace Vaziza {

static void OpenItem(const RouteToMarketplaceItem& command, UICommandExecutor& executor) {
  // The key contains the id, so different items don't share one. Id and flag are copied for use
  // after the wait.
  executor.RunOnce("market " + command.ItemId, [id = command.ItemId, isNFI = command.IsNFI](Ref<AsyncContext>) -> Task<> {
    try {
      const Ref<const GameItem> item = GameItem::Of(co_await LoadDescriptor<ItemDescriptor>(id), {});
      UI::UIMarketplaceItem::Open(Shop::MarketplaceItem::Of(item, isNFI));
    } catch (const MissingDescriptorException&) {
      // Only a missing descriptor ends here; other errors pass on to the executor.
      Log::Warning("A link leads to {} in the marketplace, which there is not", id);
    }
  });
}

COMMANDS(On<RouteToMarketplaceItem>(OpenItem), OnGame<OpenMarketplace>([](IGame& game, auto& command) {
           game.OpenInShop(UI::UIMarketplace::Instantiate(command.Page));
         }))

}  // namespace Vaziza
