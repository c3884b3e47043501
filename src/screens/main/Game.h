#pragma once
#include "commands/Events.h"
#include "commands/Places.h"
#include "screens/main/GameMusic.h"
#include "screens/main/GameNotices.h"
#include "screens/main/GamePopups.h"
#include "screens/main/RoomJoining.h"
#include "screens/main/SessionKeeper.h"
#include "ui/IGame.h"
#include "ui/UIView.h"

namespace Vaziza::Signals {
struct SessionEnd;
}

namespace Vaziza::UI {

class UICoachMark;
class UINavigationController;
class UIPageView;
class UIRoomContainer;
class UIRoomLoading;
class UISeasonHudContainer;
class UISeasonPhoneContainer;

// The main screen: all that somebody who has signed in sees, from the room to the popups over it. There is one as long
// as somebody is signed in. Here is what both layouts have in common; they say what opens where.
class Game : public UIView, public IGame {
  ELEMENT(Game)

 public:
  enum class Tab { Room, Directory, Feed, Inbox, Shop, Profile };

  // In its place; from now on commands are carried out. The one before had the other layout: this one goes on with all
  // that was there.
  static Ref<Game> Open(const Ref<Game>& before = nullptr);
  Game();
  ~Game() override;

  SessionKeeper& Session() { return *_session; }
  RoomJoining& Joining() { return *_joining; }

  Ref<UIView> OpenPopup(const Vaziza::OpenPopup& popup) final { return OpenView(popup, &Game::ShowPopup); }
  Ref<UIView> OpenAlert(const Vaziza::OpenAlert& alert) final { return OpenView(alert, &Game::ShowAlert); }
  Ref<UIView> OpenPopover(const Vaziza::OpenPopover& popover) final { return OpenView(popover, &Game::ShowPopover); }
  Ref<UIView> OpenModal(const Vaziza::OpenModal& modal) final { return OpenView(modal, &Game::ShowModal); }
  Ref<UIView> OpenInFullScreen(const OpenFullscreen& screen) final { return OpenView(screen, &Game::ShowInFullScreen); }

  Ref<VisualElement> PopupsContainer() override { return _popups.Get(); }
  bool IsLoadingScreenOpen() const override;
  bool IsJoiningRoom() const override { return _joining->IsRunning(); }
  void JoinRoom(const RouteToRoom& room, Ref<const ExperienceInvite> invite) override;
  void OpenSeasonPhone(RouteToSeasonPhone::StoryPhonePage page) override;
  void OpenHamburgerMenu() override;
  void CloseHamburgerMenu() override;
  void PutPhoneAway();  // the one that lies in the room
  void EnterEditor() override;
  void ExitEditor() override;
  const Ref<UIView>& RoomDesigner() const { return _roomDesigner; }  // none: the room is not being furnished
  bool IsEditorOpen() const override { return _roomDesigner != nullptr; }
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
  using Pages = std::vector<Ref<UIView>>;  // of a stack, from bottom to top

  void Bind() override;
  void OnDisplayBegin() override;
  void OnWillDispose() override;
  void OnDispose() override;

  // --- What each layout does in its own way
  virtual Ref<UIView> ShowPopup(const Vaziza::OpenPopup& popup) = 0;
  virtual Ref<UIView> ShowAlert(const Vaziza::OpenAlert& alert) = 0;
  virtual Ref<UIView> ShowPopover(const Vaziza::OpenPopover& popover) = 0;
  virtual Ref<UIView> ShowModal(const Vaziza::OpenModal& modal) = 0;
  virtual Ref<UIView> ShowInFullScreen(const OpenFullscreen& screen) = 0;
  virtual Tab CurrentTab() const = 0;
  virtual void SelectTab(Tab tab) = 0;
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
  UIPageView& Views() const { return *_views; }
  Pages PagesOf(Tab tab);  // at least one: those that the other layout had there, or a new one
  Ref<UIView> TakeDirectory(bool isEmbedded);  // the one in which the user was when the window turned, or a new one
  static void PushAll(UINavigationController& stack, const Pages& pages);  // but the lowest, which is there
  UIRoomContainer& RoomContainer() const { return *_roomContainer; }

  Ref<UIPopup> OpenFullScreenPopup(const OpenFullscreen& screen) { return _shownPopups->OpenFullScreen(screen); }
  Ref<UIPopup> OpenDialog(const Vaziza::OpenPopup& popup);

  Connection _toasts;  // and other notices, which go on in the other layout

  bool _hasJoined = false;    // a room, since this screen is there
  bool _staysOnPage = false;  // once, when the user is in the next room: a link has led there meanwhile

 private:
  struct LayoutChanged;
  template <class Command>
  Ref<UIView> OpenView(const Command& command, Ref<UIView> (Game::*show)(const Command&));
  void LetGo();
  void TakeOver(Game& before);
  Pages TakeOut(UIView& view);
  bool IsInTabBehind(UIView& view) const;
  void ShowLoading(Ref<UIRoomLoading> view);
  Ref<UIView> ShowMenu(const Vaziza::OpenPopup& menu);
  void ShowKindOfRoom();
  void ShowDesigner(Ref<UIView> designer);
  void ShowSeasonHud(Ref<UISeasonHudContainer> hud);

  VisualElement& Content() const { return _roomDesigner ? *_editorContainer : *_playContainer; }
  void ShowContent();  // and the room is drawn again
  void HideContent();
  void SetRoomUI(RoomUIChangeMode mode, bool isHidden);
  void CloseEventPopup();
  void UpdateNewUserJourney();
  void OnSessionEnd(const Signals::SessionEnd& end);

  BIND(UIPageView, _views);
  BIND(VisualElement, _playContainer);
  BIND(VisualElement, _editorContainer);
  BIND(VisualElement, _seasonHudContainer);
  BIND(VisualElement, _loadingContainer);
  BIND(VisualElement, _popups);
  BIND(VisualElement, _coachMarkContainer);
  BIND(VisualElement, _eventUIContainer);
  BIND(VisualElement, _eventPopupContainer);
  BIND(VisualElement, _inboxActivityIndicator);
  BIND(VisualElement, _shopActivityIndicator);

  std::unique_ptr<SessionKeeper> _session = std::make_unique<SessionKeeper>();
  std::unique_ptr<RoomJoining> _joining = std::make_unique<RoomJoining>(*this);
  GameMusic _music;
  std::optional<GameNotices> _notices;
  std::optional<GamePopups> _shownPopups;
  Ref<UIRoomContainer> _roomContainer;
  Ref<UISeasonHudContainer> _seasonHud;
  Ref<UIView> _roomDesigner;
  Newest _openingEditor;
  Ref<UIView> _eventPopup;
  Weak<UIView> _hamburgerMenu;
  Weak<UISeasonPhoneContainer> _seasonPhone;
  Ref<UICoachMark> _coachMark;
  Ref<UIRoomLoading> _loading;  // while one is on the way
  Tween _loadingFade;
  bool _showingVirtualWorld = false, _isUIHidden = false;
  bool _isHiddenForWorld = false;  // its scripts want the place for themselves
  bool _hasLostRoom = false;       // with a session that could not be taken up again
  std::vector<Connection> _listening;

  std::map<Tab, Pages> _pages;           // the lowest alone, once they are shown
  std::vector<Weak<UIView>> _opened; // over the pages, as far as they are still there
  std::vector<Pages> _openedPages;  // with those above them, on their way to the other layout
  Tab _lastTab = Tab::Room;
  bool _isReplaced = false;  // by the other layout
};

}  // namespace Vaziza::UI
