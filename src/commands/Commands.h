/*
 * Declares the records that callers hand to ScheduleCommand or ExecuteCommand; they carry data and
 * no logic. A record turns into an AppCommand by implicit conversion, which works only for
 * aggregates, so a constructor, a private field or a virtual method would break its callers.
 * Whoever carries out a command tells them apart by type, through AppCommand::As. AppCommand also
 * looks for members with certain names, such as View or IsImmediate, so a field's name and type
 * can change how a command is treated. Callers may fill fields by position, which makes their
 * order part of the interface.
 */
#pragma once
#include "base/EnumNames.h"
#include "commands/AppCommand.h"
#include "commands/PopupConfig.h"
#include "core/SocialMediaUrls.h"
#include "core/signals/Types.h"
#include "engine/Handle.h"

// Commands that lead to a screen or a place, do something, or show a toast. Texts that are empty are not given.
namespace Vaziza {

// Declarations are enough here because the records refer to these types only through Ref, Weak or
// function signatures. Code that looks inside such an object has to include its definition.
class CharacterClothing;
class ILocationInfo;
struct ItemInfoTextLabel;
class Outfit;
class OutfitOfTheDayInfo;
class RoomInfo;
class TextPost;
class TipJar;
class UserPost;
struct CharacterOutfit;
struct Crew;
struct CrewEventResult;
struct CurrencyCost;
struct CurrencyCostDescriptor;
struct EmojiData;
struct ItemInfoConfiguration;

namespace Events {
struct DonateOrder;
// The underlying type must be the same as in the definition of the enum, or the two declarations
// clash.
enum class DonateTrack : uint8_t;
}  // namespace Events
namespace Shop {
class Gacha;
class ShopPageOffer;
class ShopPageOfferEntry;
}  // namespace Shop
namespace ShopTracking {
struct DropAnalyticsData;
enum class IapSaleSource;
}  // namespace ShopTracking

// A scoped enum declared without an underlying type uses int, so its size is known and records can
// hold it by value. The enumerators are not known here, which is why defaults below are written as
// {} and mean the value 0.
enum class Appearance;
enum class CashShopPage;
enum class FeedTab;
enum class RoomInfoPlayerIconsTint;
enum class RoomInfoPlayerMicrophoneIcon;
enum class SubmitOotdSource;
enum class TipSelectionMode;
enum class UserProfileMode;

enum class NavigationWindowType { Popup, Modal, Fullscreen };
// The list repeats the enumerators by hand: a new one has to be added in both lines.
ENUM_NAMES(NavigationWindowType, Popup, Modal, Fullscreen)

// --- The main screen

struct OpenInInbox {
  // AppCommand::View() returns this field, because it has exactly the name View and the type
  // Ref<UI::UIView>. Renaming it or changing its type would still compile, but View() would then
  // give null.
  Ref<UI::UIView> View;
};
struct OpenInShop {
  Ref<UI::UIView> View;
};
struct OpenInFeed {
  Ref<UI::UIView> View;
};
// Has no fields: the type alone says what is wanted.
struct ShowGifts {};
struct RouteToInbox {};
struct RouteToFeed {
  // None leaves the choice of the tab to whoever carries the command out.
  std::optional<FeedTab> Tab{};
};
struct RouteToRoomDirectory {};
struct ShowVirtualWorld {};
struct OpenHamburgerMenu {};
struct CloseHamburgerMenu {};
struct ShowUniversalSearch {};
struct PushToCurrentNavigationStack {
  // Named Content, so AppCommand::View() does not find it and gives null for this command.
  Ref<UI::UIView> Content;
};
struct PushUserProfileToCurrentNavigationStack {
  // The type is written with its namespace because the field has the same name: inside the record,
  // a plain User would then mean two things, which C++ does not allow. Other fields named like
  // their type do the same.
  Ref<Vaziza::User> User;
  UserProfileMode Mode{};
};
struct ClosePopupsAndPush {
  Ref<UI::UIView> Content;
};
struct EnterEditor {};  // of the current room
struct ExitEditor {};
struct PlayAlertSound {};
struct ChangeAppearance {
  // Has no default, but Appearance is never left undefined when the record is built with braces:
  // ChangeAppearance{} holds the value 0.
  Vaziza::Appearance Appearance;
};

// --- The account, settings, support and the web

struct RequestPushNotificationsPermission {};
struct OpenNativePushNotificationSettings {};
struct OpenGrantContactsPermissionPopup {};
struct RouteToAutoTranslationSettings {};
struct RouteToConnectedAccounts {};
struct ShowSupportCenter {};
struct OpenMailTo {
  std::string Mail;
};
struct ShowCommunityGuidelines {};
struct HandleSocialAuthResponse {  // the user signs in with an outside account: there is no session to wait for
  std::map<std::string, std::string> Response;
  // AppCommand tests only whether this member exists, not what it holds. Setting it to false would
  // change nothing; to make the command wait for a session, the member has to go.
  static constexpr bool IsImmediate = true;
};
struct RedeemPromoCode {
  std::string Code;
};
struct RouteToWebPage {
  // The one field that callers are expected to give: RouteToWebPage{path} leaves Root empty and
  // both flags false.
  std::string Path;
  std::string Root{};          // a host; none: the product's web site
  bool RequiresLogin = false;  // the user is signed in there
  bool ForceExternalBrowser = false;
};
struct CloseWebPage {};
struct RouteToExternalUrl {
  std::string Url;
};
struct RouteToSocialUrl {
  SocialMediaUrl Url;
};
struct RouteToOAuthUrl {
  std::string Url;
};
struct RouteToVerifyAge {
  std::string VerifyAgeUrl{};  // none: the server is asked for one
};
struct RouteToVerifyAgeAlert {};

// --- The shop, currencies and offers

struct RouteToShop {};
struct RouteToGrabs {};
struct RouteToTipJar {
  // Three texts in a row are easy to swap when filled by position, and the compiler cannot tell
  // them apart.
  std::string TipJarId, RoomId{}, InstanceId{};
};
struct RouteToCashShop {
  CashShopPage Page;
  Ref<Shop::IAPSaleV2> Sale{};
  std::optional<ShopTracking::IapSaleSource> Source{};
  UI::PopupShouldClose ShouldClose{};
};
struct RouteToCurrencyShop {
  // An optional starts as none even without an initializer, so a caller with only a custom
  // currency can name CustomCurrencyId alone.
  std::optional<fbs::item::CurrencyType> CurrencyType;
  std::string CustomCurrencyId{};
};
struct RouteToPremiumOverview {
  // A parent alone does not make a popup route: PopupRoute also asks for a ShouldBeQueued field.
  // Without one, AppCommand::WithParent returns the command unchanged and this field keeps what
  // the caller set.
  Weak<Engine::VisualElement> ParentView{};
};
struct OpenGachaPopup {
  std::string GachaId;
  NavigationWindowType NavigationType = NavigationWindowType::Popup;
};
struct RouteToGachaInfo {
  // A Ref to const: the object lives at least as long as the command that waits, and whoever
  // carries it out cannot change it through this.
  Ref<const Shop::Gacha> Gacha;
};
struct RouteToItemCollection {
  std::string CollectionId;
};
struct RouteToSellItems {
  std::string NpcId;
};
struct RouteToSale {
  std::string SaleId;
  std::optional<ShopTracking::IapSaleSource> Source{};
  Ref<const ShopTracking::DropAnalyticsData> DropAnalyticsData{};
};
struct RouteToShopFreeOffer {
  Ref<const Shop::ShopPageOffer> Offer;
  Ref<const Shop::ShopPageOfferEntry> Entry{};
};
struct RouteToVoiceTokenStore {};
struct RouteToRoomBoostTokenStore {};
struct OpenMarketplace {
  // Nested, so that its short names do not meet those of other enums; outside it is written
  // OpenMarketplace::MarketplacePage.
  enum class MarketplacePage { Featured, AllListings, AllListingsEmotes, MyListings };
  MarketplacePage Page = MarketplacePage::Featured;
};
struct RouteToMarketplaceItem {
  std::string ItemId;
  fbs::item::GameItemType ItemType;
  bool IsNFI = false;  // one numbered copy
};
struct RouteToTipSelection {
  using OnTipSentDelegate = std::function<void(const CurrencyCostDescriptor& tip, const std::string& message)>;
  TipSelectionMode Mode;
  Ref<Vaziza::TipJar> TipJar{};  // in that mode; in the others somebody receives the tip
  Ref<User> Receiver{};
  // May be empty, and calling an empty std::function throws, so it has to be tested first. The
  // same holds for the other callbacks that default to {}.
  OnTipSentDelegate OnTipSent{};
};
struct OpenEnergyRefillPopup {};
struct OpenActiveSuperBoostPopup {
  // A point in time and not a remaining length, so it stays right however long the command waits
  // before it runs.
  Clock::Utc ExpirationTime;
};

// --- Items, the closet and the inventory

struct OpenBackpack {};
struct OpenCloset {
  UI::PopupAnimation Animation = UI::PopupAnimation::SlideInBottom;
  // A caller that has no page should leave this out: an empty text replaces "all" and does not
  // stand for it.
  std::string PageId = "all";
};
struct OpenPetCloset {
  Ref<Vaziza::PetItem> PetItem;
  UI::PopupAnimation Animation = UI::PopupAnimation::SlideInBottom;
};
struct OpenClosetForStyleChallenge {};
struct OpenClosetForOOTD {  // the outfit of the day
  Ref<const OutfitOfTheDayInfo> Info{};
  std::optional<Vaziza::SubmitOotdSource> SubmitOotdSource{};  // none: a post in the feed
  Ref<const CurrencyCost> Reward{};
  // Weak, so a command that waits does not keep the element alive. It may be gone by the time the
  // command runs, and has to be locked and checked before use.
  Weak<Engine::VisualElement> Origin{};  // who asked: disabled while the information is fetched
};
struct OpenClosetForCustom {
  std::string Title;
  // What the function captures lives as long as the command does; a captured Ref keeps its object
  // alive while the command waits.
  std::function<void(Ref<Vaziza::Outfit>)> SavedCallback;
  std::vector<Ref<const CharacterClothing>> Contents{};
  bool ShowPlayerInventory = true;
  Ref<const CharacterOutfit> Outfit{};
  std::string SaveButtonText{};
  bool DefaultToFirstTab = false;
  std::function<void()> ClosedWithoutSaving{};
};
struct RouteToClosetCamera {
  Ref<const Vaziza::Outfit> Outfit{};  // none: what the user wears
  fbs::geometry::IsoDirection RotationDirection = fbs::geometry::IsoDirection::FrontRight;
};
struct RouteToItemInfo {
  Ref<const ItemInfoConfiguration> Configuration;
  Weak<Engine::VisualElement> ParentView{};
  Weak<Engine::VisualElement> PopoverOrigin{};
  UI::PopupClosed OnClosed{};
  bool ForceFullscreenPanel = false;
};
struct RouteToItemDeepLink {
  std::string ItemId;
  fbs::item::GameItemType ItemType;
};
struct RouteToItemProperties {
  std::vector<Ref<const ItemInfoTextLabel>> TextLabels;
};
struct RouteToSavedItems {
  enum class SavedTab { Items, Looks };
  SavedTab Tab = SavedTab::Items;
};
struct RouteToGiftPicker {
  std::string UserId;
};

// --- Users, conversations, the feed and crews

struct RouteToUserProfile {
  Ref<Vaziza::User> User;
  bool OpenProfileTab = false;  // for the local user
  // Value-initialized to 0, whichever mode that is in the definition of the enum.
  UserProfileMode Mode{};
  UI::PopupAnimation Animation = UI::PopupAnimation::SlideInBottom;
};
struct RouteToUserProfileWithUsername {
  std::string Username;
  bool MiniProfile = false;
};
struct RouteToUserProfileWithId {
  std::string UserId;
  bool MiniProfile = false;
};
struct RouteToConversation {
  std::string ConversationId;
};
struct RouteToConversationWithUser {
  // Both default to empty, so callers can name the one they have: {.UserId = id}.
  std::string UserName{}, UserId{};  // one of them
  std::string InitialMessage{};
};
struct RouteToCrewProfile {
  Ref<const Vaziza::Crew> Crew;
};
struct RouteToCrewProfileWithId {
  std::string CrewId;
};
struct RouteToJoinCrew {};
struct RouteToCrewEventDetails {
  Ref<const Vaziza::Crew> Crew;
  Ref<const CrewEventResult> Result;
};
struct RouteToPost {
  std::string PostId;
};
struct RouteToPostComment {
  std::string PostId, CommentId;
};
struct RouteToHashtag {
  std::string Hashtag;
};
struct RouteToCreatePost {
  Ref<Vaziza::WorldInfo> World{};  // whose page shows it, too
};
struct RouteToFollowing {};
struct RouteToFindFriends {};
struct ConfirmBlockingUser {
  std::string UserId, Message{};
};
struct OpenFollowSenderPrompt {
  Ref<User> Sender;
};
struct RouteToVoiceCall {
  std::string CallId, ConversationId{};
};

struct OpenMiniProfile {
  Ref<Vaziza::User> User;
  bool IsInVw = true;
  Weak<Engine::VisualElement> ParentView{};
  bool ForceModalProfile = false;
};
struct OpenPetModal {
  Ref<User> Owner;
};
struct OpenConversation {
  // Weak, unlike the View of OpenInInbox, so AppCommand::View() does not take it for a view that
  // the command opens.
  Weak<UI::UIView> View;  // from where
  Ref<User> Receiver;
  std::string InitialMessage{};
  bool Popup = false;
  bool Disable = false;
  std::function<void()> OnFinished{};
};
struct OpenEmojiPicker {
  std::function<void(const EmojiData&)> OnEmojiSelected;
};
struct ShowUserOptions {
  Ref<Vaziza::User> User;
  Engine::Handle<VirtualWorld::Room> Room{};
  Weak<Engine::VisualElement> ParentView{}, Origin{};
};

// --- What menus offer for posts, comments and users

struct EditPost {
  Ref<UserPost> Post;
};
struct EditReview {
  Ref<TextPost> Post;
};
struct UpdatePostPinStatus {  // pins it, or takes it off
  Ref<UserPost> Post;
};
struct UpdatePostHiddenFromProfileStatus {
  Ref<UserPost> Post;
  // Carries the state that is wanted, where UpdatePostPinStatus names only the post. Sending this
  // twice asks for the same result. Left out, it is false.
  bool Hide;
};
struct EnableComments {  // servers know the flag as the one that hides them
  Ref<UserPost> Post;
  bool DoEnable;
};
struct PromotePost {
  Ref<UserPost> Post;
  bool DoPromote;
};
struct DeletePost {  // asks first
  Ref<UserPost> Post;
};
struct ReportPost {
  Ref<UserPost> Post;
};
struct ShowNotInterested {
  Ref<UserPost> Post;
};
struct UpdateCommentPinStatus {
  Ref<Vaziza::Comment> Comment;
};
struct DeleteComment {
  Ref<Vaziza::Comment> Comment;
};
struct ReportComment {
  Ref<Vaziza::Comment> Comment;
};
struct ReportUser {
  Ref<Vaziza::User> User;
};
struct ReportRoomUserVoice {
  Ref<Vaziza::User> User;
  Ref<const Vaziza::RoomInfo> RoomInfo;
};
struct ReportWorldUserVoice {
  Ref<Vaziza::User> User;
  Ref<const Vaziza::WorldInfo> WorldInfo;
};
struct Moderate {  // one of them
  // Nothing in the type enforces that just one is set. Naming the field, as in {.Post = post},
  // keeps the other two null.
  Ref<Vaziza::User> User{};
  Ref<UserPost> Post{};
  Ref<Vaziza::Comment> Comment{};
};
struct ModerateUserWithAction {  // in the current room
  Ref<Vaziza::User> User;
  fbs::networking::socket::room::iso::RoomModerationAction Action;
  // Takes any coarser chrono unit and converts it: std::chrono::minutes(5) arrives as 300 seconds.
  // A bare 300 does not compile, so the unit is always written out.
  std::chrono::seconds Duration;
};
struct ModerateOwnedRoom {
  Engine::Handle<VirtualWorld::Room> Room;
  Ref<Vaziza::User> User;
  fbs::game::WorldModerationAction Action;
  std::chrono::seconds Duration;
};

// --- Rooms, worlds and what lies in them

struct RouteToHomeRoom {  // the local user's
  std::string DeepLinkUrl{}, Password{};
};
struct RouteToRoom {
  Ref<const RoomAddress> Address;
  Ref<const Vaziza::LoadingInfo> LoadingInfo{};
  std::string InviteId{}, DeepLinkUrl{}, Password{};
  // Counts as Everyone when the caller does not know the policy, as is the case for a link.
  fbs::room::AccessPolicy AccessPolicy = fbs::room::AccessPolicy::Everyone;  // of the room or world
};
struct RouteToWorldProfile {
  std::string WorldId, InstanceId{}, InviteId{};
  // On unless a caller turns it off. It stands between the texts, so a caller that gives a
  // password should name that field and not count positions.
  bool PreventContainerHiding = true;
  std::string Password{};
};
struct RouteToRoomInfoSlideUp {
  std::string WorldId, OwnedRoomId, InviteId{};
};
struct RouteToRateWorldCallToAction {
  std::string WorldId;
};
struct RouteToJoinRoomChannel {
  std::string ChannelId;
  bool Force = false;
  fbs::room::channel::ChannelJoinType Type{};
};
struct RouteToUserGrab {
  std::string UserGrabId, EntityId;
};
struct RouteToUserGrabClaim {
  std::string UserGrabId, EntityId;
  bool IsEnabled = false;
};
struct RouteToUserGrabSetup {
  std::string UserGrabId, EntityId;
  bool IsEnabled = false;
};
struct OpenWorldProfile {
  Ref<Vaziza::WorldInfo> WorldInfo;
  std::string Password{};
};
struct OpenRoomInfoSlideup {
  Ref<const ILocationInfo> Location;  // a room or a world
};
struct TakeRoomSnapshot {
  std::function<void()> OnClosed{};
};
struct OpenSoundSettings {
  Weak<Engine::VisualElement> ParentView{};
};
struct ScavengeUser {
  Engine::Handle<VirtualWorld::Avatar2D> UserAvatar;
};

// --- Events, seasons and missions

struct RouteToDonateEvent {
  Ref<User> Bot;
  Ref<const Events::DonateOrder> DonateOrder;
  // The value 0 of an enum whose names are not known here.
  Events::DonateTrack Track{};
};
struct RouteToPrankEvent {
  Ref<Vaziza::User> User;
};
struct RouteToStyleVoting {
  std::string JudgeId;
};
struct OpenEventInfo {};
struct RouteToMissionSelection {
  std::string CampaignId;
  bool IsClosingDisabled = false;
};
struct RouteToActiveMission {
  std::string UserCampaignId;
};
struct RouteToSeasonQuests {
  std::string QuestId{};
};
struct RouteToSeasonPhone {
  enum class StoryPhonePage { Apps, Rewards, Requests };
  // Applies when the caller names no page. The /story link does name one, and falls back to Apps
  // instead.
  StoryPhonePage Page = StoryPhonePage::Rewards;
};

// --- Toasts and banners

struct ShowConfirmationToast {
  std::string Message;
  bool ShouldClearQueue = false;
  // Without a function, a click has nothing to call; test it first.
  std::function<void()> OnClick{};
};
struct ShowContentShareToast {
  std::string Message;
};
struct ShowIconTextToast {
  std::string Message, IconClass;
};
struct ShowUserMutedToast {
  std::string UserName;
};
struct ShowUserUnmutedToast {
  std::string UserName;
};
struct ShowMicIconDescriptionToast {
  RoomInfoPlayerMicrophoneIcon Icon;
  RoomInfoPlayerIconsTint Tint;
  std::string UserName{};
  bool IsLocalPlayer = false;
};
struct ShowDeafenedIconDescriptionToast {
  RoomInfoPlayerIconsTint Tint;
};
struct ShowWorldReviewBanner {
  Ref<const WorldInfo> World;
};
struct ShowNoPermissionsToJoinChannelToast {};
struct ShowLiveSessionToast {
  std::string Message;
};

}  // namespace Vaziza
