#pragma once
#include "screens/settings/UISettingsView.h"

namespace Vaziza {
struct ActiveSubscriptionInfo;
struct UserProfile;
}

namespace Vaziza::UI {

// For subscribers: what they get, and what they may set.
class UIManageSubscription final : public UISettingsView {
  VIEW(UIManageSubscription)

 public:
  static void Open();  // for others it is the way to become one

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Load();
  Task<> LoadAsync();
  void ShowFeatures(const ActiveSubscriptionInfo& subscription);
  void ShowProfile(Ref<const UserProfile> profile);
  void OpenBadge();

  BIND(VisualElement, _featuresContainer);
  BIND(UISettingButton, _vazizaBadgeButton);
  Ref<const UserProfile> _profile;  // none before it has come
};

}  // namespace Vaziza::UI
