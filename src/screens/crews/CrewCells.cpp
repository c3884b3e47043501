/*
 * Fills the cells that show a crew's people, its rooms, and the crews in a list. Each fill method
 * writes texts, pictures and visibility from the record it is given, then binds the press with
 * that record's data in the handler. A tap on a person goes through LeadToProfile and a tap on a
 * room through Enter, while a crew cell and the buttons of a pending cell run functions that the
 * caller passes in. Where something may be shown or not, both outcomes are set, so a cell can be
 * filled again with other data.
 */
#include "screens/crews/CrewCells.h"

#include "commands/Main.h"
#include "l10n/strings/screens/crews.h"
#include "rooms/directory/WorldInfo.h"
#include "screens/crews/CrewRanks.h"
#include "screens/places/directory/DirectoryHelper.h"
#include "screens/places/room/UIRoomSettings.h"
#include "social/User.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/images/UserImages.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UICrewMemberThumbnailCell, UIRecyclableCell)
VIEW_CLASS(UICrewRoomCell, UIRecyclableCell)
VIEW_CLASS(UICrewMemberListCell, UIRecyclableCell)
VIEW_CLASS(UICrewPendingCell, UIRecyclableCell)
VIEW_CLASS(UICrewListCell, UIRecyclableCell)

// --- People

static void LeadToProfile(Engine::VisualElement& cell, const Ref<User>& user, PressEffect effect) {
  // The handler holds its own reference to the user, so it does not depend on the member record
  // still being there when the tap comes.
  BindPress(cell, [user] { ScheduleCommand(PushUserProfileToCurrentNavigationStack{user}); }, {.effect = effect});
}

void UICrewMemberThumbnailCell::BindUser(const CrewMember& member) {
  _thumbnail->Load(member.User);
  _nameLabel->SetEmojiPrelocalizedText(member.User->ShownName());
  _seniorIcon->SetDisplay(member.Rank > CrewRank::Member);
  _tile->EnableInClassList("tile--free", !member.User->IsLocal());
  LeadToProfile(*this, member.User, PressEffect::Press);
}

void UICrewMemberListCell::Bind() {
  // OnMorePress is read when the button is pressed, not when it is bound. It can therefore be set
  // or replaced afterwards, and once ForgetCallbacks has cleared it a press does nothing.
  BindPress(*_moreButton, [this] {
    if (OnMorePress) OnMorePress();
  });
}

void UICrewMemberListCell::BindUser(const CrewMember& member, bool hasActions) {
  const auto& user = *member.User;
  _thumbnail->Load(member.User);
  _nameLabel->SetEmojiPrelocalizedText(user.ShownName());
  _seniorIcon->SetDisplay(member.Rank > CrewRank::Member);
  auto description = NameOf(member.Rank);
  // The time since somebody was last active follows the rank only if they are away and do not hide
  // their status. Otherwise the line holds the rank alone.
  if (!user.IsActive() && !user.HideOnlineStatus) {
    description += " – " + Strings::active_amount_of_time_ago.Format(LocalizedValue::TimeAgo(user.LastActive));
  }
  _descriptionLabel->SetPrelocalizedText(description);
  _moreButton->SetDisplay(hasActions && !user.IsLocal());
  LeadToProfile(*this, member.User, PressEffect::Highlight);
}

void UICrewMemberListCell::ForgetCallbacks() {
  UIRecyclableCell::ForgetCallbacks();
  OnMorePress = nullptr;
}

void UICrewPendingCell::BindUser(const Ref<User>& user, std::function<void()> cancel, std::function<void()> accept) {
  _thumbnail->Load(user);
  _nameLabel->SetEmojiPrelocalizedText(user->ShownName());
  // This has to be asked before accept is moved from in the next line. Without an accept function,
  // which is the default, only the cancel button is left.
  _acceptButton->SetDisplay(accept != nullptr);
  BindPress(*_acceptButton, std::move(accept));
  BindPress(*_cancelButton, std::move(cancel));
  LeadToProfile(*this, user, PressEffect::Highlight);
}

// --- Rooms

static void Enter(const Ref<ILocationInfo>& place) {
  const auto world = std::dynamic_pointer_cast<WorldInfo>(place);
  // The cast gives null for a place that is not a WorldInfo. Such places, and worlds without an
  // OwnedRoom, are opened as ordinary locations.
  if (world && world->OwnedRoom) DirectoryHelper::EnterOwnedRoom(world);
  else DirectoryHelper::OpenLocation(place);
}

void UICrewRoomCell::Show(const Ref<ILocationInfo>& place) {
  // ShowNew sets the same two elements the other way round, so one cell can change between a room
  // and the place for a new one.
  _new->SetDisplay(false);
  _image->SetDisplay(true);
  if (const auto url = place->LocationThumbnailUrl(); url.empty()) _image->SetAddressable("DefaultRoomIcon");
  else _image->Load(url, {.resizeMode = ImageResizeMode::ScaleToFill});
  _name->SetEmojiPrelocalizedText(place->Name);
  BindPress(*this, [place] { Enter(place); }, {.onLongPress = [place] { DirectoryHelper::OpenLocationSlideup(place); }});
}

void UICrewRoomCell::ShowNew(const Ref<const Crew>& crew) {
  _new->SetDisplay(true);
  _image->SetDisplay(false);
  _name->SetText(Strings::create_a_room);
  BindPress(*this, [crew] { ScheduleCommand(UICreateRoom::Instantiate(crew)->OpenCommand()); });
}

// --- Crews

void UICrewListCell::BindCrew(const CrewProfile& profile, const std::function<void()>& open) {
  const auto& crew = *profile.Crew;
  LoadCrewFlag(*_logo, profile.Crew);
  _crewNameLabel->SetEmojiPrelocalizedText(crew.Name);
  _populationLabel->SetText(Strings::num_out_of, crew.MembersCount, crew.MaxMembers);
  _logoOverlay->SetDisplay(!crew.IsPublic);
  const bool hasAsked = profile.Rank == CrewRank::Requested;
  _requestedLabel->SetDisplay(hasAsked);
  // Joining is offered below the rank Requested and while there is room: 50 of 50 members hides
  // the button, but a MaxMembers of 0 means no limit to IsFull, so it stays.
  _joinButton->SetDisplay(profile.Rank < CrewRank::Requested && !IsFull(crew));
  _joinButton->EnableInClassList("button-primary-25", crew.IsPublic);
  _buttonLabel->SetText(crew.IsPublic ? Strings::join : Strings::request);
  // The button and the cell around it do the same, so open is used twice and must not be moved
  // here.
  BindPress(*_joinButton, open);
  BindPress(*this, open, {.effect = PressEffect::Highlight});
}

}  // namespace Vaziza::UI
