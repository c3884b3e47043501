#pragma once

namespace Vaziza {

class GameItem;

// What has changed in the shop while somebody looks at it.
namespace Shop {

class Gacha;
struct GachaReward;
struct GachaSpinResult;
struct MyListing;
struct ShopPage;
struct ShopPageLink;

struct ShopPageUpdated {
  Ref<Shop::ShopPage> ShopPage;
};
struct ShopPageLinkUpdated {  // the user wants to hear of that drop, or no longer
  Ref<ShopPageLink> Drop;
};
struct ItemCollectionStockUpdate {
  std::string CollectionId;
  uint32_t SectionIndex, OfferIndex;  // as the servers count; there may be none
  uint32_t Stock, TotalCollectionStock;
};

struct GachaUpdated {  // in place of the one with its id
  Ref<Shop::Gacha> Gacha;
};
struct GachaSpun {
  Ref<const GachaSpinResult> Result;
};
struct GachaWishedItemWon {
  std::string GachaId;
  Ref<const GachaReward> WishedItem;
};

struct MarketplaceItemPicked {  // by the user, to sell it
  Ref<const GameItem> Item;
};
struct MarketplaceListingCreated {
  Ref<const MyListing> Listing;
};

}  // namespace Shop

}  // namespace Vaziza
