/*
 * Turns an activity or a reminder into the line that a cell shows: title, pictures, time and what
 * a press does. For an activity, Of first fills in what holds for many types, then a switch
 * replaces what its type needs; where the details for a type are absent, the first values stay.
 * Reminders take another way: the kind held by the variant picks a Describe overload, which builds
 * the line afresh. Presses run later, so their closures hold copies of what they need.
 */
#include "screens/activity/ActivityLine.h"

#include "commands/DeepLink.h"
#include "commands/Main.h"
#include "commands/People.h"
#include "commands/Places.h"
#include "commands/PopupCommands.h"
#include "commands/Shop.h"
#include "core/RichText.h"
#include "items/GameItem.h"
#include "items/ItemInfoConfiguration.h"
#include "items/RarityColors.h"
#include "l10n/Duration.h"
#include "l10n/strings/screens/activity.h"
#include "rooms/directory/OwnedRoom.h"
#include "rooms/directory/WorldInfo.h"
#include "rooms/directory/WorldProfile.h"
#include "screens/activity/RoomSubscriptionNotices.h"
#include "screens/people/Referrals.h"
#include "screens/people/UIFindFriends.h"
#include "screens/settings/UIManageSubscription.h"
#include "social/StringExtensions.h"
#include "social/feed/Post.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza {

namespace {

using UI::UIGenericMenu;

// Tags within the text go first, so a name that carries tags of its own can't change the look of
// the line around it.
std::string Bold(std::string_view text) { return Boldened(RichTextUtils::RemoveAllTags(text)); }
std::string Plain(std::string_view text) { return RichTextUtils::RemoveAllTags(text); }

// Something has to be done where it stands.
std::function<void()> OfferToGo(const std::optional<RoomAddress>& room, LocalizedString reason) {
  // An empty function: without a known room there is nothing to press.
  if (!room) return nullptr;
  // The handler and the button's callback share one address through the pointer, however often the
  // functions are copied.
  return [address = std::make_shared<const RoomAddress>(*room), reason] {
    auto go = [address] { ScheduleCommand(RouteToRoom{.Address = address}); };
    UIGenericMenu::Open(
        {.Title = Strings::go_to_room,
         .Content = UI::UILabel::EmojiPrelocalized(reason.Format(Bold(address->Name))),
         .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::go_there, .Callback = std::move(go)},
                     UIGenericMenu::Button::Cancel()}});
  };
}

std::function<void()> Follow(const std::string& url) {
  return [url] {
    // Parsed only when pressed; a text that is no link makes the press do nothing.
    if (const auto link = DeepLinkParser::Parse(url)) DeepLinkProcessor::Process(*link);
  };
}

void OpenMyListings() { ScheduleCommand(OpenMarketplace{OpenMarketplace::MarketplacePage::MyListings}); }

LocalizedString TitleOf(ActivityType type) {
  using enum ActivityType;
  switch (type) {
    case CommentedPost: return Strings::user_commented_on_your_post;
    case Followed: return Strings::user_started_following_you;
    case FollowAccepted: return Strings::user_accepted_your_follow_request;
    case FollowRequest: return Strings::user_wants_to_follow_you;
    case LikedComment: return Strings::user_liked_your_comment;
    case LikedPost: return Strings::user_liked_your_post;
    case MentionedComment: return Strings::user_mentioned_you_in_a_comment;
    case MentionedPost: return Strings::user_mentioned_you_in_a_post;
    // Types that get their title later, such as grabs and worlds, pass through here first, and
    // keep this one if their details are absent.
    default: return Strings::unknown;
  }
}

void DescribeGrab(ActivityLine& line, ActivityType type, const ActivityGrabMetadata& grab) {
  const auto title = Plain(grab.Title);
  line.FurnitureId = grab.FurnitureId;
  if (type == ActivityType::GrabEmpty) line.Title = Strings::grab_is_empty.Format(title);
  else if (type == ActivityType::GrabRarity) {
    line.Title = Strings::grab_out_of_rarity_items.Format(title, ToLocalizedString(grab.Rarity));
  } else {
    // GrabAlmostEmpty is left here, the third of the types that Of sends. ItemsLimit picks the
    // plural form.
    line.Title = Strings::few_items_left_in_grab.FormatPlural(grab.ItemsLimit, title);
  }
  // Replaces a press set by Of, even by none if the grab has no room.
  line.OnPress = OfferToGo(grab.Room, Strings::you_must_visit_another_room);
}

