/*
 * Main picks the parts, RunParts forks one server for a group of them and then executes this same
 * program once for each part, with the part's number and starting time as arguments. In such a
 * process Run makes a Client, whose methods put touches and keys into the input queue and run the
 * frames one by one; the times of drawn frames gather in Frames and end in Print. The parts of a
 * group share a server and a data folder, so their order matters: the first start signs in, and
 * the figures after it rely on that session.
 */
#include <GLES3/gl3.h>
#include <SDL2/SDL_video.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <fstream>

#include "app/ApplicationHost.h"
#include "commands/Items.h"
#include "commands/Main.h"
#include "commands/People.h"
#include "commands/Places.h"
#include "commands/PopupCommands.h"
#include "commands/Shop.h"
#include "core/Async.h"
#include "device/AppearanceManager.h"
#include "device/Screen.h"
#include "device/Settings.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/window/Window.h"
#include "items/ClothingItem.h"
#include "items/GameItem.h"
#include "items/InventoryManager.h"
#include "l10n/Settings.h"
#include "loopback/server/Server.h"
#include "loopback/town/Town.h"
#include "net/RemoteEnvironment.h"
#include "net/Session.h"
#include "rooms/RoomAddress.h"
#include "screens/closet/UICloset.h"
#include "screens/closet/UIItemCell.h"
#include "screens/feed/UIFeed.h"
#include "screens/feed/posts/UIPostCells.h"
#include "screens/main/GameApplication.h"
#include "screens/shop/UIShopFeaturesHeader.h"
#include "screens/shop/UITabbedShop.h"
#include "social/User.h"
#include "ui/IGame.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/VisualTreeFactory.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UITextField.h"
#include "ui/images/UIImage.h"
#include "ui/items/UIItemCardRecyclable.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UIRecyclableCell.h"
#include "ui/pages/UINavigationController.h"
#include "ui/texts/UILabel.h"
#include "world/Room.h"
#include "world3d/WorldRoom.h"
#include "world3d/characters/Character.h"

// figures: starts the client with a server of its own, uses it as a user would, and prints the figures that
// docs/performance.md explains.
namespace Vaziza::UI {

namespace {

// Real seconds, whatever a FastClock says. The steady clock is the same for all processes of the
// machine, so a time taken in RunParts can be subtracted in the client that it starts.
double Now() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

void Print(std::string_view what, std::string_view figures) {
  fmt::print("{:36}{}\n", what, figures);
  // Each figure is seen at once, even if the output goes into a file or a pipe, where it would
  // otherwise wait in the buffer.
  std::fflush(stdout);
}

using Frames = std::vector<double>;  // the seconds that each took

// Takes its own copy, because it sorts. Of 200 frames it shows number 100 as the usual one, number
// 198 as the one of 100, and number 199 as the longest, counted from 0. Up to 100 frames the last
// two are the same.
void Print(std::string_view what, Frames frames) {
  std::ranges::sort(frames);
  if (frames.empty()) throw Error(fmt::format("nothing was drawn: {}", what));
  Print(what, fmt::format("{:.1f} ms a frame, one of 100 {:.1f}, longest {:.1f}", frames[frames.size() / 2] * 1000,
                          frames[frames.size() * 99 / 100] * 1000, frames.back() * 1000));
}

// Time passes faster for the program than for everybody else.
class FastClock final : public Clock {
 public:
  // The members are initialised before the body runs, so _real is still the clock that was current
  // before this one; the other way round it would refer to itself.
  explicit FastClock(double speed) : _speed(speed) { SetCurrent(this); }
  ~FastClock() override { SetCurrent(nullptr); }
  // Keeps the time continuous. Seconds() has to be asked first, while _since and _speed still
  // belong to the old speed. At 20 s with speed 1, a change to 10 stores 20 and 20; one real
  // second later the clock says 20 + 1 * 10 = 30.
  void SetSpeed(double speed) {
    _before = Seconds();
    _since = _real.Seconds();
    _speed = speed;
  }
  double Seconds() const override { return _before + (_real.Seconds() - _since) * _speed; }
  Utc UtcNow() const override {
    return _start + std::chrono::duration_cast<Utc::duration>(std::chrono::duration<double>(Seconds()));
  }
  // Converts to real seconds: at speed 10 a delay of 60 takes 6. The speed counts at the time of
  // the call, so delays that already run are not changed by SetSpeed.
  Connection After(double seconds, std::function<void()> action) override {
    return _real.After(seconds / _speed, std::move(action));
  }

 private:
  Clock& _real = Clock::Current();
  // Has to stay below _real, which it reads: members are initialised in the order of their
  // declaration.
  const Utc _start = _real.UtcNow();
  double _before = 0, _since = 0, _speed;
};

// --- The list of 10,000 items

constexpr std::string_view Words = "Everybody who comes along brings something to eat, and one who knows the way. ";

class MixedCell final : public UIRecyclableCell {
  ELEMENT(MixedCell)

