/*
 * Tests the lists of places, the way into a room, the rating of worlds and the rules of a few room
 * settings. Town stands in for the session and the command scheduler: a test queues answers, the
 * directory manager takes them through requests, and the view shows what came of them. Commands
 * are kept rather than carried out, so that a test can see where a tap would lead. Most of the
 * tests turn on order and time, so answers have to be queued before the view is added, reloaded or
 * scrolled, and frames run before the names are read. The tests at the end need no screen and call
 * plain functions.
 */
#include <deque>

#include "commands/Places.h"
#include "l10n/Settings.h"
#include "net/ISession.h"
#include "rooms/RoomInfo.h"
#include "rooms/directory/RoomDirectoryManager.h"
#include "rooms/directory/WorldDirectoryManager.h"
#include "rooms/directory/WorldInfo.h"
#include "screens/places/directory/DirectoryHelper.h"
#include "screens/places/directory/DirectoryProviders.h"
#include "screens/places/directory/UIDirectory.h"
#include "screens/places/directory/UIRoomDirectory.h"
#include "screens/places/room/RoomOptions.h"
#include "screens/places/room/RoomSettingsPickers.h"
#include "screens/places/world/UISubmitWorldReview.h"
#include "screens/places/world/UIWorldRatingsBar.h"
#include "social/INewUserJourneyManager.h"
#include "support/LoadedModules.h"
#include "ui/TouchTest.h"
#include "ui/fields/UITextField.h"
#include "ui/lists/UICollection.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

namespace {

namespace directory = fbs::room::directory;
using GetDirectory = fbs::networking::socket::room::GetDirectoryRequest;
using GetDirectorySection = fbs::networking::socket::room::GetDirectorySectionRequest;

// Answers each question about a directory after its own time, with one place, or with a page of many.
struct Town final : ModuleOf<Town, ISession, IAppCommandScheduler> {
  // With a count of 1 the place has just the given name and no further page is announced. With
  // more, the names are numbered from 0, so "Near" and 20 give Near0 to Near19.
  struct Answer {
    int Delay;
    std::string Place;  // empty: there is none
    int Count = 1;
    bool HasNews = false;  // in a list above
  };

  bool IsConnected() const override { return true; }
  Task<> SendAsync(ClientRequest) override { co_return; }
  Task<Received<void>> RequestAsync(ClientRequest, ExpectedAnswer answer) override {
    const bool isPage = answer.RequestType == GetDirectorySection::GetFullyQualifiedName();
    // Requests other than the two about directories fail, and so does one for which nothing is
    // queued. Tests use the empty queue to let a request go wrong.
    if ((!isPage && answer.RequestType != GetDirectory::GetFullyQualifiedName()) || answers.empty()) throw Error("no answer");
    // Taken off the queue before the wait, so a second request that comes meanwhile gets the next
    // answer and may overtake the first.
    const auto next = answers.front();
    answers.pop_front();
    co_await Async::Delay(next.Delay);
    // An empty place fails after its delay, while an empty queue fails at once.
    if (next.Place.empty()) throw Error("no answer");
    flatbuffers::FlatBufferBuilder out;
    std::vector<flatbuffers::Offset<directory::DirectoryEntry>> entries;
    for (int i = 0; i < next.Count; ++i) {
      const auto name = out.CreateString(next.Count == 1 ? next.Place : fmt::format("{}{}", next.Place, i));
      const auto address = fbs::room::CreateRoomAddress(out, name, fbs::room::RoomType::ThreeD, 0, name);
      entries.push_back(directory::CreateDirectoryEntry(out, name, fbs::world::CreateWorldInfo(out, address)));
    }
    const auto all = out.CreateVector(entries);
    // The finished buffer is moved to shared ownership and handed over together with the pointer
    // to its root, because that pointer leads into the buffer's memory. The type of the root
    // follows from the offset that is passed.
    const auto send = [&]<class T>(flatbuffers::Offset<T> root) {
      out.Finish(root);
      const auto buffer = std::make_shared<flatbuffers::DetachedBuffer>(out.Release());
      return Received<void>(buffer, flatbuffers::GetRoot<T>(buffer->data()));
    };
    if (isPage) co_return send(fbs::networking::socket::room::CreateGetDirectorySectionResponse(out, all));
    // An offset of 0 leaves the field out of the buffer, so a single place comes without a mark
    // for more. Otherwise the name of the section serves as that mark.
    const auto name = out.CreateString(next.Place), more = next.Count == 1 ? 0 : name;
    using enum directory::DirectorySectionType;
    std::vector sections{directory::CreateDirectorySection(out, List, name, 0, 0, all, more)};
    if (next.HasNews) {
      // The extra list repeats the first entry and has no further pages. It is put in front, so
      // the main list moves down by one section.
      const auto news = out.CreateString("news");
      const auto first = out.CreateVector(entries.data(), 1);
      sections.insert(sections.begin(), directory::CreateDirectorySection(out, List, news, 0, 0, first));
    }
    // Every answer for a whole directory brings one filter, which the test about chosen places
    // taps as a pill.
    const auto shows = out.CreateString("shows");
    const auto filter = directory::CreateDirectorySectionFilter(out, shows, shows);
    co_return send(fbs::networking::socket::room::CreateGetDirectoryResponse(out, out.CreateVector(sections),
                                                                             out.CreateVector(&filter, 1)));
  }

