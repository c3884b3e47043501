#pragma once
#include "screens/settings/Privacy.h"

namespace Vaziza::UI {

// Whoever has just come, or made the account safe, may look for friends: once, and with the phone book's help where
// there is one.
class UIRegistrationFindFriends final : public ContactsPage {
  VIEW(UIRegistrationFindFriends)

 public:
  // Or what comes after it, without a phone book. The lease is kept until both have gone.
  static void Open(Ref<const void> lease = nullptr);

 protected:
  void Bind() override;

 private:
  void UpdateUI() override {}

  BIND(UIButton, _findFriends);
  BIND(UIButton, _skip);
  Ref<const void> _lease;
};

}  // namespace Vaziza::UI
