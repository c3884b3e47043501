/*
 * Drives the complete client with made-up touches and keys against a server in the same process,
 * and judges it by the element tree on the screen. The client is told the port of a relay in front
 * of the server, so tests can stall or cut the line while the server lives on. The fixture starts
 * server and relay while it is constructed; a test then calls Start, and from there time passes
 * for the client only when Frame runs. Until and Reaches turn frames until a condition holds, and
 * the tapping helpers build on them. Pictures are saved along the way for people to look at.
 */
#include <filesystem>
#include <ranges>

#include "app/ApplicationHost.h"
#include "app/Settings.h"
#include "engine/device/Folders.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/ui/Panel.h"
#include "engine/ui/TextElement.h"
#include "engine/window/Window.h"
#include "l10n/RightToLeft.h"
#include "l10n/Strings.h"
#include "loopback/Relay.h"
#include "loopback/Server.h"
#include "net/RemoteEnvironment.h"
#include "screens/first/FirstApplication.h"
#include "support/TemporaryFolder.h"
#include "ui/AppearanceManager.h"
#include "ui/images/UIImage.h"
#include "ui/lists/UIScrollView.h"
#include "ui/pages/UINavigationController.h"
#include "ui/popups/UIGenericMenu.h"

namespace Vaziza {

namespace {

using Engine::VisualElement;

// The whole client in front of a window that only exists here, and the server that it talks to. Nothing is replaced:
// the test does with fingers and keys what a user does, and looks at what is on the screen.
class FirstTest : public testing::Test {
 protected:
  // By the time this body runs, the members below have already saved the old folders and started
  // server and relay. The folders must be redirected before Start creates the application, or a
  // test would work on the real data of whoever runs it.
  FirstTest() {
    // OpenAL Soft reads this variable and then plays into nothing, so no sound device is needed.
    // The 1 overwrites a value that is already set.
    setenv("ALSOFT_DRIVERS", "null", 1);
    Engine::Folders::Current().persistent = folder.path / "persistent";
    Engine::Folders::Current().cache = folder.path / "cache";
    // The relay's port goes in here and not the server's; otherwise Stall, HangUp and CutAfter
    // would have no effect on the client.
    WriteFile(folder.path / "environments.json", server->Environments(relay.Port()));
  }
  // Disposal takes frames, so host and application must both still be there while it is waited
  // for. It uses Reaches and not Until, because Until throws, and an exception that leaves a
  // destructor ends the process.
  ~FirstTest() override {
    if (application) {
      application->Dispose();
      EXPECT_TRUE(Reaches([&] { return application->IsDisposed(); }));
    }
    // The application was given a reference to the host and so has to go first. The window belongs
    // to the host, which makes the window pointer invalid after the reset.
    application = nullptr;
    host.reset();
    RemoteEnvironment::Current = nullptr;
    Engine::Folders::Current() = folders;
  }

  // The first call passes port 0 and keeps the port that the server reports. Later calls ask for
  // the same one, so the relay, which was told it once, leads to the new server as well. Set
  // server to nullptr before calling this again: the new one is constructed before the assignment
  // would destroy the old one, and both would want the port.
  void StartServer(std::string password = "ada") {
    server = std::make_unique<Loopback::Server>(port);
    port = server->Port();
    server->AddAccount("ada", std::move(password));
    server->AddAccount("ben", "ben");
    // The path is not shortened here, so the file system resolves the two dots: if assets is a
    // link, loopback is looked for beside its target.
    server->ServeFiles(build / "assets/../loopback/content");
  }

  // What prepare does happens after the application is constructed and before it starts, which is
  // the place for settings that the first page should already show.
  void Start(const std::function<void()>& prepare = nullptr) {
    auto manual = std::make_unique<Engine::ManualWindow>(Vector2Int{390, 844});
    // Has to be taken before the move, after which the host owns the window.
    window = manual.get();
    host.emplace(std::move(manual));
    application = std::make_unique<FirstApplication>(*host, folder.path / "environments.json");
    if (prepare) prepare();
    application->Start();
  }

  // Frames as they would be shown, until it is so. Only something that never comes takes a minute.
  bool Reaches(const std::function<bool()>& isSo) {
    const double end = Clock::Current().Seconds() + 60;
    // The condition is asked before the clock, so what is already true costs no frame, and the
    // last frame still counts. It is asked again after each frame, so conditions that tap or take
    // requests do so many times.
    while (!isSo()) {
      if (Clock::Current().Seconds() > end) return false;
      Frame();
    }
    return true;
  }
  // Throws, so that the test ends here and the lines after it may rely on what they waited for.
  // The picture is made with SavePicture, since TakePicture calls Until itself.
  void Until(std::string_view what, const std::function<bool()>& isSo) {
    if (Reaches(isSo)) return;
    SavePicture("what-came-instead");
    throw Error(fmt::format("This never came: {}", what));
  }
  void Frame(bool isDrawn = false) {  // drawing takes most of the time
    // Set anew for each frame, so a drawn frame leaves nothing behind for the next one.
    Engine::FrameLoop::Current().DrawEvery(isDrawn ? 1 : INT_MAX);
    host->RunFrame(*application);
    host->WaitForNextFrame();
  }

