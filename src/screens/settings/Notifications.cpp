/*
 * Lets a user choose which notifications arrive, through a main page with the global switches, a
 * page for each group and one for text messages. Pages read a settings object held by the manager
 * and write through it: Change for switches and radio buttons, UpdateSmsOptInAsync for text
 * messages. NotificationSettingsUpdated then brings the new state to whatever is on display, so
 * handlers need not redraw after a change. The main page has to load its settings before it can
 * show groups. Push also depends on the system's permission, which is kept apart from the settings
 * and checked together with them.
 */
#include "screens/settings/Notifications.h"

#include "commands/Account.h"
#include "commands/PopupCommands.h"
#include "core/Async.h"
#include "core/signals/AppSignals.h"
#include "device/Platform.h"
#include "l10n/strings/screens/settings.h"
#include "net/SocialAuthManager.h"
#include "notify/PushNotificationManager.h"
#include "notify/Settings.h"
#include "screens/settings/AccountSettings.h"
#include "screens/settings/PhoneSettings.h"
#include "social/RegistrationStatus.h"
#include "ui/fields/UISettingToggle.h"
#include "ui/images/LoadingIndicator.h"
#include "ui/lists/UIFailedCell.h"
#include "ui/popups/Ask.h"
#include "ui/popups/UIHint.h"

namespace Vaziza::UI {

VIEW_CLASS(UINotificationSettings, UISettingsView)
VIEW_CLASS(UINotificationGroupSettings, UISettingsView)
VIEW_CLASS(UINotificationSettingCell, UIView)
VIEW_CLASS(UISmsNotificationsSettings, UISettingsView)

using Value = NotificationSetting::Value;
using fbs::networking::http::AnyLoginType;

namespace {

INotificationSettingsManager& Manager() { return Module::Get<INotificationSettingsManager>(); }

}  // namespace

// Needs both the user's own setting and the system's permission. Without a push manager the answer
// is false, whatever the setting says.
bool IsPushPermittedAndEnabled(const NotificationSettings& settings) {
  auto* push = PushNotificationManager::Instance();
  return settings.PushEnabled && push && push->IsPermissionGranted();
}

void CheckPermissionAndExecute(std::function<void(bool)> action) {
  // Where push does not exist there is nothing to ask, so the action runs at once, before this
  // function returns. Otherwise it may run later, after the settings have come or the user has
  // answered.
  if (!Platform::Current().SupportsPushNotifications) return action(true);
  Async::Run([action = std::move(action)]() -> Task<> {
    if (IsPushPermittedAndEnabled(*co_await Manager().LoadCachedNotificationSettingsAsync())) co_return action(true);
    const auto isWanted = co_await Ask<bool>([](auto answer) {
      return UIGenericMenu::Open({.Title = Strings::enable_push_notifications,
                                  .Icon = UIGenericMenu::IconType::Alert,
                                  .Sign = "icon-notifications",
                                  .Content = Engine::Make<UILabel>(Strings::notification_prompt_description),
                                  .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary,
                                               .Text = Strings::get_notified,
                                               .Callback = answer.With(true)},
                                              {.Type = UIGenericMenu::ButtonType::GrayTransparent,
                                               .Text = Strings::not_now,
                                               .Callback = answer.With(false)}}});
    });
    // An empty answer means that the question was closed without a choice, and the action is not
    // called at all. That differs from "not now", which calls it with false.
    if (!isWanted) co_return;
    action(*isWanted);
    // The action has already heard true by now, although push may still be off; the page opened
    // here is where the user can turn it on.
    if (*isWanted) ScheduleCommand(OpenFullscreen{.View = UIView::Instantiate<UINotificationSettings>()});
  });
}

Ref<UINotificationSettings> UINotificationSettings::Instantiate(std::string identifierToRouteTo) {
  auto page = UIView::Instantiate<UINotificationSettings>();
  // Only stored here. ShowGroups compares it with the settings of each group once they have been
  // loaded.
  page->_identifierToRouteTo = std::move(identifierToRouteTo);
  return page;
}

void UINotificationSettings::Bind() {
  const bool hasPush = Platform::Current().SupportsPushNotifications;
  _pushNotificationsToggle->SetDisplay(hasPush);
  const auto* social = SocialAuthManager::Instance();
  // Hidden only if a manager exists and says that phone numbers are unsupported; with no manager
  // the button stays.
  _smsNotificationsButton->SetDisplay(!social || social->DoesPlatformSupport(AnyLoginType::LoginPhoneNumber));
  _failed->Add(UIFailedCell::Instantiate([this] { Load(); }));
  _turnOnNotificationsHint->SetLink(Strings::go_to_device_settings,
                                    [] { ExecuteCommand(OpenNativePushNotificationSettings()); });
  _turnOnNotificationsHint->SetDismissButton(true, [this] {
    Settings::DismissedPushNotificationsHint.Set(true);
    UpdateUI();
  });
  OnToggle("_pushNotificationsToggle", [this](bool isOn) { SwitchPush(isOn); });
  OnToggle("_inAppNotificationsToggle",
           [](bool isOn) { Manager().Change([=](auto& settings) { settings.InAppEnabled = isOn; }); });
  Opens<UISmsNotificationsSettings>("_smsNotificationsButton");
  Load();
}

