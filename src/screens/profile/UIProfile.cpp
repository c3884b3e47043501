/*
 * Shows a user's avatar before a background, with three drawers over it: the profile itself, a
 * menu or outfit list, and the picker for pose and background. Go switches between these stages,
 * and drawers that are dragged down report back through OnDrawerChanged, which calls Go in turn.
 * Refresh fetches the profile and Show passes it on to the details, the pages and the character.
 * SetUser has to come first, since nearly everything reads _user, while _profile stays null until
 * a fetch succeeds. Positions and visible buttons are derived anew from the drawers' states
 * whenever these or the sizes change.
 */
#include "screens/profile/UIProfile.h"

#include "commands/Items.h"
#include "commands/Main.h"
#include "commands/People.h"
#include "commands/PopupCommands.h"
#include "commands/Shop.h"
#include "content/Images.h"
#include "core/signals/AppSignals.h"
#include "device/AppearanceManager.h"
#include "device/Screen.h"
#include "device/gestures/DragGesture.h"
#include "device/gestures/GestureRecognizer.h"
#include "engine/ui/Panel.h"
#include "items/ProfileBackground.h"
#include "l10n/strings/screens/profile.h"
#include "screens/people/UILiveAvatar.h"
#include "screens/people/UserOptions.h"
#include "screens/profile/UIAvatarMenu.h"
#include "screens/profile/UICharacterPicker.h"
#include "screens/profile/UIEditProfile.h"
#include "screens/profile/UIOutfitInspector.h"
#include "screens/profile/UIProfileDetails.h"
#include "screens/profile/UIProfilePages.h"
#include "social/CrewRecords.h"
#include "social/INewUserJourneyManager.h"
#include "social/IUserManager.h"
#include "social/UserProfile.h"
#include "ui/LoadWhileThere.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/fields/UITextField.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/lists/UIFailedCell.h"
#include "ui/lists/UIScrollView.h"
#include "ui/pages/UINavigationController.h"
#include "ui/popups/PopupKeys.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIProfile, UINavigationView)

using enum DrawerState;

Ref<UIProfile> UIProfile::Instantiate(const Ref<User>& user, UserProfileMode mode) {
  auto page = UIView::Instantiate<UIProfile>();
  LogInstantiation(*page, {user->Id});
  page->_closesWithMenu = mode == UserProfileMode::AvatarMenu;
  page->SetUser(user, false);
  // SetUser ends by going to Content, so the menu can be opened only after it.
  if (mode != UserProfileMode::Default) page->Go(Stage::Menu);
  return page;
}

