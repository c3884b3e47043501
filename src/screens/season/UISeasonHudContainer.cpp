/*
 * Moves the telephone between away, closed and open, and runs whatever is said through it.
 * Presses, signals and settings lead to Go, which changes _stage first and then brings pictures,
 * slides, pages and ringing in line with it. Opening goes on to Answer, which shows the pages at
 * once or plays the daily call before them. The introduction and a call share _talking and
 * _isIntro, so code that must spare only the introduction asks PhoneIntroduction::IsRunning.
 * Listeners from Bind live until disposal, those from OnDisplayBegin only while the view is
 * displayed.
 */
#include "screens/season/UISeasonHudContainer.h"

#include "core/Log.h"
#include "core/signals/NotificationSignals.h"
#include "core/signals/RoomSignals.h"
#include "core/signals/UserSignals.h"
#include "core/tween/TweenStyle.h"
#include "device/Screen.h"
#include "device/audio/PlaySound.h"
#include "device/gestures/TouchManager.h"
#include "engine/window/Window.h"
#include "l10n/RightToLeft.h"
#include "notify/Notification.h"
#include "rooms/CurrentRoom.h"
#include "screens/chat/UIChat.h"
#include "screens/room/WhereTheyStand.h"
#include "screens/room/voice/UIProximityVoiceHint.h"
#include "screens/season/CurrentSeason.h"
#include "screens/season/PhoneIntroduction.h"
#include "screens/season/UIQuestProgress.h"
#include "screens/season/UISeasonHint.h"
#include "screens/season/UISeasonPhoneContainer.h"
#include "social/UnseenIndicators.h"
#include "ui/UIAnimation.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIImage.h"
#include "world/Room.h"

namespace Vaziza::UI {

VIEW_CLASS(UISeasonHudContainer, UIView)

void UISeasonHudContainer::Bind() {
  // These three match the initial stage, Away. Go does nothing for the stage it is already in, so
  // it wouldn't hide them.
  _phoneContainer->SetDisplay(false);
  _phone->SetDisplay(false);
  _phoneOpen->SetDisplay(false);
  _phone->OnClose = [this] { HangUp(); };
  BindPress(*_phoneContainer, [this] { Press(); });
  _listening.push_back(Signal::AddListener<Signals::ShowSeasonPhoneIntro>([this](auto& intro) {
    // Kept even out of sight; OnDisplayBegin then starts the introduction.
    _introducer = intro.Speaker;
    if (IsDisplayed()) Introduce();
  }));
  _listening.push_back(ShowQuestBanners());
  _listening.push_back(Signal::AddListener<Signals::RoomUnloading>([this](auto&) {
    // Cancelled here because Go leaves a running introduction alone when the telephone closes.
    _talking.Cancel();
    Go(Stage::Away, false);
  }));
  _listening.push_back(Signal::AddListener<Signals::ChatUnfolded>([this](auto& chat) {
    EnableInClassList("season-hud-container--aside", chat.IsUnfolded);
  }));
  _listening.push_back(Signal::AddListener<Signals::ProximityVoiceHintShown>([this](auto& hint) {
    EnableInClassList("season-hud-container--hint", hint.IsShown);
  }));
  _listening.push_back(FollowRoom([this](auto* room) {
    EnableInClassList("season-hud-container--in-world", room && room->Is3D());
  }));
  _listening.push_back(Signal::AddListener<RoomCovered>([this](auto& room) {
    EnableInClassList("season-hud-container--covered", room.IsCovered);
  }));
  _listening.push_back(Signal::AddListener<Signals::NotificationDisplayed>([this](auto& shown) {
    if (shown.Notification->IsBanner() && !_isIntro) AddToClassList("season-hud-container--below-banner");
  }));
  _listening.push_back(Signal::AddListener<Signals::NotificationsCleared>(
      [this](auto&) { RemoveFromClassList("season-hud-container--below-banner"); }));
}

void UISeasonHudContainer::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::SeasonPhoneAlwaysOnScreenChanged>([this](auto&) {
    // A changed setting neither closes a telephone in use nor disturbs somebody who speaks.
    if (!_isIntro && _stage != Stage::Open) Go(Rest());
  });
  ListenWhileDisplayed<Signals::SeasonUpdated>([this](auto&) {
    UpdateArt();
    UpdateRinging();
    if (!CurrentSeason() && PhoneIntroduction::IsRunning()) {  // what is explained isn't there any more
      _talking.Cancel();
      Module::Get<SeasonPassManager>().HandleEndOfSeason();
    }
  });
  WhileDisplayed(Indicators::Follow([this](auto&) { UpdateRinging(); }));
  WhileDisplayed(Connection([this] {
    Ring(false);
    _makingRoom.Close();
  }));
  WhileDisplayed(KeepWordsOff(*_phoneContainer));  // in low windows they would lie below it
  WhileDisplayed(Schedule([this] { PlaceHint(); }, {.every = 0.1}));
  UpdateArt();
  // The setting may have changed while nothing listened for it, so the place is worked out anew,
  // without a slide.
  if (!_isIntro && _stage != Stage::Open) Go(Rest(), false);
  if (_introducer) Introduce();
  // The window may have turned while somebody talks: what is around it now has to make room, too.
  if (_stage == Stage::Open) {
    Signal::Dispatch(Signals::SeasonPhoneShow{true});
    // What was made before was given back when the last display ended.
    MakeRoom();
  }
  if (_isIntro) Signal::Dispatch(Signals::SeasonPhoneIntroStateChanged{true});
}

