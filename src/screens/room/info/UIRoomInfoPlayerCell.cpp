/*
 * Draws one person of the room list, with their boosts and their part in the voice channel. Show
 * fills the cell from a row, PrepareForReuse empties it for the next one, and between the two the
 * speaker signal moves the voice indicator. Voice() gathers what the icons and their toasts need
 * and may be called only when the row has a Member.
 */
#include "screens/room/info/UIRoomInfoPlayerCell.h"

#include "commands/Toasts.h"
#include "core/signals/RoomSignals.h"
#include "core/signals/VoiceSignals.h"
#include "rooms/CurrentRoom.h"
#include "rooms/IRoomInfoProvider.h"
#include "rooms/RoomBoost.h"
#include "rooms/RoomInfoPlayerIcons.h"
#include "rooms/voice/IRoomChannelManager.h"
#include "rooms/voice/VoiceManager.h"
#include "social/User.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/images/UIVoiceIndicator.h"
#include "ui/texts/UILabel.h"
#include "ui/texts/UserLabels.h"
#include "world/IPlayer.h"
#include "world/IRoom.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoomInfoPlayerCell, UIRecyclableCell)

void UIRoomInfoPlayerCell::Bind() {
  BindPress(*this, [this] {
    // The row can be empty after PrepareForReuse, or the player gone while the row is still shown.
    if (_row.User && TryGetPlayer(*_row.User)) Signal::Dispatch(Signals::RoomUserClicked{_row.User});
  }, {.effect = PressEffect::Highlight});
  _thumbnail->SetUserClickListener([this](auto&) { OnThumbnailPress(); });
  BindPress(*_deafenIcon, [this] { ScheduleCommand(ShowDeafenedIconDescriptionToast{Voice().Tint()}); });
  BindPress(*_mutedIcon, [this] {
    const auto voice = Voice();
    ScheduleCommand(ShowMicIconDescriptionToast{voice.MicrophoneIcon(), voice.Tint(), _row.User->Name, voice.IsLocal});
  });
}

void UIRoomInfoPlayerCell::OnDisplayBegin() {
  UIRecyclableCell::OnDisplayBegin();
  ListenWhileDisplayed<Signals::VoiceSpeakersUpdated>([this](auto& signal) {
    // Member is tested first, as Channel is filled together with it. Muted members and speakers in
    // other channels are ignored.
    if (!_row.Member || _row.Member->IsMuted || signal.Channel->ChannelId != _row.Channel->VoiceChannelId) return;
    const auto speaker = std::ranges::find(signal.Speakers, _row.User->Id, &SpeakingUser::Id);
    if (speaker != signal.Speakers.end()) _voiceIndicator->SetVolume(speaker->NormalizedVolume());
  });
}

void UIRoomInfoPlayerCell::Show(IRoomInfoProvider& provider, RoomInfoRow row) {
  _provider = &provider;
  _row = std::move(row);
  auto& user = *_row.User;
  _thumbnail->Load(_row.User, fbs::geometry::IsoDirection::FrontRight, true);
  SetNameWithBadgeText(*_name, user.Name, NameBadgeOf(user), true);
  uint32_t boosts = 0;
  // Only this user's boosts count: 1 and 10 of theirs make 11x, those of others add nothing.
  for (auto& boost : provider.Room()->Boosts()) boosts += boost->UserId == user.Id ? boost->Amount : 0;
  _roomBoostBadge->SetDisplay(boosts > 0);
  _roomBoostBadge->SetPrelocalizedText(LocalizedValue(boosts).Value + "x");
  ShowVoice();
}

PlayerVoice UIRoomInfoPlayerCell::Voice() const {
  auto& channels = Module::Get<IRoomChannelManager>();
  const auto active = channels.ActiveChannel();
  return {.User = *_row.Member,
          .IsLocal = _row.User->IsLocal(),
          .IsAway = !active || _row.Member->ChannelId != active->Id,
          .IsSilenced = channels.IsUserSilenced(_row.User->Id),
          .IsLive = active && active->IsLiveBroadcast(),
          .CanJoin = channels.CanUserJoinChannel(_row.User->Id, active ? active->Id : "")};
}

void UIRoomInfoPlayerCell::ShowVoice() {
  // No Member means no active channel here, which hides the icons and keeps Voice() from being
  // reached without one.
  const auto active = _row.Member ? Module::Get<IRoomChannelManager>().ActiveChannel() : nullptr;
  const bool hasVoices = active && active->IsVoiceChannel();
  _iconsContainer->SetDisplay(hasVoices);
  if (!hasVoices) return;
  const auto voice = Voice();
  // A recycled cell may still carry the tint class of the person before.
  _iconsContainer->ClearClassList();
  _iconsContainer->AddToClassList(UssClassName(voice.Tint()));
  using enum RoomInfoPlayerMicrophoneIcon;
  for (auto icon : {Disabled, Muted, Unmuted}) {
    _mutedIcon->EnableInClassList(UssClassName(icon), icon == voice.MicrophoneIcon());
  }
  // Away counts as both deafened and quiet. The muted icon and the voice indicator have exactly
  // opposite conditions, so one of them is shown and never both: a member who can speak but is
  // muted gets the icon.
  const bool isQuiet = _row.Member->IsMuted || voice.IsAway;
  _deafenIcon->SetDisplay(_row.Member->IsDeafened || voice.IsAway);
  _mutedIcon->SetDisplay(!voice.CanSpeak() || isQuiet);
  _voiceIndicator->SetDisplay(voice.CanSpeak() && !isQuiet);
}

void UIRoomInfoPlayerCell::PrepareForReuse() {
  UIRecyclableCell::PrepareForReuse();
  _thumbnail->Unload();
  _voiceIndicator->Reset();
  _row = {};
}

// The room shows where they are, the profile who they are.
void UIRoomInfoPlayerCell::OnThumbnailPress() {
  // User and provider are taken out first, because the dismissal may recycle this cell and empty
  // _row.
  const auto user = _row.User;
  auto* player = user ? TryGetPlayer(*user) : nullptr;
  if (!player) return;
  auto& provider = *_provider;
  provider.Room()->SidebarPlayerTapped(*player);
  Signal::Dispatch(Signals::RoomInfoDismissRequested());
  provider.OpenMiniProfile(user);
}

}  // namespace Vaziza::UI
