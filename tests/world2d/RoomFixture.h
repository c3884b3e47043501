#pragma once
#include "core/ModuleLoader.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/window/Window.h"
#include "loopback/LocalContent.h"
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

  // Runs the work in a context of its own, while frames go by.
  template <class F, class T = decltype(std::declval<F>()().Take())>
  T Await(F work) {
    TaskSource<T> source;
    auto context = Async::Run([=]() mutable -> Task<> {
      try {
        if constexpr (std::is_void_v<T>) {
          co_await work();
          source.Finish();
        } else {
          source.Finish(co_await work());
        }
      } catch (...) {
        source.Fail(std::current_exception());
      }
    });
    auto task = source.GetTask();
    if (!frames.RunUntil([&] { return task.IsDone(); }, 10'000)) throw std::runtime_error("the work has not ended");
    return task.Take();
  }

  Room2D& Enter(std::string_view name, bool designing = false);  // one of the art
  Room2D& Furnish(std::vector<Placed> furniture, bool designing = false);
  void Change(Room2D& room, const std::vector<Placed>& furniture);
  Furniture* Find(Room2D& room, const Placed& placed) { return room.Entities().TryGet<Furniture>(placed.id); }

  // What the room's camera sees, without what is behind the room. The corner is where that of the room shall be, from
  // the top left.
  Engine::Picture Photograph(Room2D& room, Vector2Int size, Vector2 corner, float pixelsPerUnit = ArtPixels);

  AsyncFrames frames;
  Engine::ManualWindow window{{390, 844}};
  Engine::GraphicsDevice device{window};
  Loopback::LocalContent content;
  TemporaryFolder folder;

 private:
  std::unique_ptr<ModuleLoader> _modules;
};

}  // namespace Vaziza::VirtualWorld
