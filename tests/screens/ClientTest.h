#pragma once
#include <filesystem>
#include <ranges>
#include <source_location>

#include "app/ApplicationHost.h"
#include "device/Screen.h"
#include "engine/device/Folders.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/ui/Panel.h"
#include "engine/ui/TextElement.h"
#include "engine/window/Window.h"
#include "l10n/RightToLeft.h"
#include "l10n/strings/screens.h"
#include "loopback/server/Relay.h"
#include "loopback/server/Server.h"
#include "loopback/town/Town.h"
#include "net/RemoteEnvironment.h"
#include "screens/feed/UIFeed.h"
#include "screens/feed/posts/UIPostCells.h"
#include "screens/inbox/UIConversationCell.h"
#include "screens/main/GameApplication.h"
#include "screens/main/UILoading.h"
#include "screens/main/UIRoomLoading.h"
#include "screens/safety/Settings.h"
#include "screens/settings/DeviceSettings.h"
#include "screens/shared/UIOneTimeCodeField.h"
#include "support/TemporaryFolder.h"
#include "ui/fields/UITextField.h"
#include "ui/images/UIImage.h"
#include "ui/lists/UIScrollView.h"
#include "ui/pages/UINavigationController.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/popups/UIPopup.h"
#include "world/Room.h"

namespace Vaziza {

using Engine::VisualElement;

// The whole client in front of a window that only exists here, and the server that it talks to. Nothing is replaced:
// the test does with fingers and keys what a user does, and looks at what is on the screen.
class ClientTest : public testing::Test {
 protected:
  using Place = std::source_location;  // in a test: it is named if what the test waits for there never comes

  ClientTest() {
    setenv("ALSOFT_DRIVERS", "null", 1);
    Engine::Folders::Current().persistent = folder.path / "persistent";
    Engine::Folders::Current().cache = folder.path / "cache";
    WriteFile(folder.path / "environments.json", server->Environments(relay.Port()));
  }
  ~ClientTest() override {
    Close();
    RemoteEnvironment::Current = nullptr;
    Screen::SetLandscape(false);
    Engine::Folders::Current() = folders;
    Screen::SetLandscape(false);  // however the window stood at the end
  }

  void StartServer(std::string password = "ada") {
    server = std::make_unique<Loopback::Server>(port);
    port = server->Port();
    server->AddAccount("ada", std::move(password));
    server->AddAccount("ben", "ben");
    server->ServeFiles(build / "content");
    server->KnowItems(build / "content/server/items");
    town.emplace(*server, build / "content");
  }
  void StopServer() {
    town.reset();
    server = nullptr;
  }

  void Start(const std::function<void()>& prepare = nullptr) {
    auto manual = std::make_unique<Engine::ManualWindow>(Vector2Int{390, 844});
    window = manual.get();
    host.emplace(std::move(manual));
    application = std::make_unique<GameApplication>(*host, folder.path / "environments.json");
    if (prepare) prepare();
    application->Start();
  }

  // With this, most tests begin. Whoever it is has the name as the password.
  void StartAtHome(const std::function<void()>& prepare = nullptr, std::string username = "ada", Place where = Place::current()) {
    Start([&] {
      Settings::ShownSafetyPopupInVw.Set(true);  // it would lie over the chat
      if (prepare) prepare();
    });
    LogIn(username, username, where);
    UntilHome(where);
  }
  void UntilHome(Place where = Place::current()) {  // and nothing lies over it any more
    Until("home", [] {
      const auto* room = VirtualWorld::Room::Current();
      return room && room->IsLoaded() && !room->Is3D() && Find("_roomInfoButton") && !UI::UILoading::IsOpened();
    }, where);
  }

  void Close() {  // as whoever closes the window
    if (application) {
      application->Dispose();
      EXPECT_TRUE(Reaches([&] { return application->IsDisposed(); }));
    }
    application = nullptr;
    host.reset();
  }

