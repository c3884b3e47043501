/*
 * Checks the emoji table's order, variations, categories and short names, finding entries by their
 * code points.
 */
#include "l10n/EmojiTable.h"

namespace Vaziza::Localization {

TEST(EmojiTable, ListsVariationsBehindTheirEmoji) {
  auto all = EmojiTable::AllEmojisIncludingSkinVariations();
  std::map<std::string_view, size_t> positions;
  for (size_t i = 0; i < all.size(); ++i) positions[all[i].Unified] = i;
  // An emoji listed twice would overwrite its own position and make the map smaller than the list.
  EXPECT_EQ(positions.size(), all.size());
  // The first skin tone has to follow its base emoji directly.
  EXPECT_EQ(positions.at("1F44B-1F3FB"), positions.at("1F44B") + 1);
  EXPECT_EQ(all[positions.at("1F44B")].SkinVariations().size(), 5u);
  EXPECT_EQ(all[positions.at("1F9D1-200D-1F9B0")].SkinVariations().size(), 5u);  // person: red hair
  EXPECT_EQ(all[positions.at("0023-FE0F-20E3")].Category, EmojiCategory::Symbols);
  EXPECT_EQ(all[positions.at("1F44D")].ShortNames, "+1 thumbsup");
  EXPECT_FALSE(positions.contains("1FAE8"));  // newer than what texts are searched for
  EXPECT_LT(EmojiTable::AllEmojis().size(), all.size());
}

}  // namespace Vaziza::Localization
