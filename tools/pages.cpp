#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "app/ApplicationHost.h"
#include "app/IGame.h"
#include "app/Settings.h"
#include "engine/device/Folders.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/window/Window.h"
#include "loopback/Server.h"
#include "loopback/Town.h"
#include "net/LoginCredentials.h"
#include "screens/main/GameApplication.h"
#include "social/User.h"
#include "ui/VisualTreeFactory.h"
#include "ui/commands/AppCommandScheduler.h"
#include "ui/commands/PopupCommands.h"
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
};

template <class Command>
std::function<void()> Schedule(Command command) {
  return [command] { ScheduleCommand(command); };
}

// Ada sees them, who lives in the town. What can stand alone needs no line here: its class will do as a name.
const std::vector<Page>& Pages() {
  static const std::vector<Page> pages{
      {"room", [] {}},
      {"menu", Schedule(OpenHamburgerMenu())},
      {"feed", Schedule(RouteToFeed())},
      {"inbox", Schedule(RouteToInbox())},
      {"places", Schedule(RouteToRoomDirectory())},
      {"search", Schedule(ShowUniversalSearch())},
      {"profile", Schedule(RouteToUserProfileWithUsername{"mila"})},
      {"profile-own", [] { ScheduleCommand(RouteToUserProfile{.User = User::Local(), .OpenProfileTab = true}); }},
      {"profile-card", Schedule(RouteToUserProfileWithUsername{"mila", true})},
      {"conversation", Schedule(RouteToConversationWithUser{.UserName = "mila"})},
      {"hashtag", Schedule(RouteToHashtag{"lamp"})},
      {"new-post", Schedule(RouteToCreatePost())},
      {"following", Schedule(RouteToFollowing())},
      {"find-friends", Schedule(RouteToFindFriends())},
      {"furnishing", Schedule(EnterEditor())},
  };
  return pages;
}
constexpr std::string_view Classes[] = {
    "UISettings",          "UIAccountManagementSettings", "UIAccessibilitySettings", "UIAppIconSettings",
    "UIAppearanceSettings", "UIAutoTranslateSettings",    "UIBlockedUserList",       "UIConnectedAccounts",
    "UIDeleteAccountSettings", "UIEmailSettings",         "UIGraphicsQualitySettings", "UILanguageSettings",
    "UINotificationSettings", "UIPhoneCountryPicker",     "UIPrivacySettings",       "UIRedeemPromoCode",
    "UISafetyLockSettings", "UISoundSettings",            "UIUsernameChange",        "UIMyRooms",
    "UIEditProfile",       "UIGifts"};

std::function<void()> Find(std::string_view name) {
  const auto page = std::ranges::find(Pages(), name, &Page::name);
  if (page != Pages().end()) return page->open;
  const auto* type = Engine::ElementClass::Find(name);
  if (!type) throw Error(fmt::format("there is no page '{}'", name));
  return [type] {
    auto view = std::dynamic_pointer_cast<UIView>(VisualTreeFactory::Instance().Instantiate(*type));
    UIView::BindHierarchy(view.get());
    ScheduleCommand(OpenFullscreen{.View = view});
  };
}

class Client {
 public:
  Client(const std::filesystem::path& folder, const Look& look)
      : _host(std::make_unique<Engine::ManualWindow>(look.size, 1.0f)), _application(_host, folder / "environments.json") {
    Settings::Appearance.Set(look.appearance);
    Settings::Language.Set(std::string(look.language));
    Settings::ShownSafetyPopupInVw.Set(true);
    _application.Start();
    Until("the start", [] { return UIApplication::IsLoaded(); });
    _application.LoadGame({.LoginType = LoginCredentials::AnyLoginType::LoginPassword, .Username = "ada", .Password = "ada"});
    Until("the home", IsAtHome);
  }
  ~Client() {
    _application.Dispose();
    Until("the end", [&] { return _application.IsDisposed(); });
  }

  Engine::Picture Show(std::string_view name) {
    Find(name)();
    for (double end = Clock::Current().Seconds() + 3; Clock::Current().Seconds() < end;) Frame();
    auto picture = _host.Graphics().ReadPixels();
    UIApplication::Restart();  // nothing of it stays for the next one
    Frame();
    Until("the home again", IsAtHome);
    return picture;
  }

 private:
  static bool IsAtHome() {
    const auto* home = UIApplication::IsLoaded() ? VirtualWorld::Room::Current() : nullptr;
    return home && home->IsLoaded() && !IGame::Instance->IsJoiningRoom();
  }
  void Frame() {
    _host.RunFrame(_application);
    _host.WaitForNextFrame();
  }
  void Until(std::string_view what, const std::function<bool()>& isSo) {
    for (double end = Clock::Current().Seconds() + 60; !isSo(); Frame()) {
      if (Clock::Current().Seconds() > end) throw Error(fmt::format("waited in vain for {}", what));
    }
  }

  ApplicationHost _host;
  GameApplication _application;
};

// With a server and files of its own.
void TakePictures(const Look& look, const std::vector<std::string_view>& pages, const std::filesystem::path& results) {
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
  std::ofstream(folder / "environments.json") << server.Environments();
  {
    Client client(folder, look);
    for (auto page : pages) client.Show(page).WritePng(results / fmt::format("{}-{}.png", page, look.name));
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
    if (pages.empty()) {
      for (auto& page : Pages()) pages.push_back(page.name);
      pages.insert(pages.end(), std::begin(Classes), std::end(Classes));
    }
    TakePictures(*look, pages, arguments[2]);
    return 0;
  } catch (const std::exception& error) {
    fmt::print(stderr, "pages: {}\n", error.what());
    return 1;
  }
}
