#include "screens/start/UIRegistrationFindFriends.h"

#include "commands/PopupCommands.h"
#include "device/Platform.h"
#include "screens/people/UIFindFriends.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRegistrationFindFriends, ContactsPage)

namespace {

void OpenFinder(bool skipContactsSync) {
  using enum UIFindFriends::UIFindFriendsMode;
  ScheduleCommand(OpenFullscreen{.View = UIFindFriends::Instantiate(Registration, skipContactsSync)});
}

}  // namespace

void UIRegistrationFindFriends::Open() {
  if (!Platform::Current().HasPhoneBook) return OpenFinder(true);
  ScheduleCommand(
      OpenModal{.View = UIView::Instantiate<UIRegistrationFindFriends>(), .CreateNavController = true});
}

void UIRegistrationFindFriends::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  BindPress(*_findFriends, [this] {
    WithPhoneNumber("ContactSync", Strings::we_need_phone_number_for_contacts, [this] {
      Do(Strings::phone_contacts_synced, []() -> Task<bool> {
        if (!co_await ContactsUpload("ContactSync").RunAsync()) co_return false;
        OpenFinder(false);
        co_return true;
      });
    });
  });
  BindPress(*_skip, [this] {
    OpenFinder(true);
    GoBack();
  });
}

}  // namespace Vaziza::UI
