/*
 * Edits a copy of the user's profile settings and writes them back in one go. Instantiate fills
 * _original and _current with the same settings. The fields and rows write to _current and lead to
 * Update, the display name by way of its check, and Update refreshes the row texts and decides
 * whether saving is possible. Privacy rows and toggles push a page of their own to choose on. Save
 * puts _current over the stored settings, leaves the stored pose alone, announces the change and
 * goes back.
 */
#include "screens/profile/UIEditProfile.h"

#include <regex>

#include "analytics/AccountEvents.h"
#include "analytics/IAnalyticsManager.h"
#include "commands/Account.h"
#include "commands/Toasts.h"
#include "l10n/strings/screens/profile.h"
#include "screens/profile/UIProfileToggle.h"
#include "shop/IPremiumManager.h"
#include "social/IUserAccountStatusManager.h"
#include "social/NameValidators.h"
#include "social/UserProfile.h"
#include "ui/UISeparator.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UIOptionListPicker.h"
#include "ui/fields/UISettingElement.h"
#include "ui/fields/UITextFieldCounter.h"
#include "ui/images/UIImage.h"
#include "ui/images/UserImages.h"
#include "ui/pages/UINavigationController.h"
#include "ui/pages/UnsavedChanges.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIEditProfile, UINavigationView)

struct UIEditProfile::Toggle {
  LocalizedString Title, Header, Description, On, Off;
  // Names the member that the toggle reads and writes, so that one AddToggle can serve them all.
  bool ProfileSettings::*Setting;
  bool Hides;  // off means that the setting is true
};

namespace {

using fbs::user::PrivacySetting;

// The order here is the order of the link lines on the page.
constexpr SocialLinkType Networks[] = {SocialLinkType::Instagram, SocialLinkType::Discord, SocialLinkType::Snapchat,
                                       SocialLinkType::TikTok, SocialLinkType::Twitter};

std::string PrivacyText(PrivacySetting setting) {
  switch (setting) {
    case PrivacySetting::Everyone: return Strings::everyone;
    case PrivacySetting::Friends: return Strings::friends;
    case PrivacySetting::Nobody: return Strings::hidden;
  }
  // Reached by a value that the switch doesn't name, which then shows as an empty text.
  return {};
}

// An empty name is fine, as it means no link. Otherwise 1 to 30 of the listed characters are
// allowed: "lamps" passes, "@lamps" and "my lamps" do not. The pattern is static, so it is built
// once and not on each keystroke.
bool IsLinkFine(const std::string& name) {
  static const std::regex fine("[a-zA-Z0-9_.-]{1,30}");
  return name.empty() || std::regex_match(name, fine);
}

}  // namespace

Ref<UIEditProfile> UIEditProfile::Instantiate(const UserProfile& profile) {
  auto page = UIView::Instantiate<UIEditProfile>();
  page->_original = page->_current = ProfileSettings::Of(profile);
  // Set without notifying, so that filling the field doesn't start a name check.
  page->_displayNameField->SetValueWithoutNotify(page->_current.DisplayName);
  page->_bio.Edit(page->_current.Bio);
  // AddLink takes its first text from _current, so the settings have to be in place by now.
  for (auto type : Networks) page->AddLink(type);
  // Both copies are still equal, so this leaves the save button disabled.
  page->Update();
  return page;
}

