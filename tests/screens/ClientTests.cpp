#include <filesystem>
#include <random>
#include <ranges>

#include "app/ApplicationHost.h"
#include "app/IGame.h"
#include "app/Settings.h"
#include "core/ModuleLoader.h"
#include "core/signals/AppSignals.h"
#include "core/signals/RoomSignals.h"
#include "engine/device/Folders.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneCamera.h"
#include "engine/ui/Panel.h"
#include "engine/ui/TextElement.h"
#include "engine/window/Window.h"
#include "items/BackpackManager.h"
#include "items/CollectibleItem.h"
#include "items/IInventoryManager.h"
#include "items/InventorySignals.h"
#include "items/Item.h"
#include "l10n/RightToLeft.h"
#include "l10n/Strings.h"
#include "loopback/Faults.h"
#include "loopback/Orders.h"
#include "loopback/Server.h"
#include "loopback/Town.h"
#include "net/LoginCredentials.h"
#include "net/NetworkExceptions.h"
#include "net/RemoteEnvironment.h"
#include "net/Session.h"
#include "progress/EventSignals.h"
#include "progress/EventWallet.h"
#include "progress/IEventManager.h"
#include "rooms/IRoomDesignerManager.h"
#include "rooms/RoomInfo.h"
#include "rooms/RoomManager.h"
#include "screens/feed/UIFeed.h"
#include "screens/feed/posts/UIPostCells.h"
#include "screens/feed/posts/UIPostThumbnailCell.h"
#include "screens/inbox/UIInbox.h"
#include "screens/main/GameApplication.h"
#include "screens/main/UIHamburgerMenu.h"
#include "screens/room/UIWorldProduct.h"
#include "screens/room/events/UIBubbleIndicator.h"
#include "screens/room/events/UIDonateIndicator.h"
#include "screens/settings/DeviceSettings.h"
#include "screens/shared/UIOneTimeCodeField.h"
#include "screens/start/ProfileRegistration.h"
#include "social/User.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/InboxSignals.h"
#include "social/inbox/Message.h"
#include "support/TemporaryFolder.h"
#include "ui/AppearanceManager.h"
#include "ui/commands/LaunchLinks.h"
#include "ui/fields/UISettingToggle.h"
#include "ui/fields/UITextField.h"
#include "ui/images/UIImage.h"
#include "ui/items/UIItemCardRecyclable.h"
#include "ui/lists/UIScrollView.h"
#include "ui/pages/UINavigationController.h"
#include "ui/popups/UICoachMark.h"
#include "ui/popups/UIEventPopup.h"
#include "ui/popups/UIGenericMenu.h"
#include "world2d/ChatEvent.h"
#include "world2d/Room2D.h"
#include "world2d/characters/Avatar2D.h"
#include "world2d/furniture/Furniture.h"
#include "world2d/furniture/FurnitureAsset.h"

extern "C" __attribute__((weak)) size_t __sanitizer_get_current_allocated_bytes();

