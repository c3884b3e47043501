/*
 * Suggests people to follow, as cards or as lines, in lists that load page by page.
 * FollowSuggestionProvider fetches the pages and binds each suggestion to a cell, which shows the
 * user and up to three posts. The header opens a page of its own, where the suggestions are lines.
 */
#include "screens/feed/UIFollowSuggestions.h"

#include "commands/Main.h"
#include "l10n/strings/screens/feed.h"
#include "screens/feed/create/PosePicture.h"
#include "screens/feed/looks/UIFeedLooksBrowser.h"
#include "screens/feed/posts/PostActions.h"
#include "screens/feed/posts/UIPostThumbnailCell.h"
#include "screens/people/UIUserFollowButton.h"
#include "screens/people/UIUserListCell.h"
#include "ui/images/UIUserThumbnail.h"

namespace Vaziza::UI {

VIEW_CLASS(UIFollowSuggestionCell, UIView)
VIEW_CLASS(UIFollowSuggestionSkeletonCell, UIView)
VIEW_CLASS(UIFollowSuggestionsHeader, UIView)
VIEW_CLASS(UIFollowSuggestions, UINavigationView)

void UIFollowSuggestionCell::Bind() {
  BindPress(*_userImage, [this] { OpenProfile(_user); });
  BindPress(*_name, [this] { OpenProfile(_user); });
  _thumbnail->SetUserClickListener([](auto& user) { OpenProfile(user); });
}

void UIFollowSuggestionCell::BindSuggestion(const UserSuggestion& suggestion, bool isLine) {
  // The press handlers from Bind read _user at the press, so binding the cell again also changes
  // whose profile they open.
  _user = suggestion.UserStatus.User;
  if (!_user) return;
  _name->SetEmojiPrelocalizedText(_user->ShownName());
  _username->SetPrelocalizedText(_user->Handle());
  _follow->BindUserStatus(suggestion.UserStatus);
  EnableInClassList("follow-card--line", isLine);
  // A line has the thumbnail and a card the larger picture of the outfit. Without an outfit, that
  // picture is left as it is.
  if (isLine) _thumbnail->Load(_user);
  else if (_user->Outfit) LoadSpeaker(*_userImage, *_user->Outfit, std::nullopt);
  // Posts of an earlier binding would otherwise stay, and count towards the three.
  ClearAndDisposeChildren(*_postCells);
  constexpr size_t most = 3;  // that have room
  for (auto& post : suggestion.Posts) {
    const auto written = As<UserPost>(post);
    // What is no UserPost takes up no room: of five posts whose second is of another kind, the
    // first, third and fourth are shown.
    if (!written || _postCells->ChildCount() == int(most)) continue;
    auto cell = UIView::Instantiate<UIPostThumbnailCell>();
    cell->OnClick = [](auto& post) {
      if (post->Look) ScheduleCommand(PushToCurrentNavigationStack{UIFeedLooksBrowser::OfPost(post)});
      else ShowPost(post);
    };
    cell->BindPost(written, false);
    _postCells->Add(cell);
  }
  _postCells->SetDisplay(_postCells->ChildCount() > 0);
}

Task<FollowSuggestionProvider::Result> FollowSuggestionProvider::FetchPageAsync(PageRequest page) {
  if (page.Index >= _pageLimit) co_return std::nullopt;
  auto suggestions = co_await GetSuggestedFollowersAsync(page.Index);
  // Index counts from 0. With a limit of 2, page 1 is the last whatever the answer says, as 1 + 1
  // < 2 is false. The check above keeps Index below the limit, so adding 1 cannot overflow.
  co_return PrefetchResult(std::move(suggestions.Users), suggestions.HasMore && page.Index + 1 < _pageLimit);
}

std::string FollowSuggestionProvider::IdOf(const UserSuggestion& suggestion) const {
  const auto& user = suggestion.UserStatus.User;
  return user ? user->Id : "";
}

void FollowSuggestionProvider::Bind(UIView& cell, int index) {
  // The cast relies on AsyncCellForIndex, which makes no other type of cell.
  static_cast<UIFollowSuggestionCell&>(cell).BindSuggestion(Items()[size_t(index)], _showsLines);
}

Ref<UIView> FollowSuggestionProvider::SkeletonCell() {
  // The placeholder has the form that the cells will take, a line or a card.
  if (_showsLines) return UIView::Instantiate<UIUserSkeletonCell>();
  return UIView::Instantiate<UIFollowSuggestionSkeletonCell>();
}

void UIFollowSuggestionsHeader::Bind() {
  BindPress(*_seeMoreSuggestions,
            [] { ScheduleCommand(PushToCurrentNavigationStack{UIView::Instantiate<UIFollowSuggestions>()}); });
}

void UIFollowSuggestions::Bind() {
  NavigationItem().SetTitle(Strings::suggested_for_you);
  // With the largest int as the limit, it is in practice HasMore in the answers that ends the
  // list.
  _suggestions->SetProvider(std::make_shared<FollowSuggestionProvider>(std::numeric_limits<int>::max(), true));
}

}  // namespace Vaziza::UI
