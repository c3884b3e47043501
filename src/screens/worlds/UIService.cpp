/*
 * Opens windows for a world's scripts, hides and shows the controls around the world, and looks up
 * names and items for them. Requests for windows pass MayOpen, which weighs a budget of openings,
 * whether the user has asked to get out, and what lies in front. The world's own dialogs, popups
 * and closets are then held weakly in _windows, so that CloseLast, LetUserOut and the destructor
 * can close them. Callbacks wrapped by WhileHere fall silent once _life is gone. Where other pages
 * may take the world's place, ShareKeys has to be called as well.
 */
#include "screens/worlds/UIService.h"

#include "commands/AppCommandScheduler.h"
#include "commands/Items.h"
#include "commands/People.h"
#include "commands/Places.h"
#include "commands/PopupCommands.h"
#include "core/Async.h"
#include "core/Log.h"
#include "core/signals/RoomSignals.h"
#include "device/Screen.h"
#include "engine/FrameLoop.h"
#include "engine/ui/Panel.h"
#include "engine/ui/TextField.h"
#include "events/season/SeasonSignals.h"
#include "items/GameItem.h"
#include "items/GameItemExtensions.h"
#include "items/IDescriptors.h"
#include "items/Item.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "rooms/IRoomContainer.h"
#include "scripting/Limits.h"
#include "scripting/WorldElements.h"
#include "social/UserManager.h"
#include "social/UserProfile.h"
#include "ui/IGame.h"
#include "ui/UIViewExtensions.h"
#include "ui/items/UIItemCard.h"
#include "ui/popups/PopupKeys.h"
#include "world3d/InputActions.h"
#include "world3d/ScriptRequests.h"
#include "world3d/WorldLinks.h"

