#pragma once
#include "shop/GachaButton.h"
#include "shop/IGachaManager.h"
#include "ui/rewards/RewardItem.h"

namespace Vaziza::UI {

// What a spin needs of the page on which somebody pressed the button.
class ISpinPage {
 public:
  virtual ~ISpinPage() = default;
  virtual void Leave(std::function<void()> gone) = 0;  // makes room for what comes
  virtual void Show(Ref<const Shop::Gacha> gacha) = 0;
  virtual void Return(bool hasRevealed) = 0;  // the end, whatever came of it
  virtual Engine::VisualElement& Buttons() = 0;  // say that one waits
  virtual bool Collects() const { return false; }  // tells the servers itself what was seen of a blind box
};

struct SpinOrder {
  Ref<const Shop::Gacha> Gacha;
  Shop::GachaButton Button;
  IGachaManager::Drop Drop{};  // that led to it; may be none
  bool IsConfirmed = false;    // the user has said how many, and is not asked again
  bool WasAsked = false;
};

// All that follows a press on a spin button: a film or a question, the spin, and what was won, one thing after the
// other. By then the user has it, and is shown it even if the page has gone. Boxes can be spun again from there.
//
//   Async::Run([order, page] { return Spin(order, page); });
Task<> Spin(SpinOrder order, std::function<Ref<ISpinPage>()> page);  // which gives none once it has gone

std::string KeyOfSpin(const Shop::Gacha& gacha);  // `IsUnderWay` as long as the machine hasn't answered

Task<> Reveal(GameItems rewards);  // until all have been seen

// What one spin has brought, in the order in which it is shown; nothing is empty.
struct SpinRewards {
  GameItems Items;
  std::optional<fbs::networking::socket::shop::GachaBonusRewardType> For{};  // none: they were drawn
};
std::vector<SpinRewards> RewardsInTurn(const Shop::GachaSpinResult& result);

// What came with the contents of a blind box, on cards. Whoever has all of it now is told so.
Task<> RevealBonuses(Shop::BlindboxOpenRewardResult opened, Ref<const Shop::Gacha> gacha);

}  // namespace Vaziza::UI
