/*
 * Lets the user look for somebody and hands the chosen one to a callback. Each change of the text
 * field goes to a provider, which fetches pages of users and makes their cells; a tap travels from
 * the cell through the provider to OnUserTap. PickUserAsync wraps this in a coroutine that opens
 * the page and waits for the answer.
 */
#include "screens/places/room/UISimpleUserSearch.h"

#include "commands/PopupCommands.h"
#include "l10n/strings/screens/places/room.h"
#include "screens/places/room/UIRoomInfoMemberCell.h"
#include "social/User.h"
#include "social/UserLists.h"
#include "ui/lists/UICollectionSearchProvider.h"
#include "ui/popups/Ask.h"

namespace Vaziza::UI {

VIEW_CLASS(UISimpleUserSearch, UINavigationView)

namespace {

class UserSearchProvider final : public UICollectionSearchProvider<Ref<User>> {
 public:
  explicit UserSearchProvider(std::function<void(const Ref<User>&)> onTap) : _onTap(std::move(onTap)) {}

 private:
  bool CanSearch(const std::string& text) const override {  // nothing: whom the user has looked for before
    return text.empty() || UICollectionSearchProvider::CanSearch(text);
  }
  Task<Result> SearchPageAsync(std::string text, PageRequest page) override {
    const auto query = text.empty() ? std::nullopt : std::optional(text);
    const auto found = co_await SearchUsersAsync(query, page.Index);
    std::vector<Ref<User>> users;
    // Without a text the recent users are the whole list: HasMore counts for typed texts alone.
    for (auto& status : text.empty() ? found.Recent : found.SearchResult) users.push_back(status.User);
    co_return PrefetchResult(std::move(users), !text.empty() && found.HasMore);
  }
  std::string IdOf(const Ref<User>& user) const override { return user->Id; }
  Ref<UIView> AsyncCellForIndex(int index) override {
    return UIRoomInfoMemberCell::InstantiateToPick(Items()[index], _onTap);
  }
  Ref<UIView> EmptyCell() override {
    return Text().empty() ? nullptr : UIEmptyState::Instantiate(Strings::no_matching_results);
  }

  const std::function<void(const Ref<User>&)> _onTap;
};

}  // namespace

void UISimpleUserSearch::Bind() {
  NavigationItem().SetTitle(Strings::add_user);
  // OnUserTap is read at the tap and not here, so it can be set after Bind, as PickUserAsync does.
  auto provider = std::make_shared<UserSearchProvider>([this](auto& user) {
    if (OnUserTap) OnUserTap(user);
  });
  _cells->SetProvider(provider);
  // The handler holds a bare pointer, so the provider has to live for as long as the field reports
  // changes.
  _search->RegisterCallback<Engine::ChangeEvent<std::string>>([provider = provider.get()](auto& change) {
    provider->Search(change.newValue);
  }).Keep();
  _search->BlurOnReturn();
}

void UISimpleUserSearch::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  _search->Focus();
}

void UISimpleUserSearch::ForgetCallbacks() {
  UINavigationView::ForgetCallbacks();
  // Lets go of what the callback captured; a later tap then finds it empty and does nothing.
  OnUserTap = nullptr;
}

Task<Ref<User>> PickUserAsync() {
  const auto user = co_await Ask<Ref<User>>([](auto answer) {
    auto search = UIView::Instantiate<UISimpleUserSearch>();
    search->OnUserTap = answer;
    ScheduleCommand(OpenFullscreen{.View = search});
    return search;
  });
  // Ending without an answer gives a null user, which callers have to test for.
  co_return user.value_or(nullptr);
}

}  // namespace Vaziza::UI
