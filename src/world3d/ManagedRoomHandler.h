#pragma once
#include <unordered_set>

#include "world3d/EntityDiagnostics.h"
#include "world3d/Furniture2D.h"

namespace Vaziza {

class AsyncContext;
class User;

namespace Engine {
class Texture;
}
namespace Lua {
class ScriptWorld;
}
namespace VirtualWorld {
class FurnitureRenderer;
}

struct BotWhisper {  // to one of a world's bots
  std::string UserId{}, Message{}, TargetBotId{};
};

// What a world has of the isometric rooms: their furniture, whose pictures its scripts put up as they like, ways into
// them, and bots that one talks to.
class ManagedRoomHandler final : public Engine::Component {
 public:
  using Text = std::optional<std::string>;
  using Furniture = std::vector<Ref<Furniture2D>>;

  ManagedRoomHandler();
  ~ManagedRoomHandler() override;

  // --- Furniture, by the ids of its kinds. What is asked for within a frame comes together.
  void LoadFurnitures(const std::vector<std::string>& ids);
  Ref<Furniture2D> GetFurniture(const std::string& id) const;  // none: nobody wants it, or it can't be had
  std::function<void(const Furniture&)> Loaded;                // without those that can't be had

  // Makes the large textures in which these pictures are. Those of before go, or stay beside them.
  void RebuildAtlases(const std::vector<Ref<FurniturePart2D>>& parts, bool keepsOthers);
  std::function<void()> AtlasesBuilt;
  const VirtualWorld::FurnitureRenderer* Pictures() const { return _pictures.get(); }  // none after Dispose
  void LoadTexture(const std::string& url, std::function<void(Ref<Engine::Texture>)> onLoaded);  // of the content servers

  // --- Bots: what the user says to one of them reaches nobody else.
  void AddBot(Lua::ScriptWorld& world, const std::string& id, const std::string& name);  // the name of a user
  void RemoveBot(const std::string& id);
  std::function<void(const Ref<BotWhisper>&)> BotWhispered;

  // Without a code name the room is found by its id. Without an instance it may be any.
  void TeleportToRoom(int roomType, const std::string& id, const Text& codeName, const std::string& displayName,
                      const Text& instanceId, const Text& destinationId);

  std::function<void(const Ref<EntityDiagnostics>& root, Engine::Node* object)> GetDiagnostics;  // for whoever asks

  void Dispose();  // of the pictures and the bots

 protected:
  void OnCreated() override;
  void OnDestroyed() override;

 private:
  void RequirePatience();  // of scripts that ask again and again
  Ref<AsyncContext> Run(std::function<Task<>()> work);
  void RunInTurn(std::function<Task<>()> work);
  Task<> LoadWanted();

  std::unique_ptr<VirtualWorld::FurnitureRenderer> _pictures;
  std::unordered_set<Ref<const VirtualWorld::FurniturePart>> _packed;
  std::unordered_map<std::string, Ref<Furniture2D>> _furniture;
  std::vector<std::string> _wanted;  // in the order in which somebody asked
  std::map<std::string, Ref<User>> _bots;  // as soon as it is known who they are
  std::vector<Ref<AsyncContext>> _work;  // that is under way
  Ref<AsyncContext> _last;               // after which the next one comes
  Connection _whispers;
};

}  // namespace Vaziza
