/*
 * Declares the module behind IGachaManager, which talks to the servers about gachas and books what
 * they bring. Spins, openings, wishes and exchanges go through _spending, and questions don't. The
 * free functions are shared steps: LoadSpinCurrencies has to be awaited before a gacha is read,
 * and ReadBonusRewards serves both spins and opened boxes.
 */
#pragma once
#include "items/Spending.h"
#include "shop/Gacha.h"
#include "shop/GachaButton.h"
#include "shop/IGachaManager.h"

namespace Vaziza {

class GachaManager final : public ModuleOf<GachaManager, IGachaManager> {
 public:
  Task<Ref<Shop::Gacha>> GetGachaAsync(std::string gachaId) override;
  Task<Ref<const Shop::GachaSpinResult>> RequestSpinGachaAsync(std::string gachaId, Shop::GachaButton button, Drop drop,
                                                               bool shownMultiSpinConfirmation) override;
  Task<Shop::GachaProbabilitiesResponse> GetGachaProbabilitiesAsync(Ref<const Shop::Gacha> gacha) override;
  Task<Ref<Shop::Gacha>> WishGachaRewardAsync(std::string gachaId, std::string itemId) override;
  Task<Shop::BlindboxOpenRewardResult> OpenBlindboxGachaRewardsAsync(std::string gachaId, Items seenItems) override;
  Task<Shop::GachaSwapRewards> GetGachaSwapRewardsAsync(std::string swapRewardsId) override;
  Task<std::vector<ItemRarity>> GetSwappableRarities(std::string swapRewardsId) override;
  std::vector<ItemRarity> KnownSwappableRarities(const std::string& swapRewardsId) const override;
  Task<Items> SwapGachaRewardsAsync(std::string swapRewardsId, std::string gachaId, Items itemsToSwap) override;

 private:
  // Works by text keys such as "spin " and the gacha's id, so a new action needs a prefix of its
  // own.
  Spending _spending;
  // An id with an empty list has been asked for; an id that is absent hasn't.
  std::map<std::string, std::vector<ItemRarity>> _swappableRarities;  // by the id of their table
};

namespace Shop {

// So that the prices of these machines can be read. What fails is logged: then they lack some.
Task<> LoadSpinCurrencies(std::vector<const fbs::shop::Gacha*> gachas);
std::vector<SpinGachaBonusReward> ReadBonusRewards(
    const flatbuffers::Vector<flatbuffers::Offset<fbs::networking::socket::shop::SpinGachaBonusReward>>* tables);

}  // namespace Shop

}  // namespace Vaziza