void UISeasonHudContainer::OnDispose() {
  // The listeners go first, so that no signal sent during the rest reaches a view that is being
  // taken down.
  _listening.clear();
  _talking.Cancel();
  for (auto* tween : {&_sliding, &_pages, &_ringing}) tween->Stop(false);
}

void UISeasonHudContainer::UpdateArt() {
  const auto season = CurrentSeason();
  // Without a season, or with one that has no picture, the built-in art is used.
  const auto load = [](UIImage& image, const std::string& url, const char* other) { image.Load(url.empty() ? other : url); };
  load(*_phoneClosed, season ? season->PhoneIconUrl : "", "addressables://phone_art");
  load(*_phoneOpen, season ? season->PhoneOpenIconUrl : "", "addressables://phone_art_open");
}

// --- Where it is

UISeasonHudContainer::Stage UISeasonHudContainer::Rest() const {
  const auto* seasons = SeasonPassManager::Instance();
  return seasons && seasons->ShowPhoneOnScreen() ? Stage::Closed : Stage::Away;
}

void UISeasonHudContainer::ShowPhone() {
  if (_stage == Stage::Away) Go(Stage::Closed);
}

bool UISeasonHudContainer::ShowPage(RouteToSeasonPhone::StoryPhonePage page) {
  if (_stage != Stage::Open || !_phone->IsDisplayed()) return false;
  _phone->PushPageIfNeeded(page);
  return true;
}

void UISeasonHudContainer::Press() {
  auto& seasons = Module::Get<SeasonPassManager>();
  // An introduction that is due comes before opening: the first press starts it instead.
  if (seasons.IsIntroductionDue()) seasons.PlayPhoneIntroduction();
  else if (_stage != Stage::Open) Go(Stage::Open);
  else PutAway();
}

void UISeasonHudContainer::PutAway() {
  if (_stage == Stage::Open && !PhoneIntroduction::IsRunning()) Go(Rest());
}

