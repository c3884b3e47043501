/*
 * Shows the user's conversations with friends, suggested people and a search around them. Bind
 * connects the controls and signals; the first display creates the provider, and later displays
 * either refresh it or only rebind its cells. Inbox signals go on changing the provider while the
 * page is covered, and do nothing before it exists. Searching and choosing are modes whose changes
 * are told through OnModeChanged, so that the owner can adapt its own buttons.
 */
#include "screens/inbox/UIConversations.h"

#include "commands/People.h"
#include "core/Async.h"
#include "core/signals/AppSignals.h"
#include "core/signals/FeedSignals.h"
#include "l10n/strings/screens/inbox.h"
#include "screens/inbox/ConversationActions.h"
#include "screens/inbox/ConversationOpener.h"
#include "screens/inbox/ConversationSearchProvider.h"
#include "screens/inbox/ConversationsProvider.h"
#include "screens/inbox/UIComposeConversation.h"
#include "screens/inbox/UIConversationSearchHeaderCell.h"
#include "screens/inbox/UIMessageRequestsList.h"
#include "screens/people/UIFriendSuggestionCell.h"
#include "screens/people/UIFriendsList.h"
#include "social/UnseenIndicators.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/InboxSignals.h"
#include "ui/KeyboardFocus.h"
#include "ui/VisualElementExtensions.h"
#include "ui/fields/UISearchControl.h"
#include "ui/fields/UITextField.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionAsyncProvider.h"
#include "ui/lists/UIPullToRefresh.h"
#include "ui/pages/UINavigationController.h"
#include "ui/pages/UISplitController.h"

namespace Vaziza::UI {

using Inbox::IInboxManager;
using Filter = Inbox::ConversationFilterType;

VIEW_CLASS(UIConversations, UIView)

namespace {

class RecommendedUsersProvider final : public UICollectionAsyncProvider<FriendSuggestion> {
  Task<Result> FetchPageAsync(PageRequest) override {
    // The page request is ignored: the suggestions come in one answer, and the false says that no
    // further page follows.
    auto found = co_await FindFriendsAsync({}, {}, FriendSuggestionType::Recommended);
    co_return PrefetchResult(std::move(found.Users), false);
  }
  std::string IdOf(const FriendSuggestion& suggestion) const override {
    return suggestion.UserStatus.User ? suggestion.UserStatus.User->Id : "";
  }
  Ref<UIView> AsyncCellForIndex(int) override {
    auto cell = UIView::Instantiate<UIFriendSuggestionCell>();
    cell->OpensMiniProfile = true;
    // Removes by user id, the same key that IdOf gives, because a row's index shifts once others
    // are removed.
    cell->OnRemoved = [this](auto& user) { RemoveItem(user->Id); };
    return cell;
  }
  void BindCell(UIView& cell, int index) override {
    UICollectionAsyncProvider::BindCell(cell, index);
    static_cast<UIFriendSuggestionCell&>(cell).BindFriendSuggestion(Items()[index]);
  }
  Ref<UIView> LoadingCell() override { return nullptr; }
};

}  // namespace

void UIConversations::Bind() {
  AddStaleListener<Signals::InvalidateConversations>();
  ListenToInbox();
  BindPress(*_readAll, [this] { ReadAll(); });
  BindPress(*_deleteConversations, [this] { DeleteChosen(); });
  BindPress(*_cancelSearchButton, [this] { SetSearching(false); });
  _cancelSearchButton->SetDisplay(false);
  RegisterBackCallback([this] {
    // Read before anything changes, since the result must tell whether a mode was open when back
    // was pressed. With neither open, SetChoosing(false) returns at once and the result is false.
    const bool isBusy = _isSearching || _isChoosing;
    if (_isSearching) SetSearching(false);
    else SetChoosing(false);
    return isBusy;
  });
  _friendsList->OnUserClicked = [](auto& user) { ScheduleCommand(OpenMiniProfile{.User = user, .IsInVw = false}); };
  _recommendedHeader->Show(Strings::suggested_for_you, [] { ScheduleCommand(RouteToFindFriends()); });
  _searchInput->BlurOnReturn();
  _searchInput->RegisterCallback<Engine::FocusInEvent>([this](auto&) {
    if (!AreKeysUsed(*GetPanel())) SetSearching(true);  // the Tab key only passes by until something is typed
  }).Keep();
  _searchInput->RegisterCallback<Engine::StringChangeEvent>([this](Engine::StringChangeEvent& change) {
    // Focus that came by keyboard starts no search, so the first typed text does. This must
    // precede the next line, because SetSearching creates _search on first use.
    if (!_isSearching && !change.newValue.empty()) SetSearching(true);
    // Unsuitable text is passed on as an empty search rather than skipped, so that the search does
    // not stay with the earlier text.
    if (_search) _search->Search(IsSearchable(change.newValue) ? change.newValue : "");
  }).Keep();
}

void UIConversations::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  // The handlers capture this, so the connections must not outlast the view. OnModeChanged goes
  // too, as it may point back to the owner.
  _listening.clear();
  OnModeChanged = nullptr;
}

