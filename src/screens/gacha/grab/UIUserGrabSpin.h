#pragma once
#include "screens/gacha/grab/UserGrabPage.h"

namespace Vaziza::UI {

class UIButton;
class UICurrency;
class UIUserThumbnail;
class UIWallet;

// "Ann got Cat clock"
class UIUserGrabUpdateRow : public UIView {
  VIEW(UIUserGrabUpdateRow)

 public:
  static Ref<UIUserGrabUpdateRow> Instantiate(const Ref<User>& user, const GameItem& item);
  double Since() const { return _since; }

 private:
  BIND(UIUserThumbnail, _thumbnail);
  BIND(UILabel, _textLabel);
  double _since = 0;
};

// The latest wins, for a moment each.
class UIUserGrabUpdates : public UIView {
  VIEW(UIUserGrabUpdates)

 public:
  void BindGrab(std::string grabId) { _grabId = std::move(grabId); }
  void AddItem(const Ref<User>& user, const GameItem& item);

 protected:
  void OnDisplayBegin() override;

 private:
  void RemoveOldest();

  std::string _grabId;
};

// Somebody's machine: what is in it, how likely it is, and what it costs. Its owner sees what came of it.
class UIUserGrabSpin : public UserGrabPage {
  VIEW(UIUserGrabSpin)

 public:
  static Ref<UIUserGrabSpin> Instantiate(const std::string& grabId, const std::string& entityId, bool canClaim, bool canEdit);

 protected:
  void Bind() override;
  void Show() override;

 private:
  bool IsOwner() const;
  void ShowProbabilities();
  void ShowSpinButton();
  void TellIfEmpty();
  void Refuse(LocalizedString why, bool canBeClosed);
  static Task<> Spin(Ref<const UserGrab> grab, std::function<Ref<UIUserGrabSpin>()> page);
  void Disable();

  BIND(UILabel, _owner);
  BIND(VisualElement, _banner);
  BIND(UIUserGrabUpdates, _updates);
  BIND(VisualElement, _spinButtonContainer);
  BIND(VisualElement, _disableButtonContainer);
  BIND(UIButton, _disableButton);
  BIND(UICurrency, _spinCost);
  BIND(VisualElement, _spinHistoryButton);
  BIND(UIWallet, _ugcWallet);
  bool _canEdit = false, _isShowingRewards = false, _isRefused = false;
};

}  // namespace Vaziza::UI