void DescribeExpiredListings(ActivityLine& line, const MarketplaceListingsMetadata& listings) {
  if (!listings.LastItem) return;
  const auto name = Plain(listings.LastItem->DisplayName());
  line.Item = listings.LastItem;
  // The last item is named and the others are counted: 3 expired give the name and 2. The count is
  // unsigned, so max keeps a 0 from wrapping round to a huge number and gives 0 others.
  line.Title = listings.ExpiredListingsCount == 1
                   ? Strings::your_listing_has_expired.Format(name)
                   : Strings::your_listings_have_expired.Format(name, std::max(listings.ExpiredListingsCount, 1u) - 1);
  line.OnPress = OpenMyListings;
}

void DescribeWorld(ActivityLine& line, const Activity& activity) {
  using enum ActivityType;
  const auto& world = activity.World;
  if (!world) return;
  const auto name = Bold(world->Name), user = activity.User ? Bold(activity.User->Name) : "";
  // Takes the place of the press to the post or the user that Of had set. An empty id leaves the
  // press without effect.
  line.OnPress = [id = world->Id] {
    if (!id.empty()) ScheduleCommand(RouteToWorldProfile{.WorldId = id});
  };
  // What a person did shows that person, with the world's picture as the place; news of the world
  // itself has that picture as its image.
  if (activity.ActivityType == WorldCreated || activity.ActivityType == WorldReviewAdded) {
    line.User = activity.User;
    line.PlaceUrl = world->LocationThumbnailUrl();
  } else {
    line.ImageUrl = world->LocationThumbnailUrl();
  }
  switch (activity.ActivityType) {
    case WorldCreated: line.Title = Strings::user_published_new_world.Format(user, name); break;
    case WorldUpdated: line.Title = Strings::world_updated_to_new_version.Format(name); break;
    case WorldPosted: line.Title = Strings::world_made_a_new_feed_post.Format(name); break;
    // WorldReviewAdded, the only other type that Of sends here.
    default: line.Title = Strings::user_wrote_a_comment_on_your_world.Format(user);
  }
  if (activity.ActivityType != WorldReviewAdded) return;
  const auto post = As<TextPost>(activity.Post);
  // Without a review in the post the line stays as it is, with the general title and the post.
  if (!post || !post->WorldReview) return;
  const auto& review = *post->WorldReview;
  line.Title += "\n" + Strings::like_status_and_playtime.Format(review.ToRatingText(), review.ToFormattedPlayTime());
  line.Comment = post->Text;
  // The text of the review is in Comment now, so the post isn't handed on as well.
  line.Post = nullptr;
}

}  // namespace

