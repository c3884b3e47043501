#pragma once
#include "core/tween/Tween.h"
#include "screens/season/ISeasonPhone.h"

namespace Vaziza::UI {

class RadialProgress;
class UIImage;
class UILabel;
class UIScrollView;

// A page of the telephone, as its home page shows it. In markup: icon-addressable="app_rewards" label-key="rewards"
class UISeasonAppLauncher : public UIView {
  VIEW(UISeasonAppLauncher)

 public:
  enum class InstallationState { NotInstalled, Installing, Installed };

  bool IsInstalled() const { return _state == InstallationState::Installed; }
  void SetState(InstallationState state);
  void SetInstalled(bool isInstalled);  // unless that is being done
  void ShowIndicator(bool isShown);
  Task<> Install();  // takes five seconds

  void SetIconAddressable(std::string name) { _iconName = std::move(name); }
  void SetLabelKey(std::string key) { _labelKey = std::move(key); }

 protected:
  void Bind() override;

 private:
  BIND(UIImage, _icon);
  BIND(UILabel, _label);
  BIND(RadialProgress, _progress);
  BIND(VisualElement, _indicator);
  std::string _iconName, _labelKey;
  InstallationState _state = InstallationState::NotInstalled;
};
ENUM_NAMES(UISeasonAppLauncher::InstallationState, NotInstalled, Installing, Installed)

// Some XP for nothing, a few times a day. Not there while the season has none.
class FreeXpAppLauncher : public UIView {
  VIEW(FreeXpAppLauncher)

 public:
  void Update();  // it hears nothing itself while it isn't there

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;

 private:
  void Glow(bool isReady);
  void Claim();

  BIND(VisualElement, _iconBackground);
  BIND(UIImage, _icon);
  BIND(UILabel, _claimLabel);
  BIND(UILabel, _timeRemainingLabel);
  BIND(UILabel, _dailyCounterLabel);
  std::string _iconUrl;
  Tween _glow;
  double _nextQuestion = 0;  // to the servers: whether there is more by now
};

// The telephone's home page.
class UISeasonApps : public UIView, public ISeasonPhonePage {
  VIEW(UISeasonApps)

 public:
  std::string_view SeasonPhoneClass() const override { return "season-phone--apps"; }
  Task<> InstallRewardsApp();  // if it isn't there

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Update();
  void Open(UISeasonAppLauncher& app, Ref<UIView> (*make)());

  BIND(UIScrollView, _scrollView);
  BIND(VisualElement, _mainContainer);
  BIND(FreeXpAppLauncher, _freeXpApp);
  BIND(UISeasonAppLauncher, _requestsApp);
  BIND(UISeasonAppLauncher, _rewardsApp);
  BIND(VisualElement, _inactiveMessage);
};

}  // namespace Vaziza::UI
