/*
 * Tells one tap on a post's content from two. One goes to OnSingleClick, while two play a heart
 * and like the post given by BindPost. Unload clears the content and the post, after which two
 * taps still play a heart but like nothing.
 */
#include "screens/feed/posts/UIPostContent.h"

#include "device/Taptic.h"
#include "device/gestures/DoubleClickable.h"
#include "screens/feed/posts/UIHeartAnimation.h"
#include "social/feed/FeedManager.h"

namespace Vaziza::UI {

VIEW_CLASS(UIPostContent, UIView)

void UIPostContent::Bind() {
  std::make_shared<DoubleClickable>(0.25)->AttachTo(*this);
  RegisterCallback<SingleClickEvent>([this](auto&) {
    if (OnSingleClick) OnSingleClick();
  }).Keep();
  RegisterCallback<DoubleClickEvent>([this](DoubleClickEvent& click) {
    UIHeartAnimation::Play(click.Position);
    Taptic::PlayHapticFeedback(HapticFeedbackType::ImpactMedium);
    // The heart comes each time, the like only if the user doesn't want it already.
    if (_post && !Module::Get<FeedManager>().WantsToLike(*_post)) FeedManager::LikePost(_post, true, _context);
  }).Keep();
  RegisterCallback<PostDoubleClickEvent>([](PostDoubleClickEvent& click) {
    // Only another heart: the like was dealt with at the double click.
    UIHeartAnimation::Play(click.Position);
  }).Keep();
}

void UIPostContent::BindPost(Ref<UserPost> post, ScreenContext context) {
  _post = std::move(post);
  _context = context;
}

void UIPostContent::Unload() {
  ClearAndDisposeChildren(*this);
  _post = nullptr;
}

void UIPostContent::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnSingleClick = nullptr;
}

}  // namespace Vaziza::UI
