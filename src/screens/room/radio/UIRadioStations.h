#pragma once
#include "rooms/RadioStation.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class RadioStationsProvider;
class UICollectionCells;
class UISettingToggle;
class UITextField;

// Chooses the station that a room plays: one listens before one decides.
class UIRadioStations : public UINavigationView {
  VIEW(UIRadioStations)

 public:
  std::function<void(const std::optional<RadioStation>&)> OnSelected;  // none: the radio is turned off
  static void Open(std::optional<RadioStation> current,
                   std::function<void(const std::optional<RadioStation>&)> onSelected);
  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  friend class RadioStationsProvider;
  void Preview(const std::string& url);  // or ends that, if it plays
  void Select(const std::optional<RadioStation>& station);
  void EnterAddress();

  BIND(VisualElement, _urlButton);
  BIND(VisualElement, _disableButton);
  BIND(UITextField, _search);
  BIND(UICollectionCells, _stationsSection);
  BIND(UISettingToggle, _muteToggle);
  std::optional<RadioStation> _current;
  std::string _previewed;  // address; empty: nothing plays
  std::function<void()> _goOn;  // with what played until this page came
  bool _isChosen = false;
  Ref<RadioStationsProvider> _provider;
};

}  // namespace Vaziza::UI
