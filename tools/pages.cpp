/*
 * Lists the pages of the app that can be opened by name, each with a function that opens it and,
 * where that isn't enough, a row of steps that lead on from there. One table serves people without
 * an account, another those who have one, and a third list holds bare class names. Each table is
 * built on the first call and the same one is handed out afterwards. Building it only prepares the
 * openers: the body of a lambda runs when somebody calls it, so whatever must be fresh at that
 * moment is made inside the body.
 */
#include "app/UIApplication.h"
#include "commands/Account.h"
#include "commands/Events.h"
#include "commands/Items.h"
#include "commands/Main.h"
#include "commands/People.h"
#include "commands/Places.h"
#include "commands/PopupCommands.h"
#include "commands/Shop.h"
#include "core/Async.h"
#include "core/signals/NotificationSignals.h"
#include "core/signals/RoomSignals.h"
#include "core/signals/VoiceSignals.h"
#include "device/Screen.h"
#include "items/ItemInfoConfiguration.h"
#include "net/NetworkExceptions.h"
#include "rooms/JoinErrors.h"
#include "rooms/RoomAddress.h"
#include "rooms/RoomInfo.h"
#include "rooms/RoomManager.h"
#include "screens/feed/UIFeed.h"
#include "screens/feed/posts/PostActions.h"
#include "screens/items/UIItemPreview.h"
#include "screens/gacha/grab/UIUserGrabEditors.h"
#include "screens/market/UIMarketplaceListItemPrice.h"
#include "screens/places/room/UIRoomSettings.h"
#include "screens/start/PlazaManager.h"
#include "screens/start/UIPlazaRegistrationQuestions.h"
#include "shop/CashShopPage.h"
#include "social/User.h"
#include "social/feed/Post.h"
#include "tools/PageOpeners.h"
#include "tools/Pages.h"
#include "ui/pages/UINavigationController.h"
#include "ui/rewards/RewardItem.h"
#include "world2d/Room2D.h"

