/*
 * Declares a page that its owner steers from outside: the owner can start choosing, mark all as
 * read or compose, and learns through OnModeChanged when to ask IsChoosing and IsSearching again.
 * The three providers are created on demand and are null until then, so code that may run earlier,
 * such as the signal handlers, has to check them first.
 */
#pragma once
#include "ui/UIView.h"

namespace Vaziza::Inbox {
class Conversation;
}

namespace Vaziza::UI {

class ConversationSearchProvider;
class ConversationsProvider;
class UICollection;
class UICollectionCells;
class UICollectionPagedProvider;
class UIConversationSearchHeaderCell;
class UIFriendsList;
class UIPullToRefresh;
class UITextField;

// The conversations of the user, the newest first, and a search among them.
class UIConversations : public UIView {
  VIEW(UIConversations)

 public:
  void Reset() override;  // its tab was chosen again
  void ReadAll();
  void ComposeNewConversation();

  // Several can be chosen, to delete them.
  bool IsChoosing() const { return _isChoosing; }
  void SetChoosing(bool isChoosing);
  bool IsSearching() const { return _isSearching; }
  std::function<void()> OnModeChanged;  // one chooses, or searches, or does so no longer
  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void ListenToInbox();
  void CreateProvider();
  void Refresh(bool isAwaited = false);
  void Open(const Ref<Inbox::Conversation>& conversation);
  void SetSearching(bool isSearching);
  void DeleteChosen();

  BIND(VisualElement, _searchContainer);
  BIND(UITextField, _searchInput);
  BIND(VisualElement, _cancelSearchButton);
  BIND(UIPullToRefresh, _pullToRefresh);
  BIND(UICollection, _conversationsCollection);
  BIND(UIFriendsList, _friendsList);
  BIND(UICollectionCells, _conversations);
  BIND(VisualElement, _recommendedSection);
  BIND(UIConversationSearchHeaderCell, _recommendedHeader);
  BIND(UICollectionCells, _recommendedUsers);
  BIND(UICollectionCells, _searchCells);
  BIND(VisualElement, _readAll);
  BIND(VisualElement, _deleteConversations);
  Ref<ConversationsProvider> _provider;
  Ref<UICollectionPagedProvider> _recommended;
  Ref<ConversationSearchProvider> _search;
  // Held beyond a single display, so the list also follows while covered; ForgetCallbacks empties
  // it.
  std::vector<Connection> _listening;
  // _scrollsToBeginning waits for the end of a refresh.
  bool _isChoosing = false, _isSearching = false, _scrollsToBeginning = false;
  // Clock seconds of the last finished load or of the provider's creation.
  double _loadedAt = 0;
};

}  // namespace Vaziza::UI
