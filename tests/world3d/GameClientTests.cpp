/*
 * Loads whole worlds through GameClient from a server in the same process, and checks what is
 * there afterwards, what two clients see of each other, how a load fails and what is left when it
 * is broken off. The fixture serves the packed content, gives the client a panel and counts its
 * callbacks. LoadAsync is driven by running frames, with a wait of its own where the time that
 * passes in a frame matters.
 */
#include "world3d/GameClient.h"

#include "content/ContentFixture.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Panel.h"
#include "engine/ui/VisualElement.h"
#include "engine/window/InputQueue.h"
#include "engine/window/Window.h"
#include "loopback/town/Worlds.h"
#include "net/NetworkExceptions.h"
#include "scripting/WorldElements.h"
#include "scripting/WorldScene.h"

namespace Vaziza {

namespace {

class GameClients : public ContentFixture {
 protected:
  GameClients() {
    service.ServeFiles(content);
    client->World().Panel = panel;
    client->World().VM()->OnPrint = [](auto&) { return true; };  // scripts ask for more than there is
    client->OnLoading = [this](int scene) { loading.push_back(scene); };
    client->OnLoaded = [this] { ++loaded; };
    client->OnLost = [this](auto) { ++losses; };
  }
  // The client goes first, while the panel and the scene that it works with are still there; then
  // the tree is emptied of what the tests added.
  ~GameClients() override {
    client = nullptr;
    panel->VisualTree()->Clear();
  }
  void Load(std::string manifest, std::string socket) {
    Await([=, this] { return client->LoadAsync(manifest, socket); });
  }

