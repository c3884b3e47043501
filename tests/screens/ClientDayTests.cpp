/*
 * Walks one user through a long day: sitting down, moving furniture, posting, trading, chatting,
 * following, shopping, voting and visiting worlds. The fixture's helpers each do one errand and
 * wait for its result, so the next one starts from a settled page. The test notes some values on
 * the way, signs out and in again, and compares them with what is there then. Helpers that use
 * Here() need the flat home room, while the harbour and the roofs are worlds with a room class of
 * their own.
 */
#include "avatar/Outfit.h"
#include "commands/AppCommandScheduler.h"
#include "commands/Events.h"
#include "commands/Items.h"
#include "commands/Places.h"
#include "core/signals/AppSignals.h"
#include "core/signals/RoomSignals.h"
#include "events/EventManager.h"
#include "events/season/SeasonPassManager.h"
#include "items/GameItem.h"
#include "items/IDescriptors.h"
#include "items/IInventoryManager.h"
#include "items/Item.h"
#include "items/ItemInfoConfiguration.h"
#include "l10n/strings/screens.h"
#include "rooms/RoomAddress.h"
#include "screens/WorldVisits.h"
#include "screens/events/Settings.h"
#include "screens/feed/posts/UIPostThumbnailCell.h"
#include "screens/inbox/trade/UITrade.h"
#include "screens/safety/Settings.h"
#include "screens/season/UISeasonRequests.h"
#include "scripting/WorldScene.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/InboxSignals.h"
#include "social/inbox/Message.h"
#include "ui/items/UIItemCardRecyclable.h"
#include "world2d/Room2D.h"
#include "world2d/characters/Avatar2D.h"
#include "world2d/furniture/Furniture.h"
#include "world3d/characters/Anchor.h"

namespace Vaziza {

using VirtualWorld::Furniture;
using VirtualWorld::Room2D;

// What somebody does in a day, with everybody there is.
struct TheRoad : Visits {
  // Null when there is no room or when it isn't a flat one. UntilHome checks for that; the helpers
  // for seats and furniture don't.
  static Room2D* Here() { return dynamic_cast<Room2D*>(VirtualWorld::Room::Current()); }
  void UntilHome() {
    Until("the home", [] { return Here() && Here()->IsLoaded() && Here()->LocalPlayer(); });
  }
  static bool CanBeRead(const std::string& words) {  // links and emojis may stand round them
    return Search(Screen::Root(), [&](auto& element) {
             auto* label = dynamic_cast<Engine::TextElement*>(&element);
             return label && label->Text().contains(words);
           }) != nullptr;
  }
  // Adds up the entries, as one kind of item may be spread over several of them.
  static int Count(std::string_view item) {
    const auto items = Module::Get<IInventoryManager>().Items();
    int count = 0;
    for (auto& each : *items) count += each->DescriptorId() == item ? each->Count() : 0;
    return count;
  }
  void TapCard(std::string_view item) {
    Tap(item, [&] {
      return Search(Screen::Root(), [&](auto& element) {
        const auto* card = dynamic_cast<UI::UIItemCardRecyclable*>(&element);
        // A card that is in the tree may have no item at the moment, so this is asked before the
        // item's id.
        return card && card->Item() && card->Item()->DescriptorId() == item;
      });
    });
  }

  // Avatars that stand put a null into the set, which does no harm: a missing anchor is passed
  // over before the set is asked.
  static std::optional<Vector2> FindSeat() {  // that nobody has, and that can be seen
    std::set<VirtualWorld::Anchor2D*> taken;
    for (auto* avatar : Here()->Entities().OfType<VirtualWorld::Avatar2D>()) taken.insert(avatar->Anchor());
    for (auto* piece : Here()->Entities().OfType<Furniture>()) {
      for (int i = 0; i < std::ssize(piece->Asset()->Anchors); ++i) {
        auto* seat = VirtualWorld::TryGetAnchor(Here()->Entities(), piece->Id(), i);
        if (!seat || !seat->IsSitAnimation() || taken.contains(seat)) continue;
        const Vector3 place = Here()->Camera()->Now().WorldToViewport(seat->Owner().Position() + Vector3(0, 0.4f, 0));
        // The viewport counts from the bottom and the screen from the top: (0.5, 0.25) becomes the
        // point (195, 633) on a screen of 390 by 844. The margins keep the tap away from the
        // edges, above all from the top and the bottom.
        if (place.x > 0.05f && place.x < 0.95f && place.y > 0.2f && place.y < 0.8f) return Vector2(place.x * 390, (1 - place.y) * 844);
      }
    }
    return std::nullopt;
  }
  void SitDown() {
    const auto& self = dynamic_cast<VirtualWorld::Avatar2D&>(*Here()->LocalPlayer());
    double nextTap = 0;
    Until("a free seat", [&] {
      const double now = Clock::Current().Seconds();
      // After a tap the avatar gets ten seconds to walk there before another seat is tried. When
      // no seat is found the time isn't moved on, so the search is repeated at the next look.
      const auto seat = now > nextTap ? FindSeat() : std::nullopt;
      if (seat) Tap(*seat), nextTap = now + 10;
      return self.IsAnchored();
    });
  }

