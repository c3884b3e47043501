#pragma once
#include "screens/feed/posts/UIFeedCell.h"

namespace Vaziza {
class ITranslatable;
}

namespace Vaziza::UI {

class UIExpandableText;
class UILabel;
class UIPageIndicator;

// What others think of a post, and what its author has to say about it.
class UIPostReaction : public UIView {
  VIEW(UIPostReaction)

 public:
  using ScreenContext = fbs::feed::ScreenContext;

  void BindItem(FeedItem item, ScreenContext context);  // also if the post has only changed
  void SetCurrentPage(int index);                       // of several pictures
  void SetupForWhatsNew();                              // the text comes first, and nobody comments
  ITranslatable* Text() const;

  std::function<void()> OnHeightChanged;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;

 private:
  Ref<UserPost> Post() const;
  void ShowCaption(const UserPost& post);

  BIND(Engine::VisualElement, _like);
  BIND(Engine::VisualElement, _comment);
  BIND(Engine::VisualElement, _share);
  BIND(UIExpandableText, _caption);
  BIND(UILabel, _likes);
  BIND(UILabel, _comments);
  BIND(UIPageIndicator, _pageIndicator);
  FeedItem _item;
  ScreenContext _context = ScreenContext::None;
  bool _hidesComments = false;
};

}  // namespace Vaziza::UI
