/*
 * Fills the upper part of a profile from a user, who is known at once, and a profile, which may
 * come later. Show can therefore run first without a profile and again with it; until then a
 * skeleton stands in, the counts are dashes and the facts are hidden. It passes on to separate
 * steps for counts, status, facts and the email banner, which read the stored _user and _profile.
 * Presses are bound once and look at these fields when they happen, so they follow a change of
 * user. A deactivated profile is treated much like an unknown one.
 */
#include "screens/profile/UIProfileDetails.h"

#include "analytics/RoomVisits.h"
#include "commands/Account.h"
#include "commands/People.h"
#include "commands/Toasts.h"
#include "core/RichText.h"
#include "core/signals/AppSignals.h"
#include "core/signals/RoomSignals.h"
#include "device/Screen.h"
#include "engine/device/Plugins.h"
#include "items/GameItem.h"
#include "l10n/LocalizationManager.h"
#include "l10n/NumberText.h"
#include "l10n/strings/screens/profile.h"
#include "rooms/CurrentRoom.h"
#include "rooms/RoomAddress.h"
#include "screens/people/FollowingPage.h"
#include "screens/people/UIMiniProfile.h"
#include "screens/people/UIUserFollowButton.h"
#include "screens/people/UIUserList.h"
#include "screens/people/UsersProvider.h"
#include "screens/settings/AccountSettings.h"
#include "screens/start/ProfileRegistration.h"
#include "social/Crew.h"
#include "social/CrewRecords.h"
#include "social/ICrewManager.h"
#include "social/ILocalUser.h"
#include "social/IUserAccountStatusManager.h"
#include "social/RegistrationStatus.h"
#include "social/UserProfile.h"
#include "ui/LoadWhileThere.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/ItemImages.h"
#include "ui/images/UserImages.h"
#include "ui/pages/UINavigationController.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/popups/UIHint.h"
#include "ui/texts/UIExpandableText.h"
#include "ui/texts/UILabel.h"
#include "ui/texts/UserLabels.h"

namespace Vaziza::UI {

VIEW_CLASS(UIProfileDetails, UIView)

// Of the local user the session knows it first.
static Ref<const Crew> CrewOf(const User& user, const UserProfile& profile) {
  // A local user whose session has no crew still gets the one in the profile. Of others, the
  // profile alone counts.
  return user.IsLocal() && user.Crew ? user.Crew : profile.Crew;
}

void UIProfileDetails::Bind() {
  BindPress(*_friendsStat, [this] {
    // The list is passed as a function that makes it, so none is created when OpenList refuses.
    // The same goes for the other two counts.
    OpenList([this] { return UIUserList::Instantiate(Strings::friends, UsersProvider::Friends(_user)); });
  });
  BindPress(*_followersStat, [this] {
    OpenList([this] { return UIUserList::Instantiate(Strings::followers, UsersProvider::Followers(_user)); });
  });
  BindPress(*_followingStat, [this] { OpenList([this] { return MakeFollowingPage(_user); }); });
  // How large the words can be depends on the width they get, and that is known only after layout.
  // So they are fitted at each change of geometry and not in Show.
  _counts->RegisterCallback<Engine::GeometryChangedEvent>([this] { FitCounts(); }).Keep();
  BindPress(*_crewButton, [this] { ScheduleCommand(RouteToCrewProfile{CrewOf(*_user, *_profile)}); });
  BindPress(*_crewJoin, [] { ScheduleCommand(RouteToJoinCrew()); });
  BindPress(*_crewInvite, [this] {
    // The task holds the user it was started for, so showing somebody else meanwhile does not
    // redirect the invitation. The toast follows the wait: if sending throws, it is not reached.
    RunAsync([user = _user](Ref<AsyncContext>) -> Task<> {
      co_await Module::Get<ICrewManager>().SendCrewInvite(user->Id);
      ScheduleCommand(ShowConfirmationToast{Strings::invitation_sent});
    });
  });
  BindPress(*_roomContainer, [this] {
    if (_profile) GoWhereTheyAre(_profile->UserStatus);
  });
  BindPress(*_editAvatar, [this] {
    if (OnEditAvatar) OnEditAvatar();
  });
  BindPress(*_editProfile, [this] {
    if (OnEditProfile) OnEditProfile();
  });
  BindPress(*_message, [this] {
    ExecuteCommand(OpenConversation{.View = std::static_pointer_cast<UIView>(Share()), .Receiver = _user});
  });
  BindPress(*_verifyEmailBanner, [] { ScheduleCommand(RouteToEmailSettings()); });
  _verifyAgeHint->SetLink(Strings::verify_age, [] { ScheduleCommand(RouteToVerifyAgeAlert()); });
  // Stays hidden until ShowAgeHint has an answer, so that it does not flash up for those who need
  // not verify.
  _verifyAgeHint->SetDisplay(false);
}

void UIProfileDetails::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::UserAccountStatusUpdated>([this](auto&) { ShowAgeHint(); });
  ListenWhileDisplayed<Signals::UserUpdated>([this](auto& signal) {
    // The signal is sent for other users as well. Of this one only the badge is brought up to
    // date; the rest waits for the next Show.
    if (signal.User == _user) _ageVerifiedBadge->SetDisplay(_user->IsAgeVerifiedAbove18);
  });
  ShowAgeHint();
  // The view can be displayed before the first Show, and ShowEmailBanner needs a user.
  if (_user) ShowEmailBanner();  // the account may have been secured meanwhile
}