void UIEditProfile::Bind() {
  NavigationItem().SetTitle(Strings::edit_profile);
  NavigationItem().SetLeft(UINavigationController::MakeCloseButton([this] { GoBack(); }));
  NavigationItem().SetRight(_saveButton.Get());
  BindPress(*_saveButton, [this] { Save(); });
  LoadFigure(*_portrait, User::Local(), UserFigure::Leaning);

  _displayNameField->SetPlaceholderText(Strings::add_your_name_so_friends_can_find_you);
  _displayNameField
      ->RegisterCallback<Engine::StringChangeEvent>([this](auto& change) {
        // Trimmed before it is compared, so a space typed after the name is not a change.
        _current.DisplayName = std::string(Trim(change.newValue));
        _nameCheck.Update(_current.DisplayName);
        // While there is no verdict on the new text, the error about the old one is taken away.
        // ShowNameError also runs Update, which disables saving for a changed name until a verdict
        // comes.
        if (!_nameCheck.Answer()) ShowNameError("");
      })
      .Keep();
  _nameCheck.Request = [this](std::string name) { return CheckDisplayName(std::move(name)); };
  _nameCheck.OnAnswer = [this](const NameVerdict& verdict) {
    // Offline verdicts are left out, as they say nothing about the name. The count goes into the
    // events for saving and cancelling.
    if (!verdict.IsGood && !verdict.IsOffline) ++_rejectedNames;
    ShowNameError(verdict.IsGood ? "" : verdict.Text);
  };
  _nameCheck.IsPassing = [](const NameVerdict& verdict) { return verdict.IsOffline; };
  _displayNameError->SetDisplay(false);
  _bioTextField->SetPlaceholderText(Strings::bio);
  _bio.Attach(
      _bioTextField.Get(), *_bioTextFieldCounter,
      [this] {
        _current.Bio = _bio.Text();
        Update();
      },
      LongestBio);

  using S = ProfileSettings;
  AddPrivacy(Strings::online_status, Strings::online_status_explanation, &S::OnlinePrivacy);
  AddPrivacy(Strings::room_youre_in, Strings::room_youre_in_explanation, &S::RoomPrivacy);
  AddToggle({Strings::posts, Strings::private_posts, Strings::private_posts_explanation, Strings::_private,
             Strings::_public, &S::HideNewsfeed, false});
  AddToggle({Strings::wishlist, Strings::private_wishlist, Strings::allow_others_to_see_items_in_your_wishlist,
             Strings::_private, Strings::_public, &S::HideWishlist, false});
  // Worded the other way round from the two above: on means that the country is shown, while the
  // setting says that it is hidden. Hence the true at the end.
  AddToggle({Strings::country, Strings::show_my_country, Strings::show_my_country_explanation, Strings::show,
             Strings::hidden, &S::HideCountry, true});
  const auto* premium = Module::TryGet<IPremiumManager>();
  using enum fbs::shop::AnySubscriptionFeature;
  // The condition is the whole of "premium && premium->IsKnown()". As long as the manager is
  // absent or doesn't know the subscription yet, the flag on the local user decides.
  if (premium && premium->IsKnown() ? premium->HasFeature(SubscriptionBadge) : User::Local()->IsSubscriber) {
    AddToggle({Strings::lm_plus_badge, Strings::show_lm_plus_badge, Strings::lm_plus_description, Strings::show,
               Strings::hidden, &S::HideVazizaPlusBadge, true});
  }
  ShowAgeVerification();
}

void UIEditProfile::OnDispose() {
  UINavigationView::OnDispose();
  // The listener captures this, so it must not outlive the page.
  _accountStatus.Close();
  _bio.Dispose();
  _portrait->Unload();
}

// --- Lines

void UIEditProfile::AddRow(LocalizedString title, std::function<std::string()> value, std::function<void()> onPress) {
  auto row = Engine::Make<UISettingElement>();
  row->SetTitle(title);
  auto label = Engine::Make<UILabel>();
  label->AddToClassList("setting__value");
  row->Add(label);
  auto arrow = Engine::Make<VisualElement>();
  arrow->AddToClassList("icon-arrow");
  arrow->AddToClassList("setting__arrow");
  row->Add(arrow);
  BindPress(*row, std::move(onPress), {.effect = PressEffect::Highlight});
  _settings->Add(row);
  // The text is kept as a function and not as a string, so that Update can ask for it again after
  // a change. The label stays empty until then.
  _rows.push_back({label, std::move(value)});
}

