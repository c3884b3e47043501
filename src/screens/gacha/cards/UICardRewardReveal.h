#pragma once
#include "screens/gacha/cards/CardDeck.h"
#include "ui/pages/UINavigationView.h"
#include "ui/rewards/RewardItem.h"

namespace Vaziza::UI {

class UIBlindboxSpinRewardButtons;
class UIButton;
class UICardSpecialDisplay;
class UIContainerRewardButtons;
class UIImage;
class UILabel;

// Rewards as cards that one turns over and takes, one after the other or all at once.
class UICardRewardReveal : public UINavigationView {
  VIEW(UICardRewardReveal)

 public:
  using BonusType = fbs::networking::socket::shop::GachaBonusRewardType;
  struct Options {
    Ref<const Shop::Gacha> Gacha{};              // that they come from: some may be secret, or wished for
    std::optional<BonusType> BonusRewardType{};  // nobody has drawn them: they are turned by hand
    std::function<void(const Rewards&)> OnFinishedWithItems{};
  };
  static Ref<UICardRewardReveal> Instantiate(GameItems items, Options options);

 protected:
  void OnCreated() override;
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;
  void OnDispose() override;

  void SetUp(GameItems items, Options options);
  virtual const std::string& SceneName() const;
  virtual void Begin() { Deal(); }  // the scene is there
  virtual void Finish();            // all have been taken
  void Deal();
  void Close();
  const Ref<const Shop::Gacha>& Gacha() const { return _options.Gacha; }
  const GameItems& Items() const { return _items; }
  const Rewards& FinalRewards() const { return _finalRewards; }
  CardDeck* Deck() const { return _deck.Get(); }

  BIND(UIImage, _backgroundImage);
  BIND(UIImage, _sceneRenderImage);
  BIND(VisualElement, _darkenPanel);

 private:
  bool BuildScene();
  std::string TitleOf(int index) const;
  void OnCovered();
  void OnRevealed(int index);
  void OnMoment(CardDeck::Moment moment, int index);
  void OnContainerOpened(const ContainerOpeningInfo& info);
  void OpenAll();
  void ShowButtons();
  void ShowSwipeReminder();

  BIND(UILabel, _titleTypeLabel);
  BIND(UICardSpecialDisplay, _cardSpecialDisplay);
  BIND(VisualElement, _swipeReminder);
  BIND(UIContainerRewardButtons, _containerButtons);
  BIND(UIBlindboxSpinRewardButtons, _blindboxSpinButtons);
  BIND(UIButton, _continueButton);
  BIND(UIButton, _openAllButton);
  BIND(VisualElement, _fastForwardButton);
  GameItems _items;
  Options _options;
  Rewards _finalRewards;
  Connection _scene;  // disposes it
  Connection _reminding;
  Engine::Handle<CardDeck> _deck;
  Tween _hint;
  bool _hasSeenReminder = false, _isDark = false, _isClosed = false;
};

}  // namespace Vaziza::UI
