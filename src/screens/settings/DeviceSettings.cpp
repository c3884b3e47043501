/*
 * Binds the pages for what is set on this device: sound, appearance, icon, language, performance
 * and some plain switches. Most controls write to a Setting as soon as they change, and several
 * then tell the part of the program concerned, such as the voice manager. Language is the
 * exception: a choice waits in the page until it is saved, and the program then restarts. Clearing
 * the cache also restarts it, and a change of the portrait switch asks the user to quit. Values
 * are put into sliders and toggles without notifying, so that showing them doesn't count as a
 * change.
 */
#include "screens/settings/DeviceSettings.h"

#include "analytics/AccountEvents.h"
#include "analytics/IAnalyticsManager.h"
#include "app/Settings.h"
#include "app/UIApplication.h"
#include "commands/Main.h"
#include "commands/PopupCommands.h"
#include "commands/Shop.h"
#include "commands/Toasts.h"
#include "content/IFileManager.h"
#include "core/Log.h"
#include "device/AppearanceManager.h"
#include "device/DeviceUtility.h"
#include "device/PerformanceSettings.h"
#include "device/Settings.h"
#include "device/Taptic.h"
#include "device/audio/Settings.h"
#include "l10n/LocalizationDatabase.h"
#include "l10n/LocalizationManager.h"
#include "l10n/Settings.h"
#include "l10n/strings/screens/settings.h"
#include "notify/INotificationManager.h"
#include "rooms/Settings.h"
#include "rooms/voice/VoiceManager.h"
#include "screens/gacha/Settings.h"
#include "screens/room/Settings.h"
#include "shop/IPremiumManager.h"
#include "social/Settings.h"
#include "ui/fields/UISettingToggle.h"
#include "ui/fields/UISlider.h"

