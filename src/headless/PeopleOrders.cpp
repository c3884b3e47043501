/*
 * Carries out what a user does with trades, crews, pets and saved looks, and tells of them as
 * JSON. The constructor registers the orders: those that change something go through Do, one after
 * the other, while the know orders are plain answers outside that queue. A change first reads the
 * present state and throws an Error where it makes no sense; then it makes its request through a
 * manager. Several look at the state again afterwards, or wait until the local user shows the
 * change, because a request that returns has not always had its effect.
 */
#include "headless/PeopleOrders.h"

#include <nlohmann/json.hpp>

#include "avatar/CharacterInventoryItem.h"
#include "avatar/Look.h"
#include "avatar/Pet.h"
#include "base/EnumNames.h"
#include "core/Async.h"
#include "core/Log.h"
#include "core/WaitAtMost.h"
#include "device/Palettes.h"
#include "engine/text/TextBreaks.h"
#include "headless/GoodsOrders.h"
#include "items/GameItem.h"
#include "items/InventoryManager.h"
#include "items/OutfitManager.h"
#include "items/PetLook.h"
#include "net/NetworkExceptions.h"
#include "social/ProfileManager.h"
#include "social/User.h"
#include "social/crews/CrewManager.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/IInboxManager.h"
#include "social/inbox/Message.h"
#include "social/inbox/TradeStep.h"
#include "social/inbox/Trades.h"

