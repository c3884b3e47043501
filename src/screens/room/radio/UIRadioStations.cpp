/*
 * Lets the user search radio stations, listen to them and choose one, type an address by hand, or
 * turn the radio off. Bind remembers the music and silences it; Preview then plays one station at
 * a time, and the provider's cells show which. Each choice, typed addresses included, goes through
 * Select, which reports it to OnSelected and closes the page. If the page goes without a choice,
 * OnDispose brings the earlier music back. _previewed and _isChosen carry the state between these
 * steps.
 */
#include "screens/room/radio/UIRadioStations.h"

#include "commands/PopupCommands.h"
#include "core/signals/RoomSignals.h"
#include "device/audio/AVManager.h"
#include "device/audio/Settings.h"
#include "l10n/strings/screens/room/radio.h"
#include "rooms/RadioManager.h"
#include "screens/main/GameMusic.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UISettingToggle.h"
#include "ui/fields/UITextField.h"
#include "ui/lists/UICollectionCells.h"
#include "ui/lists/UICollectionSearchProvider.h"
#include "ui/lists/UIRecyclableCell.h"
#include "ui/pages/UINavigationController.h"
#include "ui/texts/UILabel.h"
#include "world/Room.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRadioStations, UINavigationView)

namespace {

class UIRadioStationCell : public UIRecyclableCell {
  VIEW(UIRadioStationCell)

 public:
  void Show(const RadioStation& station, bool isCurrent, bool plays, std::function<void()> onPreview,
            std::function<void()> onSelect) {
    _nameLabel->SetPrelocalizedText(station.Name);
    _current->SetDisplay(isCurrent);
    EnableInClassList("station--plays", plays);
    // The icon only plays the station, while a press on the rest of the cell chooses it.
    BindPress(*_playIcon, std::move(onPreview));
    BindPress(*this, std::move(onSelect));
  }

 private:
  BIND(UILabel, _nameLabel);
  BIND(VisualElement, _current);
  BIND(VisualElement, _playIcon);
};
VIEW_CLASS(UIRadioStationCell, UIRecyclableCell)

// A station that the directory does not know.
class UIRadioStationUrl : public UINavigationView {
  VIEW(UIRadioStationUrl)

 public:
  std::function<void(const RadioStation&)> OnSave;

  void Show(const RadioStation& station) {
    _urlTextField->SetValueWithoutNotify(station.Url);
    _nameTextField->SetValueWithoutNotify(station.Name);
    // The values above were set without a change event, so the button has to be updated by hand.
    UpdateSaveButton();
  }
  void ForgetCallbacks() override {
    UINavigationView::ForgetCallbacks();
    // OnSave holds a bare pointer to the picker that opened this page.
    OnSave = nullptr;
  }

 protected:
  void Bind() override {
    NavigationItem().SetRight(_saveButton.Get());
    for (auto* field : {_urlTextField.Get().get(), _nameTextField.Get().get()}) {
      field->RegisterCallback<Engine::ChangeEvent<std::string>>([this](auto&) { UpdateSaveButton(); }).Keep();
    }
    BindPress(*_saveButton, [this] {
      // The order is that of RadioStation's fields as used here: name first, then address.
      if (OnSave) OnSave({_nameTextField->Value(), _urlTextField->Value()});
    });
  }

 private:
  void UpdateSaveButton() {
    _saveButton->SetEnabled(!_urlTextField->Value().empty() && !_nameTextField->Value().empty());
  }

  BIND(UITextField, _urlTextField);
  BIND(UITextField, _nameTextField);
  BIND(UIButton, _saveButton);
};
VIEW_CLASS(UIRadioStationUrl, UINavigationView)

}  // namespace

class RadioStationsProvider final : public UICollectionSearchProvider<RadioStation> {
 public:
  explicit RadioStationsProvider(UIRadioStations& picker) : _picker(picker) {}

