/*
 * Runs the shop's managers in the test's own process against a loopback server, and compares what
 * both sides believe somebody owns. StartProgram and EndProgram load and unload the managers while
 * server, town and the store's folder stay, so a test can play a restart in the middle of a
 * purchase. A test usually signs in somebody new, starts some work and lets Reaches pass the time
 * until both sides agree. What the store did is left in hasAsked and paid.
 */
#pragma once
#include <filesystem>
#include <thread>

#include "device/services/TestStore.h"
#include "engine/device/Plugins.h"
#include "items/BackpackManager.h"
#include "items/DescriptorManager.h"
#include "items/InventoryManager.h"
#include "loopback/town/Town.h"
#include "net/SessionFixture.h"
#include "shop/DailyRewardsManager.h"
#include "shop/GachaManager.h"
#include "shop/IapManager.h"
#include "shop/ShopCatalogue.h"
#include "shop/ShopManager.h"
#include "shop/TipManager.h"
#include "social/UserManager.h"

namespace Vaziza {

// The shop's managers against the town's shop and its books, with a store that does as it is told. Everybody who signs
// in is somebody new.
struct ShopFixture : SessionFixture {
  using Holdings = std::map<std::string, int64_t>;

  ShopFixture() {
    // The content is looked up beside the executable, so the tests don't depend on the working
    // directory.
    const auto build = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    server.KnowItems(build / "content/server/items");
    town.emplace(server, build / "content");
    StartProgram();
    // This listener belongs to the fixture and not to the program, so it lasts through restarts.
    // Reaches takes the flag back when it reconnects.
    _restoring = Signal::AddListener<Signals::SessionConnectionLost>([this](auto&) { isLost = true; });
  }
  ~ShopFixture() override {
    // The managers are unloaded while the town still stands, and the town goes before the server
    // it was built on.
    EndProgram();
    town.reset();
  }

  void StartProgram() {
    // The folder is the same at every start. The answer is read when the store asks, so a test may
    // change it between two purchases.
    auto store = std::make_unique<TestStore>(folder.path / "store", [this](auto, auto) -> Task<TestStore::Answer> {
      hasAsked = true;
      co_return answer;
    });
    // The habit is copied here: a new one takes effect at the next StartProgram.
    store->HandsOver = habit;
    // A set of transactions, so a purchase that is handed over twice still counts as one.
    _listening = store->Completed.Add([this](auto& purchase) { paid.insert(purchase.TransactionId); });
    plugins.store = std::move(store);
    const std::string classes[] = {"DescriptorManager", "BackpackManager", "InventoryManager", "UserManager", "ShopCatalogue",
                                   "IapManager", "ShopManager", "DailyRewardsManager", "TipManager", "ContainerManager",
                                   "MarketplaceManager", "TradeTracker", "Trades", "GachaManager", "SeasonPassManager",
                                   "MissionsManager", "ShowcaseManager", "WorldDirectoryManager"};
    modules = ModuleLoader::FromClasses(classes);
    Do([this] { return modules->LoadModulesAsync(AsyncContext::Current().shared_from_this()); });
  }
  void EndProgram() {
    session->Disconnect();
    Do([this] { return modules->UnloadModulesAsync(); });
    plugins.store = nullptr;
    // Leaves modules null until the next StartProgram.
    frames.Keep(std::exchange(modules, nullptr));
  }
  // Starts the work and runs frames until it has ended. Work that doesn't end in time fails the
  // expectation, but the test goes on.
  void Do(std::function<Task<>()> work) {
    const auto context = Async::Run(std::move(work));
    EXPECT_TRUE(frames.RunUntil([&] { return context->IsCompleted(); }));
  }