namespace Vaziza::UI {

namespace {

// Null when there is no room container or when it has no such controls, so each caller checks it.
IPlayerUIEventHandler* Controls() { return dynamic_cast<IPlayerUIEventHandler*>(IRoomContainer::Instance); }

bool IsThere(const Ref<UIView>& view) { return view && !view->IsDisposed(); }

// As with what is said about the place, upright.
bool IsOutOfReach() {
  const auto blocker = IGame::Instance ? IGame::Instance->TouchBlocker() : nullptr;
  return blocker && blocker->IsDisplayed();
}

// No other element lies over any part of it, but for the text that is edited in it.
bool LiesInFront(const Engine::VisualElement& element) {
  // Picks points on a grid that are less than 40 apart and keep 1 away from the edges. A field of
  // 200 by 50 gets 7 columns and 3 rows: 21 points, 33 apart across and 24 down.
  constexpr float step = 40, most = 800;  // as large as a button; no field needs to be larger
  const auto panel = element.GetPanel();
  const Rect place = element.WorldBound();
  if (!panel || place.width == 0 || place.height == 0) return true;  // it can't be seen yet
  // Bounds the number of picks, as this runs each frame for a focused field. Written with a
  // negation so that a size that is not a number is refused too, before it is cast to int.
  if (!(place.width + place.height < most)) return false;
  const int columns = int(place.width / step) + 2, rows = int(place.height / step) + 2;
  for (int i = 0; i < columns * rows; ++i) {
    const Vector2 point{place.x + 1 + (place.width - 2) * float(i % columns) / float(columns - 1),
                        place.y + 1 + (place.height - 2) * float(i / columns) / float(rows - 1)};
    auto* found = panel->Pick(point);
    if (found && !element.Contains(found) && Engine::EditOverlay::Current().IsShown()) {
      auto* text = found;
      text->SetPicking(Engine::PickingMode::Ignore);
      found = panel->Pick(point);
      text->SetPicking(Engine::PickingMode::Position);
    }
    if (found && !element.Contains(found)) return false;
  }
  return true;
}

// A closet puts away first what is open in it.
void Close(UIView& view, bool animated) {
  constexpr int layers = 3;
  // Closing may drop the last other reference, and the loop still asks the view whether it is
  // disposed.
  const auto held = view.Share();
  for (int i = 0; i < layers && !view.IsDisposed(); ++i) {
    ClosePopupOrNavigateBack(view, animated);
    // An animated close takes a single step; without animation the loop goes back up to three
    // times, until the view is disposed.
    if (animated) return;
  }
}

}  // namespace

UIService::UIService(Lua::ScriptWorld& world) : _world(world) {
  world.Part<UserTouches>().mayOpenPages = [this] { return MayOpen(); };
  auto& layers = world.Part<Lua::WorldLayers>();
  for (auto& layer : {layers.hud, layers.aboveChat}) FollowTouches(*layer);
  // Passes a signal of the client on as an event of this service. The listener holds the event by
  // reference, which is why the destructor clears _listening while the events still exist.
  auto forward = [this]<class S>(Event<>& event) {
    _listening.push_back(Signal::AddListener<S>([&event](auto&) { event.SendToAll(); }));
  };
  forward.operator()<Signals::SeasonPassUIOpened>(PhoneOpened);
  forward.operator()<Signals::SeasonPassUIClosed>(PhoneClosed);
  _listening.push_back(Signal::AddListener<Signals::RoomChatFocused>([this](auto& signal) {
    _isChatFocused = signal.FocusedIn;
    (_isChatFocused ? ChatFocused : ChatLeft).SendToAll();
  }));
  // Joined with "or", so that an answer another listener has already given stays, while LetUserOut
  // runs in any case.
  _listening.push_back(Signal::AddListener<BackPressedTwice>([this](auto& pressed) {
    *pressed.IsAnswered |= LetUserOut();
  }));
  // Asked each frame, because a focus that was fine when it was gained can become wrong later, for
  // instance when a dialog of the client opens.
  _listening.push_back(Engine::FrameLoop::Current().Add(Engine::Phase::LateUpdate, "Fields of scripts",
                                                        [this] { CheckFocus(); }));
}

void UIService::ShareKeys() {
  _isInClient = true;
  auto& actions = _world.Part<Lua::InputActions>();
  actions.isInFront = [this] { return Screen::IsShowingVW() && IsInFront() && !IsOutOfReach(); };
  const auto root = Screen::Root();
  if (!root) return;
  // The root is captured as a bare pointer: a Ref inside its own callback would keep it alive. A
  // key that the world takes loses its default effect in the interface, but not while a dialog is
  // open, which needs its keys itself.
  auto leaveToWorld = [&actions, root = root.get()](Engine::KeyDownEvent& event) {
    if (actions.Takes(event.key) && !TopmostDialog(*root)) event.PreventDefault();
  };
  _listening.push_back(
      root->RegisterCallback<Engine::KeyDownEvent>(std::move(leaveToWorld), Engine::TrickleDown::TrickleDown));
}

// The order matters. The hook and the listeners go first, as they point to this service; then
// _life, because closing a window runs its callback through WhileHere; only then are the windows
// closed and the controls brought back.
UIService::~UIService() {
  _world.Part<UserTouches>().mayOpenPages = nullptr;
  _listening.clear();
  _life.reset();  // its scripts hear of nothing that follows
  for (auto& [kind, weak] : std::exchange(_windows, {})) {
    if (const auto view = weak.lock(); IsThere(view)) Guarded([&] { Close(*view, false); });
  }
  Guarded([&] { ShowWorldControls(); });
}

// The result holds only a weak reference to _life, so it may outlive the service and then does
// nothing. An empty call is accepted and does nothing either.
std::function<void()> UIService::WhileHere(std::function<void()> call) const {
  return [life = std::weak_ptr(_life), call = std::move(call)] {
    if (call && !life.expired()) call();
  };
}

// Waits for the next frame so that a script isn't called back while it is still inside the call
// that was refused.
void UIService::CallLater(std::function<void()> closed) const {
  if (closed) Async::RunNextFrameOnMainThread(WhileHere(std::move(closed)));
}

// --- Windows

bool UIService::IsInFront() const {
  // Without a dialog the world is in front, unless ShareKeys has been called and the screen shows
  // something else. With one, it must contain a window that was opened here; any other dialog
  // belongs to the client.
  const auto root = Screen::Root();
  const auto dialog = root ? TopmostDialog(*root) : nullptr;
  if (!dialog) return !_isInClient || Screen::IsShowingVW();
  return std::ranges::any_of(_windows, [&](auto& window) {
    const auto view = window.second.lock();
    return IsThere(view) && dialog->Contains(view.get());
  });
}

bool UIService::IsInWindow(const Engine::VisualElement& element) const {
  return std::ranges::any_of(_windows, [&](auto& window) {
    const auto view = window.second.lock();
    return IsThere(view) && view->Contains(&element);
  });
}

// Spends an opening when it says yes, so ask only when something is about to open; callers check
// for null users and views first.
bool UIService::MayOpen() {
  if (_isLetOut) _isLetOut = !_world.Part<UserTouches>().IsRecent();
  const double now = Clock::Current().Seconds();
  // The budget refills with time, up to 5. Five openings at one moment bring it from 5 to 0; after
  // 4 seconds it is 0.8 and still refuses, after 5 seconds it is 1 and allows one more.
  _openings = std::min(MostInARow, _openings + (now - std::exchange(_countedAt, now)) / SecondsForEach);
  if (_openings >= 1 && !_isLetOut && IsInFront()) {
    --_openings;
    return true;
  }
  // Sent only for a spent budget, not when the client lies in front or the user was let out. The
  // log line below is written once in the life of the service, however many refusals follow.
  if (_openings < 1) Stopped.SendToAll();
  if (!std::exchange(_hasRefused, true)) Log::Warning("World.UI: nothing opens now; it counts as closed");
  return false;
}

void UIService::Keep(Window window, const Ref<UIView>& view) {
  // Windows that have closed by themselves are dropped here, so the list doesn't grow with each
  // opening. A null view means that nothing opened, and nothing is kept.
  std::erase_if(_windows, [](auto& each) { return !IsThere(each.second.lock()); });
  if (!view) return;
  _windows.emplace_back(window, view);
  // Touches in a dialog or popup count as touches of the world; those in a closet don't.
  if (window != Window::Closet) FollowTouches(*view);
}

void UIService::FollowTouches(Engine::VisualElement& element) {
  // Heard on the way down, before a child that handles the press could stop it.
  _listening.push_back(element.RegisterCallback<Engine::PointerDownEvent>(
      [this] { _world.Part<UserTouches>().Remember(); }, Engine::TrickleDown::TrickleDown));
}

// Looks from the newest window to the oldest and closes the first living one of this kind; if
// there is none, nothing happens.
void UIService::CloseLast(Window window, bool animated) {
  for (size_t i = _windows.size(); i-- > 0;) {
    const auto view = _windows[i].second.lock();
    if (_windows[i].first != window || !IsThere(view)) continue;
    // Taken out before closing, since a callback may open another window and change the list.
    _windows.erase(_windows.begin() + ptrdiff_t(i));
    return Close(*view, animated);
  }
}

void UIService::OpenDialog(UIGenericMenu::Configuration dialog, UIGenericMenu::OpenOptions options,
                           std::function<void()> onClosed) {
  // A refused dialog still reports that it was closed, so a script that waits for it goes on.
  if (!MayOpen()) return CallLater(std::move(onClosed));
  if (dialog.Buttons.empty()) dialog.Buttons = {UIGenericMenu::Button::Cancel()};  // nobody is caught in it
  options.ParentView = PopupRoot;
  options.OnClosed = WhileHere(std::move(onClosed));
  Keep(Window::Dialog, UIGenericMenu::Open(dialog, std::move(options)));
}

void UIService::OpenPopup(const Ref<UIView>& view) {
  if (!view || !MayOpen()) return;
  Keep(Window::Popup, ExecuteCommand(Vaziza::OpenPopup{.View = view,
                                                       .ParentView = PopupRoot,
                                                       .Animation = PopupAnimation::SlideInBottom,
                                                       .Config = PopupConfig::ActionSheet()}));
}

void UIService::OpenCloset(OpenClosetForCustom closet) {
  if (!MayOpen()) return CallLater(std::move(closet.ClosedWithoutSaving));
  closet.ClosedWithoutSaving = WhileHere(std::move(closet.ClosedWithoutSaving));
  Keep(Window::Closet, ExecuteCommand(std::move(closet)));
}

// The client's own pages open where it has them: in an element of the world's, something could lie over their buttons.
void UIService::OpenMiniProfile(const Ref<User>& user) {
  if (user && MayOpen()) ScheduleCommand(Vaziza::OpenMiniProfile{.User = user});
}

void UIService::OpenMiniProfile(const std::string& userId) {
  constexpr bool isUrgent = true;  // a board may have asked for hundreds of names
  // The world can end while the answer is awaited, hence the check of _life before this service is
  // touched. An opening is spent only once the user is known, by the other overload.
  _world.Part<ScriptRequests>().Ask(
      [this, life = std::weak_ptr(_life), userId]() -> Task<> {
        const auto profile = co_await Module::Get<IUserManager>().GetMiniProfileAsync(userId);
        if (!life.expired() && profile) OpenMiniProfile(profile->UserStatus.User);
      },
      isUrgent);
}

void UIService::OpenPetModal(const Ref<User>& owner) {
  if (owner && MayOpen()) ScheduleCommand(Vaziza::OpenPetModal{owner});
}

void UIService::OpenRewards(std::vector<std::string> ids, std::vector<bool> areAccountBound,
                            std::vector<int> quantities) {
  Lua::RequireAtMost(double(ids.size()), 100, "rewards at once");
  _world.Part<ItemRequests>().Ask([=, this, life = std::weak_ptr(_life)]() -> Task<> {
    const auto known = co_await LoadDescriptors<ItemDescriptor>(ids);
    // MayOpen stands last, so that ids of which none is known cost no opening.
    if (life.expired() || known.empty() || !MayOpen()) co_return;
    // MayOpen has just taken one opening. From a full budget of 5 there are 4 left, so up to 5
    // boxes may come.
    const int most = 1 + int(_openings);
    int boxes = 0;  // and tickets for them: each is used or put away by itself, as windows are
    std::vector<Ref<const GameItem>> rewards;
    for (size_t i = 0; i < ids.size(); ++i) {
      const auto found = std::ranges::find(known, ids[i], [](auto& descriptor) { return descriptor->Id; });
      if (found == known.end()) continue;
      // Lists shorter than the ids are filled up: a missing quantity is 1, a missing flag means
      // not bound.
      ItemStack stack{.Count = i < quantities.size() ? quantities[i] : 1,
                      .IsAccountBound = i < areAccountBound.size() && areAccountBound[i]};
      const auto reward = GameItem::Of(*found, stack);
      const bool isBox = GetContainer(*reward) != nullptr;
      if (isBox || reward->IsBlindBoxSpinCurrency()) {  // all tickets of one kind are used at once
        // A box of 8 with a limit of 5 is cut to 5, and boxes or tickets after it get 0 and are
        // left out. As boxes never exceeds the limit, the upper bound can't fall below 0.
        const int count = std::clamp(isBox ? reward->Amount : 1, 0, most - boxes);
        if (count == 0) continue;
        if (isBox) reward->Amount = count;
        boxes += count;
      }
      rewards.push_back(reward);
    }
    // The first box was paid for in MayOpen. Five boxes take 4 more, which leaves the budget at 0
    // or above; rewards without boxes take nothing more.
    _openings -= std::max(boxes - 1, 0);
    if (!rewards.empty()) ScheduleCommand(OpenRewardPopup{.Rewards = std::move(rewards)});
  });
}

void UIService::TakeRoomSnapshot(std::function<void()> onClosed) {
  if (MayOpen()) ScheduleCommand(Vaziza::TakeRoomSnapshot{WhileHere(std::move(onClosed))});
  else CallLater(std::move(onClosed));
}

// --- The interface over the world

void UIService::HideWorldControls() {
  // After the user was let out, scripts can't hide the controls again until a recent touch ends
  // that state.
  if (_isLetOut) _isLetOut = !_world.Part<UserTouches>().IsRecent();
  auto* controls = Controls();
  if (!HasControls || !controls || _isLetOut) return;
  _hasHiddenControls = true;
  controls->HideWorldControls();
}

// Also those that a script has let go of.
void UIService::ShowWorldControls() {
  // Only what was hidden through this service is shown again, so further calls do nothing.
  if (!std::exchange(_hasHiddenControls, false)) return;
  if (auto* controls = Controls()) controls->ShowWorldControls();
}

void UIService::AddWorldTopButton(const Ref<Engine::VisualElement>& button, int index) {
  auto* controls = Controls();
  if (!HasControls || !controls || !button) return;
  controls->AddWorldTopButton(button, index);
  FollowTouches(*button);
}

bool UIService::MayFocus(const Engine::VisualElement& element) const {
  if (_isLetOut || !IsInFront()) return false;
  // Text fields outside the world's own windows must also have nothing lying over them; for other
  // elements it is enough that the world is in front.
  return !dynamic_cast<const Engine::TextField*>(&element) || IsInWindow(element) || LiesInFront(element);
}

void UIService::CheckFocus() {
  const auto focused = _world.Panel ? _world.Panel->Focus().FocusedElement() : nullptr;
  // Only elements of this world lose the focus; fields of the client are left alone.
  if (focused && _world.Has(*focused) && !MayFocus(*focused)) focused->Blur();
}

// Whatever scripts do, the way out is there: it is all that the user has asked for.
bool UIService::LetUserOut() {
  // Something of the client lies over the world, so the press is not answered here.
  if (!IsInFront()) return false;
  // The remembered touch is taken before the state is set, because a recent one would end that
  // state at the next request.
  _world.Part<UserTouches>().Take();
  _isLetOut = true;
  const auto focused = _world.Panel ? _world.Panel->Focus().FocusedElement() : nullptr;
  // Has to be worked out before the steps below, which clear the focus, the windows and the hidden
  // controls.
  const bool isShut = _hasHiddenControls || !_windows.empty() || (focused && _world.Has(*focused));
  // With _isLetOut set, MayFocus refuses everything, so this takes the focus from any element of
  // the world.
  CheckFocus();
  for (auto& [kind, weak] : std::exchange(_windows, {})) {
    if (const auto view = weak.lock(); IsThere(view)) Close(*view, false);
  }
  ShowWorldControls();
  return isShut;
}

// --- Small things

Ref<UIItemCard> UIService::MakeItemCard(std::string id, bool isAccountBound, int amount, bool showName, bool showRarity,
                                        ItemCardSize size) {
  using enum UIItemCardOptions;
  auto card = UIItemCard::Instantiate((showName ? Name : None) | (showRarity ? Rarity : None) |
                                      (size == ItemCardSize::Medium  ? Medium
                                       : size == ItemCardSize::Large ? Large
                                                                     : None));
  _world.Part<Lua::WorldElements>().TakeOver(*card);
  // The card is returned empty and filled when its descriptor arrives. The request holds it
  // weakly, so a card that was thrown away meanwhile is neither kept alive nor bound.
  _world.Part<ItemRequests>().Ask([=, weak = Weak<UIItemCard>(card)]() -> Task<> {
    const auto descriptor = co_await LoadDescriptor<ItemDescriptor>(id);
    const auto shown = weak.lock();
    if (IsThere(shown)) shown->BindItem(GameItem::Of(descriptor, {.Count = amount, .IsAccountBound = isAccountBound}));
  });
  return card;
}

void UIService::GetName(std::string userId, std::function<void(std::string)> call) {
  if (const auto known = User::Find(userId); known && !known->Name.empty()) {
    return _world.Part<ItemRequests>().Ask([name = known->Name, call = std::move(call)]() -> Task<> {
      co_await Async::Yield();  // answers come later, whoever gives them
      call(name);
    });
  }
  _world.Part<ScriptRequests>().Ask([userId = std::move(userId), call = std::move(call)]() -> Task<> {
    const auto profile = co_await Module::Get<IUserManager>().GetMiniProfileAsync(userId);
    call(profile && profile->UserStatus.User ? profile->UserStatus.User->Name : "");
  });
}

void UIService::GetNames(std::vector<std::string> userIds, std::function<void(Names)> call) {
  constexpr double most = 1'000;
  Lua::RequireAtMost(double(userIds.size()), most, "people in one question");
  Names names;
  // Known users are answered from memory and leave the question: of three ids with one known, two
  // are asked for. Ids without an answer are missing from the result, and repeated ones share an
  // entry.
  std::erase_if(userIds, [&](auto& id) {
    const auto user = User::Find(id);
    if (user) names[id] = user->Name;
    return user != nullptr;
  });
  if (userIds.empty()) return call(std::move(names));
  _world.Part<ScriptRequests>().Ask([userIds = std::move(userIds), names = std::move(names), call]() mutable -> Task<> {
    for (auto& user : co_await Module::Get<UserManager>().GetBatchUsers(userIds)) names[user->Id] = user->Name;
    call(std::move(names));
  });
}

// The client has things to say, too, and its line is short.
void UIService::ShowConfirmationToast(std::string message) {
  constexpr size_t most = 3;
  // Toasts that nobody holds any more free their places first. With three still waiting, a further
  // message is dropped.
  std::erase_if(_toasts, [](auto& toast) { return toast.expired(); });
  if (_toasts.size() == most) return;
  auto toast = Toast::Confirmation(std::move(message));
  // Holds _life rather than this, since a waiting toast can outlive the service; it then counts as
  // obsolete.
  toast->IsObsolete = [life = std::weak_ptr(_life)] { return life.expired(); };
  _toasts.push_back(toast);
  Notify(std::move(toast));
}

}  // namespace Vaziza::UI
