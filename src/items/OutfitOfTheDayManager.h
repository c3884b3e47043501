#pragma once
#include "avatar/Outfit.h"
#include "items/ClosetCategory.h"
#include "items/CurrencyCost.h"
#include "items/SubmitOotdSource.h"
#include "net/ISession.h"

namespace Vaziza {

class EmoteItem;

// What users are asked to dress up as, and with what.
struct OutfitOfTheDayInfo {
  std::string Hashtag, Title, BannerUrl, Caption, VersionHash;
  std::vector<std::string> ItemIds, ForcedItemIds, EmoteIds, ForcedEmoteIds;
  std::vector<std::string> StarterIds;        // that everybody wears at first
  std::vector<ClothingType> InheritedTypes;  // that everybody keeps of their own

  explicit OutfitOfTheDayInfo(const fbs::networking::socket::events::ootd::GetOOTDInfoResponse& response);
  // With what the user may wear besides.
  std::vector<std::string> GetAllClothingDescriptorIds() const;
  std::vector<std::string> GetAllEmoteDescriptorIds() const;
  std::vector<MyClosetTab> GetAvailableShoppableClosetTabs() const;  // on which something of that is found
};

class OutfitOfTheDayManager final : public ModuleOf<OutfitOfTheDayManager> {
 public:
  using Type = fbs::networking::socket::events::ootd::OOTDType;
  using Info = Ref<const OutfitOfTheDayInfo>;

  Task<> LoadAsync(Ref<AsyncContext> context) override;

  Task<bool> IsActiveAsync(Type type);
  Task<Info> GetInfoAsync(Type type);
  // As things that nobody owns; the user's own come after them.
  Task<std::vector<Ref<ClothingItem>>> GetAllClothingItemsAsync(Info info, bool includeOwned);
  Task<std::vector<Ref<EmoteItem>>> GetAllEmoteItemsAsync(Info info);
  Outfit BuildInitialOutfit(const OutfitOfTheDayInfo& info) const;  // throws if nobody is signed in

  void StartTracking(std::optional<CurrencyCost> reward);  // for the analytics: how long it takes, and what for
  Task<> SubmitAsync(Outfit outfit, SubmitOotdSource source);

 private:
  void ReportToAnalytics(const Outfit& outfit, SubmitOotdSource source) const;
  void ClearSessionCache();

  Info _info;
  std::optional<double> _startedAt;
  std::optional<CurrencyCost> _questReward;
  INJECT(ISession, _session);
};

}  // namespace Vaziza
