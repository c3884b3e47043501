#pragma once

namespace Vaziza {

class GameItem;
struct CurrencyCostDescriptor;

namespace ShopTracking {
struct DropAnalyticsData;
}

namespace Shop {
class Gacha;
struct BlindboxOpenRewardResult;
struct GachaButton;
struct GachaProbabilitiesResponse;
struct GachaSpinResult;
struct GachaSwapRewards;
}  // namespace Shop

// Machines to win from. Two taps spin once, and whoever asked may leave: what the answer brings is booked before anybody
// hears of it.
class IGachaManager {
 public:
  using Items = std::vector<Ref<const GameItem>>;
  using Drop = Ref<const ShopTracking::DropAnalyticsData>;  // that led there; may be none

  virtual ~IGachaManager() = default;
  virtual Task<Ref<Shop::Gacha>> GetGachaAsync(std::string gachaId) = 0;  // none: there is none
  virtual Task<Ref<const Shop::GachaSpinResult>> RequestSpinGachaAsync(std::string gachaId, Shop::GachaButton button,
                                                                       Drop drop = {},
                                                                       bool shownMultiSpinConfirmation = false) = 0;
  virtual Task<Shop::GachaProbabilitiesResponse> GetGachaProbabilitiesAsync(Ref<const Shop::Gacha> gacha) = 0;
  virtual Task<Ref<Shop::Gacha>> WishGachaRewardAsync(std::string gachaId, std::string itemId) = 0;
  virtual Task<Shop::BlindboxOpenRewardResult> OpenBlindboxGachaRewardsAsync(std::string gachaId, Items seenItems) = 0;

  virtual Task<Shop::GachaSwapRewards> GetGachaSwapRewardsAsync(std::string swapRewardsId) = 0;
  // Of how rare things something else can be had. They are asked for once, and known from then on.
  virtual Task<std::vector<fbs::item::ItemRarity>> GetSwappableRarities(std::string swapRewardsId) = 0;
  virtual std::vector<fbs::item::ItemRarity> KnownSwappableRarities(const std::string& swapRewardsId) const = 0;
  virtual Task<Items> SwapGachaRewardsAsync(std::string swapRewardsId, std::string gachaId, Items itemsToSwap) = 0;
};

}  // namespace Vaziza