namespace Vaziza {

namespace {

// --- Trades

using State = Trade::TraderState;

// Loads before it looks, so that each trade order decides on freshly loaded state. The result is
// null if there is no trade, so callers must check it.
Task<Ref<const Trade>> ReadTrade(std::string userId) {
  auto& trades = Module::Get<ITrades>();
  co_await trades.Load(userId);
  co_return trades.Find(userId);
}

Task<> BeginTrade(std::string userId) {
  auto& inbox = Module::Get<Inbox::IInboxManager>();
  if (User::Local()->Id == userId) throw Error("nobody trades with themselves");
  if (co_await ReadTrade(userId)) throw Error("there is a trade with that user already");
  if (!co_await inbox.FindConversationAsync({userId})) {
    co_await inbox.BeginConversationAsync({userId}, Inbox::MessageType::Trade);
  }
  co_await Module::Get<ITrades>().Start(userId);
}

Task<> GoOn(std::string userId, std::string word) {
  if (word == "start") co_return co_await BeginTrade(userId);
  const auto trade = co_await ReadTrade(userId);
  if (!trade) throw Error("there is no trade with that user");
  // The states of both sides leave one next step, and a word is accepted only if it names that
  // step. An unknown word and a word at the wrong time thus get the same error, which names the
  // step that is due.
  const auto next = StepOf(trade->LocalSide(userId).State, trade->SideOf(userId).State);
  auto& trades = Module::Get<ITrades>();
  if (word == "cancel") {
    // Cancelling is no step of its own and may come at other times, but not once the next step is
    // to collect.
    if (next == TradeStep::Collect || next == TradeStep::WaitingToCollect) throw Error("both have accepted already");
    co_return co_await trades.Cancel(userId);
  }
  constexpr std::pair<std::string_view, TradeStep> steps[] = {
      {"lock", TradeStep::Lock},
      {"unlock", TradeStep::Unlock},
      {"accept", TradeStep::Confirm},
      {"collect", TradeStep::Collect}};
  const auto step = std::ranges::find(steps, word, &std::pair<std::string_view, TradeStep>::first);
  if (step == std::end(steps) || step->second != next) throw Error(fmt::format("now it would be: {}", NameOf(next)));
  co_await trades.SetState(userId, StateAfter(next));
  const auto after = trades.Find(userId);
  // A trade that is gone counts as done. If it is still there, the own side must have reached the
  // expected state, or the request had no effect.
  const bool isDone = !after || after->LocalSide(userId).State == StateAfter(next);
  if (!isDone) throw Error("something else lies there now");
}

// The amount is the whole number that shall lie there, not what is added. With 2 offered and 5
// asked for, OwnedItem is asked for only 3 more, and 5 is sent; with 1 asked for, the inventory
// isn't looked at. 0 takes the item back, and throws if it wasn't offered.
Task<> Offer(std::string userId, std::string itemId, int32_t amount) {
  constexpr size_t places = 9;
  const auto trade = co_await ReadTrade(userId);
  if (!trade) throw Error("there is no trade with that user");
  const auto& mine = trade->LocalSide(userId);
  if (mine.State != State::NONE) throw Error("that side is locked");
  const auto isMeant = [&](const Ref<GameItem>& item) {
    return item->Id == itemId || (item->PetInfo && item->PetInfo->StackId == itemId);
  };
  const auto offered = std::ranges::find_if(mine.Offers, isMeant);
  const int32_t before = offered == mine.Offers.end() ? 0 : std::max((*offered)->Amount, 0);
  Ref<const GameItem> item = before > 0 ? Ref<const GameItem>(*offered) : nullptr;
  if (amount > before) {  // what lies there is in no inventory
    const auto more = co_await OwnedItem(itemId, amount - before, CanBeGivenAway);
    if (!item) item = more->ToGameItem(1);
    // Only a new item needs a place: with all 9 taken, the amount of one that lies there can still
    // grow.
    if (before == 0 && mine.Offers.size() >= places) throw Error("there is no more place");
  }
  if (!item) throw Error("that isn't offered");
  co_await Module::Get<ITrades>().SetOffered(userId, item, amount);
}

OrderedJson Write(const std::vector<Ref<GameItem>>& items) {
  auto all = OrderedJson::array();
  for (auto& item : items) {
    const bool isPet = item->PetInfo && !item->PetInfo->StackId.empty();  // as `know pets` names it
    all.push_back({{"item", isPet ? item->PetInfo->StackId : item->Id}, {"count", item->Amount}});
  }
  return all;
}

// No trade is an answer here and no error: the JSON word null. States without a name in the list
// below are written as "none".
Task<std::string> KnowTrade(std::string userId) {
  const auto trade = co_await ReadTrade(userId);
  if (!trade) co_return "null";
  const auto name = [](State state) {
    return state == State::Locked ? "locked" : state == State::Accepted ? "accepted" : state == State::Collected ? "collected" : "none";
  };
  const auto &mine = trade->LocalSide(userId), &theirs = trade->SideOf(userId);
  co_return TellInOrder({{"state", name(mine.State)},
                         {"partner", name(theirs.State)},
                         {"mine", Write(mine.Offers)},
                         {"theirs", Write(theirs.Offers)}});
}

// --- Crews

constexpr std::pair<std::string_view, CrewRank> Ranks[] = {{"none", CrewRank::NONE},
                                                           {"member", CrewRank::Member},
                                                           {"senior", CrewRank::Senior},
                                                           {"admin", CrewRank::Admin},
                                                           {"founder", CrewRank::Founder}};

// What the user is there stands in the crew's profile: servers may tell of the crew alone, and not of each change.
Task<CrewRank> MyRank() {
  const auto crew = User::Local()->Crew;
  if (!crew) co_return CrewRank::NONE;
  // The request shares ownership of the rank, so it can still write its result if it outlasts this
  // function's wait of two seconds. Until then the value is what the local user's record says.
  const auto rank = std::make_shared<CrewRank>(User::Local()->CrewRank);
  constexpr double patience = 2;  // what they have told is something, too
  co_await WaitAtMost(patience, Async::Run([crew, rank]() -> Task<> {
    try {
      const auto profile = co_await Module::Get<CrewManager>().GetCrewProfile(crew->Id);
      if (profile->Rank >= CrewRank::Member) *rank = profile->Rank;
    } catch (const Error& error) {
      // A cancelled run ends here, rather than passing for a request that failed and leaves the
      // old rank.
      Async::ThrowIfCancelled();
      Log::Warning("Nobody says what the user is in the crew: {}", error.Message());
    }
  }));
  co_return *rank;
}

Task<> MustBeMember() {
  if (co_await MyRank() < CrewRank::Member) throw Error("the user is in no crew");
}

// The server has it now, and tells the user, too.
Task<> WaitForCrew(std::function<bool(const User&)> isSo) {
  // Nobody signed in ends the wait, too, and so does its time limit. A caller that needs certainty
  // must look at User::Local() again, null included.
  return WaitFor([isSo = std::move(isSo)] { return !User::Local() || isSo(*User::Local()); });
}

Task<> FoundCrew(std::string name) {
  constexpr int shortest = 3, longest = 22;
  const int length = static_cast<int>(Engine::CountCharacters(name));
  if (length < shortest || length > longest) throw Error("a crew can't have that name");
  if (User::Local()->CrewRank >= CrewRank::Member) throw Error("the user is in a crew already");
  MustPay({CurrencyCost::CurrencyType::Gold, CrewManager::CreationPrice});
  const auto flag = CrewFlag::Random(std::array{Color::White(), UI::Accents::Secondary});
  const auto crew = co_await Module::Get<CrewManager>().CreateCrew({.Name = std::move(name), .Flag = flag});
  co_await WaitForCrew([](auto& me) { return me.CrewRank == CrewRank::Founder; });
  // Either sign is enough: a crew in the answer, or the founder's rank at the local user. The
  // order fails only if both are lacking.
  if (!crew && User::Local() && User::Local()->CrewRank != CrewRank::Founder) throw Error("there is no new crew");
}

Task<> JoinCrew(std::string id) {
  if (User::Local()->CrewRank >= CrewRank::Member) throw Error("the user is in a crew already");
  const auto profile = co_await Module::Get<CrewManager>().GetCrewProfile(id);
  if (!profile->Crew) throw Error("there is no such crew");
  if (profile->Rank == CrewRank::Requested) throw Error("the user has asked already");
  co_await Module::Get<CrewManager>().JoinCrewAsync(profile->Crew);
  // A public crew or an invitation makes the user a member at once, so that can be waited for.
  // Otherwise joining only asks, and there is no membership to wait for.
  if (profile->Crew->IsPublic || profile->Rank == CrewRank::Invited) {
    co_await WaitForCrew([](auto& me) { return me.CrewRank >= CrewRank::Member; });
  }
}

Task<> LeaveCrew() {
  co_await MustBeMember();
  if (!co_await Module::Get<CrewManager>().LeaveCrew()) throw Error("nobody else could lead the crew");
  co_await WaitForCrew([](auto& me) { return me.CrewRank < CrewRank::Member; });
}

Task<> RankMember(std::string userId, std::string word) {
  const auto rank = std::ranges::find(Ranks, word, &std::pair<std::string_view, CrewRank>::first);
  if (rank == std::end(Ranks)) throw Error("there is no such rank");
  if (User::Local()->Id == userId) throw Error("nobody ranks themselves");
  co_await MustBeMember();
  co_await Module::Get<CrewManager>().ChangeCrewMemberRank(userId, rank->second);
}

Task<std::string> KnowCrew() {
  co_await WaitFor([] { return !Module::Get<CrewManager>().IsLookingAnew(); });
  // This order needs no session, so the user is looked up only after the wait and may be missing.
  // A rank below member gives null, just like no crew.
  const auto crew = User::Local() ? User::Local()->Crew : nullptr;
  const auto mine = crew ? co_await MyRank() : CrewRank::NONE;
  if (mine < CrewRank::Member) co_return "null";
  const auto rank = std::ranges::find(Ranks, mine, &std::pair<std::string_view, CrewRank>::second);
  const auto name = rank == std::end(Ranks) ? "member" : rank->first;  // of no rank that is known here
  co_return TellInOrder({{"id", crew->Id}, {"name", crew->Name}, {"rank", name}});
}

// --- Pets and looks

Task<Ref<PetItem>> MyPet(std::string id) {
  co_await Module::Get<InventoryManager>().WhenLoaded();
  for (auto& pet : Module::Get<InventoryManager>().ItemsOf<PetItem>()) {
    // The order know pets gives the stack id where there is one and the item's own id otherwise,
    // so both are accepted.
    if (pet->Id() == id || (pet->Info && pet->Info->StackId == id)) co_return pet;
  }
  throw Error("the user has no such pet");
}

Task<> NamePet(std::string id, std::string name) {
  constexpr size_t longest = 30;
  // The limit counts UTF-16 units: a character outside the basic plane takes two, so 15 such
  // characters fill it.
  if (name.empty() || Utf16Length(name) > longest) throw Error("a pet can't have that name");
  const auto pet = co_await MyPet(id);
  if (!pet->Info) throw Error("that pet can't be named");
  Ref<const CharacterInventoryItem> nametag;
  // Only a pet that can't be renamed as it is needs a nametag: first one of its own items that is
  // still unused, then one from the inventory. Otherwise the tag stays null in the request.
  if (!pet->Info->CanRename) {
    auto tags = pet->Info->InventoryItems;
    for (auto& item : Module::Get<InventoryManager>().GetCharacterEligibleItems(*pet)) tags.push_back(item);
    const auto unused = std::ranges::find_if(tags, [](auto& item) { return item->IsUnusedNametag(); });
    if (unused == tags.end()) throw Error("the user has no nametag for it");
    nametag = *unused;
  }
  auto& profiles = Module::Get<ProfileManager>();
  const auto renamed = co_await profiles.RenameCharacterAsync(pet->ToGameItem(1), std::move(name), std::move(nametag));
  if (!renamed) throw Error("the pet has no new name");
}

// The pieces are the whole outfit, not an addition, and an empty list undresses the pet. If it
// wears a and b and the order says b and c, the first loop takes off a, the second leaves b and
// puts on c.
Task<> DressPet(std::string id, std::vector<std::string> pieces) {
  PetLook look(co_await MyPet(id));
  PetLook::Pieces all = look.Own();
  all.insert(all.end(), look.Eligible().begin(), look.Eligible().end());
  for (auto& piece : all) {  // what it had on makes room first
    if (look.IsWorn(*piece) && !std::ranges::count(pieces, piece->DescriptorId())) look.Toggle(piece);
  }
  for (auto& wanted : pieces) {
    const auto isWanted = [&](auto& piece) { return piece->DescriptorId() == wanted; };
    // Toggle would take off a piece that is worn. This also covers an id that is given twice.
    if (std::ranges::any_of(all, [&](auto& piece) { return isWanted(piece) && look.IsWorn(*piece); })) continue;
    const auto piece = std::ranges::find_if(all, isWanted);
    if (piece == all.end()) throw Error(fmt::format("the user has no {} for that pet", wanted));
    if (!look.Toggle(*piece)) throw Error("the pet can't wear more");
  }
  if (!look.HasChanges()) co_return;
  const auto worn = [&look] {
    std::multiset<std::string> ids;
    for (auto& piece : look.Entity()->Info->Equipped) ids.insert(piece.DescriptorId);
    return ids;
  };
  // The ids are taken before saving, since the look may show something else afterwards if the save
  // was refused. A multiset compares them without regard to order but still counts doubles.
  const auto wanted = worn();
  co_await look.SaveAsync();
  if (worn() != wanted) throw Error("the pet wears what it wore");
}

// Servers without nametags only say what it is called.
std::string NameOf(const PetItem& pet) {
  if (!pet.Info) return pet.Name();
  const auto isTag = [](auto& item) { return item->PetName().has_value(); };
  const bool hasTags = pet.Info->EquippedNametag() || std::ranges::any_of(pet.Info->InventoryItems, isTag);
  const auto& name = pet.Info->Name;
  return hasTags || !name || name->empty() ? pet.Info->DisplayName() : *name;
}

std::string KnowPets() {
  auto all = OrderedJson::array();
  for (auto& pet : Module::Get<InventoryManager>().ItemsOf<PetItem>()) {
    auto outfit = OrderedJson::array();
    if (pet->Info) {
      for (auto& piece : pet->Info->Equipped) outfit.push_back(piece.DescriptorId);
    }
    const bool hasId = pet->Info && !pet->Info->StackId.empty();
    all.push_back({{"id", hasId ? pet->Info->StackId : pet->Id()},
                   {"item", pet->DescriptorId()},
                   {"name", NameOf(*pet)},
                   {"outfit", outfit}});
  }
  return TellInOrder(all);
}

Task<> SaveLook() {
  const auto outfit = User::Local()->Outfit;
  if (!outfit) throw Error("nobody knows what the user wears");
  // The number of looks before and after tells whether the save worked. This relies on the orders
  // that add or remove looks going in turn.
  const auto before = (co_await Module::Get<OutfitManager>().GetOutfitsAsync()).size();
  co_await Module::Get<OutfitManager>().AddSavedOutfitAsync(*outfit);
  if ((co_await Module::Get<OutfitManager>().GetOutfitsAsync()).size() == before) throw Error("that look was not saved");
}

Task<std::string> KnowLooks() {
  auto all = OrderedJson::array();
  for (auto& look : co_await Module::Get<OutfitManager>().GetOutfitsAsync()) {
    all.push_back({{"id", look.Id}, {"outfit", IdsOf(look.Outfit ? std::make_shared<const Outfit>(*look.Outfit) : nullptr)}});
  }
  co_return TellInOrder(all);
}

}  // namespace

PeopleOrders::PeopleOrders(Changes& turns) : OrdersInTurn(turns) {
  AddTrades();
  AddCrews();
  AddLooks();
}

void PeopleOrders::AddTrades() {
  Do("trade", [](auto words) { return GoOn(words.Given(0), words.Given(1)); });
  // Amount refuses 0, so the word "0" is handled before it. Without a third word the amount is 1.
  Do("offer", [](auto words) { return Offer(words.Given(0), words.Given(1), words.At(2) == "0" ? 0 : words.Amount(2)); });
  Answer("know trade", {OrderScope::Account}, [](std::string id) { return KnowTrade(Given(id)); });
}

void PeopleOrders::AddCrews() {
  // The words are joined by single spaces, so several spaces in a row become one. No word at all
  // gives an empty name, which is too short.
  Do("found-crew", [](auto words) { return FoundCrew(fmt::to_string(fmt::join(words.From(0), " "))); });
  Do("join-crew", [](auto words) { return JoinCrew(words.Given(0)); });
  Do("leave-crew", [](auto) { return LeaveCrew(); });
  Do("rank-member", [](auto words) { return RankMember(words.Given(0), words.Given(1)); });
  Answer("know crew", {.scope = OrderScope::Account, .needsSession = false}, [](std::string) { return KnowCrew(); });
}

void PeopleOrders::AddLooks() {
  Do("name-pet", [](auto words) { return NamePet(words.Given(0), fmt::to_string(fmt::join(words.From(1), " "))); });
  Do("dress-pet", [](auto words) { return DressPet(words.Given(0), words.From(1)); });
  Do("save-look", [](auto) { return SaveLook(); });
  Do("remove-look", [](auto words) -> Task<> {
    const auto looks = co_await Module::Get<OutfitManager>().GetOutfitsAsync();
    const auto id = words.Given(0);
    if (!std::ranges::count(looks, id, &SavedOutfit::Id)) throw Error("there is no such look");
    co_await Module::Get<OutfitManager>().RemoveSavedOutfitAsync(id);
  });
  Answer("know pets", {OrderScope::Account}, [](std::string) -> Task<std::string> {
    co_await Module::Get<InventoryManager>().WhenLoaded();
    co_return KnowPets();
  });
  Answer("know looks", {OrderScope::Account}, [](std::string) { return KnowLooks(); });
}

}  // namespace Vaziza