void UIProfile::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  for (auto stage : {Stage::Content, Stage::Menu, Stage::Character}) {
    // Each handler copies its stage, for a report from a drawer matters differently depending on
    // whether its stage is the current one.
    _listening.push_back(DrawerOf(stage).OnStateChange.Add([=, this](auto change) { OnDrawerChanged(stage, change); }));
    _listening.push_back(DrawerOf(stage).OnTranslationChange.Add([=, this](float) {
      PlaceAvatar();
      PlaceCreatePost();
      FitDrawer(stage);
    }));
  }
  _profileDrawer->HideOnCollapse = false;  // who comes for an outfit finds it as high as always, too
  auto drag = std::make_shared<DragGesture>(5.0f);
  drag->Vertical();
  auto gestures = std::make_shared<GestureRecognizer>();
  gestures->Add(std::move(drag));
  gestures->AttachTo(*_figure);
  _profileDrawer->AddDraggableView(*_figure);
  // Trickling down lets this handler see the wheel before the lists inside the drawer do, so that
  // the sheet can move first and stop the event.
  _profileDrawer
      ->RegisterCallback<Engine::WheelEvent>([this](auto& event) { OnWheel(event); }, Engine::TrickleDown::TrickleDown)
      .Keep();
  const PressOptions plain{.effect = PressEffect::NONE};
  // A tap beside the sheet switches between Content and Menu. It does nothing while the picker is
  // open, before the profile has come, or for a deactivated user.
  const auto turnStage = [this] {
    if (_profile && !_profile->IsDeactivated && _stage != Stage::Character) {
      Go(_stage == Stage::Content ? Stage::Menu : Stage::Content);
    }
  };
  BindPress(*_background, turnStage, plain);
  BindPress(*_figure, turnStage, plain);
  BindPress(*_back, [this] { GoBack(); });
  BindPress(*_collapse, [this] { GoBack(); });
  BindPress(*_expandedBack, [this] { ClosePopupOrNavigateBack(*this); });
  BindPress(*_more, [this] { ShowMore(); });
  BindPress(*_rotate, [this] { _picker->Rotate(); });
  BindPress(*_save, [this] { SaveCharacter(); });
  BindPress(*_expandedMore, [this] { ShowMore(); });
  BindPress(
      *_expandedTopBar,
      [this] {
        ScrollToBeginning(*this, false);
        _profileDrawer->HalfExpand(true);
      },
      plain);
  BindPress(*_createPostButton, [] { ScheduleCommand(RouteToCreatePost()); });
  _createPostButton->RegisterCallback<Engine::GeometryChangedEvent>([this] { PlaceCreatePost(); }).Keep();
  _details->RegisterCallback<Engine::GeometryChangedEvent>([this] { UpdateSizes(); }).Keep();
  _failed = UIFailedCell::Instantiate([this] { Refresh(true); });
  _failed->SetDisplay(false);
  _details->Add(_failed);
  _details->OnEditProfile = [this] { EditProfile(); };
  _details->OnEditAvatar = [] { ScheduleCommand(OpenCloset()); };
  // Each tab has its own list. The drawer must follow the one now shown, or dragging would go by
  // the scroll position of a hidden list; the button for new posts depends on the tab, too.
  _pages->OnChanged = [this] {
    _profileDrawer->SetScrollView(_pages->ScrollView());
    UpdateTopBar();
  };

  // These conditions decide what makes the loaded profile out of date, which OnDisplayBegin looks
  // at when the page is shown again. While it is displayed, the listeners added there fetch at
  // once.
  AddStaleListener<Signals::UserProfileStale>([this](auto& signal) { return signal.User == _user; });
  AddStaleListener<Signals::UserBlocked>([this](auto& signal) { return signal.User == _user; });
  // Being active again changes nothing that is worth another fetch.
  AddStaleListener<Signals::UserUpdated>(
      [this](auto& signal) { return signal.User == _user && !signal.OnlyLastActiveChanged(); });
  const auto isOwn = [this](auto&) { return _user && _user->IsLocal(); };
  AddStaleListener<ServerMessage<fbs::networking::socket::feed::UserFollowedEvent>>(isOwn);
  AddStaleListener<ServerMessage<fbs::networking::socket::feed::RemoveFollowerResponse>>(isOwn);
  // In wide windows the page where it was founded lies over this one: the way back from the new crew leads here.
  _listening.push_back(Signal::AddListener<Signals::CrewCreated>([this](auto&) {
    auto* stack = _user && _user->IsLocal() ? NavigationController() : nullptr;
    if (stack && Screen::IsLandscape()) stack->PopTo<UIProfile>(false);
  }));
  SetReportToAnalytics(true);
  // This comes last because SetUser reaches into the drawers, details and pages that are wired up
  // above.
  if (User::Local()) SetUser(User::Local(), true);
}

void UIProfile::SetUser(const Ref<User>& user, bool isMainTab) {
  _user = user;
  _isMainTab = isMainTab;
  _profileDrawer->HalfExpandedRatio = isMainTab ? 0.37f : 0.41f;  // above the tabs, too, one sees the first posts
  // The old profile belongs to somebody else. Without it the page counts as waiting, and the next
  // time it is displayed it fetches a new one.
  _profile = nullptr;
  _avatar->Show(_user);
  _expandedPortrait->Load(_user);
  EnableInClassList("profile--remote", !_user->IsLocal());
  EnableInClassList("profile--waiting", true);
  _details->Show(_user, nullptr);
  ShowCharacter();
  Go(Stage::Content);
}

// One user has one page, whatever mode or stage it was opened in.
bool UIProfile::DuplicatesView(const UINavigationView& other) const {
  auto* profile = dynamic_cast<const UIProfile*>(&other);
  return profile && profile->_user == _user;
}

