/*
 * Declares the page of a blind box, on which the user spins, sees what is collected and may make a
 * wish. The page is its own ISpinPage, through which a running spin reaches it: Leave() fades it
 * out, Return() brings it back and Show() gives it a new state. _gacha is replaced as a whole and
 * never changed in place.
 */
#pragma once
#include "core/Newest.h"
#include "core/tween/Tween.h"
#include "screens/gacha/SpinFlow.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza {
class ImageAsset;
}

namespace Vaziza::UI {

class UIBlindboxGachaCompactBonusRewards;
class UIBlindboxGachaRewards;
class UIBlindboxStage;
class UIGachaButtons;
class UIGachaWishButton;
class UIImage;
class UILabel;
class UIWallet;
enum class GachaRewardsInfoMode;

// A blind box: two who wear what may be in it, and everything else that may be.
class UIBlindboxGacha : public UINavigationView, public IPanelConfigurator, private ISpinPage {
  VIEW(UIBlindboxGacha)

 public:
  static Ref<UIBlindboxGacha> Instantiate(Ref<const Shop::Gacha> gacha, IGachaManager::Drop drop = nullptr);
  // Returns before the gacha is fetched, so _gacha is null until then. The page closes again if
  // there is none or it is no blind box.
  static Ref<UIBlindboxGacha> Instantiate(const std::string& gachaId, Shop::GachaButton button);  // spins at once
  std::string_view PanelClass() const override { return "panel-controller-blindbox-gacha"; }
  bool DuplicatesView(const UINavigationView& other) const override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  void SetUp(Ref<const Shop::Gacha> gacha);
  void LoadBoxPictures();
  void ShowCollection();
  void ShowPity();
  void Spin(const Shop::GachaButton& button, bool isConfirmed = false);
  void ShowRewards(GachaRewardsInfoMode mode);
  void PromptForWish();

  void Leave(std::function<void()> gone) override;
  void Show(Ref<const Shop::Gacha> gacha) override;
  void Return(bool hasRevealed) override;
  Engine::VisualElement& Buttons() override;
  bool Collects() const override { return true; }

  BIND(UIImage, _background);
  BIND(UIBlindboxStage, _avatarContainer);
  BIND(UIImage, _logo);
  BIND(UILabel, _name);
  BIND(UIGachaWishButton, _wishButton);
  BIND(VisualElement, _playVideoButton);
  BIND(VisualElement, _infoButton);
  BIND(UIBlindboxGachaCompactBonusRewards, _compactBonusRewards);
  BIND(UIBlindboxGachaRewards, _rewards);
  BIND(VisualElement, _pityContainer);
  BIND(UILabel, _pityText);
  BIND(UILabel, _pityCount);
  BIND(UIGachaButtons, _buttons);
  BIND(VisualElement, _closeButton);
  BIND(UIWallet, _wallet);
  Ref<const Shop::Gacha> _gacha;
  // Copied into the order of each spin; null unless the caller gave one.
  IGachaManager::Drop _drop;
  std::vector<Connection> _listening;
  Connection _music;  // ends it
  std::vector<Ref<ImageAsset>> _boxPictures;  // of what opens it
  // A newer run outdates the one before, which finds out after its wait and stops.
  Newest _loadingBox, _wishing;
  Tween _fading;
  // _isSpinning lasts from Spin() to Return() and holds back closing, further spins and the wish
  // prompt. _wasWishGranted lasts until the prompt is opened.
  bool _isSpinning = false, _wasWishGranted = false;
};

}  // namespace Vaziza::UI