namespace Vaziza::UI {

VIEW_CLASS(UISoundSettingsContent, UIView)
VIEW_CLASS(UISoundSettings, UISettingsView)
VIEW_CLASS(UISoundSettingsPopup, UINavigationView)
VIEW_CLASS(UIAppearanceSettings, UISettingsView)
VIEW_CLASS(UIAppIconSettings, UISettingsView)
VIEW_CLASS(UILanguageSettingsMenu, UISettingsView)
VIEW_CLASS(UIAutoTranslateSettings, UISettingsView)
VIEW_CLASS(UILanguageSettings, UISettingsView)
VIEW_CLASS(UIPerformanceSettings, UISettingsView)
VIEW_CLASS(UIGraphicsQualitySettings, UISettingsView)
VIEW_CLASS(UIAccessibilitySettings, UISettingsView)
VIEW_CLASS(UIHomeSpawnSettings, UISettingsView)
VIEW_CLASS(UIGrabSettings, UISettingsView)
VIEW_CLASS(UIModeratorSettings, UISettingsView)

// --- Sound

namespace {

// Ties each slider to its setting by address. Bind, Show and ResetVolumes all walk this table, so
// a new volume needs one more line here and a slider of that name.
constexpr std::pair<std::string_view, const Setting<float>*> Volumes[] = {
    {"_musicVolumeSlider", &Settings::MusicVolume},
    {"_soundEffectsVolumeSlider", &Settings::SoundVolume},
    {"_videoVolumeSlider", &Settings::VideoVolume},
    {"_voiceCallsVolumeSlider", &Settings::VoiceCallsVolume},
    {"_voiceChannelsVolumeSlider", &Settings::VoiceChannelsVolume}};
constexpr int Steps = 10;  // from silence to the full volume

// The voice manager is told only that something changed. If there is none, no voice needs
// adjusting.
void UpdateVoices() {
  if (auto* voices = VoiceManager::Instance()) voices->UpdateActiveChannelVolume();
}

}  // namespace

void UISoundSettingsContent::Bind() {
  for (auto& [name, volume] : Volumes) {
    auto slider = Q<UISlider>(name);
    slider->SetLowValue(0);
    slider->SetHighValue(Steps);
    // Shared, because two callbacks use the same number long after this loop has ended. It starts
    // at 0, so a change without a press before it never counts as muting below.
    const auto before = std::make_shared<float>();  // this finger came: all steps on the way are no volume to go back to
    // Caught on the way down, before the slider's own parts see the press and may already move the
    // value.
    slider->RegisterCallback<Engine::PointerDownEvent>([volume, before](auto&) { *before = volume->Get(); },
                                                       Engine::TrickleDown::TrickleDown).Keep();
    slider->RegisterCallback<Engine::IntChangeEvent>([volume, before](Engine::IntChangeEvent& change) {
      // The slider counts whole steps and the setting a fraction: step 7 of 10 is kept as 0.7.
      volume->Set(static_cast<float>(change.newValue) / Steps);
      UpdateVoices();
      // Only music has a volume to return to. Dragged from 0.7 through 0.3 and 0.1 down to 0, it
      // stores 0.7, the value at the press, and not 0.1. If the press began at 0, the older stored
      // volume is left alone.
      const bool isMuted = volume == &Settings::MusicVolume && change.newValue == 0 && *before > 0;
      if (isMuted) Settings::PreviousMusicVolume.Set(*before);
    }).Keep();
  }
  _hapticFeedback->RegisterCallback<Engine::BoolChangeEvent>([](Engine::BoolChangeEvent& change) {
    Settings::HapticFeedback.Set(change.newValue);
  }).Keep();
  // The switch is hidden on a device that has no vibrator.
  _hapticFeedback->SetDisplay(Taptic::Vibrator != nullptr);
  BindPress(*_resetVolumeDefaults, [this] { ResetVolumes(); });
  Show();
}

// Brings the controls in line with the settings, at the start and after a reset.
void UISoundSettingsContent::Show() {
  for (auto& [name, volume] : Volumes) {
    // Rounded and not cut off: a stored 0.66 gives 6.6 and shows as step 7. Not notifying matters
    // here, or the callback would write the rounded 0.7 back over it.
    Q<UISlider>(name)->SetValueWithoutNotify(static_cast<int>(std::lround(volume->Get() * Steps)));
  }
  _hapticFeedback->SetValueWithoutNotify(Settings::HapticFeedback.Get());
}

// Writes the settings directly, so the sliders' callbacks don't run. That is why the voices are
// updated here, once for all five, and why Show has to move the controls at the end.
void UISoundSettingsContent::ResetVolumes() {
  for (auto& [name, volume] : Volumes) volume->Set(1);
  UpdateVoices();
  Settings::HapticFeedback.Set(true);
  Show();
}

// --- Appearance

void UIAppearanceSettings::Bind() {
  NavigationItem().SetTitle(Strings::appearance);
  // Makes the action for one button: it changes the appearance at once and redraws the preview to
  // match.
  auto apply = [this](Appearance appearance) {
    return [this, appearance] {
      ExecuteCommand(ChangeAppearance{appearance});
      Show(appearance);
    };
  };
  _useDeviceSettingsButton->OnPressed = apply(Appearance::System);
  _darkModeButton->OnPressed = apply(Appearance::Dark);
  _lightModeButton->OnPressed = apply(Appearance::Light);
  (_initialAppearance == Appearance::Dark    ? _darkModeButton
   : _initialAppearance == Appearance::Light ? _lightModeButton
                                             : _useDeviceSettingsButton)
      ->Check();
  // The preview needs its first width too, before any button is pressed.
  Show(_initialAppearance);
}

// The place is seen by day, by night, or half and half.
void UIAppearanceSettings::Show(Appearance appearance) {
  const float night = appearance == Appearance::Dark ? 100 : appearance == Appearance::Light ? 0 : 50;
  _night->Style().SetWidth(Engine::Length::Percent(night));
}

// Reports at most one change per visit, and only the outcome. Whoever goes from dark to light and
// back to dark has changed nothing, as _initialAppearance was read when the page was made.
void UIAppearanceSettings::OnDispose() {
  UISettingsView::OnDispose();
  const auto appearance = Settings::Appearance.Get();
  if (appearance == _initialAppearance) return;
  Analytics::Log(Analytics::SettingsAppearanceChanged{.setting = ToLowerAscii(NameOf(appearance))});
}

// --- The program's icon

void UIAppIconSettings::Bind() {
  NavigationItem().SetTitle(Strings::app_icon);
  // There may be no provider; then the default icon is marked as the current one.
  const auto current = _provider ? _provider->GetCurrentAppIcon() : AppIcon::Default;
  // The cells have to stand in the order of the enum's values, starting at 0, with nothing else in
  // the section: Choose finds the marked cell by its index.
  for (auto& [name, icon] : NamesOf(AppIcon())) {
    auto cell = Engine::Make<VisualElement>();
    cell->AddToClassList("app-icon");
    cell->SetCheckedPseudoState(icon == current);
    auto image = Engine::Make<UIImage>();
    image->SetName("_image");
    image->Load("addressables://" + AppIconExtensions::ToIconAssetName(icon));
    cell->Add(image);
    auto tile = Engine::Make<VisualElement>();
    tile->AddToClassList("tile");
    cell->Add(tile);
    BindPress(*cell, [this, icon] { Choose(icon); });
    _iconsSection->Add(cell);
  }
}

// The default icon is open to everyone, so a former subscriber can go back to it. For the others,
// a missing premium manager counts as no subscription.
void UIAppIconSettings::Choose(AppIcon icon) {
  auto* premium = Module::TryGet<IPremiumManager>();
  const bool isMember = premium && premium->HasFeature(fbs::shop::AnySubscriptionFeature::SubscriptionCustomAppIcon);
  // Leaves before any mark is moved, so the current icon stays checked behind the premium page.
  if (icon != AppIcon::Default && !isMember) return ScheduleCommand(RouteToPremiumOverview());
  for (int i = 0; i < _iconsSection->ChildCount(); ++i) {
    // Goes over all cells, which clears the old mark and sets the new one in the same pass.
    _iconsSection->ElementAt(i)->SetCheckedPseudoState(i == static_cast<int>(icon));
  }
  if (_provider) _provider->SetAppIcon(icon);
}

// --- Language

using Localization::LocalizationManager;

void UILanguageSettingsMenu::Bind() {
  Keeps("_enableAutoTranslate", Settings::AutoTranslateVwChats);
  Opens<UILanguageSettings>("_languageButton");
  Find<UISettingButton>("_languageButton").SetValue(LocalizationManager::Database()->Language()->DisplayName);
}

void UIAutoTranslateSettings::Bind() {
  Keeps("_enableAutoTranslate", Settings::AutoTranslateVwChats);
  // Opened by a command as a full screen of its own, where the menu page above simply opens it as
  // its next page.
  OnPress("_languageButton", [] { ScheduleCommand(OpenFullscreen{.View = Instantiate<UILanguageSettings>()}); });
  Find<UISettingButton>("_languageButton").SetValue(LocalizationManager::Database()->Language()->DisplayName);
}

void UILanguageSettings::Bind() {
  NavigationItem().SetTitle(Strings::language);
  auto& save = AddMainButton(Strings::save);
  // Off until another language is chosen. This also keeps _code from being saved while it is still
  // empty.
  save.SetEnabled(false);
  BindPress(save, [this] {
    // Must be set before the restart, which is what brings the new language in.
    Settings::Language.Set(_code);
    UIApplication::Restart();
  });

  auto& database = *LocalizationManager::Database();
  const auto& current = database.Language()->Code;
  for (auto& language : database.Languages()) {
    // The code and the comparison are copied, since the callback runs long after the loop.
    // Choosing the current language again turns the save button off, as there is nothing to
    // change.
    auto choose = [this, code = language.Code, isOther = language.Code != current, &save] {
      _code = code;
      save.SetEnabled(isOther);
    };
    auto row = UISettingRadioButton::Instantiate(language.DisplayName, language.Code == current, std::move(choose));
    // Marks languages written from right to left, so that their rows can be styled to suit.
    if (language.IsRTL()) row->AddToClassList("rtl-language");
    _languagesGroup->Add(row);
  }
}

// --- Performance

void UIPerformanceSettings::Bind() {
  // The place in the list is cast to RenderScale and back, so the names must stand in the order of
  // that enum.
  Offers("_renderScale", {.Title = Strings::render_scale,
                          .Names = {Strings::low, Strings::medium, Strings::high},
                          .Get = [] { return static_cast<int>(Settings::RenderScale.Get()); },
                          .Set = [](int index) { Settings::RenderScale.Set(static_cast<RenderScale>(index)); }});
  Opens<UIGraphicsQualitySettings>("_graphicsQuality");
  // Meant for tablets, but shown elsewhere too if it is already on; otherwise there would be no
  // way to switch it off there.
  Find("_forcePortrait").SetDisplay(DeviceUtility::IsTablet() || Settings::ForcePortraitUI.Get());
  // The new value is kept before the message opens. A click beside the message doesn't close it,
  // and its one button quits the program, so that the next start reads the setting.
  Keeps("_forcePortrait", Settings::ForcePortraitUI, [](bool) {
    UIGenericMenu::Open({.Title = Strings::restart_needed,
                         .Content = Engine::Make<UILabel>(Strings::portrait_restart_message),
                         .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary,
                                      .Text = Strings::got_it,
                                      .Callback = [] { UIApplication::Quit(); }}}},
                        {.CloseOnBackgroundClick = false});
  });
  OnPress("_clearCache", [this] {
    RunAsync([](Ref<AsyncContext>) -> Task<> {
      using Menu = UIGenericMenu;
      const bool isSure = co_await Menu::Confirm(
          {.Title = Strings::clear_cache,
           .Icon = Menu::IconType::Destructive,
           .Content = Engine::Make<UILabel>(Strings::clear_cache_confirm_content),
           .Buttons = {{.Type = Menu::ButtonType::Destructive, .Text = Strings::clear_cache}, Menu::Button::Cancel()}});
      // Anything but a confirmation leaves the cache as it is and the program running.
      if (!isSure) co_return;
      Log::Info("Clearing cache");
      Module::Get<IFileManager>().ClearCache();
      // Follows the clearing at once, so that the running program doesn't go on with files that
      // are gone.
      UIApplication::Restart();
    });
  });
}

