#include "screens/inbox/UIComposeConversation.h"

#include "commands/People.h"
#include "core/Async.h"
#include "l10n/Strings.h"
#include "screens/inbox/ConversationOpener.h"
#include "screens/inbox/UIPickUserCell.h"
#include "screens/inbox/conversation/UIUserStand.h"
#include "social/User.h"
#include "social/UserLists.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/IInboxManager.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UITextField.h"
#include "ui/images/UserImages.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionSearchProvider.h"
#include "ui/lists/UIEmptyState.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIComposeConversation, UINavigationView)

// Those whom the text finds; without one, those whom the user has met lately.
class ComposeUsersProvider final : public UICollectionSearchProvider<Ref<User>> {
 public:
  explicit ComposeUsersProvider(UIComposeConversation& page) : _page(page) {}

 private:
  Task<Result> SearchPageAsync(std::string text, PageRequest) override {
    const auto found = co_await SearchUsersAsync(text.empty() ? std::nullopt : std::optional(text), 0);
    std::vector<Ref<User>> users;
    for (auto& status : text.empty() ? found.Recent : found.SearchResult) {
      if (status.User && !status.User->IsLocal()) users.push_back(status.User);
    }
    co_return PrefetchResult(std::move(users), false);
  }
  bool CanSearch(const std::string&) const override { return true; }
  std::string IdOf(const Ref<User>& user) const override { return user->Id; }
  Ref<UIView> AsyncCellForIndex(int) override { return UIView::Instantiate<UIPickUserCell>(); }
  void BindCell(UIView& cell, int index) override {
    UICollectionSearchProvider::BindCell(cell, index);
    const auto& user = Items()[index];
    std::function<void()> toggle;
    if (_page.CanChoose(*user)) toggle = [this, user] { _page.Toggle(user); };
    static_cast<UIPickUserCell&>(cell).Show(user, _page.IsChosen(*user) || _page.IsLocked(*user), std::move(toggle));
  }
  Ref<UIView> EmptyCell() override { return UIEmptyState::Instantiate(Strings::no_results); }

  UIComposeConversation& _page;
};

Ref<UIComposeConversation> UIComposeConversation::Instantiate(Ref<Inbox::Conversation> existing) {
  auto page = UIView::Instantiate<UIComposeConversation>();
  page->_existing = std::move(existing);
  page->NavigationItem().SetTitle(page->_existing ? Strings::add_members : Strings::new_message);
  page->_nextButtonLabel->SetText(page->_existing ? Strings::next : Strings::create);
  page->_provider = std::make_shared<ComposeUsersProvider>(*page);
  page->_users->SetProvider(page->_provider);
  return page;
}

void UIComposeConversation::Bind() {
  NavigationItem().SetRight(_nextButton.Get());
  BindPress(*_nextButton, [this] { Finish(); });
  BindPress(*_findFriendsButton, [] { ScheduleCommand(RouteToFindFriends()); }, {.effect = PressEffect::Highlight});
  _search->BlurOnReturn();
  _search->RegisterCallback<Engine::StringChangeEvent>([this](Engine::StringChangeEvent& change) {
    _provider->Search(Utf16Length(change.newValue) >= 3 ? std::string(Trim(change.newValue)) : "");
    _recentTitle->SetDisplay(_provider->Text().empty());
    _findFriends->SetDisplay(_provider->Text().empty());
    _users->Collection()->Rebuild(false);
  }).Keep();
  ShowChosen();
}

bool UIComposeConversation::IsChosen(const User& user) const {
  return std::ranges::find(_chosen, user.Id, [](auto& chosen) { return chosen->Id; }) != _chosen.end();
}
bool UIComposeConversation::IsLocked(const User& user) const {
  return _existing && std::ranges::count(_existing->MemberIds, user.Id);
}
bool UIComposeConversation::CanChoose(const User& user) const {
  return !IsLocked(user) && (_chosen.empty() || _chosen.front()->IsBot == user.IsBot);
}

void UIComposeConversation::Toggle(const Ref<User>& user) {
  if (!std::erase_if(_chosen, [&](auto& chosen) { return chosen->Id == user->Id; })) _chosen.push_back(user);
  ShowChosen();
  _provider->RebindCells();
}

void UIComposeConversation::ShowChosen() {
  ClearAndDisposeChildren(*_addedUsers);
  for (auto& user : _chosen) {
    auto place = Engine::Make<VisualElement>();
    place->AddToClassList("picked__user");
    place->Add(UIUserStand::Instantiate(user, [this](auto& user) { Toggle(user); }));
    auto name = UILabel::EmojiPrelocalized(user->ShownName());
    name->AddToClassList("one-line");
    place->Add(std::move(name));
    _addedUsers->Add(std::move(place));
  }
  _addedUsers->Parent()->SetDisplay(!_chosen.empty());
  _users->Collection()->Rebuild(false);
  _nextButton->SetEnabled(!_chosen.empty());
}

void UIComposeConversation::Finish() {
  if (!_existing) return ConversationOpener::OpenWith(*this, _chosen, {.ReturnsToInbox = true});
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    Inbox::ConversationChange change;
    for (auto& user : _chosen) change.AddedMemberIds.push_back(user->Id);
    co_await Module::Get<Inbox::IInboxManager>().UpdateConversationAsync(_existing, std::move(change));
    if (!IsDisposed()) ClosePopupOrNavigateBack(*this);
  });
}

}  // namespace Vaziza::UI
