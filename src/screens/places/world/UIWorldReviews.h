/*
 * Declares the cell for one review and the page that lists the reviews of a world. The page
 * creates the provider, which makes cells and hands each its post through BindReview; from then on
 * a cell redraws itself through Update.
 */
#pragma once
#include "core/Newest.h"
#include "screens/feed/posts/UIFeedCell.h"
#include "ui/lists/IResizeableCell.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza {
struct WorldProfile;
}

namespace Vaziza::UI {

class UICollectionCells;
class UILabel;
class UIPostReaction;
class UIWorldRatingsBar;
// The definition is in the source file, so the provider can change without affecting those who
// include this header. A Ref to it needs no more than this declaration.
class WorldReviewsProvider;

// What somebody says of a world, and how long they have been there.
class UIWorldReviewCell : public UIRecyclableCell, public IResizeableCell {
  VIEW(UIWorldReviewCell)

 public:
  void BindReview(const Ref<Post>& review);

 protected:
  void Bind() override;
  void OnDispose() override { _listening.Close(); }
  void UpdateResizeableCell() override { Update(); }

 private:
  void Update();

  BIND(UIUserThumbnail, _userThumbnail);
  BIND(UILabel, _userName);
  BIND(Engine::VisualElement, _thumb);
  BIND(UILabel, _facts);
  BIND(Engine::VisualElement, _more);
  BIND(UIPostReaction, _reaction);
  // Empty until BindReview is called.
  FeedItem _item;
  Connection _listening;
};

// All reviews of a world.
class UIWorldReviews : public UINavigationView {
  VIEW(UIWorldReviews)

 public:
  static Ref<UIWorldReviews> Instantiate(Ref<const WorldProfile> world);

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  void Refresh();

  BIND(UIWorldRatingsBar, _ratingsBar);
  BIND(UICollectionCells, _cells);
  std::string _worldId;
  Ref<WorldReviewsProvider> _provider;
  Newest _loading;
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::UI
