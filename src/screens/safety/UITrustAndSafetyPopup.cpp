/*
 * Shows notices about the account and its rules: guidelines, warnings, mutes, suspensions, bans
 * and age checks. Open looks up the texts and the scene for the type in a table, fills a
 * UITrustAndSafetyPopup through Show and puts it into a generic menu. Open menus are remembered in
 * s_last by type and reason, so a repeated notice refreshes the one on the screen. The main button
 * runs Confirm, which records the answer or leads on, and then the caller's onConfirm.
 */
#include "screens/safety/UITrustAndSafetyPopup.h"

#include "commands/Account.h"
#include "core/Async.h"
#include "l10n/strings/screens/safety.h"
#include "net/InBackground.h"
#include "screens/safety/Settings.h"
#include "social/AccountManager.h"
#include "social/User.h"
#include "ui/UIViewExtensions.h"
#include "ui/images/UIImage.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UITrustAndSafetyPopup, UIView)

using Config = UITrustAndSafetyPopup::Config;
using Type = Config::PopupType;

namespace {

// Who stands on the card's edge, and on what
enum class Scene {
  Rules,  // a heart
  Okay,  // the user, on a lit tile
  Waits,  // on a grey one
  Gone,  // nobody, on an empty one
};

struct Notice {
  LocalizedString Title, Subtitle;
  LocalizedString Footer{};
  Scene On = Scene::Okay;
  // Set for the notices with the scene Rules, null for the others.
  const Setting<bool>* Shown = nullptr;  // has been confirmed once
};

const Notice& NoticeOf(Type type) {
  namespace S = Settings;
  // The type's number is the index, so the rows must stand in the order of PopupType, and a new
  // type needs its row at the same place. Nothing checks the range. Rows that stop early take the
  // defaults: the scene Okay and no flag.
  static const Notice notices[] = {
      {Strings::help_us_keep_vaziza_safe, Strings::we_dont_allow, Strings::ts_guidelines, Scene::Rules,
       &S::ShownSafetyPopupInInbox},
      {Strings::help_us_keep_vaziza_safe, Strings::we_dont_allow, Strings::ts_guidelines, Scene::Rules,
       &S::ShownSafetyPopupInVw},
      {Strings::help_us_keep_vaziza_safe, Strings::we_dont_allow, Strings::ts_guidelines, Scene::Rules,
       &S::ShownSafetyPopupInFeed},
      {Strings::keep_this_room_safe, Strings::voice_host_guideline_description, Strings::ts_guidelines, Scene::Rules,
       &S::ShownSafetyPopupToVoiceHost},
      {Strings::keep_voice_fun, Strings::voice_speaker_guideline_description, Strings::ts_guidelines, Scene::Rules,
       &S::ShownSafetyPopupToVoiceSpeaker},
      {Strings::ts_warning_title, Strings::ts_warning_subtitle, Strings::ts_warning_footer},
      {Strings::ts_suspended_title, Strings::ts_suspended_subtitle, Strings::ts_suspended_footer, Scene::Waits},
      {Strings::ts_banned_title, Strings::ts_banned_subtitle, Strings::ts_banned_footer, Scene::Gone},
      {Strings::ts_muted_title, Strings::ts_muted_subtitle, Strings::ts_muted_footer, Scene::Waits},
      {Strings::keep_calls_fun, Strings::ts_calls_description, Strings::ts_guidelines, Scene::Rules,
       &S::ShownSafetyPopupForVoiceCalls},
      {Strings::age_verification_required, Strings::your_account_locked_to_confirm_age, {}, Scene::Waits},
      {Strings::valid_age, Strings::thank_you_for_verifying_age},
      {Strings::verification_underage_title, Strings::verification_underage_description, {}, Scene::Gone},
      {Strings::verification_error, Strings::there_was_an_error_verifying_age, {}, Scene::Waits},
      {Strings::age_verification_required, Strings::please_verify_age_to_use_all_features}};
  return notices[size_t(type)];
}

// The references are weak, so the map doesn't keep a closed menu alive. The same type with another
// reason is another key and opens its own menu.
std::map<std::pair<Type, std::string>, Weak<UIView>> s_last;  // by reason: once is enough, however often one is told

Ref<UIView> FindOpen(const Config& config) {
  const auto found = s_last.find({config.Type, config.Reason});
  const auto open = found == s_last.end() ? nullptr : found->second.lock();
  // A view can be disposed of while somebody still holds it, so a successful lock alone doesn't
  // mean that it is open.
  return open && !open->IsDisposed() ? open : nullptr;
}

// Runs on the main button only, not on Later.
void Confirm(const Config& config) {
  if (auto* shown = NoticeOf(config.Type).Shown) shown->Set(true);
  if (config.Type == Type::Warning) {  // otherwise the next session begins with it again
    auto acknowledge = [] { return Module::Get<AccountManager>().AcknowledgeWarningAsync(); };
    // Started without waiting, so the menu can close at once while the acknowledgement is under
    // way.
    Async::Run([=] { return InBackground("UITrustAndSafetyPopup.Acknowledge", acknowledge()); });
  }
  if (config.Type == Type::SuspendVerifyAge || config.Type == Type::LockedVerifyAge) {
    ExecuteCommand(RouteToVerifyAge{config.VerifyAgeUrl});
  }
}

// Rules and Okay get no class of their own and keep the menu's usual look.
std::string_view ClassOf(Scene scene) {
  switch (scene) {
    case Scene::Waits: return "generic-menu--waits";
    case Scene::Gone: return "generic-menu--gone";
    default: return "";
  }
}

}  // namespace