// Both fields are stored before anything else because the steps called below take no arguments and
// read them. The profile may be none, the user may not.
void UIProfileDetails::Show(const Ref<User>& user, Ref<const UserProfile> profile) {
  _user = user;
  _profile = std::move(profile);
  const bool isLocal = _user->IsLocal(), isGone = _profile && _profile->IsDeactivated;
  // Without a profile it is not known whether the user hides the subscription, so the badge is
  // held back until it is.
  const bool hidesBadge = !_profile || _profile->HideSubscriptionStatus;
  SetNameWithBadgeText(*_displayNameLabel, _user->ShownName(), ProfileNameBadgeOf(*_user, hidesBadge));
  constexpr size_t Long = 12;  // characters that have room in large letters
  // A name of 12 stays large, one of 13 gets the class. The count is in UTF-16 units, so most
  // emoji take two or more.
  EnableInClassList("profile-details--long", Utf16Length(_user->ShownName()) > Long);
  _nameLabel->SetPrelocalizedText(_user->Handle());
  _streamerBadge->SetDisplay(_profile && _profile->IsStreamer());
  _ageVerifiedBadge->SetDisplay(_user->IsAgeVerifiedAbove18);

  _skeleton->SetDisplay(!_profile);
  if (_profile) _animator.StopAnimation();
  else _animator.StartAnimationOnAnimatable({_skeleton.Get()});
  // The row needs a profile, as the follow button is bound to the status in it.
  _remoteUserButtons->SetDisplay(!isLocal && _profile);
  _follow->SetDisplay(!isGone);
  _message->SetDisplay(!isGone);
  // For a deactivated user the row stays, but this replaces both buttons in it. It is disabled
  // because it only informs.
  _userNotFound->SetDisplay(isGone);
  _userNotFound->SetEnabled(false);
  if (_profile && !isLocal && !isGone) _follow->BindUserStatus(_profile->UserStatus, fbs::feed::ScreenContext::None);
  ShowCounts();
  ShowStatus();
  ShowFacts();
  ShowEmailBanner();
}

void UIProfileDetails::SetExpanded(bool isExpanded) { EnableInClassList("profile-details--expanded", isExpanded); }

void UIProfileDetails::ShowCounts() {
  const bool isKnown = _profile && !_profile->IsDeactivated;
  // The pointer to a member says which count to read, so one function serves all three. A count of
  // zero is shown as a number; dashes mean only that it is not known. Disabling the stat then also
  // keeps its list from being opened.
  auto show = [&](Engine::VisualElement& stat, UILabel& label, int32_t UserProfile::*count) {
    label.SetPrelocalizedText(isKnown ? Abbreviate(_profile.get()->*count) : "---");
    stat.SetEnabled(isKnown);
  };
  show(*_friendsStat, *_friendCountLabel, &UserProfile::FriendCount);
  show(*_followersStat, *_followerCountLabel, &UserProfile::FollowerCount);
  show(*_followingStat, *_followingCountLabel, &UserProfile::FollowingCount);
}