// The newest wish counts, wherever the telephone is on its way.
void UISeasonHudContainer::Go(Stage stage, bool animated) {
  // A repeated wish neither restarts the slide nor sends the signal again.
  if (stage == _stage) return;
  // Returns before _stage changes, so without a season the telephone stays as it was.
  if (stage == Stage::Open && !CurrentSeason()) return Module::Get<SeasonPassManager>().HandleEndOfSeason();
  // Set before anything else, since the ends of the slides and UpdateRinging read _stage and must
  // find the new one.
  const auto before = std::exchange(_stage, stage);
  const bool isOpen = stage == Stage::Open, isAway = stage == Stage::Away;
  _phoneOpen->SetDisplay(isOpen);
  _phoneClosed->SetDisplay(!isOpen);
  EnableInClassList("season-hud-container--phone-open", isOpen);
  // Only ways to or from Away slide; between Closed and Open the telephone keeps its place and
  // just changes its picture.
  if (isAway || before == Stage::Away) {
    _sliding.Stop(false);
    // On an animated way out it must stay displayed until the slide is over. The slide's end asks
    // for the stage of that moment, so a telephone called back meanwhile isn't hidden.
    _phoneContainer->SetDisplay(!isAway || animated);
    const Vector3 outside{Localization::RightToLeft::IsEnabled() ? 200.f : -200.f, 0, 0};
    if (animated) {
      _sliding = TweenTranslate(*_phoneContainer, isAway ? Vector3{} : outside, isAway ? outside : Vector3{})
                     .Duration(0.3f)
                     .EaseInOutCubic()
                     .OnStop([this] { _phoneContainer->SetDisplay(_stage != Stage::Away); })
                     .Play();
    } else {
      // A slide that was stopped halfway would leave it beside its place.
      _phoneContainer->Style().SetTranslate(Engine::Translate{});
    }
  }
  // Others hear only of opening and closing, not of a step between Away and Closed.
  if (isOpen || before == Stage::Open) Signal::Dispatch(Signals::SeasonPhoneShow{isOpen});
  if (isOpen) {
    Answer();
  } else if (before == Stage::Open) {
    // Closing hangs up on a call, but the introduction goes on and ends through EndIntroduction.
    if (!PhoneIntroduction::IsRunning()) _talking.Cancel();
    ShowPages(false, animated);
  }
  UpdateRinging();
}

void UISeasonHudContainer::ShowPages(bool isShown, bool animated) {
  _pages.Stop(false);
  // Before the early return below, so the room is given back on that way too.
  if (!isShown) _makingRoom.Close();
  if (!isShown && (!animated || !_phone->IsDisplayed())) return _phone->SetDisplay(false);  // on the way to another room
  _phone->SetDisplay(true);
  if (isShown) MakeRoom();
  // As with the slide, the stage at the end decides: pages reopened while they slide out stay.
  _pages = (isShown ? UIAnimation::SlideInBottom(*_phone, 0.25f) : UIAnimation::SlideOutBottom(*_phone, 0.125f))
               .OnStop([this] { _phone->SetDisplay(_stage == Stage::Open); })
               .Play();
}

// In wide windows it stands where sheets do.
void UISeasonHudContainer::MakeRoom() {
  const bool isThere = _phone->VisualElement::IsDisplayed();  // perhaps not on the screen before the next frame
  // The assignment also replaces what was held before; in upright windows that leaves an empty
  // connection, and no room is made.
  _makingRoom = Screen::IsLandscape() && isThere ? MakeRoomFor(*_phone) : Connection();
}

void UISeasonHudContainer::PlaceHint() {
  const float height = _phone->IsDisplayed() ? _phone->Layout().height : 0;
  const bool isUpright = !Screen::IsLandscape();
  constexpr float speaker = 150, above = 300;  // of the container's end, by the style sheet
  // In a container 800 high, a telephone of 600 leaves 200, more than 150, so the hint's bottom is
  // 600 - 300 = 300. One of 700 leaves only 100: the hint lies over the page, with its bottom at
  // -300.
  const bool isOnPhone = height > 0 && Layout().height - height > speaker;
  _hintContainer->EnableInClassList("season-hint--free", isUpright && height == 0);
  _hintContainer->EnableInClassList("season-hint--within", isUpright && height > 0 && !isOnPhone);
  // In wide windows the value set here is taken back, and the style sheet places the hint.
  if (!isUpright) return _hintContainer->Style().SetBottom(Engine::StyleKeyword::Null);
  _hintContainer->Style().SetBottom(height == 0 ? 4 : isOnPhone ? height - above : -above);
}

