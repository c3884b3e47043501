/*
 * Drives the client through a window that moves only when told, against a loopback server in the
 * same process, and writes a PNG of each page for the sizes of the chosen look. main settles look
 * and pages, TakePictures builds a throwaway folder, the server and its orders, and Client owns
 * the host and the application. The client gets on only while Frame runs, so waits, taps and
 * typing all go through it, mostly by way of For and Until. Pages before signing in must come
 * first, since after SignIn a restart is expected to end at home.
 */
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <set>

#include "app/ApplicationHost.h"
#include "device/Screen.h"
#include "device/Settings.h"
#include "engine/device/Folders.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/ui/Panel.h"
#include "engine/window/Window.h"
#include "l10n/Settings.h"
#include "loopback/Orders.h"
#include "loopback/server/Server.h"
#include "net/LoginCredentials.h"
#include "notify/Settings.h"
#include "notify/UINotification.h"
#include "screens/closet/Settings.h"
#include "screens/main/GameApplication.h"
#include "screens/safety/Settings.h"
#include "tools/PageFaults.h"
#include "tools/PageOpeners.h"
#include "tools/Pages.h"
#include "ui/CanBePressed.h"
#include "ui/IGame.h"
#include "ui/fields/UITextField.h"
#include "ui/lists/UIScrollView.h"
#include "world2d/Room2D.h"

// pages LOOK FOLDER [PAGE...]: opens the client's pages one after another in the town, saves a picture of each, and
// prints what can't be read or reached there. tools/pages puts the pictures of all looks side by side.
// pages names: those that there are.
namespace Vaziza::UI::Tools {

namespace {

struct Look {
  // The views point into literals or the program's arguments, which both outlast the run.
  std::string_view name;
  std::vector<Vector2Int> sizes{{390, 844}};  // that the window has, one after another, once the page is open
  Appearance appearance = Appearance::Light;
  std::string_view language = "en";
};

const Look Looks[] = {{"light"},
                      {"dark", {{390, 844}}, Appearance::Dark},
                      {"arabic", {{390, 844}}, Appearance::Light, "ar"},
                      {"small", {{320, 568}}, Appearance::Dark, "de"},
                      {"lying", {{844, 390}}},
                      {"large", {{1280, 800}}},
                      {"turned", {{390, 844}, {844, 390}, {390, 844}}}};

// One of those, or any sizes and a language: "683x467", "390x844,1024x700:de".
std::optional<Look> FindLook(std::string_view text) {
  const auto known = std::ranges::find(Looks, text, &Look::name);
  if (known != std::end(Looks)) return *known;
  // Without a colon this becomes the length of the text, so all of it is read as sizes and the
  // language stays "en". With "390x844,1024x700:de" it is 16: two sizes, and "de" as both language
  // and name in the pictures' files.
  const size_t colon = std::min(text.find(':'), text.size());
  // The empty list takes the place of the default 390x844, which would otherwise stand before the
  // sizes asked for.
  Look look{.name = colon < text.size() ? text.substr(colon + 1) : "en", .sizes = {}};
  look.language = look.name;
  for (auto size : Split(text.substr(0, colon), ',')) {
    const auto sides = Split(size, 'x');
    const auto width = Parse<int>(sides.front()), height = Parse<int>(sides.back());
    // For "683" front and back are the same part and both can be parsed, so the count of parts has
    // to refuse it.
    if (sides.size() != 2 || !width || !height) return std::nullopt;
    look.sizes.push_back({*width, *height});
  }
  return look;
}

bool Has(const std::vector<std::string_view>& names, std::string_view name) {
  return std::ranges::find(names, name) != names.end();
}
std::vector<std::string_view> Names() {
  std::vector<std::string_view> names;
  for (const auto* pages : {&PagesBefore(), &Pages()}) {
    for (auto& page : *pages) names.push_back(page.name);
  }
  names.insert(names.end(), PageClasses().begin(), PageClasses().end());
  return names;
}

// One run of the application, from its start on the plaza to its disposal. Pages share it and
// follow each other by restarts, and the window keeps the look's first size between them.
class Client {
 public:
  Client(const std::filesystem::path& folder, const Look& look, Loopback::Orders& orders)
      : _orders(orders),
        _look(look),
        _host(std::make_unique<Engine::ManualWindow>(look.sizes.front(), 1.0f)),
        _application(_host, folder / "environments.json") {
    // Settings are written before Start, so that the application comes up with them and needn't
    // change under an open page.
    Settings::Appearance.Set(look.appearance);
    Settings::Language.Set(std::string(look.language));
    Settings::ShownSafetyPopupInVw.Set(true);
    Settings::ShownSafetyPopupInInbox.Set(true);
    Settings::ShownSafetyPopupForVoiceCalls.Set(true);
    Settings::SeenReferrals.Set(true);
    Settings::ShownUpgradedClosetPopup.Set(true);
    _application.Start();
    Until("the plaza", IsOnPlaza);
    For(2);
  }
  ~Client() {
    _application.Dispose();
    // Disposal needs frames to finish, and these must run while host and application still exist.
    Until("the end", [&] { return _application.IsDisposed(); });
  }

