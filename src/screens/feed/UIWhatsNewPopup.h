#pragma once
#include "ui/UIView.h"

namespace Vaziza {
class UserPost;
}

namespace Vaziza::UI {

class UILabel;
class UIScrollView;

// What an update brought, once: a post that the makers wrote, and where else to find them.
class UIWhatsNewPopup : public UIView {
  VIEW(UIWhatsNewPopup)

 public:
  static void Open(Ref<UserPost> post, Ref<const void> lease);  // which it keeps

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnWillDispose() override;

 private:
  void SetUp(Ref<UserPost> post);

  BIND(UIScrollView, _scrollView);
  BIND(Engine::VisualElement, _header);
  BIND(UILabel, _date);
  BIND(Engine::VisualElement, _closeButton);
  BIND(Engine::VisualElement, _postContainer);
  BIND(Engine::VisualElement, _instagramButton);
  BIND(Engine::VisualElement, _twitterButton);
  BIND(Engine::VisualElement, _discordButton);
  Ref<UserPost> _post;
  double _openedAt = 0;
  float _furthest = 0;  // that somebody has read
};

}  // namespace Vaziza::UI
