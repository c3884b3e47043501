/*
 * Runs the first screen for new users: a plaza of characters, one of whom is picked and taken on
 * to the closet, with a side way to the login. InstantiateAsync loads the room before the view is
 * handed out; somebody invited is welcomed first and starts picking with a button. Then a tap or a
 * submit selects a character, OnAvatarPicked asks for confirmation, and DeselectAvatar leads back.
 * _flow.Room is replaced when the window changes between upright and lying, and is empty once the
 * view is disposed. _lockWorldInputs holds back gestures and picks meanwhile.
 */
#include "screens/start/UIPlazaRegistration.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/RegistrationEvents.h"
#include "core/Async.h"
#include "core/Log.h"
#include "core/signals/AppSignals.h"
#include "device/Screen.h"
#include "device/gestures/FollowDrag.h"
#include "device/gestures/GestureRecognizer.h"
#include "device/gestures/Gestures.h"
#include "engine/ui/Image.h"
#include "engine/ui/PointerShapes.h"
#include "l10n/strings/screens/start.h"
#include "screens/room/UIChatBubble.h"
#include "screens/start/PlazaManager.h"
#include "screens/start/PlazaScene.h"
#include "screens/start/UILogin.h"
#include "screens/start/UIPlazaRegistrationCloset.h"
#include "social/Referrals.h"
#include "social/User.h"
#include "ui/UIAnimation.h"
#include "ui/UIWorld.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/pages/UINavigationController.h"
#include "ui/pages/UINavigationView.h"
#include "ui/texts/UILabel.h"
#include "world/ChatEvent.h"

namespace Vaziza::UI {

VIEW_CLASS(UIPlazaRegistration, UIView)

using Plaza::PlazaCreatorRoom;

namespace {

constexpr float ZoomPerTick = 0.9f;

}  // namespace

Task<Ref<UIView>> UIPlazaRegistration::InstantiateAsync() {
  Signal::Dispatch(Signals::RegistrationLoading());
  auto view = Instantiate<UIPlazaRegistration>();
  // Declared once the view exists, so Loaded is sent both after success and after a failed
  // LoadPlaza.
  const Connection end([] { Signal::Dispatch(Signals::RegistrationLoaded()); });
  try {
    co_await view->LoadPlaza();
  } catch (...) {
    view->Dispose();
    throw;
  }
  co_return view;
}

void UIPlazaRegistration::Bind() {
  SetReportToAnalytics(true);
  _navigationPage->NavigationItem().Style = UINavigationBarStyle::Hidden;
  _navigationController->SetSwipeToBackEnabled(false);
  _navigationController->IsNavigationBarAnimated = false;
  _world->SetChatBubbleMaxMoveDistance(200);
  _panel = _defaultBottomContainer.Get().get();
  for (auto* panel : {_confirmSelectionContainer.Get().get(), _referralBottomContainer.Get().get()}) {
    panel->SetDisplay(false);
    // The panel gets its place only with layout, and may get a new one when the window turns; each
    // time the room's free area is worked out again.
    panel->RegisterCallback<Engine::GeometryChangedEvent>([this, panel] { _flow.StandBeside(*panel); }).Keep();
  }
  BindPress(*_getStartedButton, [this] { StartPicking(); });
  BindPress(*_pickAnotherButton, [this] { DeselectAvatar(); });
  BindPress(*_confirmAvatarButton, [this] { ConfirmAvatar(); });
  BindPress(*_login, [this] { StartLoginFlow(); });
  _navigationPage
      ->RegisterCallback<DisplayChangedEvent>([this](auto& event) { OnRootDisplayed(event.IsDisplayed); })
      .Keep();
  _listening.push_back(_navigationController->OnPop.Add([this](auto* left, auto* shown) { OnPop(left, shown); }));
  _listening.push_back(Signal::AddListener<PlazaRegistrationCompleted>([this](auto&) { Dispose(); }));
  _listening.push_back(Signal::AddListener<Signals::GameLoaded>([this](auto&) { Dispose(); }));
  ListenToGestures();
  _scene->Schedule([this] { FollowPeople(); }, {.every = 0}).Keep();
  RegistrationFlow::Taps();  // from here on they count
}

void UIPlazaRegistration::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  RegisterBackCallback([this] {
    // Pages above the plaza go first. On the plaza itself going back undoes a pick, and false says
    // that there was nothing to undo.
    if (_navigationController->GoBack()) return true;
    const bool hasPicked = _panel == _confirmSelectionContainer.Get().get();
    if (hasPicked) DeselectAvatar();
    return hasPicked;
  });
}

