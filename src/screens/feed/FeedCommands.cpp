/*
 * Carries out the commands that concern posts, their comments and hashtags. The table at the end
 * ties each command to a handler. Some handlers open a page; others start a task that waits for a
 * manager and may then update the post, send signals and show a toast. The one piece of state kept
 * here is the id of the post wanted last, by which OpenPost drops answers that come too late.
 */
#include "screens/feed/FeedCommands.h"

#include "commands/Items.h"
#include "commands/People.h"
#include "commands/PopupCommands.h"
#include "commands/Posts.h"
#include "commands/Toasts.h"
#include "core/signals/FeedSignals.h"
#include "device/Screen.h"
#include "items/PinningManager.h"
#include "l10n/strings/screens/feed.h"
#include "notify/Settings.h"
#include "rooms/directory/WorldDirectoryManager.h"
#include "rooms/directory/WorldProfile.h"
#include "screens/feed/UIAnnouncements.h"
#include "screens/feed/UIHashtagOverview.h"
#include "screens/feed/UIWhatsNewPopup.h"
#include "screens/feed/create/UICreateLookPost.h"
#include "screens/feed/create/UICreateMediaPost.h"
#include "screens/feed/create/UICreatePost.h"
#include "screens/feed/create/UICreateTextPost.h"
#include "screens/feed/looks/UIFeedLooksBrowser.h"
#include "screens/feed/posts/PostActions.h"
#include "screens/feed/posts/UIPostFull.h"
#include "screens/main/CommandTable.h"
#include "screens/main/UICommandExecutor.h"
#include "social/User.h"
#include "social/feed/FeedManager.h"
#include "ui/IGame.h"

