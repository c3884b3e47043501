/*
 * Builds the action menus for posts and comments. Each menu sorts its buttons into groups, chosen
 * by who the local user is and what is being looked at, and Open turns the groups into a sheet.
 * Nothing happens until a button is pressed, which is after these functions have returned, so the
 * callbacks own copies or weak pointers of what they need. The conditions decide only what is
 * offered.
 */
#include "commands/People.h"
#include "commands/PopupCommands.h"
#include "commands/Posts.h"
#include "commands/Toasts.h"
#include "core/signals/UserSignals.h"
#include "engine/device/Plugins.h"
#include "l10n/ITranslatable.h"
#include "l10n/strings/screens/feed/posts.h"
#include "rooms/directory/WorldInfo.h"
#include "screens/feed/looks/UIFeedLookCell.h"
#include "screens/feed/posts/PostActions.h"
#include "social/UserFollower.h"
#include "social/feed/Comment.h"
#include "ui/popups/UIActionSheet.h"

// The menus about posts and comments.
namespace Vaziza::UI {

namespace {

using Button = UIActionSheet::Button;
using Buttons = std::vector<Button>;
constexpr auto Destructive = UIActionSheet::ButtonType::Destructive;

// There may be no local user; then neither privilege is held.
bool IsModerator() { return User::Local() && User::Local()->HasModPrivilege(); }
bool IsAdmin() { return User::Local() && User::Local()->IsAdmin(); }

template <class Command>
std::function<void()> Do(Command command) {
  // The command is copied into the callback, with the Refs in it, so a post stays alive while its
  // menu is open.
  return [command] { ScheduleCommand(command); };
}

void AddBlocking(Buttons& buttons, const Ref<User>& user) {
  if (!user) return;
  // Unblocking is requested at once, while blocking goes through a command that asks for
  // confirmation.
  if (user->IsBlocked) {
    buttons.push_back({"icon-block", Strings::unblock_user, Destructive, [user] {
                         Async::Run([user]() -> Task<> {
                           co_await Module::Get<UserFollower>().BlockUserAsync(user->Id, false);
                         });
                       }});
  } else {
    buttons.push_back({"icon-block", Strings::block_user, Destructive, Do(ConfirmBlockingUser{user->Id})});
  }
}

// The text stands in a cell, which may have gone by the time somebody decides.
Buttons TextButtons(const std::string& copied, ITranslatable* text, const Ref<Engine::VisualElement>& cell) {
  Buttons buttons;
  // Trimmed only for the test: a text of mere blanks gets no button, but " hi " is copied with its
  // blanks.
  if (!Trim(copied).empty()) {
    buttons.push_back({"icon-copy", Strings::copy_text, {}, [copied] {
                         Engine::Plugins::Current().clipboard->SetText(copied);
                         ScheduleCommand(ShowIconTextToast{Strings::text_copied, "icon-copy"});
                       }});
  }
  if (text && text->CanTranslate()) {
    // see_original is a pattern with a place for a value. Here it is filled with nothing, and Trim
    // removes blanks left at the ends.
    const std::string title =
        text->IsTranslated() ? std::string(Trim(Strings::see_original.Format(""))) : Strings::translate;
    // text is a bare pointer, valid only as long as its cell, so the weak pointer is asked first.
    // This holds only if the text belongs to the cell that is passed with it.
    buttons.push_back({"icon-translate", title, {}, [text, weak = Weak<Engine::VisualElement>(cell)] {
                         if (weak.lock()) text->ToggleTranslation();
                       }});
  }
  return buttons;
}

void Open(std::initializer_list<Buttons> groups, const Ref<Engine::VisualElement>& origin) {
  UIActionSheet::Configuration menu;
  for (auto& buttons : groups) {
    // An empty group would be a category without buttons, so callers may pass groups they never
    // filled.
    if (!buttons.empty()) menu.Categories.push_back({buttons});
  }
  ScheduleCommand(OpenActionSheetPopup{.Configuration = std::move(menu), .Origin = origin});
}

}  // namespace

// Some kinds of post rule out whole sets of buttons. A rating gets no pin, comment switch, report
// or moderation. A sponsored post gets no edit, pin, comment switch, promotion or deletion, though
// a moderator can still moderate it if it is somebody else's.
void ShowPostOptions(const Ref<UserPost>& post, const Ref<Engine::VisualElement>& origin, bool allowsPinning,
                     ITranslatable* text) {
  const bool isOwn = IsOwn(*post), isReview = post->IsReview(), isRating = post->IsRating();
  // A review may have a world too, but it does not count as a post of that world, so blocking its
  // author is still offered.
  const bool isSponsored = post->IsSponsored(), isOfWorld = post->World && !isReview;
  const bool isLook = post->Type == PostType::Look && post->Look, isManager = isOwn || IsAdmin();
  Buttons actions, moderation, deletion;
  if (isLook && !isOwn) {
    // Asked of the pressed element: inside a look cell the sheet will lie over a stage, and the
    // command is told so.
    const bool isOverStage = origin->GetFirstAncestor<UIFeedLookCell>();
    actions.push_back({"icon-not-interested", Strings::not_interested, {},
                       Do(ShowNotInterested{post, isOverStage})});
  }
  if (!isOwn && !isOfWorld) AddBlocking(actions, post->Author);
  if (isOwn && !isSponsored) {
    if (isReview) actions.push_back({"icon-edit", Strings::edit_review, {}, Do(EditReview{As<TextPost>(post)})});
    else actions.push_back({"icon-edit", Strings::edit_post, {}, Do(EditPost{post})});
  }
  if (isOwn && !isRating && allowsPinning && !isSponsored) {
    actions.push_back({post->IsPinned ? "icon-pin-small" : "icon-pin-unfilled",
                       post->IsPinned ? Strings::unpin : Strings::pin, {}, Do(UpdatePostPinStatus{post})});
  }
  if (isManager && !isRating && !isSponsored) {
    // The second value is the state wanted: with comments hidden, HideComments is true and the
    // command enables them.
    actions.push_back({"icon-message", post->HideComments ? Strings::enable_comments : Strings::disable_comments, {},
                       Do(EnableComments{post, post->HideComments})});
  }
  if (isLook && isOwn) {
    // Here too the command gets the state wanted: a hidden look sends false and is shown again.
    const bool isHidden = post->IsHiddenFromProfile();
    actions.push_back({isHidden ? "icon-tab-feed" : "icon-hide-feed",
                       isHidden ? Strings::show_in_profile_posts : Strings::hide_from_profile_posts, {},
                       Do(UpdatePostHiddenFromProfileStatus{post, !isHidden})});
  }
  // Offered without any condition, so the first group is never empty. The button is held weakly,
  // and if it has gone there is no place to share from and nothing happens.
  actions.push_back({"icon-share", Strings::share, {}, [id = post->Id, weak = Weak<Engine::VisualElement>(origin)] {
                       if (auto button = weak.lock()) SharePost(id, *button);
                     }});
  if (!isOwn && !isRating) {
    actions.push_back({"icon-report", isReview ? Strings::report_review : Strings::report, Destructive,
                       Do(ReportPost{post})});
  }
  if (IsModerator() && !isRating) {
    if (!isSponsored) {
      moderation.push_back({"icon-promote", Strings::promote_post, {}, Do(PromotePost{post, true})});
      moderation.push_back({"icon-demote", Strings::demote_post, Destructive, Do(PromotePost{post, false})});
    }
    if (!isOwn) moderation.push_back({"icon-moderate", Strings::moderate, Destructive, Do(Moderate{.Post = post})});
  }
  // An admin who looks at somebody else's post thus gets the comment switch and deletion, but not
  // editing or pinning, which are for the author alone.
  if (isManager && !isSponsored) {
    deletion.push_back({"icon-delete", isReview ? Strings::delete_review : Strings::delete_post, Destructive,
                        Do(DeletePost{post})});
  }
  Open({actions, TextButtons(text ? text->TextToCopy() : "", text, origin), moderation, deletion}, origin);
}

void ShowCommentOptions(const Ref<Comment>& comment, const Ref<Engine::VisualElement>& origin) {
  // Compared by id, as the comment may come without its Author; mentioning and blocking are then
  // left out.
  const bool isOwn = User::Local() && comment->AuthorId == User::Local()->Id;
  const auto post = As<UserPost>(comment->Post);
  const bool isOnOwnPost = post && IsOwn(*post);
  // The pressed element itself has to be the translatable text; otherwise this is null and there
  // is no translation button.
  auto* text = dynamic_cast<ITranslatable*>(origin.get());
  Buttons actions, against;
  if (!isOwn && comment->Author) {
    actions.push_back({"icon-mention-small", Strings::mention_user, {}, [author = comment->Author] {
                         Signal::Dispatch(Signals::MentionUserInComment{author});
                       }});
  }
  if (isOnOwnPost) {
    actions.push_back({comment->IsPinned ? "icon-pin-small" : "icon-pin-unfilled",
                       comment->IsPinned ? Strings::unpin_comment : Strings::pin_comment, {},
                       Do(UpdateCommentPinStatus{comment})});
  }
  // On one's own post, somebody else's comment can be pinned, deleted and reported; on another's
  // post, a user without privileges can delete only their own.
  if (isOwn || isOnOwnPost || IsAdmin()) {
    actions.push_back({"icon-delete", Strings::delete_comment, Destructive, Do(DeleteComment{comment})});
  }
  // For one's own comment this group stays empty and Open drops it.
  if (!isOwn) {
    AddBlocking(against, comment->Author);
    against.push_back({"icon-report", Strings::report, Destructive, Do(ReportComment{comment})});
    if (IsModerator()) against.push_back({"icon-moderate", Strings::moderate, {}, Do(Moderate{.Comment = comment})});
  }
  auto copied = text ? text->TextToCopy() : std::string();
  // The comment's content steps in when the element offers no text, so copying does not depend on
  // what was pressed.
  if (copied.empty()) copied = comment->Content;
  Open({actions, TextButtons(copied, text, origin), against}, origin);
}

}  // namespace Vaziza::UI
