/*
 * Lets the user choose people and invite them, either into an existing crew or into one that is
 * founded on the spot; _configuration is set only in the second case. Three providers, for recent
 * people, friends and search results, read the same CrewGuests through the page, so a choice made
 * in one list shows in the others once Toggle has rebound them. The search text goes to all three,
 * and CanSearch settles which of them answer it. Both buttons end in Finish, which creates the
 * crew first if need be and then has InviteSelected send the invitations.
 */
#include "screens/crews/UIInviteToCrew.h"

#include "commands/People.h"
#include "commands/Toasts.h"
#include "core/Log.h"
#include "l10n/strings/screens/crews.h"
#include "screens/inbox/UIPickUserCell.h"
#include "shop/CanPay.h"
#include "social/UserLists.h"
#include "social/crews/CrewManager.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UITextField.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionSearchProvider.h"
#include "ui/lists/UIEmptyState.h"
#include "ui/rewards/UICurrency.h"
#include "ui/rewards/UIWallet.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIInviteToCrew, UINavigationView)

// Those whom the user has met lately and the friends, while there is no text; then whom it finds.
class CrewGuestsProvider final : public UICollectionSearchProvider<Ref<User>> {
 public:
  enum class Source { Recent, Friends, Search };
  CrewGuestsProvider(UIInviteToCrew& page, Source source) : _page(page), _source(source) {}

 private:
  Task<Result> SearchPageAsync(std::string text, PageRequest page) override {
    std::vector<UserStatus> found;
    bool hasMore = false;
    if (_source == Source::Recent) {
      found = co_await GetRecentUsersAsync();
    } else if (_source == Source::Friends) {
      auto friends = co_await GetFriendsAsync(User::Local()->Id, page.Index);
      found = std::move(friends.Users);
      // Only friends come in pages; for the other two sources hasMore stays false, so they are
      // asked once.
      hasMore = friends.HasMore;
    } else {
      found = (co_await SearchUsersAsync(text, 0)).SearchResult;
    }
    std::vector<Ref<User>> users;
    // People who were found by a text and then chosen lead the recent list, so they can still be
    // seen and unchosen when the text is cleared.
    if (_source == Source::Recent) users = _page._guests->Searched;
    for (auto& status : found) {
      if (status.User && !status.User->IsLocal()) users.push_back(status.User);
    }
    co_return PrefetchResult(std::move(users), hasMore);
  }
  // An empty text gives true for Recent and Friends and false for Search; a text such as "an"
  // turns all three round.
  bool CanSearch(const std::string& text) const override { return text.empty() != (_source == Source::Search); }
  std::string IdOf(const Ref<User>& user) const override { return user->Id; }
  Ref<UIView> AsyncCellForIndex(int) override { return UIView::Instantiate<UIPickUserCell>(); }
  void BindCell(UIView& cell, int index) override {
    UICollectionSearchProvider::BindCell(cell, index);
    const auto& user = Items()[size_t(index)];
    const bool isMember = _page.IsMember(*user);
    std::function<void()> toggle;
    // For a member toggle stays empty, so the cell gets nothing to call and explains why instead.
    if (!isMember) toggle = [this, user] { _page.Toggle(user, _source == Source::Search); };
    auto& line = static_cast<UIPickUserCell&>(cell);
    line.Show(user, _page._guests->Selected.contains(user->Id), std::move(toggle));
    if (isMember) line.Explain(Strings::already_in_crew);
  }
  Ref<UIView> EmptyCell() override {
    if (_source == Source::Recent) return nullptr;
    return UIEmptyState::Instantiate(_source == Source::Search ? Strings::no_results : Strings::friends_empty);
  }

  UIInviteToCrew& _page;
  const Source _source;
};

Ref<UIInviteToCrew> UIInviteToCrew::Instantiate(CrewConfiguration configuration, Ref<CrewGuests> guests) {
  auto page = UIView::Instantiate<UIInviteToCrew>();
  page->_configuration = std::move(configuration);
  // The guests are shared with the caller, which is how a choice outlives this page. Providers
  // look them up through the page each time, so they can be replaced here.
  page->_guests = std::move(guests);
  page->_inviteButton->SetDisplay(false);
  page->NavigationItem().SetRight(UIWallet::Instantiate(WalletConfig::Gold()));
  return page;
}

