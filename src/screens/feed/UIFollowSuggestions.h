/*
 * Views for suggestions of whom to follow, and the provider that loads them. The arguments of its
 * constructor decide after how many pages it stops and whether it shows cards or lines. It passes
 * that form on to each cell it binds, so the cells need not know what list they are in.
 */
#pragma once
#include "social/UserLists.h"
#include "ui/lists/UICollectionSkeletonAsyncProvider.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UIUserFollowButton;
class UIUserThumbnail;

// Somebody whom the user may want to follow, with some of what they posted: on a card, or as one line of many.
class UIFollowSuggestionCell : public UIView {
  VIEW(UIFollowSuggestionCell)

 public:
  // May be called again for another suggestion, whose posts then replace those of the one before.
  void BindSuggestion(const UserSuggestion& suggestion, bool isLine = false);

 protected:
  void Bind() override;

 private:
  BIND(UIImage, _userImage);
  BIND(UIUserThumbnail, _thumbnail);
  BIND(UILabel, _name);
  BIND(UILabel, _username);
  BIND(UIUserFollowButton, _follow);
  BIND(Engine::VisualElement, _postCells);
  Ref<User> _user;
};

class UIFollowSuggestionSkeletonCell : public UIView {
  VIEW(UIFollowSuggestionSkeletonCell)
};

class FollowSuggestionProvider final : public UICollectionSkeletonAsyncProvider<UserSuggestion> {
 public:
  // The limit counts pages, not people: 2 allows the pages 0 and 1, and 0 loads nothing.
  explicit FollowSuggestionProvider(int pageLimit = std::numeric_limits<int>::max(), bool showsLines = false)
      : _pageLimit(pageLimit), _showsLines(showsLines) {}

 private:
  Task<Result> FetchPageAsync(PageRequest page) override;
  // Empty for a suggestion without a user.
  std::string IdOf(const UserSuggestion& suggestion) const override;
  Ref<UIView> AsyncCellForIndex(int) override { return UIView::Instantiate<UIFollowSuggestionCell>(); }
  void Bind(UIView& cell, int index) override;
  Ref<UIView> SkeletonCell() override;
  int NumberOfSkeletonCells() override { return 3; }

  const int _pageLimit;
  // Decides both the placeholders and the cells, so the two agree.
  const bool _showsLines;
};

// Above some of them: the way to all
class UIFollowSuggestionsHeader : public UIView {
  VIEW(UIFollowSuggestionsHeader)

 protected:
  void Bind() override;

 private:
  BIND(Engine::VisualElement, _seeMoreSuggestions);
};

// It makes a provider of its own, so it starts at the first page again instead of going on from
// the list that led here.
class UIFollowSuggestions : public UINavigationView {
  VIEW(UIFollowSuggestions)

 protected:
  void Bind() override;

 private:
  BIND(UICollectionCells, _suggestions);
};

}  // namespace Vaziza::UI