// Also while other pages cover it: it is right when it comes back.
void UIConversations::ListenToInbox() {
  // One generic lambda serves three signal types, as each carries a Conversation.
  auto update = [this](auto& signal) {
    if (_provider) _provider->Update(signal.Conversation);
  };
  _listening.push_back(Signal::AddListener<Signals::NewInboxMessage>(update));
  _listening.push_back(Signal::AddListener<Signals::ConversationUpdated>(update));
  _listening.push_back(Signal::AddListener<Signals::NewConversationCreated>(update));
  _listening.push_back(Signal::AddListener<Signals::StreakInfoUpdated>([this](auto&) {
    if (_provider) _provider->RebindCells();
  }));
  _listening.push_back(Signal::AddListener<Signals::ConversationDeleted>([this](auto& signal) {
    if (_provider) _provider->Remove(signal.ConversationId);
    if (_search) _search->Refresh();
  }));
  _listening.push_back(Signal::AddListener<Signals::InvalidateConversations>([this](auto& signal) {
    // Keeps an earlier wish to scroll: true followed by a signal with false stays true, until a
    // finished refresh uses it up.
    _scrollsToBeginning |= signal.ShouldScrollToBeginning;
    if (signal.ForceRefresh) Refresh();
  }));
  // What came while there was no session is known to the servers alone.
  _listening.push_back(Signal::AddListener<Signals::SessionBegin>([this](auto&) { Refresh(); }));
  // Whoever comes back may have read and deleted on another device. Those who look for something far down go on.
  _listening.push_back(Signal::AddListener<Signals::AppFocusChanged>([this](auto& change) {
    if (!change.HasFocus) return;
    const bool isAtBeginning = _conversationsCollection->ScrollView()->Value() <= 0;
    if (IsHierarchyDisplayed() && isAtBeginning && !_isChoosing) Refresh();
    else MarkStale();
  }));
}

void UIConversations::OnDisplayBegin() {
  constexpr double longestPresence = 150;  // later people look as if they had gone
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::RequestOpenConversation>([this](auto& signal) { Open(signal.Conversation); });
  // Data loaded at second 1000 and shown again at 1151 is refreshed, as 151 exceeds 150; at 1150
  // the cells are only bound again.
  if (!_provider) CreateProvider();
  else if (IsStale() || Clock::Current().Seconds() - _loadedAt > longestPresence) Refresh();
  else _provider->RebindCells();
}

void UIConversations::CreateProvider() {
  _provider = std::make_shared<ConversationsProvider>(Filter::AllJoined);
  _provider->OnOpen = [this](auto& conversation) { Open(conversation); };
  _provider->OnChosenChanged = [this] { _deleteConversations->SetEnabled(!_provider->Chosen().empty()); };
  _provider->OnOpenRequests = [this] {
    if (auto* controller = UINavigationController::Get(this)) {
      controller->Push(UIMessageRequestsList::Instantiate(Filter::Unjoined));
    }
  };
  // Whoever has looked through all may like to write to others.
  _provider->OnAllLoaded = [this] {
    // The end can be reached again after a refresh; then the suggestions are renewed, and their
    // provider is not created twice.
    if (_recommended) return _recommended->Refresh();
    _recommended = std::make_shared<RecommendedUsersProvider>();
    _recommendedUsers->SetProvider(_recommended);
  };
  _pullToRefresh->RefreshWith(_provider);
  _provider->RefreshingChanged.Add([this](bool isRefreshing) {
    // The start of a refresh takes the friends along; only its end, with false, sets the time and
    // may scroll.
    if (isRefreshing) return _friendsList->Refresh();
    _loadedAt = Clock::Current().Seconds();
    EndLoading();
    // The flag is cleared as it is read, so one request scrolls once.
    if (std::exchange(_scrollsToBeginning, false)) _conversationsCollection->ScrollToBeginning();
  }).Keep();
  _conversations->SetProvider(_provider);
  _friendsList->Refresh();
  // Counts the first load from here on. Left at 0, the time could make the next display refresh
  // without need.
  _loadedAt = Clock::Current().Seconds();
  EndLoading();
}