namespace Vaziza {

using UI::UIGenericMenu;

// The task holds a copy of the lease while the post loads and then passes it to the popup, so it
// is not given up in between.
void ShowWhatsNew(const std::string& postId, Ref<const void> lease) {
  Async::Run([postId, lease]() -> Task<> {
    const auto post = As<UserPost>(co_await Module::Get<FeedManager>().GetPostAsync(postId));
    if (!post) co_return;
    // Stored once the post has come and proved to be a UserPost. If there is none, the setting
    // keeps its old value.
    Settings::LastWhatsNewPostId.Set(postId);
    UI::UIWhatsNewPopup::Open(post, lease);
  });
}

static void OpenPost(const std::string& postId, UICommandExecutor& executor, bool withComments = false) {
  static std::string s_wanted;  // whoever presses another one meanwhile wants that one
  s_wanted = postId;
  // The key contains the post's id, so requests for two different posts count as two, and both may
  // be under way at once.
  executor.RunOnce("post " + postId, [postId, withComments](Ref<AsyncContext>) -> Task<> {
    auto post = As<UserPost>(co_await ForPage(Module::Get<FeedManager>().GetPostAsync(postId)));
    // Press A and then B, and s_wanted is B: the answer for A ends here, whether it comes before
    // or after the other.
    if (postId != s_wanted) co_return;
    const bool mayKnow = User::Local() && User::Local()->HasModPrivilege();
    // A deleted post is treated like one that was not found, except for a user with the moderator
    // privilege. With nobody signed in, mayKnow is false.
    if (post && post->State == PostState::Deleted && !mayKnow) post = nullptr;
    Ref<UI::UIView> page;
    if (post && post->Look) page = UI::UIFeedLooksBrowser::OfPost(post);
    else if (post) page = UI::UIPostFull::Instantiate(post);
    if (page) ExecuteCommand(OpenFullscreen{.View = page});
    else UIGenericMenu::SoftError(Strings::oops, Strings::looks_like_we_couldnt_find_that_post, Strings::okay);
    // A page exists only where there is a post, so post needs no check of its own here. The
    // comments are opened after the page they belong to.
    if (page && withComments && !post->HideComments) {
      UI::OpenComments(post, fbs::feed::ScreenContext::PostDetails, {.IsOverStage = post->Look.has_value()});
    }
  });
}

static void OpenPostCreator(IGame& game, const RouteToCreatePost& command) {
  // A world decides alone: BeginsWithText is not looked at then.
  if (command.World) return UI::WritePostAboutWorld(command.World);
  const auto page =
      UI::UICreatePost::Instantiate(command.BeginsWithText ? UI::CreatePostType::Text : UI::CreatePostType::Look);
  if (Screen::IsLandscape()) game.OpenModal({.View = page, .CreateNavController = true});  // before what is there
  else game.OpenInFullScreen({.View = page, .NavControllerStyle = UI::PopupNavControllerStyle::None});
}

static void OpenPostEditor(IGame& game, const EditPost& command) {
  Ref<UI::UIView> editor;
  // The look is asked for first, so a post that has one gets the look editor whatever its class.
  // The others go by their class, and a post of a class without an editor opens nothing.
  if (command.Post->Look) editor = UI::UICreateLookPost::Instantiate({.EditedPost = command.Post});
  else if (auto text = As<TextPost>(command.Post)) editor = UI::UICreateTextPost::Instantiate(text);
  else if (auto media = As<MediaPost>(command.Post)) editor = UI::UICreateMediaPost::Instantiate({.EditedPost = media});
  if (!editor) return;
  if (command.Post->Type == PostType::Text && Screen::IsLandscape()) {
    game.OpenModal({.View = editor, .CreateNavController = true});  // as where it was written
  } else {
    game.OpenInFullScreen({.View = editor});
  }
}

static void OpenLookCreator(IGame& game, const RouteToClosetCamera& command) {
  game.OpenInFullScreen({.View = UI::UICreateLookPost::Instantiate({command.Outfit, command.RotationDirection})});
}

// Asks first, then removes what there is. A plain post is deleted; a review that is no mere rating
// is deleted and its like is taken back from the world; a mere rating has no post to delete here,
// so just the like is taken back.
static void AskToDeletePost(const DeletePost& command) {
  Async::Run([post = command.Post]() -> Task<> {
    // Worked out once before the waits, so that the question, the button and the toast speak of
    // the same thing.
    const bool isReview = post->IsReview();
    const auto button = isReview ? Strings::delete_review : Strings::delete_post;
    const bool isSure = co_await UIGenericMenu::Confirm(
        {.Icon = UIGenericMenu::IconType::Destructive,
         .Content =
             Engine::Make<UI::UILabel>(isReview ? Strings::delete_this_review : Strings::delete_posts_explanation),
         .Buttons = {{.Type = UIGenericMenu::ButtonType::Destructive, .Text = button},
                     UIGenericMenu::Button::Cancel()}});
    if (!isSure) co_return;
    if (!post->IsRating()) co_await Module::Get<FeedManager>().DeletePostAsync(post);
    if (isReview && post->World) {
      co_await Module::Get<WorldDirectoryManager>().LikeWorldAsync(post->World->Id, LikeStatus::None);
      // Sent after the like has been taken back, so listeners hear of it when the server has
      // already answered.
      Signal::Dispatch(Signals::WorldReviewDelete{post->World->Id});
    }
    ScheduleCommand(ShowConfirmationToast{isReview ? Strings::review_deleted : Strings::post_deleted});
  });
}

static void TogglePin(const UpdatePostPinStatus& command) {
  Async::Run([post = command.Post]() -> Task<> {
    const bool isPinned = !post->IsPinned;
    // The last argument is the reverse of the state wished for. For a post that is not pinned,
    // isPinned is true and false is passed; for a pinned one it is the other way round.
    co_await Module::Get<IPinningManager>().PinObjectAsync(post->Id, IPinningManager::ObjectPinType::Post, !isPinned);
    // Has to be set before the signals: PostsDataProvider reads IsPinned when PostPinned arrives,
    // and moves the post to the front if it is true. It is not set before the wait, so a post does
    // not look pinned while the request is still open.
    post->IsPinned = isPinned;
    Signal::Dispatch(Signals::PostUpdated{post});  // the mark
    Signal::Dispatch(Signals::PostPinned{post});   // the place
    ScheduleCommand(ShowConfirmationToast{isPinned ? Strings::post_pinned : Strings::post_unpinned});
  });
}

static void TogglePin(const UpdateCommentPinStatus& command) {
  Async::Run([comment = command.Comment]() -> Task<> {
    const bool isPinned = !comment->IsPinned;
    // The flag is reversed as it is for posts, and the id of the post that the comment belongs to
    // goes along.
    co_await Module::Get<IPinningManager>().PinObjectAsync(comment->Id, IPinningManager::ObjectPinType::Comment,
                                                           !isPinned, comment->PostId());
    comment->IsPinned = isPinned;
    Signal::Dispatch(Signals::CommentPinned{comment});
    ScheduleCommand(ShowConfirmationToast{isPinned ? Strings::comment_pinned : Strings::comment_unpinned});
  });
}

static void HidePostFromProfile(const UpdatePostHiddenFromProfileStatus& command) {
  Async::Run([command]() -> Task<> {
    // Only hiding needs a yes. With Hide false the left side is already true, so the question is
    // skipped and the post is shown again at once.
    const bool isSure =
        !command.Hide ||
        co_await UIGenericMenu::Confirm(
            {.Title = Strings::hide_from_posts,
             .Icon = UIGenericMenu::IconType::Alert,
             .Content = Engine::Make<UI::UILabel>(Strings::hide_from_posts_explanation),
             .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary25, .Text = Strings::hide_from_posts},
                         {.Type = UIGenericMenu::ButtonType::GrayTransparent, .Text = Strings::cancel}}});
    if (isSure) co_await Module::Get<FeedManager>().UpdatePostHiddenFromProfileAsync(command.Post, command.Hide);
  });
}