namespace Vaziza {

namespace {

using Engine::VisualElement;

// The whole client in front of a window that only exists here, and the server that it talks to. Nothing is replaced:
// the test does with fingers and keys what a user does, and looks at what is on the screen.
class ClientTest : public testing::Test {
 protected:
  ClientTest() {
    setenv("ALSOFT_DRIVERS", "null", 1);
    Engine::Folders::Current().persistent = folder.path / "persistent";
    Engine::Folders::Current().cache = folder.path / "cache";
    WriteFile(folder.path / "environments.json", server->Environments(relay.Port()));
  }
  ~ClientTest() override {
    if (application) {
      application->Dispose();
      EXPECT_TRUE(Reaches([&] { return application->IsDisposed(); }));
    }
    application = nullptr;
    host.reset();
    RemoteEnvironment::Current = nullptr;
    Engine::Folders::Current() = folders;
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

  // Frames as they would be shown, until it is so. Only something that never comes takes half a minute.
  bool Reaches(const std::function<bool()>& isSo) {
    const double end = Clock::Current().Seconds() + 30;
    while (!isSo()) {
      if (Clock::Current().Seconds() > end) return false;
      Frame();
    }
    return true;
  }
  void Until(std::string_view what, const std::function<bool()>& isSo) {
    if (Reaches(isSo)) return;
    SavePicture("what-came-instead");
    throw Error(fmt::format("This never came: {}", what));
  }
  void Frame(bool isDrawn = false) {  // drawing takes most of the time
    Engine::FrameLoop::Current().DrawEvery(isDrawn ? 1 : INT_MAX);
    host->RunFrame(*application);
    host->WaitForNextFrame();
  }

  // --- What is on the screen

  // What lies in front, if several are like that.
  static Ref<VisualElement> Search(const Ref<VisualElement>& below, const std::function<bool(VisualElement&)>& isLike) {
    if (!below || !below->IsDisplayed()) return nullptr;
    for (auto& child : std::views::reverse(below->PhysicalChildren())) {
      if (auto found = Search(child, isLike)) return found;
    }
    return isLike(*below) && below->WorldBound().width > 0 ? below : nullptr;
  }
  static Ref<VisualElement> Find(std::string_view name) {
    return Search(UIApplication::Root(), [&](auto& element) { return element.Name() == name; });
  }
  template <class T>
  static Ref<T> Find() {
    return std::dynamic_pointer_cast<T>(
        Search(UIApplication::Root(), [](auto& element) { return dynamic_cast<T*>(&element) != nullptr; }));
  }
  static Ref<VisualElement> FindText(const std::string& text) {
    return Search(UIApplication::Root(), [shown = Localization::RightToLeft::Fix(text)](auto& element) {
      auto* label = dynamic_cast<Engine::TextElement*>(&element);
      return label && label->Text() == shown;
    });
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
    Until("posts with pictures", [] { return Search(UIApplication::Root(), HasPicture) != nullptr; });
  }

  // --- What the user does

  Engine::DisplayPoint At(Vector2 point) const { return {point.x, static_cast<float>(window->Now().size.y) - point.y}; }
  void Tap(Vector2 point) {  // within a frame: on a busy machine two may take as long as a long press
    Engine::InputQueue::Current().FingerDown(0, At(point));
    Engine::InputQueue::Current().FingerUp(0, At(point));
    Frame();
    Frame();
  }
  void Tap(std::string_view what, const std::function<Ref<VisualElement>()>& find) {
    Ref<VisualElement> element;
    int still = 0;  // for so many frames: what comes may wait for one before it moves
    Until(what, [&] {  // lies still where a finger reaches it
      const Rect before = element ? element->WorldBound() : Rect();
      element = find();
      if (auto* list = element ? element->GetFirstAncestor<UI::UIScrollView>() : nullptr) list->ScrollTo(*element);
      still = element && element->WorldBound() == before ? still + 1 : 0;
      return still > 3 &&
             UIApplication::Root()->WorldBound().Contains(before.Center()) &&
             (element.get() == UI::UITextField::FocusedTextField() ||  // what is edited lies over it
              element->Contains(UIApplication::Panel()->Pick(before.Center())));
    });
    Tap(element->WorldBound().Center());
  }
  void Tap(std::string_view name) {
    Tap(name, [&] { return Find(name); });
  }
  void TapText(const std::string& text) {
    Tap(text, [&] { return FindText(text); });
  }
  void GoBack() {
    Tap("back", [] {
      return Search(UIApplication::Root(), [](auto& element) {
        return element.ClassListContains(UI::UINavigationController::UssNavigationBack);
      });
    });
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
    Frame();
    input.FingerUp(0, At(from + way));
    Frame();
  }
  void Write(std::string_view field, std::string text) {
    Tap(field);
    Engine::InputQueue::Current().Press(Engine::Key('a'), {.control = true});  // and over what is there
    Engine::InputQueue::Current().Push(Engine::TextInput{std::move(text)});
    Frame();
  }
  void OpenLogin() {
    if (!Find("_password") && !Find("_logIntoAnotherAccountButton")) Tap("_login");  // from the plaza
    Until("the way in for old users", [] { return Find("_password") || Find("_logIntoAnotherAccountButton"); });
    if (!Find("_password")) Tap("_logIntoAnotherAccountButton");
  }
  void LogIn(std::string password = "ada") {
    OpenLogin();
    Write("_username", "ada");
    Write("_password", std::move(password));
    Tap("_login");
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

}  // namespace

TEST_F(ClientTest, NewcomersPickAnAvatarAndMoveIn) {
  Start();
  Until("somebody picked on the plaza", [&, i = 0]() mutable {  // they walk about
    if (!Find("_confirmAvatarButton") && Find("_callToActionLabel")) Tap(Vector2(40 + 53 * ++i % 310, 480 + 37 * i % 230));
    return Find("_confirmAvatarButton") != nullptr;
  });
  auto confirm = [&] {
    Tap("_confirmAvatarButton");
    Until("the first question", [] { return Find("_name") != nullptr; });
  };
  confirm();
  Write("_name", "ada");
  Until("that it is taken", [] { return FindText(Strings::already_taken) != nullptr; });
  auto goOn = [&](const Localization::LocalizedString& question) {
    Until("a good answer", [&] {
      const auto next = Find("_nextButton");
      return FindText(question) && next && next->EnabledSelf() && FindText(Strings::available);
    });
    Tap("_nextButton");
  };
  Tap(Find("_suggestedContainer")->ElementAt(0)->WorldBound().Center());
  Until("that the suggested one is free", [] { return FindText(Strings::available) != nullptr; });
  Write("_name", "new comer");
  goOn(Strings::pick_your_username);
  Until("the next question", [] { return !FindText(Strings::pick_your_username) && Find("_name"); });
  Write("_name", "Newcomer");
  goOn(Strings::whats_your_name);
  Tap("_anythingButton");
  Until("the wheels", [] { return Find("_yearPicker") != nullptr; });
  Tap("_nextButton");  // born today
  TapText(Strings::i_understand);

  confirm();
  goOn(Strings::pick_your_username);
  Until("the next question", [] { return !FindText(Strings::pick_your_username); });
  goOn(Strings::whats_your_name);
  Tap("_anythingButton");
  Until("the wheels", [] { return Find("_yearPicker") != nullptr; });
  for (int i = 0; i < 8; ++i) Drag(Find("_yearPicker")->WorldBound().Center() + Vector2{0, 70}, {0, -190});
  for (int i = 0; i < 60; ++i) Frame();  // the wheel comes to rest
  Tap("_nextButton");
  Tap("_doneButton");
  Until("a room of one's own", [] {
    auto* room = VirtualWorld::Room::Current();
    return room && room->Info() && room->Info()->Name == "Newcomer’s place";
  });
  Until("where to go next", [] { return Find<UI::UICoachMark>() != nullptr; });
  const auto* account = server->FindAccount(&Loopback::Account::username, "new_comer");
  ASSERT_TRUE(account);
  EXPECT_FALSE(account->outfit.empty());

  // So far only this device knows who that is.
  OpenSettings();
  Tap("_accountManagementButton");
  TapText(Strings::complete_registration);
  Tap("_emailButton");
  auto answer = [&](const Localization::LocalizedString& question, std::string text) {
    auto page = [&] { return Find<UI::UIProfileRegistrationStep>(); };
    Until("a question", [&] { return page() && page()->Q<UI::UILabel>("_title")->Text() == std::string(question); });
    if (!text.empty()) Write("_field", std::move(text));
    Until("a good answer", [&] { return page()->Q("_nextButton")->EnabledSelf(); });
    Tap("_nextButton");
  };
  answer(Strings::email, "newcomer@mail.example");
  answer(Strings::password, "lampshade");
  answer(Strings::name, "");
  answer(Strings::username, "");
  Until("the end", [] { return !Find<UI::UIProfileRegistrationStep>(); });
  EXPECT_EQ(server->FindAccount(&Loopback::Account::username, "new_comer")->password, "lampshade");
}

TEST_F(ClientTest, TheInvitedAreWelcomed) {
  LaunchLinks links({"vaziza://referral?code=ben"}, "");
  Start();
  Until("the friend's welcome", [] { return Find("_getStartedButton") != nullptr; });
  EXPECT_FALSE(Find("_callToActionLabel"));
  Tap("_getStartedButton");
  Until("the plaza", [] { return Find("_callToActionLabel") != nullptr; });
}

TEST_F(ClientTest, NobodyIsHeldWhileSigningInOffline) {
  Start();
  Tap("_login");
  Until("the page", [] { return Find("_username") != nullptr; });
  StopServer();
  Write("_username", "ada");
  Write("_password", "ada");
  Tap("_login");
  Until("the way out", [] { return Find("_cancel") != nullptr; });
  Tap("_cancel");
  Until("the page again", [] { return !Find("_cancel") && Find("_username"); });
  Tap("_login");
  Until("the way out again", [] { return Find("_cancel") != nullptr; });
  StartServer();  // it tries again by itself, with what was typed
  Until("ada's room", [] { return VirtualWorld::Room::Current() && User::Local() && User::Local()->Name == "ada"; });
}

TEST_F(ClientTest, PhonesAreFromAnywhere) {
  Start();
  OpenLogin();
  TapText(Strings::use_phone_number);
  Tap("_countryButton");
  TapText("Albania");
  Until("its code", [] { return FindText("AL +355") != nullptr; });
}

TEST_F(ClientTest, TheWholeRoad) {
  Start();
  OpenLogin();
  window->Resize({844, 390});
  TakePicture("road-1-landscape");
  window->Resize({390, 844});
  LogIn("wrong");
  Until("why not", [&] { return FindText(Strings::incorrect_password) != nullptr; });
  TakePicture("road-2-wrong-password");
  Tap("_okayButton");
  LogIn("ada");
  UntilPosts();
  TakePicture("road-3-posts");

  auto list = [&] { return Find<UI::UIPostCell>()->GetFirstAncestor<UI::UIScrollView>(); };
  auto pullToRefresh = [&] {
    while (list()->Value() > 0) Drag({195, 200}, {0, 150});
    server->TakeReceived();
    Drag({195, 200}, {0, 180});
  };
  Drag({195, 350}, {0, -250});
  EXPECT_GT(list()->Value(), 100);
  pullToRefresh();
  Until("a refreshed list", [&] { return WasAsked("GetTimelineRequest"); });
  UntilPosts();

  // The settings change while the list loads, and nothing comes from the server.
  relay.Stall(true);
  pullToRefresh();
  OpenSettings();
  Tap("_appearanceButton");
  Tap("_darkModeButton");
  EXPECT_FALSE(UI::AppearanceManager::IsLightModeEnabled());
  GoBack();
  ChooseArabic();
  Until("Arabic", [] { return UIApplication::IsLoaded() && Localization::RightToLeft::IsEnabled(); });
  TakePicture("road-4-no-answer");
  relay.Stall(false);
  UntilPosts();
  TakePicture("road-5-dark-arabic");

  for (Vector2Int size : {Vector2Int{844, 390}, {1024, 768}}) {
    window->Resize(size);
    Until("the new size", [&] { return std::abs(Find<UI::UIFeed>()->WorldBound().width - static_cast<float>(size.x)) < 3; });
    TakePicture(fmt::format("road-6-{}x{}", size.x, size.y));
  }
  window->Resize({390, 844});

  StopServer();
  Until("the loss", [&] { return Find("_retry") != nullptr; });
  SavePicture("road-7-no-server");
  StartServer();
  Until("a connection", [&] { return !Find("_retry"); });
  UntilPosts();

  server->TakeReceived();
  window->Change().paused = true;
  Frame();
  EXPECT_TRUE(UIApplication::IsPaused());
  relay.HangUp();
  for (int i = 0; i < 5; ++i) Frame();
  window->Change().paused = false;
  Until("a new list after the pause", [&] { return WasAsked("GetTimelineRequest"); });
  UntilPosts();

  StopServer();  // which ends all sessions of that user
  StartServer("changed");
  LogIn("changed");
  UntilPosts();

  OpenSettings();
  TapSignOut();
  TapText(Strings::cancel);
  Until("the settings", [&] { return !Find<UI::UIGenericMenu>(); });
  SignOut();
  OpenLogin();
  EXPECT_TRUE(WasAsked("LogoutRequest"));
  EXPECT_FALSE(Find("_okayButton"));
  EXPECT_FALSE(Settings::HasValidLoginInfo());
}

TEST_F(ClientTest, LossesKeepNobodyWaiting) {
  Start();
  OpenLogin();
  relay.CutAfter(150);  // the first connection ends before there is a session
  LogIn();
  UntilPosts();

  OpenSettings();
  relay.HangUp();
  ChooseArabic();
  Until("Arabic", [] { return UIApplication::IsLoaded() && Localization::RightToLeft::IsEnabled(); });
  UntilPosts();

  OpenSettings();
  StopServer();
  SignOut();
  OpenLogin();
  StartServer();
  LogIn();
  UntilPosts();

  LoginCredentials other;
  other.LoginType = LoginCredentials::AnyLoginType::LoginPassword;
  other.Username = other.Password = "ben";
  Signal::Dispatch(Signals::SwitchAccount{std::make_shared<LoginCredentials>(other)});
  Until("the other one", [] { return User::Local() && User::Local()->Name == "ben"; });
  UntilPosts();
  EXPECT_FALSE(Find("_login"));
}

TEST_F(ClientTest, WhatTheServerSaysIsSeen) {
  Start([] {
    Settings::ShownSafetyPopupInVw.Set(true);
    Settings::ShownContentLanguagePicker.Set(true);
  });
  LogIn();
  Until("the home", [] { return VirtualWorld::Room::Current() && VirtualWorld::Room::Current()->IsLoaded(); });
  Loopback::Orders orders(*server, relay, &*town);
  const std::pair<const char*, std::string> seen[] = {{"spectators 42", "42"},
                                                      {"notice media", "The doors are open"},
                                                      {"notice item", "Somebody has left it here"},
                                                      {"give", "You got 50 Gold"}};
  for (auto& [order, text] : seen) {
    orders.Obey(order);
    Until(order, [&] { return FindText(text) != nullptr; });
  }
  const std::pair<const char*, std::string> asked[] = {{"survey", "I made friends"},
                                                       {"sms", Strings::maybe_later},
                                                       {"warn", Strings::ok},
                                                       {"mute", Strings::ok},
                                                       {"buy jacket-kimono", Strings::got_it}};
  for (auto& [order, answer] : asked) {
    orders.Obey(order);
    TapText(answer);
    Until("an end of it", [&] { return !FindText(answer); });
  }
  const auto players = VirtualWorld::Room::Current()->Players().size();
  orders.Obey("come");
  Until("somebody new", [&] { return VirtualWorld::Room::Current()->Players().size() == players + 1; });
  orders.Obey("leave");
  Until("the end of the visit", [&] { return VirtualWorld::Room::Current()->Players().size() == players; });
}

// Into a room where people are, a word with them, a few steps, on to another room, and home again after the next sign-in.
TEST_F(ClientTest, RoomsAreFullOfLife) {
  Start([] {
    Settings::ShownSafetyPopupInVw.Set(true);
    Settings::ShownContentLanguagePicker.Set(true);
  });
  LogIn();
  auto here = [] { return VirtualWorld::Room::Current(); };
  Until("the home", [&] { return here() && here()->IsLoaded() && here()->Players().size() > 3; });
  SavePicture("room-home");
  const std::string home = here()->Id();
  relay.HangUp();  // whose connection is restored shows a sign of life at once
  Until("a sign of life from home", [&] { return WasAsked("alive in " + home); });

  Write("_chatInput", "hello");
  Engine::InputQueue::Current().Press(Engine::Key::Enter);
  std::set<std::string> speakers;
  Connection listening = Signal::AddListener<VirtualWorld::ChatEvent>([&](auto& chat) { speakers.insert(chat.FromName); });
  Until("the word, and an answer", [&] { return speakers.contains("ada") && speakers.size() > 1; });
  Until("it above their heads", [] {
    return Search(UIApplication::Root(), [](auto& element) {
             return element.ClassListContains("chat-event--color-self");
           }) != nullptr;
  });

  bool hasCome = false;  // some servers tell the user what all others hear
  Connection coming = Signal::AddListener<Signals::PlayerJoinedRoom>([&](auto& join) { hasCome |= join.Player->IsLocal(); });
  server->Push([&](Loopback::Call& call) {
    call.roomId = home;
    const auto id = call.Text(User::Local()->Id);
    fbs::avatar::AvatarBuilder avatar(call.out);
    avatar.add_user_id(id);
    return fbs::networking::socket::room::CreateAvatarJoinedEvent(call.out, avatar.Finish());
  });
  Until("the user, once more", [&] { return hasCome; });

  auto* self = dynamic_cast<VirtualWorld::Avatar2D*>(here()->LocalPlayer());
  ASSERT_TRUE(self);
  const Vector3 start = self->Owner().Position();
  SavePicture("room-hello");
  const Vector2 floor{250, 500};
  Tap(floor);  // away from the keyboard
  Until("no cursor", [] { return !UI::UITextField::IsTextFieldFocused(); });
  double nextTap = 0;
  Until("a few steps", [&] {
    const double now = Clock::Current().Seconds();
    if (now > nextTap) Tap(floor), nextTap = now + 3;  // while the room is still being drawn nobody walks
    return Length(self->Owner().Position() - start) > 0.5f;
  });

  Tap("_directoryTab");
  TapText("Corner Cafe");
  Until("the other room", [&] { return here() && here()->IsLoaded() && here()->Id() != home; });
  EXPECT_TRUE(WasAsked("LeaveCurrentRoomEvent"));
  SavePicture("room-cafe");

  Tap("_feedTab");  // out of sight and back
  Tap("_directoryTab");
  EXPECT_NE(here(), nullptr);
  Tap("_feedTab");
  OpenSettings();
  SignOut();
  OpenLogin();
  EXPECT_EQ(here(), nullptr);
  LogIn();
  Until("the home again", [&] { return here() && here()->IsLoaded() && here()->Id() == home; });
}

// What somebody does in a day, with everybody there is: the next day it is all still there.
TEST_F(ClientTest, ADayLeavesItsTraces) {
  Start([] { Settings::ShownSafetyPopupInVw.Set(true); });
  LogIn();
  auto here = [] { return dynamic_cast<VirtualWorld::Room2D*>(VirtualWorld::Room::Current()); };
  Until("the home", [&] { return here() && here()->IsLoaded() && here()->LocalPlayer(); });

  auto& self = dynamic_cast<VirtualWorld::Avatar2D&>(*here()->LocalPlayer());
  auto findSeat = [&]() -> std::optional<Vector2> {  // that nobody has, and that can be seen
    std::set<VirtualWorld::Anchor2D*> taken;
    for (auto* avatar : here()->Entities().OfType<VirtualWorld::Avatar2D>()) taken.insert(avatar->Anchor());
    for (auto* piece : here()->Entities().OfType<VirtualWorld::Furniture>()) {
      for (int i = 0; i < std::ssize(piece->Asset()->Anchors); ++i) {
        auto* seat = VirtualWorld::TryGetAnchor(here()->Entities(), piece->Id(), i);
        if (!seat || !seat->IsSitAnimation() || taken.contains(seat)) continue;
        const Vector3 place = here()->Camera()->Now().WorldToViewport(seat->Owner().Position() + Vector3(0, 0.4f, 0));
        if (place.x > 0.05f && place.x < 0.95f && place.y > 0.2f && place.y < 0.8f) return Vector2(place.x * 390, (1 - place.y) * 844);
      }
    }
    return std::nullopt;
  };
  double nextTap = 0;
  Until("a free seat", [&] {
    const double now = Clock::Current().Seconds();
    const auto seat = now > nextTap ? findSeat() : std::nullopt;
    if (seat) Tap(*seat), nextTap = now + 10;
    return self.IsAnchored();
  });
  SavePicture("day-1-seated");

  Tap("_editRoomButton");
  Until("the designer", [] { return Find("_furniturePicker") != nullptr; });
  auto isEnabled = [](std::string_view name) { return Find(name) && Find(name)->EnabledInHierarchy(); };
  auto places = [&] {
    std::map<ObjectId, Vector3> found;
    for (auto* piece : here()->Entities().OfType<VirtualWorld::Furniture>()) found[piece->Id()] = piece->ServerPosition();
    return found;
  };
  const auto before = places();
  for (int i = 0; i < 60; ++i) Frame();
  Tap({175, 290});
  Until("the buttons of the desk", [] { return Find("_furnitureToolbar") != nullptr; });
  Drag({175, 290}, {50, 40});
  Until("a change", [&] { return isEnabled("_saveButton"); });
  Tap("_saveButton");
  Until("the desk at its new place", [&] { return places() != before; });
  Tap("_exitButton");
  const auto furnished = places();

  Tap("_cameraButton");
  for (int i = 0; i < 60 && !Find("_postButton"); ++i) Frame(true);  // it takes what is drawn
  Tap("_postButton");
  Tap("_nextButton");
  Write("_caption", "Everybody came");
  SavePicture("day-2-post");
  Tap("_shareButton");
  Until("the post at the server", [&] { return WasAsked("CreatePostRequestV2"); });
  Tap("_closeButton");

  std::string answer;
  auto canBeRead = [](const std::string& words) {  // links and emojis may stand round them
    return Search(UIApplication::Root(), [&](auto& element) {
             auto* label = dynamic_cast<Engine::TextElement*>(&element);
             return label && label->Text().contains(words);
           }) != nullptr;
  };
  Connection listening = Signal::AddListener<Signals::NewInboxMessage>([&](auto& message) {
    const auto partner = message.Conversation->Partner();
    if (partner && partner->Name == "ann_ashore") answer = message.Conversation->LastMessage->Content;
  });
  Tap("_inboxTab");
  TapText("Ann");
  Tap("_trustAndSafetyOverlayButton");  // before the first message one reads the rules
  TapText(Strings::okay);
  Write("_conversationInput", "Is there soup?");
  Tap("_sendButton");
  Until("an answer", [&] { return !answer.empty(); });
  Until("it on the page", [&] { return canBeRead(answer); });
  SavePicture("day-3-answer");
  GoBack();

  auto findAmina = [&] {
    Tap("_directoryTab");
    Tap("_menuButton");
    Tap("_searchButton");
    Write("_search", "Amina");
    Tap("@amina.eight.wheels", [] { return FindText("@amina.eight.wheels"); });
    Until("her profile", [] { return Find("_followersStat") && Find("_follow"); });
  };
  findAmina();
  Tap("_follow");
  Until("that she is followed", [] { return FindText(Strings::following) != nullptr; });
  Tap("_back");
  Tap("_cancel");  // what was found is still there

  OpenSettings();
  SignOut();
  LogIn();
  Until("the home", [&] { return here() && here()->IsLoaded() && here()->LocalPlayer(); });
  EXPECT_EQ(places(), furnished);
  Tap("_inboxTab");
  TapText("Ann");
  Until("what was said", [&] { return canBeRead("Is there soup?") && canBeRead(answer); });
  GoBack();
  findAmina();
  Until("that she is still followed", [] { return FindText(Strings::following) != nullptr; });
  Tap("_back");
  Tap("_cancel");
  Tap("_profileTab");
  Until("the post", [] { return Find<UI::UIPostThumbnailCell>() != nullptr; });
  for (int i = 0; i < 60; ++i) Frame();  // the sheet comes to rest
  Tap(Find<UI::UIPostThumbnailCell>()->WorldBound().Center());
  Until("its words", [&] { return canBeRead("Everybody came"); });
}

// Somebody is looked at, the room is boosted and photographed, and left.
TEST_F(ClientTest, RoomsAreAboutPeople) {
  Start([] { Settings::ShownSafetyPopupInVw.Set(true); });
  LogIn();
  auto here = [] { return VirtualWorld::Room::Current(); };
  Until("the home", [&] { return here() && here()->IsLoaded() && here()->Players().size() > 3; });

  size_t attempts = 0;  // a speech bubble or somebody else may be before them: then the next
  auto pressSomebody = [&] {
    std::vector<Engine::DisplayPoint> inSight;
    for (auto* player : here()->Players()) {
      const Vector3 place = here()->Camera()->Now().WorldToViewport(player->VoicePosition() + Vector3(0, 1, 0));
      const bool isInSight = place.x > 0.2f && place.x < 0.8f && place.y > 0.3f && place.y < 0.8f;
      if (isInSight && !player->IsLocal()) inSight.push_back(At({place.x * 390, (1 - place.y) * 844}));
    }
    if (inSight.empty()) return false;
    const auto point = inSight[attempts++ % inSight.size()];
    Engine::InputQueue::Current().FingerDown(0, point);
    const double end = Clock::Current().Seconds() + 1.5;
    Until("a long press", [&] { return Find("_whisper") || Clock::Current().Seconds() > end; });
    Engine::InputQueue::Current().FingerUp(0, point);
    return Find("_whisper") != nullptr;
  };
  Until("who it is", pressSomebody);
  auto rest = [&] {
    const double risen = Clock::Current().Seconds() + 0.7;
    Until("the sheet at rest", [&] { return Clock::Current().Seconds() > risen; });
  };
  rest();
  SavePicture("room-somebody");
  Tap("_close");

  Tap("_roomInfoButton");
  Until("the others", [] { return FindText("theo_side_b") != nullptr; });
  Tap("_spectatorSection");
  Until("who watches", [] { return FindText("Diego") != nullptr; });
  Engine::InputQueue::Current().Press(Engine::Key::Escape);
  Until("only the room's sheet", [] { return !Find<UI::UIPopup>(); });
  Tap("_roomBoost");
  TapText(Strings::room_boost_action.Format(1));
  Until("the boost", [&] { return !here()->Boosts().empty(); });
  SavePicture("room-info");
  Tap("_leaveButton");
  TapText(Strings::cancel);
  Until("no question", [] { return !Find<UI::UIGenericMenu>(); });
  Tap(Vector2(20, 200));  // beside the sheet

  Tap("_cameraButton");
  for (int i = 0; i < 60 && !Find("_saveButton"); ++i) Frame(true);  // it takes what is drawn
  Tap("_saveButton");
  Until("the photo", [] { return FindText(Strings::photo_saved_to_gallery) != nullptr; });

  Tap("_closeButton");

  std::optional<bool> wasBought;  // what a world offers
  UI::UIWorldProduct::Open({"world", "product"}, [&](bool bought) { wasBought = bought; });
  Until("the product", [] { return FindText("Disco cherries") != nullptr; });
  Until("the button, when nobody presses it by mistake any more", [] { return Find("_buyProduct")->EnabledInHierarchy(); });
  SavePicture("room-product");
  Tap("_buyProduct");
  Until("the purchase", [&] { return wasBought.has_value(); });
  EXPECT_TRUE(*wasBought);

  Tap("_roomInfoButton");
  rest();
  Tap("_leaveButton");
  TapText(Strings::yes);
  Until("the way into a room", [&] { return !here() && Find("_jumpInButton"); });
}

// While an event lasts, some can be pranked and others ask for things.
namespace {

struct Fair final : ModuleOf<Fair, Events::IEventManager> {
  std::optional<Events::ActiveEvent> ActiveEventData() const override {
    return Events::ActiveEvent{.Id = "fair",
                               .HudImageUrl = "addressables://Bubbles",
                               .EndsAt = Clock::Current().UtcNow() + std::chrono::hours(5)};
  }
  int64_t MaxParticipationTierTickets() const override { return 0; }
  Ref<Events::EventWallet> Wallet() const override { return std::make_shared<Events::EventWallet>(); }
};

}  // namespace

TEST_F(ClientTest, EventsPutSignsOverPeople) {
  Start([] { Settings::ShownSafetyPopupInVw.Set(true); });
  LogIn();
  auto here = [] { return VirtualWorld::Room::Current(); };
  Until("the home", [&] { return here() && here()->IsLoaded() && here()->Players().size() > 3; });

  auto lamp = std::make_shared<CollectibleDescriptor>();
  lamp->Id = "lamp";
  lamp->ThumbnailUrl = "addressables://Gold";
  const auto lamps = std::make_shared<CollectibleItem>(lamp, ItemStack{.Count = 1});
  BackpackManager::Instance()->UpdateEventData({.Collectibles = {lamps}});
  const auto order = std::make_shared<Events::DonateOrder>();
  order->CollectibleId = "lamp";
  order->Amount = 2;
  order->Level = 7;
  std::string pranked;
  for (auto* player : here()->Players()) {
    auto* avatar = dynamic_cast<VirtualWorld::Avatar2D*>(player);
    if (!avatar || avatar->IsLocal()) continue;
    if (avatar->Name().size() % 2) {
      UI::UIDonateIndicator::Show(*avatar, order, Events::DonateTrack::A);
    } else {
      UI::UIBubbleIndicator::ShowPrank(*avatar, "addressables://Bubbles");
      pranked = avatar->User()->Id;
    }
  }
  Until("what they ask for", [] { return FindText("1/2") != nullptr; });
  lamps->AddAmount(1);
  Signal::Dispatch(Signals::BackpackUpdated{});
  Until("enough", [] { return FindText("2/2") != nullptr; });
  const double glowing = Clock::Current().Seconds() + 0.7;
  Until("the glow", [&] { return Clock::Current().Seconds() > glowing; });
  SavePicture("room-event");

  int shown = 0;
  Signal::Dispatch(Events::PrankOccurring{pranked, [&] { ++shown; }});
  Until("the prank", [&] { return shown == 1; });
  Signal::Dispatch(Events::DonateOccurring{Events::DonateTrack::B, [&] { ++shown; }});
  Signal::Dispatch(Events::DonateOccurring{Events::DonateTrack::A, [&] { ++shown; }});
  Until("the donation", [&] { return shown > 1; });

  std::vector<std::unique_ptr<Module>> modules;
  modules.push_back(std::make_unique<Fair>());
  ModuleLoader fair{{}, std::move(modules)};
  bool isLoaded = false;
  auto change = [&](auto work) {
    isLoaded = false;
    Async::Run([&]() -> Task<> {
      co_await work();
      isLoaded = true;
    });
    Until("the fair", [&] { return isLoaded; });
  };
  change([&] { return fair.LoadModulesAsync(AsyncContext::CurrentOrNone()); });
  server->Push([](Loopback::Call& call) {
    const auto event = fbs::home::CreateEventWidget(call.out, call.Text("event"));
    const auto widget = fbs::home::CreateHomeWidget(call.out, fbs::home::AnyWidget::EventWidget, event.Union());
    const auto widgets = fbs::networking::socket::user::CreateWidgetsConfiguration(
        call.out, call.out.CreateVector(&widget, 1));
    return fbs::networking::socket::user::CreateVWWidgetsUpdatedEvent(call.out, widgets);
  });
  Until("the energy for it", [] { return FindText("0/0") != nullptr; });
  SavePicture("room-event-head");
  change([&] { return fair.UnloadModulesAsync(); });

  struct EventView : UI::UIView, UI::IEventPopup {
    bool CanDismiss() const override { return canDismiss; }
    bool canDismiss = false;
  };
  const auto first = Engine::Make<EventView>(), second = Engine::Make<EventView>();
  IGame::Instance->OpenEventPopup(first);
  IGame::Instance->OpenEventPopup(second);
  EXPECT_TRUE(first->IsDisposed());
  Tap({195, 100});
  EXPECT_FALSE(second->IsDisposed()) << "it has to stay";
  second->canDismiss = true;
  Tap({195, 100});
  EXPECT_TRUE(second->IsDisposed());
}

// A piece is moved, another one comes out of the inventory, and the room is like that from then on.
TEST_F(ClientTest, RoomsAreFurnished) {
  Start([] { Settings::ShownSafetyPopupInVw.Set(true); });
  LogIn();
  auto here = [] { return VirtualWorld::Room::Current(); };
  Until("the home", [&] { return here() && here()->IsLoaded(); });
  Ref<UI::UIView> designer;
  Async::Run([&]() -> Task<> {
    designer = co_await Module::Get<IRoomDesignerManager>().InstantiateAsync(dynamic_cast<VirtualWorld::Room2D&>(*here()));
    UIApplication::AddView(designer);
  });
  Until("the designer", [&] { return designer != nullptr; });
  for (int i = 0; i < 60; ++i) Frame();
  Tap({175, 290});
  Until("the buttons of the desk", [] { return Find("_furnitureToolbar") != nullptr; });
  SavePicture("designer-selected");
  auto isEnabled = [](std::string_view name) { return Find(name) && Find(name)->EnabledInHierarchy(); };
  Drag({175, 290}, {50, 40});
  Until("a change", [&] { return isEnabled("_saveButton"); });
  SavePicture("designer-moved");
  Tap("_undoButton");
  Until("no change", [&] { return !isEnabled("_saveButton"); });

  auto& room = dynamic_cast<VirtualWorld::Room2D&>(*here());
  const auto count = [&] { return room.Entities().OfType<VirtualWorld::Furniture>().size(); };
  const auto before = count();
  const auto owned = [] {
    int sum = 0;
    for (auto& item : *Module::Get<IInventoryManager>().Items()) sum += item->Count();
    return sum;
  };
  const int had = owned();
  Drag({150, 790}, {60, -410});  // out of the picker
  Until("the piece in the room", [&] { return isEnabled("_saveButton"); });
  for (int i = 0; i < 30; ++i) Frame();
  SavePicture("designer-new");
  Tap("_saveButton");
  Frame();
  designer->Dispose();  // whoever leaves at once has saved it all the same
  Until("it in the real room", [&] { return count() == before + 1; });
  for (int i = 0; i < 10; ++i) Frame();
  EXPECT_EQ(owned(), had - 1);
}

// A user who signs in anew finds the account as it was left.
TEST_F(ClientTest, WhatIsSetStaysSet) {
  Start([] { Settings::ShownSafetyPopupInVw.Set(true); });
  LogIn();
  OpenSettings();
  TakePicture("settings-1");

  Tap("_accountManagementButton");
  Tap("_emailButton");
  Write("_emailInput", "ada@example.org");
  Write("_repeatEmailInput", "ada@example.org");
  Switch("_marketingOptInToggle");
  TakePicture("settings-2-email");
  Tap("_sendVerificationEmailButton");
  Until("the proof", [] { return FindText(Strings::email_verified) != nullptr; });
  GoBack();
  Tap("_passwordButton");
  Write("_passwordInput", "ada");
  TapText(Strings::next);
  Write("_passwordInput", "lampshade");
  TakePicture("settings-2-password");
  TapText(Strings::next);
  Tap("_safetyLockButton");
  Switch("_safetyLockToggle");
  TypeCode("407118");
  TypeCode("407118");
  Tap("_confirmationToggle");
  TakePicture("settings-3-pin");
  Tap("_confirmationButton");

  Tap("_connectedAccountsButton");
  Tap("_phoneNumberCell");
  Tap("_connectButton");
  Write("_phoneField", "2025550142");
  Tap("_optInToggle");
  TakePicture("settings-4-phone");
  Tap("_nextButton");
  TypeCode("000000");
  Until("why not", [] { return FindText(Strings::incorrect_code) != nullptr; });
  TypeCode("123456");
  Until("the number", [] { return FindText("+1 202-555-0142") != nullptr; });
  TakePicture("settings-5-connected");
  GoBack();
  Tap("_privacyButton");
  Tap("_findMeButton");
  Tap("_enableFindMe");
  GoBack();
  Tap("_notificationsButton");
  Switch("_inAppNotificationsToggle");
  Until("the wish at the server", [&] { return WasAsked("SetNotificationSettingsRequest"); });
  GoBack();

  SignOut();
  LogIn("lampshade");
  OpenSettings();
  EXPECT_TRUE(Settings::PinEnabled);
  Tap("_accountManagementButton");
  Tap("_emailButton");
  Until("the address", [] { return FindText("ada@example.org") != nullptr; });
  Engine::InputQueue::Current().Press(Engine::Key::Escape);
  Until("the page before", [] { return !Find("_emailInput"); });
  GoBack();
  Tap("_connectedAccountsButton");
  Until("the number", [] { return FindText("+1 202-555-0142") != nullptr; });
  GoBack();
  Tap("_privacyButton");
  Until("who is found", [] { return FindText(Strings::on) != nullptr; });
  GoBack();
  Tap("_notificationsButton");
  Until("what was wished", [] {
    auto toggle = std::dynamic_pointer_cast<UI::UISettingToggle>(Find("_inAppNotificationsToggle"));
    return toggle && !toggle->Value();
  });
  GoBack();
  Tap("_redeemPromoCodeButton");
  Write("_redeemTextField", "LAMP-2026");
  Tap("_redeemButton");
  Until("what it wins", [] { return FindText(Strings::got_it) != nullptr; });
}

// Somebody tells of himself what is new, wins what friends brought him, and is rid of who pretends to be another.
TEST_F(ClientTest, PeopleGetAlong) {
  Start([] {
    Settings::ShownSafetyPopupInVw.Set(true);
    Settings::SeenReferrals.Set(true);
  });
  LogIn();
  Tap("_profileTab");
  Tap("_editProfile");
  Write("_bioTextField", "I water lamps.");
  TapText(Strings::save);
  Until("the new words", [] { return FindText("I water lamps.") != nullptr; });

  Tap("_friendsStat");
  TapText("Mila");
  Tap("_more");
  TapText(Strings::report_user);
  auto choose = [&](const std::string& reason) {
    Tap(reason, [&] {
      return Search(UIApplication::Root(), [&](auto& element) {
        auto* label = dynamic_cast<Engine::TextElement*>(&element);
        return label && label->Name() == "_titleLabel" && label->Text() == reason;
      });
    });
  };
  choose(Strings::report_account);
  choose(Strings::pretending_to_be_someone);
  Write("_commentField", "A lamp");
  Tap("_submitButton");
  TapText(Strings::block);
  Until("the end of a friendship", [&] { return WasAsked("BlockUserRequest"); });
  Tap("_more");
  TapText(Strings::unblock_user);
  Until("her again", [&] { return WasAsked("BlockUserRequest"); });

  Tap("_back");
  GoBack();
  TapText(Strings::showcase);
  TapText(Strings::add_my_first_item);
  Tap("something to show", [] { return Find<UI::UIItemCardRecyclable>(); });
  Until("the choice", [&] { return WasAsked("AddStorefrontListingRequest"); });
  Until("it on the profile", [] { return Find("_hamburgerButton") && Find<UI::UIItemCardRecyclable>(); });

  Tap("_hamburgerButton");
  Tap("_inviteFriendsCell");
  Tap("the first prize", [] {
    auto way = Find("_progress");
    return way && way->ChildCount() ? way->Children()[0] : nullptr;
  });
  Until("it", [] { return FindText(Strings::got_it) != nullptr; });
  SavePicture("people-prize");
}

// Whoever is not let in learns the reason, and is at home when all questions are closed.
TEST_F(ClientTest, ClosedRoomsSayWhy) {
  Start([] { Settings::ShownSafetyPopupInVw.Set(true); });
  LogIn();
  auto isAtHome = [] { return VirtualWorld::Room::Current() && !IGame::Instance->IsJoiningRoom(); };
  Until("the home", isAtHome);
  const std::string home = VirtualWorld::Room::Current()->Id();
  const std::pair<const char*, std::string> rooms[] = {{"full", Strings::world_join_room_full_title},
                                                       {"private", Strings::this_is_private_room},
                                                       {"unavailable", Strings::world_join_room_unavailable_title},
                                                       {"outdated", Strings::world_join_world_outdated_title},
                                                       {"gone", Strings::world_join_world_unavailable_title},
                                                       {"rich", "The room has moved"}};
  for (auto& [name, reason] : rooms) {
    const auto address = std::make_shared<RoomAddress>(RoomAddress::OfCodeName(name));
    Signal::Dispatch(Signals::JoinRoomRequest{.Address = address});
    Until(reason, [&] { return FindText(reason) != nullptr; });
    Tap("the way back", [] {  // the last button
      return Search(Find<UI::UIPopup>(), [](auto& element) { return dynamic_cast<UI::UIButton*>(&element) != nullptr; });
    });
    Until("the home again", [&] { return isAtHome() && !FindText(reason); });
    EXPECT_EQ(VirtualWorld::Room::Current()->Id(), home) << name;
  }

  Signal::Dispatch(Signals::JoinRoomRequest{.Address = std::make_shared<RoomAddress>(RoomAddress::OfCodeName("password"))});
  for (auto password : {"lamp", "password"}) {
    Tap("a field", [] { return Find<UI::UITextField>(); });
    EXPECT_EQ(FindText(Strings::incorrect_password_message) != nullptr, password == std::string_view("password"));
    Engine::InputQueue::Current().Push(Engine::TextInput{password});
    TapText(Strings::submit);
    Until("an answer", [&] { return isAtHome() || FindText(Strings::incorrect_password_message); });
  }
  Until("a room", isAtHome);
}

namespace {

struct EmptyRoom final : VirtualWorld::Room {
  static inline int alive = 0;
  EmptyRoom() { ++alive; }
  ~EmptyRoom() override { --alive; }
  VirtualWorld::IPlayer* LocalPlayer() const override { return nullptr; }
  std::vector<VirtualWorld::IPlayer*> Players() const override { return {}; }
  void BuildNavigation() override {}
  void UpdateWorldBounds() override {}
  bool Is3D() const override { return _info && _info->Address.IsWorld(); }
  void SetInfo(const RoomAddress& address) { _info = std::make_shared<RoomInfo>("Room", address, ""); }
};

// Lets people in sooner, later or never, and finds a reason for some of them.
struct MoodyFactory final : IRoomFactory {
  ~MoodyFactory() override { RoomManager::Instance()->UnloadRoom(false); }  // which stands in its scene
  Task<Engine::Handle<VirtualWorld::Room>> InstantiateRoom(RoomEntry entry) override {
    for (unsigned frames = chance() % 4; frames > 0; --frames) co_await Async::Yield();
    if (!isKind) {
      switch (chance() % 8) {
        case 0: throw ServerErrorException("ConnectRoomRequest", "ERR_SERVER_FULL");
        case 1: throw RequiresPasswordException("password");
        case 2: throw RequiresAdminOverrideException("private");
        case 3: throw Error("something else");
        case 4: co_await Async::Delay(1'000'000);
      }
    }
    auto& room = scene.AddNode("room").Add<EmptyRoom>();
    room.SetInfo(entry.Address);
    co_return &room;
  }
  std::mt19937 chance{24};
  bool isKind = false;
  Engine::Scene scene{"Rooms"};
};

int CountElements(VisualElement& element) {
  int count = 1;
  for (auto& child : element.PhysicalChildren()) count += CountElements(*child);
  return count;
}

}  // namespace

// Whatever happens on the way into a room, and whatever the user does meanwhile: it ends where one can go on, and leaves
// nothing behind.
TEST_F(ClientTest, NobodyIsLostBetweenRooms) {
  Start();
  LogIn();
  auto isOnTheWay = [] { return IGame::Instance && IGame::Instance->IsJoiningRoom(); };
  Until("the home", [&] { return VirtualWorld::Room::Current() && !isOnTheWay(); });
  MoodyFactory factory;
  RoomManager::Instance()->RegisterFactory(fbs::room::RoomType::Iso, factory);
  RoomManager::Instance()->RegisterFactory(fbs::room::RoomType::ThreeD, factory);
  auto& chance = factory.chance;

  auto join = [&](fbs::room::RoomType type = fbs::room::RoomType::Iso) {
    auto address = std::make_shared<RoomAddress>(RoomAddress::OfRoom(fmt::to_string(chance() % 5)));
    address->RoomType = type;
    Signal::Dispatch(Signals::JoinRoomRequest{.Address = address});
  };
  auto changeAccount = [](const std::string& name) {
    auto next = std::make_shared<LoginCredentials>();
    next->LoginType = LoginCredentials::AnyLoginType::LoginPassword;
    next->Username = next->Password = name;
    Signal::Dispatch(Signals::SwitchAccount{next});
  };
  auto press = [&](auto&& isMeant) {
    const auto button = Search(UIApplication::Root(), isMeant);
    if (!button || !button->EnabledInHierarchy()) return;
    const auto point = At(button->WorldBound().Center());
    Engine::InputQueue::Current().FingerDown(0, point);
    host->RunFrame(*application);
    Engine::InputQueue::Current().FingerUp(0, point);
    host->RunFrame(*application);
  };
  auto rest = [&] {  // the first user in a room again, by the usual way
    factory.isKind = true;
    window->Resize({390, 844});
    auto untilNothingIsAsked = [&] {
      Until("an end", [&] {
        if (isOnTheWay()) press([](auto& element) { return element.Name() == "_cancelButton"; });
        press([](auto& element) {
          return element.Name() == "_okayButton" ||
                 (dynamic_cast<UI::UIButton*>(&element) && element.template GetFirstAncestor<UI::UIGenericMenu>());
        });
        if (Find<UI::UIHamburgerMenu>()) Engine::InputQueue::Current().Press(Engine::Key::Escape);  // met by chance
        return IGame::Instance && User::Local() && !isOnTheWay() && !Find<UI::UIPopup>();
      });
    };
    untilNothingIsAsked();
    if (User::Local()->Name != "ada") {
      changeAccount("ada");
      Until("the first user", [&] { return User::Local() && User::Local()->Name == "ada" && IGame::Instance; });
      untilNothingIsAsked();
    }
    UntilPosts();  // they stay from then on
    join();
    Until("a room", [&] { return !isOnTheWay() && VirtualWorld::Room::Current(); });
    for (int i = 0; i < 30; ++i) Frame(i == 29);
    factory.isKind = false;
    return CountElements(*UIApplication::Root());
  };
  auto megabytes = [] {  // that are in use, where that is counted
    return __sanitizer_get_current_allocated_bytes ? __sanitizer_get_current_allocated_bytes() >> 20 : 0;
  };
  const int before = rest();
  const size_t memory = megabytes();
  factory.isKind = true;
  join(fbs::room::RoomType::ThreeD);
  Until("a world", [&] { return VirtualWorld::Room::Current() && VirtualWorld::Room::Current()->Is3D(); });
  for (int i = 0; i < 5; ++i) Frame();
  EXPECT_TRUE(isOnTheWay()) << "it is seen when it is loaded";
  Signal::Dispatch(Signals::WorldLoaded());
  Until("its sight", [&] { return !isOnTheWay(); });
  factory.isKind = false;

  const char* wanted = std::getenv("JOINS");  // a thousand take some minutes
  for (int joins = 0; joins < (wanted ? std::atoi(wanted) : 60);) {
    if (IGame::Instance && Session::Instance()->IsConnected() && !isOnTheWay()) {
      join(chance() % 4 ? fbs::room::RoomType::Iso : fbs::room::RoomType::ThreeD);
      ++joins;
    }
    for (unsigned frames = chance() % 4; frames > 0; --frames) host->RunFrame(*application);
    switch (chance() % 12) {
      case 0: press([](auto& element) { return element.Name() == "_cancelButton"; }); break;
      case 1: press([](auto& element) { return element.Name() == "_feedTab"; }); break;
      case 2: RoomManager::Instance()->UnloadRoom(false); break;
      case 3: if (chance() % 20 == 0) relay.HangUp(); break;
      case 4: window->Resize({int(300 + chance() % 900), int(300 + chance() % 600)}); break;
      case 5: if (chance() % 20 == 0) changeAccount(chance() % 2 ? "ada" : "ben"); break;
      case 6: Signal::Dispatch(Signals::WorldLoading()); break;
      case 7: Signal::Dispatch(Signals::WorldLoaded()); break;
      default: press([](auto& element) {
        return dynamic_cast<UI::UIButton*>(&element) && element.template GetFirstAncestor<UI::UIPopup>();
      });
    }
  }
  for (int now = rest(); now != before; now = CountElements(*UIApplication::Root())) {
    Until(fmt::format("{} elements instead of {}", before, now),
          [&] { return CountElements(*UIApplication::Root()) != now; });
  }
  EXPECT_EQ(EmptyRoom::alive, 1);
  // Both accounts, pictures that may be needed again, and the last 64 scenes with all that is in them, which the
  // software renderer keeps: up to 260 after a thousand joins, of which 20 are the program's own.
  EXPECT_LT(megabytes(), memory + 400);
}

// Somebody who doesn't read, and doesn't wait. With even seeds the window lies.
TEST_F(ClientTest, AnyTapIsAnswered) {
  auto number = [](const char* name, int otherwise) {
    const char* text = std::getenv(name);
    return text ? std::atoi(text) : otherwise;
  };
  const int seed = number("SEED", 1);
  if (const int fields = number("SPARSE", 0)) server->SetFilter(Loopback::LeaveOutOneOf(fields, seed));
  Start([&] {
    if (seed % 2 == 0) window->Resize({844, 390});
  });
  auto& input = Engine::InputQueue::Current();
  std::mt19937 chance(seed);
  for (int taps = number("TAPS", 100); taps > 0 && !application->IsDisposed(); --taps) {
    if (!IGame::Instance) {
      OpenLogin();
      LogIn();
      Until("the pages", [] { return Find("_profileTab") || Find("_profileButton"); });
    }
    const auto size = window->Now().size;
    const Vector2 point{static_cast<float>(chance() % size.x), static_cast<float>(chance() % size.y)};
    switch (chance() % 20) {
      case 0: input.Push(Engine::TextInput{"Soup?"}); break;
      case 1: input.Press(Engine::Key::Escape); break;
      case 2: Drag(point, {0, static_cast<float>(chance() % 600) - 300}); break;
      case 3: Drag(point, {static_cast<float>(chance() % 600) - 300, 0}); break;
      default: Tap(point);
    }
    for (unsigned frames = chance() % 30; frames > 0; --frames) Frame(frames == 1);  // photos need one
  }
}

// The pages as ./run shows them on a machine without a display.
struct PageLook {
  std::string_view name;
  Appearance appearance = Appearance::Light;
  std::string_view language = "en";
};
class ClientPages : public ClientTest, public testing::WithParamInterface<PageLook> {};

TEST_P(ClientPages, AreShown) {
  const PageLook& look = GetParam();
  auto take = [&](std::string_view page) { TakePicture(fmt::format("{}-{}", page, look.name)); };
  auto takeMoving = [&](std::string_view page) {  // there nobody stands still
    for (int i = 0; i < 220; ++i) Frame();
    SavePicture(fmt::format("{}-{}", page, look.name));
  };
  Start([&] {
    Settings::Appearance.Set(look.appearance);
    Settings::Language.Set(std::string(look.language));
  });
  Until("the plaza", [] { return Find("_callToActionLabel") != nullptr; });
  takeMoving("plaza");
  OpenLogin();
  take("login");
  LogIn();
  Until("the home", [] { return VirtualWorld::Room::Current() && VirtualWorld::Room::Current()->IsLoaded(); });
  takeMoving("room");
  UntilPosts();
  take("feed");
  Tap("_inboxTab");
  Until("the inbox", [] { return Find<UI::UIInbox>() != nullptr; });
  take("inbox");
  Tap("_shopTab");
  Until("the shop", [] { return FindText(Strings::coming_soon) != nullptr; });
  take("shop");
  OpenSettings();
  Until("the settings", [] { return Find("_signOutButton") != nullptr; });
  take("settings");
}
INSTANTIATE_TEST_SUITE_P(Looks, ClientPages,
                         testing::Values(PageLook{"light"}, PageLook{"dark", Appearance::Dark},
                                         PageLook{"arabic", Appearance::Light, "ar"}),
                         [](auto& info) { return std::string(info.param.name); });

TEST_F(ClientTest, RoomsAreMade) {
  Start([] { Settings::ShownSafetyPopupInVw.Set(true); });
  LogIn();
  auto here = [] { return VirtualWorld::Room::Current(); };
  Until("the home", [&] { return here() && here()->IsLoaded(); });
  const std::string home = here()->Id();
  Tap("_menuButton");
  Tap("_myRoomsCell");
  Tap("_newRoomButton");
  Write("_nameField", "Up the stairs");
  Tap("_saveButton");
  Until("the new room", [&] { return here() && here()->IsLoaded() && here()->Id() != home; });
  EXPECT_EQ(here()->Info()->Name, "Up the stairs");
  Tap("_menuButton");
  Tap("_myRoomsCell");
  Until("it in the list", [] { return FindText("Up the stairs") != nullptr; });
}

}  // namespace Vaziza
