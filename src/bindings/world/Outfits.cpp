#include "avatar/CharacterOutfit.h"
#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

constexpr int NoColor = -1;

// A piece of clothing that scripts hold. What they dye changes in the outfit that it is from.
struct CharacterClothing {
  std::string id;
  int color = NoColor, style = 0;
  std::weak_ptr<CharacterOutfit> outfit{};
  size_t place = 0;

  ClothingEntity ToEntity() const {
    return {.DescriptorId = id, .ColorId = color == NoColor ? ColorId::Default : ColorId(color), .StyleIndex = uint32_t(std::max(style, 0))};
  }
  void SetColor(int value) {
    color = value;
    const auto worn = outfit.lock();
    if (!worn || place >= worn->Outfit.Clothing().size()) return;
    auto clothing = worn->Outfit.Clothing();
    clothing[place] = ToEntity();
    worn->Outfit = worn->Outfit.WithClothing(std::move(clothing));
  }
};

// The pieces of each outfit that scripts have asked for: always the same ones.
struct Wardrobe {
  struct Entry {
    std::weak_ptr<CharacterOutfit> outfit;
    std::vector<Ref<CharacterClothing>> clothing;
  };
  std::map<const CharacterOutfit*, Entry> entries;

  const std::vector<Ref<CharacterClothing>>& Of(const Ref<CharacterOutfit>& outfit) {
    std::erase_if(entries, [](auto& entry) { return entry.second.outfit.expired(); });
    auto& entry = entries[outfit.get()];
    const auto& worn = outfit->Outfit.Clothing();
    if (entry.outfit.expired() || entry.clothing.size() != worn.size()) {
      entry = {outfit, {}};
      for (size_t i = 0; i < worn.size(); ++i) {
        entry.clothing.push_back(std::make_shared<CharacterClothing>(
            CharacterClothing{worn[i].DescriptorId, int(worn[i].ColorId), int(worn[i].StyleIndex), outfit, i}));
      }
    }
    return entry.clothing;
  }
};
Wardrobe& Here() { return ScriptWorld::Here().Part<Wardrobe>(); }

const Bound clothing = Bind<CharacterClothing>("CharacterClothing")
    .New<[](std::string id, std::optional<int> color, std::optional<int> style) {
      return std::make_shared<CharacterClothing>(CharacterClothing{std::move(id), color.value_or(NoColor), style.value_or(0)});
    }>()
    .Property<"color", &CharacterClothing::color, &CharacterClothing::SetColor>()
    .Getter<"id", &CharacterClothing::id>();

const Bound outfit = Bind<CharacterOutfit, ScriptableObjectKind>("CharacterOutfit")
    .Static<"CreateInstance",
            [](std::vector<Ref<CharacterClothing>> pieces) {
              std::erase(pieces, nullptr);
              std::vector<ClothingEntity> clothing;
              for (auto& piece : pieces) clothing.push_back(piece->ToEntity());
              auto made = std::make_shared<CharacterOutfit>(CharacterOutfit{Outfit(std::move(clothing))});
              for (size_t i = 0; i < pieces.size(); ++i) {
                pieces[i]->outfit = made;
                pieces[i]->place = i;
              }
              Here().entries[made.get()] = {made, std::move(pieces)};
              return made;
            },
            [](std::vector<std::string> ids, std::optional<std::string> skeleton, std::optional<bool> fallbacks) {
              const auto worn = Outfit::FromIds(ids, fallbacks.value_or(true));
              return std::make_shared<CharacterOutfit>(skeleton && !skeleton->empty() ? CharacterOutfit{worn, *skeleton}
                                                                                      : CharacterOutfit{worn});
            }>()
    .Getter<"clothing", [](Ref<CharacterOutfit> self) { return Here().Of(self); }>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
