#pragma once
#include "base/EnumNames.h"
#include "ui/popups/UIGenericMenu.h"

namespace Vaziza {

class User;
struct OpenClosetForCustom;
namespace Lua {
class ScriptWorld;
}

namespace UI {

class UIItemCard;

enum class ItemCardSize : int32_t { Small, Medium, Large };
ENUM_NAMES(ItemCardSize, Small, Medium, Large)
ENUM_NAMES(UIGenericMenu::IconType, None, Alert, Destructive, LiveBroadcast, RoomBoost, AccountBound, UserGrabClaim,
           Closet, OOTD, SuperBoost, EnergyRefill, Url, LoadingSpinner, Network, NetworkError, Checkmark, Gift, Lock,
           Hatch, Voice, Hourglass)

// What a world's scripts may ask of the screens around it: the global "UI". Whatever they open there closes with the
// world at the latest. It comes only while nothing of the client lies over the world, so that nobody presses what they
// don't see; and after some in a row there is a pause, in which one can go away from here.
class UIService {
 public:
  explicit UIService(Lua::ScriptWorld& world);
  UIService(const UIService&) = delete;
  ~UIService();

  // --- Windows. One that can't open now counts as closed.
  void OpenDialog(UIGenericMenu::Configuration dialog, UIGenericMenu::OpenOptions options,
                  std::function<void()> onClosed);
  void CloseDialog() { CloseLast(Window::Dialog, true); }
  void OpenCloset(OpenClosetForCustom closet);
  void CloseCloset() { CloseLast(Window::Closet, false); }
  void OpenPopup(const Ref<UIView>& view);
  void OpenMiniProfile(const Ref<User>& user);
  void OpenMiniProfile(const std::string& userId);
  void OpenPetModal(const Ref<User>& owner);
  void OpenRewards(std::vector<std::string> ids, std::vector<bool> areAccountBound, std::vector<int> quantities);
  void TakeRoomSnapshot(std::function<void()> onClosed);
  Ref<Engine::VisualElement> PopupRoot;  // of the world, for its own dialogs and popups; none: where the client has them

  // Whether one may open now. Who says no calls back: that is to be done later.
  bool MayOpen();
  void CallLater(std::function<void()> closed) const;

  // --- The interface over the world
  bool HasControls = true;  // a script may let go of them
  void HideWorldControls();
  void ShowWorldControls();
  void AddWorldTopButton(const Ref<Engine::VisualElement>& button, int index);
  bool MayAnswerBack() const { return !_isLetOut && IsInFront(); }  // the system's back key, for a script
  // The text that is edited lies over everything else: it must not get there where the client's buttons are.
  bool MayFocus(const Engine::VisualElement& element) const;

  // Scripts hear no keys while something of the client lies over the world. Whoever jumps by a key presses no button
  // with it.
  void ShareKeys();

  // --- Small things
  Ref<UIItemCard> MakeItemCard(std::string id, bool isAccountBound, int amount, bool showName, bool showRarity,
                               ItemCardSize size);
  void GetName(std::string userId, std::function<void(std::string)> call);  // empty: nobody knows
  using Names = std::map<std::string, std::string>;                         // by the ids of users
  void GetNames(std::vector<std::string> userIds, std::function<void(Names)> call);
  void ShowConfirmationToast(std::string message);

  bool IsChatFocused() const { return _isChatFocused; }
  Event<> ChatFocused, ChatLeft, PhoneOpened, PhoneClosed;
  Event<> EmotesOpened, EmotesClosed;  // nobody sends these
  Event<> Stopped;                     // its scripts opened one thing after another

 private:
  enum class Window { Dialog, Closet, Popup };
  static constexpr double MostInARow = 5, SecondsForEach = 5;
  void Keep(Window window, const Ref<UIView>& view);
  void FollowTouches(Engine::VisualElement& element);
  void CloseLast(Window window, bool animated);
  bool IsInFront() const;  // nothing of the client lies over the world
  bool IsInWindow(const Engine::VisualElement& element) const;
  void CheckFocus();
  bool LetUserOut();  // false: nothing was in the way
  std::function<void()> WhileHere(std::function<void()> call) const;

  Lua::ScriptWorld& _world;
  Ref<int> _life = std::make_shared<int>();
  std::vector<std::pair<Window, Weak<UIView>>> _windows;  // that were opened, and may have gone
  double _openings = MostInARow, _countedAt = 0;          // that are left, and when that was so
  std::vector<std::weak_ptr<const void>> _toasts;         // that wait
  bool _isChatFocused = false, _hasHiddenControls = false, _hasRefused = false;
  bool _isLetOut = false;  // until the user touches the world again
  bool _isInClient = false;  // where other pages may take the place of the world
  std::vector<Connection> _listening;
};

}  // namespace UI

}  // namespace Vaziza
