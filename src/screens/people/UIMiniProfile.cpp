/*
 * Shows a card about one user with the actions that fit the situation: in the room's world or
 * outside it, oneself or another, blocked or not. SetUp fills in what is known at once and hides
 * or disables what depends on the profile; when that has loaded, Show completes the card. Signals
 * while it is displayed refresh the blocked state and the voice buttons, or set the card up again
 * when the person leaves the room. Most actions close the card, some of them once a later step has
 * finished.
 */
#include "screens/people/UIMiniProfile.h"

#include "commands/Items.h"
#include "commands/Main.h"
#include "commands/People.h"
#include "commands/PopupCommands.h"
#include "commands/Shop.h"
#include "commands/Toasts.h"
#include "core/RichText.h"
#include "core/signals/RoomSignals.h"
#include "core/signals/UserSignals.h"
#include "core/signals/VoiceSignals.h"
#include "l10n/strings/screens/people.h"
#include "rooms/CurrentRoom.h"
#include "rooms/ICurrentRoom.h"
#include "rooms/RoomInfo.h"
#include "rooms/voice/IRoomChannelManager.h"
#include "screens/room/WhereTheyStand.h"
#include "shop/TipSelectionMode.h"
#include "social/IUserManager.h"
#include "social/UserProfile.h"
#include "social/UserProfileMode.h"
#include "ui/LoadWhileThere.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UserImages.h"
#include "ui/texts/UIExpandableText.h"
#include "ui/texts/UserLabels.h"
#include "world/IPlayer.h"
#include "world/Room.h"

namespace Vaziza::UI {

VIEW_CLASS(UIMiniProfile, UIView)

using VirtualWorld::Room;

Ref<UIMiniProfile> UIMiniProfile::Instantiate(const OpenMiniProfile& options) {
  auto card = UIView::Instantiate<UIMiniProfile>();
  LogInstantiation(*card, {options.User->Id});
  // The user has to be set before the card is displayed, since the handlers and OnDisplayBegin
  // read it without a check.
  card->SetUp(options);
  return card;
}

Ref<UIView> UIMiniProfile::Open(const OpenMiniProfile& options) {
  // In the world the background isn't dimmed, so the room stays in view behind the card.
  return ExecuteCommand(OpenPopup{.View = Instantiate(options),
                                  .DimBackground = !options.IsInVw,
                                  .ParentView = options.ParentView,
                                  .Config = PopupConfig::ActionSheet()});
}

void UIMiniProfile::Bind() {
  // For the conversation and the tip, which report back later, when the card may be gone already.
  const auto close = WhileThere(*this, [this] { Close(); });
  const PressOptions highlight{.effect = PressEffect::Highlight};
  BindPress(*_close, [this] { Close(); });
  BindPress(
      *_details, [this] { OpenProfile(UserProfileMode::OutfitInspector); }, highlight);
  BindPress(*_avatar, [this] { OpenProfile(UserProfileMode::OutfitInspector); });
  for (auto* element : {_displayName.Get().get(), _username.Get().get()}) {
    BindPress(*element, [this] { OpenProfile(UserProfileMode::Default); }, {.effect = PressEffect::NONE});
  }
  BindPress(*_profile, [this] { OpenProfile(UserProfileMode::Default); });
  _bio->OnExpanded.Add([this] { OpenProfile(UserProfileMode::Default); }).Keep();
  BindPress(*_roomLabel, [this] { JoinTheirRoom(); }, {.effect = PressEffect::NONE});
  BindPress(*_join, [this] { JoinTheirRoom(); });
  // The card stays open under the conversation, and closes when that has finished.
  BindPress(*_message, [this, close] {
    ExecuteCommand(OpenConversation{
        .View = std::static_pointer_cast<UIView>(Share()), .Receiver = _user, .Popup = true, .OnFinished = close});
  });
  BindPress(*_whisper, [this] {
    Signal::Dispatch(Signals::StartWhisper{_user});
    Close();
  });
  BindPress(*_reactionsTip, [this, close] {
    ExecuteCommand(RouteToTipSelection{
        .Mode = TipSelectionMode::VW, .Receiver = _user, .OnTipSent = [close](auto&, auto&) { close(); }});
  });
  BindPress(*_reactionsGift, [this] { ScheduleCommand(RouteToGiftPicker{_user->Id}); });
  BindPress(*_more, [this] {
    // The room goes along just for a card opened in the world; otherwise the options get an empty
    // handle, even if a room is open.
    ExecuteCommand(ShowUserOptions{
        .User = _user, .Room = Engine::Handle<Room>(_isInVw ? Room::Current() : nullptr), .Origin = _more.Get()});
  });
}

void UIMiniProfile::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::OpenReport>([this](auto&) { Close(); });
  ListenWhileDisplayed<Signals::CloseMiniProfileRequest>([this](auto&) { Close(); });
  ListenWhileDisplayed<Signals::RoomChannelsUpdated>([this](auto&) { ShowVoiceActions(); });
  ListenWhileDisplayed<Signals::UserUpdated>([this](auto& update) {
    // The signal comes for other users as well.
    if (update.User != _user) return;
    ShowWhetherBlocked();
    ShowVoiceActions();
  });
  // What follows concerns somebody standing in the room: the tile under them is lit, and their
  // leaving is watched.
  if (!_isInVw) return;
  WhileDisplayed(LightTileOf(*_user));
  ListenWhileDisplayed<Signals::PlayerLeftRoom>([this](auto& signal) {  // a whisper wouldn't reach them any more
    // The whole card is set up anew as outside the world: the message button takes the place of
    // the whisper, and reactions and voice buttons go. The modal flag makes OpenProfile still
    // route to the profile instead of pushing it onto the current stack.
    if (signal.Player->User() == _user) SetUp({.User = _user, .IsInVw = false, .ForceModalProfile = true});
  });
}

