/*
 * Draws one activity as a line, and the follow requests as a row of faces. BindActivity lets
 * BindLine set up all that an ActivityLine holds and hide the buttons, then shows what its kind
 * needs on top. Cells are used again for other activities, so binding must also hide or reset what
 * the last one left. An answer to a request goes to UserFollower and then to
 * OnFollowRequestAnswered.
 */
#include "screens/activity/UIActivityCell.h"

#include "base/ColorExtensions.h"
#include "commands/Main.h"
#include "commands/PopupCommands.h"
#include "items/GameItem.h"
#include "l10n/strings/screens/activity.h"
#include "screens/activity/UIFollowRequest.h"
#include "screens/people/UIUserFollowButton.h"
#include "social/UserFollower.h"
#include "social/feed/Post.h"
#include "ui/LoadWhileThere.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/FurnitureImageProvider.h"
#include "ui/images/UIImage.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/images/UserImages.h"
#include "ui/items/UITinyItemCard.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIActivityCell, UIRecyclableCell)
VIEW_CLASS(UIFollowRequestCountActivityCell, UIRecyclableCell)

void UIActivityCell::Bind() {
  _thumbnail->SetUserClickListener([](auto& user) { ScheduleCommand(PushUserProfileToCurrentNavigationStack{user}); });
  BindPress(*_acceptButton, [this] { Respond(true); });
  BindPress(*_cancelButton, [this] { Respond(false); });
}

void UIActivityCell::OnDisplayBegin() {
  UIRecyclableCell::OnDisplayBegin();
  constexpr float minute = 60;
  // The text says how long ago something was, so it would grow wrong on a cell that stays in view.
  // It is written anew every 60 seconds.
  WhileDisplayed(Schedule([this] { ShowTime(); }, {.every = minute}));
}

void UIActivityCell::ShowTime() {
  _time->SetDisplay(_when.has_value());
  if (_when) _time->SetPrelocalizedText(LocalizedValue::TimeAgo(*_when, true));
}

void UIActivityCell::SetHeading(LocalizedString heading) {
  _heading->SetDisplay(heading != LocalizedString::None);
  _heading->SetText(heading);
}

void UIActivityCell::BindLine(const ActivityLine& line) {
  // Kept for Respond, which needs to know whose request is answered.
  _user = line.User;
  // Only one thing shows at the start: a picture goes before an item, and an item before the face.
  // A line with both an item and a user shows the item. If there are two pictures, the furniture
  // wins over the address.
  const bool hasImage = !line.ImageUrl.empty() || !line.FurnitureId.empty();
  _image->SetDisplay(hasImage);
  if (!line.FurnitureId.empty()) _image->Load(std::make_shared<FurnitureImageProvider>(line.FurnitureId));
  else _image->Load(line.ImageUrl, {.resizeMode = ImageResizeMode::ScaleToFill});
  _itemCard->SetDisplay(!hasImage && line.Item);
  if (line.Item) _itemCard->BindItem(*line.Item);
  _thumbnail->SetDisplay(!hasImage && !line.Item && line.User);
  if (line.User) _thumbnail->Load(line.User);
  // BindActivity sets the badge again where one belongs. Without this a reminder could wear the
  // badge of the activity that had the cell before.
  _thumbnail->ClearBadge();

  _titleLabel->SetEmojiPrelocalizedText(line.Title);
  _commentContainer->SetDisplay(!line.Comment.empty());
  _commentLabel->SetEmojiPrelocalizedText(line.Comment);
  _when = line.Time;
  ShowTime();
  _expiryLabel->SetDisplay(line.ExpiresAt.has_value());
  // Stopped even if the new line never expires, or the countdown of the last one could go on in
  // this cell.
  _countdown.Stop();
  if (line.ExpiresAt) {
    // With one second left the text still says how long; from 0 on it says that it has expired.
    _countdown.Start(*_expiryLabel, {.End = line.ExpiresAt, .Text = [](int seconds) -> std::string {
                                       if (seconds <= 0) return Strings::expired;
                                       return Strings::expires_in.Format(LocalizedValue::TimeLeft(seconds));
                                     }});
  }

  ShowPost(line.Post);
  // Must come after ShowPost, which hides the picture when there is no media post. A place
  // therefore replaces whatever the post put there.
  if (!line.PlaceUrl.empty()) {
    _postThumbnailImage->SetDisplay(true);
    _postThumbnailImage->Load(line.PlaceUrl, {.resizeMode = ImageResizeMode::ScaleToFill});
  }
  // Hidden for every line, as a plain BindLine has no use for them. BindActivity decides
  // afterwards about its own kinds.
  _followButton->SetDisplay(false);
  _acceptButton->SetDisplay(false);
  _cancelButton->SetDisplay(false);
  _isNewContainer->SetDisplay(line.IsNew);
  BindPress(*_line, line.OnPress, {.effect = PressEffect::Highlight});
}