 public:
  MixedCell() : _title(Engine::Make<UILabel>()), _text(Engine::Make<UILabel>()) {
    Style().SetPaddingTop(8);
    Style().SetPaddingLeft(16);
    Style().SetPaddingRight(16);
    _text->Style().SetWhiteSpace(Engine::WhiteSpace::Normal);
    Add(_title);
    Add(_text);
  }
  // Fills a cell for an index, perhaps after it has shown another. A picture or button that was
  // once added is never taken away here, so a cell may only go from one index to another with the
  // same remainder by 3, which TypeForIndex tells the list.
  void Show(int index, const std::string& pictures) {
    _title->SetPrelocalizedText(fmt::format("Item {}", index));
    // Makes rows of different heights: the first piece has 20 to 76 of the 78 characters of Words,
    // and three rows of four get the whole sentence too. Item 5 has 65 % 57 = 8, so 28 characters
    // and the sentence; item 4 has 72 characters alone.
    _text->SetPrelocalizedText(fmt::format("{} {}", Words.substr(0, 20 + index * 13 % 57), index % 4 ? Words : ""));
    if (index % 3 == 1) {
      if (!_picture) {
        Add(_picture = Engine::Make<UIImage>());
        _picture->Style().SetHeight(160);
      }
      // One file under a hundred addresses. Items 1 and 301 share theirs, items 1 and 4 do not.
      _picture->Load(fmt::format("{}?item={}", pictures, index % 100), {.resizeMode = ImageResizeMode::ScaleToFill});
    } else if (index % 3 == 2 && !_button) {
      Add(_button = Engine::Make<UIButton>());
      _button->AddToClassList("button-primary");
      _button->Add(UILabel::PreLocalized("Answer"));
    }
  }

 private:
  const Ref<UILabel> _title, _text;
  Ref<UIImage> _picture;
  Ref<UIButton> _button;
};
ELEMENT_CLASS(MixedCell, UIRecyclableCell)

class MixedItems final : public UICollectionProvider {
 public:
  explicit MixedItems(std::string pictures) : _pictures(std::move(pictures)) {}
  Ref<UIView> CellForIndex(int) override { return Engine::Make<MixedCell>(); }
  void BindCell(UIView& cell, int index) override { static_cast<MixedCell&>(cell).Show(index, _pictures); }
  // The same remainder by which Show chooses between text alone, a picture and a button; the two
  // have to change together.
  int TypeForIndex(int index) override { return index % 3; }

 private:
  const std::string _pictures;
};

// --- The client, and its user

struct Page {
  std::string_view name;
  std::function<void()> open;
  bool isClosed = true;  // or it stays, until another tab is chosen
};

// OpenPages and UseForTenMinutes go through these in this order. A page with false is not left
// with the Escape key; the next one is simply opened from it.
const Page Pages[] = {
    {"places", [] { ScheduleCommand(RouteToRoomDirectory()); }, false},
    {"inbox", [] { ScheduleCommand(RouteToInbox()); }, false},
    {"feed", [] { ScheduleCommand(RouteToFeed()); }, false},
    {"menu", [] { ScheduleCommand(OpenHamburgerMenu()); }},
    {"profile", [] { ScheduleCommand(RouteToUserProfile{.User = User::Local(), .OpenProfileTab = true}); }},
    {"settings", [] {
      auto view = VisualTreeFactory::Instance().Instantiate(*Engine::ElementClass::Find("UISettings"));
      ScheduleCommand(OpenFullscreen{.View = std::static_pointer_cast<UIView>(view)});
    }},
    {"a new post", [] { ScheduleCommand(RouteToCreatePost()); }},
    {"finding friends", [] { ScheduleCommand(RouteToFindFriends()); }},
    {"search", [] { ScheduleCommand(ShowUniversalSearch()); }},
    {"shop", [] { ScheduleCommand(RouteToShop()); }, false},
    {"marketplace", [] { ScheduleCommand(OpenMarketplace()); }},
    {"closet", [] { ScheduleCommand(OpenCloset()); }},
};

class Client {
 public:
  Client(std::unique_ptr<Engine::Window> window, std::string environments)
      : _host(std::move(window)), _application(_host, std::move(environments)) {
    // Adds 1 for a frame that was drawn and 0 for one in which the display stayed as it was. Frame
    // compares the count before and after to learn which it was.
    _counting = Engine::FrameLoop::Current().InsertBefore(
        Engine::Phase::EndOfFrame, "Graphics", "Figures", [this] { _drawn += _host.Graphics().IsDisplayDrawn(); });
    _host.PrepareShadersAtRest();
    _application.Start();
  }
  // Disposing is only begun by the call; it takes further frames until it is done, and the host
  // has to be there for them.
  ~Client() {
    _application.Dispose();
    Until("the end", [&] { return _application.IsDisposed(); });
  }

