#pragma once
#include "social/feed/Post.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

// What a post shows. Two taps give it a heart, and never take one back.
class UIPostContent : public UIView {
  VIEW(UIPostContent)

 public:
  using ScreenContext = fbs::feed::ScreenContext;

  void BindPost(Ref<UserPost> post, ScreenContext context);
  void Unload();  // what is in it
  const Ref<UserPost>& Post() const { return _post; }

  std::function<void()> OnSingleClick;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;

 private:
  Ref<UserPost> _post;
  ScreenContext _context = ScreenContext::None;
};

}  // namespace Vaziza::UI
