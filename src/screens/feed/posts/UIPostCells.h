#pragma once
#include "screens/feed/posts/UIFeedCell.h"
#include "ui/ITrackableCell.h"
#include "ui/lists/IResizeableCell.h"

namespace Vaziza {
class ILocationInfo;
class ITranslatable;
}

namespace Vaziza::UI {

class AdsTracker;
class FeedVideoPlaybackManager;
class UIExpandableText;
class UIFollowSuggestionCell;
class UIImage;
class UILabel;
class UIPostContent;
class UIPostHeader;
class UIPostMediaContent;
class UIPostReaction;
class UIPostRoomLink;

// Where cells of posts stand.
struct PostList {
  fbs::feed::ScreenContext Context = fbs::feed::ScreenContext::None;
  Ref<FeedVideoPlaybackManager> Playback{};  // none: films play when they are pressed
  Ref<AdsTracker> Ads{};                     // may be none
  std::function<void()> CreatePost{};        // before all others there is the place of a new one; none: there isn't
};

// The cell for that post; none for what no cell shows.
Ref<UIFeedCell> InstantiatePostCell(const Post& post, const PostList& list);
int PostCellTypeOf(const Post& post);  // cells are used again for posts of the same

// What somebody wrote: whose it is, what it shows, and what others think of it. It follows changes of its post by
// itself.
class UIPostCell : public UIFeedCell, public IResizeableCell {
  ELEMENT(UIPostCell)

 public:
  UIPostCell();
  ~UIPostCell() override;
  void BindItem(FeedItem item) override;
  void PrepareForReuse() override;
  void SetList(PostList list) { _list = std::move(list); }
  UIPostReaction& Reaction() const { return *_reaction; }
  UIPostHeader& Header() const { return *_postHeader; }

 protected:
  void Bind() override;
  virtual void ShowPost(bool isOther) = 0;  // what is between the header and the reactions; or it has only changed
  virtual ITranslatable* Text() const;      // that its menu can translate
  void UpdateResizeableCell() override { Update(false); }

  template <class T>
  Ref<T> PostAs() const {
    return _item ? As<T>(_item->Post) : nullptr;
  }
  const PostList& List() const { return _list; }
  const FeedItem& Item() const { return _item; }

 private:
  void Update(bool isOther);

  BIND(UIPostHeader, _postHeader);
  BIND(UIPostReaction, _reaction);
  PostList _list;
  FeedItem _item;
  Connection _listening;
};

class UIMediaPostCell final : public UIPostCell, public ITrackableCell {
  VIEW(UIMediaPostCell)

 public:
  UIPostMediaContent& Media() const { return *_mediaContent; }
  void PrepareForReuse() override;

  Ref<const Vaziza::AdMetadata> AdMetadata() const override;
  void OnAdViewed(const Ref<const Vaziza::AdMetadata>& ad) override;
  void WillDisplay() override;
  void WillEndDisplaying() override;

 protected:
  void Bind() override;
  void ShowPost(bool isOther) override;
  void OnWillDispose() override;

 private:
  void OnMediaPressed();
  void OnLinkPressed();

  BIND(UIPostMediaContent, _mediaContent);
  BIND(UIPostRoomLink, _roomLink);
};

class UITextPostCell final : public UIPostCell {
  VIEW(UITextPostCell)

 public:
  void PrepareForReuse() override;

 protected:
  void Bind() override;
  void ShowPost(bool isOther) override;
  ITranslatable* Text() const override;

 private:
  BIND(UIPostContent, _content);
  BIND(UIExpandableText, _text);
  BIND(UIImage, _userImage);
  BIND(VisualElement, _outfitButton);
  std::optional<Outfit> _shownOutfit;
  std::optional<Pose> _shownPose;
};

class UIRoomPostCell final : public UIPostCell {
  VIEW(UIRoomPostCell)

 public:
  void PrepareForReuse() override;

 protected:
  void Bind() override;
  void ShowPost(bool isOther) override;

 private:
  Ref<ILocationInfo> Location() const;

  BIND(UIPostContent, _media);
  BIND(UIImage, _picture);
  BIND(UIPostRoomLink, _roomLink);
};

class UIWorldReviewPostCell final : public UIPostCell {
  VIEW(UIWorldReviewPostCell)

 public:
  void PrepareForReuse() override;

 protected:
  void Bind() override;
  void ShowPost(bool isOther) override;

 private:
  BIND(UIPostContent, _media);
  BIND(UIImage, _picture);
  BIND(Engine::VisualElement, _rating);
  BIND(Engine::VisualElement, _thumb);
  BIND(UILabel, _ratingText);
  BIND(UILabel, _playTime);
  BIND(UIPostRoomLink, _worldContent);
};

// Somebody to follow. Who that is the servers say when it comes into view.
class UIFollowPostCell final : public UIFeedCell, public IResizeableCell {
  VIEW(UIFollowPostCell)

 public:
  void BindItem(FeedItem item) override;

 private:
  void UpdateResizeableCell() override;

  BIND(UILabel, _heading);
  BIND(UIFollowSuggestionCell, _followSuggestionCell);
  Ref<FollowPost> _post;
};

// Things on the market.
class UIMarketPostCell final : public UIFeedCell {
  VIEW(UIMarketPostCell)

 public:
  void BindItem(FeedItem item) override;

 private:
  BIND(Engine::VisualElement, _items);
};

}  // namespace Vaziza::UI
