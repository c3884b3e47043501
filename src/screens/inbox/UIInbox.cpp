/*
 * Builds the tabbed inbox page and keeps its header in step with the open tab. SetMode drops the
 * old tabs and creates those of the mode; the tab view then gets pages and titles by index through
 * the provider interface. While displayed, the page passes the unseen counters on to the titles.
 * UpdateButtons works out what is visible from the current state alone, so tab changes, mode
 * changes and OnModeChanged can all call it without saying what changed.
 */
#include "screens/inbox/UIInbox.h"

#include "commands/PopupCommands.h"
#include "core/Async.h"
#include "core/Log.h"
#include "l10n/strings/screens/inbox.h"
#include "screens/inbox/UIConversations.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/VisualTreeFactory.h"
#include "ui/pages/UINavigationController.h"
#include "ui/popups/UIActionSheet.h"

namespace Vaziza::UI {

using Indicators::UnseenIndicators;

VIEW_CLASS(UIInbox, UINavigationView)

Ref<UIInbox> UIInbox::Instantiate(InboxMode mode) {
  auto inbox = UIView::Instantiate<UIInbox>();
  // Bind has already set up the default tabs, so only another mode needs them rebuilt.
  if (mode != InboxMode::Default) inbox->SetMode(mode);
  return inbox;
}

void UIInbox::Bind() {
  SetReportToAnalytics(true);
  BindPress(*_composeButton, [this] { _conversations->ComposeNewConversation(); });
  BindPress(*_moreButton, [this] { ShowMore(); });
  BindPress(*_doneButton, [this] { _conversations->SetChoosing(false); });
  _tabPageView->RegisterCallback<PageChanged>([this](PageChanged& event) {
    // An event from another element would carry a page index that does not belong to _pages.
    if (event.Target() != _tabPageView.Get()) return;
    // A negative page has no entry to name.
    if (event.NewPage >= 0) Log::Info("Inbox.Tab.{}", NameOf(_pages[event.NewPage].Kind));
    UpdateButtons();
  }).Keep();
  _tabPageView->RegisterCallback<PageReset>([this](PageReset& event) { _pages[event.Page].Page->Reset(); }).Keep();
  SetMode(InboxMode::Default);
}

void UIInbox::SetMode(InboxMode mode) {
  // Detached before _pages is cleared, because the provider methods index into it unchecked.
  _tabPageView->SetProvider(nullptr);
  _pages.clear();
  _conversations = nullptr;
  const bool hasConversations = mode == InboxMode::Default || mode == InboxMode::ConversationsOnly;
  auto add = [&](InboxTab kind, Ref<UIView> page, LocalizedString title,
                 UITabPageTitleView::UnseenIndicatorMode unseen) {
    // A page that could not be created is null and gets no tab. Positions can therefore differ
    // from the InboxTab values, which is why tabs are found by Kind.
    if (page) _pages.push_back({kind, std::move(page), UITabPageTitleView::Instantiate(title, unseen)});
  };
  using enum UITabPageTitleView::UnseenIndicatorMode;
  if (hasConversations) {
    _conversations = UIView::Instantiate<UIConversations>();
    _conversations->OnModeChanged = [this] { UpdateButtons(); };
    add(InboxTab::Conversations, _conversations, Strings::messages, Count);
  }
  if (mode != InboxMode::ConversationsOnly) {
    add(InboxTab::Activity, InstantiateByName("UIActivity"), Strings::activity, Dot);
    add(InboxTab::Gifts, InstantiateByName("UIGifts"), Strings::gifts, Count);
  }
  _tabPageView->EnableInClassList("list-column", !hasConversations);  // it has a wide page for itself then
  _tabPageView->SetProvider(this);
  _tabPageView->PerformUpdates([this] { _tabPageView->AddPages(int(_pages.size())); });
  // Comes after the pages were added, as OpenTab selects by position.
  if (mode == InboxMode::NoConversationsGiftsTab) OpenTab(InboxTab::Gifts);

  NavigationItem().Style = hasConversations ? UINavigationBarStyle::Hidden : UINavigationBarStyle::Default;
  if (!hasConversations) NavigationItem().SetTitle(Strings::notifications);
  UpdateButtons();
}

void UIInbox::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  WhileDisplayed(Indicators::Follow([this](auto& unseen) { ShowUnseen(unseen); }));
}

void UIInbox::OnWillDispose() {
  UINavigationView::OnWillDispose();
  // This object is the provider, so the tab view must let go of it before it is disposed.
  _tabPageView->SetProvider(nullptr);
}

void UIInbox::ShowUnseen(const UnseenIndicators& indicators) {
  for (auto& tab : _pages) {
    if (tab.Kind == InboxTab::Conversations) tab.Title->UpdateUnseenCount(indicators.UnreadConversations);
    else if (tab.Kind == InboxTab::Activity) tab.Title->UpdateHasUnseen(indicators.HasUnseenActivities);
    else tab.Title->UpdateUnseenCount(indicators.UnopenedGifts);
  }
}

void UIInbox::OpenTab(InboxTab tab) {
  const auto found = std::ranges::find(_pages, tab, &Tab::Kind);
  // A tab that the mode lacks is skipped. With all pages created, Gifts is at position 2 in the
  // default mode but at 1 without conversations.
  if (found != _pages.end()) _tabPageView->SetPage(int(found - _pages.begin()));
}

void UIInbox::Reset() {
  if (auto* controller = NavigationController()) controller->Reset();
  for (auto& tab : _pages) {
    // Hidden tabs are left out and so keep their place and mode.
    if (tab.Page->IsDisplayed()) tab.Page->Reset();
  }
}

void UIInbox::ShowMore() {
  // Not null here, since the button that leads here is displayed only while the conversations are.
  // The actions run later, when the list may be gone, so each is wrapped in WhileThere.
  auto* list = _conversations.get();
  ScheduleCommand(OpenActionSheetPopup{
      .Configuration = {.Categories = {{{{.Title = Strings::read_all,
                                          .Action = WhileThere(*list, [list] { list->ReadAll(); })},
                                         {.Title = Strings::select_conversations,
                                          .Action = WhileThere(*list, [list] { list->SetChoosing(true); })}}}}},
      .Origin = _moreButton.Get()});
}

void UIInbox::UpdateButtons() {
  // Choosing counts whichever tab is open, while searching counts only on the conversations tab.
  const bool isChoosing = _conversations && _conversations->IsChoosing();
  const bool areConversationsShown = _conversations && _tabPageView->Page() == _conversations;
  const bool isSearching = areConversationsShown && _conversations->IsSearching();
  _header->SetDisplay(_conversations && !isSearching);
  // A single tab, as in ConversationsOnly, needs no choice between tabs, and a search takes the
  // page for itself.
  _tabPageView->EnableInClassList("inbox__one-page", _pages.size() < 2 || isSearching);
  _composeButton->SetDisplay(_conversations && !isChoosing);
  _moreButton->SetDisplay(areConversationsShown && !isChoosing);
  _doneButton->SetDisplay(isChoosing);
  // Keeps the user on the conversations while choosing, so that the button to finish stays in
  // reach.
  _tabPageView->SetInteractable(!isChoosing);
  for (auto& tab : _pages) tab.Title->SetEnabled(!isChoosing || tab.Kind == InboxTab::Conversations);
}

}  // namespace Vaziza::UI
