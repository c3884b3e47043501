#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class PostsDataProvider;
class UICollection;
class UICollectionCells;
class UIFeedHeader;
class UIPullToRefresh;

// What those wrote whom the user follows, the newest first.
class UITimeline : public UIView {
  VIEW(UITimeline)

 public:
  void Refresh(bool isAwaited = false);
  void Reset() override;

  std::function<void()> OnDiscover;  // for who follows nobody yet
  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  BIND(UIPullToRefresh, _pullToRefresh);
  BIND(UICollection, _collection);
  BIND(UIFeedHeader, _header);
  BIND(UICollectionCells, _posts);
  Ref<PostsDataProvider> _provider;
  bool _hasNewPost = false;  // that was written on another page
  Connection _listening;
};

}  // namespace Vaziza::UI
