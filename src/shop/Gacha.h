#pragma once
#include "avatar/Look.h"
#include "core/Dates.h"
#include "items/CurrencyDescriptor.h"
#include "shop/GachaReward.h"
#include "shop/ShopPageLink.h"

namespace Vaziza::Shop {

using GachaItems = std::vector<Ref<GameItem>>;

// What comes after so many spins, or so many different items.
struct GachaProgressReward {
  GachaItems Rewards;
  fbs::shop::GachaProgressRewardType RewardType{};
  int32_t AwardedAtCount = 0;
};

// An item of this rarity comes after so many spins at the latest.
struct GachaPityReward {
  ItemRarity Rarity = ItemRarity::None;
  int64_t AwardedAtSpins = 0, SpinsSinceLastReward = 0;
};

// One more reward for whoever has them all in time.
struct GachaLimitedTimeKompu {
  GachaItems Rewards;
  Clock::Utc StartTime, ExpirationTime;

  bool IsLive() const { return IsInRange(Clock::Current().UtcNow(), StartTime, ExpirationTime); }
};

// Somebody who shows what can be won.
struct GachaOutfit {
  Vaziza::Outfit Outfit;
  std::optional<Vaziza::Pose> Pose, EntrancePose;
  bool DynamicEntry = false;
  std::string SkeletonId;
  fbs::clothing::ClothingGroupType HighlightedClothingGroup{};
};

// Its rewards come in boxes, on a stage.
struct GachaBlindBox {
  std::vector<GachaOutfit> GachaOutfits{};
  std::string BackgroundUrl{}, BackgroundMusicUrl{}, LogoUrl{};
  std::string BoxBackgroundUrl{}, LandscapeBoxBackgroundUrl{}, IntroVideoUrl{}, LandscapeIntroVideoUrl{};
  std::string BoxImageUrl{}, BoxReflectionMaskUrl{}, BoxTopTabUrl{}, BoxFlapUrl{};
  Color BoxColor = Color::Black(), InsideBoxColor = Color::Black();
  GachaItems UnseenRewards{};  // won, but not unpacked
};

// A machine that gives one of its rewards for each spin, as it was when the servers told.
class Gacha {
 public:
  std::string Id{}, Title{}, NonLocalizedTitle{}, Description{};
  std::string BannerImageUrl{}, BigBannerImageUrl{}, PrimaryImageUrl{};
  std::optional<Color> BackgroundColor{};
  std::vector<fbs::shop::ShopBadge> Badges{};
  std::optional<Clock::Utc> StartsAt{}, ExpirationTime{};
  std::vector<CurrencyCostDescriptor> Costs{};  // of one spin, in any of these currencies
  int32_t NumFreeSpins = 0;
  bool DisableFreeSpins = false;
  std::optional<GachaAdSpin> AdSpin{};
  std::vector<GachaReward> Rewards{}, SecretRewards{};
  GachaItems KompuRewards{};  // for whoever has won everything
  std::optional<GachaLimitedTimeKompu> LimitedTimeKompu{};
  std::vector<GachaProgressReward> ProgressRewards{};
  std::vector<GachaPityReward> PityRewards{};
  int32_t TotalSpinCount = 0, SpinCountSinceReset = 0, ClaimKompuCount = 0;
  std::vector<std::string> ItemsWon{};  // those that count for the whole set, each once
  std::string SwapRewardsId{};          // empty: nothing can be exchanged
  bool WishEnabled = false;
  std::optional<GachaBlindBox> Blindbox{};
  std::vector<Ref<ShopPageLink>> LinkedShopPages{};

  static Ref<Gacha> Read(const fbs::shop::Gacha& table);  // without prices in currencies that are not here

  int CompletionRewardAwardedAt() const;  // so many different items are the whole set
  int SpinRewardProgress() const;         // rewards for spins begin anew after the last of them
};

// What a spin has brought beside its items.
struct SpinGachaBonusReward {
  GachaItems Rewards;
  fbs::networking::socket::shop::GachaBonusRewardType Type{};
};

struct GachaSpinResult {
  Ref<const Shop::Gacha> Gacha;  // after it
  std::vector<SpinGachaBonusReward> BonusRewards{};
  int32_t SpinCount = 1;
  fbs::networking::socket::shop::FreeSpinType FreeSpinType{};
  std::optional<CurrencyCostDescriptor> SpinCost{};  // of one; none for free ones
};

}  // namespace Vaziza::Shop