  void SeeFirstPage(std::string_view what, double begin);
  void SignIn();  // for the first time
  void Start(double begin);
  void Rest();
  void Scroll(std::string_view what);
  void ScrollMixedItems();
  void OpenPages();
  void Travel(std::string room);
  void WatchTheRoom();
  void Minimise();
  void MeetACrowd();
  void VisitWorld(const std::string& world);
  void Shop();
  void Dress(int pieces);
  void UseForTenMinutes();

 private:
  // Runs one frame and, if something was drawn, records its time. Without a list it only lets the
  // client go on.
  void Frame(Frames* drawn = nullptr) {
    const int before = _drawn;
    const double begin = Now();
    _host.RunFrame(_application);
    // Waits for the graphics processor, so that its work is in the time as well and does not spill
    // over into the next frame.
    glFinish();
    if (drawn && _drawn > before) drawn->push_back(Now() - begin);
    // After the measurement, or the pause between frames would be counted as work.
    _host.WaitForNextFrame();
  }
  // Asks before each frame and gives up after 60 real seconds, also when the client's clock runs
  // faster. The condition may run frames itself, as the one in SignIn does.
  void Until(std::string_view what, const std::function<bool()>& isTrue) {
    for (double end = Now() + 60; !isTrue(); Frame()) {
      if (Now() > end) throw Error(fmt::format("waited in vain for {}", what));
    }
  }
  // Counts in the client's time: at speed 10, Wait(2) takes 0.2 real seconds. With 0 or less it
  // runs no frame at all.
  void Wait(double seconds, Frames* drawn = nullptr) {
    for (double end = Clock::Current().Seconds() + seconds; Clock::Current().Seconds() < end;) Frame(drawn);
  }

  template <class T>
  static Ref<T> Find(std::string_view name) {
    auto root = Screen::Root();
    auto found = root ? root->Q<T>(name) : nullptr;
    // An element without height is treated as absent, so what is in the tree but not laid out is
    // not taken for something that a user could tap.
    return found && found->WorldBound().height > 0 ? found : nullptr;
  }
  // More than a question: if the room is there but no feed is visible, it opens the feed. Until
  // asks again each frame, so the post and its picture are found some frames later.
  static bool IsPageComplete() {
    const auto* home = VirtualWorld::Room::Current();
    if (!home || !home->IsLoaded() || IGame::Instance->IsJoiningRoom()) return false;
    if (!Find<UIFeed>("")) IGame::Instance->ShowFeed({});
    auto post = Find<UIPostCell>("");
    auto picture = post ? post->Q<UIImage>() : nullptr;
    return picture && (picture->GetTexture() || picture->GetSprite());
  }

  Engine::DisplayPoint At(float x, float y) {  // in parts of the screen, from the top
    const auto size = _host.Window().Now().size;
    // Display points count from the bottom, so y is turned round. In a window of 390 x 844,
    // At(0.5, 0.8) is x 195, y 168.8.
    return {x * static_cast<float>(size.x), (1 - y) * static_cast<float>(size.y)};
  }
  // Moves one finger in eight equal steps, with a frame before each, so that the client sees a
  // movement and not a jump. From 0.8 to 0.3 the first step ends at 0.7375. With equal ends it is
  // a tap that lasts eight frames.
  void Drag(float from, float to, double after, Frames* drawn = nullptr) {
    auto& input = Engine::InputQueue::Current();
    input.FingerDown(0, At(0.5f, from));
    for (int i = 1; i <= 8; ++i) {
      Frame(drawn);
      input.FingerMove(0, At(0.5f, std::lerp(from, to, static_cast<float>(i) / 8)));
    }
    input.FingerUp(0, At(0.5f, to));
    Wait(after, drawn);
  }
  std::string UseOfProcessor();  // in ten seconds
  // Only puts the key into the queue; the page goes in the frames that the caller runs next.
  static void GoBack() { Engine::InputQueue::Current().Press(Engine::Key::Escape); }
  void Tap(const Engine::VisualElement& element) {
    auto& input = Engine::InputQueue::Current();
    // Bounds are in the units of the layout and touches in those of the window, so the center goes
    // through parts of the screen. The frame between down and up lets the client see the finger
    // rest on the element.
    const auto center = element.WorldBound().Center();
    const auto at = At(center.x / Screen::DisplayWidth(), center.y / Screen::DisplayHeight());
    input.FingerDown(0, at);
    Frame();
    input.FingerUp(0, at);
    Frame();
  }