  // Ordered by id, so two of these can be compared whatever order the room keeps. After the new
  // login the same ids are expected again.
  static std::map<ObjectId, Vector3> Places() {
    std::map<ObjectId, Vector3> found;
    for (auto* piece : Here()->Entities().OfType<Furniture>()) found[piece->Id()] = piece->ServerPosition();
    return found;
  }
  void MoveTheDesk() {
    Tap("_editRoomButton");
    Until("the designer", [] { return Find("_furniturePicker") != nullptr; });
    const auto before = Places();
    for (int i = 0; i < 60; ++i) Frame();
    // Fixed points on the screen: the desk has to stand there when the room opens. The first tap
    // selects it, and the drag starts from the same point.
    Tap({175, 290});
    Until("the buttons of the desk", [] { return Find("_furnitureToolbar") != nullptr; });
    Drag({175, 290}, {50, 40});
    Until("a change", [] { return Find("_saveButton") && Find("_saveButton")->EnabledInHierarchy(); });
    Tap("_saveButton");
    // Waits until the positions differ from those before the drag, and leaves the designer after
    // that. Whoever notes the places next gets the new ones.
    Until("the desk at its new place", [&] { return Places() != before; });
    Tap("_exitButton");
  }

  void Post(const std::string& words) {
    Tap("_cameraButton");
    for (int i = 0; i < 60 && !Find("_postButton"); ++i) Frame(true);  // it takes what is drawn
    Tap("_postButton");
    Tap("_nextButton");
    Write("_caption", words);
    SavePicture("day-2-post");
    Tap("_shareButton");
    // The request and the closing of the pages are waited for separately; the next errand needs
    // the room's own tabs.
    Until("the post at the server", [&] { return WasAsked("CreatePostRequestV2"); });
    Until("the room again", [] { return !Find("_shareButton") && !Find("_postButton"); });
  }
  void OpenOwnPost() {
    Tap("_profileTab");
    Tap("the post", [] { return Find<UI::UIPostThumbnailCell>(); });
  }

  void WriteToAnn() {
    Tap("_inboxTab");
    OpenLetters("Ann");
  }
  // They have the keyboard: nothing is written behind them, and Return is the answer.
  void AcceptRules() {
    Until("the rules", [] { return FindText(Strings::okay) != nullptr; });
    const auto field = std::dynamic_pointer_cast<UI::UITextField>(Find("_conversationInput"));
    const std::string written = field->Value();
    // Text and a space are typed while the rules are open. Neither may close them or reach the
    // field behind, and then Enter has to be enough to accept.
    Engine::InputQueue::Current().Push(Engine::TextInput{" Hm"});
    Engine::InputQueue::Current().Press(Engine::Key::Space);
    for (int i = 0; i < 10; ++i) Frame();
    ASSERT_TRUE(FindText(Strings::okay));
    EXPECT_EQ(field->Value(), written);
    Engine::InputQueue::Current().Press(Engine::Key::Enter);
  }
  std::string AskAnn(const std::string& question) {
    std::string answer;
    // Listens before the question is sent, so a quick answer isn't missed. Messages of other
    // conversations are ignored, and the listener goes before the string that it writes to.
    const auto listening = Signal::AddListener<Signals::NewInboxMessage>([&](auto& message) {
      const auto partner = message.Conversation->Partner();
      if (partner && partner->Name == "ann_ashore") answer = message.Conversation->LastMessage->Content;
    });
    Write("_conversationInput", question);
    Tap("_sendButton");
    if (!Settings::ShownSafetyPopupInInbox.Get()) AcceptRules();  // they come before the first message
    Until("an answer", [&] { return !answer.empty(); });
    Until("it on the page", [&] { return CanBeRead(answer); });
    SavePicture("day-3-answer");
    return answer;
  }
  // Ann gives something for each thing.
  void SwapWithAnn(std::string_view item) {
    Tap("_drawerButton");
    Tap("_trade");
    Until("the table", [] { return Find("_startATradeButton") || Find("_actionButton"); });
    // The table may open with a trade under way or with none, so the start button is tapped just
    // when it is there.
    if (Find("_startATradeButton")) Tap("_startATradeButton");
    Tap("a free place", [] {
      const auto mine = Find("_traderTwoItems");
      // Searches the user's own half, so that a free place on the other side isn't taken for it.
      return mine ? Search(mine, [](auto& element) { return element.Name() == "_plusIcon"; }) : nullptr;
    });
    TapCard(item);
    Tap("_quantityPositiveButton");
    // The second tap hits the spot where the button was found, whatever may be happening to the
    // page. One bag may be given all the same: the test expects exactly one fewer at the end.
    if (const auto button = Find("_quantityPositiveButton")) Tap(button->WorldBound().Center());  // twice, as people do
    Until("what Ann gives for it", [] {
      const auto theirs = Find("_traderOneItems");
      return theirs && theirs->Children()[0]->ClassListContains("filled");
    });
    // The order is that of the trade: lock the offer, accept it, collect the things.
    for (auto& step : {Strings::lock, Strings::accept, Strings::collect_items}) TapText(step);
    Until("the end of it", [] { return !Find("_activeTradeView") && !Find("_noTradeView"); });
  }