  // Frames as they would be shown, until it is so. Only something that never comes takes half a minute, or, where the
  // machine has no time for us, a thousand frames.
  bool Reaches(const std::function<bool()>& isSo) {
    const double end = Clock::Current().Seconds() + 30;
    for (int frames = 0; !isSo(); ++frames) {
      if (Clock::Current().Seconds() > end && frames > 1'000) return false;
      Frame();
    }
    return true;
  }
  // What it finds on the screen doesn't count as long as something covers it.
  void Until(std::string_view what, const std::function<bool()>& isSo, Place where = Place::current()) {
    if (Reaches([&] {
          hasFoundCovered = false;
          return isSo() && !hasFoundCovered;
        })) return;
    SavePicture("what-came-instead");
    throw Error(fmt::format("{}:{}: this never came: {}", where.file_name(), where.line(), what));
  }
  void Frame(bool isDrawn = false) {  // drawing takes most of the time
    Engine::FrameLoop::Current().DrawEvery(isDrawn ? 1 : INT_MAX);
    host->RunFrame(*application);
    host->WaitForNextFrame();
  }

  // --- What is on the screen

  // What lies in front, if several are like that.
  static Ref<VisualElement> Search(const Ref<VisualElement>& below, const std::function<bool(VisualElement&)>& isLike) {
    auto found = SearchIn(below, isLike);
    hasFoundCovered |= found && IsCovered(*found);
    return found;
  }
  // By a loading screen, a popup, or because pages and popups still slide.
  static bool IsCovered(const VisualElement& element) {
    auto* cover = Screen::Panel()->Pick(element.WorldBound().Center());
    if (cover && cover->ClassListContains("popup__background")) return false;  // is seen through
    for (; cover && !cover->Contains(&element); cover = cover->PhysicalParent()) {
      if (dynamic_cast<UI::UILoading*>(cover) || dynamic_cast<UI::UIRoomLoading*>(cover) || dynamic_cast<UI::UIPopup*>(cover) ||
          cover->ClassListContains(UI::UINavigationController::UssNavigationControllerInputBlocker) ||
          cover->ClassListContains("popup__input-blocker")) return true;
    }
    return false;
  }
  static Ref<VisualElement> Find(std::string_view name) {
    return Search(Screen::Root(), [&](auto& element) { return element.Name() == name; });
  }
  template <class T>
  static Ref<T> Find() {
    return std::dynamic_pointer_cast<T>(
        Search(Screen::Root(), [](auto& element) { return dynamic_cast<T*>(&element) != nullptr; }));
  }
  static Ref<VisualElement> FindText(const std::string& text) {
    return Search(Screen::Root(), [shown = Localization::RightToLeft::Fix(text)](auto& element) {
      auto* label = dynamic_cast<Engine::TextElement*>(&element);
      return label && label->Text() == shown;
    });
  }
  static int CountElements(const VisualElement& element) {
    int count = 1;
    for (auto& child : element.PhysicalChildren()) count += CountElements(*child);
    return count;
  }
  bool WasAsked(std::string_view request) {
    auto received = server->TakeReceived();
    return std::ranges::find(received, request) != received.end();
  }
  static bool HasPicture(VisualElement& element) {
    auto* image = dynamic_cast<UI::UIImage*>(&element);
    return image && image->GetTexture() && image->GetFirstAncestor<UI::UIPostCell>();
  }
  void UntilPosts() {  // on their page, wherever the user is
    Until("the pages", [] { return Find("_feedTab") != nullptr; });
    if (!Find<UI::UIFeed>()) Tap("_feedTab");
    Until("posts with pictures", [] { return Search(Screen::Root(), HasPicture) != nullptr; });
  }

  // --- What the user does

  Engine::DisplayPoint At(Vector2 point) const { return {point.x, static_cast<float>(window->Now().size.y) - point.y}; }
  void Tap(Vector2 point) {  // within a frame: on a busy machine two may take as long as a long press
    lastTap = {point, Clock::Current().Seconds()};
    Engine::InputQueue::Current().FingerDown(0, At(point));
    Engine::InputQueue::Current().FingerUp(0, At(point));
    Frame();
    Frame();
  }
  void Tap(std::string_view what, const std::function<Ref<VisualElement>()>& find, Place where = Place::current()) {
    Ref<VisualElement> element;
    Rect place;
    int still = 0;  // for so many frames: what comes may wait for one before it moves
    Until(what, [&] {  // lies still where a finger reaches it
      element = find();
      if (auto* list = element ? element->GetFirstAncestor<UI::UIScrollView>() : nullptr) list->ScrollTo(*element);
      const Rect before = std::exchange(place, element ? element->WorldBound() : Rect());
      still = element && place == before ? still + 1 : 0;
      // Whoever looks first taps later than somebody who double-clicks.
      const double pause = Engine::FrameLoop::Current().Time().realNow - lastTap.second;
      return still > 3 && (pause > Engine::DoubleClickTime + 0.01 || Length(place.Center() - lastTap.first) > 30) &&
             Screen::Root()->WorldBound().Contains(place.Center()) &&
             (element.get() == UI::UITextField::FocusedTextField() ||  // what is edited lies over it
              element->Contains(Screen::Panel()->Pick(place.Center())));
    }, where);
    Tap(element->WorldBound().Center());
  }
  void Tap(std::string_view name, Place where = Place::current()) {
    Tap(name, [&] { return Find(name); }, where);
  }
  void TapText(const std::string& text, Place where = Place::current()) {
    Tap(text, [&] { return FindText(text); }, where);
  }
  void TapYes(Place where = Place::current()) {  // to what a dialog asks
    Tap("whoever is sure", [] {
      const auto menu = Find<UI::UIGenericMenu>();
      return menu ? Search(menu, [](auto& element) { return element.ClassListContains("button-primary"); }) : nullptr;
    }, where);
  }
  void OpenLetters(const std::string& partner, Place where = Place::current()) {  // whose name may stand among the friends above them, too
    Tap(partner, [&] {
      return Search(Screen::Root(), [&](auto& element) {
        auto* label = dynamic_cast<Engine::TextElement*>(&element);
        return label && label->Text() == partner && element.template GetFirstAncestor<UI::UIConversationCell>();
      });
    }, where);
  }
  void GoBack(Place where = Place::current()) {  // or away, from a page that stands alone
    Tap("back", [] {
      return Search(Screen::Root(), [](auto& element) {
        return element.ClassListContains(UI::UINavigationController::UssNavigationBack) ||
               element.ClassListContains(UI::UINavigationController::UssNavigationClose) ||
               element.ClassListContains("popup__close");
      });
    }, where);
  }
  void TapSignOut() {
    Until("the way out", [&] {
      const auto button = Find("_signOutButton");
      const bool isSeen = button && button->WorldBound().Max().y < 800;
      if (button && !isSeen) Drag({195, 600}, {0, -400});
      return isSeen;
    });
    for (int i = 0; i < 60; ++i) Frame();  // the list comes to rest
    Tap("_signOutButton");
  }
  void OpenSettings() {
    Until("the pages", [] { return Find("_directoryTab") != nullptr; });
    if (!Find("_directoryTab")->HasPseudoState(Engine::PseudoState::Checked)) Tap("_directoryTab");
    Tap("_menuButton");
    Tap("_settingsCell");
  }
  void ChooseArabic() {
    Tap("_languageButton");
    Until("what there is to say of languages", [] { return Find<UI::UILanguageSettingsMenu>() != nullptr; });
    Tap("_languageButton");
    TapText("العربية");
    TapText(Strings::save);
  }
  void Switch(std::string_view row) {
    Tap(row, [&] {
      const auto found = Find(row);
      return found ? found->Q("_toggle") : nullptr;
    });
  }
  void SignOut() {
    TapSignOut();
    TapText(Strings::yes);
  }
  void TypeCode(std::string code) {
    Until("a field for the code", [] {
      auto field = Find<UI::UIOneTimeCodeField>();
      auto* focused = UI::UITextField::FocusedTextField();
      return field && focused && focused->GetFirstAncestor<UI::UIOneTimeCodeField>() == field.get() &&
             focused->Value().empty();
    });
    Engine::InputQueue::Current().Push(Engine::TextInput{std::move(code)});
    Frame();
  }
  void Drag(Vector2 from, Vector2 way) {
    auto& input = Engine::InputQueue::Current();
    input.FingerDown(0, At(from));
    constexpr int steps = 12;
    for (int i = 1; i <= steps; ++i) {
      Frame();
      input.FingerMove(0, At(from + way * (static_cast<float>(i) / steps)));
    }
    input.FingerUp(0, At(from + way));  // at once: in a slow frame, the finger would have rested
    Frame();
  }
  void Write(std::string_view field, std::string text, Place where = Place::current()) {
    Tap(field, where);
    Engine::InputQueue::Current().Press(Engine::Key('a'), {.control = true});  // and over what is there
    Engine::InputQueue::Current().Push(Engine::TextInput{std::move(text)});
    Frame();
  }
  void OpenLogin() {
    if (!Find("_password") && !Find("_logIntoAnotherAccountButton")) Tap("_login");  // from the plaza
    Until("the way in for old users", [] { return Find("_password") || Find("_logIntoAnotherAccountButton"); });
    if (!Find("_password")) Tap("_logIntoAnotherAccountButton");
  }
  void LogIn(std::string password = "ada", std::string username = "ada", Place where = Place::current()) {
    OpenLogin();
    Write("_username", std::move(username), where);
    Write("_password", std::move(password), where);
    Tap("_login", where);
  }

  // Below the build folder, for people to look at.
  void TakePicture(std::string_view name) {
    for (int i = 0; i < 3; ++i) Frame();  // for what has only begun
    Engine::Picture last, now;
    Until("a quiet page", [&] {
      Frame(true);
      last = std::exchange(now, host->Graphics().ReadPixels());
      return now.pixels == last.pixels;
    });
    SavePicture(name);
  }
  void SavePicture(std::string_view name) {
    Frame(true);
    const auto pictures = build / "pictures";
    std::filesystem::create_directories(pictures);
    host->Graphics().ReadPixels().WritePng(pictures / fmt::format("{}.png", name));
  }

  static Ref<VisualElement> SearchIn(const Ref<VisualElement>& below, const std::function<bool(VisualElement&)>& isLike) {
    if (!below || !below->IsDisplayed()) return nullptr;
    for (auto& child : std::views::reverse(below->PhysicalChildren())) {
      if (auto found = SearchIn(child, isLike)) return found;
    }
    return isLike(*below) && below->WorldBound().width > 0 ? below : nullptr;
  }
  static inline bool hasFoundCovered = false;
  std::pair<Vector2, double> lastTap;  // where and when

  const std::filesystem::path build = std::filesystem::read_symlink("/proc/self/exe").parent_path();
  const Engine::Folders folders = Engine::Folders::Current();
  TemporaryFolder folder;
  uint16_t port = 0;
  std::unique_ptr<Loopback::Server> server;
  std::optional<Loopback::Town> town;
  Loopback::Relay relay{(StartServer(), port)};
  Engine::ManualWindow* window = nullptr;
  std::optional<ApplicationHost> host;
  std::unique_ptr<GameApplication> application;
};

}  // namespace Vaziza
