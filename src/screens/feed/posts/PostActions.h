#pragma once
#include "social/feed/Post.h"

namespace Vaziza {

class Comment;
class ILocationInfo;
class ITranslatable;

namespace UI {

class UIExpandableText;
class UIScrollView;
class UIView;

// What several views do with posts.

bool IsOwn(const UserPost& post);
void ShowWords(UIExpandableText& label, std::string text, const UserPost& post);  // of the author

bool HasDiscover();  // where there are looks of everybody

void ShowPost(const Ref<UserPost>& post);  // alone
void OpenProfile(const Ref<User>& user);   // nothing for none
void OpenWorld(const Ref<WorldInfo>& world);
void JoinLocation(const Ref<ILocationInfo>& location);  // asks first; worlds are shown instead
// Sheets about it. Over a stage they leave it in the light.
struct PostSheet {
  bool IsOverStage = false;
  std::function<void()> OnClosed{};
};
void OpenComments(const Ref<Post>& post, fbs::feed::ScreenContext context, PostSheet sheet = {});
void OpenOutfit(const UserPost& post, PostSheet sheet = {});  // what its avatar wears
void OpenLikes(const UserPost& post, PostSheet sheet = {});
void OpenLikes(const Comment& comment);
void OpenNotInterested(const Ref<UserPost>& look, PostSheet sheet = {});
// They come half-way up. Whoever reads on in a long list sees more of it at once, and pulls it down to there first.
inline constexpr std::string_view RaisedSheet = "post-sheet--raised";
Connection RaiseOnceScrolled(UIView& sheet, const Ref<UIScrollView>& list);
void SharePost(const std::string& postId, const Engine::VisualElement& origin);

// What one can do with a post, or with a comment. The text is what can be copied and translated.
void ShowPostOptions(const Ref<UserPost>& post, const Ref<Engine::VisualElement>& origin, bool allowsPinning = true,
                     ITranslatable* text = nullptr);
void ShowCommentOptions(const Ref<Comment>& comment, const Ref<Engine::VisualElement>& origin);

void LogAdClick(const UserPost& post, bool isLink);  // nothing for what is no advertisement

}  // namespace UI

}  // namespace Vaziza
