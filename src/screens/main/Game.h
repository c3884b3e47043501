#pragma once
#include "app/IGame.h"
#include "screens/main/GameMusic.h"
#include "screens/main/GameNotices.h"
#include "screens/main/RoomJoining.h"
#include "screens/main/SessionKeeper.h"
#include "ui/UIView.h"

namespace Vaziza::Signals {
struct SessionEnd;
}

namespace Vaziza::UI {

class UICoachMark;
class UIHamburgerMenu;
class UIPageView;
class UIRoomContainer;

// The main screen: all that somebody who has signed in sees, from the room to the popups over it. There is one as long
// as somebody is signed in. Here is what both layouts have in common; they say what opens where.
class Game : public UIView, public IGame {
  ELEMENT(Game)

 public:
  static Ref<Game> Open();  // in its place; from now on commands are carried out
  Game();
  ~Game() override;

  SessionKeeper& Session() { return _session; }
  RoomJoining& Joining() { return _joining; }

  Ref<VisualElement> PopupsContainer() override { return _popups.Get(); }
  bool IsLoadingScreenOpen() const override;
  bool IsJoiningRoom() const override { return _joining.IsRunning(); }
  void JoinRoom(const RouteToRoom& room, Ref<const ExperienceInvite> invite) override;
  void OpenSeasonPhone(RouteToSeasonPhone::StoryPhonePage page) override;
  void OpenHamburgerMenu() override;
  void CloseHamburgerMenu() override;
  void EnterEditor() override;
  void ExitEditor() override;
  void RequestPushNotificationsPermission() override;

  // --- The interface over the room. It comes back whoever has hidden it.
  void ShowWorldControls(RoomUIChangeMode mode) override;
  void HideWorldControls(RoomUIChangeMode mode) override;
  void SetRoomUIHidden(bool isHidden);  // as the user likes it

  void OpenEventPopup(Ref<UIView> popup) override;
  bool SelectDefaultTab() override;

  // --- The way into a room
  void ShowVirtualWorldLoading(const std::optional<LoadingInfo>& info);
  void HideVirtualWorldLoading(bool success);
  bool IsShowingVirtualWorld() const { return _showingVirtualWorld; }

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnWillDispose() override;
  void OnDispose() override;

  virtual Ref<UIRoomContainer> MakeRoomContainer() = 0;
  virtual void OnRoomLoaded();
  virtual void OnRoomUnloaded();
  virtual void OnRoomJoined();
  virtual void CloseAllPopups() = 0;
  virtual std::string_view UssPrefix() const = 0;
  virtual void UpdateCoachMark() = 0;  // where new users should look next
  virtual bool IsRoomInSight() const;  // or would be, if there were one
  void PointAt(VisualElement& travel, bool isBeside);  // as long as they haven't been there
  void ReportTravelling() const;                       // if they were pointed there

  void ShowVirtualWorld(bool show);  // draws the room, as long as its page is there
  UIPageView& Pages() const { return *_views; }
  UIRoomContainer& RoomContainer() const { return *_roomContainer; }

  // A full-screen popup hides what lies below it, and the room is not drawn meanwhile.
  Ref<UIPopup> OpenFullScreenPopup(const OpenFullscreen& screen);
  Ref<UIPopup> OpenDialog(const Vaziza::OpenPopup& popup);
  static void CloseAll(VisualElement& container, int from = 0);
  static Ref<UIView> MakeShop();  // there is nothing to buy yet

 private:
  void OnPopupDidOpen(UIPopup& popup);
  void OnPopupWillClose(UIPopup& popup);
  VisualElement& Content() const { return _roomDesigner ? *_editorContainer : *_playContainer; }
  void ShowContent();
  void SetRoomUI(RoomUIChangeMode mode, bool isHidden);
  void CloseEventPopup();
  void UpdateNewUserJourney();
  void OnSessionEnd(const Signals::SessionEnd& end);

  BIND(UIPageView, _views);
  BIND(VisualElement, _playContainer);
  BIND(VisualElement, _editorContainer);
  BIND(VisualElement, _loadingContainer);
  BIND(VisualElement, _popups);
  BIND(VisualElement, _coachMarkContainer);
  BIND(VisualElement, _eventUIContainer);
  BIND(VisualElement, _eventPopupContainer);
  BIND(VisualElement, _inboxActivityIndicator);
  BIND(VisualElement, _shopActivityIndicator);

  SessionKeeper _session;
  RoomJoining _joining{*this};
  GameMusic _music;
  std::optional<GameNotices> _notices;
  Ref<UIRoomContainer> _roomContainer;
  Ref<UIView> _roomDesigner;  // none: the room is not being furnished
  Newest _openingEditor;
  Ref<UIView> _eventPopup;
  Weak<UIHamburgerMenu> _hamburgerMenu;
  Ref<UICoachMark> _coachMark;
  Tween _loadingFade;
  bool _showingVirtualWorld = false, _isUIHidden = false;
  bool _hasJoined = false;    // a room, since this screen is there
  bool _hasLostRoom = false;  // with a session that could not be taken up again
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::UI