void UIEditProfile::AddPrivacy(LocalizedString title, LocalizedString description,
                               PrivacySetting ProfileSettings::*setting) {
  AddRow(
      title, [this, setting] { return PrivacyText(_current.*setting); },
      [=, this] {
        std::vector<std::string> choices;
        // The place in the list doubles as the enum value: int() of the setting marks the present
        // choice, and PrivacySetting(index) turns the pressed one back. This holds as long as the
        // values run from 0 without gaps, in the order they are listed here.
        for (auto each : fbs::user::EnumValuesPrivacySetting()) choices.push_back(PrivacyText(each));
        NavigationController()->Push(UIOptionListPicker::Instantiate(title, description, int(_current.*setting),
                                                                     std::move(choices), [this, setting](int index) {
                                                                       _current.*setting = PrivacySetting(index);
                                                                       Update();
                                                                     }));
      });
}

// The lambdas copy the toggle, as callers pass a temporary that is gone once the row has been
// added.
void UIEditProfile::AddToggle(const Toggle& toggle) {
  // For HideCountry, Hides is true: a hidden country gives true != true, so the toggle is off and
  // the row shows the Off text. For HideNewsfeed, Hides is false and the toggle follows the
  // setting directly.
  auto isOn = [this, toggle] { return _current.*toggle.Setting != toggle.Hides; };
  AddRow(
      toggle.Title, [=] { return std::string(isOn() ? toggle.On : toggle.Off); },
      [=, this] {
        NavigationController()->Push(
            UIProfileToggle::Instantiate(toggle.Title, toggle.Header, toggle.Description, isOn(), [=, this](bool on) {
              // The same comparison backwards: turning on the country toggle stores true != true,
              // which is false, so the country is shown.
              _current.*toggle.Setting = on != toggle.Hides;
              Update();
            }));
      });
}

void UIEditProfile::AddLink(SocialLinkType type) {
  const auto network = std::string(SocialLink{.Type = type}.DisplayName());
  // Placed between lines: if _links starts empty, the five networks get four separators.
  if (_links->ChildCount() > 0) _links->Add(Engine::Make<UISeparator>());
  auto line = Engine::Make<VisualElement>();
  line->AddToClassList("edit-profile__link");
  auto field = Engine::Make<UITextField>();
  field->SetPlaceholderText(Strings::social_link_username.Format(network));
  field->SetValueWithoutNotify(_current.SocialLink(type));
  auto name = UILabel::PreLocalized(network);
  name->SetDisplay(!field->Value().empty());
  line->Add(field);
  line->Add(name);
  _links->Add(line);
  field
      ->RegisterCallback<Engine::StringChangeEvent>([this, type, line = line.get(), name = name.get()](auto& change) {
        const std::string link(Trim(change.newValue)), before(Trim(change.previousValue));
        const bool isFine = IsLinkFine(link);
        name->SetDisplay(!link.empty());
        line->EnableInClassList("edit-profile__link--invalid", !isFine);
        // Warns on the step from a fine name to a bad one and not on each key after it: "lamps" to
        // "lamps!" shows the message, "lamps!" to "lamps!!" doesn't.
        if (!isFine && IsLinkFine(before)) {
          UIGenericMenu::SoftError(Strings::invalid_social_link, Strings::invalid_social_link_description,
                                   Strings::invalid_social_link_confirm);
        }
        // A bad link is stored as well. Update then sees it and keeps saving disabled.
        _current.UpdateSocialLink({link, type});
        Update();
      })
      .Keep();
}

void UIEditProfile::ShowAgeVerification() {
  BindPress(*_verifyAge, [] { ScheduleCommand(RouteToVerifyAge()); }, {.effect = PressEffect::Highlight});
  auto* account = Module::TryGet<IUserAccountStatusManager>();
  // Without the manager the line keeps the visibility it has, and pressing it still works.
  if (!account) return;
  auto show = [this](const UserAccountStatus& status) { _verifyAge->Parent()->SetDisplay(!status.VerifyAgeCompleted); };
  // Listening starts before the status is loaded, so an update that arrives in between is not
  // missed.
  _accountStatus = Signal::AddListener<Signals::UserAccountStatusUpdated>([=](auto& signal) { show(signal.Status); });
  RunAsync(
      [=](Ref<AsyncContext>) -> Task<> {
        // A null status changes nothing about the line.
        if (const auto status = co_await account->LoadStatusAsync()) show(*status);
      },
      {.modal = false, .disable = false});
}

