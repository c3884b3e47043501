#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "app/ApplicationHost.h"
#include "app/IGame.h"
#include "app/Settings.h"
#include "app/UserPrivacyManager.h"
#include "core/Async.h"
#include "core/signals/NotificationSignals.h"
#include "core/signals/RoomSignals.h"
#include "core/signals/VoiceSignals.h"
#include "engine/Random.h"
#include "engine/device/Folders.h"
#include "engine/device/Plugins.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/ui/Panel.h"
#include "engine/window/Window.h"
#include "items/GameItem.h"
#include "items/InventoryManager.h"
#include "loopback/Orders.h"
#include "loopback/Server.h"
#include "net/LoginCredentials.h"
#include "net/NetworkExceptions.h"
#include "rooms/IRoomDesignerManager.h"
#include "rooms/JoinErrors.h"
#include "rooms/RoomAddress.h"
#include "rooms/RoomManager.h"
#include "rooms/RoomProfile.h"
#include "rooms/RoomProfileManager.h"
#include "screens/designer/UIFurnitureInfo.h"
#include "screens/designer/UISetTeleportDestination.h"
#include "screens/feed/UIFeed.h"
#include "screens/feed/UITimeline.h"
#include "screens/feed/looks/UISimilarLooks.h"
#include "screens/feed/posts/PostActions.h"
#include "screens/feed/posts/UIFeedCell.h"
#include "screens/main/GameApplication.h"
#include "screens/main/UIErrorPopup.h"
#include "screens/places/room/UIRoomSettings.h"
#include "screens/safety/Moderate.h"
#include "screens/safety/UITrustAndSafetyPopup.h"
#include "screens/start/PlazaManager.h"
#include "screens/start/UIPlazaRegistrationQuestions.h"
#include "social/User.h"
#include "social/UserManager.h"
#include "social/UserProfile.h"
#include "social/feed/FeedManager.h"
#include "social/feed/FeedRecords.h"
#include "social/feed/Post.h"
#include "ui/VisualElementExtensions.h"
#include "ui/VisualTreeFactory.h"
#include "ui/commands/AppCommandScheduler.h"
#include "ui/commands/PopupCommands.h"
#include "ui/fields/UITextField.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UIScrollView.h"
#include "ui/pages/UINavigationController.h"
#include "world2d/Room2D.h"
#include "world2d/furniture/FurnitureItem.h"