  void Schedule(AppCommand command) override { commands.push_back(std::move(command)); }
  bool IsInitialized() const override { return true; }
  Ref<UIView> Execute(const AppCommand&) override { return nullptr; }

  std::deque<Answer> answers;
  std::vector<AppCommand> commands;
};
MODULE_CLASS(Town)

struct Places : TouchTest {
  // The languages are static and would outlast the test, so the destructor clears them again.
  Places() { Settings::SelectedContentLanguages = {"en"}; }
  ~Places() override {
    UIView::ClearAndDisposeChildren(root);
    Settings::SelectedContentLanguages.clear();
  }
  // Gathers the names in the order of the hierarchy, with a space after each, so "Near19 Far0 "
  // means that one follows the other. Labels that are not displayed are left out, so the result
  // depends on where the list is scrolled to.
  std::string Names() const {
    std::string names;
    root.ForEachInHierarchy([&](Engine::VisualElement& element) {
      const auto* label = dynamic_cast<UILabel*>(&element);
      if (label && label->Name() == "_name" && label->IsHierarchyDisplayed()) names += label->Text() + " ";
    });
    return names;
  }
  // As a member it is destroyed after the body of the destructor above has run, so the views are
  // gone before the modules are.
  LoadedModules<Town, RoomDirectoryManager> managers{frames};
};

}  // namespace

TEST_F(Places, AreThoseThatWereAskedForLast) {
  auto& answers = Town::Instance()->answers;
  // The view asks first and gets the slow answer, and the reload five frames later gets the quick
  // one. When the old answer comes at last, it must not replace the newer.
  answers = {{300, "Old"}, {50, "New"}};
  auto view = UIView::Instantiate<UIDirectory>();
  view->SetUp(RoomDirectoryPlacement::Travel);
  root.Add(view);
  frames.Run(5);
  view->Reload(true);
  frames.Run(60);
  EXPECT_EQ(Names(), "New ");

  answers = {{0, ""}};  // what was there is better than nothing
  view->Reload(true);
  frames.Run(60);
  EXPECT_EQ(Names(), "New ");
  // The failed reload leaves the list alone but is still reported, once. Taking the errors also
  // clears them before the next step.
  EXPECT_EQ(frames.TakeErrors().size(), 1u);
  answers = {{0, "Newest"}};  // but nothing that was known before counts as newer
  view->Reload(false);
  frames.Run(60);
  EXPECT_EQ(Names(), "Newest ");

  answers = {{0, "Later"}};  // who is where has changed by then
  // After 60 seconds out of sight the list is still fresh enough: if it asked, the one queued
  // answer would show "Later" too early. After a further 120 it does ask. The clock is moved by
  // hand, since the few frames here take far less time.
  for (auto& [seconds, names] : {std::pair(60, "Newest "), std::pair(120, "Later ")}) {
    view->SetDisplay(false);
    frames.Run(2);
    frames.clock.Advance(seconds);
    view->SetDisplay(true);
    frames.Run(60);
    EXPECT_EQ(Names(), names);
  }
}