 private:
  bool CanSearch(const std::string&) const override { return true; }
  Task<Result> SearchPageAsync(std::string text, PageRequest page) override {
    // The cursor is the number of stations already fetched, written as text. An empty one starts
    // at 0; if 20 stations come, the next is "20", and after 20 more "40". There is no total to
    // compare with, so the search goes on until a page comes back empty.
    const int offset = page.Cursor.empty() ? 0 : std::stoi(page.Cursor);
    // An empty field still shows something to choose from.
    if (text.empty()) text = "hits";
    auto stations = co_await Module::Get<RadioManager>().SearchStationsByNameAsync(text, offset);
    const int next = offset + int(stations.size());
    const bool hasMore = !stations.empty();
    co_return PrefetchResult(std::move(stations), hasMore, std::to_string(next));
  }
  // The address identifies a station here, as it does for the current and the previewed one; two
  // entries with the same address count as one.
  std::string IdOf(const RadioStation& station) const override { return station.Url; }
  Ref<UIView> AsyncCellForIndex(int) override { return UIView::Instantiate<UIRadioStationCell>(); }
  void BindCell(UIView& cell, int index) override {
    UICollectionSearchProvider::BindCell(cell, index);
    const auto& station = Items()[size_t(index)];
    // Both presses take copies, since the reference into Items() need not outlast a new search.
    static_cast<UIRadioStationCell&>(cell).Show(
        station, _picker._current && station.Url == _picker._current->Url, station.Url == _picker._previewed,
        [this, url = station.Url] { _picker.Preview(url); }, [this, station] { _picker.Select(station); });
  }

  UIRadioStations& _picker;
};

void UIRadioStations::Open(std::optional<RadioStation> current,
                           std::function<void(const std::optional<RadioStation>&)> onSelected) {
  auto view = Instantiate<UIRadioStations>();
  view->_current = std::move(current);
  view->OnSelected = std::move(onSelected);
  ScheduleCommand(OpenRoomInfoPopup{OpenFullscreen{.View = view}});
}

void UIRadioStations::Bind() {
  NavigationItem().SetTitle(Strings::radio_stations);
  NavigationItem().SetRight(_urlButton.Get());
  // Has to come before StopMusic, or there would be nothing left to remember.
  _goOn = GameMusic::Remember();
  Module::Get<AVManager>().StopMusic(true);  // what is listened to here plays alone
  BindPress(*_urlButton, [this] { EnterAddress(); });
  BindPress(*_disableButton, [this] { Select(std::nullopt); });
  _provider = std::make_shared<RadioStationsProvider>(*this);
  _stationsSection->SetProvider(_provider);
  _search->RegisterCallback<Engine::ChangeEvent<std::string>>([this](auto& change) {
    // Under three UTF-16 units the text counts as empty, which the provider turns into its default
    // search: "ro" gives the same list as an empty field, "roc" is searched for itself.
    _provider->Search(Utf16Length(change.newValue) < 3 ? "" : change.newValue);
  }).Keep();
  // Set without an event, so that opening the page does not itself change the volume.
  _muteToggle->SetValueWithoutNotify(Settings::MusicVolume.Get() == 0);
  _muteToggle->RegisterCallback<Engine::ChangeEvent<bool>>([](auto& change) {
    Settings::MuteMusic(change.newValue);
  }).Keep();
}

void UIRadioStations::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::RadioError>([this](auto&) {
    if (!_previewed.empty()) Preview("");  // it can be tried again
  });
}

void UIRadioStations::OnDispose() {
  UINavigationView::OnDispose();
  // After a choice the music is left as Select put it, since going back would drown the new
  // station.
  if (_isChosen) return;
  const auto* room = VirtualWorld::Room::Current();
  if (room && room->Is3D()) _goOn();
  else GameMusic::Update();  // the room's own again
}

void UIRadioStations::ForgetCallbacks() {
  UINavigationView::ForgetCallbacks();
  OnSelected = nullptr;
}

void UIRadioStations::Preview(const std::string& url) {
  // Pressing the station that plays ends it: with "a" playing, "a" gives an empty string and
  // silence, while "b" replaces it. An empty address always ends the preview.
  _previewed = _previewed == url ? "" : url;
  if (_previewed.empty()) Module::Get<AVManager>().StopMusic(true);
  else Module::Get<AVManager>().PlayMusic(_previewed);
  // The mark of the playing station sits on the cells, so the old and the new one must both be
  // bound again.
  _provider->RebindCells();
}

void UIRadioStations::Select(const std::optional<RadioStation>& station) {
  // Set before the page closes, because OnDispose reads it.
  _isChosen = true;  // the room plays it in a moment
  // A station that is already being previewed plays on without a gap; any other choice, or none,
  // silences the preview.
  if (!station || station->Url != _previewed) Module::Get<AVManager>().StopMusic(true);
  if (OnSelected) OnSelected(station);
  ClosePopupOrNavigateBack(*this);
}

void UIRadioStations::EnterAddress() {
  auto page = Instantiate<UIRadioStationUrl>();
  // Starts from the room's current station, so that it can be corrected; without one both fields
  // are empty and saving is disabled.
  page->Show(_current.value_or(RadioStation()));
  page->OnSave = [this](auto& station) { Select(station); };
  NavigationController()->Push(page);
}

}  // namespace Vaziza::UI
