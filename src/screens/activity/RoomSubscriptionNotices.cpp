/*
 * Words what happened to a rented room as a title for the list and, when that is opened, as a menu
 * with what can be done. Both read the world and its room from the activity and strip the tags
 * from their names. A renewal and a coming end are told from the activity alone, but a lack of
 * funds first asks the servers for the present state and price. Every menu goes through Open.
 */
#include "screens/activity/RoomSubscriptionNotices.h"

#include "commands/Places.h"
#include "commands/PopupCommands.h"
#include "commands/Shop.h"
#include "core/Async.h"
#include "core/RichText.h"
#include "items/IInventoryManager.h"
#include "l10n/strings/screens/activity.h"
#include "rooms/directory/OwnedRoom.h"
#include "rooms/directory/WorldDirectoryManager.h"
#include "rooms/directory/WorldInfo.h"
#include "rooms/directory/WorldProfile.h"
#include "screens/places/room/UIMyRooms.h"
#include "shop/CashShopPage.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza {

using UI::UIGenericMenu;
using enum UIGenericMenu::ButtonType;

// The activity must have a world, as it is read unchecked. A world without a room gives an empty
// title.
std::string TitleOfRoomSubscription(const Activity& activity) {
  using enum ActivityType;
  const auto& world = *activity.World;
  if (!world.OwnedRoom) return Strings::empty;
  const auto name = RichTextUtils::RemoveAllTags(world.WorldName);
  if (activity.ActivityType == OwnedRoomSubscriptionRenewed) {
    return Strings::room_subscription_renewed_activity.Format(name);
  }
  if (activity.ActivityType == OwnedRoomSubscriptionInsufficientFunds) {
    return Strings::room_subscription_insufficient_funds_activity.Format(name);
  }
  // Counted from the time of the activity and not from now, so the title stays the same however
  // late it is read. Parts of a day are rounded: 2.6 days become 3, while 0.2 would become 0 and
  // is raised to 1, as is an end that lies before the activity.
  const std::chrono::duration<double, std::chrono::days::period> left = world.OwnedRoom->ExpiresAt - activity.Time;
  const auto days = Strings::num_days.FormatPlural(std::max(1.0, std::nearbyint(left.count())));
  // Whatever is neither renewed, short of funds nor disabled is worded as a change.
  return activity.ActivityType == OwnedRoomSubscriptionDisabled
             ? Strings::room_subscription_disabled_activity.Format(name, days)
             : Strings::room_subscription_changed_activity.Format(name, days);
}

// Adds the cancel button after those of the caller, so callers pass only their own. The text must
// be localized already.
static void Open(LocalizedString title, std::string text, std::vector<UIGenericMenu::Button> buttons) {
  buttons.push_back({.Type = GrayTransparent, .Text = Strings::cancel});
  UIGenericMenu::Open({.Title = title,
                       .Icon = UIGenericMenu::IconType::Alert,
                       .Content = UI::UILabel::EmojiPrelocalized(std::move(text)),
                       .Buttons = std::move(buttons)});
}

// The button holds the world itself, as it may be pressed long after the activity is gone.
static UIGenericMenu::Button ViewRoom(const Ref<WorldInfo>& world) {
  return {.Type = Primary25, .Text = Strings::view_room_info, .Callback = [world] {
            ScheduleCommand(OpenRoomInfoSlideup{world});
          }};
}

static void OpenRenewed(const Ref<WorldInfo>& world, const std::string& room, const std::string& name) {
  auto manage = [] { ScheduleCommand(OpenFullscreen{.View = UI::UIView::Instantiate<UI::UIRoomSubscriptions>()}); };
  Open(Strings::room_subscription_renewed, Strings::room_subscription_for_room_successfully_renewed.Format(room, name),
       {{.Type = Primary25, .Text = Strings::manage_room_subscriptions, .Callback = manage}, ViewRoom(world)});
}

// The notice stays when the room has long been renewed.
static Task<> OfferToRenew(Ref<WorldInfo> world, std::string room, std::string name) {
  // The caller has made sure that there is a world with a room. All three parameters are copies,
  // because this goes on after the caller has returned.
  const auto profile = co_await WorldDirectoryManager::GetWorldProfileAsync(world->Id, world->OwnedRoom->Id);
  if (!profile->Info->OwnedRoom) throw Error("The servers know the world, but not the room");
  // Whoever has automatic renewal on is not asked again. The notice of success opens only after
  // the renewal has been awaited, so an error on the way leaves it out.
  if (profile->Info->OwnedRoom->WillAutoRenew) {
    co_await Module::Get<WorldDirectoryManager>().RenewOwnedRoomAsync(profile);
    co_return OpenRenewed(profile->Info, room, name);
  }
  // The fetched price decides between the store and the question, and the same one stands on the
  // button.
  const CurrencyCost price{.Amount = profile->OwnedRoomPrice};
  if (!Module::Get<IInventoryManager>().CanPay(price)) {
    co_return Open(Strings::room_subscription_ended, Strings::room_subscription_get_gold.Format(room, name),
                   {{.Type = Primary, .Text = Strings::go_to_store, .Callback = [] {
                       ScheduleCommand(RouteToCashShop{.Page = CashShopPage::Sales});
                     }}});
  }
  Open(Strings::renew_room_subscription_question, Strings::room_subscription_renew_description.Format(room, name),
       {UIGenericMenu::Button::Cost(Primary, Strings::renew, price, [profile] {
         // By the time of the press this task has ended, so the renewal runs as one of its own and
         // holds the profile.
         Async::Run([profile] { return Module::Get<WorldDirectoryManager>().RenewOwnedRoomAsync(profile); });
       })});
}

void OpenRoomSubscriptionNotice(const Activity& activity) {
  using enum ActivityType;
  const auto& world = activity.World;
  if (!world || !world->OwnedRoom) return;
  const auto room = RichTextUtils::RemoveAllTags(world->OwnedRoom->Title);
  const auto name = RichTextUtils::RemoveAllTags(world->WorldName);
  if (activity.ActivityType == OwnedRoomSubscriptionInsufficientFunds) {
    // Though world is a reference into the activity, [=] copies the Ref behind it, so the task
    // does not need the activity to live on.
    return void(Async::Run([=] { return OfferToRenew(world, room, name); }));
  }
  if (activity.ActivityType == OwnedRoomSubscriptionRenewed) return OpenRenewed(world, room, name);
  // Here whatever is not a change reads as disabled room creation. The two kinds before it have
  // returned already.
  const auto text = activity.ActivityType == OwnedRoomSubscriptionChanged
                        ? Strings::your_subscription_for_room_in_world_will_end_due_to_price_change
                        : Strings::your_subscription_for_room_in_world_will_end_due_to_disabled_room_creation;
  const auto end = LocalizedValue::DayAndMonthAndFullYear(world->OwnedRoom->ExpiresAt);
  Open(Strings::room_subscription_changes, text.Format(room, name, end),
       {{.Type = Primary25,
         .Text = Strings::view_world_info,
         .Callback = [world] { ScheduleCommand(OpenWorldProfile{world}); }},
        ViewRoom(world)});
}

}  // namespace Vaziza
