#pragma once

#include "commands/AppCommandScheduler.h"
#include "screens/main/UIErrorPopup.h"
#include "screens/safety/UITrustAndSafetyPopup.h"

// Ways into the client's pages, for the list in pages.cpp.
namespace Vaziza {
class GameItem;
class RoomInfo;
class UserPost;
struct ItemInfoConfiguration;
namespace Shop {
class Gacha;
}
}  // namespace Vaziza

namespace Vaziza::UI::Tools {

using Opener = std::function<void()>;

template <class Command>
Opener Schedule(Command command) {
  return [command] { ScheduleCommand(command); };
}
Opener Show(std::string_view type);                      // a view that can stand alone
Opener Tell(UITrustAndSafetyPopup::Config notice);
template <class Error, class... Arguments>
Opener Fail(Arguments... arguments) {
  return [=] {
    UIErrorPopup::Open(std::make_exception_ptr(Error(arguments...)), {.RetryAttempt = 4, .OnRetry = [] {}, .OnOkay = [] {}});
  };
}

// People, by their names
constexpr std::string_view Mila = "63b0cd001b8cdcf7976c7eb1";
Opener Visit(std::string_view username);
Opener Talk(std::string_view username);
void ForgetPassword();  // who has signed up on the plaza has none, and is asked for one
void ReportMila();
void ModerateMila();
void FindContacts();
void PickSomebody();  // on the plaza

// Rooms
Opener Enter(std::string_view codeName);
Opener KnowEvents(bool knows = true);  // how one plays them is told to newcomers
Opener EnterEvent(std::string_view codeName);
void WinPrize();
void EnterSlowly();
void ChooseOwnRoom();
void ChooseTeleporter(RoomInfo room);  // without an id: choose the room first

// What one owns and buys lies deep in the furnishing and the shop.
void ShowPiece();
void ShowReward();
// The page about an item, for whatever use the change makes of it.
Opener ShowItem(std::string_view id, std::function<void(ItemInfoConfiguration& about)> change = nullptr);
Opener WithItem(std::string_view id, std::function<void(Ref<const GameItem>)> open);
void HatchSomebody();
void RecycleClothes();  // that the shop takes back

// Machines of luck
Opener WithMachine(std::string_view id, std::function<void(Ref<const Shop::Gacha>)> open);
void SwapRewards(const Ref<const Shop::Gacha>& machine);
void MakeWish(const Ref<const Shop::Gacha>& machine);
void ShowBoxInfo(const Ref<const Shop::Gacha>& machine);
void OpenBlindBox(const Ref<const Shop::Gacha>& machine);
void ShowBonusCards(const Ref<const Shop::Gacha>& machine);
void ShowSpecialCards(const Ref<const Shop::Gacha>& machine);  // a secret, and what was wished for
void ShowBonusBox(const Ref<const Shop::Gacha>& machine);
void ShowSwappableBox(const Ref<const Shop::Gacha>& machine);

// People's machines
void DrawFromTheo();  // in their room
void FillMachine();   // that one has put up; later pages find it there

// The season
void OpenTiers();       // to buy
void IntroducePhone();
void RevealOutfits();  // of a mission

// Posts
Opener FeedAt(std::string_view type);  // at the first post with an element of that class
Opener WithLook(std::function<void(Ref<UserPost>)> open);
void ShowWhoElseWears(const Ref<UserPost>& look);

}  // namespace Vaziza::UI::Tools