// --- Who calls

void UISeasonHudContainer::Introduce() {
  // Needs a waiting speaker: one caller has just set it, the other checks. It is taken out before
  // the check below, so a wish that comes during an introduction is dropped and not played
  // afterwards.
  const auto speaker = *std::exchange(_introducer, std::nullopt);
  if (PhoneIntroduction::IsRunning()) return;
  SetIntro(true);
  // The shared pointer keeps the view alive while the introduction runs, even past its disposal;
  // that is why EndIntroduction asks IsDisposed.
  _talking.Run([self = std::static_pointer_cast<UISeasonHudContainer>(Share()), speaker] {
    return PhoneIntroduction::Run(self, speaker);
  });
}

void UISeasonHudContainer::Answer() {
  // Opening counts as having seen the new items, even if a call comes first, so they don't make
  // the telephone ring again once it is closed.
  Indicators::Update([](auto& unseen) { unseen.HasUnseenSeasonItems = false; });
  const auto season = CurrentSeason();
  const auto* call = season ? season->FindCutscene(season->DailyCutsceneId) : nullptr;
  // With no call to hear, the pages come at once. During the introduction a call mustn't start
  // either, as both would want _talking.
  if (!call || call->IsWatched() || PhoneIntroduction::IsRunning()) return ShowPages(true);
  // The call is copied, since the season may be replaced while the speakers still talk.
  _talking.Run([this, call = *call] { return Listen(call); });
}

// It counts as watched from the first word on: whoever hangs up isn't called again.
Task<> UISeasonHudContainer::Listen(Cutscene call) {
  Module::Get<SeasonPassManager>().SendCutsceneAction(call.Id, SeasonPassManager::CutsceneAction::Watch);
  PlaySound("season/Call");
  SetIntro(true);
  // The view must outlive each wait below, as this code goes on using its members.
  const auto held = Share();
  // Bound to the scope, so the hint and the intro state also end if the call is cancelled midway.
  Connection end([this, held] {
    SetIntro(false);
    _hintContainer->HideHint();
  });
  auto node = call.Nodes.begin();
  while (node != call.Nodes.end()) {
    const auto speaker = std::ranges::find(call.Speakers, node->SpeakerId, &CutsceneSpeaker::Id);
    if (speaker == call.Speakers.end()) {
      Log::Error("Couldn't find speaker {} for cutscene {}", node->SpeakerId, call.Id);
      // The conversation ends here, but the pages still open below.
      break;
    }
    co_await Async::Wait(_hintContainer->ShowLine(node->Text, *speaker));
    // Searched only behind the current node, so a story can't go in circles. With nodes a, b and
    // c, a step from a to c skips b, and one from c back to a finds nothing and ends the call.
    const auto next = std::ranges::find(node + 1, call.Nodes.end(), node->NextId, &CutsceneNode::Id);
    node = node->NextId.empty() ? call.Nodes.end() : next;
  }
  // The telephone may have been put away during the last line; then no pages follow.
  if (_stage != Stage::Open) co_return;
  ShowPages(true);
  using Page = RouteToSeasonPhone::StoryPhonePage;
  if (!_phone->CurrentView()) _phone->PushPageIfNeeded(Page::Apps);  // the way back leads there
  _phone->PushPageIfNeeded(Page::Requests);
  // Closed by hand, because the scope goes on through the wait below and the hint would stay up
  // until then.
  end.Close();
  // Whoever taps on has seen none of them yet, until they pause.
  const auto block = UIView::BlockInput(true);
  // Each touch starts the wait anew; it is over once nothing was touched for DoubleClickTime,
  // looked at every 100 ms. The handler refers to this variable, which is declared first and so
  // outlives it.
  double touchedAt = Clock::Current().Seconds();
  const auto tapping = Module::Get<TouchManager>().TouchesUpdated.Add([&](const Touch*, auto touches) {
    if (!touches.empty()) touchedAt = Clock::Current().Seconds();
  });
  while (Clock::Current().Seconds() - touchedAt < Engine::DoubleClickTime) co_await Async::Delay(100);
}