  void SignIn() {
    // Has to match the account that TakePictures gives the server.
    LoginCredentials ada;
    ada.LoginType = LoginCredentials::AnyLoginType::LoginPassword;
    ada.Username = ada.Password = "ada";
    _application.LoadGame(std::move(ada));
    Until("the home", IsAtHome);
    For(4);
  }

  // Opens the page, carries out its taps, then takes a picture and looks for faults at each size,
  // and at last restarts the client for the next page.
  void Show(const Page& page, const std::filesystem::path& results) {
    // Asked before the page opens, because it also decides where the restart at the end has to
    // arrive.
    const bool isSignedIn = IsAtHome();
    page.open();
    For(1);
    // When signed in, a page without taps isn't waited for, so a picture may also show a room that
    // is still being joined.
    if (!isSignedIn) Until("the plaza", IsOnPlaza);
    else if (!page.taps.empty()) Until("the room", [] { return !IGame::Instance->IsJoiningRoom(); });
    for (auto what : page.taps) Do(page.name, what);
    For(2);
    // The window has the first size here, either from the constructor or because the page before
    // turned it back.
    const auto before = Buttons();
    for (auto size : _look.sizes) {
      Resize(size);
      const auto name = fmt::format("{}-{}-{}x{}", page.name, _look.name, size.x, size.y);
      for (auto& fault : FindFaults()) fmt::print("{}: {}\n", name, fault);
      // Through a pipe, too, the lines are out at once, even if a later page ends the run.
      std::fflush(stdout);
      Draw().WritePng(results / (name + ".png"));
    }
    // Buttons are compared at the same size as before. For "turned" the last size is already the
    // first and Resize returns at once; for 390x844,1024x700 the window goes back here.
    if (_look.sizes.size() > 1) {
      Resize(_look.sizes.front());
      CompareButtons(page.name, before);
    }
    UIApplication::Restart();  // nothing of it stays for the next one
    // Lets the restart begin, since the old page might still fulfil the condition below.
    Frame();
    Until("the start again", [&] { return isSignedIn ? IsAtHome() : IsOnPlaza(); });
    For(isSignedIn ? 1 : 3);  // until people can be picked
  }

