#include "content/AssetBundle.h"
#include "content/AssetManager.h"
#include "content/ContentFixture.h"
#include "core/HashBuilder.h"
#include "native/Fixtures.h"

namespace Vaziza {

namespace {

int s_alive = 0;

struct Thing : Asset {
  static constexpr AssetAttribute Attribute{AssetType::Emote, ".txt"};
  explicit Thing(int megabytes) {
    EstimatedSizeInBytes = int64_t(megabytes) << 20;
    ++s_alive;
  }
  Thing(std::span<const uint8_t> file, const NativeZipArchive&) : Thing(1) { text.assign(file.begin(), file.end()); }
  ~Thing() override {
    --s_alive;
    diedOnMain = Async::IsMainThread();
  }
  void OnAfterLoad() override { readyOnMain = Async::IsMainThread(); }

  std::string text;
  bool readyOnMain = false;
  static inline bool diedOnMain = false;
};
struct OtherThing : Thing {
  using Thing::Thing;
};

class AssetManagerTest : public ContentFixture {
 protected:
  IAssetManager& assets = *AssetManager::Instance();
  int loads = 0;

  Task<Ref<Thing>> Load(std::string address, int megabytes = 1) {
    return assets.LoadAssetAsync<Thing>(address, [this, megabytes]() -> Task<std::unique_ptr<Thing>> {
      ++loads;
      co_await Async::Delay(10);
      co_await Async::SwitchToWorkerThread();
      co_return std::make_unique<Thing>(megabytes);
    });
  }
  Ref<Thing> LoadNow(std::string address, int megabytes = 1) {
    return Await([&] { return Load(address, megabytes); });
  }
  void ExpectAlive(int count) {
    RunUntil([&] { return s_alive == count; });
    EXPECT_EQ(s_alive, count);
  }
};

}  // namespace

TEST_F(AssetManagerTest, LoadsOnceForAllWhoAskAndFindsWhatIsThere) {
  auto both = [&]() -> Task<std::pair<Ref<Thing>, Ref<Thing>>> {
    auto first = Load("a"), second = Load("a");
    auto one = co_await std::move(first);
    co_return std::pair(one, co_await std::move(second));
  };
  auto [first, second] = Await(both);
  EXPECT_EQ(first, second);
  EXPECT_TRUE(first->readyOnMain);
  EXPECT_EQ(loads, 1);
  EXPECT_EQ(first->Id(), ObjectId::FromHash(18, HashBuilder::Hash("a")));
  EXPECT_EQ(assets.TryGetAsset<Thing>("a"), first);
  EXPECT_EQ(assets.TryGetAsset<Thing>(first->Id()), first);
  EXPECT_EQ(assets.TryGetAsset<OtherThing>("a"), nullptr);
  EXPECT_EQ(assets.TryGetAsset<Thing>("b"), nullptr);
  EXPECT_EQ(assets.DumpMemorySummary(), "Emote.Loaded: 1MB");
}

TEST_F(AssetManagerTest, KeepsWhatIsReleasedWithinItsBound) {
  for (int i = 0; i < 8; ++i) LoadNow(fmt::format("{}", i), 16);
  ExpectAlive(8);
  LoadNow("0", 16);  // used again: now the youngest
  EXPECT_EQ(loads, 8);
  LoadNow("8", 16);
  ExpectAlive(8);
  EXPECT_EQ(AssetStats::CachedSize.Value(), 128 << 20);
  EXPECT_EQ(assets.TryGetAsset<Thing>("1"), nullptr);
  EXPECT_NE(assets.TryGetAsset<Thing>("0"), nullptr);

  LoadNow("large", 20);
  LoadNow("free", 0);
  ExpectAlive(8);
  assets.DisposeCache();
  ExpectAlive(0);
  EXPECT_EQ(assets.DumpMemorySummary(), "");
}

TEST_F(AssetManagerTest, AnAssetDiesOnTheMainThreadWhereverItsLastReferenceGoes) {
  auto thing = LoadNow("a", 20);
  Thing::diedOnMain = false;
  Await([&]() -> Task<> {
    co_await Async::SwitchToWorkerThread();
    thing = nullptr;
  });
  ExpectAlive(0);
  EXPECT_TRUE(Thing::diedOnMain);
}

TEST_F(AssetManagerTest, WithoutCachingEachLoadIsNewAndDiesAtOnce) {
  LoadNow("a");
  assets.EnableCaching(AssetType::Emote, false);
  ExpectAlive(0);
  auto first = LoadNow("a"), second = LoadNow("a");
  EXPECT_NE(first, second);
  first = nullptr;  // must not take the second one's place along
  ExpectAlive(1);
  EXPECT_EQ(assets.TryGetAsset<Thing>("a"), second);
  second = nullptr;
  ExpectAlive(0);
}

TEST_F(AssetManagerTest, FailuresAndLeaversKeepNothing) {
  int tries = 0;
  auto fail = [&] {
    return assets.LoadAssetAsync<Thing>("a", [&]() -> Task<std::unique_ptr<Thing>> {
      ++tries;
      throw Error("broken");
      co_return nullptr;
    });
  };
  EXPECT_THROW(Await(fail), Error);
  EXPECT_THROW(Await(fail), Error);
  EXPECT_EQ(tries, 2);
  EXPECT_THROW(Await([&] {
    return assets.LoadAssetAsync<Thing>("a", []() -> Task<std::unique_ptr<Thing>> { co_return nullptr; });
  }), AssetNotFoundException);

  // One caller leaves, the other one still gets it; when both have left, the load ends.
  Ref<Thing> stayed;
  auto leaving = Async::Run([&]() -> Task<> { co_await Load("b"); });
  auto staying = Async::Run([&]() -> Task<> { stayed = co_await Load("b"); });
  RunUntil([&] { return loads == 1; });
  leaving->Cancel();
  RunUntil([&] { return staying->IsCompleted(); });
  ASSERT_TRUE(stayed);
  assets.DisposeCache();
  stayed = nullptr;
  assets.DisposeCache();
  ExpectAlive(0);

  leaving = Async::Run([&]() -> Task<> { co_await Load("c"); });
  RunUntil([&] { return loads == 2; });
  leaving->Cancel();
  RunUntil([&] { return leaving->IsCompleted() && !AssetStats::Loading.Value(); });
  EXPECT_TRUE(LoadNow("c"));
  EXPECT_EQ(loads, 3);
}

TEST_F(AssetManagerTest, SharesWhatACallerMade) {
  auto added = assets.AddAsset(std::make_unique<Thing>(1), "a");
  EXPECT_EQ(LoadNow("a"), added);
  auto next = assets.AddAsset(std::make_unique<Thing>(1), "a");
  EXPECT_EQ(assets.TryGetAsset<Thing>("a"), next);
  added = next = nullptr;
  ExpectAlive(1);
  assets.AddAsset(std::make_unique<Thing>(1));  // nobody can ask for it again
  ExpectAlive(1);
}

TEST_F(AssetManagerTest, LoadsFromBundles) {
  std::string requested;
  std::atomic<bool> isBroken = true;
  // A zip file that holds "Assets/Sit.txt" with the text "hello".
  auto bundle = Fixtures::FromHex(
      "504b03041400000000000000210086a6103605000000050000000e0000004173736574732f5369742e74787468656c6c6f504b0102140314"
      "00000000000000210086a6103605000000050000000e00000000000000000000008001000000004173736574732f5369742e747874504b05"
      "0600000000010001003c000000310000000000");
  server.Route("/", [&](const Engine::ServerRequest& request) {
    requested += request.path + " ";
    auto bad = isBroken && request.path.find("/9/") != std::string::npos;
    return Engine::MakeAnswer(200, bad ? "no bundle" : std::string(bundle.begin(), bundle.end()));
  });
  AssetBundle::CdnUrl = server.Address("/items/");
  auto load = [&](std::string id, int version) {
    return static_cast<Thing&>(*Await([&] { return AssetBundle::LoadAsync<Thing>(id, version); })).text;
  };
  EXPECT_EQ(load("Sit", 7), "hello");
  EXPECT_EQ(load("Sit", 7), "hello");
  EXPECT_EQ(requested, "/items/Sit/7/Sit.android.bundle ");

  auto reason = [&](std::string id, int version) {
    try {
      load(id, version);
      return std::string("none");
    } catch (const AssetLoadException& error) {
      return error.Message() + (error.Inner ? ": " + Describe(error.Inner) : "");
    }
  };
  EXPECT_EQ(reason("Sit", 0), "failed to load asset 'Sit' of type 'Emote'");
  EXPECT_EQ(reason("Sit", 9), "failed to load asset 'Sit' of type 'Emote': Error: Failed to load asset bundle");
  isBroken = false;
  EXPECT_EQ(load("Sit", 9), "hello");  // what cannot be read is loaded anew
  EXPECT_EQ(reason("Run", 7), "failed to load asset 'Run' of type 'Emote': Error: Failed to load asset from bundle");
}

}  // namespace Vaziza