void UIGraphicsQualitySettings::Bind() {
  NavigationItem().SetTitle(Strings::graphics_quality);
  // Indexed by the value of GraphicsQuality: 0 is quality, 1 the default, 2 performance. A further
  // value in the enum needs a further name here, or the loop would read past the end.
  const LocalizedString names[] = {Strings::quality, Strings::default_, Strings::performance};
  for (auto& [name, quality] : NamesOf(GraphicsQuality())) {
    _presetContainer->Add(UISettingRadioButton::Instantiate(names[static_cast<int>(quality)],
                                                            quality == Settings::GraphicsQuality.Get(),
                                                            [quality] { Settings::GraphicsQuality.Set(quality); }));
  }
}

// --- Switches

void UIAccessibilitySettings::Bind() { Keeps("_enableDoubleClick", Settings::DoubleTapToHideUI); }

void UIHomeSpawnSettings::Bind() { Keeps("_enableHomeSpawn", Settings::HomeSpawn); }

void UIGrabSettings::Bind() {
  // The toast comes after each change and names the new state, so switching off is confirmed as
  // well as switching on.
  Keeps("_enableMultiDrawConfirmation", Settings::ShowGrabMultiSpinConfirmation, [](bool isOn) {
    ScheduleCommand(ShowConfirmationToast{isOn ? Strings::multi_draw_confirmation_enabled
                                               : Strings::multi_draw_confirmation_disabled});
  });
}

void UIModeratorSettings::Bind() {
  Keeps("_hiddenSpectator", Settings::HiddenSpectator);
  Keeps("_showDeletedPosts", Settings::ShowDeletedPosts);
}

}  // namespace Vaziza::UI
