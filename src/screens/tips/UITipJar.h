#pragma once
#include "shop/Tips.h"
#include "ui/lists/UIRecyclableCell.h"
#include "ui/pages/UINavigationView.h"
#include "ui/pages/UITabPageView.h"

namespace Vaziza {
namespace VirtualWorld {
class Room;
}
}  // namespace Vaziza

namespace Vaziza::UI {

class UIButton;
class UICollectionCells;
class UICollectionPagedProvider;
class UICurrency;
class UIImage;
class UILabel;
class UIPullToRefresh;
class UITranslatableLabel;
class UIUserThumbnail;

// Where a jar stands. What is not said is that of the room in which the user is.
struct UITipJarAddress {
  std::string TipJarId, RoomId{}, InstanceId{};

  ITipManager::Jar Jar() const;
  VirtualWorld::Room* Room() const;  // none: the user is elsewhere
  bool IsLocalUserOwner() const;
  Ref<User> RoomOwner() const;  // may be none
};

// A tip, and what was written with it
class UITipJarMessageCell : public UIRecyclableCell {
  VIEW(UITipJarMessageCell)

 public:
  static Ref<UITipJarMessageCell> Instantiate(std::function<void(const Ref<TipJarRecentTip>&)> onLongPress);
  void Bind(Ref<TipJarRecentTip> tip, const Ref<User>& roomOwner);
  static std::string FormatTipMessage(const TipJarRecentTip& tip, const Ref<User>& receiver);
  void ForgetCallbacks() override;

 protected:
  void Bind() override;

 private:
  BIND(UIUserThumbnail, _senderImage);
  BIND(UILabel, _senderName);
  BIND(UILabel, _timestamp);
  BIND(VisualElement, _messageContainer);
  BIND(UITranslatableLabel, _tipMessage);
  BIND(UICurrency, _amountTipped);
  std::function<void(const Ref<TipJarRecentTip>&)> _onLongPress;
  Ref<TipJarRecentTip> _tip;
};

// Somebody who has tipped much
class UITipJarTipperCell : public UIRecyclableCell {
  VIEW(UITipJarTipperCell)

 public:
  void Bind(const TipJarTopTipper& tipper, int index);

 protected:
  void Bind() override;

 private:
  BIND(UILabel, _order);
  BIND(UIUserThumbnail, _userImage);
  BIND(UILabel, _username);
  BIND(UICurrency, _amountTipped);
  Ref<User> _user;
};

// One of the two lists of a jar
class UITipJarList : public UIView {
  VIEW(UITipJarList)

 public:
  static Ref<UITipJarList> RecentTips(UITipJarAddress address);
  static Ref<UITipJarList> TopTippers(UITipJarAddress address);

 private:
  void Show(const Ref<UICollectionPagedProvider>& provider);

  BIND(UIPullToRefresh, _pullToRefresh);
  BIND(VisualElement, _hintSection);
  BIND(UICollectionCells, _cells);
  Connection _tipped;
};

// A jar in a room, into which visitors tip. Its owner takes out what is in it.
class UITipJar : public UINavigationView, public UITabPageViewProvider {
  VIEW(UITipJar)

 public:
  static Ref<UITipJar> Instantiate(UITipJarAddress address);
  Ref<UIView> ViewForPage(int index) override;
  std::string TabTitleForPage(int index) override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void UpdateTipJar();
  void RenderTipJar();
  void Tip();
  void RemakeTabs();
  void Claim();

  BIND(VisualElement, _header);
  BIND(UIImage, _tipJarImage);
  BIND(UILabel, _amountInTipJarLabel);
  BIND(UITabPageView, _tipJarTabs);
  BIND(UIButton, _tipButton);
  BIND(UIButton, _claimButton);
  BIND(UICurrency, _amountToClaim);
  UITipJarAddress _address;
  std::string _renderState;  // of the furniture, as the servers last said; empty: as it stands there
  Ref<TipJar> _tipJar;       // none before it has come
};

}  // namespace Vaziza::UI