void UIMiniProfile::SetUp(const OpenMiniProfile& options) {
  _user = options.User;
  _isInVw = options.IsInVw;
  _forceProfileInModal = options.ForceModalProfile;
  // May run a second time on the same card, so it sets each element again whatever it showed
  // before.
  LoadFigure(*_portrait, _user, UserFigure::Standing);
  ShowNames();
  // Three cases follow from these two: nobody signed in sees no actions, oneself just the link to
  // the profile, and another person gets the rest.
  const bool hasLocalUser = User::Local() != nullptr, isOther = hasLocalUser && !_user->IsLocal();
  const auto* room = Room::Current();  // who only watches whispers to nobody, and nobody to them
  // With a room, both sides need a player in it. Without one at hand, the world flag alone
  // decides.
  const bool canWhisper = _isInVw && (!room || (room->LocalPlayer() && TryGetPlayer(*_user)));
  // Message and whisper exclude each other: for another person exactly one is displayed.
  _message->SetDisplay(isOther && !canWhisper);
  // Stays off until Show has the profile, as joining and the bio stay hidden until then.
  _message->SetEnabled(false);
  _whisper->SetDisplay(isOther && canWhisper);
  _reactionsMainContainer->SetDisplay(isOther && _isInVw);
  _profile->SetDisplay(hasLocalUser);
  _more->SetDisplay(isOther);
  _join->SetDisplay(false);
  _bio->SetDisplay(false);
  ShowWhetherBlocked();
  ShowVoiceActions();
  // Comes last, so that the loaded profile isn't overwritten by the defaults above.
  LoadWhileThere(*this, "UIMiniProfile.Load", [this]() -> Task<> {
    Show(co_await Module::Get<IUserManager>().GetMiniProfileAsync(_user->Id));
  });
}

void UIMiniProfile::ShowNames() {
  // Until the profile tells whether the subscription may be seen, the badge is treated as hidden.
  // Showing it first and taking it away afterwards would give it away.
  const bool hidesBadge = !_miniProfile || _miniProfile->HideSubscriptionStatus;
  SetNameWithBadgeText(*_displayName, _user->ShownName(), ProfileNameBadgeOf(*_user, hidesBadge));
  _username->SetPrelocalizedText(_user->Handle());
}

void UIMiniProfile::Show(Ref<const MiniProfile> profile) {
  // The card may have been closed while the profile was loading.
  if (IsDisposed()) return;
  _miniProfile = std::move(profile);
  ShowNames();
  // A bio of nothing but spaces counts as empty and takes no room.
  const std::string bio(Trim(_miniProfile->Bio));
  _bio->SetDisplay(!bio.empty());
  _bio->SetSocialEmojiText(bio, {.isByAdmin = _user->IsAdmin()});
  if (!_user->IsLocal()) _bio->EnableTranslation(_miniProfile->BioLanguage);
  _message->SetEnabled(true);
  EnableInClassList("mini-profile__online", _user->IsActive());
  const auto& address = _miniProfile->UserStatus.ActiveRoomAddress;
  // Tags in a room's name would otherwise format the label.
  if (address) _roomLabel->SetText(Strings::in_room, RichTextUtils::RemoveAllTags(address->Name));
  else _roomLabel->SetText(Strings::online);
  // Somebody with no room who isn't active gets the online text too, but it isn't seen, because
  // the line around it is hidden here.
  _roomLabel->Parent()->SetDisplay(address || _user->IsActive());
  auto* room = Room::Current();
  // Needs a room to compare with: who is in none themselves isn't offered to join from here. The
  // same room doesn't count as elsewhere, nor does an address that is a code name.
  const bool isElsewhere =
      address && !address->IsCodeName() && room && room->Info() && !address->IsSameRoom(room->Info()->Address);
  _join->SetDisplay(isElsewhere && User::Local() && !_user->IsLocal() && !_isInVw);
}

void UIMiniProfile::Close() { ClosePopupOrNavigateBack(*this); }

