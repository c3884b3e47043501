/*
 * Asks users about their age in two ways: a menu for those who may not enter a place for adults,
 * and a prompt for the birthday. The menu loads the account's status first, which decides between
 * a notice with one button and an offer to go and verify. The prompt keeps the picker's date in
 * _birthday and enables its button only for a date other than today. A press then leads through a
 * confirmation, after which AccountManager gets the date and the view closes.
 */
#include "screens/safety/AgePrompts.h"

#include "commands/Account.h"
#include "core/Dates.h"
#include "l10n/CustomaryDate.h"
#include "l10n/strings/screens/safety.h"
#include "social/AccountManager.h"
#include "social/IUserAccountStatusManager.h"
#include "social/User.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UIDatePicker.h"
#include "ui/images/UIImage.h"
#include "ui/images/UserImages.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIUserAgePrompt, UIView)

using enum UIGenericMenu::ButtonType;

Task<> UIRequires18PlusMenu::Open(std::function<void()> completion) {
  bool isVerified = false;
  // Without the manager, or without a status from it, the user counts as not verified and gets the
  // offer.
  if (auto* account = Module::TryGet<IUserAccountStatusManager>()) {
    const auto status = co_await account->LoadStatusAsync();
    isVerified = status && status->VerifyAgeCompleted;
  }
  auto text = Engine::Make<UILabel>(isVerified ? Strings::your_lm_account_is_currently_restricted_from_entering_spaces
                                               : Strings::to_gain_access_take_just_a_couple_moments);
  text->SetOnLinkPress([](const std::string& link) {
    if (link == "support") ScheduleCommand(ShowSupportCenter());
    else if (link == "community-guidelines") ScheduleCommand(ShowCommunityGuidelines());
  });
  UIGenericMenu::Configuration menu{.Title = Strings::eighteen_plus_verification_required,
                                    .Icon = UIGenericMenu::IconType::AccountBound,
                                    .Content = text};
  if (isVerified) {
    menu.Buttons = {{.Type = Primary, .Text = Strings::okay, .Callback = completion}};
  } else {
    menu.Buttons = {{.Type = Primary,
                     .Text = Strings::verify,
                     .Callback =
                         [completion] {
                           ScheduleCommand(RouteToVerifyAge());
                           if (completion) completion();
                         }},
                    {.Type = GrayTransparent, .Text = Strings::cancel, .Callback = completion}};
  }
  static Weak<UIView> last;  // enough for all who ask at once
  const auto open = last.lock();
  // A caller with a completion gets a menu of its own, since one that is already open knows
  // nothing of that completion. Callers without one share: two such calls in a row leave one menu
  // on the screen.
  if (completion || !open || open->IsDisposed()) last = UIGenericMenu::Open(menu);
}

void UIUserAgePrompt::Bind() {
  LoadFigure(*_portrait, User::Local(), UserFigure::Standing);
  _submitButton->SetEnabled(false);
  _datePicker->OnDateSet = [this](auto date) {
    _birthday = date;
    const auto today = LocalDate(Clock::Current().UtcNow());  // where the wheels begin: nobody has chosen that
    _submitButton->SetEnabled(date && *date != today);
  };
  BindPress(*_submitButton, [this] { RunAsync([this](Ref<AsyncContext>) { return Submit(); }); });
}

void UIUserAgePrompt::OnDispose() { _portrait->Unload(); }

Task<> UIUserAgePrompt::Submit() {
  if (!_birthday) co_return;
  // A copy, because _birthday follows the wheels while the question is open, and the date that is
  // sent must be the one whose age was confirmed.
  const auto birthday = *_birthday;
  const int age = GetAge(birthday);
  // At 12 the question looks destructive, at 13 it doesn't. Either way a confirmed date is sent.
  const bool isTooYoung = age < 13;
  const auto date = Localization::CustomaryDate(std::chrono::sys_days(birthday), "MMMM d yyyy", true);
  const auto message = isTooYoung ? Strings::you_said_were_born_at_underage : Strings::you_said_were_born_at;
  const UIGenericMenu::Configuration question{
      .Title = Strings::do_you_confirm_your_age,
      .Icon = isTooYoung ? UIGenericMenu::IconType::Destructive : UIGenericMenu::IconType::Alert,
      .Content = UILabel::PreLocalized(message.Format(date, age)),
      .Buttons = {{.Type = isTooYoung ? Destructive : Primary, .Text = Strings::yes_i_confirm_my_age.Format(age)},
                  UIGenericMenu::Button::Cancel()}};
  if (!co_await UIGenericMenu::Confirm(question)) co_return;
  co_await Module::Get<AccountManager>().SetUserBirthday(ToDateString(birthday));
  ClosePopupOrNavigateBack(*this);
}

}  // namespace Vaziza::UI
