/*
 * Declares the cell that shows one look and the cell that closes a list of looks. The tracker and
 * the context are given once, at creation, while BindItem supplies a new post whenever the cell is
 * reused. The display callbacks and the overlay methods report to the tracker by look id; likes
 * and saves go to the feed manager, and ShowCounts draws the outcome.
 */
#pragma once
#include "screens/feed/posts/UIFeedCell.h"

namespace Vaziza {
class FeedLooksDwellTracker;
}

namespace Vaziza::UI {

class UIExpandableText;
class UILabel;
class UILookStage;
class UIScrollView;
class UIUserFollowButton;
class UIUserThumbnail;

// A look that fills the page.
class UIFeedLookCell : public UIFeedCell {
  VIEW(UIFeedLookCell)

 public:
  using ScreenContext = fbs::feed::ScreenContext;

  static Ref<UIFeedLookCell> Instantiate(Ref<FeedLooksDwellTracker> tracker, ScreenContext context);
  void BindItem(FeedItem item) override;
  void PrepareForReuse() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;

 private:
  // Empty without a post or a look. The tracker starts no timer and creates no stat for an empty
  // id, so callers need not check.
  std::string LookId() const { return _post && _post->Look ? _post->Look->Id : ""; }
  void Show();
  void ShowCounts();
  void Like(Vector2 position);
  void WantLiked(bool liked);
  std::function<void()> ShowLater();  // when the servers have answered, or have not
  void ToggleSaved();
  void OpenPostComments();
  void OpenInspector();
  void OpenOptions();
  void ExplainOotd();

  BIND(UILookStage, _stage);
  BIND(Engine::VisualElement, _imagePlaceholder);
  BIND(Engine::VisualElement, _ootdBadge);
  BIND(Engine::VisualElement, _moreButton);
  BIND(Engine::VisualElement, _avatarButton);
  BIND(Engine::VisualElement, _saveButton);
  BIND(UILabel, _saveCount);
  BIND(Engine::VisualElement, _commentButton);
  BIND(UILabel, _commentCount);
  BIND(Engine::VisualElement, _likeButton);
  BIND(UILabel, _likeCount);
  BIND(UIUserThumbnail, _userThumbnail);
  BIND(UILabel, _username);
  BIND(UILabel, _dateInfo);
  BIND(UIUserFollowButton, _follow);
  BIND(UIScrollView, _captionScrollView);
  BIND(UIExpandableText, _caption);
  // Shared with the page that lists the cells. It may be null, so it is checked before each use.
  Ref<FeedLooksDwellTracker> _tracker;
  ScreenContext _context = ScreenContext::None;
  Ref<UserPost> _post;
  // The listeners capture this, so their connections are kept here and end with the cell.
  std::vector<Connection> _listening;
};

// After the last look
class UINoMoreLooksCell : public UIFeedCell {
  VIEW(UINoMoreLooksCell)

 public:
  static Ref<UINoMoreLooksCell> Instantiate(bool hasMoreInDiscover);

 private:
  BIND(Engine::VisualElement, _subtitle);
};

}  // namespace Vaziza::UI