void UINotificationSettings::OnDisplayBegin() {
  UISettingsView::OnDisplayBegin();
  // Null on either side means that the first load has not succeeded or the manager has nothing to
  // offer. Load then remains responsible for the first display.
  if (_settings && Manager().Settings()) {  // the pages above may have changed them
    _settings = Manager().Settings();
    UpdateUI();
  }
  ListenWhileDisplayed<NotificationSettingsUpdated>([this](auto& signal) {
    // An update that comes before the first load is ignored: only Load builds the group rows, and
    // accepting settings here would show an empty section.
    if (!_settings) return;
    _settings = signal.Settings;
    UpdateUI();
  });
  // The permission is no part of the settings, so the same _settings are drawn again with the new
  // permission.
  ListenWhileDisplayed<Signals::PushNotificationsPermissionChanged>([this](auto&) { UpdateUI(); });
  if (!Platform::Current().SupportsPushNotifications || Settings::ShownPushNotificationsPrompt.Get()) return;
  WhileDisplayed(Schedule([] { ScheduleCommand(RequestPushNotificationsPermission()); }, {.delay = 0.3}));
}

void UINotificationSettings::Load() {
  RunAsync(UIFailedCell::Explaining(*_failed, [this](Ref<AsyncContext>) -> Task<> {
    _settings = co_await Manager().GetNotificationSettingsAsync();
    // The page can be disposed of while the request runs, so this is checked before its elements
    // are touched.
    if (IsDisposed()) co_return;
    ShowGroups();
  }), {.modal = false, .disable = false, .callback = [this] {
    if (!IsDisposed()) UpdateUI();
  }});
  // Has to follow RunAsync: UpdateUI asks IsRunningAsync to tell loading from failure. On a retry
  // this swaps the failure cell for the loading indicator.
  UpdateUI();
}

void UINotificationSettings::ShowGroups() {
  // Removes the rows of an earlier load, which would otherwise appear twice.
  ClearAndDisposeChildren(*_categorySection);
  for (auto& group : _settings->Groups) {
    auto row = UISettingButton::Instantiate(group.Name);
    _categorySection->Add(row);
    // Keeps the group's name and not a reference, because _settings is replaced on every update. A
    // press looks the group up in the current settings, so its page starts with current values; if
    // the group is gone, nothing opens.
    auto open = [this, name = group.Name] {
      for (auto& now : _settings->Groups) {
        if (now.Name == name) return Push(UINotificationGroupSettings::Instantiate(now));
      }
    };
    BindPress(*row, open, {.effect = PressEffect::Highlight});
    auto isWanted = [&](auto& setting) { return setting.Identifier == _identifierToRouteTo; };
    // Goes straight on to the group with the wanted setting, but only if the push prompt has been
    // shown before. Otherwise the user stays on this page.
    if (std::ranges::any_of(group.Settings, isWanted) && Settings::ShownPushNotificationsPrompt.Get()) open();
  }
}

// Draws one of three states: settings known shows the sections, unknown and loading shows the
// indicator, unknown and idle shows the failure cell with its retry.
void UINotificationSettings::UpdateUI() {
  auto* push = PushNotificationManager::Instance();
  const bool isKnown = _settings != nullptr, isLoading = IsRunningAsync();
  _loadingIndicator->SetDisplay(!isKnown && isLoading);
  _failed->SetDisplay(!isKnown && !isLoading);
  _globalSection->SetDisplay(isKnown);
  _categorySection->SetDisplay(isKnown);
  _turnOnNotificationsHint->SetDisplay(isKnown && Platform::Current().SupportsPushNotifications &&
                                       !(push && push->IsPermissionGranted()) &&
                                       !Settings::DismissedPushNotificationsHint.Get());
  if (!isKnown) return;
  const bool isPushOn = IsPushPermittedAndEnabled(*_settings);
  // Shows the effective state: with PushEnabled true but the permission missing, the toggle is
  // off. Setting it without notifying keeps a redraw from running SwitchPush as if the user had
  // pressed.
  _pushNotificationsToggle->SetValueWithoutNotify(isPushOn);
  _inAppNotificationsToggle->SetValueWithoutNotify(_settings->InAppEnabled);
  // The groups are disabled only when both channels are off; either one is enough to make them
  // matter.
  _categorySection->SetEnabled(isPushOn || _settings->InAppEnabled);
}

