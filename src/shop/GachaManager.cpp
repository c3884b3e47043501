/*
 * Gets gachas from the servers, spins them, opens boxes, sends wishes and exchanges rewards, and
 * turns the answers into results for the shop. Actions that change something run inside
 * _spending.Once under a text key, while plain questions go straight to AskServer. Whatever an
 * action brings goes through TakeIn before the result is announced or returned, so listeners find
 * it booked. A gacha table is read only after LoadSpinCurrencies has been awaited for it, as its
 * prices need those currencies. The rarities that can be exchanged are kept between calls in
 * _swappableRarities.
 */
#include "shop/GachaManager.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/ItemNames.h"
#include "analytics/ShopEvents.h"
#include "analytics/ShopTracker.h"
#include "base/Numbers.h"
#include "core/Log.h"
#include "events/EventWallet.h"
#include "events/IEventManager.h"
#include "items/AskServer.h"
#include "items/InventoryManager.h"
#include "net/WireRead.h"
#include "shop/CatalogueSignals.h"
#include "shop/ShopSignals.h"
#include "social/User.h"

namespace Vaziza {

MODULE_CLASS(GachaManager)

namespace shop = fbs::networking::socket::shop;

// Gathers the costs of all gachas into one list and loads them together: two gachas with two costs
// each make five entries with the token, and repeated ones stay in. The tables are read before the
// wait, not after it.
Task<> Shop::LoadSpinCurrencies(std::vector<const fbs::shop::Gacha*> gachas) {
  std::vector<CurrencyCost> costs{{CurrencyType::CustomCurrency, 1, "unicorn_token"}};  // which all of them may show
  for (auto* gacha : gachas) {
    for (auto* cost : Entries(gacha ? gacha->costs() : nullptr)) costs.push_back(CurrencyCost::Read(cost));
  }
  try {
    co_await LoadCurrencies(std::move(costs));
  } catch (const AsyncCancelException&) {
    // A cancel is no failed load and has to reach the caller; swallowed here, the caller would go
    // on as if the prices had been dealt with.
    throw;
  } catch (const Error& error) {
    // Ends here, so that callers still read and show the gacha.
    Log::Warning("Prices of gachas: {}", error.Message());
  }
}

std::vector<Shop::SpinGachaBonusReward> Shop::ReadBonusRewards(
    const flatbuffers::Vector<flatbuffers::Offset<shop::SpinGachaBonusReward>>* tables) {
  return ReadAll(tables, [](const shop::SpinGachaBonusReward& bonus) {
    return SpinGachaBonusReward{GameItem::Read(bonus.rewards()), bonus.type()};
  });
}

Task<Ref<Shop::Gacha>> GachaManager::GetGachaAsync(std::string gachaId) {
  if (!User::Local()) co_return nullptr;
  WireBuilder builder;
  // The text is written before the table is begun, since FlatBuffers doesn't allow a string to be
  // built inside an open table.
  const auto request = shop::CreateGetGachaRequest(builder, builder.Text(gachaId));
  const auto answer = co_await AskServer<shop::GetGachaResponse>(std::move(builder), request);
  if (!answer->gacha()) co_return nullptr;
  // The answer stays in this coroutine's frame, so its table is still there to be read after the
  // wait.
  co_await Shop::LoadSpinCurrencies({answer->gacha()});
  co_return Shop::Gacha::Read(*answer->gacha());
}

// --- Spinning

Task<Ref<const Shop::GachaSpinResult>> GachaManager::RequestSpinGachaAsync(std::string gachaId,
                                                                           Shop::GachaButton button, Drop drop,
                                                                           bool shownMultiSpinConfirmation) {
  using Result = Ref<const Shop::GachaSpinResult>;
  // This method is no coroutine and returns at once, so the task needs copies of the arguments,
  // not references. The key names the gacha but not the button: one spin and ten spins of the same
  // gacha share it.
  return _spending.Once("spin " + gachaId, [=]() -> Task<Result> {
    // An empty result rather than null, unlike GetGachaAsync, so callers can look into it without
    // a check.
    if (!User::Local()) co_return std::make_shared<const Shop::GachaSpinResult>();
    // The price of a single spin; how many there are travels separately in Spins.
    const auto cost = button.SpinCost();
    WireBuilder builder;
    const auto id = builder.Text(gachaId);
    // Offset 0 leaves the field out of the request, which is how a spin without a price is sent.
    const auto price = cost ? cost->Cost.Serialize(builder) : 0;
    // The count has one byte on the wire: 300 goes as 255, where a plain cast would make it 44.
    const auto request = shop::CreateSpinGachaRequestV2(builder, id, button.GetFreeSpinType(),
                                                        shop::GachaSpinType::Default, Saturate<uint8_t>(button.Spins),
                                                        price);
    const auto answer = co_await AskServer<shop::SpinGachaResponseV2>(std::move(builder), request);

    auto result = std::make_shared<Shop::GachaSpinResult>();
    result->Rewards = GameItem::Read(answer->rewards());
    result->BonusRewards = Shop::ReadBonusRewards(answer->bonus_rewards());
    result->SpinCount = button.Spins;
    result->FreeSpinType = button.GetFreeSpinType();
    result->SpinCost = cost;
    const auto won = result->AllRewardItems();
    // Items and wallet go in together, so nobody sees one without the other. The empty list stands
    // where SwapGachaRewardsAsync passes the items given up.
    TakeIn(Items(won.begin(), won.end()), {}, answer->wallet());
    auto* events = Module::TryGet<Events::IEventManager>();
    // The user has it by now: whatever fails from here on must not keep it from being shown.
    if (events && answer->event_wallet()) {
      Guarded([&] { events->UpdateWallet(Events::EventWallet::Read(*answer->event_wallet())); });
    }
    if (answer->gacha()) {
      // Stays outside Guarded, whose plain lambda can't wait for anything; errors of loading are
      // handled in LoadSpinCurrencies.
      co_await Shop::LoadSpinCurrencies({answer->gacha()});
      Guarded([&] {
        // Set before tracking, so that an error while tracking doesn't cost the result its gacha.
        // If the reading itself fails, Gacha stays unset and the spin isn't tracked.
        result->Gacha = Shop::Gacha::Read(*answer->gacha());
        ShopTracker::TrackGachaSpin(*result, drop ? std::optional(*drop) : std::nullopt, shownMultiSpinConfirmation);
      });
    }
    // Listeners share this very object, so all its fields have to be filled by now. It is
    // announced even if the answer brought no gacha.
    Signal::Announce(Shop::GachaSpun{result});
    co_return result;
  });
}

Task<Shop::BlindboxOpenRewardResult> GachaManager::OpenBlindboxGachaRewardsAsync(std::string gachaId, Items seenItems) {
  return _spending.Once("open boxes of " + gachaId, [=]() -> Task<Shop::BlindboxOpenRewardResult> {
    WireBuilder builder;
    const auto id = builder.Text(gachaId);
    const auto request =
        shop::CreateOpenBlindboxGachaRewardsRequest(builder, id, GameItem::Serialize(seenItems, builder));
    const auto answer = co_await AskServer<shop::OpenBlindboxGachaRewardsResponse>(std::move(builder), request);
    // UpdatedGacha starts as null and stays so if the answer has none or it can't be read; the
    // bonuses are returned all the same.
    Shop::BlindboxOpenRewardResult result{nullptr, Shop::ReadBonusRewards(answer->bonus_rewards())};
    Items won;
    // TakeIn wants one flat list: bonuses of two and three items become five items.
    for (auto& bonus : result.BonusRewards) won.insert(won.end(), bonus.Rewards.begin(), bonus.Rewards.end());
    TakeIn(won);
    if (answer->updated_gacha()) {
      co_await Shop::LoadSpinCurrencies({answer->updated_gacha()});
      Guarded([&] { result.UpdatedGacha = Shop::Gacha::Read(*answer->updated_gacha()); });
    }
    co_return result;
  });
}

// --- Odds and wishes

Task<Shop::GachaProbabilitiesResponse> GachaManager::GetGachaProbabilitiesAsync(Ref<const Shop::Gacha> gacha) {
  // gacha must not be null, as it is read before anything is sent. Its secret rewards go along
  // with its id.
  Items secrets;
  for (auto& reward : gacha->SecretRewards) secrets.push_back(reward.Item);
  WireBuilder builder;
  const auto id = builder.Text(gacha->Id);
  const auto request = shop::CreateGetGachaProbabilitiesRequest(builder, id, GameItem::Serialize(secrets, builder));
  // The awaited answer is a temporary that lives until the end of this statement, so Read can
  // still use its table.
  co_return Shop::GachaProbabilitiesResponse::Read(
      *co_await AskServer<shop::GetGachaProbabilitiesResponse>(std::move(builder), request));
}

Task<Ref<Shop::Gacha>> GachaManager::WishGachaRewardAsync(std::string gachaId, std::string itemId) {
  // The item is part of the key, so wishes for two items of one gacha don't count as the same
  // request.
  return _spending.Once("wish of " + gachaId + " for " + itemId, [=]() -> Task<Ref<Shop::Gacha>> {
    WireBuilder builder;
    const auto gacha = builder.Text(gachaId), item = builder.Text(itemId);
    const auto request = shop::CreateWishGachaItemRequest(builder, gacha, item);
    const auto answer = co_await AskServer<shop::WishGachaItemResponse>(std::move(builder), request);
    // Unlike a spin, a wish has nothing to return but the gacha, so the answer has to bring one.
    const auto& table = Needed(answer->gacha());
    co_await Shop::LoadSpinCurrencies({&table});
    const auto updated = Shop::Gacha::Read(table);
    // Looked up in the updated gacha because only the id was passed in, and the event needs type
    // and name. An item that isn't among Rewards is not logged, but the update is still announced.
    const auto wished = std::ranges::find_if(updated->Rewards, [&](auto& one) { return one.Item->Id == itemId; });
    if (wished != updated->Rewards.end()) {
      const auto& name = updated->NonLocalizedTitle;
      Analytics::Log(Analytics::ShopWishedGachaItem{.gacha_id = updated->Id,
                                                    .gacha_name = name.empty() ? updated->Title : name,
                                                    .item_id = itemId,
                                                    .item_type = std::string(AnalyticsName(wished->Item->Type)),
                                                    .item_name = wished->Item->DisplayName()});
    }
    Signal::Announce(Shop::GachaUpdated{updated});
    co_return updated;
  });
}

// --- Exchanging what one doesn't want

Task<Shop::GachaSwapRewards> GachaManager::GetGachaSwapRewardsAsync(std::string swapRewardsId) {
  WireBuilder builder;
  const auto request = shop::CreateGetGachaSwapRewardsRequest(builder, builder.Text(swapRewardsId));
  const auto answer = co_await AskServer<shop::GetGachaSwapRewardsResponse>(std::move(builder), request);
  co_return Shop::GachaSwapRewards::Read(answer->swap_table());
}

Task<std::vector<ItemRarity>> GachaManager::GetSwappableRarities(std::string swapRewardsId) {
  // An empty id asks nobody and gives an empty list.
  if (!swapRewardsId.empty() && !_swappableRarities.contains(swapRewardsId)) {
    std::vector<ItemRarity> rarities;
    for (auto& one : (co_await GetGachaSwapRewardsAsync(swapRewardsId)).RarityRewards) rarities.push_back(one.Rarity);
    // Stored only once the answer has been read, so after an error the next call asks again. An
    // empty list is stored too and isn't asked for twice.
    _swappableRarities[swapRewardsId] = std::move(rarities);
  }
  co_return KnownSwappableRarities(swapRewardsId);
}

// Never asks the servers. An empty list can mean that nothing can be exchanged or that nobody has
// asked yet.
std::vector<ItemRarity> GachaManager::KnownSwappableRarities(const std::string& swapRewardsId) const {
  const auto known = _swappableRarities.find(swapRewardsId);
  return known == _swappableRarities.end() ? std::vector<ItemRarity>() : known->second;
}

Task<IGachaManager::Items> GachaManager::SwapGachaRewardsAsync(std::string swapRewardsId, std::string gachaId,
                                                               Items itemsToSwap) {
  return _spending.Once("exchange of " + gachaId, [=]() -> Task<Items> {
    WireBuilder builder;
    const auto id = builder.Text(swapRewardsId), gacha = builder.Text(gachaId);
    const auto request =
        shop::CreateSwapGachaRewardsRequest(builder, id, gacha, GameItem::Serialize(itemsToSwap, builder));
    const auto answer = co_await AskServer<shop::SwapGachaRewardsResponse>(std::move(builder), request);
    const auto received = Shop::ReadRewards(answer->rewards());
    // What came in goes first, what was handed over second; swapped, the booking would be the
    // wrong way round.
    TakeIn(received, itemsToSwap);
    if (received.empty()) ReloadInventory();  // servers need not say what it was
    co_return received;
  });
}

}  // namespace Vaziza