  ApplicationHost _host;
  GameApplication _application;
  Connection _counting;
  int _drawn = 0;
};

// The program's own, and its share of files that others may use as well.
std::string Memory() {
  // Pss divides shared pages among the processes that use them. The lines are in kB, so "Pss:
  // 204800 kB" gives 200 MB. The colon in the first prefix keeps Pss_File out of it. If the file
  // cannot be read both stay 0, and that throws.
  std::ifstream file("/proc/self/smaps_rollup");
  int all = 0, files = 0;
  for (std::string line; std::getline(file, line);) {
    if (line.starts_with("Pss:")) all = std::atoi(line.c_str() + 4) / 1024;
    if (line.starts_with("Pss_File:")) files = std::atoi(line.c_str() + 9) / 1024;
  }
  if (files == 0) throw Error("the system does not tell how much memory is used");
  return fmt::format("{} + {} MB", all - files, files);
}

constexpr int Crowd = 100;

// The starting time may come from another process, as it does for the first page; then the start
// of the program is included.
void Report(std::string_view what, double begin) { Print(what, fmt::format("{:.0f} ms", (Now() - begin) * 1000)); }

void Client::SeeFirstPage(std::string_view what, double begin) {
  Until("the first page", [&] { return _host.HasShownPage(); });
  Report(what, begin);
}

// Ends with the posts on the screen. The session it leaves in the data folder is what Start waits
// for in a later process.
void Client::SignIn() {
  Until("the way in for old users", [this] {
    // Each round lets a second pass and taps again if the field has not come, so a tap that was
    // lost does no harm.
    if (Find<UITextField>("_username")) return true;
    Wait(1);  // people walk onto the plaza
    if (auto login = Find<UIButton>("_login")) Tap(*login);  // on a busy machine this may take as long as a long press
    return false;
  });
  Wait(1);  // the page slides
  const auto name = Find<UITextField>("_username");
  name->SetValue("ada");
  Find<UITextField>("_password")->SetValue("ada");
  // Looked for from the field's own navigation view and not from the screen, since a button with
  // this name was already tapped to get here.
  Tap(*name->GetFirstAncestor<UINavigationView>()->Q<UIButton>("_login"));
  Until("the posts", IsPageComplete);
}

// Does not sign in, so it needs the folder of an earlier SignIn. All three times count from the
// same beginning: they are not to be added up.
void Client::Start(double begin) {
  SeeFirstPage("first page", begin);
  Until("the session", [] { return Session::IsLoaded() && Module::Get<ISession>().IsConnected(); });
  Report("signed in", begin);
  Until("the posts", IsPageComplete);
  Report("all posts with their pictures", begin);
}

std::string Client::UseOfProcessor() {
  timespec before, after;
  // This clock adds up all threads of the process, so the result may be above 100 %. Half a second
  // of work in ten is 5 %.
  clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &before);
  // Frame only compares the count within one frame, so it may start from 0 again here.
  _drawn = 0;
  int frames = 0;
  const double begin = Now();
  for (; Now() < begin + 10; ++frames) Frame();
  clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &after);
  const double used = double(after.tv_sec - before.tv_sec) + double(after.tv_nsec - before.tv_nsec) / 1e9;
  return fmt::format("{:.1f} % of a core, {:.0f} frames a second, {:.1f} of them drawn", 100 * used / (Now() - begin),
                     frames / (Now() - begin), _drawn / 10.0);
}

void Client::Rest() {
  Wait(6);  // what moved has come to rest, and the shaders of other pages are there
  Print("processor at rest", UseOfProcessor());
  Print("memory at rest", Memory());
}

void Client::Scroll(std::string_view what) {
  Frames frames;
  // Four drags upwards, four back, and all that twice, so the list ends about where it began. The
  // 0.7 s after each drag are recorded too, while the list still glides.
  for (int i = 0; i < 16; ++i) {
    const bool up = i % 8 < 4;
    Drag(up ? 0.8f : 0.3f, up ? 0.3f : 0.8f, 0.7, &frames);
  }
  Print(what, std::move(frames));
}

void Client::ScrollMixedItems() {
  auto list = Engine::Make<UICollection>();
  auto cells = Engine::Make<UICollectionCells>();
  list->AddToClassList("overlay");
  list->Style().SetBackgroundColor(Color::White());
  list->Add(Engine::Make<UICollectionSection>(cells));
  list->InitializeSections();
  AddToScreen(list);
  cells->SetProvider(std::make_shared<MixedItems>(RemoteEnvironment::Current->LegacyCdnUrl() + "../day.webp"));
  list->PerformUpdates([&] { cells->AddCells(10000); });
  // These frames are not recorded: making the list is not part of scrolling it.
  Wait(1);
  Scroll("scrolling 10,000 mixed items");
  list->RemoveFromHierarchy();
  list->Dispose();
}