// --- What is known of the user

static const ImageLoadOptions Fill{.resizeMode = ImageResizeMode::ScaleToFill};

static void ShowDayOrNight(UIImage& background) {
  const auto picture = LightMode::IsEnabled() ? Images::HomeScreenBackgroundDay : Images::HomeScreenBackgroundNight;
  background.Load(std::string(picture), Fill);
}

void UIProfile::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  // The main tab follows the account: if another user has signed in since, the page changes over
  // before anything below reads _user.
  if (_isMainTab && User::Local() && _user != User::Local()) SetUser(User::Local(), true);
  if (!_user) return;
  ListenWhileDisplayed<Signals::UserProfileStale>([this](auto& signal) {
    if (signal.User == _user) Refresh();
  });
  ListenWhileDisplayed<Signals::UserBlocked>([this](auto& signal) {
    if (signal.User == _user) Refresh();
  });
  _expandedNameLabel->SetEmojiPrelocalizedText(_user->ShownName());
  ListenWhileDisplayed<Signals::UserUpdated>([this](auto& signal) {
    if (signal.User != _user) return;
    _expandedNameLabel->SetEmojiPrelocalizedText(_user->ShownName());
    if (signal.CrewChanged()) Refresh();  // on large screens one founds it beside this page
  });
  ListenWhileDisplayed<Signals::RegistrationStatusUpdated>([this](auto&) { Refresh(); });
  ListenWhileDisplayed<ServerMessage<fbs::networking::socket::feed::UserFollowedEvent>>([this](auto&) {
    if (!_profile) return;
    // A new follower changes just the numbers on one's own profile, so the lists can stay as they
    // are.
    if (_user->IsLocal()) RefreshDetails();
    else Refresh();  // who is a friend now may show more
  });
  // Listening at the root of the panel catches keys wherever the focus is; OnKey then sorts out
  // those meant for something else.
  WhileDisplayed(GetPanel()->VisualTree()->RegisterCallback<Engine::KeyDownEvent>(
      [this](auto& event) { OnKey(event); }, Engine::TrickleDown::TrickleDown));
  RegisterBackCallback([this] {
    if (_stage == Stage::Content) return false;
    GoBack();
    return true;
  });
  UpdateTopBar();
  UpdateSizes();
  // The picture for day or night may be reloaded only where ShowCharacter would have chosen it.
  // Otherwise it would cover a background being tried out, the user's own, or the emptiness of a
  // deactivated profile.
  const bool hasOwnBackground = _picker || _user->ProfileBackground || (_profile && _profile->IsDeactivated);
  if (_profile && !hasOwnBackground) ShowDayOrNight(*_background);  // the appearance may be another one now
  // Another user's profile that is loaded and still fresh is not fetched again; one's own gets at
  // least its details renewed.
  if (IsStale() || !_profile) Refresh();
  else if (_user->IsLocal()) RefreshDetails();
}

void UIProfile::Reset() {
  if (auto* controller = NavigationController()) controller->Reset();
  // Returning to Content also drops an open picker with its unsaved choices. A page that isn't
  // displayed fetches nothing here.
  Go(Stage::Content);
  if (IsDisplayed()) Refresh(true);
}

void UIProfile::Refresh(bool isAwaited) {
  RunAsync(
      UIFailedCell::Explaining(*_failed, [this, isAwaited](Ref<AsyncContext>) -> Task<> {
        BeginLoading();
        _failed->SetDisplay(false);
        bool hasCome = false;
        // This runs however the task ends, by success or by an exception, and hasCome tells which
        // it was. After a failure the page stays stale, so the next display tries again. The
        // failed cell appears only if there is no earlier profile to go on showing.
        const Connection ended([&] {
          EndLoading();
          if (!hasCome) MarkStale();
          _failed->SetDisplay(!hasCome && !_profile);
        });
        auto profile = co_await Module::Get<IUserManager>().GetUserProfileAsync(_user->Id);
        hasCome = true;
        if (!IsDisposed()) Show(std::move(profile), isAwaited);
      }, isAwaited || !_profile),
      {.modal = false, .disable = false});
}

