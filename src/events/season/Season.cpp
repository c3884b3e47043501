/*
 * Builds a Season from the servers' table and answers questions about it: which tier its XP has
 * reached, what can be claimed and how far the story was heard. The answers are worked out at each
 * call from the fields and, where time matters, the current clock. CurrentTier and NextTier need
 * MinXp never to fall along the way that Tiers() lays out, section after section. What concerns
 * the bonus and the final reward looks only at the last tier of the last section.
 */
#include "events/season/Season.h"

#include "base/Numbers.h"
#include "core/Dates.h"
#include "items/GameItem.h"
#include "net/WireRead.h"
#include "rooms/WireConversions.h"
#include "shop/PaymentMethod.h"

namespace Vaziza {

using flatbuffers::GetString;

namespace {

std::vector<Ref<const GameItem>> ReadItems(
    const flatbuffers::Vector<flatbuffers::Offset<fbs::item::GameItem>>* tables) {
  const auto items = GameItem::Read(tables);
  return {items.begin(), items.end()};
}

// A tier that can't be read would move all that follow to another place, so each of its parts may be missing instead.
Ref<const SeasonSection> ReadSection(const fbs::season::SeasonSection& table, int32_t sectionIndex) {
  auto section = std::make_shared<SeasonSection>();
  section->BannerUrl = GetString(table.banner_url());
  section->SectionIndex = sectionIndex;
  for (const auto* tier : Entries(table.tiers())) {
    // Index is the length of the list before the push: the third tier finds two there and gets 2.
    // A claim sends SectionIndex and Index back to the servers, so both must count from 0 in the
    // order received.
    section->Tiers.push_back(std::make_shared<SeasonSectionTier>(SeasonSectionTier{
        .SectionIndex = sectionIndex,
        .Index = static_cast<int32_t>(section->Tiers.size()),
        .MinXp = tier->min_xp(),
        .BasicRewards = ReadItems(tier->basic_rewards()),
        .BasicCollected = tier->basic_collected(),
        .PremiumRewards = ReadItems(tier->premium_rewards()),
        .PremiumCollected = tier->premium_collected(),
    }));
  }
  return section;
}

// Without a table there is no pass at all, while a pass without a payment method is kept with a
// null Iap.
Ref<const PremiumSeasonPass> ReadPass(const fbs::season::PremiumSeasonPass* table) {
  if (!table) return nullptr;
  return std::make_shared<PremiumSeasonPass>(PremiumSeasonPass{
      .Iap = table->payment_method() ? Shop::PaymentMethod::Read(*table->payment_method()) : nullptr,
      .ImageUrl = GetString(table->image_url()),
      .Features = ReadAll(table->features(),
                          [](const fbs::season::PremiumSeasonPassFeature& feature) {
                            return PremiumSeasonPassFeature{GetString(feature.icon_url()), GetString(feature.text()),
                                                            GetString(feature.short_text())};
                          }),
      .Rewards = ReadItems(table->rewards()),
      .ValueBonus = GetString(table->value_bonus()),
  });
}

}  // namespace

Ref<Season> Season::Read(const fbs::season::Season& table) {
  auto season = std::make_shared<Season>();
  season->Id = GetString(table.id());
  season->Title = GetString(table.title());
  season->PremiumbgUrl = GetString(table.premium_bg_url());
  // A missing colour keeps the default of the struct.
  if (table.custom_color()) season->Color = ToEngine(*table.custom_color());
  // Both come as spans and are turned into points in time here, so a table read late would shift
  // the season.
  season->StartsAt = ToDateTimeRelative(table.starts_in());
  season->ExpiresAt = ToDateTimeRelative(table.expires_in());
  for (const auto* section : Entries(table.sections())) {
    season->Sections.push_back(ReadSection(*section, static_cast<int32_t>(season->Sections.size())));
  }
  season->FinalRewards = ReadItems(table.final_rewards());
  season->FinalRewardRepeatXp = table.final_reward_repeat_xp();
  season->NumOfFinalToClaim = table.num_of_final_to_claim();
  season->PremiumPass = ReadPass(table.premium_pass());
  season->CollectedXp = table.xp();
  season->HasPremium = table.has_premium();
  season->SeasonIndex = table.season_index();
  season->Cutscenes = ReadAll(table.cutscenes(), Cutscene::Read);
  season->DailyCutsceneId = GetString(table.daily_cutscene_id());
  season->OnboardingCutsceneId = GetString(table.onboarding_cutscene_id());
  season->StoryPointIconUrl = GetString(table.story_point_icon_url());
  season->PhoneIconUrl = GetString(table.phone_icon_url());
  season->PhoneOpenIconUrl = GetString(table.phone_open_icon_url());
  if (table.tier_purchase_cost()) season->TierPurchaseCost = CurrencyCost::Read(table.tier_purchase_cost());
  if (const auto* info = table.free_xp_claim_info()) {
    // This one comes as Unix seconds, not as a span like the start and the end of the season.
    season->FreeXpClaimInfo = {FromUnixSeconds(info->next_claim_at()), info->current_claims_today(),
                               info->max_claims_per_day()};
  }
  return season;
}

// Both ends belong to the season.
bool Season::IsLive() const {
  const auto now = Clock::Current().UtcNow();
  return StartsAt <= now && now <= ExpiresAt;
}

// --- The way

std::vector<Ref<const SeasonSectionTier>> Season::Tiers() const {
  std::vector<Ref<const SeasonSectionTier>> tiers;
  for (auto& section : Sections) tiers.insert(tiers.end(), section->Tiers.begin(), section->Tiers.end());
  return tiers;
}

// A place outside the way gives null instead of failing. Claiming the final reward relies on it,
// as it asks for -1/-1.
Ref<const SeasonSectionTier> Season::TierAt(int32_t section, int32_t index) const {
  if (section < 0 || section >= std::ssize(Sections)) return nullptr;
  const auto& tiers = Sections[static_cast<size_t>(section)]->Tiers;
  return index >= 0 && index < std::ssize(tiers) ? tiers[static_cast<size_t>(index)] : nullptr;
}

// Finds the first tier that is still too dear and steps back by one. With tiers at 0, 100 and 250
// and 120 XP, that is the one at 250, at offset 2, so the answer is the tier at 100 with Number 2.
// If none is too dear, the step back from the end gives the last tier. Without tiers, begin and
// end are the same and the answer is null and -1.
Season::TierPlace Season::CurrentTier() const {
  const auto tiers = Tiers();
  const auto next = std::ranges::find_if(tiers, [this](auto& tier) { return tier->MinXp > CollectedXp; });
  if (next == tiers.begin()) return {nullptr, -1};
  return {*std::prev(next), static_cast<int32_t>(next - tiers.begin())};
}

// The current Number counts from 1, so it is also the offset from 0 of the tier after it: Number 2
// leads to tiers[2], which is number 3. The -1 from before the first tier is raised to 0 and leads
// to the first. Without tiers the answer is null and 0.
Season::TierPlace Season::NextTier() const {
  const auto tiers = Tiers();
  const int32_t count = static_cast<int32_t>(tiers.size()), next = std::max(CurrentTier().Number, 0);
  if (next < count) return {tiers[static_cast<size_t>(next)], next + 1};
  return {tiers.empty() ? nullptr : tiers.back(), count};
}

Season::TiersNumberInfo Season::TiersInfo() const {
  TiersNumberInfo info;
  for (auto& tier : Tiers()) ++(tier->MinXp == 0 ? info.FreeTiers : info.XpTiers);
  return info;
}

bool Season::IsBonusTierReached() const {
  return !Sections.empty() && !Sections.back()->Tiers.empty() && CollectedXp >= Sections.back()->Tiers.back()->MinXp;
}

// The subtraction is done in 64 bits, since unsigned XP below the last tier would wrap around
// instead of going negative. With the last tier at 1000, a repeat of 300 and 1750 XP, 750 lie
// beyond it and 150 count towards the next reward. A repeat of 0 would divide by zero, so then all
// 750 are given. Without a last tier the count starts from 0 XP.
int32_t Season::FinalRewardProgressXp() const {
  const bool hasLast = !Sections.empty() && !Sections.back()->Tiers.empty();
  const int64_t beyond = int64_t{CollectedXp} - (hasLast ? Sections.back()->Tiers.back()->MinXp : 0);
  if (beyond < 0) return -1;
  return Saturate<int32_t>(static_cast<double>(FinalRewardRepeatXp == 0 ? beyond : beyond % FinalRewardRepeatXp));
}

// --- What there is to claim

bool Season::BasicRewardClaimable(const SeasonSectionTier& tier) const {
  return !tier.BasicRewards.empty() && !tier.BasicCollected && CollectedXp >= tier.MinXp;
}
// Needs the pass besides the XP, and has its own collected flag: either reward of a tier can be
// claimed without the other.
bool Season::PremiumRewardClaimable(const SeasonSectionTier& tier) const {
  return HasPremium && !tier.PremiumRewards.empty() && !tier.PremiumCollected && CollectedXp >= tier.MinXp;
}
bool Season::HasUnclaimedStoryRewards() const {
  return std::ranges::any_of(Tiers(), [this](auto& tier) {
    return BasicRewardClaimable(*tier) || PremiumRewardClaimable(*tier);
  });
}

// Opens just under a second before NextClaimAt. With a maximum of 3 a day, a count of 2 still
// allows a claim and 3 doesn't, whatever the time.
bool Season::CanClaimFreeXp() const {
  return FreeXpClaimInfo && FreeXpClaimInfo->NextClaimAt - Clock::Current().UtcNow() < std::chrono::seconds(1) &&
         FreeXpClaimInfo->CurrentClaimsToday < FreeXpClaimInfo->MaxClaimsPerDay;
}

// --- The story

const Cutscene* Season::FindCutscene(std::string_view id) const {
  // An empty id means that no scene is named, so it matches nothing. The pointer leads into
  // Cutscenes: the caller must hold the season for as long as it uses it.
  const auto found = std::ranges::find(Cutscenes, id, &Cutscene::Id);
  return id.empty() || found == Cutscenes.end() ? nullptr : &*found;
}

// In its last minutes nobody is told any more how it works: all of it is open to them then.
bool Season::IsUserOnboarded() const {
  constexpr std::chrono::minutes length{5};
  if (OnboardingCutsceneId.empty() || ExpiresAt < Clock::Current().UtcNow() + length) return true;
  const auto* introduction = FindCutscene(OnboardingCutsceneId);
  // An id that names no scene of this season counts as not onboarded, unlike an empty id.
  return introduction && introduction->IsWatched();
}

}  // namespace Vaziza