void UIActivityCell::BindActivity(const Activity& activity) {
  using enum ActivityType;
  BindLine(ActivityLine::Of(activity));
  // An activity without a user, such as GrabAlmostEmpty in the gallery, is complete here: it has
  // nobody to follow or answer, and no face for a badge.
  if (!activity.User) return;
  const auto type = activity.ActivityType;
  // Somebody who asked to follow and is a follower by now has been accepted, so the buttons stay
  // away.
  const bool isAnswered = activity.IsFollower;
  _acceptButton->SetDisplay(type == FollowRequest && !isAnswered);
  _cancelButton->SetDisplay(type == FollowRequest && !isAnswered);
  const bool isNews = type == DropNotification || type == Deeplink;  // nothing that this user did
  if (type != FollowRequest && !isNews) _thumbnail->SetBadge(type);
  if (type != Followed && type != ContactFound) return;
  // Both directions are tested first, since the single tests below would match as well. IsFollower
  // alone gives Follower, IsFollowing alone gives Following, and neither gives None.
  const auto state = activity.IsFollower && activity.IsFollowing ? UserFollowState::Friends
                     : activity.IsFollowing                      ? UserFollowState::Following
                     : activity.IsFollower                       ? UserFollowState::Follower
                                                                 : UserFollowState::None;
  _followButton->BindUserStatus({.User = activity.User, .FollowState = state});
}

void UIActivityCell::ShowPost(const Ref<Post>& post) {
  // A null post, or one of another kind, gives null for both, which hides the text as well as the
  // picture.
  const auto text = As<TextPost>(post);
  const auto media = As<MediaPost>(post);
  _postText->SetDisplay(text != nullptr);
  if (text) {
    _postTextLabel->SetEmojiPrelocalizedText(text->Text);
    if (text->BgColor) {
      _postText->Style().SetBackgroundColor(*text->BgColor);
      _postText->Style().SetColor(ToTextColor(*text->BgColor));
    } else {
      // Null takes back the colours set on the element itself. Otherwise a post without a colour
      // would keep those of the post before it.
      _postText->Style().SetBackgroundColor(Engine::StyleKeyword::Null);
      _postText->Style().SetColor(Engine::StyleKeyword::Null);
    }
  }
  const auto thumbnail = media ? media->GetThumbnailUrl() : "";
  _postThumbnailImage->SetDisplay(!thumbnail.empty());
  _postThumbnailImage->Load(thumbnail, {.resizeMode = ImageResizeMode::ScaleToFill});
}

void UIActivityCell::Respond(bool accept) {
  // The user and the callback are copied before the wait, as the cell may show another activity by
  // the time the servers answer. If the answer fails with an error, the callback is not called.
  RunAsync([accept, user = _user, answered = OnFollowRequestAnswered](Ref<AsyncContext>) -> Task<> {
    co_await Module::Get<UserFollower>().RespondToFollowRequest(user, accept);
    if (answered) answered(accept);
  });
}

void UIActivityCell::PrepareForReuse() {
  UIRecyclableCell::PrepareForReuse();
  _thumbnail->Unload();
  _image->Unload();
  _postThumbnailImage->Unload();
  _itemCard->PrepareForReuse();
  _countdown.Stop();
}

void UIActivityCell::ForgetCallbacks() {
  UIRecyclableCell::ForgetCallbacks();
  OnFollowRequestAnswered = nullptr;
}

// --- Follow requests

void UIFollowRequestCountActivityCell::Bind() {
  BindPress(*this, [this] {
    ScheduleCommand(PushToCurrentNavigationStack{UIView::Instantiate<UIFollowRequest>()});
    // A copy is called, because binding anew may replace OnOpened while it still runs.
    if (const auto opened = OnOpened) opened();  // which binds the cell anew
  });
}

void UIFollowRequestCountActivityCell::ForgetCallbacks() {
  UIRecyclableCell::ForgetCallbacks();
  OnOpened = nullptr;
}

void UIFollowRequestCountActivityCell::BindRequests(const PinnedActivityFollowRequestsCount& requests) {
  // ActivityLine::Of takes any pinned activity, so the count is wrapped in one to get the same
  // wording as elsewhere.
  const PinnedActivity pinned = requests;
  _subtitle->SetPrelocalizedText(ActivityLine::Of(pinned).Title);
  _isNewContainer->SetDisplay(requests.IsNew);
  // The one user who came with the count shows at once, if there is one. The loaded list then
  // takes that place, and ShowWaiting clears the old figures first, so nobody stands there twice.
  ShowWaiting(*_people, requests.User ? std::vector{requests.User} : std::vector<Ref<User>>());
  LoadWhileThere(*this, "UIFollowRequestCountActivityCell.Load",
                 [this]() -> Task<> { ShowWaiting(*_people, co_await GetFollowRequests()); });
}

}  // namespace Vaziza::UI