// Users go from room to room. What is listed below the details stays, and where it was.
void UIProfile::RefreshDetails() {
  LoadWhileThere(*this, "UIProfile.RefreshDetails", [this]() -> Task<> {
    // The user may change during the wait, on the main tab for instance. An answer for the former
    // one is dropped, or it would appear under the wrong name.
    const auto user = _user;
    auto profile = co_await Module::Get<IUserManager>().GetUserProfileAsync(user->Id);
    if (IsDisposed() || _user != user) co_return;
    _profile = std::move(profile);
    _details->Show(_user, _profile);
  });
}

void UIProfile::Show(Ref<const UserProfile> profile, bool isAwaited) {
  // This is stored first because ShowCharacter reads the pose and the deactivation from it.
  _profile = std::move(profile);
  EnableInClassList("profile--deactivated", _profile->IsDeactivated);
  // The class set by SetUser goes away for active users alone; a deactivated profile keeps the
  // look of one that is still waiting.
  EnableInClassList("profile--waiting", _profile->IsDeactivated);
  _avatar->SetDisplay(!_profile->IsDeactivated);
  _details->Show(_user, _profile);
  _pages->SetDisplay(!_profile->IsDeactivated);
  _pages->Show(_profile, isAwaited);
  ShowCharacter();
}

// What is being tried out in the picker comes before what is saved, and a profile without a pose
// falls back to "idle". This is called again for each change in the picker and once more when it
// closes.
void UIProfile::ShowCharacter() {
  const Pose saved = _profile && _profile->Pose ? *_profile->Pose : Pose{.AnimationId = "idle"};
  _avatar->Play(_picker ? _picker->ChosenPose() : saved);
  if (_profile && _profile->IsDeactivated) {  // nobody is there, nor is there anything
    _background->Style().SetBackgroundColor(Engine::StyleKeyword::Null);
    return _background->Unload();
  }
  // While the picker is open its background counts even if it is none; falling back to the user's
  // own would hide that choice.
  const auto& chosen = _picker ? _picker->Background() : _user->ProfileBackground;
  const auto color = chosen ? ProfileBackground::FindColor(chosen->Id) : std::nullopt;
  // The colour is set every time, also back to Null, since one from an earlier choice would
  // otherwise remain behind the picture.
  _background->Style().SetBackgroundColor(color ? Engine::StyleColor(*color) : Engine::StyleKeyword::Null);
  _background->SetScaling(Engine::ScaleMode::ScaleAndCrop);
  if (color) _background->Unload();
  else if (chosen) _background->Load(chosen->GetImageUrl(Screen::DisplayResolutionTier()), Fill);
  else ShowDayOrNight(*_background);
}

// --- The stage

UIBottomDrawer& UIProfile::DrawerOf(Stage stage) const {
  return stage == Stage::Content ? *_profileDrawer : stage == Stage::Menu ? *_menuDrawer : *_characterDrawer;
}