  // --- What is on the screen

  // What lies in front, if several are like that.
  static Ref<VisualElement> Search(const Ref<VisualElement>& below, const std::function<bool(VisualElement&)>& isLike) {
    if (!below || !below->IsDisplayed()) return nullptr;
    // Later children lie in front of earlier ones, and children in front of their parent, so the
    // search goes backwards and asks an element only after everything in it. What is not displayed
    // is left out with all that it contains.
    for (auto& child : std::views::reverse(below->PhysicalChildren())) {
      if (auto found = Search(child, isLike)) return found;
    }
    // Without a width it has not been laid out yet and could not be tapped. Its children have been
    // asked nevertheless.
    return isLike(*below) && below->WorldBound().width > 0 ? below : nullptr;
  }
  static Ref<VisualElement> Find(std::string_view name) {
    return Search(UIApplication::Root(), [&](auto& element) { return element.Name() == name; });
  }
  template <class T>
  static Ref<T> Find() {
    // Types derived from T are found, too.
    return std::dynamic_pointer_cast<T>(
        Search(UIApplication::Root(), [](auto& element) { return dynamic_cast<T*>(&element) != nullptr; }));
  }
  static Ref<VisualElement> FindText(const std::string& text) {
    // Labels hold the text as Fix leaves it, so the same is done to what is looked for; otherwise
    // Arabic would not be found. The whole text must be equal, not a part of it.
    return Search(UIApplication::Root(), [shown = Localization::RightToLeft::Fix(text)](auto& element) {
      auto* label = dynamic_cast<Engine::TextElement*>(&element);
      return label && label->Text() == shown;
    });
  }
  // Takes the requests away while looking through them, so a second call does not see them again.
  // Call TakeReceived first where an older request of the same name could be mistaken for the new
  // one.
  bool WasAsked(std::string_view request) {
    auto received = server->TakeReceived();
    return std::ranges::find(received, request) != received.end();
  }
  int CountPictures() {
    int count = 0;
    auto posts = Find("_posts");
    for (int i = 0; posts && i < posts->ChildCount(); ++i) {
      auto picture = posts->ElementAt(i)->Q<UI::UIImage>();
      // Adds 1 only if the image exists and its texture has arrived.
      count += picture && picture->GetTexture();
    }
    return count;
  }
  void UntilPosts() {
    Until("three posts with pictures", [&] { return CountPictures() == 3; });
  }

  // --- What the user does

  Engine::DisplayPoint At(Vector2 point) const { return {point.x, static_cast<float>(window->Now().size.y) - point.y}; }
  // Points are in panel coordinates with y from the top, while the display counts from the bottom.
  // At turns them over with the present height: in a window 844 high, y 200 becomes 644. Down and
  // up get a frame each, so that the client sees a finger that stays for a moment.
  void Tap(Vector2 point) {
    Engine::InputQueue::Current().FingerDown(0, At(point));
    Frame();
    Engine::InputQueue::Current().FingerUp(0, At(point));
    Frame();
  }
  void Tap(std::string_view what, const std::function<Ref<VisualElement>()>& find) {
    Ref<VisualElement> element;
    Until(what, [&] {  // lies still where a finger reaches it
      // The place it had when last asked. At the first try this is an empty rectangle, so at least
      // one frame lies between finding something and tapping it, and whatever still slides in is
      // waited for.
      const Rect before = element ? element->WorldBound() : Rect();
      element = find();
      // Pick tells what a finger would really hit. If a popup or another page covers the centre,
      // that is not part of the element, and the wait goes on.
      return element && element->WorldBound() == before &&
             UIApplication::Root()->WorldBound().Contains(before.Center()) &&
             element->Contains(UIApplication::Panel()->Pick(before.Center()));
    });
    Tap(element->WorldBound().Center());
  }
  void Tap(std::string_view name) {
    Tap(name, [&] { return Find(name); });
  }
  void TapText(const std::string& text) {
    Tap(text, [&] { return FindText(text); });
  }
  // If several pages in the stack have such a button, Search yields the one in front.
  void GoBack() {
    Tap("back", [] {
      return Search(UIApplication::Root(), [](auto& element) {
        return element.ClassListContains(UI::UINavigationController::UssNavigationBack);
      });
    });
  }
  void Drag(Vector2 from, Vector2 way) {
    auto& input = Engine::InputQueue::Current();
    input.FingerDown(0, At(from));
    constexpr int steps = 12;
    for (int i = 1; i <= steps; ++i) {
      Frame();
      // Twelve moves with a frame before each. The last one reaches the full way, and the finger
      // is lifted there one frame later. A way of {0, -250} moves up by about 21 at a time, which
      // scrolls a list towards its end.
      input.FingerMove(0, At(from + way * (static_cast<float>(i) / steps)));
    }
    Frame();
    input.FingerUp(0, At(from + way));
    Frame();
  }
  // The tap gives the field the focus and Control+A selects its content, so the text replaces what
  // is there. LogIn depends on that when it follows a wrong password.
  void Write(std::string_view field, std::string text) {
    Tap(field);
    Engine::InputQueue::Current().Press(Engine::Key('a'), {.control = true});  // and over what is there
    Engine::InputQueue::Current().Push(Engine::TextInput{std::move(text)});
    Frame();
  }
  void LogIn(std::string password = "ada") {
    Write("_username", "ada");
    Write("_password", std::move(password));
    Tap("_logIn");
  }

