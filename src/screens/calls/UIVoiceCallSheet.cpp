/*
 * Shows one call with its people, its length and the controls that fit the user's part in it.
 * Signals that arrive while the sheet is displayed hand the newest call to Show, which asks
 * VoiceCallManager for the state and either closes the sheet or refreshes it. Presses on join,
 * leave and mute go to the manager, and the controls follow when Show runs again. Speaker signals
 * bypass Show and go straight to the cells, which light up and go dark on their own timers.
 */
#include "screens/calls/UIVoiceCallSheet.h"

#include "commands/People.h"
#include "commands/PopupCommands.h"
#include "core/signals/VoiceSignals.h"
#include "l10n/strings/screens/calls.h"
#include "rooms/calls/VoiceCallManager.h"
#include "rooms/voice/VoiceManager.h"
#include "screens/calls/CallOpener.h"
#include "screens/calls/UIInviteVoiceCallSheet.h"
#include "screens/safety/Report.h"
#include "social/ReportSubject.h"
#include "social/User.h"
#include "ui/IGame.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/VisualTreeFactory.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/UIActionSheet.h"
#include "ui/popups/UIBottomDrawerExtensions.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

using Inbox::VoiceCallManager;
using Inbox::VoiceCallState;

VIEW_CLASS(UIVoiceCallSheet, UIView)

namespace {

// Whoever speaks stands on the lit tile; whoever was called but has not come yet is faint.
class UIVoiceCallSheetUserCell : public UIView {
  VIEW(UIVoiceCallSheetUserCell)

 public:
  void Show(const Ref<User>& user, const Inbox::VoiceCall& call) {
    // Show runs at each update of the call, so picture and name are loaded only when the cell gets
    // another person.
    if (_user != user) {
      _user = user;
      _thumbnail->Load(user);
      _nameLabel->SetPrelocalizedText(user->ShownName());
    }
    _isMuted = call.IsMuted(user->Id);
    _voiceMutedIcon->SetDisplay(_isMuted);
    EnableInClassList("voice-call-cell--called", !call.HasParticipant(user->Id));
    // Puts out the light at once instead of waiting for the timer; Hear ignores the person while
    // the mute lasts.
    if (_isMuted) SetSpeaking(false);
  }
  void Hear(const std::vector<SpeakingUser>& speakers) {
    // Reads _user, so Show must have run before; ShowPeople sees to that as soon as it has added
    // the cells.
    if (_isMuted || std::ranges::find(speakers, _user->Id, &SpeakingUser::Id) == speakers.end()) return;
    SetSpeaking(true);
    _quietSoon.Start();  // from the last word on
  }

 protected:
  void Bind() override {
    _quietSoon.OnReady = [this] { SetSpeaking(false); };
    BindPress(*this,
              [this] { ScheduleCommand(OpenMiniProfile{.User = _user, .IsInVw = false, .ForceModalProfile = true}); });
  }

 private:
  void SetSpeaking(bool isSpeaking) { EnableInClassList("stand--lit", isSpeaking); }

  BIND(UIUserThumbnail, _thumbnail);
  BIND(UILabel, _nameLabel);
  BIND(VisualElement, _voiceMutedIcon);
  Ref<User> _user;
  bool _isMuted = false;
  CallsDebouncer _quietSoon{1};
};
VIEW_CLASS(UIVoiceCallSheetUserCell, UIView)

class UIVoiceCallSheetInviteCell : public UIView {
  VIEW(UIVoiceCallSheetInviteCell)
};
VIEW_CLASS(UIVoiceCallSheetInviteCell, UIView)

}  // namespace

void UIVoiceCallSheet::Open(Ref<const Inbox::VoiceCall> call) {
  auto sheet = UIView::Instantiate<UIVoiceCallSheet>();
  sheet->Show(std::move(call));
  ScheduleCommand(OpenPopup{.View = sheet, .Config = PopupConfig::ExpandedBottomSheet()});
}

void UIVoiceCallSheet::Bind() {
  BindPress(*_closeButton, [this] { ClosePopupOrNavigateBack(*this); });
  // The call id is passed along so that the rules close if this call ends while they are being
  // read; self keeps the sheet alive until then.
  BindPress(*_joinButton, [this] { AfterCallRules([this, self = Share()] { Join(); }, _call->Id); });
  BindPress(*_callEndButton, [this] { Leave(); });
  BindPress(*_moreButton, [this] { OpenMore(); });
  BindPress(*_voiceButton, [] {
    auto& calls = *VoiceCallManager::Instance();
    calls.SetMuted(!calls.IsMuted());
  });
  _lengthTicks = _lengthTimer.OnTick.Add([this] { ShowLength(); });
}

void UIVoiceCallSheet::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(UseDrawer(*this, {.ScrollView = _scroll.Get()}));
  ListenWhileDisplayed<Signals::VoiceCallUpdated>([this](auto& signal) {
    if (signal.Call->Id == _call->Id) Show(signal.Call);
  });
  // The call itself may be the same as before, but the user's state in it can have changed, so it
  // is shown again.
  ListenWhileDisplayed<Signals::ActiveVoiceCallChanged>([this](auto&) { Show(_call); });
  ListenWhileDisplayed<Signals::VoiceSpeakersUpdated>([this](auto& signal) {
    if (signal.Channel != Module::Get<VoiceCallManager>().CurrentChannel()) return;
    for (auto& child : _people->Children()) {
      // The last child can be the invite cell, which the cast passes over.
      if (auto* cell = dynamic_cast<UIVoiceCallSheetUserCell*>(child.get())) cell->Hear(signal.Speakers);
    }
  });
  // The timer runs only between the beginning and the end of the display; OnDisplayEnd stops it.
  _lengthTimer.Start();
}