ActivityLine ActivityLine::Of(const Activity& activity) {
  using enum ActivityType;
  // These values serve as they are for types with no case below, such as LikedPost and Followed.
  // Without a user the name in the title is empty.
  ActivityLine line{.Title = TitleOf(activity.ActivityType).Format(activity.User ? Bold(activity.User->Name) : ""),
                    .Comment = activity.Comment,
                    .Time = activity.Time,
                    .User = activity.User,
                    .Post = activity.Post};
  const bool isAboutComment = activity.ActivityType == CommentedPost || activity.ActivityType == LikedComment ||
                              activity.ActivityType == MentionedComment;
  // A post goes before the user: LikedPost with a UserPost opens the post, Followed without one
  // opens the profile.
  if (As<UserPost>(activity.Post)) {
    line.OnPress = [id = activity.Post->Id, isAboutComment] {
      if (isAboutComment) ScheduleCommand(RouteToPostComment{.PostId = id});
      else ScheduleCommand(RouteToPost{id});
    };
  } else if (activity.User) {
    line.OnPress = [user = activity.User] { ScheduleCommand(PushUserProfileToCurrentNavigationStack{user}); };
  }
  switch (activity.ActivityType) {
    case GrabEmpty:
    case GrabAlmostEmpty:
    case GrabRarity:
      if (activity.GrabMetadata) DescribeGrab(line, activity.ActivityType, *activity.GrabMetadata);
      break;
    case MarketplaceListingsExpired: DescribeExpiredListings(line, activity.MarketplaceListingsMetadata); break;
    case WorldCreated:
    case WorldUpdated:
    case WorldPosted:
    case WorldReviewAdded: DescribeWorld(line, activity); break;
    case OwnedRoomSubscriptionRenewed:
    case OwnedRoomSubscriptionInsufficientFunds:
    case OwnedRoomSubscriptionDisabled:
    case OwnedRoomSubscriptionChanged:
      if (!activity.World) break;
      line.Title = TitleOfRoomSubscription(activity);
      line.ImageUrl = activity.World->LocationThumbnailUrl();
      // Copies the whole activity, since the press may come after the reference passed to Of has
      // ended.
      line.OnPress = [activity] { OpenRoomSubscriptionNotice(activity); };
      break;
    case ContactFound:
      if (!activity.ContactFound || !activity.User) break;
      line.Title = Strings::your_contact_joined_vaziza.Format(Bold(activity.ContactFound->ContactName.value_or("")),
                                                              Bold(activity.User->Name));
      break;
    case DropNotification:
      if (!activity.DropMetadata) break;
      line.Title = Plain(activity.DropMetadata->Title);
      line.ImageUrl = activity.DropMetadata->ImageUrl;
      line.OnPress = Follow(activity.DropMetadata->DeepLinkUrl);
      break;
    case Deeplink:
      if (!activity.DeeplinkMetadata) break;
      line.Title = Plain(activity.DeeplinkMetadata->Title);
      line.ImageUrl = activity.DeeplinkMetadata->ImageUrl;
      line.OnPress = Follow(activity.DeeplinkMetadata->DeeplinkUrl);
      break;
    case GrabCurrencyExpired:
      if (!activity.GrabCurrencyExpired) break;
      line.Item = GameItem::Of(*activity.GrabCurrencyExpired);
      line.Title = Strings::blind_box_spin_expired.Format(Plain(line.Item->DisplayName()));
      break;
    default: break;
  }
  return line;
}

// --- Reminders

namespace {

// Not every language has a form for no others.
std::string NameAndOthers(const std::string& name, uint32_t count) {
  // The count includes the person named: 3 gives the name and 2 others, 0 and 1 the name alone.
  return count > 1 ? Strings::num_people_activity.FormatPlural(count - 1, name) : Strings::person_activity.Format(name);
}

ActivityLine Describe(const PinnedActivityFollowRequestsCount& requests) {
  // The local user stands in when no user is given, so the title has a name and the line a user.
  const auto& user = requests.User ? requests.User : User::Local();
  return {.Title = NameAndOthers(Plain(user->Name), requests.Count),
          .User = user,
          .IsNew = requests.IsNew};
}

ActivityLine Describe(const PinnedActivityGrabToClaim& grab) {
  // The amount is formatted first, with its own plural, and then put into the sentence as a
  // finished phrase.
  return {
      .Title = Strings::claim_money_from_grab.Format(Strings::num_gold.FormatPlural(grab.Amount), Plain(grab.Title)),
      .Time = grab.LastUpdated,
      .FurnitureId = grab.FurnitureId,
      .OnPress = OfferToGo(grab.Room, Strings::you_must_visit_another_room)};
}

ActivityLine Describe(const PinnedActivityTipJarClaimable& jar) {
  const auto gold = Strings::num_gold.FormatPlural(jar.GoldEarned.Amount);
  // Without a room the title is the amount alone, and OfferToGo leaves the press empty.
  return {.Title = jar.Room ? Strings::tip_you_earned_amount_in_room.Format(gold, Plain(jar.Room->Name)) : gold,
          .Time = jar.LastUpdated,
          .FurnitureId = jar.FurnitureId,
          .OnPress = OfferToGo(jar.Room, Strings::you_must_visit_the_room_to_collect_the_tips)};
}

void OfferToCollect() {
  UIGenericMenu::Open(
      {.Title = Strings::want_to_collect_gold,
       .Content = Engine::Make<UI::UILabel>(Strings::you_must_visit_marketplace_to_collect),
       .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::go_there, .Callback = OpenMyListings},
                   UIGenericMenu::Button::Cancel()}});
}

