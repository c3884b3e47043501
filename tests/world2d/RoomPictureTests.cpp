/*
 * Compares rooms as the client draws them with pictures that the art's own script makes. Artist
 * runs that script, or takes what an earlier run left, and hands out a Reference whose size and
 * corner tell Photograph how to frame the same room. Compare turns both pictures into a
 * Comparison, whose number of places has to be 0. The second test needs no reference: it looks for
 * the drawn pixels in windows of several shapes and checks the margins around them.
 */
#include <fstream>
#include <nlohmann/json.hpp>

#include "engine/scene/SceneCamera.h"
#include "native/codecs/Codecs.h"
#include "world2d/RoomFixture.h"

// What the client shows of a room is what those who drew it see: art/furniture/draw.
namespace Vaziza::VirtualWorld {

namespace {

// Takes over the image: its pixels are copied into the picture before it is freed, so the caller
// must not use or free it afterwards.
Engine::Picture Take(NativeImageData* image) {
  const auto* pixels = reinterpret_cast<const Color32*>(image->rgba);
  Engine::Picture picture{image->width, image->height, {pixels, pixels + size_t(image->width) * image->height}};
  ImageFree(image);
  return picture;
}

struct Reference {
  Engine::Picture picture;  // each of its pixels is one of the art
  Vector2 corner;           // where the near corner of the room is, from the top left
};

// Keeps what `draw` shows of rooms without people until something of the art changes: drawing takes long.
class Artist {
 public:
  Artist(std::filesystem::path art, std::filesystem::path pictures)
      : _art(std::move(art)), _pictures(std::move(pictures)) {
    std::filesystem::create_directories(_pictures);
    // The newest time of whatever lies below the art decides. Folders count as well, since their
    // time changes when a file in them comes or goes.
    for (auto& file : std::filesystem::recursive_directory_iterator(_art)) {
      _changed = std::max(_changed, file.last_write_time());
    }
  }

  Reference Draw(const std::string& room) const {
    const auto drawing = _pictures / (room + "-art.svg"), picture = _pictures / (room + "-art.png");
    // The drawing has to exist beside the picture because the corner is read from it on each call.
    // Asking for the time comes last, as it throws if there is no picture.
    const bool isKept = exists(drawing) && exists(picture) && last_write_time(picture) > _changed;
    if (!isKept) {
      auto json = nlohmann::ordered_json::parse(ReadFile(_art / "rooms" / (room + ".json")));
      json["people"] = nlohmann::ordered_json::array();
      json.erase("background");
      const auto plan = _pictures / (room + "-plan.json");
      WriteFile(plan, json.dump());
      const auto command =
          fmt::format("python3 '{}' '{}' -o '{}'", (_art / "draw").string(), plan.string(), drawing.string());
      if (std::system(command.c_str()) != 0) throw std::runtime_error(command);
    }
    const auto svg = ReadFile(drawing);
    const std::string start = "<g transform=\"translate(";
    const auto body = svg.find(start);
    double x = 0, y = 0, scale = 1;
    if (std::sscanf(svg.c_str() + body + start.size(), "%lf %lf) scale(%lf)", &x, &y, &scale) != 3)
      throw std::runtime_error(room);
    // Dividing by the scale leads back to pixels of the art: translate(600 400) scale(0.5) gives
    // the corner (1200, 800) and, below, a picture of 2340 by 2200. Whole numbers let the drawing
    // and the photograph share exactly the same corner.
    const Vector2Int corner{int(x / scale), int(y / scale)};
    if (!isKept) {
      const Vector2Int size{int(1170 / scale), int(1100 / scale)};
      constexpr auto head =
          R"-(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 {} {}"><g transform="translate({} {})">)-";
      // The new head replaces everything up to the end of the group's opening tag, and with it the
      // scale, so that one unit becomes one pixel. The closing tags of the old drawing still
      // match.
      Rasterize(fmt::format(head, size.x, size.y, corner.x, corner.y) + svg.substr(svg.find('>', body) + 1), size)
          .WritePng(picture);
    }
    const auto file = ReadFile(picture);
    return {Take(ImageLoadSized(reinterpret_cast<const uint8_t*>(file.data()), file.size(), 0, 0, ImageResizeMode::None,
                                ImageCropArea::Full, false)),
            {float(corner.x), float(corner.y)}};
  }

 private:
  static Engine::Picture Rasterize(const std::string& svg, Vector2Int size) {
    RectInt rect;
    int32_t bytes;
    auto* document = SvgLoad(svg.c_str(), &rect, &bytes, false);
    const SvgLayer layer{0, 0, document, 0, nullptr};
    auto picture = Take(RasterizeSVG(&layer, 1, size.x, size.y, 0, 1));
    // The layer points to the document, which therefore has to last until the picture is drawn.
    SvgFree(document);
    return picture;
  }

