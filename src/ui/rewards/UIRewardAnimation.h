#pragma once
#include "commands/AppCommand.h"
#include "engine/Handle.h"
#include "ui/pages/UINavigationView.h"
#include "ui/rewards/RewardItem.h"

namespace Vaziza::UI {

class RewardAnimator;
class RewardScene;
class UIBlindboxSpinRewardButtons;
class UIButton;
class UIContainerRewardButtons;
class UIGachaBonusFooter;
class UIImage;
class UILabel;
class UIOpenAllButton;
class UIItemCard;
class UITouchAndHoldButton;

struct RewardAnimationOptions {
  bool AllowOpenAll = true;
  Giftables ClaimedGiftables{};
  std::vector<std::string> PromptSellItemIds{};  // rewards that the user may want to recycle
  Ref<const GameItem> ParentItem{};              // that the rewards were in
  bool ShowSummary = true;
  std::function<void(const Rewards&)> OnFinishedWithItems{};  // with all that the user has now; once
  std::string DeeplinkUrl{};
  // Of a machine: what they are for, if nobody has drawn them; the others may be swapped.
  Ref<const Shop::Gacha> Gacha{};
  std::optional<fbs::networking::socket::shop::GachaBonusRewardType> BonusRewardType{};
};

// Shows what the user has won, one by one, with what can be done with each. Then come all of them together.
class UIRewardAnimation : public UINavigationView {
  VIEW(UIRewardAnimation)

 public:
  static Ref<UIRewardAnimation> Instantiate(const GameItems& rewards, RewardAnimationOptions options);
  static Color BackgroundColor();  // behind rewards, in the look of this moment
  // The light and the movement around a reward's card. Whoever shows it disposes it.
  static RewardScene& BuildScene(UIImage& stage, const Ref<UIItemCard>& card, const GameItem& reward);

  const Ref<const GameItem>& ClaimedReward() const { return _rewards.at(_currentRewardIndex); }
  void Close(bool invokeCallbacks = true);

 protected:
  void OnCreated() override;
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;
  void OnDispose() override;

  template <std::derived_from<UIRewardAnimation> T>
  static Ref<T> Make(const GameItems& rewards, RewardAnimationOptions options) {
    auto page = UIView::Instantiate<T>();
    page->SetUp(rewards, std::move(options));
    return page;
  }
  virtual void BeginReward() { Reveal(); }  // the next one has its turn
  virtual void Advance();                   // a tap, or the back key
  virtual void UpdateButtons();             // as the reward on the stage needs them
  void Reveal();
  void ClearStage();
  bool IsIdle() const;  // the reveal is over: taps count
  const RewardAnimationOptions& Options() const { return _options; }
  const GameItems& AllRewards() const { return _rewards; }
  void Replace(int index, const Ref<const GameItem>& other);
  int CurrentRewardIndex() const { return _currentRewardIndex; }
  RewardAnimator* Animator() const;  // none: no scene

  BIND(UIImage, _rewardAnimation);  // the stage; a tap on it goes on
  BIND(VisualElement, _actions);
  BIND(UIOpenAllButton, _openAll);
  BIND(UIButton, _gotItButton);

 private:
  void SetUp(const GameItems& rewards, RewardAnimationOptions options);  // once
  void ShowReward(int index);
  void BuildScene(const Ref<UIItemCard>& card);
  void Finish();
  void OpenSummary();
  void CloseWithAll();
  void CloseAfterAll();

  void OnProceedingClick();
  void ProceedToNextReward(bool includeCurrent);
  void AddFinalRewards(const Rewards& rewards);
  void OnContainerOpened(const ContainerOpeningInfo& info);
  void OnOpenAllFinished(const Rewards& rewards);

  void UpdateDiscardContainer();
  void Discard();
  void SelectGift();
  void ShowInfo();

  BIND(UIImage, _parentImage);
  BIND(UIButton, _infoButton);
  BIND(UIContainerRewardButtons, _containerButtons);
  BIND(UIBlindboxSpinRewardButtons, _blindboxSpinButtons);
  BIND(UIGachaBonusFooter, _bonusFooter);
  BIND(VisualElement, _discardContainer);
  BIND(UILabel, _ownedLabel);
  BIND(UITouchAndHoldButton, _discardButton);
  BIND(UIButton, _selectGiftButton);
  BIND(VisualElement, _giftExchangingContainer);
  BIND(UIButton, _giftExchangingButton);
  BIND(UIButton, _openDeeplinkButton);

  GameItems _rewards;
  RewardAnimationOptions _options;
  AppCommand _deeplinkCommand;
  Rewards _finalRewards;
  int _currentRewardIndex = -1;
  bool _continueShowingRewards = true, _canOpenAll = false;
  bool _isOnStage = false;  // the current reward
  bool _isFinished = false;
  int _recycling = 0;             // that the servers have not answered yet,
  bool _waitsForRecycling = false;  // while there is no other reward left
  Connection _scene;  // disposes it
  Connection _listening;
  Engine::Handle<RewardAnimator> _animator;  // none if there is no scene
};

}  // namespace Vaziza::UI