Config Config::UserSuspension(std::string reason, int32_t endsIn, fbs::networking::SuspensionType type,
                              std::string verifyAgeUrl) {
  // The address for verifying goes before the type: a permanent suspension that has one becomes
  // SuspendVerifyAge and not Banned. Its end is 0, so no countdown is shown.
  if (!verifyAgeUrl.empty()) return {Type::SuspendVerifyAge, std::move(reason), 0, std::move(verifyAgeUrl)};
  if (type == fbs::networking::SuspensionType::PERMANENT) return {Type::Banned, std::move(reason)};
  return {Type::Suspended, std::move(reason), endsIn};
}

Ref<UIView> UITrustAndSafetyPopup::Open(const Config& config, std::function<void()> onConfirm) {
  const auto& notice = NoticeOf(config.Type);
  if (auto open = FindOpen(config)) {
    // The text and the countdown are renewed, while the buttons stay as the first call made them.
    open->Q<UITrustAndSafetyPopup>()->Show(config);  // it may last longer now
    return open;
  }
  const bool verifiesAge = config.Type == Type::SuspendVerifyAge || config.Type == Type::LockedVerifyAge;
  auto content = UIView::Instantiate<UITrustAndSafetyPopup>();
  content->Show(config);
  UIGenericMenu::Configuration menu{.Title = notice.Title,
                                    .ClassName = std::string(ClassOf(notice.On)),
                                    .Content = content,
                                    .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary,
                                                 .Text = verifiesAge ? Strings::verify_my_age : Strings::okay,
                                                 .Callback = [config, onConfirm = std::move(onConfirm)] {
                                                   Confirm(config);
                                                   if (onConfirm) onConfirm();
                                                 }}}};
  // The user stands on the card except with the rules. If there is no local user, the menu falls
  // back to the alert icon, as the rules do.
  if (notice.On != Scene::Rules) menu.User = User::Local();
  if (!menu.User) menu.Icon = UIGenericMenu::IconType::Alert;
  if (notice.On == Scene::Rules) menu.Sign = "icon-crew-heart";
  // Only a locked account may put it off. SuspendVerifyAge has the one button that leads to the
  // verification.
  if (config.Type == Type::LockedVerifyAge) {
    menu.Buttons.push_back({.Type = UIGenericMenu::ButtonType::GrayTransparent, .Text = Strings::later});
  }
  // A tap beside the menu doesn't count as an answer, so a notice can't be dismissed that way
  // without Confirm.
  auto opened = UIGenericMenu::Open(menu, {.CloseOnBackgroundClick = false});
  // Clears out entries whose menus are gone, or the map would grow with each new reason.
  std::erase_if(s_last, [](auto& each) { return each.second.expired(); });
  s_last[{config.Type, config.Reason}] = opened;
  if (notice.On != Scene::Rules) return opened;
  // They come when one begins to write: the first space isn't an answer.
  opened->RegisterCallback<Engine::KeyDownEvent>([](Engine::KeyDownEvent& event) {
    if (event.key == Engine::Key::Space) event.PreventDefault();
  }).Keep();
  return opened;
}

// Called for a new popup and again for an open one, so it sets the visibility of each part both
// ways instead of relying on the initial state.
void UITrustAndSafetyPopup::Show(const Config& config) {
  const auto& notice = NoticeOf(config.Type);
  _subtitle->SetText(notice.Subtitle);
  _bulletsContainer->SetDisplay(notice.On == Scene::Rules);
  _reason->SetDisplay(!config.Reason.empty());
  _reason->SetSocialText(Strings::ts_reason.Format(config.Reason));
  // Age notices have no footer in the table, which leaves it at None.
  _footer->SetDisplay(notice.Footer != LocalizedString::None);
  _footer->SetText(notice.Footer);
  _footer->SetOnLinkPress([](const std::string& link) {
    if (link == "support") ExecuteCommand(ShowSupportCenter());
    else if (link == "guidelines") ExecuteCommand(ShowCommunityGuidelines());
  });
  _timer->SetDisplay(config.EndsIn > 0);
  if (config.EndsIn > 0) {
    // EndsIn counts seconds from now: 3000 makes the popup close by itself after 50 minutes. With
    // 0 the timer is hidden and no countdown starts.
    _countdown.Start(*_timer, {.End = Clock::Current().UtcNow() + std::chrono::seconds(config.EndsIn),
                               .OnEnd = [this] { ClosePopupOrNavigateBack(*this); }});  // one may go on
  }
}

}  // namespace Vaziza::UI
