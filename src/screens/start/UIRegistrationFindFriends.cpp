/*
 * Offers the search for friends after registration, at most once in a row for the same user. With
 * a phone book this page comes first and can upload the contacts; without one the finder opens
 * directly. The lease is passed along from page to page.
 */
#include "screens/start/UIRegistrationFindFriends.h"

#include "commands/PopupCommands.h"
#include "device/Platform.h"
#include "device/SettingsStore.h"
#include "l10n/strings/screens/start.h"
#include "screens/people/UIFindFriends.h"
#include "social/User.h"
#include "ui/UIViewExtensions.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRegistrationFindFriends, ContactsPage)

namespace {

constexpr Setting<std::optional<std::string>> OfferedTo{"Vaziza.FindFriendsOfferedTo"};  // the last user's id

void OpenFinder(bool skipContactsSync, Ref<const void> lease) {
  const auto finder = UIFindFriends::Instantiate(UIFindFriends::UIFindFriendsMode::Registration, skipContactsSync);
  // The function does nothing: it is there to hold the lease until the finder has gone.
  WhenGone(*finder, [lease = std::move(lease)] {});
  ScheduleCommand(OpenFullscreen{.View = finder});
}

}  // namespace

void UIRegistrationFindFriends::Open(Ref<const void> lease) {
  const auto& user = User::Local();
  // Only the last user is remembered: after A and then B, A would be asked again.
  if (!user || OfferedTo.Get() == user->Id) return;
  OfferedTo.Set(user->Id);
  if (!Platform::Current().HasPhoneBook) return OpenFinder(true, std::move(lease));
  auto page = UIView::Instantiate<UIRegistrationFindFriends>();
  page->_lease = std::move(lease);
  ScheduleCommand(OpenModal{.View = page, .CreateNavController = true});
}

void UIRegistrationFindFriends::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  BindPress(*_findFriends, [this] {
    WithPhoneNumber("ContactSync", Strings::we_need_phone_number_for_contacts, [this] {
      Do(Strings::phone_contacts_synced, [lease = _lease]() -> Task<bool> {
        // If the upload fails, the finder is not opened and this page stays.
        if (!co_await ContactsUpload("ContactSync").RunAsync()) co_return false;
        OpenFinder(false, lease);
        co_return true;
      });
    });
  });
  BindPress(*_skip, [this] {
    // The finder gets its own hold on the lease before this page goes.
    OpenFinder(true, _lease);
    GoBack();
  });
}

}  // namespace Vaziza::UI