TEST_F(Places, AreStillThereForWhoHasScrolledToALaterPage) {
  // Two pages for the first visit and the same two for the reload. If the reload fetched just the
  // first page, whoever stands at Far19 would lose their place.
  Town::Instance()->answers = {{0, "Near", 20}, {0, "Far", 20}, {0, "Near", 20}, {0, "Far", 20}};
  auto view = UIView::Instantiate<UIDirectory>();
  view->SetUp(RoomDirectoryPlacement::Travel);
  root.Add(view);
  frames.Run(60);
  // The first scroll to the end brings the second page, and the second one reaches the end of
  // that.
  for (int page = 0; page < 2; ++page) {
    view->Q<UICollection>()->ScrollToEnd();
    frames.Run(10);
  }
  const auto before = Names();
  ASSERT_TRUE(before.ends_with("Far19 "));
  view->Reload(true);
  frames.Run(60);
  EXPECT_EQ(Names(), before);

  // This time the second page is late. The names are compared after each single frame, so the list
  // may not even for a moment show the first page alone while the other is on its way.
  Town::Instance()->answers = {{0, "Near", 20}, {200, "Far", 20}};
  view->Q<UICollection>()->ScrollTo({.Section = 1, .Cell = 18, .Padding = 0});  // two of the first page, and more below
  frames.Run(10);
  const auto between = Names();
  ASSERT_TRUE(between.contains("Near19 Far0 ")) << between;
  view->Reload(true);
  for (int i = 0; i < 60; ++i) {
    frames.Run(1);
    ASSERT_EQ(Names(), between) << i;
  }
}

TEST_F(Places, AreWhereOneHasLeftThem) {
  auto& answers = Town::Instance()->answers;
  answers = {{0, "Near", 20}, {0, "Far", 20}};
  auto view = UIView::Instantiate<UIDirectory>();
  view->SetUp(RoomDirectoryPlacement::Travel);
  root.Add(view);
  frames.Run(60);
  view->Q<UICollection>()->ScrollToEnd();
  frames.Run(10);
  // Captured by reference, so the last case can move the expected section to 2 after the scroll
  // has used 1.
  size_t section = 1;
  // Scrolls to cell 26, runs the change and expects the same cell at the top afterwards. With
  // twenty places on the first page that is the seventh of the second, Far6, so the place holds
  // only if both pages are there again.
  const auto expectToStay = [&](std::string_view when, const std::function<void()>& change) {
    view->Q<UICollection>()->ScrollTo({.Section = section, .Cell = 26, .Padding = 0});
    frames.Run(10);
    change();
    frames.Run(60);
    const auto place = view->Q<UICollection>()->CurrentPlace().value_or(UICollection::Place());
    EXPECT_EQ(place.Section, section) << when;
    EXPECT_EQ(place.Cell, 26) << when;
  };
  expectToStay("with a page over them when the answer comes", [&] {
    answers = {{100, "Near", 20}, {0, "Far", 20}};
    view->Reload(true);
    // The reload is under way when the view is hidden; its delayed answer comes within the 30
    // frames in which nothing is displayed, and the position has to survive that.
    frames.Run(2);
    view->SetDisplay(false);
    frames.Run(30);
    view->SetDisplay(true);
  });
  expectToStay("in a wider window", [&] {
    Screen::SetLandscape(true);
    view->Style().SetWidth(800);
  });
  expectToStay("below another list", [&] {
    // The news take the place of section 1, so the list one was reading becomes section 2. The
    // cell within it stays 26.
    answers = {{0, "Near", 20, true}, {0, "Far", 20}};
    view->Reload(true);
    section = 2;
  });
  // The orientation is shared by all tests, so it is put back here.
  Screen::SetLandscape(false);
}

TEST_F(Places, AreStillThereForWhoGetsGuests) {
  // The first two answers fill the list, and the other two are for the reload that the signal
  // below sets off.
  Town::Instance()->answers = {{0, "Near", 20}, {0, "Far", 20}, {100, "Near", 20}, {0, "Far", 20}};
  auto view = UIRoomDirectory::Instantiate(true);
  view->Style().SetFlexGrow(1);
  root.Add(view);
  frames.Run(60);
  for (int page = 0; page < 2; ++page) {
    view->Q<UICollection>()->ScrollToEnd();
    frames.Run(10);
  }
  Signal::Dispatch(Signals::NewUserJourneyStateChanged());  // there is somebody to talk to
  // Looks before it runs a frame, so the moment right after the signal is covered as well.
  for (int i = 0; i < 60; ++i) {
    ASSERT_TRUE(Names().contains("Far19 ")) << i;
    frames.Run(1);
  }
}

TEST_F(Places, AreThereUntilTheFingerThatPressesThemIsLifted) {
  auto& answers = Town::Instance()->answers;
  // The new answer is timed to come while the finger is down: the press begins 3 frames after the
  // reload and lasts for 15.
  answers = {{0, "Old"}, {100, "New"}};
  auto view = UIView::Instantiate<UIDirectory>();
  view->SetUp(RoomDirectoryPlacement::Travel);
  root.Add(view);
  frames.Run(60);
  Ref<Engine::VisualElement> place;
  // Keeps the last displayed name in the hierarchy; with a single place there is just one.
  view->ForEachInHierarchy([&](Engine::VisualElement& element) {
    if (element.Name() == "_name" && element.IsHierarchyDisplayed()) place = element.Share();
  });
  ASSERT_TRUE(place);
  const Vector2 point = place->WorldBound().Center();
  view->Reload(true);
  frames.Run(3);
  input.FingerDown(0, At(point));
  frames.Run(15);
  Release(point);
  // The tap still leads to the place that was pressed, so one command has been scheduled. The new
  // list takes over after the release.
  EXPECT_EQ(Town::Instance()->commands.size(), 1u);
  frames.Run(60);
  EXPECT_EQ(Names(), "New ");
}

