/*
 * Fills two gallery views with the same sample rewards: one lists them in a summary, the other
 * hands them to the reward animation. Both take their items from MakeRewards, which makes new
 * objects at each call, so a change to the list of one view does not reach the other.
 */
#include "ui/gallery/rewards/GalleryRewards.h"

#include "ui/rewards/UIRewardAnimation.h"
#include "ui/rewards/UIRewardsSummary.h"

namespace Vaziza::UI {

VIEW_CLASS(GalleryRewards, UIView)
VIEW_CLASS(GalleryRewardAnimation, UIView)

namespace {

using enum fbs::item::ItemRarity;

GameItems MakeRewards() {
  using Type = fbs::item::GameItemType;
  const GameItem items[] = {{.Id = "Gold", .Type = Type::Gold, .Amount = 1500, .Text = "Gold"},
                            {.Id = "Energy", .Type = Type::Energy, .Amount = 20, .Text = "Energy", .Rarity = Uncommon},
                            {.Id = "jacket-kimono", .Type = Type::Clothing, .Rarity = Rare},
                            {.Id = "hat-crown", .Type = Type::Clothing, .Rarity = Epic},
                            {.Id = "suit-jumpsuit", .Type = Type::Clothing, .Rarity = Legendary},
                            {.Id = "bag-wings", .Type = Type::Clothing, .Rarity = Mythical}};
  GameItems made;
  for (auto& item : items) made.push_back(std::make_shared<GameItem>(item));
  return made;
}

}  // namespace

void GalleryRewards::Bind() {
  Rewards rewards;
  // Each item becomes a reward of its own, so the summary gets six rewards of one item.
  for (auto& item : MakeRewards()) rewards.push_back({item});
  // Just the Epic item, hat-crown, counts as newly acquired, so the summary has both cases in it.
  auto summary = UIRewardsSummary::Instantiate(
      std::move(rewards), {.IsNewlyAcquired = [](const GameItem& item) { return item.Rarity == Epic; }});
  summary->Style().SetFlexGrow(1);
  Add(summary);
}

void GalleryRewardAnimation::Bind() {
  auto items = MakeRewards();
  // The list holds shared pointers, so the gold is copied, changed and put back in its place. The
  // list then begins and ends with a Mythical item.
  auto first = std::make_shared<GameItem>(*items[0]);
  first->Rarity = Mythical;
  items[0] = first;
  auto page = UIRewardAnimation::Instantiate(items, {});
  page->Style().SetFlexGrow(1);
  Add(page);
}

}  // namespace Vaziza::UI
