/*
 * Declares the module that serves the shop's pages, item tabs, offers, collections and searches
 * behind IShopCatalogue. Every request hands back a Task, so a caller has to await it before using
 * the result. The features and the token shop are also held as members, shared and read-only.
 */
#pragma once
#include "net/Changes.h"
#include "shop/IShopCatalogue.h"

namespace Vaziza {

class ShopCatalogue final : public ModuleOf<ShopCatalogue, IShopCatalogue> {
 public:
  Task<> LoadAsync(Ref<AsyncContext> context) override;

  Task<Ref<const Shop::ShopFeatures>> GetShopFeaturesAsync() override;
  Task<Ref<const Shop::TokenShop>> GetTokenShopAsync() override;
  Task<Ref<Shop::ShopPage>> GetShopPageAsync(Page page) override;
  Task<std::vector<Ref<Shop::ShopItemEntry>>> GetShopItemTabAsync(Page page, std::string tabId) override;
  Task<Shop::ShopPageOfferDetails> FetchShopOfferDetails(Page page, std::string offerId) override;
  Task<Ref<Shop::ItemCollection>> GetItemCollectionAsync(std::string collectionId) override;
  Task<> SetDropNotificationAsync(Ref<Shop::ShopPageLink> link, bool enable) override;
  Task<Links> GetCurrenciesShopLinks(std::vector<CurrencyCost> currencies) override;
  Task<Shop::GiftPage> GetGiftPage(int page) override;
  Task<ItemDetails> GetItemDetailsAsync(Ref<const GameItem> item) override;
  Task<Items> SearchItemsAsync(std::string query, int page) override;

 private:
  // The const keeps one holder of the shared object from changing it for the others.
  Ref<const Shop::ShopFeatures> _features;  // both stay, whoever signs in
  Ref<const Shop::TokenShop> _tokenShop;
  Changes _changes;
};

}  // namespace Vaziza