// Each for the first time. The longest frame is the one that makes the page; in the others it slides in, or goes.
void Client::OpenPages() {
  Frames slides;
  std::vector<std::pair<double, std::string_view>> openings;
  for (auto& [name, open, isClosed] : Pages) {
    Frames frames;
    // Run within the next frame, so that its work is in that frame's time. Called right here,
    // making the settings, for example, would fall between two frames and be missed.
    Async::RunNextFrameOnMainThread(open);
    Wait(1, &frames);
    if (frames.empty()) throw Error(fmt::format("there is no page: {}", name));
    const auto longest = std::ranges::max_element(frames);
    openings.emplace_back(*longest, name);
    // The longest frame goes to the openings alone; left in, it would count among the slides as
    // well.
    frames.erase(longest);
    slides.insert(slides.end(), frames.begin(), frames.end());
    if (isClosed) GoBack();
    Wait(1, &slides);
  }
  // Pairs compare by their seconds first, so the slowest page comes first.
  std::ranges::sort(openings, std::greater());
  std::string all;
  for (auto& [seconds, name] : openings) all += fmt::format("{}{} {:.0f} ms", all.empty() ? "" : ", ", name, seconds * 1000);
  Print("opening pages", all);
  Print("pages that slide", std::move(slides));
}

void Client::WatchTheRoom() {
  IGame::Instance->ShowWorld();
  Wait(2);
  Frames frames;
  Wait(5, &frames);
  Print("people in a room", std::move(frames));
  Scroll("a room that is dragged about");
}

// Hidden, which is the same to the client: there may be no desktop that minimises it.
void Client::Minimise() {
  auto* window = SDL_GL_GetCurrentWindow();
  // Without a window on the desktop there is nothing to hide, and no figure is printed.
  if (!window) return;
  SDL_HideWindow(window);
  Wait(1);
  Print("minimised, in a room", UseOfProcessor());
  SDL_ShowWindow(window);
}

void Client::MeetACrowd() {
  // More than 100, so the user and the whole crowd. The server brings them while the frames run
  // here.
  Until("a hundred people", [] { return VirtualWorld::Room::Current()->Players().size() > Crowd; });
  Wait(10);  // all are dressed
  WatchTheRoom();
  Print("memory there", Memory());
}

// Twice: from the second time on its files are there.
void Client::VisitWorld(const std::string& world) {
  double begin = 0;
  for (int visit = 0; visit < 2; ++visit) {
    ScheduleCommand(RouteToWorldProfile{.WorldId = world});
    Until("the page of a world", [] { return Find<UIButton>("_enterWorld") != nullptr; });
    Wait(2);
    // Set anew on each visit, so the time that is reported belongs to the second. The trip to the
    // café after the first makes the second a real entry.
    begin = Now();
    Tap(*Find<UIButton>("_enterWorld"));
    Until(world, [] { return WorldRoom::Current() && !IGame::Instance->IsJoiningRoom(); });
    Frame();
    if (visit == 0) Travel("corner-cafe");
  }
  Report(fmt::format("from the tap into {}", world), begin);
  auto& client = WorldRoom::Current()->Client();
  // Ten are the nine with whom the server fills each world, and the user. The count is needed
  // besides the outfits, because a condition on all players is also true when there are none.
  Until("ten people", [&] {
    return client.Players().size() >= 10 && std::ranges::all_of(client.PlayersIn(*client.World().Active()), [](auto& player) {
      return player->Character() && player->Character()->IsOutfitLoaded();
    });
  });
  Wait(2);
  Frames resting, walking;
  Wait(5, &resting);
  for (int i = 0; i < 8; ++i) {
    Drag(0.45f, 0.45f, 0, &walking);  // a tap
    Wait(0.6, &walking);
  }
  Print(fmt::format("{} with ten people", world), std::move(resting));
  Print("while one walks there", std::move(walking));
  Print("memory there", Memory());
  Travel("corner-cafe");
}

// On the second tab of all clothes there are a thousand things.
void Client::Shop() {
  ScheduleCommand(RouteToShop());
  Until("the shop", [] { return Find<UIFeatureButton>("_collections") != nullptr; });
  Wait(2);
  Tap(*Find<UIFeatureButton>("_collections"));
  // Looks again on each call and gives null until both the page and its tab are there.
  const auto clothes = [] {
    auto page = Find<UITabbedShop>("");
    return page ? page->Q<Engine::VisualElement>("_tab1") : nullptr;
  };
  Until("its tabs", [&] { return clothes() != nullptr; });
  Wait(2);
  const double begin = Now();
  Tap(*clothes());
  // A loop of its own, because Until does not record frames.
  Frames opening;
  while (!Find<UIItemCardRecyclable>("")) Frame(&opening);
  Report("a tab with 1,000 things", begin);
  Wait(2, &opening);
  Print("until all is there", std::move(opening));
  Scroll("scrolling them");
  GoBack();
  Wait(1);
}

