/*
 * Turns the server's shop page tables into the objects that the game works with. ShopPage::Read
 * builds a page from its tabs, links and free offers, and passes the identifier it was asked for
 * down to each offer. Unseen marks come with the tables, and an item's mark can be worked out
 * again later from the user's unseen indicators.
 */
#include "shop/ShopPage.h"

#include "core/Dates.h"
#include "net/WireRead.h"
#include "social/UnseenIndicators.h"

namespace Vaziza::Shop {

using flatbuffers::GetString;

std::string ToRawId(ShopPageIdentifier page) {
  switch (page) {
    case ShopPageIdentifier::Clothes: return "collections_combined";
    case ShopPageIdentifier::Furniture: return "interior";
    case ShopPageIdentifier::Grabs: return "gacha";
    case ShopPageIdentifier::Storefront: return "storefront";
    default: return "";
  }
}

Ref<ShopItemEntry> ShopItemEntry::Read(const fbs::shop::ShopItemEntry& table, ShopPageIdentifier page,
                                       std::string tabId) {
  return std::make_shared<ShopItemEntry>(GameItem::Read(Needed(table.item())), table.is_unseen(), page,
                                         std::move(tabId));
}

void ShopItemEntry::UpdateIsUnseen(const Indicators::UnseenIndicators& unseen) {
  // The server's name of the page and the tab id together say where to look, so the same item can
  // be unseen on one tab and seen on another.
  IsUnseen = unseen.IsNewItem({ToRawId(Page), TabId}, Item->Id);
}

Ref<ShopPageOffer> ShopPageOffer::Read(const fbs::shop::ShopPageOffer& table, ShopPageIdentifier page) {
  auto offer = std::make_shared<ShopPageOffer>();
  offer->Id = GetString(table.offer_id());
  offer->ShopPage = page;
  offer->Type = table.type();
  // The server sends a time span; kept as a point in time, it lets IsAvailable compare it with the
  // clock whenever asked.
  offer->AvailableInUtc = ToDateTimeRelative(table.available_in());
  offer->Entries = ReadAll(table.entries(), [](const fbs::shop::ShopPageOfferEntry& entry) -> Ref<const ShopPageOfferEntry> {
    return std::make_shared<ShopPageOfferEntry>(GetString(entry.gacha_id()), GetString(entry.thumbnail_url()));
  });
  offer->IsUnseen = table.is_unseen();
  return offer;
}

bool ShopPageOffer::ContainsGacha(const std::string& gachaId) const {
  return std::ranges::any_of(Entries, [&](auto& entry) { return entry->GachaId == gachaId; });
}

Ref<ShopPage> ShopPage::Read(const fbs::networking::socket::shop::GetShopPageResponse& response,
                             ShopPageIdentifier pageId) {
  auto page = std::make_shared<ShopPage>();
  page->PageId = pageId;
  page->ItemTabs = ReadAll(response.tabs(), [](const fbs::shop::ShopItemTab& tab) {
    return ShopItemTab{GetString(tab.tab_id()), GetString(tab.title())};
  });
  // The tabs are read from the response itself, so without a page table they are still filled,
  // while links and offers stay empty.
  if (auto* table = response.page()) {
    page->DisplayId = GetString(table->disp_id());
    page->Links = ShopPageLink::Read(table->links());
    page->Offers = ReadAll(table->free_offers(), [&](const fbs::shop::ShopPageOffer& offer) {
      return ShopPageOffer::Read(offer, pageId);
    });
  }
  return page;
}

}  // namespace Vaziza::Shop
