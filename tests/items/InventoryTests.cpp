/*
 * Runs the inventory against a loopback server whose answers are written as flatbuffers, and
 * checks which stacks a player ends up with. The fixture registers the answers, loads the modules
 * and notes inventory signals as letters; a test changes the fixture's data or replaces an answer,
 * begins a session and compares the text of `Stacks()`. Answers read `owned`, `fails` and `isBusy`
 * at the time of the request, so a change counts from the next load on. Expected texts depend on
 * the order of the stacks as well as on their counts.
 */
#include "avatar/CharacterInventoryItem.h"
#include "avatar/Pet.h"
#include "core/Async.h"
#include "items/BackpackManager.h"
#include "items/ClothingEntity.h"
#include "items/ClothingItem.h"
#include "items/Container.h"
#include "items/ContainerManager.h"
#include "items/DescriptorManager.h"
#include "items/GameItem.h"
#include "items/InventoryManager.h"
#include "items/ModulesFixture.h"
#include "items/Spending.h"

namespace Vaziza {

namespace {

namespace user = fbs::networking::socket::user;
using fbs::clothing::ClothingType;
using fbs::item::GameItemDescriptorType;
using fbs::networking::socket::notification::InventoryChangeSource;
using Loopback::Call;
template <class T>
using Offset = flatbuffers::Offset<T>;

// Strings and shop attributes are finished before the builder starts, because flatbuffers can't
// write a string or table while another table is open. An empty `linked` gives offset 0, which
// leaves the field out. Rarity None is what makes a piece free: the socks show up as "@socks 1"
// without being in `owned`.
Offset<fbs::item::GameItemDescriptor> Clothing(Call& call, std::string_view id, ClothingType type,
                                               std::string_view linked = {}, bool isFree = false) {
  const auto text = call.Text(id), link = linked.empty() ? 0 : call.Text(linked);
  const auto rarity = isFree ? fbs::item::ItemRarity::None : fbs::item::ItemRarity::Common;
  const auto shop = fbs::item::CreateShopAttributes(call.out, 0, 0, rarity);
  fbs::clothing::ClothingDescriptorBuilder table(call.out);
  table.add_id(text);
  table.add_name(text);
  table.add_type(type);
  table.add_shop_attributes(shop);
  table.add_link_equip_id(link);
  const auto clothing = table.Finish();
  return fbs::item::CreateGameItemDescriptor(call.out, GameItemDescriptorType::clothing_ClothingDescriptor,
                                             clothing.Union());
}

Offset<fbs::item::ItemMetadata> WriteSetMetadata(Call& call, std::string_view setId) {
  const auto set = fbs::item::CreateSetMetadata(call.out, call.Text(setId));
  return fbs::item::CreateItemMetadata(call.out, 0, 0, 0, 0, 0, 0, set);
}

// One entry can become two stacks, since free and bound amounts are kept apart: {"curls", 2, 1}
// reads "curls 2" and "@curls 1" in `Stacks()`. A `setId` separates them further, so "hat" and
// "hat/s1" are stacks of their own.
struct Owned {
  std::string id;
  uint32_t free = 0, bound = 0;
  std::string setId{};
};
Offset<fbs::clothing::ClothingItem> Write(Call& call, const Owned& owned) {
  const auto id = call.Text(owned.id);
  const auto metadata = owned.setId.empty() ? 0 : WriteSetMetadata(call, owned.setId);
  fbs::clothing::ClothingItemBuilder table(call.out);
  table.add_descriptor_id(id);
  table.add_owned_amount(owned.free);
  table.add_account_bound_amount(owned.bound);
  table.add_metadata(metadata);
  return table.Finish();
}

// A user with two kinds of hair that share the same back, a set of two pieces, and something that nobody knows.
struct Inventories : ModulesFixture {
  Inventories() {
    server.BeginWith([](Call& call) {
      const auto id = call.Text(call.account->id), name = call.Text(call.account->username);
      fbs::user::UserBuilder user(call.out);
      user.add_id(id);
      user.add_username(name);
      const auto local = user.Finish();
      // Five bubbles, then gold: 3,000,000,000 doesn't fit into an int32_t, so its count has to
      // stop at 2,147,483,647.
      const auto wallet = fbs::user::CreateWallet(call.out, 5, 3'000'000'000);
      fbs::user::UserSessionMetadataBuilder metadata(call.out);
      metadata.add_local_user(local);
      metadata.add_wallet(wallet);
      return metadata.Finish();
    });
    server.Answer([this](Call& call, const user::GetInventoryRequest&) {
      // `fails` refuses for as long as it is set. `isBusy` refuses one request and is cleared by
      // the exchange, so the next one is answered. While `fails` is true the exchange isn't
      // reached.
      if (fails || std::exchange(isBusy, false)) throw Loopback::Refusal{"not now"};
      // The socks are described twice and must still make one stack of one. "unknown" from `owned`
      // has no descriptor here and therefore gets no stack.
      std::vector descriptors{Clothing(call, "curls", ClothingType::HairFront, "hair-behind"),
                              Clothing(call, "fringe", ClothingType::HairFront, "hair-behind"),
                              Clothing(call, "hair-behind", ClothingType::HairBack),
                              Clothing(call, "hat", ClothingType::Hat), Clothing(call, "shoes", ClothingType::Shoes),
                              Clothing(call, "socks", ClothingType::Sock, {}, true),
                              Clothing(call, "socks", ClothingType::Sock, {}, true), WriteSuit(call)};
      std::vector<Offset<fbs::clothing::ClothingItem>> clothes;
      for (auto& each : owned) clothes.push_back(Write(call, each));
      const auto suit = call.Text("suit");
      // The same set id as on a hat and a pair of shoes in `owned`, which makes them pieces of
      // this suit. Nothing is sent for "s2" but its shoes.
      const auto metadata = WriteSetMetadata(call, "s1");
      std::vector sets{fbs::set::CreateSetItem(call.out, suit, metadata, 1)};
      const auto all = call.out.CreateVector(clothes);
      const auto known = call.out.CreateVector(descriptors);
      return user::CreateGetInventoryResponse(call.out, all, 0, 0, 0, 0, 0, 0, known, call.out.CreateVector(sets));
    });
    server.Answer([](Call& call, const fbs::networking::socket::shop::GetActiveGrabsItemsRequest&) {
      return fbs::networking::socket::shop::CreateGetActiveGrabsItemsResponse(call.out);
    });
    Load<DescriptorManager, BackpackManager, InventoryManager, ContainerManager>();
    // Keeps the signals in order, 'I' for an initial one and 'u' for others, so that a test can
    // compare the whole sequence at once.
    updates = Signal::AddListener<Signals::InventoryUpdated>([this](auto& signal) {
      signals += signal.Initial ? 'I' : 'u';
    });
  }

  static Offset<fbs::item::GameItemDescriptor> WriteSuit(Call& call) {
    std::vector<Offset<fbs::clothing::ClothingEntity>> pieces;
    for (auto id : {"hat", "shoes"}) pieces.push_back(fbs::clothing::CreateClothingEntity(call.out, call.Text(id)));
    const auto id = call.Text("suit");
    const auto clothing = call.out.CreateVector(pieces);
    const auto set = fbs::set::CreateSetDescriptor(call.out, id, 0, clothing);
    return fbs::item::CreateGameItemDescriptor(call.out, GameItemDescriptorType::set_SetDescriptor, set.Union());
  }

  // "hat 2, @shoes 1": those bound to the account with an "@", without the balances.
  std::string Stacks() const {
    std::string text;
    for (auto& item : *InventoryManager::Instance()->Items()) {
      if (item->Type() == ItemType::Currency) continue;
      const auto& key = item->Key();
      // A bound hat of the set "s1" would read "@hat/s1 1, ". The last entry ends with a comma and
      // a space too, and so do the expected texts.
      text += fmt::format("{}{}{} {}, ", key.IsAccountBound ? "@" : "", key.Id, key.SetId.empty() ? "" : "/" + key.SetId,
                          item->Count());
    }
    return text;
  }
  int32_t Count(CurrencyType type) const { return InventoryManager::Instance()->GetItemCount(ItemKey::Make({type})); }

  void BeginWithInventory() {
    Begin();
    // The session can begin before the inventory is there, hence the wait for the initial signal.
    // Clearing the letters leaves a test with the signals of its own steps.
    EXPECT_TRUE(frames.RunUntil([&] { return signals.ends_with("I"); }));
    signals.clear();
  }
  struct Reward {
    std::string id;
    fbs::item::GameItemType type;
    int32_t amount;
  };
  using Source = fbs::networking::socket::notification::InventoryChangeSource;
  void Push(std::vector<Reward> rewards, bool shouldUpdate = true, Source source = Source::ServerReward) {
    server.Push([&](Call& call) {
      std::vector<Offset<fbs::item::GameItem>> items;
      for (auto& each : rewards) {
        items.push_back(fbs::item::CreateGameItem(call.out, call.Text(each.id), each.type, each.amount));
      }
      using namespace fbs::networking::socket::notification;
      return CreateInventoryChangeEventV2(call.out, source, call.out.CreateVector(items), shouldUpdate);
    });
    // Read after the event is handed to the server but before frames run, so the wait relies on
    // the reward being signalled in a later frame.
    const auto before = received;
    EXPECT_TRUE(frames.RunUntil([&] { return received != before; }));
  }

  // The stacks follow this order, with the linked back of the hair and the suit placed in between.
  std::vector<Owned> owned{{"curls", 2, 1}, {"hat", 1},       {"unknown", 7},         {"fringe", 1},
                           {"hat", 1, 0, "s1"}, {"shoes", 1, 0, "s1"}, {"shoes", 1, 0, "s2"}};
  int received = 0;
  Connection rewards = Signal::AddListener<Signals::RewardReceived>([this](auto&) { ++received; });
  std::string signals;
  bool fails = false, isBusy = false;  // always, or once
  Connection updates;
};

}  // namespace

TEST_F(Inventories, CountOnceWhatComesBackTwice) {
  BeginWithInventory();
  const auto all = Stacks();
  Push({{"hat", GameItemType::Clothing, 1}}, true, Source::TradeCancelled);  // whoever left the trade has it already
  // The server's list has this hat already, and adding the one from the event would make "hat 2".
  // The count may differ for some frames, but has to settle on what it was.
  EXPECT_TRUE(frames.RunUntil([&] { return Stacks() == all; })) << Stacks();
}

TEST_F(Inventories, HoldNoFreeEmoteBesideOnesOwn) {
  // Takes the place of the fixture's answer, so it must be registered before the session begins.
  // Both emotes are described without shop attributes: "bow" is given as a bound one, while the
  // owned "wave" gets no "@wave" beside it.
  server.Answer([](Call& call, const user::GetInventoryRequest&) {
    std::vector<Offset<fbs::item::GameItemDescriptor>> known;
    for (auto id : {"wave", "bow"}) {
      const auto emote = fbs::emote::CreateEmoteDescriptor(call.out, call.Text(id)).Union();
      const auto type = GameItemDescriptorType::emote_EmoteDescriptor;
      known.push_back(fbs::item::CreateGameItemDescriptor(call.out, type, emote));
    }
    std::vector own{fbs::emote::CreateEmoteItem(call.out, call.Text("wave"), 1)};
    const auto emotes = call.out.CreateVector(own);
    return user::CreateGetInventoryResponse(call.out, 0, 0, emotes, 0, 0, 0, 0, call.out.CreateVector(known));
  });
  BeginWithInventory();
  EXPECT_EQ(Stacks(), "wave 1, @bow 1, ");
}

TEST_F(Inventories, AreWhatTheServersSay) {
  BeginWithInventory();
  // Hair brings the back of it, once for each kind; a piece of a set that nobody has is one of its own.
  constexpr auto all = "curls 2, hair-behind 2, @curls 1, @hair-behind 1, hat 1, fringe 1, suit/s1 1, hat/s1 1, "
                       "shoes/s1 1, shoes/s2 1, @socks 1, ";
  // Curls and fringe are two kinds and make "hair-behind 2", not 3 as their amounts 2 + 1 would.
  // The pieces of "s1" are listed by the server and belong to the suit as well, yet count once.
  EXPECT_EQ(Stacks(), all);
  EXPECT_EQ(Count(CurrencyType::Gold), 2147483647);
  EXPECT_EQ(Count(CurrencyType::Bubbles), 5);
  EXPECT_EQ(Count(CurrencyType::Cash), 0);

  using enum GameItemType;
  constexpr auto clothing = GameItemType::Clothing;
  // Six changes in one event, and a single update. Two curls go and take one hair-behind along,
  // while the fringe keeps the other. Hats grow from 1 to 3, bubbles stop at 0 instead of 5 - 7 =
  // -2, and cash starts at 4. `Xp` and the undescribed piece leave no stack.
  Push({{"", Xp, 20}, {"nobody-knows", clothing, 1}, {"", Bubbles, -7}, {"curls", clothing, -2}, {"", Cash, 4},
        {"hat", clothing, 2}});
  EXPECT_EQ(Stacks(), "hair-behind 1, @curls 1, @hair-behind 1, hat 3, fringe 1, suit/s1 1, hat/s1 1, shoes/s1 1, "
                      "shoes/s2 1, @socks 1, ");
  EXPECT_EQ(Count(CurrencyType::Bubbles), 0);
  EXPECT_EQ(Count(CurrencyType::Cash), 4);
  EXPECT_EQ(signals, "u");

  // A lost session, and one that can't tell: what was known stays, and is right again afterwards.
  std::atomic<int> sales = 0;
  // Selling nothing is how balances are asked for after a reload, as a test further down shows.
  // Here the count stays 0, because the session's metadata brings the wallet.
  server.Answer([&](Call& call, const fbs::networking::socket::shop::SellItemsRequest&) {
    ++sales;
    return fbs::networking::socket::shop::CreateSellItemsResponse(call.out);
  });
  const auto before = Stacks();
  session->Disconnect();
  Until("end AsyncCancelException");
  // Inventory requests are refused from here on. `WhenLoaded` has to complete nevertheless, or
  // whoever awaits it would hang.
  fails = true;
  Begin();
  const auto asking = Async::Run([] { return InventoryManager::Instance()->WhenLoaded(); });
  EXPECT_TRUE(frames.RunUntil([&] { return asking->IsCompleted(); }));
  EXPECT_EQ(Stacks(), before);
  fails = false;
  // The pushed event didn't change `owned`, so a good answer leads back to `all` with one hat, not
  // to `before` with three.
  EXPECT_TRUE(frames.RunUntil([&] { return Stacks() == all; })) << "it asks again by itself";
  EXPECT_EQ(sales, 0) << "the session began with the balances";
  session->Logout();
  Until("end LogoutException");
  // Unlike a lost connection, a logout leaves nothing of the inventory, and neither does the
  // suspension below.
  EXPECT_EQ(Stacks(), "");
  BeginWithInventory();
  Loopback::Inject(server, "suspend");
  Until("end UserSuspendedException");
  EXPECT_EQ(Stacks(), "");
}

TEST_F(Inventories, WhoeverWaitsForItDoesSoUntilABusyServerHasComeToItself) {
  isBusy = true;
  Begin();
  // The first request is refused and the next one answered. If `WhenLoaded` completed between the
  // two, there would be no hat yet.
  const auto asking = Async::Run([] { return InventoryManager::Instance()->WhenLoaded(); });
  EXPECT_TRUE(frames.RunUntil([&] { return asking->IsCompleted(); }));
  EXPECT_TRUE(Stacks().contains("hat"));
}

TEST_F(Inventories, NobodyWaitsForThatOfASessionThatIsOver) {
  const auto ending = Signal::AddListener<Signals::SessionBegin>(
      [this](auto&) { session->Disconnect(std::make_exception_ptr(WireError("It can't be read"))); });
  SignIn();
  EXPECT_TRUE(Until("end WireError"));
  ReloadInventory();  // as after a purchase whose answer got lost
  // With the session over, nobody answers the reload above. `WhenLoaded` must complete all the
  // same, or this would wait in vain.
  Finish(Async::Run([] { return InventoryManager::Instance()->WhenLoaded(); }));
}

TEST_F(Inventories, NobodyHearsOfBalancesThatServersRefuseToTell) {
  namespace shop = fbs::networking::socket::shop;
  int asked = 0;
  server.Answer([&](Call& call, const shop::SellItemsRequest& request) {
    // The request names no items, as it is made for the wallet in its answer. The first is
    // refused, the second wants a PIN, and the third tells of 7 bubbles.
    EXPECT_EQ(request.items()->size(), 0u);
    if (++asked == 1) throw Loopback::Refusal{.message = "Nothing is for sale"};
    if (asked == 2) throw Loopback::Refusal{.message = "Locked", .needsPin = true};
    return shop::CreateSellItemsResponse(call.out, fbs::user::CreateWallet(call.out, 7));
  });
  BeginWithInventory();
  // The 5 from the start of the session outlasts both refusals. The inventory itself must load
  // again in each round, whether or not the balances came.
  for (int bubbles : {5, 5, 7}) {
    const int before = asked;
    ReloadInventory();
    EXPECT_TRUE(frames.RunUntil([&] { return asked > before && signals.ends_with("I"); }));
    // The wait above ends once the server was asked, so its answer gets some more frames to reach
    // the balances.
    frames.Run(5);
    EXPECT_EQ(Count(CurrencyType::Bubbles), bubbles);
    signals.clear();
  }
}

TEST_F(Inventories, OpenContainersGiveWayToWhatWasInThem) {
  server.Answer([](Call& call, const user::UseContainerRequest& request) {
    EXPECT_EQ(request.container()->amount(), 2);
    std::vector<Offset<fbs::item::GameItem>> rewards;
    for (auto id : {"nobody-knows", "shoes"}) {
      rewards.push_back(fbs::item::CreateGameItem(call.out, call.Text(id), GameItemType::Clothing, 1));
    }
    return user::CreateUseContainerResponse(call.out, call.out.CreateVector(rewards));
  });
  owned = {{"hat", 1}};
  BeginWithInventory();
  auto box = std::make_shared<Container>();
  box->Id = "box";
  // The server's answer doesn't describe "box", so its descriptor is put in by hand before
  // `AddItem` needs it.
  Module::Get<IDescriptors>().Update({box});
  const GameItem boxes{.Id = "box", .Type = GameItemType::Container, .Amount = 3};
  InventoryManager::Instance()->AddItem(boxes);
  Finish(Async::Run([&]() -> Task<> {
    const auto opened = co_await Module::Get<IContainers>().UseContainerAsync(boxes.WithAmount(2));
    EXPECT_EQ(opened.Rewards.size(), 2u);
  }));
  // Three boxes less the two opened leave one, and the shoes come last as a new stack.
  // "nobody-knows" is among the two rewards but gets no stack. The suit brings its pieces even
  // though `owned` no longer lists them.
  EXPECT_EQ(Stacks(), "hat 1, suit/s1 1, hat/s1 1, shoes/s1 1, @socks 1, box 1, shoes 1, ");
}

TEST_F(Inventories, WhatAPetWearsIsLookedUpIfNobodySaysIt) {
  bool isDressed = false;
  server.Answer([&](Call& call, const user::GetInventoryRequest&) {
    auto& out = call.out;
    const auto id = call.Text("cat");
    fbs::character::CharacterDescriptorBuilder kind(out);
    kind.add_id(id);
    const auto cat = kind.Finish();
    std::vector<Offset<fbs::clothing::ClothingEntity>> pieces;
    // Written while `pieces` is still empty. The hat is added afterwards, so it can be worn but is
    // never among the traits.
    const auto traits = fbs::clothing::CreateClothingEntityList(out, out.CreateVector(pieces));
    if (isDressed) pieces.push_back(fbs::clothing::CreateClothingEntity(out, call.Text("hat")));
    const auto worn = fbs::clothing::CreateClothingEntityList(out, out.CreateVector(pieces));
    const auto info = fbs::character::CreateCharacterInfo(out, call.Text("minka"), call.Text("Minka"), traits, worn);
    const auto pets = out.CreateVector(std::vector{fbs::character::CreateCharacterItem(out, id, info, 1)});
    const auto known = out.CreateVector(std::vector{fbs::item::CreateGameItemDescriptor(
        out, GameItemDescriptorType::character_CharacterDescriptor, cat.Union())});
    return user::CreateGetInventoryResponse(out, 0, 0, 0, pets, 0, 0, 0, known);
  });
  server.Answer([&](Call& call, const user::UpdateCharacterInventoryRequest&) {
    // The answer below says nothing about the pet. The hat appears in the next inventory answer,
    // so finding it means that the client has asked again.
    isDressed = true;
    return user::CreateUpdateCharacterInventoryResponse(call.out);
  });
  BeginWithInventory();
  Finish(Async::Run([]() -> Task<> {
    auto& inventory = *InventoryManager::Instance();
    const auto pet = co_await inventory.UpdatePetInventoryAsync(inventory.ItemsOf<PetItem>().front(), {}, {}, {});
    EXPECT_EQ(pet->Info->Equipped.size(), 1u);
  }));
}

// Whoever cancels a slow gift and sends it anew has given one.
TEST_F(Inventories, AGiftOnItsWayIsNotSentTwice) {
  std::vector<std::string> given;
  server.Answer([&](Call& call, const user::UseContainerRequest& request) {
    given.push_back(flatbuffers::GetString(request.gift_user_id()));
    return user::CreateUseContainerResponse(call.out);
  });
  BeginWithInventory();
  const auto box = std::make_shared<GameItem>(GameItem{.Id = "box", .Type = GameItemType::Container, .Amount = 1});
  const auto give = [&](std::string receiver) {
    return Async::Run([=]() -> Task<> { (void)co_await Module::Get<IContainers>().UseContainerAsync(box, receiver); });
  };
  const auto first = give("ben");
  // Cancelling ends the waiting, not the request: the second gift to "ben" joins the one on its
  // way. Once that is done, the third is a new gift, so four calls make three requests.
  first->Cancel();
  Finish(give("ben"));
  Finish(give("ben"));
  Finish(give("cleo"));
  EXPECT_EQ(given, (std::vector<std::string>{"ben", "ben", "cleo"}));
}

// Servers need not describe what they name, and some don't know what others may win.
TEST_F(Inventories, WhatServersOnlyNameTheyAreAskedAbout) {
  server.Answer([](Call& call, const user::GetDescriptorsRequest& request) {
    std::vector<Offset<fbs::item::GameItemDescriptor>> found;
    for (auto* id : *request.descriptor_ids()) {
      if (id->str() != "nobody-knows") found.push_back(Clothing(call, id->str(), ClothingType::Hat));
    }
    return user::CreateGetDescriptorsResponse(call.out, call.out.CreateVector(found));
  });
  server.Answer([](Call& call, const fbs::networking::socket::shop::GetActiveGrabsItemsRequest&) {
    // This answer never comes, so loading would never complete if it waited for the shop.
    call.delay = std::numeric_limits<double>::infinity();
    return fbs::networking::socket::shop::CreateGetActiveGrabsItemsResponse(call.out);
  });
  owned = {{"scarf", 1}};
  Begin();
  const auto whenLoaded = [&] { Finish(Async::Run([] { return InventoryManager::Instance()->WhenLoaded(); })); };
  whenLoaded();
  EXPECT_TRUE(Stacks().starts_with("scarf 1, ")) << Stacks();

  // None of these are described yet, nor is the cap below, so they are looked up before they can
  // become stacks, and the second `whenLoaded` waits for that. The one that stays unknown must not
  // hold up the beret.
  Push({{"beret", GameItemType::Clothing, 2}, {"nobody-knows", GameItemType::Clothing, 1}});
  const GameItem cap{.Id = "cap", .Type = GameItemType::Clothing, .Amount = 1};
  TakeIn(std::vector{Ref<const GameItem>(cap.WithAmount(3))});
  whenLoaded();
  EXPECT_TRUE(Stacks().ends_with("beret 2, cap 3, ")) << Stacks();
}

TEST_F(Inventories, BoxesMayBeNamedOnly) {
  server.Answer([](Call& call, const user::GetDescriptorsRequest& request) {
    std::vector<Offset<fbs::item::GameItemDescriptor>> found;
    for (auto* id : *request.descriptor_ids()) {
      const auto box = fbs::container::CreateContainer(call.out, call.Text(id->str())).Union();
      found.push_back(fbs::item::CreateGameItemDescriptor(call.out, GameItemDescriptorType::container_Container, box));
    }
    return user::CreateGetDescriptorsResponse(call.out, call.out.CreateVector(found));
  });
  BeginWithInventory();
  // Registered after the first load, so the chests can come from `FetchContainerItemsAsync` alone.
  // They are named by id without a descriptor, which the answer above supplies.
  server.Answer([](Call& call, const user::GetInventoryRequest&) {
    const auto id = call.Text("chest");
    std::vector boxes{fbs::container::CreateContainerItem(call.out, 0, 0, 2, 0, false, false, id)};
    return user::CreateGetInventoryResponse(call.out, 0, 0, 0, 0, 0, 0, call.out.CreateVector(boxes));
  });
  Finish(Async::Run([]() -> Task<> {
    const auto boxes = co_await InventoryManager::Instance()->FetchContainerItemsAsync();
    EXPECT_EQ(boxes.size(), 1u);
    // ASSERT_FALSE would contain a plain return, which a coroutine doesn't allow, so the index is
    // guarded by hand.
    if (!boxes.empty()) EXPECT_EQ(boxes[0]->DescriptorId(), "chest");
  }));
}

TEST_F(Inventories, SetsAreInUseWhileOneOfTheirPiecesIs) {
  BeginWithInventory();
  auto& inventory = *InventoryManager::Instance();
  const auto items = inventory.Items();
  const auto found = std::ranges::find(*items, ItemType::Set, [](auto& item) { return item->Type(); });
  ASSERT_NE(found, items->end());
  // The pieces of a set stand right behind it, which makes found[1] the hat of "s1" and not the
  // free one. `found` points into `*items`, so that list has to stay held.
  const auto suit = found[0];
  const auto hat = std::dynamic_pointer_cast<ClothingItem>(found[1]);
  const auto worn = ClothingEntity::Of(*hat, 0);
  inventory.TakeOff(worn);  // it was not worn
  // Taking off what wasn't worn must not raise this to 2.
  EXPECT_EQ(hat->AvailableCount(), 1);
  inventory.WearItem(worn);
  EXPECT_EQ(suit->InUseCount(), 1);
  inventory.RemoveItem(*suit->ToGameItem(1));
  // The suit takes both pieces of "s1" along, even the hat that is being worn, while the free hat
  // and the shoes of "s2" stay. The three calls above raise one update between them.
  EXPECT_EQ(Stacks(), "curls 2, hair-behind 2, @curls 1, @hair-behind 1, hat 1, fringe 1, shoes/s2 1, @socks 1, ");
  EXPECT_EQ(signals, "u");
}

}  // namespace Vaziza
