/*
 * Fills a rewards summary with six fixed sample items, from plain gold to a mythical one, and lets
 * it grow to fill the view.
 */
#include "ui/gallery/GalleryRewards.h"

#include "ui/UIRewardsSummary.h"

namespace Vaziza::UI {

VIEW_CLASS(GalleryRewards, UIView)

void GalleryRewards::Bind() {
  using enum fbs::item::ItemRarity;
  using Type = fbs::item::GameItemType;
  // Fields that are left out, such as the rarity of the gold, keep the defaults of GameItem.
  const GameItem items[] = {{.Id = "Gold", .Type = Type::Gold, .Amount = 1500, .Text = "Gold"},
                            {.Id = "Energy", .Type = Type::Energy, .Amount = 20, .Text = "Energy", .Rarity = Uncommon},
                            {.Type = Type::Clothing, .Text = "Midnight cape", .Rarity = Rare},
                            {.Type = Type::Clothing, .Text = "Crown of the seven seas", .Rarity = Epic},
                            {.Type = Type::Furniture, .Text = "Golden sofa", .Rarity = Legendary},
                            {.Type = Type::Clothing, .Text = "Wings", .Rarity = Mythical}};
  Rewards rewards;
  // The array ends with this method, so each reward gets a shared copy.
  for (auto& item : items) rewards.push_back({std::make_shared<GameItem>(item)});
  auto summary = UIRewardsSummary::Instantiate(
      std::move(rewards), {.IsNewlyAcquired = [](const GameItem& item) { return item.Rarity == Epic; }});
  summary->Style().SetFlexGrow(1);
  Add(summary);
}

}  // namespace Vaziza::UI