ActivityLine Describe(const PinnedActivityMarketplaceClaimable& market) {
  ActivityLine line{.Title{}, .Time = market.LastUpdated, .Item = market.LastItem, .OnPress = OfferToCollect};
  // Without an item the title stays empty, yet the time and the press are kept.
  if (!market.LastItem) return line;
  const auto name = Plain(market.LastItem->DisplayName());
  const auto count = market.UncollectedListingsCount;
  const auto sum = market.UncollectedSum.Amount;
  // The sum is the same in both forms; only the count leaves out the listing named: 3 give the
  // name and 2 others. Counts of 0 and 1 take the single form, so count - 1 is at least 1 where it
  // is used.
  line.Title = count < 2 ? Strings::marketplace_claimable_activity_single.Format(name, sum)
                         : Strings::marketplace_claimable_activity.Format(name, count - 1, sum);
  return line;
}

ActivityLine Describe(const PinnedActivityExpiringSubscription& subscription) {
  const int left = subscription.ExpiresInDays;
  // 0 days left, or fewer, reads as today.
  const std::string days = left > 0 ? Strings::in_num_days.FormatPlural(left) : TodayText();
  return {.Title = Strings::subscription_ending.Format(Bold(std::string(Strings::vaziza_plus)), Bold(days)),
          .Time = Clock::Current().UtcNow(),
          .User = User::Local(),
          .OnPress = UI::UIManageSubscription::Open};
}

ActivityLine Describe(const PinnedActivityContactsFound& contacts) {
  if (!contacts.Contact) return {};
  const auto names = NameAndOthers(Plain(contacts.Contact->ContactName.value_or("")), contacts.Count);
  // Where IsNew is set, ActivitiesProvider wraps the press so that it also clears the mark.
  return {.Title = Bold(std::string(Strings::contacts_on_vaziza)) + "\n" + names,
          .User = contacts.Contact->UserStatus.User,
          .IsNew = contacts.IsNew,
          .OnPress = [] { ScheduleCommand(PushToCurrentNavigationStack{UI::MakeContactsPage()}); }};
}

ActivityLine Describe(const PinnedActivityInviteeJoined& invited) {
  if (!invited.Invitee) return {};
  const auto& user = *invited.Invitee;
  return {.Title = Strings::your_friend_joined_vaziza.Format(Bold(user.ShownName()), Bold(user.Name)),
          .User = invited.Invitee,
          .IsNew = invited.IsNew,
          .OnPress = UI::OpenInvitedFriends};
}

ActivityLine Describe(const PinnedActivityExpiringGrabCurrency& currency) {
  // One item serves the title, the line and the press, whose closure keeps hold of it.
  const auto item = GameItem::Of(currency.Cost);
  return {.Title = Strings::blind_box_spin_is_expiring.Format(Plain(item->DisplayName())),
          .Time = currency.LastUpdatedAt,
          .ExpiresAt = currency.ExpiresAt,
          .Item = item,
          .OnPress = [item] { ShowItemInfo({.Mode = ItemInfoMode::Browse, .Item = item}); }};
}

}  // namespace

ActivityLine ActivityLine::Of(const PinnedActivity& activity) {
  // The overload is chosen at compile time, so a kind added to PinnedActivity needs its own
  // Describe above or this doesn't compile.
  return std::visit([](auto& pinned) { return Describe(pinned); }, activity);
}

}  // namespace Vaziza
