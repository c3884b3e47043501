#pragma once
#include "avatar/Outfit.h"
#include "screens/closet/PageGroup.h"
#include "social/FilterTypes.h"
#include "ui/EventConstants.h"

namespace Vaziza {
class PetItem;
struct OpenClosetForCustom;
struct OutfitOfTheDayInfo;
}

namespace Vaziza::UI {

// What a closet is opened for. A new one is the user's own: what is saved there they wear.
struct ClosetMode {
  std::string Title{}, SaveText{};  // empty: none, the usual one
  std::optional<ClosetPrompt> Prompt{};  // said once
  std::optional<Vaziza::Outfit> Start{};  // none: what the user wears
  PageGroup FirstPage = PageGroup::All;

  // What there is to wear. Pages on which there is nothing are left out, if it is not the user's own wardrobe.
  using Clothes = std::vector<Ref<ClothingItem>>;
  std::function<Task<Clothes>()> LoadClothes{};
  bool HasOwnClothes = true, HasOwnPages = true;  // pages also where there are only those
  std::function<bool(const ClothingDescriptor&)> IsAllowed{};  // none: everything; the rest is taken off
  bool HasPets = true, HasLooks = true, HasLayers = true, HasCamera = true;
  bool MustOwnToKeep = false;  // a look; what is lent can be worn here, but not kept
  FilterTypes::SortType Sort{};

  std::function<void(const Vaziza::Outfit&)> OnSave{};  // in place of wearing it
  bool KeepsOnLeaving = false;  // whoever leaves in another way has saved, too
  bool LeadsToPost = false;  // saving opens what makes one of it; the closet waits below
  std::function<void()> OnClosedWithoutSaving{};        // once, when it has gone
  Ref<PetItem> Pet{};  // whose look is edited, and nothing else

  bool IsOwn() const { return !OnSave && !Pet; }
  static ClosetMode ForOutfitOfTheDay(Ref<const OutfitOfTheDayInfo> info, std::function<void(const Vaziza::Outfit&)> onSave);
  // What is worn in a look, not by the user.
  static ClosetMode ForLook(const Vaziza::Outfit& start, std::function<void(const Vaziza::Outfit&)> onSave);
  static ClosetMode ForStyleEvent(std::string title, std::optional<ClosetPrompt> prompt,
                                  const std::optional<Vaziza::Outfit>& start,
                                  std::function<void(const Vaziza::Outfit&)> onSave);
  static ClosetMode ForWorld(const OpenClosetForCustom& command);
};

}  // namespace Vaziza::UI
