#pragma once
#include "commands/AppCommand.h"
#include "core/tween/Tween.h"
#include "items/CurrencyCost.h"
#include "ui/pages/UINavigationView.h"
#include "ui/rewards/RewardItem.h"

namespace Vaziza::UI {

class UIButton;
class UICurrency;
class UILabel;
class UIItemCard;

// The screen of a gacha, which can spin again.
class IRepeatGachaSpinHandler {
 public:
  struct RepeatableSpin {
    int Count = 1;
    std::optional<CurrencyCost> Cost{};  // of one
  };

  virtual ~IRepeatGachaSpinHandler() = default;
  virtual std::optional<RepeatableSpin> GetRepeatableSpin() const = 0;
  // Asks the user, who may have said never to be asked again; forced: asks in any case.
  virtual void ConfirmRepeat(UIView& parentView, bool forced, std::function<void()> onConfirmed) = 0;
  virtual void RepeatSpin(std::function<void()> onLoaded) = 0;  // the next rewards are about to show
  virtual void SpinSequenceFinished() = 0;
};

struct RewardsSummaryOptions {
  Ref<const Shop::Gacha> Gacha{};  // that the rewards came from
  std::function<bool(const GameItem&)> IsNewlyAcquired{};  // none: the item's own test
  std::string SwapRewardsId{};  // empty: none can be swapped
  std::vector<fbs::item::ItemRarity> SwappableRarities{};
  Vaziza::UI::Giftables Giftables{};
  std::function<void()> OnFinished{};
  Ref<IRepeatGachaSpinHandler> RepeatHandler{};
  AppCommand DeeplinkCommand{};
};

class UIRewardsSummaryCell : public UIView {
  VIEW(UIRewardsSummaryCell)

 public:
  static Ref<UIRewardsSummaryCell> Instantiate(const Ref<const GameItem>& item, bool isNewlyAcquired);

 private:
  BIND(VisualElement, _newItemBadge);
  BIND(UIItemCard, _itemCard);
};

// All rewards together. Some can be swapped for others, exchanged, or won again.
class UIRewardsSummary : public UINavigationView {
  VIEW(UIRewardsSummary)

 public:
  static Ref<UIRewardsSummary> Instantiate(Rewards rewards, RewardsSummaryOptions options);
  void ClaimAllRewards(bool repeatSpin = false);

 protected:
  void OnCreated() override;
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  void RefreshUI();
  void OpenReward(int index, const Ref<VisualElement>& cell);
  void CloseAfter(int milliseconds);
  void RepeatSpin();

  void SwapItems();
  void ShowSwapping(bool isSwapping);
  void OnItemsSwapped(const GameItems& items);
  void OnContainerHatched(const GameItem& container, const Ref<const GameItem>& hatched);

  BIND(UILabel, _title);
  BIND(VisualElement, _cells);
  BIND(VisualElement, _buttonContainer);
  BIND(UIButton, _gotItButton);
  BIND(UIButton, _swapItemsButton);
  BIND(UIButton, _repeatSpinButton);
  BIND(UILabel, _repeatSpinLabel);
  BIND(UICurrency, _repeatSpinCurrency);
  BIND(VisualElement, _giftExchangeContainer);
  BIND(UIButton, _exchangeGiftsButton);
  BIND(UIButton, _openDeeplinkButton);

  Rewards _rewards;
  RewardsSummaryOptions _options;
  bool _canSwap = true;
  Ref<AsyncContext> _waitContext;
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::UI
