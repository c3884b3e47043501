/*
 * Builds a gacha from what the servers send, and answers questions about its rewards, progress,
 * spin results and odds. Read first works out ItemsWon, because the won marks of Rewards and
 * KompuRewards and the progress towards the whole set depend on it. Unpacking a box later goes
 * through SetItemInBlindboxSeen, which updates the same object in step: the list of won items, the
 * unseen ones and the marks. The remaining queries compute their answers from these fields at each
 * call and store nothing.
 */
#include "shop/Gacha.h"

#include "net/WireRead.h"
#include "rooms/WireConversions.h"

namespace Vaziza::Shop {

using fbs::shop::GachaProgressRewardType;
using flatbuffers::GetString;

namespace {

// Currencies and the like can be won without end.
bool CountsForCompletion(GameItemType type) {
  using enum GameItemType;
  // Read uses this to choose what may enter ItemsWon, and CompletionRewardAwardedAt to count the
  // goal. A type added here changes both sides of the progress together.
  return type == Clothing || type == Emote || type == Collectible || type == Furniture || type == Pet ||
         type == ProfileBackground || type == Container || type == Set;
}

bool Contains(const std::vector<std::string>& ids, const std::string& id) {
  return std::ranges::find(ids, id) != ids.end();
}

// The result holds copies in the old order, so a list handed out earlier doesn't follow later
// changes to the gacha's own vector.
template <class T, class F>
std::vector<T> Filter(const std::vector<T>& all, F keep) {
  std::vector<T> kept;
  std::ranges::copy_if(all, std::back_inserter(kept), keep);
  return kept;
}

// The caller decides whether it is won, since the flag in the table can also be set for something
// still in its box. Item and reward get the same answer.
GachaReward ReadReward(const fbs::shop::GachaReward& table, bool isWon) {
  return {GameItem::Read(Needed(table.item()), isWon), table.is_featured(), table.is_wished(), isWon};
}

GachaOutfit ReadOutfit(const fbs::shop::GachaOutfit& table) {
  return {.Outfit = Outfit::Read(table.outfit(), nullptr),
          .Pose = Pose::Read(table.pose()),
          .EntrancePose = Pose::Read(table.entrance_pose()),
          .DynamicEntry = table.dynamic_entry(),
          .SkeletonId = GetString(table.skeleton_id()),
          .HighlightedClothingGroup = table.highlighted_clothing_group()};
}

GachaBlindBox ReadBox(const fbs::shop::BlindboxInfo& table) {
  GachaBlindBox box{.GachaOutfits = ReadAll(table.models(), ReadOutfit),
                    .BackgroundUrl = GetString(table.background_url()),
                    .BackgroundMusicUrl = GetString(table.background_music_url()),
                    .LogoUrl = GetString(table.logo_url()),
                    .BoxBackgroundUrl = GetString(table.box_background_url()),
                    .LandscapeBoxBackgroundUrl = GetString(table.box_background_url_landscape()),
                    .IntroVideoUrl = GetString(table.intro_video_url()),
                    .LandscapeIntroVideoUrl = GetString(table.landscape_intro_video_url()),
                    .BoxImageUrl = GetString(table.box_image_url()),
                    .BoxReflectionMaskUrl = GetString(table.box_reflection_mask_url()),
                    .BoxTopTabUrl = GetString(table.box_top_image_url()),
                    .BoxFlapUrl = GetString(table.box_flap_image_url()),
                    .UnseenRewards = GameItem::Read(table.unseen_rewards())};
  // Without a colour from the servers the black default stays. For the outside of the box, Read
  // may then put the gacha's background colour in its place.
  if (table.box_color()) box.BoxColor = ToEngine(*table.box_color());
  if (table.inside_box_color()) box.InsideBoxColor = ToEngine(*table.inside_box_color());
  return box;
}

}  // namespace

Ref<Gacha> Gacha::Read(const fbs::shop::Gacha& table) {
  auto gacha = std::make_shared<Gacha>();
  gacha->Id = GetString(table.id());
  gacha->Title = GetString(table.title());
  gacha->NonLocalizedTitle = GetString(table.non_localized_title());
  gacha->Description = GetString(table.description());
  gacha->BannerImageUrl = GetString(table.banner_image_url());
  gacha->BigBannerImageUrl = GetString(table.big_banner_image_url());
  gacha->PrimaryImageUrl = GetString(table.primary_image_url());
  if (auto* color = table.background_color()) gacha->BackgroundColor = ToEngine(*color);
  gacha->Badges = ReadBadges(table.badges());
  // No start leaves StartsAt empty, which HasStarted takes as already running. No expiration
  // likewise means that HasEnded stays false.
  if (table.starts_in()) gacha->StartsAt = ToDateTimeRelative(table.starts_in()->value());
  if (table.has_expiration()) gacha->ExpirationTime = ToDateTimeRelative(table.expires_in());
  for (auto* cost : Entries(table.costs())) {
    // A price whose currency isn't found is left out, so Costs can be shorter than the servers'
    // list, or empty.
    if (auto currency = FindCurrency(CurrencyCost::Read(cost))) gacha->Costs.push_back(*std::move(currency));
  }
  gacha->NumFreeSpins = table.num_free_spins();
  gacha->DisableFreeSpins = table.disable_free_spins();
  gacha->AdSpin = GachaAdSpin::Read(table.ad_spin());
  if (auto* box = table.blindbox_info()) {
    gacha->Blindbox = ReadBox(*box);
    // It has to ask the table, not the box, because a black BoxColor could be either the default
    // or a colour that was sent. BackgroundColor must have been read by now.
    if (!box->box_color() && gacha->BackgroundColor) gacha->Blindbox->BoxColor = *gacha->BackgroundColor;
  }

  // What lies in a box that nobody has opened isn't known to be won.
  std::set<std::string> countable;
  // Collects the ids that may count, takes away the unopened ones, then uses up an id when it is
  // found among the won. With rewards A, B, C and gold, B unopened, and A, A, B and gold won,
  // countable goes from A, B, C to A, C, and ItemsWon ends up as A alone.
  for (auto& item : GameItem::Read(table.rewards())) {
    if (CountsForCompletion(item->Type)) countable.insert(item->Id);
  }
  if (gacha->Blindbox) {
    for (auto& item : gacha->Blindbox->UnseenRewards) countable.erase(item->Id);
  }
  for (auto& id : Texts(table.items_won())) {
    // erase returns 1 the first time and 0 for a repeated id, which is what keeps duplicates out
    // of ItemsWon.
    if (countable.erase(id)) gacha->ItemsWon.push_back(id);
  }

  gacha->Rewards = ReadAll(table.rewards_v2(), [&](const fbs::shop::GachaReward& reward) {
    // Both must agree, so gold or an unopened item isn't marked even if the servers call it won.
    // This needs ItemsWon to be complete, so it can't move above the loop that fills it.
    return ReadReward(reward, reward.is_won() && Contains(gacha->ItemsWon, GetString(Needed(reward.item()).id())));
  });
  gacha->SecretRewards = ReadAll(table.secret_rewards(), [](const fbs::shop::GachaReward& reward) {
    // Secret rewards take the servers' word as it is and aren't compared with ItemsWon.
    return ReadReward(reward, reward.is_won());
  });
  gacha->KompuRewards = GameItem::Read(table.kompu_rewards());
  for (auto& item : gacha->KompuRewards) item->IsWon = Contains(gacha->ItemsWon, item->Id);
  if (auto* kompu = table.limited_time_kompu()) {
    gacha->LimitedTimeKompu = {GameItem::Read(kompu->rewards()), ToDateTimeRelative(kompu->starts_in()),
                               ToDateTimeRelative(kompu->expires_in())};
  }
  gacha->ProgressRewards = ReadAll(table.progress_rewards_v2(), [](const fbs::shop::GachaProgressReward& reward) {
    return GachaProgressReward{GameItem::Read(reward.rewards()), reward.reward_type(), reward.awarded_at_count()};
  });
  gacha->PityRewards = ReadAll(table.pity_rewards(), [](const fbs::shop::GachaPityReward& reward) {
    return GachaPityReward{ReadRarity(reward.rarity()), reward.awarded_on_spin_count(),
                           reward.spins_since_last_reward()};
  });
  gacha->TotalSpinCount = table.total_spin_count();
  gacha->SpinCountSinceReset = table.spin_count_since_reset();
  gacha->ClaimKompuCount = table.claim_kompu_count();
  gacha->SwapRewardsId = GetString(table.swap_rewards_id());
  gacha->WishEnabled = table.wish_enabled();
  gacha->LinkedShopPages = ShopPageLink::Read(table.linked_shop_pages());
  return gacha;
}

// Counts entries of Rewards, won or not: with four clothes, one pet and some gold the goal is 5.
// CompletionRewardProgress gives the other half, from ItemsWon.
int Gacha::CompletionRewardAwardedAt() const {
  return int(std::ranges::count_if(Rewards, [](auto& reward) { return CountsForCompletion(reward.Item->Type); }));
}

int Gacha::SpinRewardResetAtCount() const {
  int last = 0;
  // The rewards needn't come sorted: with counts of 10, 30 and 20 the result is 30.
  for (auto& reward : SpinProgressRewards()) last = std::max(last, reward.AwardedAtCount);
  return last;
}

int Gacha::SpinRewardProgress() const {
  const int last = SpinRewardResetAtCount();
  // With the last reward at 30, 65 spins give 5, and exactly 60 give 0, not 30. Without rewards
  // for spins the plain total is returned, which also avoids dividing by zero.
  return last == 0 ? TotalSpinCount : TotalSpinCount % last;
}

// The gacha's own description comes first. Otherwise the first price in a custom currency that has
// a description supplies the text, in the order of Costs.
std::optional<Hint> Gacha::Hint() const {
  if (!Description.empty()) return Shop::Hint{.PrelocalizedText = Description};
  for (auto& cost : Costs) {
    if (cost.Cost.CustomCurrencyId && !cost.Descriptor->Description.empty()) {
      return Shop::Hint{.PrelocalizedText = cost.Descriptor->Description};
    }
  }
  return std::nullopt;
}

std::vector<GachaReward> Gacha::FeaturedRewards() const {
  return Filter(Rewards, [](auto& reward) { return reward.IsFeatured; });
}
std::vector<GachaReward> Gacha::RegularRewards() const {
  return Filter(Rewards, [](auto& reward) { return !reward.IsFeatured; });
}

// The pointer leads into Rewards, so it lasts no longer than the gacha and that vector's present
// contents.
const GachaReward* Gacha::WishedReward() const {
  const auto wished = std::ranges::find_if(Rewards, &GachaReward::IsWished);
  return WishEnabled && wished != Rewards.end() ? &*wished : nullptr;
}

// There must be a featured reward to choose from; otherwise wishing isn't offered even when it is
// enabled.
bool Gacha::CanSelectWishReward() const { return WishEnabled && std::ranges::any_of(Rewards, &GachaReward::IsFeatured); }

bool Gacha::IsSecretReward(const GameItem& item) const {
  return std::ranges::any_of(SecretRewards, [&](auto& reward) { return reward.Item->Id == item.Id; });
}

std::vector<GachaProgressReward> Gacha::ItemProgressRewards() const {
  return Filter(ProgressRewards, [](auto& one) { return one.RewardType == GachaProgressRewardType::ItemCount; });
}
std::vector<GachaProgressReward> Gacha::SpinProgressRewards() const {
  return Filter(ProgressRewards, [](auto& one) { return one.RewardType == GachaProgressRewardType::SpinCount; });
}

// Matches by Id for the won marks, but by Key for the box, where one particular entry has to go.
// Unpacking the same item again adds no second id, so the progress doesn't grow twice.
void Gacha::SetItemInBlindboxSeen(const GameItem& item) {
  if (!Contains(ItemsWon, item.Id)) ItemsWon.push_back(item.Id);
  if (Blindbox) {  // of several copies one has been unpacked
    auto& unseen = Blindbox->UnseenRewards;
    const auto found = std::ranges::find_if(unseen, [&](auto& one) { return one->Key() == item.Key(); });
    if (found != unseen.end()) unseen.erase(found);
  }
  const auto reward = std::ranges::find_if(Rewards, [&](auto& one) { return one.Item->Id == item.Id; });
  if (reward != Rewards.end()) {  // only the item says so, until the servers have heard of it
    // A copy takes the old item's place, so those who still hold the old one, such as a list from
    // FeaturedRewards, don't see it change under them.
    auto won = std::make_shared<GameItem>(*reward->Item);
    won->IsWon = true;
    reward->Item = std::move(won);
  }
  const auto kompu = std::ranges::find_if(KompuRewards, [&](auto& one) { return one->Id == item.Id; });
  // Here the item itself is changed, so everyone who shares it sees it as won.
  if (kompu != KompuRewards.end()) (*kompu)->IsWon = true;
}

// Compares ids, so it stays true while another copy of the same item is still packed.
bool GachaBlindBox::IsRewardUnseen(const GameItem& item) const {
  return std::ranges::any_of(UnseenRewards, [&](auto& one) { return one->Id == item.Id; });
}

// --- What comes of a spin

GachaItems GachaSpinResult::BonusRewardItems(fbs::networking::socket::shop::GachaBonusRewardType type) const {
  GachaItems items;
  for (auto& bonus : BonusRewards) {
    // Several bonuses of one type are joined in the order they came.
    if (bonus.Type == type) items.insert(items.end(), bonus.Rewards.begin(), bonus.Rewards.end());
  }
  return items;
}

GachaItems GachaSpinResult::AllRewardItems() const {
  // The items of the spins come first and the bonuses after them. The vector is a copy, but the
  // items in it are shared with the result.
  auto items = Rewards;
  for (auto& bonus : BonusRewards) items.insert(items.end(), bonus.Rewards.begin(), bonus.Rewards.end());
  return items;
}

bool BlindboxOpenRewardResult::HasKompuReward() const {
  return std::ranges::any_of(BonusRewards, [](auto& bonus) {
    return bonus.Type == fbs::networking::socket::shop::GachaBonusRewardType::Kompu;
  });
}

GachaProbabilitiesResponse GachaProbabilitiesResponse::Read(
    const fbs::networking::socket::shop::GetGachaProbabilitiesResponse& response) {
  GachaProbabilitiesResponse odds{.Title = GetString(response.localized_title()),
                                  .Probabilities = GameItemProbability::Read(response.rewards()),
                                  .EventTitle = GetString(response.event_title())};
  for (auto* rarity : Entries(response.rarity_probabilities())) {
    // The chance stays a fraction, so that 5 of 1000 needs no rounding before Formatted makes text
    // of it.
    odds.RarityProbabilities.push_back(
        {ReadRarity(rarity->item_rarity()), rarity->probability(), rarity->denominator()});
  }
  for (auto* boost : Entries(response.rarity_boosts())) {
    odds.EventRarityBoosts.push_back({ReadRarity(boost->item_rarity()), boost->boost()});
  }
  return odds;
}

GachaSwapRewards GachaSwapRewards::Read(const fbs::shop::GachaSwapRewards* table) {
  GachaSwapRewards rewards;
  if (!table) return rewards;
  for (auto* rarity : Entries(table->rewards())) {
    rewards.RarityRewards.push_back({ReadRarity(rarity->rarity()), GameItemProbability::Read(rarity->rewards())});
  }
  rewards.AccountBoundRewards = GameItemProbability::Read(table->account_bound_rewards());
  return rewards;
}

}  // namespace Vaziza::Shop
