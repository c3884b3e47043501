#pragma once
#include "ui/fields/UIPopupPicker.h"

namespace Vaziza::UI {

// Which languages the rooms speak that the user wants to see, as codes. Whoever owns it keeps the choice.
class UILanguagesPicker : public UIPopupPicker {
  VIEW(UILanguagesPicker)

 public:
  std::function<void(std::vector<std::string> languages)> OnLanguageSelected;
  bool SetUpLanguagesPicker();  // once the session has told which there are; until then false
  void SelectLanguages(const std::vector<std::string>& languages);  // tells nobody
  std::vector<std::string> SelectedLanguages() const;

  void ForgetCallbacks() override;

 protected:
  void Bind() override;

 private:
  std::vector<std::string> _languages;  // that there are
};

}  // namespace Vaziza::UI

namespace Vaziza::Signals {

struct DirectoryLanguagesChanged {};  // directories are about others now

}  // namespace Vaziza::Signals