void UISeasonHudContainer::EndIntroduction() {
  _hintContainer->HideHint();
  SetIntro(false);
  // On a disposed view there are no pages to reset and nothing to move, but the signal below is
  // still sent.
  if (!IsDisposed()) {
    _phone->ResetStack();
    Go(Rest());
  }
  Signal::Dispatch(Signals::StoryPassOnboardingFinished{"phone_introduction"});
}

// Whoever hangs up isn't called again.
void UISeasonHudContainer::HangUp() {
  // A call needs no cancelling here: leaving Open does that in Go.
  if (!PhoneIntroduction::IsRunning()) return Go(Rest());
  // Marked before cancelling, so whatever the cancelling sets off already finds it completed.
  Module::Get<SeasonPassManager>().MarkOnboardingCompleted();
  _talking.Cancel();
}

// While somebody speaks, the back key leads nowhere but out of it.
void UISeasonHudContainer::SetIntro(bool isIntro) {
  // Without a change nothing happens, so one back callback is registered for each start and taken
  // away at its end.
  if (std::exchange(_isIntro, isIntro) == isIntro) return;
  EnableInClassList("intro", isIntro);
  RemoveFromClassList("season-hud-container--below-banner");  // one is asked to tap it
  Signal::Dispatch(Signals::SeasonPhoneIntroStateChanged{isIntro});
  if (!isIntro) return UnregisterBackCallback();
  RegisterBackCallback([this] {
    HangUp();
    return true;
  });
}

// --- The telephone rings

void UISeasonHudContainer::UpdateRinging() {
  const auto* seasons = SeasonPassManager::Instance();
  const auto* indicators = Module::TryGet<Indicators::IUnseenIndicatorsManager>();
  // Who isn't onboarded yet hears no ringing. After that a waiting daily call or an unseen item is
  // enough, and either manager may be missing.
  const bool isNew = seasons && seasons->IsUserOnboarded() &&
                     (seasons->IsDailyCallAvailable() || (indicators && indicators->Unseen().HasUnseenSeasonItems));
  // An open telephone has been answered, and one that is away couldn't be seen.
  Ring(isNew && _stage == Stage::Closed && IsDisplayed());
}

void UISeasonHudContainer::Ring(bool isRinging) {
  // The tween itself tells whether it rings. UpdateRinging is called often, and without this check
  // the loop would start over each time.
  if (isRinging == _ringing.IsValid()) return;
  if (!isRinging) {
    _ringing.Stop(false);
    // The loop may stop in the middle of a turn, so angle and glow are put back by hand.
    _phoneClosed->Style().SetRotate(Engine::Rotate::None());
    _phoneGlow->Style().SetOpacity(0);
    return;
  }
  const auto turn = [this](float from, float to, float seconds) {
    return UIAnimation::Rotate(*_phoneClosed, from, to, seconds);
  };
  const auto glow = [this](float from, float to) { return TweenOpacity(*_phoneGlow, from, to).Duration(0.2f).EaseOutCubic(); };
  // One round takes 2.2 seconds: 0.2 to tilt and light up, 0.5 to swing back, while the glow is
  // gone after 0.2, and 1.5 of rest.
  _ringing = Tween::Sequence(Share())
                 .Element(Tween::Group(Share()).Element(turn(0, -15, 0.2f).EaseOutCubic()).Element(glow(0, 1)))
                 .Element(Tween::Group(Share()).Element(turn(-15, 0, 0.5f).EaseOutElastic(2, 2)).Element(glow(1, 0)))
                 .Element(Tween::Wait(Share(), 1.5f))
                 .Loop()
                 .Play();
}

}  // namespace Vaziza::UI