  Loopback::Account& SignInAnew() {
    const auto name = fmt::format("somebody{}", ++_people);
    server.AddAccount(name, Password);
    auto& account = *server.FindAccount(&Loopback::Account::username, name);
    // The present is booked before anybody signs in, so it belongs to what the new session finds.
    server.Exclusively([&] { Exchange(account, "a present", {.gets = {{Loopback::Goods::Type::Gold, 100'000}}}); });
    Enter(name);
    return account;
  }
  void Enter(const std::string& name) {
    session->Disconnect();
    frames.Run(3);
    // An old line that ends in "begin" would satisfy the wait below at once, so what was heard
    // earlier is dealt with before signing in.
    Heard();
    SignIn(name);
    EXPECT_TRUE(frames.RunUntil([&] { return std::ranges::any_of(heard, [](auto& line) { return line.ends_with("begin"); }); }));
  }

  // Time passes, and whatever has broken is mended, as the main screen does it.
  bool Reaches(const std::function<bool()>& isSo, const std::string& name) {
    // Each round gives the condition up to 40 frames, then up to ten pauses of 5 ms in real time
    // with frames of no length, and at last one frame of half a second. So the program's clock
    // doesn't run ahead of a server that is still working.
    for (int i = 0; i < 300; ++i) {
      if (frames.RunUntil(isSo, 40)) return true;
      // The server has its own time: answers on their way are not lost because half a minute has passed in a moment.
      for (int wait = 0; wait < 10 && session->AwaitsAnswers(); ++wait) {
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        frames.Run(1, 0);
      }
      frames.Run(1, 0.5);
      // One loss brings one Reconnect. A session that is simply disconnected has to sign in again.
      if (std::exchange(isLost, false)) session->Reconnect();
      else if (session->State() == SessionState::Disconnected) SignIn(name);
    }
    return false;
  }

  // What somebody has, as each side sees it: money, clothes and furniture.
  Holdings OnTheServer(const Loopback::Account& account) {
    Holdings holdings;
    server.Exclusively([&] {
      for (auto& [key, stack] : account.owns) Add(holdings, stack.goods.type, stack.goods.id, stack.goods.amount);
    });
    return holdings;
  }
  static Holdings OfTheClient() {
    Holdings holdings;
    for (auto& item : *InventoryManager::Instance()->Items()) {
      // Things that the client alone knows would never match the server's books.
      if (!item->IsInRemoteInventory) continue;
      Add(holdings, item->ToGameItemType(), item->DescriptorId(), item->Count());
    }
    return holdings;
  }
  bool AreBooksEqual(const Loopback::Account& account) { return OnTheServer(account) == OfTheClient(); }
  std::string Differences(const Loopback::Account& account) {
    const auto theirs = OnTheServer(account), ours = OfTheClient();
    std::string text;
    // Finds wrong and missing amounts, with a missing one counted as 0. The second loop adds what
    // the server has never heard of.
    for (auto& [name, count] : theirs) {
      const auto own = ours.find(name);
      const auto owned = own == ours.end() ? 0 : own->second;
      if (owned != count) text += fmt::format("{}: {} on the server, {} here; ", name, count, owned);
    }
    for (auto& [name, count] : ours) {
      if (!theirs.contains(name)) text += fmt::format("{}: only here; ", name);
    }
    return text;
  }
  // Counts by the beginning of the reason, so "bought it" also finds entries that begin with
  // "bought it in".
  int CountEntries(const Loopback::Account& account, std::string_view reason) {
    int count = 0;
    server.Exclusively([&] {
      for (auto& entry : account.entries) count += entry.reason.starts_with(reason);
    });
    return count;
  }

  Engine::Plugins plugins;
  std::optional<Loopback::Town> town;
  std::shared_ptr<ModuleLoader> modules;
  TestStore::Answer answer = TestStore::Answer::Buy;
  TestStore::Habit habit = TestStore::Habit::Prompt;
  bool hasAsked = false;
  std::set<std::string> paid;  // at the store: transactions
  bool isLost = false;

  // Both sides go through here, so their keys are built alike. Other types, such as containers,
  // are dropped and therefore never compared. Plain currencies lose their id, since the two sides
  // need not fill it alike; a custom currency is told apart by it. Empty stacks are left out, so
  // having 0 equals having nothing, and several stacks of one thing are added up.
  static void Add(Holdings& holdings, fbs::item::GameItemType type, std::string id, int64_t count) {
    using enum fbs::item::GameItemType;
    if (type != Clothing && type != Furniture && !IsCurrency(type)) return;
    if (IsCurrency(type) && type != CustomCurrency) id.clear();
    if (count > 0) holdings[EnumNameGameItemType(type) + (" " + id)] += count;
  }

 private:
  int _people = 0;
  Connection _restoring, _listening;
};

}  // namespace Vaziza
