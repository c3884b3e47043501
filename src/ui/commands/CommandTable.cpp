/*
 * Maps the types of app commands to the handlers that carry them out. On, OnGame, Lacks and
 * Ignored bring functions of different shapes to one signature, so that a single table can hold
 * them; FindCommandHandler looks a type up in it. A handler receives the command and the executor,
 * works through the main screen, a manager or a free function, and returns the view it opened, or
 * null. The table is built at the first lookup and does not change afterwards.
 */
#include "ui/commands/CommandTable.h"

#include "app/IGame.h"
#include "app/UserSupportManager.h"
#include "app/audio/AVManager.h"
#include "app/audio/Sounds.h"
#include "core/Log.h"
#include "core/signals/RoomSignals.h"
#include "net/SocialAuthManager.h"
#include "ui/AppearanceManager.h"
#include "ui/commands/CommandHandlers.h"
#include "ui/commands/UICommandExecutor.h"
#include "ui/pages/UINavigationController.h"
#include "ui/rewards/UIRewardAnimation.h"
#include "world2d/IndicatorConfigurations.h"

namespace Vaziza {

namespace {

using UI::UIPopup;
using UI::UIView;
using namespace VirtualWorld;

using Entry = std::pair<const std::type_index, CommandHandler>;

// The function takes the command, and the executor if it needs it. It may return the view that it opened.
template <class Command, class F>
Entry On(F function) {
  // The key and the cast both come from the template argument Command, so a handler is always
  // stored under the type that it casts to. The function is copied into the handler, which lives
  // as long as the table; whatever it captures must last that long too.
  return {typeid(Command), [function](const AppCommand& command, UICommandExecutor& executor) -> Ref<UIView> {
            auto call = [&]() -> decltype(auto) {
              // Decided at compile time. A function that can be called with the command and the
              // executor gets both, as the one for OpenActionSheetPopup does; any other gets the
              // command alone. Because of decltype(auto), call returns exactly what the function
              // returns, void included, and the test below depends on that.
              if constexpr (std::invocable<const F&, const Command&, UICommandExecutor&>) {
                return function(*command.As<Command>(), executor);
              } else {
                return function(*command.As<Command>());
              }
            };
            // The decltype only asks for the type and runs nothing, so the function is called once
            // in either branch. A void function is run for its effect and the handler answers
            // null: CloseWebPage ends here. Any other result must convert to Ref<UIView>, such as
            // the popover that OpenActionSheetPopup passes on.
            if constexpr (std::is_void_v<decltype(call())>) {
              call();
              return nullptr;
            } else {
              return call();
            }
          }};
}

// For the main screen. Without one there is nothing to do.
template <class Command, class F>
Entry OnGame(F function) {
  // The instance is read whenever a command runs, not when the table is built, so the table does
  // not care which main screen is there or whether one has been made yet.
  auto entry = On<Command>([function](const Command& command) { return function(*IGame::Instance, command); });
  // Wraps the handler from On, which would dereference a missing main screen, so the check has to
  // come first. The handler is copied into the lambda because entry is gone once this function
  // returns.
  return {entry.first, [handler = entry.second](const AppCommand& command, UICommandExecutor& executor) -> Ref<UIView> {
            if (IGame::Instance) return handler(command, executor);
            // The command is dropped here, not kept for a main screen that comes later.
            Log::Warning("UICommandExecutor.{}: there is no main screen", command.Name());
            return nullptr;
          }};
}

// Not there yet: says so, and opens nothing. Whoever builds it puts what the command does in place of this.
template <class Command>
Entry Lacks(std::string_view what) {
  // Keeps only a view of the name, so pass a literal, whose characters outlive the table. For
  // RouteToShop the warning ends in "UIShop is missing".
  return {typeid(Command), [what](const AppCommand& command, UICommandExecutor&) -> Ref<UIView> {
            Log::Warning("UICommandExecutor.{}: {} is missing", command.Name(), what);
            return nullptr;
          }};
}

template <class Command>
Entry Ignored() {
  // Gives the command an entry that does nothing and, unlike Lacks, logs nothing. The entry still
  // makes a difference: FindCommandHandler returns a handler for such a command, and null for one
  // that is not in the table.
  return On<Command>([](auto&) {});
}

// In front of what there is, when no main screen could say where.
UI::PopupOpenConfig WithoutGame(const auto& popup) {
  // Takes popups and alerts alike, hence the auto parameter. The parent is locked here, so the
  // configuration holds it by a strong reference; if it is already gone, the popup gets a null
  // parent.
  return {.Animation = popup.Animation,
          .CloseOnBackgroundClick = popup.CloseOnBackgroundClick,
          .OnClosed = popup.OnClosed,
          .ParentView = popup.ParentView.lock(),
          .WalletConfig = popup.WalletConfig};
}

// A static inside the function is initialized once, at the first call, even if several threads
// arrive together. It therefore does not matter in which order the static objects of different
// source files are made.
const std::unordered_map<std::type_index, CommandHandler>& Table() {
  // A command type may appear only once. Of two entries with the same key the map keeps one,
  // without any complaint, and the standard leaves open which. To give a command its behavior,
  // replace its Lacks line instead of adding another.
  static const std::unordered_map<std::type_index, CommandHandler> table = {
      // --- Popups
      On<OpenPopup>([](auto& popup) -> Ref<UIView> {
        // Not an OnGame entry, because a popup must also open without a main screen. The main
        // screen is asked first; if there is none, or if it returns null, the next line opens the
        // popup directly.
        auto opened = IGame::Instance ? IGame::Instance->OpenPopup(popup) : nullptr;
        return opened ? opened : UIPopup::Open(popup.View, WithoutGame(popup), popup.CommonNavigation);
      }),
      On<OpenAlert>([](auto& alert) -> Ref<UIView> {
        auto opened = IGame::Instance ? IGame::Instance->OpenAlert(alert) : nullptr;
        // The same fallback as for popups, only without common navigation.
        return opened ? opened : UIPopup::Open(alert.View, WithoutGame(alert));
      }),
      OnGame<OpenPopover>([](IGame& game, auto& popover) { return game.OpenPopover(popover); }),
      OnGame<OpenModal>([](IGame& game, auto& modal) { return game.OpenModal(modal); }),
      OnGame<OpenFullscreen>([](IGame& game, auto& screen) { return game.OpenInFullScreen(screen); }),
      On<OpenActionSheetPopup>([](auto& sheet, auto& executor) {
        // An action sheet is a popover with a configuration of its own. It goes to the executor as
        // an OpenPopover, and the view that comes back is returned to the caller.
        return executor.OpenPopupRoute(OpenPopover{.View = UI::UIActionSheet::Instantiate(sheet.Configuration),
                                                   .Origin = sheet.Origin,
                                                   .ParentView = sheet.Parent,
                                                   .Config = UI::PopupConfig::ActionSheet()});
      }),
      On<OpenRoomInfoPopup>([](auto& wrapped, auto& executor) {
        // With a main screen the popup is given the container for room info as its parent, without
        // one it goes out as it came. The result of Execute is not returned, so whoever runs this
        // command gets null even when a popup has opened.
        auto* game = IGame::Instance;
        executor.Execute(game ? wrapped.Popup.WithParent(game->RoomInfoPopupsContainer()) : wrapped.Popup);
      }),
      Lacks<RouteToFurnitureShop>("UITabbedShop"),
      Lacks<RouteToAnnouncements>("UIAnnouncements"),
      OnGame<OpenRewardPopup>([](IGame& game, auto& popup) {
        // The animation is created inside the OnGame handler, so without a main screen it is not
        // even built. ShouldBeQueued is handed on from the command, and the modal always fades in.
        return game.OpenModal({.View = UI::UIRewardAnimation::Instantiate(
                                   popup.Rewards, {.AllowOpenAll = popup.AllowOpenAll,
                                                   .ClaimedGiftables = popup.ClaimedGiftables,
                                                   .PromptSellItemIds = popup.PromptSellItemIds,
                                                   .DeeplinkUrl = popup.DeeplinkUrl}),
                               .Animation = UI::UIPopup::Animation::FadeIn,
                               .ShouldBeQueued = popup.ShouldBeQueued});
      }),
      On<OpenItemCollectionRewardPopup>(OpenItemCollectionRewards),
      Lacks<OpenEventRewardPopup>("UIEventRewardAnimation"),

      // --- The main screen
      OnGame<OpenInInbox>([](IGame& game, auto& command) {
        auto container = game.FullScreenPopupsContainer();
        // The view goes to the full screen only if there is one to show and something already
        // stands in the full screen container. A command without a view, a missing container and
        // an empty one all lead to the inbox.
        if (command.View && container && container->ChildCount() > 0) {
          // Opened by way of another command. Neither branch returns a view, so this handler
          // answers null in both cases.
          ScheduleCommand(OpenFullscreen{.View = command.View});
        } else {
          // The view may be null here and is passed on as it is.
          game.OpenInInbox(command.View);
        }
      }),
      OnGame<OpenInShop>([](IGame& game, auto& command) { game.OpenInShop(command.View); }),
      OnGame<OpenInFeed>([](IGame& game, auto& command) { game.OpenInFeed(command.View); }),
      OnGame<ShowGifts>([](IGame& game, auto&) { game.ShowGifts(); }),
      OnGame<RouteToInbox>([](IGame& game, auto&) { game.ShowInbox(); }),
      OnGame<RouteToFeed>([](IGame& game, auto& command) { game.ShowFeed(command.Tab); }),
      OnGame<RouteToRoomDirectory>([](IGame& game, auto&) { game.ShowDirectory(); }),
      OnGame<ShowVirtualWorld>([](IGame& game, auto&) { game.ShowWorld(); }),
      OnGame<OpenHamburgerMenu>([](IGame& game, auto&) { game.OpenHamburgerMenu(); }),
      OnGame<CloseHamburgerMenu>([](IGame& game, auto&) { game.CloseHamburgerMenu(); }),
      Lacks<ShowUniversalSearch>("UIUniversalSearch"),
      OnGame<PushToCurrentNavigationStack>([](IGame& game, auto& command) {
        // Without a navigation controller on top the content is not pushed anywhere, and nothing
        // is logged.
        if (auto controller = game.CurrentTopNavigationController()) controller->Push(command.Content);
      }),
      Lacks<PushUserProfileToCurrentNavigationStack>("UIProfile"),
      OnGame<ClosePopupsAndPush>([](IGame& game, auto& command) {
        game.ClosePopupsAndPushToNavigationStack(command.Content);
      }),
      OnGame<EnterEditor>([](IGame& game, auto&) { game.EnterEditor(); }),
      OnGame<ExitEditor>([](IGame& game, auto&) { game.ExitEditor(); }),
      On<PlayAlertSound>([](auto&) {
        // The manager is looked up each time and may be absent. Then the command does nothing and,
        // unlike with OnGame, leaves no warning. The support and sign-in entries below work in the
        // same way.
        if (auto* sounds = AVManager::Instance()) sounds->PlaySound(Sounds::Alert());
      }),
      On<ChangeAppearance>([](auto& command) { UI::AppearanceManager::SetAppearance(command.Appearance); }),

      // --- The account, settings, support and the web
      OnGame<RequestPushNotificationsPermission>([](IGame& game, auto&) { game.RequestPushNotificationsPermission(); }),
      On<OpenNativePushNotificationSettings>(OpenNotificationSettings),
      Lacks<OpenGrantContactsPermissionPopup>("GrantContactsPermissionPopup"),
      Lacks<RouteToAutoTranslationSettings>("UIAutoTranslateSettings"),
      Lacks<RouteToConnectedAccounts>("UIConnectedAccounts"),
      On<ShowSupportCenter>([](auto&) {
        if (auto* support = UserSupportManager::Instance()) support->ShowSupportCenter();
      }),
      On<ShowCommunityGuidelines>([](auto&) {
        if (auto* support = UserSupportManager::Instance()) support->ShowCommunityGuidelines();
      }),
      On<HandleSocialAuthResponse>([](auto& command) {
        // A response that arrives while there is no manager is dropped, not stored, so the manager
        // must exist before a sign-in can be answered.
        if (auto* signIn = SocialAuthManager::Instance()) signIn->OnSocialAuthProviderResponse(command.Response);
      }),
      Lacks<RedeemPromoCode>("ShopManager"),
      On<RouteToWebPage>(OpenWebPage),
      Ignored<CloseWebPage>(),
      On<RouteToExternalUrl>([](auto& command) { OpenUrl(command.Url); }),
      On<RouteToSocialUrl>(OpenSocialUrl),
      On<RouteToOAuthUrl>([](auto& command) { OpenUrl(command.Url); }),
      On<OpenMailTo>(OpenMail),
      On<RouteToVerifyAge>(OpenVerifyAgeFlow),
      Lacks<RouteToVerifyAgeAlert>("UITrustAndSafetyPopup"),

      // --- The shop, currencies and offers
      Lacks<RouteToShop>("UIShop"),
      Lacks<RouteToGrabs>("UITabbedShop"),
      Lacks<RouteToTipJar>("UITipJar"),
      Lacks<RouteToCashShop>("UICashShop"),
      Lacks<RouteToCurrencyShop>("UICashShop"),
      Lacks<RouteToPremiumOverview>("UIPremiumOverview"),
      Lacks<OpenGachaPopup>("ShopLinkNavigator"),
      Lacks<RouteToGachaInfo>("UIGachaInfo"),
      Lacks<RouteToItemCollection>("UIShopOffers"),
      Ignored<RouteToSellItems>(),
      Lacks<RouteToSale>("UICashShopSalePopup"),
      Lacks<RouteToShopFreeOffer>("UIShopFreeOffer"),
      Lacks<RouteToVoiceTokenStore>("UIShopOffers"),
      Lacks<RouteToRoomBoostTokenStore>("UIShopOffers"),
      Lacks<OpenMarketplace>("UIMarketplace"),
      Lacks<RouteToMarketplaceItem>("MarketplaceItemPresenter"),
      Lacks<RouteToTipSelection>("UITipSelection"),
      Lacks<OpenEnergyRefillPopup>("UIEnergyRefillContent"),
      On<OpenActiveSuperBoostPopup>(OpenActiveSuperBoostDialog),

      // --- Items, the closet and the inventory
      Lacks<OpenBackpack>("UIBackpack"),
      Lacks<OpenCloset>("UICloset"),
      Lacks<OpenPetCloset>("UICloset"),
      Lacks<OpenClosetForStyleChallenge>("UICloset"),
      Lacks<OpenClosetForOOTD>("UICreateLookPost"),
      Lacks<OpenClosetForCustom>("UICloset"),
      Lacks<RouteToClosetCamera>("UICreateLookPost"),
      Lacks<RouteToItemInfo>("UIItemInfo"),
      Lacks<RouteToItemDeepLink>("UIItemInfo"),
      Lacks<RouteToItemProperties>("UIItemProperties"),
      Lacks<RouteToSavedItems>("UISavedItems"),
      Lacks<RouteToGiftPicker>("UIGiftPicker"),
      Lacks<OpenPetModal>("UIItemInfo"),

      // --- Users, conversations, the feed and crews
      Lacks<RouteToUserProfile>("UIProfile"),
      Lacks<RouteToUserProfileWithUsername>("UIProfile"),
      Lacks<RouteToUserProfileWithId>("UIProfile"),
      Lacks<OpenMiniProfile>("UIMiniProfile"),
      Lacks<ShowUserOptions>("UIUserOptionsMenu"),
      Lacks<RouteToConversation>("ConversationOpener"),
      Lacks<RouteToConversationWithUser>("ConversationOpener"),
      Lacks<OpenConversation>("ConversationOpener"),
      Lacks<OpenEmojiPicker>("UIEmojiPicker"),
      Lacks<RouteToCrewProfile>("UICrewProfile"),
      Lacks<RouteToCrewProfileWithId>("UICrewProfile"),
      Lacks<RouteToJoinCrew>("UICrewsList"),
      Lacks<RouteToCrewEventDetails>("UICrewEventDetails"),
      Lacks<RouteToPost>("UIPostFull"),
      Lacks<RouteToPostComment>("UIPostFull"),
      Lacks<RouteToHashtag>("UIHashtagOverview"),
      Lacks<RouteToCreatePost>("UICreatePost"),
      Lacks<RouteToFollowing>("UIFollowing"),
      Lacks<RouteToFindFriends>("UIFindFriends"),
      Lacks<ConfirmBlockingUser>("UIGenericMenuBlockUser"),
      Lacks<OpenFollowSenderPrompt>("UserFollower"),
      Lacks<RouteToVoiceCall>("VoiceCallOpener"),
      Lacks<EditPost>("UICreateTextPost"),
      Lacks<EditReview>("UISubmitWorldReview"),
      Lacks<UpdatePostPinStatus>("PinningManager"),
      Lacks<UpdatePostHiddenFromProfileStatus>("FeedManager"),
      Lacks<EnableComments>("FeedManager"),
      Lacks<PromotePost>("FeedManager"),
      Lacks<DeletePost>("FeedManager"),
      Lacks<ReportPost>("UIReport"),
      Lacks<ShowNotInterested>("UILooksNotInterested"),
      Lacks<UpdateCommentPinStatus>("PinningManager"),
      Lacks<DeleteComment>("FeedManager"),
      Lacks<ReportComment>("UIReport"),
      Lacks<ReportUser>("UIReport"),
      Lacks<ReportRoomUserVoice>("UIReport"),
      Lacks<ReportWorldUserVoice>("UIReport"),
      Lacks<Moderate>("UIModerate"),
      Lacks<ModerateUserWithAction>("RoomManager2D"),
      Lacks<ModerateOwnedRoom>("WorldRoom"),

      // --- Rooms, worlds and what lies in them
      OnGame<RouteToHomeRoom>(JoinHomeRoom),
      On<RouteToRoom>(JoinRoom),
      Lacks<RouteToWorldProfile>("UIWorldProfile"),
      Lacks<OpenWorldProfile>("UIWorldProfile"),
      Lacks<RouteToRoomInfoSlideUp>("UIRoomInfoSlideup"),
      Lacks<OpenRoomInfoSlideup>("UIRoomInfoSlideup"),
      Lacks<RouteToRateWorldCallToAction>("UISubmitWorldReview"),
      Lacks<RouteToJoinRoomChannel>("IRoomChannelManager"),
      On<RouteToUserGrab>([](auto& grab) {
        // This handler and the next two open nothing themselves. Each packs the ids of its command
        // into a configuration and dispatches a signal that carries it along with the entity, and
        // the listeners do the rest. They need no main screen and return null. The configuration
        // is shared, so a listener may keep it after the dispatch.
        auto configuration = std::make_shared<UserGrabIndicatorConfiguration>(grab.UserGrabId);
        Signal::Dispatch(Signals::OpenUserGrab{grab.EntityId, configuration});
      }),
      On<RouteToUserGrabClaim>([](auto& grab) {
        // A claim carries IsEnabled besides the id, and so does the setup below; the plain grab
        // above has the id alone.
        auto configuration = std::make_shared<UserGrabClaimIndicatorConfiguration>(grab.UserGrabId, grab.IsEnabled);
        Signal::Dispatch(Signals::OpenUserGrabClaim{grab.EntityId, configuration});
      }),
      On<RouteToUserGrabSetup>([](auto& grab) {
        auto configuration = std::make_shared<SetupIndicatorConfiguration>(grab.UserGrabId, grab.IsEnabled);
        Signal::Dispatch(Signals::OpenUserGrabSetup{grab.EntityId, configuration});
      }),
      Lacks<TakeRoomSnapshot>("IRoomContainer"),
      Lacks<OpenSoundSettings>("UISoundSettingsPopup"),
      Lacks<ScavengeUser>("EventManager"),

      // --- Events, seasons and missions
      Lacks<RouteToDonateEvent>("UIDonateEvent"),
      Lacks<RouteToPrankEvent>("UIPrankEvent"),
      Lacks<RouteToStyleVoting>("UIStyleChallengeVoting"),
      Lacks<OpenEventInfo>("UIEventInfo"),
      Lacks<RouteToMissionSelection>("UIMissionsSelect"),
      Lacks<RouteToActiveMission>("UIMissionsQuesting"),
      Lacks<RouteToSeasonQuests>("SeasonPassManager"),
      OnGame<RouteToSeasonPhone>([](IGame& game, auto& command) { game.OpenSeasonPhone(command.Page); }),

      // --- Toasts and banners
      Lacks<ShowConfirmationToast>("NotificationManager"),
      Lacks<ShowContentShareToast>("NotificationManager"),
      Lacks<ShowIconTextToast>("NotificationManager"),
      Lacks<ShowUserMutedToast>("NotificationManager"),
      Lacks<ShowUserUnmutedToast>("NotificationManager"),
      Lacks<ShowMicIconDescriptionToast>("NotificationManager"),
      Lacks<ShowDeafenedIconDescriptionToast>("NotificationManager"),
      Lacks<ShowWorldReviewBanner>("NotificationManager"),
      Lacks<ShowNoPermissionsToJoinChannelToast>("NotificationManager"),
      Lacks<ShowLiveSessionToast>("NotificationManager"),
  };
  return table;
}

}  // namespace

// Null means that the table has no entry for the type. Only the exact type matches, so a command
// derived from a listed one needs its own line. The pointer leads into the static table: it stays
// valid while the program runs, and the caller does not own it.
const CommandHandler* FindCommandHandler(std::type_index type) {
  auto found = Table().find(type);
  return found == Table().end() ? nullptr : &found->second;
}

}  // namespace Vaziza