// So many owned pieces hang in the closet. Each of a few is put on and taken off, and then again: its files are there.
void Client::Dress(int pieces) {
  std::vector<Ref<const GameItem>> copies;
  const auto owned = InventoryManager::Instance()->ItemsOf<ClothingItem>();
  // Needs at least one owned piece, whose kinds are then repeated in turn. With 40 owned and 5,000
  // wanted, 4,960 copies are made.
  while (std::ssize(copies) + std::ssize(owned) < pieces) {
    auto copy = owned[copies.size() % owned.size()]->ToGameItem(1);
    const int number = static_cast<int>(copies.size()) + 1;
    // Each copy gets a number and a StackId of its own, the first 000000000000000000000001, so
    // that they are separate pieces and not one piece many times.
    copy->Metadata = std::make_shared<const ItemMetaData>(
        ItemMetaData{.NFIItemData = NFIItemMetadata{.StackId = fmt::format("{:024x}", number), .Number = number}});
    copies.push_back(std::move(copy));
  }
  TakeIn(copies);
  Wait(1);
  Frames opening, taps;
  ScheduleCommand(OpenCloset{.PageId = "tops"});
  Wait(4, &opening);
  for (int round = 0; round < 4; ++round) {
    for (int i = 0; i < 4; ++i) {
      // Collected anew before each tap, as the cells may have changed. Those without height are
      // passed over, and at() throws if fewer than four are visible.
      std::vector<Ref<Engine::VisualElement>> cells;
      const std::function<void(const Engine::VisualElement&)> collect = [&](auto& element) {
        for (auto& child : element.PhysicalChildren()) {
          if (dynamic_cast<UIItemCell*>(child.get()) && child->WorldBound().height > 0) cells.push_back(child);
          else collect(*child);
        }
      };
      collect(*Find<UICloset>(""));
      Tap(*cells.at(static_cast<size_t>(i)));
      Frames after;
      Wait(0.7, &after);
      // The first two rounds put on and take off while files may still be loaded. Only the last
      // two count, which makes 8 values, one for each tap.
      if (round > 1) taps.push_back(std::ranges::max(after));
    }
  }
  TakeIn({}, copies);
  GoBack();
  Wait(1);
  Print(fmt::format("the closet with {} pieces opens", pieces), std::move(opening));
  Print("a tap on one of them, longest frame", std::move(taps));
}

// Needs a current room, and one other than the destination: arrival is told by a changed id, so a
// trip to where the user already is would wait in vain.
void Client::Travel(std::string room) {
  const std::string before = VirtualWorld::Room::Current()->Id();
  ScheduleCommand(RouteToRoom{.Address = std::make_shared<RoomAddress>(RoomAddress::OfCodeName(room))});
  Until(room, [&] {
    const auto* here = VirtualWorld::Room::Current();
    return here && here->IsLoaded() && !IGame::Instance->IsJoiningRoom() && here->Id() != before;
  });
  Wait(3);
}

void Client::UseForTenMinutes() {
  constexpr const char* rooms[] = {"vinyl-evening", "house-concert", "corner-cafe", "saturday-kitchen", "roof-at-dusk",
                                   "lemon-garden", "lemonade-beach", "marshmallow-night", "tiger-library", "arcade-midnight"};
  std::string memory = Memory();
  for (int minute = 0; minute < 10; ++minute) {
    const double end = Clock::Current().Seconds() + 60;
    // Down by 4 * 0.5 = 2 heights of the screen and back by 5 * 0.6 = 3, so the last drags pull
    // beyond the top.
    for (int i = 0; i < 4; ++i) Drag(0.8f, 0.3f, 2);
    for (int i = 0; i < 5; ++i) Drag(0.3f, 0.9f, 2);  // and refreshes
    auto* pages = UINavigationController::Get(Find<UIFeed>("").get());
    pages->Push(UIView::Instantiate<UIFeed>());
    Wait(3);
    pages->Pop();
    Wait(2);
    for (auto& page : Pages) {
      page.open();
      Wait(1);
      if (page.isClosed) GoBack();
      Wait(1);
    }
    Travel(rooms[minute]);
    // Even minutes are dark and Arabic, odd ones light and English, so each minute changes both
    // and the last ends light and English.
    AppearanceManager::SetAppearance(minute % 2 ? Appearance::Light : Appearance::Dark);
    Wait(2);
    Settings::Language.Set(minute % 2 ? "en" : "ar");
    UIApplication::Restart();
    Frame();
    Until("the pages in the other language", [&] { return UIApplication::IsLoaded() && IsPageComplete(); });
    // Fills up the minute by the client's clock, 6 real seconds at speed 10. If the steps took
    // longer, it does not wait.
    Wait(std::max(end - Clock::Current().Seconds(), 0.0));
    memory += ", " + Memory();
  }
  Print("after 0 to 10 minutes of use", memory);
}

// --- The processes

