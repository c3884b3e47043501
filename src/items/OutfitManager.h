#pragma once
#include "avatar/Look.h"
#include "items/ClothingType.h"
#include "net/Changes.h"
#include "net/ISession.h"

namespace Vaziza {

// What the user wears, and the outfits that they keep.
class OutfitManager final : public ModuleOf<OutfitManager> {
 public:
  void Unload() override;

  bool AllowPremiumColors() const;  // now: it changes with the subscription
  Task<> SaveOutfitAsync(Outfit outfit);  // the user wears what the servers make of it
  // What the user wears may have a colour that they no longer may: then it gets the usual one.
  void ValidateLocalUserOutfit();
  ColorId GetColorForCurrentOutfit(ClothingType type) const;  // 0: there is no such piece; not chosen: no outfit

  Task<std::vector<SavedOutfit>> GetOutfitsAsync();
  Task<> AddSavedOutfitAsync(Outfit outfit);  // once, however often it is pressed meanwhile
  Task<> RemoveSavedOutfitAsync(std::string id);
  Task<SavedOutfit> UpdateSavedOutfitAsync(SavedOutfit outfit);

 private:
  Changes _changes;
  Ref<AsyncContext> _validating;
  INJECT(ISession, _session);
};

// The outfit with the usual colour wherever it has one that it may not have; none if there is no such piece. Pieces of
// which nothing is known stay as they are.
std::optional<Outfit> ReplaceInvalidColors(const Outfit& outfit, bool allowPremium);

}  // namespace Vaziza