void UIPlazaRegistration::OnDispose() {
  _listening.clear();
  _talking.Cancel();
  _world->SetRoom(nullptr);
  for (auto tween : {_callToActionTween, _handTween, _panelTween, _unlocking}) tween.Stop(false);
  if (auto* plaza = PlazaManager::Instance()) plaza->SetClosed();
  if (_flow.Room) _flow.Room->Dispose();
  // LoadPlaza looks for this empty handle after its waits to learn that the view was closed
  // meanwhile.
  _flow.Room = {};
  Signal::Dispatch(Signals::RegistrationUnloaded());
  Log::Info("Registration.Close");
}

// --- The plaza

namespace {

// The plaza does without an inviter of whom nobody tells.
Task<std::optional<ReferralInfo>> FindInvitation(std::string code) {
  // A code handed in wins; only without one is PlazaManager asked to find it. No code and a failed
  // request both end as nullopt, so the caller treats them alike.
  if (code.empty()) code = co_await Module::Get<PlazaManager>().FindReferralCode();
  if (code.empty()) co_return std::nullopt;
  try {
    co_return co_await GetReferralInfoAsync(std::move(code));
  } catch (const AsyncCancelException&) {
    throw;
  } catch (const std::exception&) {
    Log::Exception(std::current_exception());
  }
  co_return std::nullopt;
}

}  // namespace

Task<> UIPlazaRegistration::LoadPlaza() {
  auto asking = FindInvitation(Module::Get<PlazaManager>().ReferralCode);
  _outfits = Module::Get<PlazaManager>().Outfits();
  _isLying = Screen::DisplayWidth() > Screen::DisplayHeight();
  const auto room = co_await PlazaCreatorRoom::InstantiateAsync(_isLying);
  // Until _flow.Room has it, OnDispose can't reach this room, so a view closed during the wait has
  // to dispose of it here.
  if (IsDisposed()) co_return room->Dispose();
  _flow.Room = room;
  _flow.Room->SetRenderTarget(_view.Get());
  _flow.Room->Populate(_outfits);
  co_await _flow.Room->WaitForOutfitsToLoad();
  const auto invitation = co_await std::move(asking);
  const auto sent = Module::Get<PlazaManager>().ReferralCode;  // it may have come with the installation
  if (!_flow.Room) co_return;
  const auto worn = invitation ? invitation->Inviter->Outfit : nullptr;
  const Engine::Handle speech(invitation ? &_flow.Room->AddFriend(worn ? *worn : Outfit::Default()) : nullptr);
  if (invitation) co_await _flow.Room->WaitForOutfitsToLoad();
  if (!_flow.Room) co_return;
  using enum Analytics::RegistrationReferralType;
  Analytics::Log(Analytics::RegistrationSeenIntroScreen{
      .time_since_startup = Clock::Current().Seconds(),
      .referral_type = sent.empty() ? None : UserLink,
      .referrer = invitation ? std::optional(invitation->Inviter->Id) : std::nullopt});
  if (invitation) {
    _flow.Account->ReferralCode = sent;
    // With an invitation neither Arrive nor the timed unlocking happens: input is released by
    // StartPicking, through DeselectAvatar.
    co_return Welcome(*invitation, *speech);
  }
  AnimateCallToAction();
  _flow.Room->Arrive();
  _unlocking = Tween::Wait(Share(), PlazaManager::Tuning().initialZoomDuration).OnStop([this] {
    if (_flow.Room) _flow.Room->SetPanning(true);
    _lockWorldInputs = false;
  });
  _unlocking.Play();
}

void UIPlazaRegistration::OnGeometryChanged(Engine::GeometryChangedEvent& event) {
  UIView::OnGeometryChanged(event);
  FollowShape();
}