  const std::filesystem::path content = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content";
  Loopback::Server service;
  Loopback::Worlds worlds{service, content};
  std::vector<int> loading;
  int loaded = 0, losses = 0;
  Engine::ManualWindow window{{8, 8}};
  Engine::GraphicsDevice device{window};
  Engine::InputQueue input;
  Engine::Scene scene{"World"};
  Ref<Engine::Panel> panel = Engine::Panel::Create(std::make_shared<Engine::PanelSettings>());
  std::unique_ptr<GameClient> client = std::make_unique<GameClient>(scene);
};

}  // namespace

TEST_F(GameClients, LoadTheSceneThatTheServerNames) {
  // Not 50 ms a frame: while a large file comes, the server would seem to be silent.
  auto runUntil = [&](const std::function<bool()>& condition) { return frames.RunUntil(condition, 100'000); };
  frames.Await([&] { return client->LoadAsync(worlds.ManifestOf("harbour"), worlds.SocketOf("harbour")); }, runUntil);
  EXPECT_EQ(loading, std::vector{1}) << "the hall comes after the garden";
  // LoadAsync returns once the load of the scene has begun, so the end has to be waited for
  // separately.
  EXPECT_TRUE(runUntil([&] { return loaded > 0; }));
  EXPECT_EQ(client->SessionId(), 1u);
  auto* hall = client->World().Active();
  ASSERT_TRUE(hall);
  EXPECT_EQ(hall->Name(), "hall");
  auto* props = hall->Root().Find("Chair")->Get<Lua::LuaBehaviour>();
  ASSERT_TRUE(props);
  EXPECT_TRUE(props->HasLoaded());
  EXPECT_GE(props->NetworkId, 1000u);
  // The network id leads back to the very same object.
  EXPECT_EQ(client->World().TryGetNetworkObject<Lua::LuaBehaviour>(props->NetworkId), props);
  EXPECT_EQ(losses, 0);
}

// Two worlds at once, which no user has: the scripts of one find nothing of the other, and nothing of the program.
TEST_F(GameClients, SeeNothingOfEachOther) {
  auto runUntil = [&](const std::function<bool()>& condition) { return frames.RunUntil(condition, 100'000); };
  auto load = [&](GameClient& client, const std::string& world) {
    frames.Await([&] { return client.LoadAsync(worlds.ManifestOf(world), worlds.SocketOf(world)); }, runUntil);
  };
  auto app = Engine::Make<Engine::VisualElement>();
  app->SetName("app");
  panel->VisualTree()->Add(app);
  auto& layers = client->World().Part<Lua::WorldLayers>();
  // The first client's layer hangs in the shared panel beside that of the second, so the second's
  // scripts would come upon it if their search went beyond their own world.
  app->Add(layers.hud);
  load(*client, "workshop");
  EXPECT_TRUE(runUntil([&] { return loaded > 0; }));

  Engine::Scene room("Room");
  GameClient stranger(room);
  stranger.World().Panel = panel;
  const auto hud = stranger.World().Part<Lua::WorldLayers>().hud;
  app->Add(hud);
  stranger.World().ShowView = [&](auto& script) { hud->Add(script.View()); };
  std::string found;
  // Set before the load, so that no early line is lost. Returning true tells the VM that the line
  // is dealt with, and the lines gathered here are compared below.
  stranger.World().VM()->OnPrint = [&](auto& line) {
    found += line.text + "\n";
    return true;
  };
  load(stranger, "stranger");
  EXPECT_TRUE(runUntil([&] { return !found.empty(); }));
  // Each line has what was looked for, a tab and what was found. Apart from a camera, the stranger
  // finds nothing.
  EXPECT_TRUE(found.starts_with("above_hud\t\ncameras\tCamera\npeople\t\nmaterials\t\npictures\t\n")) << found;
  EXPECT_EQ(found.find("Easel"), found.npos) << found;
}

TEST_F(GameClients, FailIfTheirServerSaysNothingOrGoes) {
  // Atomic because the server's route reads it while the test changes it.
  std::atomic<bool> isSilent = true;
  server.RouteSocket("/", [&](Engine::WebSocketStream stream, auto) -> Task<> {
    // While silent, the route holds the connection open without sending anything. Otherwise it
    // returns at once, which ends the connection.
    if (isSilent) co_await stream.Receive();
  });
  const auto manifest = worlds.ManifestOf("roofs");
  EXPECT_THROW(Load(manifest, server.Address("/", "ws")), ConnectionErrorException);
  isSilent = false;
  const auto load = [&] { return client->LoadAsync(manifest, server.Address("/", "ws")); };
  const auto waitWithoutTime = [&](auto& condition) {  // the server may be slow to go
    for (int i = 0; i < 10'000 && !condition(); ++i) {
      // A frame of 0 seconds keeps the client's clock still, so that the load fails because the
      // server goes and not because it has been silent for too long. The real sleep of a
      // millisecond gives the server its time.
      frames.Run(1, 0);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return condition();
  };
  // Another exception than for silence, which tells the two failures apart.
  EXPECT_THROW(frames.Await(load, waitWithoutTime), WebSocketException);
  EXPECT_EQ(losses, 0) << "whoever waits has heard of it";
}

TEST_F(GameClients, LeaveNothingBehindWhereverTheyStop) {
  // Each round stops the load three frames later than the one before, from 0 up to 33, to meet it
  // at different stages.
  for (int frames = 0; frames < 12; ++frames) {
    auto context = Async::Run([this]() -> Task<> {
      return client->LoadAsync(worlds.ManifestOf("roofs"), worlds.SocketOf("roofs"));
    });
    int left = frames * 3;
    // The condition is false as often as left says: with 3 it sees 3, 2 and 1, and is true at 0.
    RunUntil([&] { return left-- <= 0; });
    context->Cancel();
    // The client is destroyed while its load may still be winding down; the task has to complete
    // without it.
    client = nullptr;
    EXPECT_TRUE(RunUntil([&] { return context->IsCompleted(); }));
    EXPECT_TRUE(scene.Root().Children().empty());
    // The next round and the destructor need a client again. The fixture's constructor equipped
    // only the first, so the panel and OnPrint are set anew.
    client = std::make_unique<GameClient>(scene);
    client->World().Panel = panel;
    client->World().VM()->OnPrint = [](auto&) { return true; };
  }
}

}  // namespace Vaziza
