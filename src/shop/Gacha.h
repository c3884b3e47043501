#pragma once
#include "avatar/Look.h"
#include "core/Dates.h"
#include "items/Container.h"
#include "items/CurrencyDescriptor.h"
#include "shop/GachaReward.h"
#include "shop/Hint.h"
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
  int64_t SpinsToNextRemaining() const { return std::max(AwardedAtSpins - SpinsSinceLastReward, int64_t()); }
};

// One more reward for whoever has them all in time.
struct GachaLimitedTimeKompu {
  GachaItems Rewards;
  Clock::Utc StartTime, ExpirationTime;

  bool IsLive() const { return IsInRange(Clock::Current().UtcNow(), StartTime, ExpirationTime); }
  bool IsValid() const { return !Rewards.empty() && Clock::Current().UtcNow() < ExpirationTime; }  // or will be live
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

  const std::string& BoxBackground(bool isLandscape) const {
    return isLandscape ? LandscapeBoxBackgroundUrl : BoxBackgroundUrl;
  }
  const std::string& IntroVideo(bool isLandscape) const {
    return isLandscape && !LandscapeIntroVideoUrl.empty() ? LandscapeIntroVideoUrl : IntroVideoUrl;
  }
  bool IsRewardUnseen(const GameItem& item) const;
};

// A machine that gives one of its rewards for each spin, as it was when the servers told. What is unpacked meanwhile
// changes in place.
class Gacha {
 public:
  std::string Id{}, Title{}, NonLocalizedTitle{}, Description{};
  std::string BannerImageUrl{}, BigBannerImageUrl{}, PrimaryImageUrl{};
  std::optional<Color> BackgroundColor{};
  std::vector<ShopBadge> Badges{};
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

  bool HasStarted() const { return !StartsAt || Clock::Current().UtcNow() >= *StartsAt; }
  bool HasEnded() const { return ExpirationTime && Clock::Current().UtcNow() >= *ExpirationTime; }
  bool IsBlindbox() const { return Blindbox.has_value(); }
  bool IsSwappable() const { return !SwapRewardsId.empty(); }
  bool HasKompuReward() const { return !KompuRewards.empty(); }
  std::optional<Shop::Hint> Hint() const;

  std::vector<GachaReward> FeaturedRewards() const;
  std::vector<GachaReward> RegularRewards() const;
  const GachaReward* WishedReward() const;  // none: the user has no wish, or may have none
  bool CanSelectWishReward() const;
  bool IsSecretReward(const GameItem& item) const;

  std::vector<GachaProgressReward> ItemProgressRewards() const;
  std::vector<GachaProgressReward> SpinProgressRewards() const;
  int CompletionRewardProgress() const { return static_cast<int>(ItemsWon.size()); }
  int CompletionRewardAwardedAt() const;  // so many different items are the whole set
  int SpinRewardResetAtCount() const;     // rewards for spins begin anew after the last of them; 0: there are none
  int SpinRewardProgress() const;

  GachaItems UnseenBlindboxRewards() const { return Blindbox ? Blindbox->UnseenRewards : GachaItems(); }
  void SetItemInBlindboxSeen(const GameItem& item);  // it has been unpacked, and counts from now on
};

// What a spin has brought beside its items.
struct SpinGachaBonusReward {
  GachaItems Rewards;
  fbs::networking::socket::shop::GachaBonusRewardType Type{};
};

struct GachaSpinResult {
  Ref<Shop::Gacha> Gacha;     // after it; none if the servers didn't tell: the one before goes on
  GachaItems Rewards{};       // of the spins themselves
  std::vector<SpinGachaBonusReward> BonusRewards{};
  int32_t SpinCount = 1;
  fbs::networking::socket::shop::FreeSpinType FreeSpinType{};
  std::optional<CurrencyCostDescriptor> SpinCost{};  // of one; none for free ones

  GachaItems BonusRewardItems(fbs::networking::socket::shop::GachaBonusRewardType type) const;
  GachaItems AllRewardItems() const;
};

// After somebody has unpacked what they won.
struct BlindboxOpenRewardResult {
  Ref<Gacha> UpdatedGacha;  // may be none
  std::vector<SpinGachaBonusReward> BonusRewards{};

  bool HasKompuReward() const;
};

// --- Odds

struct RarityProbability {
  ItemRarity Rarity{};
  uint32_t Probability = 0, Denominator = 100;
  std::string Formatted() const { return OddsText(Probability, Denominator); }
};
struct RarityBoost {
  ItemRarity Rarity{};
  float Boost = 0;  // so many times as often
};
struct GachaProbabilitiesResponse {
  std::string Title{};
  std::vector<GameItemProbability> Probabilities{};
  std::vector<RarityProbability> RarityProbabilities{};
  std::string EventTitle{};  // of what changes the odds for a while
  std::vector<RarityBoost> EventRarityBoosts{};

  static GachaProbabilitiesResponse Read(
      const fbs::networking::socket::shop::GetGachaProbabilitiesResponse& response);
};

// What one gets for things of a gacha that one doesn't want.
struct GachaRarityRewards {
  ItemRarity Rarity{};
  std::vector<GameItemProbability> Rewards{};
};
struct GachaSwapRewards {
  std::vector<GachaRarityRewards> RarityRewards{};
  std::vector<GameItemProbability> AccountBoundRewards{};

  static GachaSwapRewards Read(const fbs::shop::GachaSwapRewards* table);  // nothing for none
};

}  // namespace Vaziza::Shop
