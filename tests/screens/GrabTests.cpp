#include "items/GameItem.h"
#include "screens/gacha/grab/UIUserGrabEditors.h"

namespace Vaziza {

TEST(UserGrabs, OddsAddUpTo100) {
  using enum fbs::item::ItemRarity;
  UI::UIUserGrabSetOdds::Odds odds{{Legendary, 10}, {Epic, 20}, {Common, 70}};
  EXPECT_TRUE(UI::UIUserGrabSetOdds::Change(odds, 1, 79));
  EXPECT_EQ(odds.back().Probability, 11u);
  EXPECT_FALSE(UI::UIUserGrabSetOdds::Change(odds, 1, 90)) << "nothing would be left for the last one";
  EXPECT_EQ(odds[1].Probability, 79u);
  EXPECT_EQ(UI::UIUserGrabSetPrice::AfterTax(180, 35), 117);
  EXPECT_EQ(UI::UIUserGrabSetPrice::AfterTax(99'999, 30), 69'999);

  UserGrab grab{.Probabilities = {{Legendary, 30}, {Rare, 70}}};
  const auto put = [&](ItemRarity rarity) {
    grab.Items.push_back(std::make_shared<GameItem>(GameItem{.Id = fmt::to_string(int(rarity)), .Rarity = rarity}));
    grab.UpdateProbabilities();
  };
  put(Legendary);  // the only one that is there
  EXPECT_EQ(grab.Probabilities, (std::vector<RarityProbabilityPair>{{Legendary, 100}}));
  put(Epic);
  EXPECT_EQ(grab.Probabilities, (std::vector<RarityProbabilityPair>{{Legendary, 100}, {Epic, 0}}));
  EXPECT_FALSE(grab.HasAllProbabilities());
}

}  // namespace Vaziza
