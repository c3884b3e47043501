/*
 * Lets the user pick content languages by turning codes into indices of a popup list and back.
 * SetUpLanguagesPicker fills _languages and the choices once the settings know them; until then
 * selections come out empty. Changes made in the popup reach OnLanguageSelected, while those set
 * from code don't.
 */
#include "screens/places/directory/UILanguagesPicker.h"

#include "l10n/ContentLanguage.h"
#include "l10n/Settings.h"
#include "l10n/strings/screens/places/directory.h"

namespace Vaziza::UI {

VIEW_CLASS(UILanguagesPicker, UIPopupPicker)

void UILanguagesPicker::Bind() {
  UIPopupPicker::Bind();
  HasDefault = false;  // the first language is one like the others
  HasFallback = true;
  RegisterCallback<Engine::IntListChangeEvent>([this] {
    if (OnLanguageSelected) OnLanguageSelected(SelectedLanguages());
  }).Keep();
  SetUpLanguagesPicker();
}

bool UILanguagesPicker::SetUpLanguagesPicker() {
  const auto& available = Settings::AvailableContentLanguages;
  // Nothing new to show: the answer tells whether an earlier call has already filled the list.
  if (available.empty() || available == _languages) return !_languages.empty();
  _languages = available;
  MaxSelectionCount = static_cast<int>(_languages.size());
  std::vector<std::string> names, codes;
  for (auto& code : _languages) {
    names.push_back(ContentLanguage(code).DisplayName);
    codes.push_back(ToUpper(code));
  }
  SetChoiceKeys(std::move(names));
  SetDisplayKeys(std::move(codes));
  SetTitle(Strings::language);
  SetSubtitle(Strings::select_languages_of_rooms_youd_like_to_see);
  // A fresh list starts on its first language, so owners call SelectLanguages after this to
  // restore theirs.
  SetValueWithoutNotify({0});
  return true;
}

// Codes that aren't available are dropped: with en and de on offer, choosing de and fr gives the
// index 1 alone.
void UILanguagesPicker::SelectLanguages(const std::vector<std::string>& languages) {
  std::vector<int> indices;
  for (int i = 0; i < std::ssize(_languages); ++i) {
    if (std::ranges::count(languages, _languages[i]) > 0) indices.push_back(i);
  }
  SetValueWithoutNotify(std::move(indices));
}

std::vector<std::string> UILanguagesPicker::SelectedLanguages() const {
  std::vector<std::string> languages;
  for (int i = 0; i < std::ssize(_languages); ++i) {
    if (std::ranges::count(Value(), i) > 0) languages.push_back(_languages[i]);
  }
  return languages;
}

void UILanguagesPicker::ForgetCallbacks() {
  UIPopupPicker::ForgetCallbacks();
  OnLanguageSelected = nullptr;
}

}  // namespace Vaziza::UI
