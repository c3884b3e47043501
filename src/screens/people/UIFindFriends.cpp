/*
 * Finds people to follow: suggestions, users of the phone book who are here already, contacts who
 * can be invited, and in a contact search anybody whom the text finds. The page first checks
 * whether contacts may be compared, then Show chooses a kind of suggestion and makes a provider
 * for it. That provider mixes titles, suggestions, contacts and users in one list, and each
 * keystroke makes it search again. During registration the page goes in two steps, from contacts
 * to recommendations, while elsewhere the contacts get a page of their own. At the end come a
 * plain list of contacts and the prompt for the missing permission.
 */
#include "screens/people/UIFindFriends.h"

#include "base/SearchText.h"
#include "commands/DeepLinkBuilder.h"
#include "core/Log.h"
#include "core/signals/AppSignals.h"
#include "core/signals/NotificationSignals.h"
#include "core/signals/UserSignals.h"
#include "device/INativePluginManager.h"
#include "device/Platform.h"
#include "l10n/strings/screens/people.h"
#include "net/InBackground.h"
#include "screens/people/UIFriendSuggestionCell.h"
#include "screens/people/UIUserList.h"
#include "screens/people/UIUserListCell.h"
#include "screens/settings/Privacy.h"
#include "social/Contact.h"
#include "social/UserPrivacyManager.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UITextField.h"
#include "ui/images/UIImage.h"
#include "ui/images/UserImages.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionCells.h"
#include "ui/lists/UICollectionSearchProvider.h"
#include "ui/lists/UICollectionSkeletonAsyncProvider.h"
#include "ui/pages/UINavigationController.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIFindFriends, UINavigationView)

namespace {

// The text names the user twice, once in words and once in the link to the profile, which is built
// from the same name.
std::string Invitation() {
  const auto& name = User::Local()->Name;
  return Strings::join_me_on_vaziza.Format(name, DeepLinkBuilder::BuildUserProfileLinkByUsername(name));
}

// Not every device has a phone book, even if its user shares that of another one.
Task<bool> IsContactsPermissionGranted() {
  // Where there is no plugin manager this is null, and the answer below is no without any call.
  auto* plugins = Module::TryGet<INativePluginManager>();
  try {
    co_return plugins&& co_await plugins->IsContactsPermissionGranted();
  } catch (const OperationCancelled&) {
    // A cancelled wait says nothing about the permission, so it is passed on and ends the caller
    // too. Other errors count as no permission.
    throw;
  } catch (const Error& error) {
    Log::Warning("UIFindFriends: {}", error.Message());
    co_return false;
  }
}

Task<std::vector<Inbox::Contact>> LoadContacts() {
  // The phone book is read only once permission is certain; without it the list is simply empty,
  // which callers treat like an empty phone book.
  if (!co_await IsContactsPermissionGranted()) co_return {};
  co_return co_await Module::Get<INativePluginManager>().LoadContacts();
}

}  // namespace

// Somebody of the phone book who is not there yet.
class UIInviteFriendsCell : public UIRecyclableCell {
  VIEW(UIInviteFriendsCell)

 public:
  void BindContact(const std::string& name, const std::string& phoneNumber) {
    _name->SetPrelocalizedText(name);
    _phoneNumber->SetPrelocalizedText(phoneNumber);
    // The invitation is written when the button is pressed, not when the cell is bound, so it has
    // the name that the user has by then.
    BindPress(*_add, [phoneNumber] { Signal::Dispatch(Signals::SendSms{phoneNumber, Invitation()}); });
  }

 private:
  BIND(UILabel, _name);
  BIND(UILabel, _phoneNumber);
  BIND(UIButton, _add);
};
VIEW_CLASS(UIInviteFriendsCell, UIRecyclableCell)

// Leads to the phone book, or to where it can be compared with the users.
class UIContactsCell : public UIRecyclableCell {
  VIEW(UIContactsCell)

 public:
  void Show(std::string title, std::string about) {
    LoadFigure(*_person, User::Local(), UserFigure::Leaning);
    _title->SetPrelocalizedText(std::move(title));
    _about->SetPrelocalizedText(std::move(about));
  }

