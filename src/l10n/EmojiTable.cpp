/*
 * Gives out the generated emoji table, either as a view of it or as a new list with the skin
 * variations put in behind their emojis.
 */
#include "l10n/EmojiTable.h"

namespace Vaziza::Localization {

namespace {

#include "l10n/Emojis.inc"  // made from Unicode's list

}  // namespace

std::span<const EmojiData> EmojiTable::AllEmojis() { return emojis; }

std::vector<EmojiData> EmojiTable::AllEmojisIncludingSkinVariations() {
  std::vector<EmojiData> all;
  for (auto& emoji : emojis) {
    all.push_back(emoji);
    auto variations = emoji.SkinVariations();
    all.insert(all.end(), variations.begin(), variations.end());
  }
  return all;
}

}  // namespace Vaziza::Localization
