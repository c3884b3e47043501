#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "app/ApplicationHost.h"
#include "app/IGame.h"
#include "app/Settings.h"
#include "core/Async.h"
#include "core/signals/RoomSignals.h"
#include "engine/device/Folders.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/ui/Panel.h"
#include "engine/window/Window.h"
#include "loopback/Orders.h"
#include "loopback/Server.h"
#include "net/LoginCredentials.h"
#include "rooms/RoomAddress.h"
#include "screens/feed/UIFeed.h"
#include "screens/main/GameApplication.h"
#include "social/User.h"
#include "social/UserManager.h"
#include "social/UserProfile.h"
#include "ui/VisualTreeFactory.h"
#include "ui/commands/AppCommandScheduler.h"
#include "ui/commands/PopupCommands.h"
#include "ui/fields/UITextField.h"
#include "ui/lists/UIScrollView.h"
#include "world2d/Room.h"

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
  // From there on, one after another: names, types or style classes of elements that are tapped, or held after "hold ";
  // "=..." is typed, "\n" is Enter; "order ..." tells the server what to do.
  std::vector<std::string_view> taps{};
};

template <class Command>
std::function<void()> Schedule(Command command) {
  return [command] { ScheduleCommand(command); };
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
std::function<void()> Talk(std::string_view user) {
  return Schedule(RouteToConversationWithUser{.UserName = std::string(user)});
}
std::function<void()> Enter(std::string_view room) {
  return [room] {
    Signal::Dispatch(Signals::JoinRoomRequest{.Address = std::make_shared<RoomAddress>(RoomAddress::OfCodeName(std::string(room)))});
  };
}

// Who has no account yet sees these.
const std::vector<Page>& PagesBefore() {
  static const std::vector<Page> pages{
      {"plaza", [] {}},
      {"login", [] {}, {"_login"}},
      {"login-forgot", [] {}, {"_login", "_forgot"}},
      {"login-phone", [] {}, {"_login", "UISocialLogin"}},
      {"login-country", [] {}, {"_login", "UISocialLogin", "_countryButton"}},
  };
  return pages;
}

// Ada sees the others, who lives in the town. What can stand alone needs no line: its class will do as a name.
const std::vector<Page>& Pages() {
  const auto ownProfile = [] { ScheduleCommand(RouteToUserProfile{.User = User::Local(), .OpenProfileTab = true}); };
  const auto settings = Show("UISettings");
  const auto group = Schedule(RouteToConversation{"63b0cd00df8e3249b0a1d9b3"});
  static const std::vector<Page> pages{
      {"room", [] {}},
      {"room-info", [] {}, {"_roomInfoButton"}},
      {"room-watching", [] {}, {"_roomInfoButton", "_spectatorSection"}},
      {"room-radio", [] {}, {"_roomInfoButton", "_radio"}},
      {"room-boost", [] {}, {"_roomInfoButton", "_roomBoost"}},
      {"room-sound", [] {}, {"_roomInfoButton", "_optionsButton"}},
      {"room-leave", [] {}, {"_roomInfoButton", "_leaveButton"}},
      {"room-chat", [] {}, {"_historyButton"}},
      {"room-chat-whisper", [] {}, {"_chatInput", "=@ann_ashore he knows nothing yet"}},
      {"room-chat-people", [] {}, {"_chatInput", "=@a"}},
      {"room-chat-items", [] {}, {"_chatInput", "=who has the /item ha"}},
      {"room-chat-commands", [] {}, {"_chatInput", "=/"}},
      {"room-emotes", [] {}, {"_emotesButton"}},
      {"room-photo", [] {}, {"_cameraButton"}},
      {"room-person", Schedule(RouteToUserProfileWithUsername{"mila.1979", true})},
      {"room-person-options", Schedule(RouteToUserProfileWithUsername{"mila.1979", true}), {"_more"}},
      {"room-person-outfit", Schedule(RouteToUserProfileWithUsername{"mila.1979", true}), {"_avatar"}},
      {"report", ReportMila},
      {"block", Schedule(ConfirmBlockingUser{std::string(Mila)})},
      {"menu", Schedule(OpenHamburgerMenu())},
      {"invite", Schedule(OpenHamburgerMenu()), {"_inviteFriendsCell"}},
      {"furnishing", Schedule(EnterEditor())},
      {"furnishing-search", Schedule(EnterEditor()), {"_search"}},

      {"places", Schedule(RouteToRoomDirectory()), {"_applyButton"}},
      {"place", [] {}, {"_roomInfoButton", "_roomIcon"}},
      {"world", Schedule(RouteToWorldProfile{.WorldId = "63b0cd00517afce28daeb635"})},
      {"world-review", Schedule(RouteToWorldProfile{.WorldId = "63b0cd00517afce28daeb635"}), {"_like"}},
      {"place-own", Schedule(OpenHamburgerMenu()), {"_myRoomsCell"}},
      {"place-new", Schedule(OpenHamburgerMenu()), {"_myRoomsCell", "_newRoomButton"}},
      {"place-new-layout", Schedule(OpenHamburgerMenu()), {"_myRoomsCell", "_newRoomButton", "_layoutButton"}},
      {"place-new-category", Schedule(OpenHamburgerMenu()), {"_myRoomsCell", "_newRoomButton", "_categoryButton"}},
      {"place-new-access", Schedule(OpenHamburgerMenu()), {"_myRoomsCell", "_newRoomButton", "_accessButton"}},
      {"door-password", Enter("password")},
      {"door-private", Enter("private")},
      {"door-full", Enter("full")},
      {"door-adult", Enter("adult")},
      {"door-unavailable", Enter("unavailable")},
      {"door-outdated", Enter("outdated")},
      {"door-gone", Enter("gone")},
      {"door-rich", Enter("rich")},
      {"search", Schedule(ShowUniversalSearch())},

      {"feed", Schedule(RouteToFeed())},
      {"feed-discover", Schedule(RouteToFeed{FeedTab::Discover})},
      {"feed-announcements", Schedule(RouteToFeed()), {"_header"}},
      {"look", Schedule(RouteToFeed{FeedTab::Discover}), {"UIPostThumbnailCell"}},
      {"post-options", Schedule(RouteToFeed()), {"_more"}},
      {"post-comments", Schedule(RouteToFeed()), {"_comment"}},
      {"post-likes", Schedule(RouteToFeed()), {"_likes"}},
      {"post-share", Schedule(RouteToFeed()), {"_share"}},
      {"post-new", Schedule(RouteToCreatePost())},
      {"post-new-caption", Schedule(RouteToCreatePost()), {"_nextButton"}},
      {"post-new-text", Schedule(RouteToCreatePost()), {"_textLabel"}},
      {"post-new-emotes", Schedule(RouteToCreatePost()), {"_emoteButton"}},
      {"hashtag", Schedule(RouteToHashtag{"lookoftheday"})},

      {"inbox", Schedule(RouteToInbox())},
      {"inbox-new", Schedule(RouteToInbox()), {"_composeButton"}},
      {"inbox-new-group", Schedule(RouteToInbox()), {"_composeButton", "UIPickUserCell"}},
      {"inbox-gifts", Schedule(RouteToInbox()), {"UITabPageTitleView"}},
      {"inbox-options", Schedule(RouteToInbox()), {"_moreButton"}},
      {"inbox-choosing", Schedule(RouteToInbox()), {"_moreButton", "UIActionSheetButton"}},
      {"inbox-search", Schedule(RouteToInbox()), {"_searchInput", "=ann"}},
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
      {"profile-own", ownProfile},
      {"profile-edit", ownProfile, {"_editProfile"}},
      {"following", Schedule(RouteToFollowing())},
      {"find-friends", Schedule(RouteToFindFriends())},

      {"settings", settings},
      {"settings-account", settings, {"_accountManagementButton"}},
      {"settings-phone", settings, {"_connectedAccountsButton", "_phoneNumberCell", "_connectButton"}},
      {"settings-password", settings, {"_accountManagementButton", "_passwordButton"}},
      // These go on.
      {"call-coming", group, {"icon-close", "order call"}},
      {"call-join", group, {"_callButton"}},
      {"call", Talk("ann_ashore"), {"_callButton"}},
      {"call-options", Talk("ann_ashore"), {"_callButton", "_moreButton"}},
      {"call-invite", Talk("ann_ashore"), {"_callButton", "UIVoiceCallSheetInviteCell"}},
  };
  return pages;
}
constexpr std::string_view Classes[] = {
    "UIAccessibilitySettings", "UIActivity", "UIAppIconSettings", "UIAppearanceSettings", "UIAutoTranslateSettings",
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
    _application.Start();
    Until("the start", [] { return UIApplication::IsLoaded(); });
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
    for (auto name : page.taps) Tap(page.name, name);
    For(2);
    for (int i = 0; i < 15; ++i) Frame(true);  // pictures of people and things are drawn one after another
    auto picture = _host.Graphics().ReadPixels();
    UIApplication::Restart();  // nothing of it stays for the next one
    Frame();
    Until("the start again", [&] { return isSignedIn ? IsAtHome() : UIApplication::IsLoaded(); });
    For(1);
    return picture;
  }

 private:
  static bool IsAtHome() {
    const auto* home = UIApplication::IsLoaded() ? VirtualWorld::Room::Current() : nullptr;
    return home && home->IsLoaded() && !IGame::Instance->IsJoiningRoom();
  }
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
  void Tap(std::string_view page, std::string_view name) {
    For(1);
    if (name.starts_with('=')) {
      for (int i = 0; i < 100 && !UITextField::FocusedTextField(); ++i) Frame(true);  // some take the focus themselves
      Engine::InputQueue::Current().Press(Engine::Key('a'), {.control = true});
      const bool isSent = name.ends_with('\n');
      Engine::InputQueue::Current().Push(Engine::TextInput{std::string(name.substr(1, name.size() - 1 - isSent))});
      For(0.2);
      if (isSent) Engine::InputQueue::Current().Press(Engine::Key::Enter);
      return For(1);
    }
    constexpr std::string_view order = "order ", hold = "hold ";
    if (name.starts_with(order)) return _orders.Obey(std::string(name.substr(order.size())));
    const bool isHeld = name.starts_with(hold);
    if (isHeld) name.remove_prefix(hold.size());
    Ref<Engine::VisualElement> element;
    for (double end = Clock::Current().Seconds() + 5; !element && Clock::Current().Seconds() < end; Frame()) {
      element = InFront(UIApplication::Root(), name);
    }
    if (!element) return fmt::print(stderr, "pages: {} has no {} to tap\n", page, name);
    const auto& screen = UIApplication::Root()->WorldBound();
    auto* list = element->GetFirstAncestor<UIScrollView>();
    if (list && !screen.Contains(element->WorldBound().Center())) list->ScrollTo(*element);
    For(0.5);
    const auto point = element->WorldBound().Center();
    const Engine::DisplayPoint at{point.x, static_cast<float>(_host.Window().Now().size.y) - point.y};
    Engine::InputQueue::Current().FingerDown(0, at);  // within a frame, or it might become a long press
    if (isHeld) For(1);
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
  server.AddAccount("ada", "ada");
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