// Answers until the program ends.
[[noreturn]] void Serve(const std::string& environments, double speed, int crowd, int ready) {
  // If the parent dies before it can kill the server, the system does it, and no server is left
  // behind.
  prctl(PR_SET_PDEATHSIG, SIGKILL);
  namespace feed = fbs::networking::socket::feed;
  // Made before the server and the town, so that they live by this clock from the beginning.
  FastClock clock(speed);
  // Found from the program's own place, so it does not matter in which folder it is started.
  const auto content = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content";
  Loopback::Server server;
  server.AddAccount("ada", "ada");
  server.ServeFiles(content);
  server.KnowItems(content / "server/items");
  Loopback::Town town(server, content);  // the user is at home, behind the feed
  for (auto* world : {"harbour", "roofs"}) town.FillWorld(world, 9);
  server.Answer([](Loopback::Call& call, const feed::GetTimelineRequest&) {
    std::vector<flatbuffers::Offset<fbs::feed::Post>> posts;
    for (int i = 0; i < 30; ++i) {
      constexpr std::string_view pictures[] = {"day", "night", "sunrise"};
      // A FlatBuffers table cannot be begun while another is being built, nor a string written
      // then, so author and texts come before the PostBuilder.
      auto author = fbs::user::CreateUserStatus(call.out, call.User(*call.account));
      // Captions grow from 20 to 78 characters, the last being all of Words.
      auto id = call.Text(fmt::format("{:024x}", 0xf00000 + i)), caption = call.Text(Words.substr(0, 20 + i * 2));
      // Three files under 30 addresses, so each post asks for a picture of its own.
      auto url = call.Text(call.server.Address(fmt::format("/content/{}.webp?post={}", pictures[i % 3], i)));
      fbs::feed::PostBuilder post(call.out);
      post.add_id(id);
      post.add_type(fbs::feed::PostType::Photo);
      post.add_caption(caption);
      post.add_author(author);
      post.add_media_url(url);
      posts.push_back(post.Finish());
    }
    return feed::CreateGetTimelineResponse(call.out, call.out.CreateVector(posts));
  });
  std::vector<std::string> pictures;
  for (auto& file : std::filesystem::directory_iterator(content / "items")) pictures.push_back(file.path().filename());
  server.Answer([pictures](Loopback::Call& call, const fbs::networking::socket::shop::GetShopItemTabRequest&) {
    using namespace fbs::item;
    auto& out = call.out;
    std::vector<flatbuffers::Offset<fbs::shop::ShopItemEntry>> things;
    for (int i = 0; i < 1000; ++i) {
      const auto& picture = pictures[static_cast<size_t>(i) % pictures.size()];
      // Starts at 0 to 39, so twelve characters are always left in Words. Rarities go from 1 to 6,
      // and every fiftieth thing differs in its last argument.
      const auto id = call.Text(fmt::format("thing-{}", i)), name = call.Text(Words.substr(i % 40, 12));
      const auto url = call.Text(call.server.Address(fmt::format("/content/items/{}?thing={}", picture, i)));
      const auto cost = CreateCurrencyCost(out, 10 + i, CurrencyType::Gold);
      const auto rarity = static_cast<ItemRarity>(1 + i % 6);
      const auto metadata = CreateDescriptorMetadata(out, name, CreateShopAttributes(out, cost, 0, rarity));
      GameItemBuilder item(out);
      item.add_id(id);
      item.add_type(GameItemType::Clothing);
      item.add_amount(1);
      item.add_text(name);
      item.add_image_url(url);
      item.add_descriptor_metadata(metadata);
      things.push_back(fbs::shop::CreateShopItemEntry(out, item.Finish(), i % 50 == 0));
    }
    return fbs::networking::socket::shop::CreateGetShopItemTabResponse(out, out.CreateVector(things));
  });
  // The stream is a temporary and closes the file at the end of the statement. Only then does the
  // byte go into the pipe, so no client finds the file missing or half written.
  std::ofstream(environments) << server.Environments();
  if (write(ready, "", 1) != 1) _exit(1);
  for (;; sleep(1)) server.Exclusively([&] { town.LetCrowdCome(crowd); });  // once there is somebody to see it
}

// Goes to the client's process as a number and is cast back in main; both run the same program, so
// the order here is free.
enum class Part { FirstStart, FirstStartInWindow, Figures, FiguresInWindow, Worlds, Crowd, TenMinutes };
constexpr double Speed = 10;  // of the ten minutes

