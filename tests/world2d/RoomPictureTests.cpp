#include <fstream>
#include <nlohmann/json.hpp>

#include "engine/scene/Scene.h"
#include "engine/scene/SceneCamera.h"
#include "native/codecs/Codecs.h"
#include "world2d/RoomFixture.h"

// What the client shows of a room is what those who drew it see: art/furniture/draw.
namespace Vaziza::VirtualWorld {

namespace {

constexpr double PixelsPerUnit = 192 / std::numbers::sqrt2;

// The room without people, as `draw` writes it.
std::string Draw(const std::filesystem::path& art, const std::string& room, const std::filesystem::path& folder) {
  auto json = nlohmann::ordered_json::parse(ReadFile(art / "rooms" / (room + ".json")));
  json["people"] = nlohmann::ordered_json::array();
  json.erase("background");
  WriteFile(folder / "room.json", json.dump());
  const auto command = fmt::format("python3 '{}' '{}' -o '{}'", (art / "draw").string(), (folder / "room.json").string(),
                                   (folder / "room.svg").string());
  EXPECT_EQ(std::system(command.c_str()), 0) << command;
  return ReadFile(folder / "room.svg");
}

struct Reference {
  Engine::Picture picture;
  Vector2 corner;  // where the near corner of the room is, from the top left
};

// One pixel of the art is one of the picture.
Reference Rasterize(std::string svg) {
  const std::string start = "<g transform=\"translate(";
  const auto body = svg.find(start);
  double x = 0, y = 0, scale = 1;
  EXPECT_EQ(std::sscanf(svg.c_str() + body + start.size(), "%lf %lf) scale(%lf)", &x, &y, &scale), 3);
  const auto tagEnd = svg.find('>', body);
  const Vector2Int size{int(1170 / scale), int(1400 / scale)}, corner{int(x / scale), int(y / scale)};
  constexpr auto head = R"-(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 {} {}"><g transform="translate({} {})">)-";
  const auto text = fmt::format(head, size.x, size.y, corner.x, corner.y) + svg.substr(tagEnd + 1);
  RectInt rect;
  int32_t bytes;
  auto* document = SvgLoad(text.c_str(), &rect, &bytes, false);
  const SvgLayer layer{0, 0, document, 0, nullptr};
  auto* image = RasterizeSVG(&layer, 1, size.x, size.y, 0, 1);
  Reference reference{{size.x, size.y, {}}, {float(corner.x), float(corner.y)}};
  const auto* pixels = reinterpret_cast<const Color32*>(image->rgba);
  reference.picture.pixels.assign(pixels, pixels + size_t(size.x) * size.y);
  ImageFree(image);
  SvgFree(document);
  return reference;
}

class RoomPictures : public RoomFixture {
 protected:
  Engine::Picture Photograph(Room2D& room, Vector2Int size, Vector2 corner) {
    auto camera = room.Camera()->Now();
    const float unit = float(PixelsPerUnit);
    camera.orthographicSize = float(size.y) / 2 / unit;
    camera.position = room.Owner().Position() +
                      camera.rotation * Vector3{(float(size.x) / 2 - corner.x) / unit, (corner.y - float(size.y) / 2) / unit, 0};
    camera.clear = Engine::CameraClear::Color;
    camera.background = Color::Clear();
    camera.target = Engine::RenderTexture::Create(size.x, size.y, true);
    room.Owner().GetScene().Draw(camera);
    Engine::TargetScope scope(camera.target);
    return device.ReadPixels();
  }
};

}  // namespace

TEST_F(RoomPictures, AreThoseOfTheArt) {
  const auto art = std::filesystem::canonical(build / "assets") / "../art/furniture";
  const auto pictures = build / "pictures/rooms";
  std::filesystem::create_directories(pictures);
  for (auto& name : rooms.Names()) {
    const auto reference = Rasterize(Draw(art, name, folder.path));
    auto& room = Enter(name);
    frames.Run(2);
    const auto seen = Photograph(room, {reference.picture.width, reference.picture.height}, reference.corner);
    int wrong = 0;
    Engine::Picture difference{seen.width, seen.height, std::vector<Color32>(seen.pixels.size())};
    for (size_t i = 0; i < seen.pixels.size(); ++i) {
      auto over = [](Color32 c, uint8_t channel) { return (channel * c.a + 230 * (255 - c.a)) / 255; };
      const auto a = seen.pixels[i], b = reference.picture.pixels[i];
      const int way = std::max({std::abs(over(a, a.r) - over(b, b.r)), std::abs(over(a, a.g) - over(b, b.g)),
                                std::abs(over(a, a.b) - over(b, b.b))});
      wrong += way > 40;
      difference.pixels[i] = {uint8_t(std::min(way * 3, 255)), 0, 0, 255};
    }
    seen.WritePng(pictures / (name + ".png"));
    reference.picture.WritePng(pictures / (name + "-art.png"));
    difference.WritePng(pictures / (name + "-difference.png"));
    std::printf("%s: %d of %zu pixels\n", name.c_str(), wrong, seen.pixels.size());
    room.Dispose();
    frames.Run(2);
  }
}

}  // namespace Vaziza::VirtualWorld