// Not while somebody is picked: that picture fits all shapes.
void UIPlazaRegistration::FollowShape() {
  const auto size = Layout();
  const bool isLying = size.width > size.height;
  // A window of 1200 by 800 is lying; going to 1000 by 800 changes nothing, going to 700 by 800
  // loads the other room. Returning here leaves _isLying as it was, so a later call still sees the
  // difference.
  if (size.IsEmpty() || isLying == _isLying || !_flow.Room || _flow.Room->SelectedCharacter() || !_navigationPage->IsDisplayed()) return;
  // Set before loading, so that further layouts of the same shape don't begin again.
  _isLying = isLying;
  _reloading.Run([this, isLying](Newest::Turn turn) -> Task<> {
    const auto room = co_await PlazaCreatorRoom::InstantiateAsync(isLying);
    // Disposes of the new room on each early way out, until Keep below hands it over.
    Connection unused([room] {
      if (room) room->Dispose();
    });
    room->Populate(_outfits);
    co_await room->WaitForOutfitsToLoad();  // until then one sees those who were there before
    // When the window has turned again, _isLying already belongs to the newer turn and must stay
    // untouched.
    if (!turn.IsNewest() || IsDisposed() || !room) co_return;
    if (_flow.Room->SelectedCharacter() || !_navigationPage->IsDisplayed()) {
      _isLying = !isLying;  // this is made up for once nobody is picked any more
      co_return;
    }
    unused.Keep();
    std::exchange(_flow.Room, room)->Dispose();
    room->SetRenderTarget(_view.Get());
    room->SetPanning(!_lockWorldInputs);
  });
}

void UIPlazaRegistration::ListenToGestures() {
  auto gestures = std::make_shared<GestureRecognizer>();
  gestures->Add(std::make_shared<TapGesture>()).Add(std::make_shared<DragPinchGesture>(5));
  gestures->AttachTo(*_scene);
  _scene->RegisterCallback<TapEvent>([this](auto& tap) { OnTap(tap); }).Keep();
  FollowPinch(*_scene, {
    .begin = [this](auto&) {
      _lastScale = 1;
      if (!_lockWorldInputs) _flow.Room->SetPanning(false);
    },
    .move = [this](auto& pinch) {
      if (_lockWorldInputs) return;
      const auto size = _scene->Layout();
      _flow.Room->Pan({pinch.DeltaPosition.x / size.width, pinch.DeltaPosition.y / size.height});
      if (pinch.Scale <= 0) return;
      // Zoom wants the step since the last event, not the whole scale: from 1 to 1.25 gives 0.8,
      // on to 1.5 gives 0.83. The exchange also runs without a pinch, so that a scale gone back to
      // 1 isn't taken for a jump.
      const float before = std::exchange(_lastScale, pinch.Scale);  // which is 1 again once a finger is lifted
      if (pinch.IsPinching) _flow.Room->Zoom(before / pinch.Scale, ToView(pinch.Position));
    },
    .end = [this](auto&) {
      if (!_lockWorldInputs) _flow.Room->SetPanning(true);
    },
  });
  _scene->RegisterCallback<Engine::WheelEvent>([this](auto& event) {
    if (_lockWorldInputs) return;
    // One tick with positive delta.y gives 1 / 0.9, about 1.11; one the other way gives 0.9, the
    // same direction as spreading two fingers. As a power, two ticks make 0.81 and partial ticks
    // fit in between.
    _flow.Room->Zoom(std::pow(ZoomPerTick, -event.delta.y / event.ScrollDeltaPerTick), ToView(event.mousePosition));
  }).Keep();
}

Vector2 UIPlazaRegistration::ToView(Vector2 position) const {
  const auto bounds = _scene->WorldBound();
  // With the scene at x 100 and 400 wide, 200 becomes 0.25.
  return {(position.x - bounds.x) / bounds.width, (position.y - bounds.y) / bounds.height};
}

void UIPlazaRegistration::OnTap(const TapEvent& tap) {
  if (!_lockWorldInputs && _flow.Room->HandleTapOnCharacter(ToView(tap.Position))) OnAvatarPicked();
}

