/*
 * Shows the conversations of one filter on a page of their own, where several can be chosen and
 * deleted. Instantiate sets the filter, and the first display creates the provider from it.
 * Signals connected in Bind keep the list right while a conversation opened from it lies on top,
 * and the page removes itself when they empty it in that state.
 */
#include "screens/inbox/UIMessageRequestsList.h"

#include "core/signals/FeedSignals.h"
#include "l10n/strings/screens/inbox.h"
#include "screens/inbox/ConversationActions.h"
#include "screens/inbox/ConversationOpener.h"
#include "screens/inbox/ConversationsProvider.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/InboxSignals.h"
#include "ui/VisualElementExtensions.h"
#include "ui/lists/UICollectionCells.h"
#include "ui/pages/UINavigationController.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIMessageRequestsList, UINavigationView)

static LocalizedString TitleOf(UIMessageRequestsList::Filter filter) {
  using enum UIMessageRequestsList::Filter;
  switch (filter) {
    case Unjoined: return Strings::message_requests;
    case Trades: return Strings::trades;
    case Groups: return Strings::group_chats;
    default: return Strings::messages;
  }
}

Ref<UIMessageRequestsList> UIMessageRequestsList::Instantiate(Filter filter) {
  auto page = UIView::Instantiate<UIMessageRequestsList>();
  // Must be set before the first display, when the provider is created with it; a later change
  // would not reach the provider.
  page->_filter = filter;
  page->NavigationItem().SetTitle(TitleOf(filter));
  return page;
}

void UIMessageRequestsList::Bind() {
  NavigationItem().SetRight(_editButton.Get());
  BindPress(*_editButton, [this] { SetChoosing(!_provider->IsChoosing()); });
  BindPress(*_selectAll, [this] { _provider->ChooseAll(); });
  BindPress(*_deleteConversations, [this] { DeleteChosen(); });
  // Hidden until OnCountChanged finds something to choose, so its press handler can rely on the
  // provider.
  _editButton->SetDisplay(false);
  SetChoosing(false);
  _listening.push_back(Signal::AddListener<Signals::NewInboxMessage>([this](auto& signal) {
    if (_provider) _provider->Update(signal.Conversation);
  }));
  _listening.push_back(Signal::AddListener<Signals::ConversationUpdated>([this](auto& signal) {
    // Among the requests, joining means the conversation no longer belongs here. Under other
    // filters an update removes nothing.
    const bool isAccepted = _filter == Filter::Unjoined && signal.Conversation->IsJoined;
    if (!_provider || !isAccepted) return;
    _provider->Remove(signal.Conversation->Id);
    LeaveIfAnswered();
  }));
  _listening.push_back(Signal::AddListener<Signals::ConversationDeleted>([this](auto& signal) {
    if (!_provider) return;
    _provider->Remove(signal.ConversationId);
    LeaveIfAnswered();
  }));
}

void UIMessageRequestsList::OnDispose() {
  UINavigationView::OnDispose();
  _listening.clear();
}

void UIMessageRequestsList::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  if (_provider) return _provider->Refresh();
  _provider = std::make_shared<ConversationsProvider>(_filter);
  _provider->OnOpen = [this](auto& conversation) { ConversationOpener::Open(conversation, this); };
  _provider->OnChosenChanged = [this] { _deleteConversations->SetEnabled(!_provider->Chosen().empty()); };
  _provider->OnCountChanged = [this] {
    const bool hasChoices = !_provider->Choices().empty();
    _editButton->SetDisplay(hasChoices);
    // The edit button has just been hidden and could no longer end the mode, so it ends here.
    if (!hasChoices && _provider->IsChoosing()) SetChoosing(false);
  };
  _conversations->SetProvider(_provider);
}

// Whoever has answered the last one and goes back from there wants to see no empty page.
void UIMessageRequestsList::LeaveIfAnswered() {
  const auto* controller = UINavigationController::Get(this);
  // A user who is looking at this page is not thrown out of it, and nothing is removed while the
  // controller blocks input.
  const bool isCovered = controller && !controller->IsTop(*this) && !controller->IsInputBlocked();
  // No items alone is not enough: before IsDone, more may still be loaded.
  if (isCovered && _provider->IsDone() && _provider->Items().empty()) Dispose();
}

void UIMessageRequestsList::SetChoosing(bool isChoosing) {
  // Bind calls this before there is a provider, to set the label and the class.
  if (_provider) _provider->SetChoosing(isChoosing);
  EnableInClassList("choosing", isChoosing);
  _editButtonLabel->SetText(isChoosing ? Strings::done : Strings::edit);
}

void UIMessageRequestsList::DeleteChosen() {
  if (!_provider || _provider->Chosen().empty()) return;
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    const bool areGone = co_await DeleteConversations(_provider->Chosen(), Strings::delete_message_requests);
    // Otherwise the choice stays, and the user can try again.
    if (areGone && !IsDisposed()) SetChoosing(false);
  });
}

}  // namespace Vaziza::UI
