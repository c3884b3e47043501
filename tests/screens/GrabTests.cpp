/*
 * Follows machines that users fill for each other, from both sides: the user's own, from empty to
 * paid out, and somebody else's, from which the user draws. Machines stand as furniture in a room,
 * so each test first waits for room and inventory and then opens the machine through the room's
 * controller. What other people do is carried out on the server, and the client has to hear of it.
 * The last test checks the arithmetic of odds and prices without a client.
 */
#include "commands/Places.h"
#include "core/ObjectId.h"
#include "core/signals/RoomSignals.h"
#include "items/InventoryManager.h"
#include "l10n/strings/screens.h"
#include "rooms/RoomAddress.h"
#include "screens/ClientTest.h"
#include "screens/gacha/UIGachaButtons.h"
#include "screens/gacha/grab/UIUserGrabEditors.h"
#include "screens/gacha/grab/UIUserGrabSetup.h"
#include "screens/gacha/grab/UIUserGrabSpin.h"
#include "ui/items/UIItemCardRecyclable.h"
#include "ui/rewards/UIRewardAnimation.h"
#include "world2d/Room2D.h"
#include "world2d/RoomController2D.h"
#include "world2d/furniture/Furniture.h"
#include "world2d/furniture/FurnitureDescriptor.h"

namespace Vaziza {

namespace {

// Somebody's own machine stands in the room in which they are.
std::string PutUp(Loopback::Server& server, std::string_view username) {
  const auto id = ObjectId::GenerateNewId().ToString();
  server.Do(*server.FindAccount(&Loopback::Account::username, username), [&](Loopback::Call& call) {
    auto& out = call.out;
    // FlatBuffers cannot build a string or table inside another unfinished one, so the parts come
    // first and the request that holds them last.
    const auto room = call.Text(VirtualWorld::Room::Current()->Id());
    const auto piece = call.Text(id), item = call.Text("arcade-machine");
    const auto place = fbs::geometry::CreateVec3(out, 0, 0, 6);
    const auto state = fbs::entity::CreateRenderState(out, call.Text("default"));
    const auto entity = fbs::furniture::CreateFurnitureEntity(out, piece, item, 0, place, state, 0, 0, true);
    return fbs::networking::socket::room::iso::CreateDeployRoomStructuresRequest(out, room, out.CreateVector(std::vector{entity}));
  });
  return id;
}

// What a tap on the sign does, or on the machine: what people say may lie over both.
void Use(std::string_view item) {
  auto& room = *VirtualWorld::Room::Current();
  for (auto* piece : room.Entities().OfType<VirtualWorld::Furniture>()) {
    if (piece->Descriptor().Id != item) continue;
    // Calls the controller directly, and for the first piece of that kind only. If there is none,
    // nothing happens, and the next Until in the test reports it.
    static_cast<VirtualWorld::RoomController2D*>(room.Controller())->HandleIndicatorAction(*piece);
    return;
  }
}

int64_t Gold() {
  const auto gold = Module::Get<IInventoryManager>().Find(ItemKey::Make(CurrencyCost::OneGold));
  // Also 0 while the inventory has not arrived, which is why the tests wait for more than 0 before
  // they compare.
  return gold ? gold->Count() : 0;
}

}  // namespace

// One's own machine: filled, turned on, drawn from by somebody who lives there, and emptied of the gold.
TEST_F(ClientTest, SomebodyDrawsFromTheUsersMachine) {
  const auto hasSign = [](std::string_view icon) {
    return Search(Screen::Root(), [&](auto& element) { return element.ClassListContains(icon); }) != nullptr;
  };
  StartAtHome();
  Until("what the user has", [] { return Gold() > 0; });
  const auto machine = PutUp(*server, "ada");
  Until("the sign over it", [&] { return hasSign("icon-edit"); });
  Use("arcade-machine");
  Until("the empty machine", [] { return Find<UI::UIUserGrabSetup>() != nullptr; });
  TakePicture("grab-empty");
  // An empty machine cannot be turned on.
  EXPECT_FALSE(Find("_enableButton")->EnabledSelf());
  Tap("the plus", [] { return Find<UI::UIUserGrabPlusCell>(); });
  Tap("a thing", [] {
    // Things that are blocked have cards as well, but could not be added.
    return Search(Screen::Root(), [](auto& element) {
      return dynamic_cast<UI::UIItemCardRecyclable*>(&element) && !element.ClassListContains("my-items-page__blocked");
    });
  });
  TakePicture("grab-picker");
  Tap("_addButton");
  // The page may be absent for some frames after the picker closes, so the button is looked for
  // before it is asked.
  Until("it in the machine", [] { return Find("_enableButton") && Find("_enableButton")->EnabledSelf(); });
  TakePicture("grab-filled");
  Tap("_enableButton");
  Until("the machine that runs", [] { return Find<UI::UIUserGrabSpin>() && Find("_banner")->ChildCount() > 0; });
  server->Exclusively([&] { town->LetSomebodySpin(); });
  Until("who got it", [] { return Find<UI::UIUserGrabUpdateRow>() != nullptr; });
  TakePicture("grab-sold");
  Tap("_closeButton");
  // Read before claiming, so that the difference is the earnings alone.
  const auto before = Gold();
  Until("the other sign", [&] { return hasSign("icon-claim-grab"); });
  Use("arcade-machine");
  TapText(Strings::grab_claim_title);
  Until("what it has earned", [&] { return Gold() == before + 180; });

  // The room may never hear that it runs, and lead to where it is filled: from there, too, it can be turned off.
  const auto id = Module::Get<IUserGrabManager>().FindSavedId(machine);
  Tap("_closeButton");
  Until("the room", [] { return !Find<UI::UIUserGrabSpin>(); });
  // Asks for the page where it is filled although the machine runs. The client has to notice and
  // show the running machine instead.
  ScheduleCommand(RouteToUserGrabSetup{id, machine, false});
  Until("the machine that runs", [] { return Find<UI::UIUserGrabSpin>() && !Find<UI::UIUserGrabSetup>(); });
  Tap("_disableButton");
  Until("one that can be filled", [] { return Find<UI::UIUserGrabSetup>() && !Find<UI::UIUserGrabSpin>(); });
}

// Somebody else's: what was drawn is there, and shown.
TEST_F(ClientTest, TheUserDrawsFromSomebodysMachine) {
  StartAtHome();
  Until("what the user has", [] { return Gold() > 0; });
  const auto home = VirtualWorld::Room::Current()->Id();
  Signal::Dispatch(Signals::JoinRoomRequest{.Address = std::make_shared<RoomAddress>(RoomAddress::OfCodeName("vinyl-evening"))});
  Until("Theo's room", [&] {
    auto* room = VirtualWorld::Room::Current();
    // There may be no room while they change, and at first it is still the old one. Only another
    // id together with IsLoaded means that the user has arrived.
    return room && room->Id() != home && room->IsLoaded();
  });
  Until("the sign", [] {
    return Search(Screen::Root(), [](auto& element) { return element.ClassListContains("room-indicator"); }) != nullptr;
  });
  Use("sideboard");
  Until("their machine", [] { return Find<UI::UIGachaButton>() != nullptr; });
  TakePicture("grab-spin");
  const auto before = Gold();
  TapText(Strings::draw_amount.Format(1));
  Until("what came out", [] { return Find<UI::UIRewardAnimation>() != nullptr; });
  // Asked without waiting: once the reward is shown, the price must already be gone from the
  // inventory.
  EXPECT_EQ(Gold(), before - 200);
  Tap("_gotItButton");
  Until("the machine again", [] { return !Find<UI::UIRewardAnimation>() && Find<UI::UIUserGrabUpdateRow>(); });
}

TEST(UserGrabs, OddsAddUpTo100) {
  using enum fbs::item::ItemRarity;
  UI::UIUserGrabSetOdds::Odds odds{{Legendary, 10}, {Epic, 20}, {Common, 70}};
  // The last rarity takes what the others leave: 100 - 10 - 79 = 11.
  EXPECT_TRUE(UI::UIUserGrabSetOdds::Change(odds, 1, 79));
  EXPECT_EQ(odds.back().Probability, 11u);
  // 100 - 10 - 90 leaves 0, so the change is refused and the 79 from before stays.
  EXPECT_FALSE(UI::UIUserGrabSetOdds::Change(odds, 1, 90)) << "nothing would be left for the last one";
  EXPECT_EQ(odds[1].Probability, 79u);
  EXPECT_EQ(UI::UIUserGrabSetPrice::AfterTax(180, 35), 117);
  // 30 percent off 99,999 leaves 69,999.3, and the fraction is dropped.
  EXPECT_EQ(UI::UIUserGrabSetPrice::AfterTax(99'999, 30), 69'999);

  UserGrab grab{.Probabilities = {{Legendary, 30}, {Rare, 70}}};
  const auto put = [&](ItemRarity rarity) {
    grab.Items.push_back(std::make_shared<GameItem>(GameItem{.Id = fmt::to_string(int(rarity)), .Rarity = rarity}));
    grab.UpdateProbabilities();
  };
  // Rare has no thing in the machine and loses its 70, so everything falls to Legendary.
  put(Legendary);  // the only one that is there
  EXPECT_EQ(grab.Probabilities, (std::vector<RarityProbabilityPair>{{Legendary, 100}}));
  // A rarity that is new gets 0 and takes nothing from the others. Until somebody gives it a
  // share, the odds do not count as complete.
  put(Epic);
  EXPECT_EQ(grab.Probabilities, (std::vector<RarityProbabilityPair>{{Legendary, 100}, {Epic, 0}}));
  EXPECT_FALSE(grab.HasAllProbabilities());
}

}  // namespace Vaziza
