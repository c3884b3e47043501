#include "screens/main/CommandTable.h"

#include "core/Async.h"
#include "core/Log.h"
#include "core/RichText.h"
#include "core/signals/RoomSignals.h"
#include "device/AppearanceManager.h"
#include "device/Palettes.h"
#include "device/audio/AVManager.h"
#include "device/audio/Sounds.h"
#include "l10n/Strings.h"
#include "net/SocialAuthManager.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "rooms/IRoomContainer.h"
#include "rooms/RoomInfoPlayerIcons.h"
#include "rooms/voice/IRoomChannelManager.h"
#include "screens/calls/CallOpener.h"
#include "screens/feed/FeedCommands.h"
#include "screens/feed/UIAnnouncements.h"
#include "screens/feed/UIHashtagOverview.h"
#include "screens/feed/posts/PostActions.h"
#include "screens/inbox/ConversationOpener.h"
#include "screens/inbox/pickers/UIEmojiPicker.h"
#include "screens/main/CommandHandlers.h"
#include "screens/main/UICommandExecutor.h"
#include "screens/people/PeopleCommands.h"
#include "screens/people/UIFindFriends.h"
#include "screens/people/UIMiniProfile.h"
#include "screens/people/UserOptions.h"
#include "screens/places/PlaceCommands.h"
#include "screens/safety/Moderate.h"
#include "screens/safety/Report.h"
#include "screens/safety/UITrustAndSafetyPopup.h"
#include "screens/settings/SettingsCommands.h"
#include "social/ReportSubject.h"
#include "social/UserSupportManager.h"
#include "social/feed/FeedManager.h"
#include "ui/IGame.h"
#include "ui/pages/UINavigationController.h"
#include "ui/popups/UIBottomSheet.h"
#include "ui/rewards/UIRewardAnimation.h"
#include "world/IndicatorConfigurations.h"