void UIProfile::Go(Stage stage) {
  // A page opened for its menu has no Content to return to: leaving the menu closes the page, and
  // the stage stays as it is.
  if (_closesWithMenu && _stage == Stage::Menu && stage == Stage::Content) return (void)ClosePopupOrNavigateBack(*this);
  // The stage changes before any drawer moves. OnDrawerChanged can then tell a drawer collapsed
  // from here, which no longer belongs to the current stage, from one that the user dragged down.
  _stage = stage;
  // The menu is built on the first visit and kept. On later visits its list, if it has one, is
  // just scrolled back to the start.
  if (stage == Stage::Menu && _menuDrawer->ChildCount() == 0) {
    if (_user->IsLocal()) {
      auto menu = UIView::Instantiate<UIAvatarMenu>();
      _menuDrawer->HalfExpandedRatio = 0;  // three buttons need little room: it is as high as they are
      menu->OnClosetPress = [] { ScheduleCommand(OpenCloset()); };
      menu->OnPosePress = [this] { ChangeCharacter(); };
      menu->OnCameraPress = [] { ScheduleCommand(RouteToClosetCamera()); };
      _menuDrawer->Add(menu);
    } else {
      // If the profile hasn't come yet, the pose is unknown and the list is made with an empty id.
      const auto& pose = _profile ? _profile->Pose : std::nullopt;
      auto inspector = UIOutfitInspector::Instantiate(_user, pose ? pose->AnimationId : "");
      _menuDrawer->Add(inspector);
      _menuDrawer->SetScrollView(inspector->ScrollView());
    }
  } else if (const auto list = stage == Stage::Menu ? _menuDrawer->Q<UIScrollView>() : nullptr) {
    list->ScrollToBeginning();
  }
  if (stage == Stage::Character) OpenPicker();
  else if (std::exchange(_picker, nullptr)) ShowCharacter();
  EnableInClassList("profile--character", stage == Stage::Character);
  EnableInClassList("profile--aside", stage != Stage::Content);
  EnableInClassList("profile--menu", stage == Stage::Menu && _user->IsLocal());
  const bool isLandscape = Screen::IsLandscape(), isAnimated = IsDisplayed();
  for (auto each : {Stage::Content, Stage::Menu, Stage::Character}) {
    auto& drawer = DrawerOf(each);
    // A drawer on its way down counts as closed, so coming back to its stage in the middle of the
    // movement opens it again.
    const bool isOpen = drawer.State() != Collapsed && drawer.State() != Collapsing;
    if (each == stage && !isOpen) {
      if (isLandscape) drawer.Expand(false);
      else drawer.HalfExpand(isAnimated);
    } else if (each != stage && isOpen && !(isLandscape && each == Stage::Content)) {
      drawer.Collapse(isAnimated && !isLandscape);
    }
  }
  UpdateTopBar();
}

// Another one each time, from the profile as it is now.
void UIProfile::OpenPicker() {
  // This needs a loaded profile. ChangeCharacter, the one way to this stage, checks for it.
  ClearAndDisposeChildren(*_characterDrawer);
  _picker = UICharacterPicker::Instantiate(*_profile);
  _picker->OnChanged = [this] {
    _save->SetVisible(_picker->IsModified());
    ShowCharacter();
  };
  _characterDrawer->Add(_picker);
}

void UIProfile::ChangeCharacter() {
  if (_profile) Go(Stage::Character);  // before it has come nobody knows what there is to change
}

void UIProfile::SaveCharacter() {
  // A choice that is locked leads to the premium overview, and nothing is saved.
  if (_picker->IsLocked()) return void(ScheduleCommand(RouteToPremiumOverview()));
  // The task holds on to the picker it saves. If the user has meanwhile left or opened a new one,
  // the comparison below keeps the late answer from closing that stage.
  RunAsync([this, picker = _picker](Ref<AsyncContext>) -> Task<> {
    co_await picker->SaveAsync();
    // This page listens to the signal as well and fetches the saved profile again.
    Signal::Dispatch(Signals::UserProfileStale{_user});
    if (_picker == picker) Go(Stage::Content);
  });
}

// A drawer that was dragged down makes room for the next one.
void UIProfile::OnDrawerChanged(Stage stage, DrawerStateChange change) {
  // Dragging down leads from Content to Menu, from Menu to Content and from Character to Menu.
  // With no profile, or a deactivated one, there is nothing behind the sheet to see, so it rises
  // again.
  if (stage == _stage && (change.NewState == Collapsing || change.NewState == Collapsed)) {
    const bool canLeave = stage != Stage::Content || (_profile && !_profile->IsDeactivated);
    if (canLeave) Go(stage == Stage::Menu ? Stage::Content : Stage::Menu);
    else _profileDrawer->HalfExpand(true);
  }
  FitDrawer(stage);
  UpdateTopBar();
}

// What lies below the screen is no room for lists.
void UIProfile::FitDrawer(Stage stage) {
  auto& drawer = DrawerOf(stage);
  if (stage == Stage::Content || (drawer.State() != HalfExpanded && drawer.State() != Expanded)) return;
  // A drawer standing 300 below its highest place has its last 300 off the screen; as much padding
  // lets its list end at the visible edge. Translations above zero height, which are negative,
  // give no padding.
  drawer.Style().SetPaddingBottom(std::max(0.0f, drawer.Translation()));
}