  void FindAmina() {
    Tap("_directoryTab");
    Tap("_menuButton");
    Tap("_searchButton");
    Write("_search", "Amina");
    Tap("@amina.eight.wheels", [] { return FindText("@amina.eight.wheels"); });
    Until("their profile", [] { return Find("_followersStat") && Find("_follow"); });
  }
  void LeaveAmina() {
    Tap("_back");
    Tap("_cancel");  // what was found is still there
  }

  static bool IsDressed() {
    return std::ranges::count(User::Local()->Outfit->Clothing(), "dress-sari", &ClothingEntity::DescriptorId) > 0;
  }
  void BuyDress() {
    // Loading the descriptor is asynchronous, so the page opens some time later and the taps below
    // go on from there. The lambda captures nothing, so the coroutine doesn't depend on its
    // lifetime.
    Async::Run([]() -> Task<> {
      ShowItemInfo(ItemInfoConfiguration::ForShop(GameItem::Of(co_await LoadDescriptor<ItemDescriptor>("dress-sari"), {})));
    });
    Tap("_purchaseButton");
    TapYes();
    Tap("_gotItButton");
    TapText(Strings::yes);  // it is worn at once
    Until("the new dress", IsDressed);
  }
  void OpenBox(std::string_view box) {
    ScheduleCommand(OpenMyItems());
    TapText(Strings::consumable);
    TapCard(box);
    Tap("_quantityPositiveButton");
    Tap("_gotItButton");
    Tap("_closeButton");
  }

  // Whoever wins the most hearts of the town is Ruby.
  void WinVote() {
    server->Exclusively([&] { town->BeginEvent("style"); });
    Until("the event", [] { return Events::EventManager::Instance()->ActiveEvent() != nullptr; });
    // The handle empties when the old room is destroyed. Without it the wait below could look at
    // the home, which is loaded as well, before the new room has come.
    const Engine::Handle home(VirtualWorld::Room::Current());
    Signal::Dispatch(Signals::JoinRoomRequest{.Address = std::make_shared<RoomAddress>(RoomAddress::OfCodeName("arcade-midnight"))});
    Until("its room", [&] {
      return !home && Here() && Here()->IsLoaded() && std::holds_alternative<Events::StyleRoom>(Events::EventManager::Instance()->Room());
    });
    ScheduleCommand(RouteToStyleVoting{});
    Tap("_letsGoButton");
    Until("two people", [] { return Find("_rightButton") && Find("_rightButton")->EnabledInHierarchy(); });
    Tap("_rightButton");
    Until("a streak", [] { return Find("_comboStreakLabel") != nullptr; });
    SavePicture("day-5-vote");
    Tap("_closeButton");
  }

  static Ref<const Season> CurrentSeason() { return SeasonPassManager::Instance()->CurrentSeason(); }
  void ClimbTier() {
    const int tier = CurrentSeason()->CurrentTier().Number;
    ScheduleCommand(RouteToSeasonPhone{RouteToSeasonPhone::StoryPhonePage::Requests});
    // Claims one request after another until the tier changes. The XP is noted before the tap, so
    // each round waits for its own gain and doesn't claim again too early.
    while (CurrentSeason()->CurrentTier().Number == tier) {
      const auto xp = CurrentSeason()->CollectedXp;
      Tap("_claimButton");
      Until("more XP", [&] { return CurrentSeason()->CollectedXp > xp; });
    }
    SavePicture("day-5-tier");
    for (int i = 0; i < 120; ++i) Frame();  // Escape waits until all of it has flown there
    Engine::InputQueue::Current().Press(Engine::Key::Escape);
    Until("the room", [] { return !Find<UI::UISeasonRequests>(); });
  }