TEST_F(Places, AreStillThoseThatWereChosenWhenNoOthersCome) {
  Town::Instance()->answers = {{0, "Everywhere"}};
  auto view = UIView::Instantiate<UIDirectory>();
  view->SetUp(RoomDirectoryPlacement::Travel);
  root.Add(view);
  frames.Run(60);
  // The pill belongs to the filter that came with the first answer. The queue is empty by now, so
  // the request that the tap makes fails; the old list stays and the pill must not look chosen.
  const auto shows = view->Q({}, "pill");
  ASSERT_TRUE(shows);
  Tap(*shows);  // nobody answers
  frames.Run(60);
  EXPECT_EQ(frames.TakeErrors().size(), 1u);
  EXPECT_EQ(Names(), "Everywhere ");
  EXPECT_FALSE(shows->HasPseudoState(Engine::PseudoState::Checked));
}

TEST_F(Places, CanBeAskedForAgainWhenNoneCame) {
  // The first answer fails and leaves no older list to fall back on, which is when the button to
  // try again appears. The tap uses up the second answer.
  Town::Instance()->answers = {{0, ""}, {0, "Late"}};
  auto view = UIView::Instantiate<UIDirectory>();
  view->SetUp(RoomDirectoryPlacement::Travel);
  root.Add(view);
  frames.Run(60);
  EXPECT_EQ(frames.TakeErrors().size(), 1u);
  ASSERT_TRUE(view->Q("_retry")->IsHierarchyDisplayed());
  Tap(*view->Q("_retry"));
  frames.Run(60);
  EXPECT_EQ(Names(), "Late ");
  EXPECT_FALSE(view->Q("_retry")->IsHierarchyDisplayed());
}

TEST_F(Places, AreEnteredOnceHoweverOftenTheyAreTapped) {
  auto first = std::make_shared<RoomInfo>(), second = std::make_shared<RoomInfo>();
  first->Address = RoomAddress::OfRoom("1");
  second->Address = RoomAddress::OfRoom("2");
  // Empties the list of commands as it reads it, so each call tells of the rooms entered since the
  // last one. Entering room 1 twice would give "11".
  auto entered = [] {
    std::string rooms;
    for (auto& command : std::exchange(Town::Instance()->commands, {})) {
      if (auto* route = command.As<RouteToRoom>()) rooms += route->Address->Value;
    }
    return rooms;
  };
  DirectoryHelper::OpenLocation(first);
  DirectoryHelper::OpenLocation(first);
  EXPECT_EQ(entered(), "1");
  DirectoryHelper::OpenLocation(second);  // whoever has thought better of it
  EXPECT_EQ(entered(), "2");
  // Opening the same place again at once is taken for one tap; ten seconds later it counts as a
  // new wish. Another place goes through without a wait, as the step before shows.
  frames.clock.Advance(10);
  DirectoryHelper::OpenLocation(second);
  EXPECT_EQ(entered(), "2");
}

TEST_F(Places, AreNotDislikedWithoutAWord) {
  auto sheet = UISubmitWorldReview::Instantiate(std::make_shared<WorldInfo>(), LikeStatus::None, "rating:1");
  root.Add(sheet);
  frames.Run(2);
  auto* field = sheet->Q<UITextField>().get();
  // An empty thumb leaves the earlier choice as it is, so the calls build on one another: the last
  // two still speak of the dislike from the third. A like needs no words, a dislike does, and
  // spaces are not words.
  auto canSubmit = [&](std::string_view thumb, std::string words) {
    if (!thumb.empty()) Tap(*sheet->Q(thumb));
    field->SetValue(std::move(words));
    return sheet->Q("_submit")->EnabledSelf();
  };
  EXPECT_FALSE(canSubmit("", ""));
  EXPECT_TRUE(canSubmit("_like", ""));
  EXPECT_FALSE(canSubmit("_dislike", ""));
  EXPECT_FALSE(canSubmit("", "  "));
  EXPECT_TRUE(canSubmit("", "All seats taken."));
}

