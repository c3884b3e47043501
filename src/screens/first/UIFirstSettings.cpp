/*
 * Shows the present language and appearance and opens a picker for each, pushed on the navigation
 * controller. The pickers speak in indices, so the names handed over must keep the order of the
 * list in which the index is looked up afterwards. A new appearance is applied at once, while a
 * new language is stored and the application restarts. Signing out asks first, then tells the
 * server before it clears what is local.
 */
#include "screens/first/UIFirstSettings.h"

#include "app/AccountRequests.h"
#include "app/Settings.h"
#include "app/UIApplication.h"
#include "l10n/LocalizationDatabase.h"
#include "l10n/LocalizationManager.h"
#include "l10n/Strings.h"
#include "net/Session.h"
#include "ui/AppearanceManager.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UIOptionListPicker.h"
#include "ui/fields/UISettingElement.h"
#include "ui/pages/UINavigationController.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIFirstSettings, UINavigationView)

namespace {

// The order here is the order in the picker, and a chosen index is looked up in this same table.
// System has to stay first, as IndexOfAppearance falls back to 0.
const std::pair<Appearance, LocalizedString> Appearances[] = {{Appearance::System, Strings::use_device_settings},
                                                              {Appearance::Light, Strings::light_mode},
                                                              {Appearance::Dark, Strings::dark_mode}};

// Nobody has chosen one yet: that is the device's.
int IndexOfAppearance() {
  auto found =
      std::ranges::find(Appearances, Settings::Appearance.Get(), &std::pair<Appearance, LocalizedString>::first);
  // Dark gives 2; a stored value that is not in the table gives 0.
  return found == std::end(Appearances) ? 0 : static_cast<int>(found - Appearances);
}

}  // namespace

void UIFirstSettings::Bind() {
  NavigationItem().SetTitle(Strings::settings);
  BindPress(*_language, [this] { ChooseLanguage(); }, {.effect = PressEffect::Highlight});
  BindPress(*_appearance, [this] { ChooseAppearance(); }, {.effect = PressEffect::Highlight});
  BindPress(*_logOut, [this] { LogOut(); });
}

void UIFirstSettings::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  // Both values are read at each display rather than in Bind, so a choice made in between shows.
  _languageValue->SetPrelocalizedText(Localization::LocalizationManager::Database()->Language()->DisplayName);
  _appearanceValue->SetPrelocalizedText(Appearances[IndexOfAppearance()].second);
}

void UIFirstSettings::ChooseLanguage() {
  auto& database = *Localization::LocalizationManager::Database();
  std::vector<std::string> names;
  for (auto& language : database.Languages()) names.push_back(language.DisplayName);
  // Language points into the array of Languages, so the distance from its start is the index: the
  // third language gives 2. A pointer to a copy would make this meaningless.
  const int current = static_cast<int>(database.Language() - database.Languages().data());
  NavigationController()->Push(
      UIOptionListPicker::Instantiate(Strings::language, "", current, std::move(names), [current](int index) {
        // Picking the language already in use would otherwise restart the application for nothing.
        if (index == current) return;
        // Stored before the restart. The database is fetched again here because the picker calls
        // back after ChooseLanguage has returned.
        Settings::Language.Set(Localization::LocalizationManager::Database()->Languages()[index].Code);
        UIApplication::Restart();
      }));
}

void UIFirstSettings::ChooseAppearance() {
  std::vector<std::string> names;
  for (auto& [appearance, name] : Appearances) names.push_back(name);
  NavigationController()->Push(
      UIOptionListPicker::Instantiate(Strings::appearance, "", IndexOfAppearance(), std::move(names),
                                      [](int index) { AppearanceManager::SetAppearance(Appearances[index].first); }));
}

void UIFirstSettings::LogOut() {
  auto logOut = [this] {
    RunAsync([](Ref<AsyncContext>) -> Task<> {
      // The server comes first: if this throws, the user data and the session are left as they
      // are. Only after it are the data cleared, and the session is logged out last.
      co_await LogoutUserAsync(UIApplication::VendorId());
      Settings::ClearUserData();
      Session::Instance()->Logout();
    });
  };
  // Nothing is signed out until the destructive button is pressed.
  UIGenericMenu::Open({.Title = Strings::are_you_sure,
                       .Buttons = {{.Type = UIGenericMenu::ButtonType::Destructive,
                                    .Text = Strings::sign_out,
                                    .Callback = std::move(logOut)},
                                   UIGenericMenu::Button::Cancel()}});
}

}  // namespace Vaziza::UI