 private:
  BIND(UIImage, _person);
  BIND(UILabel, _title);
  BIND(UILabel, _about);
};
VIEW_CLASS(UIContactsCell, UIRecyclableCell)

class UIFindFriendsSectionTitleCell : public UIRecyclableCell {
  VIEW(UIFindFriendsSectionTitleCell)

 public:
  void BindTitle(std::string title) { _name->SetPrelocalizedText(std::move(title)); }

 private:
  BIND(UILabel, _name);
};
VIEW_CLASS(UIFindFriendsSectionTitleCell, UIRecyclableCell)

// --- The list

struct FindFriendsTitle {
  std::string Text;
};
// One number of a contact, not the contact: somebody with two numbers can have two entries, each
// with its own button.
struct InviteFriendContact {
  std::string Name, PhoneNumber;
};
struct ContactsEntry {
  std::optional<int> Count;  // none: they are not compared yet
};
using FindFriendsEntry =
    std::variant<std::monostate, FindFriendsTitle, FriendSuggestion, InviteFriendContact, UserStatus, ContactsEntry>;

// Serves one kind of suggestion for its whole life, as its fields are constant; the page makes a
// new one when it changes the kind. The alternatives of the entry's variant decide which cell is
// made and how it is bound.
class FindFriendsProvider final : public UICollectionSearchProvider<FindFriendsEntry> {
 public:
  FindFriendsProvider(FriendSuggestionType type, std::optional<ContactsEntry> contacts,
                      std::function<void()> onContacts)
      : _type(type), _contacts(contacts), _onContacts(std::move(onContacts)) {}

 private:
  // A search for nothing is allowed, as it brings the suggestions with which the page opens.
  bool CanSearch(const std::string&) const override { return true; }

  Task<Result> SearchPageAsync(std::string text, PageRequest page) override {
    const bool isFirst = page.Index == 0;
    // The first page is asked for without an id; each later one passes on the id that came with
    // the page before.
    const auto pageId = isFirst ? std::nullopt : std::optional(page.Cursor);
    auto suggested = co_await FindFriendsAsync(text.empty() ? std::nullopt : std::optional(text), pageId, _type);
    std::vector<FindFriendsEntry> entries;
    // What stands at the top belongs to the first page alone, or it would come again with each
    // further page.
    if (isFirst && _contacts) entries.emplace_back(*_contacts);
    if (isFirst && !suggested.Users.empty()) {
      const bool isOfContacts = _type == FriendSuggestionType::Contact;
      entries.emplace_back(FindFriendsTitle{isOfContacts ? Strings::already_here : Strings::recommended});
    }
    for (auto& suggestion : suggested.Users) entries.emplace_back(std::move(suggestion));
    // While there are more suggestions, the page ends here. The other groups wait for the last
    // page, so that they stand below all suggestions.
    if (suggested.NextPageId) co_return PrefetchResult(std::move(entries), true, *suggested.NextPageId);
    if (_type == FriendSuggestionType::Contact) co_await AddOthers(text, entries);
    co_return PrefetchResult(std::move(entries), false);
  }

  // Those who are not there yet, and what a search finds among everybody.
  static Task<> AddOthers(std::string text, std::vector<FindFriendsEntry>& entries) {
    // The names and the text go through the same conversion and so can be compared, while the
    // numbers are searched as they are written in the phone book.
    const auto wanted = ToSearchText(text);
    std::vector<FindFriendsEntry> invited;
    for (auto& contact : co_await LoadContacts()) {
      // If the name matches, all numbers of the contact are listed. If only one of two numbers
      // contains the text, that one is listed alone.
      const bool isNamed = ToSearchText(contact.Name).contains(wanted);
      for (auto& number : contact.PhoneNumbers) {
        if (isNamed || number.contains(wanted)) invited.emplace_back(InviteFriendContact{contact.Name, number});
      }
    }
    Add(Strings::add_your_contacts, std::move(invited), entries);
    // Without a text there is nothing to look for among all users, so the list ends with the
    // contacts.
    if (text.empty()) co_return;
    auto found = co_await SearchUsersAsync(text, 0);
    Add(Strings::users_on_vaziza, {found.SearchResult.begin(), found.SearchResult.end()}, entries);
  }
  static void Add(LocalizedString title, std::vector<FindFriendsEntry> more, std::vector<FindFriendsEntry>& entries) {
    // A group without entries gets no title either.
    if (more.empty()) return;
    entries.emplace_back(FindFriendsTitle{title});
    std::ranges::move(more, std::back_inserter(entries));
  }