void UIMiniProfile::OpenProfile(UserProfileMode mode) {
  // Closing may drop the last reference to the card, whose fields are still read below.
  const auto self = Share();
  // Closed before the profile opens: closing may navigate back, and that must concern this card
  // and not the new page.
  Close();
  if (_isInVw) Signal::Dispatch(Signals::RoomInfoDismissRequested());
  if (_isInVw || _forceProfileInModal) {
    ExecuteCommand(RouteToUserProfile{.User = _user, .OpenProfileTab = true, .Mode = mode});
  } else {
    ExecuteCommand(PushUserProfileToCurrentNavigationStack{_user, mode});
  }
}

// Nothing reaches those whom the user has blocked.
void UIMiniProfile::ShowWhetherBlocked() {
  for (VisualElement* each : {&*_whisper, &*_reactionsTip, &*_reactionsGift}) each->SetEnabled(!_user->IsBlocked);
}

// What can be done about them in the voice channel of the room.
void UIMiniProfile::ShowVoiceActions() {
  // Built from nothing each time, so a button can't outlast the permission it stood for. Whatever
  // must survive a rebuild belongs in a field of the card, like _isAsked.
  ClearAndDisposeChildren(*_voiceActions);
  auto* channels = Module::TryGet<IRoomChannelManager>();
  const auto channel = channels && _isInVw ? channels->ActiveChannel() : nullptr;
  const bool isVoice = channel && channel->IsVoiceChannel();
  _voiceActions->SetDisplay(isVoice);
  if (!isVoice) return;
  // References here, but the handlers below capture by value and so hold their own copies of both
  // strings, which they need after this method has returned.
  const auto &id = _user->Id, &where = channel->Id;
  auto add = [this](bool isOffered, LocalizedString title, std::function<void()> action, bool isEnabled = true) {
    // What isn't allowed gets no button at all; isEnabled is for what is allowed but has to wait.
    if (!isOffered) return;
    auto button = Engine::Make<UIButton>(title);
    BindPress(*button, std::move(action));
    button->SetEnabled(isEnabled);
    _voiceActions->Add(button);
  };
  // The buttons follow when the channel has changed.
  auto ask = [=, this](Task<> (IRoomChannelManager::*request)(std::string, std::string)) {
    // Takes the method to call as a pointer, so that requests with the same two arguments share
    // one handler. The outer function makes the handler, the inner one runs at the press.
    return [=, this] { RunAsync([=](Ref<AsyncContext>) { return (channels->*request)(id, where); }); };
  };
  using Channels = IRoomChannelManager;
  add(channels->CanInviteUserToPrivateVoiceChannel(id, where), Strings::invite_to_voice,
      ask(&Channels::InviteUserToPrivateVoiceChannel));
  add(channels->CanRemoveUserFromPrivateVoiceChannel(id, where), Strings::remove_from_voice,
      ask(&Channels::RemoveUserFromPrivateVoiceChannel));
  auto askToSpeak = [=, this] {  // they have to agree: for a while nobody asks again
    RunAsync([=, this](Ref<AsyncContext>) -> Task<> {
      co_await channels->InviteUserToSpeakInLiveBroadcast(id, where);
      // The answer may come after the card has closed, and then there is no button left to update.
      if (IsDisposed()) co_return;
      // Set after the request went through, so one that throws leaves the button usable. The
      // rebuild below shows it disabled, and another after the delay enables it again.
      _isAsked = true;
      Schedule([this] {
        _isAsked = false;
        ShowVoiceActions();
      }, {.delay = 10}).Keep();
      ShowVoiceActions();
    });
  };
  add(channels->CanInviteUserToSpeak(id, where), Strings::invite_to_voice, askToSpeak, !_isAsked);
  add(channels->CanRevokeSpeakerPrivileges(id, where), Strings::remove_from_voice,
      ask(&Channels::RevokeSpeakerPrivilegesInLiveBroadcast));
  // Read once, so the title and the action of the button agree: one that says unmute passes false
  // to SilenceUser, whatever has changed since.
  const bool isSilenced = channels->IsUserSilenced(id);
  // Blocked users get no such button, even if silencing them were permitted.
  add(channels->CanSilenceUser(id) && !channels->IsUserBlocked(id),
      isSilenced ? Strings::unmute_speaker : Strings::mute_speaker, [=, this] {
        channels->SilenceUser(_user, !isSilenced);
        if (isSilenced) ScheduleCommand(ShowUserUnmutedToast{_user->Name});
        else ScheduleCommand(ShowUserMutedToast{_user->Name});
        Close();
      });
}

void UIMiniProfile::JoinTheirRoom() {
  // Before the profile has loaded, it isn't known where they are, and a press does nothing.
  if (_miniProfile) GoWhereTheyAre(_miniProfile->UserStatus);
}

void GoWhereTheyAre(const UserStatus& status) {
  const auto& address = status.ActiveRoomAddress;
  if (!address) return;
  // Already there, one is just brought back to the view of the world; no join request is sent.
  if (IsInRoom(*address)) ScheduleCommand(ShowVirtualWorld());
  else Signal::Dispatch(Signals::JoinRoomRequest{address});
}

}  // namespace Vaziza::UI
