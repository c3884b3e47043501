/*
 * Turns the shop's answer about one item into plain values, and separately sums up a list of items
 * by rarity. Parts that the answer lacks stay none or empty, so readers of the details must check
 * the item and the listing before use.
 */
#include "items/ItemDetails.h"

#include "items/GameItem.h"
#include "net/WireRead.h"

namespace Vaziza {

ItemDetails ItemDetails::Read(const fbs::networking::socket::shop::GetItemDetailsResponse& response) {
  using flatbuffers::GetString;
  ItemDetails details{.Item = response.item() ? GameItem::Read(*response.item()) : nullptr,
                      .AvailableInGrabs = Texts(response.available_in_grabs()),
                      .AvailableInSales = Texts(response.available_in_sales()),
                      .InspiredBy = Texts(response.inspired_by()),
                      .ItemDescriptionKey = GetString(response.item_description()),
                      .ContainerDetails = Vaziza::ContainerDetails::Read(response.container_details()),
                      .OwnerName = GetString(response.owner_name()),
                      .GiftedByUserId = GetString(response.gifted_by_user_id()),
                      .GiftedByUserName = GetString(response.gifted_by_user_name()),
                      .ListingMetadata = {}};
  // Read() takes a reference, so it is called only when there is a listing; otherwise the field
  // stays none.
  if (auto* listing = response.marketplace_metadata()) {
    details.ListingMetadata = Vaziza::ListingMetadata::Read(*listing);
  }
  return details;
}

// Sums amounts, not entries: one entry of 2 epic items adds 2 to EpicCount. The entries themselves
// must not be none.
GameItemRarityCount::GameItemRarityCount(std::span<const Ref<const GameItem>> items) {
  for (auto& item : items) {
    if (const auto value = item->GoldValue()) {
      // The value is for one piece: 3 pieces worth 50 each add 150. Skipping the rest keeps them
      // out of the rarity counts, so nothing is counted twice.
      GoldCount += *value * item->Amount;
      continue;
    }
    using enum ItemRarity;
    // A reference to the chosen counter, so the addition below changes the member. Rarities not
    // named here end up in NoneCount.
    auto& count = item->Rarity == Common      ? CommonCount
                  : item->Rarity == Uncommon  ? UncommonCount
                  : item->Rarity == Rare      ? RareCount
                  : item->Rarity == Epic      ? EpicCount
                  : item->Rarity == Legendary ? LegendaryCount
                                              : NoneCount;
    count += item->Amount;
  }
}

}  // namespace Vaziza
