#pragma once
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UIDirectory;
class UILanguagesPicker;

// The page on which one decides where to go. It is a page of the main screen, or lies over it; then it closes once the
// user is somewhere else.
class UIRoomDirectory : public UINavigationView, public IPanelConfigurator {
  VIEW(UIRoomDirectory)

 public:
  static Ref<UIRoomDirectory> Instantiate(bool isEmbedded);
  void SetEmbedded(bool isEmbedded);  // a page of the main screen
  void Reset() override;
  std::string_view PanelClass() const override { return "panel-controller-travel"; }

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  void SetUpDirectory();
  void BeginSession();
  void SetUpLanguagePicker();
  void ReportExperiments();
  void OnRoomLanguagesChanged(std::vector<std::string> languages);

  BIND(UIDirectory, _directory);
  BIND(Engine::VisualElement, _topBar);
  BIND(Engine::VisualElement, _homeButton);
  BIND(Engine::VisualElement, _searchButton);
  BIND(UILanguagesPicker, _languagesPicker);
  BIND(Engine::VisualElement, _closeButton);
  BIND(Engine::VisualElement, _starterRooms);
  BIND(UIButton, _unlockDirectoryButton);
  bool _isEmbedded = true, _areExperimentsReported = false;
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::UI
