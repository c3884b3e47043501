/*
 * Lets scripts make outfits, read their clothing and dye single pieces. Scripts hold pieces as
 * shared objects while an outfit holds plain entities, so the Wardrobe of the current world
 * remembers which objects stand for which outfit. Reading clothing goes through Of, and setting a
 * color goes through Update, which writes the change back into the outfits concerned. Both rely on
 * a piece having the same index in its entry as in the outfit.
 */
#include "avatar/CharacterOutfit.h"
#include "avatar/ClothingCollection.h"
#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

// The pieces of each outfit that scripts have asked for: always the same ones. What they dye changes there, too.
struct Wardrobe {
  struct Entry {
    // Weak, so that remembering the pieces does not keep an outfit alive.
    std::weak_ptr<CharacterOutfit> outfit;
    std::vector<Ref<CharacterClothing>> clothing;
  };
  std::map<const CharacterOutfit*, Entry> entries;

  const std::vector<Ref<CharacterClothing>>& Of(const Ref<CharacterOutfit>& outfit) {
    // Entries of outfits that are gone are swept out at each request. The keys are bare addresses,
    // which a later outfit may get again.
    std::erase_if(entries, [](auto& entry) { return entry.second.outfit.expired(); });
    auto& entry = entries[outfit.get()];
    const auto& worn = outfit->Outfit.Clothing();
    // A new entry has an empty weak pointer, which counts as expired, so it is filled here too. If
    // the outfit now has four pieces and the entry three, all four are made anew, and the objects
    // handed out before are no longer linked to the outfit.
    if (entry.outfit.expired() || entry.clothing.size() != worn.size()) {
      entry = {outfit, {}};
      for (size_t i = 0; i < worn.size(); ++i) {
        entry.clothing.push_back(std::make_shared<CharacterClothing>(
            CharacterClothing{worn[i].DescriptorId, int(worn[i].ColorId), int(worn[i].StyleIndex)}));
      }
    }
    return entry.clothing;
  }
  void Update(const CharacterClothing& piece) {  // in the outfits that have it
    for (auto& [key, entry] : entries) {
      const auto outfit = entry.outfit.lock();
      for (size_t i = 0; outfit && i < entry.clothing.size(); ++i) {
        // Compared by identity, not by content: two equal shirts are still two pieces. The loop
        // goes on after a match, since one object may be in several outfits or twice in one.
        if (entry.clothing[i].get() != &piece) continue;
        // A copy of the list is changed and a new Outfit is made from it, which then replaces the
        // old one.
        auto clothing = outfit->Outfit.Clothing();
        clothing[i] = piece.ToEntity();
        outfit->Outfit = outfit->Outfit.WithClothing(std::move(clothing));
      }
    }
  }
};
Wardrobe& Here() { return ScriptWorld::Here().Part<Wardrobe>(); }

const Bound clothing = Bind<CharacterClothing>("CharacterClothing")
    .New<[](std::string id, std::optional<int> color, std::optional<int> style) {
      return std::make_shared<CharacterClothing>(CharacterClothing{std::move(id), color.value_or(-1), style.value_or(0)});
    }>()
    .Property<"color", &CharacterClothing::ColorId, [](CharacterClothing& piece, int color) {
      // The color must be set first, because Update reads it from the piece.
      piece.ColorId = color;
      Here().Update(piece);
    }>()
    .Getter<"id", &CharacterClothing::DescriptorId>();

const Bound outfit = Bind<CharacterOutfit, ScriptableObjectKind>("CharacterOutfit")
    .Static<"CreateInstance",
            [](std::vector<Ref<CharacterClothing>> pieces) {
              // Nulls have to go before the pieces are filed, or the indices in the entry would
              // not match those in the outfit.
              std::erase(pieces, nullptr);
              std::vector<ClothingEntity> clothing;
              for (auto& piece : pieces) clothing.push_back(piece->ToEntity());
              auto made = std::make_shared<CharacterOutfit>(CharacterOutfit{Outfit(std::move(clothing))});
              // Files the script's own objects, so that reading clothing gives these back and
              // dyeing them later reaches the outfit.
              Here().entries[made.get()] = {made, std::move(pieces)};
              return made;
            },
            [](std::vector<std::string> ids, std::optional<std::string> skeleton, std::optional<bool> fallbacks) {
              // No entry is filed in this form; Of makes the pieces when a script first asks for
              // them. An empty skeleton counts as none.
              const auto worn = Outfit::FromIds(ids, fallbacks.value_or(true));
              return std::make_shared<CharacterOutfit>(skeleton && !skeleton->empty() ? CharacterOutfit{worn, *skeleton}
                                                                                      : CharacterOutfit{worn});
            }>()
    .Getter<"clothing", [](Ref<CharacterOutfit> self) { return Here().Of(self); }>()
    .Stored();

const Bound collection = Bind<ClothingCollection, ScriptableObjectKind>("ClothingCollection")
    .Getter<"clothing", &ClothingCollection::Clothing>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