void UIProfile::GoBack() {
  if (_stage == Stage::Content) ClosePopupOrNavigateBack(*this);
  else Go(_stage == Stage::Menu ? Stage::Content : Stage::Menu);
}

bool UIProfile::IsRoot() {
  auto* controller = NavigationController();
  // Without a navigation controller nothing can lie beneath, so the main tab counts as the root.
  return _isMainTab && (!controller || controller->IsBottom(*this));
}

// The highest sheet carries the avatar.
void UIProfile::PlaceAvatar() {
  auto& style = _avatarContainer->Style();
  if (Screen::IsLandscape()) {
    style.SetTranslate(Engine::StyleKeyword::None);
    style.SetScale(Engine::StyleKeyword::Null);
    return;
  }
  constexpr float statusLine = 52, below = 130;  // the feet stand so far below the edge
  // The smallest translation belongs to the highest sheet. With Content at 500, counted as 552,
  // and Menu at 450, the edge is 450; an avatar 600 high is then moved by 450 + 130 - 600 = -20.
  float edge = std::numeric_limits<float>::max();
  for (auto stage : {Stage::Content, Stage::Menu, Stage::Character}) {
    auto& drawer = DrawerOf(stage);
    if (drawer.State() == Collapsed) continue;
    edge = std::min(edge, drawer.Translation() + (stage == Stage::Content ? statusLine : 0));
  }
  const float height = _avatarContainer->Layout().height;
  // Before the first layout the height may be zero or not a number, and with every drawer
  // collapsed the edge keeps its huge starting value. The avatar then stays where it was.
  if (!(height > 0) || edge > 1e6f) return;
  style.SetTranslate(Engine::Translate{0, edge + below - height});
  // On small screens there is less room above the sheet at rest, least for who chooses and stands on the edge itself.
  constexpr float aboveHead = -16, onEdge = -62;  // there are buttons at the top, and hair may stand up
  const auto& drawer = DrawerOf(_stage);
  // The room is taken from the ratio at rest and not from the current translation, so dragging
  // moves the avatar without resizing it. With a ratio of 0.41 and a maximum of 800, Content gives
  // 328 + 130 - 16 + 52 = 494; a height of 600 is scaled to about 0.82.
  const float room = drawer.HalfExpandedRatio * drawer.MaxPosition() + below + aboveHead +
                     (_stage == Stage::Content ? statusLine : _stage == Stage::Character ? onEdge : 0);
  // A ratio of 0 means the drawer is as high as its content, as with one's own menu, and says
  // nothing about the room: the avatar keeps its full size.
  const float scale = drawer.HalfExpandedRatio > 0 ? std::clamp(room / height, 0.5f, 1.0f) : 1;
  style.SetScale(Engine::Scale(Vector2{scale, scale}));
}

// On small screens, or where there is much to tell, the sheet at rest ends in buttons and tabs: it stands above that.
void UIProfile::PlaceCreatePost() {
  constexpr float tabs = 48, gap = 8;
  // The layout doesn't include the translation set below, so calling this repeatedly doesn't add
  // up.
  const auto place = _createPostButton->Layout();
  const float edge = _profileDrawer->Translation();
  // With the edge at 400 and details 300 high, the tabs end at 748. A button at 700 is in the way;
  // if it is 48 high it moves by 400 - 8 - 48 - 700 = -356, and its lower side ends at 392, 8
  // above the sheet.
  const bool isInTheWay = edge > 0 && edge + _details->Layout().height + tabs > place.y;
  auto& style = _createPostButton->Style();
  if (isInTheWay) style.SetTranslate(Engine::Translate{0, edge - gap - place.height - place.y});
  else style.SetTranslate(Engine::StyleKeyword::None);
}

