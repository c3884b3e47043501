/*
 * Tests three plain functions behind the season and mission screens: where a text can be cut as it
 * unfolds, how far a progress bar is filled, and how the rewards of a premium pass are gathered
 * into rows. None of them needs a view, so each is called with made-up input and its result
 * compared.
 */
#include "items/GameItem.h"
#include "screens/missions/MissionsRewards.h"
#include "screens/season/UISeasonHint.h"
#include "screens/season/UISeasonPremiumPass.h"

namespace Vaziza {

// What somebody says unfolds letter by letter: tags take no time, and nothing that is one letter is cut in two.
TEST(SeasonScreens, SpeakInLetters) {
  // The numbers are byte offsets just behind each letter. In "<b>ab</b>c" the first tag takes 3
  // bytes, so a ends at 4 and b at 5; the closing tag takes 4 more, so c ends at 10. The family is
  // five code points in 18 bytes and counts as one letter, from 2 to 20. A "<" that opens no tag
  // is a letter.
  const std::pair<std::string_view, std::vector<size_t>> texts[] = {
      {"", {}},
      {"ab", {1, 2}},
      {"<b>ab</b>c", {4, 5, 10}},
      {"1 < 2", {1, 2, 3, 4, 5}},
      {"é👨‍👩‍👧!", {2, 20, 21}},
      {"x<sprite=\"StoryPoint\" name=\"badge\">y", {1, 35, 36}},
  };
  for (auto& [text, letters] : texts) EXPECT_EQ(UI::FindLetters(text), letters) << text;
}

TEST(SeasonScreens, MeasureMissionsByLevels) {
  const CampaignRewardInterval levels[] = {{100}, {200}, {400}};
  // Each of the three levels fills a third of the bar, however much it asks for. At 300 two levels
  // are done and half of the way from 200 to 400, so 2.5 thirds or 83.3 percent.
  const std::pair<int, float> cases[] = {{0, 0}, {50, 100 / 6.f}, {100, 100 / 3.f}, {300, 250 / 3.f}, {400, 100}, {999, 100}};
  for (auto [xp, percent] : cases) EXPECT_NEAR(UI::MissionProgress(xp, levels), percent, 0.01f) << xp;
  // Without levels there is nothing left to reach, so the bar is full.
  EXPECT_EQ(UI::MissionProgress(5, {}), 100);
}

// Money and boxes stand alone, all else with what is as rare.
TEST(SeasonScreens, JoinWhatThePassBrings) {
  using enum GameItemType;
  const auto make = [](std::string id, GameItemType type, ItemRarity rarity, int amount) {
    auto item = std::make_shared<GameItem>();
    item->Id = std::move(id), item->Type = type, item->Rarity = rarity, item->Amount = amount;
    return item;
  };
  PremiumSeasonPass pass;
  pass.Rewards = {make("sofa", Furniture, ItemRarity::Epic, 1), make("box", Container, ItemRarity::Epic, 2),
                  make("gold", Gold, ItemRarity::None, 100), make("hat", Clothing, ItemRarity::Epic, 1),
                  make("shoes", Clothing, ItemRarity::Legendary, 1), make("gold", Gold, ItemRarity::None, 50)};
  const auto rows = UI::PremiumPassItems(pass);
  std::vector<std::pair<std::string, int64_t>> shown;
  for (auto& row : rows) shown.emplace_back(row.Items.front()->Id, row.Quantity);
  // The gold adds up to 150. The sofa and the hat are both epic and share a row of 2, which the
  // hat leads though the sofa came first; the box is epic too but keeps its own row, with its
  // amount of 2.
  EXPECT_EQ(shown, (std::vector<std::pair<std::string, int64_t>>{{"gold", 150}, {"shoes", 1}, {"hat", 2}, {"box", 2}}));
}

}  // namespace Vaziza