namespace Vaziza {

namespace {

using UI::ConversationOpener;
using UI::UIPopup;
using UI::UIView;
using namespace VirtualWorld;

using Entry = std::pair<const std::type_index, CommandHandler>;

// The function takes the command, and the executor if it needs it. It may return the view that it opened.
template <class Command, class F>
Entry On(F function) {
  return {typeid(Command), [function](const AppCommand& command, UICommandExecutor& executor) -> Ref<UIView> {
            auto call = [&]() -> decltype(auto) {
              if constexpr (std::invocable<const F&, const Command&, UICommandExecutor&>) {
                return function(*command.As<Command>(), executor);
              } else {
                return function(*command.As<Command>());
              }
            };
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
  auto entry = On<Command>([function](const Command& command) { return function(*IGame::Instance, command); });
  return {entry.first, [handler = entry.second](const AppCommand& command, UICommandExecutor& executor) -> Ref<UIView> {
            if (IGame::Instance) return handler(command, executor);
            Log::Warning("UICommandExecutor.{}: there is no main screen", command.Name());
            return nullptr;
          }};
}

// Not there yet: says so, also to the user, and opens nothing. Whoever builds it puts what the command does in place of this.
struct Missing {
  std::string_view what;
  Ref<UIView> operator()(const AppCommand& command, UICommandExecutor&) const {
    Log::Warning("UICommandExecutor.{}: {} is missing", command.Name(), what);
    auto toast = Toast::WithIcon(Strings::coming_soon, "icon-info");
    toast->ClearsQueue = true;
    Notify(std::move(toast));
    return nullptr;
  }
};
template <class Command>
Entry Lacks(std::string_view what) {
  return {typeid(Command), Missing{what}};
}

void ExplainMicrophone(const ShowMicIconDescriptionToast& command) {
  using enum RoomInfoPlayerMicrophoneIcon;
  auto show = [tint = TintColor(command.Tint)](std::string text, RoomInfoPlayerMicrophoneIcon icon) {
    Notify(Toast::WithIcon(std::move(text), std::string(UssClassName(icon)), tint));
  };
  const bool isSilenced = command.Tint == RoomInfoPlayerIconsTint::Silenced;
  if (command.Icon == Unmuted) return show(Strings::user_unmuted_mic.Format(command.UserName), Unmuted);
  if (command.Icon == Muted) return show(Strings::user_muted_mic.Format(command.UserName), Muted);
  if (command.IsLocalPlayer) return show(Strings::no_permission_to_speak, Disabled);
  if (isSilenced) return show(Strings::you_muted_user.Format(command.UserName), Muted);
  Notify(Toast::WithIcon(Strings::user_without_permission_to_speak.Format(command.UserName),
                         std::string(UssClassName(Disabled))));
}

template <class Command>
Entry Ignored() {
  return On<Command>([](auto&) {});
}

// In front of what there is, when no main screen could say where.
UI::PopupOpenConfig WithoutGame(const auto& popup) {
  return {.Animation = popup.Animation,
          .CloseOnBackgroundClick = popup.CloseOnBackgroundClick,
          .OnClosed = popup.OnClosed,
          .ParentView = popup.ParentView.lock(),
          .WalletConfig = popup.WalletConfig};
}

const std::unordered_map<std::type_index, CommandHandler>& Table() {
  static const std::unordered_map<std::type_index, CommandHandler> table = {
      // --- Popups
      On<OpenPopup>([](auto& popup) -> Ref<UIView> {
        auto opened = IGame::Instance ? IGame::Instance->OpenPopup(popup) : nullptr;
        if (opened) return opened;
        return UIPopup::Open(UI::UIBottomSheet::PutIn(popup.View, popup.Config), WithoutGame(popup), popup.CommonNavigation);
      }),
      On<OpenAlert>([](auto& alert) -> Ref<UIView> {
        auto opened = IGame::Instance ? IGame::Instance->OpenAlert(alert) : nullptr;
        return opened ? opened : UIPopup::Open(alert.View, WithoutGame(alert));
      }),
      OnGame<OpenPopover>([](IGame& game, auto& popover) { return game.OpenPopover(popover); }),
      OnGame<OpenModal>([](IGame& game, auto& modal) { return game.OpenModal(modal); }),
      OnGame<OpenFullscreen>([](IGame& game, auto& screen) { return game.OpenInFullScreen(screen); }),
      On<OpenActionSheetPopup>([](auto& sheet, auto& executor) {
        return executor.OpenPopupRoute(OpenPopover{.View = UI::UIActionSheet::Instantiate(sheet.Configuration),
                                                   .Origin = sheet.Origin,
                                                   .ParentView = sheet.Parent,
                                                   .Config = UI::PopupConfig::ActionSheet()});
      }),
      On<OpenRoomInfoPopup>([](auto& wrapped, auto& executor) {
        auto* game = IGame::Instance;
        executor.Execute(game ? wrapped.Popup.WithParent(game->RoomInfoPopupsContainer()) : wrapped.Popup);
      }),
      Lacks<RouteToFurnitureShop>("UITabbedShop"),
      OnGame<RouteToAnnouncements>([](IGame& game, auto&) {
        return game.OpenInFullScreen({.View = UIView::Instantiate<UI::UIAnnouncements>()});
      }),
      OnGame<OpenRewardPopup>([](IGame& game, auto& popup) {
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
        if (command.View && container && container->ChildCount() > 0) {
          ScheduleCommand(OpenFullscreen{.View = command.View});
        } else {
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
      On<ShowUniversalSearch>(OpenUniversalSearch),
      OnGame<PushToCurrentNavigationStack>([](IGame& game, auto& command) {  // sheets would lie on it
        game.ClosePopupsAndPushToNavigationStack(command.Content);
      }),
      OnGame<PushUserProfileToCurrentNavigationStack>(PushUserProfile),
      OnGame<ClosePopupsAndPush>([](IGame& game, auto& command) {
        game.ClosePopupsAndPushToNavigationStack(command.Content);
      }),
      OnGame<EnterEditor>([](IGame& game, auto&) { game.EnterEditor(); }),
      OnGame<ExitEditor>([](IGame& game, auto&) { game.ExitEditor(); }),
      On<PlayAlertSound>([](auto&) {
        if (auto* sounds = AVManager::Instance()) sounds->PlaySound(Sounds::Alert());
      }),
      On<ChangeAppearance>([](auto& command) { UI::AppearanceManager::SetAppearance(command.Appearance); }),

      // --- The account, settings, support and the web
      OnGame<RequestPushNotificationsPermission>([](IGame& game, auto&) { game.RequestPushNotificationsPermission(); }),
      On<OpenNativePushNotificationSettings>(OpenNotificationSettings),
      On<OpenGrantContactsPermissionPopup>([](auto&) { UI::OpenGrantContactsPermission(); }),
      On<RouteToAutoTranslationSettings>(OpenAutoTranslateSettings),
      On<RouteToConnectedAccounts>(OpenConnectedAccounts),
      On<ShowSupportCenter>([](auto&) {
        if (auto* support = UserSupportManager::Instance()) support->ShowSupportCenter();
      }),
      On<ShowCommunityGuidelines>([](auto&) {
        if (auto* support = UserSupportManager::Instance()) support->ShowCommunityGuidelines();
      }),
      On<HandleSocialAuthResponse>([](auto& command) {
        if (auto* signIn = SocialAuthManager::Instance()) signIn->OnSocialAuthProviderResponse(command.Response);
      }),
      On<RedeemPromoCode>(RedeemCode),
      On<RouteToWebPage>(OpenWebPage),
      Ignored<CloseWebPage>(),
      On<RouteToExternalUrl>([](auto& command) { OpenUrl(command.Url); }),
      On<RouteToSocialUrl>(OpenSocialUrl),
      On<RouteToOAuthUrl>([](auto& command) { OpenUrl(command.Url); }),
      On<OpenMailTo>(OpenMail),
      On<RouteToVerifyAge>(OpenVerifyAgeFlow),
      On<RouteToVerifyAgeAlert>([](auto&) {
        return UI::UITrustAndSafetyPopup::Open(UI::UITrustAndSafetyPopup::Config::VerifyAge());
      }),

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
      On<OpenClosetForOOTD>(OpenOutfitOfTheDay),
      Lacks<OpenClosetForCustom>("UICloset"),
      OnGame<RouteToClosetCamera>(OpenLookCreator),
      Lacks<RouteToItemInfo>("UIItemInfo"),
      Lacks<RouteToItemDeepLink>("UIItemInfo"),
      Lacks<RouteToItemProperties>("UIItemProperties"),
      Lacks<RouteToSavedItems>("UISavedItems"),
      Lacks<RouteToGiftPicker>("UIGiftPicker"),
      Lacks<OpenPetModal>("UIItemInfo"),

      // --- Users, conversations, the feed and crews
      OnGame<RouteToUserProfile>(OpenUserProfile),
      On<RouteToUserProfileWithUsername>(OpenUserProfileByName),
      On<RouteToUserProfileWithId>(OpenUserProfileById),
      On<OpenMiniProfile>([](auto& command) { return UI::UIMiniProfile::Open(command); }),
      On<ShowUserOptions>(ShowUserOptionsMenu),
      On<RouteToConversation>([](auto& command) {
        Async::Run([id = command.ConversationId] { return ConversationOpener::OpenById(id); });
      }),
      On<RouteToConversationWithUser>([](auto& command) {
        Async::Run([command] { return ConversationOpener::OpenWithUser(command); });
      }),
      On<OpenConversation>([](auto& command) {
        if (const auto view = command.View.lock()) {
          ConversationOpener::OpenWith(*view, {command.Receiver}, {command.InitialMessage, command.Popup, command.Disable,
                                                                   false, command.OnFinished});
        }
      }),
      On<OpenEmojiPicker>([](auto& command) { UI::UIEmojiPicker::Open(command.OnEmojiSelected); }),
      Lacks<RouteToCrewProfile>("UICrewProfile"),
      Lacks<RouteToCrewProfileWithId>("UICrewProfile"),
      Lacks<RouteToJoinCrew>("UICrewsList"),
      Lacks<RouteToCrewEventDetails>("UICrewEventDetails"),
      On<RouteToPost>([](auto& command, UICommandExecutor& executor) { OpenPost(command.PostId, executor); }),
      On<RouteToPostComment>([](auto& command, UICommandExecutor& executor) { OpenPost(command.PostId, executor); }),
      OnGame<RouteToHashtag>([](IGame& game, auto& command) {
        game.OpenInFullScreen({.View = UI::UIHashtagOverview::Instantiate(command.Hashtag)});
      }),
      OnGame<RouteToCreatePost>(OpenPostCreator),
      OnGame<RouteToFollowing>(OpenFollowing),
      On<RouteToFindFriends>(
          [](auto&) { ScheduleCommand(OpenFullscreen{.View = UI::UIFindFriends::Instantiate()}); }),
      On<ConfirmBlockingUser>(AskToBlock),
      On<OpenFollowSenderPrompt>(AskToFollowSender),
      On<RouteToVoiceCall>([](auto& call) { UI::OpenVoiceCall(call); }),
      OnGame<EditPost>(OpenPostEditor),
      On<EditReview>(OpenReviewEditor),
      On<UpdatePostPinStatus>([](auto& command) { TogglePin(command); }),
      On<UpdatePostHiddenFromProfileStatus>(HidePostFromProfile),
      On<EnableComments>([](auto& command) {
        Async::Run([command]() -> Task<> {
          co_await FeedManager::Instance()->HideCommentsAsync(command.Post, !command.DoEnable);
        });
      }),
      On<PromotePost>([](auto& command) {
        Async::Run([command] { return FeedManager::Instance()->PromotePostAsync(command.Post->Id, command.DoPromote); });
      }),
      On<DeletePost>(AskToDeletePost),
      On<ReportPost>([](auto& command) { OpenReport(ReportSubject::FromPost(*command.Post)); }),
      On<ShowNotInterested>([](auto& command) { UI::OpenNotInterested(command.Post); }),
      On<UpdateCommentPinStatus>([](auto& command) { TogglePin(command); }),
      On<DeleteComment>([](auto& command) {
        Async::Run([command] { return FeedManager::Instance()->DeleteCommentAsync(command.Comment); });
      }),
      On<ReportComment>([](auto& command) { OpenReport(ReportSubject::FromComment(*command.Comment)); }),
      On<ReportUser>([](auto& command) {
        Signal::Dispatch(Signals::OpenReport{ReportSubject::FromUser(*command.User)});
      }),
      On<ReportRoomUserVoice>([](auto& command) {
        OpenReport(ReportSubject::FromRoomVoicePlayer(*command.User, *command.RoomInfo));
      }),
      On<ReportWorldUserVoice>([](auto& command) {
        OpenReport(ReportSubject::FromWorldVoiceUser(*command.User, *command.WorldInfo));
      }),
      On<Moderate>([](auto& command) { ScheduleCommand(OpenFullscreen{.View = MakeModeration(command)}); }),
      On<ModerateUserWithAction>(ModerateInCurrentRoom),
      Lacks<ModerateOwnedRoom>("WorldRoom"),

      // --- Rooms, worlds and what lies in them
      OnGame<RouteToHomeRoom>(JoinHomeRoom),
      On<RouteToRoom>(JoinRoom),
      On<RouteToWorldProfile>(OpenWorldProfileById),
      On<OpenWorldProfile>(OpenWorldPage),
      On<RouteToRoomInfoSlideUp>(OpenOwnedRoomInfo),
      On<OpenRoomInfoSlideup>(OpenRoomInfo),
      On<RouteToRateWorldCallToAction>(OpenWorldReview),
      On<RouteToJoinRoomChannel>([](auto& command) {
        if (auto* channels = Module::TryGet<IRoomChannelManager>()) channels->JoinChannel(command.ChannelId, true, command.Type);
      }),
      On<RouteToUserGrab>([](auto& grab) {
        auto configuration = std::make_shared<UserGrabIndicatorConfiguration>(grab.UserGrabId);
        Signal::Dispatch(Signals::OpenUserGrab{grab.EntityId, configuration});
      }),
      On<RouteToUserGrabClaim>([](auto& grab) {
        auto configuration = std::make_shared<UserGrabClaimIndicatorConfiguration>(grab.UserGrabId, grab.IsEnabled);
        Signal::Dispatch(Signals::OpenUserGrabClaim{grab.EntityId, configuration});
      }),
      On<RouteToUserGrabSetup>([](auto& grab) {
        auto configuration = std::make_shared<SetupIndicatorConfiguration>(grab.UserGrabId, grab.IsEnabled);
        Signal::Dispatch(Signals::OpenUserGrabSetup{grab.EntityId, configuration});
      }),
      On<TakeRoomSnapshot>([](auto& command) {
        if (IRoomContainer::Instance) IRoomContainer::Instance->TakeRoomSnapshot(command.OnClosed);
      }),
      OnGame<OpenSoundSettings>(OpenSoundSettingsSheet),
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
      On<ShowConfirmationToast>([](auto& command) {
        auto toast = Toast::Confirmation(command.Message);
        toast->ClearsQueue = command.ShouldClearQueue;
        toast->OnClick = command.OnClick;
        Notify(std::move(toast));
      }),
      On<ShowContentShareToast>([](auto& command) { Notify(Toast::WithIcon(command.Message, "icon-link")); }),
      On<ShowIconTextToast>([](auto& command) { Notify(Toast::WithIcon(command.Message, command.IconClass)); }),
      On<ShowUserMutedToast>([](auto& command) {
        Notify(Toast::WithIcon(Strings::you_muted_user.Format(RichTextUtils::RemoveAllTags(command.UserName)),
                               "room-info-player-cell-mute-icon-muted", UI::Basic::Destructive));
      }),
      On<ShowUserUnmutedToast>([](auto& command) {
        Notify(Toast::WithIcon(Strings::you_unmuted_user.Format(RichTextUtils::RemoveAllTags(command.UserName)),
                               "room-info-player-cell-mute-icon-unmuted"));
      }),
      On<ShowMicIconDescriptionToast>(ExplainMicrophone),
      On<ShowDeafenedIconDescriptionToast>([](auto& command) {
        Notify(Toast::WithIcon(Strings::user_deafened, "icon-deafened", TintColor(command.Tint)));
      }),
      On<ShowWorldReviewBanner>(AskForWorldReview),
      On<ShowNoPermissionsToJoinChannelToast>([](auto&) {
        Notify(Toast::WithIcon(Strings::no_permission_to_enter_channel, "icon-trade-locked"));
      }),
      On<ShowLiveSessionToast>([](auto& command) { Notify(Toast::WithIcon(command.Message, "icon-proximity")); }),
  };
  return table;
}

}  // namespace

const CommandHandler* FindCommandHandler(std::type_index type) {
  auto found = Table().find(type);
  return found == Table().end() ? nullptr : &found->second;
}

bool CanCarryOut(const AppCommand& command) {
  auto* handler = FindCommandHandler(command.Type());
  return handler && !handler->target<Missing>();
}

}  // namespace Vaziza