void UIVoiceCallSheet::OnDisplayEnd() {
  UIView::OnDisplayEnd();
  _lengthTimer.Stop();
}

void UIVoiceCallSheet::Show(Ref<const Inbox::VoiceCall> call) {
  // Set first because ShowPeople, ShowLength and the cells' actions read the call from here.
  _call = std::move(call);
  const auto& calls = *VoiceCallManager::Instance();
  const auto state = calls.StateOf(*_call);
  if (state == VoiceCallState::Ended || state == VoiceCallState::Disabled) return void(ClosePopupOrNavigateBack(*this));
  const bool isJoined = state == VoiceCallState::Joined;
  ShowPeople(isJoined);
  ShowLength();
  // Counts only those who are there: with 3 participants and 2 invited there are five people
  // cells, but the label says 3.
  _numOfPeopleLabel->SetPluralText(Strings::x_people_here, double(_call->Participants.size()));
  _joinButton->SetDisplay(!isJoined);
  for (auto* button : {_moreButton.Get().get(), _voiceButton.Get().get(), _callEndButton.Get().get()})
    button->SetDisplay(isJoined);
  _voiceButtonImage->EnableInClassList("icon-voice", !calls.IsMuted());
  _voiceButtonImage->EnableInClassList("icon-voice-muted", calls.IsMuted());
}

void UIVoiceCallSheet::ShowPeople(bool isJoined) {
  std::vector<Ref<User>> people = _call->Participants;
  people.insert(people.end(), _call->Invited.begin(), _call->Invited.end());
  std::vector<std::string> ids;
  for (auto& user : people) ids.push_back(user->Id);
  // An empty id stands for the invite cell, so joining or leaving changes the list even if the
  // people stay the same.
  if (isJoined) ids.push_back("");
  // New cells start unlit and load their pictures again, so they are made only when the list
  // differs. If the participants are a and b, c is invited and then joins behind them, the ids
  // stay a, b, c: the cells are kept and c merely stops being faint.
  if (ids != _shown) {
    _shown = std::move(ids);
    ClearAndDisposeChildren(*_people);
    for (size_t i = 0; i < people.size(); ++i) _people->Add(UIView::Instantiate<UIVoiceCallSheetUserCell>());
    if (isJoined) {
      auto invite = UIView::Instantiate<UIVoiceCallSheetInviteCell>();
      // Reads _call at the press, so the invite sheet gets the latest one.
      BindPress(*invite, [this] { UIInviteVoiceCallSheet::Open(_call); });
      _people->Add(invite);
    }
  }
  // The people cells come first and in the order of people, with the invite cell behind them; the
  // cast relies on that.
  for (size_t i = 0; i < people.size(); ++i) {
    static_cast<UIVoiceCallSheetUserCell&>(*_people->ElementAt(int(i))).Show(people[i], *_call);
  }
}

void UIVoiceCallSheet::ShowLength() {
  const bool isJoined = Module::Get<VoiceCallManager>().StateOf(*_call) == VoiceCallState::Joined;
  // Counted from the creation of the call, not from when the user joined: 3725 seconds are 1 hour,
  // 2 minutes and 5 seconds. A creation time ahead of this clock would give a negative length,
  // which is shown as 0.
  const auto length = std::chrono::duration_cast<std::chrono::seconds>(Clock::Current().UtcNow() - _call->CreatedAt);
  _callLengthLabel->SetDisplay(isJoined);
  _callLengthLabel->SetPrelocalizedText(
      LocalizedValue::HoursMinutesSeconds(int32_t(std::max<int64_t>(length.count(), 0))).Value);
}

void UIVoiceCallSheet::Join() {
  // Changes nothing in the sheet itself: the join button gives way to the others once Show finds
  // the state Joined.
  RunAsync([this](Ref<AsyncContext>) -> Task<> { co_await Module::Get<VoiceCallManager>().Join(_call->Id); },
           {.modal = false});
}

void UIVoiceCallSheet::Leave() {
  Module::Get<VoiceCallManager>().HangUp(_call->Id);
  ClosePopupOrNavigateBack(*this);
}

void UIVoiceCallSheet::OpenMore() {
  using Type = UIActionSheet::ButtonType;
  const auto openSound = [] {  // this sheet lies in the shade then
    ScheduleCommand(OpenPopup{.View = InstantiateByName("UISoundSettingsPopup"),
                              .Config = PopupConfig::BottomSheet({.IsHalfExpandable = true, .HasInertia = true})});
  };
  UIActionSheet::Category sound{{{.Icon = "icon-sound-settings", .Title = Strings::sound_settings,
                                  .Action = openSound, .HasArrow = true}}};
  UIActionSheet::Category call{{{.Icon = "icon-call-end", .Title = Strings::leave_call, .Type = Type::Destructive,
                                 .Action = WhileThere(*this, [this] { Leave(); })}}};
  // A report is offered from two participants on; people who are merely invited don't count.
  if (_call->Participants.size() >= 2) {
    // The action holds the call as it was when the menu opened, so it needs neither the sheet nor
    // the _call of that moment.
    call.Buttons.push_back({.Icon = "icon-report", .Title = Strings::report_call, .Type = Type::Destructive,
                            .Action = [call = _call] { OpenReport(ReportSubject::FromVoiceCall(*call)); }});
  }
  ScheduleCommand(
      OpenPopover{.View = UIActionSheet::Instantiate(UIActionSheet::Configuration{.Categories = {sound, call}}),
                  .Origin = _moreButton.Get(),
                  .Config = PopupConfig::ActionSheet()});
}

}  // namespace Vaziza::UI