  const std::filesystem::path _art, _pictures;
  std::filesystem::file_time_type _changed = std::filesystem::file_time_type::min();
};

struct Comparison {
  Engine::Picture picture;
  int places = 0;  // that differ together with all around them
};

// Both pictures must have the same size, since one index is used for both. In the result red marks
// pixels that differ clearly, green tells by how much, and blue marks the places counted.
Comparison Compare(const Engine::Picture& seen, const Engine::Picture& wanted) {
  const int width = seen.width, height = seen.height;
  Comparison difference{{width, height, std::vector<Color32>(seen.pixels.size())}};
  // Blends a channel over a light grey, so that colours hidden by transparency don't count: with
  // an alpha of 0 any colour becomes 230.
  auto over = [](Color32 color, uint8_t channel) { return (channel * color.a + 230 * (255 - color.a)) / 255; };
  for (size_t i = 0; i < seen.pixels.size(); ++i) {
    const auto a = seen.pixels[i], b = wanted.pixels[i];
    if (a == b) continue;
    const int way = std::max({std::abs(over(a, a.r) - over(b, b.r)), std::abs(over(a, a.g) - over(b, b.g)),
                              std::abs(over(a, a.b) - over(b, b.b))});
    // A difference of up to 30 in the worst channel is tolerated; it shows in green but leaves red
    // at 0.
    difference.picture.pixels[i] = {uint8_t(way > 30 ? 255 : 0), uint8_t(way), 0, 255};
  }
  // Soft edges of shapes may lie a pixel elsewhere.
  constexpr int reach = 2;
  // A place counts if the 5 by 5 pixels around it differ without a gap. A stripe 4 pixels wide
  // thus counts nothing, a block of 5 by 5 counts 1 and one of 6 by 6 counts 4.
  for (int y = reach; y < height - reach; ++y) {
    for (int x = reach; x < width - reach; ++x) {
      bool differs = true;
      for (int v = y - reach; differs && v <= y + reach; ++v) {
        for (int u = x - reach; differs && u <= x + reach; ++u) {
          differs = difference.picture.pixels[size_t(v) * width + u].r > 0;
        }
      }
      if (!differs) continue;
      ++difference.places;
      // Blue is written and red is left alone, because the places that follow still read the red
      // of this pixel.
      difference.picture.pixels[size_t(y) * width + x].b = 255;
    }
  }
  return difference;
}

class RoomPictures : public RoomFixture {};

}  // namespace

TEST_F(RoomPictures, AreThoseOfTheArt) {
  const auto pictures = content.build / "pictures/rooms";
  const Artist artist(std::filesystem::canonical(content.build / "assets") / "../art/furniture", pictures);
  for (auto& name : content.rooms.Names()) {
    const auto reference = artist.Draw(name);
    auto& room = Enter(name);
    frames.Run(1);
    const auto seen = Photograph(room, {reference.picture.width, reference.picture.height}, reference.corner);
    const auto difference = Compare(seen, reference.picture);
    EXPECT_EQ(difference.places, 0) << "Look into " << pictures / name;
    if (difference.places > 0) {
      seen.WritePng(pictures / (name + ".png"));
      difference.picture.WritePng(pictures / (name + "-difference.png"));
    }
    room.Dispose();
    frames.Run(1);
  }
}

TEST_F(RoomPictures, AreNotCutOffWhereTheyFit) {
  auto& room = Enter("housewarming");
  for (const Vector2Int size : {Vector2Int{1280, 800}, {900, 900}, {1280, 500}, {844, 390}}) {
    room.FitInto({float(size.x), float(size.y)});
    room.UpdateVirtualCameras();
    const auto seen = Draw(room, room.Camera()->Now(), size);
    // The limits start the wrong way round, so that the first drawn pixel sets them. If nothing is
    // drawn, bottom - top is negative and the last check fails.
    int top = size.y, bottom = 0, left = size.x, right = 0;
    for (int y = 0; y < size.y; ++y) {
      for (int x = 0; x < size.x; ++x) {
        if (seen.pixels[size_t(y) * size.x + x].a == 0) continue;
        top = std::min(top, y), bottom = std::max(bottom, y), left = std::min(left, x), right = std::max(right, x);
      }
    }
    EXPECT_GT(top, 0);
    // Margins on opposite sides may differ by 3 pixels. In a height of 800, rows 100 to 699 leave
    // 100 above and 800 - 1 - 699 = 100 below.
    EXPECT_NEAR(top, size.y - 1 - bottom, 3);
    EXPECT_NEAR(left, size.x - 1 - right, 3);
    EXPECT_GT(bottom - top, size.y / 2);
  }
}

}  // namespace Vaziza::VirtualWorld
