/*
 * Shows made-up activities in the cells that the real list uses, without loading any. Bind makes a
 * few users, a post and a world, then adds one cell for each sample: reminders go through
 * ActivityLine::Of and BindLine, the others through BindActivity. Meanwhile a made-up user is the
 * local one, until OnDispose takes it away.
 */
#include "items/GameItem.h"
#include "rooms/directory/WorldInfo.h"
#include "screens/activity/UIActivityCell.h"
#include "social/feed/Post.h"
#include "ui/gallery/people/GalleryFigure.h"

namespace Vaziza::UI {

// What may have happened, each kind once, for preview: GalleryActivity
class GalleryActivity : public UIView {
  VIEW(GalleryActivity)

 protected:
  void Bind() override {
    using enum ActivityType;
    const auto ann = MakeUser("ann"), pablo = MakeUser("pablo"), noor = MakeUser("noor");
    // Kept in _self as well, so that OnDispose can tell whether the local user is still this one.
    User::SetLocal(_self = MakeUser("juno"));
    const auto now = Clock::Current().UtcNow();
    auto post = std::make_shared<TextPost>("1", PostType::Text, "en");
    post->Text = "Song 312 is finished. It is about the sofa.";
    post->BgColor = Color(0.17f, 0.53f, 0.42f);
    auto world = std::make_shared<WorldInfo>();
    world->Id = "1";
    world->Name = "Night Shift";
    const FriendSuggestion contact{.UserStatus = {.User = pablo}, .ContactName = "Pablo (sofa)"};

    const PinnedActivity reminders[] = {
        PinnedActivityTipJarClaimable{.LastUpdated = now, .GoldEarned = {.Amount = 240}, .Room{}},
        PinnedActivityExpiringSubscription{3},
        PinnedActivityContactsFound{2, contact, true},
        PinnedActivityInviteeJoined{noor, true},
    };
    for (auto& each : reminders) Cell()->BindLine(ActivityLine::Of(each));
    const Activity activities[] = {
        {.ActivityType = LikedPost, .User = ann, .Post = post},
        {.ActivityType = CommentedPost, .User = pablo, .Post = post, .Comment = "Bring the cat. And the other cat."},
        {.ActivityType = MentionedComment, .User = noor, .Comment = "ask @juno, it is always about the sofa"},
        {.ActivityType = Followed, .User = ann, .IsFollower = true},
        {.ActivityType = Followed, .User = pablo, .IsFollower = true, .IsFollowing = true},
        {.ActivityType = FollowRequest, .User = noor},
        {.ActivityType = ContactFound, .User = pablo, .IsFollowing = true, .ContactFound = contact},
        {.ActivityType = WorldCreated, .User = ann, .World = world},
        {.ActivityType = GrabAlmostEmpty, .GrabMetadata = ActivityGrabMetadata{.Title = "Lucky dip", .ItemsLimit = 2}},
        {.ActivityType = DropNotification, .DropMetadata = ActivityDropMetadata{.Title = "Red boots, forty pairs"}},
    };
    // Each activity is copied, as the array is const, and gets a time seven minutes before the
    // last: the first happened 7 minutes ago, the tenth 70.
    for (auto time = now; auto activity : activities) {
      activity.Time = time -= std::chrono::minutes(7);
      Cell()->BindActivity(activity);
    }
  }
  void OnDispose() override {
    // If somebody else has become the local user meanwhile, that one stays.
    if (User::Local() == _self) User::SetLocal(nullptr);
  }

 private:
  Ref<UIActivityCell> Cell() {
    auto cell = Instantiate<UIActivityCell>();
    // Without this the heading would never be set, as neither BindLine nor BindActivity touches
    // it.
    cell->SetHeading(LocalizedString::None);
    Add(cell);
    return cell;
  }

  Ref<User> _self;
};
VIEW_CLASS(GalleryActivity, UIView)

}  // namespace Vaziza::UI