// pages LOOK FOLDER [PAGE...]: opens the client's pages one after another in the town, and saves a picture of each.
// tools/pages puts those of all looks side by side.
namespace Vaziza::UI {

namespace {

struct Look {
  std::string_view name;
  Vector2Int size{390, 844};
  Appearance appearance = Appearance::Light;
  std::string_view language = "en";
};
constexpr Look Looks[] = {{"light"},
                          {"dark", {390, 844}, Appearance::Dark},
                          {"arabic", {390, 844}, Appearance::Light, "ar"},
                          {"small", {320, 568}, Appearance::Dark, "de"},
                          {"lying", {844, 390}},
                          {"large", {1280, 800}}};

struct Page {
  std::string_view name;
  std::function<void()> open;
  // From there on, one after another: names, types or style classes of elements that are tapped; "hold" before one of
  // these; "type" before words, with "\n" for Enter; "order" before one for the server (docs/session.md).
  std::vector<std::string_view> taps{};
  bool isOnTheWay = false;  // into a room; the others show what is there then
};

template <class Command>
std::function<void()> Schedule(Command command) {
  return [command] { ScheduleCommand(command); };
}
// The feed, at the first post with an element of that class.
std::function<void()> FeedAt(std::string_view type) {
  return [type] {
    ScheduleCommand(RouteToFeed());
    Async::Run([type]() -> Task<> {
      for (int i = 0; i < 200; ++i) {
        co_await Async::Delay(10);
        const auto timeline = UIApplication::Root()->Q<UITimeline>();
        const auto list = timeline ? timeline->Q<UICollection>()->ScrollView() : nullptr;
        if (!list || list->ScrollableSize() <= 0) continue;
        const auto found = GetFirstInHierarchy(*list, [&](auto& element) {
          return element.Class().Name() == type && element.WorldBound().width > 0;
        });
        if (!found) {
          list->ScrollToOffset(list->Value() + 300);
          continue;
        }
        const auto* post = dynamic_cast<UIFeedCell*>(found.get());
        co_return list->ScrollToElement(post ? *post : *found->GetFirstAncestor<UIFeedCell>());
      }
    });
  };
}
std::function<void()> WithLook(std::function<void(Ref<UserPost>)> open) {
  return [open] {
    Async::Run([open]() -> Task<> {
      const auto looks = co_await FeedManager::Instance()->GetFeedExplorePostsAsync(std::nullopt);
      open(As<UserPost>(looks.Posts.front()));
    });
  };
}
void ShowWhoElseWears(const Ref<UserPost>& look) {
  const GameItem piece{.Id = look->Look->Outfit.Clothing().front().DescriptorId, .Type = GameItemType::Clothing};
  ScheduleCommand(OpenFullscreen{.View = UIBrowseSimilarLooks::Instantiate(std::make_shared<GameItem>(piece))});
}
std::function<void()> Show(std::string_view type) {
  return [type] {
    auto view = std::dynamic_pointer_cast<UIView>(VisualTreeFactory::Instance().Instantiate(*Engine::ElementClass::Find(type)));
    UIView::BindHierarchy(view.get());
    ScheduleCommand(OpenFullscreen{.View = view});
  };
}

constexpr std::string_view Mila = "63b0cd001b8cdcf7976c7eb1";
void ReportMila() {
  Async::Run([]() -> Task<> {
    const auto profile = co_await Module::Get<IUserManager>().GetUserProfileAsync(std::string(Mila));
    ScheduleCommand(ReportUser{profile->UserStatus.User});
  });
}
void ModerateMila() {
  User::Local()->Privilege = fbs::user::Privilege::Admin;
  Async::Run([]() -> Task<> {
    const auto profile = co_await Module::Get<IUserManager>().GetUserProfileAsync(std::string(Mila));
    ScheduleCommand(Moderate{.User = profile->UserStatus.User});
  });
}
void ChooseTeleporter(RoomInfo room) {
  const auto ignore = [](auto) {};
  ScheduleCommand(OpenFullscreen{.View = room.Id.empty()
                                             ? Ref<UIView>(UISetTeleportDestinationRoom::Instantiate(ignore))
                                             : UISetTeleportDestination::Instantiate(room, ignore)});
}
void ChooseOwnRoom() {
  Async::Run([]() -> Task<> {
    const auto room = RoomProfile::New(RoomProfileManager::Instance()->Layouts().front());
    room->RoomInfo->Name = "Where the lamp is";
    co_await Module::Get<IRoomDesignerManager>().CreateRoomAsync(*room, "", "");
    ChooseTeleporter({});
  });
}
template <class Error, class... Arguments>
std::function<void()> Fail(Arguments... arguments) {
  return [=] {
    UIErrorPopup::Open(std::make_exception_ptr(Error(arguments...)), {.RetryAttempt = 4, .OnRetry = [] {}, .OnOkay = [] {}});
  };
}
std::function<void()> Tell(UITrustAndSafetyPopup::Config notice) {
  return [notice] { UITrustAndSafetyPopup::Open(notice); };
}
// Telephones have a phone book.
struct PhoneBook : Engine::ContactsProviderPlugin {
  Task<std::vector<Contact>> GetContacts() override {
    co_return std::vector<Contact>{{"1", "Grandma", {"+47 900 00 001"}},
                                   {"2", "Marius the plumber", {"+47 900 00 002"}},
                                   {"3", "Mum", {"+47 900 00 003"}}};
  }
};
void FindContacts() {
  Engine::Plugins::Current().contacts = std::make_unique<PhoneBook>();
  Async::Run([]() -> Task<> {
    co_await UserPrivacyManager::Instance()->UploadContactsAsync();
    ScheduleCommand(RouteToFindFriends());
  });
}
std::function<void()> Visit(std::string_view username) {
  return Schedule(RouteToUserProfileWithUsername{std::string(username)});
}
// What one owns and buys lies deep in the furnishing and the shop.
void ShowPiece() {
  for (auto& item : *Module::Get<IInventoryManager>().Items()) {
    if (auto piece = std::dynamic_pointer_cast<FurnitureItem>(item)) return UIFurnitureInfo::Open(piece);
  }
}
void ShowReward() {
  for (auto& item : *Module::Get<IInventoryManager>().Items()) {
    if (item->Rarity() != ItemRarity::Legendary) continue;
    return (void)ScheduleCommand(OpenRewardPopup{.Rewards = {item->ToGameItem(1)}});
  }
}
std::function<void()> Talk(std::string_view user) {
  return Schedule(RouteToConversationWithUser{.UserName = std::string(user)});
}
std::function<void()> Enter(std::string_view room) {
  return [room] {
    Signal::Dispatch(Signals::JoinRoomRequest{.Address = std::make_shared<RoomAddress>(RoomAddress::OfCodeName(std::string(room)))});
  };
}

Task<RoomAddress> MakeRoom() {
  const auto profile = RoomProfile::New("");
  profile->RoomInfo->Name = "The Society for People with One Lamp";
  co_return co_await Module::Get<IRoomDesignerManager>().CreateRoomAsync(*profile, "", "");
}
void EnterOwnRoom() {
  Async::Run([]() -> Task<> { ScheduleCommand(RouteToRoom{std::make_shared<RoomAddress>(co_await MakeRoom())}); });
}
void ChooseTeleport() {
  Async::Run([]() -> Task<> {
    co_await MakeRoom();
    ScheduleCommand(OpenFullscreen{.View = UISetTeleportDestinationRoom::Instantiate([](auto) {})});
  });
}
void EnterSlowly() {
  auto info = std::make_shared<LoadingInfo>(LoadingInfo::Of(*VirtualWorld::Room::Current()->Info()));
  Signal::Dispatch(Signals::JoinRoomRequest{.Address = std::make_shared<RoomAddress>(RoomAddress::OfCodeName("slow")),
                                            .LoadingInfo = std::move(info)});
}
// On the plaza, where people walk about.
void PickSomebody() {
  Async::Run([]() -> Task<> {
    const auto& screen = UIApplication::Root()->WorldBound();
    const auto picked = UIApplication::Root()->Q("_confirmSelectionContainer");
    while (!picked->IsDisplayed()) {
      const Engine::DisplayPoint at{screen.width * Engine::RandomBetween(0.2f, 0.8f),
                                    screen.height * Engine::RandomBetween(0.4f, 0.7f)};
      Engine::InputQueue::Current().FingerDown(0, at);
      Engine::InputQueue::Current().FingerUp(0, at);
      co_await Async::Delay(30);
    }
  });
}

// Who has no account yet sees these.
const std::vector<Page>& PagesBefore() {
  static const std::vector<Page> pages{
      {"plaza", [] {}},
      {"plaza-picked", PickSomebody},
      {"plaza-name", PickSomebody, {"_confirmAvatarButton"}},
      {"plaza-name-taken", PickSomebody, {"_confirmAvatarButton", "type ada"}},
      {"plaza-display-name", PickSomebody, {"_confirmAvatarButton", "_nextButton", "type Juno"}},
      {"plaza-style", PickSomebody, {"_confirmAvatarButton", "_nextButton", "type Juno", "_nextButton"}},
      {"plaza-birthday", PickSomebody, {"_confirmAvatarButton", "_nextButton", "type Juno", "_nextButton", "_anythingButton"}},
      {"plaza-room", [] {
         UIApplication::Root()->Q<UINavigationController>()->Push(UIPlazaRegistrationRoom::Instantiate(RegistrationFlow()));
       }},
      {"login", [] {}, {"_login"}},
      {"login-forgot", [] {}, {"_login", "_forgot"}},
      {"login-phone", [] {}, {"_login", "UISocialLogin"}},
      {"login-country", [] {}, {"_login", "UISocialLogin", "_countryButton"}},
      {"login-code", [] {}, {"_login", "UISocialLogin", "_phoneField", "type 2025550142", "_nextButton"}},
      {"plaza-invited", [] { PlazaManager::Instance()->ReferralCode = "mila.1979"; UIApplication::Restart(); }},
  };
  return pages;
}

// Ada sees the others, who lives in the town. What can stand alone needs no line: its class will do as a name.
const std::vector<Page>& Pages() {
  const auto ownProfile = [] { ScheduleCommand(RouteToUserProfile{.User = User::Local(), .OpenProfileTab = true}); };
  const auto settings = Show("UISettings");
  const auto group = Schedule(RouteToConversation{"63b0cd00df8e3249b0a1d9b3"});
  const auto newRoom = [] { ScheduleCommand(UICreateRoom::Instantiate()->OpenCommand()); };
  using Notice = UITrustAndSafetyPopup::Config;
  static const std::vector<Page> pages{
      {"room", [] {}},
      {"room-info", [] {}, {"_roomInfoButton"}},
      {"room-watching", [] {}, {"_roomInfoButton", "_spectatorSection"}},
      {"room-translate", Schedule(RouteToAutoTranslationSettings())},
      {"room-voice-hint", [] { Signal::Dispatch(Signals::ProximityVoiceSpeakersCountUpdated{2}); }},
      {"room-spectating", [] { User::Local()->UpdateRoles(true, false); }},
      {"room-joining", EnterSlowly},
      {"room-not-joined", [] { RoomManager::Instance()->UnloadRoom(false); }},
      {"room-boost", [] {}, {"_roomInfoButton", "_roomBoost"}},
      {"room-sound", [] {}, {"_roomInfoButton", "_optionsButton"}},
      {"room-leave", [] {}, {"_roomInfoButton", "_leaveButton"}},
      {"room-chat", [] {}, {"_historyButton"}},
      {"room-chat-whisper", [] {}, {"_chatInput", "type @ann_ashore he knows nothing yet"}},
      {"room-chat-people", [] {}, {"_chatInput", "type @a"}},
      {"room-chat-items", [] {}, {"_chatInput", "type who has the /item ha"}},
      {"room-chat-commands", [] {}, {"_chatInput", "type /"}},
      {"room-emotes", [] {}, {"_emotesButton"}},
      {"room-photo", [] {}, {"_cameraButton"}},
      {"room-person", Schedule(RouteToUserProfileWithUsername{"mila.1979", true})},
      {"room-person-options", Schedule(RouteToUserProfileWithUsername{"mila.1979", true}), {"_more"}},
      {"room-person-outfit", Schedule(RouteToUserProfileWithUsername{"mila.1979", true}), {"_avatar"}},
      {"report", ReportMila},
      {"block", Schedule(ConfirmBlockingUser{std::string(Mila)})},
      {"menu", Schedule(OpenHamburgerMenu())},
      {"invite", Schedule(OpenHamburgerMenu()), {"_inviteFriendsCell"}},
      {"invite-how", Schedule(OpenHamburgerMenu()), {"_inviteFriendsCell", "_infoButton"}},
      {"invite-gift", Schedule(OpenHamburgerMenu()), {"_inviteFriendsCell", "_inviteButton"}},
      {"invite-friends", Schedule(OpenHamburgerMenu()), {"_inviteFriendsCell", "_detailsButton"}},
      {"piece", ShowPiece},
      {"reward", ShowReward},
      {"furnishing", Schedule(EnterEditor())},
      {"furnishing-search", Schedule(EnterEditor()), {"_search"}},
      {"furnishing-walls", Schedule(EnterEditor()), {"icon-portrait"}},

      {"places", Schedule(RouteToRoomDirectory()), {"_applyButton"}},
      {"place", [] {}, {"_roomInfoButton", "_roomIcon"}},
      {"world", Schedule(RouteToWorldProfile{.WorldId = "63b0cd00517afce28daeb635"})},
      {"world-review", Schedule(RouteToWorldProfile{.WorldId = "63b0cd00517afce28daeb635"}), {"_like"}},
      {"place-own", Schedule(OpenHamburgerMenu()), {"_myRoomsCell"}},
      {"place-new", Schedule(OpenHamburgerMenu()), {"_myRoomsCell", "_newRoomButton"}},
      {"place-new-layout", Schedule(OpenHamburgerMenu()), {"_myRoomsCell", "_newRoomButton", "_layoutButton"}},
      {"place-new-category", Schedule(OpenHamburgerMenu()), {"_myRoomsCell", "_newRoomButton", "_categoryButton"}},
      {"place-new-access", Schedule(OpenHamburgerMenu()), {"_myRoomsCell", "_newRoomButton", "_accessButton"}},
      {"place-new-visitors", newRoom, {"_maxVisitorsButton"}},
      {"place-settings", newRoom, {"_saveButton", "_roomInfoButton", "_roomIcon", "_editButton"}},
      {"place-moderators", newRoom, {"_saveButton", "_roomInfoButton", "_roomIcon", "_editButton", "_moderatorsButton"}},
      {"place-banned", newRoom, {"_saveButton", "order come", "_roomInfoButton", "UIRoomInfoPlayerCell", "_more", "icon-remove",
                                 "icon-lock", "_roomInfoButton", "_roomInfoButton", "_roomIcon", "_editButton", "_bannedButton"}},
      {"world-reviews", Schedule(RouteToWorldProfile{.WorldId = "63b0cd00ff66f192a2ebe948"}), {"_seeAllReviews"}},
      {"teleport", ChooseOwnRoom},
      {"teleport-to", [] {
         RoomInfo room;
         room.Id = "63b0cd00592ce9fee38ae8c9";
         room.Name = "Arcade at Midnight";
         ChooseTeleporter(room);
       }},

      // What one can do in a room of one's own
      {"host", newRoom, {"_saveButton", "order come", "_roomInfoButton"}},
      {"host-live", newRoom, {"_saveButton", "_roomInfoButton", "_goLiveButton"}},
      {"host-voice", newRoom, {"_saveButton", "_roomInfoButton", "_enableVoiceButton", "icon-voice-muted", "button-destructive",
                               "_enableVoiceButton"}},
      {"host-voice-options", newRoom, {"_saveButton", "_roomInfoButton", "_enableVoiceButton"}},
      {"host-voice-access", newRoom, {"_saveButton", "_roomInfoButton", "_enableVoiceButton", "icon-voice", "_toggle", "button-primary"}},
      {"host-voice-invite", newRoom, {"_saveButton", "_roomInfoButton", "_enableVoiceButton", "icon-voice", "_toggle", "button-primary",
                                      "_inviteUserCell", "type mil", "UIPickUserCell"}},
      {"host-options", newRoom, {"_saveButton", "order come", "_roomInfoButton", "UIRoomInfoPlayerCell", "_more"}},
      {"host-ban", newRoom, {"_saveButton", "order come", "_roomInfoButton", "UIRoomInfoPlayerCell", "_more", "icon-remove"}},
      {"host-mute", newRoom, {"_saveButton", "order come", "_roomInfoButton", "UIRoomInfoPlayerCell", "_more", "icon-voice-muted"}},
      {"furnishing-leave", Schedule(EnterEditor()), {"_roomInputController", "_removeButton", "_exitButton"}},
      {"furnishing-piece", Schedule(EnterEditor()), {"_roomInputController"}},
      {"furnishing-backdrops", newRoom, {"_saveButton", "_editRoomButton", "icon-background"}},
      {"furnishing-walls", Schedule(EnterEditor()), {"icon-portrait"}},
      {"furnishing-nothing", Schedule(EnterEditor()), {"_search", "type submarine"}},

      {"report-reasons", Schedule(RouteToFeed()), {"_more", "icon-report"}},
      {"report-details", Schedule(RouteToFeed()), {"_more", "icon-report", "UIReasonCell"}},
      {"moderate", ModerateMila},
      {"moderate-how", ModerateMila, {"_subtitleLabel"}},
      {"moderate-why", ModerateMila, {"_subtitleLabel", "button-primary"}},
      {"notice-rules", Tell(Notice::Inbox())},
      {"notice-warned", [] {}, {"order warn"}},
      {"notice-muted", [] {}, {"order mute 14"}},
      {"notice-spam", [] {}, {"order spam"}},
      {"notice-suspended", Tell(Notice::UserSuspension("Hate speech", 187'000, fbs::networking::SuspensionType::TEMPORARY, ""))},
      {"notice-banned", Tell(Notice::UserSuspension("Threats", 0, fbs::networking::SuspensionType::PERMANENT, ""))},
      {"notice-age", Schedule(RouteToVerifyAgeAlert())},
      {"notice-too-young", Tell(Notice::VerifyAgeUnderage())},
      {"question-birthday", [] {}, {"order birthday"}},
      {"question-survey", [] {}, {"order survey"}},
      {"question-messages", [] {}, {"order sms"}},
      {"error-connection", Fail<ConnectionNotFoundException>()},
      {"error-connecting", [] { UIErrorPopup::OpenLongConnection(); }},
      {"error-maintenance", Fail<MaintenanceException>("")},
      {"error-update", [] { UIErrorPopup::Open(std::make_exception_ptr(ForcedUpdateException(""))); }},
      {"error-room", Fail<RoomJoinException>(RoomAddress::OfRoom("Sofa Club"), std::make_exception_ptr(Error("")))},

      {"door-password", Enter("password")},
      {"door-private", Enter("private")},
      {"door-full", Enter("full")},
      {"door-adult", Enter("adult")},
      {"door-unavailable", Enter("unavailable")},
      {"door-outdated", Enter("outdated")},
      {"door-gone", Enter("gone")},
      {"door-rich", Enter("rich")},
      {"search", Schedule(ShowUniversalSearch())},
      {"search-rooms", Schedule(ShowUniversalSearch()), {"_tab1", "_search", "type mila"}},
      {"search-hashtags", Schedule(ShowUniversalSearch()), {"_tab2", "_search", "type left"}},
      {"search-worlds", Schedule(ShowUniversalSearch()), {"_tab3"}},
      {"search-nothing", Schedule(ShowUniversalSearch()), {"_tab1", "_search", "type xyzzy sofa"}},

      {"feed", Schedule(RouteToFeed())},
      {"feed-discover", Schedule(RouteToFeed{FeedTab::Discover})},
      {"feed-pictures", FeedAt("UIPageIndicator")},
      {"feed-video", FeedAt("UIMuteVideosButton")},
      {"feed-review", FeedAt("UIWorldReviewPostCell")},
      {"feed-follow", FeedAt("UIFollowPostCell")},
      {"feed-announcements", Schedule(RouteToFeed()), {"_header"}},
      {"look", Schedule(RouteToFeed{FeedTab::Discover}), {"UIPostThumbnailCell"}},
      {"look-not-interested", WithLook([](auto look) {
         ScheduleCommand(RouteToPost{look->Id});
         Async::Run([look]() -> Task<> {
           co_await Async::Delay(1000);  // until it is there
           OpenNotInterested(look, {.IsOverStage = true});
         });
       })},
      {"whats-new", WithLook([](auto post) { Signal::Dispatch(Signals::ShowWhatsNewPopup{post->Id}); })},
      {"looks-similar", WithLook(ShowWhoElseWears)},
      {"look-comments", WithLook([](auto look) { ScheduleCommand(RouteToPost{look->Id}); }), {"_commentButton"}},
      {"post-options", Schedule(RouteToFeed()), {"_more"}},
      {"post-comments", Schedule(RouteToFeed()), {"_comment"}},
      {"post-likes", Schedule(RouteToFeed()), {"_likes"}},
      {"post-share", Schedule(RouteToFeed()), {"_share"}},
      {"post-new", Schedule(RouteToCreatePost())},
      {"post-new-caption", Schedule(RouteToCreatePost()), {"_nextButton"}},
      {"post-new-media", Schedule(RouteToCreatePost()), {"_mediaLabel"}},
      {"post-new-text", Schedule(RouteToCreatePost()), {"_textLabel"}},
      {"post-new-emotes", Schedule(RouteToCreatePost()), {"_emoteButton"}},
      {"post-new-backgrounds", Schedule(RouteToCreatePost()), {"_backgroundButton"}},
      {"hashtag", Schedule(RouteToHashtag{"lookoftheday"})},
      {"hashtag-looks", Schedule(RouteToHashtag{"ootd"})},

      {"inbox", Schedule(RouteToInbox())},
      {"inbox-new", Schedule(RouteToInbox()), {"_composeButton"}},
      {"inbox-new-group", Schedule(RouteToInbox()), {"_composeButton", "UIPickUserCell"}},
      {"inbox-gifts", Schedule(RouteToInbox()), {"UITabPageTitleView"}},
      {"inbox-options", Schedule(RouteToInbox()), {"_moreButton"}},
      {"inbox-choosing", Schedule(RouteToInbox()), {"_moreButton", "UIActionSheetButton"}},
      {"inbox-search", Schedule(RouteToInbox()), {"_searchInput", "type ann"}},
      {"inbox-requests", Schedule(RouteToInbox()), {"UIMessageRequestsCell"}},
      {"inbox-requests-edit", Schedule(RouteToInbox()), {"UIMessageRequestsCell", "_editButton", "UIConversationCell"}},
      {"inbox-request", Talk("noor.one.colour")},
      {"conversation", Talk("ann_ashore")},
      {"conversation-drawer", Talk("ann_ashore"), {"_drawerButton"}},
      {"conversation-info", Talk("ann_ashore"), {"_infoButton"}},
      {"conversation-gifs", Talk("ann_ashore"), {"_drawerButton", "_gif"}},
      {"conversation-emojis", Talk("ann_ashore"), {"hold _message", "icon-add"}},
      {"conversation-message", Talk("ann_ashore"), {"hold _message"}},
      {"conversation-streak", Talk("ann_ashore"), {"_streakInfo"}},
      {"conversation-streak-lost", Talk("hugo_back_soon"), {"_streakInfo"}},
      {"conversation-gift", Talk("priya.compound.interest")},
      {"conversation-trade", Talk("mei_five_am")},
      {"conversation-pictures", Talk("kofi_one_more")},
      {"conversation-viewer", Talk("kofi_one_more"), {"UIMediaCellGridCell"}},
      {"conversation-new", Talk("mila.1979")},
      {"group", group},
      {"group-reactions", group, {"hold UIContentReactions"}},
      {"group-pinned", group, {"_pinStatus"}},
      {"group-info", group, {"_infoButton"}},
      {"group-name", group, {"_infoButton", "_renameConversationButton"}},

      {"profile", Schedule(RouteToUserProfileWithUsername{"mila.1979"})},
      {"profile-options", Schedule(RouteToUserProfileWithUsername{"mila.1979"}), {"_more"}},
      {"profile-followers", Schedule(RouteToUserProfileWithUsername{"mila.1979"}), {"_followersStat"}},
      {"profile-looks", Visit("mila.1979"), {"_tab1"}},
      {"profile-creations", Visit("mila.1979"), {"_tab2"}},
      {"profile-showcase", Visit("mila.1979"), {"_tab3"}},
      {"profile-wishlist", Visit("mila.1979"), {"_tab4"}},
      {"profile-outfit", Visit("mila.1979"), {"_figure"}},
      {"profile-long", Visit("olga.enters")},
      {"profile-private", Visit("juno.under.fringe")},
      {"profile-gone", Visit("zoe_on_earth")},
      {"profile-new", Visit("kenji")},
      {"profile-new-friends", Visit("kenji"), {"_friendsStat"}},
      {"profile-tab", [] {}, {"_profileTab"}},
      {"profile-own", ownProfile},
      {"profile-own-menu", ownProfile, {"_figure"}},
      {"profile-own-showcase", ownProfile, {"_tab3"}},
      {"profile-own-showcase-add", ownProfile, {"_tab3", "_emptyButton"}},
      {"profile-own-pose", ownProfile, {"_figure", "_poseButton"}},
      {"profile-own-emote", ownProfile, {"_figure", "_poseButton", "_tab1"}},
      {"profile-edit", ownProfile, {"_editProfile"}},
      {"following", Schedule(RouteToFollowing())},
      {"find-friends", Schedule(RouteToFindFriends())},
      {"find-friends-phone", FindContacts},
      {"find-friends-contacts", FindContacts, {"UIContactsCell"}},

      {"settings", settings},
      {"settings-end", settings, {"_version"}},
      {"settings-account", settings, {"_accountManagementButton"}},
      {"settings-phone", settings, {"_connectedAccountsButton", "_phoneNumberCell", "_connectButton"}},
      {"settings-phone-taken", settings,
       {"_connectedAccountsButton", "_phoneNumberCell", "_connectButton", "_phoneField", "type 2025550111", "UISwitchToggle",
        "_nextButton", "UIOneTimeCodeField", "type 123456"}},
      {"settings-connect", settings, {"_connectedAccountsButton", "_phoneNumberCell"}},
      {"settings-password", settings, {"_accountManagementButton", "_passwordButton"}},
      {"settings-pin", settings, {"_accountManagementButton", "_safetyLockButton", "UISwitchToggle"}},
      {"settings-pin-set", settings,
       {"_accountManagementButton", "_safetyLockButton", "UISwitchToggle", "type 407142", "type 407142"}},
      {"settings-pin-asked", [] { ReportError(std::make_exception_ptr(PinAuthException())); }},
      {"settings-delete-begin", settings,
       {"_accountManagementButton", "_deleteAccountButton", "_credentialsButton", "type ada\n"}},
      {"settings-notifications-group", settings, {"_notificationsButton", "UISettingButton"}},
      {"settings-language", settings, {"_languageButton"}},
      {"settings-style", settings, {"_stylePreferenceButton"}},
      {"settings-graphics", settings, {"_performanceButton", "_graphicsQuality"}},
      // These go on.
      {"call-coming", group, {"icon-close", "order call"}},
      {"call-join", group, {"_callButton"}},
      {"call", Schedule(RouteToConversationWithUser{.UserName = "ann_ashore"}), {"_callButton"}},
      {"call-options", Schedule(RouteToConversationWithUser{.UserName = "ann_ashore"}), {"_callButton", "_moreButton"}},
      {"call-invite", Schedule(RouteToConversationWithUser{.UserName = "ann_ashore"}),
       {"_callButton", "UIVoiceCallSheetInviteCell"}},

      // From here on she has a home of her own.
      {"room-own", EnterOwnRoom, {"_roomInfoButton"}},
      {"room-radio", EnterOwnRoom, {"_roomInfoButton", "_radio"}},
      {"room-radio-address", EnterOwnRoom, {"_roomInfoButton", "_radio", "_urlButton"}},
      {"room-voice", EnterOwnRoom, {"_roomInfoButton", "_enableVoiceButton"}},
      {"room-live", EnterOwnRoom, {"_roomInfoButton", "_goLiveButton"}},
      {"room-voice-access", EnterOwnRoom,
       {"_roomInfoButton", "_enableVoiceButton", "icon-voice", "UISwitchToggle", "button-primary"}},
      {"room-voice-invite", EnterOwnRoom,
       {"_roomInfoButton", "_enableVoiceButton", "icon-voice", "UISwitchToggle", "button-primary", "_inviteUserCell"}},
      {"furnishing-backdrops", EnterOwnRoom, {"_editRoomButton", "icon-background"}},
      {"room-teleport", ChooseTeleport},
      {"room-teleport-to", ChooseTeleport, {"UISetTeleportDestinationCell"}},
  };
  return pages;
}
constexpr std::string_view Classes[] = {
    "UIAccessibilitySettings", "UIActivity", "UIAppIconSettings", "UIAppearanceSettings",
    "UIBlockedUserList", "UIConnectedAccounts", "UIContactsFindMe", "UIContactsSync", "UIDeleteAccountSettings",
    "UIEmailSettings", "UIFollowRequest", "UIFollowSuggestions", "UIGifts", "UIGrabSettings", "UIHomeSpawnSettings",
    "UILanguageSettings", "UIManageSubscription", "UINotificationSettings",
    "UIPerformanceSettings", "UIPrivacySettings", "UIProfileRegistration", "UIRedeemPromoCode", "UIRoomSubscriptions",
    "UISafetyLockSettings", "UISmsNotificationsSettings", "UISoundSettings", "UIUsernameChange", "UIWorldDirectory"};

bool Has(const std::vector<std::string_view>& names, std::string_view name) {
  return std::ranges::find(names, name) != names.end();
}
std::vector<std::string_view> Names() {
  std::vector<std::string_view> names;
  for (const auto* pages : {&PagesBefore(), &Pages()}) {
    for (auto& page : *pages) names.push_back(page.name);
  }
  names.insert(names.end(), std::begin(Classes), std::end(Classes));
  return names;
}

class Client {
 public:
  Client(const std::filesystem::path& folder, const Look& look, Loopback::Orders& orders)
      : _orders(orders),
        _host(std::make_unique<Engine::ManualWindow>(look.size, 1.0f)),
        _application(_host, folder / "environments.json") {
    Settings::Appearance.Set(look.appearance);
    Settings::Language.Set(std::string(look.language));
    Settings::ShownSafetyPopupInVw.Set(true);
    Settings::ShownSafetyPopupInInbox.Set(true);
    Settings::ShownSafetyPopupForVoiceCalls.Set(true);
    Settings::SeenReferrals.Set(true);
    _application.Start();
    Until("the plaza", IsOnPlaza);
    For(2);
  }
  ~Client() {
    _application.Dispose();
    Until("the end", [&] { return _application.IsDisposed(); });
  }

  void SignIn() {
    _application.LoadGame({.LoginType = LoginCredentials::AnyLoginType::LoginPassword, .Username = "ada", .Password = "ada"});
    Until("the home", IsAtHome);
    For(4);
  }

  Engine::Picture Show(const Page& page) {
    const bool isSignedIn = IsAtHome();
    page.open();
    For(1);
    if (!isSignedIn) Until("the plaza", IsOnPlaza);
    if (!page.isOnTheWay && isSignedIn) Until("the room", [] { return !IGame::Instance->IsJoiningRoom(); });
    for (auto what : page.taps) Do(page.name, what);
    For(2);
    for (int i = 0; i < 15; ++i) Frame(true);  // pictures of people and things are drawn one after another
    auto picture = _host.Graphics().ReadPixels();
    UIApplication::Restart();  // nothing of it stays for the next one
    Frame();
    Until("the start again", [&] { return isSignedIn ? IsAtHome() : IsOnPlaza(); });
    For(isSignedIn ? 1 : 3);  // until people can be picked
    return picture;
  }

 private:
  static bool IsAtHome() {
    const auto* home = UIApplication::IsLoaded() ? VirtualWorld::Room::Current() : nullptr;
    return home && home->IsLoaded() && !IGame::Instance->IsJoiningRoom();
  }
  static bool IsOnPlaza() { return UIApplication::IsLoaded() && InFront(UIApplication::Root(), "UIPlazaRegistration"); }
  static Ref<Engine::VisualElement> InFront(const Ref<Engine::VisualElement>& below, std::string_view name) {
    if (!below || !below->IsDisplayed()) return nullptr;
    for (auto& child : std::views::reverse(below->PhysicalChildren())) {
      if (auto found = InFront(child, name)) return found;
    }
    const bool isMeant = below->Name() == name || below->Class().Name() == name || below->ClassListContains(name);
    return isMeant && below->WorldBound().width > 0 && IsInReach(*below) ? below : nullptr;
  }
  static bool IsInReach(const Engine::VisualElement& element) {
    const auto center = element.WorldBound().Center();
    if (!UIApplication::Root()->WorldBound().Contains(center)) return true;  // after scrolling
    const auto* met = element.GetPanel()->Pick(center);
    return met && (element.Contains(met) || met->Contains(&element));
  }
  void Do(std::string_view page, std::string_view what) {
    For(1);
    auto is = [&](std::string_view kind) {
      if (!what.starts_with(kind)) return false;
      what.remove_prefix(kind.size());
      return true;
    };
    if (is("order ")) _orders.Obey(std::string(what));
    else if (is("type ")) Type(what);
    else if (is("hold ")) Tap(page, what, 1);
    else Tap(page, what, 0);
  }
  void Type(std::string_view text) {  // in place of what stands there
    for (int i = 0; i < 100 && !UITextField::FocusedTextField(); ++i) Frame(true);  // some take the focus themselves
    Engine::InputQueue::Current().Press(Engine::Key('a'), {.control = true});
    const bool isSent = text.ends_with('\n');
    Engine::InputQueue::Current().Push(Engine::TextInput{std::string(text.substr(0, text.size() - isSent))});
    For(0.2);
    if (isSent) Engine::InputQueue::Current().Press(Engine::Key::Enter);
    For(1);
  }
  void Tap(std::string_view page, std::string_view name, double seconds) {
    Ref<Engine::VisualElement> element;
    for (double end = Clock::Current().Seconds() + 5; !element && Clock::Current().Seconds() < end; Frame()) {
      element = InFront(UIApplication::Root(), name);
    }
    if (!element) return fmt::print(stderr, "pages: {} has no {} to tap\n", page, name);
    auto* list = element->GetFirstAncestor<UIScrollView>();
    const auto isInReach = [&] {
      const auto* there = element->GetPanel()->Pick(element->WorldBound().Center());
      return there && (there == element.get() || there->IsChildOf(element.get()) || element->IsChildOf(there));
    };
    for (int i = 0; list && i < 3 && !isInReach(); ++i) {  // what has just been loaded moves it
      list->ScrollToOffset(list->Value() + element->WorldBound().Center().y - list->WorldBound().Center().y);
      For(0.5);
    }
    For(0.5);
    const auto point = element->WorldBound().Center();
    const Engine::DisplayPoint at{point.x, static_cast<float>(_host.Window().Now().size.y) - point.y};
    Engine::InputQueue::Current().FingerDown(0, at);
    if (seconds > 0) For(seconds);  // otherwise within a frame, or it might become a long press
    Engine::InputQueue::Current().FingerUp(0, at);
    Frame();
  }
  void Frame(bool isDrawn = false) {  // drawing takes most of the time
    Engine::FrameLoop::Current().DrawEvery(isDrawn ? 1 : INT_MAX);
    _host.RunFrame(_application);
    _host.WaitForNextFrame();
  }
  void For(double seconds) {  // on a busy machine, too, there are frames enough
    int frames = static_cast<int>(seconds * 30);
    for (const double end = Clock::Current().Seconds() + seconds; frames-- > 0 || Clock::Current().Seconds() < end;) Frame();
  }
  void Until(std::string_view what, const std::function<bool()>& isSo) {
    for (double end = Clock::Current().Seconds() + 60; !isSo(); Frame()) {
      if (Clock::Current().Seconds() > end) throw Error(fmt::format("waited in vain for {}", what));
    }
  }

  Loopback::Orders& _orders;
  ApplicationHost _host;
  GameApplication _application;
};

// With a server and files of its own.
void TakePictures(const Look& look, const std::vector<std::string_view>& names, const std::filesystem::path& results) {
  std::string name = std::filesystem::temp_directory_path() / "vaziza-pages-XXXXXX";
  const std::filesystem::path folder = mkdtemp(name.data());
  Engine::Folders::Current().persistent = folder / "persistent";
  Engine::Folders::Current().cache = folder / "cache";
  const auto content = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content";
  Loopback::Server server;
  server.AddAccount("ada", "ada").email = "ada@vaziza.example";
  server.ServeFiles(content);
  server.KnowItems(content / "server/items");
  Loopback::Town town(server, content);
  Loopback::Relay relay(server.Port());
  Loopback::Orders orders(server, relay, &town);
  std::ofstream(folder / "environments.json") << server.Environments();
  {
    Client client(folder, look, orders);
    auto take = [&](const Page& page) {
      client.Show(page).WritePng(results / fmt::format("{}-{}.png", page.name, look.name));
    };
    auto takeWanted = [&](const std::vector<Page>& pages) {
      for (auto& page : pages) {
        if (Has(names, page.name)) take(page);
      }
    };
    takeWanted(PagesBefore());
    client.SignIn();
    takeWanted(Pages());
    for (auto type : names) {
      if (Engine::ElementClass::Find(type)) take({type, Show(type)});
    }
  }
  std::filesystem::remove_all(folder);
}

}  // namespace

}  // namespace Vaziza::UI

int main(int count, char** arguments) {
  using namespace Vaziza::UI;
  try {
    const auto look = std::ranges::find(Looks, std::string_view(count > 2 ? arguments[1] : ""), &Look::name);
    if (look == std::end(Looks)) throw Vaziza::Error("usage: pages light|dark|arabic|small|lying|large FOLDER [PAGE...]");
    std::vector<std::string_view> pages(arguments + 3, arguments + count);
    for (auto name : pages) {
      if (!Has(Names(), name) && !Vaziza::Engine::ElementClass::Find(name)) {
        throw Vaziza::Error(fmt::format("there is no page '{}'", name));
      }
    }
    if (pages.empty()) pages = Names();
    TakePictures(*look, pages, arguments[2]);
    return 0;
  } catch (const std::exception& error) {
    fmt::print(stderr, "pages: {}\n", error.what());
    return 1;
  }
}
