/*
 * Turns the shop's route commands into views: cash shop, sales, item collections, token stores,
 * tips and saved items. The table at the end binds each route to a handler. Some handlers open
 * their view at once, while others start a keyed coroutine through the executor, wait for data and
 * then schedule a further command. Routes can chain: a currency route may become a token store
 * route, which looks up a collection id and becomes an item collection route.
 */
#include "commands/Items.h"
#include "commands/PopupCommands.h"
#include "commands/Shop.h"
#include "core/Log.h"
#include "device/Screen.h"
#include "items/CurrencyDescriptor.h"
#include "items/GameItem.h"
#include "items/IDescriptors.h"
#include "items/ItemInfoConfiguration.h"
#include "l10n/strings/screens/shop.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "rooms/CurrentRoom.h"
#include "screens/cash/UICashShop.h"
#include "screens/cash/UICashShopSalePopup.h"
#include "screens/cash/UICashShopVault.h"
#include "screens/cash/UIPremiumOverview.h"
#include "screens/main/CommandTable.h"
#include "screens/main/UICommandExecutor.h"
#include "screens/shop/ShopLinkNavigator.h"
#include "screens/shop/UISavedItems.h"
#include "screens/shop/UIShopFreeOffer.h"
#include "screens/shop/UIShopOffers.h"
#include "screens/shop/UITabbedShop.h"
#include "screens/tips/UITipJar.h"
#include "screens/tips/UITipSelection.h"
#include "shop/CashShop.h"
#include "shop/IAPSaleV2.h"
#include "shop/IShopCatalogue.h"
#include "shop/IShopManager.h"
#include "shop/ShopPage.h"
#include "shop/ShopPageLink.h"
#include "shop/TipSelectionMode.h"
#include "shop/Tips.h"
#include "social/User.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/rewards/UIWallet.h"
#include "world/Room.h"
#include "world2d/characters/Avatar2D.h"

