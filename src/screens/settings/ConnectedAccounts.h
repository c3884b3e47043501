#pragma once
#include "screens/settings/UISettingsView.h"

// The other services with whose accounts the user can sign in.
namespace Vaziza::UI {

std::vector<fbs::networking::http::AnyLoginType> ConnectedServices();

class UIConnectedAccounts final : public UISettingsView {
  VIEW(UIConnectedAccounts)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
};

// One of them: connects it, or takes it away.
class UIConnectedAccountSettings final : public UISettingsView {
  VIEW(UIConnectedAccountSettings)

 public:
  using AnyLoginType = fbs::networking::http::AnyLoginType;
  static Ref<UIConnectedAccountSettings> Instantiate(AnyLoginType service);

 protected:
  void OnDisplayBegin() override;

 private:
  void UpdateUI();
  void Connect();
  void Disconnect();
  bool MayDisconnect() const;

  BIND(VisualElement, _serviceIcon);
  BIND(VisualElement, _serviceStand);
  BIND(UILabel, _usernameLabel);
  BIND(UILabel, _logInUsingServiceLabel);
  BIND(UILabel, _privacyLabel);
  BIND(UILabel, _youCanDisconnectLabel);
  BIND(UIButton, _connectButton);
  BIND(UILabel, _connectLabel);
  BIND(UIButton, _disconnectButton);
  BIND(UILabel, _disconnectLabel);
  AnyLoginType _service{};
};

}  // namespace Vaziza::UI