void UIProfile::UpdateTopBar() {
  if (!_user) return;
  const auto state = _profileDrawer->State();
  const bool isLandscape = Screen::IsLandscape(), isContent = _stage == Stage::Content;
  // In landscape the sheet stands beside the avatar and is expanded at rest, so there it doesn't
  // count as covering the page.
  const bool isUp = !isLandscape && isContent && (state == Expanded || state == DraggingExpanded);
  const bool isRoot = IsRoot();
  _expandedTopBar->SetDisplay(isUp);
  _expandedBack->SetDisplay(!isRoot);
  _details->SetExpanded(isUp);
  _profileButtons->SetDisplay(!isUp);
  _back->SetDisplay(isContent && !isRoot);
  _collapse->SetDisplay(!isContent);
  _hamburgerButton->SetDisplay(isContent && isRoot && !isLandscape);
  const auto* journey = Module::TryGet<INewUserJourneyManager>();  // whoever is new doesn't know of seasons yet
  const bool hasPhone = _user->IsLocal() && isContent && (!journey || journey->LoadSeasonPassImmediately());
  // The row disappears only for the root's Content in landscape without the phone; back, collapse
  // and the hamburger are hidden then, too.
  _back->Parent()->SetDisplay(!isContent || !isRoot || !isLandscape || hasPhone);
  _phone->SetDisplay(hasPhone);
  _more->SetDisplay(_stage != Stage::Character);
  _rotate->SetDisplay(_stage == Stage::Character);
  const bool isMenuUp = !isLandscape && !isContent && DrawerOf(_stage).State() == Expanded;
  EnableInClassList("profile--up", isUp || isMenuUp);  // which leaves no room for anybody
  _figure->SetDisplay(!isUp && !isMenuUp);
  _save->SetDisplay(_stage == Stage::Character);
  _save->SetVisible(_picker && _picker->IsModified());
  const auto page = _pages->ActiveTabPage();
  const bool isOfPosts = page == UIProfilePages::ProfileTabPage::Posts;  // looks have a place for the next one
  _createPostButton->SetDisplay(_user->IsLocal() && isContent && isOfPosts && _pages->HasPosts());
}

void UIProfile::OnGeometryChanged(Engine::GeometryChangedEvent& event) {
  UINavigationView::OnGeometryChanged(event);
  UpdateSizes();
}

// The sheet goes on rising until the tabs stand below the top bar; from there on their lists scroll.
void UIProfile::UpdateSizes() {
  const float height = Layout().height;
  // Written this way, the test also turns away a height that is not a number, as before the first
  // layout.
  if (!(height > 0)) return;
  // The drawers must be in the state that fits the window before their state and translation are
  // used below.
  FollowWindow();
  const float details = _details->Layout().height;
  if (!(details > 0)) return PlaceAvatar();
  constexpr float barHeight = 56;
  const bool isLarge = Screen::IsLargeScreen(Screen::DisplayWidth(), Screen::DisplayHeight());
  const float roomForButtons = isLarge ? 560 : 400;  // beside the name
  EnableInClassList("profile--narrow", Screen::IsLandscape() && _details->Layout().width < roomForButtons);
  const float top = Screen::IsLandscape() ? 0 : Screen::SafeArea().Top + barHeight;
  _pages->Style().SetHeight(height - top);
  // With a bar ending at 100 and details 350 high, the sheet may rise to -250, where the tabs meet
  // the bar. Details shorter than 100 give 0, so the offset is never positive, which the clamp in
  // MoveSheet relies on.
  _profileDrawer->ScrollLockedOffset = std::min(0.0f, top - details);
  const float highest = _profileDrawer->ScrollLockedOffset;
  // When the details shrink, an expanded sheet may stand above its new limit and is brought back
  // to it.
  const bool isTooHigh = _profileDrawer->State() == Expanded && _profileDrawer->Translation() < highest;
  if (isTooHigh) _profileDrawer->SetTranslation(highest);
  PlaceAvatar();
  PlaceCreatePost();
}

// In a wide window the details stay beside whatever is chosen there.
void UIProfile::FollowWindow() {
  const bool isLandscape = Screen::IsLandscape();
  // The behaviour is set on every call and before the drawer is moved: a sheet that mustn't
  // collapse in landscape has to be allowed to again before the Collapse below.
  _profileDrawer->CollapseBehaviour =
      isLandscape ? DrawerCollapseBehaviour::NotCollapsable : DrawerCollapseBehaviour::Default;
  if (isLandscape && _profileDrawer->State() != Expanded) _profileDrawer->Expand(false);
  // What follows runs only when the orientation has changed; otherwise each change of size would
  // put a sheet the user has moved back to rest.
  if (std::exchange(_wasLandscape, isLandscape) == isLandscape) return;
  if (isLandscape) return DrawerOf(_stage).Expand(false);
  if (_stage != Stage::Content) _profileDrawer->Collapse(false);
  DrawerOf(_stage).HalfExpand(false);
}