void UINotificationSettings::SwitchPush(bool isOn) {
  auto* push = PushNotificationManager::Instance();
  // Without a push manager this counts as not determined, so switching on leads to the permission
  // request.
  const auto permission = push ? push->NativePermission() : NativePermission::NotDetermined;
  // Switching off needs no permission. Switching on is stored only if the system already allows
  // it.
  if (!isOn || permission == NativePermission::Authorized) {
    return Manager().Change([=](auto& settings) { settings.PushEnabled = isOn; });
  }
  // Nothing has been stored, so the toggle goes back to off. A later change of the permission
  // redraws it through the signal in OnDisplayBegin.
  _pushNotificationsToggle->SetValueWithoutNotify(false);
  if (permission == NativePermission::Denied) ExecuteCommand(OpenNativePushNotificationSettings());
  else ScheduleCommand(RequestPushNotificationsPermission());
}

// --- One group

Ref<UINotificationGroupSettings> UINotificationGroupSettings::Instantiate(const NotificationSettingGroup& group) {
  auto page = UIView::Instantiate<UINotificationGroupSettings>();
  page->NavigationItem().SetTitle(group.Name);
  for (auto& setting : group.Settings) page->_section->Add(UINotificationSettingCell::Instantiate(setting));
  return page;
}

Ref<UINotificationSettingCell> UINotificationSettingCell::Instantiate(const NotificationSetting& setting) {
  auto created = UIView::Instantiate<UINotificationSettingCell>();
  auto& cell = *created;
  cell._identifier = setting.Identifier;
  cell._titleLabel->SetEmojiPrelocalizedText(setting.DisplayName);
  cell._exampleLabel->SetEmojiPrelocalizedText(setting.Example);
  cell._offButton->SetTitle(Strings::off);
  cell._followButton->SetTitle(Strings::following);
  // A setting that allows all three values reads off, following, everyone; one that allows only
  // Off and On reads off, on.
  cell._onButton->SetTitle(setting.Allows(Value::FromFollows) ? Strings::everyone : Strings::on);
  const std::pair<UISettingRadioButton*, Value> choices[] = {
      {&*cell._offButton, Value::Off}, {&*cell._followButton, Value::FromFollows}, {&*cell._onButton, Value::On}};
  for (auto [button, value] : choices) {
    button->SetDisplay(setting.Allows(value));
    // Captures the identifier by value, since the setting belongs to the caller and may be gone
    // when the button is pressed.
    button->OnPressed = [identifier = setting.Identifier, value] {
      Manager().Change([&](auto& settings) { settings.Set(identifier, value); });
    };
  }
  cell.Show(setting.Current);
  return created;
}

void UINotificationSettingCell::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<NotificationSettingsUpdated>([this](auto& signal) {
    // If the new settings no longer contain this identifier, the cell keeps its last choice.
    if (auto* setting = signal.Settings->Find(_identifier)) Show(setting->Current);
  });
}

void UINotificationSettingCell::Show(Value value) {
  (value == Value::Off ? _offButton : value == Value::On ? _onButton : _followButton)->Check();
}

// --- Text messages

void UISmsNotificationsSettings::Bind() {
  NavigationItem().SetTitle(Strings::sms_notifications);
  _descriptionLabel->SetOnLinkPress([](auto& link) { ScheduleCommand(RouteToExternalUrl{link}); });
  OnToggle("_toggle", [this](bool isOn) { Switch(isOn); });
}

void UISmsNotificationsSettings::OnDisplayBegin() {
  UISettingsView::OnDisplayBegin();
  ListenWhileDisplayed<NotificationSettingsUpdated>([this](auto&) { UpdateUI(); });
  UpdateUI();
}

void UISmsNotificationsSettings::UpdateUI() {
  const auto settings = Manager().Settings();
  // Shows off as long as the manager has no settings.
  _toggle->SetValueWithoutNotify(settings && settings->SmsOptedIn);
}

// Opting out goes straight to the servers; opting in first needs a phone number on the
// registration.
void UISmsNotificationsSettings::Switch(bool isOn) {
  const auto registration = Registration();
  if (isOn && !(registration && registration->PhoneNumber)) {
    // Puts the toggle back to the stored value, as the user may leave the linking pages without
    // finishing.
    UpdateUI();
    // Called with true after linking and with false on giving up. Both return to this page; only
    // true repeats the opt-in, which goes through the phone number check again.
    auto goOn = [this](bool isLinked) {
      NavigationController()->PopTo<UISmsNotificationsSettings>();
      if (isLinked) Switch(true);
    };
    return Push(LinkPhoneNumber("ConnectAccount", Strings::you_can_use_your_phone_number, goOn));
  }
  RunAsync([isOn](Ref<AsyncContext>) { return Manager().UpdateSmsOptInAsync(isOn); },
           {.modal = false, .disable = false, .callback = [this] {
              // Redraws from the manager's settings, so the toggle ends at what is stored there
              // and not at what was pressed.
              if (!IsDisposed()) UpdateUI();
            }});
}

}  // namespace Vaziza::UI