Ref<UIInviteToCrew> UIInviteToCrew::Instantiate(Ref<const Crew> crew) {
  auto page = UIView::Instantiate<UIInviteToCrew>();
  page->_crew = std::move(crew);
  page->_callToAction->SetDisplay(false);
  // Nobody is chosen at first; Toggle enables the button as soon as someone is, and disables it
  // again with the last one gone.
  page->_inviteButton->SetEnabled(false);
  page->NavigationItem().SetRight(page->_inviteButton.Get());
  return page;
}

void UIInviteToCrew::Bind() {
  NavigationItem().SetTitle(Strings::invite_friends);
  _createCost->SetCurrency({.Amount = CrewManager::CreationPrice});
  BindPress(*_createButton, [this] { Finish(); });
  BindPress(*_inviteButton, [this] { Finish(); });
  using enum CrewGuestsProvider::Source;
  const auto show = [this](UICollectionCells& cells, CrewGuestsProvider::Source source) {
    // The same provider goes to the cells and into _providers, through which searches and
    // rebinding reach it.
    cells.SetProvider(_providers.emplace_back(std::make_shared<CrewGuestsProvider>(*this, source)));
  };
  show(*_recentCells, Recent);
  show(*_friendsCells, Friends);
  show(*_searchCells, Search);
  _searchInput->RegisterCallback<Engine::StringChangeEvent>([this](Engine::StringChangeEvent& change) {
    for (auto& provider : _providers) provider->Search(change.newValue);
  }).Keep();
}

bool UIInviteToCrew::IsMember(const User& user) const {
  // Without a crew, or before its members are known, nobody counts as a member.
  const auto data = _crew ? Module::Get<CrewManager>().DataOf(_crew->Id) : nullptr;
  return data && data->Members && std::ranges::count(*data->Members, user.Id, [](auto& member) { return member.User->Id; });
}

void UIInviteToCrew::Toggle(const Ref<User>& user, bool wasSearched) {
  auto& [selected, searched] = *_guests;
  // erase returns how many ids it removed: 1 means the user was chosen and now isn't, 0 that the
  // user has yet to be inserted.
  const bool isChosen = !selected.erase(user->Id);
  if (isChosen) selected.insert(user->Id);
  // Unchoosing leaves the user in searched, hence the check against a second entry when chosen
  // again.
  if (isChosen && wasSearched && std::ranges::find(searched, user) == searched.end()) searched.insert(searched.begin(), user);
  _inviteButton->SetEnabled(!selected.empty());
  for (auto& provider : _providers) provider->RebindCells();
}

// Whoever can't be invited keeps nobody else from it, and stays chosen: one may try again.
Task<> UIInviteToCrew::InviteSelected() {
  auto& selected = _guests->Selected;
  if (selected.empty()) co_return;
  std::exception_ptr refusal;
  // Runs over a copy, because erasing from the set would invalidate the iterator of the loop. With
  // A, B and C chosen and B refused, A and C are erased, B stays, and the refusal is thrown after
  // C has had its turn. Of several refusals the last one is thrown.
  for (auto& id : std::vector(selected.begin(), selected.end())) {
    try {
      co_await Module::Get<CrewManager>().SendCrewInvite(id);
      selected.erase(id);
    } catch (const OperationCancelled&) {
      throw;
    } catch (...) {
      refusal = std::current_exception();
    }
  }
  if (!refusal) co_return ScheduleCommand(ShowConfirmationToast{Strings::invites_sent});
  if (!IsDisposed()) {
    for (auto& provider : _providers) provider->RebindCells();
  }
  std::rethrow_exception(refusal);
}

void UIInviteToCrew::Finish() {
  if (_configuration && !CanPayOrOffer({.Amount = CrewManager::CreationPrice})) return;
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    if (!_configuration) {
      co_await InviteSelected();
      // Not reached if an invitation was refused: the exception leaves the page open with those
      // still chosen.
      if (!IsDisposed()) ClosePopupOrNavigateBack(*this);
      co_return;
    }
    const auto created = co_await Module::Get<CrewManager>().CreateCrew(*_configuration);
    _callToAction->SetDisplay(false);  // it is paid
    ScheduleCommand(ShowConfirmationToast{Strings::crew_created});
    // Used as a guard: its function runs when the coroutine leaves this scope, whether
    // InviteSelected returns or throws. It captures the crew and not the page. The signal goes out
    // before the route is scheduled, since UICrewsList answers it by popping the pages above
    // itself.
    const Connection show([created] {  // whoever could be invited or not
      if (!created) return;
      Signal::Dispatch(Signals::CrewCreated{created});
      ScheduleCommand(RouteToCrewProfile{created});
    });
    co_await InviteSelected();
  });
}

}  // namespace Vaziza::UI
