/*
 * Packs a tiny world from files written on the spot, serves it and lets any number of visitors in.
 * SmallWorld builds the chain from the folder to the server, its worlds and a relay, and each
 * Visit is one client with its own scene and panel that connects through that relay. A Visit
 * refers to the fixture only while it is constructed, but its connection needs the servers, so it
 * should end before them. Loading runs on in the background: tests run frames until Me() finds a
 * character.
 */
#pragma once
#include "avatar/AvatarFixture.h"
#include "content/World.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Panel.h"
#include "engine/ui/VisualElement.h"
#include "loopback/server/Relay.h"
#include "loopback/town/Worlds.h"
#include "scripting/WorldScene.h"
#include "world3d/GameClient.h"
#include "world3d/characters/Character.h"

namespace Vaziza {

// A world that is there within a few frames: a camera, a chair and a script that leaves something everywhere. It is
// packed as others pack theirs.
class SmallWorld : public AvatarFixture {
 protected:
  SmallWorld() {
    const auto source = folder.path / "small", files = folder.path / "served";
    for (auto* place : {"global", "yard"}) create_directories(source / place);
    // The template with a Character is needed even in so small a world, as PackWorld refuses one
    // without a figure for people.
    WriteFile(source / "global/scene.json", R"({"nodes": [], "templates": [{"id": "5f0000000000000000000a01", "name": "Figure",
      "components": [{"type": "NetworkObject"}, {"type": "Character"}]}]})");
    WriteFile(source / "yard/scene.json", R"({"nodes": [
      {"name": "Eye", "tag": "MainCamera", "position": [0, 2, -9], "components": [{"type": "Camera"}]},
      {"name": "Chair", "position": [4, 0.4, 0], "components": [{"type": "Anchor"}]},
      {"name": "Door", "position": [1, 0, -2], "components": [{"type": "SpawnPoint"}]},
      {"name": "Litter", "components": [{"type": "LuaBehaviour", "script": "Litter"}]}]})");
    WriteFile(source / "yard/Litter.lua", R"(
      GameObject.new("Left", {MeshFilter, MeshRenderer})
      Tween.FromTo(0, 1, function() end):Loop():Play()
      UI.hud:Add(Label.new("Still here"))
      Audio:PlaySoundGlobal(Sounds.Alert, 1, 1, true)
      scene.PlayerJoined:Connect(function(_, player) player.character:PlayEmote("wave", 1, true) end))");
    // Packing comes before the worlds are set up on the same folder. The last part of the path is
    // the name by which the world is asked for below.
    Content::PackWorld(source, files / "packed-worlds/small");
    service.ServeFiles(files);
    worlds.emplace(service, files);
    const auto address = worlds->SocketOf("small");  // ws://127.0.0.1:PORT/small
    // Picks the port out of the address: the part behind the last colon is like 8080/small, and
    // what precedes its slash is 8080.
    relay.emplace(Parse<uint16_t>(Split(Split(address, ':').back(), '/').front()).value());
  }
  ~SmallWorld() override {
    // Taken down in the reverse order of the constructor, the relay before the worlds it leads to,
    // and both before the service.
    relay.reset();
    worlds.reset();
  }

  struct Visit {
    Visit(SmallWorld& test, const std::string& name) {
      // A name that has visited before gets its old account, so the same user can come back or be
      // there twice.
      auto* known = test.service.FindAccount(&Loopback::Account::username, name);
      auto& account = known ? *known : test.service.AddAccount(name, name);
      client.World().Panel = panel;
      client.World().VM()->OnPrint = [](auto&) { return true; };
      // The manifest and the socket's address are made here and kept by the task, which therefore
      // needs neither the account nor the fixture later. The port is the relay's, not that of the
      // worlds.
      loading = Async::Run([this, manifest = test.worlds->ManifestOf("small"), 
                            socket = fmt::format("ws://127.0.0.1:{}/small?{}", test.relay->Port(), account.id)]() -> Task<> {
        try {
          co_await client.LoadAsync(manifest, socket);
        } catch (const OperationCancelled&) {
          throw;
        } catch (const Error&) {  // it has lost its server
        }
      });
    }
    // The task uses the client, so it is cancelled before the members go.
    ~Visit() { loading->Cancel(); }
    Character* Me() const { return FindCharacter(client.SessionId()); }
    Character* FindCharacter(uint32_t session) const {
      const auto player = client.FindPlayer(session);
      // Null as long as the player isn't known; the character itself is passed on as the player
      // has it.
      return player ? player->Character() : nullptr;
    }

    // The client keeps to this scene and is declared after it, so it is destroyed first.
    Engine::Scene scene{"World"};
    Ref<Engine::Panel> panel = Engine::Panel::Create(std::make_shared<Engine::PanelSettings>());
    GameClient client{scene};
    Ref<AsyncContext> loading;
  };

  Loopback::Server service;
  std::optional<Loopback::Worlds> worlds;
  std::optional<Loopback::Relay> relay;  // between them and their visitors
};

}  // namespace Vaziza