  // Below the build folder, for people to look at.
  void TakePicture(std::string_view name) {
    for (int i = 0; i < 3; ++i) Frame();  // for what has only begun
    Engine::Picture last, now;
    // Compares each drawn frame with the one before. The first try has nothing to compare with, so
    // at least two are drawn. A page with an animation that never rests would end in the exception
    // of Until.
    Until("a quiet page", [&] {
      Frame(true);
      last = std::exchange(now, host->Graphics().ReadPixels());
      return now.pixels == last.pixels;
    });
    SavePicture(name);
  }
  void SavePicture(std::string_view name) {
    // Other frames are not drawn, so the pixels would be old without this one.
    Frame(true);
    const auto pictures = build / "pictures";
    std::filesystem::create_directories(pictures);
    host->Graphics().ReadPixels().WritePng(pictures / fmt::format("{}.png", name));
  }

  // The folder of the running test program, so it does not matter from where it is started.
  const std::filesystem::path build = std::filesystem::read_symlink("/proc/self/exe").parent_path();
  // A copy from before the constructor changes them, for the destructor to put back.
  const Engine::Folders folders = Engine::Folders::Current();
  TemporaryFolder folder;
  uint16_t port = 0;
  std::unique_ptr<Loopback::Server> server;
  // The comma makes StartServer run before port is read. It uses build, port and server, which
  // therefore have to be declared above this line.
  Loopback::Relay relay{(StartServer(), port)};
  Engine::ManualWindow* window = nullptr;
  std::optional<ApplicationHost> host;
  std::unique_ptr<FirstApplication> application;
};

}  // namespace

// One long session in which every part builds on the state that the one before has left.
TEST_F(FirstTest, TheWholeRoad) {
  Start();
  Until("the first page", [] { return Find("_logIn") != nullptr; });
  window->Resize({844, 390});
  TakePicture("road-1-landscape");
  window->Resize({390, 844});
  LogIn("wrong");
  Until("why not", [&] { return Find("_message") != nullptr; });
  TakePicture("road-2-wrong-password");
  LogIn("ada");
  UntilPosts();
  TakePicture("road-3-posts");

  // Looked up at each use, because the pages are built anew on the way. The list must be on the
  // screen, since nothing here asks for null.
  auto list = [&] { return Find("_posts")->GetFirstAncestor<UI::UIScrollView>(); };
  auto pullToRefresh = [&] {
    while (list()->Value() > 0) Drag({195, 200}, {0, 150});
    // Done after scrolling to the top and before the pull, so that only a request caused by the
    // pull counts.
    server->TakeReceived();
    Drag({195, 200}, {0, 180});
  };
  Drag({195, 350}, {0, -250});
  EXPECT_GT(list()->Value(), 100);
  pullToRefresh();
  Until("a refreshed list", [&] { return WasAsked("GetTimelineRequest"); });
  UntilPosts();

  Write("_caption", "Hello from here");
  Tap("_post");
  Until("the new post", [&] { return FindText("Hello from here") != nullptr; });

  // The settings change while the list loads, and nothing comes from the server.
  relay.Stall(true);
  pullToRefresh();
  Tap("_settings");
  Tap("_appearance");
  TapText("Dark");
  // Asked without waiting: the look must not depend on an answer from the server.
  EXPECT_FALSE(UI::AppearanceManager::IsLightModeEnabled());
  GoBack();
  Tap("_language");
  TapText("العربية");
  // Both are needed, as the old pages still count as loaded right after the tap.
  Until("Arabic", [] { return UIApplication::IsLoaded() && Localization::RightToLeft::IsEnabled(); });
  TakePicture("road-4-no-answer");
  relay.Stall(false);
  UntilPosts();
  TakePicture("road-5-dark-arabic");

  for (Vector2Int size : {Vector2Int{844, 390}, {1024, 768}}) {
    window->Resize(size);
    Until("the new size", [&] { return list()->WorldBound().width == static_cast<float>(size.x); });
    TakePicture(fmt::format("road-6-{}x{}", size.x, size.y));
  }
  window->Resize({390, 844});

  server = nullptr;
  Until("the loss", [&] { return Find("_connecting") != nullptr; });
  TakePicture("road-7-no-server");
  StartServer();
  Until("a connection", [&] { return !Find("_connecting"); });
  UntilPosts();

  server->TakeReceived();
  window->Change().paused = true;
  Frame();
  EXPECT_TRUE(UIApplication::IsPaused());
  // The line breaks while the client is paused, so the request awaited below has to come over a
  // new connection.
  relay.HangUp();
  for (int i = 0; i < 5; ++i) Frame();
  window->Change().paused = false;
  Until("a new list after the pause", [&] { return WasAsked("GetTimelineRequest"); });
  UntilPosts();

  server = nullptr;  // which ends all sessions of that user
  // With another password the client cannot get in again by itself, and has to lead to the first
  // page and say why.
  StartServer("changed");
  Until("the reason", [] { return Find("_message") != nullptr; });
  TakePicture("road-8-session-ended");
  Write("_password", "changed");  // the name is still there
  Tap("_logIn");
  UntilPosts();

  Tap("_settings");
  Tap("_logOut");
  TapText(Strings::cancel);
  // The first menu must be gone, or the next taps could meet it instead of the new one.
  Until("the settings", [&] { return !Find<UI::UIGenericMenu>(); });
  Tap("_logOut");
  TapText(Strings::sign_out);
  Until("the first page", [&] { return Find("_logIn") != nullptr; });
  EXPECT_TRUE(WasAsked("LogoutRequest"));
  // Whoever signs out on purpose needs no explanation, unlike after the ended session above.
  EXPECT_FALSE(Find("_message"));
  EXPECT_FALSE(Settings::HasValidLoginInfo());
}

// The line breaks during login, just before a change of language, and before signing out. Nothing
// is tapped a second time, so the client has to get on by itself.
TEST_F(FirstTest, LossesKeepNobodyWaiting) {
  Start();
  Until("the first page", [] { return Find("_logIn") != nullptr; });
  relay.CutAfter(150);  // the first connection ends before there is a session
  LogIn();
  UntilPosts();

  Tap("_settings");
  Tap("_language");
  Until("the languages", [] { return FindText("العربية") != nullptr; });
  relay.HangUp();
  TapText("العربية");
  Until("Arabic", [] { return UIApplication::IsLoaded() && Localization::RightToLeft::IsEnabled(); });
  UntilPosts();

  Tap("_settings");
  // Nobody can answer the sign-out now, and the first page must come all the same.
  server = nullptr;
  Tap("_logOut");
  TapText(Strings::sign_out);
  Until("the first page", [&] { return Find("_logIn") != nullptr; });
  StartServer();
  LogIn();
  UntilPosts();
}

// The pages as ./run shows them on a machine without a display.
struct Look {
  // Becomes part of the test's name, where GoogleTest allows only letters, digits and underscores,
  // and of the pictures' names, such as feed-dark.
  std::string_view name;
  Appearance appearance = Appearance::Light;
  std::string_view language = "en";
};
class FirstPages : public FirstTest, public testing::WithParamInterface<Look> {};

TEST_P(FirstPages, AreShown) {
  const Look& look = GetParam();
  auto take = [&](std::string_view page) { TakePicture(fmt::format("{}-{}", page, look.name)); };
  // Set before the start, so that even the first page comes in this look. From then on elements
  // are found by name, since texts differ by language.
  Start([&] {
    Settings::Appearance.Set(look.appearance);
    Settings::Language.Set(std::string(look.language));
  });
  Until("the first page", [] { return Find("_logIn") != nullptr; });
  take("login");
  LogIn();
  UntilPosts();
  take("feed");
  Tap("_settings");
  Until("the settings", [] { return Find("_logOut") != nullptr; });
  take("settings");
}
INSTANTIATE_TEST_SUITE_P(Looks, FirstPages,
                         testing::Values(Look{"light"}, Look{"dark", Appearance::Dark},
                                         Look{"arabic", Appearance::Light, "ar"}),
                         [](auto& info) { return std::string(info.param.name); });

}  // namespace Vaziza
