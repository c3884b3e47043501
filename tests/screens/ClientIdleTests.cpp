/*
 * Takes the focus from the window, gives it back, and checks that the user notices nothing of what
 * the client then asks. One test compares the places of the letters and the friends' list frame by
 * frame, the other gathers the text of error signals while answers are lost and the server stops.
 * Both watch over a stretch of time, since they look for something that must not happen.
 */
#include "commands/AppCommandScheduler.h"
#include "commands/Main.h"
#include "commands/People.h"
#include "commands/Shop.h"
#include "core/signals/AppSignals.h"
#include "loopback/Orders.h"
#include "loopback/server/Nonsense.h"
#include "net/Session.h"
#include "screens/ClientTest.h"
#include "screens/inbox/UIInbox.h"
#include "ui/texts/UILabel.h"

namespace Vaziza {

// The window is behind others, and in front again.
static void ComeBack() {
  Signal::Dispatch(Signals::AppFocusChanged{false});
  Signal::Dispatch(Signals::AppFocusChanged{true});
}

TEST_F(ClientTest, WhoComesBackToTheWindowFindsAllLettersWhereTheyWere) {
  StartAtHome([] { Settings::ShownSafetyPopupInInbox.Set(true); });
  Tap("_inboxTab");
  const auto second = [] {
    std::vector<Ref<VisualElement>> cells;
    Search(Find<UI::UIInbox>(), [&](auto& element) {
      if (dynamic_cast<UI::UIConversationCell*>(&element)) cells.push_back(element.Share());
      return false;
    });
    // Sorted by height on the screen, so the second letter is found by its place, whatever order
    // the search meets the cells in.
    std::ranges::sort(cells, {}, [](auto& cell) { return cell->WorldBound().y; });
    return cells.size() > 1 ? cells[1] : nullptr;
  };
  Until("letters", [&] { return second() != nullptr; });
  for (int i = 0; i < 60; ++i) Frame();
  const auto place = second()->WorldBound();
  const auto friends = Find("_friendsList")->WorldBound();
  // Earlier requests are taken out first, so the one asked for at the end must come from the
  // change of focus.
  server->TakeReceived();
  ComeBack();
  for (int i = 0; i < 60; ++i) {
    Frame();
    ASSERT_EQ(second()->WorldBound(), place) << i;
    ASSERT_EQ(Find("_friendsList")->WorldBound(), friends) << i;
  }
  EXPECT_TRUE(WasAsked("GetConversationsRequestV2"));
}

TEST_F(ClientTest, WhoDoesNothingHearsOfNoLostAnswer) {
  StartAtHome([] { Settings::ShownSafetyPopupInInbox.Set(true); });
  std::string told;
  // Texts are only ever added, so an error from one round also fails the checks of later ones.
  const auto listening = Signal::AddListener<Signals::GenericError>([&](auto& error) { told += error.ErrorMessage; });
  Tap("_inboxTab");
  Until("letters", [] { return Find<UI::UIConversationCell>() != nullptr; });
  Json settings{{"socketRequestTimeout", 1}};
  Engine::DataReader fields(settings, "test");
  Session::Instance()->ReadFields(fields);
  const auto wait = [&](double seconds) {
    for (const double end = Clock::Current().Seconds() + seconds; Clock::Current().Seconds() < end;) Frame();
  };
  Loopback::Talk(*server, {.silent = 1});
  Loopback::Orders orders(*server, relay, &*town);
  for (auto* order : {"gift", "hang up", "forget", "hang up"}) {
    orders.Obey(order);
    ComeBack();  // the client asks what there is now
    wait(1.5);
    EXPECT_EQ(told, "") << order;
  }
  ComeBack();
  wait(0.2);
  StopServer();  // with the question
  wait(3);
  StartServer();
  wait(5);
  EXPECT_EQ(told, "");
}

}  // namespace Vaziza