TEST_F(Places, CanBeReviewedThoughTheLikeWasLost) {
  const LoadedModules<WorldDirectoryManager> worlds(frames);
  auto bar = UIView::Instantiate<UIWorldRatingsBar>();
  root.Add(bar);
  bar->BindWorld(std::make_shared<WorldProfile>(
      WorldProfile{.Info = std::make_shared<WorldInfo>(), .TimeSpent = std::chrono::minutes(5)}));
  frames.Run(2);
  // Nothing is queued in Town, so a request made for the like fails. The window for the review
  // opens all the same with the thumb chosen, while the bar itself goes back to unchosen.
  Tap(*bar->Q("_like"));
  EXPECT_TRUE(frames.RunUntil([] { return !Town::Instance()->commands.empty(); }));
  const auto* opened = Town::Instance()->commands.front().As<OpenPopup>();
  ASSERT_TRUE(opened);
  EXPECT_TRUE(opened->View->Q("_like")->HasPseudoState(Engine::PseudoState::Checked));
  EXPECT_FALSE(bar->Q("_like")->HasPseudoState(Engine::PseudoState::Checked));
  frames.TakeErrors();
  // The stored command holds the view of the window, which is let go here while the modules are
  // still loaded.
  Town::Instance()->commands.clear();
}

TEST(PlaceLists, LeaveOutWhatCannotBeShown) {
  using Kind = DirectoryProviderEntry::Kind;
  DirectoryEntry place{}, banner{};
  place.World = std::make_shared<WorldInfo>();
  banner.Banner.emplace();
  // Two of the four entries have neither a world nor a banner and are dropped, which leaves two
  // lines in their old order. An empty entry that stands alone becomes a line for the empty state
  // instead, as the last check shows.
  const auto lines = GetDirectoryProviderEntries({DirectoryEntry(), place, DirectoryEntry(), banner});
  ASSERT_EQ(lines.size(), 2u);
  EXPECT_EQ(lines[0].Type, Kind::Location);
  EXPECT_EQ(lines[1].Type, Kind::Banner);
  EXPECT_EQ(GetDirectoryProviderEntries({DirectoryEntry()}).front().Type, Kind::EmptyState);
}

TEST(RoomMenus, OfferWhatSomebodyMayDo) {
  using enum RoomOption;
  // The options come in groups, as a menu shows them, so an option is looked for in each group.
  auto has = [](const RoomState& state, RoomOption option) {
    return std::ranges::any_of(state.Options(),
                               [&](auto& group) { return std::ranges::find(group, option) != group.end(); });
  };
  const RoomState guest{}, owner{.IsOwner = true, .CanEdit = true, .CanDelete = true};
  EXPECT_TRUE(has(guest, Report) && !has(guest, Edit) && !has(guest, Delete) && !has(guest, PickUpAllFurniture));
  EXPECT_TRUE(!has(owner, Report) && has(owner, Edit) && has(owner, Delete) && has(owner, MakeHome));

  // Starts with a rented room that renews itself and changes one field at a time. Without renewal
  // the offer turns from cancelling to renewing, without a price there is nothing to renew, and
  // whoever isn't the owner can't delete it though they may edit.
  RoomState rented{.IsOwnedRoom = true, .IsOwner = true, .CanEdit = true, .HasPrice = true, .WillAutoRenew = true};
  EXPECT_TRUE(has(rented, CancelSubscription) && !has(rented, RenewSubscription));
  rented.WillAutoRenew = false;
  EXPECT_TRUE(!has(rented, CancelSubscription) && has(rented, RenewSubscription));
  rented.HasPrice = false;
  EXPECT_FALSE(has(rented, RenewSubscription));
  rented.IsOwner = false;
  EXPECT_FALSE(has(rented, Delete));
}

TEST(VisitorLimits, AreWhatTheRoomHolds) {
  for (auto text : {"2", "25"}) EXPECT_TRUE(UIMaxVisitorsField::IsValid(text, 2, 25)) << text;
  // Covers both sides of the range from 2 to 25, signs, fractions, words, nothing at all and a
  // number too long for an integer, which must be refused rather than wrap round.
  for (auto text : {"", "1", "26", "-3", "2.5", "99999999999999999999", "ten"}) {
    EXPECT_FALSE(UIMaxVisitorsField::IsValid(text, 2, 25)) << text;
  }
  // An upper limit of 0 stands for none, so 500 is fine.
  EXPECT_TRUE(UIMaxVisitorsField::IsValid("500", 2, 0));
}

}  // namespace Vaziza::UI