// Side by side, words are as large as the longest can be. Where nobody could read them, they stand below each other.
void UIProfileDetails::FitCounts() {
  constexpr float largest = 14, readable = 11, smallest = 8, gap = 6;
  const std::array words{_friendsLabel.Get(), _followersLabel.Get(), _followingLabel.Get()};
  float widest = 0, all = 0;
  for (auto& word : words) {
    // Each pass measures at the largest size. Measured at the size of the pass before, words once
    // shrunk could never grow again.
    word->Style().SetFontSize(largest);
    // Rounded up, so that the sum is not a fraction too small and the words do not overflow.
    const float width = std::ceil(word->MeasureText(word->RenderedText()).x);
    widest = std::max(widest, width);
    all += width;
  }
  // Standing, each takes what it needs; lying, they have columns.
  const float scale = Screen::IsLandscape() ? (_friendsStat->Layout().width - gap) / widest
                                            : (_counts->Layout().width - gap * float(words.size())) / all;
  // Upright, with words of 100, 120 and 130 at size 14 and a row of 330: (330 - 18) / 350 is 0.89,
  // times 14 is 12.48, so size 12. In a row of 258 it is 240 / 350, which gives 9; that is below
  // readable, and the words become a list. Rounding down keeps them within the row.
  const float size = std::clamp(std::floor(largest * scale), smallest, largest);
  // In landscape there is no list, so there the words may shrink down to the smallest size.
  const bool isList = size < readable && !Screen::IsLandscape();
  EnableInClassList("profile-details--list", isList);
  // Below each other the words have room, so the list uses fixed sizes, 12 here and 16 for the
  // counts, whatever was measured.
  for (auto& word : words) word->Style().SetFontSize(isList ? 12 : size);
  for (auto& count : {_friendCountLabel.Get(), _followerCountLabel.Get(), _followingCountLabel.Get()}) {
    count->SetAutoSizingFontSize(isList ? 0 : 20);
    if (isList) count->Style().SetFontSize(16);
  }
}

void UIProfileDetails::ShowStatus() {
  // Hiding the online status applies to the local user's own page as well. The labels are filled
  // in any case, but the container stays invisible.
  const bool isKnown = _profile && !_profile->IsDeactivated && !_user->HideOnlineStatus;
  const bool isActive = _user->IsActive();
  const auto address = _profile ? _profile->UserStatus.ActiveRoomAddress : nullptr;
  _roomContainer->SetVisible(isKnown);
  _activeNow->SetDisplay(isActive);
  _lastActive->SetDisplay(!isActive);
  _lastActive->SetText(Strings::active_amount_of_time_ago, LocalizedValue::TimeAgo(_user->LastActive));
  _roomName->SetDisplay(isActive);
  // Names of rooms may contain rich text tags, which would otherwise act on this label. Somebody
  // active without a known room is just online.
  if (address) _roomName->SetText(Strings::in_room, RichTextUtils::RemoveAllTags(address->Name));
  else _roomName->SetText(Strings::online);
  // Without an address there is no room to go to, even if the user is active.
  _roomContainer->Q({}, "profile-details__go")->SetDisplay(isActive && address);
}

void UIProfileDetails::ShowFacts() {
  const bool isKnown = _profile && !_profile->IsDeactivated;
  _facts->SetDisplay(isKnown);
  // A bio of nothing but spaces is empty after trimming and takes no room.
  const std::string bio(isKnown ? Trim(_profile->Bio) : "");
  _bio->SetDisplay(!bio.empty());
  // Facts and bio are already hidden at this point. Everything below may use the profile without
  // asking again.
  if (!isKnown) return;
  _bio->SetSocialEmojiText(bio, {.isByAdmin = _user->IsAdmin()});
  if (!_user->IsLocal()) _bio->EnableTranslation(_profile->BioLanguage);

  const auto crew = CrewOf(*_user, *_profile);
  // At most one of the three crew buttons shows: the crew if there is one, otherwise joining for
  // the local user, or inviting for others if one's own rank allows it.
  _crewButton->SetDisplay(crew != nullptr);
  _crewJoin->SetDisplay(!crew && _user->IsLocal());
  const auto& self = User::Local();
  // There may be no local user or no crew manager yet, and then nobody can be invited.
  const bool canInvite = self && CanInvite(self->CrewRank) && Module::TryGet<ICrewManager>();
  _crewInvite->SetDisplay(!crew && !_user->IsLocal() && canInvite);
  _crewNameLabel->SetEmojiPrelocalizedText(crew ? RichTextUtils::RemoveAllTags(crew->Name) : "");
  _crewFlag->SetDisplay(crew && crew->Flag);
  if (crew && crew->Flag) LoadCrewFlag(*_crewFlag, crew);
  else _crewFlag->Unload();

  using Localization::LocalizationManager;
  const auto country = LocalizationManager::TryGetCountryName(_profile->CountryCode);
  _countryContainer->SetDisplay(country && !_profile->HideCountry);
  if (country) {
    _countryName->SetPrelocalizedText(*country);
    _countryFlag->Load(LocalizationManager::GetCountryFlag(_profile->CountryCode));
  }
  _joined->Parent()->SetDisplay(_profile->JoinedAt != Clock::Utc());  // not every server says it
  _joined->SetText(Strings::joined_in_month, LocalizedValue::MonthAndYear(_profile->JoinedAt));

  // Show runs more than once for the same view, and without clearing the links would pile up.
  ClearAndDisposeChildren(*_socialLinksContainer);
  for (auto& link : _profile->SocialLinks) {
    if (link.Value.empty() || link.DisplayName().empty()) continue;
    auto fact = Engine::Make<VisualElement>();
    fact->AddToClassList("fact");
    auto icon = Engine::Make<VisualElement>();
    icon->AddToClassList("icon");
    icon->AddToClassList(link.TinyIconClass());
    fact->Add(icon);
    fact->Add(UILabel::PreLocalized(std::string(link.DisplayName())));
    BindPress(*fact, [this, link] { OpenLink(link); });
    _socialLinksContainer->Add(fact);
  }
}