void UIConversations::Refresh(bool isAwaited) {
  if (_provider) _provider->Refresh(isAwaited);
}

void UIConversations::Reset() {
  // A refresh would change the list under the choice being made, so the tab press is ignored.
  if (_isChoosing) return;
  SetSearching(false);
  _conversationsCollection->ScrollToBeginning();
  Refresh(true);
}

void UIConversations::Open(const Ref<Inbox::Conversation>& conversation) {
  // The list, the search and the open signal all come through here, so this one check stops them
  // while choosing.
  if (!_isChoosing) ConversationOpener::Open(conversation, this);
}

void UIConversations::ComposeNewConversation() {
  const auto page = UIComposeConversation::Instantiate();
  // Opens beside the list in a split view, or else on top of it.
  if (auto* split = UISplitController::Get(*this)) split->OpenDetailView(page, *this, true);
  else if (auto* controller = UINavigationController::Get(this)) controller->Push(page);
}

// --- Search

void UIConversations::SetSearching(bool isSearching) {
  // The flag changes before the callback, because the owner asks IsSearching there. The callback
  // needs a real change, but the lines below run regardless, so Reset can clear the field by
  // passing false again.
  if (std::exchange(_isSearching, isSearching) != isSearching && OnModeChanged) OnModeChanged();
  EnableInClassList("conversations--searching", isSearching);
  _cancelSearchButton->SetDisplay(isSearching);
  if (!isSearching) {
    _searchInput->Blur();
    // Set without notifying, so the change handler does not run; the search is emptied explicitly
    // below.
    _searchInput->SetValueWithoutNotify("");
    if (_search) _search->Search("");
  } else if (!_search) {
    // Created with the first search and kept; later searches refresh it.
    _search = std::make_shared<ConversationSearchProvider>();
    _search->OnOpen = [this](auto& conversation) { Open(conversation); };
    _search->OnSeeAll = [this](Filter filter) {
      if (auto* controller = UINavigationController::Get(this)) {
        controller->Push(UIMessageRequestsList::Instantiate(filter));
      }
    };
    _searchCells->SetProvider(_search);
  } else {
    _search->Refresh();
  }
}

// --- Several at once

void UIConversations::SetChoosing(bool isChoosing) {
  // Makes repeated calls harmless, such as the one from the back callback when nothing is being
  // chosen.
  if (isChoosing == _isChoosing) return;
  _isChoosing = isChoosing;
  if (_provider) _provider->SetChoosing(isChoosing);
  EnableInClassList("choosing", isChoosing);
  _searchContainer->SetEnabled(!isChoosing);
  _friendsList->SetEnabled(!isChoosing);
  _recommendedSection->SetEnabled(!isChoosing);
  _pullToRefresh->SetPullToRefreshEnabled(!isChoosing);
  // Told last, so that the owner finds the new mode complete when it updates its buttons.
  if (OnModeChanged) OnModeChanged();
}

void UIConversations::ReadAll() {
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    // The page may have been disposed during the wait, so this is checked before its members are
    // used again. If marking fails, the counts and the mode stay as they are.
    if (!co_await Module::Get<IInboxManager>().MarkAllConversationsAsReadAsync() || IsDisposed()) co_return;
    // Sets the local counters at once, and the tab titles that follow them change without waiting
    // for the refresh.
    Indicators::Update([](auto& unseen) {
      unseen.UnreadConversations = 0;
      unseen.HasUnreadAlert = false;
    });
    SetChoosing(false);
    Refresh();
  });
}

void UIConversations::DeleteChosen() {
  if (!_provider || _provider->Chosen().empty()) return;
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    const bool areGone = co_await DeleteConversations(_provider->Chosen(), Strings::delete_chats);
    // When the conversations are not gone, choosing goes on and the choice is kept.
    if (areGone && !IsDisposed()) SetChoosing(false);
  });
}

}  // namespace Vaziza::UI
