/*
 * Plays a crew's life through the founder's client, while the other members act directly at the
 * loopback server. The test switches between the two: it taps and writes on the pages, lets
 * somebody else send a request, and waits until the client shows the result. What is done at the
 * server goes through Exclusively. The parts build on one another, so the crew, its members and
 * its changed name are carried from the founding to the last goodbye.
 */
#include "ClientTest.h"
#include "commands/AppCommandScheduler.h"
#include "commands/Events.h"
#include "events/IEventManager.h"
#include "l10n/strings/screens.h"
#include "screens/crews/CrewCells.h"
#include "screens/crews/UICrewEvents.h"
#include "screens/crews/UICrewMemberList.h"
#include "screens/crews/UICrewProfile.h"
#include "screens/events/Settings.h"
#include "screens/events/UIEventInfo.h"
#include "screens/inbox/UIPickUserCell.h"
#include "screens/inbox/conversation/UIConversation.h"
#include "screens/safety/Settings.h"
#include "social/Crew.h"
#include "social/User.h"

namespace Vaziza {

namespace crew = fbs::networking::socket::crew;
namespace style = fbs::networking::socket::events::style;
using fbs::crew::CrewRank;

struct CrewClientTest : ClientTest {
  // The account has to exist, as the result of the search is dereferenced unasked. It is called
  // from within Exclusively, like the other uses of the server here.
  Loopback::Account& Account(std::string_view name) { return *server->FindAccount(&Loopback::Account::username, name); }
  template <class F>
  void LetDo(std::string_view who, F write) {  // at another client
    // The account is looked up inside the lock. An empty answer fails the test; what a filled one
    // says isn't looked at.
    server->Exclusively([&] { EXPECT_FALSE(server->Do(Account(who), write).empty()); });
  }
  // Gives an empty name without a user or without a crew, so it can be polled at times when either
  // is missing.
  static std::string CrewOfUser() { return User::Local() && User::Local()->Crew ? User::Local()->Crew->Name : ""; }
  void OpenCrew() {
    Until("the pages", [] { return Find("_directoryTab") != nullptr; });
    // The tab is tapped just when it isn't the chosen one, so this works from other tabs and from
    // the directory itself.
    if (!Find("_directoryTab")->HasPseudoState(Engine::PseudoState::Checked)) Tap("_directoryTab");
    Tap("_menuButton");
    Tap("_crewCell");
  }
  template <class Cell>
  void TapIn(const std::string& text, std::string_view name) {  // an element of the line that has that text
    // Goes from the text up to its cell and from there down to the named element, because the
    // lines of a list repeat the same names. Text outside such a cell gives nothing, and so does a
    // line that isn't there yet.
    Tap(name, [&]() -> Ref<VisualElement> {
      const auto label = FindText(text);
      auto* cell = label ? label->GetFirstAncestor<Cell>() : nullptr;
      return cell ? cell->Q(name) : nullptr;
    });
  }
};

// A crew's life, as its founder sees it.
TEST_F(CrewClientTest, ACrewIsFoundedAndLost) {
  Start([] {
    Settings::ShownSafetyPopupInVw.Set(true);
    Settings::ShownSafetyPopupInInbox.Set(true);
    Settings::ShownStyleHint.Set(true);
  });
  OpenLogin();
  Write("_username", "ben");
  Write("_password", "ben");
  Tap("_login");

  server->Exclusively([&] { Exchange(Account("ben"), "sold a lamp", {.gets = {{Loopback::Goods::Type::Gold, 500}}}); });
  OpenCrew();
  Tap("_createButton");
  Write("_nameField", "Lamp Lighters");
  Write("_bioField", "Dusk is when we start.");
  Tap("_accessButton");
  Tap("_toggle");
  GoBack();
  Tap("_editLogoButton");
  Tap("an emblem", []() -> Ref<VisualElement> {
    const auto row = Find("_emblemSection");
    // The fifth child of the section. While the page isn't there, the null result says that there
    // is nothing to tap yet.
    return row ? row->ElementAt(4) : nullptr;
  });
  TakePicture("crew-flag");
  Tap("_saveButton");
  TakePicture("crew-new");
  Tap("_nextButton");
  Write("_searchInput", "ann");
  Tap("ann", [] { return Find<UI::UIPickUserCell>(); });
  TakePicture("crew-guests");
  Tap("_createButton");
  // Waits for the user's data as well as the page: the crew's id is read from the user right
  // below, without a check.
  Until("the crew", [] { return CrewOfUser() == "Lamp Lighters" && Find<UI::UICrewProfile>(); });

  // Somebody finds it, asks, is let in and rises.
  const std::string id = User::Local()->Crew->Id;
  server->Exclusively([&] { town->SetCrewRank(Account("ada"), "NONE"); });
  LetDo("ada", [](Loopback::Call& call) { return crew::CreateFindCrewsRequest(call.out, call.Text("lamp light")); });
  server->Exclusively([&] { server->AddAccount("cleo", "cleo"); });
  // Two people ask, so that one request is left when the first has been accepted. The double tap
  // further down needs it.
  for (auto who : {"ada", "cleo"}) {
    LetDo(who, [&](Loopback::Call& call) { return crew::CreateJoinCrewRequest(call.out, call.Text(id)); });
  }
  // Whoever looks at its founder sees it, too.
  server->Exclusively([&] {
    const auto answer = server->Do(Account("ada"), [&](Loopback::Call& call) {
      return fbs::networking::socket::user::CreateGetMiniProfileRequest(call.out, call.Text(Account("ben").id));
    });
    EXPECT_NE(answer.find("Lamp Lighters"), std::string::npos);
  });
  Until("their request", [] { return Find("_pendingApprovalContainer") != nullptr; });
  TakePicture("crew-founded");
  Tap("_pendingApprovalContainer");
  Until("both", [] { return FindText("ada") && FindText("cleo"); });
  TapIn<UI::UICrewPendingCell>("ada", "_acceptButton");
  Until("their way in", [] { return !FindText("ada") && FindText("cleo"); });
  // Ada's line has gone, so the first accept button is now the one of cleo's line. Thirty frames
  // later cleo still has to be waiting.
  Tap(Find("_acceptButton")->WorldBound().Center());  // somebody taps twice: that was meant for ada alone
  for (int i = 0; i < 30; ++i) Frame();
  EXPECT_NE(FindText("cleo"), nullptr);
  Tap("_tab0");
  TapIn<UI::UICrewMemberListCell>("ada", "_moreButton");
  TapText(Strings::promote_to_rank.Format(std::string(Strings::senior_member)));
  Until("their rank", [] {
    // Compares just the beginning, so the label may say more than the rank.
    return Search(Screen::Root(), [](auto& element) {
      auto* label = dynamic_cast<Engine::TextElement*>(&element);
      return label && label->Text().starts_with(std::string(Strings::senior_member));
    }) != nullptr;
  });
  TakePicture("crew-people");
  GoBack();
  Tap("_crewSettingsButton");
  Write("_nameField", "Lamp Savers");
  Tap("_saveButton");
  Until("its other name", [] { return CrewOfUser() == "Lamp Savers"; });

  // They win something together.
  server->Exclusively([&] { town->BeginEvent("style"); });
  // Two members judge, the founder among them, so the crew's result is made by more than one
  // person.
  for (auto who : {"ada", "ben"}) {
    LetDo(who, [](Loopback::Call& call) {
      return style::CreateJudgeContestantsRequest(call.out, call.Text("space-disco"), 0, true);
    });
  }
  Until("the event", [] { return Module::Get<Events::IEventManager>().ActiveEventData().has_value(); });
  ScheduleCommand(OpenEventInfo());
  TapText(Strings::crew_rank_plain_title);
  TapText(Strings::tier_rewards.Format("2", "10"));
  Until("other crews", [] { return FindText("2.") != nullptr; });
  TakePicture("crew-ranks");
  server->Exclusively([&] { town->BeginEvent(""); });
  Until("a reward", [] { return Find("_gotItButton") != nullptr; });
  for (int i = 0; i < 60; ++i) Frame();
  SavePicture("crew-reward");
  Tap("_gotItButton");
  Tap("_laterButton");  // an egg, for the whole crew
  Until("no event", [] { return !Find<UI::UIEventInfo>() && !Find("_leaderboard"); });  // they go with it
  Until("where one was before", [] { return Find<UI::UICrewProfile>() || Find("_directoryTab"); });
  // The event's pages may close onto either of two places, and the crew is opened again just when
  // it isn't there already.
  if (!Find<UI::UICrewProfile>()) OpenCrew();
  Tap("_crewEventsButton");
  TapText("Space Disco");
  Until("who won how much", [] { return Find<UI::UICrewEventDetailsMemberCell>() != nullptr; });
  TakePicture("crew-event");
  GoBack();
  GoBack();

  // Somebody sends its founder out while they look at it.
  Tap("_memberCountLabel");
  Until("its people", [] { return Find<UI::UICrewMemberList>() != nullptr; });
  server->Exclusively([&] { town->SetCrewRank(Account("ada"), "Founder"); });
  // Ada decides about ben both times: NONE sends him out, and Member later answers his request to
  // come back. Before the first one the town makes her Founder.
  const auto setRank = [&](CrewRank rank) {
    LetDo("ada", [&](Loopback::Call& call) {
      return crew::CreateSetMemberStatusRequest(call.out, call.Text(Account("ben").id), rank);
    });
  };
  setRank(CrewRank::NONE);
  // Nobody taps here: the list and the profile have to close by themselves when the membership
  // ends.
  Until("the way out", [] { return !Find<UI::UICrewMemberList>() && !Find<UI::UICrewProfile>(); });
  Until("the news", [] { return FindText(Strings::crew_lost.Format("Lamp Savers")) != nullptr; });
  for (int i = 0; i < 30; ++i) Frame();
  SavePicture("crew-lost");
  EXPECT_EQ(CrewOfUser(), "");

  // They come back, and go.
  OpenCrew();
  // Part of the name is enough for the search, and it is the new name that has to be found.
  Write("_searchInput", "Lamp Sav");
  TapText("Lamp Savers");
  Tap("_requestToJoinCrewButton");
  Until("an answer", [] { return Find("_requestedButton") != nullptr; });
  setRank(CrewRank::Member);
  Tap("_crewChatButton");
  Until("the others", [] { return Find<UI::UIConversation>() != nullptr; });
  GoBack();
  Tap("_moreButton");
  TapText(Strings::leave_crew);
  TapText(Strings::leave);
  // The membership is over, and the same page offers to ask again, as it does to a stranger.
  Until("the end", [] { return CrewOfUser().empty() && Find("_requestToJoinCrewButton"); });
}

}  // namespace Vaziza
