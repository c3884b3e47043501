/*
 * Sets up rooms for tests without a server: loads the modules a room needs, writes the room and
 * its furniture as flatbuffers, and hands them to the client code as if they had been received.
 * Furnish builds a room from scratch and lets Change fill it; Change writes the event with Tell
 * and runs frames until the room reports that it is done. Photograph and Draw render a room into a
 * picture.
 */
#include "world2d/RoomFixture.h"

#include "core/signals/RoomSignals.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneCamera.h"
#include "items/IDescriptors.h"
#include "support/Wire.h"

namespace Vaziza::VirtualWorld {

RoomFixture::RoomFixture() {
  const std::string classes[] = {"FileManager", "DownloadManager", "AssetManager", "Images", "Shaders",
                                 "VirtualSceneManager", "Scenes", "DescriptorManager", "FurnitureManager"};
  _modules = ModuleLoader::FromClasses(classes);
  Await([this] { return _modules->LoadModulesAsync(AsyncContext::Current().shared_from_this()); });
}

RoomFixture::~RoomFixture() {
  Await([this] { return _modules->UnloadModulesAsync(); });
}

Room2D& RoomFixture::Enter(std::string_view name, bool designing) {
  return *Await([&] { return content.EnterAsync(name, designing); });
}

Room2D& RoomFixture::Furnish(std::vector<Placed> furniture, bool designing) {
  const auto table = Wire([](WireBuilder& out) {
    // Inner tables come first, address, then info, then room, because flatbuffers allows only one
    // table to be open at a time.
    const auto address = fbs::room::CreateRoomAddress(out, out.Text("test"));
    const auto name = out.Text("Test"), language = out.Text("en");
    fbs::room::RoomInfoBuilder info(out);
    info.add_name(name);
    info.add_address(address);
    info.add_content_language(language);
    const auto written = info.Finish();
    const auto layout = out.Text("snug");
    fbs::room::iso::RoomBuilder room(out);
    room.add_info(written);
    room.add_layout_name(layout);
    return room.Finish();
  });
  auto& room = *Await([&] {
    return Room2D::InstantiateAsync(table, Engine::DataAsset::Load<VirtualSceneTemplate>("scenes/Room"), designing);
  });
  // Lays oak on all five by five tiles; tile 7, for example, lies at x = 2, z = 1.
  for (int tile = 0; tile < 25; ++tile) {
    furniture.push_back({.piece = "floor-oak", .at = Vector3{float(tile % 5), 0, float(tile / 5)}});
  }
  Change(room, furniture);
  return room;
}

// Writes the event but does not apply it. A piece without a position gets a null offset, so the
// field is absent from the message, which is how a removal is told.
Received<Room2D::ChangedEvent> RoomFixture::Tell(Room2D& room, const std::vector<Placed>& furniture) {
  return Wire([&](WireBuilder& out) {
    std::set<std::string> ids{"ball"};
    std::vector<flatbuffers::Offset<fbs::furniture::FurnitureEntity>> entities;
    for (auto& [piece, at, state, turn, id, speed, cadence] : furniture) {
      ids.insert(piece);
      const auto position = at ? room.ClientToServer(*at, out) : flatbuffers::Offset<fbs::geometry::Vec3>();
      const auto shown = fbs::entity::CreateRenderState(out, out.Text(state), turn);
      const auto modifiers = fbs::furniture::CreateFurnitureModifiers(out, 0, 0, speed, cadence);
      entities.push_back(fbs::furniture::CreateFurnitureEntity(out, out.Text(id.ToString()), out.Text(piece), 0,
                                                               position, shown, 0, 0, false, 0, modifiers));
    }
    std::vector<flatbuffers::Offset<fbs::item::GameItemDescriptor>> items;
    for (auto& id : ids) {
      // Each kind is described once, however often it is placed. Kinds without a file are left
      // out, so a test that makes up a piece has to provide the descriptor itself.
      if (exists(content.build / "content/server/items" / id)) items.push_back(content.rooms.WriteItem(out, id));
    }
    const auto changed = out->CreateVector(entities);
    const auto descriptors = out->CreateVector(items);
    fbs::networking::socket::room::iso::RoomChangedEventV2Builder table(out);
    table.add_changed_furniture(changed);
    table.add_descriptors(descriptors);
    return table.Finish();
  });
}

void RoomFixture::Change(Room2D& room, const std::vector<Placed>& furniture) {
  const auto event = Tell(room, furniture);
  bool isDone = false;
  // Listens before the update starts, so that the signal cannot be missed even if it comes at
  // once. A change of any room would end the wait.
  auto listening = Signal::AddListener<Signals::RoomChanged>([&](auto&) { isDone = true; });
  room.UpdateRoom(event);
  if (!frames.RunUntil([&] { return isDone; }, 10'000)) throw std::runtime_error("the room has not changed");
}

Engine::Picture RoomFixture::Photograph(Room2D& room, Vector2Int size, Vector2 corner, float pixelsPerUnit) {
  auto camera = room.Camera()->Now();
  // This is half the visible height in units: 100 pixels at 50 per unit give 1.
  camera.orthographicSize = float(size.y) / 2 / pixelsPerUnit;
  // The corner is the pixel, counted from the top left, where the origin of the room appears. With
  // 200 by 100 pixels, corner (50, 80) and 10 pixels per unit, the camera moves 5 to its right and
  // 3 up.
  const Vector2 middle = Vector2{float(size.x) / 2 - corner.x, corner.y - float(size.y) / 2} / pixelsPerUnit;
  camera.position = room.Owner().Position() + camera.rotation * Vector3{middle.x, middle.y, 0};
  return Draw(room, camera, size);
}

// The camera is a copy, so the caller's keeps its target. The clear background leaves pixels
// transparent where nothing is drawn.
Engine::Picture RoomFixture::Draw(Room2D& room, Engine::Camera camera, Vector2Int size) {
  camera.clear = Engine::CameraClear::Color;
  camera.background = Color::Clear();
  camera.target = Engine::RenderTexture::Create(size.x, size.y, true);
  room.Owner().GetScene().Draw(camera);
  // ReadPixels takes no target, so the texture has to be the current one until it returns.
  Engine::TargetScope scope(camera.target);
  return device.ReadPixels();
}

}  // namespace Vaziza::VirtualWorld
