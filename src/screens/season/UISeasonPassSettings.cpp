/*
 * Fills a form from the current season and, on saving, writes it into a copy that goes to
 * SeasonPassManager. A number, colour or time that can't be read leaves the old value as it was.
 * The unfolding speed belongs to the settings and is saved even without a season.
 */
#include "screens/season/UISeasonPassSettings.h"

#include "base/ColorExtensions.h"
#include "base/Numbers.h"
#include "commands/Main.h"
#include "core/Log.h"
#include "l10n/strings/screens/season.h"
#include "screens/season/CurrentSeason.h"
#include "screens/season/Settings.h"
#include "ui/UIViewExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UISettingToggle.h"
#include "ui/fields/UITextField.h"

namespace Vaziza::UI {

VIEW_CLASS(UISeasonPassSettings, UISettingsView)

constexpr const char* TimeFormat = "%Y-%m-%d %H:%M";  // UTC

static std::string WriteTime(Clock::Utc time) {
  const auto seconds = std::chrono::system_clock::to_time_t(time);
  std::tm parts{};
  gmtime_r(&seconds, &parts);
  std::array<char, 32> text{};
  // strftime returns the count of characters written, which becomes the length of the string.
  return {text.data(), std::strftime(text.data(), text.size(), TimeFormat, &parts)};
}

static void ReadTime(const std::string& text, Clock::Utc& time) {
  std::tm parts{};
  const char* end = strptime(text.c_str(), TimeFormat, &parts);
  // strptime gives null on a mismatch, else the first character it didn't read, so "2030-05-01
  // 18:30x" is refused as well. timegm takes the parts as UTC, to match gmtime_r above.
  if (end && !*end) time = std::chrono::system_clock::from_time_t(timegm(&parts));
}

void UISeasonPassSettings::Bind() {
  NavigationItem().SetTitle(Strings::season_pass);
  BindPress(AddMainButton(Strings::save), [this] { Save(); });
  const auto season = CurrentSeason();
  if (!season) return Log::Warning("No active season found.");
  _colorField->SetValueWithoutNotify(ToHex(season->Color));
  _xpField->SetValueWithoutNotify(fmt::to_string(season->CollectedXp));
  _hasPremiumToggle->SetValueWithoutNotify(season->HasPremium);
  _seasonTitleField->SetValueWithoutNotify(season->Title);
  _seasonStartField->SetValueWithoutNotify(WriteTime(season->StartsAt));
  _seasonEndField->SetValueWithoutNotify(WriteTime(season->ExpiresAt));
  _unfoldingSpeedField->SetValueWithoutNotify(fmt::to_string(Settings::SeasonUnfoldingSpeed.Get()));
  BindPress(*_playPhoneIntroduction, [] {
    ScheduleCommand(ShowVirtualWorld());
    Module::Get<SeasonPassManager>().PlayPhoneIntroduction();
  });
}

void UISeasonPassSettings::Save() {
  const auto season = CurrentSeason();
  // An empty optional is less than any number, so this one comparison turns away both unreadable
  // and negative input.
  if (const auto delay = Parse<int32_t>(_unfoldingSpeedField->Value()); delay >= 0) Settings::SeasonUnfoldingSpeed.Set(*delay);
  if (season) {
    // Changes go into a copy, so whoever holds the present season doesn't see it half edited.
    auto changed = std::make_shared<Season>(*season);
    if (const auto color = ParseHexColor(_colorField->Value())) changed->Color = *color;
    if (const auto xp = Parse<int32_t>(_xpField->Value()); xp >= 0) changed->CollectedXp = uint32_t(*xp);
    changed->HasPremium = _hasPremiumToggle->Value();
    changed->Title = _seasonTitleField->Value();
    ReadTime(_seasonStartField->Value(), changed->StartsAt);
    ReadTime(_seasonEndField->Value(), changed->ExpiresAt);
    const auto left = Parse<int32_t>(_expireSeasonIn->Value());
    // Comes after the end field and so overrides it: 90 lets the season end in a minute and a
    // half.
    if (left > 0) changed->ExpiresAt = Clock::Current().UtcNow() + std::chrono::seconds(*left);
    Module::Get<SeasonPassManager>().UpdateSeason(changed);
  }
  GoBack();
}

}  // namespace Vaziza::UI
