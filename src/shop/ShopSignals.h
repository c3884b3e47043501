#pragma once
#include "avatar/ColorId.h"
#include "core/signals/Types.h"

// The shop, events, the closet and pets.
namespace Vaziza::Signals {

struct ShowSalePopupUI {
  Ref<Shop::IAPSaleV2> Sale;
  bool IsFromHudHead = false;
  Ref<const void> Lease{};  // keep it as long as the popup is there: then comes the next one
};
struct OpenToShopToFeature {
  ShopFeature Feature;
};
struct VideoAdStateChanged {
  Ref<Shop::Offerwalls::VideoAdService> Service;
  bool IsPlaying;
};
struct EventWalletUpdated {
  Ref<Events::EventWallet> Wallet;
};

struct ClothingPaletteChanged {
  const ClothingPaletteMap* Palette;  // to compare with one's own
  fbs::clothing::ClothingType ClothingType;
  Vaziza::ColorId ColorId;
};
struct SavedOutfitsChanged {};

struct PetEditLook {
  Ref<PetItem> Pet;
};
struct PetSaveLook {  // the editor closed
  Ref<PetItem> Pet;
  bool Canceled;
};
struct PetBindItems {
  int BindingsCount;
};

// Something covers the whole screen: views below stop drawing, and look again once it is gone.
struct AvatarViewDeactivateRequest {};
struct AvatarViewUpdateVisibilityRequest {};
struct CardViewDeactivateRequest {};
struct CardViewUpdateVisibilityRequest {};

}  // namespace Vaziza::Signals