void UIProfile::OnWheel(Engine::WheelEvent& event) {
  if (MoveSheet(event.delta.y * UIScrollView::ScrollWheelRate)) event.StopPropagation();
}

void UIProfile::OnKey(Engine::KeyDownEvent& event) {
  using Engine::Key;
  constexpr float line = 60, end = 1e5f;
  const float page = Layout().height;  // more than the details have
  const std::pair<Key, float> ways[] = {{Key::Up, -line},  {Key::Down, line}, {Key::PageUp, -page}, {Key::PageDown, page},
                                        {Key::Home, -end}, {Key::End, end}};
  const auto way = std::ranges::find(ways, event.key, &std::pair<Key, float>::first);
  // Keys with modifiers belong to shortcuts, and the other stages have lists of their own.
  if (way == std::end(ways) || event.modifiers != Engine::Modifiers() || _stage != Stage::Content) return;
  if (UITextField::FocusedTextField() || DialogOver(*this)) return;
  if (MoveSheet(way->second)) event.StopImmediatePropagation();  // its list stays
}

// The wheel and the keys that scroll move the sheet first, and its list when there is no more room.
bool UIProfile::MoveSheet(float way) {
  // A positive way scrolls down the page and raises the sheet, so it lowers the translation. True
  // means that the sheet has used the movement, or swallowed it; false leaves it to the list.
  const float highest = _profileDrawer->ScrollLockedOffset, now = _profileDrawer->Translation();
  const auto list = _pages->ScrollView();
  // On the way back the list returns to its start before the sheet comes down.
  if (way < 0 && list && list->Value() > 0 && now <= highest) return false;
  if (_profileDrawer->State() == HalfExpanded && way > 0) {
    _profileDrawer->Expand(true);
  } else if (!IsStationary(_profileDrawer->State())) {
    // On its way, it passes things below the pointer that would scroll, too.
  } else if (_profileDrawer->State() != Expanded || (way > 0 && now <= highest)) {
    return false;
  } else if (way < 0 && now >= 0) {
    if (!Screen::IsLandscape()) _profileDrawer->HalfExpand(true);
  } else {
    // With a limit of -250 and the sheet at -200, a way of 60 stops at -250. The next one finds
    // the sheet at its limit and goes to the list.
    _profileDrawer->SetTranslation(std::clamp(now - way, highest, 0.0f));
  }
  return true;
}

// --- What can be done

void UIProfile::ShowMore() {
  // Others get a menu of what one can do about a user; the sheet below is for one's own profile.
  if (!_user->IsLocal()) return ShowUserOptionsMenu({.User = _user, .Origin = _more.Get()});
  ScheduleCommand(OpenActionSheetPopup{
      .Configuration =
          {.Categories =
               {{{{.Icon = "icon-edit",
                   .Title = Strings::edit_profile,
                   .Action = WhileThere(*this, [this] { EditProfile(); })},
                  {.Icon = "icon-closet",
                   .Title = Strings::edit_avatar,
                   .Action = [] { ScheduleCommand(OpenCloset()); }},
                  {.Icon = "icon-share",
                   .Title = Strings::share_profile,
                   .Action = [user = _user] { ShareProfile(*user); }}}},
                {{{.Icon = "icon-background",
                   .Title = Strings::background_and_pose,
                   .Action = WhileThere(*this, [this] { ChangeCharacter(); })},
                  {.Icon = "icon-camera",
                   .Title = Strings::photo_booth,
                   .Action = [] { ScheduleCommand(RouteToClosetCamera()); }}}}}},
      .Origin = _more.Get()});
}

void UIProfile::EditProfile() {
  // The editor starts from the loaded profile, so until that has come a press does nothing.
  if (!_profile || !_user->IsLocal()) return;
  ScheduleCommand(PushToCurrentNavigationStack{UIEditProfile::Instantiate(*_profile)});
}

}  // namespace Vaziza::UI
