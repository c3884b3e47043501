/*
 * Runs the page on which the user looks for rooms: a top bar, a language picker and the directory
 * itself. Bind wires the buttons and signals and ends with SetUpDirectory, which decides between
 * the starter rooms and the full list. A session may begin before or after the page appears, so
 * both moments lead to BeginSession, whose steps can be repeated. A language choice goes into the
 * settings first and is then announced by a signal.
 */
#include "screens/places/directory/UIRoomDirectory.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/RoomEvents.h"
#include "analytics/SessionEvents.h"
#include "commands/Places.h"
#include "core/signals/AppSignals.h"
#include "core/signals/RoomSignals.h"
#include "device/AppInfo.h"
#include "l10n/Settings.h"
#include "l10n/strings/screens/places/directory.h"
#include "net/ABTestingManager.h"
#include "net/ISession.h"
#include "screens/places/directory/UIDirectory.h"
#include "screens/places/directory/UILanguagesPicker.h"
#include "screens/places/search/UIUniversalSearch.h"
#include "social/INewUserJourneyManager.h"
#include "ui/texts/TextDirection.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoomDirectory, UINavigationView)

namespace {

// Without a journey manager the full directory is shown.
bool ShowsStarterRooms() {
  auto* journey = Module::TryGet<INewUserJourneyManager>();
  return journey && journey->ShowDirectoryStarterRooms();
}

}  // namespace

Ref<UIRoomDirectory> UIRoomDirectory::Instantiate(bool isEmbedded) {
  auto page = UIView::Instantiate<UIRoomDirectory>();
  page->SetEmbedded(isEmbedded);
  return page;
}

void UIRoomDirectory::SetEmbedded(bool isEmbedded) {
  _isEmbedded = isEmbedded;
  _closeButton->SetDisplay(!isEmbedded);
  _directory->HasWayUp = isEmbedded;
}

void UIRoomDirectory::Bind() {
  SetReportToAnalytics(true);
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  BindPress(*_homeButton, [] { ScheduleCommand(RouteToHomeRoom()); });
  BindPress(*_searchButton, [this] {
    if (auto* pages = NavigationController()) {
      pages->Push(UIUniversalSearch::Instantiate(UIUniversalSearch::Tab::Rooms), false);
    }
  });
  BindPress(*_closeButton, [this] { ClosePopupOrNavigateBack(*this); });
  BindPress(*_unlockDirectoryButton, [] {
    if (auto* journey = Module::TryGet<INewUserJourneyManager>()) journey->UnlockFullDirectory();
  });
  _languagesPicker->SetTooltip(FixDirection(Strings::language, nullptr));
  _languagesPicker->OnLanguageSelected = [this](auto languages) { OnRoomLanguagesChanged(std::move(languages)); };
  _directory->OnCarouselMoved = [this](auto place) {
    const bool isOver = place == UIDirectory::CarouselPlace::Above;
    _topBar->EnableInClassList("places-bar--over", isOver);
    _topBar->EnableInClassList("no-lightmode", isOver);
    _topBar->EnableInClassList("places-bar--beside", place == UIDirectory::CarouselPlace::Beside);
  };
  // The user has arrived somewhere, so a page that was opened on its own closes; an embedded one
  // stays.
  _listening.push_back(Signal::AddListener<Signals::RoomLoaded>([this](auto&) {
    if (!_isEmbedded) ClosePopupOrNavigateBack(*this);
  }));
  _listening.push_back(Signal::AddListener<Signals::SessionBegin>([this](auto&) { BeginSession(); }));
  _listening.push_back(Signal::AddListener<Signals::RefreshDirectory>([this](auto&) { _directory->Reload(true); }));
  _listening.push_back(Signal::AddListener<Signals::NewUserJourneyStateChanged>([this](auto&) {
    // Sets the directory up again just when the kind of rooms changes, for the displayed state of
    // _starterRooms remembers which kind is shown.
    if (_starterRooms->IsDisplayed() != ShowsStarterRooms()) SetUpDirectory();
    else _directory->Reload(true);  // guests are such a change, too: the list stays where it is
  }));
  SetUpDirectory();
}

// New users begin with few rooms, and ask for the others when they like.
void UIRoomDirectory::SetUpDirectory() {
  const bool areForStarters = ShowsStarterRooms();
  _starterRooms->SetDisplay(areForStarters);
  _directory->SetUp(areForStarters ? RoomDirectoryPlacement::StarterRooms : RoomDirectoryPlacement::Travel);
}

void UIRoomDirectory::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  BeginSession();
}

void UIRoomDirectory::BeginSession() {
  SetUpLanguagePicker();
  if (IsDisplayed()) ReportExperiments();
}

// Which of the directories that are tried out this user sees.
void UIRoomDirectory::ReportExperiments() {
  const auto* experiments = ABTestingManager::Instance();
  // The flag is exchanged last: without experiments or a connection the chain stops earlier, and a
  // later call can still report.
  if (!experiments || !Module::Get<ISession>().IsConnected() || std::exchange(_areExperimentsReported, true)) return;
  using Known = IABTestingManager;
  for (auto& [type, key] : {std::pair(FeatureFlagType::DirectoryV4, Known::DirectoryV4Test),
                            std::pair(FeatureFlagType::DirectoryV5, Known::DirectoryV5Test)}) {
    const std::string variant = experiments->GetVariantForFeatureFlag(type).value_or("");
    if (variant.empty()) continue;
    Analytics::Log(Analytics::AbTestExposureEvent{std::string(key), variant, AppInfo::Current().VendorId});
  }
}

void UIRoomDirectory::SetUpLanguagePicker() {
  // False until the available languages are known; a later BeginSession tries again.
  if (!_languagesPicker->SetUpLanguagesPicker()) return;
  // Has to follow the setup, which resets a new list to its first language.
  _languagesPicker->SelectLanguages(Settings::SelectedContentLanguages);
  // The picker opens by itself once, on a page that stands alone and is visible. The setting is
  // written before it opens, so coming back here doesn't open it twice.
  if (_isEmbedded || !IsDisplayed() || Settings::ShownContentLanguagePicker.Get()) return;
  Settings::ShownContentLanguagePicker.Set(true);
  _languagesPicker->OpenPickerView();
}

void UIRoomDirectory::OnRoomLanguagesChanged(std::vector<std::string> languages) {
  // A copy, since the update below changes the setting.
  const auto before = Settings::SelectedContentLanguages;
  Settings::UpdateSelectedContentLanguages(std::move(languages));
  // Dispatched after the update, so that listeners read the new languages.
  Signal::Dispatch(Signals::DirectoryLanguagesChanged());
  const auto device = Settings::InputLanguage.Get();
  // Reported just when the input language was the sole choice before: en alone, changed to en and
  // de, logs en and the new list joined by commas.
  if (!device || before != std::vector{*device}) return;
  Analytics::Log(Analytics::ChangedDefaultContentLanguage{
      *device, fmt::format("{}", fmt::join(Settings::SelectedContentLanguages, ","))});
}

void UIRoomDirectory::Reset() {
  if (auto* pages = NavigationController()) pages->Reset();
  _directory->Reset();
}

void UIRoomDirectory::OnDispose() {
  UINavigationView::OnDispose();
  // The listeners capture this, so they go with the page.
  _listening.clear();
}

}  // namespace Vaziza::UI