  void SitInTheHarbour() {
    Enter("harbour");
    Until("the harbour", [] { return Me() && Me()->IsOutfitLoaded(); });
    double nextStep = 0;
    Until("a seat there", [&] {  // it may be some steps away
      const double now = Clock::Current().Seconds();
      if (Me()->IsAnchored() || now < nextStep) return Me()->IsAnchored();
      // Set before the search, so a look without any seat also waits four seconds for the next
      // one.
      nextStep = now + 4;
      std::optional<Vector3> nearest;
      WorldRoom::Current()->Client().World().Active()->Root().ForEachBelow<Anchor>([&](auto& seat) {
        if (seat.Animation() != AnchorAnimation::Sit || seat.IsOccupied()) return;
        const auto place = WorldRoom::Current()->Camera()->Now().WorldToViewport(seat.Owner().Position());
        // Takes the seat closest to the middle of the view from left to right, and just those in
        // front of the camera, where z is positive.
        if (place.z > 0 && (!nearest || std::abs(place.x - 0.5f) < std::abs(nearest->x - 0.5f))) nearest = place;
      });
      // A seat beyond the edge still gives the direction: (1.3, 0.1) is drawn in to (0.9, 0.25)
      // and tapped at (351, 633). That may bring the character closer, and the next round looks
      // again from there.
      if (nearest) Tap({std::clamp(nearest->x, 0.1f, 0.9f) * 390, (1 - std::clamp(nearest->y, 0.25f, 0.75f)) * 844});
      return false;
    });
    Write("_chatInput", "what a view");
    Tap("_sendMessageButton");
    Until("that it was heard", [] { return CanBeRead("what a view"); });
    SavePicture("day-6-harbour");
    Tap(Vector2(195, 300));  // the keyboard goes first
  }
  static bool KnowsBestTime() {  // on the way with the round lanterns
    const auto best = std::dynamic_pointer_cast<Engine::TextElement>(Find("round"));
    // A digit is the sign of a time; the label may exist earlier without one.
    return best && std::ranges::any_of(best->Text(), [](char each) { return each >= '0' && each <= '9'; });
  }
  void GoHome() {
    Tap("_roomInfoButton");
    Tap("_leaveButton");
    TapText(Strings::yes);
    Tap("_homeButton");
    UntilHome();
  }
};

// The next day it is all still there.
TEST_F(TheRoad, ADayLeavesItsTraces) {
  // The popup of the inbox isn't marked as shown, so the first message to Ann runs into the rules
  // and AcceptRules gets its turn.
  Start([] { Settings::ShownSafetyPopupInVw.Set(true), Settings::ShownStyleHint.Set(true); });
  LogIn();
  UntilHome();
  SitDown();
  SavePicture("day-1-seated");
  MoveTheDesk();
  // Noted after the desk was moved, so the comparison after the new login covers the change as
  // well.
  const auto furnished = Places();
  Post("Everybody came");

  WriteToAnn();
  const int bags = Count("bag-backpack");
  SwapWithAnn("bag-backpack");
  const auto answer = AskAnn("Is there soup?");
  GoBack();
  FindAmina();
  Tap("_follow");
  Until("that they are followed", [] { return FindText(Strings::following) != nullptr; });
  LeaveAmina();

  EXPECT_FALSE(IsDressed());
  BuyDress();
  SavePicture("day-4-dressed");
  OpenBox("box-lunch");
  SavePicture("day-4-box");
  WinVote();
  // Noted before the climb, so the later check asks for a higher tier than this one.
  const int tier = CurrentSeason()->CurrentTier().Number;
  ClimbTier();
  SitInTheHarbour();
  GoHome();
  RunOverTheRoofs();
  SavePicture("day-6-roofs");
  GoHome();

  OpenSettings();
  // From here on the user starts afresh, and the checks below ask for what was done before.
  SignOut();
  LogIn();
  UntilHome();
  EXPECT_EQ(Places(), furnished);
  EXPECT_TRUE(IsDressed());
  // Waited for and not just compared, as the inventory and the season may arrive after the room.
  Until("what is left of the bags", [&] { return Count("bag-backpack") == bags - 1; });
  Until("the tier that was reached", [&] { return CurrentSeason() && CurrentSeason()->CurrentTier().Number > tier; });
  Enter("roofs");
  Tap("again");  // their spot was saved, and times stand at the gate
  Until("the best time", KnowsBestTime);
  GoHome();
  Tap("_inboxTab");
  OpenLetters("Ann");
  Until("what was said", [&] { return CanBeRead("Is there soup?") && CanBeRead(answer); });
  GoBack();
  FindAmina();
  Until("that they are still followed", [] { return FindText(Strings::following) != nullptr; });
  LeaveAmina();
  OpenOwnPost();
  Until("its words", [] { return CanBeRead("Everybody came"); });
  Until("those who like it", [] { return Find("_likes") != nullptr; });
}

}  // namespace Vaziza