 private:
  void Resize(Vector2Int size) {
    auto& window = dynamic_cast<Engine::ManualWindow&>(_host.Window());
    if (window.Now().size == size) return;
    window.Resize(size);
    For(1.5);
  }
  // Nothing that could be pressed may get out of sight or reach.
  static void CompareButtons(std::string_view page, const std::set<std::string>& before) {
    // What has merely scrolled away within a list isn't lost, so this side of the comparison
    // counts it too. Buttons that are new aren't reported.
    const auto after = Buttons(true);
    for (auto& name : before) {
      if (!after.contains(name)) fmt::print("{}: has lost {} since the window turned\n", page, name);
    }
  }
  // Collects what can be pressed by its name, or its class if it has none; elements that share a
  // name count as one. With andScrolledAway, elements in a scroll view are taken without asking
  // whether they are in sight or covered.
  static std::set<std::string> Buttons(bool andScrolledAway = false) {
    std::set<std::string> names;
    Screen::Root()->ForEachInHierarchy([&](Engine::VisualElement& element) {
      const bool isShown = element.IsHierarchyDisplayed() && element.WorldBound().width > 0;
      const bool isNotice = dynamic_cast<UINotification*>(&element) != nullptr;  // goes by itself
      if (!isShown || isNotice || !CanBePressed(element)) return;
      const bool canBeThere = andScrolledAway && element.GetFirstAncestor<UIScrollView>();
      if (!canBeThere && (IsOutside(element) || !IsInReach(element))) return;
      // Opacity works on everything below an element, so a single transparent ancestor hides the
      // button.
      for (auto* above = &element; above; above = above->PhysicalParent()) {
        if (above->ResolvedStyle().Transform().opacity == 0) return;
      }
      names.insert(element.Name().empty() ? std::string(element.Class().Name()) : element.Name());
    });
    return names;
  }

