#pragma once

namespace Vaziza {

enum class EmojiCategory {
  Unknown, FrequentlyUsed, Smileys, Animals, Food, Activities, Travel, Objects, Symbols, Flags,
};

struct EmojiData {
  std::string_view Name;        // "waving hand"
  std::string_view ShortNames;  // what people type for it: "+1 thumbsup"; searches look here, too
  std::string_view Unified;     // its code points, as sprites and reactions name it: "1F44B"
  EmojiCategory Category;
  const EmojiData* FirstSkinVariation = nullptr;
  size_t SkinVariationCount = 0;

  std::span<const EmojiData> SkinVariations() const { return {FirstSkinVariation, SkinVariationCount}; }
};

namespace Localization {

// Every emoji that can be picked, in the order of the pickers.
class EmojiTable {
 public:
  static std::span<const EmojiData> AllEmojis();
  static std::vector<EmojiData> AllEmojisIncludingSkinVariations();  // each followed by its own
};

}  // namespace Localization

}  // namespace Vaziza