// --- Saving

void UIEditProfile::Update() {
  for (auto& row : _rows) row.Value->SetPrelocalizedText(row.Text());
  // What is there already is fine, whatever the rules are by now.
  const bool isNameFine =
      _current.DisplayName == _original.DisplayName || (_nameCheck.Answer() && _nameCheck.Answer()->IsGood);
  const bool areLinksFine = std::ranges::all_of(_current.SocialLinks, [this](const SocialLink& link) {
    return IsLinkFine(link.Value) || link.Value == _original.SocialLink(link.Type);
  });
  const bool isBioFine = _bio.Fits() || _current.Bio == _original.Bio;
  // All four conditions have to hold. If just the bio changes, the name equals the original and
  // passes without a verdict; a new name has to wait for a good one.
  _saveButton->SetEnabled(_current != _original && isNameFine && areLinksFine && isBioFine);
  // Takes the bare difference and not whether saving is possible, so edits that can't be saved yet
  // count as changes too.
  AskAboutChanges(*this, _current != _original, _saveButton.Get());
}

// Goes from the cheapest answer to the dearest. The original name is accepted without looking at
// the rules, a name that breaks the validator's rules is turned down at once, and JudgeDisplayName
// is awaited just for what is left.
Task<NameVerdict> UIEditProfile::CheckDisplayName(std::string name) {
  if (name == _original.DisplayName) co_return NameVerdict{.IsGood = true};
  if (auto error = DisplayNameValidator::FindError(name); !error.empty()) co_return NameVerdict{.Text = error};
  co_return co_await JudgeDisplayName(std::move(name));
}

// An empty error hides the label. Update runs in either case, so that a verdict also reaches the
// save button.
void UIEditProfile::ShowNameError(const std::string& error) {
  _displayNameError->SetDisplay(!error.empty());
  _displayNameError->SetPrelocalizedText(error);
  Update();
}

void UIEditProfile::Save() {
  // Keeps GoBack, called at the end of saving, from logging the new name as cancelled.
  _hasSaved = true;
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    // The pose may have changed meanwhile: it is chosen elsewhere.
    co_await Module::Get<ProfileManager>().ChangeProfile([current = _current](ProfileSettings& settings) {
      // The assignment below replaces the whole struct, so the stored pose has to be moved out
      // first and put back after.
      auto pose = std::move(settings.Pose);
      settings = current;
      settings.Pose = std::move(pose);
    });
    for (auto& link : _current.SocialLinks) {
      // New and changed links are logged. A link that was cleared or left as it was is not.
      if (link.Value.empty() || link.Value == _original.SocialLink(link.Type)) continue;
      Analytics::Log(Analytics::SocialLink_Linked{.platform = std::string(link.DisplayName())});
    }
    if (_current.DisplayName != _original.DisplayName) {
      Analytics::Log(Analytics::ProfileSetDisplayName{"profile_settings", _rejectedNames, "saved"});
    }
    // Sent after the change has been awaited, so that whoever loads the profile again on this
    // signal finds the saved settings.
    Signal::Dispatch(Signals::UserProfileStale{User::Local()});
    ScheduleCommand(ShowConfirmationToast{Strings::changes_have_been_saved});
    GoBack();
  });
}

void UIEditProfile::GoBack() {
  // Also reached from the close button: leaving with a changed, unsaved name is logged along with
  // how many names were turned down.
  if (!_hasSaved && _current.DisplayName != _original.DisplayName) {
    Analytics::Log(Analytics::ProfileSetDisplayName{"profile_settings", _rejectedNames, "cancelled"});
  }
  if (auto* controller = NavigationController()) controller->Pop();
}

}  // namespace Vaziza::UI
