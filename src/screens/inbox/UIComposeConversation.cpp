/*
 * Lets the user search for people and pick them, then opens a conversation with them or adds them
 * to an existing one. Typed text goes to the PeoplePicker, which looks people up through
 * FindPartners and serves as the provider of the list. ShowPicked redraws everything that depends
 * on the picks. Whether _existing is set decides the titles, who counts as already in, and what
 * Finish does.
 */
#include "screens/inbox/UIComposeConversation.h"

#include "commands/People.h"
#include "core/Async.h"
#include "l10n/strings/screens/inbox.h"
#include "screens/inbox/ConversationOpener.h"
#include "screens/inbox/conversation/UIUserStand.h"
#include "screens/people/PeoplePicker.h"
#include "social/User.h"
#include "social/UserLists.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/IInboxManager.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/KeyboardAtHand.h"
#include "ui/fields/UISearchControl.h"
#include "ui/fields/UITextField.h"
#include "ui/images/UserImages.h"
#include "ui/lists/UICollection.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIComposeConversation, UINavigationView)

// Without a text, those whom the user has met lately.
static Task<PeoplePicker::Found> FindPartners(std::string text, int) {
  // The answer carries two lists, and the text decides which is read: recent people without one,
  // search results with one.
  const auto found = co_await SearchUsersAsync(text.empty() ? std::nullopt : std::optional(text), 0);
  PeoplePicker::Found partners;
  for (auto& status : text.empty() ? found.Recent : found.SearchResult) {
    // Entries without a user are left out, and so is the local user.
    if (status.User && !status.User->IsLocal()) partners.People.push_back(status.User);
  }
  co_return partners;
}

Ref<UIComposeConversation> UIComposeConversation::Instantiate(Ref<Inbox::Conversation> existing) {
  auto page = UIView::Instantiate<UIComposeConversation>();
  page->_existing = std::move(existing);
  page->NavigationItem().SetTitle(page->_existing ? Strings::add_members : Strings::new_message);
  page->_nextButtonLabel->SetText(page->_existing ? Strings::next : Strings::create);
  // Relies on Bind having run by now, since that is where _people is made.
  page->_users->SetProvider(page->_people);
  return page;
}

void UIComposeConversation::Bind() {
  // The callbacks read _existing when they are called, not now, so Instantiate can set it after
  // Bind.
  _people = std::make_shared<PeoplePicker>(PeoplePicker::Rules{
      .Find = FindPartners,
      .FindsWithoutText = true,
      .CanPick = [this](auto& user) { return CanPick(user); },
      .IsIn = [this](auto& user) { return _existing && std::ranges::count(_existing->MemberIds, user.Id) > 0; },
      .OnPick = [this] { ShowPicked(); }});
  NavigationItem().SetRight(_nextButton.Get());
  BindPress(*_nextButton, [this] { Finish(); });
  BindPress(*_findFriendsButton, [] { ScheduleCommand(RouteToFindFriends()); }, {.effect = PressEffect::Highlight});
  _search->ShowPlaceholderOnEmptyFocus = true;  // it has the keyboard from the start
  _search->BlurOnReturn();
  _search->RegisterCallback<Engine::StringChangeEvent>([this](Engine::StringChangeEvent& change) {
    // A text that can't be searched for counts as none, which brings back the recent people, their
    // title and the way to find friends.
    _people->Search(IsSearchable(change.newValue) ? std::string(Trim(change.newValue)) : "");
    _recentTitle->SetDisplay(_people->Text().empty());
    _findFriends->SetDisplay(_people->Text().empty());
    _users->Collection()->Rebuild(false);
  }).Keep();
  ShowPicked();
}

void UIComposeConversation::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  if (IsKeyboardAtHand()) _search->Focus();
}

bool UIComposeConversation::CanPick(const User& user) const {
  const auto& picked = _people->Picked();
  // The first one picked settles the kind: after a bot only bots can follow, after a person only
  // people. With nobody picked, both can.
  return picked.empty() || picked.front()->IsBot == user.IsBot;
}

void UIComposeConversation::ShowPicked() {
  const auto picked = _people->Picked();
  ClearAndDisposeChildren(*_addedUsers);
  for (auto& user : picked) {
    auto place = Engine::Make<VisualElement>();
    place->AddToClassList("picked__user");
    // Toggling someone who is already picked takes them out again.
    place->Add(UIUserStand::Instantiate(user, [this](auto& user) { _people->Toggle(user); }));
    auto name = UILabel::EmojiPrelocalized(user->ShownName());
    name->AddToClassList("one-line");
    name->SetAutoSizingFontSize(14);
    name->SetMinFontSize(11);
    place->Add(std::move(name));
    _addedUsers->Add(std::move(place));
  }
  // The parent is hidden, so whatever surrounds the tiles goes with them.
  _addedUsers->Parent()->SetDisplay(!picked.empty());
  // CanPick depends on who is picked, so the first pick can change which rows are open to choice
  // and the list has to be built again.
  _users->Collection()->Rebuild(false);
  _nextButton->SetEnabled(!picked.empty());
}

void UIComposeConversation::Finish() {
  _search->Blur();  // one goes on writing in the conversation
  if (!_existing) return ConversationOpener::OpenWith(*this, _people->Picked(), {.ReturnsToInbox = true});
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    Inbox::ConversationChange change;
    change.AddedMemberIds = _people->PickedIds();
    co_await Module::Get<Inbox::IInboxManager>().UpdateConversationAsync(_existing, std::move(change));
    // The page may have been disposed while the change was under way, and then there is nothing
    // left to close.
    if (!IsDisposed()) ClosePopupOrNavigateBack(*this);
  });
}

}  // namespace Vaziza::UI
