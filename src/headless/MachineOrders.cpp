/*
 * Lets the user draw from other people's machines, claim what their own have earned, fill them and
 * turn them on or off. Each order fetches the machine afresh and checks its state and owner before
 * it asks for a change. Filling starts from a piece of furniture in the current room, the others
 * from the machine's id. A machine has to be off to be filled.
 */
#include "headless/MachineOrders.h"

#include "core/ObjectId.h"
#include "headless/GoodsOrders.h"
#include "l10n/strings/headless.h"
#include "rooms/RoomInfo.h"
#include "shop/UserGrab.h"
#include "social/User.h"
#include "ui/IndicatorManager.h"
#include "world2d/Room2D.h"
#include "world2d/furniture/Furniture.h"

namespace Vaziza {

namespace {

IUserGrabManager& Machines() { return Module::Get<IUserGrabManager>(); }
// A machine without a user counts as nobody else's, so it passes this check.
bool IsSomebodyElses(const UserGrab& machine) { return machine.User && !machine.User->IsLocal(); }

Task<> Draw(std::string id) {
  const auto machine = co_await Machines().GetUserGrabAsync(id);
  if (!machine || machine->State != fbs::shop::UserGrabState::Enabled) throw Error("that machine is off");
  if (machine->User && machine->User->IsLocal()) throw Error("that is the user's own");
  MustPay(machine->Cost);
  const auto result = co_await Machines().SpinUserGrabAsync(id);
  // An answer without rewards is a failure too, even if it names no error.
  if (result.Error || result.Rewards.empty()) throw Error("the machine gave nothing");
}

Task<> Claim(std::string id) {
  const auto machine = co_await Machines().GetUserGrabAsync(id);
  // False for a missing machine as well, so the line below reads the machine only if there is one.
  const bool hasEarned = machine && std::ranges::any_of(machine->Earnings, [](auto& item) { return item->Amount > 0; });
  if (!hasEarned || IsSomebodyElses(*machine)) throw Error("there is nothing to claim");
  co_await Machines().ClaimUserGrabAsync(id);
}

// The one that is made of that piece of furniture. One that was never filled has no id yet.
Task<Ref<const UserGrab>> MachineIn(std::string furnitureId) {
  auto* room = VirtualWorld::Room::Current();
  auto* piece = room ? room->Entities().TryGet<VirtualWorld::Furniture>(ObjectId::FromText(furnitureId)) : nullptr;
  const auto* sign = piece ? piece->Owner().Get<VirtualWorld::IndicatorBinding>() : nullptr;
  if (!sign || !sign->IsMachine()) throw Error("there is no machine in this room that is that piece");
  // The sign in the room may not know the id yet, so the saved ones are searched by the
  // furniture's id.
  const auto id = sign->GrabId().empty() ? Machines().FindSavedId(furnitureId) : sign->GrabId();
  if (!id.empty()) co_return co_await Machines().GetUserGrabAsync(id);
  const auto info = room->Info();
  // The empty machine belongs to the local user, so Fill accepts it like one that is theirs
  // already.
  co_return UserGrab::Empty(room->Id(), info ? info->Address.InstanceId.value_or("") : "", User::Local(),
                            Strings::users_grab.Format(User::Local()->ShownName()));
}

Task<> Fill(std::string furnitureId, int32_t price, std::vector<std::string> itemIds) {
  constexpr int32_t lowest = 10, highest = 99'999;
  if (price < lowest || price > highest) throw Error("nobody may ask that price");
  const auto machine = co_await MachineIn(furnitureId);
  if (IsSomebodyElses(*machine)) throw Error("that is somebody else's machine");
  if (machine->State == fbs::shop::UserGrabState::Enabled) throw Error("it has to be turned off first");
  Shop::Rewards items;
  for (auto& id : itemIds) {
    // What is in the machine already is kept from there; only other items must be found among the
    // user's belongings, where they have to be tradable and unlocked.
    const auto there = std::ranges::find(machine->Items, id, [](auto& item) { return item->Id; });
    if (there != machine->Items.end()) items.push_back((*there)->WithAmount(1));
    else items.push_back((co_await OwnedItem(id, 1, CanBeGivenAway))->ToGameItem(1));
  }
  co_await Machines().ChangeUserGrabAsync(machine, furnitureId, [=](UserGrab& grab) {
    // The new list replaces the old one: what isn't named again is no longer in the machine.
    grab.Items.clear();
    grab.AddItems(items);
    grab.Cost = {CurrencyCost::CurrencyType::Gold, price};
    grab.UpdateProbabilities();
    // All get equal odds, rounded down: 3 items get 33 each, which makes 99, and the missing 1 is
    // left to the recalculation below. Without items the loop doesn't run, so nothing is divided
    // by 0.
    for (auto& odds : grab.Probabilities) odds.Probability = 100 / static_cast<uint32_t>(grab.Probabilities.size());
    if (!grab.Probabilities.empty()) RecalculateTo100Percent(grab.Probabilities);
  });
}

Task<> Run(std::string id, std::string word) {
  const bool enable = word == "on";
  if (!enable && word != "off") throw Error("on or off?");
  const auto machine = co_await Machines().GetUserGrabAsync(id);
  const bool isOn = machine && machine->State == fbs::shop::UserGrabState::Enabled;
  // Refuses a missing machine and one that is in that state already. Only turning on needs
  // CanBeEnabled.
  if (!machine || isOn == enable || (enable && !machine->CanBeEnabled())) throw Error("that machine can't be turned " + word);
  co_await Machines().EnableUserGrabAsync(enable, id);
}

}  // namespace

MachineOrders::MachineOrders(Changes& turns) : OrdersInTurn(turns) {
  Do("buy draw", [](auto words) { return Draw(words.Given(0)); });
  Do("claim machine", [](auto words) { return Claim(words.Given(0)); });
  // Only this order needs the room, as it looks for the furniture there. All words from the third
  // on are items.
  Do("fill-machine", [](auto words) { return Fill(words.Given(0), words.Amount(1), words.From(2)); }, OrderScope::InRoom);
  Do("run-machine", [](auto words) { return Run(words.Given(0), words.Given(1)); });
}

}  // namespace Vaziza