  static bool IsAtHome() {
    // While the client restarts it isn't loaded, and the room isn't asked for then.
    const auto* home = UIApplication::IsLoaded() ? VirtualWorld::Room::Current() : nullptr;
    return home && home->IsLoaded() && !IGame::Instance->IsJoiningRoom();
  }
  static bool IsOnPlaza() { return UIApplication::IsLoaded() && InFront(Screen::Root(), "UIPlazaRegistration"); }
  // Finds the frontmost element with that name, class or style class. Children come before their
  // parent and later ones before earlier ones, as those are drawn on top; what isn't displayed is
  // skipped with all below it. An element out of sight is accepted because Tap can scroll to it,
  // but one in sight must be reachable, or its list must be.
  static Ref<Engine::VisualElement> InFront(const Ref<Engine::VisualElement>& below, std::string_view name) {
    if (!below || !below->IsDisplayed()) return nullptr;
    for (auto& child : std::views::reverse(below->PhysicalChildren())) {
      if (auto found = InFront(child, name)) return found;
    }
    const bool isMeant = below->Name() == name || below->Class().Name() == name || below->ClassListContains(name);
    return isMeant && below->WorldBound().width > 0 && (IsOutside(*below) || CanComeInReach(*below)) ? below : nullptr;
  }
  static bool IsOutside(const Engine::VisualElement& element) {  // until one scrolls there
    const auto* list = element.GetFirstAncestor<UIScrollView>();
    const Vector2 center = element.WorldBound().Center();
    return !Screen::Root()->WorldBound().Contains(center) || (list && !list->WorldBound().Contains(center));
  }
  static bool IsInReach(const Engine::VisualElement& element) { return WhereToTap(element).has_value(); }
  static bool CanComeInReach(const Engine::VisualElement& element) {  // from below what lies over the end of its list
    const auto* list = element.GetFirstAncestor<UIScrollView>();
    return IsInReach(element) || (list && IsInReach(*list));
  }
  // In its middle, or higher up if something covers that.
  static std::optional<Vector2> WhereToTap(const Engine::VisualElement& element) {
    const Rect area = element.WorldBound();
    const auto panel = element.GetPanel();
    // An element at y 100 that is 80 high is tried at 140, then at 120.
    for (float part : {0.5f, 0.25f}) {
      const Vector2 point{area.Center().x, area.y + part * area.height};
      const auto* met = panel ? panel->Pick(point) : nullptr;
      // A hit on a child counts, and so does one on an ancestor, for elements that aren't picked
      // themselves.
      if (met && (element.Contains(met) || met->Contains(&element))) return point;
    }
    return std::nullopt;
  }
  void Do(std::string_view page, std::string_view what) {
    For(1);
    // Cuts the word off when it fits, so the branches below get the rest: "hold Buy" becomes a tap
    // on "Buy" for 1.3 seconds. A word that doesn't fit leaves the text as it was for the next
    // test.
    auto is = [&](std::string_view kind) {
      if (!what.starts_with(kind)) return false;
      what.remove_prefix(kind.size());
      return true;
    };
    if (what == "wait") {  // for what moves by itself, or is caught in a picture
      For(2);
      Frame(true);
    }
    else if (is("order ")) _orders.Obey(std::string(what));
    else if (is("type ")) Type(what);
    else if (is("hold ")) Tap(page, what, 1.3);  // some buttons want a whole second
    else Tap(page, what, 0);
  }
  void Type(std::string_view text) {  // in place of what stands there
    for (int i = 0; i < 100 && !UITextField::FocusedTextField(); ++i) Frame(true);  // some take the focus themselves
    // Selects all there is, so that the text pushed next replaces it.
    Engine::InputQueue::Current().Press(Engine::Key('a'), {.control = true});
    // Counts as one when subtracted: of the six characters of "Hello\n" five are typed, and Enter
    // is pressed afterwards.
    const bool isSent = text.ends_with('\n');
    Engine::InputQueue::Current().Push(Engine::TextInput{std::string(text.substr(0, text.size() - isSent))});
    For(0.2);
    if (isSent) Engine::InputQueue::Current().Press(Engine::Key::Enter);
    For(1);
  }
  void Tap(std::string_view page, std::string_view name, double seconds) {
    Ref<Engine::VisualElement> element;
    int frames = 150;  // on a busy machine they take longer than five seconds
    // Gives up when both the 150 frames and the five seconds are used up, not at the first of
    // them.
    for (double end = Clock::Current().Seconds() + 5; !element && (frames-- > 0 || Clock::Current().Seconds() < end); Frame()) {
      element = InFront(Screen::Root(), name);
    }
    // The run goes on from here: the remaining taps and the picture still follow.
    if (!element) return fmt::print(stderr, "pages: {} has no {} to tap\n", page, name);
    auto* list = element->GetFirstAncestor<UIScrollView>();
    for (int i = 0; list && i < 3 && !IsInReach(*element); ++i) {  // what has just been loaded moves it
      // Positive if the element lies below the middle of its list. With centres at 900 and 400, an
      // offset of 200 becomes 700, which brings the element to the middle; an inverted list counts
      // the other way.
      const float way = element->WorldBound().Center().y - list->WorldBound().Center().y;
      if (list->Mode() == ScrollViewMode::Horizontal) list->ScrollTo(*element);
      else list->ScrollToOffset(list->Value() + (list->IsLayoutInverted() ? -way : way));
      For(0.5);
    }
    For(0.5);
    // The reference keeps the old element alive but it no longer belongs to a panel, so the search
    // by name starts again.
    if (!element->GetPanel()) return Tap(page, name, seconds);  // another has taken its place
    const auto point = WhereToTap(*element).value_or(element->WorldBound().Center());
    // Elements count y from the top, input from the bottom: in a window 844 high, 100 becomes 744.
    const Engine::DisplayPoint at{point.x, static_cast<float>(_host.Window().Now().size.y) - point.y};
    Engine::InputQueue::Current().FingerDown(0, at);
    if (seconds > 0) For(seconds);  // otherwise within a frame, or it might become a long press
    Engine::InputQueue::Current().FingerUp(0, at);
    Frame();
  }
  Engine::Picture Draw() {
    for (int i = 0; i < 15; ++i) Frame(true);  // pictures of people and things are drawn one after another
    return _host.Graphics().ReadPixels();
  }
  void Frame(bool isDrawn = false) {  // drawing takes most of the time
    Engine::FrameLoop::Current().DrawEvery(isDrawn ? 1 : INT_MAX);
    _host.RunFrame(_application);
    _host.WaitForNextFrame();
  }
  // Runs until both the time and 30 frames for each second have passed. For(0.2) takes at least 6
  // frames, even if they last longer than that.
  void For(double seconds) {  // on a busy machine, too, there are frames enough
    int frames = static_cast<int>(seconds * 30);
    for (const double end = Clock::Current().Seconds() + seconds; frames-- > 0 || Clock::Current().Seconds() < end;) Frame();
  }
  // Asks before the first frame, so it costs nothing if the condition already holds. After 60
  // seconds the error leaves the page and ends the whole run in main.
  void Until(std::string_view what, const std::function<bool()>& isSo) {
    for (double end = Clock::Current().Seconds() + 60; !isSo(); Frame()) {
      if (Clock::Current().Seconds() > end) throw Error(fmt::format("waited in vain for {}", what));
    }
  }