  // Only suggestions have an id, as only their cells can be removed; RemoveItem is given the id of
  // the same user.
  std::string IdOf(const FindFriendsEntry& entry) const override {
    const auto* suggestion = std::get_if<FriendSuggestion>(&entry);
    return suggestion && suggestion->UserStatus.User ? suggestion->UserStatus.User->Id : "";
  }
  // The type is the position in the variant, for instance 1 for a title and 2 for a suggestion.
  // Cells of different kinds thus have different types, which the casts in BindCell rely on.
  int TypeForIndex(int index) override { return int(Items()[size_t(index)].index()); }

  Ref<UIView> AsyncCellForIndex(int index) override {
    const auto& entry = Items()[size_t(index)];
    if (std::holds_alternative<FriendSuggestion>(entry)) {
      auto cell = UIView::Instantiate<UIFriendSuggestionCell>();
      cell->OnRemoved = [this](auto& user) { RemoveItem(user->Id); };
      return cell;
    }
    if (std::holds_alternative<InviteFriendContact>(entry)) return UIView::Instantiate<UIInviteFriendsCell>();
    if (std::holds_alternative<UserStatus>(entry)) return UIView::Instantiate<UIUserListCell>();
    if (std::holds_alternative<FindFriendsTitle>(entry)) {
      return UIView::Instantiate<UIFindFriendsSectionTitleCell>();
    }
    // The contacts entry is what remains after the kinds above, so a new alternative needs its own
    // branch before this line.
    auto contacts = UIView::Instantiate<UIContactsCell>();
    BindPress(*contacts, _onContacts);
    return contacts;
  }

  void BindCell(UIView& cell, int index) override {
    UICollectionSearchProvider::BindCell(cell, index);
    const auto& entry = Items()[size_t(index)];
    if (const auto* title = std::get_if<FindFriendsTitle>(&entry)) {
      static_cast<UIFindFriendsSectionTitleCell&>(cell).BindTitle(title->Text);
    } else if (const auto* suggestion = std::get_if<FriendSuggestion>(&entry)) {
      static_cast<UIFriendSuggestionCell&>(cell).BindFriendSuggestion(*suggestion);
    } else if (const auto* contact = std::get_if<InviteFriendContact>(&entry)) {
      static_cast<UIInviteFriendsCell&>(cell).BindContact(contact->Name, contact->PhoneNumber);
    } else if (const auto* user = std::get_if<UserStatus>(&entry)) {
      static_cast<UIUserListCell&>(cell).Show(*user);
    } else if (const auto* contacts = std::get_if<ContactsEntry>(&entry)) {
      auto& shown = static_cast<UIContactsCell&>(cell);
      // Two uses of one cell: with a count it leads to the compared contacts, and a count of 0 is
      // still a count. Without one it explains what comparing them would bring.
      if (contacts->Count) shown.Show(Strings::contacts, LocalizedValue::Numeric(*contacts->Count));
      else shown.Show(Strings::contacts_sync_title, Strings::contacts_sync_enable_desc);
    }
  }

  const FriendSuggestionType _type;
  const std::optional<ContactsEntry> _contacts;
  const std::function<void()> _onContacts;
};

// --- The page

Ref<UIFindFriends> UIFindFriends::Instantiate(UIFindFriendsMode mode, bool skipContactsSync) {
  auto page = UIView::Instantiate<UIFindFriends>();
  // The mode must be set before Load, which ends in Show, and there it decides on the title, the
  // search field and the first list.
  page->_mode = mode;
  page->_bottomContainer->SetDisplay(mode == UIFindFriendsMode::Registration);
  page->Load(skipContactsSync);
  return page;
}

