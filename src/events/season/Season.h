#pragma once
#include "events/season/Cutscene.h"
#include "items/CurrencyCost.h"

namespace Vaziza {

class GameItem;
namespace Shop {
struct PaymentMethod;
}

struct SeasonSectionTier {
  int32_t SectionIndex = 0, Index = 0;  // by which the servers know it: several may begin at the same XP
  uint32_t MinXp = 0;
  std::vector<Ref<const GameItem>> BasicRewards{};
  bool BasicCollected = false;
  std::vector<Ref<const GameItem>> PremiumRewards{};
  bool PremiumCollected = false;
};

struct SeasonSection {
  std::string BannerUrl{};
  std::vector<Ref<const SeasonSectionTier>> Tiers{};
  int32_t SectionIndex = 0;
};

struct PremiumSeasonPassFeature {
  std::string IconUrl{}, Text{}, ShortText{};
};

// What gives the second reward of each tier.
struct PremiumSeasonPass {
  Ref<const Shop::PaymentMethod> Iap{};  // none: it isn't for sale
  std::string ImageUrl{};
  std::vector<PremiumSeasonPassFeature> Features{};
  std::vector<Ref<const GameItem>> Rewards{};
  std::string ValueBonus{};  // so many times what it costs
};

struct FreeXpClaimInfo {
  Clock::Utc NextClaimAt{};
  uint32_t CurrentClaimsToday = 0, MaxClaimsPerDay = 0;
};

// A story that somebody tells over the telephone, and a way of tiles to walk along while it lasts: XP leads from tier to
// tier, each has its rewards. Screens share it, so it never changes: the servers send it anew.
struct Season {
  struct TierPlace {
    Ref<const SeasonSectionTier> Tier;  // may be none
    int32_t Number;                     // on the whole way, from 1
  };
  struct TiersNumberInfo {
    int32_t XpTiers = 0, FreeTiers = 0;
    int32_t TotalTiers() const { return XpTiers + FreeTiers; }
  };

  std::string Id{}, Title{}, PremiumbgUrl{};
  Vaziza::Color Color{0, 0, 0, 1};
  Clock::Utc StartsAt{}, ExpiresAt{};
  std::vector<Ref<const SeasonSection>> Sections{};
  std::vector<Ref<const GameItem>> FinalRewards{};  // beyond the last tier, again and again
  int32_t FinalRewardRepeatXp = 0, NumOfFinalToClaim = 0;
  Ref<const PremiumSeasonPass> PremiumPass{};
  uint32_t CollectedXp = 0;
  bool HasPremium = false;
  int32_t SeasonIndex = 0;
  std::vector<Cutscene> Cutscenes{};
  std::string DailyCutsceneId{}, OnboardingCutsceneId{};
  std::string StoryPointIconUrl{}, PhoneIconUrl{}, PhoneOpenIconUrl{};
  std::optional<CurrencyCost> TierPurchaseCost{};
  std::optional<Vaziza::FreeXpClaimInfo> FreeXpClaimInfo{};

  static Ref<Season> Read(const fbs::season::Season& table);

  bool IsLive() const;
  std::vector<Ref<const SeasonSectionTier>> Tiers() const;  // of all sections
  Ref<const SeasonSectionTier> TierAt(int32_t section, int32_t index) const;  // may be none
  TierPlace CurrentTier() const;  // the number is -1 before the first
  TierPlace NextTier() const;     // the last one, if there is none after it
  TiersNumberInfo TiersInfo() const;
  bool IsBonusTierReached() const;
  int32_t FinalRewardProgressXp() const;  // -1: the last tier isn't reached yet
  bool BasicRewardClaimable(const SeasonSectionTier& tier) const;
  bool PremiumRewardClaimable(const SeasonSectionTier& tier) const;
  bool HasUnclaimedStoryRewards() const;
  bool CanClaimFreeXp() const;
  const Cutscene* FindCutscene(std::string_view id) const;
  bool IsUserOnboarded() const;  // has heard how the phone works, or needs not
};

}  // namespace Vaziza
