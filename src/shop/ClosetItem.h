#pragma once
#include "items/ClothingEntity.h"
#include "items/CurrencyCost.h"
#include "items/GameItem.h"

namespace Vaziza {

class Outfit;
struct ProfileBackground;

namespace Shop {

// An item as the closet shows it: what the user has of it, what it costs, and how it is worn.
class ClosetItem {
 public:
  Ref<const GameItem> Item{};
  std::optional<CurrencyCost> Price{};  // none: it isn't sold
  std::string AvailableInGrabId{};      // where it is won instead
  std::optional<ColorId> Color{};       // that was chosen
  std::optional<uint32_t> SelectedStyle{};
  bool IsNFI = false, IsMarketplace = false;
  bool IsOwnedOverride = false;  // it counts as owned, whatever the inventory says

  static ClosetItem Read(const fbs::shop::ClosetShopItem& table);
  static ClosetItem Of(const ClothingItem& item, bool isOwned);
  flatbuffers::Offset<fbs::shop::ClosetShopItem> Serialize(WireBuilder& builder) const;  // of one with a price

  ItemKey Key() const { return Item->Key(); }
  bool IsAvailable() const { return AvailableInGrabId.empty() && Item->Amount > 0 && Price; }  // to be bought here
  bool IsOwned() const;
  bool IsNew() const;  // the user has it and hasn't seen it yet
  std::optional<ClothingEntity> Clothing() const;  // none: nobody wears it
  friend bool operator==(const ClosetItem& a, const ClosetItem& b) {
    return a.Key() == b.Key() && a.IsOwned() == b.IsOwned();
  }
};

// All that makes up a look: clothes, the sets that they belong to, the pet, the emote and the background. Bodies belong
// to nobody. What isn't known is left out; the second one asks for it first.
std::vector<ClosetItem> GetOwnedClosetItems(const Outfit& outfit, const std::string& emoteId,
                                            const ProfileBackground* background, bool isOwned);
Task<std::vector<ClosetItem>> GetInspectorItemsAsync(Outfit outfit, std::string emoteId,
                                                     Ref<const ProfileBackground> background);

}  // namespace Shop

}  // namespace Vaziza