void UIFindFriends::Bind() {
  auto invite = Engine::Make<UIButton>(Strings::invite);
  invite->AddToClassList("button-primary-text-no-outline");
  // The button is captured as a plain pointer, so that its own handler does not keep it alive.
  BindPress(*invite, [button = invite.get()] {
    Signal::Dispatch(Signals::ShareText{.Text = Invitation(), .SourceRect = button->WorldBound(),
                                        .ContentType = ShareContentType::InviteLink});
  });
  NavigationItem().SetRight(invite);
  _search->BlurOnReturn();
  _search
      ->RegisterCallback<Engine::StringChangeEvent>([this](auto& change) {
        // Until the first list is ready there is no provider, and what is typed is not lost: Show
        // reads the field when it makes one.
        if (_provider) _provider->Search(change.newValue);
      })
      .Keep();
  BindPress(*_next, [this] { Show(FriendSuggestionType::Recommended); });
  BindPress(*_done, [this] { ClosePopupOrNavigateBack(*this); });
  // Also while a page covers this one, where the phone book is compared
  _listening = Signal::AddListener<Signals::UserPrivacyUpdated>([this](auto&) { Load(false); });
}

void UIFindFriends::Load(bool skipContactsSync) {
  RunAsync(
      [this, skipContactsSync](Ref<AsyncContext>) -> Task<> {
        // The check comes first because both the choice below and the entries in Show depend on
        // its result. If it is skipped, _isContactSyncEnabled keeps the value it has.
        if (!skipContactsSync) co_await InBackground("UIFindFriends.Load", CheckContacts());  // there are others, too
        if (IsDisposed()) co_return;
        // Registration begins with the contacts if they may be compared, and the next button leads
        // on to the recommendations. In all other cases those come at once.
        const bool beginsWithContacts = _isContactSyncEnabled && _mode == UIFindFriendsMode::Registration;
        Show(beginsWithContacts ? FriendSuggestionType::Contact : FriendSuggestionType::Recommended);
      },
      {.modal = false, .disable = false});
}

Task<> UIFindFriends::CheckContacts() {
  const auto privacy = co_await Module::Get<UserPrivacyManager>().GetPrivacySettings();
  // Both are needed, the user's setting and the permission of this device. The device is not asked
  // if the setting is off.
  _isContactSyncEnabled = privacy->ContactSyncEnabled && co_await IsContactsPermissionGranted();
}

// Sets the title, field and buttons at once, then makes the list, which may have to wait for the
// phone book. Can be called again at any time to change the kind.
void UIFindFriends::Show(FriendSuggestionType type) {
  const bool isRegistration = _mode == UIFindFriendsMode::Registration,
             isContacts = type == FriendSuggestionType::Contact;
  // Remembered before the wait, so that the task below can tell whether another call has come in
  // between.
  _type = type;
  NavigationItem().SetTitle(isContacts && !isRegistration ? Strings::contacts : Strings::find_friends);
  // Hidden only for the recommendations during registration, which are a step to look through and
  // not to search.
  _search->Parent()->SetDisplay(!isRegistration || isContacts);
  _next->SetDisplay(isContacts);
  _done->SetDisplay(!isContacts);

  RunAsync(
      [this, type, isContacts, isRegistration](Ref<AsyncContext>) -> Task<> {
        std::optional<ContactsEntry> contacts;
        // An entry without a count offers to compare the contacts, and only on a platform that has
        // a phone book.
        if (!isContacts && !_isContactSyncEnabled && Platform::Current().HasPhoneBook) contacts.emplace();
        // An entry with a count, 120 for a phone book of 120 contacts, however many numbers they
        // have. Registration leaves it out.
        if (!isContacts && _isContactSyncEnabled && !isRegistration) {
          contacts = ContactsEntry{int((co_await LoadContacts()).size())};
        }
        // If the next button is pressed while the contacts load, _type has changed and this older
        // list must not replace the newer one.
        if (_type != type || IsDisposed()) co_return;
        _provider = std::make_shared<FindFriendsProvider>(type, contacts, [this] { OpenContacts(); });
        // Begins with what the field holds now, so the text survives a change of list.
        _provider->Search(_search->Value());
        _cells->SetProvider(_provider);
      },
      {.modal = false, .disable = false});
}

