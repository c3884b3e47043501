#include "shop/Gacha.h"

#include "net/WireRead.h"
#include "rooms/WireConversions.h"

namespace Vaziza::Shop {

using flatbuffers::GetString;

namespace {

// Currencies and the like can be won without end.
bool CountsForCompletion(GameItemType type) {
  using enum GameItemType;
  return type == Clothing || type == Emote || type == Collectible || type == Furniture || type == Pet ||
         type == ProfileBackground || type == Container || type == Set;
}

bool Contains(const std::vector<std::string>& ids, const std::string& id) {
  return std::ranges::find(ids, id) != ids.end();
}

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
  for (auto badge : Entries(table.badges())) gacha->Badges.push_back(fbs::shop::ShopBadge(badge));
  if (table.starts_in()) gacha->StartsAt = ToDateTimeRelative(table.starts_in()->value());
  if (table.has_expiration()) gacha->ExpirationTime = ToDateTimeRelative(table.expires_in());
  for (auto* cost : Entries(table.costs())) {
    if (auto currency = FindCurrency(CurrencyCost::Read(cost))) gacha->Costs.push_back(*std::move(currency));
  }
  gacha->NumFreeSpins = table.num_free_spins();
  gacha->DisableFreeSpins = table.disable_free_spins();
  gacha->AdSpin = GachaAdSpin::Read(table.ad_spin());
  if (table.blindbox_info()) gacha->Blindbox = ReadBox(*table.blindbox_info());

  // What lies in a box that nobody has opened isn't known to be won.
  std::set<std::string> countable;
  for (auto& item : GameItem::Read(table.rewards())) {
    if (CountsForCompletion(item->Type)) countable.insert(item->Id);
  }
  if (gacha->Blindbox) {
    for (auto& item : gacha->Blindbox->UnseenRewards) countable.erase(item->Id);
  }
  for (auto& id : Texts(table.items_won())) {
    if (countable.erase(id)) gacha->ItemsWon.push_back(id);
  }

  gacha->Rewards = ReadAll(table.rewards_v2(), [&](const fbs::shop::GachaReward& reward) {
    return ReadReward(reward, reward.is_won() && Contains(gacha->ItemsWon, GetString(Needed(reward.item()).id())));
  });
  gacha->SecretRewards = ReadAll(table.secret_rewards(), [](const fbs::shop::GachaReward& reward) {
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
  gacha->LinkedShopPages = ReadAll(table.linked_shop_pages(), ShopPageLink::Read);
  return gacha;
}

int Gacha::CompletionRewardAwardedAt() const {
  return int(std::ranges::count_if(Rewards, [](auto& reward) { return CountsForCompletion(reward.Item->Type); }));
}

int Gacha::SpinRewardProgress() const {
  int last = 0;
  for (auto& reward : ProgressRewards) {
    if (reward.RewardType == fbs::shop::GachaProgressRewardType::SpinCount) last = std::max(last, reward.AwardedAtCount);
  }
  return last == 0 ? TotalSpinCount : TotalSpinCount % last;
}

}  // namespace Vaziza::Shop