COMMANDS(OnGame<RouteToAnnouncements>([](IGame& game, auto&) {
           return game.OpenInFullScreen({.View = UI::UIView::Instantiate<UI::UIAnnouncements>()});
         }),
         OnGame<RouteToClosetCamera>(OpenLookCreator),
         On<RouteToPost>([](auto& command, UICommandExecutor& executor) { OpenPost(command.PostId, executor); }),
         On<RouteToPostComment>([](auto& command, UICommandExecutor& executor) {
           // True opens the comments on top of the post, unless the post hides them.
           OpenPost(command.PostId, executor, true);
         }),
         OnGame<RouteToHashtag>([](IGame& game, auto& command) {
           game.OpenInFullScreen({.View = UI::UIHashtagOverview::Instantiate(command.Hashtag),
                                  .Config = UI::PopupConfig::FullscreenStack()});
         }),
         OnGame<RouteToCreatePost>(OpenPostCreator), OnGame<EditPost>(OpenPostEditor),
         On<UpdatePostPinStatus>([](auto& command) { TogglePin(command); }),
         On<UpdatePostHiddenFromProfileStatus>(HidePostFromProfile),
         On<EnableComments>([](auto& command) {
           // The command is copied, as the task may go on after the handler has returned.
           Async::Run([command]() -> Task<> {
             // The command says whether to enable and the manager whether to hide, hence the
             // reversal: DoEnable true passes false.
             co_await Module::Get<FeedManager>().HideCommentsAsync(command.Post, !command.DoEnable);
           });
         }),
         On<PromotePost>([](auto& command) {
           Async::Run(
               [command] { return Module::Get<FeedManager>().PromotePostAsync(command.Post->Id, command.DoPromote); });
         }),
         On<DeletePost>(AskToDeletePost),
         On<ShowNotInterested>([](auto& command) {
           UI::OpenNotInterested(command.Post, {.IsOverStage = command.IsOverStage});
         }),
         On<UpdateCommentPinStatus>([](auto& command) { TogglePin(command); }),
         On<DeleteComment>([](auto& command) {
           Async::Run([command] { return Module::Get<FeedManager>().DeleteCommentAsync(command.Comment); });
         }))

}  // namespace Vaziza