namespace Vaziza {

using namespace UI;
using CurrencyType = CurrencyCost::CurrencyType;

// --- Money

static Ref<UIView> OpenCashShop(const RouteToCashShop& command, UICommandExecutor& executor) {
  // The vault is a modal of its own and not a page of UICashShop. Its offers have to be loaded
  // first, so there is no view to hand back yet and the caller gets nullptr; the modal follows as
  // a scheduled command.
  if (command.Page == CashShopPage::Vault) {
    executor.RunOnce("vault", [](Ref<AsyncContext>) -> Task<> {
      const auto shop = co_await ForPage(Module::Get<IShopManager>().GetCashShop());
      if (!shop) co_return void(UIGenericMenu::Error(Strings::cash_shop_not_available));
      ScheduleCommand(OpenModal{.View = UICashShopVault::Instantiate(shop->GoldBarOffers), .CreateNavController = true});
    });
    return nullptr;
  }
  // Without a sale, a successful ShowPage is enough and no second cash shop is made. A command
  // with a sale skips this and gets a new view, because ShowPage takes only the page and would
  // lose the sale.
  if (!command.Sale && UICashShop::ShowPage(command.Page)) return nullptr;
  if (!IGame::Instance) return nullptr;
  const auto source = command.Source.value_or(ShopTracking::IapSaleSource::Other);
  return IGame::Instance->OpenInFullScreen({.View = UICashShop::Instantiate({command.Page, command.Sale, source}),
                                            .ShouldClose = command.ShouldClose,
                                            .Animation = PopupAnimation::SlideAndFadeBottom});
}

// The id is taken by value so that it lives in the coroutine's frame while the currency loads. An
// Error from loading ends in a log line, and no item info is shown.
static Task<> ShowCustomCurrency(std::string id) {
  try {
    const auto currency = co_await LoadCurrency({CurrencyType::CustomCurrency, 1, id});
    ShowItemInfo({.Mode = ItemInfoMode::Wallet, .Item = GameItem::Of(currency)});
  } catch (const Error& error) {
    Log::Warning("ShopCommands: nothing is known of the currency {}: {}", id, error.what());
  }
}

// Each currency has a shop of its own, or is bought for money.
static void OpenCurrencyShop(const RouteToCurrencyShop& command, UICommandExecutor& executor) {
  // A command without a type counts as Gold and returns from the switch. Whatever gets past it
  // therefore has a type, which is why CurrencyType can be dereferenced below. A new case that
  // breaks out instead of returning has to keep that true.
  switch (command.CurrencyType.value_or(CurrencyType::Gold)) {
    case CurrencyType::RoomBoostTokens: return ScheduleCommand(RouteToRoomBoostTokenStore());
    case CurrencyType::RoomVoiceTokens: return ScheduleCommand(RouteToVoiceTokenStore());
    case CurrencyType::Gold:
    case CurrencyType::Bubbles: return ScheduleCommand(RouteToCashShop{CashShopPage::Gold});
    default: break;
  }
  // The key holds both type and custom id, so that two custom currencies, which share a type, do
  // not count as the same request.
  const auto wanted = fmt::format("currency {} {}", int(*command.CurrencyType), command.CustomCurrencyId);
  // The command is captured by copy, since the coroutine can resume after this function has
  // returned and the reference is gone.
  executor.RunOnce(wanted, [command](Ref<AsyncContext>) -> Task<> {
    const CurrencyCost currency{*command.CurrencyType, 1, command.CustomCurrencyId};
    const auto links = co_await Module::Get<IShopCatalogue>().GetCurrenciesShopLinks({currency});
    // The first link found wins. Failing that, a custom currency shows its item info, and any
    // other type ends at the gold page of the cash shop.
    if (!links.empty()) co_return ShopLinkNavigator::OpenLink(*links.front(), NavigationWindowType::Fullscreen);
    if (currency.Type == CurrencyType::CustomCurrency) co_return co_await ShowCustomCurrency(command.CustomCurrencyId);
    ScheduleCommand(RouteToCashShop{CashShopPage::Gold});
  });
}

// The sale is looked up by id before anything opens. If none comes back, the user gets an error
// toast instead of the popup. Source and drop data travel on into the popup with the sale.
static void OpenSale(const RouteToSale& command, UICommandExecutor& executor) {
  executor.RunOnce("sale " + command.SaleId, [command](Ref<AsyncContext>) -> Task<> {
    const auto sale = co_await ForPage(Module::Get<IShopManager>().GetIapSale(command.SaleId));
    if (!sale) co_return Notify(Toast::Error(Strings::sale_ended_message));
    ScheduleCommand(OpenAlert{
        .View = UICashShopSalePopup::Instantiate(sale, command.Source, command.DropAnalyticsData),
        .Animation = PopupAnimation::FadeIn});
  });
}

// --- Things

static Ref<UIView> OpenItemCollection(const RouteToItemCollection& command, UICommandExecutor& executor) {
  return executor.OpenScreen(UIShopOffers::Instantiate(command.CollectionId, command.Stock, command.DropAnalyticsData),
                             PopupConfig::FullscreenSheet());
}

// The pointer to member says which id of the token shop to read, so both token stores share this
// code. It can only be applied once the shop has loaded, hence inside the coroutine. Stock and
// drop data of the resulting route keep their defaults.
static void OpenTokenStore(UICommandExecutor& executor, std::string name, std::string Shop::TokenShop::*collection) {
  executor.RunOnce(std::move(name), [collection](Ref<AsyncContext>) -> Task<> {
    const auto shop = co_await ForPage(Module::Get<IShopCatalogue>().GetTokenShopAsync());
    ScheduleCommand(RouteToItemCollection{(*shop).*collection});
  });
}

static void OpenFreeOffer(const RouteToShopFreeOffer& command) {
  auto view = UIShopFreeOffer::Instantiate(command.Offer, command.Entry);
  // The same view goes into a modal with its own navigation controller in landscape, and into a
  // fullscreen sheet otherwise. The orientation is read once, on opening.
  if (Screen::IsLandscape()) {
    ExecuteCommand(OpenModal{.View = view, .CreateNavController = true, .Animation = PopupAnimation::SlideAndFadeBottom});
  } else {
    ExecuteCommand(OpenPopup{.View = view, .Config = PopupConfig::FullscreenSheet()});
  }
}

// --- Tips

static void OpenTipSelection(const RouteToTipSelection& command, UICommandExecutor& executor) {
  // A tip jar takes precedence over a receiver in the key. A jar with id 7 gives "tip 7" even if a
  // receiver is set too, and with neither the key is just "tip ".
  const std::string to = command.TipJar ? command.TipJar->Id : command.Receiver ? command.Receiver->Id : "";
  executor.RunOnce("tip " + to, [command](Ref<AsyncContext>) -> Task<> {
    auto options = co_await ForPage(Module::Get<ITipManager>().GetTipOptions());
    const bool isInRoom = command.Mode == TipSelectionMode::VW;  // which one goes on seeing
    ScheduleCommand(OpenPopup{.View = UITipSelection::Instantiate(std::move(options), command),
                              .DimBackground = !isInRoom,
                              .Config = PopupConfig::ActionSheet()});
  });
}

static void OpenTipJar(const RouteToTipJar& command) {
  // Runs when the modal is about to close. The avatar is looked up only if there is a current room
  // and a local user, as either can be missing by then. The answer is true in every case, so the
  // missing avatar does not keep the modal open.
  const auto leave = [](const UIPopup::CloseDelegate& answer) {
    auto* room = VirtualWorld::Room::Current();
    auto* avatar = room && User::Local() ? TryGetAvatar(*User::Local()) : nullptr;
    if (avatar) avatar->CancelCurrentBehaviour();  // stood at the jar
    if (answer) answer(true);
  };
  ScheduleCommand(OpenModal{.View = UITipJar::Instantiate({command.TipJarId, command.RoomId, command.InstanceId}),
                            .CreateNavController = true,
                            .ShouldClose = leave});
}

// OnGame handlers are given the game, On handlers the executor if they take it. A handler that
// opens its view directly returns it; those that only schedule or start a coroutine return nothing
// or nullptr.
COMMANDS(OnGame<RouteToShop>([](IGame& game, auto&) { game.OpenInShop(nullptr); }),
         On<RouteToGrabs>([](auto&, UICommandExecutor& executor) {
           return executor.OpenScreen(UITabbedShop::Instantiate(Shop::ShopPageIdentifier::Grabs));
         }),
         OnGame<RouteToFurnitureShop>([](IGame& game, auto& command) {
           return game.OpenModal({.View = UITabbedShop::Instantiate(Shop::ShopPageIdentifier::Furniture),
                                  .CreateNavController = true,
                                  .ParentView = command.ParentView});
         }),
         On<RouteToCashShop>(OpenCashShop), On<RouteToCurrencyShop>(OpenCurrencyShop), On<RouteToSale>(OpenSale),
         OnGame<RouteToPremiumOverview>([](IGame& game, auto& command) {
           return game.OpenModal({.View = UIView::Instantiate<UIPremiumOverview>(),
                                  .CreateNavController = true,
                                  .ParentView = command.ParentView});
         }),
         On<RouteToItemCollection>(OpenItemCollection), On<RouteToShopFreeOffer>(OpenFreeOffer),
         On<RouteToRoomBoostTokenStore>([](auto&, UICommandExecutor& executor) {
           OpenTokenStore(executor, "boost tokens", &Shop::TokenShop::RoomBoostTokenICId);
         }),
         On<RouteToVoiceTokenStore>([](auto&, UICommandExecutor& executor) {
           OpenTokenStore(executor, "voice tokens", &Shop::TokenShop::RoomVoiceTokenICId);
         }),
         On<RouteToSellItems>([](auto&) {}),
         On<RouteToSavedItems>([](auto& command, UICommandExecutor& executor) {
           return executor.OpenScreen(UISavedItems::Instantiate(UISavedItems::SavedMode::Default, command.Tab));
         }),
         On<RouteToTipSelection>(OpenTipSelection), On<RouteToTipJar>(OpenTipJar))

}  // namespace Vaziza