// Also decides about the local user's edit buttons, as these give way to the prompt to secure the
// account. The status stays none for others, before the profile has come and without an account,
// and then both banners are hidden.
void UIProfileDetails::ShowEmailBanner() {
  auto* account = Module::TryGet<ILocalUser>();
  const auto status = account && _user->IsLocal() && _profile ? account->RegistrationStatus() : nullptr;
  const bool mayBeLost = status && status->PromptRegistration;  // that comes before all else
  _secureYourAccount->SetDisplay(mayBeLost);
  _localUserButtons->SetDisplay(_user->IsLocal() && _profile && !mayBeLost);
  // The order matters: status is tested before it is read. That the rewards are not empty is what
  // allows taking the first one below.
  const bool hasReward =
      status && IsEmailVerificationEnabled() && !status->IsEmailVerified && !status->VerifiedEmailRewards.empty();
  _verifyEmailBanner->SetDisplay(hasReward);
  if (!hasReward) return;
  const auto& reward = *status->VerifiedEmailRewards.front();
  LoadItemImage(*_verifiedEmailRewardImage, reward);
  _verifiedEmailRewardLabel->SetText(Strings::get_amount_of_rewards, Abbreviate(reward.Amount), reward.DisplayName());
}

void UIProfileDetails::ShowAgeHint() {
  auto* account = Module::TryGet<IUserAccountStatusManager>();
  if (!account) return;
  LoadWhileThere(*this, "UIProfileDetails.ShowAgeHint", [this, account]() -> Task<> {
    const auto status = co_await account->LoadStatusAsync();
    // The view may be gone by the time the status is there. No status counts as nothing to verify.
    if (!IsDisposed()) _verifyAgeHint->SetDisplay(status && status->VerifyAgeRequired);
  });
}

// Posts that are private hide who one's friends are, too.
bool UIProfileDetails::HidesNewsfeed() const {
  // Before the profile has come the answer is yes, so no list opens that it might turn out to
  // hide. The local user and admins see their way past the setting.
  return !_profile || (_profile->HideNewsfeed && !_user->IsLocal() && !User::Local()->IsAdmin());
}

void UIProfileDetails::OpenList(const std::function<Ref<UIView>()>& make) {
  auto* controller = UINavigationController::Get(this);
  // Outside a navigation controller, or if the lists are hidden, the press does nothing.
  if (controller && !HidesNewsfeed()) controller->Push(make());
}

void UIProfileDetails::OpenLink(const SocialLink& link) {
  if (link.Type == SocialLinkType::Discord) {  // has no page for each name
    Engine::Plugins::Current().clipboard->SetText(link.Value);
    const auto text = Strings::social_link_username_copied_to_clipboard.Format(
        link.DisplayName(), RichTextUtils::RemoveAllTags(link.Value));
    return ScheduleCommand(ShowIconTextToast{text, link.IconClass()});
  }
  // Every other link leads out of the app, so it opens only after the user has agreed.
  UIGenericMenu::Open({.Title = Strings::proceed_with_caution,
                       .Icon = UIGenericMenu::IconType::Alert,
                       .Content = Engine::Make<UILabel>(Strings::visiting_external_link_warning),
                       .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary,
                                    .Text = Strings::_continue,
                                    .Callback =
                                        [link] {
                                          Signal::Dispatch(Analytics::SocialLinkOpened{link.Type});
                                          // A link may have no page to open. The choice to
                                          // continue is recorded all the same.
                                          if (auto page = link.RouteCommand()) ExecuteCommand(*page);
                                        }},
                                   UIGenericMenu::Button::Cancel()}});
}

void UIProfileDetails::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  // Bind tests both before calling them, so a press after this does nothing.
  OnEditAvatar = OnEditProfile = nullptr;
}

}  // namespace Vaziza::UI