void Run(const std::string& environments, double begin, Part part) {
  constexpr Vector2Int size{390, 844};
  // Declared before the client and so destroyed after it: the client still runs frames while it
  // ends.
  FastClock clock(1);
  const bool hasWindow = part == Part::FirstStartInWindow || part == Part::FiguresInWindow;
  Client client(hasWindow ? Engine::Window::Open("Vaziza", size) : std::make_unique<Engine::ManualWindow>(size, 1.0f),
                environments);
  if (part == Part::FirstStart || part == Part::FirstStartInWindow) {
    fmt::print("{}\n", hasWindow ? "In a window" : "Without a window");
    client.SeeFirstPage("first page, the very first time", begin);
    return client.SignIn();
  }
  if (part == Part::Worlds) {
    client.SignIn();
    for (auto* world : {"harbour", "roofs"}) client.VisitWorld(world);
    return;
  }
  if (part == Part::Crowd) {
    client.SignIn();
    return client.MeetACrowd();
  }
  if (part == Part::TenMinutes) {
    client.SignIn();
    // Only now, so that signing in happens at the usual speed. The server has run at Speed since
    // its start.
    clock.SetSpeed(Speed);
    return client.UseForTenMinutes();
  }
  // From here on the order counts: OpenPages wants pages that were not opened before, so Shop and
  // Dress come later, and Minimise needs the room that WatchTheRoom shows.
  client.Start(begin);
  client.Rest();
  client.Scroll("scrolling the feed");
  client.ScrollMixedItems();
  client.OpenPages();
  client.WatchTheRoom();
  client.Minimise();
  client.Shop();
  client.Dress(5'000);
}

// With a server and files of their own, one after another.
bool RunParts(std::initializer_list<Part> parts, double speed = 1, int crowd = 0) {
  std::string name = std::filesystem::temp_directory_path() / "vaziza-figures-XXXXXX";
  // Replaces the six X in name itself, which is why it gets the string's own characters.
  const std::filesystem::path folder = mkdtemp(name.data());
  const std::string environments = folder / "environments.json";
  // Set before the fork, so the server and all clients inherit it. One folder for the group lets a
  // later part find the session and cache of an earlier one.
  setenv("XDG_DATA_HOME", folder.c_str(), 1);
  setenv("XDG_CACHE_HOME", (folder / "cache").c_str(), 1);
  int ready[2];
  if (pipe(ready) != 0) throw Error("there is no pipe");
  const pid_t server = fork();
  if (server == 0) Serve(environments, speed, crowd, ready[1]);
  // With its own end closed, the parent reads an end of file if the server dies before it is
  // ready; otherwise it would wait forever.
  close(ready[1]);
  char byte;
  bool isFine = read(ready[0], &byte, 1) == 1;
  for (Part part : parts) {
    // Taken before the fork, so that starting the process belongs to the time until the first
    // page.
    const auto begin = fmt::format("{}", Now()), number = fmt::format("{}", static_cast<int>(part));
    const pid_t client = fork();
    if (client == 0) {
      // A new program and not only a fork, so each client starts from nothing, as it does for a
      // user. The name "part" tells main that it is one.
      execl("/proc/self/exe", "part", environments.c_str(), begin.c_str(), number.c_str(), nullptr);
      _exit(1);
    }
    int status = 1;
    waitpid(client, &status, 0);
    // Also false after a crash, since a signal makes the status other than 0. The remaining parts
    // run all the same.
    isFine = isFine && status == 0;
  }
  kill(server, SIGKILL);
  // Waits until the server is gone before its folder is removed.
  waitpid(server, nullptr, 0);
  std::filesystem::remove_all(folder);
  return isFine;
}

}  // namespace

}  // namespace Vaziza::UI

// Without arguments all parts run; otherwise those that are named.
int main(int count, char** arguments) {
  using namespace Vaziza::UI;
  auto isWanted = [&](std::string_view part) {
    return count == 1 || std::ranges::find(arguments + 1, arguments + count, part) != arguments + count;
  };
  try {
    // Asked first, since the arguments of a client's process are a file and two numbers, not names
    // of parts.
    if (arguments[0] == std::string_view("part")) {
      Run(arguments[1], std::atof(arguments[2]), static_cast<Part>(std::atoi(arguments[3])));
      return 0;
    }
    // Without a desktop the parts in a window are left out, even if they are named, and that is
    // not a failure.
    const bool hasScreen = getenv("DISPLAY") || getenv("WAYLAND_DISPLAY");
    bool isFine = !isWanted("no-window") || RunParts({Part::FirstStart, Part::Figures});
    // &= works on a value that RunParts has already returned, so a failure before does not keep
    // later parts from running.
    if (hasScreen && isWanted("window")) isFine &= RunParts({Part::FirstStartInWindow, Part::FiguresInWindow});
    if (isWanted("worlds")) isFine &= RunParts({Part::Worlds});
    if (isWanted("crowd")) isFine &= RunParts({Part::Crowd}, 1, Crowd);
    if (isWanted("ten-minutes")) isFine &= RunParts({Part::TenMinutes}, Speed);
    return isFine ? 0 : 1;
  } catch (const std::exception& error) {
    fmt::print(stderr, "figures: {}\n", error.what());
    return 1;
  }
}