  // Orders and look belong to the caller and must outlive the client.
  Loopback::Orders& _orders;
  const Look& _look;
  // Declared before the application, which is built on it and so is destroyed first.
  ApplicationHost _host;
  GameApplication _application;
};

// With a server and files of its own.
void TakePictures(const Look& look, const std::vector<std::string_view>& names, const std::filesystem::path& results) {
  // mkdtemp writes the folder's real name over the X's, so it needs a string that can be changed.
  std::string name = std::filesystem::temp_directory_path() / "vaziza-pages-XXXXXX";
  const std::filesystem::path folder = mkdtemp(name.data());
  // Must be set before the client exists, so that it starts without anything saved by earlier
  // runs.
  Engine::Folders::Current().persistent = folder / "persistent";
  Engine::Folders::Current().cache = folder / "cache";
  // Found beside the program, wherever it is called from.
  const auto content = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content";
  Loopback::Server server;
  server.AddAccount("ada", "ada").email = "ada@vaziza.example";
  server.ServeFiles(content);
  server.KnowItems(content / "server/items");
  Loopback::Town town(server, content);
  Loopback::Relay relay(server.Port());
  Loopback::Orders orders(server, relay, &town);
  // The stream closes at the end of this statement, so the file is complete when the client is
  // given its path.
  std::ofstream(folder / "environments.json") << server.Environments();
  {
    // The inner block ends the client while the server still runs and before its folder is
    // removed.
    Client client(folder, look, orders);
    auto takeWanted = [&](const std::vector<Page>& pages) {
      // Pages come in the order of the list, not in that of the arguments.
      for (auto& page : pages) {
        if (Has(names, page.name)) client.Show(page, results);
      }
    };
    takeWanted(PagesBefore());
    client.SignIn();
    for (auto type : names) {
      if (Engine::ElementClass::Find(type)) client.Show({type, Show(type)}, results);
    }
    takeWanted(Pages());  // the last of them go on
  }
  std::filesystem::remove_all(folder);
}

}  // namespace

}  // namespace Vaziza::UI::Tools

int main(int count, char** arguments) {
  using namespace Vaziza::UI::Tools;
  try {
    if (count == 2 && arguments[1] == std::string_view("names")) {
      for (auto name : Names()) fmt::print("{}\n", name);
      return 0;
    }
    const auto look = FindLook(count > 2 ? arguments[1] : "");
    if (!look) {
      throw Vaziza::Error("usage: pages LOOK FOLDER [PAGE...]\n"
                          "LOOK: light, dark, arabic, small, lying, large, turned, or sizes and a language: 683x467,1024x700:de");
    }
    std::vector<std::string_view> pages(arguments + 3, arguments + count);
    // Checked before anything starts, so a mistyped name doesn't cost half a run. Any element
    // class will do, even one that Names doesn't list.
    for (auto name : pages) {
      if (!Has(Names(), name) && !Vaziza::Engine::ElementClass::Find(name)) {
        throw Vaziza::Error(fmt::format("there is no page '{}'", name));
      }
    }
    if (pages.empty()) pages = Names();
    std::filesystem::create_directories(arguments[2]);
    TakePictures(*look, pages, arguments[2]);
    return 0;
  } catch (const std::exception& error) {
    fmt::print(stderr, "pages: {}\n", error.what());
    return 1;
  }
}