namespace Vaziza::UI::Tools {

// Who has no account yet sees these.
const std::vector<Page>& PagesBefore() {
  // Steps run on from one another. "plaza-display-name" is PickSomebody, then
  // "_confirmAvatarButton", "_nextButton", "_nextButton" and "type Juno"; "plaza-style" repeats
  // these four and adds a "_nextButton", and "plaza-birthday" adds "_anythingButton" to that. A
  // step put in or taken out early in the registration must therefore change in all the entries
  // that pass through it. "plaza-name-taken" leaves the path after "plaza-name" by typing ada. In
  // "plaza-invited" the referral code is set before Restart(), so that it's there when the app
  // begins again.
  static const std::vector<Page> pages{
      {"plaza", [] {}},
      {"plaza-picked", PickSomebody},
      {"plaza-closet", PickSomebody, {"_confirmAvatarButton"}},
      {"plaza-name", PickSomebody, {"_confirmAvatarButton", "_nextButton"}},
      {"plaza-name-taken", PickSomebody, {"_confirmAvatarButton", "_nextButton", "type ada"}},
      {"plaza-display-name", PickSomebody, {"_confirmAvatarButton", "_nextButton", "_nextButton", "type Juno"}},
      {"plaza-style", PickSomebody, {"_confirmAvatarButton", "_nextButton", "_nextButton", "type Juno", "_nextButton"}},
      {"plaza-birthday", PickSomebody, {"_confirmAvatarButton", "_nextButton", "_nextButton", "type Juno", "_nextButton", "_anythingButton"}},
      {"plaza-room", [] {
         // Goes straight to the room step instead of walking there through the earlier ones. The
         // flow is a new RegistrationFlow, so nothing picked in another entry comes along. The
         // navigation controller is looked up only when the page is opened, since the table may be
         // built before there is a screen to ask.
         Screen::Root()->Q<UINavigationController>()->Push(UIPlazaRegistrationRoom::Instantiate(RegistrationFlow()));
       }},
      {"login", [] {}, {"_login"}},
      {"login-forgot", [] {}, {"_login", "_forgot"}},
      {"login-phone", [] {}, {"_login", "UISocialLogin"}},
      {"login-country", [] {}, {"_login", "UISocialLogin", "_countryButton"}},
      {"login-code", [] {}, {"_login", "UISocialLogin", "type 2025550142", "_nextButton"}},
      {"plaza-invited", [] { Module::Get<PlazaManager>().ReferralCode = "mila.1979"; UIApplication::Restart(); }},
  };
  // The vector is static, so the reference stays good after the return; that of a plain local
  // would dangle. A vector filled from braces copies its elements, so an opener has to be
  // copyable: a lambda that captures something move-only, such as a unique_ptr, can't be put into
  // the table.
  return pages;
}

// Ada sees the others, who lives in the town. What can stand alone needs no line: its class will do as a name.
const std::vector<Page>& Pages() {
  // Asks for the local user each time the page is opened. Had the command been given to Schedule()
  // ready-made, as in many entries below, it would keep the user from when the table was built.
  // "profile-own-new" calls this after ForgetPassword() and captures it by value, because the
  // table outlives this call's locals and a reference to one of them would dangle. Any other entry
  // that uses a local within a lambda of its own must do the same.
  const auto ownProfile = [] { ScheduleCommand(RouteToUserProfile{.User = User::Local(), .OpenProfileTab = true}); };
  // One opener for nearly all the settings entries, which differ only in their steps.
  // "settings-pin" goes through "_accountManagementButton", "_safetyLockButton" and
  // "UISwitchToggle"; "settings-pin-set" takes the same three and then types the same six digits
  // twice, once to choose them and once to repeat them. "settings-pin-asked" does without this
  // opener: it reports a PinAuthException, so the question comes up the way an error would bring
  // it. "settings-delete-begin" is the only entry whose typed text ends in a line break.
  const auto settings = Show("UISettings");
  // This conversation is named by its id, while Talk() in the entries below takes a user name. The
  // group entries share it, and so do two of the calls at the end: "call-coming" first uses
  // "icon-close" and then orders the call, whereas "call-join" stays in the conversation and uses
  // its "_callButton". If the id changes, all of these change with it here.
  const auto group = Schedule(RouteToConversation{"63b0cd00df8e3249b0a1d9b3"});
  // Instantiates the form inside the lambda, so each opening gets a new one and nothing filled in
  // earlier is left over. "place-new-visitors" stays in the form; the other entries that use this
  // begin with "_saveButton", which takes them on to what follows the form. Those that go on to
  // "UIRoomInfoPlayerCell" have "order come" before "_roomInfoButton", because a new room needs a
  // visitor before there is one to pick from the list.
  const auto newRoom = [] { ScheduleCommand(UICreateRoom::Instantiate()->OpenCommand()); };
  using Notice = UITrustAndSafetyPopup::Config;
  using StoryPhonePage = RouteToSeasonPhone::StoryPhonePage;
  // An entry is a name, an opener and, if need be, steps in the order in which they are taken. A
  // step names an element or a style class, or starts with a word such as type, hold, order or
  // wait. Later entries often build on earlier ones: "place-banned" starts with the six steps of
  // "host-ban", since somebody has to be banned before the list has anyone in it, and then goes
  // back through the menu to the room's settings. When a shared path changes, look for the other
  // entries that contain it.
  static const std::vector<Page> pages{
      {"room", [] {}},
      {"room-info", [] {}, {"_roomInfoButton"}},
      {"room-watching", [] {}, {"_roomInfoButton", "_spectatorSection"}},
      {"room-translate", Schedule(RouteToAutoTranslationSettings())},
      {"room-voice-hint", [] { Signal::Dispatch(Signals::ProximityVoiceSpeakersCountUpdated{2}); }},
      {"room-spectating", [] { User::Local()->UpdateRoles(true, false); }},
      {"room-joining", EnterSlowly},
      {"room-not-joined", [] { Module::Get<ICurrentRoom>().UnloadRoom(false); }},
      {"room-boost", [] {}, {"_roomInfoButton", "_roomBoost"}},
      {"room-sound", [] {}, {"_roomInfoButton", "_optionsButton"}},
      {"room-leave", [] {}, {"_roomInfoButton", "_leaveButton"}},
      {"room-chat", [] {}, {"_historyButton"}},
      {"room-chat-whisper", [] {}, {"_chatInput", "type @ann_ashore he knows nothing yet"}},
      {"room-chat-people", [] {}, {"_chatInput", "type @a"}},
      {"room-chat-items", [] {}, {"_chatInput", "type who has the /item ha"}},
      {"room-chat-commands", [] {}, {"_chatInput", "type /"}},
      {"room-emotes", [] {}, {"_emotesButton"}},
      {"room-photo", [] {}, {"_cameraButton", "wait", "wait", "wait"}},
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
      {"crew", Schedule(OpenHamburgerMenu()), {"_crewCell"}},
      {"crew-members", Schedule(OpenHamburgerMenu()), {"_crewCell", "_memberCountLabel"}},
      {"crew-pending", Schedule(OpenHamburgerMenu()), {"_crewCell", "_pendingApprovalContainer"}},
      {"crew-invite", Schedule(OpenHamburgerMenu()), {"_crewCell", "_pendingApprovalContainer", "_createInvite"}},
      {"crew-events", Schedule(OpenHamburgerMenu()), {"_crewCell", "_crewEventsButton"}},
      {"crew-event", Schedule(OpenHamburgerMenu()), {"_crewCell", "_crewEventsButton", "UICrewEventPerformanceCell"}},
      {"crew-more", Schedule(OpenHamburgerMenu()), {"_crewCell", "_moreButton"}},
      {"crew-other", Schedule(RouteToCrewProfileWithId{"63b0cd001a22b48a32ec1198"})},
      {"crews", Schedule(RouteToJoinCrew())},
      {"crew-new", Schedule(RouteToJoinCrew()), {"_createButton"}},
      {"crew-new-flag", Schedule(RouteToJoinCrew()), {"_createButton", "_editLogoButton"}},
      {"event-how", KnowEvents(false), {"order event style", "order open vaziza://event-info"}},
      {"event", KnowEvents(), {"order event style", "order open vaziza://event-info"}},
      {"event-boost", KnowEvents(), {"order event style", "order open vaziza://event-info", "_tab1"}},
      {"event-shop", KnowEvents(), {"order event style", "order open vaziza://event-info", "_tab2"}},
      {"event-ranks", KnowEvents(), {"order event style", "order open vaziza://event-info", "UIEventRank", "event-tier"}},
      {"event-rewards", KnowEvents(), {"order event style", "order open vaziza://event-info", "UIEventProgressReward"}},
      {"event-reward", KnowEvents(), {"order event style", "order open vaziza://event-info", "UIEventProgressReward", "_rewardImage"}},
      {"event-bag", KnowEvents(), {"order event donate", "order open vaziza://backpack"}},
      {"event-prank", EnterEvent("housewarming"), {"order event prank", "UIBubbleIndicator", "wait"}},
      {"event-prank-done", EnterEvent("housewarming"), {"order event prank", "UIBubbleIndicator", "UIEventItemCell"}},
      {"event-energy", EnterEvent("housewarming"), {"order event prank", "UIBubbleIndicator", "UIEventEnergy"}},
      {"event-donate", EnterEvent("saturday-kitchen"), {"order event donate", "UIDonateIndicator", "wait"}},
      {"event-vote", EnterEvent("arcade-midnight"), {"order event style", "order open vaziza://style-challenge-judge?judge=63b0cd001b8cdcf7976c7eb1"}},
      {"event-vote-turn", EnterEvent("arcade-midnight"),
       {"order event style", "order open vaziza://style-challenge-judge?judge=63b0cd001b8cdcf7976c7eb1", "_letsGoButton"}},
      {"event-vote-done", EnterEvent("arcade-midnight"),
       {"order event style", "order open vaziza://style-challenge-judge?judge=63b0cd001b8cdcf7976c7eb1", "_letsGoButton", "_rightButton"}},
      {"event-prize", WinPrize},
      {"event-over", EnterEvent("housewarming"),
       {"order event prank", "UIBubbleIndicator", "UIEventItemCell", "_resultTitle", "order event"}},
      {"piece", ShowPiece},
      {"reward", ShowReward},
      {"reward-box", WithItem("box-lunch", [](auto box) { ScheduleCommand(OpenRewardPopup{.Rewards = {box}}); })},
      {"furnishing", Schedule(EnterEditor())},
      {"furnishing-search", Schedule(EnterEditor()), {"_search"}},
      {"furnishing-walls", Schedule(EnterEditor()), {"icon-bricks"}},

      {"places", Schedule(RouteToRoomDirectory()), {"_applyButton"}},
      {"place", [] {}, {"_roomInfoButton", "_roomIcon"}},
      {"world", Schedule(RouteToWorldProfile{.WorldId = "63b0cd00517afce28daeb635"})},
      {"world-page", Schedule(RouteToWorldProfile{.WorldId = "harbour"})},
      {"world-harbour", Schedule(RouteToWorldProfile{.WorldId = "harbour"}), {"_enterWorld"}},
      {"world-roofs", Schedule(RouteToWorldProfile{.WorldId = "roofs"}), {"_enterWorld"}},
      {"world-review", Schedule(RouteToRateWorldCallToAction{.WorldId = "harbour"}), {"_like"}},
      {"place-own", Schedule(OpenHamburgerMenu()), {"_myRoomsCell"}},
      {"place-new", Schedule(OpenHamburgerMenu()), {"_myRoomsCell", "_newRoomButton"}},
      {"place-new-layout", Schedule(OpenHamburgerMenu()), {"_myRoomsCell", "_newRoomButton", "_layoutButton"}},
      {"place-new-category", Schedule(OpenHamburgerMenu()), {"_myRoomsCell", "_newRoomButton", "_categoryButton"}},
      {"place-new-access", Schedule(OpenHamburgerMenu()), {"_myRoomsCell", "_newRoomButton", "_accessButton"}},
      {"place-new-visitors", newRoom, {"_maxVisitorsButton"}},
      {"place-settings", newRoom, {"_saveButton", "_roomInfoButton", "_roomIcon", "_editButton"}},
      {"place-moderators", newRoom, {"_saveButton", "_roomInfoButton", "_roomIcon", "_editButton", "_moderatorsButton"}},
      {"place-banned", newRoom, {"_saveButton", "order come", "_roomInfoButton", "UIRoomInfoPlayerCell", "_more", "icon-remove",
                                 "icon-lock", "_close", "UIHamburgerButton", "_myRoomsCell", "hold UILocationCell", "icon-info",
                                 "_editButton", "_bannedButton"}},
      {"world-reviews", Schedule(RouteToWorldProfile{.WorldId = "63b0cd00ff66f192a2ebe948"}), {"_seeAllReviews"}},
      {"teleport", ChooseOwnRoom},
      {"teleport-to", [] {
         // The room is put together by hand here, unlike in "teleport" above, where ChooseOwnRoom
         // does the work. Only the id and the name are set, and the other fields keep whatever a
         // new RoomInfo starts with. If the teleporter page comes to show more of a room, the
         // values for it have to be filled in here.
         RoomInfo room;
         room.Id = "63b0cd00592ce9fee38ae8c9";
         // Written out next to the id and not looked up from it. Nothing here ties the two
         // together, so whoever points the id at another room has to change the name as well.
         room.Name = "Arcade at Midnight";
         ChooseTeleporter(room);
       }},

      // What one can do in a room of one's own
      {"host", newRoom, {"_saveButton", "order come", "_roomInfoButton"}},
      {"host-radio", newRoom, {"_saveButton", "_roomInfoButton", "_radio"}},
      {"host-radio-address", newRoom, {"_saveButton", "_roomInfoButton", "_radio", "_urlButton"}},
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
      {"search-rooms", Schedule(ShowUniversalSearch()), {"_tab1", "type mila"}},
      {"search-hashtags", Schedule(ShowUniversalSearch()), {"_tab2", "type left"}},
      {"search-items", Schedule(ShowUniversalSearch()), {"_tab3"}},
      {"search-worlds", Schedule(ShowUniversalSearch()), {"_tab4"}},
      {"search-nothing", Schedule(ShowUniversalSearch()), {"_tab1", "type xyzzy sofa"}},

      {"feed", Schedule(RouteToFeed())},
      {"feed-discover", Schedule(RouteToFeed{FeedTab::Discover})},
      {"feed-pictures", FeedAt("UIPageIndicator")},
      {"feed-video", FeedAt("UIMuteVideosButton")},
      {"feed-review", FeedAt("UIWorldReviewPostCell")},
      {"feed-follow", FeedAt("UIFollowPostCell")},
      {"feed-announcements", Schedule(RouteToFeed()), {"_header"}},
      {"look", Schedule(RouteToFeed{FeedTab::Discover}), {"UIPostThumbnailCell"}},
      {"look-not-interested", WithLook([](auto look) {
         // WithLook() hands over the look when the page is opened, as its id isn't known while the
         // table is built. Two things happen in order: the post is opened first, and what asks
         // about it comes after, on top of it. "look-comments" below opens the post in the same
         // way but needs no second part, because a step can press its button.
         ScheduleCommand(RouteToPost{look->Id});
         // ScheduleCommand() leaves no result to wait for here, so the rest goes into a coroutine
         // of its own and the opener returns at once instead of holding up the app. The look is
         // captured by value: by the time the delay is over the opener has returned, and a
         // reference to its parameter would point at nothing.
         Async::Run([look]() -> Task<> {
           // The length is fixed and isn't tied to the post's arrival. If opening a post comes to
           // take longer, this number has to grow with it, or the next call comes before the post.
           co_await Async::Delay(1000);  // until it is there
           // Called directly and not reached by steps, which is why the look itself is needed here
           // and not just its id. IsOverStage is set because a post has been opened beneath it;
           // the other options keep their defaults.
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
      {"post-new-cover", Schedule(RouteToCreatePost()), {"_nextButton", "wait", "wait", "wait", "_editCoverLabel"}},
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
      {"inbox-requests-edit", Schedule(RouteToInbox()), {"UIMessageRequestsCell", "_editButton", "_selectAll"}},
      {"inbox-request", Talk("noor.one.colour")},
      {"conversation", Talk("ann_ashore")},
      {"conversation-drawer", Talk("ann_ashore"), {"_drawerButton"}},
      {"conversation-info", Talk("ann_ashore"), {"_infoButton"}},
      {"conversation-gifs", Talk("ann_ashore"), {"_drawerButton", "_gif"}},
      {"conversation-emojis", Talk("ann_ashore"), {"hold message-cell--own", "icon-add"}},
      {"conversation-message", Talk("ann_ashore"), {"hold message-cell--own"}},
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

      {"profile", Visit("mila.1979")},
      {"profile-options", Visit("mila.1979"), {"_more"}},
      {"profile-followers", Visit("mila.1979"), {"_followersStat"}},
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
      {"profile-tab", [] {}, {"_self"}},
      {"profile-own", ownProfile},
      {"profile-own-new", [ownProfile] { ForgetPassword(); ownProfile(); }},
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

      {"closet", Schedule(OpenCloset())},
      {"closet-tops", Schedule(OpenCloset{.PageId = "tops"})},
      {"closet-hair", Schedule(OpenCloset{.PageId = "hair-front"})},
      {"closet-skin", Schedule(OpenCloset{.PageId = "skin"})},
      {"closet-filters", Schedule(OpenCloset()), {"_filterButton"}},
      {"closet-layers", Schedule(OpenCloset()), {"_layersButton"}},
      {"closet-height", Schedule(OpenCloset()), {"_bodyButton"}},
      {"closet-looks", Schedule(OpenCloset()), {"_outfitsButton"}},
      {"closet-sets", Schedule(OpenCloset()), {"_outfitsButton", "_setsTab"}},
      {"closet-set", Schedule(OpenCloset()), {"_outfitsButton", "_setsTab", "UIItemCardRecyclable"}},
      {"closet-worn", Schedule(OpenCloset{.PageId = "tops"}), {"UIItemCell"}},
      {"closet-leave", Schedule(OpenCloset{.PageId = "tops"}), {"UIItemCell", "_backButton"}},
      {"closet-pets", Schedule(OpenCloset{.PageId = "pets"})},
      {"closet-pet", Schedule(OpenCloset{.PageId = "pets"}), {"UIPetCell", "_editPetLookButton"}},
      {"closet-ootd", Schedule(OpenClosetForOOTD())},
      {"closet-collections", Schedule(OpenCloset()), {"_collectionsButton"}},
      {"my-items", Schedule(OpenMyItems())},
      {"my-items-misc", Schedule(OpenMyItems()), {"_tab1"}},
      {"my-items-organise", Schedule(OpenMyItems()), {"_organiseButton", "UIItemCardRecyclable"}},
      {"my-items-recycle", Schedule(OpenMyItems()), {"_recycleButton"}},
      {"recycling", RecycleClothes},
      {"hatch", HatchSomebody, {"button-primary", "UIHatchIntro"}},
      {"hatched", HatchSomebody, {"button-primary", "UIHatchIntro", "UIHatchIntro", "UIHatchIntro"}},
      {"pet-name", HatchSomebody, {"button-primary", "UIHatchIntro", "UIHatchIntro", "UIHatchIntro", "_nextButton"}},
      {"my-items-collections", Schedule(OpenMyItems()), {"_collectionsButton"}},
      {"my-items-collection", Schedule(OpenMyItems()), {"_collectionsButton", "inventory-collection-cell--favourites"}},
      {"my-items-new-collection", Schedule(OpenMyItems()), {"_collectionsButton", "inventory-collection-cell--add"}},
      {"my-items-add-to-collection", Schedule(OpenMyItems()), {"_organiseButton", "UIItemCardRecyclable", "_addToCollection"}},
      {"pick-for-trade", Schedule(OpenItemPicker{MyItemsMode::TradePicker, "1"})},
      {"pick-for-grab", Schedule(OpenItemPicker{MyItemsMode::UserGrabMultipleSelectPicker, "1"}), {"UIItemCardRecyclable"}},
      {"item", ShowItem("hat-crown")},
      {"item-menu", ShowItem("hat-crown"), {"_moreButton"}},
      {"item-own", ShowItem("clock", [](auto& about) { about.Mode = ItemInfoMode::Browse; })},
      {"item-shop", ShowItem("dress-sari", [](auto& about) { about = ItemInfoConfiguration::ForShop(about.Item); })},
      {"item-trade", ShowItem("clock", [](auto& about) {
         // The function gets the configuration by reference and changes it before the item is
         // shown; with a plain auto parameter it would change a copy and the page would look like
         // that of "item". The entries use this in three ways: "item-own" sets only the mode,
         // "item-shop" replaces the whole configuration with one made by ForShop() from the item
         // already in it, and this one sets the mode together with the details that belong to it.
         about.Mode = ItemInfoMode::TradePicker;
         // Mode and Details go in pairs: the trade picker is given a TradeInfo and the showcase
         // below a ShowcaseInfo. Whoever changes one of them here should change the other too, as
         // nothing in these lines checks that they match.
         about.Details = ItemInfoConfiguration::TradeInfo{"", 0};
       })},
      {"item-showcase", ShowItem("piano", [](auto& about) {
         // Same pattern as "item-trade", with another pair of mode and details. "item-own" shows
         // that a mode can also come without details, so a new entry needs them only if its mode
         // has some.
         about.Mode = ItemInfoMode::Showcase;
         // The local user is asked for inside the function, so the showcase belongs to whoever is
         // signed in when the page is opened, not to who was there when the table was built.
         // ownProfile at the top does it for the same reason.
         about.Details = ItemInfoConfiguration::ShowcaseInfo{User::Local()};
       })},
      {"item-pet", ShowItem("dragon")},
      {"item-preview", WithItem("hat-crown", [](auto item) { OpenItemPreview(item); })},
      {"market", Schedule(OpenMarketplace())},
      {"market-all", Schedule(OpenMarketplace{OpenMarketplace::MarketplacePage::AllListings})},
      {"market-mine", Schedule(OpenMarketplace{OpenMarketplace::MarketplacePage::MyListings})},
      {"market-item", Schedule(RouteToMarketplaceItem{"piano", GameItemType::Furniture})},
      {"market-price", WithItem("clock", [](auto item) { UIMarketplaceListItemPrice::Open(item); })},
      {"trade", Talk("ann_ashore"), {"_drawerButton", "_trade"}},
      {"trade-began", Talk("ann_ashore"), {"_drawerButton", "_trade", "_startATradeButton"}},
      {"trade-waits", Talk("mei_five_am"), {"_drawerButton", "_trade"}},
      {"gift-picker", Schedule(RouteToGiftPicker{std::string(Mila)})},
      {"gift-preview", Schedule(RouteToGiftPicker{std::string(Mila)}), {"UIItemCardRecyclable"}},
      {"gift-send", WithItem("gift-ribbon", [](auto box) { ScheduleCommand(OpenSendGift{std::string(Mila), box}); })},
      {"gift-exchange", WithItem("hat-crown", [](auto item) {
         // The braces nest from the command to a list with a single pair, whose key is "a" and
         // whose value is a list of two items. Both come from the one crown that WithItem() found:
         // first as an amount of 3, then just as it was found. So the page has a stack and a plain
         // item side by side under one key. A second pair next to the first would add another key
         // to the exchange.
         ScheduleCommand(OpenGiftExchange{{{"a", {item->WithAmount(3), item}}}});
       })},

      {"settings", settings},
      {"settings-end", settings, {"_version"}},
      {"settings-account", settings, {"_accountManagementButton"}},
      {"settings-phone", settings, {"_connectedAccountsButton", "_phoneNumberCell", "_connectButton"}},
      {"settings-phone-taken", settings,
       {"_connectedAccountsButton", "_phoneNumberCell", "_connectButton", "type 2025550111", "UISwitchToggle", "_nextButton",
        "type 123456"}},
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

      {"shop", Schedule(RouteToShop())},
      {"shop-clothes", Schedule(RouteToShop()), {"_collections"}},
      {"shop-clothes-tab", Schedule(RouteToShop()), {"_collections", "_tab1"}},
      {"shop-grabs", Schedule(RouteToGrabs())},
      {"shop-collection", Schedule(RouteToItemCollection{"midnight-ball"})},
      {"shop-collection-limited", Schedule(RouteToItemCollection{"lemonade-beach"})},
      {"shop-free", Schedule(RouteToShop()), {"_leftBox"}},
      {"luck-gacha", Schedule(OpenGachaPopup{"tiger-library"})},
      {"luck-gacha-films", Schedule(OpenGachaPopup{"coffee-grounds"})},
      {"luck-gacha-later", Schedule(OpenGachaPopup{"moon-dust"})},
      {"luck-odds", Schedule(OpenGachaPopup{"tiger-library"}), {"_infoButton"}},
      {"luck-odds-swap", Schedule(OpenGachaPopup{"tiger-library"}), {"_infoButton", "_tab1"}},
      {"luck-box", Schedule(OpenGachaPopup{"cloakroom"}), {"_button"}},
      {"luck-won", Schedule(OpenGachaPopup{"cloakroom"}), {"_button", "_drawAnimation", "wait", "_drawAnimation", "wait"}},
      {"luck-swap", WithMachine("tiger-library", SwapRewards), {"_selectAll"}},
      {"luck-blindbox", Schedule(OpenGachaPopup{"lost-trunk"}), {"wait"}},
      {"luck-blindbox-rewards", Schedule(OpenGachaPopup{"lost-trunk"}), {"_rewards"}},
      {"luck-container", ShowItem("egg-cat", [](auto& about) { about.Mode = ItemInfoMode::Browse; })},
      {"luck-wish", WithMachine("lost-trunk", MakeWish)},
      {"luck-blindbox-info", WithMachine("lost-trunk", ShowBoxInfo)},
      {"luck-blindbox-open", WithMachine("lost-trunk", OpenBlindBox)},
      {"luck-cards", WithMachine("lost-trunk", OpenBlindBox), {"_openBoxSwipePanel", "wait"}},
      {"luck-cards-turned", WithMachine("lost-trunk", OpenBlindBox), {"_openBoxSwipePanel", "wait", "_sceneRenderImage", "wait"}},
      {"luck-cards-bonus", WithMachine("lost-trunk", ShowBonusCards)},
      {"luck-secret", WithMachine("lost-trunk", ShowSpecialCards), {"_sceneRenderImage", "wait"}},
      {"luck-secret-known", WithMachine("lost-trunk", ShowSpecialCards),
       {"_sceneRenderImage", "wait", "_sceneRenderImage", "wait", "wait", "wait"}},
      {"luck-wished", WithMachine("lost-trunk", ShowSpecialCards),
       {"_sceneRenderImage", "wait", "_sceneRenderImage", "wait", "wait", "wait", "_continueButton", "wait", "_sceneRenderImage", "wait"}},
      {"luck-bonus", WithMachine("tiger-library", ShowBonusBox), {"_drawAnimation", "_drawAnimation", "wait"}},
      {"luck-swap-one", WithMachine("tiger-library", ShowSwappableBox), {"_drawAnimation", "_drawAnimation", "wait", "_swapItemsButton"}},
      {"luck-swap-one-done", WithMachine("tiger-library", ShowSwappableBox),
       {"_drawAnimation", "_drawAnimation", "wait", "_swapItemsButton", "hold _swap", "wait", "wait", "_tap", "wait"}},
      {"grab", DrawFromTheo},
      {"grab-fill", FillMachine},
      {"grab-name", FillMachine, {"_grabNameElement"}},
      {"grab-price", FillMachine, {"_grabPriceElement"}},
      {"grab-filled", FillMachine, {"_itemsSectionTitleLabel", "UIUserGrabPlusCell", "_tab1", "UIItemCardRecyclable", "_addButton"}},
      {"grab-history", FillMachine,
       {"_itemsSectionTitleLabel", "UIUserGrabPlusCell", "_tab1", "UIItemCardRecyclable", "_addButton", "_enableButton",
        "order spin", "_spinHistoryButton"}},
      {"grab-odds", [] {
         // Opens the editor by itself, without going through FillMachine as the entries around it
         // do, so the odds have to be given here. They add up to a whole: 5 + 25 + 70 = 100. Keep
         // that sum when changing one of them or adding a rarity; Legendary at 10, for instance,
         // means taking 5 from another. The second argument is called with the outcome and drops
         // it, so whatever is set on this page changes no machine.
         UIUserGrabSetOdds::Open({{ItemRarity::Legendary, 5}, {ItemRarity::Rare, 25}, {ItemRarity::Common, 70}}, [](auto) {});
       }},
      {"shop-saved", Schedule(RouteToSavedItems())},
      {"shop-saved-looks", Schedule(RouteToSavedItems{RouteToSavedItems::SavedTab::Looks})},
      {"cash", Schedule(RouteToCashShop{CashShopPage::Sales})},
      {"cash-sale", Schedule(RouteToSale{"beach-day"})},
      {"cash-pack", Schedule(RouteToCashShop{CashShopPage::Gold}), {"_info"}},
      {"cash-card", Schedule(RouteToCashShop{CashShopPage::PaymentCard}), {"_infoIcon"}},
      {"cash-vault", Schedule(RouteToCashShop{CashShopPage::Vault})},
      {"cash-vault-redeem", Schedule(RouteToCashShop{CashShopPage::Vault}), {"_tab1"}},
      {"cash-plus", Schedule(RouteToPremiumOverview())},
      {"cash-plans", Schedule(RouteToPremiumOverview()), {"_seePlansButton"}},
      {"cash-wheel", Schedule(RouteToCashShop{CashShopPage::DailyRewards}), {"_spinButton"}},
      {"season", Schedule(RouteToSeasonPhone{StoryPhonePage::Apps})},
      {"season-info", Schedule(RouteToSeasonPhone{StoryPhonePage::Apps}), {"_infoButton"}},
      {"season-requests", Schedule(RouteToSeasonPhone{StoryPhonePage::Apps}), {"_requestsApp"}},
      {"season-pass", Schedule(RouteToSeasonPhone{StoryPhonePage::Rewards})},
      {"season-tier", Schedule(RouteToSeasonPhone{StoryPhonePage::Rewards}), {"_premiumReward"}},
      {"season-buy-tiers", OpenTiers},
      {"season-premium", Schedule(RouteToSeasonPhone{StoryPhonePage::Rewards}), {"_activateContainer"}},
      {"season-premium-contents", Schedule(RouteToSeasonPhone{StoryPhonePage::Rewards}), {"_activateContainer", "_seeAllButton"}},
      {"season-in-cash-shop", Schedule(RouteToCashShop{CashShopPage::Gold}), {"season-premium-pass__head"}},
      {"season-call", [] {}, {"order phone on", "season-hud-container__phone"}},
      {"season-introduction", IntroducePhone},
      {"season-introduction-requests", IntroducePhone, {"season-hud-container__phone", "season-apps__app-requests"}},
      {"missions", Schedule(RouteToActiveMission{"who-to-become-1"})},
      {"missions-outfits", Schedule(RouteToActiveMission{"who-to-become-1"}), {"_outfitsButton"}},
      {"missions-reveal", RevealOutfits},
      {"missions-select", RevealOutfits, {"_revealButton", "UIMissionsTrackCell"}},
      {"missions-confirm", RevealOutfits, {"_revealButton", "UIMissionsTrackCell", "_selectButton"}},
      {"tip", Schedule(RouteToUserProfileWithUsername{"mila.1979", true}), {"_reactionsTip"}},
      {"tip-message", Schedule(RouteToUserProfileWithUsername{"mila.1979", true}), {"_reactionsTip", "_messageContainer"}},
      {"tip-jar", Schedule(RouteToTipJar{"jar", "63b0cd00ff66f192a2ebe948"})},

      // These go on.
      {"call-coming", group, {"icon-close", "order call"}},
      {"call-join", group, {"_callButton"}},
      {"call", Schedule(RouteToConversationWithUser{.UserName = "ann_ashore"}), {"_callButton"}},
      {"call-options", Schedule(RouteToConversationWithUser{.UserName = "ann_ashore"}), {"_callButton", "_moreButton"}},
      {"call-invite", Schedule(RouteToConversationWithUser{.UserName = "ann_ashore"}),
       {"_callButton", "UIVoiceCallSheetInviteCell"}},
  };
  // Only the table is static. ownProfile, settings, group and newRoom are made again on each call,
  // but the table holds copies of those from the first call, and later ones are thrown away. The
  // same goes for the arguments of the entries: a command passed to Schedule() is made once, when
  // the table is built, and serves each opening of its page. So a value that may change while the
  // program runs doesn't belong among those arguments; it belongs in the body of a lambda, which
  // is run anew each time.
  return pages;
}

// These classes need neither an opener of their own nor steps, so the name is all there is to
// keep. A page that wants data, a particular user or something pressed first can't be listed here
// and gets an entry in Pages() instead. The span only points at the names and doesn't own them;
// the array behind it lasts as long as the program, so callers may keep the span.
std::span<const std::string_view> PageClasses() {
  // Has to be static, as the span that is returned would otherwise point into an array that is
  // gone. The names are string literals, which also last for the whole run, so the views in the
  // array stay good. The array takes its size from the list, and a new class is added by writing
  // its name, with no count to keep up.
  static constexpr std::string_view Classes[] = {
      "UIAccessibilitySettings", "UIActivity", "UIAppIconSettings", "UIAppearanceSettings",
      "UIBlockedUserList", "UIConnectedAccounts", "UIContactsFindMe", "UIContactsSync", "UIDeleteAccountSettings",
      "UIEmailSettings", "UIFollowRequest", "UIFollowSuggestions", "UIGifts", "UIGrabSettings", "UIHomeSpawnSettings",
      "UILanguageSettings", "UIManageSubscription", "UINotificationSettings",
      "UIPerformanceSettings", "UIPrivacySettings", "UIProfileRegistration", "UIRedeemPromoCode", "UIRoomSubscriptions",
      "UISafetyLockSettings", "UISmsNotificationsSettings", "UISoundSettings", "UIUsernameChange", "UIWorldDirectory"};
  // The array turns into a span by itself and its length goes along, so a caller gets exactly the
  // names written above.
  return Classes;
}

}  // namespace Vaziza::UI::Tools