void UIPlazaRegistration::FollowPeople() {
  const bool canPick = !_lockWorldInputs && _flow.Room;
  // While input is locked the list is empty, which hides every element and so keeps focus and the
  // hand off the characters.
  const auto people = canPick ? _flow.Room->Characters() : std::vector<Plaza::PlazaCharacter*>();
  // Child i of _scene stands for character i, so _scene must have no other children. Elements are
  // added when there are more characters than before and are hidden, not removed, when there are
  // fewer.
  for (size_t i = _scene->Children().size(); i < people.size(); ++i) {
    auto stand = Engine::Make<VisualElement>();
    stand->Style().SetPosition(Engine::Position::Absolute);
    stand->SetFocusable(true);
    Engine::SetPointerShape(*stand, Engine::PointerShape::Hand);
    stand->RegisterCallback<Engine::NavigationSubmitEvent>([this, i] {
      // The element outlives the room it was made for, so the character is looked up by number at
      // the moment of the submit.
      if (_lockWorldInputs || i >= _flow.Room->Characters().size()) return;
      _flow.Room->Select(*_flow.Room->Characters()[i]);
      OnAvatarPicked();
    }).Keep();
    _scene->Add(stand);
  }
  const auto size = _scene->Layout();
  for (size_t i = 0; i < _scene->Children().size(); ++i) {
    auto& stand = *_scene->Children()[i];
    stand.SetDisplay(i < people.size());
    if (i >= people.size()) continue;
    const auto bound = _flow.Room->BoundOf(*people[i]);
    stand.Style().SetWidth(bound.width * size.width);
    stand.Style().SetHeight(bound.height * size.height);
    stand.Style().SetTranslate(Engine::Translate{bound.x * size.width, bound.y * size.height});
  }
}

void UIPlazaRegistration::OnAvatarPicked() {
  // Needs a selected character, which both callers see to first. From here until the wait in
  // DeselectAvatar ends, gestures and further picks are ignored.
  _lockWorldInputs = true;
  _flow.Room->Focus(PlazaCreatorRoom::Shot::Person);
  ShowPanel(*_confirmSelectionContainer);
  std::vector<std::string> worn;
  for (auto& piece : _flow.Room->SelectedCharacter()->Outfit().Clothing()) worn.push_back(piece.DescriptorId);
  std::ranges::sort(worn);
  Analytics::Log(Analytics::ChosenPlazaAvatar{
      .tap_count = RegistrationFlow::Taps(),
      .is_return_from_next_steps = _userIsReturning,
      .items_list = std::move(worn),
      .time_spent_since_last_step = RegistrationFlow::SecondsSinceLastStep(),
      .is_return_from_birthday_step = Module::Get<PlazaManager>().UserGotRejectedBecauseOfAge,
      .time_since_startup = Clock::Current().Seconds()});
}

void UIPlazaRegistration::DeselectAvatar() {
  _flow.Room->RemoveSelectedCharacterFocus();
  ShowPanel(*_defaultBottomContainer);
  _unlocking.Stop(false);
  // Input stays locked for the time the camera takes to go back. A turn of the window that
  // FollowShape passed over during the pick is made up for here.
  _unlocking = Tween::Wait(Share(), PlazaCreatorRoom::FocusTime).OnStop([this] {
    _lockWorldInputs = false;
    FollowShape();
  });
  _unlocking.Play();
}

void UIPlazaRegistration::ConfirmAvatar() {
  if (_flow.Room->SelectedCharacter()) _navigationController->Push(UIPlazaRegistrationCloset::Instantiate(_flow));
}

// --- Who was invited is welcomed first

void UIPlazaRegistration::Welcome(const ReferralInfo& invitation, Engine::Node& speech) {
  _logoContainer->SetDisplay(false);
  _defaultBottomContainer->SetDisplay(false);
  _referralBottomContainer->SetDisplay(true);
  // The panels are switched without ShowPanel, so _panel has to be set by hand, or the next
  // ShowPanel would slide out the wrong one.
  _panel = _referralBottomContainer.Get().get();
  _world->SetRoom(_flow.Room.Get());
  auto gift = Engine::Make<UIImage>();
  gift->AddToClassList("referrals-gift-image");
  const float height = speech.Position().y - speech.Parent()->Position().y;
  _world->AddElement(gift, speech.Parent(),
                     {.Pivot = {0, 1}, .PositionOffset = {height * 0.17f, 0, 0}, .AlwaysOverlap = true});
  _talking.Run([this, name = invitation.Inviter->ShownName(), speech = Engine::Handle(&speech)](
                   Newest::Turn turn) -> Task<> {
    const std::pair<int, LocalizedString> lines[] = {
        {2000, Strings::plaza_chat1}, {2500, Strings::plaza_chat2}, {3000, Strings::plaza_chat3}};
    for (auto& [pause, text] : lines) {
      // Each pause comes before its line, so the lines are due at 2000, 4500 and 7500 from the
      // start. The speaker may be gone after a pause.
      co_await Async::Delay(pause);
      if (!turn.IsNewest() || !speech) co_return;
      UIChatBubble::Get(*_world, *speech)
          .AddEvent(VirtualWorld::ChatEvent{
              .FromName = name, .Message = text, .ReceivedAt = Clock::Current().UtcNow()});
    }
  });
}