// Needs a navigation controller to push onto, and does nothing without one.
void UIFindFriends::OpenContacts() {
  auto* controller = NavigationController();
  if (!controller) return;
  // Without consent or permission the way leads to the page where comparing can be turned on.
  if (!_isContactSyncEnabled) return controller->Push(UIContactsSync::Instantiate("FindFriends"));
  // Made without the static Instantiate, so no Load runs that would begin with the
  // recommendations. What Load would have found out is therefore set by hand below, before Show
  // reads it.
  auto contacts = UIView::Instantiate<UIFindFriends>();
  contacts->_bottomContainer->SetDisplay(false);
  contacts->_isContactSyncEnabled = true;
  contacts->Show(FriendSuggestionType::Contact);
  controller->Push(contacts);
}

void UIFindFriends::OnDispose() {
  UINavigationView::OnDispose();
  _listening.Close();
  // Sent however the page goes away, by the done button or otherwise, so registration goes on in
  // each case. Other modes must not send it.
  if (_mode == UIFindFriendsMode::Registration) Signal::Dispatch(Signals::RegistrationCompleted());
}

namespace {

// The same suggestions of contacts as above, but without search, titles or invitations, and with
// placeholders while the first page loads.
class ContactsProvider final : public UICollectionSkeletonAsyncProvider<FriendSuggestion> {
  Task<Result> FetchPageAsync(PageRequest page) override {
    const auto pageId = page.Index == 0 ? std::nullopt : std::optional(page.Cursor);
    auto found = co_await FindFriendsAsync({}, pageId, FriendSuggestionType::Contact);
    // The last page has no next id; the empty string then only fills the place, as the flag before
    // it already says that nothing follows.
    co_return PrefetchResult(std::move(found.Users), found.NextPageId.has_value(), found.NextPageId.value_or(""));
  }
  std::string IdOf(const FriendSuggestion& suggestion) const override {
    return suggestion.UserStatus.User ? suggestion.UserStatus.User->Id : "";
  }
  Ref<UIView> AsyncCellForIndex(int) override {
    auto cell = UIView::Instantiate<UIFriendSuggestionCell>();
    cell->OnRemoved = [this](auto& user) { RemoveItem(user->Id); };
    return cell;
  }
  void Bind(UIView& cell, int index) override {
    static_cast<UIFriendSuggestionCell&>(cell).BindFriendSuggestion(Items()[size_t(index)], true);
  }
  Ref<UIView> SkeletonCell() override { return UIView::Instantiate<UIUserSkeletonCell>(); }
  int NumberOfSkeletonCells() override { return 9; }
};

}  // namespace

Ref<UIView> MakeContactsPage() {
  return UIUserList::Instantiate(Strings::contacts_on_vaziza, std::make_shared<ContactsProvider>());
}

void OpenGrantContactsPermission() {
  auto open = [] {
    // Looked up at the press, not when the prompt opens; where there is no plugin manager, the
    // button opens no settings.
    if (auto* plugins = Module::TryGet<INativePluginManager>()) {
      Async::Run([plugins] { return plugins->OpenNotificationSettings(); });
    }
  };
  using enum UIGenericMenu::ButtonType;
  UIGenericMenu::Open({.Title = Strings::enable_permissions,
                       .Icon = UIGenericMenu::IconType::Alert,
                       .Content = Engine::Make<UILabel>(Strings::vaziza_has_no_access_to_contacts),
                       .Buttons = {{.Type = Primary25, .Text = Strings::go_to_settings, .Callback = open},
                                   {.Type = GrayTransparent, .Text = Strings::not_now}}});
}

}  // namespace Vaziza::UI
