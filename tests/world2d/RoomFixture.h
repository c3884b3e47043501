#pragma once
#include "core/ModuleLoader.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/window/Window.h"
#include "loopback/server/LocalContent.h"
#include "support/AsyncFrames.h"
#include "support/TemporaryFolder.h"
#include "world2d/Room2D.h"
#include "world2d/furniture/Furniture.h"

namespace Vaziza::VirtualWorld {

// The client's rooms, with a server that has the content of this build.
class RoomFixture : public testing::Test {
 protected:
  static constexpr float ArtPixels = float(192 / std::numbers::sqrt2);  // for each unit of a room

  // A piece as servers place it, in a room of 5 by 5 tiles.
  struct Placed {
    std::string piece;
    std::optional<Vector3> at;  // of the nearest corner; none: taken away
    std::string state = "default";
    IsoDirection turn = IsoDirection::FrontRight;
    ObjectId id = Entity::GenerateId();
    int speed = 0, cadence = 0;
  };

  RoomFixture();
  ~RoomFixture() override;

  template <class F, class T = decltype(std::declval<F>()().Take())>
  T Await(F work) {
    return frames.Await(std::move(work), [this](auto& condition) { return frames.RunUntil(condition, 10'000); });
  }

  Room2D& Enter(std::string_view name, bool designing = false);  // one of the art
  Room2D& Furnish(std::vector<Placed> furniture, bool designing = false);
  Received<Room2D::ChangedEvent> Tell(Room2D& room, const std::vector<Placed>& furniture);  // as servers do
  void Change(Room2D& room, const std::vector<Placed>& furniture);
  Furniture* Find(Room2D& room, const Placed& placed) { return room.Entities().TryGet<Furniture>(placed.id); }

  // What the room's camera sees, without what is behind the room. The corner is where that of the room shall be, from
  // the top left.
  Engine::Picture Photograph(Room2D& room, Vector2Int size, Vector2 corner, float pixelsPerUnit = ArtPixels);
  Engine::Picture Draw(Room2D& room, Engine::Camera camera, Vector2Int size);

  AsyncFrames frames;
  Engine::ManualWindow window{{390, 844}};
  Engine::GraphicsDevice device{window};
  Loopback::LocalContent content;
  TemporaryFolder folder;

 private:
  std::unique_ptr<ModuleLoader> _modules;
};

}  // namespace Vaziza::VirtualWorld