void UIPlazaRegistration::StartPicking() {
  _talking.Cancel();
  _world->SetRoom(nullptr);
  AnimateCallToAction();
  _flow.Room->SetPanning(true);
  // Nobody is picked yet; this is called for the change of panel and the unlocking.
  DeselectAvatar();
}

// --- What stands over it

void UIPlazaRegistration::AnimateCallToAction() {
  // Called after loading, from StartPicking and on return from the login; a call while it runs
  // must not start a second loop.
  if (_callToActionTween.IsValid()) return;
  const auto& tuning = PlazaManager::Tuning();
  auto& sentence = *_callToActionContainer;
  TweenOpacity(sentence, 0, 1).Duration(tuning.fadeInDurationForPickUI).Delay(tuning.waitTimeToStartPickUIFade).Play();
  // The fade begins only after its delay, and the sentence would be seen until then.
  sentence.Style().SetOpacity(0);
  _callToActionTween = Tween::Sequence(sentence.Share());
  const float time = tuning.pickUIScaleDuration;
  _callToActionTween.Element(TweenScale(sentence, 1, tuning.pickUIDownscale).Duration(time).EaseInOutCubic());
  _callToActionTween.Element(TweenScale(sentence, tuning.pickUIDownscale, 1).Duration(time).EaseInOutCubic());
  _callToActionTween.Loop().Play();
  const float turn = tuning.handIconRotateAmount;
  // One sweep goes from -turn to turn, twice the angle, and so gets twice the time.
  _handTween = TweenRotate(*_pointingHandIcon, Engine::Rotate{{-turn}}, Engine::Rotate{{turn}}).Duration(2 * tuning.handIconRotateDuration);
  _handTween.EaseInOutCubic().PingPong().Loop().Play();
}

void UIPlazaRegistration::ShowPanel(VisualElement& panel) {
  _panelTween.Stop();
  _logoContainer->SetDisplay(&panel == _defaultBottomContainer.Get().get());
  auto& leaving = *std::exchange(_panel, &panel);
  _panelTween = Tween::Sequence(Share());
  // The swap happens between the two slides, so the panels don't share the bottom. Hiding comes
  // first: should both be the same panel, it still ends up displayed.
  _panelTween.Element(UIAnimation::SlideOutBottom(leaving).OnStop([&leaving, &panel] {
    leaving.SetDisplay(false);
    panel.SetDisplay(true);
  }));
  _panelTween.Element(UIAnimation::SlideInBottom(panel));
  _panelTween.Play();
}

void UIPlazaRegistration::StartLoginFlow() {
  // Set before Push, as hiding the plaza page leads to OnRootDisplayed, which reads it.
  _isInLoginFlow = true;
  _navigationController->Push(Instantiate<UILogin>());
}

// Nobody sees the plaza behind the way in for old users.
void UIPlazaRegistration::OnRootDisplayed(bool isDisplayed) {
  if (!_flow.Room) return;
  if (isDisplayed) _flow.Room->Focus(PlazaCreatorRoom::Shot::Person);
  if (isDisplayed) FollowShape();  // the window may have turned while the plaza was loaded, or behind another page
  // Behind the closet the room keeps its render target; only the login takes it away, and the
  // return gives it back.
  if (!_isInLoginFlow) return;
  _flow.Room->SetRenderTarget(isDisplayed ? _view.Get() : nullptr);
  if (isDisplayed) {
    _isInLoginFlow = false;
    AnimateCallToAction();
  } else {
    _callToActionTween.Stop(false);
    _handTween.Stop(false);
  }
}

void UIPlazaRegistration::OnPop(UIView* left, UIView* shown) {
  if (_isInLoginFlow) return;
  auto nameOf = [](auto* page) { return page ? std::string(page->ClassName()) : "unknown"; };
  Analytics::Log(Analytics::RegistrationWentBack{.From = nameOf(left), .To = nameOf(shown)});
  // Once true it stays true, for the event of every later pick.
  _userIsReturning |= shown == _navigationPage.Get().get();
}

}  // namespace Vaziza::UI
