/*
 * Turns a search for conversations into rows and the rows into cells. With a text, the results
 * stand in one plain run; without one, trades and groups each follow a heading. Presses on cells
 * and headings go out through OnOpen and OnSeeAll.
 */
#include "screens/inbox/ConversationSearchProvider.h"

#include "commands/People.h"
#include "l10n/strings/screens/inbox.h"
#include "screens/inbox/UIConversationCell.h"
#include "screens/inbox/UIConversationSearchHeaderCell.h"
#include "ui/lists/UIEmptyState.h"

namespace Vaziza::UI {

using Filter = Inbox::ConversationFilterType;

Task<ConversationSearchProvider::Result> ConversationSearchProvider::SearchPageAsync(std::string text, PageRequest) {
  const auto found = co_await Module::Get<Inbox::IInboxManager>().SearchConversations(text);
  std::vector<ConversationSearchRow> rows;
  // A heading is added only with a title and at least one conversation. Two trades and no groups
  // give three rows: the heading and its two.
  auto add = [&](auto& conversations, LocalizedString title = {}, Filter filter = {}) {
    if (!conversations.empty() && title != LocalizedString::None) rows.push_back({.Title = title, .Filter = filter});
    for (auto& conversation : conversations) rows.push_back({.Conversation = conversation});
  };
  if (text.empty()) {
    add(found.Trades, Strings::trades, Filter::Trades);
    add(found.Groups, Strings::group_chats, Filter::Groups);
  } else {
    add(found.SearchResults);
  }
  // The search takes no cursor, so this one page is all there is.
  co_return PrefetchResult(std::move(rows), false);
}

Ref<UIView> ConversationSearchProvider::AsyncCellForIndex(int index) {
  // The same test as in TypeForIndex and BindCell. They have to agree, because BindCell casts the
  // cell without a check.
  if (!Items()[index].Conversation) return UIView::Instantiate<UIConversationSearchHeaderCell>();
  auto cell = UIView::Instantiate<UIConversationCell>();
  cell->OnPress = [this](auto& conversation) { if (OnOpen) OnOpen(conversation); };
  cell->OnUserPress = [](auto& user) { ScheduleCommand(OpenMiniProfile{.User = user, .IsInVw = false}); };
  return cell;
}

void ConversationSearchProvider::BindCell(UIView& cell, int index) {
  UICollectionSearchProvider::BindCell(cell, index);
  const auto& row = Items()[index];
  if (row.Conversation) return static_cast<UIConversationCell&>(cell).BindConversation(row.Conversation);
  // The filter is copied, since the row may have been replaced by the time of the press.
  static_cast<UIConversationSearchHeaderCell&>(cell).Show(row.Title, [this, filter = row.Filter] {
    if (OnSeeAll) OnSeeAll(filter);
  });
}

Ref<UIView> ConversationSearchProvider::EmptyCell() { return UIEmptyState::Instantiate(Strings::no_results); }

}  // namespace Vaziza::UI
